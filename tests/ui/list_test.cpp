#include "platform/ui/controls/scrollbar.h"
#include "platform/ui/drawing/gdi.h"
#include "platform/ui/services/system.h"

#include "tests/ui/control_window.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QWidget>
#include <QWindow>

using namespace plat;

namespace {

using Places = std::vector<int>;

class ListBoxTest : public ControlTest {
protected:
    HWND MakeList(DWORD style, int count, int height = 60) {
        const HWND list = Make("LISTBOX", style | LBS_NOTIFY, 10, 10, 100, height);
        for (int i = 0; i < count; ++i) ListBox_AddString(list, u"Item " + Text(1, char16_t(u'a' + i)));
        line = ListBox_GetItemHeight(list);
        return list;
    }
    void ClickLine(HWND list, int place) { ClickAt(list, 20, place * line + line / 2); }
    int line = 0;
};

TEST_F(ListBoxTest, KeepsItemsByPlace) {
    const HWND list = MakeList(0, 3);
    EXPECT_EQ(ListBox_InsertString(list, 1, u"項目"), 1);
    EXPECT_EQ(ListBox_InsertString(list, 5, u"too far"), -1);
    EXPECT_EQ(ListBox_SetCurSel(list, 2), 2);
    EXPECT_EQ(ListBox_DeleteString(list, 0), 0);
    EXPECT_EQ(ListBox_GetCurSel(list), 1); // the same item
    ListBox_DeleteString(list, 1);
    EXPECT_EQ(ListBox_GetCurSel(list), -1);
    Text text;
    EXPECT_EQ(ListBox_GetText(list, 0, text), 2);
    EXPECT_EQ(text, u"項目");
    EXPECT_EQ(ListBox_GetText(list, 9, text), -1);
    EXPECT_EQ(ListBox_DeleteString(list, 9), -1);
    EXPECT_EQ(ListBox_GetCount(list), 2);
    EXPECT_EQ(TakeCodes(), Codes{}); // none of it was the user's
}

TEST_F(ListBoxTest, UserSelectsOne) {
    const HWND list = MakeList(WS_VSCROLL, 10);
    ClickLine(list, 1);
    EXPECT_EQ(TakeCodes(), (Codes{LBN_SETFOCUS, LBN_SELCHANGE}));
    struct {
        int key, place;
    } const steps[] = {{VK_DOWN, 2}, {VK_RIGHT, 3}, {VK_UP, 2}, {VK_LEFT, 1},  {VK_END, 9},
                       {VK_HOME, 0}, {VK_NEXT, 4},  {VK_UP, 3}, {VK_PRIOR, 0}, {VK_UP, 0}};
    for (const auto& step : steps) {
        PressKey(top, step.key);
        EXPECT_EQ(ListBox_GetCurSel(list), step.place) << step.key;
    }
    EXPECT_EQ(TakeCodes(), Codes(9, LBN_SELCHANGE)); // the last key changed nothing
    DoubleClickAt(list, 20, 2);
    EXPECT_EQ(TakeCodes(), Codes{LBN_DBLCLK});
    SetFocus(top);
    EXPECT_EQ(TakeCodes(), Codes{LBN_KILLFOCUS});
}

TEST_F(ListBoxTest, UserSelectsSeveral) {
    const HWND list = MakeList(LBS_EXTENDEDSEL, 5);
    ClickLine(list, 1);
    PressKey(top, VK_DOWN, true);
    PressKey(top, VK_DOWN, true);
    EXPECT_EQ(ListBox_GetSelItems(list), (Places{1, 2, 3}));
    PressKey(top, VK_UP, true);
    EXPECT_EQ(ListBox_GetSelItems(list), (Places{1, 2}));
    PressKey(top, VK_DOWN, false, true);
    PressKey(top, VK_DOWN, false, true);
    PressKey(top, VK_SPACE, false, true);
    EXPECT_EQ(ListBox_GetSelItems(list), (Places{1, 2, 4}));
    PressMouseAt(list, 20, 2);
    MoveMouseTo(list, 20, 2 * line + 2, true);
    ReleaseMouseAt(list, 20, 2 * line + 2);
    EXPECT_EQ(ListBox_GetSelItems(list), (Places{0, 1, 2}));
    codes.clear();
    ListBox_SetSel(list, false, 1);
    EXPECT_EQ(ListBox_GetSelItems(list), (Places{0, 2}));
    ListBox_SetSel(list, true, -1);
    EXPECT_EQ(ListBox_GetSelItems(list).size(), 5U);
    EXPECT_EQ(TakeCodes(), Codes{});
}

TEST_F(ListBoxTest, BarShowsWhenNeededOrAlways) {
    const HWND list = MakeList(WS_VSCROLL | LBS_NOINTEGRALHEIGHT, 2),
               always = Make("LISTBOX", WS_VSCROLL | LBS_DISABLENOSCROLL, 0, 0, 50, 50);
    EXPECT_FALSE(GetStyle(list) & WS_VSCROLL);
    EXPECT_TRUE(GetStyle(always) & WS_VSCROLL);
    for (int i = 0; i < 8; ++i) ListBox_AddString(list, u"more");
    EXPECT_TRUE(GetStyle(list) & WS_VSCROLL);
    WheelAt(list, 10, 10, -1);
    EXPECT_EQ(ListBox_GetTopIndex(list), 3);
    SendMessage(list, WM_VSCROLL, SB_BOTTOM);
    EXPECT_EQ(ListBox_GetTopIndex(list), 5);
    for (int i = 0; i < 8; ++i) ListBox_DeleteString(list, 0);
    EXPECT_FALSE(GetStyle(list) & WS_VSCROLL);
    EXPECT_EQ(ListBox_GetTopIndex(list), 0);
}

TEST_F(ListBoxTest, IsAsHighAsWholeLines) {
    const HWND list = MakeList(WS_BORDER, 3, 60);
    EXPECT_EQ(GetWindowRect(list).Height(), 2 + 58 / line * line);
    MoveWindow(list, 0, 0, 100, 4 * line - 1, true);
    EXPECT_EQ(GetWindowRect(list).Height(), 2 + 3 * line);
}

class ComboBoxTest : public ControlTest {
protected:
    void SetUp() override {
        ControlTest::SetUp();
        combo = Make("COMBOBOX", 0, 10, 10, 100, 100, u"", WS_EX_CLIENTEDGE);
        for (int i = 0; i < 4; ++i) ComboBox_InsertString(combo, i, Text(1, char16_t(u'a' + i)));
        ComboBox_SetCurSel(combo, 1);
        SetFocus(combo);
        EXPECT_EQ(TakeCodes(), Codes{CBN_SETFOCUS});
    }
    HWND combo;
};

// In a list, and in a drop-down list that is closed or open.
TEST_F(ComboBoxTest, LettersAndPagingKeysLeadToALineAsInAList) {
    const HWND list = Make("LISTBOX", LBS_NOTIFY, 10, 150, 100, 60);
    while (ComboBox_DeleteString(combo, 0) >= 0) {
    }
    int count = 0;
    for (const char16_t* text : {u"apple", u"Banana", u"berry", u"\u00E9t\u00E9", u"avocado"}) {
        ListBox_AddString(list, text);
        ComboBox_InsertString(combo, count++, text);
    }
    struct {
        char16_t typed;
        int place;
    } const steps[] = {{u'b', 1}, {u'b', 2}, {u'B', 1}, {u'\u00C9', 3}, {u'a', 4}, {u'a', 0}, {u'x', 0}};
    for (const auto& [typed, place] : steps) {
        TypeText(top, Text(1, typed));
        EXPECT_EQ(ComboBox_GetCurSel(combo), place) << int(typed);
    }
    PressKey(top, VK_END);
    EXPECT_EQ(ComboBox_GetCurSel(combo), count - 1);
    EXPECT_EQ(TakeCodes(), Codes(7, CBN_SELCHANGE)); // "x" changed nothing

    PressKey(top, VK_F4);
    TypeText(top, u"be");
    EXPECT_EQ(ListBox_GetCurSel(ComboBox_GetList(combo)), 1); // no line begins with "e"
    PressKey(top, VK_RETURN);
    EXPECT_EQ(ComboBox_GetCurSel(combo), 1);

    SetFocus(list);
    codes.clear();
    for (const auto& [typed, place] : steps) {
        TypeText(top, Text(1, typed));
        EXPECT_EQ(ListBox_GetCurSel(list), place) << int(typed);
    }
    EXPECT_EQ(TakeCodes(), Codes(6, LBN_SELCHANGE));
}

TEST_F(ComboBoxTest, ClosedItIsAsHighAsItsField) {
    const int field = ComboBox_GetItemHeight(combo, -1);
    EXPECT_EQ(GetWindowRect(combo).Height(), field + 6);
    ComboBox_SetItemHeight(combo, -1, 20);
    EXPECT_EQ(GetWindowRect(combo).Height(), 26);
    MoveWindow(combo, 10, 10, 120, 80, true);
    EXPECT_EQ(GetWindowRect(combo).Height(), 26);
    EXPECT_EQ(GetWindowRect(combo).Width(), 120);
}

TEST_F(ComboBoxTest, TakesOrCancelsTheChoice) {
    struct {
        int close;
        bool alt;
        int choice;
        Codes codes;
    } const cases[] = {{VK_ESCAPE, false, 1, {CBN_DROPDOWN}},
                       {VK_RETURN, false, 2, {CBN_DROPDOWN, CBN_SELCHANGE}},
                       {VK_F4, false, 3, {CBN_DROPDOWN, CBN_SELCHANGE}},
                       {VK_DOWN, true, 3, {CBN_DROPDOWN}}}; // there is no next one
    for (const auto& each : cases) {
        PressKey(top, VK_F4);
        ASSERT_TRUE(ComboBox_GetDroppedState(combo));
        EXPECT_EQ(GetClassName(ComboBox_GetList(combo)), "LISTBOX");
        PressKey(top, VK_DOWN);
        PressKey(top, each.close, false, false, each.alt);
        EXPECT_FALSE(ComboBox_GetDroppedState(combo));
        EXPECT_EQ(ComboBox_GetCurSel(combo), each.choice);
        EXPECT_EQ(TakeCodes(), each.codes);
    }
    PressKey(top, VK_UP);
    EXPECT_EQ(ComboBox_GetCurSel(combo), 2);
    EXPECT_EQ(GetWindowText(combo), u"c");
    EXPECT_EQ(TakeCodes(), Codes{CBN_SELCHANGE});
    EXPECT_EQ(ComboBox_DeleteString(combo, 0), 0);
    EXPECT_EQ(ComboBox_GetCurSel(combo), 1);
}

TEST_F(ComboBoxTest, MouseOpensAndChooses) {
    ClickAt(combo, 5, 5);
    const HWND list = ComboBox_GetList(combo);
    ASSERT_TRUE(list);
    ClickAt(list, 10, 3 * ListBox_GetItemHeight(list) + 2);
    EXPECT_FALSE(IsWindow(list));
    EXPECT_EQ(ComboBox_GetCurSel(combo), 3);
    EXPECT_EQ(TakeCodes(), (Codes{CBN_DROPDOWN, CBN_SELCHANGE}));
    EXPECT_EQ(GetFocus(), combo);
}

TEST_F(ComboBoxTest, AFingerThatRollsOnAListAboveTheFieldChoosesNothing) {
    for (const auto& [roll, chosen] : {std::pair{12, false}, {20, true}}) {
        ComboBox_SetCurSel(combo, 0);
        PressMouseAt(combo, 20, 5);
        const HWND list = ComboBox_GetList(combo);
        const RECT field = GetWindowRect(combo);
        const int height = ListBox_GetItemHeight(list);
        MoveWindow(list, field.left, field.top - height, 100, 5 * height, true);
        MoveMouseTo(combo, 20, 5 + roll, true);
        ReleaseMouseAt(combo, 20, 5 + roll);
        EXPECT_EQ(ComboBox_GetDroppedState(combo), !chosen);
        ComboBox_ShowDropdown(combo, false);
        EXPECT_EQ(ComboBox_GetCurSel(combo) > 0, chosen) << roll;
    }
}

// The desktop gives clicks to Qt's windows, and Qt then moves its focus.
TEST_F(ComboBoxTest, ClickInTheListLeavesTheFocus) {
    HostWidget(top)->activateWindow();
    Settle();
    ClickAt(combo, 5, 5);
    QWidget* list = HostWidget(ComboBox_GetList(combo));
    const QPointF place = QPointF(10, 5) / list->devicePixelRatioF();
    for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
        const auto held = type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton;
        QMouseEvent event(type, place, place, list->mapToGlobal(place), Qt::LeftButton, held, Qt::NoModifier);
        QCoreApplication::sendEvent(list->windowHandle(), &event);
    }
    EXPECT_EQ(TakeCodes(), (Codes{CBN_DROPDOWN, CBN_SELCHANGE}));
    EXPECT_EQ(ComboBox_GetCurSel(combo), 0);
}

