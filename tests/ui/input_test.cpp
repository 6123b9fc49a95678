#include "platform/ui/window/input.h"
#include "platform/ui/window/returning_focus.h"
#include "platform/ui/window/rhythm.h"
#include "platform/ui/window/window_widget.h"

#include "tests/ui/recorder.h"

#include <QCoreApplication>
#include <QDialog>
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QLineEdit>
#include <QWidget>
#include <utility>

using namespace plat;

namespace {

class InputTest : public WindowTest {
protected:
    // Every key message as "number:wParam", every mouse message as "number@x,y".
    void RecordInput(HWND window, const std::string& name = "") {
        SetWindowProc(window, [=, this](HWND w, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
            const std::string number = name + std::to_string(message);
            if (message >= WM_KEYDOWN && message <= WM_SYSKEYUP)
                log.push_back(number + ":" + std::to_string(wParam));
            if (message >= WM_LBUTTONDOWN && message < WM_MOUSEWHEEL) {
                log.push_back(number + "@" + std::to_string(GetX(lParam)) + "," +
                              std::to_string(GetY(lParam)));
            }
            return DefWindowProc(w, message, wParam, lParam);
        });
    }
};

TEST_F(InputTest, ClickGoesToTheTopmostUsableWindow) {
    const HWND upper = MakeChild(top, 10, 10, 50, 50), lower = MakeChild(top, 10, 10, 50, 50);
    RecordInput(top, "top ");
    RecordInput(upper, "upper ");
    RecordInput(lower, "lower ");
    ClickAt(top, 15, 15);
    EXPECT_EQ(log, (Log{"upper 513@5,5", "upper 514@5,5"}));

    log.clear();
    ShowWindow(upper, false);
    ClickAt(top, 15, 15);
    EXPECT_EQ(log, (Log{"lower 513@5,5", "lower 514@5,5"}));

    log.clear();
    EnableWindow(lower, false); // lets the click through
    ClickAt(lower, 5, 5);
    EXPECT_EQ(log, (Log{"top 513@15,15", "top 514@15,15"}));

    log.clear();
    EnableWindow(top, false);
    ClickAt(top, 15, 15);
    PressKey(top, 'A');
    EXPECT_TRUE(log.empty());
}

TEST_F(InputTest, CaptureTakesTheMouseOutsideTheWindow) {
    const HWND child = MakeChild(top, 100, 100, 20, 20);
    RecordInput(child);
    SetCapture(child);
    ReleaseMouseAt(top, 90, 130);
    EXPECT_EQ(log, Log{"514@-10,30"});
    DestroyWindow(child);
    EXPECT_FALSE(GetCapture());
}

// The finger that is down while a dialog opens goes up unheard, and the next taps are for the dialog.
TEST_F(InputTest, NoWindowBelowADialogKeepsTheMouse) {
    const HWND child = MakeChild(top, 100, 100, 20, 20);
    SetCapture(child);
    EnableWindow(top, false);
    EXPECT_FALSE(GetCapture());
}

TEST_F(InputTest, PressOutsideAnOpenListOnlyClosesIt) {
    RecordInput(top);
    const HWND list = CreateWindowEx(0, "Plain", u"", WS_POPUP | WS_VISIBLE, 60, 200, 50, 20, top);
    RecordInput(list, "list ");
    ClickAt(list, 5, 5);
    EXPECT_EQ(log, (Log{"list 513@5,5", "list 514@5,5"}));
    log.clear();
    ClickAt(top, 5, 5);
    EXPECT_FALSE(IsWindow(list)); // asked to close
    EXPECT_TRUE(log.empty());
    ClickAt(top, 5, 5);
    EXPECT_EQ(log, (Log{"513@5,5", "514@5,5"}));
}

TEST_F(InputTest, DialogOpensOverAListThatCannotCloseYet) {
    const HWND list = CreateWindowEx(0, "Plain", u"", WS_POPUP | WS_VISIBLE, 60, 200, 50, 20, top);
    bool isOpen = false;
    SetPaintGate(top, [&] { return isOpen ? std::make_shared<int>() : nullptr; });
    QDialog dialog;
    OnNextModal([&](QWidget*) {
        EXPECT_FALSE(IsWindowVisible(list));
        EXPECT_TRUE(IsWindow(list));
        dialog.accept();
    });
    RunModal(dialog, top);
    isOpen = true;
    Settle();
    EXPECT_FALSE(IsWindow(list));
}

TEST_F(InputTest, DoubleClickIsForClassesThatAskForIt) {
    const HWND plain = MakeChild(top, 0, 0, 50, 50), asking = MakeChild(top, 50, 0, 50, 50, "Clicked");
    RecordInput(plain);
    RecordInput(asking);
    DoubleClickAt(plain, 1, 1);
    EXPECT_EQ(log, (Log{"513@1,1", "514@1,1", "513@1,1", "514@1,1"}));
    log.clear();
    DoubleClickAt(asking, 1, 1);
    EXPECT_EQ(log, (Log{"513@1,1", "514@1,1", "515@1,1", "514@1,1"}));
}

TEST_F(InputTest, SecondTapIsNotForThePageThatTheFirstHasOpened) {
    const HWND page = MakeChild(top, 0, 0, 50, 50), next = MakeChild(top, 0, 0, 50, 50);
    const HWND button = MakeChild(page, 0, 0, 20, 20);
    ShowWindow(next, false);
    RecordInput(next, "next ");
    SetWindowProc(button, [&](HWND, UINT message, WPARAM, LPARAM) -> LRESULT {
        if (message != WM_LBUTTONUP) return 0;
        ShowWindow(page, false);
        ShowWindow(next, true);
        return 0;
    });
    DoubleClickAt(button, 5, 5);
    EXPECT_EQ(log, Log{});
    ClickAt(next, 5, 5);
    EXPECT_EQ(log, (Log{"next 513@5,5", "next 514@5,5"}));
}

TEST_F(InputTest, RightReleaseAsksForTheContextMenuUpwards) {
    const HWND child = MakeChild(top, 10, 10, 50, 50);
    POINT screen;
    SetWindowProc(top, [&](HWND, UINT message, WPARAM, LPARAM lParam) -> LRESULT {
        if (message == WM_CONTEXTMENU) screen = {GetX(lParam), GetY(lParam)};
        return 0;
    });
    ClickAt(child, 5, 5, 2);
    EXPECT_EQ(screen, MapPoint(child, HWND{}, {5, 5}));
}

TEST_F(InputTest, WheelClimbsFromTheWindowUnderThePointer) {
    const HWND child = MakeChild(top, 10, 10, 50, 50);
    std::vector<int> turns;
    SetWindowProc(top, [&](HWND, UINT message, WPARAM wParam, LPARAM) -> LRESULT {
        if (message == WM_MOUSEWHEEL) turns.push_back(GetY(static_cast<LPARAM>(wParam)));
        return 0;
    });
    WheelAt(child, 1, 1, -1);
    WheelAt(child, 1, 1, 2);
    EXPECT_EQ(turns, (std::vector<int>{-120, 240}));
}

TEST_F(InputTest, CharactersFollowTheKeyToTheSameWindow) {
    const HWND first = MakeChild(top, 0, 0, 10, 10), second = MakeChild(top, 0, 0, 10, 10);
    RecordInput(second, "second ");
    SetWindowProc(first, [&](HWND, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        if (message == WM_KEYDOWN) SetFocus(second);
        if (message == WM_CHAR) {
            log.push_back("char " + std::to_string(wParam));
            EXPECT_NE(lParam >> 16 & 0xFF, 0); // a real key has a scan code
        }
        return 0;
    });
    SetFocus(first);
    PressKey(top, 'A');
    EXPECT_EQ(log, (Log{"char 97", "second 257:65"}));
}

TEST_F(InputTest, KeysBecomeVirtualKeysAndCharacters) {
    struct Case {
        int key;
        bool shift, ctrl, alt;
        Log messages;
    };
    const Case cases[] = {
        {'A', true, false, false, {"256:65", "258:65", "257:65"}},
        {'A', false, true, false, {"256:65", "258:1", "257:65"}},
        {VK_BACK, false, false, false, {"256:8", "258:8", "257:8"}},
        {VK_BACK, false, true, false, {"256:8", "258:127", "257:8"}},
        {VK_TAB, true, false, false, {"256:9", "258:9", "257:9"}},
        {VK_RETURN, false, false, false, {"256:13", "258:13", "257:13"}},
        {VK_RETURN, false, true, false, {"256:13", "258:10", "257:13"}},
        {VK_ESCAPE, false, false, false, {"256:27", "258:27", "257:27"}},
        {VK_F1, false, false, false, {"256:112", "257:112"}},
        {VK_F10, false, false, false, {"260:121", "261:121"}},
        {'F', false, false, true, {"260:70", "261:70"}},
        {VK_NUMPAD0 + 5, false, false, false, {"256:101", "258:53", "257:101"}},
        {VK_DELETE, false, false, false, {"256:46", "257:46"}},
    };
    RecordInput(top);
    for (const Case& c : cases) {
        log.clear();
        PressKey(top, c.key, c.shift, c.ctrl, c.alt);
        EXPECT_EQ(log, c.messages) << "key " << c.key;
    }
    log.clear();
    TypeText(top, u"b\u3042");
    EXPECT_EQ(log, (Log{"256:66", "258:98", "257:66", "258:12354"}));
}

TEST_F(InputTest, ShiftedSignsGiveTheirKey) {
    struct Case {
        int qtKey;
        quint32 scanCode; // as the desktop counts, 0: none
        const char* text;
        int virtualKey;
    };
    const Case cases[] = {
        {Qt::Key_Exclam, 0, "!", '1'},      {Qt::Key_QuoteDbl, 0, "\"", '2'},
        {Qt::Key_At, 11, "@", '2'},         {Qt::Key_Plus, 0, "+", 0xBB},
        {Qt::Key_Asterisk, 48, "*", 0xBA},  {Qt::Key_Underscore, 97, "_", 0xE2},
        {Qt::Key_BraceLeft, 35, "{", 0xDB},
    };
    RecordInput(top);
    for (const Case& c : cases) {
        log.clear();
        QKeyEvent event(QEvent::KeyPress, c.qtKey, Qt::ShiftModifier, c.scanCode, 0, 0, c.text);
        QCoreApplication::sendEvent(HostWidget(top), &event);
        ASSERT_FALSE(log.empty());
        EXPECT_EQ(log[0], "256:" + std::to_string(c.virtualKey)) << c.text;
    }
}

TEST_F(InputTest, SmallTurnsOfTheWheelAddUpToSteps) {
    std::vector<int> turns;
    SetWindowProc(top, [&](HWND, UINT message, WPARAM wParam, LPARAM) -> LRESULT {
        if (message == WM_MOUSEWHEEL) turns.push_back(static_cast<int16_t>(HIWORD(wParam)));
        return 0;
    });
    for (const int angle : {50, 50, 50, -30, -120}) {
        QWheelEvent turn({3, 3}, {3, 3}, {}, {0, angle}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase,
                         false);
        QCoreApplication::sendEvent(HostWidget(top), &turn);
    }
    EXPECT_EQ(turns, (std::vector{120, -120}));
}

TEST_F(InputTest, ClosedGateDelaysClicksAndDropsMoves) {
    bool isOpen = false;
    int moves = 0;
    RecordInput(top);
    ProcRef old;
    old = SetWindowProc(top, [&](HWND w, UINT message, WPARAM wParam, LPARAM lParam) {
        moves += message == WM_MOUSEMOVE;
        return CallWindowProc(old, w, message, wParam, lParam);
    });
    SetPaintGate(top, [&] { return isOpen ? std::make_shared<int>() : nullptr; });
    const auto post = [this](QEvent::Type type, Qt::MouseButton button) {
        const QPointF place = QPointF(3, 3) / HostWidget(top)->devicePixelRatioF();
        QMouseEvent event(type, place, place, button, button, Qt::NoModifier);
        QCoreApplication::sendEvent(HostWidget(top), &event);
    };
    post(QEvent::MouseButtonPress, Qt::LeftButton);
    post(QEvent::MouseMove, Qt::NoButton);
    post(QEvent::MouseButtonRelease, Qt::LeftButton);
    PumpMessages(40);
    EXPECT_TRUE(log.empty());
    isOpen = true;
    Settle();
    EXPECT_EQ(log, (Log{"513@3,3", "514@3,3"}));
    EXPECT_EQ(moves, 0);
}

TEST_F(InputTest, ModalLoopBlocksOtherWindowsAndLetsGoOfTheGate) {
    std::weak_ptr<int> pass;
    SetPaintGate(top, [&pass] {
        auto token = std::make_shared<int>();
        pass = token;
        return token;
    });
    const HWND child = MakeChild(top, 0, 0, 50, 50);
    SetWindowProc(child, [&](HWND, UINT message, WPARAM, LPARAM) -> LRESULT {
        if (message != WM_LBUTTONDOWN) return 0;
        log.push_back("down");
        if (log.size() > 1) return 0;
        EXPECT_FALSE(pass.expired());
        QDialog dialog;
        OnNextModal([&](QWidget* open) {
            EXPECT_TRUE(pass.expired());
            ClickAt(child, 5, 5); // goes nowhere
            static_cast<QDialog*>(open)->accept();
        });
        RunModal(dialog, top);
        EXPECT_FALSE(pass.expired());
        return 0;
    });
    ClickAt(child, 5, 5);
    EXPECT_EQ(log, Log{"down"});
}

// X tells each repetition of a held key as up and down in the same moment; a reader's "00" looks the same.
TEST_F(InputTest, HeldKeyGoesUpOnce) {
    RecordInput(top);
    const auto send = [&](QEvent::Type type, int key, uint64_t stamp) {
        QKeyEvent event(type, key, Qt::NoModifier, key == ' ' ? 65 : 38, 0, 0, QString(QChar(key)));
        event.setTimestamp(stamp);
        QCoreApplication::sendEvent(HostWidget(top), &event);
    };
    send(QEvent::KeyPress, ' ', 1000);
    for (const uint64_t stamp : {1500, 1530}) {
        send(QEvent::KeyRelease, ' ', stamp);
        send(QEvent::KeyPress, ' ', stamp);
    }
    send(QEvent::KeyRelease, ' ', 1550);
    send(QEvent::KeyPress, 'A', 1550);
    send(QEvent::KeyRelease, 'A', 1560);
    Settle();
    EXPECT_EQ(log, (Log{"256:32", "258:32", "256:32", "258:32", "256:32", "258:32", "257:32", "256:65",
                        "258:65", "257:65"}));
}

// The last release can be there before the input method has answered the last repetition.
TEST_F(InputTest, HeldKeyGoesUpWhenItsReleaseOvertakesAnAnswer) {
    RecordInput(top);
    InputQueue& queue = HostOf(top)->QueueOfKeys();
    bool isOpen = false;
    SetPaintGate(top, [&] { return isOpen ? std::make_shared<int>() : nullptr; });
    Input release = Input::Of(Input::KeyUp), repetition = Input::Of(Input::KeyDown);
    release.virtualKey = repetition.virtualKey = VK_SPACE;
    repetition.stroke = Stroke::Held;
    repetition.isAnswer = true;
    queue.Take(release);
    queue.Take(repetition);
    isOpen = true;
    Settle();
    EXPECT_EQ(log, (Log{"256:32", "257:32"}));
}

// What a program asks for while a dialog is open comes when that has closed, and before what was there.
TEST_F(InputTest, FocusThatIsAskedForGoesBeforeTheOneThatReturns) {
    const HWND old = MakeChild(top, 0, 0, 50, 50), wanted = MakeChild(top, 50, 0, 50, 50);
    HostWidget(top)->activateWindow();
    SetFocus(old);
    Settle();
    for (const HWND child : {old, wanted})
        SetWindowProc(child, [&, child](HWND, UINT message, WPARAM, LPARAM) -> LRESULT {
            if (message == WM_SETFOCUS || message == WM_KILLFOCUS)
                log.push_back((child == old ? "old " : "wanted ") + std::to_string(message) +
                              (IsFocusReturning() ? " returns" : ""));
            return 0;
        });
    const auto runDialog = [&](const std::function<void()>& meanwhile) {
        QDialog dialog;
        OnNextModal([&](QWidget*) {
            meanwhile();
            EXPECT_FALSE(GetFocus());
            dialog.accept();
        });
        RunModal(dialog, top);
        Settle();
        return std::exchange(log, {});
    };
    EXPECT_EQ(runDialog([] {}), (Log{"old 8", "old 7 returns"}));
    EXPECT_EQ(runDialog([&] { SetFocus(wanted); }), (Log{"old 8", "wanted 7"}));
}

// The second one opens while nobody has the keyboard.
TEST_F(InputTest, FocusComesBackBehindTwoDialogsInARow) {
    const HWND child = MakeChild(top, 0, 0, 50, 50);
    SetFocus(child);
    Settle();
    for (int i = 0; i < 2; i++) {
        QDialog dialog;
        OnNextModal([&](QWidget*) { dialog.accept(); });
        RunModal(dialog, top);
    }
    Settle();
    EXPECT_EQ(GetFocus(), child);
}

TEST_F(InputTest, InputMethodHearsOfTheFieldThatADialogHasReturnedTo) {
    const QObject* told = nullptr;
    const auto hearing = QObject::connect(qGuiApp, &QGuiApplication::focusObjectChanged,
                                          [&](const QObject* field) { told = field; });
    {
        QDialog dialog;
        new QLineEdit(&dialog);
        OnNextModal([&](QWidget*) { dialog.accept(); });
        RunModal(dialog, top);
        Settle();
        told = nullptr;
    }
    Settle();
    EXPECT_TRUE(told);
    EXPECT_EQ(told, QGuiApplication::focusObject());
    QObject::disconnect(hearing);
}

// A program that stands at a breakpoint hears of all of it late, and then has the keyboard again.
TEST_F(InputTest, WordStaysWhenAnotherProgramHadTheKeyboardForAWhile) {
    const HWND edit = CreateWindowEx(0, "EDIT", u"", WS_CHILD | WS_VISIBLE, 0, 0, 100, 20, top);
    QWidget* host = HostWidget(top);
    host->activateWindow();
    SetFocus(edit);
    Settle();
    const auto send = [&](QEvent&& event) { QCoreApplication::sendEvent(host, &event); };
    const auto textAfter = [&](int untilLeft) {
        SetWindowText(edit, u"");
        send(QInputMethodEvent(QStringLiteral("かんじ"), {}));
        bool isOpen = false;
        SetPaintGate(top, [&] { return isOpen ? std::make_shared<int>() : nullptr; });
        SetTestTime(10'000);
        send(QInputMethodEvent());
        SetTestTime(10'000 + untilLeft);
        send(QEvent(QEvent::WindowDeactivate));
        send(QFocusEvent(QEvent::FocusOut));
        SetTestTime(20'000);
        send(QEvent(QEvent::WindowActivate));
        send(QFocusEvent(QEvent::FocusIn));
        isOpen = true;
        Settle();
        SetTestTime(0);
        SetPaintGate(top, {});
        return GetWindowText(edit);
    };
    EXPECT_EQ(textAfter(90), u"かんじ");
    EXPECT_EQ(textAfter(900), u""); // the user had taken it back
}

TEST_F(InputTest, OnlyAPressThatStaysIsHeld) {
    const HWND child = MakeChild(top, 0, 0, 100, 100);
    std::vector<int> gestures;
    SetWindowProc(child, [&](HWND w, UINT message, WPARAM, LPARAM lParam) -> LRESULT {
        if (message == WM_LBUTTONDOWN) gestures.push_back(RecognizeGesture(w, {GetX(lParam), GetY(lParam)}));
        if (message == WM_LBUTTONUP) gestures.push_back(-1); // after the press
        return 0;
    });
    ClickAt(child, 5, 5);
    EXPECT_EQ(gestures, (std::vector<int>{0, -1}));
    PressMouseAt(child, 5, 5);
    EXPECT_EQ(gestures.back(), GESTURE_HOLD);
}

} // namespace
