#include "engine/controls/buttons/ozr_button.h"

#include "engine/controls/control_windows.h"
#include "engine/controls/labels/control_painting.h"
#include "engine/display/drawing/image_draw.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/message_words.h"

const OzrClassEntry buttonClass{
    .name = "Button",
    .kind = ClassKind::Control,
    .flags = focusControlFlags,
    .baseClass = "FocusObject",
    .factory = MakeObject<OzrButton>,
    .properties = buttonProperties,
    .events = buttonEvents,
};

plat::HWND OzrButton::CreateOwnWindow(plat::HWND parent) {
    const int align = IntegerOf(DisplayId::HorizontalAlign);
    const plat::DWORD side = align == Align::Near  ? plat::BS_LEFT
                             : align == Align::Far ? plat::BS_RIGHT
                                                   : plat::BS_CENTER;
    return CreateChildWindow(parent, "BUTTON", plat::BS_NOTIFY | plat::BS_MULTILINE | side);
}

bool OzrButton::Update() {
    const plat::HWND window = GetWindowHandle();
    if (const OzrData* title = TakeChanged(DisplayId::Title)) SetCaption(window, *title);
    if (std::exchange(cornerRadius_, CornerRadiusOf(*this)) != cornerRadius_) Repaint();
    const plat::DWORD style = plat::GetStyle(window);
    const plat::DWORD wanted = DrawsItself() ? style | plat::BS_OWNERDRAW : style & ~plat::BS_OWNERDRAW;
    if (wanted != style) plat::SetStyle(window, wanted);
    return OzrDisplayObjectMethod::Update();
}

bool OzrButton::WantsKey(const KeyEventArgs& key) {
    return IsPlainSpace(key);
}

plat::LRESULT OzrButton::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                    plat::LPARAM lParam) {
    switch (message) {
    case WM_OWN_COMMAND:
        if (plat::HIWORD(wParam) == plat::BN_CLICKED) OnClicked();
        if (plat::HIWORD(wParam) == plat::BN_SETFOCUS) RaiseGetFocus();
        if (plat::HIWORD(wParam) == plat::BN_KILLFOCUS) RaiseEvent(DisplayEvent::LostFocus);
        return 1;
    case WM_OWN_DRAWITEM: DrawButton(plat::DrawItemOf(lParam)); return 1;
    case plat::WM_RBUTTONDOWN: RaisePointerEvent(DisplayEvent::RClicked, plat::PointOf(lParam)); break;
    default: break;
    }
    return OzrDisplayObjectMethod::WindowProc(window, message, wParam, lParam);
}

void OzrButton::PaintCorners(const plat::DRAWITEMSTRUCT& item) {
    const int behind = ParentDisplay() ? ParentDisplay()->IntegerOf(DisplayId::BgColor) : 0;
    if (cornerRadius_ > 0) plat::FillRect(item.dc, item.rect, BrushOr(behind, plat::COLOR_BTNFACE));
}

// The designer's buttons look the same in every state.
void OzrButton::DrawButton(const plat::DRAWITEMSTRUCT& item) {
    constexpr plat::COLORREF face = plat::RGB(225, 225, 225), pressedFace = plat::RGB(195, 195, 195),
                             outline = plat::RGB(173, 173, 173);
    const int state = IsRunEdition() ? item.state : 0;
    const auto drawOutline = [&](const plat::RECT& area, int radius) {
        const int diameter = CornerDiameter(area, radius);
        if (diameter == 0) return plat::Rectangle(item.dc, area.left, area.top, area.right, area.bottom);
        plat::RoundRect(item.dc, area.left, area.top, area.right, area.bottom, diameter, diameter);
    };
    PaintCorners(item);
    const plat::SelectScope look(
        item.dc, plat::SolidBrush(state & plat::ODS_SELECTED ? pressedFace : face),
        plat::SolidPen(state & plat::ODS_FOCUS ? plat::GetSysColor(plat::COLOR_HIGHLIGHT) : outline));
    drawOutline(item.rect, cornerRadius_);
    if (state & plat::ODS_FOCUS) drawOutline(Inset(item.rect, 1), cornerRadius_ - 1);
    DrawTitle(item, state);
}

// Stands in the middle, whatever its height.
void OzrButton::DrawTitle(const plat::DRAWITEMSTRUCT& item, int state) {
    const plat::Text text = plat::GetWindowText(item.window);
    const plat::RECT inside = Inset(item.rect, 1);
    const RoundClipScope clip(item.dc, inside, CornerDiameter(inside, cornerRadius_ - 1));
    const int column =
        ImageDrawBase::ResolveAlignment(IntegerOf(DisplayId::HorizontalAlign), 0, 0, 0, true).Column();
    const plat::UINT format = WrappingFormat(*this, item.dc, text, inside.Width(), column);
    plat::RECT measured = inside;
    const int height = plat::DrawText(item.dc, text, measured, format | plat::DT_CALCRECT);
    const plat::RECT room{inside.left, (item.rect.bottom - height) / 2, inside.right,
                          (item.rect.bottom + height) / 2};
    const int shift = state & plat::ODS_SELECTED ? 1 : 0;
    DrawCaption(*this, item.dc, text, room.MovedBy(shift, shift), format, {0, !(state & plat::ODS_DISABLED)});
}
