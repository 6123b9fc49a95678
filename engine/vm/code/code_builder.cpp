#include "engine/vm/code/code_builder.h"
#include "engine/core/value/ozr_errors.h"

#include "engine/vm/machine/instructions.h"

#include <algorithm>
#include <limits>
#include <utility>

using namespace Instructions;

namespace {

bool IsArithmetic(Op op) {
    return op >= Op::Mul && op <= Op::Sub;
}

// A part of code that makes objects and functions, the same ones whenever it runs.
bool IsDeclaration(const CodeItem& item) {
    switch (item.op) {
    case Op::Link:
    case Op::Unlink:
    case Op::SrcRes:
    case Op::SrcRid:
    case Op::SrcPos:
    case Op::SrcEos:
    case Op::Nop:
    case Op::Psh:
    case Op::PshR0:
    case Op::SetVal:
    case Op::CrtObj:
    case Op::CrtFnc: return !item.damage;
    default: return false;
    }
}

// How many values a definition takes, besides the arguments of new objects.
size_t DefinitionOperands(Op op) {
    switch (op) {
    case Op::DefPkg: return 1;
    case Op::DefCls:
    case Op::NewObj:
    case Op::CrtFnc: return 3;
    case Op::CrtObj: return 4;
    default: return 0;
    }
}

// What may not happen while a binding is evaluated; 0: it may.
int RefusalInBinding(Op op) {
    switch (op) {
    case Op::DefPkg:
    case Op::DefCls:
    case Op::NewObj:
    case Op::CrtObj:
    case Op::CrtFnc: return OzrErrors::CreationInBinding;
    case Op::CrtEhl:
    case Op::CrtEpk: return OzrErrors::HandlerInBinding;
    case Op::SetVal:
    case Op::ClrVal:
    case Op::ObjVal: return OzrErrors::AssignmentInBinding;
    case Op::SetStm: return OzrErrors::StreamInBinding;
    case Op::SetRef: return OzrErrors::BindingInBinding;
    case Op::IncL:
    case Op::DecL:
    case Op::IncR:
    case Op::DecR:
    case Op::MulEq:
    case Op::DivEq:
    case Op::ModEq: return OzrErrors::ChangeInBinding;
    case Op::GetVar: return OzrErrors::VariableInBinding;
    default: return 0;
    }
}

} // namespace

void CodeBuilder::Build() {
    const auto& items = items_.All();
    starts_.assign(ReadHead(), 0);
    for (size_t i = starts_.size(); i < items.size(); i++) {
        hasTries_ |= items[i].op == Op::ExpTry;
        if (items[i].op == Op::Supr || items[i].op == Op::SuprC)
            head_.superCalls.push_back(items[i].op == Op::Supr ? items[i].operand.ToInteger() : -1);
        head_.movesLocals |= items[i].op == Op::Link || (items[i].op == Op::Unlink && i + 1 < items.size());
    }
    for (size_t i = starts_.size(); i < items.size(); i++) {
        if (items[i].isTarget) {
            // Other paths come here with everything in its place.
            Settle(items[i], items[i].isResultRead);
            last_ = nullptr;
        }
        starts_.push_back(out_.instructions.size());
        if (items[i].position == CodeItems::Unknown) continue; // nothing leads here
        if (items[i].op != Op::SrcPos && items[i].op != Op::SrcEos) MarkPosition(items[i].position);
        if (items[i].op != Op::Unlink || i + 1 < items.size()) Add(items[i]); // the frame's end does that too
    }
    CodeItem end;
    if (!items.empty()) end.begin = end.end = items.back().end;
    Settle(end, true);
    starts_.push_back(out_.instructions.size());
    Emit(Leave, end);
    ResolveJumps();
    JoinReturns();
    CountStatementEnds();
    JoinLoopEnds();
}

void CodeBuilder::CountStatementEnds() {
    const auto countFrom = [](const Instruction& first) {
        constexpr int most = std::numeric_limits<uint8_t>::max();
        return first.run == StatementEnd ? static_cast<uint8_t>(std::min(first.ends + 1, most)) : uint8_t(0);
    };
    auto& instructions = out_.instructions;
    for (size_t i = instructions.size() - 1; i-- > 0;) instructions[i].ends = countFrom(instructions[i + 1]);
    out_.endsAtStart = countFrom(instructions.front());
    for (const PendingJump& jump : jumps_) {
        Instruction& from = instructions[jump.instruction];
        from.endsThere = countFrom((&from)[from.number]);
    }
}

