// The text before a field. It is grey while the field is off.
#pragma once

#include <QLabel>

class FieldLabel : public QLabel {
public:
    FieldLabel(const QString& text, QWidget& field);

protected:
    bool eventFilter(QObject* field, QEvent* event) override;
};
