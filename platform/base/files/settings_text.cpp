#include "platform/base/files/settings_text.h"

#include "platform/base/text/codepage.h"

#include <algorithm>
#include <charconv>

namespace plat {

namespace {

struct Escape {
    char16_t unit;
    char letter;
};

constexpr Escape escapes[] = {{u'"', '"'}, {u'\\', '\\'}, {u'\n', 'n'}, {u'\r', 'r'}, {u'\t', 't'}};
constexpr char digits[] = "0123456789abcdef";
constexpr std::string_view bytesMark = "hex";

// Half a surrogate pair has no UTF-8 form, yet must come back as it was.
bool IsLoneSurrogate(std::u16string_view text, size_t i) {
    const bool isHigh = text[i] >= 0xD800 && text[i] < 0xDC00, isLow = text[i] >= 0xDC00 && text[i] < 0xE000;
    const bool hasLow = i + 1 < text.size() && text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000;
    const bool hasHigh = i > 0 && text[i - 1] >= 0xD800 && text[i - 1] < 0xDC00;
    return (isHigh && !hasLow) || (isLow && !hasHigh);
}

std::string Quote(std::u16string_view text) {
    std::u16string quoted = u"\"";
    for (size_t i = 0; i < text.size(); ++i) {
        const char16_t unit = text[i];
        const auto escape = std::find_if(std::begin(escapes), std::end(escapes),
                                         [&](const Escape& e) { return e.unit == unit; });
        if (escape != std::end(escapes)) {
            quoted += {u'\\', static_cast<char16_t>(escape->letter)};
        } else if (unit < u' ' || IsLoneSurrogate(text, i)) {
            quoted += u"\\u";
            for (int shift = 12; shift >= 0; shift -= 4)
                quoted += static_cast<char16_t>(digits[unit >> shift & 15]);
        } else {
            quoted += unit;
        }
    }
    return Utf8FromWide(quoted + u'"');
}

void SkipBlanks(std::string_view& line) {
    while (!line.empty() && (line[0] == ' ' || line[0] == '\t')) line.remove_prefix(1);
}

template <class Number>
bool TakeNumber(std::string_view& line, size_t maxLength, int base, Number& number) {
    const char* end = line.data() + std::min(line.size(), maxLength);
    const auto result = std::from_chars(line.data(), end, number, base);
    if (result.ec != std::errc()) return false;
    line.remove_prefix(static_cast<size_t>(result.ptr - line.data()));
    return true;
}

bool TakeEscape(std::string_view& line, std::u16string& text) {
    if (line.empty()) return false;
    const char letter = line[0];
    line.remove_prefix(1);
    if (letter == 'u') {
        uint16_t unit = 0;
        const size_t before = line.size();
        if (!TakeNumber(line, 4, 16, unit) || before - line.size() != 4) return false;
        text += static_cast<char16_t>(unit);
        return true;
    }
    for (const Escape& escape : escapes)
        if (escape.letter == letter) {
            text += escape.unit;
            return true;
        }
    return false;
}

bool TakeQuoted(std::string_view& line, std::u16string& text) {
    if (line.empty() || line[0] != '"') return false;
    line.remove_prefix(1);
    for (;;) {
        const size_t plain = line.find_first_of("\"\\");
        if (plain == std::string_view::npos) return false;
        text += WideFromUtf8(line.substr(0, plain));
        const bool isEnd = line[plain] == '"';
        line.remove_prefix(plain + 1);
        if (isEnd) return true;
        if (!TakeEscape(line, text)) return false;
    }
}

bool TakeBytes(std::string_view& line, SettingBytes& bytes) {
    if (!line.starts_with(bytesMark)) return false;
    line.remove_prefix(bytesMark.size());
    SkipBlanks(line);
    while (line.size() >= 2) {
        unsigned char byte = 0;
        const size_t before = line.size();
        if (!TakeNumber(line, 2, 16, byte) || before - line.size() != 2) return false;
        bytes.push_back(byte);
    }
    return true;
}

std::optional<Setting> ParseValue(std::string_view text) {
    std::u16string quoted;
    SettingBytes bytes;
    uint32_t number = 0;
    std::optional<Setting> value;
    if (TakeQuoted(text, quoted))
        value = std::move(quoted);
    else if (TakeBytes(text, bytes))
        value = std::move(bytes);
    else if (TakeNumber(text, text.size(), 10, number))
        value = number;
    SkipBlanks(text);
    return text.empty() ? value : std::nullopt;
}

void ParseLine(std::string_view line, SettingsRecord& record) {
    std::string_view rest = line;
    std::u16string name;
    SkipBlanks(rest);
    if (TakeQuoted(rest, name)) {
        SkipBlanks(rest);
        if (!rest.empty() && rest[0] == '=') {
            rest.remove_prefix(1);
            SkipBlanks(rest);
            if (std::optional<Setting> value = ParseValue(rest)) {
                record.Set(name, std::move(*value));
                return;
            }
        }
    }
    record.otherLines.emplace_back(line);
}

std::string FormatValue(const Setting& value) {
    if (const auto* text = std::get_if<std::u16string>(&value)) return Quote(*text);
    if (const auto* number = std::get_if<uint32_t>(&value)) return std::to_string(*number);
    std::string text = std::string(bytesMark) + ' ';
    for (unsigned char byte : std::get<SettingBytes>(value)) text += {digits[byte >> 4], digits[byte & 15]};
    return text;
}

auto IsNamed(std::u16string_view name) {
    return [name](const auto& value) { return EqualsInAnyCase(value.first, name); };
}

} // namespace

const Setting* SettingsRecord::Find(std::u16string_view name) const {
    const auto found = std::ranges::find_if(values, IsNamed(name));
    return found == values.end() ? nullptr : &found->second;
}

void SettingsRecord::Set(std::u16string_view name, Setting value) {
    const auto found = std::ranges::find_if(values, IsNamed(name));
    if (found == values.end())
        values.emplace_back(name, std::move(value));
    else
        found->second = std::move(value);
}

bool SettingsRecord::Erase(std::u16string_view name) {
    return std::erase_if(values, IsNamed(name)) > 0;
}

SettingsRecords ParseSettings(std::string_view text) {
    SettingsRecords records;
    SettingsRecord* record = nullptr;
    if (constexpr std::string_view mark = "\xEF\xBB\xBF"; text.starts_with(mark))
        text.remove_prefix(mark.size());
    while (!text.empty()) {
        const size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (line.empty()) continue;
        if (line.front() == '[' && line.back() == ']')
            record = &records[WideFromUtf8(line.substr(1, line.size() - 2))];
        else
            ParseLine(line,
                      record ? *record : records[u""]); // what stands before the first key belongs to none
    }
    return records;
}

std::string FormatSettings(const SettingsRecords& records) {
    std::string text;
    for (const auto& [path, record] : records) {
        if (!text.empty()) text += '\n';
        if (!path.empty()) text += '[' + Utf8FromWide(path) + "]\n";
        for (const std::string& line : record.otherLines) text += line + '\n';
        for (const auto& [name, value] : record.values)
            text += Quote(name) + " = " + FormatValue(value) + '\n';
    }
    return text;
}

} // namespace plat
