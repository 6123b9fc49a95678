// Scroll bars count pixels of the content; the largest position is the end of the range less a page.
#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/classes/targets_with.h"
#include "engine/display/container/ozr_container.h"
#include "platform/ui/controls/scrollbar.h"
#include "platform/ui/services/system.h"

#include <algorithm>

namespace {

std::optional<OzrContainer::ScrollStep> StepOf(int code) {
    using enum OzrContainer::ScrollStep;
    switch (code) {
    case plat::SB_LINEUP: return LineBack;
    case plat::SB_LINEDOWN: return LineOn;
    case plat::SB_PAGEUP: return PageBack;
    case plat::SB_PAGEDOWN: return PageOn;
    case plat::SB_THUMBPOSITION:
    case plat::SB_THUMBTRACK: return To;
    default: return {};
    }
}

// One direction of the content, and of what is to be seen in it.
struct Stretch {
    int start, size;
};

// Whole lines where that is possible. Sideways the start matters most, so it never leaves the view.
int PositionThatShows(Stretch wanted, Stretch view, int line, bool keepsStart) {
    const int end = wanted.start + wanted.size;
    if (wanted.start < view.start) {
        const int position = std::max(wanted.start / line * line - line, 0);
        return keepsStart && end > position + view.size ? wanted.start : position;
    }
    if (end <= view.start + view.size) return view.start;
    if (view.size < wanted.size) return wanted.start;
    const int position = ((end - view.size) / line + 1) * line;
    return keepsStart ? std::min(position, wanted.start) : position;
}

} // namespace

int OzrContainer::LineSize(bool vertical) const {
    constexpr int units = 16;
    const plat::POINT line = ContentScaler().ScalePoint({units, units});
    return std::max(vertical ? line.y : line.x, 1);
}

bool OzrContainer::DoScroll(bool vertical, ScrollStep step, int position) {
    const plat::HWND window = GetWindowHandle();
    plat::SCROLLINFO bar;
    if (!plat::GetScrollInfo(window, vertical, bar)) return false;
    switch (step) {
    case ScrollStep::LineBack: position = bar.nPos - LineSize(vertical); break;
    case ScrollStep::LineOn: position = bar.nPos + LineSize(vertical); break;
    case ScrollStep::PageBack: position = bar.nPos - bar.nPage; break;
    case ScrollStep::PageOn: position = bar.nPos + bar.nPage; break;
    case ScrollStep::To: break;
    }
    position = std::max(std::min(position, bar.nMax - bar.nPage), bar.nMin);
    const int shift = std::exchange(vertical ? scroll_.y : scroll_.x, position) - position;
    if (shift == 0) return true;
    plat::ScrollWindow(window, vertical ? 0 : shift, vertical ? shift : 0, true, true, true);
    plat::SetScrollPos(window, vertical, position, true);
    OnScrolled();
    return true;
}

// Without a bar the wheel is left to the container around this one.
bool OzrContainer::HandleScrolling(plat::UINT message, plat::WPARAM wParam) {
    if (message == plat::WM_MOUSEWHEEL) {
        const bool goesUp = static_cast<int16_t>(plat::HIWORD(wParam)) > 0;
        return DoScroll(true, goesUp ? ScrollStep::LineBack : ScrollStep::LineOn);
    }
    if (message != plat::WM_HSCROLL && message != plat::WM_VSCROLL) return false;
    const std::optional<ScrollStep> step = StepOf(plat::LOWORD(wParam));
    return step && DoScroll(message == plat::WM_VSCROLL, *step, plat::ThumbPosition(wParam));
}

void OzrContainer::Reveal(const plat::RECT& client) {
    const plat::RECT view = plat::GetClientRect(GetWindowHandle());
    const plat::RECT area = client.MovedBy(scroll_.x, scroll_.y);
    DoScroll(false, ScrollStep::To,
             PositionThatShows({area.left, area.Width()}, {scroll_.x, view.right}, LineSize(false), true));
    DoScroll(true, ScrollStep::To,
             PositionThatShows({area.top, area.Height()}, {scroll_.y, view.bottom}, LineSize(true), false));
}

plat::SIZE OzrContainer::ContentSize() {
    plat::POINT end;
    for (OzrDisplayObjectBase* child : DisplayChildren()) {
        if (!child->IsVisible() || child->Class().Flags().topLevel) continue;
        const plat::SIZE size = child->GetSize();
        end = {std::max(end.x, child->X() + size.cx), std::max(end.y, child->Y() + size.cy)};
    }
    end = ContentScaler().ScalePoint(end);
    return {end.x, end.y};
}

void OzrContainer::FitScrollBars() {
    const int mode = GetScrollMode();
    if (mode != ScrollMode::None && GetWindowHandle())
        UpdateScrollBars(ContentSize(), mode != ScrollMode::Auto);
}

// Each bar takes room, for which the other one may be needed.
int OzrContainer::UpdateScrollBars(plat::SIZE content, bool always) {
    const plat::HWND window = GetWindowHandle();
    const int thickness = plat::GetScrollBarSize(window);
    const plat::RECT outer = plat::GetWindowRect(window);
    const plat::SIZE frame = plat::FrameSize(plat::GetStyle(window), plat::GetExStyle(window));
    const plat::SIZE whole{outer.Width() - frame.cx, outer.Height() - frame.cy};

    bool sideways = always || whole.cx < content.cx;
    const bool upright = always || whole.cy - sideways * thickness < content.cy;
    sideways |= upright && whole.cx - thickness < content.cx;

    const plat::POINT before = scroll_;
    SetBar(true, upright, whole.cy - sideways * thickness, content.cy);
    SetBar(false, sideways, whole.cx - upright * thickness, content.cx);
    if (scroll_ != before) {
        plat::ScrollWindow(window, before.x - scroll_.x, before.y - scroll_.y, true, true, true);
        OnScrolled();
    }
    return upright * VerticalBar + sideways * HorizontalBar;
}

void OzrContainer::SetBar(bool vertical, bool shows, int room, int content) {
    const bool keepsDisabled = TargetsWith::disabledScrollBars.Holds(Context().Classes().ApiWord());
    int& position = vertical ? scroll_.y : scroll_.x;
    plat::SCROLLINFO bar;
    if (shows && room < content) {
        bar = {.nMax = content, .nPage = std::max(room, 0)};
        bar.nPos = std::clamp(position, 0, std::max(bar.nMax - bar.nPage, 0));
    }
    position = bar.nPos;
    if (keepsDisabled) plat::ShowScrollBar(GetWindowHandle(), vertical, shows);
    plat::SetScrollInfo(GetWindowHandle(), vertical, bar, true, keepsDisabled);
}
