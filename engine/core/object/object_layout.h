// What the class body of a script's class gives to each new object: its fields and functions. When the body
// only declares them, it runs for the first object alone. All others are folded: they have no children yet,
// only the values of their fields, and unfold as soon as somebody looks at their children.
#pragma once

#include "engine/core/object/ozr_object.h"

class ObjectLayout {
public:
    struct Member {
        std::string name;
        const OzrClassDescriptor* fieldClass; // null for a function
        OzrData initial;                      // of a field
        NodeRef<OzrObject> function;          // serves all folded objects; the others get copies
        int32_t field;                        // its place among the fields
        bool isHidden;                        // another one of its name is found
        SourcePosition declaredAt;            // while a debugger is attached
    };

    // Of an object whose class body has just run. Null when its children cannot be made again from what they
    // are.
    static std::unique_ptr<ObjectLayout> Of(const OzrObject& first);

    const std::vector<Member>& Members() const { return members_; }
    const std::vector<OzrData>& FirstValues() const {
        return firstValues_;
    } // of the fields that hold plain ones
    int32_t Find(const NameKey& name) const; // the place of a member, or -1
    OzrObject* FindConstructor(const OzrClassDescriptor& owningClass) const;
    OzrObject* Constructor() const { return constructor_; } // of the class or its nearest base with one
    Shape GetShape() const { return shape_; }

private:
    std::vector<Member> members_; // in their order as children
    std::vector<OzrData> firstValues_;
    OzrObject* constructor_ = nullptr;
    const Shape shape_ = NewShape();
};
