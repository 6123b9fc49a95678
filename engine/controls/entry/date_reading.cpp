// What people type, paste or load, read into the fields of a DateFieldEditor.
#include "engine/controls/entry/date_field_editor.h"
#include "engine/controls/entry/input_text.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

// Takes the name off the text when that begins with it.
bool Skip(plat::TextView& text, plat::TextView name) {
    name = name.substr(0, name.find_last_not_of(u' ') + 1);
    if (name.empty() || !std::ranges::equal(text.substr(0, name.size()), name, {}, ToUpper, ToUpper))
        return false;
    text.remove_prefix(name.size());
    return true;
}

template <class Kind>
plat::TextView First(plat::TextView text, Kind isOfKind) {
    return text.substr(0, std::ranges::find_if_not(text, isOfKind) - text.begin());
}

bool IsSeparator(char16_t character) {
    return character < u'\x7F' && !IsDigit(character) && !IsLetter(character);
}

int NumberOf(plat::TextView digits) {
    int number = 0;
    for (const char16_t digit : digits) number = number * 10 + digit - u'0';
    return number;
}

} // namespace

bool DateFieldEditor::Enter(plat::TextView text, bool isWhole) {
    if (std::ranges::all_of(text, IsSeparator)) return false;
    Entry entry{text, mask_.RunAt(start_).start, end_ > start_, isWhole};
    for (SkipTexts(entry); !entry.rest.empty(); SkipTexts(entry)) {
        if (!TakeField(mask_.RunAt(entry.position), entry)) return false;
        entry.replaces = true;
        PlaceCaretBehind(entry.position);
    }
    isYearOpen_ &= !std::ranges::all_of(text, IsDigit);
    return true;
}

std::optional<double> DateFieldEditor::ReadText(plat::TextView text) {
    if (!Enter(plat::Text(text) + u' ', true)) return {};
    if (NumberIn(Minute) && !NumberIn(Second)) buffers_[Second] = u"00";
    if (mask_.Has("W") && mask_.Has("D")) CountOnInNextEra();
    return Read().value_or(0);
}

// Weekdays and the picture's own texts, as far as they are written, and whatever separators stand there.
void DateFieldEditor::SkipTexts(Entry& entry) const {
    const plat::TextView text = entry.rest;
    while (IsOneOf(mask_.LetterAt(entry.position), DateLetters::fixed)) {
        const DateMask::Run run = mask_.RunAt(entry.position);
        if (run.letter == '_') SkipText(run, entry.rest);
        for (int weekday = 0; weekday < 7 && run.letter != '_'; weekday++)
            if (Skip(entry.rest, WeekdayName(locale_, run.letter, weekday))) break;
        entry.position = run.end;
    }
    entry.rest.remove_prefix(First(entry.rest, IsSeparator).size());
    const plat::TextView skipped = text.substr(0, text.size() - entry.rest.size());
    entry.isSplit = !skipped.empty() && skipped.find(u' ') == plat::TextView::npos;
}

void DateFieldEditor::SkipText(const DateMask::Run& run, plat::TextView& text) const {
    plat::TextView rest = text;
    for (int at = run.start; at < run.end; at++) {
        rest.remove_prefix(std::min(rest.find_first_not_of(u' '), rest.size()));
        if (rest.empty()) break;
        if (mask_.LiteralAt(at) == u' ') continue;
        if (ToUpper(rest[0]) != ToUpper(mask_.LiteralAt(at))) return;
        rest.remove_prefix(1);
    }
    text = rest;
}

bool DateFieldEditor::TakeField(const DateMask::Run& run, Entry& entry) {
    if (!run.letter) return false;
    if (IsOneOf(run.letter, DateLetters::eraSymbol)) return TakeEra(run, entry);
    if (IsOneOf(run.letter, DateLetters::month) && IsLetter(entry.rest[0])) return TakeMonthName(run, entry);
    return run.letter == 'Y' ? TakeYear(run, entry) : TakeNumber(run, entry);
}

