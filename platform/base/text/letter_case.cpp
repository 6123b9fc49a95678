#include "platform/base/text/letter_case.h"

#include <algorithm>

namespace plat {

namespace {

struct CapitalRange {
    char16_t first, last;
    int toSmall;
};

// The capitals that code page 932 and western keyboards have.
constexpr CapitalRange capitals[] = {
    {u'A', u'Z', 32},     {0x00C0, 0x00D6, 32}, {0x00D8, 0x00DE, 32}, {0x0391, 0x03A9, 32},
    {0x0401, 0x0401, 80}, {0x0410, 0x042F, 32}, {0x2160, 0x2169, 16}, {0xFF21, 0xFF3A, 32},
};

bool LessUnit(char16_t a, char16_t b) {
    return LowerCase(a) < LowerCase(b);
}

} // namespace

char16_t LowerCase(char16_t unit) {
    for (const CapitalRange& range : capitals)
        if (unit >= range.first && unit <= range.last) return static_cast<char16_t>(unit + range.toSmall);
    return unit;
}

bool EqualsInAnyCase(std::u16string_view a, std::u16string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](char16_t x, char16_t y) { return x == y || LowerCase(x) == LowerCase(y); });
}

bool LessInAnyCase(std::u16string_view a, std::u16string_view b) {
    return std::lexicographical_compare(a.begin(), a.end(), b.begin(), b.end(), LessUnit);
}

} // namespace plat
