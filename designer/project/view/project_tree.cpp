#include "designer/project/view/project_tree.h"

#include "designer/base/commands/commands.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "designer/project/view/project_tree_model.h"

#include <QDrag>
#include <QFileInfo>
#include <QKeyEvent>
#include <QMimeData>
#include <algorithm>

namespace {

// What the document behind it would answer while the tree has the focus.
constexpr std::string_view documentCommands[] = {"layout.", "edit.undo", "edit.redo", "run.toggleBreakpoint",
                                                 "run.clearBreakpoints"};

bool LiesIn(const CProject& project, const QString& path) {
    return !RelativePath(project.Folder(), path).startsWith("../");
}

// None when a workspace file is among them: that drop is the main window's.
QStringList AddableFiles(const QMimeData& data, const CAppRootNode& root) {
    QStringList paths;
    for (const QUrl& url : data.urls()) {
        const QString path = url.toLocalFile(), extension = GetFileExtension(path).toLower();
        if (extension == "ypm" || extension == "ydp") return {};
        const auto holdsIt = [&](const CProject* project) { return LiesIn(*project, path); };
        if (QFileInfo(path).isFile() && std::ranges::any_of(root.Projects(), holdsIt)) paths << path;
    }
    return paths;
}

} // namespace

CProjectTree::CProjectTree(CAppRootNode& root) : root_(root) {
    setObjectName("project.tree");
    // Before the model hears of it, or Qt would select some other node in the middle of the removal.
    connect(&root.Events(), &WorkspaceEvents::NodeRemoving, this, [this](const CPjNodeBase* node) {
        if (selected_ && node->Holds(*selected_)) SelectNode(nullptr);
    });
    setModel(model_ = new ProjectTreeModel(root, this));
    setHeaderHidden(true);
    setFrameShape(QFrame::NoFrame);
    setUniformRowHeights(true);
    setTextElideMode(Qt::ElideMiddle);
    setDragDropMode(DragDrop);
    setDragDropOverwriteMode(true); // on a node, never between two
    setAutoExpandDelay(700);
    connect(this, &QTreeView::doubleClicked, this, &CProjectTree::OpenSelected);
}

void CProjectTree::SelectNode(CPjNodeBase* node) {
    const QModelIndex index = model_->IndexOf(node);
    selectionModel()->setCurrentIndex(index, QItemSelectionModel::ClearAndSelect);
    for (QModelIndex above = index.parent(); above.isValid(); above = above.parent()) expand(above);
    scrollTo(index);
}

void CProjectTree::Unfold(const CPjNodeBase& node) {
    expand(model_->IndexOf(&node));
}

CPjNodeBase* CProjectTree::GetNeighbourNode(const CPjNodeBase& node) const {
    const QModelIndex index = model_->IndexOf(&node);
    for (const int step : {1, -1})
        if (CPjNodeBase* sibling = model_->NodeAt(index.siblingAtRow(index.row() + step))) return sibling;
    return model_->NodeAt(index.parent());
}

std::optional<CommandState> CProjectTree::StateOf(std::string_view command) {
    if (command == "edit.delete")
        return CommandState{root_.IsIdle() &&
                            root_.GetServices().commands.StateOf(DeletingCommand()).isEnabled};
    for (const std::string_view each : documentCommands)
        if (command.starts_with(each)) return CommandState{false};
    return std::nullopt;
}

void CProjectTree::Execute(std::string_view) {
    root_.GetServices().commands.Trigger(DeletingCommand());
}

const char* CProjectTree::DeletingCommand() const {
    return selected_ && selected_->IsFolder() ? "project.deleteFolder" : "project.releaseNode";
}

void CProjectTree::keyboardSearch(const QString& typed) {
    if (typed != "*") QTreeView::keyboardSearch(typed);
}

void CProjectTree::currentChanged(const QModelIndex& current, const QModelIndex& previous) {
    QTreeView::currentChanged(current, previous);
    CPjNodeBase* const to = model_->NodeAt(current);
    if (std::exchange(selected_, to) != to) Q_EMIT SelectionMoved();
}

void CProjectTree::mousePressEvent(QMouseEvent* event) {
    pressed_ = model_->NodeAt(indexAt(event->position().toPoint()));
    const bool wasSelected = selected_ && selected_ == pressed_;
    QTreeView::mousePressEvent(event);
    if (wasSelected) Q_EMIT SelectedPressed();
}

