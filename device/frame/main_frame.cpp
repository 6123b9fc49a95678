#include "device/frame/main_frame.h"

#include "device/dialogs/device_texts.h"
#include "device/frame/density.h"
#include "device/frame/program_icon.h"
#include "device/frame/small_screen.h"
#include "platform/base/system/devicescreen.h"
#include "platform/ui/services/front_window.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/host.h"

#include <QAction>
#include <QApplication>
#include <QCloseEvent>
#include <QLayout>
#include <QMenu>
#include <QMenuBar>
#include <QStatusBar>
#include <QWindow>
#include <algorithm>
#include <map>

using namespace std::chrono_literals;

namespace {

using enum IFrameListener::Command;

struct MenuRow {
    Say menu, title;
    IFrameListener::Command command;
    bool hasLineAbove = false;
};
constexpr MenuRow menuRows[] = {
    {Say::FileMenu, Say::Login, Login},     {Say::FileMenu, Say::Open, Open},
    {Say::FileMenu, Say::Exit, Exit, true}, {Say::ViewMenu, Say::CacheItem, CacheSetup},
    {Say::ViewMenu, Say::AboutItem, About},
};

// For mouse and touch: neither a lone Alt nor a closed menu gives it the keyboard.
class MenuBar : public QMenuBar {
public:
    MenuBar(QWidget& parent, QWidget& heir) : QMenuBar(&parent), heir_(heir) {}

protected:
    bool eventFilter(QObject* watched, QEvent* event) override {
        return event->type() != QEvent::ShortcutOverride && QMenuBar::eventFilter(watched, event);
    }
    void focusInEvent(QFocusEvent* event) override {
        QMenuBar::focusInEvent(event);
        QTimer::singleShot(0, &heir_, [&heir = heir_] { heir.setFocus(); });
    }

private:
    QWidget& heir_;
};

} // namespace

MainFrame::MainFrame(const DeviceTexts& texts, IFrameListener& listener)
    : listener_(listener),
      view_(plat::CreateHost(this)),
      inBar_(new ActivityIndicator(this, false)),
      overView_(new ActivityIndicator(this, true)) {
    constexpr int iconSize = 64;
    setCentralWidget(plat::HostWidget(view_));
    setContextMenuPolicy(Qt::NoContextMenu);
    setWindowIcon(ProgramIcon(iconSize));
    SetTitle({});
    AddMenus(texts);
    statusBar()->setSizeGripEnabled(false);
    statusBar()->addWidget(inBar_);
    overView_->raise();

    const QSize view = ScaledSize(plat::DeviceScreen::Get().size);
    const QSize room = screen()->availableSize();
    if (SmallScreen::Is(*screen()) && FrameFor(view).boundedTo(room) != FrameFor(view)) {
        smallScreen_ = std::make_unique<SmallScreen>(*screen());
        SmallScreen::Fill(*this);
    } else {
        ResizeView(view);
    }
    centralWidget()->setFocus();
    connect(qApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        listener_.OnFrameState(state == Qt::ApplicationActive ? FrameState::Front : FrameState::Back);
    });
}

MainFrame::~MainFrame() {
    disconnect(qApp, nullptr, this, nullptr);
}

// Without keys of their own: Alt with a letter, and F10, belong to the application.
void MainFrame::AddMenus(const DeviceTexts& texts) {
    setMenuBar(new MenuBar(*this, *centralWidget()));
    menuBar()->setNativeMenuBar(false);
    std::map<Say, QMenu*> menus;
    for (const MenuRow& row : menuRows) {
        QMenu*& menu = menus[row.menu];
        if (!menu) {
            menu = menuBar()->addMenu(texts(row.menu));
            connect(menu, &QMenu::aboutToShow, this, [this] { FollowBusy(), busyWatch_.start(); });
            connect(menu, &QMenu::aboutToHide, &busyWatch_, &QTimer::stop);
        }
        if (row.hasLineAbove) menu->addSeparator();
        commands_.append(menu->addAction(texts(row.title)));
        // When the menu is gone: the command may open a dialog, or start another application.
        connect(
            commands_.last(), &QAction::triggered, this, [this, &row] { listener_.OnCommand(row.command); },
            Qt::QueuedConnection);
    }
    busyWatch_.setInterval(300ms);
    busyWatch_.callOnTimeout(this, [this] { FollowBusy(); });
}

// The way out stays open: a small screen has no other while a server does not answer.
void MainFrame::FollowBusy() {
    const bool isBusy = listener_.IsBusy();
    for (qsizetype i = 0; i < commands_.size(); i++)
        commands_[i]->setEnabled(!isBusy || menuRows[i].command == Exit);
}

int MainFrame::BarsHeight() const {
    const auto heightOf = [](const QWidget* bar) {
        return bar->isVisibleTo(bar->parentWidget()) ? bar->sizeHint().height() : 0;
    };
    return heightOf(menuBar()) + heightOf(statusBar());
}

double MainFrame::Resolution() const {
    return DensityOf(*screen()) * devicePixelRatioF();
}

QSize MainFrame::ScaledSize(plat::SIZE units) const {
    return (QSizeF(units.cx, units.cy) * DensityOf(*screen())).toSize();
}

QSize MainFrame::FrameFor(QSize view) const {
    return view + QSize(0, BarsHeight());
}

