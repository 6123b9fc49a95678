// The vocabulary of the earlier designer's binary designs.
#pragma once

#include <string_view>

namespace legacy {

struct Property {
    int field;
    std::string_view name, usualDefault = {};
};
inline constexpr Property properties[] = {
    {2, "Value"},
    {7, "Visible", "$TRUE"},
    {8, "BgColor", "$STD"},
    {9, "FgColor", "$STD"},
    {10, "X", "0"},
    {11, "Y", "0"},
    {12, "Width", "0"},
    {13, "Height", "0"},
    {14, "FontFace", "$STD"},
    {15, "FontKind", "$STD"},
    {16, "FontSize", "10"},
    {17, "Active", "$TRUE"},
    {18, "TabIndex", "32767"},
    {19, "NextTabKey"},
    {20, "PrevTabKey"},
    {21, "Border", "$FALSE"},
    {22, "Scroll", "$AUTO"},
    {23, "Resize"},
    {24, "Title"},
    {25, "HorizontalAlign", "$LEFT"},
    {26, "VerticalAlign", "$TOP"},
    {27, "Format"},
    {28, "Editable", "$TRUE"},
    {29, "MaxLength", "0"},
    {30, "SelectionMode", "$STD"},
    {31, "DataLabel", "$STD"},
    {32, "Direction", "$VERTICAL"},
    {33, "Example", "$STD"},
    {34, "GraphType", "$STD"},
    {35, "BreakKey"},
    {36, "Suppress", "$FALSE"},
    {38, "IMEMode", "$STD"},
    {39, "InputMode", "$STD"},
    {40, "ALTKey", "0"},
    {41, "AutoTab", "$FALSE"},
    {43, "Layout", "$VERTICAL"},
    {44, "LayoutMargin", "0"},
    {49, "UseChange", "$FALSE"},
    {50, "Selected", "$FALSE"},
    {51, "ShowLabel", "$TRUE"},
    {52, "ShowNumber", "$TRUE"},
    {53, "Password", "$FALSE"},
};

enum Field { ValueType = 1, Width = 12, Height = 13, Scroll = 22, MatrixCount = 42 };

// Whether it is declared with brackets, with a count in them, and with the type of its value.
enum Head { Array = 1, Count = 2, Typed = 4 };

struct Kind {
    std::string_view className;
    int head;
    std::string_view fields; // of its properties, in order; "=" gives one a default of its own
};
// clang-format off
inline constexpr Kind kinds[] = {
    {"Base", 0, ""}, // 0
    {"Dialog", Typed, "8=$LGRAY 21 19 20 24 49 2"},
    {"Form", Typed, "17 8 21 13=300 19 20 22 18 49 2 7 12=400 10 11"},
    {"Doc", Typed, "27=\"A4V\" 13= 24 49 2 12="},
    {"Spread", Typed, "17 8 21 35 9 14 15 16 13 19 20 22 30 51 52 18 49=$TRUE 2=-1 7 12 10 11"},
    {"Graph", Typed, "8 21 35 31 32 33 9 14 15 16 34 13 24 49 2 7 12 10 11"},
    {"OptionButton", 0, "17 8 21 35 9 14 15 16 13 19 20 22 18 49 2=-1 7 12 10 11"},
    {"CheckBox", 0, "17 8 21 35 9 14 15 16 13 19 20 22 18 49 2=-1 7 12 10 11"},
    {"ListBox", 0, "17 21 35 14 15 16 13 19 20 22 30 18 49 2=-1 7 12 10 11"},
    {"PulldownList", 0, "17 35 14 15 16 13 19 20 22 18 49 2=-1 7 12 10 11"},
    {"Label", Typed, "17 8 21 35 9 14 15 16 27 13 25 18 49 2 26 7 12 10 11"}, // 10
    {"Button", Typed, "40 17 35 14 15 16 13 19 20 18 24 49 2 7 12 10 11"},
    {"TextBox", Typed, "17 41 8 21 35 28 9 14 15 16 27 13=100 25 38 39 29 19 53 20 18 49 2 26 7 12=100 10 11"},
    {"EditBox", 0, "17 8 21 35 28 9 14 15 16 13 25 38 39 29 19 20 18 49 2 26 7 12 10 11"},
    {"Record", 0, "49 2"},
    {"String", 0, "49 2"},
    {"Number", 0, "49 2"},
    {"Date", 0, "49 2"},
    {"Record", Array | Count, "8 9 13=100 49 2"},
    {"Record", 0, "8 9 13=100 49 2"},
    {"String", 0, "8 35=$FALSE 9 27 25 36 24 49 2 26 7 12=100"}, // 20
    {"Number", 0, "8 35=$FALSE 9 27 25 36 24 49 2 26 7 12=100"},
    {"Date", 0, "8 35=$FALSE 9 27 25 36 24 49 2 26 7 12=100"},
    {"Record", Array | Count, "24 49 2"},
    {"Record", 0, "24 49 2"},
    {"_ITEM_", Array | Count | Typed, "13=100 43 44 50 24 49 2 12=100"},
    {"_ITEM_", Typed, "13=100 50 24 49 2 12=100"},
    {"_ITEM_", Array | Count | Typed, "50 24 49 2"},
    {"_ITEM_", Typed, "50 24 49 2"},
    {"_ITEM_", Array | Count | Typed, "13=100 43 44 50 24 49 2 12=100"},
    {"_ITEM_", Typed, "13=100 50 24 49 2 12=100"}, // 30
    {"Form", Array | Count | Typed, "17 8 21 13=300 43 44 19 20 22 18 49 2 7 12=400 10 11"},
    {"Spread", Array | Count | Typed, "17 8 21 9 14 15 16 13 43 44 19 20 22 30 18 2=-1 7 12 10 11"},
    {"Graph", Array | Count | Typed, "8 21 31 32 33 9 14 15 16 34 13 43 44 49 2 7 12 10 11"},
    {"OptionButton", Array | Count, "17 8 21 9 14 15 16 13 43 44 19 20 22 18 2=-1 7 12 10 11"},
    {"CheckBox", Array | Count, "17 8 21 9 14 15 16 13 43 44 19 20 22 18 2=-1 7 12 10 11"},
    {"ListBox", Array | Count, "17 21 14 15 16 13 43 44 19 20 22 30 18 49 2=-1 7 12 10 11"},
    {"PulldownList", Array | Count, "17 14 15 16 13 43 44 19 20 22 18 49 2=-1 7 12 10 11"},
    {"Label", Array | Count | Typed, "17 8 21 9 14 15 16 27 13 25 43 44 18 2 26 7 12 10 11"},
    {"Button", Array | Count | Typed, "40 17 14 15 16 13 43 44 19 20 18 24 2 7 12 10 11"},
    {"TextBox", Array | Count | Typed, "17 41 8 21 28 9 14 15 16 27 13=100 25 38 39 43 44 29 19 53 20 18 49 2 26 7 12=100 10 11"}, // 40
    {"EditBox", Array | Count, "17 8 21 28 9 14 15 16 13 25 38 39 43 44 29 19 20 18 49 2 26 7 12 10 11"},
    {"Record", Array | Count, "49 2"},
    {"String", Array | Count, "49 2"},
    {"Number", Array | Count, "49 2"},
    {"Date", Array | Count, "49 2"},
    {"Repository", 0, ""},
    {"Repository", 0, ""},
    {"Form", Typed, "17 8 21 13=300 19 20 22 18 49 2 7 12=400 10 11"},
    {"String", 0, "8 35=$FALSE 9 27 25 36 49 2 26 7 12=100"},
    {"Number", 0, "8 35=$FALSE 9 27 25 36 49 2 26 7 12=100"}, // 50
    {"Date", 0, "8 35=$FALSE 9 27 25 36 49 2 26 7 12=100"},
    {"Form", 0, "17 8 21 13=300 19 20 22 18 49 2 7 12=400 10 11"},
    {"Spread", 0, "17 8 21 9 14 15 16 13 19 20 22 30 18 49 2=-1 7 12 10 11"},
    {"Graph", 0, "8 21 31 32 33 9 14 15 16 34 13 49 2 7 12 10 11"},
    {"OptionButton", 0, "17 8 21 9 14 15 16 13 19 20 22 18 49 2=-1 7 12 10 11"},
    {"CheckBox", 0, "17 8 21 9 14 15 16 13 19 20 22 18 49 2=-1 7 12 10 11"},
    {"ListBox", 0, "17 21 14 15 16 13 19 20 22 30 18 49 2=-1 7 12 10 11"},
    {"PulldownList", 0, "17 14 15 16 13 19 20 22 18 49 2=-1 7 12 10 11"},
    {"Label", 0, "17 8 21 9 14 15 16 27 13 25 2 26 7 12 10 11"},
    {"Button", 0, "40 17 14 15 16 13 19 20 18 24 2 7 12 10 11"}, // 60
    {"TextBox", 0, "17 41 8 21 28 9 14 15 16 27 13=100 25 38 39 29 19 53 20 18 2 26 7 12=100 10 11"},
    {"EditBox", 0, "17 8 21 28 9 14 15 16 13 25 38 39 29 19 20 18 2 26 7 12 10 11"},
    {"Record", 0, "49 2"},
    {"String", 0, "49 2"},
    {"Number", 0, "49 2"},
    {"Date", 0, "49 2"},
    {"Form", Array, "17 8 21 13=300 19 20 22 18 49 2 7 12=400 10 11"},
    {"Spread", Array, "17 8 21 9 14 15 16 13 19 20 22 30 18 49 2=-1 7 12 10 11"},
    {"Graph", Array, "8 21 31 32 33 9 14 15 16 34 13 49 2 7 12 10 11"},
    {"OptionButton", Array, "17 8 21 9 14 15 16 13 19 20 22 18 49 2=-1 7 12 10 11"}, // 70
    {"CheckBox", Array, "17 8 21 9 14 15 16 13 19 20 22 18 49 2=-1 7 12 10 11"},
    {"ListBox", Array, "17 21 14 15 16 13 19 20 22 30 18 49 2=-1 7 12 10 11"},
    {"PulldownList", Array, "17 14 15 16 13 19 20 22 18 49 2=-1 7 12 10 11"},
    {"Label", Array, "17 8 21 9 14 15 16 27 13 25 49 2 26 7 12 10 11"},
    {"Button", Array, "40 17 14 15 16 13 19 20 18 24 49 2 7 12 10 11"},
    {"TextBox", Array, "17 41 8 21 28 9 14 15 16 27 13=100 25 38 39 29 19 53 20 18 49 2 26 7 12=100 10 11"},
    {"EditBox", Array, "17 8 21 28 9 14 15 16 13 25 38 39 29 19 20 18 49 2 26 7 12 10 11"},
    {"Record", Array, "49 2"},
    {"String", Array, "49 2"},
    {"Number", Array, "49 2"}, // 80
    {"Date", Array, "49 2"},
    {"Record", Array, "8 9 13=100 49 2"},
    {"Record", Array, "24 49 2"},
    {"_ITEM_", Array | Typed, "13=100 50 24 49 2 12=100"},
    {"_ITEM_", Array | Typed, "50 24 49 2"},
    {"_ITEM_", Array | Typed, "13=100 50 24 49 2 12=100"},
    {"Number", 0, "49 2"},
};
// clang-format on

} // namespace legacy
