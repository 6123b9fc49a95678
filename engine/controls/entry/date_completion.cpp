// How the fields of a DateFieldEditor become a date, with the reference date for what the mask leaves out.
#include "engine/controls/entry/date_field_editor.h"
#include "engine/controls/entry/input_text.h"

#include <algorithm>

namespace {

constexpr int absent = -1; // of the parts of a time

double DayOf(const OzrDateParts& parts) {
    return parts.day > DaysInMonth(parts.year, parts.month)
               ? 0
               : MakeDateSerial(parts.year, parts.month, parts.day);
}

double StartOf(const OzrEraEntry& era) {
    return MakeDateSerial(era.startYear, era.startMonth, era.startDay);
}

} // namespace

std::optional<int> DateFieldEditor::NumberIn(Field field) const {
    std::optional<int> number;
    for (const char16_t character : buffers_[field])
        if (IsDigit(character)) number = number.value_or(0) * 10 + character - u'0';
    return number;
}

// 0 while digits are missing. Two are a whole year behind other numbers, but "24/12/2026" does not begin with
// one.
int DateFieldEditor::TypedYear() const {
    const auto typed = std::ranges::count_if(buffers_[Year], IsDigit);
    const bool isWhole = typed == mask_.YearDigits() || (typed == 2 && mask_.FirstLetter() != 'Y');
    return isWhole ? FullYear(NumberIn(Year).value_or(0), typed) : 0;
}

bool DateFieldEditor::EraDecides(char editedLetter) const {
    if (!mask_.Has(DateLetters::era) || !mask_.Has("Y")) return mask_.Has(DateLetters::era);
    if (IsOneOf(editedLetter, DateLetters::anyYear)) return editedLetter != 'Y';
    const std::string& letters = mask_.Letters();
    return mask_.Has(DateLetters::eraSymbol) && mask_.Has("W") &&
           letters.find_first_of(DateLetters::era) < letters.find('Y');
}

bool DateFieldEditor::HasDate() const {
    return std::ranges::any_of(mask_.Letters(), [this](char letter) {
        const Field field = FieldOf(letter);
        return field <= Day && buffers_[field].find_first_not_of(u"_ ") != plat::Text::npos;
    });
}

void DateFieldEditor::TakeEraOfDate(OzrDateParts& parts) const {
    const std::string_view symbol = GetEraSymbolForDate(locale_, parts.year, parts.month, parts.day);
    parts.eraSymbol = symbol.empty() ? 0 : symbol[0];
    parts.eraYear = GetEraYearForDate(locale_, parts.year, parts.month, parts.day);
}

// The parts are filled as far as they are known, also when they make no date.
bool DateFieldEditor::CompleteDate(OzrDateParts& parts, char editedLetter) const {
    parts = {};
    if (!HasDate()) return true;
    parts.year = mask_.Has("Y") ? TypedYear() : reference_.year;
    parts.month = mask_.Has(DateLetters::month) ? NumberIn(Month).value_or(0) : reference_.month;
    parts.day = mask_.Has("D") ? NumberIn(Day).value_or(0) : reference_.day;
    if (EraDecides(editedLetter)) {
        parts.eraSymbol = mask_.Has(DateLetters::eraSymbol) ? buffers_[Era].c_str()[0] : reference_.eraSymbol;
        parts.eraYear = mask_.Has("W") ? NumberIn(EraYear).value_or(0) : reference_.eraYear;
        const OzrEraEntry* era = parts.eraSymbol
                                     ? FindEraBySymbol(locale_, static_cast<char>(parts.eraSymbol))
                                     : GetLastEra(locale_);
        parts.year = era && parts.eraYear ? era->startYear + parts.eraYear - 1 : 0;
    } else if (mask_.Has(DateLetters::era)) {
        TakeEraOfDate(parts);
    }
    const double day = DayOf(parts);
    if (day == 0 || !mask_.IsYearInWindow(parts.year)) return false;
    OzrDateParts actual;
    SplitDateSerialWithEra(locale_, day, actual);
    parts.weekday = actual.weekday;
    return !mask_.Has(DateLetters::era) || actual.eraSymbol == parts.eraSymbol;
}

