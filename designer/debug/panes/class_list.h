// A small window with a class and its bases, each below the one that derives from it. It shows at once, and
// goes when it is closed.
#pragma once

#include <QDialog>

class WatchContext;
struct ReplyNode;

class CClassList : public QDialog {
    Q_OBJECT

public:
    CClassList(const ReplyNode& classInfo, WatchContext& context, QWidget& owner);
};
