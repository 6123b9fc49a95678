#pragma once

#include "designer/base/extensions/extensions.h"
#include "designer/project/nodes/node_kinds.h"

class CAppRootNode;
class CPjBookmark;
class CPjFile;
class CPjNodeBase;
class CProject;
class ProjectView;
struct Services;

// The commands on projects and on the node that is selected in their tree.
class ProjectCommands {
public:
    ProjectCommands(CAppRootNode& root, ProjectView& view);

    // As the user does: one project is the startup project afterwards, and the classes are up to date.
    void OpenProjects(const QStringList& paths);
    void AddFiles(const QStringList& paths); // at the selected node

private:
    void BindProjectCommands();
    void BindNewCommands();
    void BindNodeCommands();

    CPjNodeBase* Node() const;
    CPjFile* File() const;
    CPjBookmark* Bookmark() const;
    CProject& Project() const;
    bool CanChange() const; // a node is selected, and its project's file is as it was read

    void NewProject();
    void AskForProject();
    void ReleaseProject();
    void ReloadProject();
    void EditSettings();
    void ReloadClasses(CProject& project); // with the designs that use them
    void Pack();

    void AskForNewFile();
    void NewFile(NodeType type, const QString& extension = {});
    void NewBookmark();
    void AskForFiles();
    void AddFolder();
    void RenameFolder();
    void DeleteFolder();
    void ReleaseNode();
    bool IsFree() const;
    void RemoveSelected();
    void EditFilter();
    void SelectAdded(CPjNodeBase* node);

    CAppRootNode& root_;
    const Services& services_;
    ProjectView& view_;
};
