#include "designer/editor/viewers/hex_view.h"

#include <QKeyEvent>
#include <QPainter>
#include <QPainterPath>
#include <QScrollBar>
#include <algorithm>

namespace {

constexpr int lineBytes = HexLayout::bytesPerLine;
constexpr int autoScrollMilliseconds = 100;
constexpr double smallestFont = 1, largestFont = 50;

} // namespace

HexView::HexView() {
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::StrongFocus);
    viewport()->setBackgroundRole(QPalette::Base);
    autoScroll_.setInterval(autoScrollMilliseconds);
    connect(&autoScroll_, &QTimer::timeout, this, &HexView::ScrollTowardsPointer);
}

void HexView::SetFont(QFont font, double points) {
    font.setPointSizeF(std::clamp(points, smallestFont, largestFont));
    font_ = font;
    FitScrollBars();
    viewport()->update();
}

int HexView::PageLines() const {
    return std::max(viewport()->height() / Layout().Cell().height() - 1, 1);
}

int64_t HexView::FirstByte() const {
    return int64_t{verticalScrollBar()->value()} * lineBytes;
}

int HexView::LeftPixels() const {
    return horizontalScrollBar()->value() * Layout().Cell().width();
}

void HexView::FitScrollBars() {
    const HexLayout layout = Layout();
    const int columns = viewport()->width() / layout.Cell().width();
    horizontalScrollBar()->setPageStep(columns);
    horizontalScrollBar()->setMaximum(std::max(layout.Columns() - columns, 0));
    verticalScrollBar()->setPageStep(PageLines());
    verticalScrollBar()->setMaximum(
        std::max(static_cast<int>(bytes_.Size() / lineBytes) + 1 - PageLines(), 0));
}

void HexView::FollowData() {
    caret_ = std::min(caret_, bytes_.Size());
    if (anchor_) anchor_ = std::min(*anchor_, bytes_.Size());
    if (anchor_ == caret_) anchor_.reset();
    FitScrollBars();
    viewport()->update();
}

void HexView::ShowCaret() {
    const auto line = static_cast<int>(caret_ / lineBytes);
    verticalScrollBar()->setValue(std::clamp(verticalScrollBar()->value(), line + 1 - PageLines(), line));
}

void HexView::SetCaret(int64_t position, bool extends) {
    Select(extends ? anchor_.value_or(caret_) : position, position);
    ShowCaret();
}

void HexView::Select(int64_t anchor, int64_t caret) {
    anchor_ = std::max<int64_t>(anchor, 0);
    caret_ = std::max<int64_t>(caret, 0);
    awaitsSecondDigit_ = false;
    FollowData();
    Q_EMIT CaretPlaced();
}

bool HexView::MoveByKey(const QKeyEvent& event) {
    const bool isFar = event.modifiers() & Qt::ControlModifier;
    const int64_t lineStart = caret_ - caret_ % lineBytes, page = int64_t{PageLines()} * lineBytes;
    const std::pair<int, int64_t> moves[] = {{Qt::Key_Left, caret_ - 1},
                                             {Qt::Key_Right, caret_ + 1},
                                             {Qt::Key_Up, caret_ - lineBytes},
                                             {Qt::Key_Down, caret_ + lineBytes},
                                             {Qt::Key_Home, isFar ? 0 : lineStart},
                                             {Qt::Key_End, isFar ? bytes_.Size() : lineStart + lineBytes - 1},
                                             {Qt::Key_PageUp, caret_ - page},
                                             {Qt::Key_PageDown, caret_ + page}};
    const auto* move = std::ranges::find(moves, event.key(), &std::pair<int, int64_t>::first);
    if (move == std::end(moves)) return false;
    if (event.key() == Qt::Key_PageUp) verticalScrollBar()->triggerAction(QScrollBar::SliderPageStepSub);
    if (event.key() == Qt::Key_PageDown) verticalScrollBar()->triggerAction(QScrollBar::SliderPageStepAdd);
    SetCaret(move->second, event.modifiers() & Qt::ShiftModifier);
    return true;
}

void HexView::paintEvent(QPaintEvent*) {
    const HexLayout layout = Layout();
    const HexColors colors = HexColors::On(palette().base().color(), palette().text().color());
    const int rows = PageLines() + 1;
    QPainter painter(viewport());
    painter.setFont(font_);
    painter.translate(-LeftPixels(), 0);
    layout.DrawHeader(painter, colors);
    layout.DrawLines(painter, bytes_.Data(), FirstByte(), rows, colors);
    if (HasSelection())
        PaintSelection(painter, layout, rows);
    else if (hasFocus())
        PaintCaret(painter, layout);
}

