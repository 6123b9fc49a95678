#include "designer/project/model/app_root_node.h"

#include "designer/base/documents/child_frame_base.h"
#include "designer/base/documents/document_area.h"
#include "designer/base/help.h"
#include "designer/base/programs/launcher.h"
#include "designer/base/programs/wait.h"
#include "designer/editor/documents/doc_base.h"
#include "designer/editor/editor_context.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "platform/base/files/plain_files.h"

#include <QDir>
#include <QUrl>
#include <algorithm>

using namespace std::chrono_literals;

namespace {

bool HoldsMergeConflict(const QString& path) {
    return ('\n' + plat::ReadPlainFile(path.toStdString()).value_or("")).find("\n<<<<<<< ") !=
           std::string::npos;
}

} // namespace

CAppRootNode::CAppRootNode(EditorContext& editors)
    : CPjNodeBase(NodeType::Root, *this), editors_(editors), services_(editors.services) {
    QObject::connect(&watchTimer_, &QTimer::timeout, [this] {
        if (!IsWaiting()) OnWatchTimer();
    });
    watchTimer_.start(5s);
    // It starts again only afterwards, so that messages about a full disk do not pile up.
    autoBackupTimer_.setSingleShot(true);
    QObject::connect(&autoBackupTimer_, &QTimer::timeout,
                     [this] { CallWhenNotWaiting(events_, [this] { OnAutoBackupTimer(); }); });
    QObject::connect(&Settings(), &DesignerSettings::Changed, &events_, [this] { StartAutoBackupTimer(); });
    StartAutoBackupTimer();
}

CAppRootNode::~CAppRootNode() {
    while (!Children().empty()) ChildNodes().back()->Remove();
}

QString CAppRootNode::UserIdentity() const {
    return StoredFile(services_.places).UserIdentity();
}

bool CAppRootNode::IsIdle() const {
    return !hooks_.testRuns || hooks_.testRuns->IsIdle();
}

std::vector<CProject*> CAppRootNode::Projects() const {
    std::vector<CProject*> projects;
    for (CPjNodeBase* child : ChildNodes()) projects.push_back(child->OwningProject());
    return projects;
}

int CAppRootNode::GetProjectIndex(const CProject& project) const {
    return static_cast<int>(project.Parent() ? project.IndexInParent() : Children().size());
}

CProject* CAppRootNode::OpenProject(const QString& path) {
    if (FindProject(path)) return nullptr;
    const bool wasOpen = Settings().projects.contains(path);
    Settings().SetProjectOpen(path, false);
    auto made = std::make_unique<CProject>(*this);
    if (!made->OpenProjectFile(path)) {
        if (wasOpen && HoldsMergeConflict(path))
            Settings().SetProjectOpen(path, true); // the next start tries again
        return nullptr;
    }
    const bool isRecent = std::ranges::any_of(Settings().recentProjects.Texts(), [&](const QString& recent) {
        return FileKey(recent) == FileKey(path);
    });
    ProjectConsent(made->Folder()).AskAtOpening(*made, isRecent);
    CProject& project = Append(std::move(made));
    if (project.IsActive()) SetActiveProject(&project);
    if (!std::ranges::all_of(project.Files(), &CPjFile::IsInProjectFile)) project.SaveProjectFile();
    Settings().recentProjects.Push(project.FilePath());
    Settings().findFolders.Push(QDir::cleanPath(project.Folder()));
    Settings().SetProjectOpen(project.FilePath(), true);
    for (CProject* each : Projects()) each->UpdateTreeItem(); // another one can have its name
    Q_EMIT events_.ProjectOpened(&project);
    return &project;
}

CProject* CAppRootNode::FindProject(const QString& path) const {
    for (CProject* project : Projects())
        if (FileKey(project->FilePath()) == FileKey(path)) return project;
    return nullptr;
}

void CAppRootNode::SetActiveProject(CProject* project) {
    for (CProject* each : Projects()) each->SetActive(project ? each == project : each->IndexInParent() == 0);
}

CProject* CAppRootNode::GetActiveProject() const {
    for (CProject* project : Projects())
        if (project->IsActive()) return project;
    return nullptr;
}

