// The system's own window classes: BUTTON, EDIT, LISTBOX, COMBOBOX and SysTabControl32. Their styles,
// messages and codes, and one helper for each message, so that no caller packs pointers.
#pragma once

#include "platform/ui/window/message.h"

#include <vector>

namespace plat {

void RegisterSystemClasses(); // called by the window layer when the first class is sought

// Marks, arrows and the gaps between tabs grow by this factor; texts follow the font.
void SetControlScale(HWND control, double factor);

// BUTTON
constexpr DWORD BS_CHECKBOX = 2, BS_RADIOBUTTON = 4, BS_OWNERDRAW = 0x0B, BS_LEFT = 0x100, BS_RIGHT = 0x200,
                BS_CENTER = 0x300, BS_MULTILINE = 0x2000, BS_NOTIFY = 0x4000;
enum : UINT { BM_GETCHECK = 0xF0, BM_SETCHECK = 0xF1 };
enum : int { BN_CLICKED = 0, BN_SETFOCUS = 6, BN_KILLFOCUS = 7 };

inline int Button_GetCheck(HWND button) {
    return static_cast<int>(SendMessage(button, BM_GETCHECK));
}
inline void Button_SetCheck(HWND button, int check) {
    SendMessage(button, BM_SETCHECK, static_cast<WPARAM>(check));
}

// EDIT. Positions count a line end as two.
constexpr DWORD ES_CENTER = 1, ES_RIGHT = 2, ES_MULTILINE = 4, ES_PASSWORD = 0x20, ES_AUTOHSCROLL = 0x80,
                ES_READONLY = 0x800;
enum : UINT {
    EM_GETSEL = 0xB0, // wParam, lParam: int*
    EM_SETSEL,        // wParam, lParam: start, end
    EM_GETRECT,       // lParam: RECT*
    EM_SETRECT,       // lParam: const RECT*
    EM_SCROLLCARET,
    EM_LIMITTEXT,
    EM_SETREADONLY,
    EM_CANUNDO,
    EM_REPLACESEL, // lParam: const Text*
};
inline void Edit_SetSel(HWND edit, int start, int end) {
    SendMessage(edit, EM_SETSEL, static_cast<WPARAM>(start), end);
}
inline void Edit_GetSel(HWND edit, int& start, int& end) {
    SendMessage(edit, EM_GETSEL, reinterpret_cast<WPARAM>(&start), reinterpret_cast<LPARAM>(&end));
}
inline void Edit_ScrollCaret(HWND edit) {
    SendMessage(edit, EM_SCROLLCARET);
}
inline RECT Edit_GetRect(HWND edit) {
    RECT area;
    SendMessage(edit, EM_GETRECT, 0, reinterpret_cast<LPARAM>(&area));
    return area;
}
inline void Edit_SetRect(HWND edit, const RECT& area) {
    SendMessage(edit, EM_SETRECT, 0, reinterpret_cast<LPARAM>(&area));
}
inline void Edit_LimitText(HWND edit, int limit) {
    SendMessage(edit, EM_LIMITTEXT, static_cast<WPARAM>(limit));
}
inline void Edit_SetReadOnly(HWND edit, bool on) {
    SendMessage(edit, EM_SETREADONLY, on);
}
inline void Edit_ReplaceSel(HWND edit, const Text& text) { // as if it were typed: it can be undone
    SendMessage(edit, EM_REPLACESEL, 0, reinterpret_cast<LPARAM>(&text));
}
inline bool Edit_CanUndo(HWND edit) {
    return SendMessage(edit, EM_CANUNDO) != 0;
}

// LISTBOX. Errors answer -1.
constexpr DWORD LBS_NOTIFY = 1, LBS_NOINTEGRALHEIGHT = 0x100, LBS_EXTENDEDSEL = 0x800,
                LBS_DISABLENOSCROLL = 0x1000;
enum : UINT {
    LB_ADDSTRING = 0x180, // lParam: const Text*
    LB_INSERTSTRING,
    LB_DELETESTRING,
    LB_GETTEXT, // lParam: Text*
    LB_SETTEXT, // lParam: const Text*
    LB_GETCOUNT,
    LB_GETCURSEL,
    LB_SETCURSEL,
    LB_GETSEL,
    LB_SETSEL,      // wParam: on, lParam: item or -1
    LB_GETSELITEMS, // lParam: std::vector<int>*
    LB_GETTOPINDEX,
    LB_SETTOPINDEX,
    LB_GETITEMHEIGHT,
    LB_ITEMFROMPOINT, // lParam: the client point
};
enum : int { LBN_SELCHANGE = 1, LBN_DBLCLK = 2, LBN_SELCANCEL = 3, LBN_SETFOCUS = 4, LBN_KILLFOCUS = 5 };

inline int ListBox_AddString(HWND list, const Text& text) {
    return static_cast<int>(SendMessage(list, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(&text)));
}
inline int ListBox_InsertString(HWND list, int place, const Text& text) {
    return static_cast<int>(
        SendMessage(list, LB_INSERTSTRING, static_cast<WPARAM>(place), reinterpret_cast<LPARAM>(&text)));
}
inline int ListBox_DeleteString(HWND list, int place) {
    return static_cast<int>(SendMessage(list, LB_DELETESTRING, static_cast<WPARAM>(place)));
}
inline int ListBox_GetText(HWND list, int place, Text& text) { // its length
    return static_cast<int>(
        SendMessage(list, LB_GETTEXT, static_cast<WPARAM>(place), reinterpret_cast<LPARAM>(&text)));
}
inline void ListBox_SetText(HWND list, int place, const Text& text) {
    SendMessage(list, LB_SETTEXT, static_cast<WPARAM>(place), reinterpret_cast<LPARAM>(&text));
}
inline int ListBox_GetCount(HWND list) {
    return static_cast<int>(SendMessage(list, LB_GETCOUNT));
}
inline int ListBox_GetCurSel(HWND list) {
    return static_cast<int>(SendMessage(list, LB_GETCURSEL));
}
inline int ListBox_SetCurSel(HWND list, int place) {
    return static_cast<int>(SendMessage(list, LB_SETCURSEL, static_cast<WPARAM>(place)));
}
inline int ListBox_GetSel(HWND list, int place) {
    return static_cast<int>(SendMessage(list, LB_GETSEL, static_cast<WPARAM>(place)));
}
inline int ListBox_SetSel(HWND list, bool on, int place) {
    return static_cast<int>(SendMessage(list, LB_SETSEL, on, place));
}
inline std::vector<int> ListBox_GetSelItems(HWND list) {
    std::vector<int> items;
    SendMessage(list, LB_GETSELITEMS, 0, reinterpret_cast<LPARAM>(&items));
    return items;
}
inline int ListBox_GetTopIndex(HWND list) {
    return static_cast<int>(SendMessage(list, LB_GETTOPINDEX));
}
inline void ListBox_SetTopIndex(HWND list, int place) {
    SendMessage(list, LB_SETTOPINDEX, static_cast<WPARAM>(place));
}
inline int ListBox_GetItemHeight(HWND list) {
    return static_cast<int>(SendMessage(list, LB_GETITEMHEIGHT));
}

inline int ListBox_ItemFromPoint(HWND list, POINT client) { // -1: none
    return static_cast<int>(SendMessage(list, LB_ITEMFROMPOINT, 0, MAKELPARAM(client.x, client.y)));
}

// COMBOBOX, a drop-down list
enum : UINT {
    CB_INSERTSTRING = 0x140,
    CB_DELETESTRING,
    CB_SETTEXT, // lParam: const Text*
    CB_GETCURSEL,
    CB_SETCURSEL,
    CB_SETDROPPEDWIDTH,
    CB_GETITEMHEIGHT,
    CB_SETITEMHEIGHT,
    CB_SHOWDROPDOWN,
    CB_GETDROPPEDSTATE,
};
enum : int { CBN_SELCHANGE = 1, CBN_SETFOCUS = 3, CBN_KILLFOCUS = 4, CBN_DROPDOWN = 7 };

// The open list's window, of class LISTBOX; null: it is closed.
HWND ComboBox_GetList(HWND combo);
inline int ComboBox_InsertString(HWND combo, int place, const Text& text) {
    return static_cast<int>(
        SendMessage(combo, CB_INSERTSTRING, static_cast<WPARAM>(place), reinterpret_cast<LPARAM>(&text)));
}
inline int ComboBox_DeleteString(HWND combo, int place) {
    return static_cast<int>(SendMessage(combo, CB_DELETESTRING, static_cast<WPARAM>(place)));
}
inline void ComboBox_SetText(HWND combo, int place, const Text& text) {
    SendMessage(combo, CB_SETTEXT, static_cast<WPARAM>(place), reinterpret_cast<LPARAM>(&text));
}
inline int ComboBox_GetCurSel(HWND combo) {
    return static_cast<int>(SendMessage(combo, CB_GETCURSEL));
}
inline int ComboBox_SetCurSel(HWND combo, int place) {
    return static_cast<int>(SendMessage(combo, CB_SETCURSEL, static_cast<WPARAM>(place)));
}
inline void ComboBox_SetDroppedWidth(HWND combo, int width) {
    SendMessage(combo, CB_SETDROPPEDWIDTH, static_cast<WPARAM>(width));
}
inline int ComboBox_GetItemHeight(HWND combo, int place) { // -1: the closed field
    return static_cast<int>(SendMessage(combo, CB_GETITEMHEIGHT, static_cast<WPARAM>(place)));
}
// Of the closed field (-1) only: the lines follow the font.
inline void ComboBox_SetItemHeight(HWND combo, int place, int height) {
    SendMessage(combo, CB_SETITEMHEIGHT, static_cast<WPARAM>(place), height);
}
inline void ComboBox_ShowDropdown(HWND combo, bool open) {
    SendMessage(combo, CB_SHOWDROPDOWN, open);
}
inline bool ComboBox_GetDroppedState(HWND combo) {
    return SendMessage(combo, CB_GETDROPPEDSTATE) != 0;
}

// SysTabControl32. It never takes the focus.
constexpr DWORD TCS_BOTTOM = 2, TCS_RIGHT = 2, TCS_VERTICAL = 0x80, TCS_BUTTONS = 0x100,
                TCS_MULTILINE = 0x200, TCS_FIXEDWIDTH = 0x400, TCS_RAGGEDRIGHT = 0x800;
enum : UINT {
    TCM_INSERTITEM = 0x380, // lParam: const Text*
    TCM_SETITEM,
    TCM_DELETEITEM,
    TCM_GETITEMCOUNT,
    TCM_GETCURSEL,
    TCM_SETCURSEL,
    TCM_GETITEMRECT,
    TCM_GETROWCOUNT,
    TCM_SETITEMSIZE, // lParam: width and height
};
enum : int { TCN_SELCHANGE = -551 };

inline int TabCtrl_InsertItem(HWND tab, int place, const Text& text) {
    return static_cast<int>(
        SendMessage(tab, TCM_INSERTITEM, static_cast<WPARAM>(place), reinterpret_cast<LPARAM>(&text)));
}
inline bool TabCtrl_SetItem(HWND tab, int place, const Text& text) {
    return SendMessage(tab, TCM_SETITEM, static_cast<WPARAM>(place), reinterpret_cast<LPARAM>(&text)) != 0;
}
inline bool TabCtrl_DeleteItem(HWND tab, int place) {
    return SendMessage(tab, TCM_DELETEITEM, static_cast<WPARAM>(place)) != 0;
}
inline int TabCtrl_GetItemCount(HWND tab) {
    return static_cast<int>(SendMessage(tab, TCM_GETITEMCOUNT));
}
inline int TabCtrl_GetCurSel(HWND tab) {
    return static_cast<int>(SendMessage(tab, TCM_GETCURSEL));
}
inline int TabCtrl_SetCurSel(HWND tab, int place) {
    return static_cast<int>(SendMessage(tab, TCM_SETCURSEL, static_cast<WPARAM>(place)));
}
inline bool TabCtrl_GetItemRect(HWND tab, int place, RECT& area) {
    return SendMessage(tab, TCM_GETITEMRECT, static_cast<WPARAM>(place), reinterpret_cast<LPARAM>(&area)) !=
           0;
}
inline int TabCtrl_GetRowCount(HWND tab) {
    return static_cast<int>(SendMessage(tab, TCM_GETROWCOUNT));
}
inline void TabCtrl_SetItemSize(HWND tab, int width, int height) {
    SendMessage(tab, TCM_SETITEMSIZE, 0, MAKELPARAM(width, height));
}

} // namespace plat
