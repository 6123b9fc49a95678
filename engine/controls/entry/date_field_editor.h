// Typing, spinning and clearing a date field by field. A DateEdit makes one for each key, from what its
// window shows, and shows what has become of it.
#pragma once

#include "engine/controls/entry/date_mask.h"
#include "engine/controls/entry/edit_state.h"

#include <array>

// The date, or for none the first of this month.
double ReferenceDate(double date);

class DateFieldEditor {
public:
    // The reference date gives the parts that the mask has no field for; 0: the first of this month.
    DateFieldEditor(const OzrLocale& locale, const DateMask& mask, bool showsFormat, double reference);

    void ParseText(plat::TextView text);
    void SelectFieldAt(int position, int end);
    char CurrentLetter() const { return field_.letter; } // 0: the caret is in no field
    EditState State() const;

    void Load(double serial);                   // 0 empties all fields
    void LoadDay(int year, int month, int day); // the time stays; an empty one becomes midnight

    // What somebody types, from the selected place on: "5.2.26" is "05.02.2026". False: something in it finds
    // no place. The last number may go on, unless the end follows.
    static constexpr char16_t endOfEntry = u'\n';
    bool Enter(plat::TextView typed);
    // A whole text. None: it does not fit the mask. 0: it does, but there is no such date.
    std::optional<double> ReadText(plat::TextView text);

    // 0: all fields are empty. None: they make no date. Where year and era are both shown and disagree, the
    // field that was edited last decides.
    std::optional<double> Read(char editedLetter = 0) const;

    struct Span {
        double first, last;
    };
    Span AllowedDays(double around) const; // that the fields can stand for

    // All say false when nothing has changed.
    bool MoveLeft(bool selectsField);
    bool MoveRight(bool selectsField);
    bool Spin(int delta);
    bool IsYearBegun() const;   // and the caret stands where it goes on
    bool IsLastFilled() const { // "5.1.20" may yet become "5.1.2026"
        return !isYearDue_ && mask_.Skip(start_, DateLetters::fixed) >= mask_.Length();
    }
    void ClearSelectedFields(); // of a selection over several only the first, unless it is the whole text
    void ClearRange();          // exactly what is selected; without a selection everything
    void ClearAll();

private:
    enum Field { Era, EraYear, Year, Month, Day, Hour, Minute, Second, FieldCount };
    static Field FieldOf(char letter); // FieldCount: nobody types there

    // date_field_editor.cpp: text and caret
    void ParseRun(char letter, plat::TextView text);
    plat::Text TextOf(const DateMask::Run& run, std::optional<int> weekday) const;
    plat::Text BuildEditText() const;
    void Store(const OzrDateParts& parts, Field first, Field last);
    void PlaceCaret(int position, bool selectsField);

    // date_reading.cpp: each takes its part off the text, fills the field and answers where the next goes. 0:
    // another is there.
    struct Entry {
        plat::TextView rest;
        bool replaces;             // all of the number there, not digit by digit
        size_t left = 0;           // of the text, when the last field was taken
        bool hasWholeYear = false; // with four digits
    };
    size_t CountDigits(const DateMask::Run& run, size_t places, const Entry& entry) const;
    int TakeNumber(const DateMask::Run& run, Entry& entry);
    int TakeMonthName(const DateMask::Run& run, plat::TextView& text);
    int TakeEra(const DateMask::Run& run, plat::TextView& text);

    // date_completion.cpp: from the fields to a date
    std::optional<int> NumberIn(Field field) const;
    int TypedYear() const;
    bool EraDecides(char editedLetter) const;
    bool HasDate() const;
    bool CompleteDate(OzrDateParts& parts, char editedLetter) const;
    bool CompleteTime(OzrDateParts& parts) const;
    bool CompleteDaylessDate(OzrDateParts& parts) const;
    bool Complete(OzrDateParts& parts, char editedLetter) const;
    Span SpanOf(int eraSymbol) const;
    void TakeEraOfDate(OzrDateParts& parts) const;

    // date_spinning.cpp
    OzrDateParts SpinStart() const;
    bool Step(OzrDateParts& parts, Field field, int delta) const;
    bool StepEra(OzrDateParts& parts, int delta) const;
    bool StepEraYear(OzrDateParts& parts, int delta) const;

    const OzrLocale& locale_;
    const DateMask& mask_;
    const bool showsFormat_;
    OzrDateParts reference_;
    // As typed; the era as its symbol, a known month as its number.
    std::array<plat::Text, FieldCount> buffers_;
    DateMask::Run field_;
    int start_ = 0, end_ = 0;
    bool isYearDue_ = false;
};
