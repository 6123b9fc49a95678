#include "engine/flexview/editors/flex_text_editor.h"

#include "engine/controls/entry/composed_text.h"
#include "engine/controls/entry/input_text.h"
#include "engine/controls/entry/typed_value.h"
#include "engine/controls/fields/edit_menu.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/message_words.h"
#include "platform/ui/window/returning_focus.h"

plat::HWND FlexTextEditor::CreateOwnWindow(plat::HWND grid) {
    plat::DWORD style = plat::WS_CHILD | plat::WS_CLIPSIBLINGS | plat::WS_BORDER | plat::ES_AUTOHSCROLL;
    if (Target().item->HorizontalAlign() == Align::Center) style |= plat::ES_CENTER;
    if (Target().item->HorizontalAlign() == Align::Far) style |= plat::ES_RIGHT;
    const plat::RECT place = PlaceAt(View().GetCellRect(Target()));
    return plat::CreateWindowEx(0, "EDIT", {}, style, place.left, place.top, place.Width(), place.Height(),
                                grid);
}

void FlexTextEditor::Start() {
    if (rules_.maxLength > 0) plat::Edit_LimitText(Window(), rules_.maxLength);
    ApplyImeMode();
    if (const std::optional<EditState> left = std::exchange(Entry().left, std::nullopt)) {
        plat::SetWindowText(Window(), left->text);
        plat::Edit_SetSel(Window(), left->start, left->end);
    } else if (isEditMode_) {
        ShowValue(ValueText());
    }
}

bool FlexTextEditor::Pause() {
    EditState& left = Entry().left.emplace(EditState{plat::GetWindowText(Window())});
    plat::Edit_GetSel(Window(), left.start, left.end);
    return true;
}

// Whatever key or command it is, only another text counts as typed.
plat::LRESULT FlexTextEditor::LetFieldTake(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) {
    const plat::Text before = plat::GetWindowText(Window());
    const plat::LRESULT result = CallClassProc(message, wParam, lParam);
    if (plat::GetWindowText(Window()) != before) OnTyped();
    return result;
}

void FlexTextEditor::OnTyped() {
    Entry().OnTyped();
    View().ReturnIntoView(View().GetCellRect(Target()));
}

void FlexTextEditor::ApplyImeMode() {
    const OzrDataType type = Target().Cell().prop.value.Type();
    View().SetWindowImeMode(Window(), ImeModeFor(rules_.imeMode, type, rules_.inputMode));
}

void FlexTextEditor::ShowValue(const plat::Text& value) {
    plat::SetWindowText(Window(), value);
    plat::Edit_SetSel(Window(), 0, -1);
}

void FlexTextEditor::StoreValue() {
    plat::FinishComposition(Window());
    if (!Entry().IsTyped()) return;
    const std::string text = plat::ToNarrow(plat::GetWindowText(Window()));
    const OzrData& old = Target().Cell().prop.value;
    if (text == old.GetText()) return; // the text of a value may be less exact than the value
    // Space was to tick another cell, or the point lies beside 0 and Enter.
    const bool isSlip =
        !text.empty() && text.find_first_not_of(text.size() > 1 ? " " : " .:,/-") == text.npos;
    if (isSlip && old.Type() != OzrDataType::String) return;
    EnterText(text, FlexEvent::TextChanged);
}

void FlexTextEditor::Finish() {
    OzrFlexView& view = View();
    view.Editing().Close(FlexEnding::Commit);
    if (rules_.movesOn && !Entry().HasLostCursor()) view.Cursor().Advance();
}

bool FlexTextEditor::OnKeyDown(int key) {
    OzrFlexView& view = View();
    switch (key) {
    case plat::VK_RETURN: Finish(); return true;
    case plat::VK_ESCAPE: view.Editing().Close(FlexEnding::Discard); return true;
    case plat::VK_F1 + 1: isEditMode_ = true; return true;
    case plat::VK_APPS: OpenMenu({0, plat::GetClientRect(Window()).bottom}); return true;
    case plat::VK_LEFT:
    case plat::VK_RIGHT:
        if (isEditMode_) return false;
        [[fallthrough]];
    case plat::VK_UP:
    case plat::VK_DOWN:
        view.Editing().Close(FlexEnding::Commit);
        if (!Entry().HasLostCursor()) view.OnKeyOfEditor(key);
        return true;
    case plat::VK_HOME:
    case plat::VK_END: return false;
    default: return HandOnKey(key);
    }
}

