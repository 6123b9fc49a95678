#include "designer/frame/window/main_frame.h"

#include "designer/base/documents/document_area.h"
#include "designer/base/files/paths.h"
#include "designer/base/programs/wait.h"
#include "designer/base/settings/profile.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/frame/panes/auto_hide_bar.h"
#include "designer/frame/panes/output_tab.h"
#include "designer/frame/panes/pin_dock_bar.h"
#include "designer/frame/window/frame_commands.h"
#include "designer/frame/window/status_line.h"
#include "platform/ui/services/front_window.h"

#include <QAction>
#include <QCloseEvent>
#include <QKeyEvent>
#include <QMdiSubWindow>
#include <QMenu>
#include <QMenuBar>
#include <QMimeData>
#include <QScopedValueRollback>
#include <QScreen>

namespace {

const QString frameSection = "Windows\\Frame";
constexpr int unsupportedFile = 2, endTestRun = 404;

} // namespace

CMainFrame::CMainFrame(DesignerSettings& settings, const Extensions& extensions, const Places& places)
    : commands_(*this),
      panes_(*this, commands_, settings),
      layouts_(*this, panes_),
      help_(places),
      documents_(new DocumentArea),
      status_(new StatusLine),
      output_(new COutputTab(commands_, settings)),
      services_{*this, commands_, settings,    *output_,   *status_,
                help_, *this,     *documents_, extensions, places} {
    setObjectName("frame");
    setWindowIcon(Icon("designer"));
    setIconSize({16, 16});
    setAcceptDrops(true);
    setCorner(Qt::TopLeftCorner, Qt::LeftDockWidgetArea);
    setCorner(Qt::BottomLeftCorner, Qt::LeftDockWidgetArea);
    setCorner(Qt::TopRightCorner, Qt::RightDockWidgetArea);
    setCorner(Qt::BottomRightCorner, Qt::RightDockWidgetArea);
    setCentralWidget(documents_);
    setStatusBar(status_);
    AddContent(Pane::Output, output_);
    MakeMenus();
    FollowDocuments();
    connect(this, &QWidget::windowTitleChanged, this,
            &CMainFrame::ShowTitle); // Qt adds a maximised document's
    connect(&panes_, &PaneSet::FocusLost, this, &CMainFrame::FocusWork);
    connect(output_, &COutputTab::PaneWanted, this, [this] { ShowPane(Pane::Output); });
    connect(output_, &COutputTab::JumpWanted, this, [this](const QString& line) {
        if (hooks_.jumpToMessageSource) hooks_.jumpToMessageSource(line);
    });
    connect(output_, &COutputTab::JumpedToHit, this, [this](const QStringList& hits, int chosen) {
        if (hooks_.followHit) hooks_.followHit(hits, chosen);
    });
}

// The widgets go before the members that they use.
CMainFrame::~CMainFrame() {
    commands_.SetDocumentTargets({});
    commands_.disconnect(this);
    documents_->disconnect(this);
    hide();
    delete documents_;
    delete output_;
}

void CMainFrame::MakeMenus() {
    for (const std::string name :
         {"file", "edit", "view", "project", "layout", "run", "vcs", "tools", "window", "help"}) {
        QMenu* menu = menuBar()->addMenu(Tr("menu." + name));
        menu->setObjectName(QString::fromStdString("menu." + name));
        commands_.AttachMenu(name, *menu);
    }
    connect(&commands_, &Commands::PlacesChanged, this, [this] {
        for (QAction* title : menuBar()->actions()) title->setVisible(!title->menu()->actions().isEmpty());
    });
    AddFrameCommands(*this);
}

void CMainFrame::FollowDocuments() {
    commands_.SetDocumentTargets([this]() -> std::vector<ICommandTarget*> {
        Document* active = documents_->Active();
        if (!active) return {};
        return {active->Frame(), active};
    });
    connect(documents_, &DocumentArea::ActiveDocumentChanged, this, &CMainFrame::ShowTitle);
    connect(documents_, &DocumentArea::ActiveDocumentChanged, &commands_, &Commands::UpdateSoon);
    connect(documents_, &DocumentArea::Closing, this, [this](const Document* document) {
        SetEditorMaximized(false);
        if (document == documents_->Active()) status_->ClearStatusInfo();
    });
    connect(documents_, &DocumentArea::ActiveChanged, this, [this](const Document* document) {
        if (document) return;
        status_->ClearStatusInfo();
        status_->SetOverwrite(false);
        FocusWork();
    });
    ShowTitle();
}

void CMainFrame::ShowTitle() {
    const Document* active = documents_->Active();
    setWindowTitle(active ? active->Title().trimmed() + " - " + designerName : QString(designerName));
}

void CMainFrame::ShowAsLeft() {
    AddViewCommands(*this);
    if (GetProfileInt(frameSection, "Windows") == 1) documents_->setViewMode(QMdiArea::SubWindowView);
    if (!restoreGeometry(GetProfileBytes(frameSection, "Geometry"))) {
        setGeometry(screen()->availableGeometry());
        setWindowState(Qt::WindowMaximized);
    }
    winId();
    // What floats stays above the window only if it appears after it.
    const auto children = findChildren<QWidget*>(Qt::FindDirectChildrenOnly);
    for (QWidget* child : children) child->setAttribute(Qt::WA_DontShowOnScreen);
    layouts_.Load();
    commands_.Update();
    QList<QWidget*> floating = children;
    floating.removeIf([](const QWidget* child) { return !child->isWindow() || child->isHidden(); });
    for (QWidget* child : floating) child->hide();
    for (QWidget* child : children) child->setAttribute(Qt::WA_DontShowOnScreen, false);
    show();
    for (QWidget* child : floating) child->show();
    activateWindow();
    FocusWork();
}

