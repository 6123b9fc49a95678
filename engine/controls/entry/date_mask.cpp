#include "engine/controls/entry/date_mask.h"

#include "engine/controls/entry/input_text.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <array>
#include <chrono>

namespace {

// The locale pads its names to one count of bytes; here characters count.
size_t LongestDayName(const OzrLocale& locale) {
    size_t longest = 1;
    for (const std::string& name : locale.dayNames)
        longest = std::max(longest, plat::FromNarrow(name).find_last_not_of(u' ') + 1);
    return longest;
}

} // namespace

// Both templates count bytes, and run side by side.
std::optional<DateMask> DateMask::Of(const OzrLocale& locale, std::string_view picture) {
    const std::optional<std::string> letters = BuildDateMaskTemplate(&locale, picture);
    const std::optional<std::string> blank = BuildDateDisplayTemplate(&locale, picture);
    if (!letters || !blank || letters->size() != blank->size()) return {};
    DateMask mask;
    for (size_t at = 0; at < letters->size();) {
        const char letter = (*letters)[at];
        const size_t bytes = letter == 'j' ? locale.dayNames[0].size() : plat::CharLength(*blank, at);
        const plat::Text shown = letter == 'j' ? plat::Text(LongestDayName(locale), u'_')
                                               : plat::FromNarrow(blank->substr(at, bytes));
        mask.blank_ += shown;
        mask.letters_.append(shown.size(), letter);
        at += bytes;
    }
    return mask;
}

DateMask::Run DateMask::RunAt(int position) const {
    Run run{position, position, LetterAt(position)};
    if (!run.letter) return run;
    while (LetterAt(run.start - 1) == run.letter) run.start--;
    while (LetterAt(run.end) == run.letter) run.end++;
    return run;
}

void DateMask::TakeFullYear() {
    const Run year = RunAt(static_cast<int>(letters_.find('Y')));
    const char next = LetterAt(year.end);
    if (!year.letter || year.Length() >= 4 || (next && next != '_')) return;
    letters_.insert(year.start, 4 - year.Length(), 'Y');
    blank_.insert(year.start, 4 - year.Length(), u'_');
}

int DateMask::Skip(int position, std::string_view letters) const {
    while (IsOneOf(LetterAt(position), letters)) position++;
    return position;
}

plat::Text MonthName(char letter, int month) {
    constexpr std::string_view pictures[] = {"MONTH", "MON", "month", "mon"};
    return plat::FromNarrow(
        FormatDateSerial(nullptr, MakeDateSerial(2000, month, 1), pictures[letter - '1']));
}

int MonthBeginningWith(plat::TextView beginning) {
    static const auto names = [] {
        std::array<plat::Text, 12> all;
        for (int month = 1; month <= 12; month++) all[month - 1] = MonthName('1', month);
        return all;
    }();
    const auto begins = [&](const plat::Text& name) {
        return std::ranges::equal(name.substr(0, beginning.size()), beginning, {}, ToUpper, ToUpper);
    };
    const auto found = std::ranges::find_if(names, begins);
    return std::ranges::count_if(names, begins) == 1 ? static_cast<int>(found - names.begin()) + 1 : 0;
}

plat::Text WeekdayName(const OzrLocale& locale, char letter, int weekday) {
    constexpr std::string_view pictures[] = {"DAY", "DY", "day", "dy", "DJ"};
    constexpr double firstMonday = 1;
    plat::Text name = plat::FromNarrow(
        FormatDateSerial(&locale, firstMonday + weekday, pictures[DateLetters::weekday.find(letter)]));
    if (letter == 'j') name.resize(LongestDayName(locale), u' ');
    return name;
}

int DaysInMonth(int year, int month) {
    if (month < 1 || month > 12) return 31;
    return static_cast<int>(unsigned((std::chrono::year(year) / month / std::chrono::last).day()));
}

plat::Text PaddedDigits(int number, int count) {
    const std::string digits = std::to_string(10000 + number % 10000);
    return plat::Text(digits.end() - std::min(count, 4), digits.end()); // "YYYY@d" shows two years in a row
}
