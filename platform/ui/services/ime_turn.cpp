#include "platform/ui/services/ime_turn.h"

#include "platform/ui/window/window_widget.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QWindow>
#include <algorithm>
#include <utility>
#include <xcb/xcb.h>

// Last, because its macros have common names.
#include <X11/XKBlib.h>
#include <X11/keysym.h>
#undef KeyPress
#undef KeyRelease

namespace plat {

namespace {

using DesktopKey = xcb_key_press_event_t;

bool IsPress(const DesktopKey& key) {
    return (key.response_type & 0x7F) == XCB_KEY_PRESS;
}

bool IsKey(const DesktopKey& key) {
    return IsPress(key) || (key.response_type & 0x7F) == XCB_KEY_RELEASE;
}

struct NamedKeys {
    KeySym first, last;
    int qtKey; // of the first
};
constexpr NamedKeys namedKeys[] = {
    {XK_BackSpace, XK_BackSpace, Qt::Key_Backspace},
    {XK_Tab, XK_Tab, Qt::Key_Tab},
    {XK_ISO_Left_Tab, XK_ISO_Left_Tab, Qt::Key_Backtab},
    {XK_Return, XK_Return, Qt::Key_Return},
    {XK_KP_Enter, XK_KP_Enter, Qt::Key_Enter},
    {XK_Escape, XK_Escape, Qt::Key_Escape},
    {XK_Delete, XK_Delete, Qt::Key_Delete},
    {XK_Insert, XK_Insert, Qt::Key_Insert},
    {XK_Home, XK_Home, Qt::Key_Home},
    {XK_Left, XK_Next, Qt::Key_Left},
    {XK_End, XK_End, Qt::Key_End},
    {XK_F1, XK_F24, Qt::Key_F1},
    {XK_Shift_L, XK_Shift_L, Qt::Key_Shift},
    {XK_Shift_R, XK_Shift_R, Qt::Key_Shift},
    {XK_Control_L, XK_Control_L, Qt::Key_Control},
    {XK_Control_R, XK_Control_R, Qt::Key_Control},
    {XK_Alt_L, XK_Alt_L, Qt::Key_Alt},
};

// Beyond Latin, it counts only that there is one.
QChar LetterOf(KeySym sign) {
    if (sign < 0x100) return QChar(static_cast<char16_t>(sign));
    if (sign >= XK_KP_Multiply && sign <= XK_KP_Equal) return QChar(static_cast<char16_t>(sign & 0x7F));
    return sign < 0xFE00 || sign > 0xFFFF ? QChar::ReplacementCharacter : QChar::Null;
}

// As far as the queue needs it. What goes to a window is what Qt reads when the key has come back.
Input HearFresh(const DesktopKey& key, Display* display) {
    unsigned used = 0;
    KeySym sign = NoSymbol;
    XkbLookupKeySym(display, key.detail, key.state, &used, &sign);
    const QChar letter = LetterOf(sign);
    const auto* named = std::ranges::find_if(
        namedKeys, [sign](const NamedKeys& each) { return sign >= each.first && sign <= each.last; });
    const int qtKey = named == std::end(namedKeys) ? letter.toUpper().unicode()
                                                   : named->qtKey + static_cast<int>(sign - named->first);
    Qt::KeyboardModifiers held;
    held.setFlag(Qt::ShiftModifier, key.state & ShiftMask);
    held.setFlag(Qt::ControlModifier, key.state & ControlMask);
    held.setFlag(Qt::AltModifier, key.state & Mod1Mask);
    held.setFlag(Qt::KeypadModifier, sign >= XK_KP_Multiply && sign <= XK_KP_Equal);
    auto event = std::make_shared<QKeyEvent>(IsPress(key) ? QEvent::KeyPress : QEvent::KeyRelease, qtKey,
                                             held, key.detail, static_cast<quint32>(sign), key.state, letter);
    event->setTimestamp(key.time);
    Input input = HearKey(*event);
    input.fresh = std::move(event);
    return input;
}

// What boxes and menus take is theirs, also before they have the keyboard.
InputQueue* QueueOfKeys() {
    QWidget* popup = QApplication::activePopupWidget();
    auto* widget = dynamic_cast<WindowWidget*>(popup ? popup : QApplication::focusWidget());
    return widget && !IsBlockedByModal(*widget) ? &widget->QueueOfKeys() : nullptr;
}

// Fcitx answers first, and then tells what comes of the key. All that is here when it has answered once more,
// on the connection of Qt's plug-in.
void AwaitFcitx() {
    constexpr int longest = 1000; // milliseconds: one that hangs has kept the key waiting already
    auto ping = QDBusMessage::createMethodCall("org.fcitx.Fcitx5", "/", "org.freedesktop.DBus.Peer", "Ping");
    ping.setAutoStartService(false);
    QDBusConnection("fcitx").call(ping, QDBus::Block, longest);
}

void Later(auto function) {
    QMetaObject::invokeMethod(qApp, function, Qt::QueuedConnection);
}

class ImeTurn : public QAbstractNativeEventFilter {
public:
    explicit ImeTurn(const QNativeInterface::QX11Application& x11) : x11_(x11) {
        way_.create();
        qApp->installNativeEventFilter(this);
    }

