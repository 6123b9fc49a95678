#pragma once

#include <QToolButton>
#include <array>

// Twenty colours; a new one takes the place of that which was not used for the longest time.
class RecentColors {
public:
    static constexpr size_t count = 20;

    RecentColors();
    const std::array<QColor, count>& Colors() const { return colors_; }
    void Use(const QColor& color);

private:
    std::array<QColor, count> colors_;
    std::array<int, count> ranks_; // 1: the latest
};

// Shows a colour, and offers the recent colours and any other.
class CColorBtn : public QToolButton {
    Q_OBJECT

public:
    explicit CColorBtn(QWidget* parent = nullptr);

    QColor Color() const { return color_; }
    void SetColor(const QColor& color);

private:
    void Choose();

    QColor color_;
};
