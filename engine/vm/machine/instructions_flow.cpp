// Stack, registers, jumps, exceptions, the ends of statements and frames.
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/context/property_writing.h"
#include "engine/vm/machine/going_on.h"

namespace Instructions {

namespace {

[[gnu::noinline]] Next PushAny(Interpreter& in, const Instruction& i) {
    in.Push(in.Take(i.leftFrom, i.left));
    return &i + 1;
}

[[gnu::noinline]] Next PushAnyArgument(Interpreter& in, const Instruction& i) {
    if (i.leftFrom == From::Name) return PushAny(in, i);
    const OzrData& value = in.Look(i.leftFrom, i.left);
    const bool isValue = i.leftFrom != From::Variable || value.IsReference(ReferenceKind::Object) ||
                         (value.IsPlain() && !value.IsUndefined() && !value.IsNull());
    if (!isValue) return PushAny(in, i);
    in.Push(value);
    return &i + 1;
}

[[gnu::noinline]] Next PushTaken(Interpreter& in, const Instruction& i) {
    in.Push(std::move(in.result));
    return &i + 1;
}

Next PushPlain(Interpreter& in, const Instruction& i, const OzrData& value) {
    in.top->Put(value);
    in.HoldPushed();
    return GoTo(in, &i + 1);
}

} // namespace

Next Push(Interpreter& in, const Instruction& i) {
    if (i.leftFrom == From::Result && !in.result.IsCounted()) return PushPlain(in, i, in.result);
    return PushAny(in, i);
}

// The call that follows would read the variable now anyway; only what it treats in its own way goes there as
// a reference.
Next PushArgument(Interpreter& in, const Instruction& i) {
    const OzrData* number = in.NumberAt(i.leftFrom, i.left);
    return number ? PushPlain(in, i, *number) : PushAnyArgument(in, i);
}

Next PushLast(Interpreter& in, const Instruction& i) {
    return in.result.IsCounted() ? PushTaken(in, i) : PushPlain(in, i, in.result);
}

Next LoadResult(Interpreter& in, const Instruction& i) {
    in.result = in.Take(i.leftFrom, i.left);
    return &i + 1;
}

Next LoadValue(Interpreter& in, const Instruction& i) {
    if (i.leftFrom == From::Result && Interpreter::IsValue(in.result)) return &i + 1;
    if (i.leftFrom == From::Variable && in.locals[i.left.slot].IsPlain()) {
        in.result = in.locals[i.left.slot];
        return &i + 1;
    }
    OzrData value = in.Take(i.leftFrom, i.left);
    const bool isBlock = value.Type() == OzrDataType::Object;
    if (isBlock ? !BuildLiteral(in.context, value) : !in.ResolveReference(value)) return nullptr;
    in.result = std::move(value);
    return &i + 1;
}

Next SetSelf(Interpreter& in, const Instruction& i) {
    in.frame->SetSelf(in.Take(i.leftFrom, i.left));
    return &i + 1;
}

Next GetVariable(Interpreter& in, const Instruction& i) {
    const int32_t slot = in.Take(i.leftFrom, i.left).ToInteger();
    in.Variable(slot);
    in.result.SetVariable(slot);
    return &i + 1;
}

Next ClearVariable(Interpreter& in, const Instruction& i) {
    in.Variable(i.number).SetNull();
    return &i + 1;
}

Next Link(Interpreter& in, const Instruction& i) {
    OzrCallFrame& frame = *in.frame;
    OzrData former;
    former.SetInteger(static_cast<int32_t>(frame.locals - frame.bottom));
    OzrData* const base = in.top;
    in.Push(std::move(former));
    for (int32_t left = i.number; left > 0; left--) in.Push(OzrData());
    in.CutStack(std::max(frame.bottom, base + 1 + i.number));
    in.locals = frame.locals = base;
    return &i + 1;
}

Next Unlink(Interpreter& in, const Instruction& i) {
    OzrCallFrame& frame = *in.frame;
    if (in.result.IsReference(ReferenceKind::Variable) && !in.ResolveReference(in.result)) return nullptr;
    in.CutStack(in.locals + 1);
    const int32_t former = in.Pop().ToInteger();
    if (former < 0 || former > in.top - frame.bottom) return in.Fail(OzrErrors::StackFailed, {"link"});
    in.locals = frame.locals = frame.bottom + former;
    return &i + 1;
}

Next Leave(Interpreter& in, const Instruction&) {
    return in.LeaveFrame();
}

Next Jump(Interpreter& in, const Instruction& i) {
    return GoThere(in, i);
}

// Nobody sees the ends of statements that are passed over when nothing asks for attention.
Next JumpToEnd(Interpreter& in, const Instruction& i) {
    if (in.NeedsAttention()) [[unlikely]]
        return &i + i.number;
    return in.LeaveFrame();
}

namespace {

[[gnu::noinline]] Next ReturnAny(Interpreter& in, const Instruction& i) {
    const bool isField = i.leftFrom == From::Name && in.frame->wanted != ResultWanted::Any;
    if (const OzrData* const value = isField ? in.LookAtPlain(i.leftFrom, i.left) : nullptr) {
        in.result = OzrData(*value);
        return JumpToEnd(in, (&i)[1]);
    }
    if (i.leftFrom == From::Variable && !in.NeedsAttention()) { // nobody sees the variable again
        OzrData& variable = in.locals[i.left.slot];
        if (Interpreter::IsValue(variable) || variable.IsReference(ReferenceKind::Object)) {
            in.result = std::move(variable);
            return in.LeaveFrame();
        }
    }
    const Next jump = LoadValue(in, i);
    return jump ? JumpToEnd(in, *jump) : nullptr;
}

} // namespace

// Of what a name means the caller may want a reference.
Next ReturnValue(Interpreter& in, const Instruction& i) {
    const bool isRead = i.leftFrom != From::Name || in.frame->wanted != ResultWanted::Any;
    const OzrData* number = isRead ? in.LookAtNumber(i.leftFrom, i.left) : nullptr;
    if (!number || in.result.IsCounted()) return ReturnAny(in, i);
    in.result.Put(*number);
    return JumpToEnd(in, (&i)[1]);
}

// Leaving a `try` block by a jump ends its protection.
Next JumpFromTry(Interpreter& in, const Instruction& i) {
    const Next target = &i + i.number;
    while (in.tries.size() > in.frame->firstTry) {
        const OzrTryEntry& last = in.tries.back();
        if (last.start <= target && target <= last.handler) break;
        in.tries.pop_back();
    }
    return target;
}

namespace {

[[gnu::noinline]] Next JumpIfRead(Interpreter& in, const Instruction& i) {
    bool truth = false;
    if (i.leftFrom == From::Name) {
        OzrData value;
        OzrObject* list = nullptr;
        if (!in.TakeOperand(i.leftFrom, i.left, value, &list)) return nullptr;
        truth = list ? !list->BeginningOfValue(1)->empty() : value.ToBoolean();
    } else if (!in.ReadBoolean(in.Look(i.leftFrom, i.left), truth)) {
        return nullptr;
    }
    return truth == i.condition ? &i + i.number : &i + 1;
}

} // namespace

Next JumpIf(Interpreter& in, const Instruction& i) {
    if (i.leftFrom == From::Name) return JumpIfRead(in, i);
    const OzrData& value = in.Look(i.leftFrom, i.left);
    if (!value.IsPlain()) return JumpIfRead(in, i);
    return value.ToBoolean() == i.condition ? GoThere(in, i) : GoOn(in, i);
}

// A block that runs again without having been left, in a loop, has its entry already.
Next PushTry(Interpreter& in, const Instruction& i) {
    const Next start = &i + 1;
    OzrTryEntry entry{start, &i + i.number, in.top, in.locals, &in.Variable(i.left.slot), in.frame->Self()};
    for (size_t each = in.frame->firstTry; each < in.tries.size(); each++) {
        if (in.tries[each].start != start) continue;
        in.tries.resize(each);
        break;
    }
    in.tries.push_back(std::move(entry));
    in.frame->isSimple = false;
    return start;
}

namespace {

Next GuardPart(Interpreter& in, const Instruction& i) {
    in.tries.push_back({&i + 1, &i + i.number, in.top, in.locals, nullptr, in.frame->Self()});
    return &i + 1;
}

} // namespace

// "?:" in a binding. On the stack come the condition and the two parts, or what went wrong in them.
Next BeginChoice(Interpreter& in, const Instruction& i) {
    bool truth = false;
    in.TellBinding(in.result);
    if (!in.ReadBoolean(in.result, truth)) return nullptr;
    in.Push(OzrData::OfInteger(truth));
    return GuardPart(in, i);
}

Next BeginOtherPart(Interpreter& in, const Instruction& i) {
    in.tries.pop_back();
    return GuardPart(in, i);
}

Next EndChoice(Interpreter& in, const Instruction& i) {
    in.tries.pop_back();
    OzrData otherwise = in.Pop(), then = in.Pop();
    OzrData& chosen = in.Pop().Integer() ? then : otherwise;
    in.TellBinding(then);
    in.TellBinding(otherwise);
    if (Interpreter::IsFailure(chosen))
        return in.context.Errors().SetException(*AsObject(chosen.Node())), nullptr;
    in.Push(std::move(chosen));
    return &i + i.number;
}

Next StatementEnd(Interpreter& in, const Instruction& i) {
    if (in.NeedsAttention()) [[unlikely]]
        return in.AtStatementEnd(i);
    return GoTo(in, &i + 1 + i.ends);
}

Next StorePosition(Interpreter& in, const Instruction& i) {
    in.frame->offset = i.number;
    return &i + 1;
}

Next SetSourceUrl(Interpreter& in, const Instruction& i) {
    in.frame->Use().sourceUrl = i.left.constant->Text();
    return &i + 1;
}

Next SetResourceId(Interpreter& in, const Instruction& i) {
    in.frame->Use().resourceId = i.left.constant->Text();
    return &i + 1;
}

Next ReportDamage(Interpreter& in, const Instruction& i) {
    const CodeStream::Damage& damage = in.frame->stream->damages[static_cast<size_t>(i.number)];
    if (damage.error == OzrErrors::WrongCode || damage.error == OzrErrors::UnknownInstruction) {
        in.MakeUncatchable();
        return in.Fail(damage.error, {damage.value});
    }
    return damage.name.empty() ? nullptr : in.Fail(damage.error, {damage.name});
}

Next RefuseInBinding(Interpreter& in, const Instruction& i) {
    return in.Fail(i.number);
}

namespace {

Next PushRegister1(Interpreter& in, const Instruction& i) {
    in.Push(in.frame->Look().register1);
    return &i + 1;
}
Next PopRegister1(Interpreter& in, const Instruction& i) {
    in.frame->Use().register1 = in.Pop();
    return &i + 1;
}
Next ResultToRegister1(Interpreter& in, const Instruction& i) {
    in.frame->Use().register1 = in.result;
    return &i + 1;
}
Next Register1ToResult(Interpreter& in, const Instruction& i) {
    in.result = in.frame->Look().register1;
    return &i + 1;
}

Next GetRoot(Interpreter& in, const Instruction& i) {
    in.result.SetReference(in.context.Root());
    return &i + 1;
}

void SetWhereThrown(OzrObject& exception, bool isNew, const SourcePosition& position) {
    const auto set = [&](int id, const OzrData& value) {
        OzrPropertySlot* const slot = exception.GetPropertyEntry(id);
        if (slot && isNew)
            slot->value = value; // nobody depends on it yet
        else if (slot)
            exception.SetProperty(id, value, false);
    };
    OzrData value;
    set(PropertyId::ExceptionResourceId, value.AssignText(position.resourceId));
    set(PropertyId::ExceptionSourceUrl, value.AssignText(position.url));
    set(PropertyId::ExceptionSourceOffset, value.AssignInt(position.offset));
}

// Without a value: what the `catch` block around it handles, again.
Next Throw(Interpreter& in, const Instruction& i) {
    OzrData thrown;
    if (in.Pop().ToInteger() != 0) {
        thrown = in.Pop();
    } else {
        for (const HandledError& each : in.frame->Look().handled)
            if (each.handler == &i + i.number) thrown = each.exception;
        if (!thrown.IsReference()) return in.Fail(OzrErrors::NothingToThrow);
    }
    if (!in.ResolveReference(thrown)) return in.Fail(OzrErrors::InvalidObject);
    NodeRef<OzrObject> exception;
    const bool isNew = !thrown.IsReference(ReferenceKind::Object) || !thrown.Node();
    if (!isNew) {
        exception = NodeRef<OzrObject>(AsObject(thrown.Node()));
    } else {
        if (!in.context.ToString(thrown)) return nullptr;
        exception = NodeRef<OzrObject>::Adopt(in.context.Objects().CreateObjectByClassName("Exception", {}));
        if (!exception) return nullptr;
        exception->GetPropertyEntry(PropertyId::Value)->value = std::move(thrown);
    }
    SetWhereThrown(*exception, isNew, in.Position());
    in.context.Errors().SetException(*exception);
    return nullptr;
}

// The names that the code refers to by number, from here on.
Next DefineSymbols(Interpreter& in, const Instruction& i) {
    std::vector<OzrvmSymbol> symbols;
    for (const std::string& name : in.frame->stream->symbolLists[static_cast<size_t>(i.number)])
        symbols.emplace_back(name);
    const OzrMachine* remembering = in.frame->prepared->head.isPlain ? nullptr : &in.machine;
    auto table = std::make_shared<OzrvmSymbolTable>(remembering, std::move(symbols),
                                                    in.frame->symbols ? in.frame->symbols->Origin() : "");
    in.frame->symbols = table.get();
    in.frame->Use().ownSymbols = std::move(table);
    return &i + 1;
}

} // namespace

InstructionHandler PlainFlow(Op op) {
    switch (op) {
    case Op::DefSym: return DefineSymbols;
    case Op::PshR1: return PushRegister1;
    case Op::PopR1: return PopRegister1;
    case Op::MvrR1R0: return Register1ToResult;
    case Op::MvrR0R1: return ResultToRegister1;
    case Op::GetRoot: return GetRoot;
    case Op::Link: return Link;
    case Op::Unlink: return Unlink;
    case Op::ExpTrw: return Throw;
    case Op::SrcRes: return SetSourceUrl;
    case Op::SrcRid: return SetResourceId;
    default: return nullptr;
    }
}

} // namespace Instructions
