#include "engine/vm/machine/value_resolution.h"

#include "engine/core/classes/property_ids.h"
#include "engine/vm/machine/interpreter.h"

namespace {

bool Refuse(OzrContext& context, int error, MessageArguments arguments = {}) {
    context.Errors().SetError("OZR", error, arguments);
    return false;
}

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

bool IsIntrinsicProperty(int id) {
    switch (id) {
    case PropertyId::Name:
    case PropertyId::Length:
    case PropertyId::Index:
    case PropertyId::ClassName:
    case PropertyId::DataType: return true;
    default: return false;
    }
}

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

bool ReadMember(OzrObject& object, int id, OzrData& output) {
    return IsIntrinsicProperty(id) ? OzrContext::GetIntrinsicProperty(object, id, output)
                                   : object.GetPropertyFromScript(id, output);
}

bool FollowProperties(OzrContext& context, OzrData& value) {
    while (value.IsReference(ReferenceKind::Property) && value.Node()) {
        OzrPropertySlot* slot = AsObject(value.Node())->GetPropertyEntry(value.Index());
        if (!slot)
            return IsIntrinsicProperty(value.Index()) || (context.Errors().IsClear() && Refuse(context, 330));
        const bool leadsOn = slot->entry->type == OzrDataType::Reference;
        OzrData held = slot->value;
        if (leadsOn && slot->entry->flags & PropertyFlag::Volatile) slot->value.ResetToTypeDefault();
        value = std::move(held);
        if (!leadsOn) return true;
    }
    return true;
}

bool ReadReference(OzrContext& context, OzrData& value) {
    if (value.IsReference()) {
        if (value.Kind() == ReferenceKind::Descriptor) return Refuse(context, 351);
        const bool isMember = value.Kind() == ReferenceKind::Property;
        if (!value.Node()) {
            value.SetString({});
        } else if (isMember || value.Kind() == ReferenceKind::Object) {
            OzrData read;
            if (!ReadMember(*AsObject(value.Node()), isMember ? value.Index() : PropertyId::Value, read))
                return false;
            value = std::move(read);
        } else {
            return Refuse(context, 328);
        }
    }
    if (value.IsUndefined()) value.SetString({});
    return true;
}

// The conversions that the machine and the classes share.

bool OzrContext::ResolveReference(OzrData& value) {
    if (Vm()) return Machine().ResolveReference(value);
    if (value.Type() == OzrDataType::Handle) value = OzrData(value.HandleTarget());
    return FollowProperties(*this, value);
}

bool OzrContext::ResolveValue(OzrData& value) {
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
    if (!(serial >= 0 && serial < endOfDates)) return Refuse(*this, 115);
    value.SetDateSerial(serial);
    return true;
}

bool OzrContext::CallFunctionValue(OzrData function, std::span<OzrData> arguments, OzrData& output) {
    OzrMachine& runner = Machine();
    const bool isClass =
        function.IsReference(ReferenceKind::Descriptor) || function.IsReference(ReferenceKind::StaticMethod);
    if (isClass) return runner.Call(function, arguments, output);
    if (!ResolveReference(function) || !function.IsReference()) return runner.RuntimeError(117), false;
    if (!function.Node()) return runner.RuntimeError(116), false;
    if (const int error = CallError(function)) return runner.RuntimeError(error), false;
    return runner.Call(function, arguments, output);
}
