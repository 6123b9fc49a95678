// The frames of the paused application, each inside its caller, with their variables.
#pragma once

#include "designer/debug/panes/watch_tree_base.h"

class CCallStackTree : public CWatchTreeBase {
public:
    explicit CCallStackTree(WatchContext& context);

    void ReadStackList(const ReplyNode& list);
    const WATCHITEM* FindVariable(const QString& name) const; // of the current frame

private:
    QString GetSelectedPath() const override;
    void SetCurrentItem(WATCHITEM* item) override;
    void OnSelectItem(WATCHITEM& item) override;
    void OnJumped(WATCHITEM& item) override;

    void FillStackTree(const ReplyNode& element, QTreeWidgetItem& parent);
    void AddVariable(const ReplyNode& element, QTreeWidgetItem& frame);
};
