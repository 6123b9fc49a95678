#include "engine/flexview/editors/typed_number.h"

#include "engine/core/value/ozr_data.h"
#include "platform/base/text/ascii.h"

#include <algorithm>

namespace {

constexpr std::string_view digits = "0123456789", signsAndBlanks = " +-";

using plat::IsDigit;

// The currency and the picture's own text. Signs and blanks come and go with the number.
std::string FrontOf(std::string_view picture, const OzrLocale& locale) {
    const OzrData probe = OzrData::OfInteger(7);
    // This twin has "_" for each byte of the picture's own texts, which may hold digits.
    const size_t first = probe.FormatNumberForEdit(&locale, picture, -1, -1).find_first_of(digits);
    if (first == digits.npos) return {};
    std::string front = probe.FormatNumber(&locale, picture, -1, -1).substr(0, first);
    std::erase_if(front, [](char each) { return signsAndBlanks.find(each) != signsAndBlanks.npos; });
    return front;
}

std::string_view WithoutFront(std::string_view typed, std::string_view front) {
    std::string_view rest = typed;
    const auto skipBlanks = [&] { rest.remove_prefix(std::min(rest.find_first_not_of(' '), rest.size())); };
    for (const char character : front) {
        skipBlanks();
        if (!rest.starts_with(character)) return typed;
        rest.remove_prefix(1);
    }
    skipBlanks();
    return rest;
}

} // namespace

std::string PlainNumberText(std::string_view typed, std::string_view picture, const OzrLocale& locale) {
    constexpr ptrdiff_t shortestGroup = 3; // else it may have been meant as a decimal point
    const std::string_view number = WithoutFront(typed, FrontOf(picture, locale));
    const auto end = std::min(number.find('.'), number.size());
    std::string plain;
    for (size_t at = 0; at < number.size(); at++) {
        const auto next = number.begin() + static_cast<ptrdiff_t>(at) + 1;
        const bool groups = number[at] == ',' && at > 0 && at < end && IsDigit(number[at - 1]) &&
                            std::find_if_not(next, number.end(), IsDigit) - next >= shortestGroup;
        if (!groups) plain += number[at];
    }
    return plain;
}
