#include "device/frame/program_icon.h"

#include <QPainter>

QPixmap ProgramIcon(int size) {
    constexpr double units = 32;
    QPixmap picture(size, size);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(size / units, size / units);
    painter.setPen(Qt::NoPen);
    const auto draw = [&](QRgb color, const QRectF& area, double radius) {
        painter.setBrush(QColor(color));
        painter.drawRoundedRect(area, radius, radius);
    };
    draw(0x3333CC, {1, 1, 30, 30}, 6);
    draw(0xCCCCFF, {6, 7, 12, 3}, 1.5);
    draw(0xFFFFFF, {6, 12, 20, 6}, 1.5);
    draw(0xFFCC33, {16, 21, 10, 5}, 2.5);
    return picture;
}
