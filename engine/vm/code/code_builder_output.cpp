// What the builder writes: instructions with their positions, jumps, and the pushes that it holds back.
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/code/code_builder.h"
#include "engine/vm/machine/instructions.h"

using namespace Instructions;

namespace {

// How errors name what an instruction misses; those of the others have no text.
const char* OperandName(Op op) {
    switch (op) {
    case Op::Psh: return "psh_dat";
    case Op::Link: return "link";
    case Op::Jeq: return "jeq";
    case Op::Jne: return "jne";
    case Op::Jmp:
    case Op::Jref: return "jmp";
    case Op::ExpTry: return "try";
    case Op::ClrVal: return "clr_var";
    case Op::SrcPos: return "src_pos";
    case Op::SrcRes: return "src_res";
    case Op::SrcRid: return "src_id";
    case Op::SrcEos: return "src_eos";
    default: return "";
    }
}

} // namespace

void CodeBuilder::AddDamage(const CodeItem& item) {
    Emit(ReportDamage, item).number = static_cast<int32_t>(out_.damages.size());
    out_.damages.push_back({item.damage, item.operand.ToInteger(), OperandName(item.op)});
}

Instruction& CodeBuilder::Emit(InstructionHandler run, const CodeItem& item) {
    last_ = nullptr;
    out_.byteOffsets.push_back(item.end);
    Instruction& instruction = out_.instructions.emplace_back();
    instruction.run = run;
    return instruction;
}

Instruction& CodeBuilder::EmitResult(InstructionHandler run, const CodeItem& item) {
    SetResult({From::Result}, item);
    Spill(From::Result, item, true);
    return Emit(run, item);
}

void CodeBuilder::SetOperands(Instruction& instruction, const Source& left, const Source& right) {
    instruction.left = left.operand;
    instruction.leftFrom = left.from;
    instruction.right = right.operand;
    instruction.rightFrom = right.from;
}

void CodeBuilder::EmitPush(Source source, InstructionHandler run, const CodeItem& item) {
    Instruction& push = Emit(run, item);
    SetOperands(push, source);
}

void CodeBuilder::EmitJump(Instruction& instruction, const CodeItem& item) {
    if (item.target != CodeItem::NoTarget) {
        jumps_.push_back({static_cast<size_t>(&instruction - out_.instructions.data()), item.target});
        return;
    }
    // Out of the code: an error of whoever jumps.
    jumps_.push_back({static_cast<size_t>(&instruction - out_.instructions.data()),
                      -1 - static_cast<int32_t>(out_.damages.size())});
    out_.damages.push_back({OzrErrors::WrongJump, 0, OperandName(item.op)});
}

void CodeBuilder::ResolveJumps() {
    for (const PendingJump& jump : jumps_) {
        size_t target = out_.instructions.size();
        if (jump.target >= 0)
            target = starts_[static_cast<size_t>(jump.target)];
        else
            Emit(ReportDamage, {}).number = -1 - jump.target;
        out_.instructions[jump.instruction].number = static_cast<int32_t>(target - jump.instruction);
    }
}

CodeBuilder::Source CodeBuilder::ConstantOf(OzrData value) {
    if (form_ == CodeForm::Plain && value.Type() == OzrDataType::Bytecode)
        PreparedCode::Of(*value.Code(), CodeForm::Plain);
    value.KeepText();
    out_.constants.push_back(std::move(value));
    return {From::Constant, {.constant = &out_.constants.back()}};
}

CodeBuilder::Source CodeBuilder::Pop() {
    Source top;
    if (!pushes_.empty()) {
        top = pushes_.back();
        pushes_.pop_back();
        top.found = FoundLast(top);
    } else if (!stacked_.empty()) {
        top.found = stacked_.back();
        stacked_.pop_back();
    }
    return top;
}

// At most one operand can be in R0.
void CodeBuilder::PopBoth(const CodeItem& item, Source& left, Source& right) {
    right = Pop();
    left = Pop();
    if (left.from != From::Result || right.from != From::Result) return;
    if (left.from != From::Stack) pushes_.push_back(left);
    pushes_.push_back(right);
    Flush(item);
    left = right = {From::Stack};
}

void CodeBuilder::Push(Source source, const CodeItem& item) {
    if (source.from == From::Result) Spill(From::Result, item);
    pushes_.push_back(source);
    if (form_ != CodeForm::Joined) Flush(item);
}

void CodeBuilder::FlushPushes(const CodeItem& item, size_t count, bool isResultOver) {
    const CodeItem* last = last_;
    const bool readsVariables = form_ == CodeForm::Joined && item.keepsVariables;
    const size_t found = readsVariables ? FoundLast({From::Result}) : nothing;
    for (size_t i = 0; i < count; i++) {
        const bool isValue = readsVariables && pushes_[i].from == From::Variable;
        const bool isOver = isResultOver && pushes_[i].from == From::Result;
        EmitPush(pushes_[i], isValue ? PushArgument : isOver ? PushLast : Instructions::Push, item);
        stacked_.push_back(pushes_[i].from == From::Result ? found : nothing);
    }
    pushes_.erase(pushes_.begin(), pushes_.begin() + static_cast<ptrdiff_t>(count));
    if (count == 0) last_ = last;
}

