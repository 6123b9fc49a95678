// Writes background, border, picture and caption of a label or button into the image of a form.
#pragma once

#include "engine/display/drawing/image_draw.h"
#include "engine/display/print/svg_export_hook.h"

struct LabelDrawParams {
    plat::POINT place;
    std::string caption;
    int horizontalAlign = Align::Near, verticalAlign = Align::Near; // where the object's own say nothing
    plat::COLORREF foreground = 1;                                  // 0: that of the group around it
    std::optional<plat::COLORREF> background;
    bool hasFrame = false; // whatever Border says

    struct Picture {
        std::string file; // empty: only its room is there
        plat::SIZE size;
        int horizontalPlace = 0, verticalPlace = 0;
        bool isFramed = false;
    };
    std::optional<Picture> picture;
    bool isRound = false;
};

// The font of an object, as the image names and measures it.
struct PrintedFont {
    static constexpr int usualSize = 15;
    static PrintedFont Of(OzrDisplayObjectBase& object);

    std::string Style(plat::COLORREF color = 0) const {
        return FormatSvgFontStyle(face, points, flags, color);
    }
    SvgFont Measure() const { return SvgFont(DescribeSvgFont(face, points, flags)); }

    std::string face;
    int size, flags;
    double points; // of the em square; the size is that of the cell
};

// One instance serves one object.
class ImageDrawPrint : public ImageDrawBase {
public:
    ImageDrawPrint(SvgWriter& writer, OzrDisplayObjectBase& object, const LabelDrawParams& params);

    void WriteSvg();
    plat::SIZE MeasureCaption(plat::TextView caption, plat::SIZE reserved, const plat::RECT& area) override;

private:
    int CaptionHeight(plat::TextView, const plat::RECT&) override { return 0; }

    void WriteBackground();
    void WriteBorder(const char* style);
    Layout WritePicture(const LabelDrawParams::Picture& picture);
    bool PassesBox(const Layout& layout) const;
    void WriteCaption(bool isClipped);

    SvgWriter& writer_;
    const LabelDrawParams& params_;
    const plat::RECT box_;
    const std::string id_, corners_;
    int borderKind_ = BorderKind::None;
    std::string dashes_;
    SvgTextParams text_;
    plat::SIZE captionSize_; // with the picture's room beside it
};