// The first click reads the script, which can give its row another name and place.
void CProjectTree::mouseDoubleClickEvent(QMouseEvent* event) {
    const bool hasMoved =
        selected_ && selected_ == pressed_ && indexAt(event->position().toPoint()) != currentIndex();
    if (!hasMoved) return QTreeView::mouseDoubleClickEvent(event);
    if (event->button() == Qt::LeftButton) OpenSelected();
}

void CProjectTree::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) return OpenSelected();
    if (event->key() != Qt::Key_Delete) return QTreeView::keyPressEvent(event);
    if (root_.IsIdle()) Execute("edit.delete");
}

void CProjectTree::contextMenuEvent(QContextMenuEvent* event) {
    if (const std::optional<QPoint> point = MenuPoint(*this, *event)) Q_EMIT MenuWanted(*point);
}

void CProjectTree::paintEvent(QPaintEvent* event) {
    QTreeView::paintEvent(event);
    if (root_.Children().empty()) PaintHint(*viewport(), Tr("project.noProjects"));
}

// With the icon alone: a picture of the whole row would hide the folder under the pointer.
void CProjectTree::startDrag(Qt::DropActions actions) {
    if (!(currentIndex().flags() & Qt::ItemIsDragEnabled)) return;
    auto* drag = new QDrag(this);
    drag->setMimeData(model_->mimeData({currentIndex()}));
    drag->setPixmap(Icon(selected_->ItemIcon(false)).pixmap(16));
    drag->setHotSpot({-12, -12});
    drag->exec(actions, Qt::CopyAction);
}

void CProjectTree::dragEnterEvent(QDragEnterEvent* event) {
    const QMimeData& mime = *event->mimeData();
    if (!model_->DraggedNode(mime) && AddableFiles(mime, root_).isEmpty()) return event->ignore();
    setState(DraggingState);
    event->accept();
}

void CProjectTree::dragMoveEvent(QDragMoveEvent* event) {
    QTreeView::dragMoveEvent(event);
    const bool isFiles = event->mimeData()->hasUrls();
    // A file manager would take "move" as leave to delete the files.
    event->setDropAction(isFiles ? Qt::CopyAction : Qt::MoveAction);
    event->setAccepted(
        model_->canDropMimeData(event->mimeData(), {}, 0, 0, indexAt(event->position().toPoint())));
}

void CProjectTree::dropEvent(QDropEvent* event) {
    stopAutoScroll();
    setState(NoState);
    viewport()->update();
    const QModelIndex index = indexAt(event->position().toPoint());
    if (!model_->canDropMimeData(event->mimeData(), {}, 0, 0, index)) return event->ignore();
    event->setDropAction(Qt::CopyAction); // nothing is left for the source to do
    event->accept();
    CPjNodeBase *node = model_->DraggedNode(*event->mimeData()), *target = model_->NodeAt(index);
    if (!node) return DropFiles(AddableFiles(*event->mimeData(), root_), target);
    if (!node->MoveInto(*target)) return;
    SelectNode(node);
    node->OwningProject()->SaveProjectFile();
}

// Files go to the project that they are dropped on, if they lie in its folder; else to the first that has
// them.
void CProjectTree::DropFiles(const QStringList& paths, CPjNodeBase* target) {
    std::vector<CPjNodeBase*> candidates = root_.ChildNodes();
    if (target) candidates.insert(candidates.begin(), target);
    for (CPjNodeBase* candidate : candidates) {
        QStringList own = paths;
        own.removeIf([&](const QString& path) { return !LiesIn(*candidate->OwningProject(), path); });
        if (own.isEmpty()) continue;
        SelectNode(candidate);
        Q_EMIT FilesDropped(own);
        return;
    }
}

void CProjectTree::OpenSelected() {
    if (!selected_) return;
    if (CPjFile* file = selected_->AsFile())
        file->OpenDocument();
    else if (const auto* bookmark = dynamic_cast<CPjBookmark*>(selected_))
        bookmark->OpenWithShell();
}

std::optional<QPoint> MenuPoint(QAbstractItemView& view, const QContextMenuEvent& event) {
    if (event.reason() != QContextMenuEvent::Keyboard) {
        const QModelIndex index = view.indexAt(view.viewport()->mapFromGlobal(event.globalPos()));
        if (!index.isValid()) return std::nullopt;
        view.setCurrentIndex(index);
        return event.globalPos();
    }
    if (!view.currentIndex().isValid()) return std::nullopt;
    view.scrollTo(view.currentIndex());
    return view.viewport()->mapToGlobal(view.visualRect(view.currentIndex()).bottomLeft());
}
