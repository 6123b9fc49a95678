// What labels and buttons that draw themselves paint alike.
#pragma once

#include "engine/display/drawing/rectangles.h"
#include "engine/display/object/ozr_display_object_base.h"
#include "platform/ui/drawing/handles.h"

int CornerRadiusOf(OzrDisplayObjectBase& object); // in pixels
// Of corners with that radius in this area; 0: they are square.
int CornerDiameter(const plat::RECT& area, int radius);

void FillRounded(plat::HDC dc, const plat::RECT& area, int diameter, plat::COLORREF color);

// Narrows the clip to an area with round corners.
class RoundClipScope : plat::ClipScope {
public:
    RoundClipScope(plat::HDC dc, const plat::RECT& area, int diameter);
};

struct CaptionInk {
    int colorNumber = 0; // of the palette; 0: the system's
    bool isActive = true;
};
// In the font that is selected. An inactive one is grey, and embossed in the designer.
void DrawCaption(const OzrDisplayObjectBase& object, plat::HDC dc, plat::TextView text, plat::RECT area,
                 plat::UINT format, CaptionInk ink);

// For a caption that wraps in that width, in the column 0, 1 or 2.
plat::UINT WrappingFormat(const OzrDisplayObjectBase& object, plat::HDC dc, plat::TextView text, int width,
                          int column);
