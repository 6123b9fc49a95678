#include "designer/editor/viewers/image_editor.h"

#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "platform/ui/drawing/pictures.h"

#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <QToolBar>
#include <algorithm>

namespace {

constexpr int smallestStep = -30, largestStep = 9;
constexpr int linePixels = 8, notchPixels = 32, iconSize = 16;

constexpr std::pair<std::string_view, std::string_view> buttons[] = {
    {"image.zoomOut", "zoom-out"}, {"image.zoomIn", "zoom-in"}, {"image.actualSize", "zoom-actual"}};

} // namespace

CImageEditor::CImageEditor(IEditorHost& host) : host_(host), bar_(new QToolBar(this)) {
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::StrongFocus);
    viewport()->setMouseTracking(true);
    bar_->setIconSize({iconSize, iconSize});
    bar_->setAutoFillBackground(true);
    for (const auto& [command, icon] : buttons)
        bar_->addAction(Icon(icon), Tr(command), this, [this, name = command] { Execute(name); });
    setViewportMargins(0, bar_->sizeHint().height(), 0, 0);
    for (QScrollBar* bar : {horizontalScrollBar(), verticalScrollBar()}) bar->setSingleStep(linePixels);
}

void CImageEditor::SetContent(std::string content) {
    picture_ = plat::LoadPicture(std::as_bytes(std::span(content)));
    ShowActualSize();
}

QPoint CImageEditor::Scroll() const {
    return {horizontalScrollBar()->value(), verticalScrollBar()->value()};
}

void CImageEditor::ScrollTo(QPoint point) {
    horizontalScrollBar()->setValue(point.x());
    verticalScrollBar()->setValue(point.y());
}

void CImageEditor::ZoomTo(int step) {
    step_ = std::clamp(step, smallestStep, largestStep);
    FitScrollBars();
    viewport()->update();
    ReportStatus();
}

void CImageEditor::ShowActualSize() {
    ScrollTo({});
    ZoomTo(0);
}

void CImageEditor::FitScrollBars() {
    const QSize inner = viewport()->size(), hidden = (DisplaySize() - inner).expandedTo({0, 0});
    horizontalScrollBar()->setPageStep(inner.width());
    horizontalScrollBar()->setMaximum(hidden.width());
    verticalScrollBar()->setPageStep(inner.height());
    verticalScrollBar()->setMaximum(hidden.height());
}

void CImageEditor::ReportStatus() {
    const QPoint shown = pointer_ + Scroll();
    const bool isInside = QRect({}, DisplaySize()).contains(shown);
    host_.ShowStatus(PictureStatus{picture_.size(),
                                   isInside ? QPoint(Unzoomed(shown.x()), Unzoomed(shown.y())) : QPoint(),
                                   Zoomed(100)});
}

void CImageEditor::paintEvent(QPaintEvent* event) {
    QPainter painter(viewport());
    painter.fillRect(event->rect(), Qt::darkGray);
    painter.setPen(Qt::white);
    if (picture_.isNull()) painter.drawText(viewport()->rect(), Qt::AlignCenter, Tr("image.unreadable"));
    painter.setRenderHint(QPainter::SmoothPixmapTransform, step_ < 0);
    if (!DisplaySize().isEmpty()) painter.drawImage(QRect(-Scroll(), DisplaySize()), picture_);
}

void CImageEditor::resizeEvent(QResizeEvent*) {
    bar_->setGeometry(0, 0, viewport()->width(), bar_->sizeHint().height());
    FitScrollBars();
}

void CImageEditor::focusInEvent(QFocusEvent* event) {
    QAbstractScrollArea::focusInEvent(event);
    ReportStatus();
}

void CImageEditor::mousePressEvent(QMouseEvent* event) {
    pointer_ = event->pos();
    if (event->button() == Qt::MiddleButton && !isPanning_) ShowActualSize();
    if (event->button() != Qt::LeftButton) return;
    isPanning_ = true;
    viewport()->setCursor(Qt::SizeAllCursor);
}

void CImageEditor::mouseMoveEvent(QMouseEvent* event) {
    if (isPanning_) ScrollTo(Scroll() + pointer_ - event->pos());
    pointer_ = event->pos();
    ReportStatus();
}

void CImageEditor::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    isPanning_ = false;
    viewport()->unsetCursor();
}

void CImageEditor::wheelEvent(QWheelEvent* event) {
    constexpr int notch = QWheelEvent::DefaultDeltasPerStep;
    if (isPanning_ || (event->modifiers() & Qt::ShiftModifier)) return;
    if (event->modifiers() & Qt::ControlModifier) {
        wheelRest_ += event->angleDelta().y();
        ZoomTo(step_ + wheelRest_ / notch);
        wheelRest_ %= notch;
    } else {
        ScrollTo(Scroll() - event->angleDelta() * notchPixels / notch);
    }
}

std::optional<CommandState> CImageEditor::StateOf(std::string_view command) {
    return command.starts_with("image.") ? std::optional(CommandState{}) : std::nullopt;
}

void CImageEditor::Execute(std::string_view command) {
    if (command == "image.actualSize")
        ShowActualSize();
    else
        ZoomTo(step_ + (command == "image.zoomIn" ? 1 : -1));
}

int64_t CImageEditor::PrintPage(const PrintedPage& page) {
    QRect place({}, picture_.size().scaled(page.area.size(), Qt::KeepAspectRatio));
    place.moveCenter(page.area.center());
    if (page.isDrawn && !picture_.isNull()) page.painter.drawImage(place, picture_);
    return 0;
}
