#pragma once

#include "designer/base/output.h"
#include "designer/base/services.h"
#include "designer/base/settings/designer_settings.h"
#include "designer/project/model/workspace_events.h"
#include "designer/project/model/workspace_hooks.h"
#include "designer/project/nodes/pj_file.h"

#include <QTimer>

class CGenericFileDoc;
struct EditorContext;

// The workspace. Its children are the open projects.
class CAppRootNode : public CPjNodeBase {
public:
    explicit CAppRootNode(EditorContext& editors);
    ~CAppRootNode() override;

    const Services& GetServices() const { return services_; }
    DesignerSettings& Settings() const { return services_.settings; }
    IOutput& Output() const { return services_.output; }
    EditorContext& Editors() const { return editors_; }
    WorkspaceEvents& Events() { return events_; }
    WorkspaceHooks& Hooks() { return hooks_; }
    QString UserIdentity() const; // who owns locks, bookmarks and side files
    bool IsIdle() const;          // no test run is on

    std::vector<CProject*> Projects() const;
    int
    GetProjectIndex(const CProject& project) const;   // for one that is being opened, the place it will have
    CProject* FindProject(const QString& path) const; // null when it is not open
    CProject* OpenProject(const QString& path);       // null when it is open already, or after a message
    void SetActiveProject(CProject* project);         // null: the first
    CProject* GetActiveProject() const;
    void ReloadProjectClasses();
    // A step that brings the designer down does not do so at every start: the next one leaves the project
    // closed.
    void TryWith(const CProject& project, const std::function<void()>& step);
    void StartFolderWatches();
    void StopFolderWatches();

    CPjFile* FindFileNode(const QString& path) const; // in the first project that has it
    // False when the file is in no project and cannot be read.
    bool OpenFileAtLine(const QString& path, TextPosition position = {});
    // A document of this title is used again. There need be no path.
    void ShowTextDocument(const QString& path, const QString& title, std::string content, bool isReadOnly,
                          TextPosition position = {});
    void ShowClassHelp(const QString& className, const QString& helpAddress, bool isFromArchive) const;

    // What the two timers do.
    void OnAutoBackupTimer();
    void OnWatchTimer();

    const char* ItemIcon(bool) const override { return ""; }

private:
    void StartAutoBackupTimer();

    EditorContext& editors_;
    const Services& services_;
    WorkspaceEvents events_;
    WorkspaceHooks hooks_;
    QTimer autoBackupTimer_, watchTimer_;
};

void MarkPosition(CGenericFileDoc& document, TextPosition position);
