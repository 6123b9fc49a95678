#include "engine/display/print/image_draw_print.h"

#include "engine/display/drawing/font_cache.h"
#include "engine/display/drawing/rectangles.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/text/codepage.h"

namespace {

int Or(int value, int otherwise) {
    return value != 0 ? value : otherwise;
}

// How much of its cell the em square of the screen's font takes.
double EmShareOf(const plat::LOGFONT& font) {
    const plat::OwnedDc dc(plat::CreateCompatibleDC(nullptr));
    plat::SelectObject(dc, plat::OwnedFont(plat::CreateFontIndirect(font)));
    const plat::TEXTMETRIC metrics = plat::GetTextMetrics(dc);
    return font.height > 0 ? double(metrics.height - metrics.internalLeading) / font.height : 1;
}

} // namespace

PrintedFont PrintedFont::Of(OzrDisplayObjectBase& object) {
    OzrContext& context = ContextOf(object);
    const int flags = object.IntegerOf(DisplayId::FontFace), kind = object.IntegerOf(DisplayId::FontKind),
              size = Or(object.IntegerOf(DisplayId::FontSize), usualSize);
    return {.face = context.GetFontFace(kind, flags),
            .size = size,
            .flags = flags,
            .points = size * EmShareOf(FontCache::Describe(context, kind, flags, size))};
}

ImageDrawPrint::ImageDrawPrint(SvgWriter& writer, OzrDisplayObjectBase& object, const LabelDrawParams& params)
    : writer_(writer),
      params_(params),
      box_(plat::RECT{0, 0, object.Width(), object.Height()}.MovedBy(params.place.x, params.place.y)),
      id_(writer.MakeUniqueId(object.Name())),
      corners_(params.isRound ? " rx=\"10\" ry=\"10\" " : ""),
      captionSize_{object.Width(), object.Height()} {
    constexpr int groupSize = 10;
    const int style = object.IntegerOf(DisplayId::BorderStyle);
    if (object.IntegerOf(DisplayId::Border)) borderKind_ = style;
    if (params.hasFrame) borderKind_ = BorderKind::Raised;
    if (const std::string dashes = FormatSvgDashes(style); !dashes.empty()) dashes_ = " " + dashes;

    const PrintedFont font = PrintedFont::Of(object);
    if (params.foreground || font.flags || font.size != groupSize || object.IntegerOf(DisplayId::FontKind))
        text_.fontStyle = font.Style(params.foreground);
    text_.font = font.Measure();
    text_.splitsLines = true;
    text_.objectName = object.Name();
    text_.horizontalAlignment = Or(object.IntegerOf(DisplayId::HorizontalAlign), params.horizontalAlign);
    text_.verticalAlignment = Or(object.IntegerOf(DisplayId::VerticalAlign), params.verticalAlign);
}

void ImageDrawPrint::WriteSvg() {
    constexpr int plainMargin = 5;
    const bool hasBorder = borderKind_ != BorderKind::None;
    WriteBackground();
    if (params_.isRound) writer_.OpenGroup(writer_.DefineClip("id_ia" + id_, box_, corners_));
    bool hasCaption = !params_.caption.empty(), isClipped = false;
    if (params_.picture) {
        const Layout layout = WritePicture(*params_.picture);
        text_.box = layout.caption;
        hasCaption = hasCaption && !layout.caption.IsEmpty();
        isClipped = PassesBox(layout);
    } else {
        text_.box = Inset(box_, hasBorder);
        text_.margin = plainMargin;
    }
    if (hasCaption) WriteCaption(isClipped);
    if (params_.isRound) writer_.CloseGroup();
    if (hasCaption && hasBorder) WriteBorder("fill:none;stroke:black;stroke-width:1;");
}

