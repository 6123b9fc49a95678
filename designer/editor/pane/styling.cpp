#include "designer/editor/pane/styling.h"

void StyleWith(const Lexer& lexer, SciView& pane, int position) {
    int line = pane.LineFromPosition(pane.Send(Sci::SCI_GETENDSTYLED));
    const int start = pane.LineStart(line);
    const int end = pane.LineStart(pane.LineFromPosition(position) + 1);
    if (end < start) return;
    const LexRange range{pane.Text(), static_cast<size_t>(start), static_cast<size_t>(end),
                         static_cast<char>(start > 0 ? pane.StyleAt(start - 1) : 0)};
    const std::string styles = lexer.Colour(range);
    const int firstLevel = line > 0 ? pane.Send(Sci::SCI_GETFOLDLEVEL, line - 1) >> 16 : FoldLevel::base;
    const std::vector<int> levels = lexer.Fold(range, styles, firstLevel);
    pane.Send(Sci::SCI_STARTSTYLING, start);
    pane.SendText(Sci::SCI_SETSTYLINGEX, std::ssize(styles), styles.c_str());
    for (const int level : levels) pane.Send(Sci::SCI_SETFOLDLEVEL, line++, level);
}
