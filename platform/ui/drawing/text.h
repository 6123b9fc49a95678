// Fonts, text measures and text output.
#pragma once

#include "platform/base/types.h"

#include <span>
#include <vector>

namespace plat {

struct LOGFONT {
    int height = 0;     // above 0: of the cell; below 0: of the em square
    int width = 0;      // mean character width to stretch to; 0: the face's own
    int escapement = 0; // tenths of a degree
    int weight = 400;
    bool italic = false, underline = false, strikeOut = false;
    Text face;
    bool operator==(const LOGFONT&) const = default;
};

struct TEXTMETRIC {
    int height = 0, ascent = 0, descent = 0, internalLeading = 0, externalLeading = 0, aveCharWidth = 0;
    int emSquare = 0, underlinePosition = 0, underlineSize = 0, strikeOutPosition = 0, strikeOutSize = 0;
};

HFONT CreateFontIndirect(const LOGFONT& font);
LOGFONT GetLogFont(HFONT font);
HFONT GetMessageFont(); // of menus, boxes and controls without a font; never deleted
TEXTMETRIC GetTextMetrics(HDC dc);
SIZE GetTextExtent(HDC dc, TextView text); // sum of the advances, font height

enum : UINT { TA_LEFT = 0, TA_RIGHT = 2, TA_CENTER = 6, TA_TOP = 0, TA_BOTTOM = 8, TA_BASELINE = 24 };
UINT SetTextAlign(HDC dc, UINT align);
enum : UINT { ETO_OPAQUE = 2, ETO_CLIPPED = 4 };
// With advances: one for each UTF-16 unit.
void ExtTextOut(HDC dc, int x, int y, UINT options, const RECT* area, TextView text,
                std::span<const int> advances = {});
void TextOut(HDC dc, int x, int y, TextView text);

enum : UINT {
    DT_LEFT = 0,
    DT_TOP = 0,
    DT_CENTER = 1,
    DT_RIGHT = 2,
    DT_VCENTER = 4,
    DT_BOTTOM = 8,
    DT_WORDBREAK = 0x10,
    DT_SINGLELINE = 0x20,
    DT_EXPANDTABS = 0x40,
    DT_CALCRECT = 0x400, // measure only: the rectangle follows the text
    DT_NOPREFIX = 0x800,
    DT_EDITCONTROL = 0x2000,
    DT_END_ELLIPSIS = 0x8000,
};
int DrawText(HDC dc, TextView text, RECT& area, UINT format); // the text's height
void DrawDisabledText(HDC dc, TextView text, const RECT& area, UINT format);

// The outline of a glyph, from its place on the baseline, y downward. A curve has one control point.
struct GlyphStep {
    enum Kind { Move, Line, Curve } kind = Move;
    double x = 0, y = 0, controlX = 0, controlY = 0;
};
std::vector<GlyphStep> GetGlyphOutline(HDC dc, char32_t character); // empty: a blank

// The families that draw a face: what the first one lacks comes from the next.
std::vector<Text> GetFontFamilies(const Text& face);
bool HasFontFace(const Text& face); // else something replaces it

// Writes what is missing to the log; false when one of the main faces is.
bool CheckFonts();

void SetFontSmoothing(bool isOn); // before the first font is used

} // namespace plat