// A member that is only compared with a text need not leave its object.
void CodeBuilder::CompareInPlace(Op comparison) {
    const size_t count = out_.instructions.size();
    const Instruction& compare = out_.instructions.back();
    const bool isWithText = compare.leftFrom == From::Result && compare.rightFrom == From::Constant &&
                            compare.right.constant->Type() == OzrDataType::String;
    if (!isWithText || (comparison != Op::Cmp && comparison != Op::Ne) || count < 2) return;
    Instruction& get = out_.instructions[count - 2];
    if (get.run != GetMember || !get.readsValue || form_ != CodeForm::Joined) return;
    get.run = CompareMember;
    get.condition = comparison == Op::Cmp;
}

void CodeBuilder::CallInPlace() {
    Instruction& last = out_.instructions.back();
    if (last.run == GetParent) last.run = CallOfParent;
}

// What the source stands for is about to change: R0, or what names designate.
void CodeBuilder::Spill(From from, const CodeItem& item, bool isResultOver) {
    for (size_t i = pushes_.size(); i-- > 0;)
        if (pushes_[i].from == from) return FlushPushes(item, i + 1, isResultOver);
}

// A name that nobody takes is sought all the same: a debugger hears when there is nothing.
void CodeBuilder::SetResult(Source source, const CodeItem& item) {
    if (result_.from == From::Name && !isResultTaken_) {
        Instruction& seek = Emit(LoadResult, item);
        SetOperands(seek, result_);
    }
    result_ = source;
    isResultTaken_ = false;
}

// Nothing writes into the element that was just found.
void CodeBuilder::ReadElementAtOnce(const Source& source) {
    if (source.from == From::Result && last_ && last_->op == Op::GetIdx)
        out_.instructions.back().readsElement = true;
}

// The element that was just found only leads to what is sought in it.
void CodeBuilder::FollowElement(const Source& source) {
    const bool isElement = source.from == From::Result && last_ && last_->op == Op::GetIdx;
    if (isElement && form_ == CodeForm::Joined) out_.instructions.back().run = FollowIndex;
}

// Nothing happens between finding a member or element, or the end of a call, and reading what was found. What
// may fail then must fail at the same position.
void CodeBuilder::ReadAtOnce(const Source& left, const Source& right) {
    const bool isMember = last_ && (last_->op == Op::GetPrp || last_->op == Op::GetIdx);
    const bool isCall = last_ && last_->op == Op::Call; // reads numbers only
    const bool isMarked = !out_.marks.empty() && out_.marks.back().instruction == out_.instructions.size();
    const bool isFound = isCall || (isMember && !isMarked);
    if (isFound && (left.from == From::Result || right.from == From::Result))
        out_.instructions.back().readsValue = true;
}

// The instruction that has just found the member or element in R0, or a truth.
size_t CodeBuilder::FoundLast(const Source& source) const {
    const bool isFound = last_ && (last_->op == Op::GetPrp || last_->op == Op::GetIdx ||
                                   last_->op == Op::Not || IsComparison(last_->op));
    const bool isHere = isFound && source.from == From::Result && form_ == CodeForm::Joined;
    return isHere ? out_.instructions.size() - 1 : nothing;
}

// What an operator takes from the stack was found before its other operand, which writes nothing. So a number
// or text may have been read there already.
void CodeBuilder::ReadEarly(size_t found) {
    if (found != nothing) out_.instructions[found].readsEarly = true;
}

// Where a member has to stay an object.
void CodeBuilder::ReadElementEarly(size_t found) {
    if (found != nothing && out_.instructions[found].run == GetIndex) ReadEarly(found);
}

// The assignment or change that was written last, and the member or element that it writes into.
void CodeBuilder::StoreAtOnce(const Source& value, const Source& target) {
    const size_t count = out_.instructions.size();
    if (form_ != CodeForm::Joined || count < 2) return;
    Instruction& get = out_.instructions[count - 2];
    // An element keeps the object that it is given, a member only its value.
    get.run == GetMember ? ReadEarly(value.found) : ReadElementEarly(value.found);
    if (target.from == From::Result) get.storesElement = get.run == GetMember || get.run == GetIndex;
}

void CodeBuilder::Settle(const CodeItem& item, bool needsResult) {
    Flush(item);
    stacked_.clear();
    const Source result = result_;
    const bool isSought = result.from == From::Name && !isResultTaken_;
    result_ = {From::Result};
    if ((!needsResult && !isSought) || result.from == From::Result) return;
    Instruction& load = Emit(LoadResult, item);
    SetOperands(load, result);
}

void CodeBuilder::SetNeeds(Instruction& instruction, const CodeItem& item) const {
    const auto& items = items_.All();
    const auto index = static_cast<size_t>(&item - items.data());
    instruction.needsResult = IsResultReadBehind(item);
    instruction.needsResultHere = index + 1 < items.size() && items[index + 1].isResultReadHere;
}

bool CodeBuilder::IsResultReadBehind(const CodeItem& item) const {
    const auto& items = items_.All();
    const auto readAt = [&](size_t index) { return index >= items.size() || items[index].isResultRead; };
    const auto index = static_cast<size_t>(&item - items.data());
    return readAt(index + 1) ||
           (item.target != CodeItem::NoTarget && readAt(static_cast<size_t>(item.target)));
}

void CodeBuilder::StoreMark(const CodeItem& item) {
    if (form_ == CodeForm::Plain || items_.IsMarkStored(item))
        Emit(StorePosition, item).number = item.operand.ToInteger();
}

void CodeBuilder::MarkPosition(int32_t position) {
    if (form_ == CodeForm::Plain) position = CodeStream::InFrame;
    if (position == position_) return;
    position_ = position;
    out_.marks.push_back({out_.instructions.size(), position});
}
