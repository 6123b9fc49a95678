#include "engine/vm/context/property_writing.h"

#include "engine/core/value/ozr_errors.h"

namespace {

bool FitsReference(OzrContext& context, OzrData& value, PropertyWriter writer) {
    if (writer == PropertyWriter::Script && !value.IsReference(ReferenceKind::Variable)) return true;
    return context.ResolveReference(value) && value.IsReference() && value.Index() == 0;
}

bool ConvertToType(OzrContext& context, const OzrObject& object, const OzrPropertyEntry& property,
                   OzrData& value, PropertyWriter writer) {
    const auto refuse = [&](int error) {
        context.Errors().SetError("OZR", error, {object.Class().Name(), object.Name(), property.name});
        return false;
    };
    switch (property.type) {
    case OzrDataType::Boolean: return context.ToBoolean(value);
    case OzrDataType::Integer: return context.ToInteger(value);
    case OzrDataType::Number: return context.ToNumber(value);
    case OzrDataType::Date: return context.ToDate(value);
    case OzrDataType::String: return context.ToString(value);
    case OzrDataType::Fixed: return context.ToFixed(value);
    case OzrDataType::Reference:
        if (value.Type() == OzrDataType::Object) return BuildLiteral(context, value);
        return FitsReference(context, value, writer) || refuse(OzrErrors::NotAReference);
    default: return context.ResolveValue(value) || refuse(OzrErrors::WrongValue);
    }
}

bool IsWithin(const OzrPropertyEntry::Range& range, int32_t number) {
    return number >= range.low && number <= range.high;
}

// Their integers can be amounts; built-in classes judge their own.
bool IsOfPlugin(const OzrClassDescriptor* descriptor) {
    while (descriptor && descriptor->origin != ClassOrigin::Plugin) descriptor = descriptor->base;
    return descriptor != nullptr;
}

} // namespace

std::string LiteralTag(const OzrData& literal) {
    size_t offset = 0;
    return std::string(literal.ReadValueAt(offset).Text());
}

bool BuildLiteral(OzrContext& context, OzrData& value) {
    const OzrLiteralTypeEntry* type = context.Classes().FindLiteralType(LiteralTag(value));
    if (!type) return context.Errors().SetError("OZR", OzrErrors::CannotBeRead), false;
    const auto built = NodeRef<OzrObject>::Adopt(type->builder(context, *type, value));
    if (!built && !context.Errors().IsClear()) return false;
    value.SetReference(built.get());
    return true;
}

const OzrPropertyEntry* ConvertForProperty(OzrContext& context, const OzrObject& object, int id,
                                           OzrData& value, PropertyWriter writer) {
    const std::string& className = object.Class().Name();
    const std::string& owner = writer == PropertyWriter::Plugin ? className : object.Name();
    const auto refuse = [&](int error, std::string_view name, std::string_view detail) {
        context.Errors().SetError("OZR", error, {name, detail});
        return nullptr;
    };
    const OzrPropertyEntry* property = object.Class().FindPropertyByIndex(id);
    if (!property) return refuse(OzrErrors::NoSuchProperty, className, object.Name());
    const int needed = object.IsCreated() ? PropertyFlag::Writable : PropertyFlag::Initialised;
    if (!(property->flags & needed))
        return object.IsCreated() ? refuse(OzrErrors::NotWritable, className, property->name)
                                  : refuse(OzrErrors::NotInitialisable, owner, property->name);
    if (property->type == OzrDataType::Integer && context.ResolveValue(value) && !value.FitsInteger() &&
        IsOfPlugin(&object.Class()))
        return refuse(OzrErrors::OutOfRange, owner, property->name);
    if (!ConvertToType(context, object, *property, value, writer)) return nullptr;
    if (property->range && !IsWithin(*property->range, value.ToInteger()))
        return refuse(OzrErrors::OutOfRange, owner, property->name);
    return property;
}
