#pragma once

#include "designer/project/dialogs/settings_page.h"

class QListWidget;

// Which of the user's tools run before a test run, and in which order.
class CProjectToolPage : public SettingsPage {
public:
    explicit CProjectToolPage(CProject& project);

    void Store() override;

private:
    void Choose(int tool);
    void Remove();
    void Move(int step);

    QListWidget *chosen_, *known_;
};
