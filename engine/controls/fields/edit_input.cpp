// What a field does with the focus, with keys and characters, the pointer and the clipboard.
#include "engine/controls/control_members.h"
#include "engine/controls/entry/composed_text.h"
#include "engine/controls/entry/input_text.h"
#include "engine/controls/entry/typed_value.h"
#include "engine/controls/fields/edit_menu.h"
#include "engine/controls/fields/ozr_edit_base.h"
#include "engine/display/input/input_events.h"
#include "platform/base/system/users_work.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/message_words.h"
#include "platform/ui/window/returning_focus.h"

bool OzrEditBase::WantsKey(const KeyEventArgs& key) {
    if (key.message != plat::WM_KEYDOWN) return EditWantsKey(key);
    switch (key.virtualKey) {
    case plat::VK_SPACE:
    case plat::VK_LEFT:
    case plat::VK_RIGHT: return true;
    case plat::VK_BACK: return IsAlone(key);
    case plat::VK_DELETE: return !key.shift && !key.alt;
    case plat::VK_HOME:
    case plat::VK_END: return !key.ctrl && !key.alt;
    default: return EditWantsKey(key);
    }
}

bool OzrEditBase::EditWantsKey(const KeyEventArgs& key) {
    const auto isWithin = [&](int first, int last) {
        return key.virtualKey >= first && key.virtualKey <= last;
    };
    if (key.message == plat::WM_SYSKEYUP)
        return key.virtualKey != plat::VK_SNAPSHOT && key.virtualKey != plat::VK_ESCAPE;
    if (key.message != plat::WM_KEYDOWN || key.ctrl || key.alt) return false;
    if (isWithin('0', '9') || isWithin(';', 'Z')) return true;
    const bool isPunctuation = isWithin(0xBA, 0xC0) || isWithin(0xDB, 0xDE) || key.virtualKey == 0xE2;
    return (isPunctuation || isWithin(plat::VK_NUMPAD0, plat::VK_DIVIDE)) &&
           (!key.shift ||
            !NormalizeInputText(plat::CharactersOfKey(), 0, IntegerOf(ControlId::InputMode), 0).empty());
}

bool OzrEditBase::HandleInput(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) {
    switch (message) {
    case plat::WM_SETFOCUS: return OnSetFocus(wParam), true;
    case plat::WM_KILLFOCUS: return OnKillFocus(plat::HWND::FromParam(wParam)), false;
    case plat::WM_CHAR:
    case plat::WM_IME_CHAR: return TakeChar(static_cast<char16_t>(wParam), lParam), true;
    case plat::WM_IME_COMPOSITION: return TakeComposition(lParam), true;
    case plat::WM_LBUTTONDOWN: return PressAt(plat::PointOf(lParam));
    case plat::WM_LBUTTONDBLCLK: return OnLButtonDblClk();
    case plat::WM_RBUTTONUP: return OpenMenu(plat::PointOf(lParam)), true;
    case plat::WM_COPY: return Copy(false);
    case plat::WM_CUT: return !IsEditable() || Copy(true);
    case plat::WM_PASTE: return Paste(), true;
    case plat::WM_CLEAR: return !IsEditable() || ClearSelection();
    case plat::WM_UNDO: return !IsEditable() || UndoEdit();
    default: return false;
    }
}

// The focus

// A timer that keeps the focus here must not mark what somebody is typing: the next letter would replace it.
// A tap alone begins no entry, for the next code is to replace the last one.
plat::HWND OzrEditBase::OnFocusGiven() {
    const bool isGoingOn = stage_ > (plat::UsersWork::IsNow() ? Stage::Corrected : Stage::Tapped);
    if (!hasFocus_ || !isGoingOn) SelectOnFocus();
    return GetWindowHandle();
}

const plat::Text* OzrEditBase::InterruptedText() {
    const bool isOpen = stage_ >= Stage::Corrected && WasEditable() && !IsOverruled();
    return isOpen && left_ ? &left_->text : nullptr;
}

void OzrEditBase::OnSetFocus(plat::WPARAM wParam) {
    if (!isPopupOpen_ && !hasFocus_) {
        BeginEditText();
        // A box unasked leaves the entry open.
        const bool isGoingOn = left_ && (plat::IsFocusReturning() || stage_ == Stage::Typed);
        if (isGoingOn) plat::Edit_SetSel(GetWindowHandle(), left_->start, left_->end);
        if (!isGoingOn || stage_ == Stage::New) SelectOnFocus();
        hasFocus_ = true;
        RaiseGetFocus();
    }
    CallClassProc(plat::WM_SETFOCUS, wParam, 0);
    ApplyImeMode();
}

