#include "designer/project/model/project_settings.h"

#include "designer/base/files/encodings.h"
#include "designer/base/settings/designer_settings.h"
#include "designer/script/classes/ozr_lang_context_d.h"
#include "engine/display/drawing/palette_table.h"

#include <algorithm>

void PreTestTool::TakeNameFrom(const std::vector<USERTOOL>& tools) {
    if (!name.isEmpty() || PlaceIn(tools) < 0) return;
    name = tools[no].name;
    command = tools[no].command;
}

// By its name; one that has got another name, by its program.
int PreTestTool::PlaceIn(const std::vector<USERTOOL>& tools) const {
    const int count = static_cast<int>(tools.size());
    const bool isInside = no >= 0 && no < count;
    if (name.isEmpty()) return isInside ? no : -1;
    for (const auto& [field, wanted] : {std::pair(&USERTOOL::name, name), {&USERTOOL::command, command}}) {
        if (isInside && tools[no].*field == wanted) return no;
        const auto found = std::ranges::find(tools, wanted, field);
        if (found != tools.end()) return static_cast<int>(found - tools.begin());
    }
    return -1;
}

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
