#include "designer/base/output.h"

#include <string_view>

namespace {

// The client begins a line with a letter that tells what happened to the file.
int StyleOfCvsLine(const QString& line) {
    constexpr struct {
        std::u16string_view letters;
        int style;
    } styles[] = {{u"?", 2}, {u"AMN", 15}, {u"CI", 5}, {u"DR", 4}, {u"LU", 14}, {u"P", 11}, {u"T", 13}};
    for (const auto& [letters, style] : styles) {
        if (!line.isEmpty() && letters.find(line.front().unicode()) != letters.npos) return style;
    }
    return OutputStyle::Plain;
}

} // namespace

void IOutput::OnOutputLine(OutputSource source, const QString& line) {
    switch (source) {
    case OutputSource::None: break;
    case OutputSource::Tool: Text(line); break;
    case OutputSource::VersionControl: Text(line, StyleOfCvsLine(line)); break;
    case OutputSource::Search: Output({.text = line, .page = OutputPage::Search, .newline = false}); break;
    case OutputSource::Error: Line(line, OutputStyle::Failure); break;
    }
}
