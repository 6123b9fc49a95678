#include "device/dialogs/folder_chooser.h"

#include <QDir>
#include <QDirIterator>
#include <QHeaderView>
#include <QStyle>
#include <QTreeWidget>

namespace {

constexpr QDir::Filters folders = QDir::Dirs | QDir::NoDotAndDotDot;

QString PathOf(const QTreeWidgetItem& item) {
    return item.parent() ? PathOf(*item.parent()) + item.text(0) + '/' : QStringLiteral("/");
}

// Where two names differ in letter case only, the one that is spelt alike.
QTreeWidgetItem* ChildNamed(const QTreeWidgetItem& item, const QString& name) {
    for (const Qt::CaseSensitivity exactness : {Qt::CaseSensitive, Qt::CaseInsensitive})
        for (int i = 0; i < item.childCount(); i++)
            if (item.child(i)->text(0).compare(name, exactness) == 0) return item.child(i);
    return nullptr;
}

} // namespace

std::optional<QString> FolderChooser::Browse(const DialogPlace& place, const QString& title,
                                             const QString& initialPath) {
    FolderChooser chooser(place, title, initialPath);
    return chooser.Run() ? std::optional(chooser.result_) : std::nullopt;
}

FolderChooser::FolderChooser(const DialogPlace& itsPlace, const QString& title, const QString& initialPath)
    : ShellDialog(itsPlace, Say::FolderTitle), tree_(new QTreeWidget) {
    constexpr QSize usual(420, 480);
    resize(usual);
    AddText(title);
    Add(tree_, 1);
    tree_->setHeaderHidden(true);
    tree_->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    tree_->setAccessibleName(title);
    connect(tree_, &QTreeWidget::itemExpanded, this, [this](QTreeWidgetItem* item) { FillChildren(*item); });
    auto* root = new QTreeWidgetItem(tree_, {"/"});
    root->setIcon(0, style()->standardIcon(QStyle::SP_DriveHDIcon));
    root->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
    root->setExpanded(true);
    FillChildren(*root);
    SelectPath(*root, initialPath.startsWith('/') ? initialPath : QString());
    tree_->setFocus();
}

void FolderChooser::FillChildren(QTreeWidgetItem& item) {
    if (item.childCount() > 0) return;
    const QString path = PathOf(item);
    const QIcon icon = style()->standardIcon(QStyle::SP_DirIcon);
    for (const QString& name : QDir(path).entryList(folders, QDir::Name | QDir::IgnoreCase)) {
        auto* child = new QTreeWidgetItem(&item, {name});
        child->setIcon(0, icon);
        if (QDirIterator(path + name, folders).hasNext())
            child->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
    }
}

void FolderChooser::SelectPath(QTreeWidgetItem& root, const QString& path) {
    QTreeWidgetItem* item = &root;
    for (const QString& name : path.split('/', Qt::SkipEmptyParts)) {
        FillChildren(*item);
        item->setExpanded(true);
        if (!(item = ChildNamed(*item, name))) return;
    }
    tree_->setCurrentItem(item);
}

bool FolderChooser::TakeInput() {
    const QList<QTreeWidgetItem*> selected = tree_->selectedItems();
    if (!selected.isEmpty()) result_ = PathOf(*selected.first());
    return !selected.isEmpty();
}
