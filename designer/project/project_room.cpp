#include "designer/project/project_room.h"

#include "designer/base/commands/commands.h"
#include "designer/base/documents/document_area.h"
#include "designer/base/panes.h"
#include "designer/base/programs/wait.h"
#include "designer/editor/documents/doc_base.h"
#include "designer/editor/editor_context.h"
#include "designer/project/files/names_alike.h"
#include "designer/project/model/project.h"
#include "designer/project/nodes/pj_etc_file.h"
#include "designer/project/nodes/unsaved_files.h"
#include "designer/project/view/project_tree.h"

#include <QApplication>
#include <QFileInfo>
#include <exception>
#include <ranges>

ProjectRoom::ProjectRoom(EditorContext& editors) : root_(editors), view_(root_), commands_(root_, view_) {
    const Services& services = root_.GetServices();
    connect(&root_.Events(), &WorkspaceEvents::ProjectOpened, this, [this](const CProject* project) {
        justOpened_ << project->FilePath();
        ReopenDocumentsSoon();
    });
    services.window.installEventFilter(this);
    // Later, so that the program that dragged them need not wait for our questions.
    connect(
        &view_.Tree(), &CProjectTree::FilesDropped, this,
        [this](const QStringList& paths) { commands_.AddFiles(paths); }, Qt::QueuedConnection);
    const auto activeFile = [this, &services] { return FileOf(services.documents.Active()); };
    services.commands.Bind(
        "view.syncProject",
        [=, this, &services] {
            view_.Tree().SelectNode(activeFile());
            services.panes.ShowPane(Pane::Project);
        },
        [=] { return activeFile() != nullptr; });
    ServeEditorExtensions(editors);
}

ProjectRoom::~ProjectRoom() {
    CloseProjects();
    root_.Editors().openFile = {};
    root_.Editors().renewPreviewOfUrl = {};
}

CPjNodeBase* ProjectRoom::SelectedNode() const {
    return view_.Tree().GetSelectedNode();
}

CPjFile* ProjectRoom::FileOf(const Document* document) const {
    const auto* owned = qobject_cast<const CDocBase*>(document);
    return owned ? dynamic_cast<CPjFile*>(&owned->FileNode()) : nullptr;
}

bool ProjectRoom::PrepareToQuit() {
    DocumentArea& documents = root_.GetServices().documents;
    root_.StopFolderWatches();
    if (!documents.MayCloseAll() || !std::ranges::all_of(root_.Projects(), &CProject::CanDelete)) {
        root_.StartFolderWatches();
        return false;
    }
    documents.CloseAllWithoutAsking();
    // In the tree's order. One that could not open for a merge conflict stays in the list.
    for (const CProject* project : root_.Projects())
        root_.Settings().SetProjectOpen(project->FilePath(), true);
    return true;
}

void ProjectRoom::PrepareToEndAtOnce() {
    for (Document* document : root_.GetServices().documents.Documents()) {
        try {
            document->PrepareToEndAtOnce();
        } catch (...) { // an extension may fail again, and takes no other text along
        }
    }
    for (const CProject* project : root_.Projects()) {
        project->NoteOpenDocuments();
        // It may have been out while it opened, and stays so if that has raised an exception.
        if (!std::current_exception()) root_.Settings().SetProjectOpen(project->FilePath(), true);
    }
}

void ProjectRoom::CloseProjects() {
    for (CProject* project : root_.Projects()) project->Remove();
}

bool ProjectRoom::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Show) ReopenDocumentsSoon();
    return false;
}

void ProjectRoom::ReopenDocumentsSoon() {
    const auto reopen = [this] {
        if (!root_.GetServices().window.isVisible()) return;
        const QStringList paths = std::exchange(justOpened_, {});
        for (CProject* project : root_.Projects())
            if (paths.contains(project->FilePath()))
                root_.TryWith(*project, [&] {
                    for (CPjFile* file : project->Files() | std::views::reverse) file->ReopenDocument();
                    OfferUnsavedFiles(*project);
                    ReportNamesAlike(*project);
                    // Behind a crash it tells which files a colleague has taken out meanwhile.
                    if (!QFileInfo::exists(project->SideFilePath())) project->NoteOpenDocuments();
                });
        if (hasOfferedLoose_) return;
        // Behind the message about a project that has gone, others are still to open.
        if (QApplication::activeModalWidget())
            return QTimer::singleShot(200, this, [this] { ReopenDocumentsSoon(); });
        hasOfferedLoose_ = true;
        OfferLooseFiles(root_);
    };
    QTimer::singleShot(0, this, [this, reopen] { CallWhenNotWaiting(*this, reopen); });
}

void ProjectRoom::ServeEditorExtensions(EditorContext& editors) {
    editors.openFile = [this](const QString& path) { return root_.OpenFileAtLine(path); };
    editors.renewPreviewOfUrl = [this](const QString& url) {
        for (CPjFile* file : root_.Files()) {
            if (file->Url() != url) continue;
            file->UpdatePreviewImage();
            Q_EMIT root_.Events().PreviewChanged(file);
        }
    };
}
