// The numbers by which elements and attributes are known, once RegisterSvgNames has run.
#pragma once

#include <string_view>

constexpr int SvgCodeSet = 334, XLinkCodeSet = 335;

enum class SvgElementKind {
    Svg = 1, Defs, Group, Symbol, ClipPath, Pattern, Mask, RadialGradient, LinearGradient, Stop, Desc, Use, Rect,
    Text, Ellipse, Path, Line, Circle, Polyline, Polygon, Image, Tspan, Anchor
};

enum class SvgAttributeCode {
    X = 1, Y, Width, Height, Cx, Cy, R, Style, ViewBox, Fx, Fy, Rx, Ry, X1, X2, Y1, Y2, Id, SpreadMethod, Href,
    Offset, Transform, GradientTransform, Points, Rotate, Dx, Dy, D, Fill, FillOpacity, Stroke, StrokeWidth,
    StrokeDashOffset, StrokeDashArray, StrokeLineCap, StrokeLineJoin, StrokeOpacity, FontFamily, FontSize,
    FontStyle, FontWeight, FontWidth, TextDecoration, TextAnchor, WordSpacing, AlignmentBaseline, Opacity,
    StopColor, StopOpacity, ClipPath, Mask, PatternUnits, Kerning, FillRule, FillPattern, LetterSpacing
};

constexpr std::string_view kSvgAttributeNames[] = {
    "", "x", "y", "width", "height", "cx", "cy", "r", "style", "viewBox", "fx", "fy", "rx", "ry", "x1", "x2", "y1",
    "y2", "id", "spreadMethod", "xlink:href", "offset", "transform", "gradientTransform", "points", "rotate", "dx",
    "dy", "d", "fill", "fill-opacity", "stroke", "stroke-width", "stroke-dashoffset", "stroke-dasharray",
    "stroke-linecap", "stroke-linejoin", "stroke-opacity", "font-family", "font-size", "font-style", "font-weight",
    "font-width", "text-decoration", "text-anchor", "word-spacing", "alignment-baseline", "opacity", "stop-color",
    "stop-opacity", "clip-path", "mask", "patternUnits", "kerning", "fill-rule", "fill-pattern", "letter-spacing"};
static_assert(std::size(kSvgAttributeNames) == size_t(SvgAttributeCode::LetterSpacing) + 1);

constexpr std::string_view GetSvgAttributeName(SvgAttributeCode code) {
    return kSvgAttributeNames[static_cast<size_t>(code)];
}
