#include "designer/formdesign/panes/object_tree.h"

#include "designer/base/documents/document_area.h"
#include "designer/base/files/encodings.h"
#include "designer/base/panes.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/editor/documents/ozr_doc.h"
#include "designer/formdesign/design_objects.h"
#include "designer/formdesign/surface/design_dialogs.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/scripts/pj_ozr_file.h"

#include <QClipboard>
#include <QDrag>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QMimeData>
#include <QScrollBar>
#include <QStandardItemModel>

namespace {

constexpr int treeRowRole = Qt::UserRole;
constexpr std::string_view surfaceCommands[] = {"edit.cut",          "edit.copy",      "edit.paste",
                                                "edit.delete",       "edit.selectAll", "design.insertChild",
                                                "design.editInPlace"};

} // namespace

CObjectTree::CObjectTree(CAppRootNode& root) : root_(root), model_(new QStandardItemModel(this)) {
    setObjectName("design.objects");
    setModel(model_);
    setFrameShape(QFrame::NoFrame);
    setHeaderHidden(true);
    setUniformRowHeights(true);
    setEditTriggers(NoEditTriggers);
    setExpandsOnDoubleClick(false);
    setDragEnabled(true);
    connect(this, &QTreeView::expanded, this,
            [this](const QModelIndex& index) { NoteExpansion(index, true); });
    connect(this, &QTreeView::collapsed, this,
            [this](const QModelIndex& index) { NoteExpansion(index, false); });
}

CObjectTree::~CObjectTree() {
    if (script_) script_->RemoveListener(*this);
}

void CObjectTree::SetFile(CPjOzrFile* file) {
    if (file != file_) {
        if (script_) script_->RemoveListener(*this);
        file_ = file;
        script_ = file ? &file->Script() : nullptr;
        if (script_) script_->AddListener(*this);
        rows_.clear();
        MakeItems();
    }
    Refill();
}

// Items

void CObjectTree::Refill() {
    std::vector<Row> rows;
    if (OzrObject* root = script_ ? script_->GetRootObject() : nullptr) Collect(*root, rows);
    if (rows != rows_) {
        rows_ = std::move(rows);
        MakeItems();
    }
    if (!script_) return;
    const std::string text = rows_.empty() ? file_->GetSourceText().value_or("?") : "?";
    isTextBlank_ = text.find_first_not_of(" \t\r\n") == text.npos;
    ShowSelection();
    if (isVisible()) root_.GetServices().panes.SetSubject(Pane::Object, file_->GetName());
}

// Views sort their children; the text's order stays as it is.
void CObjectTree::Collect(OzrObject& parent, std::vector<Row>& rows) const {
    std::multimap<size_t, std::pair<OzrObject*, Row>> children;
    for (OzrObject* child : script_->GetTreeChildren(parent)) {
        Row row{GetNamePath(*child), child->Class().Name(), child->DesignPart()->IsEditable()};
        const Definition* definition = script_->Definitions()->FindDefinition(row.path);
        children.emplace(definition ? definition->whole.begin : std::string::npos,
                         std::pair(child, std::move(row)));
    }
    for (auto& [place, child] : children) {
        rows.push_back(std::move(child.second));
        Collect(*child.first, rows);
    }
}

