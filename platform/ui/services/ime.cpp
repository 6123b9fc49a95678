#include "platform/ui/services/ime.h"

#include "platform/ui/services/ime_line.h"
#include "platform/ui/services/letter_forms.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/input_queue.h"
#include "platform/ui/window/message.h"
#include "platform/ui/window/window.h"
#include "platform/ui/window/window_widget.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QTextFormat>
#include <QVariant>
#include <utility>

namespace plat {

namespace {

struct ImeMode {
    int mode = 0; // as the window itself answers
};

struct ImeState {
    HWND window; // that composes; null: nobody
    Composition composition;
    bool isResetting = false;
    bool isOpening = false; // a window may open an editor for the text that comes
};
ImeState state;

// Another program takes the input method a moment before it gets the keyboard. Text that goes in that moment
// was not taken back by the user.
struct Vanished {
    HWND window;
    Text text;
    InputTime time;
};
Vanished vanished;

// Some input methods type, a moment later, what they were told to forget.
Text forgotten;

QVariant Ask(HWND window, Qt::InputMethodQuery query) {
    QVariant answer;
    return SendMessage(window, WM_IME_QUERY, static_cast<WPARAM>(query), reinterpret_cast<LPARAM>(&answer))
               ? answer
               : QVariant();
}

bool TakesText(HWND window) {
    return Ask(window, Qt::ImEnabled).toBool();
}

// A button wants Space, and a form the digits of a scanner, although the input method was left on. A grid
// opens an editor for what is composed, and has told so.
bool WantsInputMethod(HWND window, int mode) {
    if (mode & IME_CLOSE) return false;
    const QVariant takesText = Ask(window, Qt::ImEnabled);
    return takesText.isValid() ? takesText.toBool() : mode != 0;
}

Composition Read(const QInputMethodEvent& event) {
    Composition composition;
    composition.text = event.preeditString().toStdU16String();
    composition.result = event.commitString().toStdU16String();
    composition.caret = static_cast<int>(composition.text.size());
    for (const QInputMethodEvent::Attribute& attribute : event.attributes()) {
        if (attribute.type == QInputMethodEvent::Cursor) composition.caret = attribute.start;
        if (attribute.type != QInputMethodEvent::TextFormat) continue;
        const bool isCurrent = attribute.value.value<QTextFormat>().hasProperty(QTextFormat::BackgroundBrush);
        composition.clauses.push_back({attribute.start, attribute.length, isCurrent});
    }
    return composition;
}

// What a composition became, if events that are still on their way tell it.
Text ResultOf(const Composition& composition, HWND window) {
    Text result = composition.text;
    for (const auto& event : TakeRestOfComposition(GetTopLevel(window))) {
        const Composition next = Read(*event);
        const Text& told = next.result.empty() ? next.text : next.result;
        if (!told.empty()) result = told; // an empty one can be about the next field
    }
    return result;
}

// Start, text, result and end, as far as each is new.
void Deliver(HWND window, Composition composition) {
    if (state.window != window) {
        state.window = window;
        state.composition = {};
        SendMessage(window, WM_IME_STARTCOMPOSITION);
    }
    const LPARAM flags = (composition.text != state.composition.text ||
                                  composition.caret != state.composition.caret || !composition.clauses.empty()
                              ? GCS_COMPSTR
                              : 0) |
                         (composition.result.empty() ? 0 : GCS_RESULTSTR);
    const bool isLast = composition.text.empty();
    const WordArrival word(window, composition.result);
    if (const auto mode = StateOf<ImeMode>(window))
        composition.result = InImeMode(composition.result, mode->mode);
    state.composition = std::move(composition);
    if (flags) SendMessage(window, WM_IME_COMPOSITION, 0, flags);
    word.Finish();
    if (state.window != window) return; // ended by a handler
    state.composition.result.clear();
    if (!isLast) return;
    state.window = {};
    SendMessage(window, WM_IME_ENDCOMPOSITION);
}

// The input method forgets what it has; what it sends meanwhile does not count.
void End() {
    if (state.isResetting || state.isOpening) return;
    state.isResetting = true;
    QGuiApplication::inputMethod()->reset();
    state.isResetting = false;
    if (!state.window) return;
    Composition last;
    last.isCutShort = true;
    forgotten = last.result = ResultOf(state.composition, state.window);
    Deliver(state.window, std::move(last));
}

} // namespace

void SetImeMode(HWND window, int mode) {
    constexpr int known = IME_HALF_LETTERS | IME_HALF_KATAKANA | IME_FULL_LETTERS | IME_FULL_KATAKANA |
                          IME_HIRAGANA | IME_CLOSE | IME_OPEN;
    const auto own = StateOf<ImeMode>(window);
    if (!own || !(mode & known)) return;
    own->mode = mode;
    if (GetFocus() == window) QGuiApplication::inputMethod()->update(Qt::ImEnabled | Qt::ImHints);
}

void FinishComposition(HWND window) {
    if (state.window == window) End();
}

Composition GetComposition(HWND window) {
    return state.window == window ? state.composition : Composition{};
}

void SetCompositionResult(HWND window, Text result) {
    if (state.window == window) state.composition.result = std::move(result);
}

// As some input methods do when the user leaves a field.
bool BringsNothing(const QInputMethodEvent& event) {
    const Composition composition = Read(event);
    return composition.text.empty() && (composition.result.empty() || composition.result == forgotten);
}

void HandleImeEvent(HWND topLevel, const QInputMethodEvent& event, InputTime heard) {
    HWND window = GetFocus() ? GetFocus() : topLevel;
    Composition composition = Read(event);
    const bool vanishes = composition.text.empty() && composition.result.empty();
    if (!vanishes && std::exchange(forgotten, {}) == composition.result && composition.text.empty()) return;
    if (event.replacementLength() > 0) {
        if (state.window == window) Deliver(window, {});
        DeleteForInputMethod(window, event.replacementStart(), event.replacementLength());
    }
    if (state.window != window) {
        if (vanishes) return;
        if (!TakesText(window)) {
            constexpr LPARAM firstPress = 1 | 1 << 16;
            state.isOpening = true;
            SendMessage(window, WM_KEYDOWN, VK_PROCESSKEY, firstPress);
            state.isOpening = false;
            window = GetFocus();
            if (!TakesText(window)) return;
        }
    }
    vanished = vanishes ? Vanished{window, state.composition.text, heard} : Vanished();
    Deliver(window, std::move(composition));
}

void OnOtherInput() {
    vanished = {};
}

void PutBackVanished(HWND topLevel, InputTime left) {
    constexpr int longest = 200; // milliseconds
    const HWND window = GetFocus();
    if (!window || vanished.window != window || GetTopLevel(window) != topLevel) return;
    Vanished last = std::exchange(vanished, {});
    if (left.MillisecondsAfter(last.time) > longest) return;
    Composition composition;
    composition.result = std::move(last.text);
    composition.isCutShort = true;
    Deliver(window, std::move(composition));
}

QVariant AnswerImeQuery(HWND topLevel, Qt::InputMethodQuery query) {
    const HWND focus = GetFocus();
    if (!focus || GetTopLevel(focus) != topLevel) return {};
    const auto mode = StateOf<ImeMode>(focus);
    if (query == Qt::ImEnabled) return WantsInputMethod(focus, mode->mode);
    if (query == Qt::ImHints) return int(mode->mode & IME_HALF_LETTERS ? Qt::ImhPreferLatin : Qt::ImhNone);
    if (const QVariant text = AnswerAboutLine(focus, query); text.isValid()) return text;
    return Ask(focus, query);
}

// What the input method has begun since is typed ahead, for where the focus goes.
void LeaveInputMethod() {
    if (state.window) End();
    OnOtherInput();
}

void ForgetInInputMethod() {
    End();
    OnOtherInput();
}

void LeaveInputMethodBelow() {
    if (!state.window) return;
    if (const GatePass pass(GetTopLevel(state.window)); pass) End();
}

bool IsResettingInputMethod() {
    return state.isResetting;
}

} // namespace plat
