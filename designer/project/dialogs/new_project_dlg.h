#pragma once

#include "designer/base/extensions/extensions.h"
#include "designer/project/model/project_settings.h"

#include <QDialog>
#include <optional>

class CAppRootNode;
class PathEdit;
class QComboBox;
class QLineEdit;

// Makes a new project by its name and folder, and its device when there are profiles to choose from.
class NewProjectDlg : public QDialog {
public:
    NewProjectDlg(const CAppRootNode& root, const QString& baseFolder, std::vector<PROFILESET> profiles);

    QString Name() const;
    QString Folder() const;
    const PROFILESET* Profile() const;
    const std::optional<QString>& CreatedFile() const { return createdFile_; } // none when cancelled

    void accept() override;

private:
    void OnNameChanged();
    void OnFolderChanged();
    void OnFolderBrowsed();

    const CAppRootNode& root_;
    std::optional<QString> createdFile_;
    QString baseFolder_; // with "/" at its end
    const std::vector<PROFILESET> profiles_;
    QLineEdit* name_;
    PathEdit* folder_;
    QComboBox* profile_ = nullptr;
};

// For an empty project, and for one from a device profile.
std::vector<ProjectWizard> BuiltInWizards(const CAppRootNode& root);
