#include "designer/base/widgets/number_field.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"

#include <QEvent>
#include <algorithm>

NumberField::NumberField(double value, double least, double most, int decimals) : least_(least), most_(most) {
    constexpr int roomForWrongNumbers = 100; // a digit more, at least: cut off, it is still too large
    setDecimals(decimals);
    setSingleStep(decimals ? 0.1 : 1);
    setRange(-most, most * roomForWrongNumbers);
    setValue(value);
}

void NumberField::stepBy(int steps) {
    QDoubleSpinBox::stepBy(steps);
    setValue(Nearest());
}

// Nobody is asked about a grey number.
void NumberField::changeEvent(QEvent* event) {
    QDoubleSpinBox::changeEvent(event);
    if (event->type() == QEvent::EnabledChange && !isEnabled()) setValue(Nearest());
}

double NumberField::Nearest() const {
    return std::clamp(value(), least_, most_);
}

bool RefusesNumber(const QWidget& page) {
    for (auto* field : page.findChildren<NumberField*>()) {
        field->interpretText();
        if (field->value() == field->Nearest()) continue;
        ShowBox(Tr("number.limits", field->textFromValue(field->least_), field->textFromValue(field->most_)));
        field->setFocus();
        field->selectAll();
        return true;
    }
    return false;
}
