// Drawing on windows, from their messages and from outside.
#include "platform/ui/drawing/gdi.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/capture.h"
#include "tests/ui/recorder.h"

#include <QImage>

using namespace plat;

namespace {

class WindowDrawingTest : public WindowTest {
protected:
    static COLORREF ColorAt(HWND window, int x, int y) {
        const HDC dc = GetWindowDC(window);
        const COLORREF color = GetPixel(dc, x, y);
        DeleteDC(dc);
        return color;
    }
    static void FillAll(HDC dc, COLORREF color) {
        const HBRUSH brush = CreateSolidBrush(color);
        FillRect(dc, {-1000, -1000, 1000, 1000}, brush);
        DeleteObject(brush);
    }
};

constexpr COLORREF redColor = RGB(255, 0, 0), greenColor = RGB(0, 255, 0), blueColor = RGB(0, 0, 255);

TEST_F(WindowDrawingTest, ContextsSpareOrCoverChildren) {
    const HWND outer = MakeChild(top, 10, 10, 50, 50), inner = MakeChild(outer, 10, 10, 20, 20);
    Settle();
    HDC dc = GetDC(inner);
    FillAll(dc, greenColor);
    DeleteDC(dc);
    dc = GetDC(outer);
    FillAll(dc, redColor);
    EXPECT_EQ(ColorAt(outer, 15, 15), greenColor);
    EXPECT_EQ(ColorAt(outer, 5, 5), redColor);
    const HDC over = GetWindowDC(outer); // while the other one is open
    const HBRUSH blue = CreateSolidBrush(blueColor);
    FrameRect(over, {15, 15, 40, 40}, blue);
    DeleteObject(blue);
    SetPixel(dc, 1, 1, greenColor);
    DeleteDC(over);
    DeleteDC(dc);
    EXPECT_EQ(ColorAt(inner, 5, 5), blueColor);
    EXPECT_EQ(ColorAt(outer, 1, 1), greenColor);
    EXPECT_NE(ColorAt(top, 4 + 9, 26 + 9), redColor); // nothing outside
}

TEST_F(WindowDrawingTest, PaintingIsCutToWhatIsOld) {
    const HWND child = MakeChild(top, 0, 0, 60, 30);
    Settle();
    COLORREF color = redColor;
    SetWindowProc(child, [&](HWND w, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        if (message != WM_PAINT) return DefWindowProc(w, message, wParam, lParam);
        PAINTSTRUCT paint;
        FillAll(BeginPaint(w, paint), color);
        EndPaint(w, paint);
        return 0;
    });
    InvalidateRect(child, nullptr, false);
    UpdateWindow(child);
    color = blueColor;
    const RECT part{10, 10, 20, 20};
    InvalidateRect(child, &part, false);
    UpdateWindow(child);
    EXPECT_EQ(ColorAt(child, 9, 10), redColor);
    EXPECT_EQ(ColorAt(child, 10, 10), blueColor);
    EXPECT_EQ(ColorAt(child, 20, 19), redColor);
    EXPECT_EQ(Grab(child).pixel(10, 10), 0xFF0000FF);
}

TEST_F(WindowDrawingTest, DeadWindowsCanBeMeasuredOn) {
    const HWND child = MakeChild(top, 0, 0, 60, 30);
    DestroyWindow(child);
    const HDC dc = GetDC(child);
    FillAll(dc, redColor);
    EXPECT_GT(GetTextExtent(dc, u"text").cx, 0);
    EXPECT_EQ(GetPixel(dc, 1, 1), CLR_INVALID);
    DeleteDC(dc);
}

} // namespace
