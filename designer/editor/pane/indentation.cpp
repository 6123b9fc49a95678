#include "designer/editor/pane/indentation.h"

#include "designer/editor/styles/word_list.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int lookBack = 20;
constexpr size_t mostParts = 20;

enum class LineKind { Other, BlockStart, BlockEnd, Statement };

bool IsWordList(const StyleAndWords& pair) {
    return !pair.words.empty() && std::isalpha(static_cast<unsigned char>(pair.words[0]));
}

bool Matches(std::string_view part, const StyleAndWords& pair) {
    if (!IsWordList(pair)) return !pair.words.empty() && part.find(pair.words[0]) != part.npos;
    return std::ranges::count(SplitWords(pair.words), part) > 0;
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
            SetIndentation(line, IndentOfBlockAbove(line - 1));
        }
    }

private:
    // The runs of one style.
    std::vector<std::string> PartsOf(int line, int style) const {
        std::vector<std::string> parts;
        bool isInPart = false;
        for (int at = pane_.LineStart(line), end = pane_.LineStart(line + 1); at < end; ++at) {
            const bool wasInPart = std::exchange(isInPart, pane_.StyleAt(at) == style);
            if (!isInPart) continue;
            if (!wasInPart && parts.size() == mostParts) break;
            if (!wasInPart) parts.emplace_back();
            parts.back() += pane_.CharAt(at);
        }
        return parts;
    }

    LineKind KindOf(int line) const {
        LineKind kind = LineKind::Other;
        for (const std::string& part : PartsOf(line, language_.statementIndent.style))
            if (Matches(part, language_.statementIndent)) kind = LineKind::Statement;
        for (const std::string& part : PartsOf(line, language_.blockEnd.style)) {
            if (Matches(part, language_.blockEnd)) kind = LineKind::BlockEnd;
            if (Matches(part, language_.blockStart)) kind = LineKind::BlockStart;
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

    bool BeginsWithTyped(int line) const {
        return pane_.Send(Sci::SCI_GETLINEINDENTPOSITION, line) == pane_.Caret() - 1;
    }

    bool BeginsWithBlockEnd(int line) const {
        const auto parts = PartsOf(line, language_.blockEnd.style);
        return !parts.empty() && Matches(parts[0], language_.blockEnd);
    }

    void Outdent(int line) { SetIndentation(line, IndentOfBlockAbove(line - 1) - step_); }

    // The caret keeps its place in the text.
    void SetIndentation(int line, int indentation) {
        if (indentation < 0) return;
        const int caret = pane_.Caret(), before = pane_.Send(Sci::SCI_GETLINEINDENTPOSITION, line);
        pane_.Send(Sci::SCI_SETLINEINDENTATION, line, indentation);
        const int after = pane_.Send(Sci::SCI_GETLINEINDENTPOSITION, line);
        pane_.Send(Sci::SCI_GOTOPOS, caret >= before ? caret + after - before : std::min(caret, after));
        pane_.Send(Sci::SCI_CHOOSECARETX);
    }

    SciView& pane_;
    const Language& language_;
    int step_;
};

} // namespace

void IndentAfterTyping(SciView& pane, const Language& language, int typed) {
    Indenter(pane, language).Follow(typed);
}
