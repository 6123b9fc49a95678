// Decides when a pane indents, offers names or shows a tip.
#pragma once

#include "designer/editor/aids/member_completion.h"
#include "designer/editor/pane/sci_view.h"

struct SharedText;

class TypingAids {
public:
    TypingAids(SciView& pane, SharedText& shared) : pane_(pane), shared_(shared) {}

    void CharAdded(int typed);

    void CompleteMember();
    void CompleteWord();
    void FollowTypedWord(); // a very long list holds only a part of its items
    void ShowParameterHint();
    void UpdateParameterHint(); // the highlight follows the caret

    // Unfinished Japanese text fits no name and closes the list, which comes back for the finished text.
    void BeginComposing() { resumesList_ = IsListOpen(); }
    void EndComposing();

    void OnDwellStart(int position);
    void OnDwellEnd();
    void CancelTip() { pane_.Send(Sci::SCI_CALLTIPCANCEL); }

private:
    bool IsHintOpen() const { return !hint_.empty() && pane_.Send(Sci::SCI_CALLTIPACTIVE); }
    bool IsListOpen() const { return pane_.Send(Sci::SCI_AUTOCACTIVE); }
    void TypedInHint(int typed);
    void TypedInList(int typed);
    void OpenParenthesis();
    bool CompletesAfter(int typed) const;

    std::string_view LineBeforeCaret() const;
    ScriptLookup Lookup() const;
    void PrepareList();
    using Completion = void (TypingAids::*)();
    void OpenList(size_t typedLength, std::vector<std::string> items, Completion completion);
    void FillList();

    SciView& pane_;
    SharedText& shared_;
    std::string hint_; // empty while the tip is a word's

    std::vector<std::string> items_;  // of the latest list, in their order: "name" or "name?icon"
    int listStart_ = 0;               // where its word begins
    int openedAt_ = 0;                // the caret when the items were collected
    Completion completion_ = nullptr; // that collected them
    int filledAt_ = 0;                // the caret when the component got its part of the items
    bool isListPrepared_ = false, resumesList_ = false;
};
