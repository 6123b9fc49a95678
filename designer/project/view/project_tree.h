#pragma once

#include "designer/base/commands/command_target.h"

#include <QKeyEvent>
#include <QTreeView>

class CAppRootNode;
class CPjNodeBase;
class CProject;
class ProjectTreeModel;

class CProjectTree : public QTreeView, public ICommandTarget {
    Q_OBJECT

public:
    explicit CProjectTree(CAppRootNode& root);

    CPjNodeBase* GetSelectedNode() const { return selected_; }
    void SelectNode(CPjNodeBase* node); // unfolds the way to it
    void Unfold(const CPjNodeBase& node);
    CPjNodeBase* GetNeighbourNode(const CPjNodeBase& node) const; // to select when that one has gone

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;
    void keyboardSearch(const QString& typed) override;

Q_SIGNALS:
    void SelectionMoved();
    void SelectedPressed();                     // once more
    void MenuWanted(const QPoint& screenPoint); // for the selected node
    void FilesDropped(const QStringList& paths);

protected:
    void currentChanged(const QModelIndex& current, const QModelIndex& previous) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void startDrag(Qt::DropActions actions) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    void OpenSelected();
    void DropFiles(const QStringList& paths, CPjNodeBase* target);
    const char* DeletingCommand() const;

    CAppRootNode& root_;
    ProjectTreeModel* model_;
    CPjNodeBase* selected_ = nullptr;
    const CPjNodeBase* pressed_ = nullptr; // may be gone
};

// Where a view's context menu opens; no value when the pointer is on no item, or the key finds none selected.
std::optional<QPoint> MenuPoint(QAbstractItemView& view, const QContextMenuEvent& event);
