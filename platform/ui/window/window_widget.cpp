#include "platform/ui/window/window_widget.h"

#include "platform/ui/accessibility/accessible.h"
#include "platform/ui/services/front_window.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/services/ime_turn.h"
#include "platform/ui/window/input_guard.h"
#include "platform/ui/window/qt_text.h"
#include "platform/ui/window/window_tree.h"

#include <QCloseEvent>
#include <QCoreApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QTimer>
#include <QWheelEvent>
#include <QWindow>
#include <utility>

namespace plat {

namespace {

constexpr int handOverRetryMs = 50, longestHandOverMs = 500;
const QEvent::Type paintPass = static_cast<QEvent::Type>(QEvent::registerEventType());

WindowUnit windowUnit = WindowUnit::Pixel;

Qt::WindowFlags DesktopFlags(const Window& top) {
    if (!HasDesktopFrame(top)) return top.Has(WS_POPUP) ? Qt::Popup : Qt::Window | Qt::FramelessWindowHint;
    Qt::WindowFlags flags = top.exStyle & WS_EX_TOOLWINDOW ? Qt::Tool : top.owner ? Qt::Dialog : Qt::Window;
    flags |= Qt::CustomizeWindowHint | Qt::WindowTitleHint;
    if (top.Has(WS_SYSMENU)) flags |= Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;
    return flags;
}

HeldKeys HeldWith(Qt::KeyboardModifiers modifiers, Qt::MouseButtons buttons) {
    return {modifiers.testFlag(Qt::ShiftModifier), modifiers.testFlag(Qt::ControlModifier),
            modifiers.testFlag(Qt::AltModifier),   buttons.testFlag(Qt::LeftButton),
            buttons.testFlag(Qt::RightButton),     buttons.testFlag(Qt::MiddleButton)};
}

int ButtonNumber(Qt::MouseButton button) {
    return button == Qt::LeftButton ? 1 : button == Qt::RightButton ? 2 : button == Qt::MiddleButton ? 3 : 0;
}

} // namespace

std::unique_ptr<QMouseEvent> EventFor(const QWidget& other, const QMouseEvent& event) {
    const QPointF screen = event.globalPosition();
    auto moved = std::make_unique<QMouseEvent>(event.type(), other.mapFromGlobal(screen), screen,
                                               event.button(), event.buttons(), event.modifiers());
    moved->setTimestamp(event.timestamp());
    return moved;
}

void SetWindowUnit(WindowUnit unit) {
    windowUnit = unit;
}

WindowWidget::WindowWidget(Window& top, QWidget* parent, Qt::WindowFlags flags, bool isEmbedded)
    : QWidget(parent, flags), top_(top.handle), isEmbedded_(isEmbedded), unit_(windowUnit), queue_(*this) {
    static const bool isFirst = (InstallAccessibility(), HoldQtBack(), true);
    (void)isFirst;
    setAttribute(Qt::WA_OpaquePaintEvent);
    setAttribute(Qt::WA_InputMethodEnabled);
    setAttribute(Qt::WA_NoMouseReplay);
    // An open list leaves the focus where it is, also when it is clicked.
    setFocusPolicy(windowType() == Qt::Popup ? Qt::NoFocus : Qt::StrongFocus);
    setMouseTracking(true);

    QImage image(1, 1, QImage::Format_RGB32);
    image.fill(Qt::white);
    if (unit_ == WindowUnit::QtUnit) image.setDevicePixelRatio(devicePixelRatioF());
    surface_ = std::make_shared<Surface>(std::move(image));
    surface_->onChanged = [this](const QRect& area) {
        const double ratio = Ratio();
        update(QRectF(area.x() / ratio, area.y() / ratio, area.width() / ratio, area.height() / ratio)
                   .toAlignedRect());
    };
}

WindowWidget::~WindowWidget() {
    if (top_) DestroyWindow(top_);
    if (const WindowPtr window = FindWindow(top_)) window->host = nullptr; // it is being destroyed further up
    surface_->onChanged = nullptr;
}

void WindowWidget::CreateFor(Window& top) {
    const WindowPtr owner = FindWindow(top.owner);
    QWidget* above = owner ? owner->host : nullptr;
    top.host = new WindowWidget(top, above, DesktopFlags(top), false);
    top.host->setWindowTitle(ToQString(top.text));
    top.host->FollowWindow();
}

void WindowWidget::LetGo() {
    if (windowType() != Qt::Popup && !isEmbedded_ && isVisible()) ResumeInput(false);
    heir_ = isEmbedded_ ? nullptr : queue_.HandOverKeys();
    top_ = {};
    surface_->onChanged = nullptr;
    // Widgets take their children along, also those that are still in use.
    for (WindowWidget* owned : OwnedWidgets()) {
        owned->setParent(nullptr);
        owned->EndHandOver(); // to a widget that goes itself
    }
    ++uses_;
    const bool isList = windowType() == Qt::Popup;
    if (!heir_ || (!isList && !isActiveWindow())) return Leave();
    // A desktop loses the keys that come after a window has gone and before it has chosen the next one, and
    // those that it has already sent there.
    isHandingOver_ = true;
    isList ? hide() : heir_->activateWindow();
    QTimer::singleShot(longestHandOverMs, this, [this] { EndHandOver(); });
}

void WindowWidget::EndHandOver() {
    if (std::exchange(isHandingOver_, false)) Leave();
}

void WindowWidget::Leave() {
    Hide();
    if (!isEmbedded_ && parentWidget()) setParent(nullptr);
    if (--uses_ == 0) deleteLater();
}

// What the desktop has not shown yet could still come, and stay on the screen as a dead window.
void WindowWidget::Hide() {
    const bool isOnItsWay = isVisible() && !testAttribute(Qt::WA_Mapped);
    hide();
    if (isOnItsWay && windowHandle()) windowHandle()->destroy();
}

void WindowWidget::Show(bool on) {
    const InUse use(*this);
    const bool isWindow = windowType() != Qt::Popup && !isEmbedded_;
    if (on && isWindow) InterruptInput(false);
    if (!on && isWindow && isVisible()) ResumeInput(false);
    on ? setVisible(true) : Hide();
}

// Qt closes open lists before it shows another window, again and again until they are hidden. So the list is
// hidden at once, whatever its procedure does and however long the gate stays closed.
void WindowWidget::CloseList() {
    hide();
    ShowWindow(top_, false);
    queue_.Take(Input::Of(Input::Dismissed));
}

double WindowWidget::Ratio() const {
    return unit_ == WindowUnit::Pixel ? devicePixelRatioF() : 1;
}

QPoint WindowWidget::PlaceOnScreen() const {
    return (QPointF(mapToGlobal(QPoint(0, 0))) * Ratio()).toPoint();
}

// Without the desktop's frame, which is higher than wide by the caption only.
QRect WindowWidget::PlaceFor(const Window& window) const {
    const QPoint corner = CornerOnSurface(window);
    const QPointF place(window.place.left - corner.x(), window.place.top - corner.y());
    const QSizeF size(window.place.Width() + 2 * corner.x(), window.place.Height() + corner.x() + corner.y());
    return QRect((place / Ratio()).toPoint(), (size / Ratio()).toSize().expandedTo(QSize(1, 1)));
}

void WindowWidget::FollowWindow() {
    const WindowPtr window = FindWindow(top_);
    if (!window) return;
    const InUse use(*this);
    const QRect place = PlaceFor(*window);
    if (isEmbedded_) return resize(place.size());
    if (!window->Has(WS_THICKFRAME)) setFixedSize(place.size());
    setGeometry(place);
}

void WindowWidget::FitSurface() {
    const WindowPtr window = FindWindow(top_);
    if (!window) return;
    const QPoint corner = CornerOnSurface(*window);
    surface_->Resize(window->place.Width() + 2 * corner.x(),
                     window->place.Height() + corner.x() + corner.y());
}

// The desktop or a layout changed the widget. What only rounding makes different stays.
void WindowWidget::FollowWidget() {
    const WindowPtr window = FindWindow(top_);
    if (!window) return;
    const QPoint corner = CornerOnSurface(*window);
    const QRect expected = PlaceFor(*window), now = geometry();
    RECT place = window->place;
    if (now.size() != expected.size()) {
        const QSize size = (QSizeF(now.size()) * Ratio()).toSize();
        place.right = place.left + size.width() - 2 * corner.x();
        place.bottom = place.top + size.height() - corner.x() - corner.y();
    }
    if (!isEmbedded_ && now.topLeft() != expected.topLeft()) {
        const QPoint moved = (QPointF(now.topLeft()) * Ratio()).toPoint() + corner;
        place = place.MovedBy(moved.x() - place.left, moved.y() - place.top);
    }
    PlaceWindow(*window, place, true);
}

void WindowWidget::SchedulePaint() {
    if (isPaintPending_ || !top_) return;
    isPaintPending_ = true;
    // After everything that is posted already.
    QCoreApplication::postEvent(this, new QEvent(paintPass), Qt::LowEventPriority);
}

void WindowWidget::Paint() {
    const WindowPtr window = FindWindow(top_);
    if (!window || isPainting_) return;
    const GatePass pass(top_);
    if (pass) {
        PaintNow();
    } else {
        isPaintPending_ = true;
        QTimer::singleShot(handOverRetryMs, this, [this] {
            isPaintPending_ = false;
            SchedulePaint();
        });
    }
}

void WindowWidget::PaintNow() {
    const WindowPtr window = FindWindow(top_);
    if (!window || isPainting_) return;
    const InUse use(*this);
    const QPointer<WindowWidget> alive(this);
    isPainting_ = true;
    PaintTree(*window);
    if (!alive) return;
    isPainting_ = false;
    if (HasOldParts(*window)) SchedulePaint(); // a handler made something invalid again
}

void WindowWidget::CopySurface(const QRegion& area) {
    QPainter painter(this);
    painter.setClipRegion(area);
    const double ratio = Ratio();
    painter.scale(1 / ratio, 1 / ratio);
    painter.drawImage(0, 0, surface_->Image());
}

Input WindowWidget::ReadMouse(const QMouseEvent& event) const {
    Input input;
    input.stamp = static_cast<uint32_t>(event.timestamp()); // as keys have it; that of a finger is signed
    input.kind = event.type() == QEvent::MouseButtonPress      ? Input::Press
                 : event.type() == QEvent::MouseButtonRelease  ? Input::Release
                 : event.type() == QEvent::MouseButtonDblClick ? Input::DoubleClick
                                                               : Input::Move;
    input.held = HeldWith(event.modifiers(), event.buttons());
    input.place = (event.position() * Ratio()).toPoint();
    input.screen = (event.globalPosition() * Ratio()).toPoint();
    input.button = ButtonNumber(event.button());
    return input;
}

void WindowWidget::TakeMouse(const QMouseEvent& event) {
    if (HandsToOwner(event)) return;
    Input input = ReadMouse(event);
    if (input.kind == Input::Move || input.button) queue_.Take(std::move(input));
}

// A tap beside an open list waits with the keys of its owner, since those behind it go where it leads. It
// goes there as a whole: Qt would lose the release if the list closed before.
bool WindowWidget::HandsToOwner(const QMouseEvent& event) {
    auto* owner = windowType() == Qt::Popup ? dynamic_cast<WindowWidget*>(parentWidget()) : nullptr;
    if (!owner) return false;
    if (event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick)
        pressBeside_ = rect().contains(event.position().toPoint()) ? nullptr : EventFor(*owner, event);
    if (!pressBeside_ || event.type() != QEvent::MouseButtonRelease) return pressBeside_ != nullptr;
    QCoreApplication::postEvent(
        owner, EventFor(*owner, event).release()); // first, for who waits for it during the press
    Input press = owner->ReadMouse(*std::exchange(pressBeside_, nullptr));
    press.closedList = top_;
    owner->queue_.Take(std::move(press));
    return true;
}

bool WindowWidget::LeadsTyping(const QMouseEvent& press) {
    const WindowPtr top = FindWindow(top_);
    if (!top || !IsUsable(*top)) return false; // a dialog is open above it
    Input input = ReadMouse(press);
    input.touched = WindowUnder(*this, input.place);
    const InputGuard* guard = queue_.Guard();
    return input.button == 1 && guard && guard->LeadsTyping(input);
}

// A touch pad tells many small parts of a step, and windows scroll a whole line for every message.
void WindowWidget::TakeWheel(QWheelEvent& event) {
    constexpr int step = QWheelEvent::DefaultDeltasPerStep;
    wheelRest_ += event.angleDelta().y();
    Input input;
    input.kind = Input::Wheel;
    input.stamp = event.timestamp();
    input.held = HeldWith(event.modifiers(), event.buttons());
    input.place = (event.position() * Ratio()).toPoint();
    input.screen = (event.globalPosition() * Ratio()).toPoint();
    input.wheel = wheelRest_ / step * step;
    wheelRest_ -= input.wheel;
    if (input.wheel) queue_.Take(std::move(input));
}

QVariant WindowWidget::inputMethodQuery(Qt::InputMethodQuery query) const {
    const QVariant answer = AnswerImeQuery(top_, query);
    if (!answer.isValid()) return QWidget::inputMethodQuery(query);
    const WindowPtr focus = FindWindow(GetFocus());
    if (!focus || !answer.canConvert<QRectF>()) return answer;
    const QRectF place = answer.toRectF().translated(ClientOnSurface(*focus));
    return QRectF(place.topLeft() / Ratio(), place.size() / Ratio());
}

std::vector<WindowWidget*> WindowWidget::OwnedWidgets() const {
    std::vector<WindowWidget*> owned;
    for (QObject* child : children()) {
        if (auto* widget = dynamic_cast<WindowWidget*>(child)) owned.push_back(widget);
    }
    return owned;
}

std::vector<HWND> WindowWidget::OwnedWindows() const {
    std::vector<HWND> owned;
    for (const WindowWidget* widget : OwnedWidgets()) owned.push_back(widget->Top());
    return owned;
}

// An open list leaves the keys to its owner's field, so that they stay in order when it closes.
InputQueue& WindowWidget::QueueOfKeys() {
    auto* owner = windowType() == Qt::Popup ? dynamic_cast<WindowWidget*>(parentWidget()) : nullptr;
    WindowWidget* receiver = owner ? owner : heir_.data();
    return receiver ? receiver->QueueOfKeys() : queue_;
}

bool WindowWidget::HandleWindowEvent(QEvent& event) {
    // Later, since Qt is in the middle of changing windows.
    if (isHandingOver_ && event.type() == QEvent::WindowDeactivate)
        QTimer::singleShot(0, this, [this] { EndHandOver(); });
    const WindowPtr window = FindWindow(top_);
    if (!window) return false;
    switch (event.type()) {
    // Qt tells the input method where the widget lies, for the window with its proposals.
    case QEvent::Resize:
    case QEvent::Move: FollowWidget(); return false;
    case QEvent::WindowActivate: queue_.Take(Input::Of(Input::Activated)); return false;
    case QEvent::WindowDeactivate: queue_.Take(Input::Of(Input::Deactivated)); return false;
    case QEvent::FocusIn: queue_.Take(Input::Of(Input::GotFocus)); return false;
    case QEvent::FocusOut: {
        const Qt::FocusReason reason = static_cast<QFocusEvent&>(event).reason();
        if (reason != Qt::PopupFocusReason && reason != Qt::MenuBarFocusReason) {
            queue_.Take(Input::Of(Input::LostFocus));
        }
        return true;
    }
    case QEvent::Close:
        if (isEmbedded_) return false;
        if (windowType() == Qt::Popup) {
            CloseList();
            return true;
        }
        queue_.Take(Input::Of(Input::Close));
        event.setAccepted(!IsWindow(window->handle));
        return true;
    default: return false;
    }
}

bool WindowWidget::event(QEvent* event) {
    const InUse use(*this);
    if (event->type() == paintPass) {
        isPaintPending_ = false;
        Paint();
        return true;
    }
    switch (event->type()) {
    case QEvent::Paint: CopySurface(static_cast<QPaintEvent*>(event)->region()); return true;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove: TakeMouse(static_cast<QMouseEvent&>(*event)); return true;
    case QEvent::Wheel: TakeWheel(static_cast<QWheelEvent&>(*event)); return true;
    case QEvent::ContextMenu: return true; // made from the right button
    case QEvent::KeyPress:
    case QEvent::KeyRelease: // Tab and Alt included, which QWidget would keep for itself
        event->accept();
        QueueOfKeys().Take(TakeKey(static_cast<QKeyEvent&>(*event)));
        return true;
    case QEvent::InputMethod:
        event->accept();
        if (!IsResettingInputMethod()) QueueOfKeys().Take(TakeWord(static_cast<QInputMethodEvent&>(*event)));
        return true;
    default: return HandleWindowEvent(*event) || QWidget::event(event);
    }
}

} // namespace plat
