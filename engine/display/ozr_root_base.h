// The root of a form application: it owns the colours and fonts that all visible objects share.
#pragma once

#include "engine/display/display_palette.h"
#include "engine/display/font_cache.h"
#include "engine/display/ozr_display_object_method.h"

extern const OzrClassEntry rootClass; // its factory is the host's

class OzrRootBase : public OzrDisplayObjectMethod {
public:
    using OzrDisplayObjectMethod::OzrDisplayObjectMethod;

    // Hosts may share them between several applications.
    virtual DisplayPalette& Palette() = 0;
    virtual FontCache& Fonts() = 0;

    // The size of a form that stands directly in the root; none: its own.
    virtual std::optional<plat::SIZE> GetPageSize() const { return {}; }

    bool SetPaletteColor(int entry, int red, int green, int blue) override;
    void OnTreeChanged() override; // the views are to follow
};
