#include "engine/core/object/object_layout.h"

#include "engine/core/object/ozr_object_manager.h"

namespace {

// Nothing but a class, a name and a value.
bool IsSimpleField(const OzrObject& child) {
    return child.Kind() == NodeKind::Plain && child.Class().origin == ClassOrigin::BuiltIn &&
           !child.FirstChild() && !child.HasOwnProperties() && child.EventHandlers().empty();
}

} // namespace

std::unique_ptr<ObjectLayout> ObjectLayout::Of(const OzrObject& first) {
    auto layout = std::make_unique<ObjectLayout>();
    for (OzrNode* each = first.FirstChild(); each; each = each->NextSibling()) {
        OzrObject& child = *AsObject(each);
        const bool isFunction = child.Class().IsFunction();
        if (!isFunction && !IsSimpleField(child)) return nullptr;
        Member& member = layout->members_.emplace_back();
        member.name = child.Name();
        member.declaredAt = first.Context().CreatedAt(child);
        member.isHidden = first.Context().Objects().FindChildObject(first, child.Key()) != &child;
        if (isFunction) {
            member.function = NodeRef<OzrObject>::Adopt(AsObject(child.Clone()));
            member.function->isModel = true;
        } else {
            member.fieldClass = &child.Class();
            member.initial = child.OwnValue();
            member.field = static_cast<int32_t>(layout->firstValues_.size());
            layout->firstValues_.push_back(child.PlainValue() ? member.initial : OzrData());
        }
    }
    for (const auto* each = &first.Class(); each && !layout->constructor_; each = each->base)
        layout->constructor_ = layout->FindConstructor(*each);
    return layout;
}

int32_t ObjectLayout::Find(const NameKey& name) const {
    for (size_t i = 0; i < members_.size(); i++)
        if (!members_[i].isHidden && name.Names(members_[i].name)) return static_cast<int32_t>(i);
    return -1;
}

OzrObject* ObjectLayout::FindConstructor(const OzrClassDescriptor& owningClass) const {
    for (const Member& member : members_) {
        const FunctionOrigin* origin = member.function ? member.function->Origin() : nullptr;
        if (origin && origin->isConstructor && origin->owningClass == &owningClass)
            return member.function.get();
    }
    return nullptr;
}
