// Typing a number as on a calculator: digits come from the right, and the text is formatted after each key.
#pragma once

#include "engine/controls/entry/edit_state.h"
#include "engine/controls/entry/number_edit_format.h"

class NumberEntry {
public:
    NumberEntry() = default;
    NumberEntry(const OzrLocale& locale, NumberEditFormat format)
        : locale_(&locale), format_(std::move(format)) {}

    void Load(double value, bool isNull);
    double Value() const { return number_.Value(); }
    bool IsEmpty() const { return number_.whole.empty() && !number_.hasPoint; } // nothing is typed
    bool IsNull() const { return isNull_; }
    bool IsEdited() const { return isEdited_; } // since it was loaded

    EditState WithCaret() const; // where the next digit goes
    EditState WithNumberSelected() const;

    bool Accepts(char16_t character) const;
    // With `replaces` the old number goes first: the user had selected it.
    enum class Typed { Refused, Taken, Filled };
    Typed Type(char16_t character, bool replaces);
    // Decimals that do not fit are cut. False, and nothing changes, when the sign or the whole digits do not.
    bool Paste(plat::TextView text, bool replaces);
    void Backspace(bool replaces);
    void Clear();

private:
    Typed TypeDigit(char digit);

    const OzrLocale* locale_ = nullptr;
    NumberEditFormat format_;
    TypedNumber number_;
    bool isNull_ = false, isEdited_ = false;
};
