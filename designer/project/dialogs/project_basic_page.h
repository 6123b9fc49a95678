#pragma once

#include "designer/project/dialogs/settings_page.h"

class QComboBox;
class QSlider;

class CProjectBasicPage : public SettingsPage {
public:
    explicit CProjectBasicPage(CProject& project);

    bool CanLeave() override;
    void Store() override;

private:
    void AddProjectFields(QFormLayout& form);
    QLineEdit* AddScriptField(QFormLayout& form, const char* text, const QString& script);
    void AddSwitches(QFormLayout& form);
    void AddTargetFields(QFormLayout& form);
    void AddLimits(QFormLayout& form);
    QWidget* NewScaling();
    void FillVersionList();
    uint16_t ChosenCode() const;

    QLineEdit *name_, *url_, *startupScript_, *importScript_;
    QCheckBox *isStartup_, *useStartupScript_, *useVersioning_, *filePreview_, *compatibleMode_;
    QComboBox *product_, *version_;
    QSlider* securityLevel_;
    QLabel* shownLevel_;
    NumberField *objectWarning_, *scrollBarSize_, *horizontalScale_, *verticalScale_, *fontScale_;
};
