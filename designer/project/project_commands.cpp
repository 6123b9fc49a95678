#include "designer/project/project_commands.h"

#include "designer/base/commands/commands.h"
#include "designer/base/documents/document_area.h"
#include "designer/base/output.h"
#include "designer/base/programs/launcher.h"
#include "designer/base/programs/wait.h"
#include "designer/base/settings/designer_settings.h"
#include "designer/base/status_bar.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/file_dialogs.h"
#include "designer/base/widgets/icon_select_dlg.h"
#include "designer/editor/documents/doc_base.h"
#include "designer/project/dialogs/fields.h"
#include "designer/project/dialogs/new_project_dlg.h"
#include "designer/project/dialogs/project_dlg.h"
#include "designer/project/dialogs/small_dialogs.h"
#include "designer/project/files/packaging.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/view/project_tree.h"
#include "designer/project/view/project_view.h"

#include <QApplication>
#include <QClipboard>
#include <QDir>
#include <QFileInfo>
#include <algorithm>

namespace {

constexpr CommandRow rows[] = {
    {"project.newProject", "project-new", "Ctrl+Shift+N", "file:110", "standard:110"},
    {"project.addProject", "project-open", "Ctrl+Shift+O", "file:120", "standard:120"},
    {"project.releaseProject", "", "", "file:130"},
    {"project.reloadProject", "refresh", "", "file:140"},
    {"file.saveAll", "save-all", "Ctrl+Shift+S", "file:330", "standard:230"},
    {"project.newFile", "file-new", "Ctrl+N", "file:210", "standard:130"},
    {"view.syncProject", "", "", "view:510"},
    {"project.newMenu", "", "", "project:110", "", CommandRow::Submenu},
    {"project.addFiles", "file-add", "Ctrl+O", "project:120", "standard:140"},
    {"project.addFolder", "folder-add", "", "project:130"},
    {"project.releaseNode", "remove", "", "project:140"},
    {"project.setStartup", "", "", "project:210", "", CommandRow::Check},
    {"project.pack", "archive", "", "project:220"},
    {"project.editSettings", "settings", "", "project:910"},
    {"project.newDialog", "dialog", "", "project.newMenu:110"},
    {"project.newForm", "form", "", "project.newMenu:120"},
    {"project.newScript", "script", "", "project.newMenu:130"},
    {"project.newPackage", "package", "", "project.newMenu:140"},
    {"project.newText", "text-file", "", "project.newMenu:150"},
    {"project.newResource", "resource", "", "project.newMenu:160"},
    {"project.newBookmark", "bookmark-folder", "", "project.newMenu:210"},
    // In context menus only.
    {"project.newDialogHere", "dialog"},
    {"project.newFormHere", "form"},
    {"project.newScriptHere", "script"},
    {"project.newPackageHere", "package"},
    {"project.newTextHere", "text-file"},
    {"project.newResourceHere", "resource"},
    {"project.newBookmarkHere", "bookmark-folder"},
    {"project.renameFolder"},
    {"project.deleteFolder", "remove"},
    {"project.releaseHere", "remove"},
    {"project.editFile"},
    {"project.moveLock", "", "", "", "", CommandRow::Check},
    {"project.copyPath"},
    {"project.openXmlAsText"},
    {"project.openXml"},
    {"project.refreshBookmark", "refresh"},
    {"project.showBookmark", "folder-open"},
    {"project.editFilter"},
};

constexpr std::pair<const char*, NodeType> newCommands[] = {
    {"project.newDialog", NodeType::Dialog},  {"project.newForm", NodeType::Form},
    {"project.newScript", NodeType::OzrFile}, {"project.newPackage", NodeType::Package},
    {"project.newText", NodeType::EtcFile},   {"project.newResource", NodeType::Resource},
};

struct NewItem {
    NodeType type;
    const char *name, *description;
};
constexpr NewItem newItems[] = {
    {NodeType::Dialog, "project.newDialogItem", "project.newDialogHelp"},
    {NodeType::Form, "project.newFormItem", "project.newFormHelp"},
    {NodeType::OzrFile, "project.newScriptItem", "project.newScriptHelp"},
    {NodeType::EtcFile, "project.newTextItem", "project.newTextHelp"},
};

constexpr char imagePatterns[] = "*.jpg *.bmp *.png *.dib *.gif *.exf *.exif *.jpeg *.jpe *.jfif";

QString NewExtensionOf(const EditorExtension& editor) {
    return '.' + editor.fileExtensions.value(0);
}

} // namespace

ProjectCommands::ProjectCommands(CAppRootNode& root, ProjectView& view)
    : root_(root), services_(root.GetServices()), view_(view) {
    services_.commands.Add(rows);
    BindProjectCommands();
    BindNewCommands();
    BindNodeCommands();
}

