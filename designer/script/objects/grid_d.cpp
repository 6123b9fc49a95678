// The design-time variants of the grid and its parts.
#include "designer/script/objects/design_classes.h"
#include "designer/script/objects/designed_control.h"
#include "engine/classes/member_rows.h"
#include "engine/flexview/items/ozr_flex_button.h"
#include "engine/flexview/items/ozr_flex_check_box.h"
#include "engine/flexview/items/ozr_flex_label.h"
#include "engine/flexview/items/ozr_flex_list_box.h"
#include "engine/flexview/items/ozr_flex_record.h"
#include "engine/flexview/items/ozr_flex_set.h"
#include "engine/flexview/items/ozr_flex_text_box.h"
#include "engine/flexview/items/ozr_flex_tree_header.h"
#include "engine/flexview/script/ozr_flex_cell.h"
#include "engine/flexview/script/ozr_flex_row.h"
#include "engine/flexview/view/ozr_flex_view.h"

namespace {

using OzrFlexViewD = DesignedControl<OzrFlexView>;

constexpr OzrClassCatalog::Override factories[] = {
    {"FlexView", MakeObject<OzrFlexViewD>},
    {"FlexRecord", MakeDesigned<OzrFlexRecord>},
    {"FlexRow", MakeDesigned<OzrFlexRow>},
    {"FlexRowSet", MakeDesigned<OzrFlexRowSet>},
    {"FlexColumnSet", MakeDesigned<OzrFlexColSet>},
    {"FlexLabel", MakeDesigned<OzrFlexLabel>},
    {"FlexIndentLabel", MakeDesigned<OzrFlexILabel>},
    {"FlexButton", MakeDesigned<OzrFlexButton>},
    {"FlexCheckButton", MakeDesigned<OzrFlexCheckBox>},
    {"FlexTextBox", MakeDesigned<OzrFlexTextBox>},
    {"FlexListBox", MakeDesigned<OzrFlexListBox>},
    {"FlexHeader", MakeDesigned<OzrFlexHeader>},
    {"FlexGroupHeader", MakeDesigned<OzrFlexGHeader>},
    {"FlexTreeHeader", MakeDesigned<OzrFlexTHeader>},
    {"FlexLabelCell", MakeDesigned<OzrFlexCell>},
    {"FlexIndentLabelCell", MakeDesigned<OzrFlexCell>},
    {"FlexButtonCell", MakeDesigned<OzrFlexCell>},
    {"FlexCheckButtonCell", MakeDesigned<OzrFlexCell>},
    {"FlexTextBoxCell", MakeDesigned<OzrFlexCell>},
    {"FlexListBoxCell", MakeDesigned<OzrFlexCell>},
    {"FlexHeaderCell", MakeDesigned<OzrFlexCell>},
    {"FlexGroupHeaderCell", MakeDesigned<OzrFlexCell>},
    {"FlexTreeHeaderCell", MakeDesigned<OzrFlexCell>},
};

} // namespace

std::span<const OzrClassCatalog::Override> GridFactories() {
    return factories;
}
