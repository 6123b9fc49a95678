#include "designer/project/view/project_tree_model.h"

#include "designer/base/files/paths.h"
#include "designer/editor/pane/dragged_file.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "designer/project/view/node_looks.h"
#include "platform/base/text/letter_case.h"

#include <QMimeData>
#include <QRandomGenerator>
#include <algorithm>

namespace {

std::u16string_view NameView(const CPjNodeBase* node) {
    return {QStringView(node->GetName()).utf16(), static_cast<size_t>(node->GetName().size())};
}

bool ComesBefore(const CPjNodeBase* a, const CPjNodeBase* b) {
    return plat::LessInAnyCase(NameView(a), NameView(b));
}

bool IsMeantBy(const QString& typed, CPjNodeBase& node) {
    const CPjFile* file = node.AsFile();
    const QString names[] = {node.GetName(), file ? file->RelativeUrlPath() : QString(), node.ItemText()};
    return std::ranges::any_of(
        names, [&](const QString& name) { return name.startsWith(typed, Qt::CaseInsensitive); });
}

int RowIn(const std::vector<CPjNodeBase*>& rows, const CPjNodeBase* node) {
    return static_cast<int>(std::ranges::find(rows, node) - rows.begin());
}

// Among the others, if it is in the rows already.
int SortedRow(const std::vector<CPjNodeBase*>& rows, const CPjNodeBase* node) {
    const auto place =
        std::ranges::find_if(rows, [&](const CPjNodeBase* row) { return ComesBefore(node, row); });
    return static_cast<int>(place - rows.begin());
}

} // namespace

ProjectTreeModel::ProjectTreeModel(CAppRootNode& root, QObject* parent)
    : QAbstractItemModel(parent), root_(root) {
    Mirror(&root);
    connect(&root.Events(), &WorkspaceEvents::NodeAdded, this, &ProjectTreeModel::OnAdded);
    connect(&root.Events(), &WorkspaceEvents::NodeRemoving, this, &ProjectTreeModel::OnRemoving);
    connect(&root.Events(), &WorkspaceEvents::NodeMoved, this, &ProjectTreeModel::Replace);
    connect(&root.Events(), &WorkspaceEvents::NodeChanged, this, &ProjectTreeModel::OnChanged);
}

CPjNodeBase* ProjectTreeModel::NodeAt(const QModelIndex& index) const {
    return static_cast<CPjNodeBase*>(index.internalPointer());
}

QModelIndex ProjectTreeModel::IndexOf(const CPjNodeBase* node) const {
    const auto parent = parents_.find(node);
    return parent == parents_.end() ? QModelIndex()
                                    : createIndex(RowIn(RowsOf(parent->second), node), 0, node);
}

CPjNodeBase* ProjectTreeModel::DraggedNode(const QMimeData& data) const {
    return data.data(DragFormat::node) == draggedNumber_ ? dragged_ : nullptr;
}

QModelIndex ProjectTreeModel::index(int row, int column, const QModelIndex& parent) const {
    const Rows& rows = RowsOf(NodeAt(parent));
    return row >= 0 && row < std::ssize(rows) && column == 0 ? createIndex(row, 0, rows[row]) : QModelIndex();
}

QModelIndex ProjectTreeModel::parent(const QModelIndex& index) const {
    const auto found = parents_.find(NodeAt(index));
    return found == parents_.end() ? QModelIndex() : IndexOf(found->second);
}

int ProjectTreeModel::rowCount(const QModelIndex& parent) const {
    return static_cast<int>(RowsOf(NodeAt(parent)).size());
}

bool ProjectTreeModel::hasChildren(const QModelIndex& parent) const {
    return rowCount(parent) > 0;
}

QVariant ProjectTreeModel::data(const QModelIndex& index, int role) const {
    return index.isValid() ? LooksOf(*NodeAt(index), role) : QVariant();
}

// For letters typed in the tree, which know nothing of the mark or the folder that a row can begin with.
QModelIndexList ProjectTreeModel::match(const QModelIndex& start, int, const QVariant& typed, int,
                                        Qt::MatchFlags) const {
    const int rows = start.isValid() ? rowCount(start.parent()) : 0;
    for (int passed = 0; passed < rows; passed++) {
        const QModelIndex row = start.siblingAtRow((start.row() + passed) % rows);
        if (IsMeantBy(typed.toString(), *NodeAt(row))) return {row};
    }
    return {};
}

Qt::ItemFlags ProjectTreeModel::flags(const QModelIndex& index) const {
    if (!index.isValid()) return Qt::ItemIsDropEnabled;
    const NodeType type = NodeAt(index)->GetNodeType();
    Qt::ItemFlags flags = Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsDropEnabled;
    return flags.setFlag(Qt::ItemIsDragEnabled, type != NodeType::Project && type != NodeType::RootFolder);
}

