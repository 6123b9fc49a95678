// Form: the window that holds an application's controls, and may scale them.
#pragma once

#include "engine/display/page/ozr_page.h"

extern const OzrClassEntry formClass;

class OzrForm : public OzrPage {
public:
    using OzrPage::OzrPage;

    OzrNode* Clone() const override { return new OzrForm(*this); }
    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool Create() override;
    bool Update() override;

    DeviceScaler ContentScaler() const override;
    plat::RECT PlaceInParent() const override;

protected:
    OzrForm(const OzrForm& source) : OzrPage(source), ownScale_(source.ownScale_) {}

private:
    bool IsPageOfRoot() const;
    bool SetScale(int id, const OzrData& value, bool notify);
    bool SetSize(int id, const OzrData& value, bool notify);
    void ResizeFrame(bool hasNewWidth, bool notify);

    DeviceScaler ownScale_;
    bool isResizingFrame_ = false; // which would hand its sizes back
};
