#include "designer/script/run/script_selection.h"

#include "designer/script/run/design_context.h"
#include "designer/script/run/edited_script.h"
#include "engine/core/object/object_walkers.h"

#include <set>

std::vector<OzrObject*> ScriptSelection::Objects() const {
    std::vector<OzrObject*> selected;
    if (OzrObject* root = script_.GetRootObject())
        for (OzrObjectWalker walker(root); OzrObject* object = walker.MoveNext();)
            if (const IOzrObject* part = object->DesignPart(); part && part->IsSelected())
                selected.push_back(object);
    return selected;
}

OzrObject* ScriptSelection::First() const {
    const std::vector<OzrObject*> selected = Objects();
    return selected.empty() ? nullptr : selected.front();
}

std::vector<NamePath> ScriptSelection::Paths() const {
    std::vector<NamePath> paths;
    std::set<const OzrObject*> listed;
    for (OzrObject* object : Objects())
        if (listed.insert(&DeclaredObject(*object)).second) paths.push_back(GetNamePath(*object));
    return paths;
}

bool ScriptSelection::Add(OzrObject& object) {
    IOzrObject* part = object.DesignPart();
    if (!part || !part->IsEditable()) return false;
    part->Select();
    TellOfChange();
    return true;
}

void ScriptSelection::Remove(OzrObject& object) {
    if (IOzrObject* part = object.DesignPart()) part->Deselect();
    KeepSomething();
    TellOfChange();
}

void ScriptSelection::Set(std::span<OzrObject* const> objects) {
    Clear();
    for (OzrObject* object : objects)
        if (IOzrObject* part = IOzrObject::Of(object)) part->Select();
    TellOfChange();
}

void ScriptSelection::Clear() {
    for (OzrObject* object : Objects()) object->DesignPart()->Deselect();
}

void ScriptSelection::KeepSomething() {
    OzrObject* main = First() ? nullptr : script_.GetMainObject();
    if (IOzrObject* part = main ? IOzrObject::Of(host_.ChooseFirstSelection(*main)) : nullptr) part->Select();
}

void ScriptSelection::TellOfChange() {
    if (!script_.GetRootObject()) return;
    script_.Context()->SyncViews(); // a selected page comes to the front
    onChanged_();
}
