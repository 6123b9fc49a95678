#include "engine/debug/reply_text.h"

#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

// Deep recursion in a script must not make a reply grow with the square.
constexpr size_t deepestIndent = 64;

std::string Escaped(std::u16string_view text) {
    std::u16string escaped;
    for (const char16_t unit : text) {
        switch (unit) {
        case '"': escaped += u"&quot;"; break;
        case '&': escaped += u"&amp;"; break;
        case '<': escaped += u"&lt;"; break;
        case '>': escaped += u"&gt;"; break;
        case '\t': escaped += u"&#9;"; break;
        case '\n': escaped += u"&#10;"; break;
        case '\r': escaped += u"&#13;"; break;
        default: escaped += unit < ' ' || unit >= 0xFFFE ? u'?' : unit;
        }
    }
    return plat::Utf8FromWide(escaped);
}

} // namespace

ReplyElement& ReplyElement::With(std::string_view attribute, std::u16string_view value) {
    attributes_.append(" ").append(attribute).append("=\"").append(Escaped(value)).append("\"");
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
