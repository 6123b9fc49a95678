#include "designer/project/view/oza_tree.h"

#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/nodes/pj_oza_file.h"
#include "designer/project/view/project_tree.h"
#include "platform/base/files/name_marks.h"

#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QMenu>
#include <QMimeData>

namespace {

enum Role { urlRole = Qt::UserRole, entryRole };

QString UrlOf(const QTreeWidgetItem& item) {
    return item.data(0, urlRole).toString();
}

} // namespace

COZATree::COZATree() {
    setObjectName("project.archiveTree");
    setHeaderHidden(true);
    setFrameShape(QFrame::NoFrame);
    setUniformRowHeights(true);
    setDragDropMode(DragOnly);
    connect(this, &QTreeWidget::itemDoubleClicked, this, &COZATree::OpenEntry);
    connect(this, &QTreeWidget::itemExpanded, [](QTreeWidgetItem* item) {
        if (item->childCount() > 0) item->setIcon(0, Icon("folder-open")); // "*" unfolds files as well
    });
    connect(this, &QTreeWidget::itemCollapsed, [](QTreeWidgetItem* item) {
        if (item->childCount() > 0) item->setIcon(0, Icon("folder"));
    });
}

void COZATree::Fill(CPjOZAFile* archive) {
    clear();
    archive_ = archive;
    if (archive) FillContentsTree(archive->Contents(), *invisibleRootItem());
}

void COZATree::FillContentsTree(const COZANode& folder, QTreeWidgetItem& parent) {
    for (const auto& [key, node] : folder.children) {
        auto* item =
            new QTreeWidgetItem({QString::fromStdString(plat::WithoutMarks(node.name.toStdString()))});
        const bool isFolder = !node.children.empty();
        item->setIcon(0, isFolder ? Icon("folder") : FileIcon(node.name));
        item->setFlags(item->flags().setFlag(Qt::ItemIsDragEnabled, !isFolder));
        item->setData(0, urlRole, archive_->UrlOf(node));
        item->setData(0, entryRole, static_cast<qulonglong>(node.entry));
        FillContentsTree(node, *item);
        parent.addChild(item);
    }
}

void COZATree::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) return OpenEntry();
    QTreeWidget::keyPressEvent(event);
}

void COZATree::contextMenuEvent(QContextMenuEvent* event) {
    const std::optional<QPoint> point = MenuPoint(*this, *event);
    if (!point) return;
    const bool isMember = currentItem()->childCount() == 0;
    const QString url = UrlOf(*currentItem());
    QMenu menu(this);
    const auto add = [&](const std::string& name, bool isEnabled, const std::function<void()>& run) {
        QAction* item = menu.addAction(Tr(name), run);
        item->setStatusTip(Tr(name + ".tip"));
        item->setEnabled(isEnabled);
    };
    add("project.viewMember", isMember && !archive_->IsEncrypted(), [this] { OpenEntry(); });
    add("project.copyUrl", isMember, [&] { QApplication::clipboard()->setText(url); });
    RunMenu(menu, *point);
}

QMimeData* COZATree::mimeData(const QList<QTreeWidgetItem*>& items) const {
    auto* mime = new QMimeData;
    mime->setText(UrlOf(*items.front()));
    return mime;
}

void COZATree::OpenEntry() {
    const QTreeWidgetItem* item = currentItem();
    if (!item || item->childCount() > 0) return;
    if (archive_->IsEncrypted()) {
        CErrorMessage::ShowMessage(ProjectMessage::EncryptedArchive);
        return;
    }
    const std::optional<std::string> bytes = archive_->Extract(item->data(0, entryRole).toULongLong());
    if (bytes && !bytes->empty()) archive_->Root().ShowTextDocument({}, UrlOf(*item), *bytes, true);
}
