#include "designer/base/widgets/typed_ahead.h"

#include "platform/ui/window/rhythm.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QWidget>
#include <algorithm>
#include <xcb/xcb.h>

namespace {

bool BringsText(const QKeyEvent& key) {
    constexpr auto commands = Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier;
    return !(key.modifiers() & commands) && !key.text().isEmpty() && key.text()[0].isPrint();
}

} // namespace

// Until the question has the keyboard, the X server sends keys to the window behind it, where Qt drops them.
class TypedAhead::EarlyKeys : public QAbstractNativeEventFilter {
public:
    EarlyKeys() { qApp->installNativeEventFilter(this); }

    void SendTo(const QWidget& question) {
        const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
        if (!x11 || keys_.empty()) return;
        for (xcb_key_press_event_t& key : keys_) {
            key.event = static_cast<xcb_window_t>(question.winId());
            xcb_send_event(x11->connection(), false, key.event, XCB_EVENT_MASK_KEY_PRESS,
                           reinterpret_cast<const char*>(&key));
        }
        xcb_flush(x11->connection());
        keys_.clear();
    }

private:
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr*) override {
        const QWidget* question = QApplication::activeModalWidget();
        if (type != "xcb_generic_event_t" || !question || question->isActiveWindow()) return false;
        const auto* key = static_cast<const xcb_key_press_event_t*>(message);
        if ((key->response_type & 0x7F) != XCB_KEY_PRESS) return false;
        keys_.push_back(*key);
        return true;
    }

    std::vector<xcb_key_press_event_t> keys_;
};

TypedAhead::TypedAhead() : reader_(QApplication::focusWidget()), early_(std::make_unique<EarlyKeys>()) {
    qApp->installEventFilter(this);
}

TypedAhead::~TypedAhead() = default;

void TypedAhead::HandOn() {
    // Those that the server sent twice have been overtaken by others.
    std::ranges::stable_sort(keys_, {}, [](const auto& key) { return key->timestamp(); });
    for (std::unique_ptr<QKeyEvent>& key : keys_)
        if (reader_) QCoreApplication::postEvent(reader_, key.release());
    keys_.clear();
}

bool TypedAhead::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::WindowActivate && watched == QApplication::activeModalWidget())
        early_->SendTo(*QApplication::activeModalWidget());
    if (event->type() != QEvent::KeyPress) return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    if (!BringsText(key) && !EndsWord(key)) return false;
    keys_.emplace_back(key.clone());
    return true;
}

// Enter behind a word is no answer.
bool TypedAhead::EndsWord(const QKeyEvent& key) const {
    const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    return isEnter && !keys_.empty() && key.timestamp() - keys_.back()->timestamp() <= plat::gapInTyping;
}
