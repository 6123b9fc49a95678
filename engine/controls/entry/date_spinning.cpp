// Up and Down in a DateFieldEditor: a field steps, and carries into the larger one where the mask shows it.
#include "engine/controls/entry/date_field_editor.h"

#include <algorithm>

// What is missing or wrong comes from the reference date.
OzrDateParts DateFieldEditor::SpinStart() const {
    OzrDateParts parts;
    Complete(parts, field_.letter);
    const auto mend = [&](int OzrDateParts::* part, int least, int most) {
        if (parts.*part < least || parts.*part > most) parts.*part = reference_.*part;
    };
    mend(&OzrDateParts::year, 1900, 2099);
    mend(&OzrDateParts::month, 1, 12);
    mend(&OzrDateParts::day, 1, 31);
    mend(&OzrDateParts::hour, 0, 23);
    mend(&OzrDateParts::minute, 0, 59);
    mend(&OzrDateParts::second, 0, 59);
    parts.day = std::min(parts.day, DaysInMonth(parts.year, parts.month));

    OzrDateParts dated = parts;
    TakeEraOfDate(dated);
    if (!parts.eraSymbol) parts.eraSymbol = dated.eraSymbol;
    if (!parts.eraYear) parts.eraYear = parts.eraSymbol == dated.eraSymbol ? dated.eraYear : 1;
    return parts;
}

// Above its last value or below its first, a part begins anew if the larger one can step.
bool DateFieldEditor::Step(OzrDateParts& parts, Field field, int delta) const {
    struct Wheel {
        int OzrDateParts::* part;
        int first, last;
        std::string_view larger; // the letters of the field that it carries into
    };
    constexpr Wheel wheels[] = {
        {&OzrDateParts::month, 1, 12, DateLetters::year}, // and so on, as in Field
        {&OzrDateParts::day, 1, 31, DateLetters::month},
        {&OzrDateParts::hour, 0, 23, "D"},
        {&OzrDateParts::minute, 0, 59, "h"},
        {&OzrDateParts::second, 0, 59, "m"},
    };
    if (field < Month) return mask_.IsYearInWindow(parts.year += delta);
    const Wheel& wheel = wheels[field - Month];
    const auto last = [&] { return field == Day ? DaysInMonth(parts.year, parts.month) : wheel.last; };
    int& part = parts.*wheel.part;
    part += delta;
    if (part >= wheel.first && part <= last()) return true;
    if (!mask_.Has(wheel.larger) || !Step(parts, static_cast<Field>(field - 1), delta)) return false;
    part = delta > 0 ? wheel.first : last();
    return true;
}

bool DateFieldEditor::StepEra(OzrDateParts& parts, int delta) const {
    const char symbol = static_cast<char>(parts.eraSymbol);
    const std::string_view other =
        delta > 0 ? GetNextEraSymbol(locale_, symbol) : GetPreviousEraSymbol(locale_, symbol);
    if (other.empty()) return false;
    parts.eraSymbol = other[0];
    parts.year = EraSymbolYearToYear(locale_, other[0], parts.eraYear);
    return true;
}

// Without a month to tell them apart, the year in which an era changes comes twice: once under each name.
bool DateFieldEditor::StepEraYear(OzrDateParts& parts, int delta) const {
    const OzrEraEntry* era = FindEraBySymbol(locale_, static_cast<char>(parts.eraSymbol));
    if (!era) return false;
    const OzrEraEntry* next = GetNextEra(locale_, era);
    parts.year = era->startYear + parts.eraYear - 1;
    if (delta > 0 ? next && parts.year >= next->startYear : parts.eraYear == 1) {
        parts.year = delta > 0 ? next->startYear : era->startYear;
        era = delta > 0 ? next : GetPreviousEra(locale_, era);
        if (!era || !era->startYear) return false;
    } else {
        parts.year += delta;
    }
    parts.eraSymbol = era->symbol.c_str()[0];
    parts.eraYear = parts.year - era->startYear + 1;
    return mask_.IsYearInWindow(parts.year);
}

bool DateFieldEditor::Spin(int delta) {
    constexpr int lastEraYear = 99;
    if (!field_.letter) return false;
    const Field field = IsOneOf(field_.letter, DateLetters::weekday) ? Day : FieldOf(field_.letter);
    const OzrDateParts before = SpinStart();
    OzrDateParts parts = before;
    if (field == Era) {
        if (!StepEra(parts, delta)) return false;
    } else if (field == EraYear && !mask_.Has(DateLetters::month)) {
        if (!StepEraYear(parts, delta)) return false;
    } else {
        if (!Step(parts, field, delta)) return false;
        TakeEraOfDate(parts);
    }
    // A year of another era would be misread where nothing shows the era.
    const bool hidesEra = mask_.Has("W") && !mask_.Has("YRS");
    if ((hidesEra && parts.eraSymbol != before.eraSymbol) || (mask_.Has("W") && parts.eraYear > lastEraYear))
        return false;
    Store(parts, Era, std::max(field, Year));
    PlaceCaret(field_.start, true);
    return true;
}
