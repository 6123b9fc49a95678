// LISTBOX: lines of text, of which the user selects one or several.
#include "platform/ui/controls/ctl_common.h"
#include "platform/ui/controls/line_keys.h"
#include "platform/ui/controls/scrollbar.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/input.h"

#include <algorithm>
#include <utility>

namespace plat {

namespace {

constexpr int error = -1, textGap = 2;

class ListBox {
public:
    void Create(HWND window);
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

private:
    struct Item {
        Text text;
        bool isMarked = false; // selected, when several can be
    };

    LRESULT HandleOwn(UINT message, WPARAM wParam, LPARAM lParam);
    bool Has(DWORD style) const { return (GetStyle(window_) & style) != 0; }
    bool TakesSeveral() const { return Has(LBS_EXTENDEDSEL); }
    int Count() const { return static_cast<int>(items_.size()); }
    bool IsItem(int place) const { return place >= 0 && place < Count(); }
    Item& At(int place) { return items_[static_cast<size_t>(place)]; }
    const Item& At(int place) const { return items_[static_cast<size_t>(place)]; }
    bool IsSelected(int place) const { return TakesSeveral() ? At(place).isMarked : place == current_; }
    std::vector<int> Selected() const;

    int Insert(int place, const Text& text);
    int Delete(int place);
    int SetCurrent(int place);
    int Mark(bool on, int place); // -1: all

    // What the user does.
    void Choose(int place, bool extends, bool toggles);
    void ChooseByKey(int place, bool extends, bool toggles);
    bool TakeKey(int key);
    bool TakeCharacter(char16_t character);
    Lines ForKeys() const { return {Count(), current_, std::max(1, VisibleCount() - 1)}; }
    void Press(POINT point);
    void Drag(POINT point);
    void EndPress(int code);
    bool Wheel(WPARAM wParam);
    bool Tell(int code) { return Has(LBS_NOTIFY) ? TellParent(window_, code) : IsWindow(window_); }

    int VisibleCount() const { return std::max(1, GetClientRect(window_).Height() / itemHeight_); }
    RECT AreaOf(int place) const;
    int PlaceAt(POINT point) const;
    void ScrollTo(int top);
    void ScrollBy(WPARAM wParam);
    void Show(int place);
    void FollowFont();
    void FollowSize();
    void Refresh();
    void Paint(WPARAM wParam);
    void PaintItem(ControlPaint& paint, int place);

