#include "engine/classes/arrays/array_conversion.h"

namespace {

using Adapt = void (*)(OzrData& value);

// The values of that member in each living element; nothing for what is no member of an array.
std::vector<OzrData> ColumnOf(const OzrObject& member) {
    std::vector<OzrData> values;
    const OzrNode* array = member.Parent();
    if (!array || !array->IsArray()) return values;
    for (OzrNode* element = array->FirstElement(); element; element = element->NextElement()) {
        OzrObject* instance = element->IsDeleted() ? nullptr : AsObject(element->FindChild(member.Key()));
        const bool isLiving = instance && !instance->IsDeleted();
        const OzrPropertySlot* slot = isLiving ? instance->GetPropertyEntry(PropertyId::Value) : nullptr;
        if (slot) values.push_back(slot->value);
    }
    return values;
}

void KeepValue(OzrData&) {}

void MakeNumber(OzrData& value) {
    value.SetNumber(value.ToDouble());
}

bool Convert(GlobalCall& call, const NameKey& className, Adapt adapt = KeepValue) {
    OzrData& argument = call.arguments[0];
    if (!call.context.ResolveReference(argument)) return false;
    if (!argument.IsReference(ReferenceKind::Object) || !argument.Node())
        return call.Fail(FuncErrors::NoObject);
    std::vector<OzrData> values = ColumnOf(*AsObject(argument.Node()));
    OzrObjectManager& objects = call.context.Objects();
    const auto array = NodeRef<OzrObject>::Adopt(objects.CreateArrayObject(className, {}, 0));
    if (!array) return false;
    if (!values.empty() && !objects.CreateElements(*array, static_cast<int32_t>(values.size()))) return false;
    OzrNode* element = array->FirstElement();
    for (OzrData& value : values) {
        adapt(value);
        AsObject(element)->SetProperty(PropertyId::Value, value, false);
        element = element->NextElement();
    }
    call.result.SetReference(array.get());
    return true;
}

} // namespace

bool ToNumberArray(GlobalCall& call) {
    return Convert(call, "Number", MakeNumber);
}
bool ToStringArray(GlobalCall& call) {
    return Convert(call, "String");
}
bool ToDateArray(GlobalCall& call) {
    return Convert(call, "Date");
}
