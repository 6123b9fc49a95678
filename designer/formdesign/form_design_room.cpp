#include "designer/formdesign/form_design_room.h"

#include "designer/base/commands/commands.h"
#include "designer/base/documents/document_area.h"
#include "designer/base/files/encodings.h"
#include "designer/base/panes.h"
#include "designer/base/programs/wait.h"
#include "designer/editor/documents/ozr_doc.h"
#include "designer/formdesign/panes/obj_palette_tab.h"
#include "designer/formdesign/panes/object_tree.h"
#include "designer/formdesign/pictures/capture_wnd.h"
#include "designer/formdesign/pictures/preview_writer.h"
#include "designer/formdesign/properties/color_panel.h"
#include "designer/formdesign/properties/font_bar.h"
#include "designer/formdesign/properties/prop_split.h"
#include "designer/formdesign/surface/design_view.h"
#include "designer/project/model/project.h"
#include "designer/project/project_room.h"
#include "platform/ui/window/host.h"

#include <QApplication>

namespace {

constexpr auto Check = CommandRow::Check, Submenu = CommandRow::Submenu;

constexpr CommandRow rows[] = {
    {"layout.align", "", "", "layout:110", "", Submenu},
    {"layout.left", "align-left", "", "layout.align:110", "layout:110"},
    {"layout.center", "align-center", "", "layout.align:120", "layout:120"},
    {"layout.right", "align-right", "", "layout.align:130", "layout:130"},
    {"layout.top", "align-top", "", "layout.align:210", "layout:140"},
    {"layout.middle", "align-middle", "", "layout.align:220", "layout:150"},
    {"layout.bottom", "align-bottom", "", "layout.align:230", "layout:160"},
    {"layout.sameSize", "", "", "layout:120", "", Submenu},
    {"layout.sameWidth", "same-width", "", "layout.sameSize:110", "layout:210"},
    {"layout.sameHeight", "same-height", "", "layout.sameSize:120", "layout:220"},
    {"layout.lineUp", "", "", "layout:130", "", Submenu},
    {"layout.sameX", "same-x", "", "layout.lineUp:110", "layout:230"},
    {"layout.sameY", "same-y", "", "layout.lineUp:120", "layout:240"},
    {"layout.spacing", "", "", "layout:140", "", Submenu},
    {"layout.spaceAcross", "space-across", "", "layout.spacing:110", "layout:250"},
    {"layout.spaceDown", "space-down", "", "layout.spacing:120", "layout:260"},
    {"layout.snap", "grid-snap", "", "layout:210", "layout:310"},
    {"layout.grid", "grid", "", "layout:220", "layout:320", Check},
    {"layout.gridSettings", "", "", "layout:230"},
    {"layout.lock", "move-lock", "Ctrl+L", "layout:310", "layout:330", Check},
    {"view.propertyTotals", "property-totals", "", "view:420", "standard:520", Check},

    {"design.jump", "jump"},
    {"design.editInPlace", "edit-in-place"},
    {"design.copyPath"},
    {"design.properties", "pane-property"},
    {"design.insertChild", "add"},
    {"design.addClass", "add"},
    {"design.copyClassName", "copy"},
    {"design.makeEvent", "events"},
};

CDesignView* ViewOf(const Document* document) {
    return document ? qobject_cast<CDesignView*>(document->Frame()->Page(PageKind::Design)) : nullptr;
}

} // namespace

