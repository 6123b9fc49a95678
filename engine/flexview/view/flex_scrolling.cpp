#include "engine/flexview/view/flex_scrolling.h"

#include "engine/display/object/display_members.h"
#include "engine/flexview/view/flex_layout.h"
#include "engine/flexview/view/flex_look.h"
#include "platform/ui/controls/scrollbar.h"
#include "platform/ui/window/window.h"

#include <algorithm>

namespace {

constexpr int barRange = 30000;
constexpr int step = 16;

int WholeSteps(int distance) {
    return (distance + step - 1) / step * step;
}

// One direction of the view, in the terms of its bar.
struct Extent {
    int64_t total, visible;

    int Page() const { return std::max(Scaled(visible), 1); }
    int LastPosition() const { return barRange - Page(); }
    int Scaled(int64_t length) const { return total > 0 ? static_cast<int>(barRange * length / total) : 0; }
    int64_t Unscaled(int position) const {
        return position >= LastPosition() ? total : total * position / barRange;
    }

    plat::SCROLLINFO Bar(int64_t start, bool isAtEnd) const {
        if (total <= visible) return {};
        return {0, barRange, Page(), isAtEnd ? LastPosition() : std::min(Scaled(start), LastPosition())};
    }
};

void SetBar(plat::HWND window, bool vertical, const plat::SCROLLINFO& wanted) {
    plat::SCROLLINFO now;
    if (!plat::GetScrollInfo(window, vertical, now)) return;
    if (now.nMax != wanted.nMax || now.nPage != wanted.nPage || now.nPos != wanted.nPos)
        plat::SetScrollInfo(window, vertical, wanted, true, true);
}

} // namespace

void FlexScrolling::Fit(plat::HWND window, Modes modes) {
    const DeviceScaler& scaler = look_.scaler;
    const int bar = plat::GetScrollBarSize(window);
    const plat::DWORD style = plat::GetStyle(window);
    const plat::RECT client = plat::GetClientRect(window);
    const int width = client.right + (style & plat::WS_VSCROLL ? bar : 0);
    const int height = client.bottom + (style & plat::WS_HSCROLL ? bar : 0);
    const int neededWidth = scaler.ScaleByFirstFactor(layout_.fixedWidth + layout_.scrollWidth);
    const int64_t neededHeight =
        (lines_.TotalHeight() + look_.titleHeight) * scaler.VerticalFactor() / DeviceScaler::one;
    const auto shows = [](int mode, bool isNeeded) {
        return mode == ScrollMode::Static || (mode == ScrollMode::Auto && isNeeded);
    };

    // Bars do not shrink with the grid, so a shrunken one would get a horizontal bar that its designer never
    // saw.
    const bool narrows =
        shows(modes.vertical, height < neededHeight) && scaler.HorizontalFactor() >= DeviceScaler::one;
    hasBar_.horizontal = shows(modes.horizontal, width - (narrows ? bar : 0) < neededWidth);
    hasBar_.vertical = shows(modes.vertical, height - (hasBar_.horizontal ? bar : 0) < neededHeight);
    if (hasBar_.horizontal != bool(style & plat::WS_HSCROLL))
        plat::ShowScrollBar(window, false, hasBar_.horizontal);
    if (hasBar_.vertical != bool(style & plat::WS_VSCROLL))
        plat::ShowScrollBar(window, true, hasBar_.vertical);

    const plat::RECT left = scaler.UnscaleRect(plat::GetClientRect(window));
    client_ = {left.right, left.bottom};
    ScrollToLine(TopLine());
    HScrollTo(offset_);
}

void FlexScrolling::MoveThumbs(plat::HWND window) const {
    const int top = TopLine();
    SetBar(
        window, true,
        Extent{lines_.TotalHeight(), ViewHeight()}.Bar(lines_.TopOf(top), top > 0 && top == LastTopLine()));
    SetBar(window, false, Extent{layout_.scrollWidth, ViewWidth()}.Bar(offset_, offset_ == LastOffset()));
}

// Up and down

int FlexScrolling::ViewHeight() const {
    return std::max(client_.cy - look_.titleHeight, 0);
}

