// The root object on a device: its window is the view, its page fills it.
#pragma once

#include "engine/display/object/ozr_root_base.h"

class DeviceShell;

class OzrRootWnd : public OzrRootBase {
public:
    OzrRootWnd(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name);

    DisplayPalette& Palette() override { return palette_; }
    FontCache& Fonts() override { return fonts_; }
    DisplayHost& ItsHost() override;
    std::optional<plat::SIZE> GetPageSize() const override { return pageSize_; }
    int BgColorNumber() { return IntegerOf(DisplayId::BgColor); }

    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool Create() override;
    bool OnCreate() override { return true; } // the window shows already
    bool Update() override;
    bool Destroy() override;

    void FollowView(); // when the window has another size now

private:
    DeviceShell& Shell() const;
    void TakeSize(plat::SIZE view, bool notify);

    DisplayPalette palette_;
    FontCache fonts_;
    plat::SIZE pageSize_;
    bool endsProgram_ = false; // when its view goes
};