QMimeData* ProjectTreeModel::mimeData(const QModelIndexList& indexes) const {
    CPjNodeBase* node = NodeAt(indexes.value(0));
    if (!node) return nullptr;
    auto* mime = new QMimeData;
    if (!node->OwningProject()->IsChangedOutside()) {
        const quint32 number = QRandomGenerator::global()->generate();
        dragged_ = node;
        draggedNumber_ = QByteArray(reinterpret_cast<const char*>(&number), sizeof number);
        mime->setData(DragFormat::node, draggedNumber_);
    }
    if (const CPjFile* file = node->AsFile()) {
        mime->setText(UrlPathOf(file->RelativeUrlPath(), file->Project().Folder())); // for scripts
        mime->setData(DraggedFile::path, file->Path().toUtf8());
        mime->setData(DraggedFile::projectFolder, file->Project().Folder().toUtf8());
        mime->setData(DragFormat::url, file->Url().toUtf8() + '\0');
        mime->setData(DragFormat::fileType, QByteArray(file->Kind().typeName) + '\0');
    }
    return mime;
}

bool ProjectTreeModel::canDropMimeData(const QMimeData* data, Qt::DropAction, int, int,
                                       const QModelIndex& targetIndex) const {
    if (data->hasUrls()) return true;
    CPjNodeBase *node = DraggedNode(*data), *target = NodeAt(targetIndex);
    return node && target && !node->Holds(*target) && node->ParentNode() != target &&
           node->GetAncestorOfType(NodeType::RootFolder) == target->GetAncestorOfType(NodeType::RootFolder) &&
           target->CanContain(*node);
}

ProjectTreeModel::Rows& ProjectTreeModel::RowsOf(const CPjNodeBase* parent) const {
    return rows_[parent ? parent : &root_];
}

void ProjectTreeModel::OnAdded(CPjNodeBase* node) {
    Rows& rows = RowsOf(node->ParentNode());
    const int row = SortedRow(rows, node);
    beginInsertRows(IndexOf(node->ParentNode()), row, row);
    rows.insert(rows.begin() + row, node);
    parents_[node] = node->ParentNode();
    Mirror(node);
    endInsertRows();
}

void ProjectTreeModel::OnRemoving(CPjNodeBase* node) {
    Rows& rows = RowsOf(node->ParentNode());
    const int row = RowIn(rows, node);
    beginRemoveRows(IndexOf(node->ParentNode()), row, row);
    rows.erase(rows.begin() + row);
    Forget(node);
    endRemoveRows();
}

void ProjectTreeModel::OnChanged(CPjNodeBase* node) {
    QModelIndex index = IndexOf(node);
    if (!index.isValid()) return;
    const Rows& rows = RowsOf(node->ParentNode());
    const auto first = rows.begin() + std::max(index.row() - 1, 0);
    const auto last = rows.begin() + std::min<ptrdiff_t>(index.row() + 2, std::ssize(rows));
    if (!std::is_sorted(first, last, ComesBefore)) {
        Replace(node);
        index = IndexOf(node);
    }
    Q_EMIT dataChanged(index, index);
}

// A move of rows, so that folding and selection go with the node.
void ProjectTreeModel::Replace(CPjNodeBase* node) {
    const CPjNodeBase *oldParent = parents_.at(node), *newParent = node->ParentNode();
    Rows &oldRows = RowsOf(oldParent), &newRows = RowsOf(newParent);
    const int from = RowIn(oldRows, node), to = SortedRow(newRows, node);
    if (!beginMoveRows(IndexOf(oldParent), from, from, IndexOf(newParent), to)) return;
    oldRows.erase(oldRows.begin() + from);
    newRows.insert(newRows.begin() + (oldParent == newParent && to > from ? to - 1 : to), node);
    parents_[node] = newParent;
    endMoveRows();
}

void ProjectTreeModel::Mirror(const CPjNodeBase* node) {
    if (node->Children().empty()) return;
    Rows& rows = rows_[node] = node->ChildNodes();
    std::ranges::stable_sort(rows, ComesBefore);
    for (const CPjNodeBase* child : rows) {
        parents_[child] = node;
        Mirror(child);
    }
}

void ProjectTreeModel::Forget(const CPjNodeBase* node) {
    for (const CPjNodeBase* child : node->ChildNodes()) Forget(child);
    rows_.erase(node);
    parents_.erase(node);
    if (node == dragged_) dragged_ = nullptr;
}
