// The borders and the layout that all controls with a picture and a caption share. One instance serves one
// paint; everything counts pixels.
#pragma once

#include "engine/core/classes/api_range.h"
#include "platform/ui/drawing/text.h"

class DibImage;

namespace BorderKind { // the values of BorderStyle
enum : int {
    None = -1,
    Sunken,
    Raised,
    Etched,
    Bump,
    GrayFrame,
    Soft,
    SoftEtched,
    SoftBump,
    Plain,
    Dash,
    Dot,
    FlatSunken,
    FlatRaised
};
}

namespace BorderShape {
enum : int { Box = 0, Round = 1, HorizontalLine = 2, VerticalLine = 3 };
}

class ImageDrawBase {
public:
    explicit ImageDrawBase(plat::HDC dc = nullptr) : dc_(dc) {}
    virtual ~ImageDrawBase() = default;

    // Cells of a field of three by three, counted by rows from the upper left one.
    struct Cells {
        int placement;                               // the picture's, around the caption
        int alignment;                               // of both in their rectangle
        int Column() const { return alignment % 3; } // DT_LEFT, DT_CENTER or DT_RIGHT
    };
    // What the properties say: 1 left or top, 2 middle, 3 right or bottom; others leave the choice.
    static Cells ResolveAlignment(int horizontalAlign, int verticalAlign, int horizontalPlace,
                                  int verticalPlace, bool centersByDefault);
    // Mode 0: the picture's own size; 1: as large as fits, in proportion; others: all of the room.
    static plat::SIZE FitImageSize(int mode, plat::SIZE picture, plat::SIZE room);

    int SetBorderKind(int kind); // how much room it takes, which the layout then leaves
    int minimumInset = 0;        // of the content, whatever the border

    struct Layout {
        plat::RECT picture, caption; // empty: there is none
    };
    // Works out the places and draws nothing. A framed picture has a border of its own.
    virtual Layout DrawContent(const plat::RECT& outer, plat::SIZE picture, Cells cells,
                               plat::TextView caption, bool isFramed = false);
    virtual plat::SIZE MeasureCaption(plat::TextView caption, plat::SIZE reserved,
                                      const plat::RECT& area) = 0;

    void DrawBorder(const plat::RECT& area, int shape, int kind, int radius = 0) const;
    bool DrawDibImage(const DibImage& picture, const plat::RECT& area, bool isActive) const;
    void DrawInactiveOverlay(const plat::RECT& area) const; // every second pixel

protected:
    virtual int CaptionHeight(plat::TextView caption, const plat::RECT& outer); // without breaking lines

    plat::HDC dc_;
    int borderWidth_ = 0;
};

// For the screen; measures with the font that is selected into the context.
class ImageDrawDisplay : public ImageDrawBase {
public:
    explicit ImageDrawDisplay(plat::HDC dc, Edition edition = Edition::Run)
        : ImageDrawBase(dc), edition_(edition) {}

    plat::SIZE MeasureCaption(plat::TextView caption, plat::SIZE reserved, const plat::RECT& area) override;

    static int MeasureTextWidth(plat::HDC dc, plat::TextView text); // the widest line, and one pixel
    static bool FirstCharFits(plat::HDC dc, plat::TextView text, int width);

private:
    Edition edition_;
};
