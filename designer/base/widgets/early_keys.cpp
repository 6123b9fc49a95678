#include "designer/base/widgets/early_keys.h"

#include <QApplication>
#include <QWidget>
#include <xcb/xcb.h>

namespace {

// Null elsewhere.
xcb_connection_t* XServer() {
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return x11 ? x11->connection() : nullptr;
}

} // namespace

EarlyKeys::EarlyKeys() {
    if (!XServer()) return;
    qApp->installEventFilter(this);
    qApp->installNativeEventFilter(this);
}

EarlyKeys::~EarlyKeys() {
    qApp->removeNativeEventFilter(this);
}

bool EarlyKeys::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::WindowActivate && watched == QApplication::activeModalWidget()) {
        qApp->removeEventFilter(this);
        isOpen_ = true;
        SendTo(static_cast<const QWidget&>(*watched));
    }
    return false;
}

bool EarlyKeys::nativeEventFilter(const QByteArray& type, void* message, qintptr*) {
    const QWidget* dialog = QApplication::activeModalWidget();
    if (type != "xcb_generic_event_t" || !dialog || (isOpen_ && sent_ == 0)) return false;
    const auto& key = *static_cast<const xcb_key_press_event_t*>(message);
    if ((key.response_type & 0x7F) != XCB_KEY_PRESS || IsInTurn(key)) return false;
    keys_.push_back(key);
    if (isOpen_) SendTo(*dialog);
    return true;
}

bool EarlyKeys::IsInTurn(const xcb_key_press_event_t& key) {
    const bool wasSent = key.response_type & 0x80;
    if (wasSent && sent_ > 0) sent_--;
    return wasSent;
}

void EarlyKeys::SendTo(const QWidget& dialog) {
    for (xcb_key_press_event_t& key : keys_) {
        key.event = static_cast<xcb_window_t>(dialog.winId());
        xcb_send_event(XServer(), false, key.event, XCB_EVENT_MASK_KEY_PRESS,
                       reinterpret_cast<const char*>(&key));
    }
    xcb_flush(XServer());
    sent_ += keys_.size();
    keys_.clear();
}
