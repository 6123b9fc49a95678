// Owns the nodes of one context: registers them, and deletes the dead ones in time-boxed sweeps.
#pragma once

#include "engine/core/object/node_lock.h"
#include "engine/core/object/ozr_node.h"

#include <functional>
#include <span>
#include <vector>

class OzrNodeManager {
public:
    OzrNodeManager() = default;
    virtual ~OzrNodeManager();
    OzrNodeManager(const OzrNodeManager&) = delete;
    OzrNodeManager& operator=(const OzrNodeManager&) = delete;

    // Makes every node let go of all others, so that those which only held each other die.
    virtual void DetachAllNodes();
    virtual bool AttachChild(OzrNode& parent, OzrNode& child, int32_t arrayIndex); // -1: no array
    virtual int CompareChildren(const OzrNode&, const OzrNode&) const { return -1; }

    void Register(OzrNode& node); // gives it the count that its maker holds
    bool LinkChild(OzrNode& parent, OzrNode& child);

    // New elements, copies of the array with its members. The last one made, or null when one was refused.
    OzrNode* InsertElements(OzrNode& array, OzrNode* before, int32_t count); // at the end without `before`
    OzrNode* AppendElements(OzrNode& array, OzrNode* after, int32_t count);  // at the front without `after`
    virtual void OnElementsAdded(OzrNode& /*first*/, OzrNode& /*last*/) {}
    bool CreateElements(OzrNode& array, int32_t count) { return InsertElements(array, nullptr, count); }

    // Deletes nodes at count 0, for about so many milliseconds (80 for 0) unless in full, and returns how
    // many nodes there are.
    size_t CollectGarbage(int budget, bool full);
    bool HasUnfinishedSweep() const { return hasUnfinishedSweep_; }
    size_t CountNodes() const;
    size_t CountDeadNodes() const; // waiting for a sweep

    // Who works with plain pointers to nodes.
    class IUser {
    public:
        virtual ~IUser() = default;
        virtual void HoldNodes(std::vector<NodeRef<>>& held) = 0; // asked before a sweep, for its time
        virtual void OnManyDeadNodes() = 0;                       // told now and then while many wait
        virtual bool WantsToStop() { return false; } // asked while elements are made, which then fails
    };
    IUser* user = nullptr;
    void FreeAllNodes();
    void DumpNodes(std::FILE* file) const;

    void ForEachNode(const std::function<void(OzrNode&)>& visit) const; // newest first, under the lock

    // The living node with that identity, or none.
    NodeRef<> FindByIdentity(uint32_t identity) const;

    // Releases of nodes that nobody held any more: faults of their callers.
    size_t CountSurplusReleases() const { return surplusReleases_; }

protected:
    friend class OzrNode;
    void MakeArray(OzrNode& node, int32_t count) { node.SetKind(NodeKind::Array), node.arrayIndex_ = count; }
    void ReorderChildren(OzrNode& parent, std::span<OzrNode* const> order);

    mutable NodeLock lock_; // guards the lists of nodes and every step of a count to or from 0

private:
    static constexpr size_t ManyNodes = 512, ManyDead = 64; // their memory is still at hand for the next

    bool LinkInstances(OzrNode& parent, OzrNode& member);
    bool LinkInstance(OzrNode& member, OzrNode& element);
    NodeRef<> CreateInstance(OzrNode& member);
    NodeRef<> CreateElement(OzrNode& array);
    NodeRef<> CloneFor(OzrNode& owner, NodeKind kind, const OzrNode* members);
    void ReleaseLast(OzrNode& node);
    void AwaitSweep(OzrNode& node);
    size_t TakeDeadNodes(std::span<OzrNode*> taken);
    void Unregister(OzrNode& node);
    void Withdraw(OzrNode& node);
    void AbandonNodes();

    OzrNode* firstNode_ = nullptr;
    std::vector<OzrNode*> dying_; // at count 0, still letting go of what they hold
    std::vector<OzrNode*> dead_;
    size_t nodeCount_ = 0;
    size_t surplusReleases_ = 0;
    // So many await a sweep; fewer while each takes many others with it, as the first one of a list does.
    size_t manyDead_ = ManyDead;
    bool hasUnfinishedSweep_ = false;
    bool isBurying_ = false;
};
