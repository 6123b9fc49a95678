#include "platform/ui/services/front_window.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QWidget>
#include <QWindow>
#include <xcb/xcb.h>

// Last, because its macros have common names.
#include <X11/Xatom.h>
#include <X11/Xlib.h>

namespace {

constexpr auto activeWindow = "_NET_ACTIVE_WINDOW";

Display* TheDisplay() {
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return x11 ? x11->display() : nullptr;
}

unsigned long WindowOfManager(Display* display) {
    Atom type = None;
    int format = 0;
    unsigned long count = 0, rest = 0, window = 0;
    unsigned char* value = nullptr;
    XGetWindowProperty(display, DefaultRootWindow(display), XInternAtom(display, activeWindow, False), 0, 1,
                       False, XA_WINDOW, &type, &format, &count, &rest, &value);
    if (value && count == 1 && type == XA_WINDOW) window = *reinterpret_cast<const unsigned long*>(value);
    if (value) XFree(value);
    return window;
}

unsigned long WindowWithKeys(Display* display) {
    Window window = None;
    int ignored = 0;
    XGetInputFocus(display, &window, &ignored);
    return window == PointerRoot ? None : window;
}

// Qt takes a window for the active one as soon as it has asked the desktop for that. When the window goes
// again at once, the keys stay where they were, and nobody would tell Qt.
class HasteFilter : public QAbstractNativeEventFilter {
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr* /*result*/) override {
        static const Atom wish = XInternAtom(TheDisplay(), activeWindow, False);
        const auto& event = *static_cast<const xcb_client_message_event_t*>(message);
        if (type != "xcb_generic_event_t" || (event.response_type & 0x7F) != XCB_CLIENT_MESSAGE ||
            event.type != wish)
            return false;
        // A tap beside a box has led the keys below it, and not every desktop lets it have them back.
        const QWindow* box = QGuiApplication::focusWindow() ? QGuiApplication::modalWindow() : nullptr;
        if (box && box->winId() == event.window) {
            XSetInputFocus(TheDisplay(), event.window, RevertToParent, event.data.data32[1]);
            XFlush(TheDisplay());
        }
        return true;
    }
};

} // namespace

void plat::HoldQtBack() {
    if (!TheDisplay()) return; // such as tests, on a screen that only Qt sees
    static HasteFilter filter;
    qApp->installNativeEventFilter(&filter);
}

// The window manager tells a moment late that another window has taken the keys from one of ours.
unsigned long plat::FrontWindow() {
    Display* display = TheDisplay();
    if (!display) return 0;
    const unsigned long told = WindowOfManager(display);
    return told && !QWidget::find(told) ? told : WindowWithKeys(display);
}

// Qt does not notice when the keys go from a closed box to another program.
bool plat::IsInFront() {
    if (QGuiApplication::focusWindow()) return true;
    if (QGuiApplication::applicationState() != Qt::ApplicationActive) return false;
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    const unsigned long told = x11 && x11->display() ? WindowOfManager(x11->display()) : 0;
    const xcb_setup_t* own = told ? xcb_get_setup(x11->connection()) : nullptr;
    return !told || (told & ~own->resource_id_mask) == own->resource_id_base;
}

void plat::BringToFront(unsigned long window) {
    constexpr long wishOfTheUser = 2;
    Display* display = TheDisplay();
    if (!display || !window) return;
    XEvent event{};
    event.xclient.type = ClientMessage;
    event.xclient.window = window;
    event.xclient.message_type = XInternAtom(display, activeWindow, False);
    event.xclient.format = 32;
    event.xclient.data.l[0] = wishOfTheUser;
    XSendEvent(display, DefaultRootWindow(display), False, SubstructureNotifyMask | SubstructureRedirectMask,
               &event);
    XFlush(display);
}

// What Qt asks for is refused by window managers that know a later key press than ours.
void plat::BringToFront(QWidget& window) {
    QWidget& front = QApplication::activeModalWidget() ? *QApplication::activeModalWidget() : window;
    window.setWindowState(window.windowState() & ~Qt::WindowMinimized);
    window.raise();
    front.raise();
    front.activateWindow();
    BringToFront(front.winId());
}
