#include "platform/ui/drawing/gdi.h"
#include "platform/ui/services/system.h"

#include "tests/ui/control_window.h"

using namespace plat;

namespace {

class ButtonTest : public ControlTest {};

TEST_F(ButtonTest, ClicksWithMouseAndSpace) {
    const HWND button = Make("BUTTON", BS_NOTIFY | BS_CENTER, 10, 10, 80, 24, u"OK");
    ClickAt(button, 40, 12);
    EXPECT_EQ(TakeCodes(), (Codes{BN_SETFOCUS, BN_CLICKED}));
    PressKey(top, VK_SPACE);
    EXPECT_EQ(TakeCodes(), Codes{BN_CLICKED});
    DoubleClickAt(button, 40, 12);
    EXPECT_EQ(TakeCodes(), (Codes{BN_CLICKED, BN_CLICKED}));

    PressMouseAt(button, 40, 12);
    MoveMouseTo(button, 200, 12, true);
    ReleaseMouseAt(button, 200, 12); // outside
    EXPECT_EQ(TakeCodes(), Codes{});
    EXPECT_FALSE(GetCapture());
    PressMouseAt(button, 40, 12);
    SetFocus(top); // takes the press back
    ReleaseMouseAt(button, 40, 12);
    EXPECT_FALSE(GetCapture());
    EXPECT_EQ(TakeCodes(), (Codes{BN_KILLFOCUS}));
    SetFocus(button);
    codes.clear();
    SetFocus(top);
    EXPECT_EQ(TakeCodes(), Codes{BN_KILLFOCUS});
}

TEST_F(ButtonTest, CheckBoxesChangeOnlyWhenTheirOwnerSaysSo) {
    for (const DWORD kind : {BS_CHECKBOX, BS_RADIOBUTTON}) {
        const HWND button = Make("BUTTON", kind | BS_NOTIFY, 10, 10, 80, 20, u"Item");
        SetFocus(button);
        EXPECT_EQ(TakeCodes(), Codes{BN_SETFOCUS});
        ClickAt(button, 5, 10);
        EXPECT_EQ(Button_GetCheck(button), 0);
        Settle();
        const int before = Count(button, RGB(0, 0, 0));
        Button_SetCheck(button, 1);
        EXPECT_EQ(Button_GetCheck(button), 1);
        Settle();
        EXPECT_GT(Count(button, RGB(0, 0, 0)), before);
        DestroyWindow(button);
        codes.clear();
    }
}

TEST_F(ButtonTest, OwnerDrawsFromPaintMessagesOnly) {
    const HWND button = Make("BUTTON", BS_OWNERDRAW | BS_NOTIFY, 10, 10, 80, 24);
    std::vector<DRAWITEMSTRUCT> items;
    SetWindowProc(top, [&](HWND w, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        if (message != WM_DRAWITEM) return DefWindowProc(w, message, wParam, lParam);
        items.push_back(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
        FillRect(items.back().dc, items.back().rect, GetSysColorBrush(COLOR_HIGHLIGHT));
        return 1;
    });
    Settle();
    items.clear();
    PressMouseAt(button, 5, 5);
    Settle();
    ReleaseMouseAt(button, 5, 5);
    Settle();
    ASSERT_EQ(items.size(), 2U);
    for (const DRAWITEMSTRUCT& item : items) {
        EXPECT_EQ(item.action, ODA_DRAWENTIRE);
        EXPECT_EQ(item.window, button);
        EXPECT_EQ(item.rect, (RECT{0, 0, 80, 24}));
    }
    EXPECT_EQ(items[0].state, ODS_SELECTED | ODS_FOCUS);
    EXPECT_EQ(items[1].state, ODS_FOCUS);
    EXPECT_EQ(Count(button, GetSysColor(COLOR_HIGHLIGHT)), 80 * 24);
}

TEST_F(ButtonTest, SurvivesBeingDestroyedByItsClick) {
    const HWND button = Make("BUTTON", BS_NOTIFY, 10, 10, 80, 24);
    SetWindowProc(top, [&](HWND w, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED) DestroyWindow(button);
        return DefWindowProc(w, message, wParam, lParam);
    });
    ClickAt(button, 5, 5);
    EXPECT_FALSE(IsWindow(button));
}

} // namespace
