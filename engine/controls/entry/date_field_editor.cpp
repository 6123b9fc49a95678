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

bool BeginsWith(plat::TextView text, plat::TextView beginning) {
    return std::ranges::equal(text.substr(0, beginning.size()), beginning, {}, ToUpper, ToUpper);
}

// 0: none, or several.
int MonthBeginningWith(char letter, plat::TextView beginning) {
    int found = 0;
    for (int month = 1; month <= 12; month++)
        if (BeginsWith(MonthName(letter, month), beginning) && std::exchange(found, month)) return 0;
    return found;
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
    const int month = IsOneOf(letter, DateLetters::monthName) ? MonthBeginningWith(letter, text) : 0;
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

// Each number has to be in its place, but "05-02-2026" also follows "DD.MM.YYYY".
bool DateFieldEditor::FollowsFields(plat::TextView text, plat::TextView shown) const {
    size_t at = 0;
    while (at < std::min(text.size(), shown.size()) &&
           (ToUpper(text[at]) == ToUpper(shown[at]) ||
            (IsOneOf(mask_.LetterAt(static_cast<int>(at)), DateLetters::fixed) && !IsDigit(text[at]))))
        at++;
    return at == text.size() || (at == shown.size() && !IsDigit(text[at]));
}

// A text that is just what the fields show counts as they do. What is no date shows as far as it fits them.
void DateFieldEditor::Paste(plat::TextView text, double date) {
    ParseText(text);
    for (int field = EraYear; field < FieldCount; field++) // letters that nobody could type stay out
        std::ranges::replace_if(buffers_[field], std::not_fn(IsDigit), emptyPlace);
    const plat::Text shown = BuildEditText();
    const bool fits = FollowsFields(text, shown);
    const std::optional<double> typed = Read();
    if (date >= 1 && !(typed && shown == text))
        Load(date);
    else if (!fits)
        buffers_ = {};
    else if (typed)
        Load(*typed);
    SelectFieldAt(0, mask_.Length());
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

bool DateFieldEditor::TypeChar(char16_t character) {
    const int position = mask_.Skip(start_, DateLetters::fixed);
    const DateMask::Run run = mask_.RunAt(position);
    const Field field = FieldOf(run.letter);
    const bool isName = IsOneOf(run.letter, DateLetters::monthName);
    const bool isAccepted =
        IsDigit(character) ? field != Era : IsLetter(character) && (isName || field == Era);
    if (field == FieldCount || !isAccepted) return false;

    const bool replaces = end_ > position;
    int last = replaces ? run.start : position;
    plat::Text typed = replaces ? Padded({}, run.Length()) : TextOf(run, {});
    typed[last - run.start] = character;
    if (field == Era) {
        buffers_[Era] = SymbolOf(EraOfSymbol(locale_, {&character, 1}));
        last = run.end - 1;
    } else if (!isName) {
        buffers_[field] = typed;
    } else if (!TypeIntoMonthName(typed.substr(0, last - run.start + 1), last)) {
        return false;
    }
    const int next = mask_.Skip(last + 1, "_");
    PlaceCaret(next < mask_.Length() ? next : last + 1, false);
    return true;
}

// Three letters or two digits tell every month; as soon as it is known the field is done.
bool DateFieldEditor::TypeIntoMonthName(plat::Text typed, int& last) {
    const bool isNumber = IsDigit(typed.back());
    if (typed.size() > (isNumber ? 2U : 3U)) return false;
    const int month = isNumber ? MonthOfDigits(typed) : MonthBeginningWith('1', typed);
    buffers_[Month] = month ? PaddedDigits(month, 2) : Padded(std::move(typed), 3);
    if (month) last = mask_.RunAt(last).end - 1;
    return true;
}

// The next number replaces what its field has.
bool DateFieldEditor::TypeSeparator(char16_t character) {
    const DateMask::Run run = mask_.RunAt(start_);
    const bool isInside = start_ > run.start;
    const bool isSeparator = character >= u' ' && !IsDigit(character) && !IsLetter(character);
    const bool isOfMask = run.end < mask_.Length() && character == mask_.LiteralAt(run.end);
    const bool isInYear = isInside && run.letter == 'Y'; // "2012-02-05" does not end with the year 02
    if (FieldOf(run.letter) == FieldCount || !(isSeparator || isOfMask)) return false;
    if ((isInYear && !isOfMask && character != u' ') || (isInside && !EndNumber())) return false;
    PlaceCaret(isInside ? mask_.Skip(run.end, DateLetters::fixed) : start_, true);
    return true;
}

// Two digits are a whole year only behind other numbers: "24/12/2026" does not begin with one.
bool DateFieldEditor::EndNumber() {
    const DateMask::Run run = mask_.RunAt(start_);
    const Field field = FieldOf(run.letter);
    const plat::Text typed = TextOf(run, {}).substr(0, start_ - run.start);
    if (field == FieldCount || typed.empty() || !std::ranges::all_of(typed, IsDigit)) return false;
    const bool isShortYear =
        typed.size() == 2 && run.Length() == 4 && run.start > mask_.Skip(0, DateLetters::fixed);
    if (field == Year && !isShortYear) return false;
    buffers_[field] = typed;
    const int number = NumberIn(field).value_or(0);
    buffers_[field] = field == Year ? PaddedDigits(FullYear(number, 2), 4) : PaddedDigits(number, 2);
    return true;
}

bool DateFieldEditor::IsYearBegun() const {
    const DateMask::Run run = mask_.RunAt(start_);
    return run.letter == 'Y' && start_ > run.start;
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
