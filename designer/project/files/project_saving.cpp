// How a project goes into its files, without ever writing over a colleague's.
#include "designer/base/texts/texts.h"
#include "designer/project/files/backups.h"
#include "designer/project/files/setting_rows.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "platform/base/files/plain_files.h"

namespace {

// It holds the archive's key, and nobody has asked for it: a link of its name is none of the user's.
std::error_code WriteSideFile(const CProject& project) {
    return plat::ReplaceFile(project.SideFilePath().toStdString(), project.WorkspaceText(WorkspaceFile::Side),
                             0600);
}

bool IsWritten(const QString& path, std::error_code error) {
    if (error) ReportProjectFileError(path, error);
    return !error;
}

} // namespace

std::string CProject::WorkspaceText(WorkspaceFile file) const {
    ProjectSettings settings = settings_;
    StoredText text;
    text.OpenRoot();
    if (file == WorkspaceFile::Project) {
        text.Open("project", {{"name", GetName()}});
        WriteRows(text, {NamingRow(settings.naming)});
    } else {
        text.Open("project", {{"name", GetName()}, {"startup", StoredBool(isActive_)}});
        WriteRows(text, SideFileRows(settings));
    }
    text.Open("files");
    WriteXml(text, file);
    return text.Finish();
}

bool CProject::SaveProjectFile() {
    if (filePath_.isEmpty() || opening_) return false;
    const bool isSharedSaved = SaveSharedFile();
    if (isSharedSaved)
        for (CPjFile* file : Files()) file->SetInProjectFile();
    if (isChangedOutside_) Root().Output().Line(Tr("project.notSaved", filePath_), OutputStyle::Failure);
    RotateBackups(SideFilePath());
    const bool isSideSaved = IsWritten(SideFilePath(), WriteSideFile(*this));
    Q_EMIT Root().Events().ProjectSaved(this);
    return isSharedSaved && isSideSaved;
}

void CProject::NoteOpenDocuments() const {
    WriteSideFile(*this);
}

bool CProject::SaveSharedFile() {
    if (CompareWithDisk()) return false;
    const std::string text = WorkspaceText(WorkspaceFile::Project);
    if (text == lastSavedText_) return true;
    const bool usesRepository = IsVersioned() && ProjectConsent(folder_).Covers(RepositoriesOf(*this));
    IVersionControl* const repository = usesRepository ? Root().Hooks().versionControl : nullptr;
    const bool canCommit = repository && repository->UpdateProjectFile(*this);
    if (repository && CompareWithDisk()) return false;
    RotateBackups(filePath_);
    if (!IsWritten(filePath_, plat::WriteFile(filePath_.toStdString(), text))) return false;
    lastSavedText_ = text;
    if (canCommit) repository->CommitProjectFile(*this);
    return true;
}

bool CProject::CanDelete() {
    if (SaveProjectFile()) return true;
    // Somebody else's version is no reason to stay: reloading, which closes, is the way to get it.
    return isChangedOutside_ || AskYesNo(Tr("project.closeUnsaved", GetName()));
}

bool CProject::HasChangedOnDisk() {
    return StampOf(filePath_) == lastStamp_ ? isChangedOutside_ : CompareWithDisk();
}

bool CProject::CompareWithDisk() {
    if (isChangedOutside_) return true;
    lastStamp_ = StampOf(filePath_);
    if (lastStamp_.isEmpty()) return false;
    std::error_code error;
    const std::optional<std::string> bytes =
        plat::ReadPlainFile(filePath_.toStdString(), plat::noLimit, &error);
    if (bytes == lastSavedText_) return false;
    isChangedOutside_ = true;
    UpdateTreeItem();
    if (error) CErrorMessage::ShowMessage(ProjectMessage::CannotOpenFile, filePath_, ReasonOf(error));
    return true;
}
