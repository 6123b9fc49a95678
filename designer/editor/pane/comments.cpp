#include "designer/editor/pane/comments.h"

#include "designer/editor/pane/line_ends.h"
#include "designer/editor/styles/lexer.h"

namespace {

SciRange RangeToComment(const SciView& pane) {
    if (!pane.Selection().IsEmpty()) return pane.Selection();
    const int line = pane.GetCurrentLine();
    return {pane.Send(Sci::SCI_GETLINEINDENTPOSITION, line), pane.LineRange(line).end};
}

void Select(SciView& pane, SciRange range, bool isCaretFirst) {
    pane.Select(isCaretFirst ? range.end : range.start, isCaretFirst ? range.start : range.end);
}

// Each pair of marks with the blank inside them, in the order of the text.
std::vector<SciRange> FindMarks(std::string_view text, int offset) {
    std::vector<SciRange> marks;
    const auto add = [&](size_t begin, size_t end) {
        marks.push_back({offset + static_cast<int>(begin), offset + static_cast<int>(end)});
    };
    for (size_t open = text.find("/*"); open != text.npos;) {
        const size_t close = text.find("*/", open + 2);
        if (close == text.npos) break;
        add(open, open + 2 + (text[open + 2] == ' '));
        add(close - (text[close - 1] == ' ' && close > open + 3), close + 2);
        open = text.find("/*", close + 2);
    }
    return marks;
}

} // namespace

void CommentSelection(SciView& pane) {
    const SciRange range = RangeToComment(pane);
    if (range.IsEmpty()) return;
    const bool isCaretFirst = pane.Caret() < range.end;
    const UndoStep step(pane);
    pane.Replace({range.end, range.end}, " */");
    pane.Replace({range.start, range.start}, "/* ");
    Select(pane, {range.start + 3, range.end + 3}, isCaretFirst);
}

void UncommentSelection(SciView& pane) {
    SciRange range = RangeToComment(pane);
    if (range.IsEmpty()) return;
    const bool isCaretFirst = pane.Caret() < range.end;
    const std::vector<SciRange> marks = FindMarks(pane.Text(range), range.start);
    const UndoStep step(pane);
    for (auto mark = marks.rbegin(); mark != marks.rend(); ++mark) {
        pane.Replace(*mark, {});
        range.end -= mark->Length();
    }
    Select(pane, range, isCaretFirst);
}

void InsertCommentLines(SciView& pane, int line, std::string_view comment) {
    const int start = pane.LineStart(line);
    const std::string indent(pane.Text({start, pane.Send(Sci::SCI_GETLINEINDENTPOSITION, line)}));
    std::string text;
    for (size_t at = 0; at < comment.size(); ++at) {
        if (at == 0 || EndsLine(comment, at - 1)) text += indent;
        text += comment[at];
    }
    if (!EndsLine(comment, comment.size() - 1)) text += '\n';
    const UndoStep step(pane);
    pane.Replace({start, start}, WithLineEndsOf(pane, text));
}
