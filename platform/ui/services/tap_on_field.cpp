#include "platform/ui/services/tap_on_field.h"

#include "platform/ui/window/window_widget.h"

#include <QCoreApplication>

namespace plat {

TapOnField::~TapOnField() {
    if (!host_ || !release_) return;
    QCoreApplication::postEvent(host_, press_.release());
    QCoreApplication::postEvent(host_, release_.release());
}

bool TapOnField::Begin(QWidget* below, const QMouseEvent& press) {
    auto* host = dynamic_cast<WindowWidget*>(below);
    press_ = host ? EventFor(*host, press) : nullptr;
    host_ = host && host->LeadsTyping(*press_) ? host : nullptr;
    return host_ != nullptr;
}

bool TapOnField::End(const QMouseEvent& release) {
    if (host_) release_ = EventFor(*host_, release);
    return host_ != nullptr;
}

} // namespace plat
