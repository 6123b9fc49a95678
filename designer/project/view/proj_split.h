#pragma once

#include <QSplitter>

// The project tree above the preview. It remembers the tree's height from run to run.
class CProjSplit : public QSplitter {
public:
    CProjSplit(QWidget* tree, QWidget* preview);

    void StoreHeight() const;

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    int treeHeight_;
};
