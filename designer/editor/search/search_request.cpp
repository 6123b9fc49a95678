#include "designer/editor/search/search_request.h"

#include "designer/base/files/search_escapes.h"
#include "designer/base/texts/texts.h"
#include "engine/search/pattern_search.h"
#include "platform/base/text/codepage.h"

std::optional<std::string> ExpandSearchText(const QString& typed, const SearchOptions& options) {
    std::string text = ExpandEscapes(typed.toStdString(), options.hasEscapes, options.isExpression);
    if (!plat::IsValidUtf8(text)) return {};
    return text;
}

std::unique_ptr<TextSearch> MakeSearch(const std::string& text, const SearchOptions& options) {
    if (options.isExpression) return std::make_unique<PatternSearch>(text, options.matchCase, true);
    return std::make_unique<PlainSearch>(text, options.matchCase, options.wholeWord);
}

QString EscapeText(const QString& text) {
    constexpr QStringView controls = u"\a\b\t\n\v\f\r\\", letters = u"abtnvfr\\";
    QString escaped;
    for (const QChar c : text) {
        if (controls.contains(c))
            escaped += QString('\\') + letters[controls.indexOf(c)];
        else if (c < ' ')
            escaped += QString::asprintf("\\%03o", c.unicode());
        else
            escaped += c;
    }
    return escaped;
}

QString PatternReason(const PatternError& error) {
    constexpr std::pair<std::string_view, std::string_view> reasons[] = {
        {"expression too large", "editor.patternTooLarge"},
        {R"(\( without \))", "editor.patternOpenGroup"},
        {R"(\) without \()", "editor.patternClosedGroup"},
        {"reference to a group that is not there", "editor.patternNoGroup"},
        {"[ without ]", "editor.patternOpenSet"},
        {"nothing to repeat", "editor.patternNoRepeat"}};
    for (const auto& [reason, name] : reasons)
        if (reason == error.text) return Tr(name);
    return QString::fromStdString(error.text);
}
