#include "engine/controls/entry/date_field_editor.h"

#include "engine/controls/entry/input_text.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace {

constexpr char16_t emptyPlace = u'_';

plat::Text Padded(plat::Text text, size_t length) {
    text.resize(length, emptyPlace);
    return text;
}

int MonthOfDigits(plat::TextView text) {
    if (text.size() != 2 || !IsDigit(text[0]) || !IsDigit(text[1])) return 0;
    const int month = (text[0] - u'0') * 10 + text[1] - u'0';
    return month <= 12 ? month : 0;
}

plat::Text SymbolOf(const OzrEraEntry* era) {
    return era && era->startYear ? plat::FromNarrow(era->symbol.substr(0, 1)) : plat::Text();
}

const OzrEraEntry* EraOfSymbol(const OzrLocale& locale, plat::TextView symbol) {
    return symbol.empty() || symbol[0] > 0x7F ? nullptr
                                              : FindEraBySymbol(locale, static_cast<char>(symbol[0]));
}

// The field may be shorter or longer than the name.
const OzrEraEntry* EraOfName(const OzrLocale& locale, plat::TextView name) {
    const auto found = std::ranges::find(locale.eras, name, [&](const OzrEraEntry& era) {
        return Padded(plat::FromNarrow(era.name), name.size());
    });
    return name.empty() || found == locale.eras.end() ? nullptr : &*found;
}

} // namespace

double ReferenceDate(double date) {
    if (date >= 1) return date;
    const OzrDateParts today = SplitDateSerial(CurrentDateSerial());
    return MakeDateSerial(today.year, today.month, 1);
}

DateFieldEditor::DateFieldEditor(const OzrLocale& locale, const DateMask& mask, bool showsFormat,
                                 double reference)
    : locale_(locale), mask_(mask), showsFormat_(showsFormat) {
    SplitDateSerialWithEra(locale, ReferenceDate(reference), reference_);
}

DateFieldEditor::Field DateFieldEditor::FieldOf(char letter) {
    constexpr std::string_view letters[] = {
        DateLetters::eraSymbol, "W", "Y", DateLetters::month, "D", "h", "m", "s"};
    const auto found =
        std::ranges::find_if(letters, [=](std::string_view each) { return IsOneOf(letter, each); });
    return static_cast<Field>(found - letters);
}

void DateFieldEditor::ParseText(plat::TextView text) {
    buffers_ = {};
    for (auto run = mask_.RunAt(0); run.letter && run.start < std::ssize(text); run = mask_.RunAt(run.end))
        if (FieldOf(run.letter) != FieldCount)
            ParseRun(run.letter, Padded(plat::Text(text.substr(run.start, run.Length())), run.Length()));
}

void DateFieldEditor::ParseRun(char letter, plat::TextView text) {
    plat::Text& buffer = buffers_[FieldOf(letter)];
    const int month = IsOneOf(letter, DateLetters::monthName) ? MonthBeginningWith(text) : 0;
    if (letter == 'R')
        buffer = SymbolOf(EraOfName(locale_, text));
    else if (letter == 'S')
        buffer = SymbolOf(EraOfSymbol(locale_, text));
    else
        buffer = month ? PaddedDigits(month, 2) : plat::Text(text);
}

plat::Text DateFieldEditor::TextOf(const DateMask::Run& run, std::optional<int> weekday) const {
    plat::Text text;
    if (run.letter == '_') {
        for (int at = run.start; at < run.end; at++) text += mask_.LiteralAt(at);
    } else if (IsOneOf(run.letter, DateLetters::weekday)) {
        if (weekday) text = WeekdayName(locale_, run.letter, *weekday);
    } else {
        text = buffers_[FieldOf(run.letter)];
        if (const OzrEraEntry* era = run.letter == 'R' ? EraOfSymbol(locale_, text) : nullptr)
            text = plat::FromNarrow(era->name);
        if (const int month = IsOneOf(run.letter, DateLetters::monthName) ? MonthOfDigits(text) : 0)
            text = MonthName(run.letter, month);
    }
    return Padded(std::move(text), run.Length());
}

