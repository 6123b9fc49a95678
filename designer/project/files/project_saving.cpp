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

// Before writing, the file itself counts, not the time that it bears.
bool HasOtherVersion(const StoredFile& file) {
    return file.HasChanged() || file.OtherVersion();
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
    if (FilePath().isEmpty() || opening_) return false;
    const bool isSharedSaved = SaveSharedFile();
    if (isSharedSaved)
        for (CPjFile* file : Files()) file->SetInProjectFile();
    // Not when there is nothing of the user's to save, as before every reload.
    if (IsChangedOutside() && WorkspaceText(WorkspaceFile::Project) != sharedText_)
        Root().Output().Line(Tr("project.notSaved", FilePath()), OutputStyle::Failure);
    RotateBackups(SideFilePath());
    const bool isSideSaved = IsWritten(SideFilePath(), WriteSideFile(*this));
    Q_EMIT Root().Events().ProjectSaved(this);
    return isSharedSaved && isSideSaved;
}

// Not once the window has closed, and the documents with it.
void CProject::NoteOpenDocuments() const {
    if (Root().GetServices().window.isVisible()) WriteSideFile(*this);
}

bool CProject::SaveSharedFile() {
    if (HasOtherVersion(file_)) return false;
    std::string text = WorkspaceText(WorkspaceFile::Project);
    if (text == file_.Content().Bytes()) return true;
    const bool usesRepository = IsVersioned() && ProjectConsent(folder_).IsGiven();
    IVersionControl* const repository = usesRepository ? Root().Hooks().versionControl : nullptr;
    const bool canCommit = repository && repository->UpdateProjectFile(*this);
    if (repository && HasOtherVersion(file_)) return false;
    RotateBackups(FilePath());
    if (!IsWritten(FilePath(), plat::WriteFile(FilePath().toStdString(), text))) return false;
    sharedText_ = text;
    file_.Keep(std::move(text));
    if (canCommit) repository->CommitProjectFile(*this);
    return true;
}

bool CProject::CanDelete() {
    if (SaveProjectFile()) return true;
    // Somebody else's version is no reason to stay: reloading, which closes, is the way to get it.
    return IsChangedOutside() || AskYesNo(Tr("project.closeUnsaved", GetName()));
}
