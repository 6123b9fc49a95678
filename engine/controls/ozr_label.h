// Label: a text without a window; its container paints it.
#pragma once

#include "engine/display/object/ozr_display_object_method.h"

extern const OzrClassEntry labelClass;

class OzrLabel : public OzrDisplayObjectMethod {
public:
    using OzrDisplayObjectMethod::OzrDisplayObjectMethod;

    OzrNode* Clone() const override { return new OzrLabel(*this); }
    bool Update() override;
    bool IsWindowless() const override { return true; }
    void PaintWindowless(plat::HDC dc, const plat::RECT& place) override;

protected:
    OzrLabel(const OzrLabel& source) : OzrDisplayObjectMethod(source) {}

private:
    bool TakeLook(); // whether any of it has changed
    void TakeText();
    bool ShowsNumber(const OzrData& value) const;
    plat::UINT TextFormat();

    int bgColorNumber_ = 0, fgColorNumber_ = 0;
    int horizontalAlign_ = 0, verticalAlign_ = 0;
    int fontKind_ = 0, fontFace_ = 0, fontSize_ = 0;
    bool isTransparent_ = false;
    std::string format_;
    plat::Text text_; // as shown
};
