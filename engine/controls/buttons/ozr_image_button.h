// ImageButton: a button with a picture, and another one for when it is pressed. It can also toggle.
#pragma once

#include "engine/controls/buttons/ozr_button.h"
#include "engine/controls/labels/picture_slot.h"

extern const OzrClassEntry imageButtonClass;

class OzrImageButton : public OzrButton {
public:
    using OzrButton::OzrButton;

    OzrNode* Clone() const override { return new OzrImageButton(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    void ReleaseReferences() override;
    bool Update() override;

    PictureSlot& Picture() { return picture_; }

protected:
    OzrImageButton(const OzrImageButton& source) : OzrButton(source) {}

    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;
    bool DrawsItself() const override { return true; }
    void DrawButton(const plat::DRAWITEMSTRUCT& item) override;
    void OnClicked() override;

    PictureSlot picture_{*this}, pushedPicture_{*this};

private:
    // As of the last update.
    struct Look {
        PictureLook picture;
        int style = 0, mode = 0, fgColor = 0, bgColor = 0;
        bool isToggled = false, isActive = true, hasNoPrefix = false;
        bool operator==(const Look&) const = default;
    };
    Look ReadLook();

    void PaintFace(const plat::DRAWITEMSTRUCT& item, const plat::RECT& face, bool isIcon);
    void PaintEdge(const plat::DRAWITEMSTRUCT& item, const plat::RECT& face, bool isPressed) const;
    void SetHovered(bool isHovered);

    Look look_;
    bool isHovered_ = false;
};
