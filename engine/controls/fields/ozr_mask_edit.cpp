#include "engine/controls/fields/ozr_mask_edit.h"

#include "engine/controls/entry/input_text.h"
#include "engine/controls/fields/field_members.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/window/input.h"

namespace {

constexpr auto properties =
    JoinRows(std::array{ValueProperty(OzrDataType::String), TextProperty("Mask", ControlId::Mask),
                        editTextProperty, InvalidMark("InvalidText", ControlId::InvalidText),
                        Declared(IntegerProperty("UndecidedColor", ControlId::UndecidedColor, nullptr,
                                                 undecidedLooks)),
                        inputModeProperty, autoTabProperty},
             fieldProperties);
constexpr OzrMethodEntry methods[] = {setMarginsMethod};

} // namespace

const OzrClassEntry maskEditClass{
    .name = "MaskEdit",
    .kind = ClassKind::Control,
    .flags = focusControlFlags,
    .baseClass = "EditObject",
    .factory = MakeObject<OzrMaskEdit>,
    .properties = properties,
    .methods = methods,
    .events = lineFieldEvents,
};

// Only what the user has entered can be incomplete.
bool OzrMaskEdit::SetProperty(int id, const OzrData& value, bool notify) {
    const bool isFromScript = id == PropertyId::Value && !notify;
    if (isFromScript) isUnjudged_ = false;
    const bool isNewMask = id == ControlId::Mask && value.GetText() != ValueOf(id).GetText();
    if (!isFromScript && !isNewMask) return OzrEditBase::SetProperty(id, value, notify);
    MarkValuePending();
    if (!OzrEditBase::SetProperty(id, value, notify)) return false;
    const InputMask mask(plat::FromNarrow(ValueOf(ControlId::Mask).GetText()));
    const plat::Text shown = mask.ApplyMask(plat::FromNarrow(ValueOf(PropertyId::Value).GetText()));
    return OzrEditBase::SetProperty(ControlId::InvalidText, OzrData::OfInteger(0), false) &&
           OzrEditBase::SetProperty(ControlId::EditText, OzrData::OfText(plat::ToNarrow(shown)), false);
}

bool OzrMaskEdit::ClearValue() {
    isUnjudged_ = OzrEditBase::ClearValue();
    return isUnjudged_;
}

bool OzrMaskEdit::Create() {
    isUnjudged_ = true;
    return OzrEditBase::Create();
}

void OzrMaskEdit::ShowValue(const OzrData& value) {
    if (const OzrData* pattern = TakeChanged(ControlId::Mask))
        mask_ = InputMask(plat::FromNarrow(pattern->GetText()));
    const plat::Text text = mask_.ApplyMask(plat::FromNarrow(value.GetText()));
    if (text != ReadState().text) ShowState({text});
    const bool isFine = std::exchange(isUnjudged_, false) || mask_.IsComplete(text);
    SetInputState(isFine ? 0 : IntegerOf(ControlId::UndecidedColor));
}

std::optional<OzrData> OzrMaskEdit::ReadInputValue() {
    const plat::Text text = ReadState().text;
    const OzrData old = ValueOf(PropertyId::Value);
    // A lock ends what was typed, and leaves what a script has set, complete or not.
    const bool isLocked = !IsEditable() || !IsActive();
    if (isLocked && text == mask_.ApplyMask(plat::FromNarrow(old.GetText()))) return old;
    const bool isComplete = mask_.IsComplete(text);
    SetInputState(isComplete ? 0 : IntegerOf(ControlId::UndecidedColor));
    SetPropertyFromView(ControlId::EditText, OzrData::OfText(plat::ToNarrow(text)));
    SetPropertyFromView(ControlId::InvalidText, OzrData::OfInteger(!isComplete));
    if (!isComplete) return {};
    return OzrData::OfText(plat::ToNarrow(mask_.StripMask(text)));
}

// The end of what is typed between the blanks of an empty field would be cut off.
bool OzrMaskEdit::OnLButtonDown() {
    return ReadState().text == mask_.ApplyMask({}) && Edit(&InputMask::Home);
}

// Where a click has put the caret behind the pattern, nothing could be typed.
plat::LRESULT OzrMaskEdit::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                      plat::LPARAM lParam) {
    const plat::LRESULT result = OzrEditBase::WindowProc(window, message, wParam, lParam);
    if (message == plat::WM_LBUTTONUP && plat::IsWindow(window) && IsEditable()) Edit(&InputMask::LeaveEnd);
    return result;
}

bool OzrMaskEdit::Edit(void (InputMask::*operation)(EditState&) const) {
    if (mask_.IsEmpty()) return false;
    EditState state = ReadState();
    (mask_.*operation)(state);
    ShowState(state);
    return true;
}

bool OzrMaskEdit::WantsKey(const KeyEventArgs& key) {
    return OzrEditBase::WantsKey(key) && !(key.virtualKey == plat::VK_DELETE && key.ctrl);
}

bool OzrMaskEdit::HandleEditKey(const KeyEventArgs& key) {
    if (!IsAlone(key)) return false;
    switch (key.virtualKey) {
    case plat::VK_BACK: return IsEditable() && Edit(&InputMask::Backspace);
    case plat::VK_DELETE: return IsEditable() && Edit(&InputMask::ClearSelection);
    case plat::VK_HOME: return Edit(&InputMask::Home);
    case plat::VK_END: return Edit(&InputMask::End);
    case plat::VK_LEFT: return Edit(&InputMask::Left);
    case plat::VK_RIGHT: return Edit(&InputMask::Right);
    default: return false;
    }
}

bool OzrMaskEdit::ConsumeChar(char16_t character) {
    if (mask_.IsEmpty()) return OzrEditBase::ConsumeChar(character);
    EditState state = ReadState();
    const bool isFull = mask_.Type(state, character);
    ShowState(state);
    if (isFull) AutoTabToNext();
    return true;
}

int OzrMaskEdit::WantedClasses() {
    return mask_.TakesOnlyKeys() ? int(CharClass::AnyKey) : OzrEditBase::WantedClasses();
}

std::optional<plat::Text> OzrMaskEdit::GetCopyText(bool /*cuts*/) {
    return mask_.IsEmpty() ? std::nullopt : std::optional(ReadState().Selected());
}

bool OzrMaskEdit::ClearSelection() {
    return Edit(&InputMask::ClearSelection);
}

void OzrMaskEdit::PasteText(plat::TextView text) {
    if (mask_.IsEmpty()) return OzrEditBase::PasteText(text);
    EditState state = ReadState();
    mask_.Paste(state, text, IntegerOf(ControlId::InputMode));
    ShowState(state);
}
