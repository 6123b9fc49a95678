#include "tests/ui/recorder.h"

#include <QDialog>
#include <atomic>
#include <numeric>
#include <thread>

using namespace plat;

namespace {

class MessageTest : public WindowTest {};

std::vector<int> UpTo(int count) {
    std::vector<int> numbers(static_cast<size_t>(count));
    std::iota(numbers.begin(), numbers.end(), 0);
    return numbers;
}

TEST_F(MessageTest, PostsFromAnotherThreadArriveInOrder) {
    std::vector<int> seen;
    SetWindowProc(top, [&](HWND, UINT message, WPARAM wParam, LPARAM) -> LRESULT {
        if (message == WM_USER) seen.push_back(static_cast<int>(wParam));
        return 0;
    });
    std::thread sender([this] {
        for (WPARAM i = 0; i < 1000; ++i) EXPECT_TRUE(PostMessage(top, WM_USER, i));
    });
    sender.join();
    Settle();
    EXPECT_EQ(seen, UpTo(1000));
}

TEST_F(MessageTest, NestedLoopDeliversWhatWasPostedBefore) {
    std::vector<int> seen;
    SetWindowProc(top, [&](HWND, UINT message, WPARAM wParam, LPARAM) -> LRESULT {
        if (message != WM_USER) return 0;
        seen.push_back(static_cast<int>(wParam));
        if (wParam == 0) {
            QDialog dialog;
            OnNextModal([&](QWidget* open) {
                EXPECT_EQ(seen, UpTo(1000));
                static_cast<QDialog*>(open)->done(5);
            });
            EXPECT_EQ(RunModal(dialog, top), 5);
            seen.push_back(-1);
        }
        return 0;
    });
    for (WPARAM i = 0; i < 1000; ++i) PostMessage(top, WM_USER, i);
    Settle();
    ASSERT_EQ(seen.size(), 1001u);
    EXPECT_EQ(seen.back(), -1);
}

TEST_F(MessageTest, OtherThreadsWaitForTheAnswer) {
    SetWindowProc(top, [](HWND, UINT message, WPARAM wParam, LPARAM) -> LRESULT {
        EXPECT_TRUE(IsUiThread());
        return message == WM_USER ? static_cast<LRESULT>(wParam * 2) : 0;
    });
    LRESULT answer = 0;
    bool isAlive = false, hasThrown = false;
    std::atomic<bool> isDone = false;
    std::thread sender([&] {
        answer = SendMessage(top, WM_USER, 21);
        isAlive = IsWindow(top);
        try {
            RunOnUiThread([] { throw std::runtime_error("on purpose"); });
        } catch (const std::runtime_error&) {
            hasThrown = true;
        }
        isDone = true;
    });
    while (!isDone) PumpMessages(1);
    sender.join();
    EXPECT_EQ(answer, 42);
    EXPECT_TRUE(isAlive);
    EXPECT_TRUE(hasThrown);
}

TEST_F(MessageTest, FullQueueAndDeadWindowRefusePosts) {
    const HWND child = MakeChild(top, 0, 0, 10, 10);
    int taken = 0, seen = 0;
    SetWindowProc(child, [&](HWND, UINT message, WPARAM, LPARAM) -> LRESULT {
        seen += message == WM_USER;
        return 0;
    });
    while (taken < 20000 && PostMessage(child, WM_USER)) ++taken;
    EXPECT_EQ(taken, 10000);
    DestroyWindow(child);
    EXPECT_FALSE(PostMessage(child, WM_USER));
    Settle();
    EXPECT_EQ(seen, 0);
}

TEST_F(MessageTest, TimersRepeatUntilStoppedEvenInsideTheirOwnHandler) {
    std::vector<WPARAM> seen;
    const auto pumpUntil = [&seen](size_t count) {
        for (int round = 0; round < 1000 && seen.size() < count; ++round) PumpMessages(2);
    };
    SetWindowProc(top, [&](HWND w, UINT message, WPARAM id, LPARAM) -> LRESULT {
        if (message != WM_TIMER) return 0;
        seen.push_back(id);
        if (seen.size() == 1) pumpUntil(2);
        if (seen.size() == 3) KillTimer(w, id);
        return 0;
    });
    SetTimer(top, 100, 1000000);
    SetTimer(top, 100, 5); // replaces the slow one
    pumpUntil(3);
    PumpMessages(20);
    EXPECT_EQ(seen, (std::vector<WPARAM>{100, 100, 100}));
}

TEST_F(MessageTest, EndOfTheProgramClosesDialogsFromTheTop) {
    Log closed;
    QDialog outer, inner;
    OnNextModal([&](QWidget*) {
        OnNextModal([](QWidget*) { CloseModals(); });
        RunModal(inner, top);
        closed.push_back("inner");
    });
    RunModal(outer, top);
    closed.push_back("outer");
    EXPECT_EQ(closed, (Log{"inner", "outer"}));
}

} // namespace
