// What names and members designate: a reference, or at once the value, where that is all that the next
// instructions want.
#include "engine/core/classes/targets_with.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/machine/going_on.h"
#include "engine/vm/machine/value_resolution.h"

namespace {

OzrLookupAnswer AnswerOf(const OzrData& reference) {
    const void* target = reference.Kind() == ReferenceKind::StaticMethod
                             ? static_cast<const void*>(reference.Class())
                             : reference.Node();
    return target ? OzrLookupAnswer{reference.Kind(), reference.Index(), target} : OzrLookupAnswer{};
}

OzrLookupAnswer FindMember(const OzrObjectManager& objects, OzrObject& object, const NameKey& name) {
    if (!object.Layout()) return AnswerOf(objects.ResolveMember(object, name));
    const int32_t member = object.Layout()->Find(name);
    if (member >= 0) return {ReferenceKind::Member, member, static_cast<OzrNode*>(&object)};
    return AnswerOf(objects.ResolveClassMember(object, name));
}

OzrLookupAnswer ObjectAnswer(const OzrObject* object) {
    return {ReferenceKind::Object, 0, static_cast<const OzrNode*>(object)};
}

// What a class offers by itself.
OzrData MemberOfClass(const OzrClassDescriptor& owner, const OzrvmSymbol& symbol, uint16_t apiWord) {
    static const NameKey names[] = {"Name", "DataType", "Class"}, className = "ClassName";
    const auto is = [&](const NameKey& name) { return name.Names(symbol.name, symbol.hash); };
    OzrData member;
    if (const OzrConstantEntry* constant = owner.FindConstant(symbol.Key()))
        return OzrClassManager::MakeConstantValue(*constant);
    if (const OzrMethodEntry* method = owner.FindStaticMethod(symbol.Key()))
        member.SetStaticMethod(&owner, method->id);
    else if (is(names[0]) || is(names[1]) || is(names[2]) ||
             (is(className) && TargetsWith::classNameMember.Holds(apiWord)))
        member.SetString(owner.Name());
    else
        member.SetReference(nullptr);
    return member;
}

// The object whose members are asked for; what is no object yet becomes one.
class Base {
public:
    enum class State { Failed, Ready, Done };

    Base(Interpreter& in, const OzrvmSymbol& symbol, OzrData value, OzrData& output)
        : in_(in), symbol_(symbol), value_(std::move(value)), output_(output) {}

    // Done: the output is there already.
    State Prepare() {
        if (value_.IsReference(ReferenceKind::Variable)) value_ = OzrData(in_.Variable(value_.Index()));
        if (value_.Type() == OzrDataType::Handle) value_ = OzrData(value_.HandleTarget());
        if (value_.IsReference(ReferenceKind::Property) && value_.Node()) {
            OzrData read;
            in_.TellBinding(value_);
            if (!ReadMember(*AsObject(value_.Node()), value_.Index(), read)) return State::Failed;
            value_ = std::move(read);
        }
        if (IsBoxed(value_.Type()))
            if (const NodeRef<OzrObject> box = in_.Box(value_)) value_.SetReference(box.get());
        return value_.IsReference(ReferenceKind::Descriptor) ? PrepareDescriptor() : State::Ready;
    }

    bool IsNullReference() const { return value_.IsReference() && !value_.Node(); }
    OzrObject* Object() const {
        const bool hasObject = value_.IsReference() && value_.Kind() != ReferenceKind::StaticMethod;
        return hasObject ? AsObject(value_.Node()) : nullptr;
    }

private:
    State PrepareDescriptor() {
        if (const OzrPackageDescriptor* package = value_.Package()) {
            const OzrObject* global = in_.context.Global();
            if (OzrNode* declarations = global ? global->FindChild(package->name) : nullptr) {
                value_.SetReference(declarations);
                return State::Ready;
            }
        } else if (const OzrClassDescriptor* owner = value_.Class()) {
            output_ = MemberOfClass(*owner, symbol_, in_.context.Classes().ApiWord());
            return State::Done;
        }
        output_.SetReference(nullptr);
        return State::Done;
    }

    Interpreter& in_;
    const OzrvmSymbol& symbol_;
    OzrData value_;
    OzrData& output_;
};

} // namespace

