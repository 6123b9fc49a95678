#include "engine/classes/system/ozr_number_object.h"

#include "engine/classes/errors/func_errors.h"
#include "engine/classes/member_rows.h"
#include "engine/core/value/ozr_fixed.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/text/number_text.h"

#include <cfloat>
#include <cmath>

namespace {

enum : int {
    ToString = 132,
    ValueOf,
    ToLocaleString = 161,
    ToDecimals,
    ToExponential,
    ToPrecision,

    Round = 250,
    RoundDown,
    RoundUp,
};

constexpr int mostDecimals = 15;

// The frequent answers, for plain numbers as they are.

bool WriteValue(IOzrContext&, const OzrData& value, std::span<const OzrData> radix, OzrData& result) {
    if (!radix.empty()) return false;
    result.SetString(value.GetText());
    return true;
}

bool WriteDecimalsOfValue(IOzrContext&, const OzrData& value, std::span<const OzrData> decimals,
                          OzrData& result) {
    const OzrData count = decimals.empty() ? OzrData::OfInteger(0) : decimals[0];
    if (count.Type() != OzrDataType::Integer || count.Integer() < 0 || count.Integer() > mostDecimals)
        return false;
    result.SetString(plat::FormatRounded(value.ToDouble(), count.Integer()));
    return true;
}

constexpr OzrPropertyEntry numberProperties[] = {
    {.name = "Value", .id = PropertyId::Value, .type = OzrDataType::Number},
    useChange,
};
constexpr OzrPropertyEntry fixedProperties[] = {
    {.name = "Value", .id = PropertyId::Value, .type = OzrDataType::Fixed},
    useChange,
};

constexpr OzrMethodEntry numberMethods[] = {
    Reads("toString", ToString, "String", {0, 1}, "radix", WriteValue),
    Reads("toLocaleString", ToLocaleString, "String", 0, "", WriteValue),
    Reads("valueOf", ValueOf, "Number", 0, "", CopyValue),
    Reads("toFixed", ToDecimals, "String", {0, 1}, "decimals", WriteDecimalsOfValue),
    Reads("toExponential", ToExponential, "String", {0, 1}, "decimals"),
    Reads("toPrecision", ToPrecision, "String", {0, 1}, "digits"),
};
constexpr OzrMethodEntry fixedMethods[] = {Reads("toString", ToString, "String", 0, "", WriteValue)};
constexpr OzrMethodEntry fixedStaticMethods[] = {
    Reads("round", Round, "Fixed", {1, 2}, "value, decimals"),
    Reads("rounddown", RoundDown, "Fixed", {1, 2}, "value, decimals"),
    Reads("roundup", RoundUp, "Fixed", {1, 2}, "value, decimals"),
};

constexpr OzrConstantEntry numberConstants[] = {
    {.name = "MAX_VALUE", .type = OzrDataType::Number, .number = DBL_MAX},
    {.name = "MIN_VALUE", .type = OzrDataType::Number, .number = DBL_MIN},
};

bool RefuseRange(IOzrContext& context) {
    context.Errors().SetError("Func", FuncErrors::WrongValue);
    return false;
}

// An integer argument, or what stands for it.
bool TakeInteger(IOzrContext& context, std::span<OzrData> arguments, size_t index, int least, int most,
                 int& value) {
    if (index < arguments.size()) {
        if (!context.ToInteger(arguments[index])) return false;
        value = arguments[index].Integer();
    }
    return (value >= least && value <= most) || RefuseRange(context);
}

char Digit(int value) {
    return static_cast<char>(value < 10 ? '0' + value : 'a' + value - 10);
}

std::string FormatRadix(double value, int radix) {
    double whole;
    double fraction = std::modf(std::abs(value), &whole);
    std::string text;
    do {
        text += Digit(static_cast<int>(std::fmod(whole, radix)));
        whole = std::floor(whole / radix);
    } while (whole > 0);
    if (value < 0) text += '-';
    std::reverse(text.begin(), text.end());
    if (fraction > 0) text += '.';
    for (int i = 0; i < mostDecimals && fraction > 0; i++) {
        double digit;
        fraction = std::modf(fraction * radix, &digit);
        text += Digit(static_cast<int>(digit));
    }
    return text;
}

// To a multiple of the unit. Exact halves go up, also those of negative numbers.
int64_t RoundFixed(int64_t value, int method, int64_t unit) {
    if (method == Round)
        value = value >= 0 ? FixedAdd(value, unit / 2) : FixedAdd(value, 1 - unit / 2);
    else if (method == RoundUp)
        value = value >= 0 ? FixedAdd(value, unit - 1) : FixedAdd(value, 1 - unit);
    return value - value % unit;
}

} // namespace

