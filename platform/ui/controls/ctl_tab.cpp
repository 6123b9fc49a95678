// SysTabControl32: a strip of tabs or buttons along one side, and the frame of the page they choose.
#include "platform/ui/controls/ctl_common.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/services/system.h"

#include <algorithm>
#include <utility>

namespace plat {

namespace {

constexpr int noTab = -1;
constexpr int fixedLength = 96;            // of tabs of one width, when nobody has set it
constexpr int tabTextGap = 6, lineGap = 3; // around the text
constexpr int buttonGap = 3;
constexpr int currentLift = 2; // the chosen tab is that much higher
constexpr int arrow = 17;      // of a strip that is longer than its room

enum class Side { Top, Bottom, Left, Right };

class TabControl {
public:
    void Create(HWND window);
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

private:
    LRESULT HandleOwn(UINT message, WPARAM wParam, LPARAM lParam);

    // Along the strip, whichever way it runs.
    struct Tab {
        Text text;
        int row = 0, start = 0, length = 0;
    };

    bool Has(DWORD style) const { return (GetStyle(window_) & style) != 0; }
    bool HasButtons() const { return Has(TCS_BUTTONS); }
    bool IsUpright() const { return Has(TCS_VERTICAL); }
    Side SideOf() const;
    int Count() const { return static_cast<int>(tabs_.size()); }
    bool IsTab(int place) const { return place >= 0 && place < Count(); }
    const Tab& At(int place) const { return tabs_[static_cast<size_t>(place)]; }

    int Insert(int place, const Text& text);
    bool Delete(int place);
    int Select(int place);

    void Arrange();
    void FillRows(int room);
    void StretchRows(int room);
    int Thickness() const { return size_.cy > 0 ? size_.cy : ownThickness_; }
    int ArrowSize() const { return Scaled(window_, arrow); }
    int ButtonGap() const { return Scaled(window_, buttonGap); }
    int StripLength() const;
    int RowPitch() const { return Thickness() + (HasButtons() ? ButtonGap() : 0); }
    int DepthOf(int row) const;
    RECT AreaOf(int place) const;
    RECT InClient(int along, int length, int fromEdge, int thickness) const;
    int PlaceAt(POINT point) const;

    RECT ArrowArea(bool forward) const;
    void ShowTab(int place);
    void ScrollTo(int first);

    void Press(POINT point);
    void Paint(WPARAM wParam);
    void PaintPageFrame(HDC dc);
    void PaintTab(HDC dc, int place);
    void PaintText(HDC dc, const Text& text, const RECT& area);

