#include "engine/controls/entry/number_edit_format.h"

#include "engine/core/value/ozr_data.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

OzrData NumberData(double value) {
    OzrData data;
    data.SetNumber(value);
    return data;
}

std::string WithoutQuotedTexts(std::string_view picture) {
    std::string rest;
    bool isQuoted = false;
    for (const char character : picture) {
        if (character == '"')
            isQuoted = !isQuoted;
        else if (!isQuoted)
            rest += character;
    }
    return rest;
}

bool Has(std::string_view text, char character) {
    return text.find(character) != std::string_view::npos;
}

} // namespace

TypedNumber TypedNumber::Parse(std::string_view text) {
    TypedNumber number;
    for (const char character : text) {
        if (character == '-') number.isNegative = true;
        if (character == '.') number.hasPoint = true;
        if (character < '0' || character > '9') continue;
        if (number.hasPoint)
            number.decimals += character;
        else if (character != '0' || !number.whole.empty())
            number.whole += character;
    }
    return number;
}

double TypedNumber::Value() const {
    const double size = OzrData::OfText("0" + whole + "." + decimals + "0").ToDouble();
    return isNegative && size != 0 ? -size : size;
}

NumberEditFormat::NumberEditFormat(std::string picture, int maxDigits) {
    if (!picture.empty()) picture_ = std::move(picture);
    const std::string probe = NumberData(-9.9).FormatNumberForEdit(nullptr, picture_, -1, -1);
    allowsSign_ = Has(probe, '-');
    allowsPoint_ = Has(probe, '.');
    CountPlaces();
    SetMaxDigits(maxDigits);
}

void NumberEditFormat::CountPlaces() {
    const std::string tokens = WithoutQuotedTexts(picture_);
    hasBlankZero_ = Has(tokens, 'N') && Has(tokens, '0');
    if (Has(tokens, '@')) return;
    bool isDecimal = false;
    for (const char token : tokens) {
        if (token == 'D' || token == '.') isDecimal = true;
        if (token == '0' || token == '9') ++(isDecimal ? decimalPlaces_ : wholePlaces_);
        if (token == ' ' && !isDecimal) ++wholePlaces_;
    }
}

// The side for which the picture has no places gets what the other one leaves.
void NumberEditFormat::SetMaxDigits(int count) {
    maxDigits_ = count > 0 ? std::min(count, mostDigits) : mostDigits;
    wholePlaces_ = std::min(wholePlaces_, mostDigits);
    decimalPlaces_ = std::min(decimalPlaces_, mostDigits - wholePlaces_);
    const auto restBeside = [this](int places) {
        return (places < maxDigits_ ? maxDigits_ : mostDigits) - places;
    };
    if (decimalPlaces_ && !wholePlaces_)
        wholePlaces_ = restBeside(decimalPlaces_);
    else if (wholePlaces_ && !decimalPlaces_ && allowsPoint_)
        decimalPlaces_ = restBeside(wholePlaces_);
    if (wholePlaces_ || decimalPlaces_) maxDigits_ = wholePlaces_ + decimalPlaces_;
}

NumberEditFormat::Room NumberEditFormat::DigitRoom(const TypedNumber& number) const {
    const int whole = std::max<int>(static_cast<int>(number.whole.size()), number.hasPoint);
    const int decimals = static_cast<int>(number.decimals.size());
    if (!decimalPlaces_) return whole + decimals < maxDigits_ ? Room::Free : Room::Full;
    if (decimals >= decimalPlaces_) return Room::Full;
    return whole < wholePlaces_ ? Room::Free : Room::WholeFull;
}

// Whole digits and the sign stay, also where the picture has no place for them: passing through a field must
// not lose them.
TypedNumber NumberEditFormat::Fitted(double value) const {
    const OzrData data = NumberData(value);
    TypedNumber number = TypedNumber::Parse(data.GetText());
    const size_t shown =
        TypedNumber::Parse(data.FormatNumberForEdit(nullptr, picture_, -1, -1)).decimals.size();
    if (number.decimals.size() <= shown) return number;
    if (shown == 0) return {number.isNegative, number.whole, false, {}};
    const std::string rounding =
        "S" + std::string(number.whole.size() + 1, '9') + "." + std::string(shown, '0');
    const double rounded = TypedNumber::Parse(data.FormatNumber(nullptr, rounding, -1, -1)).Value();
    return TypedNumber::Parse(NumberData(rounded).GetText());
}

NumberEditFormat::Shown NumberEditFormat::Format(const OzrLocale* locale, const TypedNumber& number,
                                                 bool isNull) const {
    const OzrData data = NumberData(number.Value());
    const std::string picture = picture_ + "*";
    const int decimals = number.hasPoint ? static_cast<int>(number.decimals.size()) : -1;
    const bool shows = !(hasBlankZero_ && isNull && number.Value() == 0);
    const std::string text = data.FormatNumber(locale, picture, decimals, shows, number.isNegative);

    // This twin has "_" for each byte of the picture's own texts, so no digit or point of those misleads.
    const std::string twin = data.FormatNumberForEdit(locale, picture, decimals, shows, number.isNegative);
    const size_t first = std::min(twin.find_first_not_of('_'), twin.size());
    const size_t last = std::max(first, twin.find_last_of("0123456789. ") + 1);
    const auto position = [&](size_t bytes) {
        return static_cast<int>(plat::FromNarrow(text.substr(0, bytes)).size());
    };
    return {plat::FromNarrow(text), position(first), position(std::min(twin.find('.'), last)),
            position(last)};
}
