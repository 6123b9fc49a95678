// Keeps the selection and the open items of the object tree while a run makes all objects anew.
#pragma once

#include "designer/script/objects/i_ozr_object.h"

class CObjectHolder {
public:
    CObjectHolder() = default;
    explicit CObjectHolder(OzrObject* root); // with all that is selected or expanded below it

    void AddSelectedObject(NamePath path) { selected_.push_back(std::move(path)); }
    void SelectInstead(NamePath path) { selected_ = {std::move(path)}; }
    void AddExpandedObject(NamePath path) { expanded_.push_back(std::move(path)); }
    void RenamePath(const NamePath& old, const std::string& newName); // also of what lies below it

    // Both empty their list. When no selected object is left, the parent of the first one is selected.
    void RestoreExpanded(OzrObject& root);
    void RestoreSelection(OzrObject& root);

private:
    std::vector<NamePath> selected_, expanded_;
};
