#include "designer/editor/pane/line_ends.h"

#include "designer/editor/styles/lexer.h"

namespace {

constexpr std::string_view lineEnds[] = {"\r\n", "\r", "\n"}; // by the component's numbers

} // namespace

void AdoptFirstLineEnd(SciView& pane) {
    const auto* found = std::ranges::find(lineEnds, pane.Text({pane.LineRange(0).end, pane.LineStart(1)}));
    pane.Send(Sci::SCI_SETEOLMODE, found == std::end(lineEnds) ? 0 : found - lineEnds);
}

std::string WithLineEndsOf(const SciView& pane, std::string_view text) {
    const std::string_view lineEnd = lineEnds[pane.Send(Sci::SCI_GETEOLMODE)];
    std::string result;
    for (size_t at = 0; at < text.size(); ++at) {
        if (EndsLine(text, at))
            result += lineEnd;
        else if (text[at] != '\r')
            result += text[at];
    }
    return result;
}
