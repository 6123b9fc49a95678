// Dates as text through pictures such as "YYYY/MM/DD HH24:MI", and what date edits make of the same pictures.
#include "engine/core/value/ozr_date.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <array>

namespace {

enum class Field : uint8_t {
    None,
    Separator,
    Quoted,
    Year,
    Month,
    LongMonth,
    ShortMonth,
    Day,
    Weekday, // every token from here to LocalWeekday names a weekday
    ShortWeekday,
    LocalWeekday,
    Hour,
    HalfDayHour,
    Minute,
    Second,
    Zone,
    Universal,
    EraName,
    EraSymbol,
    EraYear,
    Whole, // the date, and the time if there is one
    WholeDate,
    WholeMinute,
    WholeSecond,
};

// A token, and what date edits show for it: the letters of its positions, and the positions while they are
// empty. Without one of them the token cannot be edited.
struct PictureToken {
    std::string_view name;
    Field field;
    std::string_view mask, blank;
};

// Longer ones come before those that they begin with.
constexpr PictureToken PictureTokens[] = {
    {"YYYY", Field::Year, "YYYY", "____"},
    {"YYY", Field::Year, "YYY", "___"},
    {"YY", Field::Year, "YY", "__"},
    {"Y", Field::Year, "", "_"},
    {"MONTH", Field::LongMonth, "111111111", "_________"},
    {"month", Field::LongMonth, "333333333", "_________"},
    {"MON", Field::ShortMonth, "222", "___"},
    {"mon", Field::ShortMonth, "444", "___"},
    {"MM", Field::Month, "MM", "__"},
    {"MI", Field::Minute, "mm", "__"},
    {"DAY", Field::Weekday, "ddddddddd", "_________"},
    {"day", Field::Weekday, "wwwwwwwww", "_________"},
    {"DD", Field::Day, "DD", "__"},
    {"DY", Field::ShortWeekday, "yyy", "___"},
    {"dy", Field::ShortWeekday, "vvv", "___"},
    {"DJ", Field::LocalWeekday, "j", "_"}, // as often as the longest day name is long
    {"HH24", Field::Hour, "hh", "__"},
    {"HH", Field::HalfDayHour, "hh", "__"},
    {"SS", Field::Second, "ss", "__"},
    {"TZ", Field::Zone, "", ""},
    {"u", Field::Universal, "", ""},
    {"@d", Field::WholeDate, "YYYY_MM_DD", "____/__/__"},
    {"@t", Field::WholeMinute, "YYYY_MM_DD_hh_mm", "____/__/__ __:__"},
    {"@s", Field::WholeSecond, "YYYY_MM_DD_hh_mm_ss", "____/__/__ __:__:__"},
    {"@", Field::Whole, "YYYY_MM_DD", "____/__/__"},
    {"WR", Field::EraName, "RRRR", "\x81\x51\x81\x51"}, // two full-width low lines
    {"WS", Field::EraSymbol, "S", "_"},
    {"WYYY", Field::EraYear, "", ""},
    {"WYY", Field::EraYear, "WW", "__"},
    {"WY", Field::EraYear, "", "_"},
};

constexpr bool IsEra(Field field) {
    return field >= Field::EraName && field <= Field::EraYear;
}
constexpr bool IsWeekday(Field field) {
    return field >= Field::Weekday && field <= Field::LocalWeekday;
}

const OzrLocale& LocaleOrDefault(const OzrLocale* locale) {
    static const OzrLocale standard;
    return locale ? *locale : standard;
}

// Cuts the next token off the picture. Separators, quoted texts (without their quotes) and unknown characters
// come as tokens made up from the picture itself.
PictureToken TakeDateToken(std::string_view& picture, bool hasEras) {
    const auto take = [&](size_t count) {
        const std::string_view taken = picture.substr(0, count);
        picture.remove_prefix(taken.size());
        return taken;
    };
    for (const PictureToken& token : PictureTokens)
        if (picture[0] == token.name[0] && picture.substr(0, token.name.size()) == token.name &&
            (hasEras || !IsEra(token.field)))
            return take(token.name.size()), token;
    const std::string_view first = take(plat::CharLength(picture, 0));
    if (first == "\"") {
        const std::string_view text = take(picture.find('"'));
        take(1);
        return {text, Field::Quoted, "", ""};
    }
    const bool isSeparator = std::string_view(" ,-./:;").find(first) != std::string_view::npos;
    return {first, isSeparator ? Field::Separator : Field::None, "", ""};
}

std::string Digits(int number, size_t count) {
    const std::string text = std::to_string(number);
    return text.size() < count ? std::string(count - text.size(), '0') + text
                               : text.substr(text.size() - count);
}

constexpr std::array<std::string_view, 13> PictureMonths{
    "         ", "JANUARY  ", "FEBRUARY ", "MARCH    ", "APRIL    ", "MAY      ", "JUNE     ",
    "JULY     ", "AUGUST   ", "SEPTEMBER", "OCTOBER  ", "NOVEMBER ", "DECEMBER "};
constexpr std::array<std::string_view, 7> PictureWeekdays{"MONDAY   ", "TUESDAY  ", "WEDNESDAY", "THURSDAY ",
                                                          "FRIDAY   ", "SATURDAY ", "SUNDAY   "};

// In the letters of the token: "MON" asks for "JAN", "mon" for "Jan".
std::string Name(std::string_view name, size_t length, const PictureToken& token) {
    std::string result(name.substr(0, length));
    if (token.name[0] >= 'a')
        for (size_t i = 1; i < result.size(); ++i)
            if (result[i] != ' ') result[i] = static_cast<char>(result[i] - 'A' + 'a');
    return result;
}

std::string DateText(const OzrDateParts& parts) {
    return Digits(parts.year, 4) + "/" + Digits(parts.month, 2) + "/" + Digits(parts.day, 2);
}
std::string MinuteText(const OzrDateParts& parts) {
    return DateText(parts) + " " + Digits(parts.hour, 2) + ":" + Digits(parts.minute, 2);
}
std::string SecondText(const OzrDateParts& parts) {
    return MinuteText(parts) + ":" + Digits(parts.second, 2);
}
std::string DefaultText(const OzrDateParts& parts) {
    if (parts.second) return SecondText(parts);
    return parts.hour || parts.minute ? MinuteText(parts) : DateText(parts);
}

std::string ZoneText(double serial) {
    const int west = SecondsWestOfUtc(serial);
    const int minutes = std::abs(west) / 60;
    return (west < 0 ? "+" : "-") + Digits(minutes / 60, 2) + Digits(minutes % 60, 2);
}

std::string FieldText(const OzrLocale& locale, double serial, const OzrDateParts& parts,
                      const PictureToken& token) {
    const auto weekday = static_cast<size_t>(parts.weekday);
    const auto month = static_cast<size_t>(parts.month);
    switch (token.field) {
    case Field::Year: return Digits(parts.year, token.name.size());
    case Field::Month: return Digits(parts.month, 2);
    case Field::LongMonth: return Name(PictureMonths[month], 9, token);
    case Field::ShortMonth: return Name(PictureMonths[month], 3, token);
    case Field::Day: return Digits(parts.day, 2);
    case Field::Weekday: return Name(PictureWeekdays[weekday], 9, token);
    case Field::ShortWeekday: return Name(PictureWeekdays[weekday], 3, token);
    case Field::LocalWeekday: return locale.dayNames[weekday];
    case Field::Hour: return Digits(parts.hour, 2);
    case Field::HalfDayHour: return Digits(parts.hour < 13 ? parts.hour : parts.hour - 12, 2);
    case Field::Minute: return Digits(parts.minute, 2);
    case Field::Second: return Digits(parts.second, 2);
    case Field::Zone: return ZoneText(serial);
    case Field::EraName: return std::string(GetEraNameForDate(locale, parts.year, parts.month, parts.day));
    case Field::EraSymbol:
        return std::string(GetEraSymbolForDate(locale, parts.year, parts.month, parts.day));
    case Field::EraYear:
        return Digits(GetEraYearForDate(locale, parts.year, parts.month, parts.day), token.name.size() - 1);
    case Field::Whole: return DefaultText(parts);
    case Field::WholeDate: return DateText(parts);
    case Field::WholeMinute: return MinuteText(parts);
    case Field::WholeSecond: return SecondText(parts);
    case Field::None: return std::string(token.name) + "?";
    default: return std::string(token.name);
    }
}

// What each token of a picture becomes in a template; no value when one cannot be edited.
template <class Part>
std::optional<std::string> BuildTemplate(const OzrLocale* locale, std::string_view picture, Part partOf) {
    const OzrLocale& known = LocaleOrDefault(locale);
    const bool hasEras = GetFirstDatedEra(known) != nullptr;
    std::string result;
    Field previous = Field::None;
    while (!picture.empty()) {
        const PictureToken token = TakeDateToken(picture, hasEras);
        const bool isText = token.field == Field::Separator || token.field == Field::Quoted;
        const bool repeats = token.field == previous || (IsWeekday(token.field) && IsWeekday(previous));
        if (token.field == Field::None || (repeats && !isText)) return {};
        const std::string part = partOf(token);
        if (part.empty() && !isText) return {};
        if (token.field == Field::LocalWeekday)
            result.append(known.dayNames[0].size(), part[0]);
        else
            result += part;
        previous = token.field;
    }
    return result;
}

} // namespace