void ImageDrawPrint::WriteBackground() {
    const bool hasBorder = borderKind_ != BorderKind::None;
    if (params_.background) {
        const std::string& name = text_.objectName;
        writer_.AppendLine(
            "<rect" + corners_ + (name.empty() ? "" : " ozrname=\"" + EscapeSvgText(name) + "\"") + " " +
            FormatSvgRect(box_) + " style=\"fill:" + FormatSvgColor(*params_.background) + ";" +
            (params_.caption.empty() && hasBorder ? "stroke:black; stroke-width:1;" : "") + "\"/>\n");
    } else if (hasBorder) {
        WriteBorder("fill:none; stroke:black; stroke-width:1;");
    }
}

void ImageDrawPrint::WriteBorder(const char* style) {
    writer_.AppendLine("<rect " + corners_ + FormatSvgRect(box_) + " style=\"" + style + dashes_ + "\"/>\n");
}

ImageDrawBase::Layout ImageDrawPrint::WritePicture(const LabelDrawParams::Picture& picture) {
    SetBorderKind(borderKind_);
    const Cells cells = ResolveAlignment(text_.horizontalAlignment, text_.verticalAlignment,
                                         picture.horizontalPlace, picture.verticalPlace, params_.hasFrame);
    const Layout layout =
        DrawContent(box_, picture.size, cells, plat::FromNarrow(params_.caption), picture.isFramed);
    text_.verticalAlignment = Or(picture.verticalPlace, params_.hasFrame ? Align::Center : Align::Near);

    writer_.OpenGroup(writer_.DefineClip("id_im" + id_, layout.picture));
    if (!picture.file.empty())
        writer_.AppendLine(
            "<image " +
            FormatSvgRect(layout.picture.left, layout.picture.top, picture.size.cx, picture.size.cy) +
            " xlink:href=\"" + picture.file + "\"/>\n");
    writer_.CloseGroup();
    return layout;
}

bool ImageDrawPrint::PassesBox(const Layout& layout) const {
    const auto passes = [](int start, int place, int picture, int caption, int room) {
        const bool isBeside = place == Align::Near || place == Align::Far;
        return (start < 0 ? room : start) + (isBeside ? picture : 0) + caption >= room;
    };
    return passes(layout.caption.left - box_.left, params_.picture->horizontalPlace, layout.picture.Width(),
                  captionSize_.cx, box_.Width()) ||
           passes(layout.caption.top - box_.top, params_.picture->verticalPlace, layout.picture.Height(),
                  captionSize_.cy, box_.Height());
}

void ImageDrawPrint::WriteCaption(bool isClipped) {
    const std::string element = WriteSvgText(writer_, text_, params_.caption);
    isClipped = isClipped || text_.textHeight >= box_.Height() || text_.textWidth >= box_.Width();
    if (isClipped) writer_.OpenGroup(writer_.DefineClip("id_nm" + id_, Inset(box_, borderWidth_)));
    writer_.AppendBody(element);
    if (isClipped) writer_.CloseGroup();
}

plat::SIZE ImageDrawPrint::MeasureCaption(plat::TextView, plat::SIZE reserved, const plat::RECT& area) {
    const plat::SIZE room{area.Width() - reserved.cx, area.Height() - reserved.cy};
    if (room.cx < 0 || room.cy < 0) return {};
    const int descent = text_.font.GetTextMetrics().descent;
    double widest = 0, sum = 0, height = 0;
    for (const std::string_view line : SplitSvgTextLines(text_.font, room.cx, params_.caption)) {
        const SvgTextExtent extent = text_.font.MeasureText(line);
        widest = std::max(widest, extent.width);
        sum += extent.width;
        height += extent.height + descent;
    }
    captionSize_ = {svg::Truncate(reserved.cx + widest), svg::Truncate(height)};
    const int width = std::min(svg::Truncate(widest + 1), room.cx);
    if (width < 1 || height <= 0 || area.Width() < 2 || area.Height() < 2) return {};

    // One line takes as many rows as its width needs of the room.
    const double rows = sum / width;
    const double taken = sum != widest                         ? std::min<double>(room.cy, height)
                         : rows > std::trunc(room.cy / height) ? room.cy
                                                               : rows * height;
    return taken < 1 ? plat::SIZE() : plat::SIZE{width, svg::Truncate(taken)};
}
