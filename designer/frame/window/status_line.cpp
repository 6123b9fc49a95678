#include "designer/frame/window/status_line.h"

#include "designer/base/texts/texts.h"
#include "designer/frame/window/lock_keys.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>

namespace {

bool IsLockKey(int key) {
    return key == Qt::Key_CapsLock || key == Qt::Key_NumLock || key == Qt::Key_Kana_Lock ||
           key == Qt::Key_Eisu_toggle;
}

} // namespace

StatusLine::StatusLine() {
    setSizeGripEnabled(false);
    setContentsMargins(4, 0, 4, 0);
    const auto addIndicator = [this](const char* name) {
        QLabel* label = AddLabel(name, 0);
        label->setText(Tr(name));
        label->hide();
        return label;
    };
    fields_ = {AddLabel("status.first", 28), AddLabel("status.second", 24), AddLabel("status.third", 10)};
    kana_ = addIndicator("status.kana");
    capsLock_ = addIndicator("status.capsLock");
    numLock_ = addIndicator("status.numLock");
    overwrite_ = addIndicator("status.overwrite");
    SetRestingText({});
    connect(this, &QStatusBar::messageChanged, this, [this](const QString& message) {
        if (message.isEmpty()) showMessage(restingText_);
    });
    qApp->installEventFilter(this);
}

QLabel* StatusLine::AddLabel(const char* name, int characters) {
    auto* label = new QLabel;
    label->setObjectName(name);
    label->setTextFormat(Qt::PlainText);
    label->setContentsMargins(6, 0, 6, 0);
    if (characters > 0) label->setMinimumWidth(fontMetrics().horizontalAdvance('x') * characters);
    addPermanentWidget(label);
    return label;
}

void StatusLine::SetStatusText(const QString& text) {
    showMessage(text);
    repaint(); // whoever says what he is doing may not return to the event loop for a while
}

void StatusLine::SetRestingText(const QString& text) {
    const bool isResting = currentMessage() == restingText_;
    restingText_ = text.isEmpty() ? Tr("status.ready") : text;
    if (isResting) showMessage(restingText_);
}

void StatusLine::SetStatusTexts(const QString& first, const QString& second, const QString& third) {
    fields_[0]->setText(first);
    fields_[1]->setText(second);
    fields_[2]->setText(third);
}

void StatusLine::SetOverwrite(bool isOn) {
    overwrite_->setVisible(isOn);
}

void StatusLine::ShowLockKeys() {
    const LockKeys keys = ReadLockKeys();
    kana_->setVisible(keys.kana);
    capsLock_->setVisible(keys.capsLock);
    numLock_->setVisible(keys.numLock);
}

bool StatusLine::eventFilter(QObject* receiver, QEvent* event) {
    const bool isLockKey =
        event->type() == QEvent::KeyRelease && IsLockKey(static_cast<QKeyEvent*>(event)->key());
    if ((isLockKey && receiver->isWindowType()) ||
        (event->type() == QEvent::WindowActivate && receiver == this))
        ShowLockKeys();
    return false;
}
