#include "device/shell/box_keys.h"

#include "device/shell/typing_place.h"
#include "platform/ui/services/front_window.h"
#include "platform/ui/services/guarded_question.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/input_guard.h"

#include <QAbstractButton>
#include <QApplication>
#include <QCalendarWidget>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMenu>
#include <QMessageBox>
#include <QMouseEvent>
#include <QPushButton>
#include <QWindow>
#include <utility>

using plat::Input, plat::InputTime, plat::Stroke;

namespace {

KeyPlaces::Place PlaceOf(const QWidget* box) {
    return reinterpret_cast<KeyPlaces::Place>(box);
}

// Arrows and Tab only lead to it.
bool IsAnswer(const Input& input, const QWidget& widget) {
    const bool isText = !input.characters.empty() && input.virtualKey != plat::VK_TAB;
    return isText && (qobject_cast<const QAbstractButton*>(&widget) || qobject_cast<const QMenu*>(&widget) ||
                      qobject_cast<const QMessageBox*>(widget.window()) ||
                      qobject_cast<const QCalendarWidget*>(widget.parentWidget()));
}

bool IsPlainText(const Input& input) {
    return !input.characters.empty() && input.characters[0] >= u' ' && !input.held.control && !input.held.alt;
}

bool Types(const QKeyEvent& event) {
    constexpr Qt::KeyboardModifiers ofCommands = Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier;
    const bool isText = !event.text().isEmpty() && event.text()[0] >= u' ';
    return event.type() == QEvent::KeyPress && isText && !(event.modifiers() & ofCommands);
}

QAbstractButton* ButtonOfLetter(QWidget& receiver, int key) {
    const auto* box = qobject_cast<const QMessageBox*>(receiver.window());
    if (box && key == Qt::Key_Space) return qobject_cast<QAbstractButton*>(&receiver);
    for (QAbstractButton* each : box ? box->buttons() : QList<QAbstractButton*>())
        if (!each->shortcut().isEmpty() && each->shortcut()[0].key() == key) return each;
    return nullptr;
}

// Qt would show the button pressed for a while, in which the box swallows the next number.
bool PressAtOnce(QAbstractButton* button) {
    if (button) button->click();
    return button;
}

// The letter has waited, so the next key may come while the box closes. It is for the window below.
void PassOnKeys(const QWidget& box, const QKeyEvent& letter) {
    const QWindow* window = box.windowHandle();
    const QWindow* below = window ? window->transientParent() : nullptr;
    if (below && window->isActive()) plat::PassOnKeys(window->winId(), below->winId(), letter.timestamp());
}

} // namespace

BoxKeys::BoxKeys(KeyPlaces& places) : places_(places) {
    letterWatch_.setSingleShot(true);
    letterWatch_.callOnTimeout([this] { AwaitNextLetter(); });
    QCoreApplication::instance()->installEventFilter(this);
}

bool BoxKeys::eventFilter(QObject* watched, QEvent* event) {
    if (!watched->isWidgetType()) return false;
    auto* widget = static_cast<QWidget*>(watched);
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick: return MissesItsBox(*widget, static_cast<const QMouseEvent&>(*event));
    case QEvent::Show:
    case QEvent::Paint: return FollowBox(*widget, event->type()), false;
    // Qt keeps to itself the keys that come before the desktop has given the new window the keyboard.
    case QEvent::WindowActivate: return places_.OnKeyboardGiven(InputTime::Now()), false;
    case QEvent::InputMethod:
        return LeaveMenuFor(*widget, static_cast<const QInputMethodEvent&>(*event)), false;
    case QEvent::Shortcut:
        return !static_cast<const QShortcutEvent&>(*event).isAmbiguous() && PressesByAlt(*widget);
    case QEvent::KeyPress:
    case QEvent::KeyRelease: break;
    default: return false;
    }
    const auto& key = static_cast<const QKeyEvent&>(*event);
    const bool isPassedOn = std::exchange(next_, widget->parentWidget()) == widget;
    if (!key.nativeScanCode() || plat::HasInputQueue(*widget) || answer_ == event) return false;
    return !isPassedOn && TakesKey(*widget, key);
}

// It can be seen when it is painted for the first time.
void BoxKeys::FollowBox(const QWidget& widget, QEvent::Type what) {
    const bool isBox = widget.isWindow() && (widget.isModal() || widget.windowType() == Qt::Popup);
    if (!isBox || plat::HasInputQueue(widget) || (what == QEvent::Paint && unseen_ != &widget)) return;
    unseen_ = what == QEvent::Show ? &widget : nullptr;
    places_.OnSeen(InputTime::Now());
}

// Qt tells the widgets around of the same tap, too, and the one below a menu that it has closed.
bool BoxKeys::MissesItsBox(const QWidget& widget, const QMouseEvent& event) {
    constexpr int fingerWidth = 40;
    const QPoint place = event.globalPosition().toPoint();
    const Tap last = std::exchange(tap_, {event.timestamp(), place});
    const bool isClose = (place - last.place).manhattanLength() <= fingerWidth;
    const bool isDouble = event.type() == QEvent::MouseButtonDblClick;
    const bool isAgain = isDouble || (isClose && event.timestamp() != last.stamp);
    const KeyPlaces::Tap tap{widget.window()->effectiveWinId(), !plat::HasInputQueue(widget), isDouble,
                             isAgain, InputTime::Made(event.timestamp())};
    return !places_.AdmitsTap(tap) && !plat::IsGuarded(widget);
}

