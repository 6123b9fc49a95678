#include "engine/controls/ozr_edit_base.h"

#include "engine/vm/context/ozr_context.h"
#include "platform/base/codepage.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/message.h"
#include "platform/ui/window/message_words.h"

// Tab and Enter belong to the text, unless a property makes them lead out.
bool OzrEditBase::OnKeyDown(const KeyEventArgs& key) {
    if (key.direction && !key.isFromProperty) return false;
    if (key.direction || CommitsOnKey(key.virtualKey)) CommitInput();
    return OzrDisplayObjectMethod::OnKeyDown(key);
}

bool OzrEditBase::WantsKey(const KeyEventArgs& key) {
    const bool isFunctionKey = key.virtualKey >= plat::VK_F1 && key.virtualKey <= plat::VK_F24;
    return !key.alt && !isFunctionKey && key.virtualKey != plat::VK_ESCAPE;
}

bool OzrEditBase::IsEditable() {
    const OzrData editable = ValueOf(DisplayId::Editable);
    return editable.IsUndefined() || editable.ToBoolean();
}

bool OzrEditBase::HasPendingValue() {
    const OzrPropertySlot* slot = GetPropertyEntry(PropertyId::Value);
    return slot && slot->isPending;
}

OzrData OzrEditBase::ReadInputValue(const OzrData& old) {
    OzrData value = OzrData::OfText(plat::ToNarrow(plat::GetWindowText(GetWindowHandle())));
    switch (old.Type()) {
    case OzrDataType::Integer:
    case OzrDataType::Number: value.SetNumber(value.ToDouble()); break;
    case OzrDataType::Fixed: value.SetFixed(value.ToFixed()); break;
    case OzrDataType::Date: value.SetDateFromText(&Context().Locale(), std::string(value.Text())); break;
    default: break;
    }
    return value;
}

bool OzrEditBase::CommitInput() {
    if (IsDeleted() || !IsEditable() || HasPendingValue()) return true;
    const OzrData old = ValueOf(PropertyId::Value);
    const OzrData typed = ReadInputValue(old);
    // Values of kinds that do not compare, such as an empty one and a text, differ when they look so.
    const bool isNew = !typed.IsEqual(old) && typed.GetText() != old.GetText();
    if (!isNew || !Class().FindEventByCode(DisplayEvent::Touch)) return true;
    return SetPropertyFromView(PropertyId::Value, typed) && RaiseEvent(DisplayEvent::Touch);
}

void OzrEditBase::OnSetFocus() {
    ContextOf(*this).Shell().OnObjectFocused(*this);
    hasFocus_ = true;
    RaiseEvent(DisplayEvent::GetFocus);
}

void OzrEditBase::OnKillFocus() {
    CommitInput();
    hasFocus_ = false;
    RaiseEvent(DisplayEvent::LostFocus);
}

// The text goes only when the clipboard has it. False: the window does it.
bool OzrEditBase::Copy(bool cuts) {
    if (cuts && !IsEditable()) return true;
    const std::optional<plat::Text> text = GetCopyText();
    if (!text) return false;
    if (plat::SetClipboardText(*text) && cuts) ClearSelection();
    return true;
}

bool OzrEditBase::CommitsOnKey(int key) const {
    constexpr int lastFunctionKey = plat::VK_F1 + 11;
    return key == plat::VK_TAB || key == plat::VK_RETURN || key == plat::VK_ESCAPE || key == plat::VK_PRIOR ||
           key == plat::VK_NEXT || (key >= plat::VK_F1 && key <= lastFunctionKey);
}

// A text that cannot be changed can still be copied.
bool OzrEditBase::TakesChar(int character) {
    constexpr int copies = 3; // Ctrl+C
    return hasFocus_ && (IsEditable() || character == copies) && !ConsumeChar(character);
}

plat::LRESULT OzrEditBase::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                      plat::LPARAM lParam) {
    switch (message) {
    case plat::WM_SETFOCUS: OnSetFocus(); break;
    case plat::WM_KILLFOCUS: OnKillFocus(); break;
    case plat::WM_KEYDOWN:
        if (HandleEditKey(static_cast<int>(wParam))) return 0;
        break;
    case plat::WM_CHAR:
    case plat::WM_IME_CHAR:
        if (!TakesChar(static_cast<int>(wParam))) return 0;
        break;
    case plat::WM_COPY:
    case plat::WM_CUT:
        if (Copy(message == plat::WM_CUT)) return 1;
        break;
    case plat::WM_PASTE:
    case plat::WM_CLEAR:
        if (!IsEditable()) return 1;
        break;
    default: break;
    }
    return OzrDisplayObjectMethod::WindowProc(window, message, wParam, lParam);
}
