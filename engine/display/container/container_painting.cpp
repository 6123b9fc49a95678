// What containers paint for their children.
#include "engine/display/container/ozr_container.h"
#include "engine/display/drawing/rectangles.h"
#include "platform/ui/drawing/handles.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/message.h"

#include <ranges>

// On a bitmap first, unless that would be huge: there the windows of the children need not be cut out.
void OzrContainer::Paint(plat::HDC given) {
    constexpr int64_t largest = 4'000'000;
    if (given) return PaintContent(given);
    const plat::PaintScope paint(GetWindowHandle());
    const plat::RECT& area = paint.Area();
    if (!paint || area.IsEmpty()) return;
    if (int64_t(area.Width()) * area.Height() >= largest) return PaintContent(paint);
    const plat::MemoryDc memory(paint, plat::SIZE{area.Width(), area.Height()});
    plat::SetViewportOrg(memory, {-area.left, -area.top});
    PaintContent(memory);
    plat::SetViewportOrg(memory, {});
    plat::BitBlt(paint, area.left, area.top, area.Width(), area.Height(), memory, 0, 0, plat::SRCCOPY);
}

void OzrContainer::PaintContent(plat::HDC dc) {
    PaintBackground(dc);
    PaintWindowlessChildren(dc);
}

void OzrContainer::PaintBackground(plat::HDC dc) {
    plat::FillRect(dc, plat::GetClientRect(GetWindowHandle()),
                   BrushOr(IntegerOf(DisplayId::BgColor), plat::COLOR_BTNFACE));
}

// The first child ends on top.
void OzrContainer::PaintWindowlessChildren(plat::HDC dc) {
    plat::RECT visible;
    plat::GetClipBox(dc, visible);
    const std::vector<OzrDisplayObjectBase*> children = DisplayChildren();
    for (OzrDisplayObjectBase* child : children | std::views::reverse) {
        if (!child->IsWindowless() || !child->IsCreated() || !child->IsPainted()) continue;
        const plat::RECT place = child->PlaceInParent();
        if (!place.IsEmpty() && Overlap(place, visible)) child->PaintWindowless(dc, place);
    }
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

plat::HBRUSH OzrContainer::OnCtlColor(plat::UINT message, plat::HDC dc, plat::HWND window) {
    constexpr int markedColor = 6;
    OzrDisplayObjectBase* child = OfWindow(window);
    if (!child) return nullptr;
    int text = child->IntegerOf(DisplayId::FgColor), background = child->IntegerOf(DisplayId::BgColor);
    const InputState state = child->GetInputState();
    const bool isInverted = state == InputState::Inverted;
    if (state == InputState::Marked) background = markedColor;
    if (state == InputState::MarkedText) text = markedColor;
    if (isInverted) std::swap(text, background);

    plat::SetTextColor(dc, ColorOr(text, isInverted ? plat::COLOR_WINDOW : plat::COLOR_WINDOWTEXT));
    const std::optional<int> standard = StandardBackground(message, isInverted);
    if (background <= 0 && !standard) return nullptr;
    plat::SetBkColor(dc, ColorOr(background, standard.value_or(0)));
    return BrushOr(background, standard.value_or(0));
}