void CAppRootNode::ReloadProjectClasses() {
    Q_EMIT events_.ReloadingClasses();
    for (CProject* project : Projects()) TryWith(*project, [&] { project->RebuildClassModel(); });
    Q_EMIT events_.ClassesReloaded();
}

void CAppRootNode::TryWith(const CProject& project, const std::function<void()>& step) {
    Settings().SetProjectOpen(project.FilePath(), false);
    step();
    Settings().SetProjectOpen(project.FilePath(), true);
}

void CAppRootNode::StartFolderWatches() {
    for (CProject* project : Projects()) project->StartFolderWatch();
}

void CAppRootNode::StopFolderWatches() {
    for (CProject* project : Projects()) project->StopFolderWatch();
}

CPjFile* CAppRootNode::FindFileNode(const QString& path) const {
    CPjFile* first = nullptr;
    for (const CProject* project : Projects()) {
        CPjFile* file = project->FindFileNode(path);
        if (file && file->IsOpen()) return file;
        if (!first) first = file;
    }
    return first;
}

bool CAppRootNode::OpenFileAtLine(const QString& path, TextPosition position) {
    if (CPjFile* file = FindFileNode(path)) {
        file->ShowPosition(position);
        return true;
    }
    const QString spelled = PlaceFinder().Find(path).path;
    std::optional<std::string> content = ReadFileToString(spelled, true);
    if (content) ShowTextDocument(spelled, spelled, std::move(*content), false, position);
    return content.has_value();
}

void CAppRootNode::ShowTextDocument(const QString& path, const QString& title, std::string content,
                                    bool isReadOnly, TextPosition position) {
    for (Document* open : services_.documents.Documents()) {
        auto* shown = qobject_cast<CGenericFileDoc*>(open);
        if (!shown || qobject_cast<CDocBase*>(open) || shown->SourcePath() != title) continue;
        // What a server or an archive has renewed; a file's document follows by itself.
        if (isReadOnly && path.isEmpty() && shown->GetContent() != content)
            shown->SetContent(std::move(content));
        shown->ActivateFrame();
        return MarkPosition(*shown, position);
    }
    auto made = std::make_unique<CGenericFileDoc>(editors_);
    CGenericFileDoc& document = *made;
    document.SetPath(path);
    document.SetFileInfo(title, isReadOnly, encodingPlain);
    document.SetContent(std::move(content));
    services_.documents.Open(MakeFrame(std::move(made)));
    MarkPosition(document, position);
}

void CAppRootNode::ShowClassHelp(const QString& className, const QString& helpAddress,
                                 bool isFromArchive) const {
    const QString scheme = QUrl(helpAddress).scheme();
    const bool isTrusted = !isFromArchive || scheme == "http" || scheme == "https";
    if (!helpAddress.isEmpty() && isTrusted)
        OpenWithDesktop(helpAddress);
    else
        services_.help.ShowHelp(className);
}

void CAppRootNode::StartAutoBackupTimer() {
    constexpr int longestSeconds = INT_MAX / 1000;
    if (Settings().autoBackup)
        autoBackupTimer_.start(std::chrono::seconds(std::min(Settings().bkupInterval, longestSeconds)));
    else
        autoBackupTimer_.stop();
}

void CAppRootNode::OnAutoBackupTimer() {
    for (Document* document : services_.documents.Documents()) document->KeepText();
    for (const CProject* project : Projects()) project->NoteOpenDocuments(); // and so whose texts are kept
    StartAutoBackupTimer();
}

void CAppRootNode::OnWatchTimer() {
    for (CProject* project : Projects()) project->UpdateTreeItem();
    for (CPjFile* file : Files()) file->FollowDisk();
    services_.documents.FollowFiles();
}

void MarkPosition(CGenericFileDoc& document, TextPosition position) {
    if (position.number < 0 || (position.isLine && position.number == 0)) return;
    document.MarkLine({.position = position.countsUtf16 ? -position.number : position.number,
                       .byCharacter = !position.isLine,
                       .skipsLineEnds = true});
}
