// The fonts of all visible objects of an application, made once for each kind, style, size and scale.
#pragma once

#include "engine/display/scale/device_scaler.h"
#include "platform/ui/drawing/handles.h"
#include "platform/ui/drawing/text.h"

class OzrContext;

namespace FontStyle {
enum : int { Bold = 1, Italic = 2, Underline = 4, Fixed = 8, FirstTurn = 0x10 }; // two bits of quarter turns
}

class FontCache {
public:
    // It stays the cache's.
    plat::HFONT Get(OzrContext& context, int kind, int style, int size, const DeviceScaler& scaler = {});
    static plat::LOGFONT Describe(OzrContext& context, int kind, int style, int size); // unscaled

private:
    struct Entry {
        plat::OwnedFont font;
        int kind, style, size, factor;
    };
    std::vector<Entry> entries_;
};
