// Constructors of script classes, and `super`: what a derived class calls of its bases.
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/machine/instructions.h"
#include "engine/vm/machine/interpreter.h"
#include "engine/vm/machine/script_class.h"

// Of the class itself or of the nearest script class that it derives from.
OzrFunctionObject* Interpreter::FindConstructor(const OzrObject& self,
                                                const OzrClassDescriptor* first) const {
    if (self.Layout() && first == &self.Class())
        return static_cast<OzrFunctionObject*>(self.Layout()->Constructor());
    for (const OzrClassDescriptor* each = first; IsScriptClass(each); each = each->base)
        if (OzrObject* found = context.Objects().FindConstructor(self, *each))
            return static_cast<OzrFunctionObject*>(found);
    return nullptr;
}

bool Interpreter::RaiseIfNotConstructed(const OzrFunctionObject& constructor) {
    if (!std::exchange(isUnconstructed_, false)) return true;
    const OzrClassDescriptor& owner = *constructor.origin.owningClass;
    RaiseError(OzrErrors::BaseNotConstructed, {owner.Name(), owner.base ? owner.base->Name() : ""});
    return false;
}

// Base classes come first, by themselves and without arguments, unless the constructor calls them.
bool Interpreter::RunBaseConstructors(const OzrFunctionObject& constructor, OzrObject& self,
                                      bool hasArguments) {
    if (constructor.callsBaseItself) return true;
    if (OzrFunctionObject* base = FindConstructor(self, constructor.origin.owningClass->base))
        return RunConstructor(*base, self, {}) && RaiseIfNotConstructed(*base);
    return !hasArguments || Initialize(self, {});
}

bool Interpreter::RunConstructor(OzrFunctionObject& constructor, OzrObject& self,
                                 std::span<OzrData> arguments) {
    if (!RunBaseConstructors(constructor, self, !arguments.empty())) return false;
    RunRequest request = RequestFor(constructor, self, arguments);
    request.constructor =
        constructor.callsBaseItself ? ConstructorState::AwaitsBase : ConstructorState::HasBase;
    if (frame && context.HasDebugger())
        request.position = Position();
    else if (frame && !constructor.Prepared().head.sourceUrl)
        request.position.url = frame->SourceUrl();
    OzrData ignored;
    return Run(request, ignored, nullptr);
}

