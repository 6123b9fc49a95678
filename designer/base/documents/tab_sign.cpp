#include "designer/base/documents/tab_sign.h"

#include <QPainter>

TabSign::TabSign() {
    setFixedSize(12, 16);
    setAttribute(Qt::WA_TransparentForMouseEvents);
}

void TabSign::Show(bool isModified, bool isWriteProtected) {
    isModified_ = isModified;
    isWriteProtected_ = isWriteProtected;
    update();
}

void TabSign::paintEvent(QPaintEvent*) {
    constexpr QRectF dot(3, 5, 7, 7), body(2, 7, 8, 6), shackle(3.5, 3, 5, 8);
    constexpr QColor orange(0xE8, 0x78, 0x20); // seen on light and dark grounds
    const QColor ink = isModified_ ? orange : palette().color(QPalette::WindowText);
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(ink);
    if (!isWriteProtected_) {
        if (isModified_) painter.drawEllipse(dot);
        return;
    }
    painter.drawRoundedRect(body, 1, 1);
    painter.setPen(QPen(ink, 1.5));
    painter.drawArc(shackle, 0, 180 * 16);
}
