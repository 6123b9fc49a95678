// Arithmetic, comparison, logic, choice and identity. What is computed for other types than numbers is the
// matter of the values; here the operands are read, and plain numbers are dealt with at once.
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/machine/going_on.h"
#include "engine/vm/machine/plain_numbers.h"

#include <utility>

namespace Instructions {

namespace {

constexpr int CountStacked(From left, From right) {
    return (left == From::Stack) + (right == From::Stack);
}

bool IsZeroDivisor(const OzrData& value) {
    const double number =
        value.Type() == OzrDataType::Handle ? value.HandleTarget().ToDouble() : value.ToDouble();
    return !(number < 0 || number > 0);
}

OzrData ComputeValues(Op op, const OzrData& left, const OzrData& right) {
    switch (op) {
    case Op::Mul: return left.Multiply(right);
    case Op::Div: return left.Divide(right);
    case Op::Mod: return left.Modulo(right);
    case Op::Add: return left.Add(right);
    default: return left.Subtract(right);
    }
}

bool CompareValues(Op op, const OzrData& left, const OzrData& right) {
    switch (op) {
    case Op::Gt: return left.IsGreater(right);
    case Op::Ge: return left.IsGreaterOrEqual(right);
    case Op::Lt: return left.IsLess(right);
    case Op::Le: return left.IsLessOrEqual(right);
    case Op::Ne: return left.IsNotEqual(right);
    case Op::Cmp: return left.IsEqual(right);
    case Op::And: return left.ToBoolean() && right.ToBoolean();
    default: return left.ToBoolean() || right.ToBoolean();
    }
}

// Whether the left operand is the variable that takes the result. Before a call it went onto the stack.
bool IsOwnOperand(const Interpreter& in, const Instruction& i) {
    if (i.leftFrom != From::Stack) return i.leftFrom == From::Variable && i.left.slot == i.number;
    const OzrData &pushed = in.top[-1], &variable = in.locals[i.number];
    if (pushed.IsReference(ReferenceKind::Variable)) return pushed.Index() == i.number;
    return pushed.Type() == OzrDataType::String && pushed.SharesText(variable);
}

// s = s + more
bool AppendToVariable(Interpreter& in, const Instruction& i) {
    OzrData& text = in.locals[i.number];
    if (text.Type() != OzrDataType::String || i.rightFrom == From::Stack || !IsOwnOperand(in, i))
        return false;
    const OzrData& more = in.Look(i.rightFrom, i.right);
    if (more.Type() != OzrDataType::String) return false;
    in.Drop(i.leftFrom == From::Stack);
    in.AppendText(text, more);
    return true;
}

// The same for what was computed last, as in a + b + c.
bool AppendToResult(Interpreter& in, const Instruction& i) {
    if (i.leftFrom != From::Result || i.rightFrom == From::Stack || i.rightFrom == From::Result) return false;
    const OzrData& more = in.Look(i.rightFrom, i.right);
    if (in.result.Type() != OzrDataType::String || more.Type() != OzrDataType::String) return false;
    in.result.AppendText(more.Text());
    return true;
}

// A value that is computed with as it lies there. A variable that holds nothing reads as a text.
bool IsReady(const OzrData& value, From from) {
    return value.IsPlain() && (from != From::Variable || !value.IsUndefined());
}

// Such a value, also of the variable or object that the operand leads to; null when reading it takes more.
const OzrData* ReadyValue(const Interpreter& in, const OzrData& operand, From from) {
    if (IsReady(operand, from)) return &operand;
    if (in.frame->binding) return nullptr; // it hears of what it reads
    const bool isVariable = operand.IsReference(ReferenceKind::Variable);
    const OzrData& value = isVariable ? in.Variable(operand.Index()) : operand;
    if (isVariable && IsReady(value, From::Variable)) return &value;
    const bool isObject = value.IsReference(ReferenceKind::Object) && value.Node();
    return isObject ? AsObject(value.Node())->PlainValue() : nullptr;
}

int CountStacked(const Instruction& i) {
    return CountStacked(i.leftFrom, i.rightFrom);
}

// What was computed goes there; operands on the stack are gone by then.
template <Into into>
Next Deliver(Interpreter& in, const Instruction& i, OzrData value) {
    if constexpr (into == Into::Result) in.result = std::move(value);
    if constexpr (into == Into::Variable) in.locals[i.number] = std::move(value);
    if constexpr (into == Into::Stack) in.Push(std::move(value));
    return &i + 1;
}

// The right operand is read first.
template <Op op, Into into>
[[gnu::noinline]] Next ComputeOthers(Interpreter& in, const Instruction& i) {
    if (op == Op::Add && into == Into::Variable && AppendToVariable(in, i)) return &i + 1;
    if (op == Op::Add && into == Into::Result && AppendToResult(in, i)) return &i + 1;
    const OzrData& rightHere = in.Look(i.rightFrom, i.right);
    const OzrData& leftHere = CountStacked(i) == 2 ? in.top[-2] : in.Look(i.leftFrom, i.left);
    if constexpr (op != Op::Div) {
        const OzrData* right = ReadyValue(in, rightHere, i.rightFrom);
        const OzrData* left = right ? ReadyValue(in, leftHere, i.leftFrom) : nullptr;
        if (left && right) {
            OzrData value = ComputeValues(op, *left, *right);
            in.Drop(CountStacked(i));
            return Deliver<into>(in, i, std::move(value));
        }
    }
    OzrData right = in.Take(i.rightFrom, i.right);
    OzrData left = in.Take(i.leftFrom, i.left);
    if (!in.ReadOperand(right) || !in.ReadOperand(left)) return nullptr;
    if (op == Op::Div && IsZeroDivisor(right)) return in.Fail(OzrErrors::DividedByZero);
    return Deliver<into>(in, i, ComputeValues(op, left, right));
}

// Operands from other places, like names.
template <Op op, Into into>
[[gnu::noinline]] Next ComputeRead(Interpreter& in, const Instruction& i) {
    OzrData left, right, value;
    if (!in.TakeOperand(i.rightFrom, i.right, right) || !in.TakeOperand(i.leftFrom, i.left, left))
        return nullptr;
    if (!ComputeNumbers<op>(left, right, value)) {
        if (op == Op::Div && IsZeroDivisor(right)) return in.Fail(OzrErrors::DividedByZero);
        value = ComputeValues(op, left, right);
    }
    return Deliver<into>(in, i, std::move(value));
}

// Where the result goes.
template <Into into, int stacked>
OzrData& OutputOf(Interpreter& in, const Instruction& i) {
    if constexpr (into == Into::Result) return in.result;
    if constexpr (into == Into::Variable) return in.locals[i.number];
    return in.top[-stacked];
}
template <Into into>
bool IsFree(const OzrData& output) {
    return into == Into::Stack || !output.IsCounted(); // there lie numbers, or nothing yet
}

// Behind a result that is in its place.
template <Into into, int stacked>
[[gnu::always_inline]] inline Next GoOnBehind(Interpreter& in, const Instruction& i) {
    in.top -= stacked;
    if constexpr (into == Into::Stack) in.HoldPushed();
    return into == Into::Variable ? GoOn(in, i) : GoTo(in, &i + 1); // a statement may end there
}

// Differences look at the decimals, which takes a call.
template <Into into, int stacked>
[[gnu::noinline]] Next Subtract(Interpreter& in, const Instruction& i, const OzrData& left,
                                const OzrData& right, OzrData& output) {
    double a = 0, b = 0;
    ReadNumbers(left, right, a, b);
    output.PutNumber(DecimalDifference(a, b));
    return GoOnBehind<into, stacked>(in, i);
}

template <Op op, Into into>
Next ComputeAny(Interpreter& in, const Instruction& i) {
    const OzrData* right = in.LookAtNumber(i.rightFrom, i.right);
    const OzrData* left = right ? in.LookAtNumber(i.leftFrom, i.left) : nullptr;
    OzrData& output = OutputOf<into, 0>(in, i);
    if (!left || !IsFree<into>(output)) return ComputeRead<op, into>(in, i);
    if (ComputeNumbers<op>(*left, *right, output)) return GoOnBehind<into, 0>(in, i);
    if constexpr (op == Op::Sub) return Subtract<into, 0>(in, i, *left, *right, output);
    return ComputeRead<op, into>(in, i);
}

// Whole numbers have a way of their own to the next instruction: one that all share would cost them a jump.
template <Op op, From leftFrom, From rightFrom, Into into>
Next Compute(Interpreter& in, const Instruction& i) {
    constexpr int stacked = CountStacked(leftFrom, rightFrom);
    if constexpr (stacked > 0) in.Require(stacked);
    const OzrData& right = in.Look(rightFrom, i.right);
    const OzrData& left = stacked == 2 ? in.top[-2] : in.Look(leftFrom, i.left);
    OzrData& output = OutputOf<into, stacked>(in, i);
    if (!IsFree<into>(output)) [[unlikely]]
        return ComputeOthers<op, into>(in, i);
    int32_t whole = 0;
    if (AreIntegers(left, right) && ComputeWhole<op>(left.Integer(), right.Integer(), whole)) [[likely]] {
        output.PutInteger(whole);
        return GoOnBehind<into, stacked>(in, i);
    }
    if (op == Op::Sub && left.IsNumber() && right.IsNumber())
        return Subtract<into, stacked>(in, i, left, right, output);
    if (!ComputeFractions<op>(left, right, output)) return ComputeOthers<op, into>(in, i);
    return GoOnBehind<into, stacked>(in, i);
}

// The operands of a comparison. Of a list no more becomes a text than tells how it compares.
struct Compared {
    OzrData left, right;
    OzrObject *leftList = nullptr, *rightList = nullptr;