void HexView::PaintSelection(QPainter& painter, const HexLayout& layout, int rows) const {
    const int64_t begin = SelectionBegin() - FirstByte();
    const auto regionOf = [&](HexColumn column) {
        return layout.RegionOf(column, begin, begin + SelectionLength(), rows);
    };
    QPainterPath outline;
    outline.addRegion(regionOf(column_ == HexColumn::Values ? HexColumn::Characters : HexColumn::Values));
    painter.setPen(palette().highlight().color());
    painter.drawPath(outline.simplified());

    const QRegion active = regionOf(column_);
    const QColor ink = palette().highlightedText().color();
    painter.setClipRegion(active);
    painter.fillRect(active.boundingRect(), palette().highlight());
    layout.DrawLines(painter, bytes_.Data(), FirstByte(), rows, {ink, ink, ink});
}

void HexView::PaintCaret(QPainter& painter, const HexLayout& layout) const {
    const int64_t place = caret_ - FirstByte();
    if (place < 0 || place / lineBytes > PageLines()) return;
    QRect bar = layout.ByteRect(column_, static_cast<int>(place / lineBytes) + 1,
                                static_cast<int>(place % lineBytes));
    bar.setWidth(inserts_ ? 2 : layout.Cell().width());
    painter.setCompositionMode(QPainter::CompositionMode_Difference);
    painter.fillRect(bar, Qt::white);
}

void HexView::scrollContentsBy(int, int dy) {
    if (dy != 0) awaitsSecondDigit_ = false;
    viewport()->update();
}

void HexView::focusInEvent(QFocusEvent* event) {
    QAbstractScrollArea::focusInEvent(event);
    Q_EMIT CaretPlaced();
}

// A column that is hit becomes the active one.
int64_t HexView::PositionAt(QPoint point, bool* isHit) {
    const HexLayout layout = Layout();
    const int row = point.y() / layout.Cell().height();
    const HexLayout::Hit hit = layout.HitTest(point.x() + LeftPixels());
    if (row > 0 && hit.column) column_ = *hit.column;
    if (isHit) *isHit = row > 0 && hit.column;
    const int line = std::clamp(row - 1, 0, PageLines());
    return std::min(FirstByte() + int64_t{line} * lineBytes + hit.byte, bytes_.Size());
}

void HexView::mousePressEvent(QMouseEvent* event) {
    const bool isLeft = event->button() == Qt::LeftButton;
    if (!isLeft && (event->button() != Qt::RightButton || HasSelection())) return;
    if (isLeft && (event->modifiers() & Qt::ShiftModifier)) return DragTo(event->pos());
    bool isHit = false;
    const int64_t position = PositionAt(event->pos(), &isHit);
    Select(isHit ? position : caret_, isHit ? position : caret_);
    if (isLeft && isHit) dragPoint_ = event->pos();
}

void HexView::DragTo(QPoint point) {
    dragPoint_ = point;
    Select(PositionAt(point), caret_);
}

void HexView::mouseMoveEvent(QMouseEvent* event) {
    if (!dragPoint_) return;
    DragTo(event->pos());
    if (!autoScroll_.isActive()) autoScroll_.start();
}

void HexView::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    dragPoint_.reset();
    autoScroll_.stop();
}

void HexView::ScrollTowardsPointer() {
    const QSize cell = Layout().Cell();
    const QPoint point = *dragPoint_;
    const int down = (point.y() > viewport()->height() - cell.height()) - (point.y() < cell.height());
    const int right = (point.x() > viewport()->width() - cell.height()) - (point.x() < cell.width());
    if (down == 0 && right == 0) autoScroll_.stop();
    QScrollBar* bar = down != 0 ? verticalScrollBar() : horizontalScrollBar();
    bar->setValue(bar->value() + (down != 0 ? down : right));
    DragTo(point);
}

void HexView::wheelEvent(QWheelEvent* event) {
    if (event->modifiers() & Qt::ControlModifier)
        SetFont(font_, font_.pointSizeF() + event->angleDelta().y() / 100.0);
    else
        QAbstractScrollArea::wheelEvent(event);
}
