#include "engine/vm/code/code_items.h"
#include "engine/core/value/ozr_errors.h"

#include "engine/lang/code_reader.h"

#include <algorithm>

namespace {

bool IsJump(Op op) {
    return op >= Op::Jeq && op <= Op::Jref;
}
bool NamesPlace(Op op) {
    return op == Op::SrcRes || op == Op::SrcRid;
}
bool IsPosition(Op op) {
    return op == Op::SrcPos || op == Op::SrcEos;
}

bool ReadsResult(Op op) {
    switch (op) {
    case Op::PshR0:
    case Op::MvrR0R1:
    case Op::MvrR0Rx:
    case Op::Jeq:
    case Op::Jne:
    case Op::Unlink: return true;
    default: return false;
    }
}

bool KeepsResult(Op op) {
    switch (op) {
    case Op::DefSym:
    case Op::DefCls:
    case Op::CrtEhl:
    case Op::CrtEpk:
    case Op::Psh:
    case Op::PshRx:
    case Op::PopRx:
    case Op::PshR1:
    case Op::PopR1:
    case Op::Link:
    case Op::Import:
    case Op::ImportV:
    case Op::Jmp:
    case Op::Jref:
    case Op::Nop:
    case Op::Supr:
    case Op::SuprC:
    case Op::ExpTry:
    case Op::SrcPos:
    case Op::SrcRes:
    case Op::SrcRid:
    case Op::SrcEos: return true;
    default: return false;
    }
}

bool WritesVariables(Op op) {
    switch (op) {
    case Op::SetVal:
    case Op::SetStm:
    case Op::SetRef:
    case Op::ClrVal:
    case Op::ExpTry: return true;
    default: return op >= Op::IncL && op <= Op::ModEq;
    }
}

// Whether the instruction may raise an error or run other code.
bool AsksForPosition(const CodeItem& item) {
    switch (item.op) {
    case Op::Psh:
    case Op::Link:
    case Op::Jmp:
    case Op::Nop:
    case Op::ExpTry:
    case Op::GetVar:
    case Op::ClrVal:
    case Op::GetRoot:
    case Op::SetNul:
    case Op::SrcPos:
    case Op::SrcRes:
    case Op::SrcRid:
    case Op::SrcEos: return item.damage != 0;
    default: return item.op < Op::PshRx || item.op > Op::MvrR0Rx;
    }
}

} // namespace

CodeItems::CodeItems(std::string_view code, bool forBinding) : forBinding_(forBinding) {
    Read(code);
    FindTargets(code.size());
    if (forBinding) FindChoices();
    FindHandlers();
    TraceReads(
        &CodeItem::isResultRead, true, [](const CodeItem& item) { return ReadsResult(item.op); },
        [](const CodeItem& item) { return KeepsResult(item.op); });
    TraceReads(
        &CodeItem::isResultReadHere, false,
        [](const CodeItem& item) { return ReadsResult(item.op) && item.op != Op::Unlink; },
        [](const CodeItem& item) { return KeepsResult(item.op) || item.op == Op::Unlink; });
    TraceReads(&CodeItem::isPositionRead, false, AsksForPosition,
               [](const CodeItem& item) { return !IsPosition(item.op); });
    TraceWrites();
    TracePositions();
    FindStoredMarks();
}

void CodeItems::Read(std::string_view code) {
    CodeReader reader(code);
    for (;;) {
        CodeItem item;
        item.begin = static_cast<uint32_t>(reader.Offset());
        OzrData word;
        const CodeReader::Result result = reader.Next(word);
        if (result == CodeReader::Result::End) return;
        if (result == CodeReader::Result::Damaged || word.Type() != OzrDataType::Operator) {
            item.damage = OzrErrors::WrongCode;
            item.operand.SetInteger(word.ToInteger());
        } else {
            const OpInfo& info = GetOpInfo(word.Integer());
            item.op = static_cast<Op>(word.Integer());
            if (!info.name || item.op == Op::GetVal) {
                item.damage = OzrErrors::UnknownInstruction;
                item.operand = word;
            } else if (info.operands > 0) {
                ReadOperands(reader, item);
            }
        }
        item.end = static_cast<uint32_t>(reader.Offset());
        items_.push_back(std::move(item));
        if (items_.back().damage) return;
    }
}

