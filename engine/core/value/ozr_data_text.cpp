// What a value of every type looks like as text.
#include "engine/core/value/ozr_data.h"
#include "engine/core/value/ozr_date.h"
#include "platform/base/text/codepage.h"

#include <charconv>

namespace {

// A text picture: "quoted text", @ (the whole text), S2.3 (three bytes behind the first two), N.
class TextPicture {
public:
    TextPicture(std::string_view picture, std::string_view text) : rest_(picture), text_(text) {}

    std::string Apply(bool showsN) {
        std::string result;
        while (!rest_.empty()) {
            const std::string_view next = Take(plat::CharLength(rest_, 0));
            if (next == "\"") {
                result += Take(rest_.find('"'));
                Take(1);
            } else if (next == "@") {
                result += text_;
            } else if (next == "S") {
                const size_t start = TakeNumber();
                const size_t length = rest_.substr(0, 1) == "." ? (Take(1), TakeNumber()) : 0;
                result += Part(start, length);
            } else if (next == "N") {
                if (!showsN) return {};
            } else {
                result.append(next).append("?");
            }
        }
        return result;
    }

private:
    std::string_view Take(size_t count) {
        const std::string_view taken = rest_.substr(0, count);
        rest_.remove_prefix(taken.size());
        return taken;
    }
    size_t TakeNumber() {
        size_t value = 0;
        const auto end = std::from_chars(rest_.data(), rest_.data() + rest_.size(), value).ptr;
        Take(static_cast<size_t>(end - rest_.data()));
        return value;
    }
    // Never cuts a character in two.
    std::string_view Part(size_t start, size_t length) const {
        size_t from = 0;
        while (from < start && from < text_.size()) from += plat::CharLength(text_, from);
        if (length == 0 || length >= text_.size() - from) return text_.substr(from);
        size_t to = from;
        while (to < from + length) {
            const size_t next = to + plat::CharLength(text_, to);
            if (next > from + length) break;
            to = next;
        }
        return text_.substr(from, to - from);
    }

    std::string_view rest_, text_;
};

} // namespace

std::string OzrData::Format(const OzrLocale* locale, Picture picture, int decimals, int show) const {
    switch (Type()) {
    case OzrDataType::Undefined: return "undefined";
    case OzrDataType::Null: return "null";
    case OzrDataType::Boolean: return Integer() ? "true" : "false";
    case OzrDataType::Integer:
    case OzrDataType::Number: return FormatNumber(locale, picture, decimals, show);
    case OzrDataType::Date: return FormatDate(locale, picture);
    case OzrDataType::String: return FormatString(picture, show);
    case OzrDataType::Fixed: return FormatFixed(picture, decimals, show);
    case OzrDataType::Object: return "object";
    case OzrDataType::Bytecode: return "bytecode";
    case OzrDataType::Handle: return "handle";
    case OzrDataType::Reference: return "object reference";
    case OzrDataType::Operator: return "operator";
    case OzrDataType::PropertyName: return "property reference";
    case OzrDataType::FunctionName: return "function reference";
    default: return "N/A";
    }
}

std::string OzrData::GetText() const {
    return Format(nullptr, {});
}

std::string OzrData::FormatDate(const OzrLocale* locale, Picture picture) const {
    return FormatDateSerial(locale, ToDateValue(locale), picture.value_or(""));
}

std::string OzrData::FormatString(Picture picture, int show) const {
    if (Type() != OzrDataType::String) return OzrData().AssignText(GetText()).FormatString(picture, show);
    if (!picture || picture->empty()) return std::string(Text());
    return TextPicture(*picture, Text()).Apply(show != 0);
}