    static size_t EnoughBeside(Op op, const OzrData& other) {
        constexpr size_t longestNumber = 1024;
        if (op == Op::And || op == Op::Or) return 1;
        if (other.Type() == OzrDataType::String) return other.Text().size() + 1;
        return other.IsPlain() ? longestNumber : SIZE_MAX;
    }
    static void ReadList(Op op, OzrObject* list, OzrData& value, const OzrData& other) {
        if (list) value = OzrData::OfText(*list->BeginningOfValue(EnoughBeside(op, other)));
    }
    bool Answer(Op op) {
        ReadList(op, rightList, right, left);
        ReadList(op, leftList, left, right);
        return CompareValues(op, left, right);
    }
};

// With null as the other operand an object stays an object.
bool CompareOthers(Interpreter& in, const Instruction& i, Op op, bool& truth) {
    if (i.leftFrom != From::Name && i.rightFrom != From::Name) {
        const OzrData& rightHere = in.Look(i.rightFrom, i.right);
        const OzrData& leftHere = CountStacked(i) == 2 ? in.top[-2] : in.Look(i.leftFrom, i.left);
        const bool isBesideNull = (i.leftFrom != From::Variable && leftHere.IsNull()) ||
                                  (i.rightFrom != From::Variable && rightHere.IsNull());
        const auto isHere = [&](const OzrData& value, From from) {
            const bool staysObject = isBesideNull && !in.frame->binding;
            return IsReady(value, from) || (staysObject && value.IsReference(ReferenceKind::Object));
        };
        if (isHere(leftHere, i.leftFrom) && isHere(rightHere, i.rightFrom)) {
            truth = CompareValues(op, leftHere, rightHere);
            in.Drop(CountStacked(i));
            return true;
        }
    }
    Compared both;
    both.right = in.Take(i.rightFrom, i.right);
    both.left = in.Take(i.leftFrom, i.left);
    in.TellBinding(both.right);
    in.TellBinding(both.left);
    const bool keepsObjects = both.right.IsNull() || both.left.IsNull();
    const auto read = [&](OzrData& value, OzrObject*& list) {
        if (value.IsPlain()) return true;
        return keepsObjects ? in.ResolveReference(value) : in.ReadValue(value, &list);
    };
    if (!read(both.right, both.rightList) || !read(both.left, both.leftList)) return false;
    truth = both.Answer(op);
    return true;
}

// In R0, unless it decides about a jump.
template <Gives gives>
Next DeliverTruth(Interpreter& in, const Instruction& i, bool truth) {
    if constexpr (gives == Gives::Value) return in.result.SetInteger(truth), &i + 1;
    return truth == i.condition ? &i + i.number : &i + 1;
}

template <Op op, Gives gives>
[[gnu::noinline]] Next CompareRead(Interpreter& in, const Instruction& i) {
    const auto isNull = [&](From from, Instruction::Operand operand) {
        return from != From::Name && from != From::Variable && in.Look(from, operand).IsNull();
    };
    bool truth = false;
    if (isNull(i.leftFrom, i.left) || isNull(i.rightFrom, i.right)) {
        if (!CompareOthers(in, i, op, truth)) return nullptr;
    } else {
        Compared both;
        if (!in.TakeOperand(i.rightFrom, i.right, both.right, &both.rightList) ||
            !in.TakeOperand(i.leftFrom, i.left, both.left, &both.leftList))
            return nullptr;
        truth = both.Answer(op);
    }
    return DeliverTruth<gives>(in, i, truth);
}

template <Op op, Gives gives>
[[gnu::noinline]] Next CompareRest(Interpreter& in, const Instruction& i) {
    bool truth = false;
    return CompareOthers(in, i, op, truth) ? DeliverTruth<gives>(in, i, truth) : nullptr;
}

template <Gives gives>
[[gnu::always_inline]] inline Next GoOnKnowing(Interpreter& in, const Instruction& i, bool truth) {
    if constexpr (gives == Gives::Value) return in.result.PutInteger(truth), GoTo(in, &i + 1);
    return truth == i.condition ? GoThere(in, i) : GoOn(in, i);
}

template <Op op, Gives gives>
Next CompareAny(Interpreter& in, const Instruction& i) {
    const OzrData* right = in.LookAtNumber(i.rightFrom, i.right);
    const OzrData* left = right ? in.LookAtNumber(i.leftFrom, i.left) : nullptr;
    const bool isFree = gives == Gives::Jump || !in.result.IsCounted();
    bool truth = false;
    if (left && isFree && CompareNumbers<op>(*left, *right, truth)) return GoOnKnowing<gives>(in, i, truth);
    return CompareRead<op, gives>(in, i);
}

constexpr bool AsksForSameness(Op op) {
    return op == Op::Cmp || op == Op::Ne;
}

// Texts where they lie.
template <Op op, Gives gives>
[[gnu::noinline]] Next CompareTexts(Interpreter& in, const Instruction& i, const OzrData& left,
                                    const OzrData& right) {
    return GoOnKnowing<gives>(in, i, left.IsEqual(right) == (op == Op::Cmp));
}

template <Op op, From leftFrom, From rightFrom, Gives gives>
Next Compare(Interpreter& in, const Instruction& i) {
    constexpr int stacked = CountStacked(leftFrom, rightFrom);
    if constexpr (stacked > 0) in.Require(stacked);
    const OzrData& right = in.Look(rightFrom, i.right);
    const OzrData& left = stacked == 2 ? in.top[-2] : in.Look(leftFrom, i.left);
    const bool isFree = gives == Gives::Jump || !in.result.IsCounted();
    bool truth = false;
    if (!isFree || !CompareNumbers<op>(left, right, truth)) {
        const bool areTexts = left.Type() == OzrDataType::String && right.Type() == OzrDataType::String;
        if (AsksForSameness(op) && stacked == 0 && isFree && areTexts)
            return CompareTexts<op, gives>(in, i, left, right);
        return CompareRest<op, gives>(in, i);
    }
    in.top -= stacked;
    return GoOnKnowing<gives>(in, i, truth);
}

// One handler for each place that an operand may come from: stack, variable, constant, result.
constexpr size_t placeCount = 4;
using Places = std::array<InstructionHandler, placeCount * placeCount>;

template <Op op, Into into, size_t... index>
constexpr Places ComputePlaces(std::index_sequence<index...>) {
    return {Compute<op, From(index / placeCount), From(index % placeCount), into>...};
}
template <Op op, Gives gives, size_t... index>
constexpr Places ComparePlaces(std::index_sequence<index...>) {
    return {Compare<op, From(index / placeCount), From(index % placeCount), gives>...};
}

constexpr int firstArithmetic = int(Op::Mul), firstComparison = int(Op::Gt);
constexpr auto allPlaces = std::make_index_sequence<placeCount * placeCount>();

template <Into into, size_t... index>
constexpr auto ArithmeticForAny(std::index_sequence<index...>) {
    return std::array{InstructionHandler(ComputeAny<Op(firstArithmetic + int(index)), into>)...};
}
template <Gives gives, size_t... index>
constexpr auto ComparisonForAny(std::index_sequence<index...>) {
    return std::array{InstructionHandler(CompareAny<Op(firstComparison + int(index)), gives>)...};
}
template <Into into, size_t... index>
constexpr auto ArithmeticTable(std::index_sequence<index...>) {
    return std::array{ComputePlaces<Op(firstArithmetic + int(index)), into>(allPlaces)...};
}
template <Gives gives, size_t... index>
constexpr auto ComparisonTable(std::index_sequence<index...>) {
    return std::array{ComparePlaces<Op(firstComparison + int(index)), gives>(allPlaces)...};
}

constexpr auto arithmetic = std::make_index_sequence<size_t(Op::Sub) - size_t(Op::Mul) + 1>();
constexpr auto comparisons = std::make_index_sequence<size_t(Op::Cmp) - size_t(Op::Gt) + 1>();
constexpr std::array computeTables = {ArithmeticTable<Into::Result>(arithmetic),
                                      ArithmeticTable<Into::Variable>(arithmetic),
                                      ArithmeticTable<Into::Stack>(arithmetic)};
constexpr std::array compareTables = {ComparisonTable<Gives::Value>(comparisons),
                                      ComparisonTable<Gives::Jump>(comparisons)};

Next Negate(Interpreter& in, const Instruction& i) {
    OzrData value = in.Take(i.leftFrom, i.left);
    if (!in.ReadOperand(value)) return nullptr;
    const bool isNumeric = value.Type() == OzrDataType::Integer || value.Type() == OzrDataType::Number ||
                           value.Type() == OzrDataType::Fixed;
    if (!isNumeric) return in.Fail(OzrErrors::WrongOperandType, {"neg"});
    in.result = value.Negate();
    return &i + 1;
}

Next Not(Interpreter& in, const Instruction& i) {
    const OzrData value = in.Take(i.leftFrom, i.left);
    in.TellBinding(value);
    bool truth = false;
    if (!in.ReadBoolean(value, truth)) return nullptr;
    in.result.SetInteger(!truth);
    return &i + 1;
}

// The conditional operator in a binding, which evaluates all parts.
Next Select(Interpreter& in, const Instruction& i) {
    OzrData condition = in.Pop(), then = in.Pop(), otherwise = in.Pop();
    for (const OzrData* each : {&condition, &then, &otherwise}) in.TellBinding(*each);
    bool truth = false;
    if (!in.ReadBoolean(condition, truth)) return nullptr;
    in.result = std::move(truth ? then : otherwise);
    return &i + 1;
}

// Identity: whether two references designate the same thing.
template <bool wantsSame>
Next CompareIdentity(Interpreter& in, const Instruction& i) {
    OzrData first = in.Pop(), second = in.Pop();
    if (!in.ResolveReference(first) || !in.ResolveReference(second)) return nullptr;
    for (const OzrData* each : {&first, &second}) {
        const bool isIndexed = each->IsReference(ReferenceKind::Object) && each->Index() != 0 && each->Node();
        if (!each->IsReference() || isIndexed)
            return in.Fail(OzrErrors::WrongOperandType, {"address comp eq"});
    }
    in.TellBinding(second);
    in.TellBinding(first);
    const bool isSame = first.Kind() == second.Kind() && first.Pointer() == second.Pointer() &&
                        first.Index() == second.Index();
    in.result.SetInteger(wantsSame ? isSame && first.Pointer() : !isSame);
    return &i + 1;
}

constexpr std::array computeAny = {ArithmeticForAny<Into::Result>(arithmetic),
                                   ArithmeticForAny<Into::Variable>(arithmetic),
                                   ArithmeticForAny<Into::Stack>(arithmetic)};
constexpr std::array compareAny = {ComparisonForAny<Gives::Value>(comparisons),
                                   ComparisonForAny<Gives::Jump>(comparisons)};

bool HasOwnHandler(From left, From right) {
    return size_t(left) < placeCount && size_t(right) < placeCount;
}

} // namespace

InstructionHandler Arithmetic(Op op, From left, From right, Into into) {
    const size_t index = size_t(op) - size_t(firstArithmetic);
    if (!HasOwnHandler(left, right)) return computeAny[size_t(into)][index];
    const auto& places = computeTables[size_t(into)][index];
    return places[size_t(left) * placeCount + size_t(right)];
}

InstructionHandler Comparison(Op op, From left, From right, Gives gives) {
    if (!HasOwnHandler(left, right)) return compareAny[size_t(gives)][size_t(op) - size_t(firstComparison)];
    const auto& places = compareTables[size_t(gives)][size_t(op) - size_t(firstComparison)];
    return places[size_t(left) * placeCount + size_t(right)];
}

InstructionHandler PlainOperator(Op op) {
    switch (op) {
    case Op::Neg: return Negate;
    case Op::Not: return Not;
    case Op::Select: return Select;
    case Op::SameRef: return CompareIdentity<true>;
    case Op::OtherRef: return CompareIdentity<false>;
    default: return nullptr;
    }
}

} // namespace Instructions
