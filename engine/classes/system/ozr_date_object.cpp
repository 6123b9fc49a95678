#include "engine/classes/system/ozr_date_object.h"

#include "engine/classes/member_rows.h"
#include "engine/core/value/ozr_date.h"
#include "engine/vm/context/ozr_context.h"

#include <cmath>

namespace {

// Getters and setters of parts come in pairs: the local one, then the one for universal time.
enum : int {
    ToString = 132,
    ValueOf,
    ToLocaleString = 161,
    ToDateString = 171,
    ToTimeString,
    ToLocaleDateString,
    ToLocaleTimeString,
    GetTime,
    FirstGetter = 176,
    LastGetter = 191,
    GetTimezoneOffset,
    SetTime,
    FirstSetter = 194,
    LastSetter = 207,
    ToUtcString,
    Parse,
    Utc,
    ToInternetString,
};

constexpr OzrPropertyEntry properties[] = {
    {.name = "Value", .id = PropertyId::Value, .type = OzrDataType::Date},
    useChange,
};

constexpr OzrMethodEntry methods[] = {
    Reads("toString", ToString, "String"),
    Reads("toDateString", ToDateString, "String"),
    Reads("toTimeString", ToTimeString, "String"),
    Reads("toLocaleString", ToLocaleString, "String"),
    Reads("toLocaleDateString", ToLocaleDateString, "String"),
    Reads("toLocaleTimeString", ToLocaleTimeString, "String"),
    Reads("valueOf", ValueOf, "integer"),
    Reads("getTime", GetTime, "integer"),
    Reads("getFullYear", 176, "integer"),
    Reads("getUTCFullYear", 177, "integer"),
    Reads("getMonth", 178, "integer"),
    Reads("getUTCMonth", 179, "integer"),
    Reads("getDate", 180, "integer"),
    Reads("getUTCDate", 181, "integer"),
    Reads("getDay", 182, "integer"),
    Reads("getUTCDay", 183, "integer"),
    Reads("getHours", 184, "integer"),
    Reads("getUTCHours", 185, "integer"),
    Reads("getMinutes", 186, "integer"),
    Reads("getUTCMinutes", 187, "integer"),
    Reads("getSeconds", 188, "integer"),
    Reads("getUTCSeconds", 189, "integer"),
    Reads("getMilliSeconds", 190, "integer"),
    Reads("getUTCMilliSeconds", 191, "integer"),
    Reads("getTimezoneOffset", GetTimezoneOffset, "integer"),
    Acts("setTime", SetTime, "Date", 1, "milliseconds"),
    Acts("setMilliSeconds", 194, "Date", 1, "milliseconds"),
    Acts("setUTCMilliSeconds", 195, "Date", 1, "milliseconds"),
    Acts("setSeconds", 196, "Date", {1, 2}, "second, millisecond"),
    Acts("setUTCSeconds", 197, "Date", {1, 2}, "second, millisecond"),
    Acts("setMinutes", 198, "Date", {1, 3}, "minute, second, millisecond"),
    Acts("setUTCMinutes", 199, "Date", {1, 3}, "minute, second, millisecond"),
    Acts("setHours", 200, "Date", {1, 4}, "hour, minute, second, millisecond"),
    Acts("setUTCHours", 201, "Date", {1, 4}, "hour, minute, second, millisecond"),
    Acts("setDate", 202, "Date", 1, "day"),
    Acts("setUTCDate", 203, "Date", 1, "day"),
    Acts("setMonth", 204, "Date", {1, 2}, "month, day"),
    Acts("setUTCMonth", 205, "Date", {1, 2}, "month, day"),
    Acts("setFullYear", 206, "Date", {1, 3}, "year, month, day"),
    Acts("setUTCFullYear", 207, "Date", {1, 3}, "year, month, day"),
    Reads("toUTCString", ToUtcString, "String"),
    Reads("toInternetString", ToInternetString, "String"),
};

constexpr OzrMethodEntry staticMethods[] = {
    Reads("parse", Parse, "integer", 1, "text"),
    Reads("UTC", Utc, "integer", {3, 7}, "year, month, day, hour, minute, second, millisecond"),
};

// Milliseconds since 1970-01-01 00:00 in universal time, always of whole seconds; 0 for no date.
constexpr double secondsPerDay = 86400, millisecondsPerDay = 86400000;
constexpr double firstDayOf1970 = 25568, firstDayOf2100 = 73050;

double StampOf(double universal) {
    return universal == 0 ? 0 : std::round((universal - firstDayOf1970) * secondsPerDay) * 1000;
}

double LocalOfStamp(double stamp) {
    const double universal = stamp / millisecondsPerDay + firstDayOf1970;
    if (!(universal > 0 && universal <= firstDayOf2100)) return 0;
    const double serial = LocalFromUniversal(universal);
    return serial >= 1 && serial < firstDayOf2100 ? serial : 0;
}

int ReadPart(const OzrDateParts& parts, int getter) {
    switch (getter) {
    case 0: return parts.year;
    case 1: return parts.month - 1;
    case 2: return parts.day;
    case 3: return (parts.weekday + 1) % 7; // Sunday first
    case 4: return parts.hour;
    case 5: return parts.minute;
    case 6: return parts.second;
    default: return 0; // milliseconds
    }
}

// What the arguments of a setter replace, one after the other; more of them are ignored.
struct Setter {
    int OzrDateParts::* parts[3];
};
constexpr Setter setters[] = {
    {},                                               // milliseconds
    {{&OzrDateParts::second}},                        //
    {{&OzrDateParts::minute, &OzrDateParts::second}}, //
    {{&OzrDateParts::hour, &OzrDateParts::minute, &OzrDateParts::second}},
    {{&OzrDateParts::day}},
    {{&OzrDateParts::month, &OzrDateParts::day}},
    {{&OzrDateParts::year, &OzrDateParts::month, &OzrDateParts::day}},
};

// Scripts count months from 0.
int MonthOf(const OzrData& argument) {
    return argument.Integer() < 12 ? argument.Integer() + 1 : 0;
}

double MakeSerial(const OzrDateParts& parts) {
    return MakeDateSerial(parts.year, parts.month, parts.day, parts.hour, parts.minute, parts.second);
}

// Year, month and day, with a time or without; milliseconds are ignored.
double SerialOfArguments(std::span<const OzrData> arguments) {
    const auto time = [&](size_t index) { return index < arguments.size() ? arguments[index].Integer() : 0; };
    return MakeDateSerial(arguments[0].Integer(), MonthOf(arguments[1]), arguments[2].Integer(), time(3),
                          time(4), time(5));
}

} // namespace