void CMainFrame::BringToFront() {
    plat::BringToFront(*this);
}

void CMainFrame::FocusWork() {
    if (Document* active = documents_->Active()) {
        documents_->Activate(*active);
    } else if (IsPaneVisible(Pane::Project)) {
        panes_.Dock(Pane::Project).FocusContent();
    } else {
        setFocus();
    }
}

bool CMainFrame::EndTestRunIfAgreed() {
    if (IsIdle()) return true;
    if (!CErrorMessage::Ask(endTestRun)) return false;
    const WaitCursor cursor;
    if (!IsIdle()) hooks_.stopTestRun(); // it may have ended behind the question
    return true;
}

void CMainFrame::OpenWorkspaces(const QStringList& paths) {
    if (!paths.isEmpty() && hooks_.openProjects && EndTestRunIfAgreed()) hooks_.openProjects(paths);
}

void CMainFrame::OpenNamed(const QStringList& paths) {
    OpenWorkspaces(paths);
    if (hooks_.preferProjects) hooks_.preferProjects(paths);
}

void CMainFrame::ReopenWorkspaces(const QStringList& paths) {
    const QScopedValueRollback reopening(isReopening_, true);
    OpenWorkspaces(paths);
    FocusWork();
}

void CMainFrame::SetEditorMaximized(bool isMaximized) {
    if (isMaximized == layouts_.IsEditorMaximized()) return;
    layouts_.SetEditorMaximized(isMaximized);
    QMdiSubWindow* window = documents_->currentSubWindow();
    if (!window || documents_->viewMode() == QMdiArea::TabbedView) return;
    if (isMaximized)
        window->showMaximized();
    else
        window->showNormal();
}

void CMainFrame::AddContent(Pane pane, QWidget* content) {
    panes_.Dock(pane).AddContent(content);
}

void CMainFrame::ShowContent(Pane pane, QWidget* content) {
    panes_.Dock(pane).ShowContent(content);
}

void CMainFrame::SetSubject(Pane pane, const QString& name) {
    panes_.Dock(pane).SetSubject(name);
}

void CMainFrame::ShowPane(Pane pane, bool takesFocus) {
    if (!isVisible() || isReopening_) return; // the start leaves the panes as the user left them
    CPinDockBar& dock = panes_.Dock(pane);
    const bool isMaximized = layouts_.IsEditorMaximized();
    if (isMaximized && dock.isHidden()) panes_.MoveToAutoHide(dock, true);
    CAutoHideBar* strip = panes_.GetAutoHideBar(dock);
    if (strip && (takesFocus || isMaximized))
        strip->SlideOut(dock, !takesFocus);
    else if (!dock.Body().isVisible() || dock.Body().visibleRegion().isEmpty())
        panes_.ShowBar(dock, true);
    if (takesFocus) dock.FocusContent();
}

bool CMainFrame::IsPaneVisible(Pane pane) const {
    return panes_.Dock(pane).Body().isVisibleTo(this);
}

void CMainFrame::SwitchLayout(BarLayout layout) {
    wantedLayout_ = layout;
    if (isMinimized()) return;
    SetEditorMaximized(false);
    // Qt hands the focus of a pane that hides to any document, which would come to the front.
    Document* active = documents_->Active();
    const QPointer focus = focusWidget();
    layouts_.SwitchTo(layout);
    if (active && active != documents_->Active()) documents_->Activate(*active);
    if (focus && focus->isVisible())
        focus->setFocus();
    else
        FocusWork();
    commands_.UpdateSoon();
}

QMenu* CMainFrame::createPopupMenu() {
    auto* menu = new QMenu(this);
    FillBarMenu(*menu, commands_);
    return menu;
}

// What the pane with the focus has not taken for help of its own.
void CMainFrame::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_F1 && !event->modifiers()) return services_.help.ShowHelp();
    QMainWindow::keyPressEvent(event);
}

void CMainFrame::closeEvent(QCloseEvent* event) {
    if (IsWaiting() || !EndTestRunIfAgreed() || (hooks_.prepareToQuit && !hooks_.prepareToQuit()))
        return event->ignore();
    ProfileWriter writer;
    layouts_.Store(writer);
    writer.SetBytes(frameSection, "Geometry", saveGeometry());
    writer.SetInt(frameSection, "Windows", documents_->viewMode() == QMdiArea::SubWindowView);
    help_.Close();
}

void CMainFrame::changeEvent(QEvent* event) {
    QMainWindow::changeEvent(event);
    if (event->type() != QEvent::WindowStateChange) return;
    if (static_cast<QWindowStateChangeEvent*>(event)->oldState() & Qt::WindowMinimized &&
        wantedLayout_ != layouts_.CurrentLayout())
        SwitchLayout(wantedLayout_);
}

void CMainFrame::dragEnterEvent(QDragEnterEvent* event) {
    const QList<QUrl> urls = event->mimeData()->urls();
    if (urls.size() != 1 || !urls.first().isLocalFile()) return;
    event->setDropAction(Qt::CopyAction); // never a move: the file stays where it is
    event->accept();
}

void CMainFrame::dropEvent(QDropEvent* event) {
    const QList<QUrl> urls = event->mimeData()->urls();
    if (urls.size() != 1) return;
    event->setDropAction(Qt::CopyAction);
    event->accept();
    // Later, so that the program which dragged it need not wait for our questions.
    QTimer::singleShot(0, this, [this, path = urls.first().toLocalFile()] { OpenDropped(path); });
}

void CMainFrame::OpenDropped(const QString& path) {
    if (GetFileExtension(path).compare("ypm", Qt::CaseInsensitive) == 0)
        OpenNamed({path});
    else
        CErrorMessage::ShowMessage(unsupportedFile);
}
