// COMBOBOX: a field with the selected line, and the list that opens below it.
#include "platform/ui/controls/ctl_common.h"
#include "platform/ui/controls/line_keys.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

#include <QScreen>
#include <algorithm>
#include <cstdlib>
#include <utility>

namespace plat {

namespace {

constexpr int none = -1;
constexpr int fieldGap = 2;   // in the field, above and below its text
constexpr int fieldFrame = 6; // around the field
constexpr int listFrame = 2;

class ComboBox {
public:
    void Create(HWND window);
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);
    HWND List() const { return list_; }

private:
    LRESULT HandleOwn(UINT message, WPARAM wParam, LPARAM lParam);
    int Count() const { return static_cast<int>(items_.size()); }
    Text SelectedText() const { return selected_ < 0 ? Text() : items_[static_cast<size_t>(selected_)]; }
    int Insert(int place, const Text& text);
    int Delete(int place);
    int Select(int place);

    int ClosedHeight() const { return fieldHeight_ + fieldFrame; }
    void SetFieldHeight(int height);
    void TakeSize();
    void FollowFont();
    int LinesIn(int room) const { return (room - listFrame) / itemHeight_; }
    RECT ListPlace() const;

    void Open();
    void Close(bool takesChoice);
    void Toggle() { list_ ? Close(true) : Open(); }
    LRESULT HandleList(const ProcRef& listProc, UINT message, WPARAM wParam, LPARAM lParam);
    void PointInList(UINT message, POINT point);
    bool TakeKey(int key);
    void TakeCharacter(char16_t character);
    Lines ForKeys() const { return {Count(), selected_, std::max(1, LinesIn(listRoom_) - 1)}; }
    void ChangeByUser(int place);
    void Paint(WPARAM wParam);

