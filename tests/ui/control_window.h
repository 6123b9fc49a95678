// A window with controls whose notifications are written down.
#pragma once

#include "platform/ui/controls/controls.h"
#include "platform/ui/window/input.h"

#include "platform/ui/window/capture.h"
#include "tests/ui/recorder.h"

#include <QImage>
#include <utility>

class ControlTest : public WindowTest {
protected:
    using Codes = std::vector<int>;

    void SetUp() override {
        WindowTest::SetUp();
        plat::SetWindowProc(
            top, [this](plat::HWND w, plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) {
                if (message == plat::WM_COMMAND) codes.push_back(plat::HIWORD(wParam));
                if (message == plat::WM_NOTIFY)
                    codes.push_back(reinterpret_cast<const plat::NMHDR*>(lParam)->code);
                return plat::DefWindowProc(w, message, wParam, lParam);
            });
    }
    // The controls' own procedures stay, only their parent forgets the test.
    void TearDown() override {
        plat::SetWindowProc(top, plat::DefWindowProc);
        plat::DestroyWindow(top);
        plat::Settle();
    }

    plat::HWND Make(std::string_view className, plat::DWORD style, int x, int y, int width, int height,
                    plat::TextView text = u"", plat::DWORD exStyle = 0) {
        return plat::CreateWindowEx(exStyle, className, text, plat::WS_CHILD | plat::WS_VISIBLE | style, x, y,
                                    width, height, top);
    }
    Codes TakeCodes() { return std::exchange(codes, {}); }

    // How many pixels of a window have this colour.
    static int Count(plat::HWND window, plat::COLORREF color) {
        const QRgb wanted = qRgb(plat::GetRValue(color), plat::GetGValue(color), plat::GetBValue(color));
        const QImage picture = plat::Grab(window);
        int count = 0;
        for (int y = 0; y < picture.height(); ++y) {
            for (int x = 0; x < picture.width(); ++x) count += (picture.pixel(x, y) | 0xFF000000) == wanted;
        }
        return count;
    }

    Codes codes;
};
