#pragma once

#include "designer/base/extensions/extensions.h"
#include "designer/project/model/project_settings.h"

#include <QDialog>

class CAppRootNode;
class PathEdit;
class QComboBox;
class QLineEdit;

// The name and folder of a new project, and its device when there are profiles to choose from.
class NewProjectDlg : public QDialog {
public:
    NewProjectDlg(const QString& baseFolder, std::vector<PROFILESET> profiles, QWidget* parent);

    QString Name() const;
    QString Folder() const;
    const PROFILESET* Profile() const;

    void accept() override;

private:
    void OnNameChanged();
    void OnFolderChanged();
    void OnFolderBrowsed();

    QString baseFolder_; // with "/" at its end
    const std::vector<PROFILESET> profiles_;
    QLineEdit* name_;
    PathEdit* folder_;
    QComboBox* profile_ = nullptr;
};

// For an empty project, and for one from a device profile.
std::vector<ProjectWizard> BuiltInWizards(const CAppRootNode& root);