// Whatever stands behind a number ends it, however short. Numbers without anything between them end where
// their field is full; but "2012-02" does not begin with the 20th, nor does "02/2026" end with it.
bool DateFieldEditor::TakeNumber(const DateMask::Run& run, Entry& entry) {
    const int length = IsOneOf(run.letter, DateLetters::monthName) ? 2 : run.Length();
    const plat::TextView written = First(entry.rest, IsDigit), behind = entry.rest.substr(written.size());
    const bool isInRow = (behind.empty() || behind[0] == u' ') && !(entry.isWhole && entry.isSplit);
    if (written.empty() || (std::ssize(written) > length && !isInRow)) return false;
    const plat::TextView digits = written.substr(0, length);
    const bool isWhole = std::ssize(digits) == length || !behind.empty();
    const bool replaces = entry.replaces || run.letter == 'Y'; // by "26", too
    const plat::Text old = replaces ? plat::Text() : TextOf(run, {}).substr(digits.size());
    buffers_[FieldOf(run.letter)] =
        isWhole ? PaddedDigits(NumberOf(digits), length) : plat::Text(digits) + old;
    entry.position = isWhole ? run.end : run.start + static_cast<int>(digits.size());
    entry.rest.remove_prefix(digits.size());
    return true;
}

// Two digits or four, whatever the mask shows.
bool DateFieldEditor::TakeYear(const DateMask::Run& run, Entry& entry) {
    const plat::TextView written = First(entry.rest, IsDigit);
    const bool isEnded = written.size() < entry.rest.size();
    const bool isLast = mask_.Skip(run.end, DateLetters::fixed) >= mask_.Length();
    const bool isShort = written.size() == 2 && (run.Length() == 2 || (isEnded && !mask_.BeginsWithYear()));
    const bool isFull = written.size() == 4 && (isEnded || isLast);
    if (!isShort && !isFull)
        return (!isEnded || entry.isWhole || std::ssize(written) > run.Length()) && TakeNumber(run, entry);
    const int year = FullYear(NumberOf(written), written.size());
    if (!mask_.IsYearInWindow(year)) return false;
    buffers_[Year] = PaddedDigits(year, run.Length());
    entry.position = run.end;
    entry.rest.remove_prefix(written.size());
    isYearOpen_ = written == u"19" || written == u"20";
    return true;
}

// As much of its name as tells it from the others.
bool DateFieldEditor::TakeMonthName(const DateMask::Run& run, Entry& entry) {
    constexpr size_t enough = 3;
    const plat::TextView letters = First(entry.rest, IsLetter);
    const int month = MonthBeginningWith(letters);
    if (!month && (letters.size() >= enough || letters.size() < entry.rest.size())) return false;
    buffers_[Month] = month ? PaddedDigits(month, 2) : plat::Text(letters);
    entry.position = month ? run.end : run.start + static_cast<int>(letters.size());
    entry.rest.remove_prefix(letters.size());
    return true;
}

bool DateFieldEditor::TakeEra(const DateMask::Run& run, Entry& entry) {
    const auto era = std::ranges::find_if(locale_.eras, [&](const OzrEraEntry& each) {
        return each.startYear != 0 && (Skip(entry.rest, plat::FromNarrow(each.name)) ||
                                       Skip(entry.rest, plat::FromNarrow(each.symbol)));
    });
    if (era == locale_.eras.end()) return false;
    buffers_[Era] = plat::FromNarrow(era->symbol.substr(0, 1));
    entry.position = run.end;
    return true;
}

// People write the years of an era also after its end: 1 May of Heisei 31 is that of Reiwa 1.
void DateFieldEditor::CountOnInNextEra() {
    OzrDateParts parts;
    if (!CompleteDate(parts, 0) && parts.year) LoadDay(parts.year, parts.month, parts.day);
}
