// How a project comes from its files, also from those of earlier designers.
#include "designer/base/programs/wait.h"
#include "designer/base/texts/texts.h"
#include "designer/project/files/backups.h"
#include "designer/project/files/older_format.h"
#include "designer/project/files/workspace_reader.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project.h"
#include "platform/base/files/plain_files.h"

#include <QDir>
#include <QFileInfo>
#include <QScopedValueRollback>

namespace {

// The earliest projects are not. One that begins with a merge conflict is.
bool IsXml(std::string_view bytes) {
    return bytes.substr(0, bytes.find('\n')).find('<') != std::string_view::npos;
}

bool MayWrite(const CProject& project) {
    const bool isSharedReadOnly = IsReadOnly(project.FilePath()) || IsReadOnly(project.Folder());
    if (!isSharedReadOnly && !IsReadOnly(project.SideFilePath())) return true;
    // An installed example is the usual case, so the box also says what to do.
    if (isSharedReadOnly)
        ShowBox(Tr("message.105", project.FilePath()) + "\n\n" +
                    Tr("project.copyFirst", QDir::cleanPath(project.Folder())),
                plat::MB_ICONSTOP);
    else
        CErrorMessage::ShowMessage(ProjectMessage::ReadOnlyProject, project.SideFilePath());
    return false;
}

bool CopyEarlierFile(const QString& source, const QString& target) {
    if (QFileInfo::exists(target)) {
        ShowBox(Tr("project.alreadyConverted"));
        return false;
    }
    const std::error_code error = CopyWhole(source, target);
    if (error) ReportProjectFileError(source, error);
    return !error;
}

} // namespace

bool CProject::OpenProjectFile(const QString& path) {
    const WaitCursor waiting;
    Root().Output().Line(Tr("project.reading", path));
    const QString given = PlaceFinder().Find(path).path;
    const bool isEarlier = GetFileExtension(given).toLower() == "ydp";
    folder_ = GetFolderOfPath(given);
    file_.SetPath(isEarlier ? PlaceFinder().Find(folder_ + StemOf(given) + ".ypm").path : given);
    if (!MayWrite(*this)) return false;

    bool isOpen = !isEarlier || CopyEarlierFile(given, FilePath());
    if (isOpen) {
        if (isEarlier) Root().Output().Line(Tr("project.converting"));
        opening_.emplace();
        const Opened opened = ReadFiles();
        opening_.reset();
        isOpen = opened != Opened::No && ((opened == Opened::AsItIs && !isEarlier) || SaveProjectFile());
        if (!isOpen && isEarlier) QFile::remove(FilePath());
    }
    if (isOpen) {
        workingCopy_.FindKind();
        StartFolderWatch();
    }
    Root().Output().Line(Tr(isOpen ? "project.done" : "project.failed"),
                         isOpen ? OutputStyle::Success : OutputStyle::Failure);
    return isOpen;
}

bool CProject::CanReload() {
    std::error_code error;
    const auto text = plat::ReadPlainFile(FilePath().toStdString(), plat::noLimit, &error);
    if (error) ReportProjectFileError(FilePath(), error);
    return text &&
           (!IsXml(*text) || WorkspaceReader(*this, WorkspaceFile::Project).CanRead(*text, FilePath()));
}

CProject::Opened CProject::ReadFiles() {
    std::error_code error;
    file_.Keep(plat::ReadPlainFile(FilePath().toStdString(), plat::noLimit, &error).value_or(""));
    const std::string& text = file_.Content().Bytes();
    if (error) {
        ReportProjectFileError(FilePath(), error);
        return Opened::No;
    }
    if (!IsXml(text)) return ConvertIniProject();
    const auto result = WorkspaceReader(*this, WorkspaceFile::Project).Read(text, FilePath());
    if (result == WorkspaceReader::Result::Failed) return Opened::No;
    sharedText_ = WorkspaceText(WorkspaceFile::Project);
    if (!ReadSideFile()) return Opened::No;
    if (result == WorkspaceReader::Result::Read) return Opened::AsItIs;
    return MakeOldCopy() ? Opened::Converted : Opened::No;
}

// One that cannot be used is put aside, where no later save and no backup of one takes its place.
bool CProject::ReadSideFile() {
    const QString path = SideFilePath();
    if (!QFileInfo::exists(path)) return true;
    const std::optional<std::string> bytes = plat::ReadPlainFile(path.toStdString());
    WorkspaceReader reader(*this, WorkspaceFile::Side);
    if (bytes && reader.Read(*bytes, path) != WorkspaceReader::Result::Failed) return true;
    const QString kept = UnusedName(folder_ + '~' + StemOf(path) + "_old", ".ylm");
    if (!QFile::rename(path, kept)) return CErrorMessage::ShowMessage(ProjectMessage::NoBackup, kept), false;
    ShowBox(Tr("project.sideFileKept", path, kept));
    return true;
}

CProject::Opened CProject::ConvertIniProject() {
    const std::optional<IniProject> old = ReadIniProject(file_.Content().Bytes());
    if (!old) CErrorMessage::ShowMessage(ProjectMessage::BadFormat);
    if (!old || !CErrorMessage::Ask(ProjectMessage::ConvertOlder, FilePath()) || !MakeOldCopy())
        return Opened::No;
    const QScopedValueRollback agreed(asksBeforeConverting_, false);
    EnsureRootFolders();
    SetName(old->name);
    SetActive(true);
    settings_.startupScript = QString(old->startupScript).replace('\\', '/');
    settings_.useStartupScript = old->useStartupScript;
    settings_.targetServerUrl = old->targetServerUrl;
    for (const auto& [type, paths] :
         {std::pair(NodeType::Dialog, old->dialogs), {NodeType::Form, old->forms}}) {
        for (const QString& path : paths) {
            CPjFile& design = FolderOfKind(type).Append(MakeFile(type));
            design.SetStoredPath(path);
            design.SetName(StemOf(design.RelativeUrlPath()));
            design.LoadDocument(design.Path());
        }
    }
    ReadLinks();
    return Opened::Converted;
}

void CProject::ReadLinks() {
    const QString path = PlaceOf(StemOf(FilePath()) + ".nlk").path;
    const std::optional<std::string> bytes = plat::ReadPlainFile(path.toStdString());
    if (!bytes) return;
    const LinkFile links = ReadLinkFile(*bytes);
    for (const QString& folder : links.folders) AddBookmark(folder, {"*.*"});
    if (!links.isWhole) Root().Output().Line(Tr("project.linksCutOff", path), OutputStyle::Failure);
}

bool CProject::MakeOldCopy() {
    const QString copy = folder_ + '~' + StemOf(FilePath()) + "_old.ypm";
    const std::error_code error = CopyWhole(FilePath(), copy);
    if (error) CErrorMessage::ShowMessage(ProjectMessage::NoBackup, copy, ReasonOf(error));
    return !error;
}
