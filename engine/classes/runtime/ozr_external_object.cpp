#include "engine/classes/runtime/ozr_external_object.h"

#include "engine/classes/errors/extobj_errors.h"
#include "engine/classes/member_rows.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/context/ozr_context.h"

namespace {

using namespace ExternalId;

bool IsName(OzrContext& context, OzrData value) {
    return context.ToString(value) && !value.Text().empty();
}

bool IsLibraryName(OzrContext& context, OzrData value) {
    return value.IsNull() || context.ToString(value);
}

constexpr OzrPropertyEntry objectProperties[] = {
    {.name = "Type", .id = Type, .type = OzrDataType::String},
    {.name = "ObjectId", .id = ObjectId, .type = OzrDataType::Integer},
    {.name = "IsJavaArray", .id = IsArray, .type = OzrDataType::Boolean, .constants = offOn},
    {.name = "JavaArrayLength", .id = ArrayLength, .type = OzrDataType::Integer},
    {.name = "IsNullRef", .id = IsNullRef, .type = OzrDataType::Boolean, .constants = offOn},
};

constexpr OzrMethodEntry objectMethods[] = {
    Acts("GetProperty", GetMember, "object", {1, anyNumber}, "name"),
    Changes("SetProperty", SetMember, "void", {2, anyNumber}, "name, value"),
    Changes("Invoke", Invoke, "object", {1, anyNumber}, "name"),
    Acts("Cast", 1038, "ExternalObject", {0, anyNumber}),
    Acts("IsInstanceOf", 1039, "boolean", {0, anyNumber}),
    Acts("GetAt", 1042, "object", {0, anyNumber}),
    Changes("SetAt", 1043, "void", {0, anyNumber}),
    Acts("Unboxing", 1045, "ExtVal", {0, anyNumber}),
};

constexpr OzrMethodEntry objectStaticMethods[] = {
    Changes("InvokeStatic", InvokeStatic, "object", {3, anyNumber}, "class, library, name"),
    Acts("GetPropStatic", GetStatic, "object", {3, anyNumber}, "class, library, name"),
    Changes("SetPropStatic", SetStatic, "void", {4, anyNumber}, "class, library, name, value"),
    Changes("LoadJar", 1040, "void", {0, anyNumber}),
    Changes("NullRef", 1041, "ExternalObject", {0, anyNumber}),
    Acts("IsLibraryIdUsed", 1046, "boolean", {0, anyNumber}),
    Acts("GetCurrentContext", 1047, "ExternalObject", {0, anyNumber}),
    Acts("GetMessageHandler", 1048, "ExternalObject", {0, anyNumber}),
};

constexpr OzrPropertyEntry valueProperties[] = {
    {.name = "Value", .id = PropertyId::Value},
    {.name = "Type", .id = Type, .type = OzrDataType::Integer},
    {.name = "Library", .id = Library, .type = OzrDataType::String},
};

constexpr OzrMethodEntry valueMethods[] = {
    Changes("SetValue", SetValue, "void", {2, 3}, "value, type, library"),
    Changes("Boxing", 1044, "ExternalObject", {0, anyNumber}),
};

// No target has such a row; the run edition keeps it by its name.
constexpr ApiRange whenRunning{.high = 0};

// Two families of names; of equal ones the first counts.
constexpr OzrConstantEntry valueTypes[] = {
    {.name = "Int64", .integer = 19, .api = whenRunning},
    {.name = "UInt64", .integer = 20, .api = whenRunning},
    {.name = "Int32", .integer = 0},
    {.name = "UInt32", .integer = 1},
    {.name = "Boolean", .integer = 2},
    {.name = "Int16", .integer = 3},
    {.name = "UInt16", .integer = 4},
    {.name = "Byte", .integer = 5},
    {.name = "SByte", .integer = 6},
    {.name = "Single", .integer = 7},
    {.name = "Double", .integer = 8},
    {.name = "Char", .integer = 9},
    {.name = "IntPtr", .integer = 10},
    {.name = "UIntPtr", .integer = 11},
    {.name = "String", .integer = 12},
    {.name = "ByteArray", .integer = 13},
    {.name = "DateTime", .integer = 14},
    {.name = "Int64", .integer = 13},
    {.name = "UInt64", .integer = 14},
    {.name = "Enume", .integer = 16},
    {.name = "Char", .integer = 3},
    {.name = "Byte", .integer = 4},
    {.name = "Short", .integer = 5},
    {.name = "Int", .integer = 6},
    {.name = "Long", .integer = 7},
    {.name = "Float", .integer = 8},
    {.name = "Double", .integer = 9},
    {.name = "ByVal", .integer = 0},
    {.name = "ByRef", .integer = 0x10000},
};

} // namespace

