#include "engine/classes/arrays/ozr_array_object.h"

#include "engine/classes/arrays/ozr_iterator_object.h"
#include "engine/classes/member_rows.h"
#include "engine/core/object/silent_attempt.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/core/value/ozr_exception.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/system/native_stack.h"

namespace {

enum : int {
    LengthProperty = 71,

    ToString = 31,
    Join,
    Reverse,
    Sort,
    Erase = 36,
};

constexpr OzrPropertyEntry properties[] = {
    ReadOnly("Value", PropertyId::Value, OzrDataType::String),
    ReadOnly("length", LengthProperty, OzrDataType::Integer),
};

constexpr OzrMethodEntry methods[] = {
    Reads("toString", ToString, "String"),        Reads("join", Join, "String", {0, 1}, "separator"),
    Changes("reverse", Reverse, "void"),          Changes("sort", Sort, "void"),
    Reads("erase", Erase, "void", {0, 1}, "key"),
};

bool IsCount(const OzrData& value) {
    return value.Type() == OzrDataType::Integer || value.Type() == OzrDataType::Number ||
           value.Type() == OzrDataType::Fixed;
}

// Whole numbers from 0 on, by far the most frequent keys, need no text.
template <class Visit>
bool WithKey(IOzrContext& context, const OzrData& key, const Visit& visit) {
    if (key.Type() == OzrDataType::Integer && key.Integer() >= 0 && key.Integer() < INT32_MAX)
        return visit(ArrayKey(key.Integer())), true;
    if (key.Type() == OzrDataType::String) return visit(ArrayKey(key)), true;
    OzrData text = key;
    if (!context.ToString(text)) return false;
    return visit(ArrayKey(text)), true;
}

} // namespace

bool OzrArrayObject::Initialize(std::span<OzrData> arguments) {
    if (arguments.size() == 1) {
        OzrData count = arguments[0];
        if (!ContextOf(*this).ResolveValue(count)) return false;
        if (IsCount(count)) {
            if (count.ToInteger() > 0) elements.Resize(count.ToInteger());
            return true;
        }
    }
    for (size_t i = 0; i < arguments.size(); i++) {
        if (!Context().ResolveReference(arguments[i])) return false;
        elements.Make(static_cast<int32_t>(i)).Store(arguments[i]);
    }
    return true;
}

bool OzrArrayObject::ReadProperty(int id, OzrData& value) {
    if (id == PropertyId::Value) value.SetString(JoinElements(","));
    if (id == LengthProperty) value.SetInteger(elements.Length());
    return true;
}

bool OzrArrayObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    switch (id) {
    case ToString: result.SetString(JoinElements(",")); return true;
    case Join:
        if (!arguments.empty() && !Context().ToString(arguments[0])) return false;
        result.SetString(JoinElements(arguments.empty() ? "," : arguments[0].Text()));
        return true;
    case Reverse: elements.Reverse(); return true;
    case Sort: return elements.Sort([this](OzrData& value) { return ContextOf(*this).ResolveValue(value); });
    case ::Erase: return Erase(arguments);
    default: return OzrObject::CallMethod(id, arguments, result);
    }
}

bool OzrArrayObject::Erase(std::span<OzrData> arguments) {
    if (arguments.empty()) return elements.Clear(), true;
    return WithKey(Context(), arguments[0], [&](const ArrayKey& key) { elements.Erase(key); });
}

bool OzrArrayObject::AccessElement(IOzrContext& context, const OzrOperatorEntry&, OzrObject& array,
                                   const OzrData& key, OzrData& result) {
    ArrayElements& elements = static_cast<OzrArrayObject&>(array).elements;
    return WithKey(context, key, [&](const ArrayKey& at) { result = elements.Make(at).Reference(); });
}

bool OzrArrayObject::TakeValue(IOzrContext& context, const OzrOperatorEntry&, OzrObject& array,
                               const OzrData& key, OzrData& result) {
    ArrayElements& elements = static_cast<OzrArrayObject&>(array).elements;
    return WithKey(context, key, [&](const ArrayKey& at) { result = elements.Make(at).Value(); });
}

