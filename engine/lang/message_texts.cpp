#include "engine/lang/message_texts.h"

#include "platform/base/text/codepage.h"
#include "platform/base/text/number_text.h"
#include "xml/dom/xml_node.h"

#include <algorithm>
#include <optional>

void MessageTexts::Add(xmlNode& document) {
    const xmlNode* messages = document.SelectSingleNode("/message");
    if (!messages) return;
    std::unordered_map<int, std::string> added;
    for (const xmlNode* each = messages->firstChild(); each; each = each->nextSibling()) {
        if (!each->IsElement() || !each->NodeName().starts_with('c')) continue;
        const std::string_view number = std::string_view(each->NodeName()).substr(1);
        size_t used = 0;
        const int code = plat::ParseInt(number, &used);
        if (!number.empty() && used == number.size()) added.emplace(code, each->GetText());
    }
    added.merge(texts_);
    texts_ = std::move(added);
}

const std::string* MessageTexts::Find(int code) const {
    const auto found = texts_.find(code);
    return found == texts_.end() ? nullptr : &found->second;
}

namespace {

// "%s", "%2$s", "%08x": which argument, how wide, and what kind of text.
struct Conversion {
    char kind;
    size_t length;   // in the format
    size_t position; // from 1; 0: the next argument
    size_t width;
    char fill;
};

size_t SkipDigits(std::string_view text, size_t at) {
    while (at < text.size() && text[at] >= '0' && text[at] <= '9') at++;
    return at;
}

size_t NumberIn(std::string_view text, size_t begin, size_t end) {
    constexpr int largest = 64;
    return static_cast<size_t>(std::clamp(plat::ParseInt(text.substr(begin, end - begin)), 0, largest));
}

// None: a "%" that stands for itself, or another character.
std::optional<Conversion> ReadConversion(std::string_view text) {
    if (!text.starts_with('%')) return {};
    size_t at = 1;
    size_t position = 0;
    if (const size_t end = SkipDigits(text, at); end > at && text.substr(end, 1) == "$") {
        position = NumberIn(text, at, end);
        at = end + 1;
    }
    char fill = ' ';
    for (; at < text.size() && std::string_view(" 0-+#").find(text[at]) != text.npos; at++)
        if (text[at] == '0') fill = '0';
    const size_t end = SkipDigits(text, at);
    if (end == text.size() || std::string_view("sdiuxX%").find(text[end]) == text.npos) return {};
    return Conversion{text[end], end + 1, position, NumberIn(text, at, end), fill};
}

std::string Hexadecimal(int64_t number) {
    const bool isWord = number >= INT32_MIN && number < 0; // as scripts know such codes
    char digits[17];
    std::snprintf(digits, sizeof digits, "%llx",
                  static_cast<unsigned long long>(isWord ? static_cast<uint32_t>(number) : number));
    return digits;
}

std::string TextOf(const MessageArgument& argument, const Conversion& conversion) {
    if (const auto* text = std::get_if<std::string>(&argument.Value())) return *text;
    const auto* number = std::get_if<int64_t>(&argument.Value());
    if (!number && conversion.kind == 's') return plat::FormatGeneral(std::get<double>(argument.Value()), 15);
    const int64_t whole = number ? *number : plat::ToInt64(std::get<double>(argument.Value()));
    std::string digits =
        conversion.kind == 'x' || conversion.kind == 'X' ? Hexadecimal(whole) : std::to_string(whole);
    if (digits.size() < conversion.width) digits.insert(0, conversion.width - digits.size(), conversion.fill);
    return digits;
}

} // namespace

std::string FormatMessage(std::string_view format, MessageArguments arguments) {
    std::string text;
    size_t next = 0;
    while (!format.empty()) {
        size_t length = plat::CharLength(format, 0);
        if (format.starts_with("\\n")) {
            text += "\r\n";
            length = 2;
        } else if (const auto conversion = ReadConversion(format); !conversion) {
            text += format.substr(0, length);
        } else {
            length = conversion->length;
            if (conversion->kind == '%') {
                text += '%';
            } else {
                const size_t index = conversion->position ? conversion->position - 1 : next++;
                if (index < arguments.size()) text += TextOf(arguments.begin()[index], *conversion);
            }
        }
        format.remove_prefix(length);
    }
    return text;
}
