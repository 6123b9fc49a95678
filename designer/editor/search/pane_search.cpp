#include "designer/editor/search/pane_search.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/editor/pane/scintilla.h"
#include "designer/editor/search/find_dlg.h"
#include "designer/editor/search/search_request.h"
#include "engine/search/pattern_search.h"

#include <QTimer>

namespace {

constexpr int textNotFound = 9, textMissing = 10, selectionMissing = 11;

SciRange RangeOf(const Match& match) {
    return {static_cast<int>(match.begin), static_cast<int>(match.End())};
}

Match MatchOf(SciRange range) {
    return {static_cast<size_t>(range.start), static_cast<size_t>(range.Length())};
}

// As find in files walks them.
std::vector<Match> MatchesIn(const TextSearch& search, std::string_view text, Match range) {
    std::vector<Match> matches;
    for (auto match = search.Find(text, range.begin); match && match->End() <= range.End();
         match = search.Find(text, PlaceAfter(text, *match)))
        matches.push_back(*match);
    return matches;
}

} // namespace

SearchState& PaneSearch::State() const {
    return pane_.Shared().context.search;
}

DesignerSettings& PaneSearch::Settings() const {
    return pane_.Shared().context.services.settings;
}

void PaneSearch::TakeFindText() {
    const QString text = pane_.GetSelectionOrWord();
    if (text.contains('\r') || text.contains('\n'))
        State().findText.clear();
    else
        State().findText = State().options.hasEscapes ? EscapeText(text) : text;
}

void PaneSearch::ShowFindDialog() {
    TakeFindText();
    CFindDlg dialog(pane_, State().findText, Settings().findTexts, State().options);
    if (!RunDialog(dialog)) return;
    Settings().findTexts.Push(State().findText = dialog.Text());
    State().options = dialog.Options();
    if (dialog.MarksLines())
        MarkAllMatches();
    else
        FindNext(State().options.upwards);
}

void PaneSearch::ShowReplaceDialog() {
    TakeFindText();
    CReplaceDlg dialog(pane_, State().findText, Settings().findTexts, Settings().replaceTexts,
                       State().options);
    QObject::connect(&dialog, &CReplaceDlg::Pressed, &pane_, [&](CReplaceDlg::Button button) {
        OnReplaceButton(dialog, button);
        dialog.KeepClearOf(PlaceOfSelection());
    });
    QTimer::singleShot(0, &dialog, [&] { dialog.KeepClearOf(PlaceOfSelection()); });
    RunDialog(dialog);
}

QRect PaneSearch::PlaceOfSelection() const {
    const auto pointAt = [this](int position) {
        return QPoint(pane_.Send(Sci::SCI_POINTXFROMPOSITION, 0, position),
                      pane_.Send(Sci::SCI_POINTYFROMPOSITION, 0, position));
    };
    const SciRange range = pane_.Selection();
    const int lineHeight = pane_.Send(Sci::SCI_TEXTHEIGHT, 0);
    const QRect place(pointAt(range.start), pointAt(range.end) + QPoint(0, lineHeight));
    return place.normalized().translated(pane_.viewport()->mapToGlobal(QPoint()));
}

void PaneSearch::OnReplaceButton(CReplaceDlg& dialog, CReplaceDlg::Button button) {
    Settings().findTexts.Push(State().findText = dialog.Text());
    State().options = dialog.Options();
    if (button == CReplaceDlg::FindNext) return void(FindNext(State().options.upwards));
    Settings().replaceTexts.Push(State().replaceText = dialog.Replacement());
    if (button == CReplaceDlg::Replace)
        ReplaceOnce();
    else
        ReplaceAll(button == CReplaceDlg::ReplaceInSelection);
}

void PaneSearch::FindAgain(bool turnsRound) {
    if (State().findText.isEmpty())
        ShowFindDialog();
    else
        FindNext(State().options.upwards != turnsRound);
}

void PaneSearch::FindWord(bool turnsRound) {
    TakeFindText();
    FindAgain(turnsRound);
}

void PaneSearch::TellNotFound() const {
    CErrorMessage::ShowMessage(textNotFound, State().findText);
}

// Null when there is nothing to seek; the user has been told.
std::unique_ptr<TextSearch> PaneSearch::Prepare() {
    const std::optional<std::string> text = ExpandSearchText(State().findText, State().options);
    try {
        if (!text)
            TellNotFound();
        else if (text->empty())
            CErrorMessage::ShowMessage(textMissing);
        else
            return MakeSearch(*text, State().options);
    } catch (const PatternError& error) {
        ShowBox(Tr("editor.wrongExpression", State().findText, PatternReason(error)));
    }
    return nullptr;
}

