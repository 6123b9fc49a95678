// What the operators of the script language make of two values.
#include "engine/core/value/ozr_data.h"
#include "engine/core/value/ozr_date.h"
#include "engine/core/value/ozr_fixed.h"
#include "platform/base/text/visible_digits.h"

#include <algorithm>
#include <cmath>

namespace {

using Type = OzrDataType;

// An operand of another type than its partner becomes one that can be computed with it.
OzrData Coerced(const OzrData& value, Type partner) {
    OzrData result;
    switch (value.Type()) {
    case Type::Boolean:
    case Type::Integer:
        if (partner == Type::Fixed)
            result.SetFixed(FixedFromInt(value.Integer()));
        else
            result.SetDouble(value.Integer());
        break;
    case Type::Date:
    case Type::String: result.SetDouble(value.ToDouble()); break;
    case Type::Fixed:
        if (partner == Type::Boolean || partner == Type::Integer) return value;
        result.SetDouble(value.ToDouble());
        break;
    default: return value;
    }
    return result;
}

bool IsMissing(const OzrData& value) {
    return value.IsUndefined() || value.IsNull();
}

OzrData OfNumber(double value) {
    OzrData result;
    result.SetNumber(value);
    return result;
}
OzrData OfDate(double serial) {
    OzrData result;
    result.SetDateSerial(serial);
    return result;
}
OzrData OfFixed(int64_t value) {
    OzrData result;
    result.SetFixed(value);
    return result;
}
OzrData EmptyText() {
    OzrData result;
    result.SetString({});
    return result;
}

// As std::round does it, for numbers of less than 64 bits.
int64_t Rounded(double value) {
    const auto whole = static_cast<int64_t>(value);
    const double rest = value - static_cast<double>(whole);
    return whole + (rest >= 0.5) - (rest <= -0.5);
}

// Also of the decimal numbers: 0.3 % 0.1 is 0.
double Remainder(double left, double right) {
    const bool areWhole = std::trunc(left) == left && std::trunc(right) == right;
    if (areWhole || !std::isfinite(left) || !std::isfinite(right)) return std::fmod(left, right);
    constexpr int64_t powersOfTen[] = {1, 10, 100, 1000};
    const auto b = plat::VisibleDigits::Of(std::abs(right));
    auto rest = plat::VisibleDigits::Of(std::abs(left));
    if (rest.exponent >= b.exponent) rest.digits %= b.digits;
    while (rest.exponent > b.exponent) {
        const int step = std::min(rest.exponent - b.exponent, 3); // 18 digits have room
        rest.digits = rest.digits * powersOfTen[step] % b.digits;
        rest.exponent -= step;
    }
    return std::copysign(rest.Number(), left);
}

bool ReadNumber(const OzrData& value, double& number) {
    if (value.Type() == Type::Number)
        number = value.Number();
    else if (value.Type() == Type::Integer)
        number = value.Integer();
    else
        return false;
    return true;
}

// Each operator tells how it computes two numbers and two operands of another common type; `otherwise` is its
// result for types that do not go together.
template <class OnNumbers, class OnOthers>
OzrData Apply(const OzrData& left, const OzrData& right, const OzrData& otherwise, OnNumbers onNumbers,
              OnOthers onOthers) {
    double a = 0, b = 0;
    if (ReadNumber(left, a) && ReadNumber(right, b)) return onNumbers(a, b);
    if (IsMissing(left) || IsMissing(right)) return {};
    if (left.Type() == right.Type()) return onOthers(left, right);
    const OzrData newLeft = Coerced(left, right.Type());
    const OzrData newRight = Coerced(right, left.Type());
    if (ReadNumber(newLeft, a) && ReadNumber(newRight, b)) return onNumbers(a, b);
    return newLeft.Type() == newRight.Type() ? onOthers(newLeft, newRight) : otherwise;
}

// Division and remainder differ only in the last step; a divisor of 0 gives 0.
template <class OnNumbers, class OnFixed>
OzrData Quotient(const OzrData& left, const OzrData& right, OnNumbers onNumbers, OnFixed onFixed) {
    const auto divide = [&](double a, double b) { return OfNumber(b < 0 || b > 0 ? onNumbers(a, b) : 0); };
    return Apply(left, right, OfNumber(0), divide, [&](const OzrData& a, const OzrData& b) {
        const bool isNumeric = a.Type() == Type::Date || a.Type() == Type::String;
        if (isNumeric) return divide(a.ToDouble(), b.ToDouble());
        return a.Type() == Type::Fixed && b.Fixed() ? OfFixed(onFixed(a.Fixed(), b.Fixed())) : OfNumber(0);
    });
}

using Order = OzrData::Order;

template <class Value>
Order OrderOf(const Value& left, const Value& right) {
    if (left < right) return Order::Less;
    if (left > right) return Order::Greater;
    return left == right ? Order::Equal : Order::Unequal; // not-a-number
}

constexpr bool HasOrder(Type type) {
    return type >= Type::Integer && type <= Type::Fixed && type != Type::Object && type != Type::Bytecode;
}
constexpr bool IsComparable(Type type) {
    return type <= Type::String || (type >= Type::Fixed && type <= Type::Reference);
}

Order OrderOfTexts(std::string_view left, std::string_view right) {
    const int order = left.compare(right);
    return order < 0 ? Order::Less : order > 0 ? Order::Greater : Order::Equal;
}

Order CompareValues(const OzrData& left, const OzrData& right) {
    const auto either = [&](Type type) { return left.Type() == type || right.Type() == type; };
    if (either(Type::Date))
        return OrderOf(MomentOf(left.ToDateValue(nullptr)), MomentOf(right.ToDateValue(nullptr)));
    if (either(Type::Fixed) && !either(Type::Number)) return OrderOf(left.ToFixed(), right.ToFixed());
    return OrderOf(left.ToDouble(), right.ToDouble());
}

// Values without an order are equal or not.
bool IsSame(const OzrData& left, const OzrData& right) {
    if (IsMissing(left)) {
        const bool isAddress = right.Type() == Type::Pointer || right.IsReference();
        return IsMissing(right) || (isAddress && !right.Pointer());
    }
    if (IsMissing(right)) return left.IsReference() && !left.Pointer();
    if (left.Type() != right.Type()) return false;
    switch (left.Type()) {
    case Type::Boolean: return left.Integer() && right.Integer(); // two false ones differ
    case Type::Pointer: return left.Pointer() == right.Pointer();
    case Type::Reference:
        return left.Kind() == right.Kind() && left.Pointer() == right.Pointer() &&
               left.Index() == right.Index();
    default: return false;
    }
}

} // namespace