void ProjectCommands::BindProjectCommands() {
    const auto isIdle = [this] { return root_.IsIdle(); };
    const auto isIdleNode = [this] { return root_.IsIdle() && Node(); };
    const auto isIdleChange = [this] { return root_.IsIdle() && CanChange(); };
    const auto setStartup = [this] {
        root_.SetActiveProject(&Project());
        Project().SaveProjectFile();
    };
    services_.commands.Bind({
        {"file.saveAll", [this] { services_.documents.SaveAllModified(); }},
        {"project.newProject", [this] { NewProject(); }, isIdle},
        {"project.addProject", [this] { AskForProject(); }, isIdle},
        {"project.releaseProject", [this] { ReleaseProject(); }, isIdleNode},
        {"project.reloadProject", [this] { ReloadProject(); }, isIdleNode},
        {"project.editSettings", [this] { EditSettings(); }, isIdleChange},
        {"project.setStartup", setStartup, isIdleChange, [this] { return Node() && Project().IsActive(); }},
        {"project.pack", [this] { Pack(); }, [this] { return CanChange(); }},
    });
}

void ProjectCommands::BindNewCommands() {
    const auto bind = [this](const std::string& name, const std::function<void()>& run) {
        services_.commands.Bind(name, run, [this] { return CanChange(); });
    };
    for (const std::string where : {"", "Here"}) {
        for (const auto& [name, type] : newCommands)
            bind(name + where, [this, kind = type] { NewFile(kind); });
        bind("project.newBookmark" + where, [this] { NewBookmark(); });
    }
    for (const EditorExtension& editor : services_.extensions.editors) {
        const std::string name = "project.newOfExtension" + std::to_string(editor.number);
        const std::string place = "project.newMenu:" + std::to_string(300 + editor.number);
        services_.commands.Add({name, "", "", place, ""}, editor.title).setIcon(editor.icon);
        bind(name, [this, &editor] { NewFile(NodeType::EtcFile, NewExtensionOf(editor)); });
    }
    bind("project.newFile", [this] { AskForNewFile(); });
    bind("project.addFiles", [this] { AskForFiles(); });
}

void ProjectCommands::BindNodeCommands() {
    const auto isUserFolder = [this] { return CanChange() && Node()->GetNodeType() == NodeType::UserFolder; };
    const auto isLeaf = [this] { return CanChange() && (File() || Bookmark()); };
    const auto hasPath = [this] { return File() && File()->HasPath(); };
    const auto isBookmark = [this] { return Bookmark() != nullptr; };
    const auto moveLock = [this] { return File() ? File()->MoveLock() : std::nullopt; };
    const auto toggleMoveLock = [this, moveLock] {
        File()->SetMoveLock(!*moveLock());
        Project().SaveProjectFile();
    };
    services_.commands.Bind({
        {"project.addFolder", [this] { AddFolder(); }, [this] { return CanChange() && Node()->IsFolder(); }},
        {"project.renameFolder", [this] { RenameFolder(); }, isUserFolder},
        {"project.deleteFolder", [this] { DeleteFolder(); }, isUserFolder},
        {"project.releaseNode", [this] { ReleaseNode(); }, isLeaf},
        {"project.releaseHere", [this] { ReleaseNode(); }, isLeaf},
        {"project.editFile", [this] { File()->OpenDocument(); }, [this] { return File() != nullptr; }},
        {"project.moveLock", toggleMoveLock, [=] { return moveLock().has_value(); },
         [=] { return moveLock() == true; }},
        {"project.copyPath", [this] { QApplication::clipboard()->setText(File()->RelativeUrlPath()); },
         hasPath},
        {"project.openXmlAsText", [this] { OpenAsPlainText(File()->Path()); }, hasPath},
        {"project.openXml", [this] { OpenWithDesktop(File()->Path()); }, hasPath},
        {"project.refreshBookmark", [this] { view_.ShowSelected(); }, isBookmark},
        {"project.showBookmark", [this] { Bookmark()->OpenWithShell(); }, isBookmark},
        {"project.editFilter", [this] { EditFilter(); }, [this] { return CanChange() && Bookmark(); }},
    });
}

CPjNodeBase* ProjectCommands::Node() const {
    return view_.Tree().GetSelectedNode();
}

CPjFile* ProjectCommands::File() const {
    return Node() ? Node()->AsFile() : nullptr;
}

CPjBookmark* ProjectCommands::Bookmark() const {
    return dynamic_cast<CPjBookmark*>(Node());
}

CProject& ProjectCommands::Project() const {
    return *Node()->OwningProject();
}

bool ProjectCommands::CanChange() const {
    return Node() && !Project().IsChangedOutside();
}