namespace Instructions {

namespace {

template <class Visit>
void ForEachFunction(const OzrObject& self, const NameKey& name, const Visit& visit) {
    const auto visitIfNamed = [&](OzrObject* child) {
        if (child && child->Origin() && child->IsNamed(name) && !child->IsDeleted())
            visit(static_cast<OzrFunctionObject&>(*child));
    };
    if (const ObjectLayout* layout = self.Layout()) {
        for (const ObjectLayout::Member& member : layout->Members()) visitIfNamed(member.function.get());
        return;
    }
    for (OzrNode* each = self.FindChild(name); each; each = self.FindNextNamesake(*each))
        visitIfNamed(AsObject(each));
}

// super.method(...): the nearest definition among the base classes, by a script or by the class itself.
OzrFunctionObject* FindBaseMethod(const OzrObject& self, const NameKey& name,
                                  const OzrClassDescriptor* owner) {
    const int limit = owner ? owner->depth : INT32_MAX;
    OzrFunctionObject* best = nullptr;
    ForEachFunction(self, name, [&](OzrFunctionObject& function) {
        const OzrClassDescriptor* its = function.origin.owningClass;
        if (!its || its->depth >= limit) return;
        if (!best || its->depth > best->origin.owningClass->depth) best = &function;
    });
    return best;
}

Next CallBaseMethod(Interpreter& in, const Instruction& i, OzrObject& self, const OzrClassDescriptor* owner,
                    std::string_view name, int32_t count) {
    if (OzrFunctionObject* function = FindBaseMethod(self, name, owner)) {
        if (function->origin.isConstructor) return in.Fail(OzrErrors::ConstructorCalled);
        OzrData* const arguments = in.top - count;
        if (!in.PrepareArguments({arguments, static_cast<size_t>(count)})) return nullptr;
        return in.EnterFunction(*function, &self, arguments);
    }
    const OzrMethodEntry* method = (owner ? *owner : self.Class()).FindMethod(name);
    if (!method) {
        in.RaiseError(OzrErrors::NoBaseMethod, {name});
        if (in.context.HasDebugger())
            in.TellDebugger(self.GetPath() + "." + std::string(name) + " is not found");
        return nullptr;
    }
    return CallValue(in, i, OzrData::OfReference(&self, ReferenceKind::Method, method->id), count);
}

// Runs the constructors of the base classes, once, from the frame of the one that calls them.
Next CallBaseConstructor(Interpreter& in, const Instruction& i, OzrObject& self, OzrCallFrame& caller,
                         int32_t count, bool initialisesAlways) {
    const bool isAwaited = caller.constructor == ConstructorState::AwaitsBase ||
                           caller.constructor == ConstructorState::MayLackBase;
    if (!isAwaited) return in.Fail(OzrErrors::ConstructedAlready);
    caller.constructor = ConstructorState::HasBase;
    OzrData* const arguments = in.top - count;
    const std::span<OzrData> values(arguments, static_cast<size_t>(count));
    if (!in.PrepareArguments(values)) return nullptr;
    if (OzrFunctionObject* base = in.FindConstructor(self, caller.function->origin.owningClass->base)) {
        if (!in.RunBaseConstructors(*base, self, count != 0)) return nullptr;
        return in.EnterBaseConstructor(*base, arguments);
    }
    if ((count != 0 || initialisesAlways) && !in.Initialize(self, values)) return nullptr;
    in.CutStack(arguments);
    return &i + 1;
}

bool TakeCount(Interpreter& in, int32_t& count) {
    count = std::max(in.Pop().ToInteger(), 0);
    if (in.top - in.frame->floor >= count) return true;
    in.RaiseError(OzrErrors::ArgumentsMissing);
    return false;
}

Next CallSuper(Interpreter& in, const Instruction& i) {
    OzrObject* self = in.This();
    OzrFunctionObject* function = in.frame->function;
    if (!self || !function) return in.Fail(OzrErrors::SuperOutOfPlace);
    const OzrClassDescriptor* owner = function->origin.owningClass;
    const std::string_view name = i.number < 0 ? function->Name() : in.Symbol(i.number).name;
    const bool namesBase = owner && owner->base && owner->base->Key().Names(name);
    int32_t count = 0;
    if (!function->origin.isConstructor || (i.number >= 0 && !namesBase)) {
        if (!TakeCount(in, count)) return nullptr;
        return CallBaseMethod(in, i, *self, owner, name, count);
    }
    if (!owner) return in.Fail(OzrErrors::SuperOutOfPlace);
    if (!TakeCount(in, count)) return nullptr;
    return CallBaseConstructor(in, i, *self, *in.frame, count, false);
}

Next CallSuperConstructor(Interpreter& in, const Instruction& i) {
    OzrObject* self = in.This();
    OzrFunctionObject* function = in.frame->function;
    const OzrClassDescriptor* owner = function ? function->origin.owningClass : nullptr;
    if (!self || !owner) return in.Fail(OzrErrors::SuperOutOfPlace);
    if (!in.context.Objects().FindConstructor(*self, *owner)) return in.Fail(OzrErrors::SuperOutOfPlace);
    int32_t count = 0;
    if (!TakeCount(in, count)) return nullptr;
    return CallBaseConstructor(in, i, *self, *in.frame, count, true);
}

} // namespace

InstructionHandler PlainSuper(Op op) {
    return op == Op::Supr ? CallSuper : op == Op::SuprC ? CallSuperConstructor : nullptr;
}

} // namespace Instructions
