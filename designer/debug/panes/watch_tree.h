// The objects of the paused application. Children are asked for when their row opens.
#pragma once

#include "designer/debug/panes/watch_tree_base.h"

#include <QPointer>

struct ObjectSearch;

class CWatchTree : public CWatchTreeBase {
public:
    explicit CWatchTree(WatchContext& context);

    void ReadNodeList(const ReplyNode& list);
    void ReadChildren(const ReplyNode& evaluation);
    void Clear() override;
    bool FindNext(const ObjectSearch& search);

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

private:
    QString GetSelectedPath() const override { return BuildItemPath(Selected(), false); }
    void SetCurrentItem(WATCHITEM* item) override;
    void OnSelectItem(WATCHITEM& item) override;
    void OnItemExpanded(WATCHITEM& item);
    void RestoreOpenBranches();
    void OnFind();

    WATCHITEM* FillObjectTree(const ReplyNode& element,
                              QTreeWidgetItem& parent); // both give the current item
    WATCHITEM* FillNodeTree(const ReplyNode& element, QTreeWidgetItem& parent);
    WATCHITEM* FindTreeItem(const QString& path) const;
    static QString BuildItemPath(const WATCHITEM* item, bool withAliases);

    QSet<QString> openBranches_; // by the user
    QPointer<QWidget> findDialog_;
    WATCHITEM* lastFound_ = nullptr;
};
