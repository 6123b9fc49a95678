#include "engine/display/drawing/font_cache.h"

#include "engine/core/classes/targets_with.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/text/codepage.h"

plat::HFONT FontCache::Get(OzrContext& context, int kind, int style, int size, const DeviceScaler& scaler) {
    const int factor = scaler.FontFactor();
    for (const Entry& each : entries_)
        if (each.kind == kind && each.style == style && each.size == size && each.factor == factor)
            return each.font;
    plat::LOGFONT wanted = Describe(context, kind, style, size);
    // A height of 0 would ask for the standard one.
    if (wanted.height > 0) wanted.height = std::max(scaler.ScaleByFontFactor(wanted.height), 1);
    const plat::HFONT font = plat::CreateFontIndirect(wanted);
    if (font) entries_.push_back({plat::OwnedFont(font), kind, style, size, factor});
    return font;
}

plat::LOGFONT FontCache::Describe(OzrContext& context, int kind, int style, int size) {
    constexpr int percentOfSize = 132, boldWeight = 700, quarterTurn = 900;
    const OzrFontRecord* record = context.GetFontEntry(kind, style);
    int scale = record ? record->size : 0;
    if (scale == 0) scale = context.Shell().GetDefaultFontSize();

    plat::LOGFONT font;
    font.face = plat::FromNarrow(record ? record->face : context.GetFontFace(0, style));
    font.height = size * percentOfSize / 100;
    if (scale != 0) font.height = font.height * scale / 100;
    font.escapement = (style / FontStyle::FirstTurn & 3) * quarterTurn;
    if (style & FontStyle::Bold) font.weight = boldWeight;
    font.italic = style & FontStyle::Italic;
    font.underline = (style & FontStyle::Underline) &&
                     !TargetsWith::plainUnderlineStyle.Holds(context.Classes().ApiWord());
    return font;
}
