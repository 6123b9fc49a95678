#pragma once

#include "designer/project/model/app_root_node.h"
#include "designer/project/project_commands.h"
#include "designer/project/scripts/script_support.h"
#include "designer/project/view/project_view.h"

class Document;

// The projects' part of the main window: the workspace, its pane and its commands.
class ProjectRoom : public QObject {
public:
    explicit ProjectRoom(EditorContext& editors);
    ~ProjectRoom() override;

    CAppRootNode& Root() { return root_; }
    ScriptSupport& Scripts() { return scripts_; }
    ProjectView& View() { return view_; }
    CPjNodeBase* SelectedNode() const;
    CPjFile* FileOf(const Document* document) const; // null for one outside the projects

    void OpenProjects(const QStringList& paths) { commands_.OpenProjects(paths); }

    // Closes all documents and saves the projects, which the next start opens again. False when the
    // user wants to stay.
    bool PrepareToQuit();

    // Asks nothing and closes nothing: the next start opens the same documents, and offers what was not
    // saved.
    void PrepareToEndAtOnce();

    // Closes the projects while the rooms above, which have nodes in them, still stand.
    void CloseProjects();

protected:
    bool eventFilter(QObject* window, QEvent* event) override;

private:
    void ReopenDocumentsSoon();
    void ServeEditorExtensions(EditorContext& editors);

    CAppRootNode root_;
    ScriptSupport scripts_{root_};
    ProjectView view_;
    ProjectCommands commands_;
    QStringList justOpened_; // project files whose documents are still to come back
    bool hasOfferedLoose_ = false;
};
