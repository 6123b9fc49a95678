#include "designer/vcs/views/working_copy_commands.h"

#include "designer/base/commands/commands.h"
#include "designer/base/documents/document_area.h"
#include "designer/base/files/file_kinds.h"
#include "designer/base/files/paths.h"
#include "designer/base/texts/error_message.h"
#include "designer/project/model/project.h"
#include "designer/project/project_room.h"
#include "designer/vcs/client/cvs_output.h"
#include "designer/vcs/views/repository_dialogs.h"
#include "designer/vcs/views/working_copy_dialogs.h"

#include <QDir>

namespace {

using enum VersionState;
constexpr auto remarked = CvsClient::Silence::Remarked;

bool IsFileIn(CPjNodeBase& node, std::initializer_list<VersionState> states) {
    return node.AsFile() && std::ranges::count(states, node.AsFile()->Version().state) > 0;
}

bool CanCommit(CPjNodeBase& node) {
    return !IsFileIn(node, {Unknown, StickyUnchanged, StickyChanged});
}

bool CanUpdate(CPjNodeBase& node) {
    return !IsFileIn(node, {Unknown});
}

bool CanAdd(CPjNodeBase& node) {
    return IsFileIn(node, {Unknown, Removed}) && node.AsFile()->HasPath();
}

bool CanRemove(CPjNodeBase& node) {
    return IsFileIn(node, {Unchanged, Changed, Merged, Added}) && node.AsFile()->HasPath();
}

bool CanTag(CPjNodeBase&) {
    return true;
}

// The node's files for the client; a project needs no names. No value when there is nothing to do.
std::optional<QStringList> NamesFor(CPjNodeBase& node) {
    QStringList names;
    if (&node == node.OwningProject()) return names;
    for (const CPjFile* file : node.Files()) {
        if (file->HasPath() && file->Version().state != Unknown) names << file->RelativeUrlPath();
    }
    if (names.isEmpty()) return std::nullopt;
    return names;
}

// A new file is in no working copy, and stays as it is.
bool SaveFiles(CPjNodeBase& node) {
    return std::ranges::all_of(node.Files(),
                               [](CPjFile* file) { return !file->HasPath() || file->SaveDocument(); });
}

} // namespace

WorkingCopyCommands::WorkingCopyCommands(const CvsClient& client, ProjectRoom& projects)
    : client_(client), projects_(projects), window_(&client.GetServices().window) {
    Bind("vcs.commit", CanCommit, [this](CPjNodeBase& node) { Commit(node); });
    Bind("vcs.update", CanUpdate, [this](CPjNodeBase& node) { Update(node); });
    Bind("vcs.add", CanAdd, [this](CPjNodeBase& node) { Add(node, false); });
    Bind("vcs.addBinary", CanAdd, [this](CPjNodeBase& node) { Add(node, true); });
    Bind("vcs.remove", CanRemove, [this](CPjNodeBase& node) { Remove(node); });
    Bind("vcs.tag", CanTag, [this](CPjNodeBase& node) { Tag(node, false); });
    Bind("vcs.deleteTag", CanTag, [this](CPjNodeBase& node) { Tag(node, true); });
    client.GetServices().commands.Bind(
        "vcs.logOut", [this] { client_.LogOut(VersionedSelection()->OwningProject()->Folder()); },
        [this] {
            CPjNodeBase* node = VersionedSelection();
            return node && node->OwningProject()->GetWorkingCopy().Kind() == VersioningKind::PasswordServer;
        });
}

void WorkingCopyCommands::Bind(std::string_view name, bool (*applies)(CPjNodeBase&),
                               std::function<void(CPjNodeBase&)> run) {
    const auto runUnwatched = [this, run = std::move(run)] {
        CPjNodeBase& node = *VersionedSelection();
        CProject& project = *node.OwningProject();
        if (!EnsureCvsLogin(client_, project.FilePath())) return;
        project.StopFolderWatch();
        run(node);
        project.StartFolderWatch(); // which renews the states
    };
    client_.GetServices().commands.Bind(name, runUnwatched, [this, applies] {
        CPjNodeBase* node = VersionedSelection();
        return node && applies(*node);
    });
}

