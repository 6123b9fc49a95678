// Objects whose children are not made yet.
#include "engine/core/object/object_layout.h"
#include "engine/core/object/ozr_object_manager.h"

#include <algorithm>

FoldedFields::FoldedFields(const ObjectLayout& layout) {
    const std::vector<OzrData>& first = layout.FirstValues();
    block_ = new (ObjectMemory::Take(sizeof(Block) + first.size() * sizeof(OzrData))) Block{&layout};
    std::uninitialized_copy(first.begin(), first.end(), All());
}

std::span<const OzrData> FoldedFields::Values() const {
    return {All(), Layout()->FirstValues().size()};
}

void FoldedFields::Free() {
    const size_t count = Layout()->FirstValues().size();
    std::destroy_n(All(), count);
    ObjectMemory::Give(std::exchange(block_, nullptr), sizeof(Block) + count * sizeof(OzrData));
}

void OzrObject::Fold(const ObjectLayout& layout) {
    while (OzrNode* child = FirstChild()) RemoveChild(*child);
    fields_ = FoldedFields(layout);
    SetFolded(true);
    SetShape(layout.GetShape());
}

const OzrData* OzrObject::FieldValue(int32_t member) const {
    const ObjectLayout::Member& field = Layout()->Members()[member];
    return field.fieldClass ? ValueInField(field.field) : nullptr;
}

bool OzrObject::SetFieldValue(int32_t member, const OzrData& value) {
    const ObjectLayout::Member& field = Layout()->Members()[member];
    return field.fieldClass && SetValueInField(field.field, value);
}

// A number stays a number, and a text a text; what becomes of all else is the matter of an object.
bool OzrObject::SetValueInField(int32_t field, const OzrData& value) {
    OzrData& held = fields_[field];
    if (held.IsNumber() && value.IsNumber())
        held.PutNumberOf(value);
    else if (held.Type() == OzrDataType::String && value.Type() == OzrDataType::String)
        held = value;
    else
        return false;
    return true;
}

bool OzrObject::SetPlainValue(const OzrData& value) {
    if (value.IsNumber()) return SetPlainNumber(value);
    if (value.Type() != OzrDataType::String || !PlainValue() || PlainNumber() || others_) return false;
    if (first_.value.IsNotEqual(value)) {
        first_.value = value;
        first_.isPending = true;
        MarkChanged();
    }
    return true;
}

// With one count. A field that is an object already is that object.
NodeRef<OzrObject> OzrObject::TakeMember(int32_t number) {
    const ObjectLayout::Member& member = Layout()->Members()[number];
    const OzrData* value = member.function ? nullptr : &fields_[member.field];
    if (value && value->IsReference()) return NodeRef<OzrObject>(AsObject(value->Node()));
    auto made =
        NodeRef<OzrObject>::Adopt(value ? context_.Objects().CreateObject(*member.fieldClass, member.name)
                                        : AsObject(member.function->Clone()));
    if (value) made->first_.value = value->IsUndefined() ? member.initial : *value;
    if (context_.HasDebugger()) context_.OnUnfolded(*made, member.declaredAt);
    return made;
}

OzrObject& OzrObject::MakeMember(int32_t number) {
    const ObjectLayout::Member& member = Layout()->Members()[number];
    if (member.function) {
        OzrNode* child = FirstChild();
        for (; number > 0; number--) child = child->NextSibling();
        return *AsObject(child);
    }
    if (OzrObject* const known = ObjectInField(member.field)) return *known;
    const NodeRef<OzrObject> made = TakeMember(number);
    fields_[member.field].SetReference(made.get());
    SetParentOfUnlisted(*made, this);
    OnChildAdded(*made);
    return *made;
}

void OzrObject::MakeChildren() {
    std::vector<NodeRef<OzrObject>> children;
    for (size_t i = 0; i < Layout()->Members().size(); i++)
        children.push_back(TakeMember(static_cast<int32_t>(i)));
    ForgetFolded();
    for (const NodeRef<OzrObject>& child : children) context_.Objects().AttachChild(*this, *child, -1);
}

void OzrObject::ForgetFolded() {
    const FoldedFields fields = std::move(fields_);
    SetFolded(false);
    SetShape(class_->ShapeWithoutChildren());
    for (const OzrData& field : fields.Values())
        if (field.IsReference()) SetParentOfUnlisted(*field.Node(), nullptr);
}

size_t OzrObject::CountFoldedMembers(const OzrClassDescriptor* wanted) const {
    if (!Layout()) return 0;
    return std::ranges::count_if(Layout()->Members(), [&](const ObjectLayout::Member& member) {
        if (!member.function && fields_[member.field].IsReference()) return false;
        const OzrClassDescriptor& its = member.function ? member.function->Class() : *member.fieldClass;
        return !wanted || its.IsDerivedFrom(*wanted);
    });
}
