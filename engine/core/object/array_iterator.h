// What the class "_iterator" does for the tree: it hands out the elements of an array of objects.
#pragma once

class OzrObject;

class IArrayIterator {
public:
    virtual ~IArrayIterator() = default;
    virtual void Iterate(OzrObject& array) = 0; // from the first living element on
};
