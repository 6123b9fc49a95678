// The root of a form application: it owns the colours, fonts and factors that all visible objects share.
#pragma once

#include "engine/display/drawing/display_palette.h"
#include "engine/display/drawing/font_cache.h"
#include "engine/display/object/display_host.h"
#include "engine/display/object/ozr_display_object_method.h"

extern const OzrClassEntry rootClass; // its factory is the host's

class OzrRootBase : public OzrDisplayObjectMethod {
public:
    using OzrDisplayObjectMethod::OzrDisplayObjectMethod;

    // Hosts may share them between several applications.
    virtual DisplayPalette& Palette() = 0;
    virtual FontCache& Fonts() = 0;
    virtual DisplayHost& ItsHost() { return plainHost_; }

    // The pixels that a form directly in the root fills; none: it keeps its own size.
    virtual std::optional<plat::SIZE> GetPageSize() const { return {}; }
    // The same in the units of scripts. None also while the form's own size is still to decide the scale.
    std::optional<plat::SIZE> PageUnits();
    void FitPage(bool notify); // gives the form that size

    // The frame around the root. A form that keeps its own size asks it to follow.
    plat::SIZE GetFrameExtent(int clientWidth, bool withoutBar) override;
    virtual std::optional<int> GetBarHeight() const { return {}; } // of its status bar
    virtual void SetFrameWidth(int /*outer*/) {}
    virtual void SetFrameHeight(int /*outer*/) {}
    bool menuBar = false;

    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool ReadProperty(int id, OzrData& value) override;
    bool OnChildAdded(OzrNode& child) override;
    bool SetPaletteColor(int entry, int red, int green, int blue) override;
    void OnTreeChanged() override; // the views are to follow

private:
    DisplayHost plainHost_;
};