std::optional<Match> PaneSearch::Seek(const TextSearch& search, bool upwards) const {
    const std::string_view text = pane_.Text();
    const Match selection = MatchOf(pane_.Selection());
    auto match = upwards ? search.FindLast(text, selection.begin) : search.Find(text, selection.End());
    const bool staysInPlace = match && match->length == 0 &&
                              (upwards ? selection.begin : selection.End()) == match->begin &&
                              (selection.length > 0 || emptyMatchAt_ == pane_.Caret());
    if (staysInPlace && !upwards) match = search.Find(text, PlaceAfter(text, *match));
    if (staysInPlace && upwards)
        match = selection.begin > 0 ? search.FindLast(text, selection.begin - 1) : std::nullopt;
    if (match || !State().options.wraps) return match;
    return upwards ? search.FindLast(text, text.size()) : search.Find(text, 0);
}

void PaneSearch::ShowMatch(const Match& match) {
    const SciRange range = RangeOf(match);
    pane_.Reveal(range);
    pane_.Send(Sci::SCI_ENSUREVISIBLEENFORCEPOLICY, pane_.LineFromPosition(range.start));
    pane_.Send(Sci::SCI_SETXOFFSET, 0); // else only the match's end would show after a long line
    pane_.Select(range.start, range.end);
    emptyMatchAt_ = range.IsEmpty() ? range.start : -1;
}

bool PaneSearch::SelectNext(const TextSearch& search, bool upwards) {
    const std::optional<Match> match = Seek(search, upwards);
    if (match)
        ShowMatch(*match);
    else
        TellNotFound();
    return match.has_value();
}

bool PaneSearch::FindNext(bool upwards) {
    const auto search = Prepare();
    return search && SelectNext(*search, upwards);
}

void PaneSearch::MarkAllMatches() {
    const auto search = Prepare();
    if (!search) return;
    const std::string_view text = pane_.Text();
    const std::vector<Match> matches = MatchesIn(*search, text, {0, text.size()});
    int lastLine = -1;
    for (const Match& match : matches) {
        const int line = pane_.LineFromPosition(RangeOf(match).start);
        if (std::exchange(lastLine, line) != line) pane_.MarkerAdd(line, Marker::Bookmark);
    }
    if (matches.empty()) TellNotFound();
}

void PaneSearch::ReplaceOnce() {
    const auto search = Prepare();
    const auto form = ExpandSearchText(State().replaceText, State().options);
    if (!search || !form) return;
    const bool upwards = State().options.upwards;
    const Match selected = MatchOf(pane_.Selection());
    const bool isShown = search->Find(pane_.Text(), selected.begin) == selected ||
                         search->FindLast(pane_.Text(), selected.End()) == selected;
    if (!isShown) pane_.Send(Sci::SCI_SETEMPTYSELECTION, pane_.Selection().start);
    if ((!isShown && !SelectNext(*search, upwards)) || !pane_.MayChange()) return;

    const SciRange range = pane_.Selection();
    const std::string replacement = search->Replacement(pane_.Text(), MatchOf(range), *form);
    pane_.Replace(range, replacement);
    pane_.Select(range.start + static_cast<int>(replacement.size()), range.start);
    emptyMatchAt_ = range.start;
    SelectNext(*search, upwards);
}

void PaneSearch::ReplaceAll(bool inSelection) {
    const auto search = Prepare();
    const auto form = ExpandSearchText(State().replaceText, State().options);
    if (!search || !form) return;
    SciRange range = pane_.Selection();
    if (inSelection && range.IsEmpty()) return void(CErrorMessage::ShowMessage(selectionMissing));
    if (!inSelection) range = {State().options.wraps ? 0 : range.start, pane_.GetLength()};

    // All are found in the text as it is, so no replacement makes or hides a match.
    const std::string_view text = pane_.Text();
    std::vector<std::pair<SciRange, std::string>> changes;
    for (const Match& match : MatchesIn(*search, text, MatchOf(range))) {
        const bool beginsNextLine = inSelection && RangeOf(match).start == range.end &&
                                    pane_.LineStart(pane_.LineFromPosition(range.end)) == range.end;
        if (!beginsNextLine) changes.emplace_back(RangeOf(match), search->Replacement(text, match, *form));
    }
    if (changes.empty()) return TellNotFound();
    if (!pane_.MayChange()) return;

    const UndoStep step(pane_);
    int growth = 0;
    for (const auto& [old, replacement] : changes) {
        pane_.Replace({old.start + growth, old.end + growth}, replacement);
        growth += static_cast<int>(replacement.size()) - old.Length();
    }
    const int end = (inSelection ? range : changes.back().first).end + growth;
    pane_.Select(inSelection ? range.start : end, end);
}
