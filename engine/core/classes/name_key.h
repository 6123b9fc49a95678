// A name with its hash, both blind to the case of ASCII letters: computed once, then compared fast
// everywhere.
#pragma once

#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

// Equal for names that differ only in the case of their letters. Second bytes of two-byte characters are
// folded as well; that only makes some different names hash alike.
inline uint32_t HashName(std::string_view name) {
    constexpr uint64_t lowerCase = 0x2020202020202020, factor = 0x9E3779B97F4A7C15;
    uint64_t hash = name.size() * factor;
    const char* at = name.data();
    size_t left = name.size();
    for (; left >= 8; at += 8, left -= 8) {
        uint64_t word;
        std::memcpy(&word, at, 8);
        hash = (hash ^ (word | lowerCase)) * factor;
        hash ^= hash >> 32;
    }
    uint64_t rest = 0;
    for (size_t i = 0; i < left; i++) rest = rest << 8 | static_cast<uint8_t>(at[i]);
    hash = (hash ^ (rest | lowerCase)) * factor;
    return static_cast<uint32_t>(hash >> 32);
}

struct NameKey {
    NameKey(std::string_view name) : text(name), hash(HashName(name)) {}
    NameKey(const std::string& name) : NameKey(std::string_view(name)) {}
    NameKey(const char* name) : NameKey(std::string_view(name)) {}
    NameKey(std::string_view name, uint32_t itsHash) : text(name), hash(itsHash) {}

    bool Names(std::string_view name, uint32_t itsHash) const {
        return hash == itsHash && text.size() == name.size() &&
               (std::memcmp(text.data(), name.data(), text.size()) == 0 || EqualsInOtherCase(name));
    }
    bool Names(std::string_view name) const { return Names(name, HashName(name)); }

    std::string_view text;
    uint32_t hash;

private:
    bool EqualsInOtherCase(std::string_view name) const;
};
