#include "designer/base/status_bar.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/texts.h"

void IStatusBar::SetStatusRect(const QRect& rectangle) {
    SetStatusTexts(Tr("status.point", rectangle.left(), rectangle.top()),
                   Tr("status.size", rectangle.width(), rectangle.height()), {});
}

void IStatusBar::SetStatusCaret(int line, int column, int position, unsigned character, int encoding) {
    SetStatusTexts(Tr("status.caret", line, column, position),
                   Tr("status.character", QString::asprintf("%04x", character), character),
                   EncodingName(encoding));
}

void IStatusBar::SetStatusImageInfo(QSize size, QPoint point, int zoomPercent) {
    SetStatusTexts(Tr("status.size", size.width(), size.height()), Tr("status.point", point.x(), point.y()),
                   QString::number(zoomPercent) + '%');
}
