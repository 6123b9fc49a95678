// What the trees and the grid of the watch pane have in common: a menu, dragging, and the way to the source.
#pragma once

#include "designer/base/commands/command_target.h"
#include "designer/debug/panes/watch_context.h"
#include "designer/debug/panes/watch_item.h"

class WatchView : public QTreeWidget, public ICommandTarget {
public:
    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

protected:
    WatchView(WatchContext& context, std::string_view name, std::vector<std::string_view> menu);

    WATCHITEM* Selected() const { return WATCHITEM::Of(currentItem()); }
    virtual QString GetSelectedPath() const = 0; // what is copied and dragged
    virtual void OnJumped(WATCHITEM&) {}
    void JumpTo(WATCHITEM& item);

    void contextMenuEvent(QContextMenuEvent* event) override;
    void startDrag(Qt::DropActions) override;
    void paintEvent(QPaintEvent* event) override;

    WatchContext& context_;

private:
    std::vector<std::string_view> menu_;
    QString hint_;
};