    const Input* Last() const { return last_.fresh ? &last_ : nullptr; }
    const Input* OnItsWay() const { return isOnItsWay_ ? &last_ : nullptr; }

    void Send(const WindowWidget& host, const Input& key) {
        DesktopKey event{};
        event.response_type = key.kind == Input::KeyDown ? XCB_KEY_PRESS : XCB_KEY_RELEASE;
        event.detail = static_cast<xcb_keycode_t>(key.fresh->nativeScanCode());
        event.state = static_cast<uint16_t>(key.fresh->nativeModifiers());
        event.time = static_cast<xcb_timestamp_t>(key.stamp);
        event.event = static_cast<xcb_window_t>(host.effectiveWinId());
        event.same_screen = true;
        SendAround(event);
        if (key.kind != Input::KeyDown) return;
        last_ = key;
        isOnItsWay_ = true;
    }

private:
    // To the server and back.
    void SendAround(DesktopKey event) {
        const auto way = static_cast<xcb_window_t>(way_.winId());
        event.child = way;
        xcb_send_event(x11_.connection(), false, way, XCB_EVENT_MASK_NO_EVENT,
                       reinterpret_cast<const char*>(&event));
        xcb_flush(x11_.connection());
    }

    bool nativeEventFilter(const QByteArray& type, void* message, qintptr*) override {
        const auto& key = *static_cast<const DesktopKey*>(message);
        if (type != "xcb_generic_event_t" || !IsKey(key)) return false;
        const bool hasWaited = key.child == way_.winId();
        if (hasWaited && !key.detail) return Later([this] { isOnItsWay_ = false; }), true;
        InputQueue* queue = QueueOfKeys();
        if (queue && !hasWaited) return queue->Take(HearFresh(key, x11_.display())), true;
        if (!IsPress(key)) return false;
        if (!hasWaited) return last_ = {}, false;
        // Now Qt asks the input method. Some keys that it hands back come among those of the server, so one
        // more event goes around behind them and ends the turn.
        Later([this] {
            AwaitFcitx();
            Later([this] { SendAround({.response_type = XCB_KEY_RELEASE}); });
        });
        return false;
    }

    const QNativeInterface::QX11Application& x11_;
    QWindow way_; // to the server and back; it never goes, so that no key gets lost
    Input last_;  // press; empty if that was for a box
    bool isOnItsWay_ = false;
};
ImeTurn* turn = nullptr;

// It was heard when it came.
Input WithPlaceOf(const Input& asked, Input answer) {
    answer.number = asked.number;
    answer.heard = asked.heard;
    answer.stamp = asked.stamp;
    answer.stroke = asked.stroke;
    answer.code = asked.code;
    return answer;
}

} // namespace

void PutQueueBeforeInputMethod() {
    const auto* x11 = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (x11 && !turn && !qEnvironmentVariableIsEmpty("QT_IM_MODULE")) turn = new ImeTurn(*x11);
}

Input TakeKey(const QKeyEvent& event) {
    const bool isAnswer = turn && (event.nativeScanCode() || turn->OnItsWay()); // some come without a code
    const Input* asked = isAnswer ? turn->Last() : nullptr;
    Input key = asked ? WithPlaceOf(*asked, ReadKey(event)) : HearKey(event);
    key.isAnswer = isAnswer;
    return key;
}

Input TakeWord(const QInputMethodEvent& event) {
    const Input* asked = KeyInInputMethod(); // null: it was chosen by the pointer
    Input word = asked ? WithPlaceOf(*asked, {}) : Input();
    if (!asked) {
        word.stroke = KeyboardRhythm().OnWord(InputTime::Now());
        word.code = KeyboardRhythm().Code();
    }
    word.kind = Input::InputMethod;
    word.composition.reset(event.clone());
    word.isAnswer = asked;
    return word;
}

void SendThroughInputMethod(const WindowWidget& host, const Input& key) {
    turn->Send(host, key);
}

const Input* KeyInInputMethod() {
    return turn ? turn->OnItsWay() : nullptr;
}

} // namespace plat
