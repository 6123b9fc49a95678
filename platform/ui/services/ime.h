// The input method of a window, and its way from Qt's events to messages.
#pragma once

#include "platform/base/types.h"
#include "platform/ui/window/rhythm.h"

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
// The finished text comes in the form that the mode names, where all of it has one.
void SetImeMode(HWND window, int mode);
void FinishComposition(HWND window); // its text stays as it is, as when the focus goes

struct Clause {
    int start = 0, length = 0;
    bool isCurrent = false; // the user is choosing its reading
};
struct Composition {
    Text text;               // unfinished
    Text result;             // finished with the message being handled
    bool isCutShort = false; // the result is what stood there when the user went elsewhere
    int caret = 0;
    std::vector<Clause> clauses; // of the unfinished text
};
Composition GetComposition(HWND window);
void SetCompositionResult(HWND window, Text result); // for a subclass that wants it otherwise

// Nobody has typed it.
bool BringsNothing(const QInputMethodEvent& event);

// For the window layer: an input-method event becomes messages to the focus window.
void HandleImeEvent(HWND topLevel, const QInputMethodEvent& event, InputTime heard = InputTime::Now());
// Rectangles count from the focus window's client area. An invalid value leaves the answer to Qt.
QVariant AnswerImeQuery(HWND topLevel, Qt::InputMethodQuery query);

// Before the focus leaves a window, which gets the text as it stands. Events that come meanwhile are thrown
// away.
void LeaveInputMethod();
void ForgetInInputMethod(); // also its last word, which it could take back
// The same before a window opens above it.
void LeaveInputMethodBelow();
void OnOtherInput(); // than the input method's
// The user has left the top-level window: a word that the input method dropped just before stays in its
// field.
void PutBackVanished(HWND topLevel, InputTime left);
bool IsResettingInputMethod();

} // namespace plat
