// The selected objects of a script. Only what its text defines can be selected. Whole runs make new objects,
// and CObjectHolder carries the selection across.
#pragma once

#include "designer/script/objects/i_ozr_object.h"

#include <functional>

class EditedScript;
class IScriptHost;

class ScriptSelection {
public:
    ScriptSelection(EditedScript& script, const IScriptHost& host, std::function<void()> onChanged)
        : script_(script), host_(host), onChanged_(std::move(onChanged)) {}

    // In the order of the tree; of an array, its first element.
    std::vector<OzrObject*> Objects() const;
    OzrObject* First() const;
    std::vector<NamePath> Paths() const; // of the declarations: two elements of one array have one

    bool Add(OzrObject& object);    // besides the others
    void Remove(OzrObject& object); // the main object takes the place of the last one
    void Set(std::span<OzrObject* const> objects);

    // Without telling anybody: the caller is about to.
    void Clear();
    void KeepSomething();

private:
    void TellOfChange();

    EditedScript& script_;
    const IScriptHost& host_;
    const std::function<void()> onChanged_;
};
