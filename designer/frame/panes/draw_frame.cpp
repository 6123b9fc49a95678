#include "designer/frame/panes/draw_frame.h"

#include "designer/base/texts/icons.h"
#include "designer/frame/panes/pane_caption.h"
#include "designer/frame/panes/pin_dock_bar.h"

#include <QApplication>
#include <QBoxLayout>
#include <QMainWindow>
#include <QMouseEvent>
#include <QStatusBar>
#include <QToolBar>
#include <algorithm>
#include <utility>

namespace {

constexpr int step = 32, stepMs = 10, edge = 5, leastDepth = 60, reachAround = 32;

} // namespace

CDrawFrame::CDrawFrame(QMainWindow& window, CPinDockBar& pane, Qt::DockWidgetArea side)
    : QFrame(&window),
      window_(window),
      pane_(pane),
      side_(side),
      caption_(new PaneCaption(Icon(pane.Kind().icon))),
      sheet_(new QWidget(this)) {
    setObjectName(pane.objectName() + ".slide");
    setFrameShape(StyledPanel);
    setAutoFillBackground(true);
    setCursor(IsAtSide() ? Qt::SplitHCursor : Qt::SplitVCursor);
    sheet_->setCursor(Qt::ArrowCursor);
    sheet_->setAttribute(Qt::WA_NoMousePropagation);
    auto* column = new QVBoxLayout(sheet_);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->setSizeConstraint(QLayout::SetNoConstraint);
    column->addWidget(caption_);
    column->addWidget(&pane.Body(), 1);
    caption_->SetPlace(PaneCaption::Place::SlidOut);
    caption_->SetTitle(pane.windowTitle());
    connect(&pane, &QWidget::windowTitleChanged, caption_, &PaneCaption::SetTitle);
    connect(&animation_, &QTimer::timeout, this, &CDrawFrame::Step);
    window.installEventFilter(this);
    hide();
}

// What the menu, the bars and the strips leave of the window.
QRect CDrawFrame::Room() const {
    QRect room = window_.rect();
    room.setTop(window_.menuWidget()->height());
    if (window_.statusBar()->isVisible()) room.setBottom(window_.statusBar()->y() - 1);
    for (QToolBar* bar : window_.findChildren<QToolBar*>(Qt::FindDirectChildrenOnly)) {
        if (!bar->isVisible() || bar->isFloating()) continue;
        const QRect place = bar->geometry();
        switch (window_.toolBarArea(bar)) {
        case Qt::TopToolBarArea: room.setTop(std::max(room.top(), place.bottom() + 1)); break;
        case Qt::LeftToolBarArea: room.setLeft(std::max(room.left(), place.right() + 1)); break;
        case Qt::RightToolBarArea: room.setRight(std::min(room.right(), place.left() - 1)); break;
        default: room.setBottom(std::min(room.bottom(), place.top() - 1));
        }
    }
    return room;
}

int CDrawFrame::FullDepth() const {
    const QRect room = Room();
    return std::max(leastDepth,
                    std::min(pane_.sizeDraw, (IsAtSide() ? room.width() : room.height()) - reachAround));
}

void CDrawFrame::Place() {
    QRect frame = Room();
    const int full = FullDepth(), inner = full - edge - 1;
    if (isOut_ && !animation_.isActive()) depth_ = full;
    const int before = depth_ - full + 1; // the part that has not come out yet lies behind the strip
    switch (side_) {
    case Qt::LeftDockWidgetArea:
        frame.setWidth(depth_);
        sheet_->setGeometry(before, 1, inner, frame.height() - 2);
        break;
    case Qt::RightDockWidgetArea:
        frame.setLeft(frame.right() + 1 - depth_);
        sheet_->setGeometry(edge, 1, inner, frame.height() - 2);
        break;
    case Qt::TopDockWidgetArea:
        frame.setHeight(depth_);
        sheet_->setGeometry(1, before, frame.width() - 2, inner);
        break;
    default:
        frame.setTop(frame.bottom() + 1 - depth_);
        sheet_->setGeometry(1, edge, frame.width() - 2, inner);
    }
    setGeometry(frame);
}

void CDrawFrame::SlideOut(bool isAnimated) {
    if (std::exchange(isOut_, true)) return;
    if (isAnimated)
        animation_.start(stepMs);
    else
        animation_.stop();
    Step();
    show();
    raise();
}

void CDrawFrame::SlideIn(bool isAnimated) {
    if (!std::exchange(isOut_, false)) return;
    if (isAnimated)
        animation_.start(stepMs);
    else
        depth_ = 0;
    Step();
}

void CDrawFrame::HoldUntilInput() {
    if (!std::exchange(isHeldUntilInput_, true)) qApp->installEventFilter(this);
}

void CDrawFrame::Step() {
    const int full = FullDepth();
    depth_ = std::clamp(depth_ + (isOut_ ? step : -step), 0, full);
    if (depth_ == (isOut_ ? full : 0)) animation_.stop();
    Place();
    if (depth_ == 0) hide();
}

bool CDrawFrame::IsHeldOut() const {
    const QRect near = rect().adjusted(-reachAround, -reachAround, reachAround, reachAround);
    const QRect reach = IsAtSide() ? QRect(near.left(), 0, near.width(), height())
                                   : QRect(0, near.top(), width(), near.height());
    // The window's own focus counts, so that a cell stays open behind a dialog or another program.
    return animation_.isActive() || isResizing_ || isHeldUntilInput_ || QApplication::activePopupWidget() ||
           isAncestorOf(window_.focusWidget()) || reach.contains(mapFromGlobal(QCursor::pos()));
}

bool CDrawFrame::eventFilter(QObject* receiver, QEvent* event) {
    if (receiver == &window_ && event->type() == QEvent::Resize && isVisible()) Place();
    const bool isClickElsewhere = event->type() == QEvent::MouseButtonPress && receiver->isWidgetType() &&
                                  !isAncestorOf(static_cast<QWidget*>(receiver));
    if (isHeldUntilInput_ && (event->type() == QEvent::KeyPress || isClickElsewhere)) {
        isHeldUntilInput_ = false;
        qApp->removeEventFilter(this);
    }
    return false;
}

void CDrawFrame::mousePressEvent(QMouseEvent* event) {
    isResizing_ = event->button() == Qt::LeftButton;
}

void CDrawFrame::mouseMoveEvent(QMouseEvent* event) {
    if (!isResizing_) return;
    const QPoint point = event->position().toPoint();
    const int along = IsAtSide() ? point.x() : point.y();
    const bool growsForward = side_ == Qt::LeftDockWidgetArea || side_ == Qt::TopDockWidgetArea;
    pane_.sizeDraw = std::max(leastDepth, (growsForward ? along : depth_ - along) + edge / 2);
    Place();
}

void CDrawFrame::mouseReleaseEvent(QMouseEvent*) {
    isResizing_ = false;
}
