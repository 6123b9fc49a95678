// What the sources of EditedScript share.
#pragma once

#include "designer/script/run/design_context.h"
#include "designer/script/run/edited_script.h"

// All that depends on the project's target.
struct EditedScript::Engine {
    explicit Engine(RuntimeTarget itsTarget) : target(itsTarget), classes(target) {}

    const RuntimeTarget target;
    DesignerShell shell;
    OzrClassManagerD classes;
    OzrDocManager definitions{classes};
    DesignContext context{shell, classes};
    size_t objectWarning = 0;
};

// A change that the definitions have already, on its way to the objects and the editor.
struct EditedScript::Edit {
    QString subject;          // for messages
    std::string statements{}; // that do the same to the living objects
    bool runsWholeText = false;
    std::vector<std::pair<NamePath, std::string>> renamed{};
    std::optional<NamePath> selects{};
    std::map<size_t, QString> subjects{}; // of the statements, by where each ends for the engine

    void Add(const NamePath& object, const std::string& members, const QString& itsSubject);
    QString SubjectOf(const SourcePosition& error) const;
};
