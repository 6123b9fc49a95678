#include "designer/editor/pane/indentation.h"

#include "designer/editor/styles/lexer.h"
#include "designer/editor/styles/word_list.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int lookBack = 20;

enum class LineKind { Other, BlockStart, BlockEnd, Statement };

bool IsWordList(const StyleAndWords& pair) {
    return !pair.words.empty() && std::isalpha(static_cast<unsigned char>(pair.words[0]));
}

// Where the part has it last.
std::optional<size_t> FindLast(std::string_view part, const StyleAndWords& pair) {
    if (IsWordList(pair))
        return std::ranges::count(SplitWords(pair.words), part) ? std::optional(0) : std::nullopt;
    const size_t found = pair.words.empty() ? part.npos : part.rfind(pair.words[0]);
    return found == part.npos ? std::nullopt : std::optional(found);
}

class Indenter {
public:
    Indenter(SciView& pane, const Language& language)
        : pane_(pane), language_(language), step_(pane.Send(Sci::SCI_GETINDENT)) {}

    void Follow(int typed) {
        const int line = pane_.GetCurrentLine();
        const std::string &start = language_.blockStart.words, &end = language_.blockEnd.words;
        if (end.size() == 1 && typed == end[0]) {
            if (BeginsWithTyped(line)) Outdent(line);
        } else if (!start.empty() && typed == start[0]) {
            if (line > 0 && KindOf(line - 1) == LineKind::Statement && BeginsWithTyped(line)) Outdent(line);
        } else if ((typed == '\r' || typed == '\n') && line > 0 &&
                   pane_.Selection().start == pane_.LineStart(line)) {
            if (end.size() > 1 && BeginsWithBlockEnd(line - 1)) Outdent(line - 1);
            const bool closes = end.size() == 1 && pane_.CharAt(TextStart(line)) == end[0];
            SetIndentation(line, std::max(0, IndentOfBlockAbove(line - 1) - (closes ? step_ : 0)));
            const bool hasText = TextStart(line - 1) < pane_.LineRange(line - 1).end;
            if (hasText) pane_.Select(TextStart(line), TextStart(line)); // not before blanks that came along
        }
    }

private:
    int TextStart(int line) const { return pane_.Send(Sci::SCI_GETLINEINDENTPOSITION, line); }

    // The runs of one style.
    std::vector<std::string> PartsOf(int line, int style) const {
        std::vector<std::string> parts;
        bool isInPart = false;
        for (int at = pane_.LineStart(line), end = pane_.LineStart(line + 1); at < end; ++at) {
            const bool wasInPart = std::exchange(isInPart, pane_.StyleAt(at) == style);
            if (!isInPart) continue;
            if (!wasInPart) parts.emplace_back();
            parts.back() += pane_.CharAt(at);
        }
        return parts;
    }

    bool BeginsStatement(int line) const {
        return std::ranges::any_of(PartsOf(line, language_.statementIndent.style), [this](const auto& part) {
            return FindLast(part, language_.statementIndent).has_value();
        });
    }

    // Whatever a comment says behind it.
    bool EndsWithSemicolon(int line) const {
        constexpr int lastCommentStyle = 3; // from 1 on, in each language that has such statements
        for (int at = pane_.LineRange(line).end; --at >= pane_.LineStart(line);) {
            const int style = pane_.StyleAt(at);
            const bool isComment = style > 0 && style <= lastCommentStyle;
            if (!isComment && !IsWhite(pane_.CharAt(at))) return pane_.CharAt(at) == ';';
        }
        return false;
    }

    // The last brace decides.
    LineKind KindOf(int line) const {
        LineKind kind =
            BeginsStatement(line) && !EndsWithSemicolon(line) ? LineKind::Statement : LineKind::Other;
        for (const std::string& part : PartsOf(line, language_.blockEnd.style)) {
            const auto start = FindLast(part, language_.blockStart), end = FindLast(part, language_.blockEnd);
            if (start != end) kind = start > end ? LineKind::BlockStart : LineKind::BlockEnd;
        }
        return kind;
    }

    int IndentOfBlockAbove(int line) const {
        if (line < 0) return 0;
        for (int above = line; above >= std::max(0, line - lookBack); --above) {
            const LineKind kind = KindOf(above);
            if (kind == LineKind::Other) continue;
            const bool opens = kind == LineKind::BlockStart || (kind == LineKind::Statement && above == line);
            return pane_.Send(Sci::SCI_GETLINEINDENTATION, above) + (opens ? step_ : 0);
        }
        return pane_.Send(Sci::SCI_GETLINEINDENTATION, line);
    }

    bool BeginsWithTyped(int line) const { return TextStart(line) == pane_.Caret() - 1; }

    bool BeginsWithBlockEnd(int line) const {
        const auto parts = PartsOf(line, language_.blockEnd.style);
        return !parts.empty() && FindLast(parts[0], language_.blockEnd);
    }

    void Outdent(int line) { SetIndentation(line, IndentOfBlockAbove(line - 1) - step_); }

    // The caret keeps its place in the text.
    void SetIndentation(int line, int indentation) {
        if (indentation < 0) return;
        const int caret = pane_.Caret(), before = TextStart(line);
        pane_.Send(Sci::SCI_SETLINEINDENTATION, line, indentation);
        const int after = TextStart(line);
        const int moved = caret >= before ? caret + after - before : std::min(caret, after);
        pane_.Select(moved, moved);
    }

    SciView& pane_;
    const Language& language_;
    int step_;
};

} // namespace

void IndentAfterTyping(SciView& pane, const Language& language, int typed) {
    Indenter(pane, language).Follow(typed);
}