int OzrEditBase::WantedClasses() {
    return IntegerOf(ControlId::InputMode);
}

void OzrEditBase::ApplyImeMode() {
    SetWindowImeMode(GetWindowHandle(), ImeModeFor(IntegerOf(ControlId::ImeMode),
                                                   GetPropertyType(PropertyId::Value), WantedClasses()));
}

// Each half of IMEMode closes what it has opened.
void OzrEditBase::OnKillFocus(plat::HWND next) {
    if (isPopupOpen_ || !hasFocus_) return;
    const auto closing = [](int half) {
        return half != 0 && half != plat::IME_CLOSE ? int(plat::IME_CLOSE) : 0;
    };
    const auto mode = static_cast<uint32_t>(IntegerOf(ControlId::ImeMode));
    if (const int reset = closing(plat::HIWORD(mode)) << 16 | closing(plat::LOWORD(mode)))
        SetWindowImeMode(GetWindowHandle(), reset);
    // Another window has taken the keyboard, and the user goes on when it comes back.
    const plat::HWND window = GetWindowHandle();
    const bool comesBack =
        plat::IsWindowVisible(window) && plat::GetTopLevel(next) != plat::GetTopLevel(window);
    comesBack ? StoreWhileTyping() : void(CommitInput());
    left_ = ReadState();
    hasFocus_ = false;
    EndEditText();
    RaiseEvent(DisplayEvent::LostFocus);
}

// Keys

// A key that the form hears of can still make a character, such as Shift with "-".
bool OzrEditBase::OnKeyDown(const KeyEventArgs& key) {
    suppressedKey_ = 0;
    if (!IsRunEdition()) return false;
    if (key.virtualKey == plat::VK_DELETE || EditCommandOfKey(key.virtualKey)) SelectNext();
    const Stage before = stage_;
    OnCorrected(); // first, since a script can delete the field while the key's pop-up is open
    if (!key.direction && (RunCommandKey(key) || HandleEditKey(key))) return true;
    stage_ = std::min(stage_, before);
    if (key.navigationKey) return OnNavigationKey(key);
    if (WantsKey(key)) {
        // A character tells by itself that it has come in.
        if (!EditWantsKey(key) && key.virtualKey != plat::VK_SPACE) OnCorrected();
        return false;
    }
    if (!PostKeyDown(key)) return false;
    suppressedKey_ = key.virtualKey;
    return true;
}

bool OzrEditBase::RunCommandKey(const KeyEventArgs& key) {
    const plat::HWND window = GetWindowHandle();
    if (key.virtualKey == plat::VK_APPS) {
        const plat::RECT text = plat::Edit_GetRect(window);
        OpenMenu({text.left, plat::GetClientRect(window).bottom});
        return true;
    }
    const plat::UINT command = EditCommandOfKey(key.virtualKey);
    const bool selectsAll = key.virtualKey == 'A' && key.ctrl && !key.shift && !key.alt;
    if (!command && !selectsAll) return false;
    plat::DropCharacters();
    if (selectsAll) SelectAll();
    if (command) plat::SendMessage(window, command);
    return true;
}

// All of them commit, but for those that move the caret.
bool OzrEditBase::OnNavigationKey(KeyEventArgs key) {
    bool commits = key.virtualKey != plat::VK_HOME && key.virtualKey != plat::VK_END;
    if (!key.isFromProperty && ClaimNavigationKey(key, commits)) key.direction = KeyEventArgs::Stay;
    if (commits || key.direction)
        CommitInput();
    else
        OnCorrected();
    return OzrDisplayObjectMethod::OnKeyDown(key);
}

bool OzrEditBase::ConsumeChar(char16_t character) {
    if (character == plat::VK_BACK)
        return plat::IsKeyDown(plat::VK_SHIFT) || plat::IsKeyDown(plat::VK_CONTROL);
    return character < u' ';
}

// Characters of keys and of input methods take the same road.
void OzrEditBase::TakeChar(char16_t character, plat::LPARAM data) {
    character = TypedCharacter(character, data, GetPropertyType(PropertyId::Value));
    const bool isSuppressed = std::exchange(suppressedKey_, 0) == character && !isTakingComposition_;
    const bool isWelcome = IsEditable() || isTakingComposition_; // which has begun before a lock
    if (!hasFocus_ || isSuppressed || !isWelcome) return;
    if (!IsCharAllowed(character, IntegerOf(ControlId::InputMode))) return;
    LeaveHeldText();
    if (character >= u' ') SelectNext();
    if (character >= u' ' || character == plat::VK_BACK) stage_ = Stage::Typed; // Enter has just ended it
    if (ConsumeChar(character)) return;
    ReturnIntoView();
    CallClassProc(plat::WM_CHAR, character, data);
    const int longest = IntegerOf(DisplayId::MaxLength);
    if (longest > 0 && character >= u' ' && ReadState().Length() >= longest) AutoTabToNext();
}