// Most loops end by counting, and go back to a condition that looks at the count: one instruction does it
// all.
void CodeBuilder::JoinLoopEnds() {
    auto& instructions = out_.instructions;
    for (const PendingJump& jump : jumps_) {
        const Instruction& back = instructions[jump.instruction];
        if (back.run != Jump || back.number >= 0) continue;
        size_t last = jump.instruction;
        while (last > 0 && instructions[last - 1].run == StatementEnd) last--;
        if (last == 0) continue;
        Instruction& change = instructions[last - 1];
        const Instruction& condition = (&back)[back.number + back.endsThere];
        const InstructionHandler joined = JoinLoopEnd(change, condition);
        if (!joined) continue;
        change.run = joined;
        change.right.slot = static_cast<int32_t>(&condition - &change);
    }
}

// `return` goes to the end of the code, where mostly nothing is left to do.
void CodeBuilder::JoinReturns() {
    auto& instructions = out_.instructions;
    for (size_t i = 0; i < instructions.size(); i++) {
        if (instructions[i].run != Jump) continue;
        size_t target = i + static_cast<size_t>(instructions[i].number);
        while (instructions[target].run == StatementEnd) target++;
        if (instructions[target].run != Leave) continue;
        instructions[i].run = JumpToEnd;
        if (i > 0 && instructions[i - 1].run == LoadValue) instructions[i - 1].run = ReturnValue;
    }
}

// The head of the code is the same for every frame, which begins with what it says.
size_t CodeBuilder::ReadHead() {
    const auto& items = items_.All();
    head_.readsResult = items.empty() || items.front().isResultRead;
    size_t count = 0;
    for (; count < items.size() && !items[count].isTarget && !items[count].damage; count++) {
        const CodeItem& item = items[count];
        const bool isLink = item.op == Op::Link && count == 0 && item.operand.ToInteger() >= 0;
        if (!isLink && item.op != Op::SrcRes && item.op != Op::SrcRid) break;
        if (isLink)
            head_.localCount = item.operand.ToInteger();
        else
            (item.op == Op::SrcRes ? head_.sourceUrl : head_.resourceId) = item.operand.Text();
    }
    head_.isPlain = form_ == CodeForm::Plain;
    head_.onlyDeclares = !head_.isPlain && std::ranges::all_of(items, IsDeclaration);
    return count;
}

void CodeBuilder::Add(const CodeItem& item) {
    if (item.damage) return AddDamage(item);
    if (const int error = form_ == CodeForm::Binding ? RefusalInBinding(item.op) : 0) {
        Emit(RefuseInBinding, item).number = error;
        return;
    }
    if (!AddMove(item) && !AddOperator(item) && !AddName(item) && !AddJump(item)) AddPlain(item);
}

// What only moves values, and mostly needs no instruction of its own.
bool CodeBuilder::AddMove(const CodeItem& item) {
    switch (item.op) {
    case Op::Nop: return true;
    case Op::Psh: Push(ConstantOf(item.operand), item); return true;
    case Op::PshRx: Push({From::Self}, item); return true;
    case Op::PshR0:
        if (result_.from == From::Name && isResultTaken_) Settle(item, true); // sought once only
        Push(result_, item);
        isResultTaken_ = true;
        return true;
    case Op::PopR0: {
        const Source value = Pop();
        if (value.from == From::Stack)
            EmitResult(LoadResult, item);
        else
            SetResult(value, item);
        return true;
    }
    case Op::MvrRxR0: SetResult({From::Self}, item); return true;
    case Op::SetNul: {
        OzrData null;
        null.SetNull();
        SetResult(ConstantOf(null), item);
        return true;
    }
    case Op::PopRx:
    case Op::MvrR0Rx: {
        const Source self = item.op == Op::PopRx ? Pop() : result_;
        Flush(item);
        if (item.op == Op::MvrR0Rx) isResultTaken_ = true;
        if (result_.from == From::Self) Settle(item, true);
        Instruction& set = Emit(SetSelf, item);
        SetOperands(set, self);
        return true;
    }
    case Op::GetVar: AddVariable(item); return true;
    case Op::ClrVal: {
        const int32_t slot = item.operand.ToInteger();
        Emit(ClearVariable, item).number = slot;
        SetResult({From::Variable, {.slot = slot}}, item);
        return true;
    }
    default: return false;
    }
}

