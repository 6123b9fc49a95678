#include "platform/ui/accessibility/accessible.h"

#include "platform/ui/accessibility/accessible_window.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

#include <QAccessibleWidget>
#include <algorithm>

namespace plat {

namespace {

// Of one window. Its interface is made when somebody first asks for it.
struct AccessibleState {
    QAccessible::Id id = 0;

    AccessibleState() = default;
    AccessibleState(const AccessibleState&) = delete;
    AccessibleState& operator=(const AccessibleState&) = delete;
    ~AccessibleState() {
        if (id && QCoreApplication::instance()) QAccessible::deleteAccessibleInterface(id);
    }
};

QAccessibleInterface* InterfaceOf(HWND window) {
    const WindowPtr found = FindWindow(window);
    if (!found || found->isDying) return nullptr;
    if (found->host) return QAccessible::queryAccessibleInterface(found->host);
    const auto state = StateOf<AccessibleState>(window);
    if (!state->id) {
        QAccessibleInterface* made =
            GetClassName(window) == "EDIT" ? MakeAccessibleEdit(window) : new AccessibleWindow(window);
        state->id = QAccessible::registerAccessibleInterface(made);
    }
    return QAccessible::accessibleInterface(state->id);
}

QAccessibleInterface* ChildAt(HWND parent, int place) {
    const std::vector<HWND> children = Children(parent);
    return place >= 0 && place < static_cast<int>(children.size())
               ? InterfaceOf(children[static_cast<size_t>(place)])
               : nullptr;
}

int PlaceOf(HWND parent, const QAccessibleInterface* child) {
    const std::vector<HWND> children = Children(parent);
    const auto found = std::find_if(children.begin(), children.end(),
                                    [child](HWND each) { return InterfaceOf(each) == child; });
    return found == children.end() ? -1 : static_cast<int>(found - children.begin());
}

QAccessibleInterface* ChildAtPoint(HWND parent, QPoint point) {
    for (const HWND child : Children(parent)) {
        QAccessibleInterface* found = InterfaceOf(child);
        if (!found || !IsWindowVisible(child) || !found->rect().contains(point)) continue;
        QAccessibleInterface* deeper = found->childAt(point.x(), point.y());
        return deeper ? deeper : found;
    }
    return nullptr;
}

class AccessibleHost : public QAccessibleWidget {
public:
    explicit AccessibleHost(WindowWidget& host)
        : QAccessibleWidget(&host, QAccessible::Client), host_(host) {}
    int childCount() const override { return static_cast<int>(Children(host_.Top()).size()); }
    QAccessibleInterface* child(int place) const override { return ChildAt(host_.Top(), place); }
    int indexOfChild(const QAccessibleInterface* child) const override { return PlaceOf(host_.Top(), child); }
    QAccessibleInterface* childAt(int x, int y) const override {
        return ChildAtPoint(host_.Top(), QPoint(x, y));
    }
    QAccessibleInterface* focusChild() const override {
        const HWND focus = GetFocus();
        return focus && GetTopLevel(focus) == host_.Top() ? InterfaceOf(focus) : nullptr;
    }

private:
    WindowWidget& host_;
};

struct ClassRole {
    const char* name;
    QAccessible::Role role;
};
constexpr ClassRole roles[] = {
    {"EDIT", QAccessible::EditableText},
    {"LISTBOX", QAccessible::List},
    {"COMBOBOX", QAccessible::ComboBox},
    {"SysTabControl32", QAccessible::PageTabList},
};

bool IsButton(HWND window) {
    return GetClassName(window) == "BUTTON";
}

QAccessible::Role ButtonRole(HWND window) {
    constexpr DWORD kindBits = 0x0F;
    const DWORD kind = GetStyle(window) & kindBits;
    return kind == BS_CHECKBOX      ? QAccessible::CheckBox
           : kind == BS_RADIOBUTTON ? QAccessible::RadioButton
                                    : QAccessible::Button;
}

} // namespace

bool AccessibleWindow::isValid() const {
    const WindowPtr found = FindWindow(window_);
    return found && !found->isDying;
}
QWindow* AccessibleWindow::window() const {
    const QWidget* host = HostWidget(window_);
    return host ? host->window()->windowHandle() : nullptr;
}
QAccessibleInterface* AccessibleWindow::parent() const {
    return InterfaceOf(GetParent(window_));
}
QAccessibleInterface* AccessibleWindow::child(int place) const {
    return ChildAt(window_, place);
}
int AccessibleWindow::childCount() const {
    return static_cast<int>(Children(window_).size());
}
int AccessibleWindow::indexOfChild(const QAccessibleInterface* child) const {
    return PlaceOf(window_, child);
}
QAccessibleInterface* AccessibleWindow::childAt(int x, int y) const {
    return ChildAtPoint(window_, QPoint(x, y));
}

// An edit field's text is its content, not its name.
QString AccessibleWindow::text(QAccessible::Text kind) const {
    const bool isName = kind == QAccessible::Name && GetClassName(window_) != "EDIT";
    const bool isValue = kind == QAccessible::Value && !IsButton(window_);
    return isName || isValue ? QString::fromStdU16String(GetWindowText(window_)) : QString();
}

QRect AccessibleWindow::rect() const {
    const WindowWidget* host = HostOf(window_);
    if (!host) return {};
    const QRect place = ToQRect(GetWindowRect(window_));
    return QRect((QPointF(place.topLeft()) / host->Ratio()).toPoint(),
                 (QSizeF(place.size()) / host->Ratio()).toSize());
}

QAccessible::Role AccessibleWindow::role() const {
    if (IsButton(window_)) return ButtonRole(window_);
    const std::string name = GetClassName(window_);
    const auto found = std::find_if(std::begin(roles), std::end(roles),
                                    [&name](const ClassRole& row) { return name == row.name; });
    return found == std::end(roles) ? QAccessible::Grouping : found->role;
}

QAccessible::State AccessibleWindow::state() const {
    QAccessible::State state;
    const WindowPtr found = FindWindow(window_);
    if (!found) {
        state.invalid = true;
        return state;
    }
    state.disabled = !IsUsable(*found);
    state.invisible = !IsShown(*found);
    state.focusable = role() != QAccessible::Grouping;
    state.focused = GetFocus() == window_;
    if (IsButton(window_) && ButtonRole(window_) != QAccessible::Button) {
        state.checkable = true;
        state.checked = Button_GetCheck(window_) != 0;
    }
    return state;
}

void* AccessibleWindow::interface_cast(QAccessible::InterfaceType type) {
    return type == QAccessible::ActionInterface ? static_cast<QAccessibleActionInterface*>(this) : nullptr;
}

QStringList AccessibleWindow::actionNames() const {
    QStringList names;
    if (IsButton(window_)) names.append(pressAction());
    if (state().focusable) names.append(setFocusAction());
    return names;
}

// Through messages, as the mouse does it.
void AccessibleWindow::doAction(const QString& name) {
    const WindowPtr found = FindWindow(window_);
    if (!found || !IsUsable(*found) || !IsShown(*found)) return;
    if (name == setFocusAction()) SetFocus(window_);
    if (name != pressAction() || !IsButton(window_)) return;
    const RECT client = GetClientRect(window_);
    const LPARAM middle = MAKELPARAM(client.right / 2, client.bottom / 2);
    PostMessage(window_, WM_LBUTTONDOWN, MK_LBUTTON, middle);
    PostMessage(window_, WM_LBUTTONUP, 0, middle);
}

void InstallAccessibility() {
    QAccessible::installFactory([](const QString&, QObject* object) -> QAccessibleInterface* {
        auto* host = dynamic_cast<WindowWidget*>(object);
        return host ? new AccessibleHost(*host) : nullptr;
    });
}

void AnnounceFocus(HWND window) {
    if (!QAccessible::isActive()) return;
    QAccessibleInterface* target = InterfaceOf(window);
    if (!target) return;
    QAccessibleEvent event(target, QAccessible::Focus);
    QAccessible::updateAccessibility(&event);
}

} // namespace plat