void CObjectTree::MakeItems() {
    const int scrolled = verticalScrollBar()->value();
    model_->removeRows(0, model_->rowCount());
    items_.clear();
    std::map<std::string, QIcon> icons;
    QList<QStandardItem*> tops;
    for (size_t index = 0; index < rows_.size(); index++) {
        const Row& row = rows_[index];
        const auto [icon, isNew] = icons.try_emplace(row.className);
        if (const OzrObject* object = isNew ? script_->FindObject(row.path) : nullptr)
            icon->second = Icon(script_->Classes()->InfoOf(object->Class()).iconName);
        auto* item = new QStandardItem(icon->second, FromNarrow(row.path.back()));
        item->setData(qulonglong(index), treeRowRole);
        item->setToolTip(FromNarrow(row.className));
        item->setDragEnabled(row.isEditable);
        if (!row.isEditable) item->setForeground(palette().placeholderText());
        items_[row.path] = item;
        if (row.path.size() == 1)
            tops << item;
        else
            items_.at(NamePath(row.path.begin(), row.path.end() - 1))->appendRow(item);
    }
    for (QStandardItem* top : tops) model_->appendRow(top);
    for (const auto& [path, item] : items_) {
        const IOzrObject* part = item->hasChildren() ? IOzrObject::Of(script_->FindObject(path)) : nullptr;
        if (part && (part->isExpanded || path.size() == 1)) expand(item->index());
    }
    doItemsLayout();
    verticalScrollBar()->setValue(scrolled);
}

void CObjectTree::changeEvent(QEvent* event) {
    if (event->type() == QEvent::PaletteChange && script_ && script_->GetRootObject()) {
        rows_.clear(); // the dim ones have the old colour
        Refill();
    }
    QTreeView::changeEvent(event);
}

void CObjectTree::paintEvent(QPaintEvent* event) {
    QTreeView::paintEvent(event);
    if (rows_.empty() && script_ && script_->HasTriedToRun() && !script_->GetRootObject())
        PaintHint(*viewport(), Tr(isTextBlank_ ? "design.emptyScript" : "design.noObjects"));
}

void CObjectTree::ShowSelection() {
    QItemSelection selection;
    for (const NamePath& path : SelectedPaths(*script_)) {
        const auto found = items_.find(path);
        if (found == items_.end()) continue;
        const QModelIndex index = found->second->index();
        const QModelIndex last =
            selection.empty() ? QModelIndex() : QModelIndex(selection.back().bottomRight());
        if (last.isValid() && last.siblingAtRow(last.row() + 1) == index)
            selection.back() = {selection.back().topLeft(), index};
        else
            selection.append(QItemSelectionRange(index));
    }
    selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
    if (selection.empty() || selection.contains(currentIndex())) return;
    selectionModel()->setCurrentIndex(selection.front().topLeft(), QItemSelectionModel::NoUpdate);
    scrollTo(currentIndex()); // unfolds what lies above it
}

void CObjectTree::NoteExpansion(const QModelIndex& index, bool isExpanded) {
    if (IOzrObject* part = IOzrObject::Of(ObjectAt(index))) part->isExpanded = isExpanded;
}

const CObjectTree::Row* CObjectTree::RowAt(const QModelIndex& index) const {
    return index.isValid() ? &rows_[index.data(treeRowRole).toUInt()] : nullptr;
}

OzrObject* CObjectTree::ObjectAt(const QModelIndex& index) const {
    return index.isValid() ? script_->FindObject(RowAt(index)->path) : nullptr;
}

bool CObjectTree::IsFileActive() const {
    return file_ && file_->IsOpen() && root_.GetServices().documents.Active() == file_->ScriptDocument();
}

ICommandTarget* CObjectTree::DesignPage() const {
    const CChildFrameBase* frame = IsFileActive() ? file_->ScriptDocument()->Frame() : nullptr;
    const bool shows = frame && frame->CurrentPage() == PageKind::Design;
    return shows ? dynamic_cast<ICommandTarget*>(frame->Page(PageKind::Design)) : nullptr;
}

// The user

// The script's selection is the one that shows.
QItemSelectionModel::SelectionFlags CObjectTree::selectionCommand(const QModelIndex&, const QEvent*) const {
    return QItemSelectionModel::NoUpdate;
}

void CObjectTree::ChooseCurrent() {
    OzrObject* object = ObjectAt(currentIndex());
    if (!object || !RowAt(currentIndex())->isEditable) return;
    if (IsFileActive())
        script_->Selection().Set({&object, 1});
    else
        selectionModel()->select(currentIndex(), QItemSelectionModel::ClearAndSelect);
}

