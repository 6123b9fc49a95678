#pragma once

#include "xml/dom/xml_forward.h"

// Counts the holders of a node or of an attribute map: the link from its container and everyone outside the
// tree. A tree lives, whole, as long as anyone outside holds any part of it.
template <class Text>
class xmlBasicRefCounted {
public:
    xmlBasicRefCounted() = default;
    virtual ~xmlBasicRefCounted() = default;
    xmlBasicRefCounted(const xmlBasicRefCounted&) = delete;
    xmlBasicRefCounted& operator=(const xmlBasicRefCounted&) = delete;

    virtual void AddRef() = 0;
    virtual void Release() = 0;
    // True when nobody outside holds this or anything below it.
    virtual bool IsUnreferenced() const = 0;
    // The container; for an attribute its owner element, for a map its owner.
    virtual xmlBasicNode<Text>* GetParentNode() const = 0;

protected:
    int refCount_ = 1;
};
