// Everything that writes through a reference: assignment, the stream operator and bindings.
#include "engine/core/object/object_walkers.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/context/property_writing.h"
#include "engine/vm/machine/going_on.h"

namespace {

constexpr int valueProperty = PropertyId::Value;

// The right side of the stream operator, as the classes' operators name it.
struct StreamSource {
    const OzrObject* object = nullptr;
    std::string tag; // of a literal block

    std::string Name() const {
        return object ? object->Class().Name() + (object->IsArray() ? "[]" : "") : tag;
    }
    bool Matches(std::string_view operand) const {
        if (operand == "[]") return object && object->IsArray();
        return object ? object->IsKindOfClassName(operand) : NameKey(operand).Names(tag);
    }
};

bool AcceptsStream(const OzrOperatorEntry& entry, const OzrObject& target, const StreamSource& source) {
    const bool isForArrays = entry.className == std::string_view("[]");
    const bool matches = isForArrays ? target.IsArray() : target.IsKindOfClassName(entry.className);
    return matches && source.Matches(entry.operand);
}

} // namespace

// A literal block becomes the object that it describes, a reference what it leads to.
bool Interpreter::ReadForAssignment(OzrData& value) {
    if (value.Type() != OzrDataType::Object) {
        if (!ResolveReference(value)) return false;
        const bool isIntrinsic = value.IsReference(ReferenceKind::Property) && value.Node();
        return !isIntrinsic || ReadValue(value); // "length" and its kin would go on following their object
    }
    return BuildLiteral(context, value);
}

bool Interpreter::Assign(const OzrData& target, const OzrData& value, bool notify) {
    const bool isVariable = target.IsReference(ReferenceKind::Variable);
    if (isVariable || target.Type() == OzrDataType::Handle) {
        OzrData read = value;
        if (!ReadForAssignment(read)) return false;
        if (isVariable)
            Variable(target.Index()) = std::move(read);
        else
            target.HandleTarget() = std::move(read);
        return true;
    }
    const auto refuse = [&](int error) { return RaiseError(error), false; };
    if (!target.IsReference())
        return refuse(target.IsPlain() ? OzrErrors::ConstantAssigned : OzrErrors::AssignedToNothing);
    switch (target.Kind()) {
    case ReferenceKind::Object:
    case ReferenceKind::Property: break;
    case ReferenceKind::Method: return refuse(OzrErrors::FunctionAssigned);
    case ReferenceKind::Descriptor: return refuse(OzrErrors::ClassAssigned);
    default: return refuse(OzrErrors::AssignedToNothing);
    }
    if (!target.Node()) return refuse(OzrErrors::NoObject);
    OzrObject& object = *AsObject(target.Node());
    if (object.Class().IsFunction()) return refuse(OzrErrors::FunctionAssigned);
    return AssignProperty(object, target.IsReference(ReferenceKind::Object) ? valueProperty : target.Index(),
                          value, notify);
}

bool Interpreter::AssignProperty(OzrObject& object, int id, const OzrData& value, bool notify) {
    OzrData converted = value;
    const OzrPropertyEntry* property =
        ConvertForProperty(context, object, id, converted, PropertyWriter::Script);
    if (!property) return false;
    const auto refuse = [&](int error) { return RaiseError(error, {object.Name(), property->name}), false; };

    // Without any binding there is nobody to tell.
    OzrTriggerQueue& bindings = context.Bindings();
    const bool tells = notify && !bindings.IsEmpty();
    if (tells) bindings.End(object, id);
    std::optional<IOzrBindings::ChangeScope> changes;
    if (tells) changes.emplace(bindings);
    const auto set = [&](OzrObject& each) { return each.SetProperty(id, converted, false); };
    if (!set(object)) return context.Errors().IsClear() && refuse(OzrErrors::NotWritten);
    if (object.isTemporary) TellOfLostChange(object);
    if (notify && !ForEachElement(object, set)) return refuse(OzrErrors::NotWritten);
    if (changes) changes->Finish();
    context.RequestSync();
    return true;
}

// Nothing will ever read what was written into the object that stands for a plain value.
void Interpreter::TellOfLostChange(const OzrObject& temporary) {
    ForgetBox(temporary);
    if (context.HasDebugger()) TellDebugger("Temporary " + temporary.Class().Name() + " object was updated");
}