CPjNodeBase* WorkingCopyCommands::VersionedSelection() const {
    CPjNodeBase* node = projects_.SelectedNode();
    const CProject* project = node ? node->OwningProject() : nullptr;
    return project && project->IsVersioned() && !project->IsChangedOutside() ? node : nullptr;
}

// A commit changes files too, where they hold keywords.
CapturedRun WorkingCopyCommands::RunAndFollow(const CvsLine& line, CPjNodeBase& node) const {
    CapturedRun run = client_.Run(line, node.OwningProject()->Folder(), remarked);
    client_.GetServices().documents.FollowFiles();
    return run;
}

void WorkingCopyCommands::Commit(CPjNodeBase& node) const {
    const std::optional<QStringList> files = NamesFor(node);
    if (!files) return;
    CCVSCommitDlg dialog(window_);
    if (RunDialog(dialog) && SaveFiles(node)) RunAndFollow(CommitLine(dialog.Comment(), *files), node);
}

void WorkingCopyCommands::Update(CPjNodeBase& node) const {
    const std::optional<QStringList> files = NamesFor(node);
    if (!files) return;
    CCVSUpdateDlg dialog(window_);
    if (!RunDialog(dialog) || !SaveFiles(node)) return;
    if (dialog.Mode() == UpdateMode::Overwrite)
        for (CPjFile* file : node.Files())
            node.OwningProject()->GetWorkingCopy().Entries().EndConflict(file->Path());
    // A failure, too, may have changed some of the files.
    const CapturedRun run = RunAndFollow(dialog.Line(*files), node);
    if (!run.hasStarted || run.text.isEmpty()) return;
    for (CPjFile* file : node.Files()) file->OnUpdatedFromRepository();
    node.OwningProject()->UpdateTreeItem(); // its file can have changed
}

// As text, a picture would be spoilt by the next merge, and by a keyword that its bytes happen to hold.
void WorkingCopyCommands::Add(CPjNodeBase& node, bool isBinary) const {
    const QString path = node.AsFile()->Path();
    const QString type = GetFileExtension(path).toLower();
    isBinary |= IsImageExtension(type) || !IsTextExtension(type).value_or(true);
    if (AddCvsParentFolders(node.OwningProject()->Folder(), path))
        client_.Run(AddLine({GetFileNameOfPath(path)}, isBinary), GetFolderOfPath(path), remarked);
}

bool WorkingCopyCommands::AddCvsParentFolders(const QString& projectFolder, const QString& path) const {
    QStringList missing;
    for (QDir folder(GetFolderOfPath(path)); !folder.exists("CVS");) {
        missing.prepend(QDir(projectFolder).relativeFilePath(folder.path()));
        if (!folder.cdUp() || folder.isRoot()) break;
    }
    if (missing.isEmpty()) return true;
    if (CErrorMessage::Ask(CvsMessage::AddFoldersFirst, CvsLine().AddNames(missing).Echo()))
        client_.Run(AddLine(missing), projectFolder);
    return false;
}

void WorkingCopyCommands::Remove(CPjNodeBase& node) const {
    CPjFile& file = *node.AsFile();
    if (!file.CanDelete()) return;
    file.CloseDocument();
    const QString path = file.Path();
    if (QFile::moveToTrash(path))
        client_.Run(RemoveLine(GetFileNameOfPath(path)), GetFolderOfPath(path), remarked);
    else
        CErrorMessage::ShowMessage(CvsMessage::CannotOpenFile, path);
}

void WorkingCopyCommands::Tag(CPjNodeBase& node, bool deletes) const {
    CCVSTagDlg dialog(deletes ? CCVSTagDlg::Delete : CCVSTagDlg::Set, window_);
    if (RunDialog(dialog)) client_.Run(dialog.Line(), node.OwningProject()->Folder(), remarked);
}
