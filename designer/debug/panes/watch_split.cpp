#include "designer/debug/panes/watch_split.h"

#include "designer/base/settings/profile.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/debug/panes/call_stack_tree.h"
#include "designer/debug/panes/class_list.h"
#include "designer/debug/panes/watch_detail_grid.h"
#include "designer/debug/panes/watch_prop_wnd.h"
#include "designer/debug/panes/watch_tree.h"
#include "designer/project/scripts/script_support.h"

#include <QStackedWidget>
#include <QTabWidget>

namespace {

const QString section = "Settings\\WatchView";
constexpr int mostStoredSymbols = 1024;

QString SymbolKey(qsizetype index) {
    return "Symbol" + QString::number(index);
}

int StoredSymbolCount() {
    return std::min(GetProfileInt(section, "SymbolCount"), mostStoredSymbols);
}

} // namespace

CWatchSplit::CWatchSplit(TestRun& run, Commands& commands)
    : context_(run, commands),
      objects_(new CWatchTree(context_)),
      stack_(new CCallStackTree(context_)),
      symbols_(new CWatchDetailGrid(context_)),
      properties_(new CWatchPropWnd(context_)),
      details_(new QStackedWidget) {
    context_.showPath = [this](const QString& path) { properties_->SetPath(path); };
    context_.requestWatchUpdate = [this] { RequestWatchUpdate(); };
    context_.findVariable = [this](const QString& name) { return stack_->FindVariable(name); };
    CreatePanes();
    LoadSettings();
    FollowMode();
    connect(&run, &TestRun::LinkChanged, this, &CWatchSplit::FollowMode);
    connect(&run, &TestRun::Starting, this, &CWatchSplit::OnStarting);
    connect(&run, &TestRun::Replied, this, &CWatchSplit::ReadDebugXml);
    connect(&run, &TestRun::Ended, this, &CWatchSplit::ResetWatchValues);
}

void CWatchSplit::CreatePanes() {
    setObjectName("watch");
    auto* trees = new QTabWidget;
    trees->setTabPosition(QTabWidget::South);
    trees->setDocumentMode(true);
    trees->addTab(objects_, Icon("pane-object"), Tr("watch.objects"));
    trees->addTab(stack_, Icon("watch-frame"), Tr("watch.stack"));
    details_->addWidget(symbols_);
    details_->addWidget(properties_);
    addWidget(trees);
    addWidget(details_);
    setStretchFactor(1, 1);
    connect(this, &QSplitter::splitterMoved, this, [this](int width) { treeWidth_ = width; });
}

void CWatchSplit::FollowMode() {
    details_->setCurrentWidget(context_.Evaluates() ? static_cast<QWidget*>(symbols_) : properties_);
    setFocusProxy(details_->currentWidget());
}

// Settings

void CWatchSplit::LoadSettings() {
    treeWidth_ = std::max(GetProfileInt(section, "SplitWidth", 300), 1);
    setSizes({treeWidth_, treeWidth_});
    QStringList names;
    for (int i = 0, count = StoredSymbolCount(); i < count; i++)
        names << GetProfileString(section, SymbolKey(i));
    symbols_->SetSymbols(names);
}

// An address means nothing to another run.
void CWatchSplit::SaveSettings() const {
    QStringList names = symbols_->Symbols();
    names.removeIf([](const QString& name) { return name.startsWith("0x", Qt::CaseInsensitive); });
    ProfileWriter writer;
    for (qsizetype i = names.size(), count = StoredSymbolCount(); i < count; i++)
        writer.Delete(section, SymbolKey(i));
    for (qsizetype i = 0; i < names.size(); i++) writer.SetString(section, SymbolKey(i), names[i]);
    writer.SetInt(section, "SymbolCount", static_cast<int>(names.size()));
    if (treeWidth_ > 0) writer.SetInt(section, "SplitWidth", treeWidth_);
}

// A run

void CWatchSplit::OnStarting(CProject& project) {
    for (CClassList* window : findChildren<CClassList*>()) window->close();
    context_.SetClassManager(ScriptSupport::ClassesOf(project));
}

void CWatchSplit::ReadDebugXml(int code, const ReplyNode& reply) {
    const bool isRepeated = !context_.Evaluates() && std::exchange(lastLists_[code], reply) == reply;
    if (const ReplyNode* list = reply.Find("nodelist"); list && !isRepeated) objects_->ReadNodeList(*list);
    if (const ReplyNode* list = reply.Find("propertylist")) ReadPropertyList(*list);
    if (const ReplyNode* list = reply.Find("stacklist"); list && !isRepeated) stack_->ReadStackList(*list);
    if (const ReplyNode* info = reply.Find("classinfo")) new CClassList(*info, context_, *this);
    if (code == DebugNotification::StackList) RequestWatchUpdate();
}

void CWatchSplit::ReadPropertyList(const ReplyNode& list) {
    if (!context_.Evaluates()) return properties_->ReadPropertyList(list);
    if (list["path"].isEmpty() || list["data"].isEmpty()) return;
    if (list["data"] == "0")
        objects_->ReadChildren(list);
    else
        symbols_->FillPropertyRows(list);
}

void CWatchSplit::RequestWatchUpdate() {
    if (context_.Evaluates())
        symbols_->RequestValues();
    else
        properties_->RequestProperties();
}

void CWatchSplit::ResetWatchValues() {
    lastLists_.clear();
    context_.SetClassManager(nullptr);
    if (!context_.Evaluates()) return;
    objects_->Clear();
    stack_->Clear();
    symbols_->ForgetValues();
}

QString CWatchSplit::GetItemTipText(const QString& name) const {
    constexpr qsizetype longest = 30;
    const WATCHITEM* variable = stack_->FindVariable(name);
    if (!variable) return {};
    QString value = variable->value.isEmpty() ? "\"\"" : variable->value;
    if (value.size() > longest) value = value.left(longest) + "...";
    return variable->className.isEmpty() ? value : value + '(' + variable->className + ')';
}