    HWND window_;
    std::vector<Tab> tabs_;
    int current_ = noTab;
    int rows_ = 0;
    SIZE size_; // that was set: along the strip, and its thickness
    int ownThickness_ = 0;
    bool hasArrows_ = false;
    int scroll_ = 0; // along the strip
};

void TabControl::Create(HWND window) {
    window_ = window;
    Arrange();
}

Side TabControl::SideOf() const {
    const bool isFar = Has(TCS_BOTTOM); // the same bit as "right"
    if (IsUpright()) return isFar ? Side::Right : Side::Left;
    return isFar ? Side::Bottom : Side::Top;
}

int TabControl::Insert(int place, const Text& text) {
    place = std::clamp(place, 0, Count());
    tabs_.insert(tabs_.begin() + place, Tab{text});
    if (current_ == noTab) {
        current_ = 0;
    } else if (current_ >= place) {
        ++current_;
    }
    Arrange();
    return place;
}

bool TabControl::Delete(int place) {
    if (!IsTab(place)) return false;
    tabs_.erase(tabs_.begin() + place);
    if (current_ == place) {
        current_ = noTab;
    } else if (current_ > place) {
        --current_;
    }
    Arrange();
    return true;
}

int TabControl::Select(int place) {
    const int old = current_;
    current_ = IsTab(place) ? place : noTab;
    ShowTab(current_);
    InvalidateRect(window_, nullptr, true);
    return old;
}

int TabControl::StripLength() const {
    const RECT client = GetClientRect(window_);
    return IsUpright() ? client.Height() : client.Width();
}

void TabControl::Arrange() {
    const ControlFont font(window_);
    ownThickness_ = font.Height() + 2 * lineGap;
    for (Tab& tab : tabs_) {
        tab.length = !Has(TCS_FIXEDWIDTH) ? font.SizeOf(tab.text).cx + 2 * Scaled(window_, tabTextGap)
                     : size_.cx > 0       ? size_.cx
                                          : fixedLength;
    }
    const int room = StripLength();
    FillRows(room);
    if (rows_ > 1 && !Has(TCS_FIXEDWIDTH) && !Has(TCS_RAGGEDRIGHT)) StretchRows(room);
    const int end = tabs_.empty() ? 0 : tabs_.back().start + tabs_.back().length;
    hasArrows_ = rows_ == 1 && !IsUpright() && end > room;
    ScrollTo(scroll_);
    InvalidateRect(window_, nullptr, true);
}

void TabControl::FillRows(int room) {
    const bool wraps = Has(TCS_MULTILINE) || IsUpright();
    const int gap = HasButtons() ? ButtonGap() : 0;
    int start = 0;
    rows_ = tabs_.empty() ? 0 : 1;
    for (Tab& tab : tabs_) {
        if (wraps && start > 0 && start + tab.length > room) {
            ++rows_;
            start = 0;
        }
        tab.row = rows_ - 1;
        tab.start = start;
        start += tab.length + gap;
    }
}

// Several rows all end at the same edge.
void TabControl::StretchRows(int room) {
    for (auto first = tabs_.begin(); first != tabs_.end();) {
        const auto last =
            std::find_if(first, tabs_.end(), [row = first->row](const Tab& tab) { return tab.row != row; });
        const int count = static_cast<int>(last - first);
        const int rest = std::max(0, room - ((last - 1)->start + (last - 1)->length));
        for (int i = 0; first != last; ++first, ++i) {
            const int before = rest * i / count;
            first->start += before;
            first->length += rest * (i + 1) / count - before;
        }
    }
}

// Rows of tabs change places so that the chosen one touches the page; buttons stay.
int TabControl::DepthOf(int row) const {
    if (HasButtons() || !IsTab(current_)) return row;
    return (row - At(current_).row - 1 + rows_) % rows_;
}

// From the edge that the strip runs along.
RECT TabControl::InClient(int along, int length, int fromEdge, int thickness) const {
    const RECT client = GetClientRect(window_);
    switch (SideOf()) {
    case Side::Top: return {along, fromEdge, along + length, fromEdge + thickness};
    case Side::Bottom:
        return {along, client.bottom - fromEdge - thickness, along + length, client.bottom - fromEdge};
    case Side::Left: return {fromEdge, along, fromEdge + thickness, along + length};
    default: return {client.right - fromEdge - thickness, along, client.right - fromEdge, along + length};
    }
}

RECT TabControl::AreaOf(int place) const {
    if (!IsTab(place)) return IsUpright() ? RECT{0, 0, Thickness(), 0} : RECT{0, 0, 0, Thickness()};
    const Tab& tab = At(place);
    return InClient(tab.start - scroll_, tab.length, DepthOf(tab.row) * RowPitch(), Thickness());
}

int TabControl::PlaceAt(POINT point) const {
    for (int i = 0; i < Count(); ++i) {
        if (AreaOf(i).Contains(point)) return i;
    }
    return noTab;
}

RECT TabControl::ArrowArea(bool forward) const {
    const int height = std::min(ArrowSize(), Thickness());
    return InClient(StripLength() - (forward ? 1 : 2) * ArrowSize(), ArrowSize(), (Thickness() - height) / 2,
                    height);
}

void TabControl::ScrollTo(int place) {
    const int end = tabs_.empty() ? 0 : tabs_.back().start + tabs_.back().length;
    const int most = hasArrows_ ? end - StripLength() + 2 * ArrowSize() : 0;
    place = std::clamp(place, 0, std::max(0, most));
    if (std::exchange(scroll_, place) != place) InvalidateRect(window_, nullptr, true);
}

void TabControl::ShowTab(int place) {
    if (!hasArrows_ || !IsTab(place)) return;
    const Tab& tab = At(place);
    const int room = StripLength() - 2 * ArrowSize();
    if (tab.start + tab.length > scroll_ + room) ScrollTo(tab.start + tab.length - room);
    if (tab.start < scroll_) ScrollTo(tab.start);
}

void TabControl::Press(POINT point) {
    for (const bool forward : {false, true}) {
        if (!hasArrows_ || !ArrowArea(forward).Contains(point)) continue;
        ScrollTo(scroll_ + (forward ? 1 : -1) * (StripLength() - 2 * ArrowSize()) / 2);
        return;
    }
    const int place = PlaceAt(point);
    if (place == noTab || place == current_) return;
    Select(place);
    const NMHDR header{window_, TCN_SELCHANGE};
    SendMessage(GetParent(window_), WM_NOTIFY, 0, reinterpret_cast<LPARAM>(&header));
}

// The line around the page is open where the chosen tab stands.
void TabControl::PaintPageFrame(HDC dc) {
    const int strip = rows_ * Thickness();
    RECT page = GetClientRect(window_);
    switch (SideOf()) {
    case Side::Top: page.top += strip; break;
    case Side::Bottom: page.bottom -= strip; break;
    case Side::Left: page.left += strip; break;
    case Side::Right: page.right -= strip; break;
    }
    const int saved = SaveDC(dc);
    if (IsTab(current_)) {
        const Tab& tab = At(current_);
        const RECT gap = InClient(tab.start - scroll_ + 1, tab.length - 2, strip, currentLift);
        ExcludeClipRect(dc, gap.left, gap.top, gap.right, gap.bottom);
    }
    DrawEdge(dc, page, EDGE_RAISED, BF_RECT | BF_SOFT);
    RestoreDC(dc, saved);
}

// Upright tabs have turned texts, which read away from the strip's lower or upper end.
void TabControl::PaintText(HDC dc, const Text& text, const RECT& area) {
    if (!IsUpright()) {
        RECT room = area;
        DrawText(dc, text, room, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
        return;
    }
    const bool isRight = SideOf() == Side::Right;
    const SIZE size = GetTextExtent(dc, text);
    const int side = (area.Width() - size.cy) / 2, along = std::max(0, (area.Height() - size.cx) / 2);
    const HFONT own = reinterpret_cast<HFONT>(SendMessage(window_, WM_GETFONT));
    LOGFONT description = GetLogFont(own ? own : GetMessageFont());
    description.escapement = isRight ? 2700 : 900;
    const HFONT turned = CreateFontIndirect(description);
    const HFONT before = SelectObject(dc, turned);
    if (isRight) {
        ExtTextOut(dc, area.right - side, area.top + along, ETO_CLIPPED, &area, text);
    } else {
        ExtTextOut(dc, area.left + side, area.bottom - along, ETO_CLIPPED, &area, text);
    }
    SelectObject(dc, before);
    DeleteObject(turned);
}

void TabControl::PaintTab(HDC dc, int place) {
    const bool isCurrent = place == current_;
    RECT area = AreaOf(place);
    if (HasButtons()) {
        RECT edge = area;
        DrawEdge(dc, edge, isCurrent ? EDGE_SUNKEN : EDGE_RAISED, BF_RECT);
    } else {
        const Tab& tab = At(place);
        const int lift = isCurrent ? 0 : currentLift;
        area = InClient(tab.start - scroll_, tab.length, DepthOf(tab.row) * Thickness() + lift,
                        Thickness() - lift);
        constexpr UINT openSides[] = {BF_BOTTOM, BF_TOP, BF_RIGHT, BF_LEFT};
        RECT edge = area;
        DrawEdge(dc, edge, EDGE_RAISED, (BF_RECT & ~openSides[static_cast<int>(SideOf())]) | BF_SOFT);
    }
    PaintText(dc, At(place).text, isCurrent && HasButtons() ? area.MovedBy(1, 1) : area);
}

// The background is left as it is: the caller's when it gives the context, else erased before.
void TabControl::Paint(WPARAM wParam) {
    const ControlPaint paint(window_, wParam, WM_CTLCOLORSTATIC, COLOR_BTNFACE);
    const HDC dc = paint.Dc();
    if (!HasButtons()) PaintPageFrame(dc);
    const int saved = SaveDC(dc);
    if (hasArrows_) IntersectClipRect(dc, 0, 0, StripLength() - 2 * ArrowSize(), paint.Client().bottom);
    for (int i = 0; i < Count(); ++i) PaintTab(dc, i);
    RestoreDC(dc, saved);
    if (!hasArrows_) return;
    DrawFrameControl(dc, ArrowArea(false), FrameControl::ScrollLeft, 0);
    DrawFrameControl(dc, ArrowArea(true), FrameControl::ScrollRight, 0);
}

LRESULT TabControl::HandleOwn(UINT message, WPARAM wParam, LPARAM lParam) {
    const int place = static_cast<int>(wParam);
    switch (message) {
    case TCM_INSERTITEM: return Insert(place, *reinterpret_cast<const Text*>(lParam));
    case TCM_SETITEM:
        if (!IsTab(place)) return 0;
        tabs_[wParam].text = *reinterpret_cast<const Text*>(lParam);
        Arrange();
        return 1;
    case TCM_DELETEITEM: return Delete(place);
    case TCM_GETITEMCOUNT: return Count();
    case TCM_GETCURSEL: return current_;
    case TCM_SETCURSEL: return Select(place);
    case TCM_GETITEMRECT: *reinterpret_cast<RECT*>(lParam) = AreaOf(place); return IsTab(place);
    case TCM_GETROWCOUNT: return rows_;
    case TCM_SETITEMSIZE:
        size_ = {GetX(lParam), GetY(lParam)};
        Arrange();
        return 0;
    default: return 0;
    }
}

LRESULT TabControl::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message >= TCM_INSERTITEM && message <= TCM_SETITEMSIZE) return HandleOwn(message, wParam, lParam);
    switch (message) {
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: Press({GetX(lParam), GetY(lParam)}); return 0;
    case WM_SETFONT:
        DefWindowProc(window_, message, wParam, lParam);
        Arrange();
        return 0;
    case WM_SIZE:
    case WM_STYLECHANGED: Arrange(); break;
    case WM_ERASEBKGND: {
        const HDC dc = reinterpret_cast<HDC>(wParam);
        const auto brush = reinterpret_cast<HBRUSH>(
            SendMessage(GetParent(window_), WM_CTLCOLORSTATIC, wParam, window_.AsParam()));
        FillRect(dc, GetClientRect(window_), brush ? brush : GetSysColorBrush(COLOR_BTNFACE));
        return 1;
    }
    case WM_PAINT: Paint(wParam); return 0;
    default: break;
    }
    return DefWindowProc(window_, message, wParam, lParam);
}

} // namespace

LRESULT TabControlProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto tabs = StateOf<TabControl>(window); // held, as handlers can destroy the window
    if (!tabs) return 0;
    if (message == WM_CREATE) tabs->Create(window);
    return tabs->Handle(message, wParam, lParam);
}

} // namespace plat
