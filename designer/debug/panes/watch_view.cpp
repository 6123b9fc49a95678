#include "designer/debug/panes/watch_view.h"

#include "designer/base/commands/commands.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"

#include <QApplication>
#include <QClipboard>
#include <QContextMenuEvent>
#include <QDrag>
#include <QMimeData>

WatchView::WatchView(WatchContext& context, std::string_view name, std::vector<std::string_view> menu)
    : context_(context), menu_(std::move(menu)), hint_(Tr("watch.hint")) {
    NameField(*this, name);
    setUniformRowHeights(true);
    setExpandsOnDoubleClick(false);
    setDragEnabled(true);
    setFrameShape(NoFrame);
    setIndentation(14);
}

std::optional<CommandState> WatchView::StateOf(std::string_view command) {
    const WATCHITEM* item = context_.Evaluates() ? Selected() : nullptr;
    if (command == "watch.definition" || command == "watch.symbolDefinition" || command == "watch.scope")
        return CommandState{item && !item->scriptId.isEmpty()};
    if (command == "watch.class") return CommandState{item && !item->className.isEmpty()};
    if (command == "watch.copyPath" || command == "edit.copy")
        return CommandState{!GetSelectedPath().isEmpty()};
    return std::nullopt;
}

void WatchView::Execute(std::string_view command) {
    if (command == "watch.class")
        context_.AskAboutClass(Selected()->className);
    else if (command == "watch.copyPath" || command == "edit.copy")
        QApplication::clipboard()->setText(GetSelectedPath());
    else
        JumpTo(*Selected());
}

// The source comes last: a question may stand before it, and the rows may be gone afterwards.
void WatchView::JumpTo(WATCHITEM& item) {
    OnJumped(item);
    context_.run.ShowSource(QString(item.scriptId), item.position);
}

void WatchView::contextMenuEvent(QContextMenuEvent* event) {
    setFocus();
    context_.commands.ShowContextMenu(menu_, event->globalPos());
}

void WatchView::startDrag(Qt::DropActions) {
    const QString path = GetSelectedPath();
    if (path.isEmpty()) return;
    auto* drag = new QDrag(this);
    drag->setMimeData(new QMimeData);
    drag->mimeData()->setText(path);
    drag->exec(Qt::CopyAction);
}

void WatchView::paintEvent(QPaintEvent* event) {
    QTreeWidget::paintEvent(event);
    if (topLevelItemCount() == 0 && isHeaderHidden()) PaintHint(*viewport(), hint_);
}
