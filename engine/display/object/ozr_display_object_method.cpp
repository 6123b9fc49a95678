#include "engine/display/object/ozr_display_object_method.h"

#include "engine/classes/errors/pkg_errors.h"
#include "engine/display/object/display_host.h"
#include "engine/display/object/display_messages.h"
#include "engine/display/object/popup_items.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/ui/window/message.h"

#include <algorithm>

namespace {

bool Ask(OzrObject& object, std::unique_ptr<ShellMessage> question, ReplyHandler reply) {
    OzrContext& context = ContextOf(object);
    if (!context.WaitForShell(object, *question, std::move(reply))) return false;
    context.PostShellMessage(std::move(question));
    return true;
}

} // namespace

bool OzrDisplayObjectMethod::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    const bool isDesign = !IsRunEdition();
    switch (id) {
    case DisplayMethod::MessageBox:
        if (isDesign) break;
        return AskMessageBox(arguments);
    case DisplayMethod::PopupMenu:
        if (isDesign) break;
        return AskPopupMenu(arguments);
    case DisplayMethod::SetTimer: return isDesign || SetTimer(arguments[0]);
    case DisplayMethod::RemoveTimer: return isDesign || RemoveTimer();
    case DisplayMethod::SetCursor: return isDesign || ShowWaitCursor(true);
    case DisplayMethod::ResetCursor: return isDesign || ShowWaitCursor(false);
    case DisplayMethod::MoveFocus: return isDesign || MoveFocus(arguments);
    case DisplayMethod::SetFocus:
        if (isDesign) return true;
        Host().focusCalls++;
        RequestFocus();
        return true;
    default: break;
    }
    return OzrDisplayObjectBase::CallMethod(id, arguments, result);
}

bool OzrDisplayObjectMethod::Refuse(int error) {
    Context().Errors().SetError("PKG", error);
    return false;
}

bool OzrDisplayObjectMethod::AskMessageBox(std::span<OzrData> arguments) {
    OzrData given[] = {OzrData::OfText(""), OzrData::OfText("yoxbrowser"),
                       OzrData::OfInteger(ShellMessageBox::Ok)};
    std::copy_n(arguments.begin(), std::min(arguments.size(), std::size(given)), given);
    auto& [text, title, style] = given;
    if (!Context().ToString(text) || !Context().ToString(title) || !Context().ToInteger(style)) return false;
    auto box = std::make_unique<ShellMessageBox>();
    box->text = text.Text();
    box->title = title.Text();
    box->style = style.Integer();
    return Ask(*this, std::move(box), [this](OzrObject&, ShellMessage& answered, OzrData& result) {
        result.SetInteger(answered.answer);
        if (answered.answer != 0) RaiseEvent(answered.answer);
        return true;
    });
}

// A menu that is too deep is shown without those parts, and fails afterwards.
bool OzrDisplayObjectMethod::AskPopupMenu(std::span<OzrData> arguments) {
    PopupItems read;
    for (OzrData& argument : arguments) {
        if (!Context().ResolveReference(argument)) return false;
        read.Add(argument);
    }
    auto menu = std::make_unique<ShellPopup>();
    menu->items = std::move(read.items);
    return Ask(*this, std::move(menu),
               [this, isTooDeep = read.isTooDeep](OzrObject&, ShellMessage& answered, OzrData& result) {
                   result.SetInteger(answered.answer);
                   return !isTooDeep || Refuse(PkgErrors::MenuTooDeep);
               });
}

bool OzrDisplayObjectMethod::SetTimer(OzrData& seconds) {
    if (IsArrayHead()) return Refuse(PkgErrors::TimerOnArray);
    if (!ContextOf(*this).ToNumber(seconds)) return false;
    const double wanted = (seconds.ToDouble() + 0.05) * 10;
    if (!(wanted > -1)) return Refuse(PkgErrors::WrongInterval); // nor is what is no number
    const auto tenths = static_cast<int>(std::min<double>(wanted, INT32_MAX));
    ContextOf(*this).PostShellMessage(std::make_unique<ShellTimer>(*this, tenths));
    return true;
}

bool OzrDisplayObjectMethod::RemoveTimer() {
    if (IsArrayHead()) return Refuse(PkgErrors::RemoveTimerOnArray);
    ContextOf(*this).PostShellMessage(std::make_unique<ShellTimer>(*this, -1));
    return true;
}

// The message reaches the window while the script is still at work.
bool OzrDisplayObjectMethod::ShowWaitCursor(bool shows) {
    constexpr int noPlace = -10;
    if (IsArrayHead()) return Refuse(PkgErrors::CursorOnArray);
    Host().showsWaitCursor = shows;
    const OzrDisplayObjectBase* holder = IsWindowless() ? ParentDisplay() : this;
    if (const plat::HWND window = holder ? holder->GetWindowHandle() : plat::HWND())
        plat::PostMessage(window, plat::WM_SETCURSOR, window.id, noPlace);
    return true;
}

bool OzrDisplayObjectMethod::MoveFocus(std::span<OzrData> arguments) {
    int direction = DisplayEvent::FocusForward;
    if (!arguments.empty()) {
        if (!Context().ToInteger(arguments[0])) return false;
        direction = arguments[0].Integer();
    }
    if (direction == DisplayEvent::FocusForward || direction == DisplayEvent::FocusBackward)
        RaiseEvent(direction);
    return true;
}
