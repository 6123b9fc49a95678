// What an index designates: elements of arrays, and what the classes' operators find.
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/machine/going_on.h"

namespace Instructions {

namespace {

std::string IndexText(const OzrData& index) {
    return "[" + index.GetText() + "] is not found";
}

Next IndexArray(Interpreter& in, const Instruction& i, OzrObject& array, OzrData index) {
    if (index.Type() != OzrDataType::Integer && !in.context.ToInteger(index)) return nullptr;
    const int32_t position = index.Integer();
    if (in.frame->binding) in.frame->binding->ReadPosition(array, position);
    OzrNode* element = position < 0 ? nullptr : array.LivingElement(static_cast<size_t>(position));
    if (!element && in.context.HasDebugger()) in.TellDebugger(array.GetPath() + IndexText(index));
    in.result = OzrData::OfReference(element);
    return &i + 1;
}

bool IsPlainOrObject(const OzrData& value) {
    return value.IsNumber() || value.Type() == OzrDataType::String ||
           value.IsReference(ReferenceKind::Object);
}

// An object that is no array answers by the operator of its class.
Next IndexObject(Interpreter& in, const Instruction& i, OzrObject& object, const OzrData& index) {
    if (object.IsArray()) return IndexArray(in, i, object, index);
    const OzrOperatorEntry* access = object.Class().indexOperator;
    if (!access) return in.Fail(OzrErrors::NotIndexable, {object.Class().Name(), object.Name()});
    OzrData element;
    if (in.frame->binding && access->pathFunction) { // what is missing stays so
        if (!access->pathFunction(in.context, *access, object, index, element)) return nullptr;
        if (element.IsNull()) element.SetHandle();
        return in.result = std::move(element), &i + 1;
    }
    if (i.readsEarly && access->readFunction) {
        if (!access->readFunction(in.context, *access, object, index, element)) return nullptr;
        if (IsPlainOrObject(element)) return in.result = std::move(element), &i + 1;
        element.SetUndefined();
    }
    if ((i.readsValue || i.readsElement) && access->readFunction) {
        if (!access->readFunction(in.context, *access, object, index, element)) return nullptr;
        OzrObject* list = nullptr;
        if (i.readsValue && !in.ReadValue(element, &list)) return nullptr;
        if (!i.readsValue || !element.IsNull()) return in.result = std::move(element), &i + 1;
    }
    if (!access->function(in.context, *access, object, index, element)) return nullptr;
    if (i.readsValue && !in.ReadUnlessNull(element)) return nullptr;
    in.result = std::move(element);
    return &i + 1;
}

// What an assignment puts somewhere. From the stack it goes there without being counted anew.
OzrData TakeGiven(Interpreter& in, const Instruction& set) {
    if (set.leftFrom == From::Stack) return std::move(in.top[-1]);
    return in.Look(set.leftFrom, set.left);
}

// array[key] = value or array[key] += value, all in one; the next instruction is the assignment or change.
// False: it is done the long way.
bool StoreElement(Interpreter& in, const Instruction& set, OzrObject& object, const OzrData& key) {
    const OzrOperatorEntry* access = object.Class().indexOperator;
    if (!access || !access->storeFunction || object.IsArray() || in.WantsResult(set)) return false;
    OzrData value;
    if (set.run == SetValue) {
        if (set.leftFrom == From::Name) return false;
        const OzrData& given = in.Look(set.leftFrom, set.left);
        if (!Interpreter::IsValue(given) && !given.IsReference(ReferenceKind::Object)) return false;
        value = given;
    } else {
        OzrData held;
        if (!access->readFunction(in.context, *access, object, key, held)) return false;
        if (!NewValue(in, set, &held, value)) return false;
    }
    if (!access->storeFunction(in.context, *access, object, key, value)) return false;
    if (set.leftFrom == From::Stack) in.Drop(1);
    return true;
}

Next StoreOrIndex(Interpreter& in, const Instruction& i, OzrObject& object, const OzrData& key) {
    if (i.storesElement && StoreElement(in, (&i)[1], object, key)) return &i + 2;
    return IndexObject(in, i, object, key);
}

// A key as it lies there, also in a field or the object that for-in gives for it. Null: it has to be taken.
const OzrData* KeyAt(Interpreter& in, const Instruction& i) {
    if (i.rightFrom == From::Stack) return nullptr;
    if (i.rightFrom == From::Name) return in.frame->binding ? nullptr : in.LookAtPlain(i.rightFrom, i.right);
    const OzrData& key = in.Look(i.rightFrom, i.right);
    if (key.IsPlain()) return &key;
    const OzrObject* const object = in.frame->binding ? nullptr : Interpreter::ObjectIn(key);
    return object ? Interpreter::ValueIn(*object) : nullptr;
}

// Where the element lies, when the object keeps plain values.
[[gnu::always_inline]] inline OzrData* PlaceIn(OzrObject& object, const OzrData& key) {
    if (object.IsArray()) return nullptr;
    const OzrOperatorEntry* const access = object.Class().indexOperator;
    return access && access->placeFunction ? access->placeFunction(object, key) : nullptr;
}

[[gnu::always_inline]] inline OzrData* PlaceOfElement(const Interpreter& in, const Instruction& i,
                                                      OzrObject& object) {
    if (i.rightFrom == From::Stack || i.rightFrom == From::Name) return nullptr;
    return PlaceIn(object, in.Look(i.rightFrom, i.right));
}

[[gnu::noinline]] void TakeElement(Interpreter& in, const OzrData& element) {
    in.result = element;
}

[[gnu::noinline]] bool ChangeElement(Interpreter& in, const Instruction& set, OzrData& element) {
    OzrData value;
    if (set.run == SetValue) {
        if (set.leftFrom == From::Name || in.WantsResult(set)) return false;
        if (!IsPlainOrObject(in.Look(set.leftFrom, set.left))) return false;
        value = TakeGiven(in, set);
    } else if (!NewValue(in, set, &element, value)) {
        return false;
    }
    std::swap(element, value); // what lay there goes last: it may lead back here
    in.Drop(set.leftFrom == From::Stack);
    return true;
}

// Stores there, or reads what lies there. Null: that takes more.
[[gnu::always_inline]] inline Next UseElement(Interpreter& in, const Instruction& i, OzrData& element) {
    if (i.storesElement) {
        const Instruction& set = (&i)[1];
        const OzrData& value = in.Look(set.leftFrom, set.left);
        const bool isNumber = set.leftFrom != From::Name && value.IsNumber() && !element.IsCounted();
        if (set.run != SetValue || !isNumber || in.WantsResult(set))
            return ChangeElement(in, set, element) ? Behind(in, set) : nullptr;
        element.Put(value);
        in.top -= set.leftFrom == From::Stack;
        return Behind(in, set);
    }
    if (element.IsNumber() && !in.result.IsCounted() && (i.readsValue || i.readsElement || i.readsEarly)) {
        in.result.Put(element);
        return &i + 1;
    }
    const bool isRead = i.readsValue ? element.IsNumber() : i.readsElement || i.readsEarly;
    if (!isRead || !(IsPlainOrObject(element) || (i.readsElement && element.IsNull()))) return nullptr;
    TakeElement(in, element);
    return &i + 1;
}

Next IndexHeld(Interpreter& in, const Instruction& i, OzrObject& object, const OzrData& key) {
    OzrData* const element = PlaceIn(object, key);
    const Next next = element ? UseElement(in, i, *element) : nullptr;
    return next ? next : StoreOrIndex(in, i, object, key);
}

[[gnu::noinline]] Next SeekIndex(Interpreter& in, const Instruction& i) {
    const OzrData* const key = KeyAt(in, i);
    if (key && i.leftFrom == From::Stack) {
        in.Require(1);
        if (Interpreter::ObjectIn(in.top[-1])) {
            const OzrData holder = in.Pop();
            return IndexHeld(in, i, *AsObject(holder.Node()), *key);
        }
    }
    if (OzrObject* const object = key ? in.LookAtObject(i.leftFrom, i.left) : nullptr) {
        const bool wasSought = i.rightFrom != From::Name && key == &in.Look(i.rightFrom, i.right); // before
        return wasSought ? StoreOrIndex(in, i, *object, *key) : IndexHeld(in, i, *object, *key);
    }
    OzrData index = in.Take(i.rightFrom, i.right);
    OzrData object = in.Take(i.leftFrom, i.left);
    if (object.IsReference(ReferenceKind::Property)) in.TellBinding(object); // it may get another list
    if (!in.ResolveReference(object)) return nullptr;
    if (object.IsReference(ReferenceKind::Descriptor)) return in.Fail(OzrErrors::NoArray, {"class"});
    if (object.IsReference(ReferenceKind::Object)) {
        in.TellBinding(index);
        // Its property is read once: what is read or stored may make the list longer.
        if (!in.ResolveReference(index)) return nullptr;
        if (object.Node()) return IndexHeld(in, i, *AsObject(object.Node()), index);
    }
    if (in.context.HasDebugger()) {
        if (!in.context.ToString(index)) return nullptr;
        in.TellDebugger(" index" + IndexText(index));
    }
    in.result.SetReference(nullptr);
    return &i + 1;
}

} // namespace

Next GetIndex(Interpreter& in, const Instruction& i) {
    OzrObject* const object = in.LookAtObject(i.leftFrom, i.left);
    OzrData* const element = object ? PlaceOfElement(in, i, *object) : nullptr;
    const Next next = element ? UseElement(in, i, *element) : nullptr;
    return next ? GoTo(in, next) : SeekIndex(in, i);
}

namespace {

// The object in an element; null when there is none, or it takes more.
OzrObject* ObjectAt(const Interpreter& in, const Instruction& i, OzrObject& object) {
    if (!object.IsArray()) {
        const OzrData* const element = PlaceOfElement(in, i, object);
        return element ? Interpreter::ObjectIn(*element) : nullptr;
    }
    const OzrData* const key = in.NumberAt(i.rightFrom, i.right);
    const bool isPosition = key && key->Type() == OzrDataType::Integer && key->Integer() >= 0;
    return isPosition ? AsObject(object.LivingElement(static_cast<size_t>(key->Integer()))) : nullptr;
}

// Null: that takes more.
Next UseObject(Interpreter& in, const Instruction& i, OzrObject& object) {
    if (i.run == GetMember || i.run == CompareMember) return UseMember(in, i, object);
    OzrData* const element = i.run == GetIndex ? PlaceOfElement(in, i, object) : nullptr;
    return element ? UseElement(in, i, *element) : nullptr;
}

[[gnu::noinline]] Next HoldAndUse(Interpreter& in, const Instruction& i, OzrObject& object) {
    in.result.SetReference(&object);
    return &i;
}

} // namespace

// Nothing happens on the way, so the objects there stay without being counted.
Next FollowIndex(Interpreter& in, const Instruction& i) {
    OzrObject* const first = in.LookAtObject(i.leftFrom, i.left);
    OzrObject* object = first ? ObjectAt(in, i, *first) : nullptr;
    if (!object) return GetIndex(in, i);
    const Instruction* at = &i + 1;
    while (at->run == FollowIndex) {
        OzrObject* const found = ObjectAt(in, *at, *object);
        if (!found) return HoldAndUse(in, *at, *object);
        object = found;
        at++;
    }
    const Next next = UseObject(in, *at, *object);
    return next ? GoTo(in, next) : HoldAndUse(in, *at, *object);
}

} // namespace Instructions
