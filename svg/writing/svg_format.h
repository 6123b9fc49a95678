// Numbers, colours, places and fonts as attributes and styles spell them. All texts are narrow ones.
#pragma once

#include "platform/base/types.h"

#include <string>
#include <string_view>

namespace SvgFontFlag {
enum : int { Bold = 1, Italic = 2, Underline = 4 };
}
constexpr double svgPointShare = 0.95; // of a font's size, so that captions fit as they do on the screen

std::string FormatSvgNumber(double value);
inline std::string FormatSvgInteger(int value) {
    return std::to_string(value);
}
std::string FormatSvgColor(plat::COLORREF color);
std::string FormatSvgPosition(double x, double y);
std::string FormatSvgSize(double width, double height);
std::string FormatSvgRect(double x, double y, double width, double height);
std::string FormatSvgRect(const plat::RECT& area);

// For a span whose runs of blanks count.
constexpr char svgKeepsBlanks[] = " xml:space=\"preserve\"";

std::string FormatSvgFamilies(std::string_view face); // a list, for "font-family"
// What is empty or 0 is left out.
std::string FormatSvgFontStyle(std::string_view face, double points, int flags, plat::COLORREF color);
// For the dashed and the dotted kind of border; empty for the others.
std::string FormatSvgDashes(int borderKind);

// With entities, and a blank for each character that XML cannot hold.
std::string EscapeSvgText(std::string_view text);
