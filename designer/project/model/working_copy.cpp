#include "designer/project/model/working_copy.h"

#include "designer/base/programs/wait.h"
#include "designer/base/texts/texts.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/folder_watch.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/plain_files.h"

WorkingCopy::WorkingCopy(CProject& project) : project_(project) {}

WorkingCopy::~WorkingCopy() = default;

void WorkingCopy::FindKind() {
    const auto root = plat::ReadPlainFile(plat::SpellAsOnDisk(project_.Folder().toStdString() + "CVS/Root"));
    kind_ = !root                            ? VersioningKind::None
            : root->starts_with(":pserver:") ? VersioningKind::PasswordServer
                                             : VersioningKind::Local;
}

void WorkingCopy::Scan() {
    for (const QString& unreadable : entries_.Scan(project_.Folder()))
        CErrorMessage::ShowMessage(ProjectMessage::CannotOpenFile, unreadable);
    for (CPjFile* file : project_.Files()) file->UpdateVersionState(entries_);
    // A project file that could be read has no marks of a conflict: nothing is left to solve in it.
    if (!project_.IsChangedOutside()) entries_.EndConflict(project_.FilePath());
    const FileVersion now = entries_.VersionOf(project_.FilePath());
    if (std::exchange(projectVersion_, now) == now) return;
    project_.UpdateTreeItem();
    if (!entries_.HasFolder(project_.Folder())) CErrorMessage::ShowMessage(ProjectMessage::Unknown);
}

void WorkingCopy::StartWatch() {
    if (watch_) return;
    watch_ = std::make_unique<FolderWatch>(project_.Folder(), [this] {
        if (IsWaiting()) return false;
        ReportGap();
        Scan();
        return true;
    });
    ReportGap();
    Scan();
}

void WorkingCopy::StopWatch() {
    watch_.reset();
}

// Once: commands begin the watch anew, and the other folders mostly fail for the same reason.
void WorkingCopy::ReportGap() {
    const QString gap = watch_->Gap();
    if (gap.isEmpty() || std::exchange(hasReportedGap_, true)) return;
    if (watch_->IsWorking())
        project_.Root().Output().Line(Tr("project.notWatched", gap), OutputStyle::Failure);
    else
        CErrorMessage::ShowMessage(ProjectMessage::Internal, gap);
}