void CodeItems::ReadOperands(CodeReader& reader, CodeItem& item) {
    const auto take = [&](OzrData& operand) {
        if (reader.Next(operand) == CodeReader::Result::Item) return true;
        item.damage = OzrErrors::ExecutionFailed;
        return false;
    };
    if (!take(item.operand)) return;
    if (item.op == Op::ExpTry) take(item.second);
    if (item.op == Op::DefSym) {
        OzrData name;
        for (int32_t left = item.operand.ToInteger(); left > 0 && take(name); left--)
            item.names.emplace_back(name.GetText());
    }
    const OzrDataType wanted = IsJump(item.op)       ? OzrDataType::Integer
                               : NamesPlace(item.op) ? OzrDataType::String
                                                     : item.operand.Type();
    if (item.operand.Type() != wanted) item.damage = OzrErrors::ExecutionFailed;
}

// A distance that leads out of the code, or between two instructions, is an error of whoever jumps.
void CodeItems::FindTargets(size_t codeSize) {
    for (CodeItem& item : items_) {
        const bool isTry = item.op == Op::ExpTry;
        if (item.damage || (!isTry && !IsJump(item.op))) continue;
        const int64_t offset = int64_t(item.end) + (isTry ? item.second : item.operand).ToInteger();
        const auto found =
            std::lower_bound(items_.begin(), items_.end(), offset,
                             [](const CodeItem& each, int64_t wanted) { return each.begin < wanted; });
        if (found != items_.end() && found->begin == offset) {
            item.target = static_cast<int32_t>(found - items_.begin());
            found->isTarget = true;
        } else if (offset == int64_t(codeSize)) {
            item.target = static_cast<int32_t>(items_.size());
        }
    }
}

void CodeItems::FindChoices() {
    for (size_t i = 0; i < items_.size(); i++)
        if (items_[i].op == Op::Jref && !items_[i].damage) FindChoice(i);
}

// Behind the reference: the condition with its jump, the first part with a jump, the other one with a jump
// over a second form of all that, to which the reference leads. Code that was made otherwise runs in that
// form.
void CodeItems::FindChoice(size_t reference) {
    const auto isJumpTo = [&](int32_t index, int32_t target) {
        return index > int32_t(reference) && index < int32_t(items_.size()) &&
               items_[size_t(index)].op == Op::Jmp && items_[size_t(index)].target >= target;
    };
    const int32_t second = items_[reference].target, end = second - 1;
    if (!isJumpTo(end, second)) return;
    int32_t begin = int32_t(reference) + 1;
    while (begin < end && items_[size_t(begin)].op != Op::Jne) {
        const CodeItem& item = items_[size_t(begin)];
        const bool isInner = item.op == Op::Jref && isJumpTo(item.target - 1, item.target);
        begin = isInner ? items_[size_t(item.target) - 1].target : begin + 1;
    }
    if (begin >= end) return;
    const int32_t otherwise = items_[size_t(begin)].target - 1;
    if (otherwise <= begin || otherwise >= end || !isJumpTo(otherwise, end)) return;
    items_[reference].op = Op::Nop;
    const auto mark = [&](int32_t index, CodeItem::Choice choice, int32_t target) {
        items_[size_t(index)].choice = choice;
        items_[size_t(index)].target = target;
        if (target < int32_t(items_.size())) items_[size_t(target)].isTarget = true;
    };
    mark(begin, CodeItem::Choice::Begin, otherwise);
    mark(otherwise, CodeItem::Choice::Otherwise, end);
    mark(end, CodeItem::Choice::End, items_[size_t(end)].target);
}

namespace {

// Sends what fails behind it elsewhere, and goes on itself.
bool IsGuard(const CodeItem& item) {
    return item.op == Op::ExpTry || item.choice == CodeItem::Choice::Begin ||
           item.choice == CodeItem::Choice::Otherwise;
}

} // namespace

// Before each `catch` block stands the jump that passes over it.
void CodeItems::FindHandlers() {
    struct Handler {
        int32_t begin, end;
    };
    std::vector<Handler> handlers;
    for (const CodeItem& item : items_)
        if (item.op == Op::ExpTry && item.target > 0)
            handlers.push_back({item.target, items_[size_t(item.target) - 1].target});
    for (int32_t i = 0; i < int32_t(items_.size()); i++) {
        CodeItem& item = items_[size_t(i)];
        if (item.op != Op::ExpTrw) continue;
        for (const Handler& each : handlers)
            if (each.begin <= i && i < each.end) item.target = std::max(item.target, each.begin);
    }
}

