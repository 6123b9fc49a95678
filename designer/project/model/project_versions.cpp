// A project as a working copy.
#include "designer/base/programs/wait.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/folder_watch.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/plain_files.h"

void CProject::DetectVersioning() {
    const auto root = plat::ReadPlainFile(plat::SpellAsOnDisk(folder_.toStdString() + "CVS/Root"));
    versioning_ = VersioningKind::None;
    if (root)
        versioning_ = root->starts_with(":pserver:") ? VersioningKind::PasswordServer : VersioningKind::Local;
}

void CProject::StartFolderWatch() {
    if (watch_ || !IsVersioned()) return;
    watch_ = std::make_unique<FolderWatch>(folder_, [this] {
        if (IsWaiting()) return false;
        ScanCvsEntries();
        return true;
    });
    if (!watch_->IsWorking())
        CErrorMessage::ShowMessage(ProjectMessage::Internal, "inotify: " + qt_error_string(errno));
    ScanCvsEntries();
}

void CProject::StopFolderWatch() {
    watch_.reset();
}

void CProject::ScanCvsEntries() {
    for (const QString& unreadable : entries_.Scan(folder_))
        CErrorMessage::ShowMessage(ProjectMessage::CannotOpenFile, unreadable);
    for (CPjFile* file : Files()) file->UpdateVersionState(entries_);
    const FileVersion now = entries_.VersionOf(filePath_);
    if (std::exchange(version_, now) == now) return;
    UpdateTreeItem();
    if (!entries_.HasFolder(folder_)) CErrorMessage::ShowMessage(ProjectMessage::Unknown);
}
