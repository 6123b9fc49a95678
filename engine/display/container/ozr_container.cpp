#include "engine/display/container/ozr_container.h"

#include "engine/display/input/input_events.h"
#include "engine/display/object/display_host.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/message_words.h"

namespace {

constexpr char formClass[] = "OzrForm";

constexpr std::pair<plat::UINT, int> pointerEvents[] = {
    {plat::WM_LBUTTONDOWN, DisplayEvent::Clicked},         {plat::WM_LBUTTONUP, DisplayEvent::LButtonUp},
    {plat::WM_LBUTTONDBLCLK, DisplayEvent::DoubleClicked}, {plat::WM_RBUTTONDOWN, DisplayEvent::RClicked},
    {plat::WM_RBUTTONUP, DisplayEvent::RButtonUp},
};

} // namespace

bool OzrContainer::RegisterFormClass() {
    return plat::GetClassProc(formClass) ||
           plat::RegisterClassEx({.style = plat::CS_DBLCLKS,
                                  .hCursor = plat::LoadCursor(plat::CursorKind::Arrow),
                                  .hbrBackground = plat::GetSysColorBrush(plat::COLOR_BTNFACE),
                                  .lpszClassName = formClass});
}

plat::HWND OzrContainer::CreateOwnWindow(plat::HWND parent) {
    RegisterFormClass();
    childrenChanged_ = true;
    const plat::DWORD bars = GetScrollMode() == ScrollMode::Static ? plat::WS_HSCROLL | plat::WS_VSCROLL : 0;
    return CreateChildWindow(parent, formClass, plat::WS_CLIPCHILDREN | bars, EdgeStyle(), u"Form");
}

bool OzrContainer::Update() {
    const bool hasMoved = FollowPlace();
    if (std::exchange(childrenChanged_, false) || hasMoved) FitScrollBars();
    if (TakeChanged(DisplayId::BgColor))
        plat::RedrawWindow(GetWindowHandle(), plat::RDW_INVALIDATE | plat::RDW_ERASE | plat::RDW_ALLCHILDREN);
    return OzrDisplayObjectMethod::Update();
}

plat::LRESULT OzrContainer::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                       plat::LPARAM lParam) {
    switch (message) {
    case plat::WM_PAINT:
    case plat::WM_PRINTCLIENT: Paint(plat::DcOf(wParam)); return 1;
    case plat::WM_ERASEBKGND: return 1; // painted with the rest
    default: break;
    }
    if (const auto answer = Reflect(message, wParam, lParam)) return *answer;
    if (HandleScrolling(message, wParam) || HandlePointer(message, wParam, lParam)) return 0;
    return OzrDisplayObjectMethod::WindowProc(window, message, wParam, lParam);
}

// What a control tells or asks its parent.
std::optional<plat::LRESULT> OzrContainer::Reflect(plat::UINT message, plat::WPARAM wParam,
                                                   plat::LPARAM lParam) {
    switch (message) {
    case plat::WM_COMMAND:
        plat::SendMessage(plat::HWND::FromParam(lParam), WM_OWN_COMMAND, wParam, lParam);
        return 0;
    case plat::WM_NOTIFY:
        plat::SendMessage(plat::NoticeOf(lParam).window, WM_OWN_NOTIFY, wParam, lParam);
        return 0;
    case plat::WM_DRAWITEM: {
        const plat::HWND item = plat::DrawItemOf(lParam).window;
        if (OfWindow(item)) plat::SendMessage(item, WM_OWN_DRAWITEM, wParam, lParam);
        return 1;
    }
    case plat::WM_CTLCOLOREDIT:
    case plat::WM_CTLCOLORLISTBOX:
    case plat::WM_CTLCOLORBTN:
    case plat::WM_CTLCOLORDLG:
    case plat::WM_CTLCOLORSTATIC:
        return plat::AsResult(OnCtlColor(message, plat::DcOf(wParam), plat::HWND::FromParam(lParam)));
    default: return {};
    }
}

bool OzrContainer::HandlePointer(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) {
    if (message == plat::WM_MOUSEMOVE) return OnMouseMove(wParam, plat::PointOf(lParam)), true;
    for (const auto& [each, code] : pointerEvents)
        if (each == message) return OnPointerEvent(code, plat::PointOf(lParam)), true;
    return false;
}

OzrDisplayObjectBase* OzrContainer::WindowlessChildAt(plat::POINT client, int code) {
    for (OzrDisplayObjectBase* child : DisplayChildren())
        if (child->IsWindowless() && child->IsCreated() && child->IsVisible() && child->IsActive() &&
            child->PlaceInParent().Contains(client) && child->Class().FindEventByCode(code))
            return child;
    return nullptr;
}

bool OzrContainer::OnPointerEvent(int code, plat::POINT client) {
    if (!IsRunEdition()) return false;
    if (code == DisplayEvent::RClicked && !Host().usesMouse) return true;
    const NodeRef<OzrDisplayObjectBase> child(WindowlessChildAt(client, code));
    const plat::RECT place = child ? child->PlaceInParent() : plat::RECT{-scroll_.x, -scroll_.y};
    const plat::POINT units = ContentScaler().UnscalePoint({client.x - place.left, client.y - place.top});
    if (code == DisplayEvent::Clicked && IsTapAndHold(client, child.get())) code = DisplayEvent::RClicked;
    if (child || Class().FindEventByCode(code)) PostEventObject(CreateEventObject(code, units, child.get()));
    return true;
}

// The bits of UseMouseMove are those of the message, and one more for a move without any.
void OzrContainer::OnMouseMove(plat::WPARAM flags, plat::POINT client) {
    constexpr int plainMove = 16;
    const auto held =
        static_cast<int>(flags & (plat::MK_LBUTTON | plat::MK_RBUTTON | plat::MK_SHIFT | plat::MK_CONTROL));
    const int needed = held ? held : plainMove;
    if (!IsRunEdition() || (IntegerOf(DisplayId::UseMouseMove) & needed) != needed) return;
    if (ContextOf(*this).Machine().HasFrame()) return;
    const plat::POINT units = ContentScaler().UnscalePoint({client.x + scroll_.x, client.y + scroll_.y});
    NodeRef<OzrEventObject> event = NewEventFor(*this, DisplayEvent::MouseMove);
    AddEventValue(event, "xPos", static_cast<uint16_t>(units.x));
    AddEventValue(event, "yPos", static_cast<uint16_t>(units.y));
    AddEventValue(event, "ShiftKey", (flags & plat::MK_SHIFT) != 0);
    AddEventValue(event, "CtrlKey", (flags & plat::MK_CONTROL) != 0);
    AddEventValue(event, "LeftButton", (flags & plat::MK_LBUTTON) != 0);
    AddEventValue(event, "RightButton", (flags & plat::MK_RBUTTON) != 0);
    PostEventObject(std::move(event));
}
