// Numbers and rows of the members that many visible classes share. A class's own table lists them again,
// since properties and events are not inherited.
#pragma once

#include "engine/core/classes/class_rows.h"
#include "engine/core/classes/property_ids.h"
#include "engine/display/drawing/palette_table.h"

namespace DisplayId { // of properties, beside those of PropertyId
enum : int {
    Visible = 6,
    Active = 7,
    NextTabKey = 9,
    PrevTabKey = 10,
    AltKey = 11,
    Layout = 12,
    LayoutMargin = 13,
    LayoutSpacing = 14,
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
    Scroll = 105,
    BgPattern = 128,
    ToolTip = 129,
    Transparent = 145,
    BgHighQuality = 148,
    UseMouseMove = 156,
    BorderStyle = 157,
    AutoTabFocus = 253,
    UseTapAndHold = 570,
    NoPrefix = 1276,
    HorizontalScale = 1277,
    VerticalScale = 1278,
    FontScale = 1279,
    UseGesture = 1309,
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
enum : int {
    FocusForward = 1,
    FocusBackward = 2,
    GetFocus = 12,
    LostFocus = 13,
    Touch = 21,
    Clicked = 22,
    OkSelected = 23,
    CancelSelected = 24,
    YesSelected = 25,
    NoSelected = 26,
    RetrySelected = 27,
    KeyDown = 34,
    RClicked = 35,
    DoubleClicked = 36,
    Timer = 37,
    MouseMove = 40,
    RButtonUp = 48,
    LButtonUp = 49,
    FocusOperation = 53,
    Gesture = 65,
    KeyUp = 72,
};
}

namespace ArrayLayout {
enum : int { Vertical = 0, Horizontal = 1, Blank = 3, Optimal = 4 }; // optimal: as wide as the captions
}

namespace ScrollMode {
enum : int { Auto = 0, None = 1, Static = 2 };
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
// The usual one first; grids offer those up to 24.
inline constexpr OzrConstantEntry fontSizes[] = {
    {.name = "10", .integer = 10}, {.name = "6", .integer = 6},   {.name = "8", .integer = 8},
    {.name = "11", .integer = 11}, {.name = "12", .integer = 12}, {.name = "14", .integer = 14},
    {.name = "16", .integer = 16}, {.name = "18", .integer = 18}, {.name = "20", .integer = 20},
    {.name = "22", .integer = 22}, {.name = "24", .integer = 24}, {.name = "26", .integer = 26},
    {.name = "28", .integer = 28}, {.name = "36", .integer = 36}, {.name = "48", .integer = 48},
    {.name = "72", .integer = 72}};

inline constexpr OzrConstantEntry layouts[] = {{.name = "$VERTICAL", .integer = ArrayLayout::Vertical},
                                               {.name = "$HORIZONTAL", .integer = ArrayLayout::Horizontal},
                                               {.name = "$BLANK", .integer = ArrayLayout::Blank},
                                               {.name = "$OPTIMAL", .integer = ArrayLayout::Optimal}};
inline constexpr OzrConstantEntry scrollModes[] = {{.name = "$AUTO", .integer = ScrollMode::Auto},
                                                   {.name = "$NONE", .integer = ScrollMode::None},
                                                   {.name = "$STATIC", .integer = ScrollMode::Static}};
inline constexpr OzrConstantEntry mouseMoves[] = {
    {.name = "$STD", .integer = 0},        {.name = "$LEFTCLICK", .integer = 1},
    {.name = "$RIGHTCLICK", .integer = 2}, {.name = "$SHIFTKEY", .integer = 4},
    {.name = "$CTRLKEY", .integer = 8},    {.name = "$ANYTIME", .integer = 31}};
inline constexpr OzrConstantEntry gestures[] = {{.name = "$STD", .integer = 0},
                                                {.name = "$FLICK", .integer = 1},
                                                {.name = "$SWIPE", .integer = 2},
                                                {.name = "$PINCH", .integer = 4}};

// The rows for these names, numbered as they stand.
template <size_t Count>
constexpr auto NumberedNames(const char* const (&names)[Count]) {
    std::array<OzrConstantEntry, Count> rows{};
    for (size_t i = 0; i < Count; i++) rows[i] = {.name = names[i], .integer = static_cast<int32_t>(i)};
    return rows;
}
inline constexpr auto borderStyles =
    NumberedNames({"$SUNKEN", "$RISED", "$ETCHED", "$BUMP", "$GRAYFRAME", "$SOFT", "$SOFTETCHED", "$SOFTBUMP",
                   "$PLANE", "$DASH", "$DOT", "$FLATSUNKEN", "$FLATRISED"});
inline constexpr auto navigationKeys =
    NumberedNames({"0",      "$TAB",    "$ENTER",    "$F01",      "$F02",        "$F03",   "$F04",   "$F05",
                   "$F06",   "$F07",    "$F08",      "$F09",      "$F10",        "$F11",   "$F12",   "$ESC",
                   "$HOME",  "$PAGEUP", "$PAGEDOWN", "$S_TAB",    "$S_ENTER",    "$S_F01", "$S_F02", "$S_F03",
                   "$S_F04", "$S_F05",  "$S_F06",    "$S_F07",    "$S_F08",      "$S_F09", "$S_F10", "$S_F11",
                   "$S_F12", "$S_ESC",  "$S_HOME",   "$S_PAGEUP", "$S_PAGEDOWN", "$END",   "$S_END"});

// Constants of the language that belong to no property.
inline constexpr OzrConstantEntry messageBoxStyles[] = {{.name = "$OK", .integer = 1},
                                                        {.name = "$OKCANCEL", .integer = 3},
                                                        {.name = "$RETRYCANCEL", .integer = 18},
                                                        {.name = "$YESNO", .integer = 96},
                                                        {.name = "$YESNOCANCEL", .integer = 98},
                                                        {.name = "$IconStop", .integer = 0x100},
                                                        {.name = "$IconInformation", .integer = 0x200},
                                                        {.name = "$IconQuestion", .integer = 0x300},
                                                        {.name = "$IconExclamation", .integer = 0x400},
                                                        {.name = "$DEFBUTTON1", .integer = 0x1000},
                                                        {.name = "$DEFBUTTON2", .integer = 0x2000},
                                                        {.name = "$DEFBUTTON3", .integer = 0x3000},
                                                        // of the event WindowStateChanged
                                                        {.name = "$RESTORE", .integer = 0},
                                                        {.name = "$MINIMIZE", .integer = 1},
                                                        {.name = "$MAXIMIZE", .integer = 2},
                                                        {.name = "$FRONT", .integer = 8},
                                                        {.name = "$BACK", .integer = 16}};

inline constexpr OzrPropertyEntry::Range placeRange{-32768, 32767}, sizeRange{0, 32767},
    fontSizeRange{0, 100}, flagRange{0, 1}, colorRange{0, 116}, mouseMoveRange{0, 31};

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
    Declared(IntegerProperty("Layout", DisplayId::Layout, nullptr, layouts)),
    Declared(IntegerProperty("LayoutMargin", DisplayId::LayoutMargin, nullptr)),
    Declared(IntegerProperty("LayoutSpacing", DisplayId::LayoutSpacing, nullptr)),
};
inline constexpr std::array tabKeyProperties = {
    IntegerProperty("NextTabKey", DisplayId::NextTabKey, nullptr, navigationKeys),
    IntegerProperty("PrevTabKey", DisplayId::PrevTabKey, nullptr, navigationKeys)};
inline constexpr std::array focusProperties =
    JoinRows(tabKeyProperties, std::array{FlagProperty("SkipTabFocus", DisplayId::SkipTabFocus, falseTrue),
                                          FlagProperty("AutoTabFocus", DisplayId::AutoTabFocus, trueFalse)});
inline constexpr OzrPropertyEntry altKeyProperty =
    IntegerProperty("AltKey", DisplayId::AltKey, nullptr, navigationKeys);
inline constexpr OzrPropertyEntry toolTipProperty{
    .name = "ToolTip", .id = DisplayId::ToolTip, .type = OzrDataType::String}; // stored, never shown
inline constexpr OzrPropertyEntry tapAndHoldProperty =
    FlagProperty("UseTapAndHold", DisplayId::UseTapAndHold, falseTrue);
// Of forms and tabbed pages, beside their place.
inline constexpr std::array pageProperties = JoinRows(
    std::array{
        OzrPropertyEntry{.name = "Value", .id = PropertyId::Value},
        ColorProperty("BgColor", DisplayId::BgColor),
        Declared(FlagProperty("Border", DisplayId::Border, falseTrue)),
        Declared(IntegerProperty("Scroll", DisplayId::Scroll, nullptr, scrollModes)),
        IntegerProperty("UseMouseMove", DisplayId::UseMouseMove, &mouseMoveRange, mouseMoves),
        IntegerProperty("UseGesture", DisplayId::UseGesture, nullptr, gestures),
        tapAndHoldProperty,
    },
    tabKeyProperties);
inline constexpr std::array fontProperties = {
    IntegerProperty("FontKind", DisplayId::FontKind, nullptr, fontKinds),
    IntegerProperty("FontFace", DisplayId::FontFace, nullptr, fontFaces),
    IntegerProperty("FontSize", DisplayId::FontSize, &fontSizeRange, fontSizes),
};
// Of controls whose window takes its font when it is made.
inline constexpr std::array declaredFontProperties = {
    Declared(fontProperties[0]), Declared(fontProperties[1]), Declared(fontProperties[2])};

inline constexpr std::array displayEvents = {
    OzrEventEntry{.name = "Change", .code = EventCode::Change, .handler = "OnChange"},
    OzrEventEntry{.name = "OkSelected", .code = DisplayEvent::OkSelected, .handler = "OnOkSelected"},
    OzrEventEntry{
        .name = "CancelSelected", .code = DisplayEvent::CancelSelected, .handler = "OnCancelSelected"},
    OzrEventEntry{.name = "YesSelected", .code = DisplayEvent::YesSelected, .handler = "OnYesSelected"},
    OzrEventEntry{.name = "NoSelected", .code = DisplayEvent::NoSelected, .handler = "OnNoSelected"},
    OzrEventEntry{.name = "RetrySelected", .code = DisplayEvent::RetrySelected, .handler = "OnRetrySelected"},
    OzrEventEntry{.name = "Timer", .code = DisplayEvent::Timer, .handler = "OnTimer"}};
inline constexpr std::array focusEvents = {
    OzrEventEntry{.name = "GetFocus", .code = DisplayEvent::GetFocus, .handler = "OnGetFocus"},
    OzrEventEntry{.name = "LostFocus", .code = DisplayEvent::LostFocus, .handler = "OnLostFocus"},
    OzrEventEntry{
        .name = "FocusOperation", .code = DisplayEvent::FocusOperation, .handler = "OnFocusOperation"}};
inline constexpr std::array touchEvents = {
    OzrEventEntry{.name = "Touch", .code = DisplayEvent::Touch, .handler = "OnTouch"}};
inline constexpr std::array clickEvents = {
    OzrEventEntry{.name = "Clicked", .code = DisplayEvent::Clicked, .handler = "OnClicked"},
    OzrEventEntry{.name = "RClicked", .code = DisplayEvent::RClicked, .handler = "OnRClicked"},
    OzrEventEntry{
        .name = "DoubleClicked", .code = DisplayEvent::DoubleClicked, .handler = "OnDoubleClicked"}};
inline constexpr std::array buttonUpEvents = {
    OzrEventEntry{.name = "LButtonUp", .code = DisplayEvent::LButtonUp, .handler = "OnLButtonUp"},
    OzrEventEntry{.name = "RButtonUp", .code = DisplayEvent::RButtonUp, .handler = "OnRButtonUp"}};
// Of forms and tabbed pages. The last two are never raised.
inline constexpr std::array pageEvents = JoinRows(
    displayEvents, clickEvents, buttonUpEvents,
    std::array{OzrEventEntry{.name = "MouseMove", .code = DisplayEvent::MouseMove, .handler = "OnMouseMove"},
               OzrEventEntry{.name = "KeyDown", .code = DisplayEvent::KeyDown, .handler = "OnKeyDown"},
               OzrEventEntry{.name = "KeyUp", .code = DisplayEvent::KeyUp, .handler = "OnKeyUp"},
               OzrEventEntry{.name = "Gesture", .code = DisplayEvent::Gesture, .handler = "OnGesture"}});

// The abstract classes above all visible ones.
extern const OzrClassEntry displayObjectClass, focusObjectClass, containerObjectClass, editObjectClass;
