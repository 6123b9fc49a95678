#include "engine/core/object/ozr_node_manager.h"

#include "engine/core/object/copied_shape.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <mutex>

using Lock = std::lock_guard<NodeLock>;

OzrNodeManager::~OzrNodeManager() {
    FreeAllNodes();
    AbandonNodes();
}

void OzrNodeManager::Register(OzrNode& node) {
    const Lock guard(lock_);
    // Nodes die in destructors, and most of all when memory has run out: their place is there before.
    if (dead_.capacity() <= nodeCount_) dead_.reserve(2 * nodeCount_ + ManyNodes);
    node.count_.store(1, std::memory_order_relaxed);
    node.manager_ = this;
    node.nextInManager_ = firstNode_;
    if (firstNode_) firstNode_->previousInManager_ = &node;
    firstNode_ = &node;
    nodeCount_++;
}

void OzrNodeManager::Unregister(OzrNode& node) {
    (node.previousInManager_ ? node.previousInManager_->nextInManager_ : firstNode_) = node.nextInManager_;
    if (node.nextInManager_) node.nextInManager_->previousInManager_ = node.previousInManager_;
    node.manager_ = nullptr;
    nodeCount_--;
}

void OzrNodeManager::Withdraw(OzrNode& node) {
    const Lock guard(lock_);
    Unregister(node);
}

namespace {

// Under the lock a count of 1 is the caller's own, and nobody else can take one: no atomic step is needed.
int32_t CountDown(std::atomic<int32_t>& count) {
    if (count.load(std::memory_order_acquire) != 1) return count.fetch_sub(1, std::memory_order_acq_rel);
    count.store(0, std::memory_order_relaxed);
    return 1;
}

} // namespace

// The children of a dying node are let go at once, each after its own children; a list instead of recursion
// keeps deep trees off the stack.
void OzrNodeManager::ReleaseLast(OzrNode& node) {
    const Lock guard(lock_);
    const int32_t before = CountDown(node.count_);
    if (before <= 0) {
        node.count_.fetch_add(1, std::memory_order_relaxed);
        surplusReleases_++;
#ifndef NDEBUG
        std::fprintf(stderr, "node '%s' released once too often\n", node.Name().c_str());
#endif
        return;
    }
    if (before > 1) return;
    dying_.push_back(&node);
    if (isBurying_) return;
    isBurying_ = true;
    while (!dying_.empty()) {
        OzrNode& last = *dying_.back();
        if (last.LetGoOfOne()) continue;
        dying_.pop_back();
        last.OnLastRelease();
        AwaitSweep(last);
    }
    isBurying_ = false;
}

void OzrNodeManager::AwaitSweep(OzrNode& node) {
    if (std::exchange(node.awaitsSweep_, true)) return;
    dead_.push_back(&node);
    if (dead_.size() % manyDead_ == 0 && user) user->OnManyDeadNodes();
}

// Nodes that somebody took up again since they died are passed over.
size_t OzrNodeManager::TakeDeadNodes(std::span<OzrNode*> taken) {
    const Lock guard(lock_);
    size_t count = 0;
    while (count < taken.size() && !dead_.empty()) {
        OzrNode* node = dead_.back();
        dead_.pop_back();
        node->awaitsSweep_ = false;
        if (node->RefCount() != 0) continue;
        Unregister(*node);
        taken[count++] = node;
    }
    return count;
}

// Deleted outside the lock: a destructor may wait for another thread that needs it.
size_t OzrNodeManager::CollectGarbage(int budget, bool full) {
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::milliseconds(budget ? budget : 80);
    std::vector<NodeRef<>> held;
    if (user) user->HoldNodes(held);
    std::array<OzrNode*, 32> dead;
    const size_t first = CountDeadNodes();
    size_t deleted = 0;
    while (const size_t count = TakeDeadNodes(dead)) {
        for (size_t i = 0; i < count; i++) delete dead[i];
        deleted += count;
        if (!full && Clock::now() >= end) break;
    }
    const Lock guard(lock_);
    if (deleted > 0) manyDead_ = std::clamp<size_t>(ManyDead * first / deleted, 1, ManyDead);
    hasUnfinishedSweep_ = !dead_.empty();
    return nodeCount_;
}

