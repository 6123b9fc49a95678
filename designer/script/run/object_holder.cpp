#include "designer/script/run/object_holder.h"

#include "engine/core/object/object_walkers.h"
#include "engine/text/ignore_case.h"

#include <algorithm>

CObjectHolder::CObjectHolder(OzrObject* root) {
    if (!root) return;
    for (OzrObjectWalker walker(root); OzrObject* object = walker.MoveNext();) {
        const IOzrObject* part = object->DesignPart();
        if (part && part->IsSelected()) AddSelectedObject(GetNamePath(*object));
        if (part && part->isExpanded) AddExpandedObject(GetNamePath(*object));
    }
}

void CObjectHolder::RenamePath(const NamePath& old, const std::string& newName) {
    const auto isSame = [](const std::string& left, const std::string& right) {
        return EqualsIgnoreCase(left, right);
    };
    for (auto* paths : {&selected_, &expanded_})
        for (NamePath& path : *paths)
            if (!old.empty() && path.size() >= old.size() &&
                std::equal(old.begin(), old.end(), path.begin(), isSame))
                path[old.size() - 1] = newName;
}

void CObjectHolder::RestoreExpanded(OzrObject& root) {
    for (const NamePath& path : std::exchange(expanded_, {}))
        if (IOzrObject* part = IOzrObject::Of(FindByNamePath(&root, path))) part->isExpanded = true;
}

void CObjectHolder::RestoreSelection(OzrObject& root) {
    std::vector<NamePath> paths = std::exchange(selected_, {});
    const auto select = [&](const NamePath& path) {
        IOzrObject* part = IOzrObject::Of(FindByNamePath(&root, path));
        if (part) part->Select();
        return part != nullptr;
    };
    if (std::ranges::count_if(paths, select) > 0 || paths.empty() || paths[0].size() < 2) return;
    paths[0].pop_back();
    select(paths[0]);
}
