// The root object on a device: its window is the view, its page fills it, and its members are the runtime's
// services.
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
    plat::SIZE GetFrameExtent(int clientWidth, bool withoutBar) override;

    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool Create() override;
    bool OnCreate() override { return true; } // the window shows already
    bool Update() override;
    bool Destroy() override;

    void FollowView(); // when the window has another size now
    bool HearsClose() const;

private:
    using Arguments = std::span<OzrData>;

    DeviceShell& Shell() const;
    void TakeSize(bool notify);
    bool MayTurn(int orientation) const;

    // ozr_root_wnd_methods.cpp
    bool ToTexts(Arguments arguments) const;
    bool Login(Arguments arguments);
    bool Leave(std::string url);
    bool SetWareki(Arguments arguments);
    bool DecideValue();
    bool DeleteCache(Arguments arguments);
    bool SetBookMark(Arguments arguments);
    bool GetBookMark(OzrData& result);
    bool Saved(bool isSaved) const;
    bool ShowMenu(OzrData& bars);
    bool CopyString(OzrData& text);
    bool PasteString(OzrData& result);
    bool ShowSip(OzrData& mode);
    bool SetUserSip(Arguments arguments);
    bool Dial(OzrData& what, OzrData& result);
    bool GetPowerState(OzrData& result);

    DisplayPalette palette_;
    FontCache fonts_;
    plat::SIZE pageSize_;
};
