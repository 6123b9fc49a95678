// What the operators make of two numbers: by far the most frequent operands.
#pragma once

#include "engine/core/value/ozr_data.h"
#include "engine/lang/opcodes.h"

inline bool AreIntegers(const OzrData& left, const OzrData& right) {
    return left.Type() == OzrDataType::Integer && right.Type() == OzrDataType::Integer;
}

// False: the result is none of 32 bits, or takes more thought.
template <Op op>
bool ComputeWhole(int32_t left, int32_t right, int32_t& result) {
    switch (op) {
    case Op::Add: return !__builtin_add_overflow(left, right, &result);
    case Op::Sub: return !__builtin_sub_overflow(left, right, &result);
    case Op::Mul: return !__builtin_mul_overflow(left, right, &result);
    case Op::Mod: return right > 0 && (result = left % right, true);
    default: return false;
    }
}

inline bool ReadNumbers(const OzrData& left, const OzrData& right, double& a, double& b) {
    if (!left.IsNumber() || !right.IsNumber()) return false;
    a = left.Type() == OzrDataType::Number ? left.Number() : left.Integer();
    b = right.Type() == OzrDataType::Number ? right.Number() : right.Integer();
    return true;
}

// The same for all numbers. The output holds nothing counted. A handler with a call in it would save
// registers for it on every way, so this is none.
template <Op op>
[[gnu::always_inline]] inline bool ComputeFractions(const OzrData& left, const OzrData& right,
                                                    OzrData& output) {
    if constexpr (op == Op::Mod || op == Op::Sub) return false; // these look at the decimals
    double a = 0, b = 0;
    if (!ReadNumbers(left, right, a, b)) return false;
    if constexpr (op == Op::Add) output.PutNumber(a + b);
    if constexpr (op == Op::Mul) output.PutNumber(a * b);
    if constexpr (op == Op::Div) {
        if (!(b < 0 || b > 0)) return false;
        output.PutNumber(a / b);
    }
    return true;
}

template <Op op>
[[gnu::always_inline]] inline bool ComputeNumbers(const OzrData& left, const OzrData& right,
                                                  OzrData& output) {
    int32_t whole = 0;
    if (!AreIntegers(left, right) || !ComputeWhole<op>(left.Integer(), right.Integer(), whole))
        return ComputeFractions<op>(left, right, output);
    output.PutInteger(whole);
    return true;
}

template <Op op, class Value>
bool IsInOrder(Value left, Value right) {
    switch (op) {
    case Op::Gt: return left > right;
    case Op::Ge: return left >= right;
    case Op::Lt: return left < right;
    case Op::Le: return left <= right;
    case Op::Ne: return left != right;
    case Op::Cmp: return left == right;
    case Op::And: return left && right;
    default: return left || right;
    }
}

template <Op op>
[[gnu::always_inline]] inline bool CompareNumbers(const OzrData& left, const OzrData& right, bool& truth) {
    if (AreIntegers(left, right)) [[likely]] {
        truth = IsInOrder<op>(left.Integer(), right.Integer());
        return true;
    }
    double a = 0, b = 0;
    if (!ReadNumbers(left, right, a, b)) return false;
    truth = IsInOrder<op>(a, b);
    return true;
}
