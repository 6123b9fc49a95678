// What all system controls do alike.
#include "platform/ui/drawing/gdi.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/services/system.h"

#include "tests/ui/control_window.h"

using namespace plat;

namespace {

class EveryControl : public ControlTest, public ::testing::WithParamInterface<const char*> {
protected:
    HWND MakeFilled() {
        const std::string name = GetParam();
        const DWORD style = name == "EDIT" ? ES_AUTOHSCROLL : 0;
        const HWND control = Make(name, style, 10, 10, 100, 40, u"■■■");
        if (name == "LISTBOX") ListBox_AddString(control, u"■■■");
        if (name == "COMBOBOX") ComboBox_InsertString(control, 0, u"■■■");
        if (name == "COMBOBOX") ComboBox_SetCurSel(control, 0);
        if (name == "SysTabControl32") TabCtrl_InsertItem(control, 0, u"■■■");
        return control;
    }

    // As a parent does that gathers its children's pictures.
    static int InkOf(HWND control, COLORREF color) {
        const HBITMAP bitmap = CreateDIBSection(100, 40, 32);
        const HDC dc = CreateCompatibleDC(nullptr);
        SelectObject(dc, bitmap);
        FillRect(dc, {0, 0, 100, 40}, GetStockObject(StockBrush::White));
        SendMessage(control, WM_PAINT, reinterpret_cast<WPARAM>(dc));
        int count = 0;
        for (int i = 0; i < 70 * 40; ++i) count += GetPixel(dc, i % 70, i / 70) == color; // not the arrow
        DeleteDC(dc);
        DeleteObject(bitmap);
        return count;
    }
};

TEST_P(EveryControl, PaintsIntoAGivenContextWithItsFont) {
    const HWND control = MakeFilled();
    const int small = InkOf(control, GetSysColor(COLOR_WINDOWTEXT));
    EXPECT_GT(small, 0);
    const HFONT font = CreateFontIndirect({.height = -20, .face = u""});
    SendMessage(control, WM_SETFONT, reinterpret_cast<WPARAM>(font), 1);
    EXPECT_GT(InkOf(control, GetSysColor(COLOR_WINDOWTEXT)), small);
    SendMessage(control, WM_SETFONT);
    DeleteObject(font);
}

TEST_P(EveryControl, IsGrayWhenDisabled) {
    const HWND control = MakeFilled();
    EXPECT_EQ(InkOf(control, GetSysColor(COLOR_GRAYTEXT)), 0);
    EnableWindow(control, false);
    EXPECT_GT(InkOf(control, GetSysColor(COLOR_GRAYTEXT)), 0);
    EXPECT_EQ(InkOf(control, GetSysColor(COLOR_WINDOWTEXT)), 0);
}

TEST_P(EveryControl, TakesItsTextColorFromTheParent) {
    const HWND control = MakeFilled();
    constexpr COLORREF green = RGB(0, 128, 0);
    SetWindowProc(top, [control](HWND w, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        if (message < WM_CTLCOLOREDIT || message > WM_CTLCOLORSTATIC)
            return DefWindowProc(w, message, wParam, lParam);
        EXPECT_EQ(HWND::FromParam(lParam), control);
        SetTextColor(reinterpret_cast<HDC>(wParam), green);
        return reinterpret_cast<LRESULT>(GetStockObject(StockBrush::White));
    });
    EXPECT_GT(InkOf(control, green), 0);
}

INSTANTIATE_TEST_SUITE_P(Classes, EveryControl,
                         ::testing::Values("BUTTON", "EDIT", "LISTBOX", "COMBOBOX", "SysTabControl32"));

} // namespace