void Interpreter::ThrowNoSymbols() const {
    throw OzrException("machine: no symbols", {}, 0, "OZR", OzrErrors::StackFailed, "symbol");
}

std::shared_ptr<const OzrvmSymbolTable> Interpreter::SharedSymbols() const {
    return frame->symbols ? frame->symbols->shared_from_this() : nullptr;
}

OzrObject* Interpreter::This() const {
    const OzrData& self = frame->Self();
    if (self.IsReference(ReferenceKind::Object)) return AsObject(self.Node());
    if (!self.IsReference(ReferenceKind::Variable)) return nullptr;
    const OzrData& held = Variable(self.Index());
    return held.IsReference(ReferenceKind::Object) ? AsObject(held.Node()) : nullptr;
}

OzrLookupAnswer Interpreter::SeekMember(OzrObject& object, const OzrvmSymbol& symbol) {
    OzrLookupAnswer answer = FindMember(context.Objects(), object, symbol.Key());
    if (!answer.IsFound())
        if (const OzrConstantEntry* constant = object.Class().FindConstant(symbol.Key()))
            answer = {ReferenceKind::Constant, 0, constant};
    if (frame->symbols->IsOwnedBy(&machine)) symbol.members.Store(object, answer);
    return answer;
}

OzrLookupAnswer Interpreter::SeekAround(OzrObject* scope, const OzrvmSymbol& symbol) {
    if (!frame->symbols->IsOwnedBy(&machine)) return FindAround(scope, symbol);
    if (scope) scope->RememberNamesAround();
    const Shape last = lastShape.load(std::memory_order_acquire); // first: what changes meanwhile counts
    symbol.around = {scope, last, FindAround(scope, symbol)};
    return symbol.around.answer;
}

// Objects around the scope by their names, what is global, and classes.
OzrLookupAnswer Interpreter::FindAround(OzrObject* scope, const OzrvmSymbol& symbol) {
    const NameKey name = symbol.Key();
    for (OzrObject* each = scope; each; each = each->ParentObject())
        if (each->IsNamed(name)) return ObjectAnswer(each);
    OzrObject* global = context.Global();
    if (!global) return {};
    const bool isOwn = frame->symbols->IsOwnedBy(&machine);
    OzrLookupAnswer answer;
    if (!isOwn || !symbol.globals.Find(*global, answer)) {
        OzrObject* child = context.Objects().FindChildObject(*global, name);
        // The objects that serve the static methods of classes stand back behind these classes.
        if (child && !child->IsNamed(child->Class().Key()))
            answer = ObjectAnswer(child);
        else if (const OzrMethodEntry* method = global->Class().FindMethod(name))
            answer = {ReferenceKind::Method, method->id, static_cast<OzrNode*>(global)};
        if (isOwn) symbol.globals.Store(*global, answer);
    }
    if (answer.IsFound()) return answer;
    const OzrClassDescriptor* found = context.Classes().FindClass(name);
    return found ? OzrLookupAnswer{ReferenceKind::Descriptor, 0, found} : OzrLookupAnswer{};
}

void Interpreter::TellDebugger(std::string_view text, int32_t position) {
    const SourcePosition running = Position();
    if (position == CodeStream::InFrame) position = running.offset;
    std::string line;
    if (!running.url.empty()) line = running.url + "[" + std::to_string(position) + "]: ";
    line.append(text).append("\n");
    context.DebugOutput(0, line);
}

// Nothing found is no error: the null reference, which reads as an empty text.
void Interpreter::SetNotFound(Instruction::Name name, const OzrObject* object, bool wasSought,
                              OzrData& output) {
    output.SetReference(nullptr);
    if ((frame->binding && wasSought) || !context.HasDebugger()) return;
    const std::string path = wasSought ? (object ? object->GetPath() : "") + "." : "";
    TellDebugger(path + Symbol(name.symbol).name + " is not found", name.position);
}

// An object that is declared there later would take the place of what was found elsewhere, or of nothing.
void Interpreter::TellBindingOfName(const OzrObject& object, const OzrvmSymbol& symbol,
                                    const OzrLookupAnswer& answer) {
    if (answer.IsMemberOf(object)) return;
    frame->binding->SeekName(object, symbol.Key());
    if (!answer.IsFound() && context.Global()) frame->binding->SeekName(*context.Global(), symbol.Key());
}

