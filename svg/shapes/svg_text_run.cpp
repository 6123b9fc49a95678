#include "svg/shapes/svg_text_run.h"

#include "platform/base/text/codepage.h"
#include "svg/geometry/svg_text_scan.h"
#include "svg/shapes/svg_glyph_path_builder.h"
#include "svg/tree/svg_gdi_path_sink.h"

#include <numbers>

using Code = SvgAttributeCode;

namespace {

// Others are drawn as outlines: the font library cannot paint a flat glyph that is many hundred pixels wide.
constexpr int largestFont = 2000; // pixels
constexpr int widestFont = 50;    // times as wide as the face has it

std::string_view Unquoted(std::string_view name) {
    name = svg::Trimmed(name);
    if (name.starts_with('\'') || name.starts_with('"')) name.remove_prefix(1);
    if (name.ends_with('\'') || name.ends_with('"')) name.remove_suffix(1);
    return name;
}

// Of a list the first name that can be drawn, else the first.
std::string FamilyOf(std::string_view text) {
    const std::vector<std::string_view> names = svg::Split(text, ",");
    const auto known = std::ranges::find_if(
        names, [](std::string_view name) { return plat::HasFontFace(plat::FromNarrow(Unquoted(name))); });
    const std::string_view name = names.empty() ? "" : Unquoted(known == names.end() ? names[0] : *known);
    return name.empty() || name == "Fixed" ? "Gothic" : std::string(name);
}

int WeightOf(std::string_view text) {
    constexpr std::pair<std::string_view, int> names[] = {
        {"", 400}, {"normal", 400}, {"bold", 700}, {"bolder", 800}, {"lighter", 300}};
    for (const auto& [name, weight] : names)
        if (name == text) return weight;
    return std::clamp(plat::ParseInt(text), 0, 1000);
}

plat::UINT AlignmentOf(std::string_view anchor, std::string_view baseline) {
    using namespace plat;
    const UINT across = anchor.empty() || anchor == "start" ? TA_LEFT
                        : anchor == "middle"                ? TA_CENTER
                                                            : TA_RIGHT;
    if (baseline.empty() || baseline == "auto" || baseline == "baseline") return across | TA_BASELINE;
    return across | (baseline == "bottom" ? TA_BOTTOM : TA_TOP);
}

// The share of a run that lies before its start.
double AnchorOf(plat::UINT alignment) {
    const plat::UINT across = alignment & plat::TA_CENTER;
    return across == plat::TA_CENTER ? 0.5 : across == plat::TA_RIGHT ? 1 : 0;
}

bool HangsFromTop(plat::UINT alignment) {
    return !(alignment & plat::TA_BOTTOM);
}

} // namespace

SvgTextStyle::SvgTextStyle(const SvgElement& element)
    : paint(element),
      transform(element.GetRigidTransform().transform),
      fromPlace(element.GetRigidTransform().fromPlace) {
    const auto value = [&](Code code) { return element.GetStyleValue(code); };
    const auto tenths = [&](std::string_view text, SvgDirection direction = SvgDirection::Other) {
        return 10 * element.Units().ToPoints(text, direction);
    };
    font = {.face = FamilyOf(value(Code::FontFamily)),
            .resolution = svg::Round(element.Units().MeanResolution()),
            .size =
                tenths(value(Code::FontSize).empty() ? "12" : value(Code::FontSize), SvgDirection::Vertical),
            .weight = WeightOf(value(Code::FontWeight)),
            .italic = value(Code::FontStyle) == "italic",
            .underline = value(Code::TextDecoration) == "underline",
            .strikeOut = value(Code::TextDecoration) == "line-through",
            .letterSpacing = tenths(value(Code::Kerning)) + tenths(value(Code::LetterSpacing)),
            .wordSpacing = tenths(value(Code::WordSpacing)),
            .textAlign = AlignmentOf(value(Code::TextAnchor), value(Code::AlignmentBaseline))};
    fontWidth = element.Units().ToPixels(value(Code::FontWidth), SvgDirection::Other);
    hasOverline = value(Code::TextDecoration) == "overline";
    const std::string_view fill = value(Code::Fill) == "none" ? "white" : value(Code::Fill);
    const bool hasOtherColor = paint.stroke.isOn && value(Code::Stroke) != fill;
    isStroked = hasOtherColor || (paint.hasPen && !element.GetPaintReference(Code::Stroke).empty());
}

