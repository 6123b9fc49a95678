#include "platform/ui/window/testinput.h"

#include "platform/ui/window/dispatcher.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/qt_text.h"
#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPointer>
#include <QThread>
#include <QWheelEvent>

namespace plat {

namespace {

constexpr Qt::MouseButton buttons[] = {Qt::NoButton, Qt::LeftButton, Qt::RightButton, Qt::MiddleButton};
std::function<bool()> settleCheck;

// Where real input at that client point would go: an open list has the mouse.
struct Spot {
    QPointer<WindowWidget> host;
    QPointF inside, screen;
};

Spot SpotAt(HWND window, int x, int y) {
    const WindowPtr found = FindWindow(window);
    WindowWidget* host = HostOf(window);
    if (!host) return {};
    const QPoint surface = ClientOnSurface(*found) + QPoint(x, y);
    const QPoint screen = SurfaceOnScreen(TopOf(*found)) + surface;
    SetTestPointer(screen);
    Spot spot{host, QPointF(surface) / host->Ratio(), QPointF(screen) / host->Ratio()};
    auto* popup = dynamic_cast<WindowWidget*>(QApplication::activePopupWidget());
    if (popup && popup != host) {
        const WindowPtr list = FindWindow(popup->Top());
        spot.host = popup;
        spot.inside = QPointF(screen - SurfaceOnScreen(*list)) / popup->Ratio();
    }
    return spot;
}

void PostMouse(const Spot& spot, QEvent::Type type, Qt::MouseButton button) {
    const Qt::MouseButtons held =
        type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::MouseButtons(button);
    QCoreApplication::postEvent(spot.host, new QMouseEvent(type, spot.inside, spot.inside, spot.screen,
                                                           button, held, Qt::NoModifier));
}

void PostKey(WindowWidget& host, int key, Qt::KeyboardModifiers modifiers, const QString& text,
             uint64_t stamp = 0) {
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        auto event = std::make_unique<QKeyEvent>(type, key, modifiers, text);
        event->setTimestamp(stamp);
        QCoreApplication::postEvent(&host, event.release());
    }
}

void PostCharacter(WindowWidget& host, char16_t character, uint64_t stamp) {
    const QChar typed(character);
    const bool isLetter = character < 0x80 && typed.isLetter();
    const int key = character == u'\n'   ? int(Qt::Key_Return)
                    : character == u'\t' ? int(Qt::Key_Tab)
                    : isLetter           ? typed.toUpper().unicode()
                    : character < 0x80   ? character
                                         : 0;
    PostKey(host, key, isLetter && typed.isUpper() ? Qt::ShiftModifier : Qt::NoModifier, typed, stamp);
}

bool PumpUntil(const std::function<bool()>& isDone, int milliseconds) {
    QElapsedTimer clock;
    clock.start();
    while (!isDone()) {
        if (clock.hasExpired(milliseconds)) return false;
        QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
        QThread::usleep(200);
    }
    return true;
}

// Until everything posted before has reached its window.
void WaitForInput(const QPointer<WindowWidget>& host) {
    const auto isSeen = std::make_shared<bool>(false);
    Dispatcher::Post([isSeen] { *isSeen = true; });
    PumpUntil([&] { return *isSeen && (!host || host->Queue().IsEmpty()); }, patienceMs);
}

bool IsIdle() {
    if (Dispatcher::Waiting() > 0 || (settleCheck && !settleCheck())) return false;
    for (QWidget* widget : QApplication::allWidgets()) {
        auto* host = dynamic_cast<WindowWidget*>(widget);
        if (host && (host->IsPaintPending() || !host->Queue().IsEmpty())) return false;
    }
    return true;
}

QString TextOfKey(int virtualKey, bool shift) {
    const int key = QtKeyOf(virtualKey);
    if (virtualKey >= 'A' && virtualKey <= 'Z') return QChar(shift ? key : key + ('a' - 'A'));
    return key >= ' ' && key < 0x7F && !shift ? QString(QChar(key)) : QString();
}

} // namespace

void ClickAt(HWND window, int x, int y, int button) {
    const Spot spot = SpotAt(window, x, y);
    if (!spot.host) return;
    PostMouse(spot, QEvent::MouseButtonPress, buttons[button]);
    PostMouse(spot, QEvent::MouseButtonRelease, buttons[button]);
    WaitForInput(spot.host);
}