bool OzrArrayObject::StoreValue(IOzrContext& context, const OzrOperatorEntry&, OzrObject& array,
                                const OzrData& key, OzrData& value) {
    ArrayElements& elements = static_cast<OzrArrayObject&>(array).elements;
    return WithKey(context, key, [&](const ArrayKey& at) { elements.Make(at).Store(std::move(value)); });
}

bool OzrArrayObject::ReadElement(IOzrContext& context, const OzrOperatorEntry&, OzrObject& array,
                                 const OzrData& key, OzrData& result) {
    ArrayElements& elements = static_cast<OzrArrayObject&>(array).elements;
    return WithKey(context, key, [&](const ArrayKey& at) {
        if (ArrayElements::Element* element = elements.Find(at))
            result = element->Reference();
        else
            result.SetNull();
    });
}

std::string OzrArrayObject::ElementText(const OzrData& value, size_t enough) {
    if (value.IsReference(ReferenceKind::Object) && value.Node()) {
        OzrObject& object = *AsObject(value.Node());
        if (object.Class().IsFunction()) return "Function " + object.Name();
        if (std::optional<std::string> text = object.BeginningOfValue(enough)) return std::move(*text);
    } else if (value.IsReference(ReferenceKind::Method) && value.Node()) {
        const OzrMethodEntry* method = AsObject(value.Node())->Class().FindMethodByIndex(value.Index());
        if (method) return std::string("Function ") + method->name;
    } else if (value.IsReference(ReferenceKind::Descriptor) && value.Class()) {
        return "Class " + value.Class()->Name();
    }
    OzrData text = value;
    const SilentAttempt attempt(Context().Errors());
    return Context().ToString(text) ? std::string(text.Text()) : std::string();
}

// An index can be any number: then the text is long, though hardly anything is in it.
std::string OzrArrayObject::JoinElements(std::string_view separator, size_t enough) {
    const Visit visit(*this);
    if (!visit.IsFirst() || enough == 0) return {};
    constexpr size_t stackReserve = 128 * 1024;
    if (plat::NativeStackLeft() < stackReserve)
        throw OzrException("array: nested too deep", {}, 0, "OZR", OzrErrors::TooDeep);
    std::string text;
    int32_t fields = 0;
    const auto beginField = [&](int32_t index) { // false: that is enough
        for (; fields <= index && text.size() < enough; fields++)
            if (fields > 0) text += separator;
        return text.size() < enough;
    };
    elements.ForEachIndex([&](int32_t index, const ArrayElements::Element& element) {
        if (beginField(index)) text += ElementText(element.Value(), enough);
        return text.size() < enough;
    });
    beginField(elements.Length() - 1);
    return text;
}

OzrObject* OzrArrayObject::CreateIterator() {
    OzrObject* iterator = Context().Objects().CreateObjectByClassName("_iterator", {});
    if (!iterator) return nullptr;
    auto& keys = static_cast<OzrIteratorObject&>(*iterator);
    if (elements.HasOnlyRow())
        keys.SetIndexTexts(elements.Length());
    else
        keys.UseValueList() = elements.Keys();
    return iterator;
}

void OzrArrayObject::ReleaseReferences() {
    elements.DropElements();
    OzrObject::ReleaseReferences();
}

// A long list does not wait for many other dead objects: the next one can use its memory.
void OzrArrayObject::OnLastRelease() {
    constexpr int32_t longList = 4096;
    OzrNodeManager::IUser* user = Context().Objects().user;
    if (user && elements.Length() > longList) user->OnManyDeadNodes();
}

const OzrClassEntry arrayClass{
    .name = "Array",
    .valueType = OzrDataType::String,
    .flags = {.attachable = true},
    .baseClass = "Object",
    .factory = MakeObject<OzrArrayObject>,
    .number = 8,
    .properties = properties,
    .methods = methods,
};

const OzrOperatorEntry arrayIndexOperator{
    .opcode = OperatorCode::Index,
    .className = "Array",
    .operand = "[]",
    .function = OzrArrayObject::AccessElement,
    .pathFunction = OzrArrayObject::ReadElement,
    .readFunction = OzrArrayObject::TakeValue,
    .storeFunction = OzrArrayObject::StoreValue,
    .placeFunction = OzrArrayObject::PlaceOf,
};
