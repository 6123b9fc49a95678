#include "device/shell/box_keys.h"

#include "platform/ui/services/guarded_question.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/input_guard.h"

#include <QApplication>
#include <QInputMethodEvent>
#include <QMenu>
#include <QMessageBox>
#include <QMouseEvent>

using plat::Input, plat::InputTime;

namespace {

bool IsText(const QKeyEvent& event) {
    constexpr Qt::KeyboardModifiers ofCommands = Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier;
    return !event.text().isEmpty() && event.text()[0] >= u' ' && !(event.modifiers() & ofCommands);
}

} // namespace

BoxKeys::BoxKeys(Interruption& interruption) : interruption_(interruption) {
    alone_.setSingleShot(true);
    alone_.callOnTimeout([this] { Answer(); });
    QCoreApplication::instance()->installEventFilter(this);
}

bool BoxKeys::eventFilter(QObject* watched, QEvent* event) {
    if (!watched->isWidgetType()) return false;
    auto& widget = static_cast<QWidget&>(*watched);
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick: return DropsTap(widget, static_cast<const QMouseEvent&>(*event));
    case QEvent::WindowActivate: // a busy machine shows it late
        if (!interruption_.IsAwaited()) interruption_.OnUnseen();
        return false;
    case QEvent::InputMethod: // it has the letters before the menu of its field
        if (!static_cast<const QInputMethodEvent&>(*event).commitString().isEmpty() && questions_ == 0)
            LeaveMenus();
        return false;
    case QEvent::KeyPress:
    case QEvent::KeyRelease: break;
    default: return false;
    }
    const auto& key = static_cast<const QKeyEvent&>(*event);
    const bool isMade = !key.nativeScanCode(); // by a program, such as this one
    return !isMade && !plat::HasInputQueue(widget) && DropsKey(widget, key);
}

// The second of two quick taps in one place was not meant for what the first one has opened or laid bare.
bool BoxKeys::DropsTap(const QWidget& widget, const QMouseEvent& event) {
    constexpr int fingerWidth = 40, quickest = 250; // milliseconds between two that are meant
    if (plat::IsGuarded(widget)) return false;
    const QPoint place = event.globalPosition().toPoint();
    const WId window = widget.window()->effectiveWinId();
    const InputTime made = InputTime::Made(event.timestamp());
    const bool isHandedOn = event.timestamp() == tap_.stamp && place == tap_.place; // by a closing list
    const bool isThere =
        event.type() == QEvent::MouseButtonDblClick || (place - tap_.place).manhattanLength() <= fingerWidth;
    const bool isSecond = tap_.window && window != tap_.window && isThere && !isHandedOn &&
                          made.heard < tap_.made.heard + quickest;
    const bool isDropped = isSecond || interruption_.DropsTap(made);
    tap_ = {event.timestamp(), made, place, isDropped ? tap_.window : window};
    return isDropped;
}

// Text answers no question: it was meant for a field, and so is the Enter behind it.
bool BoxKeys::DropsKey(QWidget& widget, const QKeyEvent& event) {
    const bool isText = IsText(event), isMenu = qobject_cast<const QMenu*>(&widget);
    const bool isForForm = isMenu && questions_ == 0 && (isText || !widget.isVisible());
    if (isForForm) return LeaveMenuFor(event), true;
    const Input input = plat::HearKey(event);
    if (input.kind == Input::KeyUp || plat::IsGuarded(widget)) return false;
    const bool goesOn = alone_.isActive();
    alone_.stop();
    if (interruption_.DropsKey(input)) return true;
    const bool isAnswer = isText && (isMenu || qobject_cast<const QMessageBox*>(widget.window()));
    if (!goesOn && !isAnswer) return false;
    if (goesOn || input.stroke != plat::Stroke::Key) return interruption_.AwaitPause(), true;
    receiver_ = &widget;
    letter_.reset(event.clone());
    alone_.start(interruption_.IsAwaited() ? plat::gapInCode : plat::gapInTyping);
    return true;
}

void BoxKeys::Answer() {
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QKeyEvent key(type, letter_->key(), letter_->modifiers(), letter_->text());
        if (receiver_) QCoreApplication::sendEvent(receiver_, &key);
    }
}

// From a menu that no script has opened. Its window stays a moment longer, and hands on what still comes.
void BoxKeys::LeaveMenuFor(const QKeyEvent& event) {
    QWidget* form = plat::HostWidget(plat::GetFocus());
    LeaveMenus();
    const std::unique_ptr<QKeyEvent> key(event.clone());
    if (form) QCoreApplication::sendEvent(form, key.get());
}

void BoxKeys::LeaveMenus() {
    for (QWidget* menu;
         (menu = QApplication::activePopupWidget()) && qobject_cast<QMenu*>(menu) && menu->isVisible();)
        menu->hide();
}
