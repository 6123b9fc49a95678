#include "engine/classes/system/math_object.h"

#include "engine/classes/member_rows.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/system/clock.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <random>

namespace {

using Unary = double (*)(double x);
using Binary = double (*)(double x, double y);

// One of the three says what the method does.
struct MathFunction {
    const char* name;
    int16_t id;
    ArgumentCount count;
    const char* arguments;
    Unary unary = nullptr;
    Binary binary = nullptr;
    Binary chosen = nullptr; // of all arguments, two at a time
};

enum : int16_t { FirstId = 31, Random = 44 };

constexpr MathFunction functions[] = {
    {"abs", 31, 1, "x", [](double x) { return std::abs(x); }},
    {"acos", 32, 1, "x", [](double x) { return std::acos(x); }},
    {"asin", 33, 1, "x", [](double x) { return std::asin(x); }},
    {"atan", 34, 1, "x", [](double x) { return std::atan(x); }},
    {"atan2", 35, 2, "y, x", nullptr, [](double y, double x) { return std::atan2(y, x); }},
    {"ceil", 36, 1, "x", [](double x) { return std::ceil(x); }},
    {"cos", 37, 1, "x", [](double x) { return std::cos(x); }},
    {"exp", 38, 1, "x", [](double x) { return std::exp(x); }},
    {"floor", 39, 1, "x", [](double x) { return std::floor(x); }},
    {"log", 40, 1, "x", [](double x) { return std::log(x); }},
    {"max", 41, {1, anyNumber}, "x1, x2", nullptr, nullptr, [](double x, double y) { return y > x ? y : x; }},
    {"min", 42, {1, anyNumber}, "x1, x2", nullptr, nullptr, [](double x, double y) { return y < x ? y : x; }},
    {"pow", 43, 2, "x, y", nullptr, [](double x, double y) { return std::pow(x, y); }},
    {"random", Random, 0, ""},
    {"round", 45, 1, "x", [](double x) { return std::floor(x + 0.5); }},
    {"sin", 46, 1, "x", [](double x) { return std::sin(x); }},
    {"sqrt", 47, 1, "x", [](double x) { return std::sqrt(x); }},
    {"tan", 48, 1, "x", [](double x) { return std::tan(x); }},
};

constexpr auto methods = [] {
    std::array<OzrMethodEntry, std::size(functions)> rows{};
    std::transform(std::begin(functions), std::end(functions), rows.begin(),
                   [](const MathFunction& function) {
                       return Reads(function.name, function.id, "Number", function.count, function.arguments);
                   });
    return rows;
}();

constexpr OzrConstantEntry Constant(const char* name, double value) {
    return {.name = name, .type = OzrDataType::Number, .number = value};
}

constexpr OzrConstantEntry constants[] = {
    Constant("E", std::numbers::e),
    Constant("LN10", std::numbers::ln10),
    Constant("LN2", std::numbers::ln2),
    Constant("LOG2E", std::numbers::log2e),
    Constant("LOG10E", std::numbers::log10e),
    Constant("PI", std::numbers::pi),
    Constant("SQRT1_2", std::numbers::sqrt2 / 2),
    Constant("SQRT2", std::numbers::sqrt2),
};

class OzrMathObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrMathObject(*this); }

    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override {
        const int position = id - FirstId;
        if (position < 0 || position >= static_cast<int>(std::size(functions)))
            return OzrObject::CallMethod(id, arguments, result);
        for (OzrData& argument : arguments)
            if (!ContextOf(*this).ToNumber(argument)) return false;
        result.SetNumber(id == Random ? NextRandom() : Compute(functions[position], arguments));
        return true;
    }

private:
    static double Compute(const MathFunction& function, std::span<const OzrData> arguments) {
        double value = arguments[0].Number();
        if (function.unary) return function.unary(value);
        if (function.binary) return function.binary(value, arguments[1].Number());
        for (const OzrData& argument : arguments.subspan(1))
            value = function.chosen(value, argument.Number());
        return value;
    }

    // One of 32767 numbers, from just above 0 to 1.
    double NextRandom() {
        constexpr unsigned largest = 32767;
        if (!generator_) generator_.emplace(plat::TickCount());
        for (;;)
            if (const unsigned drawn = (*generator_)() >> 15 & largest) return drawn / double(largest);
    }

    std::optional<std::minstd_rand> generator_;
};

} // namespace

const OzrClassEntry mathClass{
    .name = "Math",
    .valueType = OzrDataType::Number,
    .flags = {.notAsElement = true, .notInArrays = true},
    .baseClass = "Object",
    .factory = MakeObject<OzrMathObject>,
    .number = 9,
    .constants = constants,
    .staticMethods = methods,
};
