#include "device/external/external_values.h"

#include "device/external/device_external_object.h"
#include "engine/classes/errors/extobj_errors.h"

using namespace ExternalTag;

namespace {

bool Unsupported(OzrContext& context) {
    context.Errors().SetError("EXTOBJ", ExtObjErrors::UnsupportedType);
    return false;
}

OzrData PropertyOf(OzrObject& object, int id) {
    OzrData value;
    object.GetProperty(id, value);
    return value;
}

// Numbers beyond the type's range become its ends.
int64_t WholeOf(double number, bool isUnsigned) {
    constexpr double half = 0x1p63;
    if (isUnsigned && number >= half)
        return static_cast<int64_t>(number < 2 * half ? static_cast<uint64_t>(number) : UINT64_MAX);
    if (number >= half) return INT64_MAX;
    return number > -half ? static_cast<int64_t>(number) : INT64_MIN;
}

// As the type that the external value has already.
bool Convert(OzrContext& context, OzrData value, ExternalValue& external) {
    switch (external.Type()) {
    case Undefined:
    case Null: return true;
    case ByteArray:
        if (value.IsUndefined() || value.IsNull()) return true;
        [[fallthrough]];
    case String:
    case Enumeration:
        if (!context.ToString(value)) return false;
        external.text = value.Text();
        return true;
    case DateTime:
        if (!context.ToDate(value)) return false;
        external.text = value.FormatDate(&context.Locale(), "YYYY/MM/DD HH24:MI:SS");
        return true;
    default:
        if (external.Type() == Object || external.Type() > UInt64) return Unsupported(context);
        if (!context.ToNumber(value)) return false;
        external.number = value.ToDouble();
        external.integer = WholeOf(external.number, external.Type() == UInt64);
        return true;
    }
}

std::optional<int32_t> TagOf(const OzrData& value) {
    switch (value.Type()) {
    case OzrDataType::Undefined: return Undefined;
    case OzrDataType::Null: return Null;
    case OzrDataType::Boolean: return Boolean;
    case OzrDataType::Integer: return Int32;
    case OzrDataType::Number: return value.Number() == value.ToInteger() ? Int32 : Double;
    case OzrDataType::Date: return DateTime;
    case OzrDataType::String: return String;
    default: return {};
    }
}

} // namespace

OzrObject* ObjectOfClass(OzrContext& context, OzrData value, const NameKey& className) {
    if (!context.ResolveReference(value) || !value.IsReference(ReferenceKind::Object)) return nullptr;
    OzrObject* object = AsObject(value.Node());
    return object && object->IsKindOfClassName(className) ? object : nullptr;
}

bool ToExternalValue(OzrContext& context, OzrData value, ExternalValue& external) {
    if (OzrObject* object = ObjectOfClass(context, value, "ExternalObject")) {
        external = {.tag = Object, .integer = PropertyOf(*object, ExternalId::ObjectId).ToInteger()};
        return true;
    }
    if (OzrObject* typed = ObjectOfClass(context, value, "ExtVal")) {
        external = {.tag = PropertyOf(*typed, ExternalId::Type).ToInteger(),
                    .second = PropertyOf(*typed, ExternalId::Library).GetText()};
        return Convert(context, PropertyOf(*typed, PropertyId::Value), external);
    }
    if (!context.ResolveValue(value)) return false;
    const std::optional<int32_t> tag = TagOf(value);
    if (!tag) return Unsupported(context);
    external = {.tag = *tag};
    return Convert(context, value, external);
}

bool FromExternalValue(OzrContext& context, const ExternalValue& external, OzrData& value) {
    switch (external.Type()) {
    case Undefined: value.SetUndefined(); break;
    case Null: value.SetNull(); break;
    case Boolean: value.AssignBool(external.integer != 0); break;
    case Single:
    case Double: value.SetNumber(external.number); break;
    case UInt64: value.SetNumber(static_cast<double>(static_cast<uint64_t>(external.integer))); break;
    case String:
    case ByteArray:
    case Enumeration: value.SetString(external.text); break;
    case DateTime: value.SetDateFromText(&context.Locale(), external.text); break;
    case Object:
        value = OzrData::OfReference(DeviceExternalObject::Make(context, external, {}));
        return value.Node() != nullptr;
    default: value.SetNumber(static_cast<double>(external.integer));
    }
    return true;
}
