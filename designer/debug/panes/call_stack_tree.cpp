#include "designer/debug/panes/call_stack_tree.h"

#include "designer/base/texts/icons.h"

#include <QApplication>
#include <QHeaderView>

CCallStackTree::CCallStackTree(WatchContext& context)
    : CWatchTreeBase(context, "watch.stack", {"watch.scope", "watch.class", "-", "watch.copyPath"}) {
    setColumnCount(2);
    setTextElideMode(Qt::ElideMiddle); // keeps a frame's function and its file
    header()->setSectionResizeMode(0, QHeaderView::ResizeToContents);
}

void CCallStackTree::ReadStackList(const ReplyNode& list) {
    const QStringList selected = SelectedTexts();
    Clear();
    FillStackTree(list, *invisibleRootItem());
    if (WATCHITEM* frame = GetCurrentItem()) {
        if (frame->childCount() > 0) scrollToItem(frame->child(frame->childCount() - 1));
        scrollToItem(frame);
    }
    if (WATCHITEM* again = context_.Evaluates() ? nullptr : SelectTreePath(selected)) OnSelectItem(*again);
}

// Variables in the order of their slots, then the frame that was called.
void CCallStackTree::FillStackTree(const ReplyNode& element, QTreeWidgetItem& parent) {
    std::multimap<int, const ReplyNode*> variables;
    for (const ReplyNode& child : element.children)
        if (child.name == "var") variables.emplace(child.Number("offset"), &child);
    for (const auto& [slot, variable] : variables) AddVariable(*variable, parent);
    for (const ReplyNode& child : element.children) {
        if (child.name != "stack") continue;
        auto* frame = new WATCHITEM(WATCHITEM::Frame, child["label"] + " (" + child["url"] + ')');
        parent.addChild(frame);
        frame->Describe(child);
        frame->setToolTip(0, frame->text(0).toHtmlEscaped().prepend("<nobr>"));
        frame->setFirstColumnSpanned(true);
        SetCurrentItem(frame);
        FillStackTree(child, *frame);
        frame->setExpanded(true);
    }
}

void CCallStackTree::AddVariable(const ReplyNode& element, QTreeWidgetItem& frame) {
    auto* item = new WATCHITEM(WATCHITEM::Variable, element["name"]);
    item->Describe(element);
    item->path = element["path"];
    item->value = element["value"];
    item->setText(1, item->value.simplified());
    item->setIcon(0, context_.IconOfClass(item->className, item->baseClass));
    frame.addChild(item);
}

void CCallStackTree::SetCurrentItem(WATCHITEM* item) {
    if (GetCurrentItem()) GetCurrentItem()->setIcon(0, Icon("watch-frame"));
    CWatchTreeBase::SetCurrentItem(item);
    item->setIcon(0, Icon("watch-current"));
}

const WATCHITEM* CCallStackTree::FindVariable(const QString& name) const {
    const WATCHITEM* frame = GetCurrentItem();
    for (int i = 0; frame && i < frame->childCount(); i++) {
        const WATCHITEM* item = frame->Child(i);
        if (item->kind == WATCHITEM::Variable && item->text(0).compare(name, Qt::CaseInsensitive) == 0)
            return item;
    }
    return nullptr;
}

QString CCallStackTree::GetSelectedPath() const {
    const WATCHITEM* item = Selected();
    if (!item || item->kind != WATCHITEM::Variable) return {};
    return QApplication::keyboardModifiers() & Qt::ControlModifier ? item->path : item->text(0);
}

void CCallStackTree::OnSelectItem(WATCHITEM& item) {
    if (item.kind != WATCHITEM::Variable || !isVisible()) return;
    context_.showPath(item.path);
    if (!context_.Evaluates()) context_.requestWatchUpdate();
}

void CCallStackTree::OnJumped(WATCHITEM& item) {
    SetCurrentItem(&item);
    context_.requestWatchUpdate();
}
