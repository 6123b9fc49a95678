#include "platform/ui/drawing/gdi.h"
#include "platform/ui/window/surface.h"

#include "platform/ui/drawing/handles.h"
#include "platform/ui/window/capture.h"
#include "tests/ui/recorder.h"

#include <QImage>

using namespace plat;

namespace {

// Paints with pixels alone, so that these tests stand on the window layer only.
void Fill(HWND window, DrawPart part, QRgb color, const QRect& area = QRect(0, 0, 1000, 1000)) {
    const DrawArea target = AreaOfWindow(window, part);
    for (const QRect& box : target.clip & area.translated(target.origin)) {
        for (int y = box.top(); y <= box.bottom(); ++y) {
            for (int x = box.left(); x <= box.right(); ++x) target.surface->Image().setPixel(x, y, color);
        }
    }
}

constexpr QRgb red = 0xFFFF0000, green = 0xFF00FF00, blue = 0xFF0000FF;

class PaintTest : public WindowTest {
protected:
    // Paints all of the client area and writes its name.
    void Paints(HWND window, const std::string& name, QRgb color) {
        SetWindowProc(window, [=, this](HWND w, UINT message, WPARAM wParam, LPARAM lParam) {
            if (message != WM_PAINT) return DefWindowProc(w, message, wParam, lParam);
            log.push_back(name);
            Fill(w, DrawPart::Client, color);
            return LRESULT(0);
        });
    }
    QRgb PixelAt(int x, int y) const { return Grab(top).pixel(x, y) | 0xFF000000; }
};

TEST_F(PaintTest, ParentsPaintFirstAndNeverOverTheirChildren) {
    const HWND upper = MakeChild(top, 10, 10, 20, 20), lower = MakeChild(top, 20, 10, 20, 20);
    Paints(top, "top", red);
    Paints(upper, "upper", green);
    Paints(lower, "lower", blue);
    RedrawWindow(top, RDW_INVALIDATE | RDW_ALLCHILDREN);
    EXPECT_TRUE(log.empty()); // not before the queue is empty
    Settle();
    EXPECT_EQ(log, (Log{"top", "lower", "upper"}));

    InvalidateRect(top, nullptr, false);
    UpdateWindow(top);
    const QImage picture = Grab(top);
    EXPECT_EQ(log.back(), "top");
    const auto pixel = [&picture](int x, int y) { return picture.pixel(x + 4, y + 26) | 0xFF000000; };
    EXPECT_EQ(pixel(5, 5), red);
    EXPECT_EQ(pixel(25, 15), green); // the older one lies above
    EXPECT_EQ(pixel(35, 15), blue);
}

TEST_F(PaintTest, OnlyWhatChangedIsPainted) {
    const HWND left = MakeChild(top, 0, 0, 50, 50), right = MakeChild(top, 100, 0, 50, 50);
    Settle();
    Paints(top, "top", red);
    Paints(left, "left", green);
    Paints(right, "right", blue);
    const RECT place{200, 100, 210, 110};
    InvalidateRect(top, &place, false);
    Settle();
    EXPECT_EQ(log, Log{"top"});

    log.clear();
    ShowWindow(left, false);
    Settle();
    EXPECT_EQ(log, Log{"top"});

    log.clear();
    MoveWindow(right, 120, 0, 50, 50, true);
    Settle();
    EXPECT_EQ(log, (Log{"top", "right"}));
}

TEST_F(PaintTest, AWindowThatDoesNotPaintIsNotAskedForEver) {
    const HWND child = MakeChild(top, 0, 0, 50, 50);
    Settle();
    int paints = 0;
    SetWindowProc(child, [&](HWND, UINT message, WPARAM, LPARAM) -> LRESULT {
        paints += message == WM_PAINT;
        return 0;
    });
    InvalidateRect(child, nullptr, true);
    EXPECT_TRUE(Settle());
    EXPECT_EQ(paints, 1);
}

TEST_F(PaintTest, ClosedGateKeepsTheOldPicture) {
    bool isOpen = false;
    Paints(top, "top", red);
    SetPaintGate(top, [&] { return isOpen ? std::make_shared<int>() : nullptr; });
    InvalidateRect(top, nullptr, false);
    PumpMessages(80);
    EXPECT_TRUE(log.empty());
    PaintNow(top); // by somebody who holds what the gate gives
    EXPECT_EQ(log, Log{"top"});

    InvalidateRect(top, nullptr, false);
    isOpen = true;
    Settle();
    EXPECT_EQ(log, (Log{"top", "top"}));
}

TEST_F(PaintTest, ScrollingMovesPixelsAndPaintsTheRest) {
    const HWND view = MakeChild(top, 0, 0, 100, 100), child = MakeChild(view, 0, 50, 10, 10);
    Settle();
    Fill(view, DrawPart::Whole, green, QRect(0, 40, 100, 10));
    RECT painted;
    SetWindowProc(view, [&](HWND w, UINT message, WPARAM, LPARAM) -> LRESULT {
        if (message == WM_PAINT) painted = PaintScope(w).Area();
        return 0;
    });
    ScrollWindow(view, 0, -30, true, true, true);
    Settle();
    EXPECT_EQ(MapPoint(child, view, {0, 0}), (POINT{0, 20}));
    EXPECT_EQ(painted, (RECT{0, 70, 100, 100}));
    EXPECT_EQ(PixelAt(4 + 50, 26 + 15), green);
    EXPECT_NE(PixelAt(4 + 50, 26 + 25), green);
}

} // namespace