bool CodeBuilder::AddOperator(const CodeItem& item) {
    if (IsArithmetic(item.op)) return AddArithmetic(item), true;
    if (IsComparison(item.op)) return AddComparison(item), true;
    if (item.op >= Op::IncL && item.op <= Op::ModEq) return AddChange(item), true;
    if (item.op == Op::SetVal) return AddAssignment(item), true;
    if (item.op == Op::Neg || item.op == Op::Not) {
        const Source value = Pop();
        const bool isNumber = value.from == From::Constant && value.operand.constant->IsNumber();
        if (item.op == Op::Neg && isNumber && form_ == CodeForm::Joined) {
            SetResult(ConstantOf(value.operand.constant->Negate()), item);
            return true;
        }
        ReadEarly(value.found);
        ReadAtOnce(value, value);
        Instruction& compute = EmitResult(Plain(item.op), item);
        SetOperands(compute, value);
        last_ = &item;
        return true;
    }
    if (item.op != Op::ObjVal) return false;
    const Source value = Pop();
    const bool isPlain = last_ && (IsArithmetic(last_->op) || IsComparison(last_->op));
    const bool isConstant =
        value.from == From::Constant && value.operand.constant->Type() != OzrDataType::Object;
    if (isConstant || (value.from == From::Result && isPlain)) {
        SetResult(value, item);
        return true;
    }
    Instruction& load = EmitResult(LoadValue, item);
    SetOperands(load, value);
    return true;
}

bool CodeBuilder::AddName(const CodeItem& item) {
    InstructionHandler run = nullptr;
    switch (item.op) {
    case Op::GetRef: run = GetNameOf; break;
    case Op::GetPrp: run = GetMember; break;
    case Op::GetParent: run = GetParent; break;
    case Op::GetIdx: run = GetIndex; break;
    case Op::Call: AddCall(item); return true;
    default: return false;
    }
    Source left, right;
    if (item.op == Op::GetIdx) {
        PopBoth(item, left, right);
        ReadElementEarly(left.found); // as in list[i][j + 1]
    } else {
        left = Pop();
    }
    if (item.op == Op::GetRef && left.from == From::Self) {
        // Sought when something takes it.
        SetResult({From::Name, {.name = {item.operand.ToInteger(), position_}}}, item);
        return true;
    }
    ReadElementAtOnce(left);
    FollowElement(left);
    Instruction& get = EmitResult(run, item);
    SetOperands(get, left, right);
    if (item.op == Op::GetRef || item.op == Op::GetPrp) get.number = item.operand.ToInteger();
    last_ = &item;
    return true;
}

bool CodeBuilder::AddJump(const CodeItem& item) {
    if (item.choice != CodeItem::Choice::None) return AddChoice(item), true;
    switch (item.op) {
    case Op::Jref:
        if (form_ != CodeForm::Binding) return true;
        [[fallthrough]];
    case Op::Jmp: {
        Settle(item, item.isResultRead);
        EmitJump(Emit(hasTries_ && item.op == Op::Jmp ? JumpFromTry : Jump, item), item);
        return true;
    }
    case Op::Jeq:
    case Op::Jne: AddConditionalJump(item); return true;
    case Op::ExpTry: {
        Settle(item, item.isResultRead);
        Instruction& guard = Emit(PushTry, item);
        guard.left.slot = item.operand.ToInteger();
        EmitJump(guard, item);
        return true;
    }
    case Op::SrcPos: StoreMark(item); return true;
    case Op::SrcEos: AddStatementEnd(item); return true;
    default: return false;
    }
}

void CodeBuilder::AddPlain(const CodeItem& item) {
    const OzrData* const* constants = TakeConstants(DefinitionOperands(item.op));
    Settle(item, item.isResultRead);
    Instruction& plain = Emit(Plain(item.op), item);
    if (item.op == Op::ExpTrw && item.target != CodeItem::NoTarget) EmitJump(plain, item);
    if (constants) {
        plain.right.constants = constants;
        plain.rightFrom = From::Constant;
    }
    if (item.op == Op::DefSym) {
        plain.number = static_cast<int32_t>(out_.symbolLists.size());
        out_.symbolLists.push_back(item.names);
    } else if (GetOpInfo(static_cast<int>(item.op)).operands > 0) {
        plain.left = ConstantOf(item.operand).operand;
        plain.number = item.operand.ToInteger();
    }
}

// Names, counts and code that a definition gets mostly stand in the code itself.
const OzrData* const* CodeBuilder::TakeConstants(size_t count) {
    if (count == 0 || pushes_.size() < count) return nullptr;
    std::vector<const OzrData*> taken;
    for (size_t i = 0; i < count; i++) {
        const Source& source = pushes_[pushes_.size() - 1 - i];
        if (source.from != From::Constant) return nullptr;
        taken.push_back(source.operand.constant);
    }
    pushes_.resize(pushes_.size() - count);
    return out_.constantLists.emplace_back(std::move(taken)).data();
}

