// Numbers as text, plainly or through a picture such as "$9,990.00".
#include "engine/core/value/ozr_data.h"
#include "engine/core/value/ozr_locale.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/number_text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {

// The next piece of a picture: its own character stands for it, Minus for "MI".
constexpr char Quoted = '"', Minus = 'm', Unknown = '?';
struct NumberToken {
    char kind;
    std::string_view text; // of quoted texts what is between the quotes
};

NumberToken TakeToken(std::string_view& picture) {
    const auto take = [&](size_t count) {
        const std::string_view taken = picture.substr(0, count);
        picture.remove_prefix(taken.size());
        return taken;
    };
    const std::string_view first = take(plat::CharLength(picture, 0));
    if (first == "\"") {
        const std::string_view text = take(picture.find('"'));
        take(1);
        return {Quoted, text};
    }
    if (first == "M" && picture.substr(0, 1) == "I") return take(1), NumberToken{Minus, "MI"};
    if (first == "M") return {Unknown, {}};
    const bool isToken = std::string_view("90 D.,$LS*@!N").find(first) != std::string_view::npos;
    return {isToken ? first[0] : Unknown, first};
}

enum class Place : uint8_t { Nowhere, Front, Behind };

enum class PictureUse : uint8_t { Show, Edit, Fixed };

struct NumberPicture {
    NumberPicture(std::string_view picture, PictureUse use);

    std::string places; // the integer digits: '9', '0' or ' '
    size_t decimals = 0;
    bool hasPoint = false;
    bool hasCommas = false;
    bool isFree = false;
    bool wantsDecimals = false; // "*"
    bool isHideable = false;    // "N"
    bool marksOverflow = true;
    Place sign = Place::Nowhere;
    bool onlyMinus = false; // the sign is "MI"
    Place currency = Place::Nowhere;
    bool isDollar = false;
};

NumberPicture::NumberPicture(std::string_view picture, PictureUse use) {
    while (!picture.empty()) {
        const char kind = TakeToken(picture).kind;
        const bool hasDigits = !places.empty() || decimals > 0 || (isFree && use != PictureUse::Fixed);
        const Place place = hasDigits ? Place::Behind : Place::Front;
        switch (kind) {
        case ' ':
            if (!hasPoint) places += kind;
            break;
        case '9':
        case '0':
            if (hasPoint)
                ++decimals;
            else
                places += kind;
            break;
        case 'D':
        case '.': hasPoint = true; break;
        case ',':
            hasCommas = true;
            if (hasPoint) marksOverflow = false;
            break;
        case '$':
        case 'L':
            isDollar = kind == '$';
            currency = isDollar ? Place::Front : place;
            break;
        case 'S':
        case Minus:
            onlyMinus = kind == Minus;
            sign = place;
            break;
        case '*': wantsDecimals = true; break;
        case '@':
            isFree = true;
            if (!hasPoint) marksOverflow = false;
            break;
        case '!': marksOverflow = false; break;
        case 'N': isHideable = true; break;
        default: break;
        }
    }
}

struct Digits {
    bool isNegative = false;
    std::string whole, decimals;
};

void CutZeros(std::string& decimals) {
    decimals.resize(decimals.find_last_not_of('0') + 1);
}

void Split(const std::string& text, Digits& digits) {
    const size_t point = std::min(text.find('.'), text.size());
    digits.whole = text.substr(0, point);
    digits.decimals = point < text.size() ? text.substr(point + 1) : "";
}

// Fifteen digits, of which trailing zeros fall away.
std::string PlainNumber(double value) {
    std::string text =
        plat::FormatDecimal(value == 0 ? 0 : value, plat::VisibleDecimals(value)); // 0 has no sign
    if (text.find('.') == std::string::npos) return text;
    CutZeros(text);
    if (text.back() == '.') text.pop_back();
    return text;
}