void FlexTextEditor::OnChar(char16_t character, plat::LPARAM keyData) {
    constexpr plat::TextView swallowed = u"\x01\t\r\x1B\x1C\x1D\x7F";
    character = TypedCharacter(character, keyData, Target().Cell().prop.value.Type());
    if (swallowed.find(character) != plat::TextView::npos || !IsCharAllowed(character, rules_.inputMode))
        return;
    const int before = LengthToKeep();
    LetFieldTake(plat::WM_CHAR, character, keyData);
    if (!isTakingComposition_ && character >= u' ') FinishIfFilled(before);
}

int FlexTextEditor::Length() const {
    return static_cast<int>(plat::GetWindowText(Window()).size());
}

// What the next character leaves.
int FlexTextEditor::LengthToKeep() const {
    int start = 0, end = 0;
    plat::Edit_GetSel(Window(), start, end);
    return end - start == Length() ? 0 : Length();
}

void FlexTextEditor::FinishIfFilled(int before) {
    if (IsOpen() && rules_.movesOn && before < rules_.maxLength && Length() == rules_.maxLength) Finish();
}

// The finished text comes as characters meanwhile.
void FlexTextEditor::TakeComposition(plat::LPARAM flags) {
    const plat::Composition composition = plat::GetComposition(Window());
    const OzrDataType type = Target().Cell().prop.value.Type();
    plat::SetCompositionResult(Window(), FitComposedText(composition.result, type, rules_.inputMode));
    const int before = LengthToKeep();
    if (!composition.isCutShort) View().ReturnIntoView(View().GetCellRect(Target()));
    isTakingComposition_ = true;
    CallClassProc(plat::WM_IME_COMPOSITION, 0, flags);
    isTakingComposition_ = false;
    if (!composition.result.empty() && !composition.isCutShort) FinishIfFilled(before);
}

void FlexTextEditor::Paste() {
    const plat::Text pasted =
        PastedLine(plat::GetClipboardText().value_or(u""), Target().Cell().prop.value.Type());
    plat::Text text = plat::GetWindowText(Window());
    int start = 0, end = 0;
    plat::Edit_GetSel(Window(), start, end);
    const int room =
        rules_.maxLength > 0 ? rules_.maxLength - static_cast<int>(text.size()) + end - start : 0;
    if (pasted.empty() || (rules_.maxLength > 0 && room < 1)) return;
    const plat::Text admitted = NormalizeInputText(pasted, room, rules_.inputMode, 0);
    if (admitted.empty()) return;
    plat::SetWindowText(Window(),
                        text.replace(static_cast<size_t>(start), static_cast<size_t>(end - start), admitted));
    const int caret = start + static_cast<int>(admitted.size());
    plat::Edit_SetSel(Window(), caret, caret);
    plat::Edit_ScrollCaret(Window());
    OnTyped();
}

bool FlexTextEditor::OffersMenu(plat::POINT point) {
    if (!View().IsRunEdition() || plat::RecognizeGesture(Window(), point) != plat::GESTURE_HOLD || !IsOpen())
        return false;
    OpenMenu(point);
    return true;
}

void FlexTextEditor::OpenMenu(plat::POINT point) {
    const plat::HWND grid = View().GetWindowHandle();
    showsMenu_ = true;
    const plat::UINT command = AskEditCommand(View().Context().Messages(), Window(), point,
                                              {.canUndo = plat::Edit_CanUndo(Window())});
    showsMenu_ = false;
    plat::ReturnFocus(IsOpen() ? Window() : grid);
    if (command) plat::PostMessage(Window(), command);
}

plat::LRESULT FlexTextEditor::WindowProc(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) {
    switch (message) {
    case plat::WM_KEYDOWN:
        if (OnKeyDown(static_cast<int>(wParam))) return 1;
        [[fallthrough]];
    case plat::WM_CUT:
    case plat::WM_CLEAR:
    case plat::WM_UNDO: return LetFieldTake(message, wParam, lParam);
    case plat::WM_CHAR:
    case plat::WM_IME_CHAR: OnChar(static_cast<char16_t>(wParam), lParam); return 0;
    case plat::WM_IME_COMPOSITION:
        if (IsOpen() && !plat::GetComposition(Window()).isCutShort) View().Editing().OnTypedOn();
        if (!IsOpen()) break;
        TakeComposition(lParam);
        return 0;
    case plat::WM_PASTE: Paste(); return 1;
    case plat::WM_LBUTTONDOWN:
        if (OffersMenu(plat::PointOf(lParam))) return 0;
        if (IsOpen()) ApplyImeMode();
        break;
    case plat::WM_RBUTTONUP: OpenMenu(plat::PointOf(lParam)); return 0;
    default: break;
    }
    return CallClassProc(message, wParam, lParam);
}
