// Objects and their views: deleting, and bringing the views up to date with the tree.
#include "engine/core/object/object_walkers.h"
#include "engine/core/object/ozr_object_manager.h"
#include "engine/core/value/ozr_errors.h"

#include <algorithm>
#include <utility>

void OzrObjectManager::MarkDeleted(OzrObject& object) {
    object.OnDelete();
    object.SetDeleted(true);
    if (OzrObject* parent = object.ParentObject())
        parent->OnChildRemoved(object);
    else
        object.MarkChanged();
    context_.Bindings().NotifyDeleted(object);
}

bool OzrObjectManager::DeleteObject(OzrObject& object) {
    if (object.IsDeleted()) return true;
    if (object.IsArray()) DeleteArrayElements(object);
    if (object.Kind() == NodeKind::Template)
        for (OzrNode* instance = object.FirstElement(); instance; instance = instance->NextElement())
            DeleteObject(*AsObject(instance));
    MarkDeleted(object);
    if (object.Kind() == NodeKind::Element) context_.Bindings().NotifyMoved(object);
    return true;
}

bool OzrObjectManager::DeleteArrayElements(OzrObject& array) {
    if (!array.IsArray()) {
        RaiseError(OzrErrors::TruncatesPart, {array.Name()});
        return false;
    }
    for (OzrNode* element = array.FirstElement(); element; element = element->NextElement())
        if (!element->IsDeleted()) MarkDeleted(*AsObject(element));
    if (OzrNode* first = array.FirstElement()) context_.Bindings().NotifyMoved(*AsObject(first));
    return true;
}

bool OzrObjectManager::CanCreate(OzrObject& object) {
    if (object.IsCreated()) return false;
    if (object.Kind() == NodeKind::Element && object.ArrayOwner() && object.ArrayOwner()->IsDeleted())
        return false;
    const OzrObject* parent = object.ParentObject();
    if (parent && (!parent->IsCreated() || parent->IsDeleted())) return false;
    if (object.Class().Kind() == ClassKind::Container && !object.LayOutChildren()) return false;
    return SortChildrenByDisplayOrder(object);
}

namespace {

void DestroyView(OzrObject& object) {
    if (object.IsCreated()) object.Destroy();
}

void DestroyViewsBelow(OzrObject& top) {
    OzrObjectWalker walker(&top);
    walker.SetLeaveCallback([&](OzrObject& object) {
        DestroyView(object);
        if (object.Kind() == NodeKind::Template)
            for (OzrNode* instance = object.FirstElement(); instance; instance = instance->NextElement())
                DestroyView(*AsObject(instance));
    });
    while (walker.MoveNext()) {
    }
}

} // namespace

// Whatever stays marked as deleted when its subtree is done goes out of the tree.
void OzrObjectManager::RemoveDeleted(OzrObject& object) {
    if (!object.IsDeleted()) return;
    object.SetDeleted(false);
    if (OzrNode* array = object.ArrayOwner())
        array->RemoveArrayElement(object);
    else if (OzrNode* parent = object.Parent())
        parent->RemoveChild(object);
    else if (object.Class().Name() == "root" || object.Class().Name() == "_sys_GLOBAL")
        object.Release();
}

bool OzrObjectManager::SyncView(OzrObject& object) {
    object.isChanged_ = false;
    if (object.IsDeleted()) {
        DestroyViewsBelow(object);
        return true;
    }
    if (object.IsArray() || object.Kind() == NodeKind::Template) return true;
    if (object.IsCreated()) {
        const bool isLaidOut = object.Class().Kind() != ClassKind::Container || object.LayOutChildren();
        return isLaidOut && object.Update();
    }
    if (!CanCreate(object)) return true;
    return object.Create() && object.Update();
}

bool OzrObjectManager::SyncViews(OzrObject& root) {
    if (!root.IsChanged()) return true;
    OzrObjectSyncWalker walker(&root);
    walker.SetLeaveCallback([this](OzrObject& object) { RemoveDeleted(object); });
    while (OzrObject* object = walker.MoveNext())
        if (!SyncView(*object)) return false;
    return true;
}

namespace {

int32_t IntegerOf(const OzrNode& node, int property) {
    OzrData value;
    const_cast<OzrObject*>(AsObject(&node))->GetProperty(property, value);
    return value.ToInteger();
}

int Sign(int64_t left, int64_t right) {
    return left < right ? -1 : left > right;
}

} // namespace

// Invisible objects first, then by tab index and place on the screen.
int OzrObjectManager::CompareChildren(const OzrNode& left, const OzrNode& right) const {
    const bool leftShows = AsObject(&left)->Class().IsDisplay();
    const bool rightShows = AsObject(&right)->Class().IsDisplay();
    if (leftShows != rightShows) return leftShows ? 1 : -1;
    if (leftShows) {
        for (const int property : {PropertyId::TabIndex, PropertyId::Y, PropertyId::X})
            if (const int order = Sign(IntegerOf(left, property), IntegerOf(right, property))) return order;
        if (left.IsDeleted() != right.IsDeleted()) return left.IsDeleted() ? -1 : 1;
    }
    return Sign(left.SequenceNumber(), right.SequenceNumber());
}

bool OzrObjectManager::SortChildrenByDisplayOrder(OzrObject& parent) {
    std::vector<OzrNode*> children;
    bool anyShows = false; // without one the order stays as it is
    for (OzrNode* child = parent.FirstChild(); child; child = child->NextSibling()) {
        children.push_back(child);
        anyShows |= AsObject(child)->Class().IsDisplay();
    }
    if (!anyShows) return true;
    std::stable_sort(children.begin(), children.end(), [this](const OzrNode* left, const OzrNode* right) {
        return CompareChildren(*left, *right) < 0;
    });
    ReorderChildren(parent, children);
    return true;
}

bool OzrObjectManager::NotifyRoot(int index, int red, int green, int blue) {
    return context_.Root() && context_.Root()->SetPaletteColor(index, red, green, blue);
}

void OzrObjectManager::DetachAllNodes() {
    if (context_.HasDebugger()) ReportLeftovers();
    OzrNodeManager::DetachAllNodes();
    layouts_.clear();
}

void OzrObjectManager::ReportLeftovers() const {
    constexpr int banner = 15;
    IOzrMessages& messages = context_.Messages();
    bool isFirst = true;
    ForEachNode([&](const OzrNode& node) {
        const OzrObject& object = *AsObject(&node);
        const std::string& className = object.Class().Name();
        if (object.Class().IsFunction() || object.Kind() == NodeKind::Element) return;
        if (std::exchange(isFirst, false))
            context_.DebugOutput(banner, messages.Format("DEBUG", 9001) + "\n");
        const std::string line =
            object.Name().empty()
                ? messages.Format("DEBUG", 9002, {static_cast<int64_t>(object.Identity()), "", className})
                : messages.Format("DEBUG", 9003, {object.GetPath(), className});
        context_.DebugOutput(banner, line + "\n");
    });
}