TEST_F(ComboBoxTest, PressOutsideClosesAndDoesNothingElse) {
    const HWND button = Make("BUTTON", BS_NOTIFY, 150, 100, 50, 20);
    ComboBox_ShowDropdown(combo, true);
    Settle();
    ClickAt(button, 5, 5);
    EXPECT_FALSE(ComboBox_GetDroppedState(combo));
    TypeText(top, u"d"); // was not meant for the list
    PressKey(top, VK_DOWN);
    EXPECT_EQ(TakeCodes(), (Codes{CBN_DROPDOWN}));
    ClickAt(button, 5, 5);
    EXPECT_EQ(TakeCodes(), (Codes{CBN_KILLFOCUS, BN_SETFOCUS, BN_CLICKED}));
}

TEST_F(ComboBoxTest, OpenListGoesWithIt) {
    ComboBox_ShowDropdown(combo, true);
    const HWND list = ComboBox_GetList(combo);
    DestroyWindow(combo);
    EXPECT_FALSE(IsWindow(list));
}

class TabTest : public ControlTest {
protected:
    HWND MakeTabs(DWORD style, int count) {
        const HWND tab = Make("SysTabControl32", style, 10, 10, 200, 150);
        for (int i = 0; i < count; ++i) TabCtrl_InsertItem(tab, i, u"Tab");
        return tab;
    }
};

