// Whole texts that follow a DateFieldEditor's mask, each field as long as somebody has written it: "5.2.26"
// is "05.02.2026".
#include "engine/controls/entry/date_field_editor.h"
#include "engine/controls/entry/input_text.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

void SkipBlanks(plat::TextView& text) {
    text.remove_prefix(std::min(text.find_first_not_of(u' '), text.size()));
}

// Takes the name off the text when that begins with it.
bool Skip(plat::TextView& text, plat::TextView name) {
    name = name.substr(0, name.find_last_not_of(u' ') + 1);
    if (name.empty() || !std::ranges::equal(text.substr(0, name.size()), name, {}, ToUpper, ToUpper))
        return false;
    text.remove_prefix(name.size());
    return true;
}

} // namespace

std::optional<double> DateFieldEditor::ReadText(plat::TextView text) {
    if (Follows(text)) return Read();
    const double date = ParseDateText(&locale_, plat::ToNarrow(text));
    return date >= 1 ? std::optional(date) : std::nullopt;
}

bool DateFieldEditor::Follows(plat::TextView text) {
    buffers_ = {};
    SkipBlanks(text);
    for (auto run = mask_.RunAt(0); run.letter; run = mask_.RunAt(run.end)) {
        const bool isName = IsOneOf(run.letter, "RS") || IsOneOf(run.letter, DateLetters::monthName) ||
                            IsOneOf(run.letter, DateLetters::weekday);
        const bool isThere = run.letter == '_' ? TakeText(run, text)
                             : isName          ? TakeName(run, text)
                                               : TakeNumber(run, text);
        if (!isThere) return false;
        SkipBlanks(text);
    }
    return text.empty();
}

// What stands before and behind the date may be missing, and so may commas and blanks.
bool DateFieldEditor::TakeText(const DateMask::Run& run, plat::TextView& text) const {
    plat::TextView rest = text;
    for (int at = run.start; at < run.end; at++) {
        const char16_t wanted = mask_.LiteralAt(at);
        SkipBlanks(rest);
        if (rest.empty()) break;
        if (rest[0] == wanted)
            rest.remove_prefix(1);
        else if (wanted != u' ' && wanted != u',')
            return run.start == 0;
    }
    text = rest;
    return true;
}

// Between separators a number may be shorter than the mask shows it, and a year also longer. The seconds and
// the whole time may be missing.
bool DateFieldEditor::TakeNumber(const DateMask::Run& run, plat::TextView& text) {
    if (text.empty() && run.letter == 's' && !buffers_[Minute].empty()) buffers_[Second] = u"00";
    if (text.empty()) return IsOneOf(run.letter, "hms");
    constexpr std::string_view numbers = "YWMDhms";
    const bool isAlone =
        !IsOneOf(mask_.LetterAt(run.start - 1), numbers) && !IsOneOf(mask_.LetterAt(run.end), numbers);
    const bool isYear = run.letter == 'Y';
    const auto written = std::find_if_not(text.begin(), text.end(), IsDigit) - text.begin();
    const auto count = isAlone ? written : run.Length();
    if (written < count || count == 0 || count > (isYear ? 4 : 2)) return false;
    int number = 0;
    for (const char16_t digit : text.substr(0, count)) number = number * 10 + digit - u'0';
    if (isYear) number = FullYear(number, count);
    if (isYear && !mask_.IsYearInWindow(number)) return false;
    buffers_[FieldOf(run.letter)] = PaddedDigits(number, run.Length());
    text.remove_prefix(count);
    return true;
}

// The weekday follows from the date, so it counts as little as a text.
bool DateFieldEditor::TakeName(const DateMask::Run& run, plat::TextView& text) {
    if (IsOneOf(run.letter, DateLetters::weekday)) {
        for (int weekday = 0; weekday < 7 && !Skip(text, WeekdayName(locale_, run.letter, weekday));)
            weekday++;
        return true;
    }
    if (IsOneOf(run.letter, DateLetters::monthName)) {
        int month = 1;
        while (month <= 12 && !Skip(text, MonthName('1', month)) && !Skip(text, MonthName('2', month)))
            month++;
        buffers_[Month] = PaddedDigits(month, 2);
        return month <= 12;
    }
    const auto era = std::ranges::find_if(locale_.eras, [&](const OzrEraEntry& each) {
        return each.startYear != 0 &&
               (Skip(text, plat::FromNarrow(each.name)) || Skip(text, plat::FromNarrow(each.symbol)));
    });
    if (era == locale_.eras.end()) return false;
    buffers_[Era] = plat::FromNarrow(era->symbol.substr(0, 1));
    return true;
}