// Now; another date, a text or a time stamp; the parts.
bool OzrDateObject::Initialize(std::span<OzrData> arguments) {
    double serial;
    if (arguments.empty()) {
        serial = CurrentDateSerial();
    } else if (arguments.size() == 1) {
        OzrData& value = arguments[0];
        if (!ContextOf(*this).ResolveValue(value)) return false;
        const bool isDate = value.Type() == OzrDataType::Date || value.Type() == OzrDataType::String;
        serial = isDate ? value.ToDateValue(&Context().Locale()) : LocalOfStamp(value.ToDouble());
    } else {
        if (arguments.size() < 3 || arguments.size() > 7 || !ToIntegers(arguments)) return false;
        serial = SerialOfArguments(arguments);
    }
    return Store(serial);
}

bool OzrDateObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    const OzrLocale& locale = Context().Locale();
    switch (id) {
    case ToString: return Format(Local(), "YYYY/MM/DD HH24:MI:SS", result);
    case ToDateString: return Format(Local(), "YYYY/MM/DD", result);
    case ToTimeString: return Format(Local(), "HH24:MI:SS", result);
    case ToLocaleString: return Format(Local(), locale.dateTimeFormat, result);
    case ToLocaleDateString: return Format(Local(), locale.dateFormat, result);
    case ToLocaleTimeString: return Format(Local(), locale.timeFormat, result);
    case ToUtcString: return Format(UniversalFromLocal(Local()), "YYYY/MM/DD HH24:MI:SS", result);
    case ToInternetString: return Format(Local(), "dy, DD mon YYYY HH24:MI:SS TZ", result);
    case ValueOf:
    case GetTime: result.SetNumber(StampOf(UniversalFromLocal(Local()))); return true;
    case GetTimezoneOffset: result.SetInteger(SecondsWestOfUtc(Local()) / 60); return true;
    case SetTime:
        return ContextOf(*this).ToNumber(arguments[0]) && Store(LocalOfStamp(arguments[0].Number())) &&
               Return(result);
    case Parse: return ParseText(arguments[0], result);
    case Utc: return StampOfParts(arguments, result);
    default: break;
    }
    if (id >= FirstSetter && id <= LastSetter) {
        const int setter = id - FirstSetter;
        return ToIntegers(arguments) && Set(setters[setter / 2], setter % 2, arguments) && Return(result);
    }
    if (id >= FirstGetter && id <= LastGetter) {
        const int getter = id - FirstGetter;
        const double serial = getter % 2 ? UniversalFromLocal(Local()) : Local();
        result.SetInteger(ReadPart(SplitDateSerial(serial), getter / 2));
        return true;
    }
    return OzrObject::CallMethod(id, arguments, result);
}

