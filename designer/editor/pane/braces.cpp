#include "designer/editor/pane/braces.h"

#include <algorithm>

namespace {

constexpr int signStyle = 10;

struct BracePair {
    int brace = -1, partner = -1;
    bool isColon = false; // it opens a block that ends with its indentation
    bool isCaretInside = false;
};

BracePair FindBraces(SciView& pane, const Language& language) {
    const int caret = pane.Caret();
    pane.StyleUpTo(std::min(caret + 1, pane.GetLength()));
    for (const int at : {caret - 1, caret}) {
        if (at < 0 || at >= pane.GetLength()) continue;
        const char c = pane.CharAt(at);
        const int style = pane.StyleAt(at);
        const bool isBrace = std::string_view("[](){}").find(c) != std::string_view::npos &&
                             (language.braceStyle == 0 || style == language.braceStyle);
        const bool isColon = language.OpensBlocksWithColon() && c == ':' && style == signStyle;
        if (!isBrace && !isColon) continue;
        const int partner =
            isBrace ? pane.Send(Sci::SCI_BRACEMATCH, at)
                    : pane.LineRange(pane.Send(Sci::SCI_GETLASTCHILD, pane.LineFromPosition(at), -1)).end;
        return {at, partner, isColon, (at < caret) == (partner > at)};
    }
    return {};
}

int GuideColumn(SciView& pane, const BracePair& pair) {
    const auto column = [&](int position) { return pane.Send(Sci::SCI_GETCOLUMN, position); };
    if (!pair.isColon) return std::min(column(pair.brace), column(pair.partner));
    const int line = pane.LineFromPosition(pair.brace);
    const int byNextLine = pane.Send(Sci::SCI_GETLINEINDENTATION, line + 1) - pane.Send(Sci::SCI_GETINDENT);
    const int own = byNextLine > 1 ? byNextLine : pane.Send(Sci::SCI_GETLINEINDENTATION, line);
    return column(pair.partner) == 0 ? own : std::min(own, column(pair.partner));
}

} // namespace

void HighlightBraces(SciView& pane, const Language& language) {
    const BracePair pair = FindBraces(pane, language);
    const bool hasPartner = pair.partner >= 0;
    if (pair.brace >= 0 && !hasPartner)
        pane.Send(Sci::SCI_BRACEBADLIGHT, pair.brace);
    else
        pane.Send(Sci::SCI_BRACEHIGHLIGHT, pair.brace, pair.partner);
    const bool showsGuide = hasPartner && pane.Send(Sci::SCI_GETINDENTATIONGUIDES);
    pane.Send(Sci::SCI_SETHIGHLIGHTGUIDE, showsGuide ? GuideColumn(pane, pair) : 0);
}

void GoToMatchingBrace(SciView& pane, const Language& language, bool selects) {
    pane.StyleUpTo(pane.GetLength()); // else braces in strings would count
    BracePair pair = FindBraces(pane, language);
    if (pair.partner < 0) return;
    const bool comesFirst = pair.brace < pair.partner;
    ++(comesFirst == pair.isCaretInside ? pair.brace : pair.partner);
    pane.Reveal({pair.brace, pair.partner});
    pane.Select(selects ? pair.brace : pair.partner, pair.partner);
}
