#pragma once

#include <QDialog>

class QLabel;
class QListWidget;

// A choice among large icons, with the description of the chosen one below them.
class CIconSelectDlg : public QDialog {
    Q_OBJECT

public:
    explicit CIconSelectDlg(const QString& title, QWidget* parent = nullptr);

    void AddItem(const QIcon& icon, const QString& name, const QString& description);
    int ChosenIndex() const;

private:
    QListWidget* list_;
    QLabel* description_;
};