size_t OzrNodeManager::CountNodes() const {
    const Lock guard(lock_);
    return nodeCount_;
}

size_t OzrNodeManager::CountDeadNodes() const {
    const Lock guard(lock_);
    return dead_.size();
}

void OzrNodeManager::FreeAllNodes() {
    size_t left = CollectGarbage(0, true);
    for (size_t before = 0; left != 0 && left != before;) {
        before = left;
        DetachAllNodes();
        left = CollectGarbage(0, true);
    }
}

// What is still held from outside deletes itself when its last holder lets go.
void OzrNodeManager::AbandonNodes() {
    const Lock guard(lock_);
    while (OzrNode* node = firstNode_) {
        Unregister(*node);
        node->isOrphan_ = true;
    }
}

void OzrNodeManager::DetachAllNodes() {
    std::vector<NodeRef<>> nodes; // held until all have let go
    ForEachNode([&](OzrNode& node) { nodes.emplace_back(&node); });
    for (const auto& node : nodes) {
        node->ForgetNodes();
        while (node->LetGoOfOne()) {
        }
    }
}

void OzrNodeManager::ForEachNode(const std::function<void(OzrNode&)>& visit) const {
    const Lock guard(lock_);
    for (OzrNode* node = firstNode_; node; node = node->nextInManager_) visit(*node);
}

void OzrNodeManager::DumpNodes(std::FILE* file) const {
    try {
        std::vector<NodeRef<>> folded; // what they hold are no nodes yet, and making those may cause a sweep
        ForEachNode([&](OzrNode& node) {
            if (node.isFolded_ && node.RefCount() > 0) folded.emplace_back(&node);
        });
        for (const auto& node : folded) node->Unfold();
        ForEachNode([&](OzrNode& node) { node.Dump(file); });
    } catch (const std::exception& error) {
        std::fprintf(file, "%s\n", error.what());
    }
}

NodeRef<> OzrNodeManager::FindByIdentity(uint32_t identity) const {
    const Lock guard(lock_);
    OzrNode* node = firstNode_;
    while (node && (identity == 0 || node->identity_.Known() != identity)) node = node->nextInManager_;
    return NodeRef<>(node && node->RefCount() > 0 ? node : nullptr);
}

bool OzrNodeManager::AttachChild(OzrNode& parent, OzrNode& child, int32_t arrayIndex) {
    child.Unfold(); // its children have kinds of their own
    const bool inArray = parent.kind_ == NodeKind::Template || parent.kind_ == NodeKind::Array;
    child.arrayIndex_ = arrayIndex;
    child.SetKind(inArray ? NodeKind::Template : arrayIndex < 0 ? NodeKind::Plain : NodeKind::Array);
    return LinkChild(parent, child);
}

bool OzrNodeManager::LinkChild(OzrNode& parent, OzrNode& child) {
    child.sequence_ = parent.Children().counter++;
    parent.InsertBefore(child, nullptr);
    if (child.arrayOwner_ && !child.isInElementList_) child.arrayOwner_->LinkElement(child, nullptr);
    if (child.kind_ == NodeKind::Template) return LinkInstances(parent, child);
    if (child.kind_ != NodeKind::Array) return true;
    for (OzrNode* element = child.FirstElement(); element; element = element->nextElement_)
        element->SetParent(&parent);
    // One made by "new" comes with its elements.
    return child.FirstElement() || child.arrayIndex_ <= 0 || CreateElements(child, child.arrayIndex_);
}

