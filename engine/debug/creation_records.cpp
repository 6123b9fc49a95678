#include "engine/debug/creation_records.h"

#include "engine/core/object/ozr_object_manager.h"

namespace {

// The manager lets only its own kind walk over all nodes.
struct AllNodes : OzrObjectManager {
    static void Visit(const OzrObjectManager& objects, const std::function<void(OzrNode&)>& visit) {
        (objects.*&AllNodes::ForEachNode)(visit);
    }
};

} // namespace

std::vector<NodeRef<OzrObject>> ListObjects(const OzrObjectManager& objects) {
    std::vector<NodeRef<OzrObject>> list;
    AllNodes::Visit(objects, [&](OzrNode& node) {
        if (node.RefCount() > 0 && !AsObject(&node)->isModel) list.emplace_back(AsObject(&node));
    });
    std::ranges::reverse(list);
    return list;
}

void CreationRecords::Add(const OzrObject& object, const SourcePosition& position) {
    if (records_.size() >= limit_) ForgetTheDead(object.Context().Objects());
    records_.emplace(object.Identity(),
                     Record{*scriptIds_.insert(position.resourceId).first, position.offset});
}

const CreationRecords::Record* CreationRecords::Find(const OzrObject& object) const {
    const auto found = records_.find(object.Identity());
    return found == records_.end() ? nullptr : &found->second;
}

// In one go, so that an object's end costs nothing when there is no debugger.
void CreationRecords::ForgetTheDead(const OzrObjectManager& objects) {
    std::unordered_map<uint32_t, Record> living;
    AllNodes::Visit(objects, [&](OzrNode& node) { living.insert(records_.extract(node.Identity())); });
    records_ = std::move(living);
    limit_ = 2 * objects.CountNodes() + few;
}
