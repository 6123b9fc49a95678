// The window of a TabFrame: its tabs, the room that they leave for the pages, and the clicks on them.
#include "engine/controls/control_members.h"
#include "engine/controls/control_windows.h"
#include "engine/controls/tabs/ozr_tab_frame.h"
#include "engine/display/input/input_events.h"
#include "engine/display/object/ozr_root_base.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/drawing/handles.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/message_words.h"

namespace {

enum Position { Top, Right, Bottom, Left };
enum Style { Flat, NoTabs, Buttons };
enum Arrangement { Standard, FixedWidth, MultiLine, RaggedRight };

constexpr int usualTabWidth = 96, pageGap = 4, buttonGap = 3;

} // namespace

// The designer shows none for later targets, whose devices have their own.
bool OzrTabFrame::ShowsTabs() {
    return IntegerOf(ControlId::TabStyle) != NoTabs && !HasFlatEdges();
}

bool OzrTabFrame::IsUpright() {
    return IntegerOf(ControlId::TabPosition) == Left || IntegerOf(ControlId::TabPosition) == Right;
}

bool OzrTabFrame::Create() {
    if (IntegerOf(ControlId::TabStyle) == NoTabs)
        for (const auto& [id, value] : {std::pair<int, int>{ControlId::TabWidth, 1},
                                        {ControlId::TabHeight, 1},
                                        {ControlId::Arrangement, FixedWidth},
                                        {ControlId::TabPosition, Bottom}})
            SetProperty(id, OzrData::OfInteger(value), false);
    FollowOrder();
    return OzrItemControl::Create();
}

plat::HWND OzrTabFrame::CreateOwnWindow(plat::HWND parent) {
    const int arrangement = IntegerOf(ControlId::Arrangement), position = IntegerOf(ControlId::TabPosition);
    plat::DWORD style = arrangement == MultiLine     ? plat::TCS_MULTILINE
                        : arrangement == RaggedRight ? plat::TCS_RAGGEDRIGHT
                                                     : plat::TCS_FIXEDWIDTH;
    if (ShowsTabs() && IntegerOf(ControlId::TabStyle) == Buttons) style |= plat::TCS_BUTTONS;
    if (IsUpright()) style |= plat::TCS_VERTICAL;
    if (position == Right) style |= plat::TCS_RIGHT;
    if (position == Bottom) style |= plat::TCS_BOTTOM;
    return CreateChildWindow(parent, "SysTabControl32", style | plat::WS_CLIPCHILDREN);
}

// In the units of scripts, and so the same at every scale.
int OzrTabFrame::StripDepth() {
    constexpr int aroundText = 6;
    if (const int wanted = IntegerOf(ControlId::TabHeight); wanted > 0)
        return std::min(wanted, sizeRange.high);
    const plat::OwnedDc dc(plat::CreateCompatibleDC(nullptr));
    plat::SelectObject(dc, Root().Fonts().Get(ContextOf(*this), IntegerOf(DisplayId::FontKind),
                                              IntegerOf(DisplayId::FontFace), IntegerOf(DisplayId::FontSize),
                                              {}));
    return plat::GetTextMetrics(dc).height + aroundText;
}

void OzrTabFrame::SizeTabs() {
    const int wanted = IntegerOf(ControlId::TabWidth), length = wanted > 0 ? wanted : usualTabWidth;
    const plat::POINT along = Scaler().ScalePoint({length, length});
    const plat::POINT across = Scaler().ScalePoint({StripDepth(), StripDepth()});
    ScaleMarks(GetWindowHandle(), Scaler());
    plat::TabCtrl_SetItemSize(GetWindowHandle(), IsUpright() ? along.y : along.x,
                              IsUpright() ? across.x : across.y);
}

void OzrTabFrame::UpdateTabs() {
    std::vector<Tab> wanted;
    for (OzrTabForm* page : ShowsTabs() ? Pages() : std::vector<OzrTabForm*>())
        if (page->HasTab())
            wanted.push_back({page->Identity(), plat::FromNarrow(page->ValueOf(DisplayId::Title).GetText())});
    const plat::HWND window = GetWindowHandle();
    const auto had = static_cast<int>(tabs_.size()), count = static_cast<int>(wanted.size());
    for (int tab = had; tab > count; tab--) plat::TabCtrl_DeleteItem(window, tab - 1);
    for (int tab = 0; tab < count; tab++) {
        if (tab >= had)
            plat::TabCtrl_InsertItem(window, tab, wanted[tab].title);
        else if (wanted[tab].title != tabs_[tab].title)
            plat::TabCtrl_SetItem(window, tab, wanted[tab].title);
    }
    tabs_ = std::move(wanted);
}

plat::RECT OzrTabFrame::PageArea() {
    if (!ShowsTabs())
        return ValueOf(DisplayId::Border).ToBoolean() ? plat::RECT{2, 2, Width() - 2, Height() - 5}
                                                      : plat::RECT{0, 0, Width(), Height()};
    const int rows = plat::TabCtrl_GetRowCount(GetWindowHandle()),
              position = IntegerOf(ControlId::TabPosition);
    int strip = pageGap + rows * StripDepth();
    if (IntegerOf(ControlId::TabStyle) == Buttons && rows > 0) {
        strip = position == Top ? strip + (rows - 1) * buttonGap : rows * (StripDepth() + buttonGap);
        // Devices leave buttons at the sides at least the room of a tab's width, unless TabHeight says more.
        if (IsRunEdition() && IsUpright() && IntegerOf(ControlId::TabHeight) <= 0)
            strip = std::max(strip, usualTabWidth + buttonGap);
    }
    const auto gapAt = [&](Position side) { return side == position ? strip : pageGap; };
    return {gapAt(Left), gapAt(Top), Width() - gapAt(Right), Height() - gapAt(Bottom)};
}

// What was typed on the page that goes is its field's value before scripts hear of the next one. A script may
// have deleted or hidden the page since its tab was shown.
void OzrTabFrame::OnTabSelChange() {
    OzrDisplayObjectBase* field = Around(plat::GetFocus());
    if (field && field->IsBelow(*this)) field->CommitInput();
    const uint32_t chosen = tabs_.at(plat::TabCtrl_GetCurSel(GetWindowHandle())).page;
    for (OzrTabForm* page : Pages())
        if (page->Identity() == chosen && page->HasTab()) SelectPage(page, true);
}

plat::LRESULT OzrTabFrame::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                      plat::LPARAM lParam) {
    const plat::POINT point = plat::PointOf(lParam);
    switch (message) {
    case plat::WM_LBUTTONDOWN:
        if (IsTapAndHold(point))
            return PostEventObject(CreateEventObject(DisplayEvent::RClicked, Scaler().UnscalePoint(point)));
        RaisePointerEvent(DisplayEvent::Clicked, point);
        break;
    case plat::WM_RBUTTONDOWN: RaisePointerEvent(DisplayEvent::RClicked, point); break;
    case plat::WM_SETFOCUS: // it never keeps the focus itself
        if (!ContextOf(*this).Shell().GetWindowObject()) RaiseEvent(DisplayEvent::FocusForward);
        return 1;
    case WM_OWN_NOTIFY:
        if (plat::NoticeOf(lParam).code == plat::TCN_SELCHANGE) OnTabSelChange();
        return 1;
    default: break;
    }
    return OzrItemControl::WindowProc(window, message, wParam, lParam);
}
