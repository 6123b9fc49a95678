#include "device/frame/fingers.h"

#include <QGuiApplication>
#include <QLoggingCategory>
#include <QTouchEvent>

QT_BEGIN_NAMESPACE
// Of QTest, which also needs all that follows from a real mouse, and at once.
Q_GUI_EXPORT void qt_handleMouseEvent(QWindow* window, const QPointF& local, const QPointF& global,
                                      Qt::MouseButtons state, Qt::MouseButton button, QEvent::Type type,
                                      Qt::KeyboardModifiers modifiers, int timestamp);
QT_END_NAMESPACE

namespace {

bool Drags(const QEventPoint* finger) {
    constexpr int fingerWidth = 40;
    return finger &&
           (finger->globalPosition() - finger->globalPressPosition()).manhattanLength() > fingerWidth;
}

} // namespace

Fingers::Fingers() {
    qApp->installEventFilter(this);
    // When a press closes a dialog under an older finger, Qt would tell of that one at each later touch.
    QLoggingCategory::setFilterRules("qt.pointer.dispatch=false");
}

bool Fingers::eventFilter(QObject* watched, QEvent* event) {
    auto* touch = watched->isWindowType() ? dynamic_cast<QTouchEvent*>(event) : nullptr;
    // A touch pad has a pointer of its own.
    if (!touch || touch->device()->hasCapability(QInputDevice::Capability::MouseEmulation)) return false;
    event->accept();
    if (touch->type() == QEvent::TouchCancel) Tell(QEvent::MouseButtonRelease, *touch);
    for (const QEventPoint& point : touch->points()) {
        const bool isNew = point.state() == QEventPoint::Pressed;
        const bool hasRested = touch->timestamp() - moved_ > 1500; // such as a thumb that has slid
        if (isNew && (hasRested || !Drags(touch->pointById(finger_)))) {
            Tell(QEvent::MouseButtonRelease, *touch);
            if (point.globalPosition() != place_) ForgetPress();
            window_ = static_cast<QWindow*>(watched);
            finger_ = point.id();
        }
        if (point.id() != finger_) continue;
        place_ = point.globalPosition();
        const bool hasMoved = (place_ - rest_).manhattanLength() > 10; // else it trembles
        if (hasMoved) rest_ = place_, moved_ = touch->timestamp();
        Tell(isNew                                    ? QEvent::MouseButtonPress
             : point.state() == QEventPoint::Released ? QEvent::MouseButtonRelease
                                                      : QEvent::MouseMove,
             *touch);
    }
    return true;
}

// Else quick taps would become double clicks, and a Label that counts them lose every second one.
void Fingers::ForgetPress() {
    constexpr QPointF nowhere(-9999, -9999);
    qt_handleMouseEvent(nullptr, nowhere, nowhere, Qt::NoButton, Qt::NoButton, QEvent::MouseMove, {}, 0);
}

void Fingers::Tell(QEvent::Type type, const QTouchEvent& touch) {
    QWindow* const window = window_;
    const bool isRelease = type == QEvent::MouseButtonRelease;
    if (isRelease) window_ = nullptr; // first, since what follows can take long, and meet the next finger
    if (window)
        qt_handleMouseEvent(window, window->mapFromGlobal(place_), place_,
                            isRelease ? Qt::NoButton : Qt::LeftButton,
                            type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton, type,
                            touch.modifiers(), static_cast<int>(touch.timestamp()));
}
