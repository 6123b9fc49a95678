// Numbers in Japanese words: groups of four digits, each with its unit.
#include "engine/classes/functions/number_functions.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/number_text.h"

#include <array>
#include <cmath>

namespace {

enum Mode { Plain = 1, Formal = 2, Digits = 3 };

constexpr std::array<const char*, 10> digits{"〇", "一", "二", "三", "四", "五", "六", "七", "八", "九"};
constexpr std::array<const char*, 10> formalDigits{"〇", "壱", "弐", "参", "四",
                                                   "五", "六", "七", "八", "九"};
constexpr std::array<const char*, 4> powers{"", "十", "百", "千"};
constexpr std::array<const char*, 4> formalPowers{"", "拾", "百", "千"};
constexpr std::array<const char*, 18> units{"",   "万",     "億",     "兆",     "京",       "垓",
                                            "杼", "穣",     "溝",     "澗",     "正",       "載",
                                            "極", "恒河沙", "阿僧祇", "那由他", "不可思議", "無量大数"};
constexpr double tooLarge = 1e72, tooManyDigits = 1e63;

std::string DigitByDigit(const std::string& number) {
    std::string text;
    for (const char digit : number) text += digits[static_cast<size_t>(digit - '0')];
    return text;
}

std::string InWords(const std::string& number, bool isFormal) {
    std::string text;
    bool hasGroup = false;
    for (size_t left = number.size(); left-- > 0;) { // digits behind this one
        const auto digit = static_cast<size_t>(number[number.size() - 1 - left] - '0');
        const size_t place = left % 4;
        if (digit > 0) {
            if (digit > 1 || place == 0) text += (isFormal ? formalDigits : digits)[digit];
            text += (isFormal ? formalPowers : powers)[place];
            hasGroup = true;
        }
        if (place > 0) continue;
        if (hasGroup) text += units[left / 4];
        hasGroup = false;
    }
    return text.empty() ? digits[0] : text;
}

std::string Numeral(double x, int mode) {
    const double whole = std::abs(x);
    if (!(whole < tooLarge)) return "無量大数より大きい";
    if (mode == Digits && whole >= tooManyDigits) return "桁数が多すぎる";
    const std::string sign = x < 0 ? "－" : "";
    const std::string number = whole == 0 ? "" : plat::FormatDecimal(whole, 0);
    return sign + (mode == Digits ? DigitByDigit(number) : InWords(number, mode == Formal));
}

} // namespace

std::string KanjiNumeral(double x, std::optional<int> mode) {
    return plat::NarrowFromUtf8(Numeral(std::floor(x + 0.5), mode.value_or(Plain)));
}
