#include "designer/debug/panes/watch_tree.h"

#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/debug/panes/object_find_dlg.h"

namespace {

QString StepOf(const WATCHITEM& item) {
    return UpToBlank(item.alias.isEmpty() ? item.text(0) : item.alias);
}

void ListBelow(WATCHITEM& item, std::vector<WATCHITEM*>& list) {
    list.push_back(&item);
    for (int i = 0; i < item.childCount(); i++) ListBelow(*item.Child(i), list);
}

} // namespace

CWatchTree::CWatchTree(WatchContext& context)
    : CWatchTreeBase(
          context, "watch.objects",
          {"watch.definition", "watch.class", "-", "watch.current", "watch.find", "-", "watch.copyPath"}) {
    connect(this, &QTreeWidget::itemExpanded, this,
            [this](QTreeWidgetItem* item) { OnItemExpanded(*WATCHITEM::Of(item)); });
    connect(this, &QTreeWidget::itemCollapsed, this, [this](QTreeWidgetItem* item) {
        openBranches_.remove(BuildItemPath(WATCHITEM::Of(item), true));
    });
}

void CWatchTree::Clear() {
    lastFound_ = nullptr;
    CWatchTreeBase::Clear();
}

void CWatchTree::SetCurrentItem(WATCHITEM* item) {
    CWatchTreeBase::SetCurrentItem(lastFound_ = item);
}

// Filling

void CWatchTree::ReadNodeList(const ReplyNode& list) {
    const QStringList selected = SelectedTexts();
    Clear();
    if (!context_.Evaluates()) {
        SetCurrentItem(FillNodeTree(list, *invisibleRootItem()));
        SelectTreePath(selected);
        return;
    }
    SetCurrentItem(FillObjectTree(list, *invisibleRootItem()));
    RestoreOpenBranches();
    if (GetCurrentItem()) Select(*GetCurrentItem());
}

WATCHITEM* CWatchTree::FillObjectTree(const ReplyNode& element, QTreeWidgetItem& parent) {
    WATCHITEM* current = nullptr;
    QList<QTreeWidgetItem*> items;
    for (const ReplyNode& node : element.children) {
        if (node.name != "node") continue;
        const QString name = node["name"];
        const bool isUnnamed = name == "*", isGlobal = node["class"] == "_sys_GLOBAL";
        auto* item = new WATCHITEM(WATCHITEM::Object, isUnnamed  ? Tr("watch.unnamed")
                                                      : isGlobal ? Tr("watch.global")
                                                                 : name);
        items << item;
        item->Describe(node);
        if (isUnnamed || isGlobal) item->alias = UpToBlank(name);
        item->setIcon(0, context_.IconOfClass(item->className, item->baseClass));
        if (WATCHITEM* below = FillObjectTree(node, *item)) current = below;
        item->SetAwaitsChildren(item->childCount() == 0);
        if (node["current"] == "true") (current = item)->SetBold(true);
    }
    parent.addChildren(items);
    return current;
}

WATCHITEM* CWatchTree::FillNodeTree(const ReplyNode& element, QTreeWidgetItem& parent) {
    WATCHITEM* current = nullptr;
    for (const ReplyNode& node : element.children) {
        if (node.name != "node") continue;
        auto* item = new WATCHITEM(WATCHITEM::ListedObject, node["name"] == "root" ? "//" : node["name"]);
        parent.addChild(item);
        const bool isBareArray = node["class"].isEmpty() && node["array"] == "true";
        item->setIcon(0, isBareArray ? Icon("watch-array") : context_.IconOfClass(node["class"]));
        if (WATCHITEM* below = FillNodeTree(node, *item)) current = below;
        item->setExpanded(item->text(0) != "SYS");
        if (node["current"] == "true") current = item;
    }
    return current;
}

void CWatchTree::OnItemExpanded(WATCHITEM& item) {
    for (const WATCHITEM* each = IsSelecting() ? nullptr : &item; each; each = each->Parent())
        openBranches_.insert(BuildItemPath(each, true));
    if (item.AwaitsChildren()) context_.Link().Evaluate(BuildItemPath(&item, true), false, 0);
}

// Those below them follow when their children have arrived.
void CWatchTree::RestoreOpenBranches() {
    const QSet<QString> wanted = openBranches_;
    for (const QString& path : wanted)
        if (WATCHITEM* item = FindTreeItem(path)) item->setExpanded(true);
}

void CWatchTree::ReadChildren(const ReplyNode& evaluation) {
    WATCHITEM* item = FindTreeItem(evaluation["path"]);
    if (!item || !item->AwaitsChildren()) return;
    FillObjectTree(evaluation, *item);
    item->SetAwaitsChildren(false);
    RestoreOpenBranches();
}

// Paths

WATCHITEM* CWatchTree::FindTreeItem(const QString& path) const {
    QTreeWidgetItem* item = invisibleRootItem();
    for (const QString& step : path.split('.')) {
        int index = 0;
        while (index < item->childCount() && StepOf(*WATCHITEM::Of(item->child(index))) != step) index++;
        if (!(item = item->child(index))) return nullptr;
    }
    return WATCHITEM::Of(item);
}

QString CWatchTree::BuildItemPath(const WATCHITEM* item, bool withAliases) {
    QStringList steps;
    for (; item; item = item->Parent())
        if (withAliases || item->alias.isEmpty()) steps.prepend(StepOf(*item));
    return steps.join('.');
}

void CWatchTree::OnSelectItem(WATCHITEM& item) {
    if (!item.Parent()) return;
    lastFound_ = &item;
    const QString path = BuildItemPath(&item, false);
    if (!isVisible() || path.isEmpty()) return;
    context_.showPath(path);
    if (!context_.Evaluates()) context_.requestWatchUpdate();
}

// Commands

std::optional<CommandState> CWatchTree::StateOf(std::string_view command) {
    if (command == "watch.current") return CommandState{topLevelItemCount() > 0};
    if (command == "watch.find" || command == "edit.find")
        return CommandState{topLevelItemCount() > 0 && !findDialog_};
    return CWatchTreeBase::StateOf(command);
}

void CWatchTree::Execute(std::string_view command) {
    if (command == "watch.find" || command == "edit.find") return OnFind();
    if (command != "watch.current") return CWatchTreeBase::Execute(command);
    if (GetCurrentItem()) Select(*GetCurrentItem(), PositionAtTop);
}

void CWatchTree::OnFind() {
    findDialog_ = new ObjectFindDlg([this](const ObjectSearch& search) { return FindNext(search); }, this);
    findDialog_->show();
    if (context_.Evaluates()) context_.Link().RequestNodeList({}, true);
}

// Within the top row that holds the last one found.
bool CWatchTree::FindNext(const ObjectSearch& search) {
    WATCHITEM* const start = lastFound_ ? lastFound_ : WATCHITEM::Of(topLevelItem(0));
    if (!start) return false;
    WATCHITEM* top = start;
    while (top->Parent()) top = top->Parent();
    std::vector<WATCHITEM*> items;
    ListBelow(*top, items);
    if (search.goesUp) std::ranges::reverse(items);
    const auto found = std::find_if(std::ranges::find(items, start) + 1, items.end(),
                                    [&](const WATCHITEM* each) { return search.Matches(each->text(0)); });
    if (found != items.end()) Select(*(lastFound_ = *found), PositionAtTop);
    return found != items.end();
}
