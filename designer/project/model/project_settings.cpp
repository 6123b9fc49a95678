#include "designer/project/model/project_settings.h"

#include "designer/base/files/encodings.h"
#include "designer/script/classes/ozr_lang_context_d.h"
#include "engine/display/drawing/palette_table.h"

const PaletteColors& DefaultPalette() {
    return PaletteTable::firstColors;
}

ProjectSettings::ProjectSettings() {
    information.archiveVersion = "1.0.0.0";
    information.scriptVersion = "4.5.2.0";
    constexpr int fixedPitch = 8;
    profile.standardFont = FromNarrow(OzrLangContextD::OfUser().GetFontFace(0, 0));
    profile.fixedFont = FromNarrow(OzrLangContextD::OfUser().GetFontFace(0, fixedPitch));
}
