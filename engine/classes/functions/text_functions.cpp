#include "engine/classes/functions/text_functions.h"

#include "engine/text/narrow_find.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

int CountTextUnits(const CountedText& text, TextUnit unit) {
    return text.Count(unit);
}

namespace {

bool IsBlank(char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}

template <class Change>
std::string ChangeSingleBytes(std::string_view text, Change change) {
    std::string changed(text);
    for (size_t at = 0; at < text.size();) {
        const size_t length = plat::CharLength(text, at);
        if (length == 1) changed[at] = change(text[at]);
        at += length;
    }
    return changed;
}

} // namespace

int FindText(const CountedText& text, std::string_view search, int start, TextUnit unit) {
    const size_t begin = text.PlaceBehind(start, unit);
    const size_t found = FindCharacters(text.View().substr(begin), search);
    if (found == std::string_view::npos || begin == text.View().size()) return -1;
    return text.CountBefore(begin + found, unit);
}

std::string_view LeftText(const CountedText& text, int count, TextUnit unit) {
    return text.View().substr(0, text.PlaceBehind(count, unit));
}

std::string_view RightText(const CountedText& text, int count, TextUnit unit) {
    return text.View().substr(text.PlaceBehind(int64_t(text.Count(unit)) - count, unit));
}

std::string_view MiddleText(const CountedText& text, int start, int count, TextUnit unit) {
    const size_t begin = text.PlaceBehind(start, unit);
    return text.View().substr(begin, text.PlaceBehind(begin, count, unit) - begin);
}

std::string ReplaceText(const CountedText& text, int start, int count, std::string_view replacement,
                        TextUnit unit) {
    const size_t begin = text.PlaceBehind(start, unit);
    std::string result(text.View().substr(0, begin));
    result += replacement;
    result += text.View().substr(text.PlaceBehind(begin, count, unit));
    return result;
}

std::string LowerText(std::string_view text) {
    return ChangeSingleBytes(
        text, [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; });
}

std::string UpperText(std::string_view text) {
    return ChangeSingleBytes(
        text, [](char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - ('a' - 'A')) : c; });
}

// No second byte of a character looks like a blank.
std::string TrimText(std::string_view text) {
    std::string words;
    for (auto at = text.begin(); at != text.end();) {
        const auto word = std::find_if_not(at, text.end(), IsBlank);
        at = std::find_if(word, text.end(), IsBlank);
        if (word == at) break;
        if (!words.empty()) words += ' ';
        words.append(word, at);
    }
    return words;
}

std::string_view TextField(std::string_view text, std::string_view separator, int index) {
    if (separator.empty() || index < 0) return {};
    for (size_t begin = 0;; index--) {
        const size_t end = FindInScriptText(text, separator, begin);
        if (index == 0) return text.substr(begin, end - begin);
        if (end == text.npos) return {};
        begin = end + separator.size();
    }
}

std::string FillInText(std::string_view format,
                       const std::function<void(size_t number, std::string& text)>& append) {
    constexpr size_t tooMany = 1'000'000;
    std::string text;
    for (size_t at = 0; at < format.size();) {
        const size_t length = plat::CharLength(format, at);
        const std::string_view character = format.substr(at, length);
        at += length;
        if (character != "%") {
            text += character;
            continue;
        }
        size_t number = 0;
        const size_t digits = at;
        for (; at < format.size() && format[at] >= '0' && format[at] <= '9'; at++)
            number = std::min(number * 10 + static_cast<size_t>(format[at] - '0'), tooMany);
        if (at > digits) {
            append(number, text);
        } else {
            text += '%';
            if (format.substr(at).starts_with('%')) at++;
        }
    }
    return text;
}

std::string FormatValue(const OzrLocale* locale, const OzrData& value, std::string_view picture) {
    return picture.empty() ? value.GetText() : value.Format(locale, picture);
}
