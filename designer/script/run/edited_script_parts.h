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

// A change of the definitions, on its way to the objects and the editor. It takes itself back unless it is
// committed.
class EditedScript::Edit {
public:
    // It starts from the editor's present text. False: there is none that runs, or the host refuses.
    explicit Edit(EditedScript& script)
        : script_(script), isOpen_(script.FollowEditor() && script.host_.AllowsEdit()) {}
    ~Edit() { TakeBack(); }
    Edit(const Edit&) = delete;
    Edit& operator=(const Edit&) = delete;
    explicit operator bool() const { return isOpen_; }

    OzrDocManager& Definitions() { return script_.engine_->definitions; }

    enum class Result { Done, DoesNotRun, Refused };
    Result Try(Errors telling); // afterwards it is committed or taken back
    bool Commit() { return Try(Errors::OfEdit) == Result::Done; }
    bool Refuse(); // what the definition can never have, such as the members of a function

    void AddPart(NamePath object, std::string member, const QString& itsSubject) {
        parts_.push_back({std::move(object), std::move(member), itsSubject});
    }
    void TellError(const ShellError& error) const;
    void TellNotice(const ShellError& notice, int style) const; // the edit goes on

    QString subject;            // for messages
    bool changesObjects = true; // comments do not
    std::vector<std::pair<NamePath, std::string>> renamed;
    std::optional<NamePath> selects;

private:
    struct Part {
        NamePath object;
        std::string member;
        QString subject;
    };

    void TakeBack(); // the text
    void BringBack(const CObjectHolder& before);
    QString SubjectOf(const SourcePosition& error) const;
    bool TellObstacle(const ShellError& error) const;
    CObjectHolder KeptObjects() const;

    EditedScript& script_;
    bool isOpen_;
    std::vector<Part> parts_; // of a gesture that changes several things
    std::string old_;         // the text before
    TextEdits edits_;
};
