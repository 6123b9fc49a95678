#include "svg/writing/svg_format.h"

#include "engine/text/escapes.h"
#include "engine/text/half_characters.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/number_text.h"
#include "platform/ui/drawing/text.h"

#include <algorithm>
#include <cmath>

std::string FormatSvgNumber(double value) {
    if (std::abs(value) < INT32_MAX && value == std::trunc(value)) return FormatSvgInteger(int(value));
    std::string text = plat::FormatDecimal(value, 6);
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    return text;
}

std::string FormatSvgColor(plat::COLORREF color) {
    char text[8];
    std::snprintf(text, sizeof text, "#%02x%02x%02x", color & 0xFF, color >> 8 & 0xFF, color >> 16 & 0xFF);
    return text;
}

std::string FormatSvgPosition(double x, double y) {
    return "x=\"" + FormatSvgNumber(x) + "\" y=\"" + FormatSvgNumber(y) + "\"";
}

std::string FormatSvgSize(double width, double height) {
    return "width=\"" + FormatSvgNumber(width) + "\" height=\"" + FormatSvgNumber(height) + "\"";
}

std::string FormatSvgRect(double x, double y, double width, double height) {
    return FormatSvgPosition(x, y) + " " + FormatSvgSize(width, height);
}

std::string FormatSvgRect(const plat::RECT& area) {
    return FormatSvgRect(area.left, area.top, area.Width(), area.Height());
}

// Behind our own name for the face stand the families that draw it here: other viewers know only those.
std::string FormatSvgFamilies(std::string_view face) {
    static const std::string gothic = plat::ToNarrow(u"ＭＳ ゴシック"), mincho = plat::ToNarrow(u"ＭＳ 明朝");
    const std::string_view name = face == gothic ? "Gothic" : face == mincho ? "Mincho" : face;
    std::string list = "'" + EscapeSvgText(name) + "'";
    for (const plat::Text& family : plat::GetFontFamilies(plat::FromNarrow(face)))
        if (plat::ToNarrow(family) != name) list += ",'" + EscapeSvgText(plat::ToNarrow(family)) + "'";
    return list;
}

std::string FormatSvgFontStyle(std::string_view face, double points, int flags, plat::COLORREF color) {
    std::string style;
    if (!face.empty()) style += "font-family:" + FormatSvgFamilies(face) + ";";
    if (flags & SvgFontFlag::Bold) style += "font-weight:900;";
    if (flags & SvgFontFlag::Italic) style += "font-style:italic;";
    if (flags & SvgFontFlag::Underline) style += "text-decoration:underline;";
    if (points != 0) style += "font-size:" + FormatSvgNumber(points * svgPointShare) + "pt;";
    if (color != 0) style += "fill:" + FormatSvgColor(color) + ";";
    return style;
}

std::string FormatSvgDashes(int borderKind) {
    enum { Dash = 9, Dot = 10 };
    return borderKind == Dash ? "stroke-dasharray:16 8;" : borderKind == Dot ? "stroke-dasharray:4 4;" : "";
}

std::string EscapeSvgText(std::string_view text) {
    std::string escaped = XmlEscapeText(MendHalfCharacters(text));
    std::ranges::replace_if(
        escaped, [](unsigned char c) { return c < ' ' && c != '\t' && c != '\n' && c != '\r'; }, ' ');
    return escaped;
}
