#include "designer/base/widgets/typed_ahead.h"

#include "platform/ui/window/rhythm.h"

#include <QApplication>
#include <QWidget>

namespace {

bool BringsText(const QKeyEvent& key) {
    constexpr auto commands = Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier;
    return !(key.modifiers() & commands) && !key.text().isEmpty() && key.text()[0].isPrint();
}

} // namespace

TypedAhead::TypedAhead() : reader_(QApplication::focusWidget()) {
    qApp->installEventFilter(this);
}

void TypedAhead::HandOn() {
    for (std::unique_ptr<QKeyEvent>& key : keys_)
        if (reader_) QCoreApplication::postEvent(reader_, key.release());
    keys_.clear();
}

bool TypedAhead::eventFilter(QObject*, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    if (!BringsText(key) && !EndsWord(key)) return false;
    keys_.emplace_back(key.clone());
    return true;
}

// Enter behind a word is no answer.
bool TypedAhead::EndsWord(const QKeyEvent& key) const {
    const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    return isEnter && !keys_.empty() && key.timestamp() - keys_.back()->timestamp() <= plat::gapInTyping;
}
