#pragma once

#include <QObject>

class CPjNodeBase;
class CProject;

// What happens in the workspace, told at once. No receiver may keep a node beyond its NodeRemoving.
class WorkspaceEvents : public QObject {
    Q_OBJECT

Q_SIGNALS:
    void NodeAdded(CPjNodeBase* node);    // with all below it
    void NodeRemoving(CPjNodeBase* node); // and all below it
    void NodeMoved(CPjNodeBase* node);
    void NodeChanged(CPjNodeBase* node); // its name, text, icon or state

    void ProjectOpened(CProject* project);
    void ProjectSaved(CProject* project);
    void ProjectReleased();
    void ReloadingClasses(); // what was fetched for the old ones is stale
    void ClassesReloaded();

    // For the project view.
    void SelectionWanted(CPjNodeBase* node);
    void ListedFileWanted(const QString& name); // in the selected bookmark
    void PreviewChanged(CPjNodeBase* node);
    void PreviewWritten(CPjNodeBase* node, const QString& picture);
};
