// ImageLabel: a label with a picture beside, above or behind its text.
#pragma once

#include "engine/controls/labels/ozr_label.h"
#include "engine/controls/labels/picture_slot.h"

extern const OzrClassEntry imageLabelClass;

class OzrImageLabel : public OzrLabel {
public:
    using OzrLabel::OzrLabel;

    OzrNode* Clone() const override { return new OzrImageLabel(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    void ReleaseReferences() override;
    bool Update() override;
    void PaintWindowless(plat::HDC dc, const plat::RECT& area) override;

    PictureSlot& Picture() { return picture_; }

protected:
    OzrImageLabel(const OzrImageLabel& source) : OzrLabel(source) {}

    PictureSlot picture_{*this};

private:
    int RoundingRadius() const; // in pixels; 0: a plain box

    PictureLook pictureLook_;
    bool isRound_ = false;
};
