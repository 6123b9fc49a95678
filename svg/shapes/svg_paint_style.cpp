#include "svg/shapes/svg_paint_style.h"

#include "svg/geometry/svg_text_scan.h"

#include <charconv>

using Code = SvgAttributeCode;

namespace {

SvgPaintStyle::Paint PaintOf(const SvgElement& element, Code color, Code opacity) {
    const std::string_view text = element.GetStyleValue(color);
    const bool isOn = !text.empty() && text != "none";
    return {isOn, isOn ? SvgColor::Parse(text) : SvgColor(),
            element.GetGroupOpacity() * element.GetOpacity(opacity)};
}

// "0012-red"
void ParseFillPattern(std::string_view text, SvgPaintStyle::Paint& fill) {
    const size_t hyphen = text.find('-');
    fill.isOn = true;
    fill.color = hyphen == text.npos ? SvgColor() : SvgColor::Parse(svg::Trimmed(text.substr(hyphen + 1)));
    if (text.starts_with("0x") || text.starts_with("0X")) text.remove_prefix(2);
    uint32_t code = 0;
    std::from_chars(text.data(), text.data() + text.size(), code, 16);
    fill.pattern = static_cast<uint16_t>(code);
}

// Only blanks separate, and units are not read.
std::vector<double> ParseDashArray(std::string_view text, double scale) {
    std::vector<double> lengths;
    if (text == "none") return lengths;
    for (const std::string_view word : svg::Split(text, " "))
        lengths.push_back(plat::ParseDouble(word) * scale);
    if (const size_t count = lengths.size(); count % 2)
        for (size_t i = 0; i < count; ++i) lengths.push_back(lengths[i]);
    return lengths;
}

plat::UINT PenStyleOf(std::string_view cap, std::string_view join) {
    using namespace plat;
    const UINT capStyle = cap.empty() || cap == "butt" ? PS_ENDCAP_FLAT
                          : cap == "square"            ? PS_ENDCAP_SQUARE
                                                       : PS_ENDCAP_ROUND;
    const UINT joinStyle = join.empty() || join == "miter" ? PS_JOIN_MITER
                           : join == "bevel"               ? PS_JOIN_BEVEL
                                                           : PS_JOIN_ROUND;
    return PS_GEOMETRIC | capStyle | joinStyle;
}

} // namespace

SvgPaintStyle::SvgPaintStyle(const SvgElement& element)
    : fill(PaintOf(element, Code::Fill, Code::FillOpacity)),
      stroke(PaintOf(element, Code::Stroke, Code::StrokeOpacity)),
      isEvenOdd(element.GetStyleValue(Code::FillRule) == "evenodd"),
      penStyle(PenStyleOf(element.GetStyleValue(Code::StrokeLineCap),
                          element.GetStyleValue(Code::StrokeLineJoin))) {
    if (const std::string_view pattern = element.GetStyleValue(Code::FillPattern); !pattern.empty())
        ParseFillPattern(pattern, fill);
    const std::string_view width = element.GetStyleValue(Code::StrokeWidth);
    hasPen = width != "0";
    stroke.isOn &= hasPen;
    strokeWidth = element.Units().ToPixels(hasPen && !width.empty() ? width : "1", SvgDirection::Other);
    const SvgPoint scale = element.GetTotalTransform().scale;
    const double stretch = (std::abs(scale.x) + std::abs(scale.y)) / 2;
    constexpr int widest = 1 << 15;
    penWidth = std::min(svg::Round(std::abs(strokeWidth) * stretch), widest);
    const double unit = element.Units().ToPixels(SvgLength{1}, SvgDirection::Other) * stretch;
    dashes = ParseDashArray(element.GetStyleValue(Code::StrokeDashArray), unit);
    dashOffset = SvgLength::Parse(element.GetStyleValue(Code::StrokeDashOffset)).value * unit;
}

double SvgPaintStyle::Reach() const {
    constexpr int longestMitre = 5;
    return 2 + (penStyle & plat::PS_JOIN_MITER ? longestMitre : 1) * penWidth;
}
