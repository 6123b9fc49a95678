#pragma once

#include "designer/project/view/node_menus.h"

#include <QObject>
#include <memory>

class CAppRootNode;
class CBMList;
class COZATree;
class CPreviewWnd;
class CProjectTree;
class CProjSplit;

// The project pane and this room's two contents of the object pane. All follow the selected node.
class ProjectView : public QObject {
    Q_OBJECT

public:
    explicit ProjectView(CAppRootNode& root);
    ~ProjectView() override;

    CProjectTree& Tree() const { return *tree_; }
    UserToolItems& UserTools() { return tools_; }
    void ShowSelected(); // again, after the node or its project has changed

Q_SIGNALS:
    void SelectionChanged(CPjNodeBase* node); // null for none

private:
    void OnSelectionMoved();
    void DropClosedObjects();
    void ShowObjects(CPjNodeBase* node);
    void ShowPreview();
    void ShowSubjects();
    void ShowMenu(const QPoint& screenPoint);

    CAppRootNode& root_;
    UserToolItems tools_;
    // They lie in the panes, but go with the workspace that they show.
    std::unique_ptr<CProjSplit> split_;
    std::unique_ptr<CBMList> bookmarkList_;
    std::unique_ptr<COZATree> archiveTree_;
    CProjectTree* tree_;
    CPreviewWnd* preview_;
};
