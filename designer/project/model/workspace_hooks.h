// What the workspace needs of the rooms above it. Without any of them all else works.
#pragma once

#include "designer/base/extensions/extensions.h"
#include "designer/project/nodes/node_kinds.h"

#include <QIcon>
#include <functional>
#include <map>
#include <memory>
#include <optional>

class CPjFile;
class CProject;

struct NameableClass {
    QString name, description;
    QIcon icon;
};

// The class model of one project.
class IProjectClasses {
public:
    virtual ~IProjectClasses() = default;

    // From the project's settings. It notes in each reference whether it was loaded, and what it says of
    // itself.
    virtual void Rebuild() = 0;
    virtual std::vector<NameableClass> NameableClasses() = 0;
};

struct ScriptKind {
    NodeType type; // a form, a dialog or a package
    QString name;
};

class IScriptSupport {
public:
    virtual ~IScriptSupport() = default;

    virtual std::unique_ptr<IProjectClasses> MakeClasses(CProject& project) = 0;
    // What a script that is being added defines; no value for a plain one.
    virtual std::optional<ScriptKind> DetectKind(CProject& project, const QString& path) = 0;
    virtual bool BeginsPackage(CProject& project, const QString& path) = 0;
};

class ITestRuns {
public:
    virtual ~ITestRuns() = default;

    virtual bool IsIdle() const = 0;
    virtual bool NeedsFilesAsSent() const = 0; // it is on, and not about to end
    virtual void StopTestRun() = 0;            // it is over afterwards
    virtual void EndTestRun() = 0;             // soon, while the user works on
    // The user closes the project for good: redirections that name it may go with it.
    virtual void OnReleasingProject(CProject& project) = 0;
};

// Stands around each writing of a versioned project file.
class IVersionControl {
public:
    virtual ~IVersionControl() = default;

    virtual bool UpdateProjectFile(CProject& project) = 0; // false, after a line of output: do not commit
    virtual void CommitProjectFile(CProject& project) = 0;
};

using FileMaker = std::function<std::unique_ptr<CPjFile>(CProject&)>;

struct WorkspaceHooks {
    // The table of kinds. A kind of script without a row is a text that keeps the attributes that it read.
    std::map<NodeType, FileMaker> kinds;
    std::vector<ProjectWizard> wizards; // between the two of this room and those of extensions

    IScriptSupport* scripts = nullptr;
    ITestRuns* testRuns = nullptr;
    IVersionControl* versionControl = nullptr;
};
