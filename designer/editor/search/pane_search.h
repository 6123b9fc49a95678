// Finding and replacing in one pane of the text editor.
#pragma once

#include "designer/editor/pane/sci_view.h"
#include "designer/editor/search/replace_dlg.h"
#include "engine/search/text_search.h"

#include <memory>

class CScintilla;

class PaneSearch {
public:
    explicit PaneSearch(CScintilla& pane) : pane_(pane) {}

    void ShowFindDialog();
    void ShowReplaceDialog();
    void FindAgain(bool turnsRound); // in the last direction, or against it
    void FindWord(bool turnsRound);  // the selection, or the word at the caret

    // These take texts and options from the search state.
    bool FindNext(bool upwards);
    void MarkAllMatches();
    void ReplaceOnce();
    void ReplaceAll(bool inSelection);

private:
    SearchState& State() const;
    DesignerSettings& Settings() const;
    void TakeFindText();
    QRect PlaceOfSelection() const; // on the screen
    void OnReplaceButton(CReplaceDlg& dialog, CReplaceDlg::Button button);
    std::unique_ptr<TextSearch> Prepare();
    std::optional<Match> Seek(const TextSearch& search, bool upwards) const;
    bool SelectNext(const TextSearch& search, bool upwards);
    void ShowMatch(const Match& match);
    void TellNotFound() const;

    CScintilla& pane_;
    int emptyMatchAt_ = -1; // shown last; the next search must move on from it
};
