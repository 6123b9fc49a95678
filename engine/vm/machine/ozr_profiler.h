// Calls and run times by function name, in the order in which the names first came. Functions report when
// they are deleted, on whatever thread that happens.
#pragma once

#include <chrono>
#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

enum class ProfileMode : uint8_t { Off = 0, ByClass = 1, ByPath = 2 };

class OzrProfiler {
public:
    struct Entry {
        std::string name;
        int calls = 0;
        std::chrono::nanoseconds time{};
    };

    void AddSample(std::string_view name, int calls, std::chrono::nanoseconds time);
    void Clear();
    std::vector<Entry> Entries() const;

    // The document "profile.xml", times in milliseconds.
    std::string ProfileXml(std::string_view encoding) const;

private:
    mutable std::mutex mutex_;
    std::vector<Entry> entries_;
    std::unordered_map<std::string, size_t> positions_;
};