// Both are taken as whole numbers of 15 digits.
double DecimalDifference(double left, double right) {
    constexpr double tooLarge = 1e15;
    const auto isWhole = [](double value) {
        return static_cast<double>(static_cast<int64_t>(value)) == value;
    };
    const double a = std::abs(left), b = std::abs(right);
    if (!(a < tooLarge && b < tooLarge) || (isWhole(left) && isWhole(right))) return left - right;
    double scale = 1e14;
    for (double limit = 10; std::max(a, b) >= limit; limit *= 10) scale /= 10;
    return static_cast<double>(Rounded(scale * left) - Rounded(scale * right)) / scale;
}

OzrData OzrData::Joined(const OzrData& left, const OzrData& right) {
    if (right.Text().empty()) return left;
    if (left.Text().empty()) return right;
    // What has grown long will grow on, so that it is worth while to write behind it.
    constexpr size_t longText = 64;
    OzrData result;
    if (left.TextSize() > longText) {
        result = left;
        result.AppendText(right.Text());
        return result;
    }
    OzrText* const joined = OzrText::Join(left.Text(), right.Text());
    result.SetPayload(HeadOfText(Type::String, left.TextSize() + right.TextSize())).text = joined;
    return result;
}

OzrData OzrData::AddOther(const OzrData& right) const {
    if (AreTexts(right)) return Joined(*this, right);
    const auto add = [](double a, double b) { return OfNumber(a + b); };
    return Apply(Resolved(), right.Resolved(), {}, add, [](const OzrData& a, const OzrData& b) {
        switch (a.Type()) {
        case Type::Date: return OfDate(a.Number() + b.Number());
        case Type::String: return Joined(a, b);
        case Type::Fixed: return OfFixed(FixedAdd(a.Fixed(), b.Fixed()));
        default: return OzrData();
        }
    });
}

OzrData OzrData::SubtractOther(const OzrData& right) const {
    const auto subtract = [](double a, double b) { return OfNumber(DecimalDifference(a, b)); };
    return Apply(Resolved(), right.Resolved(), {}, subtract, [](const OzrData& a, const OzrData& b) {
        switch (a.Type()) {
        case Type::Date: return OfDate(a.Number() - b.Number());
        case Type::String: return EmptyText();
        case Type::Fixed: return OfFixed(FixedSubtract(a.Fixed(), b.Fixed()));
        default: return OzrData();
        }
    });
}

OzrData OzrData::MultiplyOther(const OzrData& right) const {
    const auto multiply = [](double a, double b) { return OfNumber(a * b); };
    return Apply(Resolved(), right.Resolved(), {}, multiply, [](const OzrData& a, const OzrData& b) {
        switch (a.Type()) {
        case Type::Date: return OfDate(a.Number() * b.Number());
        case Type::String: return EmptyText();
        case Type::Fixed: return OfFixed(FixedMultiply(a.Fixed(), b.Fixed()));
        default: return OzrData();
        }
    });
}

OzrData OzrData::Divide(const OzrData& right) const {
    const auto divide = [](double a, double b) { return a / b; };
    return Quotient(Resolved(), right.Resolved(), divide, FixedDivide);
}

OzrData OzrData::Modulo(const OzrData& right) const {
    if (AreIntegers(right) && right.Integer() > 0) return OfWhole(Integer() % right.Integer());
    return Quotient(Resolved(), right.Resolved(), Remainder, FixedModulo);
}

OzrData OzrData::Negate() const {
    OzrData result;
    switch (Type()) {
    case Type::Integer: result.SetInteger(static_cast<int32_t>(0U - static_cast<uint32_t>(Integer()))); break;
    case Type::Number: result.SetNumber(-Number()); break;
    case Type::Fixed: result.SetFixed(FixedNegate(Fixed())); break;
    default: break;
    }
    return result;
}

OzrData OzrData::Concat(std::string_view text) const {
    const OzrData& left = Resolved();
    if (IsMissing(left)) return {};
    OzrData result;
    if (left.Type() == Type::String)
        result = left;
    else
        result.SetString(left.GetText());
    result.AppendText(text);
    return result;
}

std::optional<OzrData::Order> OzrData::CompareOther(const OzrData& right) const {
    const OzrData &a = Resolved(), &b = right.Resolved();
    if (a.AreTexts(b)) return OrderOfTexts(a.Text(), b.Text());
    if (!IsComparable(a.Type()) || !IsComparable(b.Type())) return {};
    if (HasOrder(a.Type()) && HasOrder(b.Type())) return CompareValues(a, b);
    return IsSame(a, b) ? Order::Equal : Order::Unequal;
}
