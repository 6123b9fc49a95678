#include "designer/project/view/project_view.h"

#include "designer/base/commands/commands.h"
#include "designer/base/documents/document_area.h"
#include "designer/base/panes.h"
#include "designer/base/programs/wait.h"
#include "designer/base/texts/error_message.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/nodes/pj_oza_file.h"
#include "designer/project/scripts/pj_ozr_file.h"
#include "designer/project/scripts/script_support.h"
#include "designer/project/view/bm_list.h"
#include "designer/project/view/oza_tree.h"
#include "designer/project/view/preview_wnd.h"
#include "designer/project/view/proj_split.h"
#include "designer/project/view/project_tree.h"

#include <QMenu>
#include <QTimer>

ProjectView::ProjectView(CAppRootNode& root)
    : root_(root),
      tools_(root.Settings()),
      bookmarkList_(std::make_unique<CBMList>(root, tools_)),
      archiveTree_(std::make_unique<COZATree>()),
      tree_(new CProjectTree(root)),
      preview_(new CPreviewWnd) {
    split_ = std::make_unique<CProjSplit>(tree_, preview_);
    IPanes& panes = root.GetServices().panes;
    panes.AddContent(Pane::Project, split_.get());
    panes.AddContent(Pane::Object, bookmarkList_.get());
    panes.AddContent(Pane::Object, archiveTree_.get());
    panes.ShowContent(Pane::Object, nullptr);

    connect(&root.GetServices().documents, &DocumentArea::ActiveChanged, this,
            &ProjectView::DropClosedObjects);
    const WorkspaceEvents* events = &root.Events();
    connect(tree_, &CProjectTree::SelectionMoved, this, &ProjectView::OnSelectionMoved);
    // The drawing may have put its own objects into the pane.
    connect(tree_, &CProjectTree::SelectedPressed, this, [this] {
        if (bookmarkList_->isVisible() || archiveTree_->isVisible()) return;
        ShowObjects(tree_->GetSelectedNode());
        ShowSubjects();
    });
    connect(tree_, &CProjectTree::MenuWanted, this, &ProjectView::ShowMenu);
    connect(events, &WorkspaceEvents::SelectionWanted, tree_, &CProjectTree::SelectNode);
    connect(events, &WorkspaceEvents::ListedFileWanted, bookmarkList_.get(), &CBMList::SelectFile);
    connect(events, &WorkspaceEvents::PreviewChanged, this, [this](const CPjNodeBase* node) {
        if (node == tree_->GetSelectedNode()) ShowPreview();
    });
    // Asking for the picture would draw it again, and again, where the form's file is dated in the future.
    connect(events, &WorkspaceEvents::PreviewWritten, this,
            [this](const CPjNodeBase* node, const QString& picture) {
                CPjNodeBase* selected = tree_->GetSelectedNode();
                if (node != selected || !selected->OwningProject()->Settings().filePreview) return;
                preview_->SetFile(picture);
            });
    connect(events, &WorkspaceEvents::NodeChanged, this, [this](const CPjNodeBase* node) {
        if (tree_->GetSelectedNode() && node->Holds(*tree_->GetSelectedNode())) ShowSubjects();
    });
    connect(events, &WorkspaceEvents::ProjectOpened, this, [this, &panes](CProject* project) {
        tree_->Unfold(*project);
        tree_->SelectNode(project);
        panes.ShowPane(Pane::Project, true);
    });
}

ProjectView::~ProjectView() {
    split_->StoreHeight();
}

void ProjectView::ShowSelected() {
    ShowObjects(tree_->GetSelectedNode());
    ShowPreview();
    ShowSubjects();
    tree_->viewport()->update();
}

void ProjectView::OnSelectionMoved() {
    ScriptSupport::Of(root_).SetShownFile(nullptr);
    root_.GetServices().panes.ShowContent(Pane::Object, nullptr);
    archiveTree_->Fill(nullptr);
    ShowSelected();
    Q_EMIT SelectionChanged(tree_->GetSelectedNode());
}

// The objects of a drawing go with it. Another drawing brings its own; else the selected node shows its
// again.
void ProjectView::DropClosedObjects() {
    ScriptSupport& scripts = ScriptSupport::Of(root_);
    const CPjOzrFile* shown = scripts.ShownFile();
    if (!shown || shown->IsOpen() || shown == tree_->GetSelectedNode()) return;
    scripts.SetShownFile(nullptr);
    const auto showAgain = [this, &scripts] {
        if (!scripts.ShownFile()) OnSelectionMoved();
    };
    QTimer::singleShot(0, this, [this, showAgain] { CallWhenNotWaiting(*this, showAgain); });
}

void ProjectView::ShowObjects(CPjNodeBase* node) {
    auto* objects = dynamic_cast<IObjectView*>(node);
    if (!objects) return;
    if (!objects->IsObjectViewLoaded()) objects->LoadObjectView();
    if (!dynamic_cast<CPjOzrFile*>(node)) ScriptSupport::Of(root_).SetShownFile(nullptr);
    IPanes& panes = root_.GetServices().panes;
    if (const auto* bookmark = dynamic_cast<CPjBookmark*>(node)) {
        bookmarkList_->Fill(*bookmark);
        panes.ShowContent(Pane::Object, bookmarkList_.get());
    } else if (auto* archive = dynamic_cast<CPjOZAFile*>(node)) {
        archiveTree_->Fill(archive);
        panes.ShowContent(Pane::Object, archiveTree_.get());
    }
    objects->FillObjectView();
}

void ProjectView::ShowPreview() {
    CPjFile* file = tree_->GetSelectedNode() ? tree_->GetSelectedNode()->AsFile() : nullptr;
    const bool isShown =
        file && file->Project().Settings().filePreview && MayHaveFile(file->Project(), file->Path());
    preview_->SetFile(isShown ? file->PreviewFile() : QString());
}

void ProjectView::ShowSubjects() {
    CPjNodeBase* node = tree_->GetSelectedNode();
    const Services& services = root_.GetServices();
    services.panes.SetSubject(Pane::Project, node ? node->OwningProject()->GetName() : QString());
    const CPjNodeBase* shown = ScriptSupport::Of(root_).ShownFile(); // the drawing's, perhaps
    if (!shown) shown = node ? node->AsFile() : nullptr;
    services.panes.SetSubject(Pane::Object, shown ? shown->GetName() : QString());
    services.commands.UpdateSoon();
}

void ProjectView::ShowMenu(const QPoint& screenPoint) {
    CPjNodeBase& node = *tree_->GetSelectedNode();
    Commands& commands = root_.GetServices().commands;
    QMenu menu(tree_);
    commands.FillMenu(menu, MenuOf(node));
    if (node.GetNodeType() == NodeType::Bookmark) {
        tools_.AddTo(menu, bookmarkList_->ListedPaths());
        commands.FillMenu(menu, {"-", "project.releaseHere"});
    }
    commands.Update();
    RunMenu(menu, screenPoint);
}