namespace {

StreamSource SourceOf(const OzrData& operand) {
    if (operand.IsReference(ReferenceKind::Object) && operand.Node()) return {AsObject(operand.Node()), {}};
    if (operand.Type() == OzrDataType::Object) return {nullptr, LiteralTag(operand)};
    return {};
}

} // namespace

bool Interpreter::ApplyStreamOperator(const OzrData& target, const OzrData& right) {
    const auto refuse = [&](int error, MessageArguments texts = {}) {
        return RaiseError(error, texts), false;
    };
    OzrData left = target;
    if (!ResolveReference(left)) return false;
    if (!left.IsReference(ReferenceKind::Object)) return refuse(OzrErrors::NotChangeable);
    if (!left.Node() || AsObject(left.Node())->Class().IsFunction()) return refuse(OzrErrors::NoObject);
    OzrObject& object = *AsObject(left.Node());

    OzrData operand = right;
    if (operand.IsReference(ReferenceKind::Variable)) operand = OzrData(Variable(operand.Index()));
    const StreamSource source = SourceOf(operand);
    if (source.object ? source.object->Class().IsFunction() : source.tag.empty())
        return refuse(OzrErrors::StreamOfNoObject);

    const OzrOperatorEntry* entry = nullptr;
    context.Classes().ForEachOperator(OperatorCode::Stream, [&](const OzrOperatorEntry& each) {
        if (AcceptsStream(each, object, source)) entry = &each;
        return entry != nullptr;
    });
    if (!entry)
        return refuse(OzrErrors::NoStreamOperator,
                      {object.Class().Name() + (object.IsArray() ? "[]" : ""), source.Name()});

    OzrTriggerQueue& bindings = context.Bindings();
    IOzrBindings::ChangeScope changes(bindings);
    const bool isDone = entry->function(context, *entry, object, operand, result);
    if (!isDone && context.Errors().IsClear())
        refuse(OzrErrors::StreamFailed, {entry->className, entry->operand});
    context.RequestSync(&object);
    if (!isDone) return false;
    bindings.NotifyChange(object, IOzrBindings::AllProperties);
    changes.Finish();
    return true;
}

namespace {

// The error of binding something to that target, or 0.
int BindingTargetError(const OzrData& target) {
    if (target.IsReference(ReferenceKind::Method)) return OzrErrors::FunctionBound;
    if (target.IsReference(ReferenceKind::Variable)) return OzrErrors::VariableBound;
    if (!target.IsReference(ReferenceKind::Property) && !target.IsReference(ReferenceKind::Object))
        return OzrErrors::NoObjectBound;
    if (!target.Node()) return OzrErrors::NoObject;
    return AsObject(target.Node())->Class().IsFunction() ? OzrErrors::FunctionBound : 0;
}

} // namespace

bool Interpreter::Bind(const OzrData& target, const OzrData& value) {
    if (value.Type() != OzrDataType::Bytecode) return Assign(target, value, true);
    if (const int error = BindingTargetError(target)) return RaiseError(error), false;
    OzrObject& object = *AsObject(target.Node());
    const int property = target.IsReference(ReferenceKind::Property) ? target.Index() : valueProperty;
    OzrObject* self = This();
    const OzrPackageDescriptor* package = self ? nullptr : frame->Self().Package();
    if (package && context.Global()) self = AsObject(context.Global()->FindChild(package->name));
    return context.Bindings().Bind({NodeRef(self ? self : &object), NodeRef(&object), property, value,
                                    SharedSymbols(), std::string(frame->SourceUrl())});
}

// Only bindings ask what changes in an object, and only arrays pass a value on. A folded object is not in the
// tree: nobody asks at all.
bool Interpreter::Store(const MemberPlace& place, const OzrData& value) {
    if (!place.object) return false;
    OzrObject& object = *place.object;
    if (place.field >= 0) return object.SetValueInField(place.field, value);
    const bool isAlone = object.Kind() == NodeKind::Plain && !object.isTemporary;
    if (!isAlone || context.Bindings().MayConcern(object) || !object.SetPlainValue(value)) return false;
    context.RequestSync();
    return true;
}

