// What containers paint for their children, and what is painted again when these change.
#include "engine/core/object/object_walkers.h"
#include "engine/display/ozr_root_base.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/message.h"

#include <algorithm>

namespace {

bool Overlap(const plat::RECT& a, const plat::RECT& b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

OzrDisplayObjectBase& AsDisplay(OzrObject& object) {
    return static_cast<OzrDisplayObjectBase&>(object);
}

} // namespace

void OzrDisplayObjectBase::PaintBackground(plat::HDC dc) {
    const int number = IntegerOf(DisplayId::BgColor);
    const plat::HBRUSH brush =
        number > 0 ? Root().Palette().Brush(number - 1) : plat::GetSysColorBrush(plat::COLOR_BTNFACE);
    plat::FillRect(dc, plat::GetClientRect(window_), brush);
}

// The first child ends on top.
void OzrDisplayObjectBase::PaintWindowlessChildren(plat::HDC dc) {
    plat::RECT visible;
    plat::GetClipBox(dc, visible);
    std::vector<OzrDisplayObjectBase*> children;
    OzrObjectOwnerDrawWalker walker(this);
    while (OzrObject* object = walker.MoveNext()) {
        OzrDisplayObjectBase& child = AsDisplay(*object);
        const plat::RECT place{child.X(), child.Y(), child.X() + child.Width(), child.Y() + child.Height()};
        if (child.IsVisible() && Overlap(place.MovedBy(-scrollX_, -scrollY_), visible))
            children.push_back(&child);
    }
    std::for_each(children.rbegin(), children.rend(),
                  [&](OzrDisplayObjectBase* child) { child->PaintWindowless(dc, -scrollX_, -scrollY_); });
}

void OzrDisplayObjectBase::InvalidateArea(const OzrDisplayObjectBase* child, const plat::RECT* before) {
    if (!window_) return;
    std::vector<plat::RECT> areas{plat::GetClientRect(window_)};
    if (child && before) areas = {before->MovedBy(-scrollX_, -scrollY_), child->PlaceInParent()};
    OzrObjectWalker walker(this);
    while (OzrObject* object = walker.MoveNext()) {
        if (object == this || !object->Class().IsDisplay() || !object->IsCreated() || object->IsDeleted())
            continue;
        const OzrDisplayObjectBase& each = AsDisplay(*object);
        if (!each.IsTransparent() || !each.window_) continue;
        const plat::RECT place = plat::MapRect(each.window_, window_, plat::GetClientRect(each.window_));
        if (std::any_of(areas.begin(), areas.end(),
                        [&](const plat::RECT& area) { return Overlap(area, place); }))
            plat::InvalidateRect(each.window_, nullptr, true);
    }
    for (const plat::RECT& area : areas) plat::InvalidateRect(window_, &area, true);
}

namespace {

// What a control's text stands on when it names no colour; none: the control knows best.
std::optional<int> StandardBackground(plat::UINT message, bool isInverted) {
    switch (message) {
    case plat::WM_CTLCOLOREDIT:
    case plat::WM_CTLCOLORLISTBOX: return isInverted ? plat::COLOR_WINDOWTEXT : plat::COLOR_WINDOW;
    case plat::WM_CTLCOLORBTN:
    case plat::WM_CTLCOLORDLG:
    case plat::WM_CTLCOLORSTATIC: return plat::COLOR_BTNFACE;
    default: return {};
    }
}

} // namespace

plat::HBRUSH OzrDisplayObjectBase::OnCtlColor(plat::UINT message, plat::HDC dc, plat::HWND window) {
    constexpr int markedColor = 6;
    OzrDisplayObjectBase* child = OfWindow(window);
    if (!child) return nullptr;
    int text = child->IntegerOf(DisplayId::FgColor), background = child->IntegerOf(DisplayId::BgColor);
    const InputState state = child->GetInputState();
    const bool isInverted = state == InputState::Inverted;
    if (state == InputState::Marked) background = markedColor;
    if (state == InputState::MarkedText) text = markedColor;
    if (isInverted) std::swap(text, background);

    plat::SetTextColor(dc, text > 0
                               ? GetPaletteColor(text)
                               : plat::GetSysColor(isInverted ? plat::COLOR_WINDOW : plat::COLOR_WINDOWTEXT));
    if (background > 0) {
        plat::SetBkColor(dc, GetPaletteColor(background));
        return Root().Palette().Brush(background - 1);
    }
    const std::optional<int> standard = StandardBackground(message, isInverted);
    if (!standard) return nullptr;
    plat::SetBkColor(dc, plat::GetSysColor(*standard));
    return plat::GetSysColorBrush(*standard);
}
