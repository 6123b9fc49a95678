#include "designer/project/dialogs/new_project_dlg.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/path_edit.h"
#include "designer/project/dialogs/fields.h"
#include "designer/project/files/device_profile.h"
#include "designer/project/files/new_workspace.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project_paths.h"

#include <QComboBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QRegularExpression>

namespace {

std::optional<QString> RunWizard(const CAppRootNode& root, const QString& baseFolder,
                                 std::vector<PROFILESET> profiles) {
    NewProjectDlg dialog(root, baseFolder, std::move(profiles));
    RunDialog(dialog);
    return dialog.CreatedFile();
}

QString WithoutEndSlash(const QString& path) {
    return path.endsWith('/') ? path.chopped(1) : path;
}

} // namespace

NewProjectDlg::NewProjectDlg(const CAppRootNode& root, const QString& baseFolder,
                             std::vector<PROFILESET> profiles)
    : QDialog(&root.GetServices().window),
      root_(root),
      baseFolder_(WithEndSlash(baseFolder)),
      profiles_(std::move(profiles)) {
    auto* form = new QFormLayout;
    AddField(*form, "project.wizardName", name_ = NewLine({}, 16));
    AddField(*form, "project.wizardFolder", folder_ = new PathEdit(PathEdit::Folder));
    folder_->Field().setMaxLength(250);
    folder_->SetPath(baseFolder_);
    if (!profiles_.empty()) AddField(*form, "project.wizardProfile", profile_ = new QComboBox);
    for (const PROFILESET& profile : profiles_) profile_->addItem(profile.name);
    LayOutDialog(*this, profile_ ? "project.profileWizardTitle" : "project.emptyWizardTitle", form);
    connect(name_, &QLineEdit::textEdited, this, &NewProjectDlg::OnNameChanged);
    connect(&folder_->Field(), &QLineEdit::textEdited, this, &NewProjectDlg::OnFolderChanged);
    connect(folder_, &PathEdit::Browsed, this, &NewProjectDlg::OnFolderBrowsed);
}

QString NewProjectDlg::Name() const {
    return name_->text();
}

QString NewProjectDlg::Folder() const {
    return folder_->Path();
}

const PROFILESET* NewProjectDlg::Profile() const {
    return profile_ ? &profiles_[profile_->currentIndex()] : nullptr;
}

void NewProjectDlg::accept() {
    if (!Folder().isEmpty()) {
        const QString whole = WithoutEndSlash(GetFullPathResolvingShortcut(Folder()));
        const QString above = GetLongPathOnDisk(GetFolderOfPath(whole));
        if (above.isEmpty()) return Refuse(*folder_, "project.noSuchFolder");
        folder_->SetPath(WithEndSlash(above) + GetFileNameOfPath(whole));
    }
    if (Name().isEmpty() || Folder().isEmpty()) return Refuse(*name_, "project.missingInput");
    if (Name().contains(QRegularExpression(R"([\\/:;*?"<>|])")))
        return Refuse(*name_, "project.badProjectName");
    if (Folder().contains(QRegularExpression(R"([;*?"<>|])"))) return Refuse(*folder_, "project.badPath");
    // What has been typed stays for another try.
    createdFile_ = CreateWorkspace(root_, Folder(), Name(), Profile());
    if (createdFile_) QDialog::accept();
}

void NewProjectDlg::OnNameChanged() {
    folder_->SetPath(baseFolder_ + Name());
}

void NewProjectDlg::OnFolderChanged() {
    name_->setText(GetFileNameOfPath(WithoutEndSlash(Folder())));
    baseFolder_ = GetFolderOfPath(Folder());
}

void NewProjectDlg::OnFolderBrowsed() {
    baseFolder_ = WithEndSlash(Folder());
    folder_->SetPath(baseFolder_);
    name_->clear();
}

std::vector<ProjectWizard> BuiltInWizards(const CAppRootNode& root) {
    const auto empty = [&](const QString& baseFolder) { return RunWizard(root, baseFolder, {}); };
    const auto fromProfile = [&](const QString& baseFolder) -> std::optional<QString> {
        std::vector<PROFILESET> profiles = ReadAllProfiles(root.GetServices().places);
        if (!profiles.empty()) return RunWizard(root, baseFolder, std::move(profiles));
        ShowBox(Tr("project.noProfiles"), plat::MB_ICONSTOP);
        return std::nullopt;
    };
    return {{Tr("project.emptyWizard"), Tr("project.emptyWizardHelp"), Icon("project"), empty},
            {Tr("project.profileWizard"), Tr("project.profileWizardHelp"), Icon("device"), fromProfile}};
}
