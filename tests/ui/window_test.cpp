#include "tests/ui/recorder.h"

#include "platform/ui/window/capture.h"
#include "platform/ui/window/input_guard.h"

#include <QCoreApplication>
#include <QPointer>
#include <QWidget>
#include <QWindow>

using namespace plat;

namespace {

const std::map<UINT, std::string> focus = {{WM_SETFOCUS, "gets"}, {WM_KILLFOCUS, "loses"}};

class WindowTreeTest : public WindowTest {};

struct OpenGuard : InputGuard {
    bool Admits(Input&) override { return true; }
    Verdict Judge(const Input&) override { return Verdict::Deliver; }
    void OnDelivering(const Input&) override {}
    void OnInterrupted(bool, bool) override {}
};

TEST_F(WindowTreeTest, SubclassesRunNewestFirstAndPutTheOldProcedureBack) {
    const HWND window = MakeChild(top, 0, 0, 10, 10);
    Record(window, "first", {{WM_USER, "user"}});
    ProcRef kept;
    kept = SetWindowProc(window, [&](HWND w, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        if (message == WM_USER + 1) return 7; // swallowed
        if (message == WM_USER) log.push_back("second user");
        return CallWindowProc(kept, w, message, wParam, lParam);
    });
    SendMessage(window, WM_USER);
    EXPECT_EQ(log, (Log{"second user", "first user"}));
    EXPECT_EQ(SendMessage(window, WM_USER + 1), 7);

    SetWindowProc(window, kept);
    log.clear();
    SendMessage(window, WM_USER);
    EXPECT_EQ(log, Log{"first user"});
}

TEST_F(WindowTreeTest, ProcedureMayReplaceItselfWhileItRuns) {
    const HWND window = MakeChild(top, 0, 0, 10, 10);
    const auto marker = std::make_shared<int>(5);
    SetWindowProc(window, [marker](HWND w, UINT message, WPARAM, LPARAM) -> LRESULT {
        if (message != WM_USER) return 0;
        SetWindowProc(w, DefWindowProc);
        return *marker;
    });
    EXPECT_EQ(SendMessage(window, WM_USER), 5);
    EXPECT_EQ(marker.use_count(), 1);
}

TEST_F(WindowTreeTest, FailingProcedureAnswersZeroAndHurtsNobody) {
    const HWND window = MakeChild(top, 0, 0, 10, 10);
    SetWindowProc(window, [](HWND, UINT message, WPARAM, LPARAM) -> LRESULT {
        if (message == WM_USER) throw std::runtime_error("on purpose");
        return 3;
    });
    EXPECT_EQ(SendMessage(window, WM_USER), 0);
    EXPECT_EQ(SendMessage(window, WM_USER + 1), 3);
}

TEST_F(WindowTreeTest, DestroyTellsTheParentFirstAndEndsEveryHandle) {
    const HWND parent = MakeChild(top, 0, 0, 100, 100), child = MakeChild(parent, 0, 0, 10, 10);
    const std::map<UINT, std::string> destroy = {{WM_DESTROY, "destroy"}};
    Record(parent, "parent", destroy);
    Record(child, "child", destroy);
    SetProp(child, "value", this);
    EXPECT_EQ(GetProp(child, "value"), this);

    EXPECT_TRUE(DestroyWindow(parent));
    EXPECT_EQ(log, (Log{"parent destroy", "child destroy"}));
    EXPECT_FALSE(IsWindow(parent));
    EXPECT_FALSE(IsWindow(child));
    EXPECT_EQ(GetProp(child, "value"), nullptr);
    EXPECT_FALSE(DestroyWindow(parent));

    const HWND next = MakeChild(top, 0, 0, 10, 10); // takes the free place, not the old identity
    EXPECT_FALSE(next == parent || next == child);
    EXPECT_FALSE(IsWindow(parent));
}

TEST_F(WindowTreeTest, WindowMayDestroyItselfInsideItsOwnHandlers) {
    const HWND clicked = MakeChild(top, 0, 0, 50, 50);
    const auto state = std::make_shared<int>(9);
    SetWindowProc(clicked, [state](HWND w, UINT message, WPARAM, LPARAM) -> LRESULT {
        if (message == WM_LBUTTONDOWN) DestroyWindow(w);
        return *state; // still there
    });
    ClickAt(clicked, 5, 5);
    EXPECT_FALSE(IsWindow(clicked));
    EXPECT_EQ(state.use_count(), 1);

    // An editor that ends with its focus, while its parent is being destroyed.
    const HWND parent = MakeChild(top, 0, 0, 50, 50), editor = MakeChild(parent, 0, 0, 10, 10);
    SetWindowProc(editor, [this](HWND w, UINT message, WPARAM, LPARAM) -> LRESULT {
        if (message == WM_KILLFOCUS) DestroyWindow(w);
        if (message == WM_DESTROY) log.push_back("editor destroyed");
        return 0;
    });
    SetFocus(editor);
    DestroyWindow(parent);
    EXPECT_EQ(log, Log{"editor destroyed"});
    EXPECT_FALSE(IsWindow(editor));
    EXPECT_FALSE(GetFocus());
}

TEST_F(WindowTreeTest, DeletedWidgetTakesItsWindowsAlong) {
    auto* frame = new QWidget;
    const HWND host = CreateHost(frame), child = MakeChild(host, 0, 0, 10, 10);
    Record(child, "child", {{WM_DESTROY, "destroy"}});
    delete frame;
    EXPECT_EQ(log, Log{"child destroy"});
    EXPECT_FALSE(IsWindow(host));
}

TEST_F(WindowTreeTest, OwnedWindowsGoWithTheirOwner) {
    const HWND owner = CreateWindowEx(0, "Plain", u"", WS_CAPTION, 0, 0, 100, 100, {});
    const HWND owned = CreateWindowEx(0, "Plain", u"", WS_CAPTION, 0, 0, 100, 100, owner);
    EXPECT_EQ(GetParent(owned), owner);
    DestroyWindow(owner);
    EXPECT_FALSE(IsWindow(owned));
}

// Else a busy desktop shows it late, and it keeps the keys.
TEST_F(WindowTreeTest, DialogHiddenBeforeItIsOnTheScreenCannotComeLate) {
    const HWND dialog = CreateWindowEx(0, "Plain", u"", WS_CAPTION | WS_VISIBLE, 0, 0, 100, 100, top);
    const QWindow& onDesktop = *HostWidget(dialog)->windowHandle();
    EXPECT_TRUE(onDesktop.handle());
    ShowWindow(dialog, false);
    EXPECT_FALSE(onDesktop.handle());
    DestroyWindow(dialog);
}

// Else it stays until the next window has the keyboard.
TEST_F(WindowTreeTest, WidgetOfAnActiveDialogGoesWithItsOwner) {
    OpenGuard guard;
    const HWND owner = CreateWindowEx(0, "Plain", u"", WS_CAPTION | WS_VISIBLE, 0, 0, 100, 100, {});
    for (const HWND window : {top, owner}) SetInputGuard(window, &guard);
    const HWND dialog = CreateWindowEx(0, "Plain", u"", WS_CAPTION | WS_VISIBLE, 0, 0, 100, 100, owner);
    const QPointer<QWidget> widget = HostWidget(dialog);
    widget->activateWindow();
    Settle();
    EXPECT_TRUE(widget->isActiveWindow());
    DestroyWindow(owner);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_FALSE(widget);
    SetInputGuard(top, nullptr);
}

TEST_F(WindowTreeTest, SizeChangesAreToldAtOnce) {
    const HWND window =
        CreateWindowEx(WS_EX_CLIENTEDGE, "Plain", u"", WS_CHILD | WS_VSCROLL, 0, 0, 100, 50, top);
    std::vector<LPARAM> sizes;
    SetWindowProc(window, [&](HWND, UINT message, WPARAM, LPARAM lParam) -> LRESULT {
        if (message == WM_SIZE) sizes.push_back(lParam);
        return 0;
    });
    MoveWindow(window, 5, 5, 100, 50, true);
    EXPECT_TRUE(sizes.empty()); // only moved
    MoveWindow(window, 5, 5, 200, 60, true);
    SetStyle(window, GetStyle(window) & ~WS_VSCROLL);
    EXPECT_EQ(sizes, (std::vector<LPARAM>{MAKELPARAM(200 - 4 - 17, 56), MAKELPARAM(196, 56)}));
    EXPECT_EQ(GetClientRect(window), (RECT{0, 0, 196, 56}));
}

TEST_F(WindowTreeTest, PlacesMapThroughFrames) {
    // The frame counts 4 pixels on each side and a caption of 22, whatever the desktop draws.
    EXPECT_EQ(GetClientRect(top), (RECT{0, 0, 300, 200}));
    EXPECT_EQ(GetWindowRect(top), (RECT{50, 50, 358, 280}));
    EXPECT_EQ(MapPoint(top, HWND{}, {0, 0}), (POINT{54, 76}));
    const double ratio = HostWidget(top)->devicePixelRatioF();
    EXPECT_EQ(HostWidget(top)->size(), (QSizeF(300, 200) / ratio).toSize());

    const HWND outer = CreateWindowEx(0, "Plain", u"", WS_CHILD | WS_BORDER, 10, 20, 100, 100, top);
    const HWND inner = MakeChild(outer, 5, 5, 10, 10);
    EXPECT_EQ(MapPoint(inner, top, {0, 0}), (POINT{16, 26}));
    EXPECT_EQ(MapRect(top, inner, {16, 26, 20, 30}), (RECT{0, 0, 4, 4}));
}

TEST_F(WindowTreeTest, WindowMayBeShownBeforeItHasASize) {
    const HWND dialog =
        CreateWindowEx(0, "Plain", u"", WS_POPUP | WS_CAPTION | WS_VISIBLE, 70, 80, 0, 0, top);
    Settle();
    EXPECT_EQ(GetWindowRect(dialog), (RECT{70, 80, 70, 80}));
    SetWindowPos(dialog, HWND_TOP, 0, 0, 108, 130, SWP_NOMOVE | SWP_NOZORDER);
    Settle();
    EXPECT_EQ(GetWindowRect(dialog), (RECT{70, 80, 178, 210}));
    EXPECT_EQ(GetClientRect(dialog), (RECT{0, 0, 100, 100}));
}

TEST_F(WindowTreeTest, DesignerCountsQtUnitsAndKeepsTextSharp) {
    SetWindowUnit(WindowUnit::QtUnit);
    QWidget frame;
    frame.resize(200, 100);
    const HWND host = CreateHost(&frame);
    HostWidget(host)->resize(120, 60);
    SetWindowUnit(WindowUnit::Pixel);
    Settle();
    // Only frames that are shown tell their widgets a new size.
    frame.show();
    Settle();
    const double ratio = frame.devicePixelRatioF();
    EXPECT_EQ(Grab(host).size(), (QSizeF(120, 60) * ratio).toSize());
    EXPECT_EQ(GetClientRect(host), (RECT{0, 0, 120, 60}));
}

TEST_F(WindowTreeTest, NewChildrenLieBelowOlderOnes) {
    const HWND a = MakeChild(top, 0, 0, 10, 10), b = MakeChild(top, 0, 0, 10, 10),
               c = MakeChild(top, 0, 0, 10, 10);
    EXPECT_EQ(Children(top), (std::vector<HWND>{a, b, c}));
    SetWindowPos(c, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    SetWindowPos(a, b, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    EXPECT_EQ(Children(top), (std::vector<HWND>{c, b, a}));
    SetWindowPos(c, HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    EXPECT_EQ(Children(top), (std::vector<HWND>{b, a, c}));
}

TEST_F(WindowTreeTest, FocusMessagesGoToTheOldWindowFirst) {
    const HWND a = MakeChild(top, 0, 0, 50, 50), b = MakeChild(top, 50, 0, 50, 50);
    for (const auto& [window, name] : {std::pair{a, "a"}, std::pair{b, "b"}}) {
        const ProcRef old = SetWindowProc(window, [](HWND w, UINT message, WPARAM, LPARAM) -> LRESULT {
            if (message == WM_LBUTTONDOWN) SetFocus(w);
            return 0;
        });
        Record(window, name, focus);
    }
    ClickAt(a, 5, 5);
    ClickAt(b, 5, 5);
    EXPECT_EQ(log, (Log{"a gets", "a loses", "b gets"}));

    log.clear();
    EnableWindow(b, false);
    EXPECT_EQ(log, Log{"b loses"});
    SetFocus(b); // cannot be used
    EXPECT_FALSE(GetFocus());

    SetFocus(a);
    log.clear();
    DestroyWindow(a);
    EXPECT_EQ(log, Log{"a loses"});
    EXPECT_FALSE(GetFocus());

    EnableWindow(b, true);
    SetFocus(b);
    ShowWindow(b, false);
    EXPECT_FALSE(GetFocus());
}

TEST_F(WindowTreeTest, HandlerThatTakesTheFocusBackWins) {
    const HWND a = MakeChild(top, 0, 0, 50, 50), b = MakeChild(top, 50, 0, 50, 50);
    SetFocus(a);
    SetWindowProc(a, [](HWND w, UINT message, WPARAM, LPARAM) -> LRESULT {
        if (message == WM_KILLFOCUS) SetFocus(w);
        return 0;
    });
    Record(b, "b", focus);
    SetFocus(b);
    EXPECT_EQ(GetFocus(), a);
    EXPECT_EQ(log, Log{"b loses"}); // never got it
}

TEST_F(WindowTreeTest, FocusComesBackWithTheActiveWindow) {
    const HWND edit = MakeChild(top, 0, 0, 50, 50);
    SetFocus(edit);
    Record(edit, "edit", focus);
    const HWND other = CreateWindowEx(0, "Plain", u"", WS_CAPTION | WS_VISIBLE, 0, 0, 100, 100, {});
    HostWidget(other)->activateWindow();
    Settle();
    EXPECT_EQ(GetActiveWindow(), other);
    EXPECT_FALSE(GetFocus());
    HostWidget(top)->activateWindow();
    Settle();
    EXPECT_EQ(GetFocus(), edit);
    EXPECT_EQ(log, (Log{"edit loses", "edit gets"}));
    DestroyWindow(other);
}

} // namespace
