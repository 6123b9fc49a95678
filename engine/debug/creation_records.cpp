#include "engine/debug/creation_records.h"

#include "engine/core/object/ozr_object_manager.h"

#include <algorithm>

std::vector<NodeRef<OzrObject>> ListObjects(const OzrObjectManager& objects) {
    std::vector<NodeRef<OzrObject>> list;
    objects.ForEachNode([&](OzrNode& node) {
        if (node.RefCount() > 0 && !AsObject(&node)->isModel) list.emplace_back(AsObject(&node));
    });
    std::ranges::reverse(list);
    return list;
}

void CreationRecords::Add(const OzrObject& object, const SourcePosition& position) {
    if (records_.size() >= limit_) ForgetTheDead(object.Context().Objects());
    records_.insert_or_assign(object.Identity(),
                              Record{*scriptIds_.insert(position.resourceId).first, position.offset});
}

const CreationRecords::Record* CreationRecords::Find(const OzrObject& object) const {
    const auto found = records_.find(object.Identity());
    return found == records_.end() ? nullptr : &found->second;
}

// In one go, so that an object's end costs nothing when there is no debugger.
void CreationRecords::ForgetTheDead(const OzrObjectManager& objects) {
    std::unordered_map<uint32_t, Record> living;
    objects.ForEachNode([&](OzrNode& node) { living.insert(records_.extract(node.Identity())); });
    records_ = std::move(living);
    limit_ = 2 * objects.CountNodes() + few;
}
