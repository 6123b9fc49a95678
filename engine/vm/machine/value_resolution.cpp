#include "engine/vm/machine/value_resolution.h"
#include "engine/core/value/ozr_errors.h"

#include "engine/core/classes/property_ids.h"
#include "engine/vm/machine/interpreter.h"

namespace {

bool Refuse(OzrContext& context, int error, MessageArguments arguments = {}) {
    context.Errors().SetError("OZR", error, arguments);
    return false;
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

bool ReadMember(OzrObject& object, int id, OzrData& output) {
    return IsIntrinsicProperty(id) ? OzrContext::GetIntrinsicProperty(object, id, output)
                                   : object.GetPropertyFromScript(id, output);
}

bool FollowProperties(OzrContext& context, OzrData& value) {
    while (value.IsReference(ReferenceKind::Property) && value.Node()) {
        OzrPropertySlot* slot = AsObject(value.Node())->GetPropertyEntry(value.Index());
        if (!slot)
            return IsIntrinsicProperty(value.Index()) ||
                   (context.Errors().IsClear() && Refuse(context, OzrErrors::InvalidProperty));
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
        if (value.Kind() == ReferenceKind::Descriptor) return Refuse(context, OzrErrors::ClassConverted);
        const bool isMember = value.Kind() == ReferenceKind::Property;
        if (!value.Node()) {
            value.SetString({});
        } else if (isMember || value.Kind() == ReferenceKind::Object) {
            OzrData read;
            if (!ReadMember(*AsObject(value.Node()), isMember ? value.Index() : PropertyId::Value, read))
                return false;
            value = std::move(read);
        } else {
            return Refuse(context, OzrErrors::NotConvertible);
        }
    }
    if (value.IsUndefined()) value.SetString({});
    return true;
}
