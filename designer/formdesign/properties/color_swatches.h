// The designer's colours, and the grid in which they are picked: in the colour pane, and below a colour's
// cell.
#pragma once

#include <QKeyEvent>
#include <QWidget>
#include <optional>
#include <span>
#include <vector>

struct COLORS {
    QString name; // as a script writes it
    QColor color;
    QPoint cell; // column and row
};

using ColorList = std::vector<COLORS>; // by their numbers

ColorList MakeColorList(std::span<const uint32_t> palette); // the project's, as RRGGBB, from number 1
std::optional<int> NumberOfName(const ColorList& colors, const QString& name);

class ColorSwatches : public QWidget {
    Q_OBJECT

public:
    static constexpr int columns = 9, rows = 17;

    ColorSwatches();

    void SetColors(ColorList colors);
    const ColorList& Colors() const { return colors_; }
    void Mark(int number); // -1: none
    QRect RectOf(int number) const;

    QSize sizeHint() const override;

Q_SIGNALS:
    void Picked(const QString& name);

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    int NumberAt(QPoint point) const; // -1: none
    QPoint Turned(QPoint cell) const;
    void MoveCursor(QPoint direction);

    ColorList colors_;
    int marked_ = -1;
    int cursor_ = 0; // of the keys
    int pressed_ = -1;
};
