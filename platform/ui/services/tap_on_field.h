// A tap on a field beside a menu or a pop-up, which closes that. The field gets it when this goes.
#pragma once

#include <QMouseEvent>
#include <QPointer>
#include <QWidget>
#include <memory>

namespace plat {

class TapOnField {
public:
    TapOnField() = default;
    ~TapOnField();
    TapOnField(const TapOnField&) = delete;
    TapOnField& operator=(const TapOnField&) = delete;

    bool Begin(QWidget* below, const QMouseEvent& press); // false: it is on no field
    bool End(const QMouseEvent& release);                 // false: none has begun

private:
    QPointer<QWidget> host_;
    std::unique_ptr<QMouseEvent> press_, release_;
};

} // namespace plat
