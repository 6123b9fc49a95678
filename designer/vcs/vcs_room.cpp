#include "designer/vcs/vcs_room.h"

#include "designer/base/commands/commands.h"
#include "designer/base/documents/document_area.h"
#include "designer/base/files/paths.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/project_room.h"
#include "designer/vcs/client/cvs_root.h"
#include "designer/vcs/views/cvs_filter_dlg.h"
#include "designer/vcs/views/history_page.h"
#include "designer/vcs/views/repository_dialogs.h"

#include <QDir>
#include <QDirIterator>

namespace {

constexpr CommandRow rows[] = {
    {"vcs.commit", "vcs-commit", "", "vcs:100", "vcs:100"},
    {"vcs.update", "vcs-update", "", "vcs:110", "vcs:110"},
    {"vcs.add", "vcs-add", "", "vcs:200", "vcs:200"},
    {"vcs.addBinary", "", "", "vcs:210", ""},
    {"vcs.remove", "vcs-remove", "", "vcs:220", "vcs:220"},
    {"vcs.tag", "vcs-tag", "", "vcs:300", ""},
    {"vcs.deleteTag", "", "", "vcs:310", ""},
    {"vcs.upload", "", "", "vcs:400", ""},
    {"vcs.download", "", "", "vcs:410", ""},
    {"vcs.export", "", "", "vcs:420", ""},
    {"vcs.init", "repository", "", "vcs:500", ""},
    {"vcs.logOut", "", "", "vcs:510", ""},
    {"vcs.settings", "settings", "", "vcs:600", ""},
    {"tools.exportProject", "", "", "tools:220", ""},
};

// The rows must be there before anything is bound to them.
const Services& WithRows(const Services& services) {
    services.commands.Add(rows);
    return services;
}

} // namespace

VcsRoom::VcsRoom(const Services& services, ProjectRoom& projects)
    : services_(WithRows(services)), projects_(projects), client_(services), workingCopy_(client_, projects) {
    client_.mayRun = [this](const CvsLine& line, const QString& folder) { return MayRun(line, folder); };
    const auto hasProject = [this] { return SelectedProject() != nullptr; };
    services.commands.Bind({
        {"vcs.init", [this] { CreateRepository(); }},
        {"vcs.upload", [this] { Upload(); }, hasProject},
        {"vcs.download", [this] { Download(false); }},
        {"vcs.export", [this] { Download(true); }},
        {"vcs.settings", [this] { EditSettings(); }},
        {"tools.exportProject", [this] { ExportProject(); }, hasProject},
    });
    connect(&services.documents, &DocumentArea::Opened, this, &VcsRoom::AddHistoryPage);
}

ProjectWizard VcsRoom::Wizard() {
    return {Tr("cvs.wizard"), Tr("cvs.wizard.description"), Icon("repository"),
            [this](const QString& baseFolder) { return CreateProjectFromCvs(baseFolder); }};
}

bool VcsRoom::UpdateProjectFile(CProject& project) {
    const QString name = GetFileNameOfPath(project.FilePath());
    if (client_.Run(UpdateLine(UpdateMode::Merge, {}, {name}), project.Folder()).exitCode == 0) return true;
    const std::optional<QString> root = ReadCvsRoot(project.FilePath());
    const bool needsLogin = root && IsPasswordRoot(*root) && client_.IsLoggedIn(*root) == false;
    services_.output.Line(Tr(needsLogin ? "cvs.notLoggedIn" : "cvs.notCommitted", name), CvsStyle::Red);
    return false;
}

void VcsRoom::CommitProjectFile(CProject& project) {
    client_.Run(CommitLine({}, {GetFileNameOfPath(project.FilePath())}), project.Folder());
}

bool VcsRoom::MayRun(const CvsLine& line, const QString& folder) const {
    if (folder.isEmpty() || line.NamesRoot()) return true;
    const CProject* owner = nullptr; // the innermost: a stranger's can lie in a folder of the user's own
    for (const CProject* project : projects_.Root().Projects())
        if (folder.startsWith(project->Folder()) && (!owner || project->Folder().startsWith(owner->Folder())))
            owner = project;
    return owner ? ProjectConsent(owner->Folder()).Ask(owner->GetName()) : ProjectConsent(folder).Ask(folder);
}

