#include "designer/debug/panes/watch_prop_wnd.h"

#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/debug/panes/watch_view.h"

#include <QBoxLayout>
#include <QLineEdit>

namespace {

class PropertyList : public WatchView {
public:
    explicit PropertyList(WatchContext& context) : WatchView(context, "watch.properties", {"edit.copy"}) {
        setRootIsDecorated(false);
        setDragEnabled(false);
        setSortingEnabled(true);
    }

private:
    QString GetSelectedPath() const override {
        return Selected() ? Selected()->text(currentColumn()) : QString();
    }
};

} // namespace

CWatchPropWnd::CWatchPropWnd(WatchContext& context)
    : context_(context), path_(new QLineEdit), properties_(new PropertyList(context)) {
    NameField(*path_, "watch.path");
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(path_);
    column->addWidget(properties_);
    connect(path_, &QLineEdit::editingFinished, this, &CWatchPropWnd::RequestProperties);
    ShowNotice(Tr("watch.onlyPaused"));
}

void CWatchPropWnd::SetPath(const QString& path) {
    path_->setText(path);
}

void CWatchPropWnd::RequestProperties() {
    if (context_.run.State() != RunState::Paused)
        ShowNotice(Tr("watch.onlyPaused"));
    else if (!context_.Link().RequestPropertyList(path_->text()))
        ShowNotice({});
}

void CWatchPropWnd::ReadPropertyList(const ReplyNode& list) {
    if (!list.Find("property")) return ShowNotice(Tr("watch.missing"));
    properties_->clear();
    properties_->setHeaderLabels({Tr("watch.name"), Tr("watch.value")});
    for (const ReplyNode& each : list.children) {
        if (each.name != "property") continue;
        auto* row = new WATCHITEM(WATCHITEM::Property, each["name"]);
        row->setText(1, each["value"]);
        properties_->addTopLevelItem(row);
    }
    properties_->sortByColumn(0, Qt::AscendingOrder);
    properties_->resizeColumnToContents(0);
}

void CWatchPropWnd::ShowNotice(const QString& text) {
    properties_->clear();
    properties_->setColumnCount(1);
    properties_->setHeaderLabel(text);
}
