#include "designer/base/widgets/last_word.h"

#include <QCoreApplication>
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <utility>

namespace {

class LastWord : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject* receiver, QEvent* event) override {
        if (event->type() == QEvent::KeyPress) finished_.clear(); // what follows is the user's
        // Lists and fields hand events on, to the editor that is open and to what is around them.
        if (event->type() != QEvent::InputMethod || receiver != QGuiApplication::focusObject()) return false;
        const auto& input = static_cast<const QInputMethodEvent&>(*event);
        const QString word = input.commitString(), last = std::exchange(underlined_, input.preeditString());
        if (word.isEmpty() && underlined_.isEmpty()) return false; // some come in between
        const bool comesAgain = underlined_.isEmpty() && word == finished_;
        finished_ = word == last ? word : QString();
        return comesAgain;
    }

private:
    QString underlined_, finished_;
};

} // namespace

void TakeLastWordOnce(QObject& owner) {
    qApp->installEventFilter(new LastWord(&owner));
}
