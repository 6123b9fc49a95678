#include "designer/base/widgets/field_label.h"

#include <QEvent>

FieldLabel::FieldLabel(const QString& text, QWidget& field) : QLabel(text) {
    // A mnemonic passes over a field that only holds the real one.
    const bool isHolder = field.focusProxy() && field.focusPolicy() == Qt::NoFocus;
    setBuddy(isHolder ? field.focusProxy() : &field);
    setEnabled(field.isEnabled());
    field.installEventFilter(this);
}

bool FieldLabel::eventFilter(QObject* field, QEvent* event) {
    if (event->type() == QEvent::EnabledChange) setEnabled(static_cast<QWidget*>(field)->isEnabled());
    return false;
}