TEST_F(TabTest, UserChoosesATab) {
    const HWND tab = MakeTabs(TCS_FIXEDWIDTH, 2);
    TabCtrl_SetItemSize(tab, 50, 20);
    EXPECT_EQ(TabCtrl_GetCurSel(tab), 0);
    TabCtrl_SetCurSel(tab, 1);
    EXPECT_EQ(TakeCodes(), Codes{}); // setting is silent
    ClickAt(tab, 10, 10);
    EXPECT_EQ(TakeCodes(), Codes{TCN_SELCHANGE});
    EXPECT_EQ(TabCtrl_GetCurSel(tab), 0);
    ClickAt(tab, 60, 10, 2);
    EXPECT_EQ(TakeCodes(), Codes{});
    EXPECT_NE(GetFocus(), tab);
    EXPECT_TRUE(TabCtrl_DeleteItem(tab, 1));
    EXPECT_FALSE(TabCtrl_DeleteItem(tab, 1));
    EXPECT_EQ(TabCtrl_GetItemCount(tab), 1);
}

TEST_F(TabTest, EmptyStripIsAsThickAsATab) {
    const HWND none = MakeTabs(0, 0), one = MakeTabs(0, 1);
    RECT empty, first;
    TabCtrl_GetItemRect(none, 0, empty);
    TabCtrl_GetItemRect(one, 0, first);
    EXPECT_EQ(empty, (RECT{0, 0, 0, first.Height()}));
    EXPECT_EQ(TabCtrl_GetRowCount(none), 0);
    EXPECT_EQ(TabCtrl_GetRowCount(one), 1);
}

