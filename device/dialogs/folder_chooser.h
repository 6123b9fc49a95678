// A tree of the machine's folders, filled as the user opens its branches.
#pragma once

#include "device/dialogs/shell_dialog.h"

#include <optional>

class QTreeWidget;
class QTreeWidgetItem;

class FolderChooser : public ShellDialog {
public:
    // The chosen folder, with a "/" at its end.
    static std::optional<QString> Browse(const DialogPlace& place, const QString& title,
                                         const QString& initialPath);

private:
    FolderChooser(const DialogPlace& itsPlace, const QString& title, const QString& initialPath);

    bool TakeInput() override;
    void FillChildren(QTreeWidgetItem& item);
    void SelectPath(QTreeWidgetItem& root, const QString& path);

    QTreeWidget* tree_;
    QString result_;
};
