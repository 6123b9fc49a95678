// The layout that all controls with a picture and a caption share.
#pragma once

#include "platform/ui/drawing/text.h"

class ImageDrawBase {
public:
    // Cells of a field of three by three, counted by rows from the upper left one.
    struct Cells {
        int placement;                               // the picture's, around the caption
        int alignment;                               // of both in their rectangle
        int Column() const { return alignment % 3; } // DT_LEFT, DT_CENTER or DT_RIGHT
    };
    // What the properties say: 1 left or top, 2 middle, 3 right or bottom; others leave the choice.
    static Cells ResolveAlignment(int horizontalAlign, int verticalAlign, int horizontalPlace,
                                  int verticalPlace, bool centersByDefault);
};

class ImageDrawDisplay : public ImageDrawBase {
public:
    static bool FirstCharFits(plat::HDC dc, plat::TextView text, int width);
};