namespace Instructions {

namespace {

Next SetStream(Interpreter& in, const Instruction& i) {
    const OzrData target = in.Pop();
    OzrData right = in.Pop();
    if (!Interpreter::IsWritable(target)) return in.Fail(OzrErrors::NotChangeable);
    if (!in.ResolveReference(right) || !in.ApplyStreamOperator(target, right)) return nullptr;
    in.result = target;
    return &i + 1;
}

Next SetReference(Interpreter& in, const Instruction& i) {
    const OzrData target = in.Pop();
    OzrData value = in.Pop();
    if (!Interpreter::IsWritable(target)) return in.Fail(OzrErrors::NotChangeable);
    if (!in.Bind(target, value)) return nullptr;
    in.result = std::move(value);
    return &i + 1;
}

bool StorePlain(Interpreter& in, const Instruction& i, const OzrLookupAnswer& target) {
    const OzrData* const value = in.LookAtPlain(i.leftFrom, i.left);
    if (!value) return false;
    OzrObject& object = *AsObject(target.Node());
    const bool isStored = target.kind == ReferenceKind::Member ? object.SetFieldValue(target.index, *value)
                                                               : in.Store({&object}, *value);
    if (isStored) in.Drop(i.leftFrom == From::Stack);
    return isStored;
}

// Where the name meant a number last time. False: that has to be looked for.
bool StoreKnown(Interpreter& in, const OzrvmSymbol& symbol, const OzrData& number) {
    OzrObject* const self = Interpreter::ObjectIn(in.frame->Self());
    const OzrvmSymbol::Member* const member = self ? in.Remembered(*self, symbol.member) : nullptr;
    if (!member) return false;
    if (member->child) return in.Store({member->child}, number);
    OzrData* const place = self->NumberInField(member->field);
    if (place) place->PutNumberOf(number);
    return place;
}

// To an object or field with that name. False: it is done the long way.
bool SetNamed(Interpreter& in, const Instruction& i, bool& isDone) {
    const OzrLookupAnswer target = in.LookupFromThis(in.Symbol(i.right.name.symbol));
    if (target.kind != ReferenceKind::Object && target.kind != ReferenceKind::Member) return false;
    isDone = true;
    if (StorePlain(in, i, target)) {
        if (in.WantsResult(i)) target.Store(in.result);
        return true;
    }
    OzrObject& object = in.ObjectOf(target);
    if (in.WantsResult(i) || object.Class().IsFunction()) return false;
    OzrData value = in.Take(i.leftFrom, i.left);
    isDone = in.ResolveReference(value) && in.AssignProperty(object, valueProperty, value, true);
    return true;
}

// Afterwards R0 stands for the variable, so what lies in it now may move.
[[gnu::noinline]] Next SetVariableToAny(Interpreter& in, const Instruction& i) {
    OzrData value = i.leftFrom == From::Result     ? std::move(in.result)
                    : i.leftFrom == From::Variable ? in.locals[i.left.slot]
                                                   : in.Take(i.leftFrom, i.left);
    const bool isReady = Interpreter::IsValue(value) || value.IsReference(ReferenceKind::Object);
    if (!isReady && !in.ReadForAssignment(value)) return nullptr;
    in.locals[i.number] = std::move(value);
    return &i + 1;
}

} // namespace

Next SetVariable(Interpreter& in, const Instruction& i) {
    const OzrData* number = in.NumberAt(i.leftFrom, i.left);
    OzrData& variable = in.locals[i.number];
    if (!number || variable.IsCounted()) return SetVariableToAny(in, i);
    variable.Put(*number);
    return GoOn(in, i);
}

namespace {

[[gnu::noinline]] Next SetAnyValue(Interpreter& in, const Instruction& i) {
    bool isDone = false;
    if (i.rightFrom == From::Name && SetNamed(in, i, isDone)) return isDone ? &i + 1 : nullptr;
    OzrData target = in.Take(i.rightFrom, i.right);
    OzrData value = in.Take(i.leftFrom, i.left);
    if (!Interpreter::IsWritable(target)) return in.Fail(OzrErrors::NotChangeable);
    if (!in.ResolveReference(value) || !in.Assign(target, value, true)) return nullptr;
    in.result = std::move(target);
    return &i + 1;
}

} // namespace

Next SetValue(Interpreter& in, const Instruction& i) {
    const OzrData* const value = in.NumberAt(i.leftFrom, i.left);
    const bool isUsual = value && i.rightFrom == From::Name && !in.WantsResult(i);
    if (!isUsual || !StoreKnown(in, in.Symbol(i.right.name.symbol), *value)) return SetAnyValue(in, i);
    return GoOn(in, i);
}

InstructionHandler PlainAssignment(Op op) {
    return op == Op::SetStm ? SetStream : op == Op::SetRef ? SetReference : nullptr;
}

} // namespace Instructions
