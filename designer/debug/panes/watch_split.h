// The watch pane: objects and call stack on the left, the watched symbols on the right.
#pragma once

#include "designer/debug/panes/watch_context.h"

#include <QSplitter>

class CCallStackTree;
class CWatchDetailGrid;
class CWatchPropWnd;
class CWatchTree;
class QStackedWidget;

class CWatchSplit : public QSplitter {
public:
    CWatchSplit(TestRun& run, Commands& commands);

    void SaveSettings() const;
    QString GetItemTipText(const QString& name) const; // of a variable of the current frame

private:
    void CreatePanes();
    void LoadSettings();
    void FollowMode();
    void OnStarting(CProject& project);
    void ReadDebugXml(int code, const ReplyNode& reply);
    void ReadPropertyList(const ReplyNode& list);
    void RequestWatchUpdate();
    void ResetWatchValues();

    WatchContext context_;
    CWatchTree* objects_;
    CCallStackTree* stack_;
    CWatchDetailGrid* symbols_;
    CWatchPropWnd* properties_;
    QStackedWidget* details_;
    std::map<int, ReplyNode> lastLists_; // a runtime that only lists repeats itself
    int treeWidth_ = 0;
};