CProject* VcsRoom::SelectedProject() const {
    CPjNodeBase* node = projects_.SelectedNode();
    return node ? node->OwningProject() : nullptr;
}

void VcsRoom::CreateRepository() {
    CCVSInitDlg dialog(&services_.window);
    if (!RunDialog(dialog)) return;
    client_.CreateRepository(dialog.Folder());
    QString& offered = services_.settings.cvs.localRoot; // by the upload that comes next
    if (offered.isEmpty()) offered = dialog.Folder();
}

void VcsRoom::Upload() {
    CProject& project = *SelectedProject();
    CCVSFilterDlg filter(CCVSFilterDlg::Upload, project, &services_.window);
    if (!RunDialog(filter)) return;
    CCVSImportDlg dialog(CCVSImportDlg::Upload, client_);
    if (!RunDialog(dialog) || !project.SaveDocuments()) return;
    const CvsLine line = UploadLine(dialog.Root(), project.GetName(), filter.Rows());
    if (client_.Run(line, project.Folder()).exitCode == 0)
        services_.output.Line(Tr("cvs.uploaded", project.GetName()));
}

void VcsRoom::Download(bool exports) {
    CCVSImportDlg dialog(exports ? CCVSImportDlg::Export : CCVSImportDlg::Download, client_);
    if (!RunDialog(dialog)) return;
    client_.Run(dialog.Line(), dialog.Folder());
}

std::optional<QString> VcsRoom::CreateProjectFromCvs(const QString& baseFolder) {
    CCVSImportDlg dialog(CCVSImportDlg::Download, client_, baseFolder);
    if (!RunDialog(dialog)) return std::nullopt;
    const CapturedRun run = client_.Run(dialog.Line(), dialog.Folder());
    if (run.exitCode != 0) {
        if (run.hasStarted) CErrorMessage::ShowMessage(CvsMessage::NoRepositoryInformation);
        return std::nullopt;
    }
    const QDir module(QDir::cleanPath(dialog.Folder() + '/' + dialog.Module()));
    const QFileInfoList found = module.entryInfoList({"*.ypm"}, QDir::Files);
    if (!found.isEmpty()) return found[0].absoluteFilePath();
    services_.output.Line(Tr("cvs.noProjectFile", module.path()), CvsStyle::Red);
    return std::nullopt;
}

void VcsRoom::ExportProject() {
    CProject& project = *SelectedProject();
    CCVSFilterDlg filter(CCVSFilterDlg::Export, project, &services_.window);
    if (!RunDialog(filter) || !project.SaveDocuments()) return;
    services_.output.Line('\n' + QString(31, '-'));
    const ProgramCall call{services_.places.programFolder + "/oza", filter.ArchiverArguments(), {}, {}};
    const CapturedRun run = LaunchProcessWithPipe(call, services_.output, OutputSource::Tool);
    if (run.hasStarted)
        ReportExitCode(services_.output, run.exitCode);
    else
        CErrorMessage::ShowMessage(CvsMessage::CannotStart, call.program);
}

void VcsRoom::EditSettings() {
    CCVSSetupDlg dialog(services_.settings.cvs, &services_.window);
    if (!RunDialog(dialog)) return;
    services_.settings.Save();
    client_.OnSettingsConfirmed();
}

// Outside a working copy the page could only refuse to show.
void VcsRoom::AddHistoryPage(Document* document) {
    CPjFile* file = projects_.FileOf(document);
    if (!file || file->Project().GetWorkingCopy().Kind() == VersioningKind::None) return;
    auto* page = new HistoryPage(client_, *file);
    document->Frame()->AddPage(
        {PageKind::SourceControl, page, [page] { return page->List().LoadLog(); }, {}});
}
