// Whole texts that follow a DateFieldEditor's mask.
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
    buffers_ = {};
    SkipBlanks(text);
    for (auto run = mask_.RunAt(0); run.letter; run = mask_.RunAt(run.end)) {
        if (!TakeRun(run, text)) return {};
        SkipBlanks(text);
    }
    if (!text.empty()) return {};
    if (mask_.Has("W") && mask_.Has("D")) CountOnInNextEra();
    return Read().value_or(0);
}

bool DateFieldEditor::TakeRun(const DateMask::Run& run, plat::TextView& text) {
    if (run.letter == '_') return TakeText(run, text);
    if (IsOneOf(run.letter, DateLetters::eraSymbol)) return TakeEra(text);
    if (IsOneOf(run.letter, DateLetters::monthName)) return TakeMonth(text);
    if (!IsOneOf(run.letter, DateLetters::weekday)) return TakeNumber(run, text);
    // It follows from the date, and counts as little as a text.
    for (int weekday = 0; weekday < 7; weekday++)
        if (Skip(text, WeekdayName(locale_, run.letter, weekday))) break;
    return true;
}

// What stands before and behind the date may be missing, and so may commas and blanks.
bool DateFieldEditor::TakeText(const DateMask::Run& run, plat::TextView& text) const {
    plat::TextView rest = text;
    for (int at = run.start; at < run.end; at++) {
        const char16_t wanted = mask_.LiteralAt(at);
        SkipBlanks(rest);
        if (rest.empty()) break;
        if (ToUpper(rest[0]) == ToUpper(wanted))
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
    if (text.empty()) return IsOneOf(run.letter, "hs") || (run.letter == 'm' && buffers_[Hour].empty());
    const bool isYear = run.letter == 'Y';
    const auto written = std::find_if_not(text.begin(), text.end(), IsDigit) - text.begin();
    const auto count = mask_.IsBetweenTexts(run) ? written : run.Length();
    if (written < count || count == 0 || count > (isYear ? 4 : 2)) return false;
    int number = 0;
    for (const char16_t digit : text.substr(0, count)) number = number * 10 + digit - u'0';
    if (isYear) number = FullYear(number, count);
    if (isYear && !mask_.IsYearInWindow(number)) return false;
    buffers_[FieldOf(run.letter)] = PaddedDigits(number, run.Length());
    text.remove_prefix(count);
    return true;
}

// Its name or the three letters that it begins with.
bool DateFieldEditor::TakeMonth(plat::TextView& text) {
    static const auto names = [] {
        std::array<plat::Text, 12> all;
        for (int month = 1; month <= 12; month++) all[month - 1] = MonthName('1', month);
        return all;
    }();
    const auto found = std::ranges::find_if(names, [&](const plat::Text& name) {
        return Skip(text, name) || Skip(text, plat::TextView(name).substr(0, 3));
    });
    buffers_[Month] = PaddedDigits(static_cast<int>(found - names.begin()) + 1, 2);
    return found != names.end();
}

bool DateFieldEditor::TakeEra(plat::TextView& text) {
    const auto era = std::ranges::find_if(locale_.eras, [&](const OzrEraEntry& each) {
        return each.startYear != 0 &&
               (Skip(text, plat::FromNarrow(each.name)) || Skip(text, plat::FromNarrow(each.symbol)));
    });
    if (era == locale_.eras.end()) return false;
    buffers_[Era] = plat::FromNarrow(era->symbol.substr(0, 1));
    return true;
}

// People write the years of an era also after its end: 1 May of Heisei 31 is that of Reiwa 1.
void DateFieldEditor::CountOnInNextEra() {
    OzrDateParts parts;
    if (!CompleteDate(parts, 0) && parts.year) LoadDay(parts.year, parts.month, parts.day);
}