Digits DigitsOfFixed(int64_t value) {
    const uint64_t magnitude = value < 0 ? 0 - static_cast<uint64_t>(value) : static_cast<uint64_t>(value);
    Digits digits{value < 0, std::to_string(magnitude / 10000), std::to_string(10000 + magnitude % 10000)};
    digits.decimals.erase(0, 1);
    CutZeros(digits.decimals);
    return digits;
}

std::string PlainText(const Digits& digits) {
    return (digits.isNegative ? "-" : "") + digits.whole +
           (digits.decimals.empty() ? "" : "." + digits.decimals);
}

// Fits the digits into the places of the picture; true when some did not fit.
bool FitWhole(std::string& whole, const std::string& places) {
    if (places.empty()) return false;
    const bool overflows = whole.size() > places.size();
    if (overflows)
        whole.erase(0, whole.size() - places.size());
    else
        whole.insert(0, places.size() - whole.size(), '0');
    size_t vanishing = 0;
    for (size_t i = 0; i < places.size() && places[i] != '0' && whole[i] == '0'; ++i) {
        whole[i] = ' ';
        if (places[i] == '9') ++vanishing;
    }
    whole.erase(0, vanishing);
    return overflows;
}

void InsertCommas(std::string& whole) {
    // A comma takes the room of a leading blank, if there is one.
    size_t at = whole.size();
    while (at > 3 && whole[at - 4] != ' ') {
        at -= 3;
        whole.insert(at, 1, ',');
        if (whole[0] == ' ') whole.erase(0, 1), --at;
    }
}

void AddSign(std::string& text, const NumberPicture& picture, bool isNegative, PictureUse use) {
    const bool showsPlus = !picture.onlyMinus || use == PictureUse::Edit;
    const char sign = isNegative ? '-' : showsPlus ? '+' : ' ';
    if (picture.sign == Place::Behind) text += sign;
    if (picture.sign != Place::Front) return;
    const size_t blanks = picture.onlyMinus ? std::min(text.find_first_not_of(' '), text.size()) : 0;
    text.insert(blanks, 1, sign);
}

// Puts the number where the picture has it, among the picture's own texts.
std::string Arrange(std::string_view picture, const std::string& number, PictureUse use) {
    std::string result;
    enum { NotYet, ByPlaces, ByAt } given = NotYet;
    while (!picture.empty()) {
        const NumberToken token = TakeToken(picture);
        switch (token.kind) {
        case '!':
        case '*':
        case 'N': break;
        case Quoted:
            if (use == PictureUse::Edit)
                result.append(token.text.size(), '_');
            else
                result += token.text;
            break;
        case Unknown: result.append(token.text).append("?"); break;
        default: {
            const bool isAt = token.kind == '@';
            const bool repeats = isAt && given == ByAt && use == PictureUse::Fixed;
            if (given == NotYet || repeats) result += number;
            if (given == NotYet) given = isAt ? ByAt : ByPlaces;
        }
        }
    }
    return given == NotYet ? result + number : result;
}

// How many decimals a number gets, and whether its point shows even without any.
struct Wanted {
    size_t decimals;
    bool point = false;
};

Wanted WantedDecimals(const NumberPicture& picture, size_t own, int least, PictureUse use) {
    const bool isFixed = use == PictureUse::Fixed;
    const bool takesOwn = picture.decimals == 0 || (picture.isFree && !isFixed);
    Wanted wanted{takesOwn ? own : picture.decimals};
    if (!picture.wantsDecimals || least < 0) return wanted;
    const auto asked = static_cast<size_t>(least);
    if (isFixed) return {asked};
    return wanted.decimals <= asked ? Wanted{asked, true} : wanted;
}

std::string FreeText(const NumberPicture& picture, Digits digits, Wanted wanted, PictureUse use) {
    if (use != PictureUse::Fixed) digits.decimals.resize(wanted.decimals, '0');
    const bool hasMinus = digits.isNegative && picture.sign == Place::Nowhere;
    const bool hasPoint = wanted.point || (wanted.decimals > 0 && !digits.decimals.empty());
    return (hasMinus ? "-" : "") + digits.whole + (hasPoint ? "." + digits.decimals : "");
}

