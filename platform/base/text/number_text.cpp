#include "platform/base/text/number_text.h"

#include "platform/base/text/ascii.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace plat {
namespace {

constexpr int visibleDigits = 15;

constexpr bool IsBlank(char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}

size_t SkipDigits(std::string_view text, size_t at) {
    while (at < text.size() && IsDigit(text[at])) ++at;
    return at;
}

// Where the number's digits begin, behind blanks and one sign.
struct Start {
    size_t digits;
    bool isNegative;
};
Start FindStart(std::string_view text) {
    size_t at = 0;
    while (at < text.size() && IsBlank(text[at])) ++at;
    const bool hasSign = at < text.size() && (text[at] == '-' || text[at] == '+');
    return {at + hasSign, hasSign && text[at] == '-'};
}

size_t SkipExponent(std::string_view text, size_t at) {
    if (at >= text.size() || (text[at] != 'e' && text[at] != 'E')) return at;
    size_t digits = at + 1;
    if (digits < text.size() && (text[digits] == '-' || text[digits] == '+')) ++digits;
    const size_t end = SkipDigits(text, digits);
    return end > digits ? end : at;
}

// Whether a number beyond the range of a double is too large rather than too small.
bool IsHuge(std::string_view digits) {
    const size_t mark = std::min(digits.find_first_of("eE"), digits.size());
    const std::string_view mantissa = digits.substr(0, mark);
    const double point = static_cast<double>(std::min(mantissa.find('.'), mantissa.size()));
    const double first = static_cast<double>(mantissa.find_first_of("123456789"));
    const double exponent = mark < digits.size() ? ParseDouble(digits.substr(mark + 1)) : 0;
    return point - first + exponent > 0;
}

// One more in the last place of a text of digits and at most one point.
void RoundUp(std::string& text) {
    const size_t first = text[0] == '-' ? 1 : 0;
    for (size_t at = text.size(); at-- > first;) {
        if (text[at] == '.') continue;
        if (text[at] != '9') {
            ++text[at];
            return;
        }
        text[at] = '0';
    }
    text.insert(first, 1, '1');
}

std::string ToChars(double value, std::chars_format format, int decimals) {
    char text[400];
    const auto end = std::to_chars(text, text + sizeof text, value, format, decimals);
    if (end.ec == std::errc()) return {text, end.ptr};
    std::string longer(static_cast<size_t>(decimals) + sizeof text, '\0');
    const auto longEnd =
        std::to_chars(longer.data(), longer.data() + longer.size(), value, format, decimals).ptr;
    longer.resize(static_cast<size_t>(longEnd - longer.data()));
    return longer;
}

// Cuts a text with more decimals, and rounds by the first that goes.
void CutDecimals(std::string& text, int decimals) {
    const size_t end = text.find('.') + 1 + static_cast<size_t>(decimals);
    const bool isHalf = text[end] >= '5';
    text.resize(decimals > 0 ? end : end - 1);
    if (isHalf) RoundUp(text);
}

// "-1.25" and the power of ten that goes with it.
struct Scientific {
    std::string digits;
    int exponent;

    void Cut(int decimals) {
        CutDecimals(digits, decimals);
        const size_t second = digits[0] == '-' ? 2 : 1;
        if (digits.size() == second || digits[second] == '.') return;
        digits =
            digits.substr(0, second) + (decimals ? "." + std::string(decimals, '0') : ""); // 9.99 became 10.0
        ++exponent;
    }
};

} // namespace

double ParseDouble(std::string_view text, size_t* used) {
    const Start start = FindStart(text);
    const size_t point = SkipDigits(text, start.digits);
    const bool hasPoint = point < text.size() && text[point] == '.';
    size_t end = hasPoint ? SkipDigits(text, point + 1) : point;
    const bool isNumber = end - start.digits > (hasPoint ? 1U : 0U);
    if (isNumber) end = SkipExponent(text, end);
    if (used) *used = isNumber ? end : 0;
    if (!isNumber) return 0;

    double value = 0;
    const std::string_view digits = text.substr(start.digits, end - start.digits);
    const auto result = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    if (result.ec == std::errc::result_out_of_range)
        value = IsHuge(digits) ? std::numeric_limits<double>::infinity() : 0;
    return start.isNegative ? -value : value;
}

int32_t ParseInt(std::string_view text, size_t* used) {
    const Start start = FindStart(text);
    const size_t end = SkipDigits(text, start.digits);
    if (used) *used = end > start.digits ? end : 0;
    int64_t value = 0;
    const auto result = std::from_chars(text.data() + start.digits, text.data() + end, value);
    if (result.ec != std::errc()) return 0;
    return static_cast<int32_t>(static_cast<uint32_t>(start.isNegative ? -value : value));
}

std::string FormatDecimal(double value, int decimals) {
    decimals = std::max(decimals, 0);
    // Only a number that ends with the next decimal can be an exact half; it is shown whole and rounded here,
    // since the library rounds halves to even.
    const double scaled = std::ldexp(value, decimals + 1);
    if (!std::isfinite(value) || std::trunc(scaled) != scaled || std::trunc(value) == value)
        return ToChars(value, std::chars_format::fixed, decimals);
    std::string text = ToChars(value, std::chars_format::fixed, decimals + 1);
    CutDecimals(text, decimals);
    return text;
}

int VisibleDecimals(double value) {
    int wholeDigits = 1;
    for (double limit = 10; std::abs(value) >= limit && wholeDigits < visibleDigits; limit *= 10)
        ++wholeDigits;
    return visibleDigits - wholeDigits;
}

std::string FormatRounded(double value, int decimals) {
    const int visible = VisibleDecimals(value);
    if (decimals >= visible || !std::isfinite(value)) return FormatDecimal(value, decimals);
    std::string text = FormatDecimal(value, visible);
    CutDecimals(text, std::max(decimals, 0));
    return text;
}

std::string FormatExponent(double value, int decimals) {
    constexpr int AllDecimals = 766; // no double has more
    decimals = std::clamp(decimals, 0, AllDecimals);
    const std::string text = ToChars(value, std::chars_format::scientific, AllDecimals);
    const size_t mark = text.find('e');
    if (mark == std::string::npos) return text;
    Scientific number{text.substr(0, mark), ParseInt(std::string_view(text).substr(mark + 1))};
    if (decimals < visibleDigits - 1) number.Cut(visibleDigits - 1);
    if (decimals < AllDecimals) number.Cut(decimals);

    std::string places = std::to_string(std::abs(number.exponent));
    places.insert(0, places.size() < 3 ? 3 - places.size() : 0, '0');
    return number.digits + (number.exponent < 0 ? "e-" : "e+") + places;
}

std::string FormatGeneral(double value, int digits) {
    digits = std::max(digits, 1);
    std::string text = FormatExponent(value, digits - 1);
    const size_t mark = text.find('e');
    if (mark == std::string::npos) return text;
    std::string exponent = text.substr(mark);
    const int power = ParseInt(std::string_view(exponent).substr(1));
    if (power >= -4 && power < digits) {
        text = FormatRounded(value, digits - 1 - power);
        exponent.clear();
    } else {
        text.resize(mark);
    }
    if (text.find('.') != std::string::npos) text.resize(text.find_last_not_of('0') + 1);
    if (text.back() == '.') text.pop_back();
    return text + exponent;
}

int64_t ToInt64(double value) {
    constexpr double Limit = 9223372036854775808.0;
    return value >= -Limit && value < Limit ? static_cast<int64_t>(value) : 0;
}

int32_t ToInt32(double value) {
    return static_cast<int32_t>(static_cast<uint32_t>(ToInt64(value)));
}

} // namespace plat
