// TabForm: one page of a TabFrame. It holds controls like a form; its frame places, shows and hides it.
#pragma once

#include "engine/display/page/ozr_page.h"

class OzrTabFrame;

extern const OzrClassEntry tabFormClass;

class OzrTabForm : public OzrPage {
public:
    using OzrPage::OzrPage;

    OzrNode* Clone() const override { return new OzrTabForm(*this); }
    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool Create() override { return CreatePageWindow(); }
    bool Destroy() override { return DestroyPageWindow(); }
    bool OnCreate() override { return true; }
    bool OnUpdate() override { return true; }

    virtual bool CreatePageWindow() { return OzrPage::Create(); }
    virtual bool DestroyPageWindow() { return OzrPage::Destroy(); }

    bool HasTab() const { return IsVisible() || !IsRunEdition(); } // and so can be chosen
    void SetArea(const plat::RECT& units, bool notify);

protected:
    OzrTabForm(const OzrTabForm& source) : OzrPage(source) {}

private:
    OzrTabFrame* Frame();
    bool RefuseSize(int id);
};
