#include "bench/forms/border_sheet.h"

#include "engine/display/drawing/image_draw.h"
#include "platform/ui/drawing/handles.h"
#include "platform/ui/services/system.h"

#include <QImage>

namespace {

void DrawBorders(plat::HDC dc) {
    const std::pair<int, int> shapes[] = {{BorderShape::Box, 0},
                                          {BorderShape::Round, 0},
                                          {BorderShape::Round, 16},
                                          {BorderShape::HorizontalLine, 0},
                                          {BorderShape::VerticalLine, 0}};
    for (int kind = BorderKind::Sunken; kind <= BorderKind::FlatRaised; kind++) {
        plat::RECT area = plat::RECT{10, 24, 62, 66}.MovedBy(kind * 60, 0);
        plat::TextOut(dc, area.left, 4, QString::number(kind).toStdU16String());
        for (const auto& [shape, radius] : shapes) {
            ImageDrawDisplay(dc).DrawBorder(area, shape, kind, radius);
            area = area.MovedBy(0, 50);
        }
    }
}

// Each placement in the three alignments.
void DrawPlacements(plat::HDC dc) {
    for (int i = 0; i < 27; i++) {
        const int placement = i % 9, alignment = i / 9 * 4;
        const plat::RECT area =
            plat::RECT{10, 280, 92, 345}.MovedBy((i / 9 * 3 + placement % 3) * 86, placement / 3 * 70);
        ImageDrawDisplay drawer(dc);
        drawer.SetBorderKind(BorderKind::Etched);
        drawer.DrawBorder(area, BorderShape::Box, BorderKind::Etched);
        auto [picture, caption] = drawer.DrawContent(area, {24, 24}, {placement, alignment}, u"Caption");
        plat::FillRect(dc, picture, plat::RGB(90, 170, 250));
        if (alignment == 8) drawer.DrawInactiveOverlay(picture);
        plat::DrawText(dc, u"Caption", caption, plat::DT_WORDBREAK);
    }
}

} // namespace

bool WriteBorderSheet(const std::string& file) {
    const plat::SIZE size{796, 496};
    const plat::MemoryDc dc(nullptr, size);
    plat::FillRect(dc, {0, 0, size.cx, size.cy}, plat::GetSysColorBrush(plat::COLOR_BTNFACE));
    plat::SetBkMode(dc, plat::TRANSPARENT);
    DrawBorders(dc);
    DrawPlacements(dc);
    const std::vector<std::byte> rows = plat::GetDIBits(dc.Bitmap(), 24);
    const QImage sheet(reinterpret_cast<const uchar*>(rows.data()), size.cx, size.cy, QImage::Format_BGR888);
    return sheet.mirrored().save(QString::fromStdString(file));
}