// Unless the format is to show, the text ends where nothing more is filled in.
plat::Text DateFieldEditor::BuildEditText() const {
    OzrDateParts parts;
    std::optional<int> weekday;
    if (HasDate() && CompleteDate(parts, field_.letter)) weekday = parts.weekday;
    plat::Text text;
    for (auto run = mask_.RunAt(0); run.letter; run = mask_.RunAt(run.end)) text += TextOf(run, weekday);
    if (showsFormat_) return text;
    int filled = mask_.Length();
    while (filled > 0 && (mask_.LetterAt(filled - 1) == '_' || text[filled - 1] == emptyPlace)) filled--;
    return text.substr(0, mask_.Skip(filled, "_"));
}

EditState DateFieldEditor::State() const {
    EditState state{BuildEditText()};
    state.start = std::min(start_, state.Length());
    state.end = std::min(end_, state.Length());
    return state;
}

void DateFieldEditor::Store(const OzrDateParts& parts, Field first, Field last) {
    const int numbers[] = {0,         parts.eraYear, parts.year,   parts.month,
                           parts.day, parts.hour,    parts.minute, parts.second};
    for (int field = first; field <= last; field++) {
        const int digits = field == Year ? mask_.YearDigits() : 2;
        if (numbers[field] >= (field < Hour ? 1 : 0)) buffers_[field] = PaddedDigits(numbers[field], digits);
    }
    if (first == Era && parts.eraSymbol) buffers_[Era] = static_cast<char16_t>(parts.eraSymbol);
}

void DateFieldEditor::Load(double serial) {
    buffers_ = {};
    if (serial < 1) return;
    OzrDateParts parts;
    SplitDateSerialWithEra(locale_, serial, parts);
    Store(parts, Era, Second);
}

void DateFieldEditor::LoadDay(int year, int month, int day) {
    OzrDateParts parts{.year = year, .month = month, .day = day};
    TakeEraOfDate(parts);
    const bool hasTime = NumberIn(Hour) || NumberIn(Minute) || NumberIn(Second);
    Store(parts, Era, hasTime ? Day : Second);
}

void DateFieldEditor::SelectFieldAt(int position, int end) {
    start_ = position;
    end_ = end;
    field_ = mask_.LetterAt(position) == '_' ? DateMask::Run{} : mask_.RunAt(position);
}

void DateFieldEditor::PlaceCaret(int position, bool selectsField) {
    SelectFieldAt(position, position);
    if (selectsField && field_.letter) SelectFieldAt(field_.start, field_.end);
}

// Names of eras and local weekdays are crossed in one step.
bool DateFieldEditor::MoveLeft(bool selectsField) {
    int position = std::min(start_, mask_.Length()) - 1;
    while (mask_.LetterAt(position) == '_') position--;
    if (position < 0) return false;
    const DateMask::Run run = mask_.RunAt(position);
    PlaceCaret(IsOneOf(run.letter, "Rj") ? run.start : position, selectsField);
    return true;
}

bool DateFieldEditor::MoveRight(bool selectsField) {
    const DateMask::Run run = mask_.RunAt(end_);
    const int next = IsOneOf(run.letter, "Rj") ? run.end : end_ + 1;
    int position = mask_.Skip(next, "_");
    if (position >= mask_.Length()) position = run.letter == '_' ? end_ : next;
    PlaceCaret(std::min(position, static_cast<int>(BuildEditText().size())), selectsField);
    return true;
}

bool DateFieldEditor::IsYearBegun() const {
    const DateMask::Run run = mask_.RunAt(start_);
    return run.letter == 'Y' && start_ > run.start && !TypedYear();
}

void DateFieldEditor::ClearSelectedFields() {
    if (start_ == 0 && end_ > 0 && end_ >= std::ssize(BuildEditText())) return ClearAll();
    const Field field = FieldOf(field_.letter);
    if (field != FieldCount) {
        plat::Text text = TextOf(field_, {});
        for (int at = start_; at < std::clamp(end_, start_ + 1, field_.end); at++)
            text[at - field_.start] = emptyPlace;
        buffers_[field] = field == Era ? plat::Text() : text;
    }
    PlaceCaret(start_, false);
}

void DateFieldEditor::ClearRange() {
    if (start_ >= end_) return ClearAll();
    plat::Text text = BuildEditText();
    for (int at = start_; at < std::min<int>(end_, static_cast<int>(text.size())); at++)
        text[at] = emptyPlace;
    ParseText(text);
    PlaceCaret(start_, false);
}

void DateFieldEditor::ClearAll() {
    buffers_ = {};
    PlaceCaret(mask_.Skip(0, "_"), false);
}