double OzrDateObject::Local() {
    return GetPropertyEntry(PropertyId::Value)->value.Number();
}

bool OzrDateObject::Store(double serial) {
    OzrData value;
    value.SetDateSerial(serial);
    return SetProperty(PropertyId::Value, value, false);
}

bool OzrDateObject::Return(OzrData& result) {
    result.SetDateSerial(Local());
    return true;
}

bool OzrDateObject::Format(double serial, std::string_view picture, OzrData& result) {
    result.SetString(serial == 0 ? "" : FormatDateSerial(&Context().Locale(), serial, picture));
    return true;
}

bool OzrDateObject::ToIntegers(std::span<OzrData> arguments) {
    return std::all_of(arguments.begin(), arguments.end(),
                       [&](OzrData& argument) { return Context().ToInteger(argument); });
}

bool OzrDateObject::Set(const auto& setter, bool isUniversal, std::span<const OzrData> arguments) {
    if (!setter.parts[0]) return true;
    OzrDateParts parts = SplitDateSerial(isUniversal ? UniversalFromLocal(Local()) : Local());
    for (size_t i = 0; i < std::size(setter.parts) && i < arguments.size() && setter.parts[i]; i++)
        parts.*setter.parts[i] =
            setter.parts[i] == &OzrDateParts::month ? MonthOf(arguments[i]) : arguments[i].Integer();
    const double serial = MakeSerial(parts);
    return Store(isUniversal ? LocalFromUniversal(serial) : serial);
}

bool OzrDateObject::ParseText(OzrData& text, OzrData& result) {
    if (!Context().ToString(text)) return false;
    result.SetNumber(StampOf(UniversalFromLocal(ParseDateText(&Context().Locale(), text.Text()))));
    return true;
}

bool OzrDateObject::StampOfParts(std::span<OzrData> arguments, OzrData& result) {
    if (!ToIntegers(arguments)) return false;
    const int year = arguments[0].Integer();
    if (year >= 0 && year <= 99) arguments[0].SetInteger(1900 + year);
    result.SetNumber(StampOf(SerialOfArguments(arguments)));
    return true;
}

const OzrClassEntry dateClass{
    .name = "Date",
    .valueType = OzrDataType::Date,
    .flags = valueFlags,
    .baseClass = "NetObject",
    .factory = MakeObject<OzrDateObject>,
    .number = 2,
    .properties = properties,
    .methods = methods,
    .events = changeEvents,
    .staticMethods = staticMethods,
};
