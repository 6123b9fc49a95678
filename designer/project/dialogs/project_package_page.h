#pragma once

#include "designer/project/dialogs/settings_page.h"
#include "designer/project/model/project_settings.h"

class QListWidget;
class QPlainTextEdit;

// The archives that the project refers to. Each change loads them at once; Cancel puts the old list back.
class CProjectPackagePage : public SettingsPage {
public:
    explicit CProjectPackagePage(CProject& project);

    void Store() override {}
    void Cancel() override;

private:
    void RefreshList(int selected);
    void ShowSelected();
    int Selected() const;
    void Add();
    void Edit();
    void Remove();
    void Move(int step);
    void TakeChecks();
    void Changed(int selected);

    std::vector<ARCREFERENCE>& references_;
    const std::vector<ARCREFERENCE> before_;
    bool isChanged_ = false;
    QListWidget* list_;
    QPlainTextEdit* information_;
    QWidget *edit_, *remove_, *up_, *down_;
};
