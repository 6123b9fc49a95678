// The designer's side of an object in a design context: whether it may be edited, whether it is selected, and
// how the script names it.
#pragma once

#include "designer/script/text/definition.h"
#include "engine/core/object/ozr_object.h"

class NamingRules;

enum class ObjectMenu { Object = 623, Package = 687, Class = 688 };

class IOzrObject {
public:
    // Null for what the object tree does not show.
    static IOzrObject* Of(OzrNode* node) { return node ? AsObject(node)->DesignPart() : nullptr; }
    virtual OzrObject& Object() = 0;

    virtual bool IsEditable(); // the edited text defines it
    virtual ObjectMenu GetContextMenuId() const { return ObjectMenu::Object; }

    // An array hands both on to its first element. Views hear of it only through EditedScript.
    void Select() { MarkSelected(true); }
    void Deselect() { MarkSelected(false); }
    virtual void OnSelected(IOzrObject& chosen); // this object, or one below it

    bool IsSelected() const { return isSelected_; }
    bool isExpanded = false; // in the object tree

    // Names that neither a child, nor this object, nor one above it has, nor any of `taken`. None when one
    // would be too long.
    std::vector<std::string> MakeNewChildNames(std::string_view prefix, const NamingRules& rules, int count,
                                               std::span<const std::string> taken = {});

protected:
    IOzrObject() = default;
    IOzrObject(const IOzrObject&) {} // a copy is neither selected nor expanded
    ~IOzrObject() = default;

private:
    void MarkSelected(bool isSelected);

    bool isSelected_ = false;
};

// Elements, and what lies in them, have the paths of their arrays' declarations.
NamePath GetNamePath(const OzrNode& object);
std::string GetObjectPath(const NamePath& path); // "//.Form1.Button1", in UTF-8
OzrObject* FindByNamePath(OzrObject* root, const NamePath& path);
// What stands for an element in the object tree; any other object itself.
OzrObject& DeclaredObject(OzrObject& object);
