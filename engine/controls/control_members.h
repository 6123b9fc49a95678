// Numbers and rows of the members that controls have beside those of all visible objects.
#pragma once

#include "engine/classes/member_rows.h"
#include "engine/display/object/display_members.h"

namespace ControlId { // of properties
enum : int {
    AutoTab = 89,
    Password = 90,
    ImeMode = 91,
    InputMode = 92,
    SelectionMode = 106,
    Selected = 111,
    UseHelper = 121,
    TabHeight = 123,
    TabWidth = 124,
    Arrangement = 125,
    TabStyle = 126,
    TabPosition = 127,
    Resize = 151,
    UndecidedStyle = 155,
    InvalidDate = 158,
    BoxStyle = 159,
    TitlePosition = 160,
    TitleAlign = 161,
    Mask = 162,
    UndecidedColor = 163,
    InvalidText = 164,
    EditText = 165,
    ButtonMode = 166,
    ButtonStyle = 167,
    HorzPlacement = 168,
    VertPlacement = 170,
    DropdownWidth = 180,
    Toggle = 216,
    Spacing = 218,
    ImageWidth = 223,
    ImageHeight = 224,
    ShowFormat = 225,
    IsNull = 226,
    Url = 259,
    DisableToday = 264,
    TabFgColor = 268,
    TabBgColor = 269,
    DropDownStyle = 576,
    DropDownKey = 1286,
    SipMode = 1573,
    ItemHeight = 1574,
    UsePageTurning = 1575,
    TitleHeight = 1576,
    IsBusy = 1579,
    Silent = 1580,
    AllowAction = 1581,
    CornerRadius = 1584,
};
}

namespace ControlMethod {
enum : int {
    SetImage = 77,
    ResetImage = 78,
    ResetPushedImage = 79,
    SetPushedImage = 82,
    SetMargins = 143,
    GetSelection = 154,
    SetSelection = 155,
    ShowHelper = 230,
};
}

constexpr OzrPropertyEntry TextProperty(const char* name, int id) {
    return {.name = name, .id = static_cast<int16_t>(id), .type = OzrDataType::String};
}
constexpr OzrPropertyEntry ValueProperty(OzrDataType type = OzrDataType::Undefined) {
    return {.name = "Value", .id = PropertyId::Value, .type = type};
}
constexpr OzrConstantEntry Named(const char* name, int value) {
    return {.name = name, .integer = value};
}

inline constexpr OzrPropertyEntry titleProperty = TextProperty("Title", DisplayId::Title);
inline constexpr OzrPropertyEntry formatProperty{
    .name = "Format", .id = DisplayId::Format, .type = OzrDataType::String, .attribute = 0x200};
inline constexpr OzrPropertyEntry cornerRadiusProperty =
    IntegerProperty("CornerRadius", ControlId::CornerRadius, nullptr);
inline constexpr OzrPropertyEntry noPrefixProperty = FlagProperty("NoPrefix", DisplayId::NoPrefix, falseTrue);
inline constexpr std::array colorProperties = {ColorProperty("FgColor", DisplayId::FgColor),
                                               ColorProperty("BgColor", DisplayId::BgColor)};
inline constexpr std::array alignProperties = {
    IntegerProperty("HorizontalAlign", DisplayId::HorizontalAlign, nullptr, horizontalSides),
    IntegerProperty("VerticalAlign", DisplayId::VerticalAlign, nullptr, verticalSides)};
inline constexpr std::array declaredAlignProperties = {Declared(alignProperties[0]),
                                                       Declared(alignProperties[1])};

inline constexpr std::array clickedEvent = {clickEvents[0]}, rightClickedEvent = {clickEvents[1]},
                            doubleClickedEvent = {clickEvents[2]};

inline constexpr OzrClassEntry::Flags controlFlags{.attachable = true, .innerDisplay = true, .inForms = true};
inline constexpr OzrClassEntry::Flags focusControlFlags{
    .attachable = true, .focusable = true, .innerDisplay = true, .inForms = true};
inline constexpr OzrClassEntry::Flags groupFlags{
    .attachable = true, .innerDisplay = true, .arrayedChildren = true, .inForms = true};
