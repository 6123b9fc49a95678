// What all fields for typing have in common: which characters come in, the clipboard, the focus, and how the
// window's text becomes the value.
#pragma once

#include "engine/controls/control_windows.h"
#include "engine/controls/entry/edit_state.h"
#include "engine/display/object/ozr_display_object_method.h"

#include <algorithm>

class OzrEditBase : public OzrDisplayObjectMethod {
public:
    using OzrDisplayObjectMethod::OzrDisplayObjectMethod;

    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    bool ClearValue() override;
    bool Create() override;
    bool Update() override;

    bool IsTextInput() const override { return true; }
    bool CommitInput() override;
    void TakeInput() override;
    bool WantsKey(const KeyEventArgs& key) override; // of one line
    bool OnKeyDown(const KeyEventArgs& key) override;
    TapSpot SpotAt(plat::POINT client) override;

protected:
    OzrEditBase(const OzrEditBase& source) : OzrDisplayObjectMethod(source), margins_(source.margins_) {}

    plat::HWND CreateOwnWindow(plat::HWND parent) override;
    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;
    plat::HWND OnFocusGiven() override;

    // The value and the window
    virtual plat::DWORD EditStyle();                  // of one line, unless a field says more
    virtual void ShowValue(const OzrData& value) = 0; // a script has set it
    // What the text stands for, as a value of the old one's kind. None: it cannot be read.
    virtual std::optional<OzrData> ReadInputValue();
    virtual bool IsNewValue(const OzrData& value);
    virtual void StoreInputValue(const OzrData& value) { SetPropertyFromView(PropertyId::Value, value); }

    // The focus
    virtual void BeginEditText() {}
    virtual void EndEditText() {}
    virtual void SelectOnFocus() { SelectAll(); }

    // Input. True: the field has dealt with it, and the window must not.
    virtual bool ClaimNavigationKey(const KeyEventArgs& /*key*/, bool& /*commits*/) { return false; }
    virtual bool HandleEditKey(const KeyEventArgs& /*key*/) { return false; }
    virtual bool ConsumeChar(char16_t character);
    bool EditWantsKey(const KeyEventArgs& key); // it makes a character, which is not the form's as well
    virtual int WantedClasses(); // as InputMode names them: whether an input method has work here
    virtual bool OnLButtonDown() { return SelectZero(); }
    virtual bool OnLButtonDblClk() { return false; }
    virtual std::optional<plat::Text> GetCopyText(bool /*cuts*/) { return {}; }
    virtual bool ClearSelection() { return false; }
    virtual bool UndoEdit() { return false; }
    virtual bool CanUndo();
    virtual void PasteText(plat::TextView text); // as far as MaxLength and InputMode let it

    bool IsEditable() { return ValueOf(DisplayId::Editable).ToBoolean(); }
    bool HasFocus() const { return hasFocus_; }
    void BeginNextEntry();
    bool IsStillTyping() const { return isStillTyping_; }
    const plat::Text* InterruptedText(); // of an entry that another window has interrupted, and that goes on
    void Commit();                       // also without the focus
    void MarkValuePending();             // the window is to show the value, changed or not
    void AutoTabToNext();                // the field is full: moves on, if AutoTab asks for it
    void SetInputState(int state);       // as UndecidedColor names it
    InputState GetInputState() const override { return inputState_; }

    EditState ReadState() const;
    void ShowState(const EditState& state) const;
    void SelectAll() const;
    bool SelectZero(); // of a number, not a text "0"
    void InsertText(plat::TextView text, int flags);

    // Runs a menu or a dialog, through which the field keeps its focus. False: the field is gone.
    bool WhilePopupIsOpen(const std::function<void()>& run);
    bool WhileHelperIsOpen(const std::function<void()>& run); // the soft input panel makes room for it
    double PopupScale() const;

private:
    struct Margins {
        int left = 0, right = 0;
    };
    // How far the user has come with the value on show. Next looks like the one that he has entered, and his
    // first character replaces it. A tap begins no entry, but perhaps a correction.
    enum class Stage { Next, New, Ended, Tapped, Corrected, Typed };

    bool IsOverruled();
    bool WasEditable(); // up to now
    void StoreTyped();
    void StoreWhileTyping(); // the text stays as it is
    void TellTouch();
    bool SetMargins(std::span<OzrData> arguments);
    void UpdateFormatRect();
    bool PaintWithPlaceholder(plat::HDC given);

    // edit_input.cpp
    bool HandleInput(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam);
    void OnSetFocus(plat::WPARAM wParam);
    void OnKillFocus(plat::HWND next = {});
    void ApplyImeMode();
    bool RunCommandKey(const KeyEventArgs& key);
    bool OnNavigationKey(KeyEventArgs key);
    void SelectNext() {
        if (stage_ == Stage::Next) SelectOnFocus();
    }
    void OnCorrected() { stage_ = std::max(stage_, IsEditable() ? Stage::Corrected : Stage::Tapped); }
    void TakeChar(char16_t character, plat::LPARAM data);
    void TakeComposition(plat::LPARAM flags);
    bool PressAt(plat::POINT client);
    void LeaveHeldText();
    void OpenMenu(plat::POINT client);
    bool Copy(bool cuts);
    void Paste();

    std::optional<Margins> margins_;
    bool hasNewMargins_ = true;
    InputState inputState_ = InputState::Normal;
    int suppressedKey_ = 0; // the form has had it, so its character does not count
    bool hasFocus_ = false, isPopupOpen_ = false, isStillTyping_ = false;
    Stage stage_ = Stage::New;
    bool isHeld_ = false;           // by a finger, and its menu may be open
    bool owesTouch_ = false;        // for a value that was taken before the entry has ended
    double dateBefore_ = 0;         // gives a typed time its day, also after one that was refused
    std::optional<EditState> left_; // as the focus found it when it went
    bool isTakingComposition_ = false, isFullByComposition_ = false;
};
