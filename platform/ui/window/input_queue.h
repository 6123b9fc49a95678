// User input on its way to the windows: it waits here while a top-level window's gate is closed.
#pragma once

#include "platform/ui/window/message.h"
#include "platform/ui/window/rhythm.h"

#include <QDeadlineTimer>
#include <QPoint>
#include <QTimer>
#include <deque>
#include <functional>
#include <memory>
#include <vector>

class QInputMethodEvent;
class QKeyEvent;

namespace plat {

class InputGuard;
class WindowWidget;

// Which of Shift, Ctrl, Alt and the mouse buttons are down.
struct HeldKeys {
    bool shift = false, control = false, alt = false;
    bool left = false, right = false, middle = false;
};

struct Input {
    enum Kind {
        Press,
        Release,
        DoubleClick,
        Move,
        Wheel,
        KeyDown,
        KeyUp,
        InputMethod,
        Close,
        // What the desktop did; no dialog keeps it away.
        Dismissed, // an open list
        Activated,
        Deactivated,
        GotFocus,
        LostFocus
    };
    Kind kind = Move;
    HeldKeys held;       // after it
    uint64_t number = 0; // grows with each one that comes
    InputTime heard;     // it may wait long for its turn

    // Mouse
    QPoint place; // on the host's surface
    QPoint screen;
    int button = 0; // 1 left, 2 right, 3 middle
    int wheel = 0;
    HWND pressed;                  // where a finger or the pointer has come down
    HWND touched;                  // the same, or what is disabled there
    uint64_t press = 0;            // the number of the last one: a move or a release goes on with it
    int64_t sincePress = 0;        // milliseconds
    std::weak_ptr<const void> row; // of a list, where it has come down
    Text title, line;              // of the button there, and of a list whose lines are texts
    HWND closedList;               // beside which a press is: it does no more than lead the typing to a field

    // Keys
    int virtualKey = 0;
    LPARAM keyData = 0;
    Text characters;
    uint64_t stamp = 0; // the desktop's milliseconds; 0: a program or an input method has made the key
    bool isFromKeyboard = false;
    bool isRepeat = false; // as Qt believes
    Stroke stroke = Stroke::Key;
    uint64_t code = 0;      // that it belongs to
    QDeadlineTimer release; // when a key that went up is sure to be let go

    std::shared_ptr<const QKeyEvent> fresh; // that the input method has not seen yet
    bool isAnswer = false;                  // it comes from there
    std::shared_ptr<const QInputMethodEvent> composition;

    static Input Of(Kind kind) {
        Input input;
        input.kind = kind;
        return input;
    }
    bool IsMouse() const { return kind <= Wheel; }
    bool IsPress() const { return kind == Press || kind == DoubleClick; }
    bool IsDesktop() const { return kind >= Dismissed; }
    bool IsKey() const { return kind == KeyDown || kind == KeyUp; }
    bool IsTyping() const { return kind == KeyDown || kind == InputMethod; }
};

class InputQueue {
public:
    explicit InputQueue(WindowWidget& host);
    ~InputQueue();
    InputQueue(const InputQueue&) = delete;
    InputQueue& operator=(const InputQueue&) = delete;

    void Take(Input input);
    bool IsEmpty() const { return waiting_.empty(); }

    // As long as somebody holds it back, input only gathers. The function sees each new one.
    void HoldBack(std::function<void(const Input&)> watcher);
    void GoOn();

    InputGuard* Guard() const;     // its window's, or an owner's
    const Input* FirstKey() const; // null: none waits
    const Input* NextKey() const;  // null: none, or a click comes before it
    Text RestOf(const Input& key) const;
    // Up to the event that finishes what is being composed.
    std::vector<std::shared_ptr<const QInputMethodEvent>> TakeRestOfComposition();
    std::vector<Input> TakeKeys(); // that are typed before the next tap
    void DropKeys();
    void DropPresses();
    bool HasPress() const;
    // When the window goes: to the one with the same guard that takes input now. Null: there is none.
    WindowWidget* HandOverKeys();

private:
    InputQueue* FindHeir() const;
    bool PassesGuard();
    void Deliver();
    void ComeBackLater(int milliseconds);

    WindowWidget& host_;
    std::deque<Input> waiting_;
    std::function<void(const Input&)> watcher_;
    QTimer comeBack_;
    bool isGuardWaiting_ = false;
};

std::vector<std::shared_ptr<const QInputMethodEvent>> TakeRestOfComposition(HWND topLevel);

HWND WindowUnder(WindowWidget& host, QPoint place,
                 bool isDisabledToo = false); // null: none of this program

// Makes the messages of one input and sends them.
void DispatchInput(WindowWidget& host, const Input& input);

// Where programs find the pointer from now on, as a test has no real one.
void SetTestPointer(QPoint screen);

// Keys of Qt as virtual keys, scan codes and characters.
Input ReadKey(const QKeyEvent& event);
Input HearKey(const QKeyEvent& event); // once for each: it counts for the rhythm of the keyboard
int QtKeyOf(int virtualKey);           // 0: none

} // namespace plat