bool OzrNumberObject::Initialize(std::span<OzrData> arguments) {
    return arguments.empty() ||
           (ContextOf(*this).ToNumber(arguments[0]) && SetProperty(PropertyId::Value, arguments[0], false));
}

bool OzrNumberObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    const OzrData& value = GetPropertyEntry(PropertyId::Value)->value;
    int digits;
    switch (id) {
    case ToString:
        if (!TakeInteger(Context(), arguments, 0, 2, 36, digits = 10)) return false;
        result.SetString(digits == 10 || !std::isfinite(value.ToDouble())
                             ? value.GetText()
                             : FormatRadix(value.ToDouble(), digits));
        return true;
    case ToLocaleString: result.SetString(value.GetText()); return true;
    case ValueOf: result = value; return true;
    case ToDecimals:
        if (!TakeInteger(Context(), arguments, 0, 0, mostDecimals, digits = 0)) return false;
        result.SetString(plat::FormatRounded(value.ToDouble(), digits));
        return true;
    case ToExponential:
        if (!TakeInteger(Context(), arguments, 0, 0, 15, digits = 15)) return false;
        result.SetString(plat::FormatExponent(value.ToDouble(), digits));
        return true;
    case ToPrecision:
        if (!TakeInteger(Context(), arguments, 0, 1, 15, digits = 15)) return false;
        result.SetString(arguments.empty() ? value.GetText() : plat::FormatGeneral(value.ToDouble(), digits));
        return true;
    default: return OzrObject::CallMethod(id, arguments, result);
    }
}

bool OzrFixedObject::Initialize(std::span<OzrData> arguments) {
    return arguments.empty() ||
           (ContextOf(*this).ToFixed(arguments[0]) && SetProperty(PropertyId::Value, arguments[0], false));
}

bool OzrFixedObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    switch (id) {
    case ToString: result.SetString(GetPropertyEntry(PropertyId::Value)->value.GetText()); return true;
    case Round:
    case RoundDown:
    case RoundUp: {
        int decimals = 0;
        if (!ContextOf(*this).ToFixed(arguments[0])) return false;
        if (!TakeInteger(Context(), arguments, 1, -14, 3, decimals)) return false;
        int64_t unit = 1;
        for (int i = decimals; i < 4; i++) unit *= 10;
        result.SetFixed(RoundFixed(arguments[0].Fixed(), id, unit));
        return true;
    }
    default: return OzrObject::CallMethod(id, arguments, result);
    }
}

const OzrClassEntry numberClass{
    .name = "Number",
    .valueType = OzrDataType::Number,
    .flags = {.attachable = true, .arrayedChildren = true, .plainValue = true},
    .baseClass = "NetObject",
    .factory = MakeObject<OzrNumberObject>,
    .number = 1,
    .properties = numberProperties,
    .methods = numberMethods,
    .events = changeEvents,
    .constants = numberConstants,
};

const OzrClassEntry fixedClass{
    .name = "Fixed",
    .valueType = OzrDataType::Fixed,
    .flags = valueFlags,
    .baseClass = "NetObject",
    .factory = MakeObject<OzrFixedObject>,
    .number = 4,
    .properties = fixedProperties,
    .methods = fixedMethods,
    .events = changeEvents,
    .staticMethods = fixedStaticMethods,
};