// True: the box must not have it. Nobody presses buttons as quickly as a code comes.
bool BoxKeys::TakesKey(QWidget& widget, const QKeyEvent& event) {
    // What follows Tab or an arrow there is dropped: it was meant for the place to which that would have led.
    const bool hasChosen = widget.isVisible() && places_.HasLastKey(PlaceOf(widget.window()));
    if (Types(event) && !hasChosen && PassesOn(widget, event)) return true; // the form hears of it
    const Input input = plat::HearKey(event);
    if (input.kind == Input::KeyUp) return false;
    KeyPlaces::Key key{input.stroke, InputTime::Made(input.stamp), input.code,
                       plat::EndsCode(input.virtualKey), TypingPlace::LeadsToLetter(input)};
    const bool isCode = input.stroke == Stroke::Letter && IsAnswer(input, widget);
    const bool isAdmitted = places_.Admits(key);
    if (plat::IsGuarded(widget) && input.stroke != Stroke::Held)
        return places_.EnterBox(key, PlaceOf(widget.window())), false; // it has judged already
    if (!isAdmitted) return letter_ = {}, true;                        // it was a word's
    if (key.leadsToLetter) return false;
    if (!widget.isVisible() && PassesOn(widget, event)) return true;
    if (isCode) return letter_ = {}, places_.Refuse(key), true;
    if (IsPlainText(input) && IsAnswer(input, widget) && !places_.MayAnswerByText())
        return Keep(widget, event, plat::gapInTyping), true;
    // Space presses a button, and "=" hands on what the calculator has.
    key.endsCode |= input.virtualKey == plat::VK_SPACE || input.characters == u"=";
    places_.EnterBox(key, PlaceOf(widget.window()));
    return Keeps(widget, event, input);
}

// No key is heard of then.
bool BoxKeys::PressesByAlt(QWidget& widget) {
    auto* button = qobject_cast<QPushButton*>(&widget);
    if (!button) return false;
    letter_ = {};
    const KeyPlaces::Key key{Stroke::Key, InputTime::Now(), 0, true};
    if (!places_.Admits(key)) return true;
    places_.EnterBox(key, PlaceOf(widget.window()));
    return PressAtOnce(button);
}

// A letter that comes alone presses the button, or chooses the line, which it names. So does Space, with
// which the texts of many scales begin.
bool BoxKeys::Keeps(QWidget& widget, const QKeyEvent& event, const Input& input) {
    Answer();
    if (!widget.isVisible()) return true; // a number has begun too early
    if (input.stroke != Stroke::Key || !IsPlainText(input) || !IsAnswer(input, widget)) return false;
    return Keep(widget, event, plat::gapInCode), true;
}

void BoxKeys::Keep(QWidget& widget, const QKeyEvent& event, int gap) {
    letter_ = {&widget, std::unique_ptr<QKeyEvent>(event.clone()), 0};
    letterWatch_.start(gap);
}

// A busy machine hears late of the next letter, so it looks twice.
void BoxKeys::AwaitNextLetter() {
    constexpr int lookAgain = 5; // milliseconds
    const bool mayFollow = plat::KeyboardRhythm().IsCodeOpen(InputTime::Now()) || letter_.looks++ == 0;
    if (mayFollow) return letterWatch_.start(lookAgain);
    const QPointer<const QWidget> box = letter_.receiver ? letter_.receiver->window() : nullptr;
    places_.OnLetterAnswers();
    Answer();
    if (box && box->isVisible()) places_.StayInBox(PlaceOf(box)); // it was no answer there
}

void BoxKeys::Answer() {
    letterWatch_.stop();
    const Letter letter = std::exchange(letter_, {});
    if (!letter.receiver) return;
    if (QAbstractButton* button = ButtonOfLetter(*letter.receiver, letter.event->key())) {
        PassOnKeys(*button->window(), *letter.event);
        PressAtOnce(button);
        return;
    }
    const QEvent* before = std::exchange(answer_, letter.event.get());
    QCoreApplication::sendEvent(letter.receiver, letter.event.get());
    answer_ = before;
    // The key may have gone up long ago, and a button waits for that.
    QKeyEvent release(QEvent::KeyRelease, letter.event->key(), letter.event->modifiers());
    if (letter.receiver) QCoreApplication::sendEvent(letter.receiver, &release);
}

// Closing would take their windows away, and with them the letters that the desktop has already sent there.
void BoxKeys::LeaveMenus() {
    for (QWidget* menu; (menu = QApplication::activePopupWidget()) && menu->isVisible();) menu->hide();
    places_.LeaveBox();
}

// The input method has the letters before the menu could pass them on.
void BoxKeys::LeaveMenuFor(const QWidget& form, const QInputMethodEvent& event) {
    const bool hasText = !event.preeditString().isEmpty() || !event.commitString().isEmpty();
    const bool isInMenu = qobject_cast<const QMenu*>(QApplication::activePopupWidget());
    if (hasText && isInMenu && questions_ == 0 && plat::HasInputQueue(form)) LeaveMenus();
}

// To the form, from a menu that no script has opened, whose lines have no letters. It goes on hearing of keys
// for a moment.
bool BoxKeys::PassesOn(const QWidget& widget, const QKeyEvent& event) {
    const QPointer<QWidget> form = plat::HostWidget(plat::GetFocus());
    if (questions_ > 0 || !form || !qobject_cast<const QMenu*>(&widget)) return false;
    LeaveMenus();
    const Letter first = std::exchange(letter_, {});
    letterWatch_.stop();
    const uint64_t before = places_.Openings();
    if (first.event) QCoreApplication::sendEvent(form, first.event.get());
    if (places_.Openings() != before) return true; // a tap that came earlier has opened the next one
    const std::unique_ptr<QKeyEvent> next(event.clone());
    if (form) QCoreApplication::sendEvent(form, next.get());
    return true;
}
