// Button: tells the script of clicks and of the focus. It draws itself while forms are designed, and when its
// corners are round.
#pragma once

#include "engine/controls/control_members.h"
#include "engine/display/object/ozr_display_object_method.h"

extern const OzrClassEntry buttonClass;

inline constexpr auto buttonProperties = JoinRows(
    std::array{ValueProperty(), titleProperty, toolTipProperty, cornerRadiusProperty, altKeyProperty},
    declaredAlignProperties, declaredFontProperties, displayProperties, focusProperties);
inline constexpr auto buttonEvents = JoinRows(touchEvents, rightClickedEvent, focusEvents, displayEvents);

class OzrButton : public OzrDisplayObjectMethod {
public:
    using OzrDisplayObjectMethod::OzrDisplayObjectMethod;

    OzrNode* Clone() const override { return new OzrButton(*this); }
    bool Update() override;
    bool WantsKey(const KeyEventArgs& key) override;

protected:
    OzrButton(const OzrButton& source) : OzrDisplayObjectMethod(source) {}

    plat::HWND CreateOwnWindow(plat::HWND parent) override;
    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;

    virtual bool DrawsItself() const { return cornerRadius_ > 0 || !IsRunEdition(); }
    virtual void DrawButton(const plat::DRAWITEMSTRUCT& item);
    virtual void OnClicked() { Press(); }

    int CornerRadius() const { return cornerRadius_; }   // in pixels, as of the last update
    void PaintCorners(const plat::DRAWITEMSTRUCT& item); // what round corners leave free

private:
    void DrawTitle(const plat::DRAWITEMSTRUCT& item, int state);

    int cornerRadius_ = 0;
};
