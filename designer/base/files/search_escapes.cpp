#include "designer/base/files/search_escapes.h"

#include <algorithm>
#include <charconv>

namespace {

// Takes up to so many digits off the text; -1 when there is none.
int TakeNumber(std::string_view& text, size_t mostDigits, int base) {
    unsigned number = 0;
    const char* end =
        std::from_chars(text.data(), text.data() + std::min(mostDigits, text.size()), number, base).ptr;
    if (end == text.data()) return -1;
    text.remove_prefix(static_cast<size_t>(end - text.data()));
    return static_cast<int>(number);
}

char TakeByte(std::string_view& text) {
    const char byte = text.front();
    text.remove_prefix(1);
    return byte;
}

// What stands behind a backslash.
char TakeEscape(std::string_view& text) {
    constexpr std::string_view letters = "abfnrtv", controls = "\a\b\f\n\r\t\v";
    if (const int octal = TakeNumber(text, 3, 8); octal >= 0) return static_cast<char>(octal);
    const char letter = TakeByte(text);
    if (const size_t index = letters.find(letter); index != letters.npos) return controls[index];
    const int hexadecimal = letter == 'x' ? TakeNumber(text, 2, 16) : -1;
    return hexadecimal >= 0 ? static_cast<char>(hexadecimal) : letter;
}

bool IsOctalDigit(char character) {
    return character >= '0' && character <= '7';
}

} // namespace

std::string ExpandOctalEscapes(std::string_view text) {
    std::string expanded;
    while (!text.empty()) {
        const bool isEscape =
            text.size() >= 4 && text.starts_with("\\0") && IsOctalDigit(text[2]) && IsOctalDigit(text[3]);
        const char byte = TakeByte(text);
        expanded += isEscape ? TakeEscape(text) : byte;
    }
    return expanded;
}

std::string ExpandCEscapes(std::string_view text) {
    std::string expanded;
    while (!text.empty()) {
        const char byte = TakeByte(text);
        expanded += byte == '\\' && !text.empty() ? TakeEscape(text) : byte;
    }
    return expanded;
}

std::string ExpandEscapes(std::string_view text, bool isOn, bool isRegularExpression) {
    if (!isOn) return std::string(text);
    return isRegularExpression ? ExpandOctalEscapes(text) : ExpandCEscapes(text);
}