std::string PlacedText(NumberPicture& picture, Digits digits, Wanted wanted) {
    digits.decimals.resize(wanted.decimals, '0');
    if (!FitWhole(digits.whole, picture.places)) picture.marksOverflow = false;
    if (picture.hasCommas) InsertCommas(digits.whole);
    const bool hasPoint = picture.hasPoint && (wanted.decimals > 0 || wanted.point);
    return digits.whole + (hasPoint ? "." + digits.decimals : "");
}

void AddCurrency(std::string& text, const NumberPicture& picture, std::string_view currency, PictureUse use) {
    // While a number is edited, a symbol behind it takes one position.
    if (use == PictureUse::Edit && picture.currency == Place::Behind) currency = OzrLocale::DefaultCurrency;
    if (picture.isDollar) currency = "$";
    if (picture.currency == Place::Front) text.insert(0, currency);
    if (picture.currency == Place::Behind) text += currency;
}

// `round` gives the digits of the same number with fewer decimals.
template <class Round>
std::string Apply(std::string_view text, const Digits& digits, int decimals, int show, PictureUse use,
                  std::string_view currency, Round round) {
    NumberPicture picture(text, use);
    if (picture.isHideable && show == 0) return {};
    const bool hasPlaces = !picture.places.empty() || picture.decimals > 0 || picture.hasCommas;
    if (use != PictureUse::Fixed && !hasPlaces && !picture.isFree) {
        picture.isFree = true;
        picture.marksOverflow = false;
    }
    const Wanted wanted = WantedDecimals(picture, digits.decimals.size(), decimals, use);
    const bool isTooLong = wanted.decimals < digits.decimals.size();
    std::string number = picture.isFree
                             ? FreeText(picture, digits, wanted, use)
                             : PlacedText(picture, isTooLong ? round(wanted.decimals) : digits, wanted);
    AddSign(number, picture, digits.isNegative, use);
    AddCurrency(number, picture, currency, use);
    if (picture.marksOverflow) number += " ! ";
    return Arrange(text, number, use);
}

std::string_view CurrencyOf(const OzrLocale* locale) {
    return locale ? std::string_view(locale->currencySymbol) : OzrLocale::DefaultCurrency;
}

std::string FormatWith(double value, OzrData::Picture picture, int decimals, int show, bool negativeZero,
                       PictureUse use, std::string_view currency) {
    if (!picture || picture->empty() || !std::isfinite(value)) return PlainNumber(value);
    Digits digits;
    digits.isNegative = value < 0 || (value == 0 && negativeZero);
    Split(PlainNumber(std::abs(value)), digits);
    return Apply(*picture, digits, decimals, show, use, currency, [&](size_t fewer) {
        Digits rounded;
        Split(plat::FormatRounded(std::abs(value), static_cast<int>(fewer)), rounded);
        return rounded;
    });
}

} // namespace

std::string OzrData::FormatNumber(const OzrLocale* locale, Picture picture, int decimals, int show,
                                  bool negativeZero) const {
    if (Type() == OzrDataType::Integer && !picture) {
        char text[12];
        return {text, std::to_chars(text, text + sizeof text, Integer()).ptr};
    }
    return FormatWith(ToDouble(), picture, decimals, show, negativeZero, PictureUse::Show,
                      CurrencyOf(locale));
}

std::string OzrData::FormatNumberForEdit(const OzrLocale* locale, Picture picture, int decimals, int show,
                                         bool negativeZero) const {
    return FormatWith(ToDouble(), picture, decimals, show, negativeZero, PictureUse::Edit,
                      CurrencyOf(locale));
}

std::string OzrData::FormatFixed(Picture picture, int decimals, int show) const {
    const Digits digits = DigitsOfFixed(ToFixed());
    if (!picture || picture->empty()) return PlainText(digits);
    return Apply(*picture, digits, decimals, show, PictureUse::Fixed, OzrLocale::DefaultCurrency,
                 [&](size_t) { return digits; }); // cut, not rounded
}
