// For runtimes that cannot evaluate: one path, and the properties of its object.
#pragma once

#include <QWidget>

class QLineEdit;
class QTreeWidget;
class WatchContext;
struct ReplyNode;

class CWatchPropWnd : public QWidget {
public:
    explicit CWatchPropWnd(WatchContext& context);

    void SetPath(const QString& path);
    void RequestProperties();
    void ReadPropertyList(const ReplyNode& list);

private:
    void ShowNotice(const QString& text);

    WatchContext& context_;
    QLineEdit* path_;
    QTreeWidget* properties_;
};
