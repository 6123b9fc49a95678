// What people type, paste or load, read into the fields of a DateFieldEditor.
#include "engine/controls/entry/date_field_editor.h"
#include "engine/controls/entry/input_text.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

bool IsSeparator(char16_t character) {
    return character < u'\x7F' && !IsDigit(character) && !IsLetter(character);
}

template <class Kind>
plat::TextView First(plat::TextView text, Kind isOfKind) {
    return text.substr(0, std::ranges::find_if_not(text, isOfKind) - text.begin());
}

void SkipSeparators(plat::TextView& text) {
    text.remove_prefix(First(text, IsSeparator).size());
}

// Takes the name off the text when that begins with it.
bool Skip(plat::TextView& text, plat::TextView name) {
    SkipSeparators(name);
    while (!name.empty() && IsSeparator(name.back())) name.remove_suffix(1);
    if (name.empty() || !std::ranges::equal(text.substr(0, name.size()), name, {}, ToUpper, ToUpper))
        return false;
    text.remove_prefix(name.size());
    return true;
}

bool BeginsWithCentury(plat::TextView text) {
    return text.starts_with(u"19") || text.starts_with(u"20");
}

// "2026/02/05" has one meaning everywhere. In "2005.2026" the 20th of May comes first.
bool BeginsWithYear(plat::TextView text) {
    return BeginsWithCentury(text) && text.find_first_of(u"/-.") == 4 &&
           First(text.substr(5), IsDigit).size() <= 2;
}

} // namespace

// Whoever types behind the date means a whole one, or goes on with one that he has begun. In the middle of a
// number, what stands in front of the caret belongs to the text, and at the end also what stands behind it.
bool DateFieldEditor::Enter(plat::TextView typed) {
    if (std::ranges::all_of(typed, IsSeparator)) return false;
    if (IsLastFilled()) {
        const auto gap = static_cast<int>(BuildEditText().find(u'_')); // -1: there is none
        SelectFieldAt(std::max(gap, 0), gap < 0 ? mask_.Length() : gap);
    }
    DateMask::Run run = mask_.RunAt(start_);
    const int before = end_ > start_ ? 0 : start_ - run.start;
    const bool replaces = end_ > start_ || (run.letter == 'Y' && run.Length() == 4 && before == 0);
    const plat::Text old = replaces || !run.letter ? plat::Text() : TextOf(run, {});
    plat::Text text = old.substr(0, before).append(typed);
    const size_t last = text.size() - 1;
    if (text[last] == endOfEntry && last < old.size() && IsDigit(old[last])) text.insert(last, old, last);
    if (mask_.FirstLetter() != 'Y' && BeginsWithYear(text)) return false;
    Entry entry{text, replaces};
    for (;; run = mask_.RunAt(run.end)) {
        SkipSeparators(entry.rest);
        if (entry.rest.empty()) return true;
        if (IsOneOf(run.letter, DateLetters::fixed)) {   // as far as it is written
            const int texts = run.letter == '_' ? 1 : 7; // weekdays
            for (int day = 0; day < texts && !Skip(entry.rest, TextOf(run, day)); day++) continue;
            continue;
        }
        const bool isName = !IsDigit(entry.rest[0]);
        if (isName && run.letter == 'M' && mask_.FirstLetter() == 'Y' && !entry.hasWholeYear)
            return false; // "05-Feb-26" begins with the day
        const int end = IsOneOf(run.letter, DateLetters::eraSymbol)         ? TakeEra(run, entry.rest)
                        : isName && IsOneOf(run.letter, DateLetters::month) ? TakeMonthName(run, entry.rest)
                                                                            : TakeNumber(run, entry);
        if (!end) return false;
        const int next = mask_.Skip(end, "_");
        PlaceCaret(next < mask_.Length() ? next : end, false);
        entry.replaces = true;
        entry.left = entry.rest.size() + isName; // a name ends a row of digits
    }
}

// People write the years of an era also after its end: 1 May of Heisei 31 is that of Reiwa 1.
std::optional<double> DateFieldEditor::ReadText(plat::TextView text) {
    if (!Enter(plat::Text(text) + endOfEntry)) return {};
    OzrDateParts parts;
    if (mask_.Has("W") && mask_.Has("D") && !CompleteDate(parts, 0) && parts.year)
        LoadDay(parts.year, parts.month, parts.day);
    return Read().value_or(0);
}

// How many digits belong to a field of so many places. Whatever stands behind a number ends it, however
// short. Numbers without anything between them end where their field is full, as in "5.122026", but "130" is
// neither 1:30 nor 13:0, and "02/2026" does not end with the 20th. A year has two digits or four.
size_t DateFieldEditor::CountDigits(const DateMask::Run& run, size_t places, const Entry& entry) const {
    const size_t written = First(entry.rest, IsDigit).size(), length = std::min(written, places);
    const bool isEnded = written < entry.rest.size(), isInRow = entry.rest.size() == entry.left;
    if (run.letter == 'Y' && written == 4 &&
        (isEnded || mask_.Skip(run.end, DateLetters::fixed) >= mask_.Length()))
        return 4;
    const bool isYear = run.letter == 'D' && written == 4 && BeginsWithCentury(entry.rest);
    const bool isShort = isEnded && length < places && (run.letter == 'Y' ? length != 2 : isInRow);
    return isShort || (isYear && entry.rest.size() < entry.left) ? 0 : length;
}

int DateFieldEditor::TakeNumber(const DateMask::Run& run, Entry& entry) {
    const size_t places = IsOneOf(run.letter, DateLetters::monthName) ? 2 : run.Length();
    const size_t length = CountDigits(run, places, entry);
    if (!length) return 0;
    const plat::TextView digits = entry.rest.substr(0, length);
    const Field field = FieldOf(run.letter);
    if (entry.replaces || length < entry.rest.size()) buffers_[field].clear();
    buffers_[field].replace(0, length, digits);
    entry.hasWholeYear |= length == 4;
    isYearDue_ = entry.rest.size() < entry.left && !entry.hasWholeYear &&
                 run.letter == (mask_.YearDigits() == 4 ? 'D' : 'Y') &&
                 (entry.rest == u"19" || entry.rest == u"20");
    entry.rest.remove_prefix(length);
    if (entry.rest.empty() && length < places) return run.start + static_cast<int>(length);
    const int number = NumberIn(field).value_or(0), year = FullYear(number, length);
    buffers_[field] = PaddedDigits(field == Year ? year : number, static_cast<int>(places));
    return field == Year && !mask_.IsYearInWindow(year) ? 0 : run.end;
}

// As much of it as tells it from the others.
int DateFieldEditor::TakeMonthName(const DateMask::Run& run, plat::TextView& text) {
    const plat::TextView name = First(text, IsLetter);
    const int month = MonthBeginningWith(name);
    if (!month && (name.size() > 2 || name.size() < text.size())) return 0;
    buffers_[Month] = month ? PaddedDigits(month, 2) : plat::Text(name);
    text.remove_prefix(name.size());
    return month ? run.end : run.start + static_cast<int>(name.size());
}

int DateFieldEditor::TakeEra(const DateMask::Run& run, plat::TextView& text) {
    const auto era = std::ranges::find_if(locale_.eras, [&](const OzrEraEntry& each) {
        return each.startYear != 0 &&
               (Skip(text, plat::FromNarrow(each.name)) || Skip(text, plat::FromNarrow(each.symbol)));
    });
    if (era == locale_.eras.end()) return 0;
    buffers_[Era] = plat::FromNarrow(era->symbol.substr(0, 1));
    return run.end;
}
