// What every visible object does with a key: move the focus, press a button, or tell the form.
#include "engine/display/input/form_keys.h"
#include "engine/display/input/input_events.h"
#include "engine/display/object/display_host.h"
#include "engine/display/object/ozr_display_object_base.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/returning_focus.h"

namespace {

bool IsForm(const OzrObject& object) {
    static const NameKey formName("Form"); // tabbed pages derive from it
    return object.IsKindOfClassName(formName);
}

// The form around the object, but not beyond a dialog. When no control has the focus, the one around the
// place where keys wait, else the first.
OzrDisplayObjectBase* FormForKeys(OzrDisplayObjectBase& object) {
    const bool isWaiting = object.Class().Flags().topLevel;
    OzrObject* place = isWaiting ? ContextOf(object).Shell().GetObjectAroundGap() : &object;
    for (auto* each = static_cast<OzrDisplayObjectBase*>(place); each && !each->Class().Flags().topLevel;
         each = each->ParentDisplay())
        if (IsForm(*each)) return each;
    for (OzrDisplayObjectBase* child : object.DisplayChildren())
        if (IsForm(*child)) return child;
    return nullptr;
}

// A button that is only invisible itself answers: that is how scripts give a function key a handler.
OzrDisplayObjectBase* FindAltKey(OzrDisplayObjectBase& container, int navigationKey) {
    for (OzrDisplayObjectBase* child : container.DisplayChildren()) {
        if (!child->IsActive() || !child->IsCreated()) continue;
        if (child->AltKey() == navigationKey) return child;
        if (child->Class().Kind() != ClassKind::Container) continue;
        if (!child->IsVisible() || !container.LetsTakeFocus(*child)) continue;
        if (OzrDisplayObjectBase* found = FindAltKey(*child, navigationKey)) return found;
    }
    return nullptr;
}

OzrDisplayObjectBase* ButtonOfKey(OzrDisplayObjectBase& object, const KeyEventArgs& key) {
    if (!key.navigationKey || key.alt || key.ctrl) return nullptr;
    OzrDisplayObjectBase* top = &object;
    while (!top->Class().Flags().topLevel && top->ParentDisplay()) top = top->ParentDisplay();
    return FindAltKey(*top, key.navigationKey);
}

} // namespace

bool IsKeyOfButton(OzrDisplayObjectBase& control, const KeyEventArgs& key) {
    return ButtonOfKey(control, key) != nullptr;
}

bool IsKeyUsedByForm(OzrDisplayObjectBase& control, const KeyEventArgs& key) {
    static const NameKey handler("OnKeyDown");
    if (IsKeyOfButton(control, key)) return true;
    for (OzrObject* at = FormForKeys(control); at; at = at->ParentObject())
        if (ContextOf(*at).Objects().FindChildObject(*at, handler)) return true;
    return false;
}

bool OzrDisplayObjectBase::HandleKey(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) {
    const auto key = [&] { return KeyEventArgs(window_, message, wParam, lParam, this); };
    switch (message) {
    case plat::WM_KEYDOWN: return OnKeyDown(key());
    case plat::WM_SYSKEYDOWN: return OnSysKeyDown(key());
    case plat::WM_SYSKEYUP: return OnSysKeyUp(key());
    default: return false;
    }
}

// Its own keys, and what changes a text without one: commands, and what an input method writes, unless that
// is cut short because the user leaves the field.
bool OzrDisplayObjectBase::IsInputForItself(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) {
    switch (message) {
    case plat::WM_KEYDOWN:
    case plat::WM_SYSKEYDOWN: return WantsKey(KeyEventArgs(window_, message, wParam, lParam, this));
    case plat::WM_CUT:
    case plat::WM_PASTE:
    case plat::WM_UNDO: return true;
    case plat::WM_IME_COMPOSITION: return !plat::GetComposition(window_).isCutShort;
    default: return false;
    }
}

bool OzrDisplayObjectBase::OnKeyDown(const KeyEventArgs& key) {
    if (!IsRunEdition()) return false;
    const bool isTaken =
        key.direction ? ProcessTabNavigation(key) : !WantsKey(key) && (PressAltKey(key) || PostKeyDown(key));
    if (isTaken && key.navigationKey) plat::DropCharacters(); // a list goes by letters that the form hears of
    return isTaken;
}

