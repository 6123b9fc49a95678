// Objects that scripts have deleted stay in the tree until the views have followed, and every search passes
// over them. Those that never had a view need not wait for that.
#pragma once

#include "engine/core/object/ozr_object.h"

class DeletedObjects {
public:
    // What the method is about to delete. True: so many wait that they should leave soon.
    bool Watch(OzrObject& object, int method);

    // While nothing goes through the tree. Who is held, or holds one that is, stays until the views follow.
    void LeaveTree();
    void Forget() { waiting_.clear(); }

private:
    void Add(OzrObject& object);

    std::vector<NodeRef<OzrObject>> waiting_;
};
