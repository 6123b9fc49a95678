#include "designer/project/view/bm_list.h"

#include "designer/base/programs/launcher.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/nodes/pj_bookmark.h"
#include "designer/project/view/node_menus.h"
#include "designer/project/view/project_tree.h"

#include <QApplication>
#include <QClipboard>
#include <QHeaderView>
#include <QKeyEvent>
#include <QMenu>
#include <QMimeData>

namespace {

enum Column { nameColumn, dateColumn, sizeColumn };

QString PathOf(const QTreeWidgetItem& row) {
    return row.data(nameColumn, Qt::UserRole).toString();
}

} // namespace

CBMList::CBMList(CAppRootNode& root, const UserToolItems& tools) : root_(root), tools_(tools) {
    setObjectName("project.bookmarkList");
    setHeaderLabels({Tr("project.nameColumn"), Tr("project.dateColumn"), Tr("project.sizeColumn")});
    headerItem()->setTextAlignment(sizeColumn, Qt::AlignRight | Qt::AlignVCenter);
    header()->setStretchLastSection(false);
    setFrameShape(QFrame::NoFrame);
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setDragDropMode(DragOnly);
    connect(this, &QTreeWidget::itemDoubleClicked, this, &CBMList::OpenSelected);
}

void CBMList::Fill(const CPjBookmark& bookmark) {
    clear();
    QList<QTreeWidgetItem*> rows;
    for (const ListedFile& file : bookmark.GetListedFiles()) {
        auto* row = new QTreeWidgetItem(
            {file.name, QLocale().toString(file.time, QLocale::ShortFormat), QString::number(file.size)});
        row->setIcon(nameColumn, FileIcon(file.name));
        row->setData(nameColumn, Qt::UserRole, bookmark.PathOf(file.name));
        row->setTextAlignment(sizeColumn, Qt::AlignRight | Qt::AlignVCenter);
        if (file.isHidden)
            row->setForeground(nameColumn, palette().brush(QPalette::Disabled, QPalette::Text));
        rows << row;
    }
    addTopLevelItems(rows);
    header()->resizeSections(QHeaderView::ResizeToContents);
}

void CBMList::SelectFile(const QString& name) {
    setCurrentItem(findItems(name, Qt::MatchFixedString | Qt::MatchCaseSensitive).value(0));
}

QStringList CBMList::ListedPaths() const {
    QStringList paths;
    for (int row = 0; row < topLevelItemCount(); row++) paths << PathOf(*topLevelItem(row));
    return paths;
}

void CBMList::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) return OpenSelected();
    QTreeWidget::keyPressEvent(event);
}

void CBMList::contextMenuEvent(QContextMenuEvent* event) {
    const std::optional<QPoint> point = MenuPoint(*this, *event);
    if (!point) return;
    const QString path = PathOf(*currentItem());
    QMenu menu(this);
    menu.addAction(Tr("project.editFile"), [this] { OpenSelected(); });
    menu.addAction(Tr("project.runAssociated"), [&] { OpenWithDesktop(path); });
    tools_.AddTo(menu, {path});
    menu.addSeparator();
    menu.addAction(Tr("project.copyPath"),
                   [&] { QApplication::clipboard()->setText(GetFileNameOfPath(path)); });
    RunMenu(menu, *point);
}

void CBMList::paintEvent(QPaintEvent* event) {
    QTreeWidget::paintEvent(event);
    if (topLevelItemCount() == 0) PaintHint(*viewport(), Tr("project.noListedFiles"));
}

QMimeData* CBMList::mimeData(const QList<QTreeWidgetItem*>& items) const {
    auto* mime = new QMimeData;
    mime->setText(items.front()->text(nameColumn));
    return mime;
}

void CBMList::OpenSelected() {
    if (!currentItem()) return;
    const QString path = PathOf(*currentItem());
    if (!root_.OpenFileAtLine(path)) ReadFileToString(path); // tells why: it may have gone
}
