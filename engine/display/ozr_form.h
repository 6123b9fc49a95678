// Form: the window that holds an application's controls.
#pragma once

#include "engine/display/ozr_display_object_method.h"

extern const OzrClassEntry formClass;

class OzrForm : public OzrDisplayObjectMethod {
public:
    using OzrDisplayObjectMethod::OzrDisplayObjectMethod;

    static bool RegisterFormClass(); // of windows; once, before the first form

    OzrNode* Clone() const override { return new OzrForm(*this); }
    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool Update() override;
    bool CollectValues(const ValueSink& sink) override { return CollectChildValues(sink); }

protected:
    OzrForm(const OzrForm& source) : OzrDisplayObjectMethod(source) {}
    plat::HWND CreateOwnWindow(plat::HWND parent) override;
    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;

private:
    bool IsPageOfRoot() const;
};
