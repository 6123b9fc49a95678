// The input method of a window, and its way from Qt's events to messages.
#pragma once

#include "platform/base/types.h"

#include <qnamespace.h>
#include <vector>

class QInputMethodEvent;
class QVariant;

namespace plat {

enum : int {
    IME_HALF_LETTERS = 2,
    IME_HALF_KATAKANA = 8,
    IME_FULL_LETTERS = 32,
    IME_FULL_KATAKANA = 128,
    IME_HIRAGANA = 256,
    IME_CLOSE = 4096,
    IME_OPEN = 8192,
};
void SetImeMode(HWND window, int mode);
void CancelComposition(HWND window); // the unfinished text is lost
void FinishComposition(HWND window); // it stays as it is

struct Clause {
    int start = 0, length = 0;
    bool isCurrent = false; // the user is choosing its reading
};
struct Composition {
    Text text;   // unfinished
    Text result; // finished with the message being handled
    int caret = 0;
    std::vector<Clause> clauses; // of the unfinished text
};
Composition GetComposition(HWND window);

// For the window layer: an input-method event becomes messages to the focus window.
void HandleImeEvent(HWND topLevel, const QInputMethodEvent& event);
// Rectangles count from the focus window's client area. An invalid value leaves the answer to Qt.
QVariant AnswerImeQuery(HWND topLevel, Qt::InputMethodQuery query);

// Before the focus moves between two windows of one host; events that come meanwhile are thrown away.
void ResetInputMethod();
bool IsResettingInputMethod();

} // namespace plat