bool CodeItems::Jumps(const CodeItem& item) const {
    return IsJump(item.op) && !IsGuard(item) && (item.op != Op::Jref || forBinding_) &&
           item.target != CodeItem::NoTarget;
}

bool CodeItems::Ends(const CodeItem& item) const {
    if (IsGuard(item) && !item.damage) return false;
    return item.damage || item.op == Op::ExpTrw || item.op == Op::Jmp || (item.op == Op::Jref && forBinding_);
}

// From the end to the beginning, so that a long expression is not searched anew for each variable in it.
void CodeItems::TraceWrites() {
    bool keeps = true;
    for (size_t i = items_.size(); i-- > 0;) {
        CodeItem& item = items_[i];
        if (item.op == Op::SrcEos)
            keeps = true;
        else if (item.op == Op::SetStm || item.op == Op::SetRef)
            keeps = false; // they want the variable itself
        else if (WritesVariables(item.op))
            keeps = i + 1 == items_.size() || !items_[i + 1].isResultReadHere;
        item.keepsVariables = keeps;
    }
}

// Which position was announced last when an instruction runs? Mostly it is the same on every path to it, and
// need not be stored while the code runs.
void CodeItems::TracePositions() {
    if (items_.empty()) return;
    const auto merge = [](int32_t& known, int32_t other) {
        if (other == Unknown || known == other || known == Varies) return false;
        known = known == Unknown ? other : Varies;
        return true;
    };
    for (CodeItem& item : items_) item.position = Unknown;
    items_.front().position = Varies;
    for (bool changed = true; changed;) {
        changed = false;
        int32_t position = Unknown;
        for (CodeItem& item : items_) {
            changed |= merge(item.position, position);
            position = IsPosition(item.op) ? item.operand.ToInteger() : item.position;
            if (IsGuard(item) && item.target < int32_t(items_.size()) && item.target >= 0)
                changed |= merge(items_[size_t(item.target)].position, Varies); // from wherever it fails
            if (Jumps(item) && item.target < int32_t(items_.size()))
                changed |= merge(items_[size_t(item.target)].position, position);
            if (Ends(item)) position = Unknown;
        }
    }
}

// A position that flows into such a place, and is asked for there, must be stored in the frame. A handler
// gets it from the machine.
void CodeItems::FindStoredMarks() {
    const auto isOpen = [&](int32_t index) {
        return index >= 0 && index < int32_t(items_.size()) && items_[size_t(index)].position == Varies &&
               items_[size_t(index)].isPositionRead;
    };
    for (int32_t i = 0; i < int32_t(items_.size()); i++) {
        const CodeItem& item = items_[size_t(i)];
        const int32_t position = IsPosition(item.op) ? item.operand.ToInteger() : item.position;
        const bool flows = (Jumps(item) && isOpen(item.target)) || (!Ends(item) && isOpen(i + 1));
        if (position >= 0 && flows) stored_.push_back(position);
    }
    std::sort(stored_.begin(), stored_.end());
}

bool CodeItems::IsMarkStored(const CodeItem& item) const {
    return std::binary_search(stored_.begin(), stored_.end(), item.operand.ToInteger());
}

template <class Reads, class Keeps>
void CodeItems::TraceReads(bool CodeItem::* isRead, bool atEnd, Reads reads, Keeps keeps) {
    const auto readAt = [&](int32_t index) {
        return index >= int32_t(items_.size()) ? atEnd : items_[size_t(index)].*isRead;
    };
    for (bool changed = true; changed;) {
        changed = false;
        for (size_t i = items_.size(); i-- > 0;) {
            CodeItem& item = items_[i];
            if (item.*isRead) continue;
            const bool isReadLater =
                (!Ends(item) && readAt(int32_t(i) + 1)) || (Jumps(item) && readAt(item.target));
            item.*isRead = reads(item) || (keeps(item) && isReadLater);
            changed |= item.*isRead;
        }
    }
}