std::string FormatDateSerial(const OzrLocale* locale, double serial, std::string_view picture) {
    if (!(serial > 0)) return {};
    OzrDateParts parts = SplitDateSerial(serial);
    if (picture.empty()) return DefaultText(parts);
    const OzrLocale& known = LocaleOrDefault(locale);
    const bool hasEras = GetFirstDatedEra(known) != nullptr;
    std::string result;
    while (!picture.empty()) {
        const PictureToken token = TakeDateToken(picture, hasEras);
        if (token.field == Field::Universal)
            parts = SplitDateSerial(UniversalFromLocal(serial));
        else
            result += FieldText(known, serial, parts, token);
    }
    return result;
}

std::optional<std::string> BuildDateMaskTemplate(const OzrLocale* locale, std::string_view picture) {
    if (picture.empty()) return "YYYY_MM_DD";
    bool hasField = false;
    auto mask = BuildTemplate(locale, picture, [&](const PictureToken& token) {
        if (token.field == Field::Separator || token.field == Field::Quoted)
            return std::string(token.name.size(), '_');
        hasField = hasField || !IsWeekday(token.field);
        return std::string(token.mask);
    });
    return hasField ? mask : std::nullopt;
}

std::optional<std::string> BuildDateDisplayTemplate(const OzrLocale* locale, std::string_view picture) {
    if (picture.empty()) return "____/__/__";
    return BuildTemplate(locale, picture, [](const PictureToken& token) {
        const bool isText = token.field == Field::Separator || token.field == Field::Quoted;
        return std::string(isText ? token.name : token.blank);
    });
}
