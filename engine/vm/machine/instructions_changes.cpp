// The operators that change a value, also where they end a loop.
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/machine/going_on.h"
#include "engine/vm/machine/plain_numbers.h"

#include <vector>

namespace Instructions {

namespace {

OzrData Changed(Op op, const OzrData& value, const OzrData& amount) {
    switch (op) {
    case Op::IncL:
    case Op::IncR: return value.Add(amount);
    case Op::DecL:
    case Op::DecR: return value.Subtract(amount);
    case Op::MulEq: return value.Multiply(amount);
    case Op::DivEq: return value.Divide(amount);
    default: return value.Modulo(amount);
    }
}

constexpr bool GivesOldValue(Op op) {
    return op == Op::IncL || op == Op::DecL;
}

Next Change(Interpreter& in, const Instruction& i, Op op, const OzrData& target, OzrData amount) {
    if (!amount.IsPlain() && !in.ReadValue(amount)) return nullptr;
    if (!Interpreter::IsWritable(target)) return in.Fail(OzrErrors::NotChangeable);
    OzrData former = target;
    if (!in.ReadValue(former)) return nullptr;
    OzrData changed = Changed(op, former, amount);
    if (GivesOldValue(op)) in.result = std::move(former);
    if (!in.Assign(target, changed, true)) return nullptr;
    if (!GivesOldValue(op)) in.result = std::move(changed);
    return &i + 1;
}

bool AppendOperand(Interpreter& in, const Instruction& i) {
    if (in.WantsResult(i) || i.leftFrom == From::Name) return false;
    OzrData& variable = in.locals[i.number];
    const OzrData& more = in.Look(i.leftFrom, i.left);
    if (variable.Type() != OzrDataType::String || more.Type() != OzrDataType::String) return false;
    in.AppendText(variable, more);
    in.Drop(i.leftFrom == From::Stack);
    return true;
}

template <Op op>
[[gnu::noinline]] Next ChangeAnyVariable(Interpreter& in, const Instruction& i) {
    if (op == Op::IncR && AppendOperand(in, i)) return &i + 1;
    OzrData target;
    target.SetVariable(i.number);
    return Change(in, i, op, target, in.Take(i.leftFrom, i.left));
}

constexpr Op Computes(Op change) {
    switch (change) {
    case Op::IncL:
    case Op::IncR: return Op::Add;
    case Op::DecL:
    case Op::DecR: return Op::Sub;
    case Op::MulEq: return Op::Mul;
    case Op::DivEq: return Op::Div;
    default: return Op::Mod;
    }
}

// With a result that something reads: whole numbers at once.
template <Op op, From from>
Next ChangeAndGive(Interpreter& in, const Instruction& i) {
    OzrData& variable = in.locals[i.number];
    const OzrData& amount = in.Look(from, i.left);
    const int32_t former = variable.Integer();
    int32_t changed = 0;
    if (!AreIntegers(variable, amount) || !ComputeWhole<Computes(op)>(former, amount.Integer(), changed))
        return ChangeAnyVariable<op>(in, i);
    variable.PutInteger(changed);
    if (in.result.IsCounted()) in.ForgetResult();
    in.result.PutInteger(GivesOldValue(op) ? former : changed);
    in.top -= from == From::Stack;
    return GoTo(in, &i + 1);
}

template <Op op, From from>
Next ChangeThisVariable(Interpreter& in, const Instruction& i) {
    if constexpr (from == From::Stack) in.Require(1);
    if (i.needsResult) return ChangeAndGive<op, from>(in, i);
    OzrData& variable = in.locals[i.number];
    if (!ComputeNumbers<Computes(op)>(variable, in.Look(from, i.left), variable))
        return ChangeAnyVariable<op>(in, i);
    in.top -= from == From::Stack;
    return GoOn(in, i);
}

template <Op op>
InstructionHandler ChangeFrom(From amount) {
    switch (amount) {
    case From::Stack: return ChangeThisVariable<op, From::Stack>;
    case From::Variable: return ChangeThisVariable<op, From::Variable>;
    case From::Constant: return ChangeThisVariable<op, From::Constant>;
    case From::Result: return ChangeThisVariable<op, From::Result>;
    default: return ChangeAnyVariable<op>;
    }
}

// i++ at the end of a loop, the jump back, and i < limit. Those two still stand where they were, and do all
// that is unusual.
template <Op change, Op comparison, From limitFrom>
Next CountAndGoBack(Interpreter& in, const Instruction& i) {
    const Instruction& condition = (&i)[i.right.slot];
    OzrData& counter = in.locals[i.number];
    const OzrData& limit = in.Look(limitFrom, condition.right);
    int32_t count = 0;
    const bool isUsual = AreIntegers(counter, limit) && !in.NeedsAttention() &&
                         ComputeWhole<Computes(change)>(counter.Integer(), i.left.constant->Integer(), count);
    if (!isUsual) [[unlikely]]
        return ChangeThisVariable<change, From::Constant>(in, i);
    counter.PutInteger(count);
    const bool truth = IsInOrder<comparison>(count, limit.Integer());
    return truth == condition.condition ? GoThere(in, condition) : GoOn(in, condition);
}

struct LoopEnd {
    InstructionHandler change, condition, joined;
};

constexpr auto orders = std::make_index_sequence<size_t(Op::Ne) - size_t(Op::Gt) + 1>();

template <Op change, From limit, size_t... index>
void AddLoopEnds(std::vector<LoopEnd>& all, std::index_sequence<index...>) {
    constexpr auto order = [](size_t number) { return Op(size_t(Op::Gt) + number); };
    (all.push_back({ChangeThisVariable<change, From::Constant>,
                    Comparison(order(index), From::Variable, limit, Gives::Jump),
                    CountAndGoBack<change, order(index), limit>}),
     ...);
}

template <Op... change>
std::vector<LoopEnd> AllLoopEnds() {
    std::vector<LoopEnd> all;
    (AddLoopEnds<change, From::Variable>(all, orders), ...);
    (AddLoopEnds<change, From::Constant>(all, orders), ...);
    return all;
}

} // namespace

InstructionHandler JoinLoopEnd(const Instruction& change, const Instruction& condition) {
    static const std::vector<LoopEnd> all = AllLoopEnds<Op::IncL, Op::DecL, Op::IncR, Op::DecR>();
    const bool counts = !change.needsResult && change.leftFrom == From::Constant &&
                        change.left.constant->Type() == OzrDataType::Integer &&
                        condition.leftFrom == From::Variable && condition.left.slot == change.number;
    if (!counts) return nullptr;
    for (const LoopEnd& each : all)
        if (each.change == change.run && each.condition == condition.run) return each.joined;
    return nullptr;
}

InstructionHandler ChangeVariable(Op op, From amount) {
    switch (op) {
    case Op::IncL: return ChangeFrom<Op::IncL>(amount);
    case Op::DecL: return ChangeFrom<Op::DecL>(amount);
    case Op::IncR: return ChangeFrom<Op::IncR>(amount);
    case Op::DecR: return ChangeFrom<Op::DecR>(amount);
    case Op::MulEq: return ChangeFrom<Op::MulEq>(amount);
    case Op::DivEq: return ChangeFrom<Op::DivEq>(amount);
    default: return ChangeFrom<Op::ModEq>(amount);
    }
}

namespace {

bool IsNumberOrText(const OzrData& value) {
    return value.IsNumber() || value.Type() == OzrDataType::String;
}

} // namespace

const OzrData* GivenValue(Interpreter& in, const Instruction& set, const OzrData* held) {
    const OzrData* const given = in.LookAtPlain(set.leftFrom, set.left);
    const bool isUsual = given && held && IsNumberOrText(*given) && IsNumberOrText(*held);
    return isUsual && !in.WantsResult(set) ? given : nullptr;
}

bool NewValue(Interpreter& in, const Instruction& set, const OzrData* held, OzrData& value) {
    const OzrData* const given = GivenValue(in, set, held);
    if (!given) return false;
    value = set.run == SetValue ? *given : Changed(static_cast<Op>(set.number), *held, *given);
    return IsNumberOrText(value);
}

namespace {

// A member of the object itself, which stays the number or text that it is.
bool ChangeNamed(Interpreter& in, const Instruction& i) {
    OzrObject* const self = Interpreter::ObjectIn(in.frame->Self());
    if (!self) return false;
    const MemberPlace place = in.PlaceOf(*self, in.Symbol(i.right.name.symbol));
    OzrData changed;
    if (!NewValue(in, i, place.Value(), changed) || !in.Store(place, changed)) return false;
    in.Drop(i.leftFrom == From::Stack);
    return true;
}

// Mostly a number of the object itself.
[[gnu::noinline]] bool ChangeNumber(Interpreter& in, const Instruction& i, const OzrData& amount) {
    OzrObject* const self = Interpreter::ObjectIn(in.frame->Self());
    if (!self) return false;
    const MemberPlace place = in.KnownPlace(*self, in.Symbol(i.right.name.symbol));
    const OzrData* const held = place.Value();
    if (!held || !held->IsNumber()) return false;
    const OzrData changed = Changed(static_cast<Op>(i.number), *held, amount);
    return changed.IsNumber() && in.Store(place, changed);
}

[[gnu::noinline]] Next ChangeAnyValue(Interpreter& in, const Instruction& i) {
    if (i.rightFrom == From::Name && ChangeNamed(in, i)) return &i + 1;
    const OzrData target = in.Take(i.rightFrom, i.right);
    return Change(in, i, static_cast<Op>(i.number), target, in.Take(i.leftFrom, i.left));
}

} // namespace

Next ChangeValue(Interpreter& in, const Instruction& i) {
    const OzrData* const amount = in.NumberAt(i.leftFrom, i.left);
    const bool isUsual = amount && i.rightFrom == From::Name && !in.WantsResult(i);
    return isUsual && ChangeNumber(in, i, *amount) ? GoOn(in, i) : ChangeAnyValue(in, i);
}

} // namespace Instructions
