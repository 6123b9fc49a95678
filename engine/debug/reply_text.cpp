#include "engine/debug/reply_text.h"

#include "engine/text/escapes.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

// Deep recursion in a script must not make a reply grow with the square.
constexpr size_t deepestIndent = 64;

std::string Escaped(std::u16string text) {
    const auto isForbidden = [](char16_t unit) {
        return (unit < ' ' && XmlEntityOf(unit, true).empty()) || unit >= 0xFFFE;
    };
    std::ranges::replace_if(text, isForbidden, u'?');
    std::string escaped;
    for (const char byte : plat::Utf8FromWide(text)) {
        const std::string_view entity = XmlEntityOf(static_cast<unsigned char>(byte), true);
        entity.empty() ? escaped += byte : escaped += entity;
    }
    return escaped;
}

} // namespace

ReplyElement& ReplyElement::With(std::string_view attribute, std::u16string_view value) {
    attributes_.append(" ")
        .append(attribute)
        .append("=\"")
        .append(Escaped(std::u16string(value)))
        .append("\"");
    return *this;
}

ReplyElement& ReplyElement::With(std::string_view attribute, std::string_view value) {
    return With(attribute, plat::FromNarrow(value));
}

void ReplyText::Begin(const ReplyElement& element) {
    text_.append(std::min(open_.size() + 1, deepestIndent), '\t');
    text_.append("<").append(element.name_).append(element.attributes_);
}

void ReplyText::Add(const ReplyElement& element) {
    Begin(element);
    text_ += "/>\r\n";
}

void ReplyText::AddWithText(const ReplyElement& element, std::string_view text) {
    text_.append("<").append(element.name_).append(element.attributes_).append(">");
    text_.append(Escaped(plat::FromNarrow(text))).append("</").append(element.name_).append(">\r\n");
}

void ReplyText::Open(const ReplyElement& element) {
    Begin(element);
    text_ += ">\r\n";
    open_.push_back(element.name_);
}

void ReplyText::Close() {
    text_.append(std::min(open_.size(), deepestIndent), '\t')
        .append("</")
        .append(open_.back())
        .append(">\r\n");
    open_.pop_back();
}

std::string ReplyText::Finish() {
    while (!open_.empty()) Close();
    return std::move(text_ += "</ozrdebug>\r\n");
}
