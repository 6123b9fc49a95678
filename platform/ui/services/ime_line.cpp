#include "platform/ui/services/ime_line.h"

#include "platform/ui/controls/controls.h"
#include "platform/ui/window/qt_text.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QVariant>
#include <optional>

namespace plat {

namespace {

struct Word {
    HWND window;
    QString sent;
    int length = 0; // of what it has become
    CaretLine line; // as it has left it

    int Start() const { return line.Start() - length; }
    int SentEnd() const { return Start() + static_cast<int>(sent.size()); }
};
Word lastWord;

std::optional<CaretLine> LineOf(HWND window) {
    const auto ask = [window](Qt::InputMethodQuery query) {
        QVariant answer;
        SendMessage(window, WM_IME_QUERY, static_cast<WPARAM>(query), reinterpret_cast<LPARAM>(&answer));
        return answer;
    };
    const QVariant text = ask(Qt::ImSurroundingText);
    if (!text.isValid()) return {};
    return CaretLine{text.toString(), ask(Qt::ImAnchorPosition).toInt(), ask(Qt::ImCursorPosition).toInt()};
}

int SelectionStart(HWND window) {
    int start = 0, end = 0;
    Edit_GetSel(window, start, end);
    return start;
}

CaretLine AsSent(HWND window, CaretLine line) {
    if (lastWord.window != window || lastWord.line != line) return line;
    line.text.replace(lastWord.Start(), lastWord.length, lastWord.sent);
    line.anchor = line.caret = lastWord.SentEnd();
    return line;
}

int FromSent(int place) {
    const int end = lastWord.line.Start();
    return place < lastWord.SentEnd() ? std::min(place, end) : place - lastWord.SentEnd() + end;
}

} // namespace

QVariant CaretLine::Answer(Qt::InputMethodQuery query) const {
    switch (query) {
    case Qt::ImSurroundingText: return text;
    case Qt::ImCursorPosition: return caret;
    case Qt::ImAnchorPosition: return anchor;
    case Qt::ImCurrentSelection: return text.sliced(Start(), std::abs(anchor - caret));
    default: return {};
    }
}

QVariant AnswerAboutLine(HWND window, Qt::InputMethodQuery query) {
    if (!CaretLine().Answer(query).isValid()) return {};
    const std::optional<CaretLine> line = LineOf(window);
    return line ? AsSent(window, *line).Answer(query) : QVariant();
}

void DeleteForInputMethod(HWND window, int place, int length) {
    const std::optional<CaretLine> line = LineOf(window);
    if (!line) return;
    const CaretLine sent = AsSent(window, *line);
    const int lineStart = SelectionStart(window) - line->Start();
    const auto inField = [&](int at) {
        at = std::clamp(at + sent.Start(), 0, static_cast<int>(sent.text.size()));
        return lineStart + (sent == *line ? at : FromSent(at));
    };
    Edit_SetSel(window, inField(place), inField(place + length));
    SendMessage(window, WM_CLEAR);
}

WordArrival::WordArrival(HWND window, TextView word)
    : window_(window), word_(ToQString(word)), place_(SelectionStart(window)) {}

void WordArrival::Finish() const {
    const std::optional<CaretLine> line = word_.isEmpty() ? std::nullopt : LineOf(window_);
    if (!line) return;
    const int length = std::clamp(SelectionStart(window_) - place_, 0, line->Start());
    lastWord = {window_, word_, length, *line};
    QGuiApplication::inputMethod()->update(Qt::ImQueryInput); // it has read the line too early
}

} // namespace plat