TEST_F(TabTest, RowsFollowTheStyle) {
    struct {
        DWORD style;
        int rows;
        RECT chosen; // its row touches the page
    } const cases[] = {
        {0, 1, {0, 0, 60, 20}},
        {TCS_BOTTOM, 1, {0, 130, 60, 150}},
        {TCS_MULTILINE, 2, {0, 20, 60, 40}},
        {TCS_MULTILINE | TCS_BUTTONS, 2, {0, 0, 60, 20}},
        {TCS_VERTICAL, 2, {20, 0, 40, 60}},
        {TCS_VERTICAL | TCS_RIGHT, 2, {160, 0, 180, 60}},
    };
    for (const auto& each : cases) {
        const HWND tab = MakeTabs(each.style | TCS_FIXEDWIDTH, 4);
        TabCtrl_SetItemSize(tab, 60, 20);
        EXPECT_EQ(TabCtrl_GetRowCount(tab), each.rows) << each.style;
        RECT chosen;
        TabCtrl_GetItemRect(tab, 0, chosen);
        EXPECT_EQ(chosen, each.chosen) << each.style;
        DestroyWindow(tab);
    }
}

TEST_F(TabTest, LongStripScrolls) {
    const HWND tab = MakeTabs(TCS_FIXEDWIDTH, 5);
    RECT last;
    TabCtrl_GetItemRect(tab, 4, last);
    EXPECT_GT(last.right, 200);
    TabCtrl_SetCurSel(tab, 4);
    TabCtrl_GetItemRect(tab, 4, last);
    EXPECT_LE(last.right, 200);
}

