#include "device/shell/early_views.h"

#include "engine/core/object/object_walkers.h"
#include "engine/core/object/ozr_object_manager.h"

namespace {

void DestroyViewsBelow(OzrObject& top) {
    OzrObjectWalker walker(&top);
    walker.SetLeaveCallback([](OzrObject& object) {
        if (object.IsCreated()) object.Destroy();
    });
    while (walker.MoveNext()) continue;
}

bool SyncView(OzrObject& object) {
    if (object.IsDeleted()) return DestroyViewsBelow(object), true;
    if (object.IsArray() || object.Kind() == NodeKind::Template) return true;
    if (!object.IsCreated())
        return !object.Context().Objects().CanCreate(object) || (object.Create() && object.Update());
    return (object.Class().Kind() != ClassKind::Container || object.LayOutChildren()) && object.Update();
}

} // namespace

bool SyncViewsEarly(OzrObject& root) {
    if (root.IsDeleted()) return true;
    OzrObjectSyncWalker walker(&root);
    while (OzrObject* object = walker.MoveNext())
        if (!SyncView(*object)) return false;
    return true;
}
