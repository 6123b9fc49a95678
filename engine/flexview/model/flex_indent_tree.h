// The tree that the keys of an indent label make of the rows, in the order in which they stand.
#pragma once

#include "engine/flexview/model/flex_table.h"

// What a row shows of the tree.
struct FlexBranch {
    int depth = 0;
    bool hasChildren = false, hidesChildren = false;
    std::vector<int> linesGoingOn; // the depths at which a line leads past the row to a later sibling
};

class FlexIndentTree {
public:
    void Rebuild(const FlexTable& table); // after the groups

    bool HidesRows() const { return hidesRows_; }
    bool IsHidden(int row) const { return hidesRows_ && nodes_[row].isHidden; }
    int ShownRowOf(int row) const { // itself, or the folded root that hides it
        while (IsHidden(row)) row--;
        return row;
    }
    int DepthOf(int row) const { return row < std::ssize(nodes_) ? nodes_[row].depth : 0; }
    FlexBranch BranchOf(int row) const;

private:
    struct Node {
        int depth = 0;
        int parent = -1;
        int lineAbove = -1; // the nearest ancestor that has a later sibling
        bool hasLaterSibling = false, isHidden = false;
    };
    void LinkLines();

    std::vector<Node> nodes_; // none without a tree
    bool hidesRows_ = false;
};