bool Interpreter::FindName(OzrData base, Instruction::Name name, NameIs what, OzrData& output) {
    const OzrvmSymbol& symbol = Symbol(name.symbol);
    Base from(*this, symbol, std::move(base), output);
    const Base::State state = from.Prepare();
    if (state != Base::State::Ready) return state == Base::State::Done;
    if (from.IsNullReference()) return SetNotFound(name, nullptr, false, output), true;
    OzrObject* object = from.Object();
    OzrLookupAnswer answer;
    if (what == NameIs::Free)
        answer = LookupName(object, symbol);
    else if (object)
        answer = LookupMember(*object, symbol);
    if (frame->binding && object) TellBindingOfName(*object, symbol, answer);
    if (answer.IsFound())
        answer.Store(output);
    else
        SetNotFound(name, object, true, output);
    return true;
}

bool Interpreter::ReadAnswer(const OzrLookupAnswer& answer, OzrData& value, OzrObject** list) {
    if (answer.kind == ReferenceKind::Member)
        if (const OzrData* plain = AsObject(answer.Node())->FieldValue(answer.index))
            return value = *plain, true;
    if (answer.kind == ReferenceKind::Object) {
        OzrObject& object = *AsObject(answer.Node());
        if (const OzrData* plain = object.PlainValue()) return value = *plain, true;
        if (list && object.BeginningOfValue(0)) return answer.Store(value), *list = &object, true;
        if (!object.GetPropertyFromScript(PropertyId::Value, value)) return false;
        if (value.IsUndefined()) value.SetString({});
        return true;
    }
    if (answer.kind == ReferenceKind::Property) {
        const OzrPropertySlot* slot = AsObject(answer.Node())->GetPropertyEntry(answer.index);
        if (slot && slot->value.IsPlain() && slot->entry->type != OzrDataType::Reference) {
            value = slot->value;
            if (value.IsUndefined()) value.SetString({});
            return true;
        }
    }
    answer.Store(value);
    return value.IsPlain() || ReadValue(value, list);
}

OzrObject& Interpreter::ObjectOf(const OzrLookupAnswer& answer) {
    OzrObject& object = *AsObject(answer.Node());
    return answer.kind == ReferenceKind::Member ? object.MakeMember(answer.index) : object;
}

OzrObject* Interpreter::SeekObject(OzrObject* self, const OzrvmSymbol& symbol) {
    const OzrLookupAnswer answer = SeekToRemember(self, symbol);
    const bool isObject = answer.kind == ReferenceKind::Object || answer.kind == ReferenceKind::Member;
    return isObject ? &ObjectOf(answer) : nullptr;
}

MemberPlace Interpreter::SeekPlace(OzrObject& object, const OzrvmSymbol& symbol) {
    if (IsOfCopies(object.GetShape())) {
        const OzrLookupAnswer answer = LookupMember(object, symbol);
        return {answer.kind == ReferenceKind::Object ? AsObject(answer.Node()) : nullptr};
    }
    if (object.Kind() == NodeKind::Element) return {context.Objects().FindChildObject(object, symbol.Key())};
    RememberMember(object, symbol, LookupMember(object, symbol));
    return KnownPlace(object, symbol);
}

const OzrData* Interpreter::SeekNumber(OzrObject* self, const OzrvmSymbol& symbol) {
    if (const OzrData* const known = self ? KnownPlace(*self, symbol).Value() : nullptr)
        return known->IsNumber() ? known : nullptr;
    return NumberOf(SeekToRemember(self, symbol));
}

OzrLookupAnswer Interpreter::SeekToRemember(OzrObject* self, const OzrvmSymbol& symbol) {
    if (!self) return {};
    const OzrLookupAnswer answer = LookupName(self, symbol);
    RememberMember(*self, symbol, answer);
    return answer;
}

