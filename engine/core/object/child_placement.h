// Which object may live under which.
#pragma once

#include "engine/core/object/ozr_object.h"

class ChildPlacement {
public:
    // `appended`: an object that exists already is taken into the tree, instead of one that is declared
    // there.
    ChildPlacement(OzrObject& parent, const OzrClassDescriptor& childClass, int32_t arrayIndex,
                   bool appended);

    // False with an error pending. `valueClass`: the class of the value that a declaration names, if any.
    bool Allows(const OzrClassDescriptor* valueClass);

private:
    bool Refuse(int error, MessageArguments arguments);
    bool AllowsValue(const OzrClassDescriptor& valueClass);
    bool AllowsArray();
    bool AllowsItem();
    bool AllowsAnother();
    bool AllowsDisplay();
    bool IsItem() const;
    bool IsItemClassItself() const;
    bool HasLivingChild(const std::function<bool(const OzrObject&)>& counts) const;

    OzrObject& parent_;
    const OzrClassDescriptor& parentClass_;
    const OzrClassDescriptor& class_;
    const OzrClassEntry::Flags& flags_;
    bool isElement_;
    bool appended_;
    char itemMode_; // '+', '*' or none: what the parent takes besides its items
};