void CObjectTree::mousePressEvent(QMouseEvent* event) {
    const QModelIndex index = indexAt(event->pos());
    if (visualRect(index).contains(event->pos())) { // not on the mark that unfolds it
        selectionModel()->setCurrentIndex(index, QItemSelectionModel::NoUpdate);
        ChooseCurrent();
    }
    QTreeView::mousePressEvent(event);
}

void CObjectTree::mouseDoubleClickEvent(QMouseEvent* event) {
    const QModelIndex index = indexAt(event->pos());
    if (event->button() != Qt::LeftButton || !visualRect(index).contains(event->pos()))
        return QTreeView::mouseDoubleClickEvent(event);
    if (RowAt(index)->isEditable) OpenCurrent();
}

void CObjectTree::keyPressEvent(QKeyEvent* event) {
    const QModelIndex before = currentIndex();
    const OzrObject* object = ObjectAt(before);
    if (object && IsEnterKey(*event)) return RowAt(before)->isEditable ? OpenCurrent() : void();
    if (object && event->key() == Qt::Key_F1)
        return ShowHelpOfClass(root_, script_->Classes(), object->Class());
    if (IsMenuKey(*event)) return ShowMenu(mapToGlobal(keyboardMenuPlace));
    if (event->matches(QKeySequence::Paste)) return Q_EMIT PasteRefused();
    QTreeView::keyPressEvent(event);
    if (currentIndex() != before) ChooseCurrent();
}

void CObjectTree::contextMenuEvent(QContextMenuEvent* event) {
    if (event->reason() != QContextMenuEvent::Mouse)
        ShowMenu(mapToGlobal(keyboardMenuPlace));
    else if (indexAt(event->pos()) == currentIndex())
        ShowMenu(event->globalPos());
}

void CObjectTree::ShowMenu(const QPoint& screenPoint) {
    if (OzrObject* object = ObjectAt(currentIndex()))
        ShowObjectMenu(root_.GetServices().commands, *object, true, screenPoint);
}

void CObjectTree::startDrag(Qt::DropActions) {
    const Row* row = RowAt(currentIndex());
    if (!row || !row->isEditable) return;
    auto* text = new QMimeData;
    text->setText(PathText(row->path));
    auto* drag = new QDrag(this);
    drag->setMimeData(text);
    drag->exec(Qt::CopyAction);
}

void CObjectTree::OpenCurrent() {
    const NamePath path = RowAt(currentIndex())->path;
    CPjOzrFile& file = *file_;
    if (!file.OpenDocument()) return;
    SelectPaths(file.Script(), {&path, 1});
    file.Script().ShowObjectSource(path);
}

void CObjectTree::AddClass() {
    const NamePath package = {RowAt(currentIndex())->path.front()};
    AddClassDlg dialog(*script_->Classes(), root_.GetServices().window);
    if (RunDialog(dialog) && script_) script_->AddClass(package, dialog.BaseClass(), dialog.Name());
}

std::optional<CommandState> CObjectTree::StateOf(std::string_view command) {
    const Row* row = RowAt(currentIndex());
    if (command == "design.jump" || command == "design.copyPath") return CommandState{row != nullptr};
    if (command == "design.addClass") return CommandState{row && IsFileActive()};
    if (!std::ranges::count(surfaceCommands, command)) return {};
    // On a dim item they would act on another object than the one that was asked about.
    ICommandTarget* page = row && row->isEditable ? DesignPage() : nullptr;
    return page ? page->StateOf(command) : CommandState{false};
}

void CObjectTree::Execute(std::string_view command) {
    if (command == "design.jump") return OpenCurrent();
    if (command == "design.addClass") return AddClass();
    if (command == "design.copyPath")
        return QGuiApplication::clipboard()->setText(PathText(RowAt(currentIndex())->path));
    DesignPage()->Execute(command);
}
