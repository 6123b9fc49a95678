// The properties, methods, events and constants of the grid's classes.
#pragma once

#include "engine/classes/member_rows.h"
#include "engine/controls/fields/field_members.h"
#include "engine/display/object/display_members.h"
#include "engine/flexview/model/flex_members.h"

namespace FlexRows {

using Range = OzrPropertyEntry::Range;

constexpr OzrPropertyEntry Text(const char* name, int id) {
    return {.name = name, .id = static_cast<int16_t>(id), .type = OzrDataType::String};
}
constexpr OzrConstantEntry Named(const char* name, int value) {
    return {.name = name, .integer = value};
}
constexpr OzrEventEntry Event(const char* handler, int code) {
    return {.name = handler + std::string_view("On").size(), .code = code, .handler = handler};
}

// The first constant of each list is the first value.
inline constexpr OzrConstantEntry minusOne[] = {Named("-1", -1)}, twenty[] = {Named("20", 20)};
inline constexpr OzrConstantEntry fromClear[] = {Named("0", 0),    Named("10", 10), Named("20", 20),
                                                 Named("40", 40),  Named("60", 60), Named("80", 80),
                                                 Named("100", 100)};
inline constexpr OzrConstantEntry fromOpaque[] = {Named("100", 100), Named("80", 80), Named("60", 60),
                                                  Named("40", 40),   Named("20", 20), Named("10", 10),
                                                  Named("0", 0)};
inline constexpr OzrConstantEntry cursorMoves[] = {
    Named("0", 0), Named("$INPUTITEM", CursorMove::InputItem), Named("$ENTER", CursorMove::Enter),
    Named("$LINEFEED", CursorMove::LineFeed), Named("$LINEUP", CursorMove::LineUp)};
inline constexpr auto gridFontSizes = std::span(fontSizes).first<11>();
inline constexpr auto markers = NumberedNames({"0", "$UPMARKER", "$DOWNMARKER"});
inline constexpr auto backgroundStyles = NumberedNames({"$INDENT", "$NONE", "$LINE", "$PANEL", "$FILL"});
inline constexpr auto dropDownStyles = NumberedNames({"$STD", "$FLOATING"});
inline constexpr auto sipModes = NumberedNames({"$STD"});
inline constexpr Range percent{0, 100}, alignRange{0, 3}, markerRange{0, 2}, borderRange{0, 12},
    cursorMoveRange{0, 15}, lengthRange{0, 3000};

inline constexpr OzrPropertyEntry value{.name = "Value", .id = FlexId::Value};
inline constexpr OzrPropertyEntry icon = IntegerProperty("Icon", FlexId::Icon, nullptr);
inline constexpr OzrPropertyEntry active = FlagProperty("Active", FlexId::Active, trueFalse);
inline constexpr OzrPropertyEntry selected = FlagProperty("Selected", FlexId::Selected, trueFalse);
inline constexpr OzrPropertyEntry editable = FlagProperty("Editable", FlexId::Editable, trueFalse);
inline constexpr OzrPropertyEntry foldable = FlagProperty("Foldable", FlexId::Foldable, trueFalse);
inline constexpr OzrPropertyEntry autoCursorMove =
    IntegerProperty("AutoCursorMove", FlexId::AutoCursorMove, nullptr, falseTrue);
inline constexpr std::array borders = {
    FlagProperty("Border", DisplayId::Border, falseTrue),
    IntegerProperty("BorderStyle", DisplayId::BorderStyle, &borderRange, borderStyles)};
inline constexpr std::array treeKeys = {Text("Key", FlexId::Key), Text("ParentKey", FlexId::ParentKey),
                                        FlagProperty("Folding", FlexId::Folding, falseTrue)};

// The view

inline constexpr auto viewProperties = JoinRows(
    std::array{
        IntegerProperty("RowPosition", FlexId::RowPosition, nullptr, minusOne),
        IntegerProperty("ColumnPosition", FlexId::ColumnPosition, nullptr, minusOne),
        Declared(IntegerProperty("RowCount", FlexId::RowCount, nullptr)),
        ColorProperty("CursorColor", FlexId::CursorColor),
        IntegerProperty("CursorCellOpacity", FlexId::CursorCellOpacity, &percent, fromClear),
        IntegerProperty("CursorLineOpacity", FlexId::CursorLineOpacity, &percent, fromOpaque),
        ColorProperty("CursorTextColor", FlexId::CursorTextColor),
        Declared(IntegerProperty("HScroll", FlexId::HScroll, nullptr, scrollModes)),
        Declared(IntegerProperty("VScroll", FlexId::VScroll, nullptr, scrollModes)),
        IntegerProperty("ShowTitle", FlexId::ShowTitle, &flagRange, trueFalse),
        ColorProperty("TitleBgColor", FlexId::TitleBgColor),
        ColorProperty("TitleFgColor", FlexId::TitleFgColor),
        IntegerProperty("TitleHeight", FlexId::TitleHeight, &sizeRange, twenty),
        IntegerProperty("CursorMove", FlexId::CursorMove, &cursorMoveRange, cursorMoves),
        Declared(FlagProperty("UseTitleFont", FlexId::UseTitleFont, falseTrue)),
        Declared(IntegerProperty("TitleFontKind", FlexId::TitleFontKind, nullptr, fontKinds)),
        Declared(IntegerProperty("TitleFontFace", FlexId::TitleFontFace, nullptr, fontFaces)),
        Declared(IntegerProperty("TitleFontSize", FlexId::TitleFontSize, &fontSizeRange, gridFontSizes)),
        Declared(borders[0]),
        ColorProperty("BgColor", DisplayId::BgColor),
        FlagProperty("NoPrefix", DisplayId::NoPrefix, falseTrue),
    },
    std::array{declaredFontProperties[0], declaredFontProperties[1],
               Declared(IntegerProperty("FontSize", DisplayId::FontSize, &fontSizeRange, gridFontSizes))},
    focusProperties, displayProperties);

inline constexpr OzrMethodEntry viewMethods[] = {
    Changes("ClearRows", FlexMethod::ClearRows, "void"),
    Changes("InsertRow", FlexMethod::InsertRow, "FlexRow", {0, 2}, "count, position"),
    Changes("DeleteRow", FlexMethod::DeleteRow, "FlexRow", 1, "index"),
    Reads("GetRow", FlexMethod::GetRow, "FlexRow", {0, 1}, "index"),
    Changes("Sort", FlexMethod::Sort, "void", {1, 3}, "column, order, property"),
    Changes("IndentSort", FlexMethod::IndentSort, "void", {0, 3}, "column, order, property"),
    Acts("SetScrollPos", FlexMethod::SetScrollPos, "void", 1, "row"),
    Reads("GetScrollPos", FlexMethod::GetScrollPos, "integer"),
};
inline constexpr auto viewEvents = JoinRows(
    std::array{Event("OnScrolled", FlexEvent::Scrolled), Event("OnCursorMoved", FlexEvent::CursorMoved)},
    focusEvents, displayEvents);
// The two ends have each other's names, and scripts rely on it.
inline constexpr OzrConstantEntry viewConstants[] = {Named("InvalidPosition", FlexPosition::Invalid),
                                                     Named("NextEndPosition", FlexPosition::BeforeFirst),
                                                     Named("PrevEndPosition", FlexPosition::BehindLast)};

inline constexpr auto recordProperties =
    JoinRows(std::array{value, IntegerProperty("Height", PropertyId::Height, &sizeRange, twenty),
                        ColorProperty("BgColor", DisplayId::BgColor),
                        IntegerProperty("StripedOpacity", FlexId::StripedOpacity, &percent, fromOpaque)},
             borders);

// Rows and cells

inline constexpr OzrPropertyEntry rowProperties[] = {
    ReadOnly("Position", FlexId::Position, OzrDataType::Integer),
    ReadOnly("End", FlexId::End, OzrDataType::Boolean),
    ReadOnly("InvalidState", FlexId::InvalidState, OzrDataType::Boolean)};
inline constexpr OzrMethodEntry rowMethods[] = {
    Changes("MoveNext", FlexMethod::MoveNext, "boolean"),
    Changes("MovePrev", FlexMethod::MovePrev, "boolean"),
    Reads("GetColumn", FlexMethod::GetColumn, "FlexCell", 1, "index"),
    Reads("GetHeaderColumn", FlexMethod::GetHeaderColumn, "FlexCell", 1, "index"),
};

inline constexpr std::array cellProperties = {
    value, Text("Data", FlexId::Data),
    IntegerProperty("FgColor", FlexId::FgColor, nullptr, PaletteTable::names),
    IntegerProperty("BgColor", FlexId::BgColor, nullptr, PaletteTable::names)};
inline constexpr auto iconCellProperties = JoinRows(cellProperties, std::array{icon});
inline constexpr auto indentCellProperties = JoinRows(iconCellProperties, treeKeys);
inline constexpr auto activeCellProperties = JoinRows(cellProperties, std::array{active});
inline constexpr auto checkCellProperties = JoinRows(cellProperties, std::array{selected, active});
inline constexpr auto textCellProperties = JoinRows(cellProperties, std::array{editable});

// Items

constexpr auto ItemProperties(const Range* colors, const Range* sides) {
    return std::array{
        IntegerProperty("Width", PropertyId::Width, &sizeRange, hundred),
        Text("Title", DisplayId::Title),
        Declared(IntegerProperty("TitleHorzAlign", FlexId::TitleHorzAlign, sides, horizontalSides)),
        Declared(IntegerProperty("TitleVertAlign", FlexId::TitleVertAlign, sides, verticalSides)),
        IntegerProperty("TitleBgColor", FlexId::TitleBgColor, colors, PaletteTable::names),
        IntegerProperty("TitleFgColor", FlexId::TitleFgColor, colors, PaletteTable::names),
        Declared(IntegerProperty("TitleRows", FlexId::TitleRows, nullptr)),
        IntegerProperty("TitleMarker", FlexId::TitleMarker, &markerRange, markers),
        FlagProperty("TitleResize", FlexId::TitleResize, falseTrue),
    };
}
inline constexpr auto itemProperties = ItemProperties(nullptr, nullptr);
inline constexpr auto setProperties = JoinRows(std::array{value}, ItemProperties(&colorRange, &alignRange));
inline constexpr auto dataProperties = JoinRows(
    cellProperties, itemProperties,
    std::array{
        Declared(Text("Format", DisplayId::Format)),
        Declared(IntegerProperty("HorizontalAlign", DisplayId::HorizontalAlign, nullptr, horizontalSides)),
        Declared(IntegerProperty("VerticalAlign", DisplayId::VerticalAlign, nullptr, verticalSides))});
inline constexpr auto framedProperties = JoinRows(dataProperties, borders, std::array{tapAndHoldProperty});

inline constexpr auto labelProperties = JoinRows(framedProperties, std::array{icon});
inline constexpr auto indentLabelProperties = JoinRows(
    labelProperties, treeKeys, std::array{foldable, FlagProperty("Indent", FlexId::Indent, trueFalse)});
inline constexpr auto headerProperties =
    JoinRows(labelProperties, std::array{FlagProperty("Numbered", FlexId::Numbered, falseTrue)});
inline constexpr auto groupHeaderProperties =
    JoinRows(headerProperties, std::array{IntegerProperty("GroupCount", FlexId::GroupCount, nullptr)});
inline constexpr auto treeHeaderProperties =
    JoinRows(groupHeaderProperties,
             std::array{foldable, IntegerProperty("BgStyle", FlexId::BgStyle, nullptr, backgroundStyles)});
inline constexpr auto buttonProperties = JoinRows(dataProperties, std::array{active});
inline constexpr auto checkProperties = JoinRows(framedProperties, std::array{selected, active});
inline constexpr auto textBoxProperties =
    JoinRows(framedProperties, ImeModeProperties(nullptr),
             std::array{
                 Declared(IntegerProperty("InputMode", FlexId::InputMode, nullptr, inputModes)),
                 Declared(IntegerProperty("MaxLength", DisplayId::MaxLength, &lengthRange)),
                 Declared(autoCursorMove),
                 FlagProperty("DisableEditKey", FlexId::DisableEditKey, falseTrue),
                 Declared(IntegerProperty("SIPMode", FlexId::SipMode, nullptr, sipModes)),
                 editable,
             });
inline constexpr auto listBoxProperties =
    JoinRows(framedProperties,
             std::array{
                 Text("ListData", FlexId::ListData),
                 Declared(autoCursorMove),
                 FlagProperty("KeySelect", FlexId::KeySelect, falseTrue),
                 Declared(IntegerProperty("DropDownKey", FlexId::DropDownKey, nullptr, navigationKeys)),
                 active,
                 Declared(IntegerProperty("DropDownStyle", FlexId::DropDownStyle, nullptr, dropDownStyles)),
             });

inline constexpr OzrMethodEntry imageMethods[] = {
    Acts("SetImage", FlexMethod::SetImage, "void", 1, "imageList"),
    Acts("ResetImage", FlexMethod::ResetImage, "void")};

inline constexpr std::array titleEvents = {Event("OnTitleLClicked", FlexEvent::TitleLClicked),
                                           Event("OnTitleRClicked", FlexEvent::TitleRClicked),
                                           Event("OnTitleDClicked", FlexEvent::TitleDClicked)};
inline constexpr OzrEventEntry clicked = clickEvents[0], rightClicked = clickEvents[1];
inline constexpr auto labelEvents = JoinRows(clickEvents, titleEvents);
inline constexpr auto buttonEvents =
    JoinRows(std::array{Event("OnPushed", FlexEvent::Pushed), rightClicked}, titleEvents);
inline constexpr auto checkEvents =
    JoinRows(std::array{Event("OnCheckChanged", FlexEvent::CheckChanged), rightClicked}, titleEvents);
inline constexpr auto textBoxEvents =
    JoinRows(std::array{Event("OnTextChanged", FlexEvent::TextChanged), clicked, rightClicked}, titleEvents);
inline constexpr auto listBoxEvents =
    JoinRows(std::array{Event("OnSelectChanged", FlexEvent::SelectChanged)}, labelEvents);

} // namespace FlexRows
