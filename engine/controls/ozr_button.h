// Button: tells the script of clicks and of the focus. While forms are designed it draws itself.
#pragma once

#include "engine/display/object/ozr_display_object_method.h"

extern const OzrClassEntry buttonClass;

class OzrButton : public OzrDisplayObjectMethod {
public:
    using OzrDisplayObjectMethod::OzrDisplayObjectMethod;

    OzrNode* Clone() const override { return new OzrButton(*this); }
    bool Update() override;

protected:
    OzrButton(const OzrButton& source) : OzrDisplayObjectMethod(source) {}
    plat::HWND CreateOwnWindow(plat::HWND parent) override;
    bool WantsKey(const KeyEventArgs& key) override { return key.virtualKey == ' '; }
    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;

private:
    void TakeTitle();
    bool OnNotice(int code);
    void DrawButton(const plat::DRAWITEMSTRUCT& item);
    void DrawCaption(plat::HDC dc, const plat::Text& text);

    int horizontalAlign_ = 0; // as when the window was made
};