FormDesignRoom::FormDesignRoom(ProjectRoom& projects)
    : projects_(projects),
      services_(projects.Root().GetServices()),
      tree_(std::make_unique<CObjectTree>(projects.Root())),
      palette_(std::make_unique<CObjPaletteTab>(projects.Root())),
      properties_(std::make_unique<CPropSplit>(services_)),
      colors_(std::make_unique<CColorPanel>()),
      fontBar_(std::make_unique<CFontBar>(services_.panes.Bar("font"), services_.commands,
                                          [this] {
                                              if (active_) active_->setFocus();
                                          })),
      previews_(std::make_unique<PreviewWriter>(projects.Root())) {
    plat::SetWindowUnit(plat::WindowUnit::QtUnit);
    services_.commands.Add(rows);
    const std::pair<Pane, QWidget*> contents[] = {{Pane::Object, tree_.get()},
                                                  {Pane::ClassSelector, palette_.get()},
                                                  {Pane::Property, properties_.get()},
                                                  {Pane::ColorPalette, colors_.get()}};
    for (const auto& [pane, content] : contents) {
        services_.panes.AddContent(pane, content);
        services_.panes.ShowContent(pane, nullptr);
    }
    connect(&services_.documents, &DocumentArea::ActiveChanged, this, &FormDesignRoom::OnDocumentActivated);
    connect(&services_.documents, &DocumentArea::ActiveDocumentChanged, this,
            &FormDesignRoom::FollowActivePage);
    connect(tree_.get(), &CObjectTree::PasteRefused, this, [this] {
        if (active_) active_->ExplainPaste();
    });
    const auto toggleTotals = [this] {
        services_.settings.propSum = !services_.settings.propSum;
        RefillPanes();
    };
    services_.commands.Bind("view.propertyTotals", toggleTotals, {},
                            [this] { return services_.settings.propSum; });
    services_.commands.Bind("design.properties", [this] { services_.panes.ShowPane(Pane::Property, true); });
    FollowProjects();
    qApp->installEventFilter(this);
}

FormDesignRoom::~FormDesignRoom() {
    qApp->removeEventFilter(this);
}

void FormDesignRoom::FollowProjects() {
    auto& kinds = projects_.Root().Hooks().kinds;
    IDesignViews& views = *this;
    kinds[NodeType::Form] = [&views](CProject& project) { return std::make_unique<CPjForm>(project, views); };
    kinds[NodeType::Dialog] = [&views](CProject& project) {
        return std::make_unique<CPjDialog>(project, views);
    };

    const WorkspaceEvents* events = &projects_.Root().Events();
    connect(&projects_.Scripts(), &ScriptSupport::ShownFileChanged, this, &FormDesignRoom::ShowObjectsOf);
    connect(&projects_.View(), &ProjectView::SelectionChanged, this, &FormDesignRoom::RefillPalette);
    for (const auto signal : {&WorkspaceEvents::ClassesReloaded, &WorkspaceEvents::ProjectReleased})
        connect(events, signal, this, &FormDesignRoom::RefillPalette);
}

// Pages

FramePage FormDesignRoom::MakeDesignPage(CPjDesign& design) {
    auto* view = new CDesignView(design, *palette_);
    connect(view, &CDesignView::Changed, this, [this, view] {
        if (view == active_) RefillPanes();
    });
    // The project tree may have put another file's objects there. Later, since the view has the focus for a
    // moment when another document opens in front of it.
    const auto showObjects = [this, entered = QPointer(view)] {
        if (!entered || !entered->IsInFront()) return;
        CPjDesign& file = entered->Design();
        if (projects_.Scripts().ShownFile() != &file) projects_.Scripts().SetShownFile(&file);
    };
    connect(view, &CDesignView::Entered, this, showObjects, Qt::QueuedConnection);
    const auto prepare = [this, &design] {
        const WaitCursor waiting;
        projects_.Scripts().FollowArchives();
        return design.Script().FollowEditor();
    };
    return {PageKind::Design, view, prepare, {}};
}

void FormDesignRoom::OnDesignClosing(CPjDesign& design) {
    CDesignView* view = ViewOf(design.ScriptDocument());
    if (view && view == active_) SetActiveView(nullptr);
    if (view) view->Detach();
}

void FormDesignRoom::OnDocumentActivated() {
    FollowActivePage();
    RefillPalette();
    if (auto* file = dynamic_cast<CPjOzrFile*>(projects_.FileOf(services_.documents.Active())))
        projects_.Scripts().SetShownFile(file);
}

// A form is made of its text and of all that this imports.
void FormDesignRoom::FollowActivePage() {
    CDesignView* view = ViewOf(services_.documents.Active());
    if (view && !view->IsInFront()) view = nullptr;
    if (view == active_) return;
    FinishEdits();
    if (view) view->BringUpToDate();
    SetActiveView(view);
}

