#include "engine/controls/popups/popup_dialog.h"

#include "platform/ui/services/system.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/window_widget.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QScreen>
#include <QTimer>
#include <QWindow>
#include <algorithm>

PopupDialog::PopupDialog(plat::HWND owner, double scale) : owner_(owner), scale_(scale) {
    setWindowFlags(Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint);
    setWindowTitle(" "); // an empty one would become the program's name
    const plat::WindowWidget* host = plat::HostOf(owner);
    const double ratio = host ? host->Ratio() : 1;
    const plat::RECT area = plat::GetWindowRect(owner);
    scale_ /= ratio;
    ownerArea_ = QRect(QPoint(area.left, area.top) / ratio, QSize(area.Width(), area.Height()) / ratio);
    screenArea_ = (host ? host->screen() : QGuiApplication::primaryScreen())->availableGeometry();
}

QSize PopupDialog::OuterSize() const {
    const plat::SIZE frame = plat::FrameSize(plat::WS_CAPTION | plat::WS_THICKFRAME, 0);
    return size() + QSize(frame.cx, frame.cy);
}

// Where it cannot fit, its left and upper edges show.
bool PopupDialog::RunAt(QPoint corner) {
    resize(size().boundedTo(screenArea_.size() - (OuterSize() - size())));
    const QSize outer = OuterSize();
    move(std::max(screenArea_.x(), std::min(corner.x(), screenArea_.right() + 1 - outer.width())),
         std::max(screenArea_.y(), std::min(corner.y(), screenArea_.bottom() + 1 - outer.height())));
    QCoreApplication::instance()->installEventFilter(this);
    const bool isChosen = plat::RunModal(*this, owner_) == Accepted;
    QCoreApplication::instance()->removeEventFilter(this);
    return isChosen;
}

// Qt tells nobody of taps beside a modal window. Forms get no other input meanwhile either way.
void PopupDialog::showEvent(QShowEvent* event) {
    windowHandle()->setModality(Qt::NonModal);
    QDialog::showEvent(event);
}

bool PopupDialog::eventFilter(QObject* watched, QEvent* event) {
    const QEvent::Type type = event->type();
    const bool isMouse = type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick ||
                         type == QEvent::MouseButtonRelease;
    const bool isClose = type == QEvent::Close && event->spontaneous();
    const bool isActivation = type == QEvent::WindowActivate;
    const bool isKey = type == QEvent::KeyPress || type == QEvent::KeyRelease;
    if (!watched->isWidgetType() || (!isMouse && !isKey && !isClose && !isActivation)) return false;
    auto* widget = static_cast<QWidget*>(watched);
    if (!plat::IsBlockedByModal(*widget)) return false; // such as a box that has come meanwhile
    if (isActivation) return TakeKeyboardBack(), false;
    if (isKey) return TakeKeyBelow(static_cast<const QKeyEvent&>(*event)), true;
    if (isMouse) TakeMouseBeside(*widget, static_cast<const QMouseEvent&>(*event));
    event->setAccepted(isMouse);
    return true;
}

// Unless that was a tap which is about to close the pop-up.
void PopupDialog::TakeKeyboardBack() {
    constexpr int longestTapMs = 200;
    QTimer::singleShot(longestTapMs, this, [this] {
        if (isVisible() && !plat::IsBlockedByModal(*this)) activateWindow();
    });
}

// Whoever taps on another field and types means that one.
void PopupDialog::TakeMouseBeside(QWidget& widget, const QMouseEvent& event) {
    if (event.type() != QEvent::MouseButtonRelease)
        tap_.Begin(&widget, event);
    else if (tap_.End(event))
        reject();
}

// The desktop has not given it the keyboard yet.
void PopupDialog::TakeKeyBelow(const QKeyEvent& event) {
    if (!isVisible() || plat::IsBlockedByModal(*this)) return;
    const std::unique_ptr<QKeyEvent> key(event.clone());
    QCoreApplication::sendEvent(focusWidget() ? focusWidget() : this, key.get());
}
