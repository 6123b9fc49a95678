// Finds the children of a node by name without walking all of them.
#pragma once

#include "engine/core/classes/name_key.h"

#include <vector>

class OzrNode;

class ChildIndex {
public:
    // Children come in the order of the child list: the first namesake stays first.
    void Append(OzrNode& child);
    void Remove(OzrNode& child);
    OzrNode* Find(const NameKey& name) const;

private:
    // All children whose names hash alike, chained through the nodes.
    struct Chain {
        uint32_t hash = 0;
        bool isUsed = false; // stays when its last node goes, so that the search goes on behind it
        OzrNode* first = nullptr;
        OzrNode* last = nullptr;
    };

    size_t SlotOf(uint32_t hash) const;
    void Grow();

    std::vector<Chain> chains_ = std::vector<Chain>(32); // a power of two, at most half used
    size_t used_ = 0;
};
