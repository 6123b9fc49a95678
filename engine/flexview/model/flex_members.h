// The numbers of the grid's own properties, methods, events and errors.
#pragma once

namespace FlexId { // of properties, beside those of PropertyId
enum : int {
    RowPosition = 0,
    Position = 0,
    Value = 0,
    Active = 7,
    BgColor = 81,
    FgColor = 82,
    Editable = 87,
    ImeMode = 91,
    InputMode = 92,
    Selected = 111,
    HScroll = 138,
    VScroll = 139,
    BorderStyle = 157,
    Icon = 206,
    ColumnPosition = 271,
    ShowTitle = 273,
    CursorColor = 274,
    CursorCellOpacity = 275,
    CursorLineOpacity = 276,
    CursorTextColor = 277,
    TitleHeight = 278,
    TitleBgColor = 279,
    TitleFgColor = 280,
    CursorMove = 281,
    StripedOpacity = 282,
    Data = 283,
    TitleHorzAlign = 285,
    TitleVertAlign = 286,
    TitleRows = 287,
    TitleMarker = 288,
    TitleResize = 289,
    AutoCursorMove = 291,
    Numbered = 292,
    Key = 293,
    ParentKey = 294,
    Folding = 295,
    GroupCount = 296,
    Foldable = 297,
    BgStyle = 299,
    ListData = 300,
    End = 301,
    InvalidState = 302,
    RowCount = 303,
    Indent = 304,
    KeySelect = 305,
    UseTitleFont = 306,
    TitleFontFace = 307,
    TitleFontKind = 308,
    TitleFontSize = 309,
    DisableEditKey = 310,
    DropDownStyle = 576,
    DropDownKey = 1286,
    SipMode = 1573,
};
}

namespace FlexMethod {
enum : int {
    SetScrollPos = 35,
    GetScrollPos = 61,
    SetImage = 77,
    ResetImage = 78,
    ClearRows = 231,
    InsertRow = 232,
    DeleteRow = 233,
    GetRow = 234,
    MoveNext = 235,
    MovePrev = 236,
    GetColumn = 237,
    GetHeaderColumn = 238,
    IndentSort = 239,
    Sort = 240,
};
}

namespace FlexEvent {
enum : int {
    Scrolled = 32,
    CursorMoved = 43,
    Pushed = 44,
    CheckChanged = 45,
    TextChanged = 46,
    SelectChanged = 47,
    TitleLClicked = 220,
    TitleRClicked = 221,
    TitleDClicked = 222,
};
}

// What a row object reports in place of an index.
namespace FlexPosition {
enum : int { Invalid = -999, BeforeFirst = -900, BehindLast = -901 };
}

namespace CursorMove {
enum : int { InputItem = 1, Enter = 2, LineFeed = 4, LineUp = 8 };
}
