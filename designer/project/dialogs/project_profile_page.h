#pragma once

#include "designer/project/dialogs/settings_page.h"
#include "designer/project/model/project_settings.h"

class QButtonGroup;
class QComboBox;

// The device that test runs imitate.
class CProjectProfilePage : public SettingsPage {
public:
    explicit CProjectProfilePage(CProject& project);

    bool CanLeave() override;
    void Store() override;

private:
    QLayout* NewDeviceFields();
    QLayout* NewSizeFields();
    QWidget* NewBarFields();
    QLayout* NewFontFields();
    void Show(const PROFILESET& profile);
    PROFILESET Shown() const;
    void UpdateLandscape();
    void UpdateBarOptions();
    void ImportProfile();
    void ExportProfile();

    const uint16_t code_;
    bool isChanged_ = false;
    QCheckBox *useProfile_, *changeable_, *initialHorizontal_;
    QLineEdit* name_;
    QButtonGroup *osTypes_, *bars_;
    NumberField *verticalWidth_, *verticalHeight_, *horizontalWidth_, *horizontalHeight_, *barHeight_;
    QComboBox *standardFont_, *fixedFont_;
};
