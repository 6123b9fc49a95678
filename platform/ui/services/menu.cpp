#include "platform/ui/services/menu.h"

#include "platform/ui/services/tap_on_field.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/qt_text.h"
#include "platform/ui/window/window_widget.h"

#include <QAction>
#include <QApplication>
#include <QGuiApplication>
#include <QMenu>
#include <QMouseEvent>
#include <QPointer>
#include <QTimer>
#include <QWindow>
#include <mutex>

namespace plat {

namespace {

void Fill(QMenu& menu, const std::vector<MenuItem>& items) {
    for (const MenuItem& item : items) {
        if (item.isSeparator) {
            menu.addSeparator();
            continue;
        }
        QAction* action = nullptr;
        if (item.sub.empty()) {
            action = menu.addAction(ToQString(item.text));
            action->setCheckable(item.isChecked);
            action->setChecked(item.isChecked);
            action->setData(item.id);
        } else {
            QMenu* sub = menu.addMenu(ToQString(item.text));
            Fill(*sub, item.sub);
            action = sub->menuAction();
        }
        action->setEnabled(!item.isGrayed);
    }
}

// It stays a moment longer, for keys that the desktop has already sent to it; but not longer than the
// program.
void Leave(QMenu* closed) {
    constexpr int lateKeysMs = 200;
    static QPointer<QMenu> last;
    static std::once_flag watched;
    std::call_once(watched, [] { qAddPostRoutine([] { delete last.data(); }); });
    delete last.data();
    last = closed;
    closed->setFocusProxy(nullptr);
    closed->clearFocus(); // else its end takes the input method from the field
    QTimer::singleShot(lateKeysMs, closed, &QObject::deleteLater);
}

// A finger that rests on a field opens the menu below itself: lifting it must not choose what lies there.
class HeldFinger : public QObject {
    bool isDown_ = QGuiApplication::mouseButtons().testFlag(Qt::LeftButton);

protected:
    bool eventFilter(QObject*, QEvent* event) override {
        if (!isDown_) return false;
        const auto type = event->type();
        if (type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick) isDown_ = false;
        if (type != QEvent::MouseMove && type != QEvent::MouseButtonRelease) return false;
        isDown_ = static_cast<QMouseEvent*>(event)->buttons().testFlag(Qt::LeftButton);
        return isDown_ || type == QEvent::MouseButtonRelease;
    }
};

// A tap on a field closes the menu, and what is typed next goes there.
class LeaveForField : public QObject {
public:
    explicit LeaveForField(QMenu& menu) : menu_(menu) { menu.installEventFilter(this); }

protected:
    bool eventFilter(QObject*, QEvent* event) override {
        const auto type = event->type();
        if (type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick)
            return Begins(static_cast<QMouseEvent&>(*event));
        if (type != QEvent::MouseButtonRelease || !tap_.End(static_cast<QMouseEvent&>(*event))) return false;
        menu_.close();
        return true;
    }

private:
    bool Begins(const QMouseEvent& press) {
        const bool isInside = menu_.rect().contains(press.position().toPoint());
        return tap_.Begin(isInside ? nullptr : QApplication::widgetAt(press.globalPosition().toPoint()),
                          press);
    }

    QMenu& menu_;
    TapOnField tap_;
};

// Qt gives every menu the keyboard, and the focus as soon as a line is chosen. An input method would take the
// menu for what is typed into. Keys that it leaves alone reach the menu either way.
void LeaveKeyboardToOwner(QMenu& menu) {
    menu.setFocusProxy(QApplication::focusWidget());
    QTimer::singleShot(0, &menu, [&menu] { // once it shows
        if (menu.isVisible()) menu.windowHandle()->setKeyboardGrabEnabled(false);
    });
}

} // namespace

int TrackPopupMenu(const std::vector<MenuItem>& items, POINT screen, HWND owner, KeysOfMenu keys) {
    int chosen = 0;
    RunOnUiThread([&] {
        // Without a parent widget: the owner may go while the menu is open.
        const std::unique_ptr<QMenu, decltype(&Leave)> made(new QMenu, Leave);
        QMenu& menu = *made;
        Fill(menu, items);
        const WindowWidget* host = HostOf(owner);
        if (host && host->window()->windowHandle()) {
            menu.winId();
            menu.windowHandle()->setTransientParent(host->window()->windowHandle());
        }
        const QPointF place = QPointF(screen.x, screen.y) / (host ? host->Ratio() : 1);
        HeldFinger finger;
        menu.installEventFilter(&finger);
        const LeaveForField leave(menu);
        if (keys == KeysOfMenu::Owner) LeaveKeyboardToOwner(menu);
        const ModalScope scope(&menu);
        const QAction* action = menu.exec(place.toPoint());
        if (action) chosen = action->data().toInt();
    });
    return chosen;
}

} // namespace plat
