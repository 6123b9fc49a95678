// The sign in a tab: a dot for a modified document, a padlock for a protected one. Its room is always kept,
// so that tabs do not move while one types.
#pragma once

#include <QWidget>

class TabSign : public QWidget {
public:
    TabSign();

    void Show(bool isModified, bool isWriteProtected);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    bool isModified_ = false, isWriteProtected_ = false;
};
