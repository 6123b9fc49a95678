// Plays the user for tests and for scripts that drive a program: through the same road as real input.
#pragma once

#include "platform/base/types.h"

#include <functional>

class QWidget;

namespace plat {

// Client points. Press and release wait together in the queue, so that a nested loop inside the press gets
// the release.
void ClickAt(HWND window, int x, int y, int button = 1); // 1 left, 2 right, 3 middle
// Without waiting for its delivery. Desktops tell the second of two quick ones as another kind.
void QueueClickAt(HWND window, int x, int y, int button = 1, bool isSecond = false);
void DoubleClickAt(HWND window, int x, int y);
void PressMouseAt(HWND window, int x, int y);
void ReleaseMouseAt(HWND window, int x, int y);
void MoveMouseTo(HWND window, int x, int y, bool isPressed = false);
void WheelAt(HWND window, int x, int y, int steps);

void PressKey(HWND topLevel, int virtualKey, bool shift = false, bool ctrl = false, bool alt = false);
void TypeText(HWND topLevel, TextView text);
// All at once, as a bar-code reader does, and without waiting for their delivery. The stamp is the desktop's
// time in milliseconds.
void ScanText(HWND topLevel, TextView text, uint64_t stamp = 1);

// An input method that shows the unfinished text and then gives the result (empty: it was taken back).
void Compose(HWND topLevel, TextView unfinished, TextView result);

constexpr int patienceMs = 60000; // for a busy machine: nothing that works needs it

// Until no message, no paint and no waiting work is left. False when time ran out.
bool Settle(int maxMilliseconds = patienceMs);

// More work to wait for, such as a script that runs; the function says whether it is done.
void SetSettleCheck(std::function<bool()> isIdle);

// Answers the next box, menu or dialog, as soon as it is open.
void OnNextModal(std::function<void(QWidget*)> answer);

} // namespace plat
