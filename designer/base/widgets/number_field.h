// A number in a dialog. What was typed stays in the field; whoever takes the numbers asks RefusesNumber
// first.
#pragma once

#include <QDoubleSpinBox>

class NumberField : public QDoubleSpinBox {
    Q_OBJECT

public:
    NumberField(double value, double least, double most, int decimals = 0);

    int Whole() const { return qRound(value()); }
    void stepBy(int steps) override;

protected:
    void changeEvent(QEvent* event) override;

private:
    friend bool RefusesNumber(const QWidget& page);

    double Nearest() const;

    const double least_, most_;
};

// Whether a number on the page is out of its range. It says so, and puts the focus there.
bool RefusesNumber(const QWidget& page);
