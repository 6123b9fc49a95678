// The positions of a date picture, one for each character, with the letter of the field that each belongs to:
//
//   Y year    M month    1 2 3 4 month as MONTH, MON, month, mon    D day    h m s time of day
//   R era name    S era symbol    W year of the era    d y w v j weekday as DAY, DY, day, dy, DJ
//   _ a separator or a text of the picture
#pragma once

#include "engine/core/value/ozr_date.h"
#include "platform/base/types.h"

#include <algorithm>

namespace DateLetters {
constexpr std::string_view monthName = "1234", month = "M1234", weekday = "dywvj";
constexpr std::string_view eraSymbol = "RS", era = "RSW", year = "YW", anyYear = "YRSW";
constexpr std::string_view date = "YRSWM1234D", time = "hms";
constexpr std::string_view fixed = "_dywvj"; // nobody types there
constexpr std::string_view typedName = "1234RS";
}

constexpr bool IsOneOf(char letter, std::string_view letters) {
    return letters.find(letter) != std::string_view::npos;
}

class DateMask {
public:
    DateMask() = default;
    static std::optional<DateMask> Of(const OzrLocale& locale, std::string_view picture); // none: it is wrong

    struct Run {
        int start = 0, end = 0;
        char letter = 0; // 0: there is none
        int Length() const { return end - start; }
    };
    Run RunAt(int position) const;
    void TakeFullYear(); // four digits, where no number follows at once

    const std::string& Letters() const { return letters_; }
    int Length() const { return static_cast<int>(letters_.size()); }
    char LetterAt(int position) const {
        return position >= 0 && position < Length() ? letters_[position] : 0;
    }
    char16_t LiteralAt(int position) const { return blank_[position]; }
    bool Has(std::string_view letters) const { // one of them
        return std::ranges::any_of(letters, [this](char each) { return IsOneOf(each, letters_); });
    }
    int Skip(int position, std::string_view letters) const; // to the right

    char FirstLetter() const { return LetterAt(Skip(0, DateLetters::fixed)); }
    bool HasUsualOrder() const { // year, month, day
        const size_t month = letters_.find_first_of(DateLetters::month);
        return letters_.find_first_of(DateLetters::anyYear) < month && month < letters_.find('D');
    }
    int YearDigits() const { return std::min(RunAt(static_cast<int>(letters_.find('Y'))).Length(), 4); }
    int FirstYear() const { return YearDigits() == 2 ? 1950 : 1900; }
    int LastYear() const { return YearDigits() == 2 ? 2049 : 2099; }
    bool IsYearInWindow(int year) const { return year >= FirstYear() && year <= LastYear(); }

private:
    std::string letters_;
    plat::Text blank_; // what an empty date looks like
};

// Padded with blanks, as the field of that letter shows them. Months count from 1, weekdays from Monday, 0.
plat::Text MonthName(char letter, int month);
int MonthBeginningWith(plat::TextView beginning); // 0: none, or several
plat::Text WeekdayName(const OzrLocale& locale, char letter, int weekday);

int DaysInMonth(int year, int month);
plat::Text PaddedDigits(int number, int count); // the last ones
