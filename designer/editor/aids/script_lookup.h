// Finds out what a path in the edited text stands for: by its definitions, its objects and the classes.
#pragma once

#include "designer/script/classes/ozr_class_manager_p.h"
#include "designer/script/text/ozr_script_document.h"

class OzrObject;

struct LookupTarget : PathTarget {
    const OzrObject* object = nullptr;
    bool isClass = false; // the path names the class itself
};

class ScriptLookup {
public:
    // The root holds the objects of the text that ran last, and may be null.
    ScriptLookup(ClassModel classes, const OzrObject* root, std::string text, size_t caret);

    // Without names, the definition around the caret.
    std::optional<LookupTarget> Resolve(const std::vector<std::string>& names) const;

    const OzrClassManagerP& Classes() const { return *classes_; }
    const OzrClassDescriptor* GlobalFunctions() const { return classes_->FindClassToMake("_sys_GLOBAL"); }
    const OzrObject* Root() const { return root_; }
    const OzrScriptDocument& Document() const { return document_; }

private:
    std::optional<LookupTarget> ResolveInScopes(const NamePath& names) const;
    std::optional<LookupTarget> ResolveIn(const Definition* scope, std::span<const std::string> names) const;
    const OzrObject* FindObject(std::span<const std::string> names) const;

    ClassModel classes_;
    const OzrObject* root_;
    OzrScriptDocument document_;
    const Definition* scope_;
};

std::vector<const OzrObject*> ChildrenOf(const OzrObject* object); // none of null
