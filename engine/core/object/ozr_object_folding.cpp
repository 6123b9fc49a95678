// Objects whose children are not made yet.
#include "engine/core/object/object_layout.h"
#include "engine/core/object/ozr_object_manager.h"

#include <algorithm>

void OzrObject::Fold(const ObjectLayout& layout) {
    layout_ = &layout;
    if (layout.FieldCount() > 0) fields_ = std::make_unique<OzrData[]>(layout.FieldCount());
    for (const ObjectLayout::Member& member : layout.Members())
        if (member.fieldClass && member.fieldClass->HasPlainNumber()) fields_[member.field] = member.initial;
    SetFolded(true);
    SetShape(layout.GetShape());
}

const OzrData* OzrObject::FieldNumber(int32_t member) const {
    const ObjectLayout::Member& field = layout_->Members()[member];
    if (!field.fieldClass || !fields_[field.field].IsNumber()) return nullptr;
    return &fields_[field.field];
}

bool OzrObject::SetFieldNumber(int32_t member, const OzrData& value) {
    if (!value.IsNumber() || !FieldNumber(member)) return false;
    fields_[layout_->Members()[member].field].PutNumberOf(value);
    return true;
}

// With one count. A field that is an object already is that object.
NodeRef<OzrObject> OzrObject::TakeMember(int32_t number) {
    const ObjectLayout::Member& member = layout_->Members()[number];
    if (member.function) return NodeRef<OzrObject>::Adopt(AsObject(member.function->Clone()));
    const OzrData& value = fields_[member.field];
    if (value.IsReference()) return NodeRef<OzrObject>(AsObject(value.Node()));
    auto made = NodeRef<OzrObject>::Adopt(context_.Objects().CreateObject(*member.fieldClass, member.name));
    made->first_.value = value.IsNumber() ? value : member.initial;
    return made;
}

OzrObject& OzrObject::MakeMember(int32_t number) {
    const ObjectLayout::Member& member = layout_->Members()[number];
    if (member.function) {
        OzrNode* child = FirstChild();
        for (; number > 0; number--) child = child->NextSibling();
        return *AsObject(child);
    }
    const NodeRef<OzrObject> made = TakeMember(number);
    if (made->Parent()) return *made;
    fields_[member.field].SetReference(made.get());
    SetParentOfUnlisted(*made, this);
    OnChildAdded(*made);
    return *made;
}

void OzrObject::MakeChildren() {
    std::vector<NodeRef<OzrObject>> children;
    for (size_t i = 0; i < layout_->Members().size(); i++)
        children.push_back(TakeMember(static_cast<int32_t>(i)));
    ForgetFolded();
    for (const NodeRef<OzrObject>& child : children) context_.Objects().AttachChild(*this, *child, -1);
}

void OzrObject::ForgetFolded() {
    const auto fields = std::move(fields_);
    const int32_t count = std::exchange(layout_, nullptr)->FieldCount();
    SetFolded(false);
    SetShape(class_->ShapeWithoutChildren());
    for (int32_t i = 0; i < count; i++)
        if (fields[i].IsReference()) SetParentOfUnlisted(*fields[i].Node(), nullptr);
}

size_t OzrObject::CountFoldedMembers(const OzrClassDescriptor* wanted) const {
    if (!layout_) return 0;
    return std::ranges::count_if(layout_->Members(), [&](const ObjectLayout::Member& member) {
        if (!member.function && fields_[member.field].IsReference()) return false;
        const OzrClassDescriptor& its = member.function ? member.function->Class() : *member.fieldClass;
        return !wanted || its.IsDerivedFrom(*wanted);
    });
}