bool CodeBuilder::IsSafeSlot(int32_t slot) {
    if (head_.movesLocals) return false;
    if (slot >= 0) return slot <= head_.localCount;
    if (head_.localCount < 0) return false;
    head_.lowestSlot = std::min(head_.lowestSlot, slot);
    return true;
}

void CodeBuilder::AddVariable(const CodeItem& item) {
    const Source index = Pop();
    if (index.from == From::Constant && IsSafeSlot(index.operand.constant->ToInteger())) {
        SetResult({From::Variable, {.slot = index.operand.constant->ToInteger()}}, item);
        return;
    }
    Instruction& get = EmitResult(GetVariable, item);
    SetOperands(get, index);
}

void CodeBuilder::AddArithmetic(const CodeItem& item) {
    Source left, right;
    PopBoth(item, left, right);
    ReadEarly(left.found);
    ReadEarly(right.found);
    ReadAtOnce(left, right);
    if (left.from != From::Result && right.from != From::Result) ComputeOntoStack();
    Instruction& compute = EmitResult(Arithmetic(item.op, left.from, right.from, Into::Result), item);
    SetOperands(compute, left, right);
    last_ = &item;
}

void CodeBuilder::AddComparison(const CodeItem& item) {
    Source left, right;
    PopBoth(item, left, right);
    // Beside null an object stays an object, and what lies on the stack may turn out to be null.
    const auto isNull = [](const Source& source) {
        return source.from == From::Constant && source.operand.constant->IsNull();
    };
    const bool isBesideNull = isNull(left) || isNull(right);
    if (!isBesideNull && left.from != From::Stack && right.from != From::Stack) ReadAtOnce(left, right);
    const bool isSameness = item.op == Op::Cmp || item.op == Op::Ne;
    if (isBesideNull && isSameness) ReadElementAtOnce(isNull(left) ? right : left);
    // Beside null an object is true, whatever it holds. Members, comparisons and names are never null.
    const auto mayBeNull = [&](const Source& source) {
        const bool hasName = source.from != From::Stack && source.from != From::Result;
        return !hasName && (source.found == nothing || out_.instructions[source.found].run == GetIndex);
    };
    const bool staysObject = item.op == Op::Or && (isBesideNull || mayBeNull(left) || mayBeNull(right));
    for (const Source& source : {left, right})
        staysObject ? ReadElementEarly(source.found) : ReadEarly(source.found);
    if (left.from != From::Result && right.from != From::Result) ComputeOntoStack();
    Instruction& compare = EmitResult(Comparison(item.op, left.from, right.from, Gives::Value), item);
    SetOperands(compare, left, right);
    last_ = &item;
}

void CodeBuilder::AddAssignment(const CodeItem& item) {
    Source value, target;
    PopBoth(item, value, target);
    const CodeItem* computed = last_;
    if (target.from != From::Variable) {
        Spill(From::Name, item);
        Instruction& set = EmitResult(SetValue, item);
        SetOperands(set, value, target);
        SetNeeds(set, item);
        return StoreAtOnce(value, target);
    }
    ReadElementAtOnce(value);
    if (value.from == From::Result && computed && IsArithmetic(computed->op)) {
        Instruction& compute = out_.instructions.back();
        compute.run = Arithmetic(computed->op, compute.leftFrom, compute.rightFrom, Into::Variable);
        compute.number = target.operand.slot;
        last_ = nullptr;
    } else {
        Instruction& set = Emit(SetVariable, item);
        SetOperands(set, value);
        set.number = target.operand.slot;
    }
    SetResult(target, item);
}

void CodeBuilder::AddChange(const CodeItem& item) {
    Source amount, target;
    PopBoth(item, amount, target);
    ReadAtOnce(amount, amount);
    const bool isVariable = target.from == From::Variable;
    if (!isVariable) Spill(From::Name, item);
    Instruction& change = EmitResult(isVariable ? ChangeVariable(item.op, amount.from) : ChangeValue, item);
    SetOperands(change, amount, target);
    change.number = isVariable ? target.operand.slot : static_cast<int32_t>(item.op);
    SetNeeds(change, item);
    StoreAtOnce(amount, target);
}