bool OzrExternalObject::Initialize(std::span<OzrData> arguments) {
    OzrContext& context = ContextOf(*this);
    if (arguments.empty() || !IsName(context, arguments[0])) return false;
    if (arguments.size() == 1) return true;
    return IsLibraryName(context, arguments[1]) && CheckArguments(arguments.subspan(2));
}

bool OzrExternalObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    OzrContext& context = ContextOf(*this);
    switch (id) {
    case GetMember:
    case SetMember:
    case Invoke: {
        OzrData number;
        const bool isBound = GetProperty(ObjectId, number) && number.ToInteger() != 0;
        return isBound && IsName(context, arguments[0]) && CheckArguments(arguments.subspan(1));
    }
    case InvokeStatic:
    case GetStatic:
    case SetStatic:
        return IsName(context, arguments[0]) && IsLibraryName(context, arguments[1]) &&
               IsName(context, arguments[2]) && CheckArguments(arguments.subspan(3));
    default: return OzrObject::CallMethod(id, arguments, result);
    }
}

// Objects of these two classes, and whatever has a plain value.
bool OzrExternalObject::CheckArguments(std::span<const OzrData> arguments) {
    OzrContext& context = ContextOf(*this);
    for (OzrData value : arguments) {
        if (!context.ResolveReference(value)) return false;
        if (value.IsReference(ReferenceKind::Object)) {
            const OzrObject* object = AsObject(value.Node());
            if (!object || object->IsDeleted()) {
                context.Errors().SetError("EXTOBJ", ExtObjErrors::WrongArgument);
                return false;
            }
            if (object->IsKindOfClassName("ExternalObject") || object->IsKindOfClassName("ExtVal")) continue;
        }
        if (!context.ResolveValue(value)) return false;
    }
    return true;
}

bool OzrExtVal::Initialize(std::span<OzrData> arguments) {
    if (arguments.size() == 1 && Context().Classes().GetEdition() == Edition::Run)
        Context().Errors().SetError("OZR", OzrErrors::WrongConstructorArgument);
    return arguments.empty() || (arguments.size() > 1 && Store(arguments));
}

// The value stays of the type that the script gave it.
bool OzrExtVal::SetProperty(int id, const OzrData& value, bool notify) {
    const OzrData given = value; // it may be the one that goes
    if (id == PropertyId::Value) GetPropertyEntry(id)->value.SetUndefined();
    return OzrObject::SetProperty(id, given, notify);
}

bool OzrExtVal::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    return id == SetValue ? Store(arguments) : OzrObject::CallMethod(id, arguments, result);
}

bool OzrExtVal::IsType(int32_t word) {
    const int32_t type = word & 0xFFFF; // the rest are flags
    return type <= 16 || type == 19 || type == 20;
}

bool OzrExtVal::Store(std::span<const OzrData> arguments) {
    OzrContext& context = ContextOf(*this);
    OzrData value = arguments[0], type = arguments[1], library = OzrData::OfText({});
    if (arguments.size() > 2) library = arguments[2];
    if (!context.ResolveValue(value) || !context.ToInteger(type) || !context.ToString(library)) return false;
    if (IsType(type.Integer())) {
        if (SetProperty(PropertyId::Value, value, false) && SetProperty(Type, type, false) &&
            SetProperty(Library, library, false))
            return true;
    }
    context.Errors().SetError("OZR", OzrErrors::OutOfRange, {"ExtVal", "Type"});
    return false;
}

const OzrClassEntry externalObjectClass{.name = "ExternalObject",
                                        .baseClass = "Object",
                                        .factory = MakeObject<OzrExternalObject>,
                                        .number = 0,
                                        .properties = objectProperties,
                                        .methods = objectMethods,
                                        .staticMethods = objectStaticMethods};

const OzrClassEntry extValClass{.name = "ExtVal",
                                .baseClass = "Object",
                                .factory = MakeObject<OzrExtVal>,
                                .number = 1,
                                .properties = valueProperties,
                                .methods = valueMethods,
                                .constants = valueTypes};
