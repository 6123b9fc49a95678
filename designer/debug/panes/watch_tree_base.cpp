#include "designer/debug/panes/watch_tree_base.h"

#include <QScopedValueRollback>

CWatchTreeBase::CWatchTreeBase(WatchContext& context, std::string_view name,
                               std::vector<std::string_view> menu)
    : WatchView(context, name, std::move(menu)) {
    setHeaderHidden(true);
    connect(this, &QTreeWidget::itemActivated, this, [this](QTreeWidgetItem* item) {
        if (context_.Evaluates() && WATCHITEM::Of(item)->kind != WATCHITEM::Variable)
            JumpTo(*WATCHITEM::Of(item));
    });
}

void CWatchTreeBase::Clear() {
    const QScopedValueRollback selecting(isSelecting_, true);
    current_ = nullptr;
    clear();
}

void CWatchTreeBase::SetCurrentItem(WATCHITEM* item) {
    if (current_) current_->SetBold(false);
    if ((current_ = item)) current_->SetBold(true);
}

void CWatchTreeBase::Select(WATCHITEM& item, ScrollHint hint) {
    const QScopedValueRollback selecting(isSelecting_, true);
    for (WATCHITEM* above = item.Parent(); above; above = above->Parent()) above->setExpanded(true);
    setCurrentItem(&item);
    scrollToItem(&item, hint);
}

void CWatchTreeBase::currentChanged(const QModelIndex& current, const QModelIndex& previous) {
    WatchView::currentChanged(current, previous);
    if (!isSelecting_ && Selected()) OnSelectItem(*Selected());
}

QStringList CWatchTreeBase::SelectedTexts() const {
    QStringList texts;
    for (const WATCHITEM* item = Selected(); item; item = item->Parent()) texts.prepend(item->text(0));
    return texts;
}

WATCHITEM* CWatchTreeBase::SelectTreePath(const QStringList& texts) {
    if (texts.isEmpty()) return nullptr;
    QTreeWidgetItem* item = invisibleRootItem();
    for (const QString& text : texts) {
        int index = 0;
        while (index < item->childCount() && item->child(index)->text(0) != text) index++;
        if (!(item = item->child(index))) return nullptr;
    }
    Select(*WATCHITEM::Of(item));
    return WATCHITEM::Of(item);
}
