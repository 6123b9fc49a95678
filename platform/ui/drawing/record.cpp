// Pictures that are kept as drawing steps.
#include "platform/ui/drawing/dc.h"

#include <QPicture>

namespace plat {

struct Record {
    QPicture steps;
    SIZE size;
};

HDC BeginRecord(int width, int height) {
    auto picture = std::make_unique<QPicture>();
    auto painter = std::make_unique<QPainter>(picture.get());
    auto* dc = new Dc(*painter);
    dc->record = std::move(picture);
    dc->ownPainter = std::move(painter);
    dc->recordSize = {width, height};
    return dc;
}

HRECORD EndRecord(HDC recorder) {
    const std::unique_ptr<QPicture> steps = std::move(recorder->record);
    const std::unique_ptr<QPainter> painter = std::move(recorder->ownPainter);
    const SIZE size = recorder->recordSize;
    DeleteDC(recorder);
    painter->end();
    return new Record{*steps, size};
}

// A replayed clip would replace the context's, so the steps go onto an empty picture first.
void PlayRecord(HDC dc, HRECORD record, const RECT& area) {
    const QRect box = ToBox(area);
    const QRect visible = box & dc->VisibleBox();
    QPainter* target = dc->Begin();
    if (!record || !target || visible.isEmpty() || record->size.cx <= 0 || record->size.cy <= 0) return;
    const double ratio = dc->Ratio();
    QImage picture((QSizeF(visible.size()) * ratio).toSize(), QImage::Format_ARGB32_Premultiplied);
    picture.fill(Qt::transparent);
    picture.setDevicePixelRatio(ratio);
    QPainter player(&picture);
    player.translate(box.topLeft() - visible.topLeft());
    player.scale(double(box.width()) / record->size.cx, double(box.height()) / record->size.cy);
    player.drawPicture(0, 0, record->steps);
    player.end();
    target->drawImage(visible.topLeft(), picture);
}

void DeleteObject(HRECORD record) {
    delete record;
}

} // namespace plat
