#include "designer/base/widgets/early_keys.h"

#include "designer/base/programs/wait.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QInputEvent>
#include <QWidget>
#include <utility>
#include <xcb/xcb.h>

namespace {

// Null elsewhere.
xcb_connection_t* XServer() {
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return x11 ? x11->connection() : nullptr;
}

bool IsPress(const QByteArray& type, const void* message) {
    return type == "xcb_generic_event_t" &&
           (static_cast<const xcb_generic_event_t*>(message)->response_type & 0x7F) == XCB_KEY_PRESS;
}

// From us, and not from the keyboard.
bool WasSent(const xcb_key_press_event_t& key) {
    return key.response_type & 0x80;
}

// What Qt has read, but not handed to a window yet. It gathers while the designer is busy, and Qt would drop
// it when a dialog opens then.
class KeysOnTheWay : public QObject, public QAbstractNativeEventFilter {
public:
    // An input method takes the keys, and hands over others without a time. Those that come during a wait
    // reach their window in the loop's first round behind it.
    explicit KeysOnTheWay(QObject* parent) : QObject(parent) {
        connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, this, [this] {
            const bool hasWaited = std::exchange(isWaiting_, IsWaiting());
            if (!isWaiting_ && !hasWaited) keys_.clear();
        });
    }

    std::vector<xcb_key_press_event_t> Take() { return std::exchange(keys_, {}); }

private:
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr*) override {
        if (!IsPress(type, message)) return false;
        const auto& key = *static_cast<const xcb_key_press_event_t*>(message);
        if (!WasSent(key)) keys_.push_back(key);
        return false;
    }
    bool eventFilter(QObject*, QEvent* event) override {
        if (!keys_.empty() && event->isInputEvent())
            std::erase_if(keys_, [now = static_cast<QInputEvent*>(event)->timestamp()](const auto& key) {
                return key.time <= now;
            });
        return false;
    }

    std::vector<xcb_key_press_event_t> keys_;
    bool isWaiting_ = false;
};

KeysOnTheWay* onTheWay = nullptr;

void HearKeys() {
    if (!XServer()) return;
    onTheWay = new KeysOnTheWay(qApp);
    qApp->installEventFilter(onTheWay);
    qApp->installNativeEventFilter(onTheWay);
}
Q_COREAPP_STARTUP_FUNCTION(HearKeys)

} // namespace

EarlyKeys::EarlyKeys() {
    if (!XServer()) return;
    keys_ = onTheWay->Take();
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
    if (!IsPress(type, message) || !dialog || (isOpen_ && sent_ == 0)) return false;
    const auto& key = *static_cast<const xcb_key_press_event_t*>(message);
    if (IsInTurn(key)) return false;
    keys_.push_back(key);
    if (isOpen_) SendTo(*dialog);
    return true;
}

bool EarlyKeys::IsInTurn(const xcb_key_press_event_t& key) {
    if (WasSent(key) && sent_ > 0) sent_--;
    return WasSent(key);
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
