#include "platform/ui/services/guarded_question.h"

#include "platform/ui/window/input_queue.h"
#include "platform/ui/window/qt_text.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QKeyEvent>
#include <QMouseEvent>
#include <algorithm>
#include <utility>
#include <vector>

namespace plat {

namespace {

std::vector<const QWidget*> guardedBoxes;

// Whether the next letters are the rest of a word, which is not meant for the question.
AnswerPause PauseFromNow() {
    const InputTime now = InputTime::Now();
    return {now, KeyboardRhythm().IsCodeOpen(now, gapInTyping)};
}

// A list of completions is a window of its own, but belongs to its field.
bool IsInside(const QWidget* widget, const QWidget& box) {
    if (const QWidget* field = widget->window()->focusProxy()) widget = field;
    while (widget && widget != &box) widget = widget->parentWidget();
    return widget;
}

bool IsField(const QWidget& widget) {
    return widget.testAttribute(Qt::WA_InputMethodEnabled) || qobject_cast<const QComboBox*>(&widget) ||
           qobject_cast<const QAbstractItemView*>(&widget) || qobject_cast<const QAbstractSpinBox*>(&widget);
}

// Also letters that are as wide as a blank, and as empty.
bool ShowsNothing(char32_t letter) {
    constexpr char32_t fillers[] = {0x115F, 0x1160, 0x2800, 0x3164, 0xFFA0};
    return !QChar::isPrint(letter) || QChar::isSpace(letter) ||
           QChar::category(letter) == QChar::Other_Format || std::ranges::count(fillers, letter) > 0;
}

bool IsBlank(char32_t letter) {
    return letter == U' ' || letter == U'\u3000';
}

QString WithSign(char32_t letter) {
    if (IsBlank(letter) || !ShowsNothing(letter)) return QString::fromUcs4(&letter, 1);
    return QStringLiteral("<%1>").arg(static_cast<uint>(letter), 4, 16, QChar(u'0')).toUpper();
}

bool OnlyHoldsOthers(int key) {
    return (key >= Qt::Key_Shift && key <= Qt::Key_ScrollLock) || key == Qt::Key_AltGr;
}

bool IsPlainLetter(const QKeyEvent& event) {
    const QString text = event.text();
    return !text.isEmpty() && text[0].isPrint() &&
           !(event.modifiers() & (Qt::AltModifier | Qt::ControlModifier | Qt::MetaModifier));
}

// Enter, Escape, Tab and the letters with Alt, also from within a field.
bool LeavesField(const QKeyEvent& event) {
    constexpr int keys[] = {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Escape, Qt::Key_Tab, Qt::Key_Backtab};
    return std::ranges::count(keys, event.key()) > 0 || event.modifiers() & Qt::AltModifier;
}

} // namespace

AnswerPause::AnswerPause(InputTime opened, bool isInWord)
    : pauses_{AwaitedPause(opened), AwaitedPause(opened), isInWord ? AwaitedPause(opened) : AwaitedPause()} {}

bool AnswerPause::Counts(Kind kind, InputTime now) {
    for (AwaitedPause& each : pauses_) each.Drops(now);
    const bool counts = pauses_[kind].IsOver();
    if (counts && kind != Letter) std::ranges::fill(pauses_, AwaitedPause());
    return counts;
}

void AnswerPause::OnStray(InputTime now) {
    for (AwaitedPause& each : pauses_)
        if (!each.IsOver()) each = AwaitedPause(now);
}

void AnswerPause::OnKeyboardGiven(InputTime now) {
    for (const Kind kind : {Key, Letter})
        if (!pauses_[kind].IsOver()) pauses_[kind] = AwaitedPause(now);
}

GuardedQuestion::GuardedQuestion(QWidget& box) : box_(box), pause_(PauseFromNow()) {
    guardedBoxes.push_back(&box);
    QCoreApplication::instance()->installEventFilter(this);
}

GuardedQuestion::~GuardedQuestion() {
    std::erase(guardedBoxes, &box_);
}

bool IsGuarded(const QWidget& widget) {
    return std::ranges::any_of(guardedBoxes, [&](const QWidget* box) { return IsInside(&widget, *box); });
}

bool GuardedQuestion::eventFilter(QObject* watched, QEvent* event) {
    if (!watched->isWidgetType()) return false;
    const auto& widget = static_cast<const QWidget&>(*watched);
    switch (event->type()) {
    case QEvent::Show:
    case QEvent::Paint:
    case QEvent::WindowActivate:
        if (widget.isWindow() && IsInside(&widget, box_)) FollowWindow(widget, *event);
        return false;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        return IsInside(&widget, box_) &&
               !pause_.Counts(AnswerPause::Tap,
                              InputTime::Made(static_cast<const QMouseEvent&>(*event).timestamp()));
    case QEvent::InputMethod:
        return IsInside(&widget, box_) && !pause_.Counts(AnswerPause::Letter, InputTime::Now());
    case QEvent::ShortcutOverride: // accepted, it presses no button, and comes again as a key
    case QEvent::KeyPress:
        if (!IsInside(&widget, box_) || !DropsKey(widget, static_cast<const QKeyEvent&>(*event)))
            return false;
        if (event->type() == QEvent::KeyPress) HearKey(static_cast<const QKeyEvent&>(*event));
        event->accept();
        return true;
    default: return false;
    }
}

// It has opened when it can be seen, which takes a busy machine some time.
void GuardedQuestion::FollowWindow(const QWidget& widget, const QEvent& event) {
    if (event.type() == QEvent::WindowActivate) return pause_.OnKeyboardGiven(InputTime::Now());
    if (!qobject_cast<const QDialog*>(&widget)) return;
    if (event.type() == QEvent::Show) {
        pause_ = PauseFromNow();
        isPainted_ = false;
    } else if (!std::exchange(isPainted_, true)) {
        pause_.OnStray(InputTime::Now());
    }
}

bool GuardedQuestion::DropsKey(const QWidget& receiver, const QKeyEvent& event) {
    if (OnlyHoldsOthers(event.key())) return false;
    const InputTime now = InputTime::Made(event.timestamp());
    if (IsField(receiver) && !LeavesField(event)) return !pause_.Counts(AnswerPause::Letter, now);
    const bool isSwitch = event.key() == Qt::Key_Space && qobject_cast<const QCheckBox*>(&receiver);
    const bool isStray = event.isAutoRepeat() || (IsPlainLetter(event) && !isSwitch);
    if (isStray) return pause_.OnStray(now), true;
    return !pause_.Counts(AnswerPause::Key, now);
}

Text WithSigns(TextView text) {
    QString shown;
    bool wasBlank = true;
    for (const char32_t letter : ToQString(text).toStdU32String()) {
        if (letter == U'\n')
            shown += u'\u21B5';
        else if (IsBlank(letter) && wasBlank)
            shown += u'\u2423';
        else
            shown += WithSign(letter);
        wasBlank = IsBlank(letter);
    }
    return shown.toStdU16String();
}

Text NameWithSigns(TextView fileName) {
    QString shown;
    for (const char32_t letter : ToQString(fileName).toStdU32String()) shown += WithSign(letter);
    return shown.toStdU16String();
}

} // namespace plat
