// TabForm: one page of a TabFrame. It holds controls like a form; its frame places, shows and hides it.
#pragma once

#include "engine/display/container/ozr_container.h"

class OzrTabFrame;

extern const OzrClassEntry tabFormClass;

class OzrTabForm : public OzrContainer {
public:
    using OzrContainer::OzrContainer;

    OzrNode* Clone() const override { return new OzrTabForm(*this); }
    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool CollectValues(const ValueSink& sink) override { return CollectChildValues(sink); }
    bool Create() override { return CreatePageWindow(); }
    bool Destroy() override { return DestroyPageWindow(); }
    bool OnCreate() override { return true; }
    bool OnUpdate() override { return true; }

    virtual bool CreatePageWindow() { return OzrContainer::Create(); }
    virtual bool DestroyPageWindow() { return OzrContainer::Destroy(); }

    bool HasTab() const { return IsVisible() || !IsRunEdition(); } // and so can be chosen
    void SetArea(const plat::RECT& units, bool notify);

protected:
    OzrTabForm(const OzrTabForm& source) : OzrContainer(source) {}

private:
    OzrTabFrame* Frame();
    bool RefuseSize(int id);
};