// What the desktop and the window's own title bar leave. Before a window manager has placed it, that bar is a
// guess.
QSize MainFrame::Room() const {
    const QMargins edges = isPlaced_ ? windowHandle()->frameMargins()
                                     : QMargins(0, style()->pixelMetric(QStyle::PM_TitleBarHeight), 0, 0);
    return screen()->availableGeometry().marginsRemoved(edges).size();
}

// Where height is missing, the form scrolls, and needs its whole width beside the scroll bar.
void MainFrame::ResizeView(QSize size) {
    wantedView_ = size;
    QSize frame = FrameFor(size);
    const QSize room = Room();
    if (frame.height() > room.height())
        frame.rwidth() += ScaledSize({plat::GetSystemMetrics(plat::SM_CXVSCROLL), 0}).width();
    fitted_ = frame.boundedTo(room);
    resize(fitted_);
}

plat::RECT MainFrame::PlaceOnScreen() const {
    const double ratio = devicePixelRatioF();
    const QRect place(mapToGlobal(QPoint(0, 0)) * ratio, size() * ratio);
    return {place.x(), place.y(), place.x() + place.width(), place.y() + place.height()};
}

void MainFrame::BringForward() {
    plat::BringToFront(*this);
}

void MainFrame::SetTitle(const QString& title) {
    setWindowTitle(title.isEmpty() ? QStringLiteral("yoxbrowser") : title);
}

// At once, so that the script which has asked finds the view's new size.
void MainFrame::ShowBars(int bars) {
    menuBar()->setVisible(bars & Bar::Command);
    statusBar()->setVisible(bars & Bar::Status);
    overView_->SetWanted(!(bars & Bar::Status));
    layout()->activate();
}

void MainFrame::AllowMinimizing(bool isAllowed) {
    if (FillsScreen() || windowFlags().testFlag(Qt::WindowMinimizeButtonHint) == isAllowed) return;
    const Qt::WindowFlags flags = (windowFlags() | Qt::CustomizeWindowHint) ^ Qt::WindowMinimizeButtonHint;
    overrideWindowFlags(flags); // setting them would hide the window
    if (windowHandle()) windowHandle()->setFlags(flags);
}

void MainFrame::SetSideways(bool isSideways) {
    if (std::exchange(isSideways_, isSideways) == isSideways) return;
    const QSize view = size() == fitted_ ? wantedView_ : centralWidget()->size();
    const QSize turned = fixedSizes_ ? ScaledSize((*fixedSizes_)[isSideways]) : view.transposed();
    setWindowState(Qt::WindowNoState);
    ResizeView(turned);
}

void MainFrame::SetActivity(unsigned activity) {
    for (ActivityIndicator* each : {inBar_, overView_}) each->SetActivity(activity);
}

void MainFrame::SetIndicatorSigns(unsigned signs) {
    for (ActivityIndicator* each : {inBar_, overView_}) each->SetSigns(signs);
}

// Window managers place it before they let it be seen, or soon after. One that takes long is not waited for.
void MainFrame::showEvent(QShowEvent* event) {
    QMainWindow::showEvent(event);
    if (isPlaced_) return;
    windowHandle()->installEventFilter(this);
    QTimer::singleShot(500ms, this, [this] { SetPlaced(); });
}

bool MainFrame::eventFilter(QObject* watched, QEvent* event) {
    if (watched == windowHandle() && event->type() == QEvent::Expose && windowHandle()->isExposed())
        QTimer::singleShot(pos().isNull() && !windowState() ? 20ms : 0ms, this, [this] { SetPlaced(); });
    return QMainWindow::eventFilter(watched, event);
}

void MainFrame::SetPlaced() {
    if (std::exchange(isPlaced_, true)) return;
    windowHandle()->removeEventFilter(this);
    const QSize lost = fitted_ - size(); // Qt 6.4 rounds a pixel away when it centres a window at 150 percent
    if (std::max(std::abs(lost.width()), std::abs(lost.height())) <= 1)
        ResizeView(wantedView_); // its title bar is known now
    if (onPlaced) onPlaced();
}

void MainFrame::closeEvent(QCloseEvent* event) {
    event->ignore();
    listener_.OnCommand(Exit);
}

void MainFrame::resizeEvent(QResizeEvent* event) {
    constexpr int offset = 6; // of its border, from the lower left corner
    QMainWindow::resizeEvent(event);
    overView_->move(offset, std::max(0, height() - offset - overView_->height()));
    TellStateSoon();
}

void MainFrame::changeEvent(QEvent* event) {
    QMainWindow::changeEvent(event);
    if (event->type() == QEvent::WindowStateChange) TellStateSoon();
}

// A window manager changes state and size one after the other; to a script that is one change.
void MainFrame::TellStateSoon() {
    if (!toldState_) return TellState(); // how it begins
    if (!std::exchange(isStateDue_, true)) QTimer::singleShot(100ms, this, [this] { TellState(); });
}

void MainFrame::TellState() {
    isStateDue_ = false;
    const int state = isMinimized()   ? FrameState::Minimized
                      : isMaximized() ? FrameState::Maximized
                                      : FrameState::Restored;
    const std::pair now(state, size());
    if (std::exchange(toldState_, now).value_or(now) != now) listener_.OnFrameState(state);
}
