#pragma once

#include "designer/project/dialogs/settings_page.h"

#include <QDialog>
#include <vector>

class QTabWidget;

// The settings of a project, on seven pages. OK stores them in the project; saving is the caller's.
class CProjectDlg : public QDialog {
public:
    CProjectDlg(CProject& project, QWidget* parent);

    void accept() override;
    void reject() override;

private:
    void TurnTo(int index);

    CProject& project_;
    QTabWidget* tabs_;
    std::vector<SettingsPage*> pages_; // null until shown
    int shown_ = 0;
};