SvgTextRun::SvgTextRun(std::shared_ptr<const SvgTextStyle> style, std::string text, SvgPoint left,
                       double degrees)
    : style_(std::move(style)),
      text_(std::move(text)),
      start_(left),
      turn_(SvgMatrix::Rotation(degrees * std::numbers::pi / 180, {})),
      box_(style_->transform) {
    if (const auto parts = (style_->transform * turn_).Decompose(); parts && !style_->isStroked) {
        font_ = style_->font;
        font_->scaleX = svg::IsZero(parts->scale.x - 1) ? 1 : parts->scale.x;
        font_->scaleY = svg::IsZero(parts->scale.y - 1) ? 1 : parts->scale.y;
        font_->letterSpacing *= font_->scaleX;
        font_->wordSpacing *= font_->scaleX;
        font_->escapement = svg::Round(-parts->angle * 1800 / std::numbers::pi);
        const SvgFont font(*font_);
        const double size = font.PixelSize() * std::max(font_->scaleX, font_->scaleY);
        const bool isModest = size >= 0 && size <= largestFont &&
                              font_->scaleX <= widestFont * font_->scaleY &&
                              std::abs(font.MeasureText(text_).width) <= 1e6;
        if (!isModest) font_.reset();
    }
    frame_ = font_ ? FrameOfFont() : FrameOfOutlines();
}

SvgBox SvgTextRun::FrameOfFont() const {
    const SvgTextExtent extent = SvgFont(style_->font).MeasureText(text_);
    return {-Anchor() * extent.width, HangsFromTop(font_->textAlign) ? 0 : -extent.height, extent.width,
            extent.height};
}

SvgBox SvgTextRun::FrameOfOutlines() const {
    const SvgGlyphPathBuilder glyphs(*style_, text_);
    return {-Anchor() * glyphs.Width(), HangsFromTop(style_->font.textAlign) ? 0 : -glyphs.Ascent(),
            glyphs.Width(), glyphs.Ascent() + glyphs.Depth()};
}

double SvgTextRun::Anchor() const {
    return AnchorOf(style_->font.textAlign);
}

void SvgTextRun::Place(double shift) {
    start_.x += shift - frame_.x;
    const double right = frame_.x + frame_.width, bottom = frame_.y + frame_.height;
    box_.MoveTo(Turned({frame_.x, frame_.y}));
    box_.MoveTo(Turned({right, frame_.y}));
    box_.MoveTo(Turned({right, bottom}));
    box_.MoveTo(Turned({frame_.x, bottom}));
}

double SvgTextRun::Reach() const {
    return std::abs(SvgFont(style_->font).PixelSize()) * style_->transform.LargestStretch() +
           style_->paint.Reach();
}

SvgPath SvgTextRun::Outline(const plat::RECT& visible) const {
    const SvgGlyphPathBuilder glyphs(*style_, text_);
    const SvgPoint corner{-Anchor() * glyphs.Width(),
                          HangsFromTop(style_->font.textAlign) ? glyphs.Ascent() : 0};
    SvgPath path(style_->transform);
    const double reach = Reach();
    glyphs.BuildRun(
        path, [&](SvgPoint p) { return Turned(corner + p); },
        [&](SvgPoint from, SvgPoint to) {
            from = style_->transform.TransformPoint(from);
            to = style_->transform.TransformPoint(to);
            const SvgBox line = SvgBox{from.x, from.y}.UnitedWith({to.x, to.y});
            return !svg::IntersectRects(svg::PixelsOf(line.GrownBy(reach)), visible).IsEmpty();
        });
    return path;
}

void SvgTextRun::DrawFill(SvgRenderer& renderer, plat::HDC dc, plat::POINT offset,
                          const SvgPaintStyle::Paint* paint) const {
    const SvgPaintStyle::Paint& fill = paint ? *paint : style_->paint.fill;
    const SvgColor color = fill.isOn ? fill.color : SvgColor{SvgColor::black};
    if (font_) {
        plat::SetBkMode(dc, plat::TRANSPARENT);
        plat::SetTextColor(dc, color.ToColorRef());
        const plat::POINT place = svg::Round(style_->transform.TransformPoint(start_));
        return renderer.resources.GetFont(*font_).DrawText(dc, {place.x + offset.x, place.y + offset.y},
                                                           text_);
    }
    if (IsStroked() && !fill.isOn) return;
    // A hair line keeps the thin parts of small glyphs.
    const plat::HPEN hair = IsStroked() ? plat::GetStockObject(plat::StockPen::Null)
                                        : renderer.resources.GetPen(0, color, plat::PS_SOLID);
    const plat::SelectScope look(dc, hair,
                                 fill.isOn ? renderer.resources.GetBrush(color)
                                           : plat::GetStockObject(plat::StockBrush::Null));
    plat::SetPolyFillMode(dc, plat::WINDING);
    TracePath(dc, Outline(VisibleRect(dc).MovedBy(-offset.x, -offset.y)), offset);
    plat::StrokeAndFillPath(dc);
}

void SvgTextRun::DrawStroke(SvgRenderer& renderer, plat::HDC dc, plat::POINT offset,
                            const SvgPaintStyle::Paint* paint) const {
    if (!IsStroked()) return;
    const SvgColor color = (paint ? *paint : style_->paint.stroke).color;
    plat::SelectObject(dc, renderer.resources.GetPen(style_->paint.penWidth, color, plat::PS_SOLID));
    TracePath(dc, Outline(VisibleRect(dc).MovedBy(-offset.x, -offset.y)), offset);
    plat::StrokePath(dc);
}