// The callee lies on top, then the number of arguments, then these.
void CodeBuilder::AddCall(const CodeItem& item) {
    const std::vector<size_t> stacked = std::exchange(stacked_, {}); // the call may change what was found
    const CodeItem* named = last_;
    const bool isMarked = !out_.marks.empty() && out_.marks.back().instruction == out_.instructions.size();
    const bool hasCount = pushes_.size() >= 2 && pushes_[pushes_.size() - 2].from == From::Constant &&
                          pushes_[pushes_.size() - 2].operand.constant->Type() == OzrDataType::Integer &&
                          pushes_[pushes_.size() - 2].operand.constant->Integer() >= 0;
    if (!hasCount) {
        Flush(item);
        EmitResult(Plain(Op::Call), item);
        return;
    }
    Source callee = Pop();
    const int32_t count = Pop().operand.constant->Integer();
    InstructionHandler run = Instructions::Call;
    int32_t symbol = 0;
    if (callee.from == From::Name) {
        run = CallName;
    } else if (callee.from == From::Result && named && named->op == Op::GetPrp && !isMarked) {
        const Instruction& get = out_.instructions.back();
        if (get.leftFrom != From::Stack) {
            run = CallMember;
            symbol = get.number;
            callee = {get.leftFrom, get.left};
            out_.instructions.pop_back();
            out_.byteOffsets.pop_back();
            if (callee.from == From::Result && form_ == CodeForm::Joined) CallInPlace();
        }
    }
    if (callee.from != From::Result) ComputeOntoStack();
    // Nothing happens between finding an element and reading it as an argument.
    const size_t given = static_cast<size_t>(count) - std::min(pushes_.size(), static_cast<size_t>(count));
    for (size_t i = 0; i < given && i < stacked.size(); i++)
        ReadElementEarly(stacked[stacked.size() - 1 - i]);
    if (!pushes_.empty()) ReadElementEarly(FoundLast(pushes_.back()));
    PushArguments(item, static_cast<size_t>(count));
    stacked_.clear();
    Instruction& call = EmitResult(run, item);
    SetOperands(call, callee);
    call.number = count;
    call.right.slot = symbol;
    SetNeeds(call, item);
    last_ = &item;
}

// R0 is about to be written again. What has just been computed there, and is the next to go onto the stack,
// goes there at once.
void CodeBuilder::ComputeOntoStack() {
    if (!last_ || !IsArithmetic(last_->op) || pushes_.empty() || pushes_.front().from != From::Result) return;
    const auto isResult = [](const Source& source) { return source.from == From::Result; };
    if (std::ranges::count_if(pushes_, isResult) > 1) return;
    Instruction& compute = out_.instructions.back();
    compute.run = Arithmetic(last_->op, compute.leftFrom, compute.rightFrom, Into::Stack);
    pushes_.erase(pushes_.begin());
    stacked_.push_back(nothing);
    last_ = nullptr;
}

void CodeBuilder::PushArguments(const CodeItem& item, size_t count) {
    const size_t held = std::min(pushes_.size(), count);
    FlushPushes(item, pushes_.size() - held, true);
    for (const Source& argument : pushes_)
        EmitPush(argument, argument.from == From::Result ? PushLast : PushArgument, item);
    pushes_.clear();
}

void CodeBuilder::AddConditionalJump(const CodeItem& item) {
    const bool needsResult = IsResultReadBehind(item);
    const bool isCompared =
        !needsResult && last_ && IsComparison(last_->op) && result_.from == From::Result && pushes_.empty();
    if (isCompared) {
        Instruction& compare = out_.instructions.back();
        compare.run = Comparison(last_->op, compare.leftFrom, compare.rightFrom, Gives::Jump);
        compare.condition = item.op == Op::Jeq;
        CompareInPlace(last_->op);
        last_ = nullptr;
        return EmitJump(compare, item);
    }
    if (!needsResult && pushes_.empty() && form_ == CodeForm::Joined) ReadAtOnce(result_, result_);
    Flush(item);
    if (needsResult) Settle(item, true);
    isResultTaken_ = true;
    Instruction& jump = Emit(JumpIf, item);
    SetOperands(jump, result_);
    jump.condition = item.op == Op::Jeq;
    result_ = {From::Result};
    EmitJump(jump, item);
}

void CodeBuilder::AddChoice(const CodeItem& item) {
    const bool isBegin = item.choice == CodeItem::Choice::Begin;
    Settle(item, isBegin);
    const InstructionHandler run = isBegin                                      ? BeginChoice
                                   : item.choice == CodeItem::Choice::Otherwise ? BeginOtherPart
                                                                                : EndChoice;
    EmitJump(Emit(run, item), item);
}

void CodeBuilder::AddStatementEnd(const CodeItem& item) {
    if (result_.from == From::Name) Settle(item, item.isResultRead);
    Flush(item);
    MarkPosition(item.operand.ToInteger());
    if (form_ == CodeForm::Binding) return;
    StoreMark(item);
    Emit(StatementEnd, item).number = item.operand.ToInteger();
}