    HWND window_, list_;
    std::vector<Text> items_;
    int selected_ = none;
    int fieldHeight_ = 0, itemHeight_ = 0;
    int listRoom_ = 0;     // the height that was asked for the open list
    int droppedWidth_ = 0; // 0: the field's
    bool hasOwnFieldHeight_ = false, isFitting_ = false;
    bool isAimed_ = false; // the pointer has chosen in the open list, not only opened it
    bool isLeft_ = false;  // by a press elsewhere, for which the next keys were meant
    POINT opening_;
};

void ComboBox::Create(HWND window) {
    window_ = window;
    itemHeight_ = ControlFont(window).Height();
    fieldHeight_ = itemHeight_ + fieldGap;
    TakeSize();
}

int ComboBox::Insert(int place, const Text& text) {
    if (place < 0) place = Count();
    if (place > Count()) return none;
    items_.insert(items_.begin() + place, text);
    if (selected_ >= place) ++selected_;
    if (list_) ListBox_InsertString(list_, place, text);
    return place;
}

int ComboBox::Delete(int place) {
    if (place < 0 || place >= Count()) return none;
    items_.erase(items_.begin() + place);
    if (selected_ == place) {
        Select(none);
    } else if (selected_ > place) {
        --selected_;
    }
    if (list_) ListBox_DeleteString(list_, place);
    return place;
}

int ComboBox::Select(int place) {
    selected_ = place >= 0 && place < Count() ? place : none;
    if (list_) ListBox_SetCurSel(list_, selected_);
    InvalidateRect(window_, nullptr, false);
    return selected_;
}

void ComboBox::SetFieldHeight(int height) {
    if (height <= 0) return;
    fieldHeight_ = height;
    isFitting_ = true;
    SetWindowPos(window_, HWND_TOP, 0, 0, GetWindowRect(window_).Width(), ClosedHeight(),
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    isFitting_ = false;
}

// Who sizes the window means the open one; the closed one is only as high as its field.
void ComboBox::TakeSize() {
    if (isFitting_) return;
    listRoom_ = std::max(0, GetWindowRect(window_).Height() - ClosedHeight());
    SetFieldHeight(fieldHeight_);
}

void ComboBox::FollowFont() {
    itemHeight_ = ControlFont(window_).Height();
    if (!hasOwnFieldHeight_) SetFieldHeight(itemHeight_ + fieldGap);
    InvalidateRect(window_, nullptr, false);
}

// Below the field, or above it when there is more room; whole lines only. Room for no line at all was not
// meant.
RECT ComboBox::ListPlace() const {
    const RECT field = GetWindowRect(window_);
    const WindowWidget& host = *HostOf(window_);
    const QRect screen = host.screen()->availableGeometry();
    const int above = field.top - static_cast<int>(screen.top() * host.Ratio());
    const int below = static_cast<int>((screen.top() + screen.height()) * host.Ratio()) - field.bottom;

    int lines = std::max(1, Count());
    if (LinesIn(listRoom_) > 0) lines = std::min(lines, LinesIn(listRoom_));
    const bool isBelow = lines <= LinesIn(below) || below >= above;
    lines = std::clamp(lines, 1, std::max(1, LinesIn(isBelow ? below : above)));

    const int height = lines * itemHeight_ + listFrame;
    const int top = isBelow ? field.bottom : field.top - height;
    return {field.left, top, field.left + std::max(droppedWidth_, field.Width()), top + height};
}

void ComboBox::Open() {
    if (list_ || !IsWindowEnabled(window_)) return;
    ReleaseCapture();
    const RECT place = ListPlace();
    list_ = CreateWindowEx(0, "LISTBOX", u"", WS_POPUP | WS_BORDER | WS_VSCROLL | LBS_NOINTEGRALHEIGHT,
                           place.left, place.top, place.Width(), place.Height(), window_);
    SendMessage(list_, WM_SETFONT, static_cast<WPARAM>(SendMessage(window_, WM_GETFONT)));
    for (const Text& item : items_) ListBox_AddString(list_, item);
    ListBox_SetCurSel(list_, selected_);
    isAimed_ = isLeft_ = false;
    opening_ = GetCursorPos();
    const auto listProc = GetClassProc("LISTBOX");
    SetWindowProc(list_, [combo = window_, listProc](HWND list, UINT message, WPARAM wParam, LPARAM lParam) {
        const auto owner = StateOf<ComboBox>(combo);
        return owner && owner->list_ == list ? owner->HandleList(listProc, message, wParam, lParam)
                                             : CallWindowProc(listProc, list, message, wParam, lParam);
    });
    if (!TellParent(window_, CBN_DROPDOWN)) return; // it may still move the list
    ShowWindow(list_, true);
    InvalidateRect(window_, nullptr, false);
}

void ComboBox::Close(bool takesChoice) {
    if (!list_) return;
    const int choice = ListBox_GetCurSel(list_);
    DestroyWindow(std::exchange(list_, HWND{}));
    InvalidateRect(window_, nullptr, false);
    if (takesChoice) ChangeByUser(choice);
}

void ComboBox::ChangeByUser(int place) {
    if (place < 0 || place >= Count() || place == selected_) return;
    Select(place);
    TellParent(window_, CBN_SELCHANGE);
}

LRESULT ComboBox::HandleList(const ProcRef& listProc, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_MOUSEMOVE:
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_LBUTTONUP: PointInList(message, {GetX(lParam), GetY(lParam)}); return 0;
    case WM_CLOSE: // a press outside
        isLeft_ = !GetWindowRect(window_).Contains(GetCursorPos());
        Close(false);
        return 0;
    default: return CallWindowProc(listProc, list_, message, wParam, lParam);
    }
}

// The line under the pointer is the choice. The press that opened the list may end on it without choosing.
void ComboBox::PointInList(UINT message, POINT point) {
    constexpr int slack = 12; // a finger rolls while it is lifted
    const POINT now = GetCursorPos();
    isAimed_ = isAimed_ || message == WM_LBUTTONDOWN || std::abs(now.x - opening_.x) > slack ||
               std::abs(now.y - opening_.y) > slack;
    const int place = ListBox_ItemFromPoint(list_, point);
    if (place < 0 || !isAimed_) return;
    if (message == WM_LBUTTONUP) {
        Close(true);
    } else {
        ListBox_SetCurSel(list_, place);
    }
}

bool ComboBox::TakeKey(int key) {
    if (key == VK_F4) {
        Toggle();
    } else if (list_ && key >= VK_PRIOR && key <= VK_DOWN) {
        SendMessage(list_, WM_KEYDOWN, static_cast<WPARAM>(key));
    } else if (list_ && (key == VK_RETURN || key == VK_ESCAPE)) {
        Close(key == VK_RETURN);
    } else if (!list_ && key >= VK_PRIOR && key <= VK_DOWN) {
        if (Count() && !isLeft_) ChangeByUser(LineAfterKey(ForKeys(), key));
    } else {
        return false;
    }
    return true;
}

void ComboBox::TakeCharacter(char16_t character) {
    if (list_) {
        SendMessage(list_, WM_CHAR, character);
    } else if (!isLeft_) {
        ChangeByUser(LineAfterCharacter(
            ForKeys(), character, [this](int line) { return TextView(items_[static_cast<size_t>(line)]); }));
    }
}

void ComboBox::Paint(WPARAM wParam) {
    ControlPaint paint(window_, wParam, WM_CTLCOLORLISTBOX, COLOR_WINDOW);
    paint.FillBackground();
    const HDC dc = paint.Dc();
    const RECT client = paint.Client();
    const int arrow = std::min(Scaled(window_, GetSystemMetrics(SM_CXVSCROLL)), client.Width());
    const UINT state =
        (list_ ? UINT(DFCS_PUSHED) : 0U) | (IsWindowEnabled(window_) ? 0U : UINT(DFCS_INACTIVE));
    DrawFrameControl(dc, {client.right - arrow, 0, client.right, client.bottom}, FrameControl::ComboArrow,
                     state);
    const RECT field{1, 1, client.right - arrow - 1, client.bottom - 1};
    const bool hasFocus = GetFocus() == window_ && !list_ && !isLeft_;
    if (hasFocus) {
        FillRect(dc, field, GetSysColorBrush(COLOR_HIGHLIGHT));
        SetTextColor(dc, GetSysColor(COLOR_HIGHLIGHTTEXT));
    }
    RECT room{field.left + 1, field.top, field.right - 1, field.bottom};
    DrawText(dc, SelectedText(), room, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    if (hasFocus) DrawFocusRect(dc, field);
}

LRESULT ComboBox::HandleOwn(UINT message, WPARAM wParam, LPARAM lParam) {
    const int place = static_cast<int>(wParam);
    switch (message) {
    case CB_INSERTSTRING: return Insert(place, *reinterpret_cast<const Text*>(lParam));
    case CB_DELETESTRING: return Delete(place);
    case CB_SETTEXT:
        if (place < 0 || place >= Count()) return none;
        items_[wParam] = *reinterpret_cast<const Text*>(lParam);
        if (list_) ListBox_SetText(list_, place, items_[wParam]);
        InvalidateRect(window_, nullptr, false);
        return 0;
    case CB_GETCURSEL: return selected_;
    case CB_SETCURSEL: return Select(place);
    case CB_SETDROPPEDWIDTH: return droppedWidth_ = std::max(0, place);
    case CB_GETITEMHEIGHT: return place < 0 ? fieldHeight_ : itemHeight_;
    case CB_SETITEMHEIGHT:
        if (place >= 0) return none; // lines follow the font
        hasOwnFieldHeight_ = true;
        SetFieldHeight(static_cast<int>(lParam));
        return 0;
    case CB_SHOWDROPDOWN: wParam ? Open() : Close(true); return 1;
    case CB_GETDROPPEDSTATE: return static_cast<bool>(list_);
    default: return none;
    }
}

LRESULT ComboBox::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message >= CB_INSERTSTRING && message <= CB_GETDROPPEDSTATE)
        return HandleOwn(message, wParam, lParam);
    switch (message) {
    case WM_GETTEXT: *reinterpret_cast<Text*>(lParam) = SelectedText(); [[fallthrough]];
    case WM_GETTEXTLENGTH: return static_cast<LRESULT>(SelectedText().size());
    case WM_KEYDOWN:
        if (TakeKey(static_cast<int>(wParam))) return 0;
        break;
    case WM_CHAR: TakeCharacter(static_cast<char16_t>(wParam)); return 0;
    case WM_SYSKEYDOWN:
        if (wParam != VK_UP && wParam != VK_DOWN) break;
        Toggle();
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (FocusOn(window_)) Toggle();
        return 0;
    case WM_SETFOCUS:
        isLeft_ = false;
        InvalidateRect(window_, nullptr, false);
        TellParent(window_, CBN_SETFOCUS);
        return 0;
    case WM_KILLFOCUS:
        Close(false);
        InvalidateRect(window_, nullptr, false);
        TellParent(window_, CBN_KILLFOCUS);
        return 0;
    case WM_SHOWWINDOW:
    case WM_ENABLE:
        if (!wParam) Close(false);
        break;
    case WM_DESTROY:
        if (list_) DestroyWindow(std::exchange(list_, HWND{}));
        break;
    case WM_SETFONT:
        DefWindowProc(window_, message, wParam, lParam);
        FollowFont();
        return 0;
    case WM_SIZE: TakeSize(); return 0;
    case WM_ERASEBKGND: return 1; // painted with the field
    case WM_PAINT: Paint(wParam); return 0;
    default: break;
    }
    return DefWindowProc(window_, message, wParam, lParam);
}

} // namespace

LRESULT ComboBoxProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto combo = StateOf<ComboBox>(window); // held, as handlers can destroy the window
    if (!combo) return 0;
    if (message == WM_CREATE) combo->Create(window);
    return combo->Handle(message, wParam, lParam);
}

HWND ComboBox_GetList(HWND combo) {
    const auto state = GetClassName(combo) == "COMBOBOX" ? StateOf<ComboBox>(combo) : nullptr;
    return state ? state->List() : HWND{};
}

} // namespace plat