bool DateFieldEditor::CompleteTime(OzrDateParts& parts) const {
    const auto read = [this](const char* letter, Field field) {
        return mask_.Has(letter) ? NumberIn(field) : std::nullopt;
    };
    const std::optional<int> hour = read("h", Hour), minute = read("m", Minute), second = read("s", Second);
    parts.hour = parts.minute = parts.second = absent;
    if (!hour && !minute && !second) return true;
    parts.hour = hour.value_or(mask_.Has("h") ? absent : 0);
    parts.minute = minute.value_or(mask_.Has("m") ? absent : 0);
    parts.second = second.value_or(0);
    return MakeDateSerial(parts.year, parts.month, parts.day, parts.hour, parts.minute, parts.second) != 0;
}

DateFieldEditor::Span DateFieldEditor::SpanOf(int eraSymbol) const {
    constexpr int longestEra = 99;
    Span span{MakeDateSerial(mask_.FirstYear(), 1, 1), MakeDateSerial(mask_.LastYear(), 12, 31)};
    const OzrEraEntry* era = eraSymbol && mask_.Has(DateLetters::era)
                                 ? FindEraBySymbol(locale_, static_cast<char>(eraSymbol))
                                 : nullptr;
    if (!era) return span;
    const OzrEraEntry* next = GetNextEra(locale_, era);
    const double last = next ? StartOf(*next) - 1 : MakeDateSerial(era->startYear + longestEra - 1, 12, 31);
    return {std::max(span.first, StartOf(*era)), last > 0 ? std::min(span.last, last) : span.last};
}

// What the reference date has given is moved until it fits what the user has.
bool DateFieldEditor::CompleteDaylessDate(OzrDateParts& parts) const {
    if (mask_.Has("D")) return false;
    const bool hasYear = mask_.Has(DateLetters::anyYear), hasMonth = mask_.Has(DateLetters::month);
    if (!hasYear) parts.year = reference_.year;
    if (!hasMonth) parts.month = reference_.month;
    parts.day = std::min(reference_.day, DaysInMonth(parts.year, parts.month));
    const Span span = SpanOf(parts.eraSymbol);
    if (DayOf(parts) == 0 || span.first > span.last) return false;
    const OzrDateParts fitted = SplitDateSerial(std::clamp(DayOf(parts), span.first, span.last));
    if ((hasYear && fitted.year != parts.year) || (hasMonth && fitted.month != parts.month)) return false;
    parts.year = fitted.year;
    parts.month = fitted.month;
    parts.day = fitted.day;
    return true;
}

bool DateFieldEditor::Complete(OzrDateParts& parts, char editedLetter) const {
    const bool isDate = CompleteDate(parts, editedLetter), isTime = CompleteTime(parts);
    return (isDate && isTime) || CompleteDaylessDate(parts);
}

std::optional<double> DateFieldEditor::Read(char editedLetter) const {
    OzrDateParts parts;
    if (!Complete(parts, editedLetter)) return {};
    if (parts.year == 0) return 0.0;
    const double serial = MakeDateSerial(parts.year, parts.month, parts.day, std::max(parts.hour, 0),
                                         std::max(parts.minute, 0), std::max(parts.second, 0));
    return serial != 0 ? std::optional(serial) : std::nullopt;
}

DateFieldEditor::Span DateFieldEditor::AllowedDays(double around) const {
    OzrDateParts parts;
    SplitDateSerialWithEra(locale_, around, parts);
    Span span = SpanOf(parts.eraSymbol);
    const auto narrowTo = [&](int firstMonth, int lastMonth) {
        span = {
            std::max(span.first, MakeDateSerial(parts.year, firstMonth, 1)),
            std::min(span.last, MakeDateSerial(parts.year, lastMonth, DaysInMonth(parts.year, lastMonth)))};
    };
    if (!mask_.Has(DateLetters::year)) narrowTo(1, 12);
    if (!mask_.Has(DateLetters::month)) narrowTo(parts.month, parts.month);
    return span;
}
