// Numbers and rows of the members that many visible classes share. A class's own table lists them again,
// since properties and events are not inherited.
#pragma once

#include "engine/core/classes/class_rows.h"
#include "engine/core/classes/property_ids.h"
#include "engine/display/palette_table.h"

namespace DisplayId { // of properties, beside those of PropertyId
enum : int {
    Visible = 6,
    Active = 7,
    SkipTabFocus = 37,
    Title = 53,
    Border = 80,
    BgColor = 81,
    FgColor = 82,
    FontFace = 83,
    FontKind = 84,
    FontSize = 85,
    Format = 86,
    Editable = 87,
    MaxLength = 88,
    HorizontalAlign = 94,
    VerticalAlign = 95,
    ScrollBarPosition = 105,
    Transparent = 145,
    NoPrefix = 1276,
};
}

namespace DisplayMethod {
enum : int {
    SetFocus = 16,
    AppendCr = 42,
    PopupMenu = 53,
    MessageBox = 54,
    SetTimer = 55,
    RemoveTimer = 56,
    SetCursor = 98,
    ResetCursor = 99,
    MoveFocus = 115,
};
}

namespace DisplayEvent {
enum : int { FocusForward = 1, FocusBackward = 2, GetFocus = 12, LostFocus = 13, Touch = 21 };
}

namespace Align {
enum : int { Standard = 0, Near = 1, Center = 2, Far = 3 }; // near: left or top
}

template <class Row, size_t... Sizes>
constexpr auto JoinRows(const std::array<Row, Sizes>&... parts) {
    std::array<Row, (Sizes + ...)> all{};
    size_t at = 0;
    const auto add = [&](const auto& part) {
        for (const Row& row : part) all[at++] = row;
    };
    (add(parts), ...);
    return all;
}

// The first constant is the first value.
inline constexpr OzrConstantEntry falseTrue[] = {{.name = "$FALSE", .integer = 0},
                                                 {.name = "$TRUE", .integer = 1}};
inline constexpr OzrConstantEntry trueFalse[] = {{.name = "$TRUE", .integer = 1},
                                                 {.name = "$FALSE", .integer = 0}};
inline constexpr OzrConstantEntry hundred[] = {{.name = "100", .integer = 100}};
inline constexpr OzrConstantEntry lastInOrder[] = {{.name = "32767", .integer = 32767}};
inline constexpr OzrConstantEntry horizontalSides[] = {{.name = "$STD", .integer = Align::Standard},
                                                       {.name = "$LEFT", .integer = Align::Near},
                                                       {.name = "$CENTER", .integer = Align::Center},
                                                       {.name = "$RIGHT", .integer = Align::Far}};
inline constexpr OzrConstantEntry verticalSides[] = {{.name = "$STD", .integer = Align::Standard},
                                                     {.name = "$TOP", .integer = Align::Near},
                                                     {.name = "$CENTER", .integer = Align::Center},
                                                     {.name = "$BOTTOM", .integer = Align::Far}};
inline constexpr OzrConstantEntry fontKinds[] = {{.name = "$STD", .integer = 0},
                                                 {.name = "$FONT1", .integer = 1}};
inline constexpr OzrConstantEntry fontFaces[] = {{.name = "$STD", .integer = 0},
                                                 {.name = "$BOLD", .integer = 1},
                                                 {.name = "$ITALIC", .integer = 2},
                                                 {.name = "$UNDER", .integer = 4},
                                                 {.name = "$FIXED", .integer = 8}};
inline constexpr OzrConstantEntry fontSizes[] = {{.name = "10", .integer = 10}};

inline constexpr OzrPropertyEntry::Range placeRange{-32768, 32767}, sizeRange{0, 32767},
    fontSizeRange{0, 100}, flagRange{0, 1}, colorRange{0, 116};

constexpr uint8_t onlyDeclared = PropertyFlag::Initialised | PropertyFlag::Readable;

constexpr OzrPropertyEntry IntegerProperty(const char* name, int id, const OzrPropertyEntry::Range* range,
                                           std::span<const OzrConstantEntry> constants = {}) {
    return {.name = name,
            .id = static_cast<int16_t>(id),
            .type = OzrDataType::Integer,
            .constants = constants,
            .range = range};
}
constexpr OzrPropertyEntry FlagProperty(const char* name, int id,
                                        std::span<const OzrConstantEntry> constants) {
    return {.name = name,
            .id = static_cast<int16_t>(id),
            .type = OzrDataType::Boolean,
            .constants = constants,
            .range = &flagRange};
}
// One that a window takes when it is made.
constexpr OzrPropertyEntry Declared(OzrPropertyEntry row) {
    row.flags = onlyDeclared;
    return row;
}

constexpr OzrPropertyEntry ColorProperty(const char* name, int id) {
    return IntegerProperty(name, id, &colorRange, PaletteTable::names);
}

inline constexpr std::array displayProperties = {
    IntegerProperty("X", PropertyId::X, &placeRange),
    IntegerProperty("Y", PropertyId::Y, &placeRange),
    IntegerProperty("Width", PropertyId::Width, &sizeRange, hundred),
    IntegerProperty("Height", PropertyId::Height, &sizeRange, hundred),
    FlagProperty("Visible", DisplayId::Visible, trueFalse),
    FlagProperty("Active", DisplayId::Active, trueFalse),
    Declared(IntegerProperty("TabIndex", PropertyId::TabIndex, nullptr, lastInOrder)),
    FlagProperty("UseChange", PropertyId::UseChange, falseTrue),
};
inline constexpr std::array focusProperties = {
    FlagProperty("SkipTabFocus", DisplayId::SkipTabFocus, falseTrue)};
inline constexpr std::array fontProperties = {
    IntegerProperty("FontKind", DisplayId::FontKind, nullptr, fontKinds),
    IntegerProperty("FontFace", DisplayId::FontFace, nullptr, fontFaces),
    IntegerProperty("FontSize", DisplayId::FontSize, &fontSizeRange, fontSizes),
};
// Of controls whose window takes its font when it is made.
inline constexpr std::array declaredFontProperties = {
    Declared(fontProperties[0]), Declared(fontProperties[1]), Declared(fontProperties[2])};

inline constexpr std::array displayEvents = {
    OzrEventEntry{.name = "Change", .code = EventCode::Change, .handler = "OnChange"}};
inline constexpr std::array focusEvents = {
    OzrEventEntry{.name = "GetFocus", .code = DisplayEvent::GetFocus, .handler = "OnGetFocus"},
    OzrEventEntry{.name = "LostFocus", .code = DisplayEvent::LostFocus, .handler = "OnLostFocus"}};
inline constexpr std::array touchEvents = {
    OzrEventEntry{.name = "Touch", .code = DisplayEvent::Touch, .handler = "OnTouch"}};

// The abstract classes above all visible ones.
extern const OzrClassEntry displayObjectClass, focusObjectClass, containerObjectClass, editObjectClass;