class ScrollBarTest : public ControlTest {};

TEST_F(ScrollBarTest, TellsItsWindowWhatTheUserWants) {
    const HWND view = Make("Plain", WS_VSCROLL | WS_HSCROLL, 0, 0, 117, 117);
    std::vector<std::pair<int, int>> said;
    SetWindowProc(view, [&said](HWND w, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_VSCROLL) said.emplace_back(LOWORD(wParam), HIWORD(wParam));
        return DefWindowProc(w, message, wParam, lParam);
    });
    SetScrollInfo(view, true, {0, 200, 100, 150}, true, true);
    SCROLLINFO info;
    ASSERT_TRUE(GetScrollInfo(view, true, info));
    EXPECT_EQ(info.nPos, 100); // the range's end less a page
    SetScrollPos(view, true, 0, true);

    ClickAt(view, 108, 5);
    ClickAt(view, 108, 95);
    ClickAt(view, 108, 75);
    using Said = std::vector<std::pair<int, int>>;
    EXPECT_EQ(said, (Said{{SB_LINEUP, 0},
                          {SB_ENDSCROLL, 0},
                          {SB_LINEDOWN, 0},
                          {SB_ENDSCROLL, 0},
                          {SB_PAGEDOWN, 0},
                          {SB_ENDSCROLL, 0}}));
    said.clear();
    PressMouseAt(view, 108, 20);
    MoveMouseTo(view, 108, 120, true);
    ReleaseMouseAt(view, 108, 120);
    EXPECT_EQ(said, (Said{{SB_THUMBTRACK, 100}, {SB_THUMBPOSITION, 100}, {SB_ENDSCROLL, 0}}));
    SetWindowProc(view, DefWindowProc);
}

TEST_F(ScrollBarTest, HidesWhenNotNeededUnlessKept) {
    const HWND view = Make("Plain", WS_HSCROLL, 0, 0, 100, 100);
    SetScrollInfo(view, false, {0, 50, 100, 0}, true, true);
    EXPECT_EQ(GetClientRect(view).Height(), 100 - GetSystemMetrics(SM_CYHSCROLL));
    SetScrollInfo(view, false, {0, 50, 100, 0}, true, false);
    EXPECT_EQ(GetClientRect(view).Height(), 100);
    SCROLLINFO info;
    EXPECT_FALSE(GetScrollInfo(view, false, info));
    SetScrollInfo(view, false, {0, 150, 100, 0}, true, false);
    EXPECT_TRUE(GetScrollInfo(view, false, info));
}

} // namespace