    HWND window_;
    std::vector<Item> items_;
    int current_ = error; // single selection: the selected item; else the one with the keyboard
    int anchor_ = 0;      // where a range began
    int top_ = 0;
    int itemHeight_ = 1;
    bool hasBar_ = false; // shown whenever it is needed
    bool isPressed_ = false;
    WheelLines wheel_;
    std::vector<int> beforePress_;
};

void ListBox::Create(HWND window) {
    window_ = window;
    hasBar_ = Has(WS_VSCROLL);
    FollowFont();
}

std::vector<int> ListBox::Selected() const {
    if (!TakesSeveral()) return IsItem(current_) ? std::vector{current_} : std::vector<int>();
    std::vector<int> selected;
    for (int i = 0; i < Count(); ++i) {
        if (At(i).isMarked) selected.push_back(i);
    }
    return selected;
}

int ListBox::Insert(int place, const Text& text) {
    if (place < 0) place = Count();
    if (place > Count()) return error;
    items_.insert(items_.begin() + place, {text});
    if (current_ >= place) ++current_;
    if (anchor_ >= place && Count() > 1) ++anchor_;
    Refresh();
    return place;
}

int ListBox::Delete(int place) {
    if (!IsItem(place)) return error;
    items_.erase(items_.begin() + place);
    if (current_ == place) {
        current_ = TakesSeveral() ? std::min(current_, Count() - 1) : error;
    } else if (current_ > place) {
        --current_;
    }
    if (anchor_ > place) --anchor_;
    Refresh();
    return place;
}

int ListBox::SetCurrent(int place) {
    if (TakesSeveral() || place >= Count()) return error;
    current_ = std::max(place, error);
    if (current_ >= 0) Show(current_);
    InvalidateRect(window_, nullptr, false);
    return current_;
}

int ListBox::Mark(bool on, int place) {
    if (!TakesSeveral() || place >= Count()) return error;
    for (int i = std::max(place, 0); i < (place < 0 ? Count() : place + 1); ++i) At(i).isMarked = on;
    InvalidateRect(window_, nullptr, false);
    return 0;
}

void ListBox::Choose(int place, bool extends, bool toggles) {
    current_ = place;
    if (TakesSeveral()) {
        if (!extends) anchor_ = place;
        const auto [first, last] = std::minmax(anchor_, place);
        if (toggles && !extends) {
            At(place).isMarked = !At(place).isMarked;
        } else {
            for (int i = 0; i < Count(); ++i) At(i).isMarked = i >= first && i <= last;
        }
    }
    Show(place);
    InvalidateRect(window_, nullptr, false);
}

void ListBox::ChooseByKey(int place, bool extends, bool toggles) {
    const std::vector<int> before = Selected();
    Choose(place, extends, toggles);
    if (Selected() != before) Tell(LBN_SELCHANGE);
}

// With Ctrl only the keyboard's item moves; Space then selects it.
bool ListBox::TakeKey(int key) {
    const bool control = IsKeyDown(VK_CONTROL) && TakesSeveral();
    const bool isMove = key >= VK_PRIOR && key <= VK_DOWN;
    if (!isMove && !(key == VK_SPACE && control && IsItem(current_))) return false;
    if (!Count()) return true;
    const int place = isMove ? LineAfterKey(ForKeys(), key) : current_;
    if (!isMove || !control) return ChooseByKey(place, IsKeyDown(VK_SHIFT), control), true;
    current_ = place;
    Show(place);
    InvalidateRect(window_, nullptr, false);
    return true;
}

bool ListBox::TakeCharacter(char16_t character) {
    if (character < u' ' || (IsKeyDown(VK_CONTROL) && !IsKeyDown(VK_MENU))) return false;
    const int place =
        LineAfterCharacter(ForKeys(), character, [this](int line) { return TextView(At(line).text); });
    if (place >= 0) ChooseByKey(place, false, false);
    return true;
}

void ListBox::Press(POINT point) {
    if (!FocusOn(window_)) return;
    const int place = PlaceAt(point);
    if (place < 0) return;
    isPressed_ = true;
    beforePress_ = Selected();
    SetCapture(window_);
    Choose(place, IsKeyDown(VK_SHIFT), IsKeyDown(VK_CONTROL));
}

void ListBox::Drag(POINT point) {
    if (!Count()) return;
    const int row = point.y < 0 ? -1 : point.y / itemHeight_;
    const int place = std::clamp(top_ + std::min(row, VisibleCount()), 0, Count() - 1);
    if (place != current_) Choose(place, true, false);
}

void ListBox::EndPress(int code) {
    if (!std::exchange(isPressed_, false)) return;
    LetMouseGo(window_);
    if (Selected() != beforePress_) Tell(code);
}

bool ListBox::Wheel(WPARAM wParam) {
    if (Count() <= VisibleCount()) return false;
    ScrollTo(top_ - wheel_.Take(wParam));
    return true;
}

RECT ListBox::AreaOf(int place) const {
    const int top = (place - top_) * itemHeight_;
    return {0, top, GetClientRect(window_).right, top + itemHeight_};
}

int ListBox::PlaceAt(POINT point) const {
    const int place = top_ + point.y / itemHeight_;
    return GetClientRect(window_).Contains(point) && IsItem(place) ? place : error;
}

void ListBox::ScrollTo(int top) {
    top = std::clamp(top, 0, std::max(0, Count() - VisibleCount()));
    if (std::exchange(top_, top) != top) Refresh();
}

void ListBox::ScrollBy(WPARAM wParam) {
    const int page = std::max(1, VisibleCount() - 1);
    switch (LOWORD(wParam)) {
    case SB_LINEUP: ScrollTo(top_ - 1); break;
    case SB_LINEDOWN: ScrollTo(top_ + 1); break;
    case SB_PAGEUP: ScrollTo(top_ - page); break;
    case SB_PAGEDOWN: ScrollTo(top_ + page); break;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION: ScrollTo(ThumbPosition(wParam)); break;
    case SB_TOP: ScrollTo(0); break;
    case SB_BOTTOM: ScrollTo(Count()); break;
    default: break;
    }
}

void ListBox::Show(int place) {
    if (place < top_) ScrollTo(place);
    if (place >= top_ + VisibleCount()) ScrollTo(place - VisibleCount() + 1);
}

void ListBox::FollowFont() {
    itemHeight_ = std::max(1, ControlFont(window_).Height());
    FollowSize();
}

// Without its own word the list is as high as its whole lines.
void ListBox::FollowSize() {
    const int height = GetClientRect(window_).Height(), rest = height % itemHeight_;
    if (!Has(LBS_NOINTEGRALHEIGHT) && rest && height > itemHeight_) {
        const RECT place = GetWindowRect(window_);
        SetWindowPos(window_, HWND_TOP, 0, 0, place.Width(), place.Height() - rest,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    ScrollTo(top_);
    Refresh();
}

void ListBox::Refresh() {
    top_ = std::clamp(top_, 0, std::max(0, Count() - VisibleCount()));
    if (hasBar_)
        SetScrollInfo(window_, true, {0, Count(), VisibleCount(), top_}, true, Has(LBS_DISABLENOSCROLL));
    InvalidateRect(window_, nullptr, false);
}

void ListBox::PaintItem(ControlPaint& paint, int place) {
    const HDC dc = paint.Dc();
    const RECT area = AreaOf(place);
    const bool isSelected = IsSelected(place);
    const COLORREF color = GetTextColor(dc);
    const bool isGray = !IsWindowEnabled(window_);
    if (isSelected) FillRect(dc, area, GetSysColorBrush(isGray ? COLOR_3DLIGHT : COLOR_HIGHLIGHT));
    if (isSelected && !isGray) SetTextColor(dc, GetSysColor(COLOR_HIGHLIGHTTEXT));
    ExtTextOut(dc, area.left + textGap, area.top, ETO_CLIPPED, &area, At(place).text);
    SetTextColor(dc, color);
}

void ListBox::Paint(WPARAM wParam) {
    ControlPaint paint(window_, wParam, WM_CTLCOLORLISTBOX, COLOR_WINDOW);
    paint.FillBackground();
    const int last = std::min(Count(), top_ + paint.Client().Height() / itemHeight_ + 1);
    for (int i = top_; i < last; ++i) PaintItem(paint, i);
    if (GetFocus() == window_) DrawFocusRect(paint.Dc(), AreaOf(IsItem(current_) ? current_ : top_));
}

LRESULT ListBox::HandleOwn(UINT message, WPARAM wParam, LPARAM lParam) {
    const int place = static_cast<int>(wParam);
    switch (message) {
    case LB_ADDSTRING: return Insert(error, *reinterpret_cast<const Text*>(lParam));
    case LB_INSERTSTRING: return Insert(place, *reinterpret_cast<const Text*>(lParam));
    case LB_DELETESTRING: return Delete(place);
    case LB_GETTEXT:
        if (!IsItem(place)) return error;
        *reinterpret_cast<Text*>(lParam) = At(place).text;
        return static_cast<LRESULT>(At(place).text.size());
    case LB_SETTEXT:
        if (!IsItem(place)) return error;
        At(place).text = *reinterpret_cast<const Text*>(lParam);
        InvalidateRect(window_, nullptr, false);
        return 0;
    case LB_GETCOUNT: return Count();
    case LB_GETCURSEL: return current_;
    case LB_SETCURSEL: return SetCurrent(place);
    case LB_GETSEL: return IsItem(place) ? IsSelected(place) : error;
    case LB_SETSEL: return Mark(wParam != 0, static_cast<int>(lParam));
    case LB_GETSELITEMS: {
        if (!TakesSeveral()) return error;
        auto& selected = *reinterpret_cast<std::vector<int>*>(lParam);
        selected = Selected();
        return static_cast<LRESULT>(selected.size());
    }
    case LB_GETTOPINDEX: return top_;
    case LB_SETTOPINDEX: ScrollTo(place); return 0;
    case LB_GETITEMHEIGHT: return itemHeight_;
    case LB_ITEMFROMPOINT: return PlaceAt({GetX(lParam), GetY(lParam)});
    default: return error;
    }
}

LRESULT ListBox::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message >= LB_ADDSTRING && message <= LB_ITEMFROMPOINT) return HandleOwn(message, wParam, lParam);
    const POINT point{GetX(lParam), GetY(lParam)};
    switch (message) {
    case WM_KEYDOWN:
        if (TakeKey(static_cast<int>(wParam))) return 0;
        break;
    case WM_CHAR:
        if (TakeCharacter(static_cast<char16_t>(wParam))) return 0;
        break;
    case WM_LBUTTONDOWN: Press(point); return 0;
    case WM_LBUTTONDBLCLK:
        if (PlaceAt(point) >= 0) Tell(LBN_DBLCLK);
        return 0;
    case WM_MOUSEMOVE:
        if (isPressed_) Drag(point);
        return 0;
    case WM_LBUTTONUP: EndPress(LBN_SELCHANGE); return 0;
    case WM_CAPTURECHANGED: EndPress(LBN_SELCANCEL); return 0;
    case WM_MOUSEWHEEL:
        if (Wheel(wParam)) return 0;
        break;
    case WM_VSCROLL: ScrollBy(wParam); return 0;

    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        InvalidateRect(window_, nullptr, false);
        Tell(message == WM_SETFOCUS ? LBN_SETFOCUS : LBN_KILLFOCUS);
        return 0;
    case WM_SETFONT:
        DefWindowProc(window_, message, wParam, lParam);
        FollowFont();
        return 0;
    case WM_SIZE: FollowSize(); return 0;
    case WM_ERASEBKGND: return 1; // painted with the lines
    case WM_PAINT: Paint(wParam); return 0;
    default: break;
    }
    return DefWindowProc(window_, message, wParam, lParam);
}

} // namespace

LRESULT ListBoxProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto list = StateOf<ListBox>(window); // held, as handlers can destroy the window
    if (!list) return 0;
    if (message == WM_CREATE) list->Create(window);
    return list->Handle(message, wParam, lParam);
}

} // namespace plat
