#include "engine/flexview/script/flex_classes.h"

#include "engine/classes/member_rows.h"
#include "engine/flexview/items/ozr_flex_button.h"
#include "engine/flexview/items/ozr_flex_check_box.h"
#include "engine/flexview/items/ozr_flex_label.h"
#include "engine/flexview/items/ozr_flex_list_box.h"
#include "engine/flexview/items/ozr_flex_record.h"
#include "engine/flexview/items/ozr_flex_set.h"
#include "engine/flexview/items/ozr_flex_text_box.h"
#include "engine/flexview/items/ozr_flex_tree_header.h"
#include "engine/flexview/script/flex_operators.h"
#include "engine/flexview/script/flex_rows.h"
#include "engine/flexview/script/ozr_flex_cell.h"
#include "engine/flexview/script/ozr_flex_row.h"

namespace {

using namespace FlexRows;

constexpr OzrClassEntry viewClass{
    .name = "FlexView",
    .kind = ClassKind::Container,
    .flags = {.attachable = true, .focusable = true, .innerDisplay = true, .inForms = true},
    .itemClass = "+FlexRecord",
    .baseClass = "FocusObject",
    .factory = MakeObject<OzrFlexView>,
    .properties = viewProperties,
    .methods = viewMethods,
    .events = viewEvents,
    .constants = viewConstants,
};

constexpr OzrClassEntry recordClass{
    .name = "FlexRecord",
    .flags = {.attachable = true},
    .itemClass = "+FlexItem",
    .baseClass = "Object",
    .factory = MakeObject<OzrFlexRecord>,
    .properties = recordProperties,
};

constexpr OzrClassEntry rowClass{
    .name = "FlexRow",
    .baseClass = "Object",
    .factory = MakeObject<OzrFlexRow>,
    .properties = rowProperties,
    .methods = rowMethods,
};

constexpr OzrClassEntry Item(const char* name, const char* baseClass, OzrObjectFactory factory,
                             std::span<const OzrPropertyEntry> properties,
                             std::span<const OzrEventEntry> events,
                             std::span<const OzrMethodEntry> methods = {}) {
    return {.name = name,
            .flags = {.attachable = true},
            .baseClass = baseClass,
            .factory = factory,
            .properties = properties,
            .methods = methods,
            .events = events};
}

constexpr OzrClassEntry Set(const char* name, OzrObjectFactory factory) {
    OzrClassEntry row = Item(name, "FlexItem", factory, setProperties, titleEvents);
    row.itemClass = "+FlexItem";
    return row;
}

constexpr OzrClassEntry itemClasses[] = {
    Item("FlexItem", "Object", nullptr, itemProperties, titleEvents),
    Set("FlexColumnSet", MakeObject<OzrFlexColSet>),
    Set("FlexRowSet", MakeObject<OzrFlexRowSet>),
    Item("FlexData", "FlexItem", nullptr, dataProperties, titleEvents),
    Item("FlexHeader", "FlexData", MakeObject<OzrFlexHeader>, headerProperties, labelEvents, imageMethods),
    Item("FlexGroupHeader", "FlexHeader", MakeObject<OzrFlexGHeader>, groupHeaderProperties, labelEvents),
    Item("FlexTreeHeader", "FlexGroupHeader", MakeObject<OzrFlexTHeader>, treeHeaderProperties, labelEvents),
    Item("FlexLabel", "FlexData", MakeObject<OzrFlexLabel>, labelProperties, labelEvents, imageMethods),
    Item("FlexIndentLabel", "FlexLabel", MakeObject<OzrFlexILabel>, indentLabelProperties, labelEvents),
    Item("FlexButton", "FlexData", MakeObject<OzrFlexButton>, buttonProperties, buttonEvents),
    Item("FlexCheckButton", "FlexData", MakeObject<OzrFlexCheckBox>, checkProperties, checkEvents),
    Item("FlexTextBox", "FlexData", MakeObject<OzrFlexTextBox>, textBoxProperties, textBoxEvents),
    Item("FlexListBox", "FlexData", MakeObject<OzrFlexListBox>, listBoxProperties, listBoxEvents),
};

constexpr OzrClassEntry Cell(const char* name, std::span<const OzrPropertyEntry> properties,
                             const char* baseClass = "FlexCell") {
    return {
        .name = name, .baseClass = baseClass, .factory = MakeObject<OzrFlexCell>, .properties = properties};
}

constexpr OzrClassEntry cellClasses[] = {
    {.name = "FlexCell", .baseClass = "Object", .properties = cellProperties},
    Cell("FlexHeaderCell", iconCellProperties),
    Cell("FlexGroupHeaderCell", iconCellProperties),
    Cell("FlexTreeHeaderCell", iconCellProperties),
    Cell("FlexLabelCell", iconCellProperties),
    Cell("FlexIndentLabelCell", indentCellProperties, "FlexLabelCell"),
    Cell("FlexButtonCell", activeCellProperties),
    Cell("FlexCheckButtonCell", checkCellProperties),
    Cell("FlexTextBoxCell", textCellProperties),
    Cell("FlexListBoxCell", activeCellProperties),
};

constexpr auto classes = [] {
    std::array<const OzrClassEntry*, 3 + std::size(itemClasses) + std::size(cellClasses)> all{&viewClass,
                                                                                              &recordClass};
    size_t at = 2;
    for (const OzrClassEntry& row : itemClasses) all[at++] = &row;
    all[at++] = &rowClass;
    for (const OzrClassEntry& row : cellClasses) all[at++] = &row;
    return all;
}();

constexpr OzrOperatorEntry operators[] = {
    {.opcode = OperatorCode::Stream,
     .className = "FlexView",
     .operand = "CSVDocument",
     .function = LoadFromCsv},
    {.opcode = OperatorCode::Stream,
     .className = "FlexView",
     .operand = "StreamReader",
     .function = LoadFromStream},
    {.opcode = OperatorCode::Stream,
     .className = "CSVDocument",
     .operand = "FlexView",
     .function = SaveToCsv},
};

} // namespace

std::span<const OzrClassEntry* const> FlexClasses() {
    return classes;
}

std::span<const OzrOperatorEntry> FlexOperators() {
    return operators;
}
