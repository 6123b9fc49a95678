// What a text stands for: typed into a field or a cell, pasted there, or loaded into a column.
#pragma once

#include "engine/controls/entry/date_mask.h"
#include "engine/core/value/ozr_data.h"
#include "platform/base/types.h"

// For one field or column: what depends on its picture is made once.
class TypedValueReader {
public:
    // What the picture of a date leaves out comes from the one before; 0: from the first of this month.
    TypedValueReader(const OzrLocale& locale, std::string picture, double dateBefore = 0,
                     bool isFromFile = false);

    // A value of that type. A number or date may be written as the picture shows it: "$1,234.50" is 1234.5.
    // None: the text is no number or date as a whole.
    std::optional<OzrData> Read(std::string_view text, OzrDataType type) const;
    double ReadDate(std::string_view text) const; // 0: it is none

private:
    double ReadByPicture(std::string_view text) const;
    std::optional<double> ReadPlainDate(std::string_view text) const;
    double ReadOtherDate(std::string_view text) const;

    const OzrLocale& locale_;
    std::string picture_;
    bool isFromFile_;
    double dateBefore_, reference_;
    DateMask mask_; // with all that a text may tell: the century and the time
};

// Several cells of a spreadsheet are one text, with a blank for each tab and line break, but never one
// number.
plat::Text PastedLine(plat::TextView text, OzrDataType type);

// What a key types where such a value is entered: the number pad's decimal key gives a number its point.
char16_t TypedCharacter(char16_t character, plat::LPARAM keyData, OzrDataType type);
