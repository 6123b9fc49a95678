// The elements of an array, and what is in them, are copies of one model in one state: each has children of
// its own, but at the same places. Their common shape says so, and remembers the places alone.
#pragma once

#include "engine/core/object/ozr_node.h"

constexpr Shape copiedMark = Shape(1) << 63;

constexpr Shape ShapeOfCopies(Shape model) {
    return model | copiedMark;
}
constexpr bool IsOfCopies(Shape shape) {
    return shape & copiedMark;
}

// Among all children, also deleted ones.
inline OzrNode* ChildAt(const OzrNode& parent, int32_t position) {
    OzrNode* child = parent.FirstChild();
    for (; position > 0; position--) child = child->NextSibling();
    return child;
}
inline int32_t PositionOfChild(const OzrNode& child) {
    int32_t position = 0;
    for (const OzrNode* each = child.PreviousSibling(); each; each = each->PreviousSibling()) position++;
    return position;
}
