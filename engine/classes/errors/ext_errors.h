// The codes of the message set "EXT": pictures, tabs and the grid.
#pragma once

namespace ExtErrors {

enum Code : int {
    IllegalArgument = 1,
    InvisiblePage = 2,
    ImageSizesAreLocked = 3,
    ImageListTooWide = 4,
    NoImageList = 5,
    NoRecord = 6,
    InvalidReference = 7,
    NoColumns = 8,
    GroupInRowSet = 9,
    HeaderAmongData = 10,
    CannotBeRead = 11,
    InvalidAccess = 12,
    NoSuchRow = 13,
    NoSuchColumn = 14,
    NoSuchProperty = 17,
    SecondIndentLabel = 18,
    UnknownImage = 19,
};

} // namespace ExtErrors
