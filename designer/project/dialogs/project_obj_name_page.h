#pragma once

#include "designer/project/dialogs/settings_page.h"
#include "designer/project/files/exchange_files.h"

class QTableWidget;
class QTableWidgetItem;

// The names that new objects get, class by class.
class CProjectObjNamePage : public SettingsPage {
public:
    explicit CProjectObjNamePage(CProject& project);

    void Store() override;

private:
    void FillClassGrid();
    void CheckName(QTableWidgetItem* cell);
    void ShowNames(const ClassNamings& namings);
    ClassNamings ShownNames() const;
    void ImportNamingRules();
    void ExportNamingRules();

    QTableWidget* grid_;
    NumberField *start_, *digits_;
    bool isFilling_ = false;
};
