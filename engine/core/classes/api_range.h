// The two editions of the engine, and the target API words for which a package, class or member exists.
#pragma once

#include <cstdint>

enum class Edition : uint8_t { Run, Design };

struct ApiRange {
    // Low halves: ordinary words; high halves: words with bit 15. The upper bound is exclusive.
    uint32_t low = 0x200;
    uint32_t high = 0xFFFFFFFF;

    // The form that a member had before that version. Only those targets know it, not the absent one.
    static constexpr ApiRange OldFormBefore(uint32_t version) { return {1, version}; }
    constexpr bool IsOldForm() const { return low == 1; }

    constexpr bool Holds(uint16_t target) const {
        if (target == 0) return true;
        const bool secondLine = (low >> 16) != 0 && (target & 0x8000);
        const int shift = secondLine ? 16 : 0;
        return target >= (low >> shift & 0xFFFF) && target < (high >> shift & 0xFFFF);
    }
};
