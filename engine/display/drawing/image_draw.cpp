#include "engine/display/drawing/image_draw.h"

#include "engine/display/object/display_members.h"
#include "engine/display/picture/dib_image.h"
#include "platform/ui/drawing/handles.h"
#include "platform/ui/services/system.h"

#include <algorithm>

namespace {

enum Third { First, Middle, Last };
constexpr int thirds = 3;

int CellOf(int property, int otherwise) {
    return property >= Align::Near && property <= Align::Far ? property - Align::Near : otherwise;
}

// Along one direction: what picture and caption take, and where each of them begins.
struct Row {
    int picture, caption; // the picture's with gap and frame
    int lead;             // before a picture that comes last
};
struct Starts {
    int picture, caption;
};

Starts Centered(Row row) {
    return {std::max(row.caption - row.picture, 0) / 2, std::max(row.picture - row.caption, 0) / 2};
}

Starts Aligned(Row row, int column) {
    if (column == First) return {};
    if (column == Middle) return Centered(row);
    return {std::max(row.caption - row.picture, 0) + row.lead,
            row.caption < row.picture ? row.lead + row.picture - row.caption : 0};
}

Starts InTurn(Row row, int picturePlace) {
    if (picturePlace == First) return {0, row.picture};
    return {row.caption > 0 ? row.caption + row.lead : 0, 0};
}

int Shift(int third, int room, int block) {
    return third == First ? 0 : third == Middle ? (room - block) / 2 : room - block;
}

plat::RECT At(int x, int y, plat::SIZE size) {
    return {x, y, x + size.cx, y + size.cy};
}

} // namespace

ImageDrawBase::Cells ImageDrawBase::ResolveAlignment(int horizontalAlign, int verticalAlign,
                                                     int horizontalPlace, int verticalPlace,
                                                     bool centersByDefault) {
    const int standard = centersByDefault ? Middle : First;
    return {.placement = CellOf(verticalPlace, Middle) * thirds + CellOf(horizontalPlace, First),
            .alignment = CellOf(verticalAlign, standard) * thirds + CellOf(horizontalAlign, standard)};
}

plat::SIZE ImageDrawBase::FitImageSize(int mode, plat::SIZE picture, plat::SIZE room) {
    if (picture.cx <= 0 || picture.cy <= 0) return {};
    if (mode == 0) return picture;
    if (mode != 1) return room;
    if (int64_t(picture.cy) * room.cx > int64_t(room.cy) * picture.cx)
        return {static_cast<int>(int64_t(picture.cx) * room.cy / picture.cy), room.cy};
    return {room.cx, static_cast<int>(int64_t(picture.cy) * room.cx / picture.cx)};
}

int ImageDrawBase::SetBorderKind(int kind) {
    const bool isKnown = kind >= BorderKind::Sunken && kind <= BorderKind::FlatRaised;
    return borderWidth_ = !isKnown ? 0 : kind < BorderKind::Plain ? 2 : 1;
}

int ImageDrawBase::CaptionHeight(plat::TextView caption, const plat::RECT& outer) {
    plat::RECT measured = outer;
    return plat::DrawText(dc_, caption, measured, plat::DT_CALCRECT);
}

