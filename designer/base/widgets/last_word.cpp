#include "designer/base/widgets/last_word.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QInputMethodEvent>
#include <utility>

namespace {

// What typing has opened in the list that has the keyboard.
QWidget* OpenCell() {
    const auto* list = qobject_cast<QAbstractItemView*>(QGuiApplication::focusObject());
    return list ? list->indexWidget(list->currentIndex()) : nullptr;
}

class LastWord : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject* receiver, QEvent* event) override {
        if (event->type() == QEvent::KeyPress) finished_.clear(); // what follows is the user's
        const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease;
        const bool isLeaving =
            event->type() == QEvent::MouseButtonPress || event->type() == QEvent::FocusAboutToChange;
        if (isLeaving || (isKey && underlined_.isEmpty())) EnterCell();
        // Lists and fields hand events on, to the editor that is open and to what is around them.
        if (event->type() != QEvent::InputMethod || receiver != QGuiApplication::focusObject()) return false;
        auto& input = static_cast<QInputMethodEvent&>(*event);
        return ComesAgain(input) || GoesToCell(input);
    }

private:
    bool ComesAgain(const QInputMethodEvent& input) {
        const QString word = input.commitString(), last = std::exchange(underlined_, input.preeditString());
        if (word.isEmpty() && underlined_.isEmpty()) return false; // some come in between
        const bool comesAgain = underlined_.isEmpty() && word == finished_;
        finished_ = word == last ? word : QString();
        return comesAgain;
    }

    // Qt would give the cell the keyboard behind its first word. That breaks off the next one, which the same
    // key may have begun, so the list keeps it until a key has left nothing underlined.
    static bool GoesToCell(QInputMethodEvent& input) {
        QWidget* cell = OpenCell();
        if (cell && cell->focusProxy()) return QCoreApplication::sendEvent(cell, &input), true;
        if (cell && !input.commitString().isEmpty()) cell->setFocusProxy(QApplication::focusWidget());
        return false;
    }

    void EnterCell() const {
        QWidget* cell = OpenCell();
        if (!cell || !cell->focusProxy()) return;
        if (!underlined_.isEmpty()) QGuiApplication::inputMethod()->commit();
        QGuiApplication::inputMethod()->reset(); // some give their text away only now
        cell->setFocusProxy(nullptr);
        cell->setFocus();
    }

    QString underlined_, finished_;
};

} // namespace

void TakeLastWordOnce(QObject& owner) {
    qApp->installEventFilter(new LastWord(&owner));
}