bool OzrDisplayObjectBase::OnSysKeyDown(const KeyEventArgs& key) {
    return IsRunEdition() && !WantsKey(key) && PostKeyDown(key);
}

// Desktops keep the press of these two for themselves.
bool OzrDisplayObjectBase::OnSysKeyUp(const KeyEventArgs& key) {
    const bool isTold = key.virtualKey == plat::VK_SNAPSHOT || key.virtualKey == plat::VK_ESCAPE;
    return isTold && IsRunEdition() && PostKeyDown(key);
}

bool OzrDisplayObjectBase::PressAltKey(const KeyEventArgs& key) {
    OzrDisplayObjectBase* button = ButtonOfKey(*this, key);
    if (button) button->Press();
    return button != nullptr;
}

bool OzrDisplayObjectBase::BeginPress() {
    if (!Host().MayPress(this, window_) || std::exchange(isPressed_, true)) return false;
    MarkChanged();
    return true;
}

bool OzrDisplayObjectBase::Press() {
    return BeginPress() && RaiseEvent(DisplayEvent::Touch);
}

bool OzrDisplayObjectBase::PostKeyDown(const KeyEventArgs& key) {
    OzrDisplayObjectBase* form = key.name.empty() ? nullptr : FormForKeys(*this);
    if (!form) return false;
    // Whichever form hears of it: the next page does not answer what was meant for this one. Arrows and their
    // like are pressed several times on purpose.
    const bool isCommand = (plat::OnlyPresses(key.virtualKey) || key.virtualKey == plat::VK_DELETE) &&
                           IsKeyUsedByForm(*this, key); // else it presses nothing
    if (isCommand && !Host().MayPress(key.name.data())) return true;
    NodeRef<OzrEventObject> event = NewEventFor(*form, DisplayEvent::KeyDown);
    AddEventValue(event, "Key", key.name);
    AddEventValue(event, "AltKey", key.alt);
    AddEventValue(event, "ShiftKey", key.shift);
    AddEventValue(event, "CtrlKey", key.ctrl);
    PostEventObject(std::move(event));
    return true;
}

// The directions are also the codes of the events on which the machine moves the focus. A script that calls
// SetFocus while it answers the same key has asked last; so has one whose choice shows when the code that
// this key ends has arrived.
bool OzrDisplayObjectBase::ProcessTabNavigation(const KeyEventArgs& key) {
    if (!IsRunEdition()) return true;
    const auto* chosen = static_cast<OzrDisplayObjectBase*>(ContextOf(*this).Shell().GetWindowObject());
    if (chosen && chosen->isFocusRequested_) return true;
    const bool isForward = key.direction == KeyEventArgs::Next;
    if (auto* start = static_cast<OzrDisplayObjectBase*>(Host().StartOfTab(isForward));
        start && start != this)
        return start->ProcessTabNavigation(key);
    const OzrData movesByItself = ValueOf(DisplayId::AutoTabFocus);
    if (movesByItself.IsUndefined() || movesByItself.ToBoolean()) {
        NodeRef<OzrEventObject> move = NewEventFor(*this, key.direction);
        if (move)
            move->completion = [&host = Host(), calls = Host().focusCalls.load()](auto&, auto& event, auto) {
                event.isHandled = host.focusCalls != calls;
            };
        return PostEventObject(std::move(move)), true;
    }
    NodeRef<OzrEventObject> event = NewEventFor(*this, DisplayEvent::FocusOperation);
    AddEventValue(event, "Key", key.name);
    AddEventValue(event, "Direction", key.direction);
    PostEventObject(std::move(event));
    return true;
}

bool OzrDisplayObjectBase::RaiseEvent(int code) {
    return PostEventObject(NewEventFor(*this, code));
}

bool OzrDisplayObjectBase::RaiseGetFocus() {
    if (!plat::IsFocusReturning()) ContextOf(*this).Shell().OnObjectFocused(*this);
    return RaiseEvent(DisplayEvent::GetFocus);
}

void OzrDisplayObjectBase::SetWindowImeMode(plat::HWND window, int mode) const {
    constexpr int inputMethodBits = 0xFFFF;
    if (!IsRunEdition()) return;
    if (mode & ~inputMethodBits) Host().SetSipMode(mode & ~inputMethodBits);
    plat::SetImeMode(window, mode & inputMethodBits);
}
