// GroupBox: a frame or a line with a caption, around or between controls. It has no window and no children.
#pragma once

#include "engine/display/object/ozr_display_object_method.h"

extern const OzrClassEntry groupBoxClass;

namespace TitleSide { // the values of TitlePosition
enum : int { Top = 1, Left = 2, Bottom = 3, Right = 4 };
}

bool IsTitleBesideLine(int borderKind); // else the line runs through it

class OzrGroupBox : public OzrDisplayObjectMethod {
public:
    using OzrDisplayObjectMethod::OzrDisplayObjectMethod;

    OzrNode* Clone() const override { return new OzrGroupBox(*this); }
    bool Update() override;
    bool IsWindowless() const override { return true; }
    void PaintWindowless(plat::HDC dc, const plat::RECT& area) override;

protected:
    OzrGroupBox(const OzrGroupBox& source) : OzrDisplayObjectMethod(source) {}

    enum class Reading { Across, Upwards, Downwards };

    // As of the last update.
    struct Look {
        plat::Text title;
        int borderKind = 0, shape = 0, side = 0, align = 0, fgColor = 0;
        bool isActive = true;

        Reading TitleReading() const;
        // The size is that of the text as it reads.
        plat::RECT FrameArea(plat::RECT area, plat::SIZE text) const;
        plat::RECT TitleArea(const plat::RECT& area, plat::SIZE text, const DeviceScaler& scaler) const;
        bool operator==(const Look&) const = default;
    };
    Look ReadLook();

private:
    void PaintTitle(plat::HDC dc, const plat::RECT& area);

    Look look_;
};
