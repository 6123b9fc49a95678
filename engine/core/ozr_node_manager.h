// Owns the nodes of one context: registers them, and deletes the dead ones in time-boxed sweeps.
#pragma once

#include "engine/core/ozr_node.h"

class OzrNodeManager {
public:
    OzrNodeManager();
    virtual ~OzrNodeManager();
    OzrNodeManager(const OzrNodeManager&) = delete;
    OzrNodeManager& operator=(const OzrNodeManager&) = delete;

    // Makes every node collectable, whatever still counts it.
    virtual void DetachAllNodes();
    virtual bool AttachChild(OzrNode& parent, OzrNode& child, int32_t arrayIndex);
    virtual int CompareChildren(const OzrNode&, const OzrNode&) const { return -1; }

    void Register(OzrNode& node);
    bool LinkChild(OzrNode& parent, OzrNode& child);

    // The last element made, or null when one was refused.
    OzrNode* InsertElements(OzrNode& array, OzrNode* before, int32_t count);
    OzrNode* AppendElements(OzrNode& array, OzrNode* after, int32_t count);
    bool CreateElements(OzrNode& array, int32_t count);

    // Deletes nodes at count 0 for about so many milliseconds (80 for 0) and returns how many stayed.
    size_t CollectGarbage(int budget, bool full);
    bool HasResumePoint() const { return resumePoint_ != nullptr; }
    void FreeAllNodes();
    size_t CountNodes() const;
    void DumpNodes(std::FILE* file) const;

    // Under the manager's lock: the node with that identity, or null.
    OzrNode* FindByIdentity(uint32_t identity) const;

protected:
    friend class OzrNode;
    void ForEachNode(const std::function<void(OzrNode&)>& visit) const;

    mutable std::recursive_mutex lock_;

private:
    OzrNode* CreateElement(OzrNode& array);

    OzrNode* firstNode_ = nullptr;
    OzrNode* resumePoint_ = nullptr;
    size_t nodeCount_ = 0;
};
