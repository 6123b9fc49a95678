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

constexpr COLORREF kRed = RGB(255, 0, 0), kGreen = RGB(0, 255, 0), kBlue = RGB(0, 0, 255);

TEST_F(WindowDrawingTest, ContextsSpareOrCoverChildren) {
    const HWND outer = MakeChild(top, 10, 10, 50, 50), inner = MakeChild(outer, 10, 10, 20, 20);
    Settle();
    HDC dc = GetDC(inner);
    FillAll(dc, kGreen);
    DeleteDC(dc);
    dc = GetDC(outer);
    FillAll(dc, kRed);
    EXPECT_EQ(ColorAt(outer, 15, 15), kGreen);
    EXPECT_EQ(ColorAt(outer, 5, 5), kRed);
    const HDC over = GetWindowDC(outer); // while the other one is open
    const HBRUSH blue = CreateSolidBrush(kBlue);
    FrameRect(over, {15, 15, 40, 40}, blue);
    DeleteObject(blue);
    SetPixel(dc, 1, 1, kGreen);
    DeleteDC(over);
    DeleteDC(dc);
    EXPECT_EQ(ColorAt(inner, 5, 5), kBlue);
    EXPECT_EQ(ColorAt(outer, 1, 1), kGreen);
    EXPECT_NE(ColorAt(top, 4 + 9, 26 + 9), kRed); // nothing outside
}

TEST_F(WindowDrawingTest, PaintingIsCutToWhatIsOld) {
    const HWND child = MakeChild(top, 0, 0, 60, 30);
    Settle();
    COLORREF color = kRed;
    SetWindowProc(child, [&](HWND w, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        if (message != WM_PAINT) return DefWindowProc(w, message, wParam, lParam);
        PAINTSTRUCT paint;
        FillAll(BeginPaint(w, paint), color);
        EndPaint(w, paint);
        return 0;
    });
    InvalidateRect(child, nullptr, false);
    UpdateWindow(child);
    color = kBlue;
    const RECT part{10, 10, 20, 20};
    InvalidateRect(child, &part, false);
    UpdateWindow(child);
    EXPECT_EQ(ColorAt(child, 9, 10), kRed);
    EXPECT_EQ(ColorAt(child, 10, 10), kBlue);
    EXPECT_EQ(ColorAt(child, 20, 19), kRed);
    EXPECT_EQ(Grab(child).pixel(10, 10), 0xFF0000FF);
}

TEST_F(WindowDrawingTest, DeadWindowsCanBeMeasuredOn) {
    const HWND child = MakeChild(top, 0, 0, 60, 30);
    DestroyWindow(child);
    const HDC dc = GetDC(child);
    FillAll(dc, kRed);
    EXPECT_GT(GetTextExtent(dc, u"text").cx, 0);
    EXPECT_EQ(GetPixel(dc, 1, 1), CLR_INVALID);
    DeleteDC(dc);
}

} // namespace
