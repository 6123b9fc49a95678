// Label: shows its value as a text. It has no window; its container paints it.
#pragma once

#include "engine/controls/labels/control_painting.h"
#include "engine/display/object/ozr_display_object_method.h"

extern const OzrClassEntry labelClass;

std::string FormatLabelText(OzrDisplayObjectBase& label); // its Value, in its Format if it has one

class OzrLabel : public OzrDisplayObjectMethod {
public:
    using OzrDisplayObjectMethod::OzrDisplayObjectMethod;

    OzrNode* Clone() const override { return new OzrLabel(*this); }
    bool Update() override;
    bool IsWindowless() const override { return true; }
    void PaintWindowless(plat::HDC dc, const plat::RECT& area) override;

protected:
    OzrLabel(const OzrLabel& source) : OzrDisplayObjectMethod(source) {}

    // As of the last update: a script may be half way through its changes while the label is painted.
    struct Look {
        plat::Text text;
        plat::HFONT font = nullptr;
        int fgColor = 0, bgColor = 0, horizontalAlign = 0, verticalAlign = 0, cornerRadius = 0;
        int borderKind = 0; // BorderKind::None without a border
        bool isActive = true, isTransparent = false, hasNoPrefix = false;
        bool operator==(const Look&) const = default;
    };
    const Look& ShownLook() const { return look_; }
    void PaintBackground(plat::HDC dc, const plat::RECT& area, int diameter) const;
    void PaintText(plat::HDC dc, const plat::RECT& area, plat::UINT format) const;

private:
    Look ReadLook();
    plat::UINT TextFormat() const;

    Look look_;
};