// What lies around the object may change while its shape stays, and copies have children of their own.
bool Interpreter::IsWorthRemembering(const OzrObject& object, const OzrLookupAnswer& answer) const {
    return answer.IsMemberOf(object) && !IsOfCopies(object.GetShape()) && frame->symbols->IsOwnedBy(&machine);
}

void Interpreter::RememberMember(const OzrObject& object, const OzrvmSymbol& symbol,
                                 const OzrLookupAnswer& answer) {
    if (!IsWorthRemembering(object, answer)) return;
    if (answer.kind == ReferenceKind::Object) {
        symbol.member.Store(object.GetShape(), {AsObject(answer.Node()), 0});
    } else if (const ObjectLayout::Member& member = object.Layout()->Members()[size_t(answer.index)];
               member.fieldClass) {
        symbol.member.Store(object.GetShape(), {nullptr, member.field});
    }
}

namespace Instructions {

namespace {

// object.name = value or object.name += value, all in one; the next instruction is the assignment or change.
// False: it is done the long way.
[[gnu::noinline]] bool StoreMember(Interpreter& in, const Instruction& i, OzrObject& object) {
    const Instruction& set = (&i)[1];
    const MemberPlace place = in.PlaceOf(object, in.Symbol(i.number));
    if (set.run == SetValue) {
        const OzrData* const given = GivenValue(in, set, place.Value());
        if (!given || !in.Store(place, *given)) return false;
    } else {
        OzrData changed;
        if (!NewValue(in, set, place.Value(), changed) || !in.Store(place, changed)) return false;
    }
    if (set.leftFrom == From::Stack) in.Drop(1);
    return true;
}

// Mostly a number takes the place of another one in a folded object.
[[gnu::noinline]] bool StoreNumber(Interpreter& in, const Instruction& i, OzrObject& object) {
    const Instruction& set = (&i)[1];
    const OzrvmSymbol::Member* const member = in.Remembered(object, in.Symbol(i.number).member);
    if (!member || member->child || set.run != SetValue || set.leftFrom == From::Name) return false;
    const OzrData& value = in.Look(set.leftFrom, set.left);
    const bool isNumber = value.IsNumber() && !in.WantsResult(set);
    OzrData* const held = isNumber ? object.NumberInField(member->field) : nullptr;
    if (!held) return false;
    held->PutNumberOf(value);
    in.top -= set.leftFrom == From::Stack;
    return true;
}

// instanceof
Next IsOf(Interpreter& in, const Instruction& i) {
    const OzrvmSymbol& symbol = in.Symbol(in.Pop().ToInteger());
    OzrData value = in.Pop();
    in.TellBinding(value);
    if (!in.ResolveReference(value)) return nullptr;
    const OzrClassDescriptor* wanted = in.context.Classes().FindClass(symbol.Key());
    const bool isObject = value.IsReference(ReferenceKind::Object) && value.Node();
    in.result.SetInteger(wanted && isObject && AsObject(value.Node())->IsKindOfClass(*wanted));
    return &i + 1;
}

} // namespace

Next GetNameOf(Interpreter& in, const Instruction& i) {
    const Instruction::Name name{i.number, CodeStream::InFrame};
    OzrData found;
    if (!in.FindName(in.Take(i.leftFrom, i.left), name, NameIs::Free, found)) return nullptr;
    in.result = std::move(found);
    return &i + 1;
}

namespace {

// False: it takes an object.
bool ReadOfValue(Interpreter& in, const Instruction& i, const OzrData& value) {
    OzrObject* sample = in.ClassSample(value);
    if (!sample) return false;
    const OzrLookupAnswer answer = in.LookupMember(*sample, in.Symbol(i.number));
    if (answer.kind != ReferenceKind::Property) return false;
    const OzrPropertyEntry* property = sample->Class().FindPropertyByIndex(answer.index);
    return property && property->readValue && property->readValue(in.context, value, {}, in.result);
}

// A function is called for the object that it was taken from, which may have been held by the operand only.
[[gnu::noinline]] Next FindMember(Interpreter& in, const Instruction& i) {
    const Instruction::Name name{i.number, CodeStream::InFrame};
    OzrData base = in.Take(i.leftFrom, i.left), found;
    if (!in.FindName(base, name, NameIs::Member, found)) return nullptr;
    if (i.readsValue && !in.ReadUnlessNull(found)) return nullptr;
    if (found.IsReference(ReferenceKind::Object)) in.calledObject = std::move(base);
    in.result = std::move(found);
    return &i + 1;
}

[[gnu::noinline]] Next SeekMemberOf(Interpreter& in, const Instruction& i, OzrObject* object) {
    NodeRef<OzrObject> box;
    if (!object && i.readsValue && i.leftFrom != From::Name && i.leftFrom != From::Stack)
        if (const OzrData& base = in.Look(i.leftFrom, i.left); IsBoxed(base.Type())) {
            if (ReadOfValue(in, i, base)) return &i + 1;
            box = in.Box(base);
            object = box.get();
        }
    if (object) {
        if (i.readsValue || i.readsEarly)
            if (const OzrData* value = in.PlaceOf(*object, in.Symbol(i.number)).Value())
                return in.result = OzrData(*value), &i + 1;
        const OzrLookupAnswer answer = in.LookupMember(*object, in.Symbol(i.number));
        if (answer.IsFound()) {
            OzrData found;
            OzrObject* list = nullptr;
            if (i.readsValue && !in.ReadAnswer(answer, found, &list)) return nullptr;
            if (i.readsValue && !found.IsNull()) return in.result = std::move(found), &i + 1;
            const bool isFunction = answer.IsFunction();
            answer.Store(found);
            if (i.leftFrom == From::Result && isFunction) in.calledObject = std::move(in.result);
            in.result = std::move(found);
            return &i + 1;
        }
    }
    return FindMember(in, i);
}

// Null: the member holds no text.
Next JumpByMember(Interpreter& in, const Instruction& i, OzrObject& object) {
    const Instruction& compare = (&i)[1];
    const OzrData* const held = in.PlaceOf(object, in.Symbol(i.number)).Value();
    if (!held || held->Type() != OzrDataType::String) return nullptr;
    const bool truth = held->IsEqual(*compare.right.constant) == i.condition;
    return truth == compare.condition ? There(in, compare) : Behind(in, compare);
}

} // namespace

Next CompareMember(Interpreter& in, const Instruction& i) {
    OzrObject* const object = in.LookAtObject(i.leftFrom, i.left);
    const Next next = object ? JumpByMember(in, i, *object) : nullptr;
    return next ? GoTo(in, next) : GetMember(in, i);
}

Next UseMember(Interpreter& in, const Instruction& i, OzrObject& object) {
    if (i.run == CompareMember)
        if (const Next next = JumpByMember(in, i, object)) return next;
    const OzrvmSymbol& symbol = in.Symbol(i.number);
    if (i.storesElement) return StoreMember(in, i, object) ? Behind(in, (&i)[1]) : nullptr;
    if (!i.readsValue && !i.readsEarly) return nullptr;
    const OzrData* const value = in.PlaceOf(object, symbol).Value();
    if (value) in.result = OzrData(*value);
    return value ? &i + 1 : nullptr;
}

Next GetMember(Interpreter& in, const Instruction& i) {
    OzrObject* const object = in.LookAtObject(i.leftFrom, i.left);
    if (i.storesElement && object && (StoreNumber(in, i, *object) || StoreMember(in, i, *object)))
        return GoOn(in, (&i)[1]);
    const bool isNumberWanted = object && (i.readsValue || i.readsEarly) && !in.result.IsCounted();
    const OzrData* const known = isNumberWanted ? in.KnownNumber(*object, in.Symbol(i.number)) : nullptr;
    if (!known) return SeekMemberOf(in, i, object);
    in.result.Put(*known);
    return GoTo(in, &i + 1);
}

Next GetParent(Interpreter& in, const Instruction& i) {
    OzrData value = in.Take(i.leftFrom, i.left);
    if (!in.ResolveReference(value)) return nullptr;
    if (!value.IsReference(ReferenceKind::Object)) return in.Fail(OzrErrors::ParentOfNoObject);
    in.result.SetReference(value.Node() ? value.Node()->Parent() : nullptr);
    return &i + 1;
}

InstructionHandler PlainName(Op op) {
    return op == Op::IsOf ? IsOf : nullptr;
}

} // namespace Instructions