void ProjectCommands::OpenProjects(const QStringList& paths) {
    bool hasOpened = false;
    for (const QString& path : paths) {
        services_.status.SetStatusText(Tr("project.reading", path));
        hasOpened |= root_.OpenProject(path) != nullptr;
    }
    if (hasOpened && !root_.GetActiveProject()) root_.SetActiveProject(nullptr);
    if (hasOpened) root_.ReloadProjectClasses();
    services_.status.SetStatusText({});
}

void ProjectCommands::NewProject() {
    std::vector<ProjectWizard> wizards = BuiltInWizards(root_);
    std::ranges::copy(root_.Hooks().wizards, std::back_inserter(wizards));
    std::ranges::copy(services_.extensions.wizards, std::back_inserter(wizards));
    CIconSelectDlg dialog(Tr("project.newProjectTitle"), &services_.window);
    for (const ProjectWizard& wizard : wizards) dialog.AddItem(wizard.icon, wizard.name, wizard.description);
    if (!RunDialog(dialog)) return;
    const std::optional<QString> path = wizards[dialog.ChosenIndex()].create(services_.settings.appFolder);
    if (!path) return;
    services_.settings.appFolder = QDir::cleanPath(GetFolderOfPath(*path) + "..");
    OpenProjects({*path});
}

void ProjectCommands::AskForProject() {
    const FileRequest request = RequestFor("project.openProjectTitle",
                                           {{"project.projectFiles", "ypm"}, {"project.projectFiles", "ydp"}},
                                           services_.settings.appFolder);
    if (const std::optional<QString> path = AskFileToOpen(request)) OpenProjects({*path});
}

void ProjectCommands::ReleaseProject() {
    CProject& project = Project();
    if (!project.SaveModifiedTree()) return;
    if (ITestRuns* runs = root_.Hooks().testRuns) runs->OnReleasingProject(project);
    const WaitCursor waiting;
    root_.Settings().SetProjectOpen(project.FilePath(), false);
    project.Remove();
    if (!root_.GetActiveProject()) root_.SetActiveProject(nullptr);
    view_.Tree().SelectNode(root_.GetActiveProject());
    root_.ReloadProjectClasses();
    Q_EMIT root_.Events().ProjectReleased();
}

void ProjectCommands::ReloadProject() {
    const QString path = Project().FilePath();
    CProject& project = Project();
    // The file can change behind the question.
    if (!project.CanReload() || !project.SaveModifiedTree() || !project.CanReload()) return;
    project.Remove();
    OpenProjects({path});
    if (!root_.GetActiveProject()) root_.SetActiveProject(nullptr);
}

void ProjectCommands::EditSettings() {
    CProject& project = Project();
    CProjectDlg dialog(project, &services_.window);
    if (!RunDialog(dialog)) return;
    ProjectConsent consent(project.Folder());
    if (consent.IsRefused() || WantsMore(project)) consent.Ask(project.GetName());
    project.IsVersioned() ? project.StartFolderWatch() : project.StopFolderWatch();
    project.SaveProjectFile();
    ReloadClasses(project);
    for (Document* document : services_.documents.Documents())
        if (auto* owned = qobject_cast<CDocBase*>(document)) owned->RefreshTitle();
    view_.ShowSelected();
}

void ProjectCommands::ReloadClasses(CProject& project) {
    root_.ReloadProjectClasses();
    for (CPjFile* file : project.Files()) file->OnSettingsChanged();
}

void ProjectCommands::Pack() {
    CProject& project = Project();
    const auto packing = AskPacking(services_.window, project);
    if (packing && project.SaveDocuments()) PackageAsOza(project, *packing);
}

void ProjectCommands::AskForNewFile() {
    const std::vector<EditorExtension>& editors = services_.extensions.editors;
    CIconSelectDlg dialog(Tr("project.newFileTitle"), &services_.window);
    for (const NewItem& item : newItems)
        dialog.AddItem(Icon(KindOf(item.type).icon), Tr(item.name), Tr(item.description));
    for (const EditorExtension& editor : editors)
        dialog.AddItem(editor.icon, editor.title, editor.description);
    if (!RunDialog(dialog)) return;
    const auto chosen = static_cast<size_t>(dialog.ChosenIndex());
    if (chosen < std::size(newItems)) return NewFile(newItems[chosen].type);
    NewFile(NodeType::EtcFile, NewExtensionOf(editors[chosen - std::size(newItems)]));
}

void ProjectCommands::NewFile(NodeType type, const QString& extension) {
    SelectAdded(Project().AddNewFile(type, Node(), extension));
}

void ProjectCommands::NewBookmark() {
    CPjNodeBase& target = *Node();
    if (const auto answer = AskBookmark(services_.window))
        SelectAdded(target.OwningProject()->AddBookmark(answer->folder, answer->filter, &target));
}