// The finished text comes as characters meanwhile; however many of them are too many, the focus moves once,
// and not at all when the user has gone elsewhere.
void OzrEditBase::TakeComposition(plat::LPARAM flags) {
    const plat::HWND window = GetWindowHandle();
    const plat::Composition composition = plat::GetComposition(window);
    plat::SetCompositionResult(window, FitComposedText(composition.result, GetPropertyType(PropertyId::Value),
                                                       IntegerOf(ControlId::InputMode)));
    LeaveHeldText();
    SelectNext();
    stage_ = Stage::Typed;
    isTakingComposition_ = true;
    CallClassProc(plat::WM_IME_COMPOSITION, 0, flags);
    isTakingComposition_ = false;
    if (std::exchange(isFullByComposition_, false) && !composition.isCutShort) AutoTabToNext();
}

void OzrEditBase::AutoTabToNext() {
    if (!IntegerOf(ControlId::AutoTab)) return;
    isFullByComposition_ = isTakingComposition_;
    if (isTakingComposition_) return;
    CommitInput();
    ProcessTabNavigation(KeyEventArgs::MadeUpTab(GetWindowHandle()));
}

// The pointer

TapSpot OzrEditBase::SpotAt(plat::POINT client) {
    return {plat::GetClientRect(GetWindowHandle()).Contains(client) ? this : nullptr, {}};
}

bool OzrEditBase::PressAt(plat::POINT client) {
    const plat::HWND window = GetWindowHandle();
    if (!IsRunEdition()) return false;
    plat::FinishComposition(window);
    plat::SetFocus(window);
    stage_ = std::max(stage_, Stage::Tapped);
    const bool isHeld = plat::RecognizeGesture(window, client) == plat::GESTURE_HOLD;
    if (!plat::IsWindow(window)) return true;
    isHeld_ = isHeld;
    const int event = isHeld ? DisplayEvent::RClicked : DisplayEvent::Clicked;
    if (isHeld && !ValueOf(DisplayId::UseTapAndHold).ToBoolean())
        OpenMenu(client);
    else if (Class().FindEventByCode(event))
        PostEventObject(CreateEventObject(event, Scaler().UnscalePoint(client)));
    LeaveHeldText();
    if (isHeld || plat::GetFocus() != window) return true; // a script has moved the focus on
    ApplyImeMode();
    return OnLButtonDown();
}

// A text that is selected whole is so for the menu. The next letter, which closes that, is not to replace it.
void OzrEditBase::LeaveHeldText() {
    if (!std::exchange(isHeld_, false)) return;
    const EditState state = ReadState();
    const bool isWhole = state.HasSelection() && state.Selected() == state.text;
    if (isWhole && !OnLButtonDown()) plat::Edit_SetSel(GetWindowHandle(), state.Length(), state.Length());
}

// The clipboard

bool OzrEditBase::CanUndo() {
    return plat::Edit_CanUndo(GetWindowHandle());
}

void OzrEditBase::OpenMenu(plat::POINT client) {
    const plat::HWND window = GetWindowHandle();
    if (!IsRunEdition()) return;
    plat::SetFocus(window);
    SelectNext();
    const EditAbilities abilities{IsEditable(), CanUndo()};
    plat::UINT command = 0;
    const bool lives =
        WhilePopupIsOpen([&] { command = AskEditCommand(Context().Messages(), window, client, abilities); });
    if (!lives || !command) return;
    OnCorrected();
    plat::SendMessage(window, command);
}

// The text goes only when the clipboard has it. False: the window does it.
bool OzrEditBase::Copy(bool cuts) {
    const std::optional<plat::Text> text = GetCopyText(cuts);
    if (text && !text->empty() && plat::SetClipboardText(*text) && cuts) ClearSelection();
    return text.has_value();
}

void OzrEditBase::Paste() {
    const plat::Text text = IsEditable() ? plat::GetClipboardText().value_or(u"") : u"";
    if (!text.empty() && GetWindowHandle()) PasteText(text);
}

void OzrEditBase::PasteText(plat::TextView text) {
    const plat::Text line = PastedLine(text, GetPropertyType(PropertyId::Value));
    if (!line.empty()) InsertText(line, 0);
}
