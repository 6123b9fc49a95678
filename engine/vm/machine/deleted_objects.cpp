#include "engine/vm/machine/deleted_objects.h"

#include "engine/core/object/object_walkers.h"
#include "engine/core/object/ozr_object_manager.h"

namespace {

// Nobody has looked into a folded object, so nobody holds anything of it.
class UnfoldedWalker : public OzrObjectWalker {
public:
    using OzrObjectWalker::OzrObjectWalker;

protected:
    OzrObject* FirstChildOf(const OzrObject& object) const override {
        return object.Layout() ? nullptr : OzrObjectWalker::FirstChildOf(object);
    }
};

// An instance of an array's member has a place in its element and one at the member.
int CountPlaces(const OzrObject& object) {
    return object.ArrayOwner() && object.Kind() != NodeKind::Element ? 2 : 1;
}

bool IsForgotten(OzrObject& deleted) {
    UnfoldedWalker walker(&deleted);
    while (const OzrObject* each = walker.MoveNext()) {
        const int known = CountPlaces(*each) + (each == &deleted); // the list of those that wait
        if (each->IsCreated() || each->RefCount() > known) return false;
    }
    return true;
}

} // namespace

void DeletedObjects::Add(OzrObject& object) {
    const OzrObject* parent = object.ParentObject();
    const bool isShownByParent = parent && object.IsItemClassOf(parent->Class());
    if (parent && !isShownByParent && !object.IsCreated() && !object.Class().IsDisplay())
        waiting_.emplace_back(&object);
}

bool DeletedObjects::Watch(OzrObject& object, int method) {
    constexpr size_t many = 64;
    if (method == MethodId::Delete)
        Add(object);
    else if (method == MethodId::Truncate)
        for (size_t i = object.CountLivingElements(); i-- > 0;) Add(*AsObject(object.LivingElement(i)));
    else if (method == MethodId::DeleteChild)
        for (OzrObject* child : object.Context().Objects().ListChildren(object)) Add(*child);
    return waiting_.size() >= many;
}

void DeletedObjects::LeaveTree() {
    for (const auto& object : std::exchange(waiting_, {})) {
        if (!object->IsDeleted() || !IsForgotten(*object)) continue;
        if (OzrNode* array = object->ArrayOwner())
            array->RemoveArrayElement(*object);
        else if (OzrNode* parent = object->Parent())
            parent->RemoveChild(*object);
    }
}
