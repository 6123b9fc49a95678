// A tree that each stop fills anew. One row is the current one: the object, or the frame, in which the script
// stands.
#pragma once

#include "designer/debug/panes/watch_view.h"

class CWatchTreeBase : public WatchView {
public:
    virtual void Clear();
    WATCHITEM* GetCurrentItem() const { return current_; }

protected:
    CWatchTreeBase(WatchContext& context, std::string_view name, std::vector<std::string_view> menu);

    virtual void SetCurrentItem(WATCHITEM* item);
    bool IsSelecting() const { return isSelecting_; }
    virtual void OnSelectItem(WATCHITEM& item) = 0;                // by the user
    void Select(WATCHITEM& item, ScrollHint hint = EnsureVisible); // by the program

    QStringList SelectedTexts() const; // from the top down
    WATCHITEM* SelectTreePath(const QStringList& texts);

private:
    void currentChanged(const QModelIndex& current, const QModelIndex& previous) override;

    WATCHITEM* current_ = nullptr;
    bool isSelecting_ = false;
};
