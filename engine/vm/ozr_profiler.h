// Calls and run times by function name, in the order in which the names first came.
#pragma once

#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>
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
    void Clear() { entries_.clear(); }
    const std::vector<Entry>& Entries() const { return entries_; }

    // The document "profile.xml", times in milliseconds.
    std::string ProfileXml(std::string_view encoding) const;

private:
    std::vector<Entry> entries_;
};