void ProjectCommands::AskForFiles() {
    CPjNodeBase* target = Node();
    const QStringList paths = AskFilesToOpen(
        {.title = WithoutMnemonic(Tr("project.addFiles")),
         .folder = Project().Folder(),
         .filters = {Tr("project.ozrScripts") + " (*.ozr* *.ozx*)", Tr("project.archiveFolder") + " (*.oza)",
                     Tr("project.imageFolder") + " (" + imagePatterns + ')',
                     Tr("project.legacyDesigns") + " (*.ydf)", Tr("project.allFiles") + " (*)"},
         .staysInFolder = true});
    view_.Tree().SelectNode(target);
    if (!paths.isEmpty()) AddFiles(paths);
}

// Also when the project file has changed behind the dialog: reloading then adds them again.
void ProjectCommands::AddFiles(const QStringList& paths) {
    if (!Node()) return;
    CPjNodeBase* target = Node();
    CProject& project = Project();
    services_.status.SetStatusText(Tr("project.reading", project.GetName()));
    std::vector<CPjFile*> added;
    bool hasTold = false; // a folder of old files and a new one needs one message
    for (const QString& path : paths) {
        if (project.FindFileNode(path) && std::exchange(hasTold, true)) continue;
        if (CPjFile* file = project.AddFile(path, target)) added.push_back(file);
    }
    if (std::ranges::any_of(added, [&](const CPjFile* file) { return !MayHaveFile(project, file->Path()); }))
        ProjectConsent(project.Folder()).Ask(project.GetName());
    const auto hasArrived = [&](const ARCREFERENCE& archive) {
        const CPjFile* file = project.FindFileNode(project.Folder() + archive.url);
        return archive.use && !archive.loaded && file && std::ranges::count(added, file);
    };
    if (std::ranges::any_of(project.Settings().references, hasArrived)) ReloadClasses(project);
    // What a script is shows when it runs, and it may need files that have come behind it.
    for (CPjFile*& file : added) {
        if (file->GetNodeType() != NodeType::OzrFile || added.size() == 1) continue;
        const QString path = file->Path();
        file->Remove();
        file = project.AddFile(path, target);
    }
    project.SaveProjectFile();
    services_.status.SetStatusText({});
    SelectAdded(added.empty() ? nullptr : added.back());
}

void ProjectCommands::AddFolder() {
    auto& parent = static_cast<CPjFolder&>(*Node());
    if (!parent.HasRoomFor(1)) {
        ShowBox(Tr("project.tooDeep"));
        return;
    }
    const std::optional<QString> name = AskFolderName(services_.window, "project.addFolderTitle");
    if (!name) return;
    SelectAdded(&parent.Append(std::make_unique<CPjFolder>(parent.Project(), parent.Kind(), *name)));
    parent.Project().SaveProjectFile();
}

void ProjectCommands::RenameFolder() {
    CPjNodeBase& folder = *Node();
    const std::optional<QString> name =
        AskFolderName(services_.window, "project.renameTitle", folder.GetName());
    if (!name) return;
    folder.SetName(*name);
    folder.OwningProject()->SaveProjectFile();
}

void ProjectCommands::DeleteFolder() {
    if (IsFree() && CErrorMessage::Ask(ProjectMessage::DeleteFolder)) RemoveSelected();
}

void ProjectCommands::ReleaseNode() {
    if (!IsFree()) return;
    const QString path = File() && QFileInfo::exists(File()->Path()) ? File()->RelativeUrlPath() : QString();
    const CPjNodeBase* node = Node();
    RemoveSelected();
    // Not to the status bar, which may say how a run has stopped.
    if (!path.isEmpty() && Node() != node)
        services_.output.Line(Tr("project.released", path), OutputStyle::Message);
}

// False, after a message, when a colleague has the selected file open, or one in the selected folder.
bool ProjectCommands::IsFree() const {
    for (const CPjFile* file : Node()->Files()) {
        if (!file->File().IsLockedByOther()) continue;
        CErrorMessage::ShowMessage(ProjectMessage::Locked, {}, file->RelativeUrlPath());
        return false;
    }
    return true;
}

void ProjectCommands::RemoveSelected() {
    CPjNodeBase& node = *Node();
    CProject& project = Project();
    if (!node.SaveModifiedTree()) return;
    CPjNodeBase* neighbour = view_.Tree().GetNeighbourNode(node);
    node.Remove();
    view_.Tree().SelectNode(neighbour);
    project.SaveProjectFile();
}

void ProjectCommands::EditFilter() {
    CPjBookmark& bookmark = *Bookmark();
    const std::optional<BookmarkAnswer> answer = AskBookmark(services_.window, &bookmark);
    if (!answer) return;
    bookmark.SetFilter(answer->filter);
    view_.ShowSelected();
    bookmark.Project().SaveProjectFile();
}

void ProjectCommands::SelectAdded(CPjNodeBase* node) {
    if (node) view_.Tree().SelectNode(node);
}
