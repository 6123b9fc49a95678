// Who stands around an edited script: the file that it belongs to, and the views that show its objects.
#pragma once

#include "designer/script/classes/ozr_class_manager_p.h"
#include "designer/script/run/script_settings.h"

class IOutput;

class IScriptHost {
public:
    virtual ~IScriptHost() = default;

    virtual ScriptSettings GetScriptSettings() const = 0;
    virtual ClassModel GetClassModel() const = 0;
    virtual std::string GetScriptUrl() const = 0; // UTF-8
    virtual IOutput& GetOutput() const = 0;
    virtual bool AllowsEdit() = 0; // asked once for each gesture
    // Whether files that the text imports, or an archive, are others than in the last run.
    virtual bool HaveSourcesChanged() const { return false; }

    // What a kind of file says of its objects. The candidates are the root's, in the order of the text.
    virtual OzrObject* ChooseMainObject(std::span<OzrObject* const> objects) const {
        return objects.empty() ? nullptr : objects.front();
    }
    virtual OzrObject* ChooseFirstSelection(OzrObject& main) const { return &main; }
    virtual bool CheckMainObject(OzrObject* /*main*/) { return true; } // false: the run has failed
};

// Listeners keep name paths or identities of objects, never pointers.
class IScriptListener {
public:
    virtual ~IScriptListener() = default;

    // A whole run begins: they and their windows are still there.
    virtual void OnObjectsGoing() {}
    // It is over, and the selection is back. After a failure there is no root.
    virtual void OnObjectsReplaced() {}

    virtual void OnObjectsChanged() {}   // the same objects have other values, comments or children
    virtual void OnSelectionChanged() {} // follows neither of the two above
    virtual void OnExtentChanged(int /*width*/, int /*height*/) {} // the room that the main window needs
};
