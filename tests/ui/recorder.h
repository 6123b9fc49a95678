// A top-level window for one test, and windows that write down what they are told.
#pragma once

#include "platform/ui/window/host.h"
#include "platform/ui/window/message.h"
#include "platform/ui/window/testinput.h"
#include "platform/ui/window/window.h"

#include <gtest/gtest.h>
#include <map>
#include <vector>

class WindowTest : public ::testing::Test {
protected:
    using Log = std::vector<std::string>;

    void SetUp() override {
        plat::RegisterClassEx({.lpszClassName = "Plain"});
        plat::RegisterClassEx({.style = plat::CS_DBLCLKS, .lpszClassName = "Clicked"});
        top =
            plat::CreateWindowEx(0, "Plain", u"", plat::WS_CAPTION | plat::WS_VISIBLE, 50, 50, 308, 230, {});
        ASSERT_TRUE(top);
        plat::Settle();
    }
    void TearDown() override {
        Silence(top); // the procedures look at the test's variables, which are gone
        plat::DestroyWindow(top);
        plat::Settle();
    }

    plat::HWND MakeChild(plat::HWND parent, int x, int y, int width, int height,
                         std::string_view className = "Plain") {
        return plat::CreateWindowEx(0, className, u"", plat::WS_CHILD | plat::WS_VISIBLE, x, y, width, height,
                                    parent);
    }

    // Writes "name message" for each of the messages, before the window handles it.
    void Record(plat::HWND window, std::string name, std::map<plat::UINT, std::string> messages) {
        const auto old = std::make_shared<plat::ProcRef>();
        *old = plat::SetWindowProc(
            window, [=, this](plat::HWND w, plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) {
                const auto found = messages.find(message);
                if (found != messages.end()) log.push_back(name + " " + found->second);
                return plat::CallWindowProc(*old, w, message, wParam, lParam);
            });
    }

    static void Silence(plat::HWND window) {
        plat::SetWindowProc(window, plat::DefWindowProc);
        for (const plat::HWND child : plat::Children(window)) Silence(child);
    }

    plat::HWND top;
    Log log;
};