ImageDrawBase::Layout ImageDrawBase::DrawContent(const plat::RECT& outer, plat::SIZE picture, Cells cells,
                                                 plat::TextView caption, bool isFramed) {
    const int inset = std::max(borderWidth_, minimumInset);
    const plat::RECT inner{outer.left + inset, outer.top + inset, outer.right - inset, outer.bottom - inset};
    const plat::SIZE room{std::max(inner.Width(), 0), std::max(inner.Height(), 0)};
    picture = {std::min(picture.cx, room.cx), std::min(picture.cy, room.cy)};
    const bool hasPicture = picture.cx > 0 && picture.cy > 0;
    if (!hasPicture) picture = {};
    const int gap = hasPicture && !caption.empty() ? CaptionHeight(caption, outer) / 6 : 0;
    const int frame = hasPicture && isFramed ? borderWidth_ + 1 : 0;
    const plat::SIZE taken{picture.cx + gap + frame, picture.cy + gap + frame};

    // A framed picture cannot lie behind the caption; it stands above.
    const int column = cells.placement % thirds;
    const int row =
        isFramed && cells.placement == Middle * thirds + Middle ? First : cells.placement / thirds;
    const plat::SIZE text =
        MeasureCaption(caption, {column == Middle ? 0 : taken.cx, row == Middle ? 0 : taken.cy}, inner);
    const int lead = std::max(frame - 1, 0) + gap;
    const Row across{taken.cx, text.cx, lead}, down{taken.cy, text.cy, lead};
    const Starts x = column == Middle ? Aligned(across, cells.Column()) : InTurn(across, column);
    const Starts y = row == Middle ? Centered(down) : InTurn(down, row);

    const plat::RECT a = hasPicture ? At(x.picture, y.picture, picture) : plat::RECT();
    const plat::RECT b = At(x.caption, y.caption, text);
    const int width = std::max(a.right, b.right) - std::min(a.left, b.left);
    const int height = std::max(a.bottom, b.bottom) - std::min(a.top, b.top);
    const int dx = inner.left + Shift(cells.Column(), room.cx, width);
    const int dy = inner.top + Shift(cells.alignment / thirds, room.cy, height);
    const plat::RECT moved = a.MovedBy(dx, dy);
    const plat::RECT kept{std::max(moved.left, inner.left), std::max(moved.top, inner.top),
                          std::min(moved.right, inner.right), std::min(moved.bottom, inner.bottom)};
    return {hasPicture ? kept : plat::RECT(), b.MovedBy(dx, dy)};
}

bool ImageDrawBase::DrawDibImage(const DibImage& picture, const plat::RECT& area, bool isActive) const {
    if (!picture.Draw(dc_, area)) return false;
    if (!isActive) DrawInactiveOverlay(area);
    return true;
}

void ImageDrawBase::DrawInactiveOverlay(const plat::RECT& area) const {
    plat::DrawChecker(dc_, area, plat::GetSysColor(plat::COLOR_BTNHIGHLIGHT));
}

plat::SIZE ImageDrawDisplay::MeasureCaption(plat::TextView caption, plat::SIZE reserved,
                                            const plat::RECT& area) {
    const int width = std::min(MeasureTextWidth(dc_, caption), area.Width() - reserved.cx);
    const int highest = area.Height() - reserved.cy;
    if (width < 1 || highest < 1) return {};
    plat::UINT format = plat::DT_CALCRECT | plat::DT_WORDBREAK | plat::DT_EXPANDTABS;
    if (edition_ == Edition::Run || FirstCharFits(dc_, caption, width)) format |= plat::DT_EDITCONTROL;
    plat::RECT measured{0, area.top, width, area.bottom};
    const int height = plat::DrawText(dc_, caption, measured, format);
    if (measured.Width() < 2 || measured.Height() < 2) return {};
    return {width, std::min(height, highest)};
}

int ImageDrawDisplay::MeasureTextWidth(plat::HDC dc, plat::TextView text) {
    if (text.empty()) return 0;
    int widest = 0;
    for (size_t at = 0; at < text.size();) {
        const plat::TextView line = text.substr(at, text.find_first_of(u"\r\n", at) - at);
        widest = std::max(widest, plat::GetTextExtent(dc, line).cx);
        at += line.size() + 1;
    }
    return widest + 1;
}

bool ImageDrawDisplay::FirstCharFits(plat::HDC dc, plat::TextView text, int width) {
    if (text.empty()) return false;
    const bool isPair = text.size() > 1 && text[0] >= 0xD800 && text[0] < 0xDC00;
    return plat::GetTextExtent(dc, text.substr(0, isPair ? 2 : 1)).cx < width;
}
