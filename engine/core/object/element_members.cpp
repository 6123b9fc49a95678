#include "engine/core/object/element_members.h"

#include "engine/core/object/ozr_object_manager.h"

bool StandsForRows(const OzrNode& member) {
    const OzrNode* parent = member.Kind() == NodeKind::Template ? member.Parent() : nullptr;
    return parent && ((parent->IsArray() && parent->ArrayOwner()) || StandsForRows(*parent));
}

namespace {

// What has the members of the object's rows.
const OzrNode* DeclarationOf(const OzrNode& object) {
    if (object.IsArray()) return object.ArrayOwner();
    const OzrNode* around = StandsForRows(object) ? DeclarationOf(*object.Parent()) : nullptr;
    return around ? around->FindChild(object.Key()) : nullptr;
}

} // namespace

OzrObject* FindMemberOfRows(OzrObject& array, const NameKey& name) {
    const OzrNode* declaration = DeclarationOf(array);
    if (!declaration) return nullptr;
    const OzrObject* member = array.Context().Objects().FindChildObject(*AsObject(declaration), name);
    if (!member || member->Class().IsFunction()) return nullptr;
    const auto made = NodeRef<OzrNode>::Adopt(member->Clone());
    if (made) array.InsertBefore(*made, nullptr);
    return AsObject(made.get());
}
