#include "designer/base/widgets/typed_ahead.h"

#include <QApplication>
#include <QWidget>
#include <QWindow>

namespace {

bool BringsText(const QKeyEvent& key) {
    return !(key.modifiers() & Qt::ControlModifier) && !key.text().isEmpty() && key.text()[0].isPrint();
}

bool Erases(const QKeyEvent& key) {
    return key.key() == Qt::Key_Backspace || key.key() == Qt::Key_Delete;
}

} // namespace

TypedAhead::TypedAhead(bool onlyTells) : onlyTells_(onlyTells), reader_(QApplication::focusWidget()) {
    qApp->installEventFilter(this);
}

void TypedAhead::HandOn() {
    // Through the window, where a wait holds the keys as it does new ones.
    for (std::unique_ptr<QKeyEvent>& key : keys_)
        if (reader_) QCoreApplication::postEvent(reader_->window()->windowHandle(), key.release());
    keys_.clear();
}

bool TypedAhead::eventFilter(QObject*, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    if (!IsForText(key)) return false;
    last_ = plat::InputTime::Made(key.timestamp());
    // Nobody sees how much a held key has erased.
    if (BringsText(key) || !key.isAutoRepeat()) keys_.emplace_back(key.clone());
    return true;
}

// Right behind a letter, Enter is no answer and an arrow goes to no button: later letters count on them.
bool TypedAhead::IsForText(const QKeyEvent& key) const {
    if (key.modifiers() & (Qt::AltModifier | Qt::MetaModifier)) return false;
    const bool isInWord =
        plat::InputTime::Made(key.timestamp()).MillisecondsAfter(last_) <= plat::gapInTyping;
    if (onlyTells_ && key.key() == Qt::Key_Space && keys_.empty() && !isInWord) return false;
    if (BringsText(key)) return true;
    const bool movesOrChanges = key.key() >= Qt::Key_Tab && key.key() <= Qt::Key_PageDown;
    return movesOrChanges && (isInWord || key.isAutoRepeat() || (Erases(key) && !keys_.empty()));
}
