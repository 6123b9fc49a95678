#include "designer/formdesign/properties/color_swatches.h"

#include "designer/base/settings/designer_settings.h"
#include "designer/formdesign/design_objects.h"
#include "engine/display/drawing/palette_table.h"
#include "platform/ui/services/system.h"

#include <QKeyEvent>
#include <QPainter>
#include <QToolTip>

namespace {

QPoint CellOf(int number) {
    using namespace PaletteTable;
    constexpr int pureShades = 9; // a gap follows them
    if (number <= namedColors) return {0, number};
    if (number <= firstShade) return {1, number - namedColors - 1};
    const int column = (number - firstShade - 1) / shades, shade = (number - firstShade - 1) % shades;
    if (column == std::ssize(hues)) return {column + 2, 2 * shade};
    return {column + 2, shade + 1 + (shade >= pureShades)};
}

} // namespace

ColorList MakeColorList(std::span<const uint32_t> palette) {
    ColorList colors = {{{}, ColorFromReference(int(plat::GetSysColor(plat::COLOR_WINDOW))), CellOf(0)}};
    for (const uint32_t color : palette) {
        const int number = int(colors.size());
        colors.push_back({QString::number(number), QColor(color), CellOf(number)});
    }
    for (const OzrConstantEntry& named : PaletteTable::names)
        colors.at(size_t(named.integer)).name = named.name;
    return colors;
}

std::optional<int> NumberOfName(const ColorList& colors, const QString& name) {
    const auto found = std::ranges::find(colors, name, &COLORS::name);
    return found == colors.end() ? std::nullopt : std::optional(int(found - colors.begin()));
}

ColorSwatches::ColorSwatches() {
    setObjectName("design.swatches");
    setFocusPolicy(Qt::StrongFocus);
}

QSize ColorSwatches::sizeHint() const {
    return QSize(columns, rows) * 16;
}

void ColorSwatches::SetColors(ColorList colors) {
    colors_ = std::move(colors);
    update();
}

void ColorSwatches::Mark(int number) {
    marked_ = number >= 0 && number < std::ssize(colors_) ? number : -1;
    if (marked_ >= 0) cursor_ = marked_;
    update();
}

// In a flat pane the grid lies on its side, or its cells would be mere lines.
QPoint ColorSwatches::Turned(QPoint cell) const {
    return width() > height() ? cell.transposed() : cell;
}

QRect ColorSwatches::RectOf(int number) const {
    const QPoint cell = Turned(colors_[size_t(number)].cell), count = Turned({columns, rows});
    const auto corner = [&](QPoint at) {
        return QPoint(at.x() * width() / count.x(), at.y() * height() / count.y());
    };
    return {corner(cell), corner(cell + QPoint(1, 1)) - QPoint(1, 1)};
}

int ColorSwatches::NumberAt(QPoint point) const {
    for (int number = 0; number < std::ssize(colors_); number++)
        if (RectOf(number).contains(point)) return number;
    return -1;
}

void ColorSwatches::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    // Rings of one pixel each, from the outside, around the colour.
    const auto paint = [&](int number, std::initializer_list<QColor> rings) {
        QRect rect = RectOf(number);
        for (const QColor& ring : rings) {
            painter.fillRect(rect, ring);
            rect -= QMargins() + 1;
        }
        painter.fillRect(rect, colors_[size_t(number)].color);
    };
    for (int number = 0; number < std::ssize(colors_); number++)
        paint(number, {palette().color(QPalette::Mid)});
    if (hasFocus() && !colors_.empty()) paint(cursor_, {Qt::black, Qt::black, Qt::white});
    if (marked_ >= 0) paint(marked_, {Qt::red, Qt::red, Qt::white});
}

bool ColorSwatches::event(QEvent* event) {
    if (event->type() != QEvent::ToolTip) return QWidget::event(event);
    const auto& help = static_cast<QHelpEvent&>(*event);
    if (const int number = NumberAt(help.pos()); number >= 0)
        QToolTip::showText(help.globalPos(), QString("%1(%2)").arg(colors_[size_t(number)].name).arg(number),
                           this, RectOf(number));
    return true;
}

void ColorSwatches::mousePressEvent(QMouseEvent* event) {
    pressed_ = event->button() == Qt::LeftButton ? NumberAt(event->pos()) : -1;
    if (event->button() == Qt::RightButton && window()->windowType() == Qt::Popup) window()->close();
}

void ColorSwatches::mouseReleaseEvent(QMouseEvent* event) {
    const int number = std::exchange(pressed_, -1);
    if (number >= 0 && number == NumberAt(event->pos())) Q_EMIT Picked(QString(colors_[size_t(number)].name));
}

void ColorSwatches::keyPressEvent(QKeyEvent* event) {
    if (colors_.empty()) return event->ignore();
    if (IsEnterKey(*event) || event->key() == Qt::Key_Space)
        return Q_EMIT Picked(QString(colors_[size_t(cursor_)].name));
    switch (event->key()) {
    case Qt::Key_Left: return MoveCursor({-1, 0});
    case Qt::Key_Right: return MoveCursor({1, 0});
    case Qt::Key_Up: return MoveCursor({0, -1});
    case Qt::Key_Down: return MoveCursor({0, 1});
    default: return event->ignore();
    }
}

// Over the empty cells.
void ColorSwatches::MoveCursor(QPoint direction) {
    const QPoint step = Turned(direction);
    for (QPoint cell = colors_[size_t(cursor_)].cell + step; QRect(0, 0, columns, rows).contains(cell);
         cell += step) {
        const auto found = std::ranges::find(colors_, cell, &COLORS::cell);
        if (found == colors_.end()) continue;
        cursor_ = int(found - colors_.begin());
        return update();
    }
}
