#include "engine/core/object/child_index.h"

#include "engine/core/object/ozr_node.h"

size_t ChildIndex::SlotOf(uint32_t hash) const {
    const size_t mask = chains_.size() - 1;
    size_t slot = hash & mask;
    while (chains_[slot].isUsed && chains_[slot].hash != hash) slot = (slot + 1) & mask;
    return slot;
}

void ChildIndex::Grow() {
    std::vector<Chain> old(chains_.size() * 2);
    old.swap(chains_);
    used_ = 0;
    for (const Chain& chain : old) {
        if (!chain.first) continue;
        chains_[SlotOf(chain.hash)] = chain;
        used_++;
    }
}

void ChildIndex::Append(OzrNode& child) {
    child.nextNamesake_ = nullptr;
    Chain* chain = &chains_[SlotOf(child.nameHash_)];
    if (!chain->isUsed) {
        if (2 * (used_ + 1) > chains_.size()) {
            Grow();
            chain = &chains_[SlotOf(child.nameHash_)];
        }
        *chain = {child.nameHash_, true, nullptr, nullptr};
        used_++;
    }
    (chain->last ? chain->last->nextNamesake_ : chain->first) = &child;
    chain->last = &child;
}

void ChildIndex::Remove(OzrNode& child) {
    Chain& chain = chains_[SlotOf(child.nameHash_)];
    OzrNode* previous = nullptr;
    for (OzrNode* node = chain.first; node != &child; node = node->nextNamesake_) previous = node;
    (previous ? previous->nextNamesake_ : chain.first) = child.nextNamesake_;
    if (chain.last == &child) chain.last = previous;
    child.nextNamesake_ = nullptr;
}

OzrNode* ChildIndex::Find(const NameKey& name) const {
    OzrNode* node = chains_[SlotOf(name.hash)].first;
    while (node && !node->IsNamed(name)) node = node->nextNamesake_;
    return node;
}
