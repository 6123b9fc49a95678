// The design-time variant of a visible class. It has a view only where the designer shows one; there it shows
// and stays enabled, whatever Visible and Active say.
#pragma once

#include "designer/script/objects/design_host_record.h"
#include "designer/script/objects/designed.h"
#include "engine/display/object/ozr_display_object_base.h"

template <class Control>
class DesignedControl : public Designed<Control> {
public:
    using Designed<Control>::Designed;
    OzrNode* Clone() const override { return new DesignedControl(*this); }

    bool Create() override { return !Record().CreatesWindows() || Control::Create(); }
    bool Update() override { return !this->IsCreated() || Control::Update(); }
    bool IsPainted() const override { return true; }

    bool OnCreate() override {
        if (this->IsWindowless()) return Control::OnCreate();
        plat::ShowWindow(this->GetWindowHandle(), true);
        return true;
    }
    bool OnUpdate() override { return true; }

protected:
    const DesignHostRecord& Record() const { return DesignHostRecord::Of(*this); }
};
