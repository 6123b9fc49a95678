// Shows bytes sixteen to a line, and moves a caret and a selection through them. CBinaryEdit changes them.
#pragma once

#include "designer/editor/viewers/edited_bytes.h"
#include "designer/editor/viewers/hex_layout.h"

#include <QAbstractScrollArea>
#include <QKeyEvent>
#include <QTimer>
#include <algorithm>

class HexView : public QAbstractScrollArea {
    Q_OBJECT

public:
    HexView();

    int64_t GetCaret() const { return caret_; }
    void SetCaret(int64_t position, bool extends = false); // clamped, and scrolled into view
    void Select(int64_t anchor, int64_t caret);

    bool HasSelection() const { return anchor_.has_value(); }
    int64_t SelectionBegin() const { return std::min(caret_, anchor_.value_or(caret_)); }
    int64_t SelectionLength() const { return std::abs(caret_ - anchor_.value_or(caret_)); }

    void SetFont(QFont font, double points);

Q_SIGNALS:
    void CaretPlaced();

protected:
    void FollowData();
    bool MoveByKey(const QKeyEvent& event); // false for other keys

    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent*) override { FitScrollBars(); }
    void scrollContentsBy(int dx, int dy) override;
    void focusInEvent(QFocusEvent* event) override;
    bool focusNextPrevChild(bool) override { return false; } // Tab changes the column
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

    EditedBytes bytes_;
    HexColumn column_ = HexColumn::Values;
    bool inserts_ = false;
    bool awaitsSecondDigit_ = false;

private:
    HexLayout Layout() const { return {QFontMetrics(font_), bytes_.Size()}; }
    int PageLines() const;
    int64_t FirstByte() const;
    int LeftPixels() const;
    void FitScrollBars();
    void ShowCaret();
    int64_t PositionAt(QPoint point, bool* isHit = nullptr);
    void DragTo(QPoint point);
    void ScrollTowardsPointer();
    void PaintSelection(QPainter& painter, const HexLayout& layout, int rows) const;
    void PaintCaret(QPainter& painter, const HexLayout& layout) const;

    QFont font_;
    int64_t caret_ = 0;
    std::optional<int64_t> anchor_; // the selection's other end
    std::optional<QPoint> dragPoint_;
    QTimer autoScroll_;
};