void QueueClickAt(HWND window, int x, int y, int button, bool isSecond) {
    const Spot spot = SpotAt(window, x, y);
    if (!spot.host) return;
    PostMouse(spot, isSecond ? QEvent::MouseButtonDblClick : QEvent::MouseButtonPress, buttons[button]);
    PostMouse(spot, QEvent::MouseButtonRelease, buttons[button]);
    QCoreApplication::sendPostedEvents(spot.host);
}

void DoubleClickAt(HWND window, int x, int y) {
    const Spot spot = SpotAt(window, x, y);
    if (!spot.host) return;
    for (const QEvent::Type press : {QEvent::MouseButtonPress, QEvent::MouseButtonDblClick}) {
        PostMouse(spot, press, Qt::LeftButton);
        PostMouse(spot, QEvent::MouseButtonRelease, Qt::LeftButton);
    }
    WaitForInput(spot.host);
}

void PressMouseAt(HWND window, int x, int y) {
    const Spot spot = SpotAt(window, x, y);
    if (!spot.host) return;
    PostMouse(spot, QEvent::MouseButtonPress, Qt::LeftButton);
    WaitForInput(spot.host);
}

void ReleaseMouseAt(HWND window, int x, int y) {
    const Spot spot = SpotAt(window, x, y);
    if (!spot.host) return;
    PostMouse(spot, QEvent::MouseButtonRelease, Qt::LeftButton);
    WaitForInput(spot.host);
}

void MoveMouseTo(HWND window, int x, int y, bool isPressed) {
    const Spot spot = SpotAt(window, x, y);
    if (!spot.host) return;
    const Qt::MouseButtons held = isPressed ? Qt::LeftButton : Qt::NoButton;
    QCoreApplication::postEvent(spot.host, new QMouseEvent(QEvent::MouseMove, spot.inside, spot.inside,
                                                           spot.screen, Qt::NoButton, held, Qt::NoModifier));
    WaitForInput(spot.host);
}

void WheelAt(HWND window, int x, int y, int steps) {
    constexpr int step = 120;
    const Spot spot = SpotAt(window, x, y);
    if (!spot.host) return;
    QCoreApplication::postEvent(spot.host,
                                new QWheelEvent(spot.inside, spot.screen, QPoint(), QPoint(0, steps * step),
                                                Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false));
    WaitForInput(spot.host);
}

void PressKey(HWND topLevel, int virtualKey, bool shift, bool ctrl, bool alt) {
    const QPointer<WindowWidget> host(HostOf(topLevel));
    if (!host) return;
    Qt::KeyboardModifiers modifiers = Qt::NoModifier;
    modifiers.setFlag(Qt::ShiftModifier, shift);
    modifiers.setFlag(Qt::ControlModifier, ctrl);
    modifiers.setFlag(Qt::AltModifier, alt);
    modifiers.setFlag(Qt::KeypadModifier, virtualKey >= VK_NUMPAD0 && virtualKey <= VK_DIVIDE);
    PostKey(*host, QtKeyOf(virtualKey), modifiers, TextOfKey(virtualKey, shift));
    WaitForInput(host);
}

void TypeText(HWND topLevel, TextView text) {
    const QPointer<WindowWidget> host(HostOf(topLevel));
    for (const char16_t character : text) {
        if (!host) return;
        PostCharacter(*host, character, 0);
        WaitForInput(host);
    }
}

void ScanText(HWND topLevel, TextView text, uint64_t stamp) {
    WindowWidget* host = HostOf(topLevel);
    if (!host) return;
    for (const char16_t character : text) PostCharacter(*host, character, stamp);
    QCoreApplication::sendPostedEvents(host);
}

void Compose(HWND topLevel, TextView unfinished, TextView result) {
    const QPointer<WindowWidget> host(HostOf(topLevel));
    if (!host) return;
    QCoreApplication::postEvent(host, new QInputMethodEvent(ToQString(unfinished), {}));
    auto* last = new QInputMethodEvent;
    last->setCommitString(ToQString(result));
    QCoreApplication::postEvent(host, last);
    WaitForInput(host);
}

bool Settle(int maxMilliseconds) {
    constexpr int quietRounds = 3; // what one round handles can post more
    int quiet = 0;
    return PumpUntil(
        [&quiet] {
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
            quiet = IsIdle() ? quiet + 1 : 0;
            return quiet > quietRounds;
        },
        maxMilliseconds);
}

void SetSettleCheck(std::function<bool()> isIdle) {
    settleCheck = std::move(isIdle);
}

} // namespace plat