// A new member of an array goes into every element that exists. Those that were alike still are.
bool OzrNodeManager::LinkInstances(OzrNode& parent, OzrNode& member) {
    Shape former = 0, current = 0;
    const auto link = [&](OzrNode& element) {
        const Shape before = element.shape_;
        if (!LinkInstance(member, element)) return false;
        if (!IsOfCopies(before)) return true;
        if (before != former) former = before, current = ShapeOfCopies(element.shape_);
        element.shape_ = current;
        return true;
    };
    for (OzrNode* element = parent.FirstElement(); element; element = element->nextElement_) {
        if (element->kind_ == NodeKind::Array) {
            for (OzrNode* inner = element->FirstElement(); inner; inner = inner->nextElement_)
                if (!link(*inner)) return false;
        } else if (element->kind_ != NodeKind::Template && !link(*element)) {
            return false;
        }
    }
    return true;
}

bool OzrNodeManager::LinkInstance(OzrNode& member, OzrNode& element) {
    const NodeRef<> instance = CreateInstance(member);
    return instance && LinkChild(element, *instance);
}

NodeRef<> OzrNodeManager::CreateInstance(OzrNode& member) {
    const bool isArray = member.arrayIndex_ >= 0; // gets its elements when it is linked
    return CloneFor(member, isArray ? NodeKind::Array : NodeKind::Plain, isArray ? nullptr : &member);
}

// An array inside an array takes the members of the one that it is an instance of.
NodeRef<> OzrNodeManager::CreateElement(OzrNode& array) {
    if (user && user->WantsToStop()) return {};
    return CloneFor(array, NodeKind::Element, array.arrayOwner_ ? array.arrayOwner_ : &array);
}

// A copy that belongs to an array or member, with instances of the children of `members`.
NodeRef<> OzrNodeManager::CloneFor(OzrNode& owner, NodeKind kind, const OzrNode* members) {
    NodeRef<> copy = NodeRef<>::Adopt(owner.Clone());
    if (!copy) return {};
    copy->arrayOwner_ = &owner;
    copy->SetKind(kind);
    if (!members) return copy;
    const bool isBare = !copy->FirstChild();
    for (OzrNode* member = members->FirstChild(); member; member = member->next_)
        if (!LinkInstance(*member, *copy)) return {};
    if (isBare) copy->shape_ = ShapeOfCopies(members->shape_);
    return copy;
}

OzrNode* OzrNodeManager::InsertElements(OzrNode& array, OzrNode* before, int32_t count) {
    OzrNode *first = nullptr, *last = nullptr;
    for (; count > 0; count--) {
        const NodeRef<> element = CreateElement(array);
        const bool isAccepted = element && (last ? array.AppendArrayElement(*element, last)
                                                 : array.InsertArrayElement(*element, before));
        if (!isAccepted) break;
        last = element.get();
        if (!first) first = last;
    }
    if (first) OnElementsAdded(*first, *last);
    return count > 0 ? nullptr : last;
}

OzrNode* OzrNodeManager::AppendElements(OzrNode& array, OzrNode* after, int32_t count) {
    OzrNode *first = nullptr, *last = after;
    for (; count > 0; count--) {
        const NodeRef<> element = CreateElement(array);
        if (!element || !array.AppendArrayElement(*element, last)) break;
        last = element.get();
        if (!first) first = last;
    }
    if (first) OnElementsAdded(*first, *last);
    return count > 0 || !first ? nullptr : last;
}

void OzrNodeManager::ReorderChildren(OzrNode& parent, std::span<OzrNode* const> order) {
    OzrNode* previous = nullptr;
    int32_t sequence = 0;
    for (OzrNode* child : order) {
        child->previous_ = previous;
        child->next_ = nullptr;
        (previous ? previous->next_ : parent.Children().first) = child;
        child->sequence_ = sequence++;
        previous = child;
    }
    parent.Children().last = previous;
    parent.Children().counter = sequence + 1;
    parent.ForgetChildNames();
}
