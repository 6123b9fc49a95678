// Any number can be typed, so that a wrong one is refused with its limits named instead of changed in
// silence.
#pragma once

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"

#include <QSpinBox>
#include <algorithm>

template <class Box>
class NumberField : public Box {
public:
    using Number = decltype(Box().value());

    NumberField(Number least, Number most) : least_(least), most_(most) {
        // A digit more than the largest has: what is then too long is still too large without its end.
        const int decimals = least == Number(int(least)) ? 0 : 1;
        this->setProperty("limits", Tr("options.limits", QString::number(double(least), 'f', decimals),
                                       QString::number(double(most), 'f', 0)));
        this->setRange(0, static_cast<Number>(
                              QString(QString::number(double(most), 'f', 0).size() + 1, '9').toDouble()));
    }

    bool IsWrong() {
        this->interpretText();
        return this->isEnabled() && (this->value() < least_ || this->value() > most_);
    }
    void stepBy(int steps) override {
        this->setValue(std::clamp<Number>(this->value() + steps * this->singleStep(), least_, most_));
    }

private:
    Number least_, most_;
};

// Whether a number on the page is out of its range; it says so, and puts the focus there.
inline bool RefusesNumber(const QWidget& page) {
    for (auto* field : page.findChildren<QAbstractSpinBox*>()) {
        auto* whole = dynamic_cast<NumberField<QSpinBox>*>(field);
        auto* decimal = dynamic_cast<NumberField<QDoubleSpinBox>*>(field);
        if (!(whole && whole->IsWrong()) && !(decimal && decimal->IsWrong())) continue;
        ShowBox(field->property("limits").toString());
        field->setFocus();
        return true;
    }
    return false;
}