void FormDesignRoom::SetActiveView(CDesignView* view) {
    active_ = view;
    services_.panes.ShowContent(Pane::Property, view ? properties_.get() : nullptr);
    services_.panes.ShowContent(Pane::ColorPalette, view ? colors_.get() : nullptr);
    if (view) view->UpdateSelectionStatus();
    RefillPanes();
}

// Panes

void FormDesignRoom::RefillPanes() {
    services_.commands.UpdateSoon();
    if (!active_ || !active_->Script().GetRootObject()) {
        properties_->Clear();
        colors_->Reset();
        fontBar_->ClearSelection();
        services_.panes.SetSubject(Pane::Property, {});
        return;
    }
    CPjDesign& design = active_->Design();
    EditedScript& script = design.Script();
    const std::vector<OzrObject*> selected = script.Selection().Objects();
    const OzrPropHolder holder(*script.Classes(), *script.Definitions(), selected,
                               services_.settings.propSum);
    const ColorList colors = MakeColorList(design.Project().Settings().palette);
    properties_->Fill(design, holder.Rows(), colors);
    colors_->Fill(script, holder.Rows(), colors);
    fontBar_->AttachDesign(script);
    services_.panes.SetSubject(Pane::Property,
                               selected.size() == 1 ? FromNarrow(selected[0]->Name()) : QString());
    RefillPalette();
}

// What is drawn must be a class of the form's own project.
void FormDesignRoom::RefillPalette() {
    CPjNodeBase* node = projects_.FileOf(services_.documents.Active());
    if (!node) node = projects_.SelectedNode();
    CProject* project = node ? node->OwningProject() : nullptr;
    palette_->FillClasses(project ? ScriptSupport::ClassesOf(*project) : nullptr);
    services_.panes.ShowContent(Pane::ClassSelector, project ? palette_.get() : nullptr);
}

void FormDesignRoom::ShowObjectsOf(CPjOzrFile* file) {
    if (file) services_.panes.ShowContent(Pane::Object, tree_.get());
    tree_->SetFile(file);
}

// Open fields

void FormDesignRoom::FinishEdits(const QWidget* unlessIn) {
    if (active_) active_->FinishEditingInPlace(unlessIn);
    properties_->EndPropertyEdit(unlessIn);
}

// Tool buttons, tabs, menus and shortcuts act without taking the focus from an open field.
bool FormDesignRoom::eventFilter(QObject* receiver, QEvent* event) {
    const QEvent::Type type = event->type();
    if (type != QEvent::MouseButtonPress && type != QEvent::Shortcut && type != QEvent::Close) return false;
    if (!active_ || IsWaiting() || QApplication::activePopupWidget() || QApplication::activeModalWidget())
        return false;
    if (type == QEvent::MouseButtonPress && receiver->isWidgetType()) {
        auto* pressed = static_cast<QWidget*>(receiver);
        const QWidget* inner =
            pressed->childAt(static_cast<QMouseEvent*>(event)->pos()); // it has handed it up
        FinishEdits(inner ? inner : pressed);
    } else if (type == QEvent::Close && receiver == &services_.window) {
        FinishEdits();
    } else if (type == QEvent::Shortcut && receiver->objectName().startsWith("file.save")) {
        active_->FinishEditingInPlace();
        properties_->StoreEdits();
    } else if (type == QEvent::Shortcut && !receiver->objectName().startsWith("edit.")) {
        FinishEdits(qobject_cast<QWidget*>(receiver->parent()));
    }
    return false;
}

// Previews

void FormDesignRoom::WritePreview(CPjDesign& design, const QString& path, bool inBackground) {
    CDesignView* view = ViewOf(design.ScriptDocument());
    const QImage picture = view && view->isVisible() ? view->CapturePicture() : CaptureUnseen(design);
    if (inBackground)
        previews_->WriteSoon(picture, path, design.Path());
    else
        previews_->Write(picture, path);
}
