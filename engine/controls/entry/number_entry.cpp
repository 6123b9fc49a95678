#include "engine/controls/entry/number_entry.h"

#include "engine/controls/entry/input_text.h"

#include <algorithm>
#include <utility>

void NumberEntry::Load(double value, bool isNull) {
    number_ = format_.Fitted(value);
    isNull_ = isNull;
    isEdited_ = false;
}

void NumberEntry::Clear() {
    number_ = {};
    isNull_ = format_.HasBlankZero();
    isEdited_ = true;
}

// Among the decimals the next place is selected, as long as there is one.
EditState NumberEntry::WithCaret() const {
    auto [text, first, point, last] = format_.Format(locale_, number_, isNull_);
    if (!number_.hasPoint) return {std::move(text), point, point};
    const int caret = std::min(point + 1 + static_cast<int>(number_.decimals.size()), last);
    return {std::move(text), caret, std::min(caret + 1, last)};
}

EditState NumberEntry::WithNumberSelected() const {
    auto [text, first, point, last] = format_.Format(locale_, number_, isNull_);
    return {std::move(text), first, last};
}

bool NumberEntry::Accepts(char16_t character) const {
    if (character == u'-' || character == u'+') return format_.AllowsSign();
    return character == u'.' ? format_.AllowsPoint() : IsDigit(character);
}

NumberEntry::Typed NumberEntry::Type(char16_t character, bool replaces) {
    if (!Accepts(character)) return Typed::Refused;
    if (replaces) Clear();
    isNull_ = false;
    isEdited_ = true;
    if (IsDigit(character)) return TypeDigit(static_cast<char>(character));
    if (character == u'.')
        number_.hasPoint = true;
    else
        number_.isNegative = character == u'-' && !number_.isNegative;
    return Typed::Taken;
}

NumberEntry::Typed NumberEntry::TypeDigit(char digit) {
    using Room = NumberEditFormat::Room;
    if (digit == '0' && number_.whole.empty() && !number_.hasPoint) return Typed::Taken;
    const Room room = format_.DigitRoom(number_);
    if (room == Room::Full || (room == Room::WholeFull && !number_.hasPoint)) return Typed::Refused;
    (number_.hasPoint ? number_.decimals : number_.whole) += digit;
    return format_.DigitRoom(number_) == Room::Full ? Typed::Filled : Typed::Taken;
}

bool NumberEntry::Paste(plat::TextView text, bool replaces) {
    constexpr plat::TextView ends = u"-+:年月";
    const size_t point = text.find(u'.'), comma = text.rfind(u',');
    const bool hasDecimalComma =
        comma != text.npos && (point < comma || std::ranges::count_if(text.substr(comma), IsDigit) < 3);
    if (hasDecimalComma || point != text.rfind(u'.') || std::ranges::none_of(text, IsDigit)) return false;
    // Minus 1,250 in spreadsheets: (1,250) or △1,250.
    const size_t sign = text.find_last_of(u"(（△▲−－)）", text.find_first_of(u"0123456789"));
    if (sign != text.npos && text[sign] != u')' && text[sign] != u'）') return false;
    NumberEntry pasted = *this;
    if (replaces) pasted.Clear();
    bool cutsDecimals = false, hasDigits = false, hasEnded = false;
    for (const char16_t character : text) {
        if (hasEnded && IsDigit(character)) return false; // "1.5E+06", "12:30", or a telephone number
        hasDigits |= IsDigit(character);
        hasEnded |= hasDigits && (IsLetter(character) || ends.find(character) != ends.npos);
        if (cutsDecimals && IsDigit(character)) continue;
        if (pasted.Type(character, false) != Typed::Refused) continue;
        if (character == u'-' || (IsDigit(character) && !pasted.number_.hasPoint)) return false;
        cutsDecimals |= character == u'.';
    }
    *this = std::move(pasted);
    return true;
}

void NumberEntry::Backspace(bool replaces) {
    if (replaces) return Clear();
    isEdited_ = true;
    if (!number_.decimals.empty()) return number_.decimals.pop_back();
    if (!std::exchange(number_.hasPoint, false) && !number_.whole.empty()) number_.whole.pop_back();
    if (number_.whole.empty()) number_.isNegative = false;
}
