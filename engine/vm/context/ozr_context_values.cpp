// What the machine, the classes and plug-ins share: reading values, conversions, calls.
#include "engine/core/classes/property_ids.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/core/value/ozr_exception.h"
#include "engine/vm/context/ozr_context.h"
#include "engine/vm/machine/value_resolution.h"

namespace {

std::string_view DataTypeName(const OzrData& value) {
    switch (value.Type()) {
    case OzrDataType::Integer:
    case OzrDataType::Number: return "Number";
    case OzrDataType::Date: return "Date";
    case OzrDataType::String: return "String";
    case OzrDataType::Fixed: return "Fixed";
    default: return {};
    }
}

} // namespace

bool OzrContext::GetIntrinsicProperty(OzrObject& object, int id, OzrData& output) {
    switch (id) {
    case PropertyId::Name: output.SetString(object.Name()); return true;
    case PropertyId::Length:
        output.SetInteger(object.IsArray() ? static_cast<int32_t>(object.CountLivingElements()) : 0);
        return true;
    case PropertyId::Index: {
        const bool isElement = object.Kind() == NodeKind::Element && object.ArrayOwner();
        output.SetInteger(isElement ? static_cast<int32_t>(object.PositionInArray()) : -1);
        return true;
    }
    case PropertyId::ClassName: output.SetString(object.Class().Name()); return true;
    case PropertyId::DataType: {
        const OzrPropertySlot* slot = object.GetPropertyEntry(PropertyId::Value);
        output.SetString(slot ? DataTypeName(slot->value) : "null");
        return true;
    }
    default: throw OzrException("ctx : getBuiltinProp error");
    }
}

bool OzrContext::ResolveReference(OzrData& value) {
    if (Vm()) return Machine().ResolveReference(value);
    if (value.Type() == OzrDataType::Handle) value = OzrData(value.HandleTarget());
    return FollowProperties(*this, value);
}

bool OzrContext::ResolveValue(OzrData& value) {
    if (value.IsPlain() && !value.IsUndefined()) return true;
    if (value.IsReference(ReferenceKind::Object) && value.Node())
        if (const OzrData* plain = AsObject(value.Node())->PlainValue()) return value = OzrData(*plain), true;
    return ResolveReference(value) && ReadReference(*this, value);
}

bool OzrContext::ToString(OzrData& value) {
    if (!ResolveValue(value)) return false;
    if (value.Type() != OzrDataType::String) value.SetString(value.GetText());
    return true;
}

bool OzrContext::ToInteger(OzrData& value) {
    if (!ResolveValue(value)) return false;
    if (value.Type() != OzrDataType::Integer) value.SetInteger(value.ToInteger());
    return true;
}

bool OzrContext::ToNumber(OzrData& value) {
    if (!ResolveValue(value)) return false;
    if (value.Type() != OzrDataType::Number) value.SetDouble(value.ToDouble());
    return true;
}

bool OzrContext::ToFixed(OzrData& value) {
    if (!ResolveValue(value)) return false;
    if (value.Type() != OzrDataType::Fixed) value.SetFixed(value.ToFixed());
    return true;
}

bool OzrContext::ToBoolean(OzrData& value) {
    if (!ResolveValue(value)) return false;
    value.AssignBool(value.ToBoolean());
    return true;
}

bool OzrContext::ToDate(OzrData& value) {
    constexpr double endOfDates = 73050; // 2100-01-01
    if (!ResolveValue(value)) return false;
    if (value.Type() == OzrDataType::Date) return true;
    const double serial = value.ToDateValue(&Locale());
    if (!(serial >= 0 && serial < endOfDates)) return Errors().SetError("OZR", OzrErrors::NoDate), false;
    value.SetDateSerial(serial);
    return true;
}

bool OzrContext::CallFunctionValue(OzrData function, std::span<OzrData> arguments, OzrData& output) {
    OzrMachine& runner = Machine();
    const bool isClass =
        function.IsReference(ReferenceKind::Descriptor) || function.IsReference(ReferenceKind::StaticMethod);
    if (isClass) return runner.Call(function, arguments, output);
    if (!ResolveReference(function) || !function.IsReference())
        return runner.RuntimeError(OzrErrors::NotCallable), false;
    if (!function.Node()) return runner.RuntimeError(OzrErrors::NoFunction), false;
    if (const int error = CallError(function)) return runner.RuntimeError(error), false;
    return runner.Call(function, arguments, output);
}
