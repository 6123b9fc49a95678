#pragma once

#include <QDialog>
#include <functional>

struct ObjectSearch {
    QString text;
    bool isWholeName = false, matchesCase = false, goesUp = false;

    bool Matches(const QString& name) const;
};

// Stays open beside the object tree, and goes when it is closed.
class ObjectFindDlg : public QDialog {
public:
    ObjectFindDlg(std::function<bool(const ObjectSearch&)> findNext, QWidget* parent);
};
