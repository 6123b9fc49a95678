#pragma once

#include <QAbstractItemModel>
#include <unordered_map>
#include <vector>

class CAppRootNode;
class CPjNodeBase;

namespace DragFormat {
constexpr char node[] = "yoxdesigner*04.02.00*PjNode", url[] = "yoxdesigner*URL",
               fileType[] = "yoxdesigner*FILETYPE";
}

// The workspace for a tree view. It sorts by name; the nodes keep the order of their files.
class ProjectTreeModel : public QAbstractItemModel {
public:
    ProjectTreeModel(CAppRootNode& root, QObject* parent);

    CPjNodeBase* NodeAt(const QModelIndex& index) const; // null for no index
    QModelIndex IndexOf(const CPjNodeBase* node) const;
    CPjNodeBase* DraggedNode(const QMimeData& data) const; // null unless it is this process's last drag

    QModelIndex index(int row, int column, const QModelIndex& parent) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    int rowCount(const QModelIndex& parent) const override;
    int columnCount(const QModelIndex&) const override { return 1; }
    bool hasChildren(const QModelIndex& parent) const override;
    QVariant data(const QModelIndex& index, int role) const override;
    QModelIndexList match(const QModelIndex& start, int role, const QVariant& typed, int hits,
                          Qt::MatchFlags flags) const override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;

    QStringList mimeTypes() const override { return {DragFormat::node, "text/uri-list"}; }
    QMimeData* mimeData(const QModelIndexList& indexes) const override;
    Qt::DropActions supportedDropActions() const override { return Qt::CopyAction | Qt::MoveAction; }
    bool canDropMimeData(const QMimeData* data, Qt::DropAction, int, int,
                         const QModelIndex& target) const override;

private:
    using Rows = std::vector<CPjNodeBase*>;

    Rows& RowsOf(const CPjNodeBase* parent) const;
    void OnAdded(CPjNodeBase* node);
    void OnRemoving(CPjNodeBase* node);
    void OnChanged(CPjNodeBase* node);
    void Replace(CPjNodeBase* node);
    void Mirror(const CPjNodeBase* node);
    void Forget(const CPjNodeBase* node);

    CAppRootNode& root_;
    // The tree as the views know it: a node is told of only after it has moved.
    mutable std::unordered_map<const CPjNodeBase*, Rows> rows_;
    std::unordered_map<const CPjNodeBase*, const CPjNodeBase*> parents_;
    mutable CPjNodeBase* dragged_ = nullptr;
    mutable QByteArray draggedNumber_;
};
