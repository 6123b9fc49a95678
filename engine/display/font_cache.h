// The fonts of all visible objects of an application, made once for each kind, style and size.
#pragma once

#include "platform/ui/drawing/handles.h"
#include "platform/ui/drawing/text.h"

class OzrContext;

namespace FontStyle {
enum : int { Bold = 1, Italic = 2, Underline = 4, Fixed = 8, FirstTurn = 0x10 }; // two bits of quarter turns
}

class FontCache {
public:
    plat::HFONT Get(OzrContext& context, int kind, int style, int size); // stays the cache's
    static plat::LOGFONT Describe(OzrContext& context, int kind, int style, int size);

private:
    struct Entry {
        plat::OwnedFont font;
        int kind, style, size;
    };
    std::vector<Entry> entries_;
};