int FlexScrolling::LastTopLine() const {
    return std::max(std::min(lines_.FirstAtOrBelow(lines_.TotalHeight() - ViewHeight()), lines_.Count() - 1),
                    0);
}

int64_t FlexScrolling::ContentY(int clientY) const {
    return lines_.TopOf(TopLine()) + clientY - look_.titleHeight;
}

int FlexScrolling::ClientTopOf(int line) const {
    constexpr int64_t farAway = 1 << 20;
    return static_cast<int>(std::clamp(lines_.TopOf(line) - ContentY(0), -farAway, farAway));
}

bool FlexScrolling::ScrollToLine(int line) {
    line = std::clamp(line, 0, LastTopLine());
    const bool moves = line != TopLine();
    top_ = line < lines_.Count() ? lines_.At(line) : FlexLine{0};
    // Header lines that the row gets later are to show as well.
    if (line == lines_.FirstOfRow(top_.row)) top_.header = 0;
    return moves;
}

void FlexScrolling::RevealLines(int first, int last) {
    const int lowestTop = std::min(lines_.FirstAtOrBelow(lines_.TopOf(last + 1) - ViewHeight()), last);
    ScrollToLine(std::max(std::min(TopLine(), first), lowestTop));
}

int FlexScrolling::LineOfThumb(int position) const {
    return lines_.FirstAtOrBelow(Extent{lines_.TotalHeight(), ViewHeight()}.Unscaled(position));
}

int FlexScrolling::LineOnePageAway(bool isBelow) const {
    const int64_t top = lines_.TopOf(TopLine()), distance = std::max(ViewHeight() * 4 / 5, 1);
    return isBelow ? lines_.FirstAtOrBelow(top + distance)
                   : lines_.Covering(std::max<int64_t>(top - distance, 0));
}

bool FlexScrolling::OnVerticalScroll(int code, int position) {
    switch (code) {
    case plat::SB_LINEUP: return ScrollToLine(TopLine() - 1);
    case plat::SB_LINEDOWN: return ScrollToLine(TopLine() + 1);
    case plat::SB_PAGEUP: return ScrollToLine(LineOnePageAway(false));
    case plat::SB_PAGEDOWN: return ScrollToLine(LineOnePageAway(true));
    case plat::SB_THUMBTRACK: return ScrollToLine(LineOfThumb(position));
    case plat::SB_TOP: return ScrollToLine(0);
    case plat::SB_BOTTOM: return ScrollToLine(lines_.Count());
    default: return false;
    }
}

// Left and right

int FlexScrolling::ViewWidth() const {
    return std::max(client_.cx - layout_.fixedWidth, 0);
}

int FlexScrolling::LastOffset() const {
    return std::max(layout_.scrollWidth - ViewWidth(), 0);
}

bool FlexScrolling::HScrollTo(int offset) {
    offset = std::clamp(offset, 0, LastOffset());
    return std::exchange(offset_, offset) != offset;
}

void FlexScrolling::RevealColumn(const plat::RECT& column) {
    if (const int overhang = column.right - offset_ - client_.cx; overhang > 0)
        HScrollTo(offset_ + WholeSteps(overhang));
    if (const int gap = layout_.fixedWidth + offset_ - column.left; gap > 0)
        HScrollTo(offset_ - WholeSteps(gap));
}

bool FlexScrolling::OnHorizontalScroll(int code, int position) {
    const int page = std::max(ViewWidth() / step, 1) * step;
    switch (code) {
    case plat::SB_LINEUP: return HScrollTo(offset_ - step);
    case plat::SB_LINEDOWN: return HScrollTo(offset_ + step);
    case plat::SB_PAGEUP: return HScrollTo(offset_ - page);
    case plat::SB_PAGEDOWN: return HScrollTo(offset_ + page);
    case plat::SB_THUMBTRACK:
        return HScrollTo(static_cast<int>(Extent{layout_.scrollWidth, ViewWidth()}.Unscaled(position)));
    case plat::SB_TOP: return HScrollTo(0);
    case plat::SB_BOTTOM: return HScrollTo(layout_.scrollWidth);
    default: return false;
    }
}
