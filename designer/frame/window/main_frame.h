#pragma once

#include "designer/base/commands/commands.h"
#include "designer/base/services.h"
#include "designer/frame/help/help_window.h"
#include "designer/frame/panes/bar_layouts.h"
#include "designer/frame/panes/pane_set.h"

#include <QKeyEvent>
#include <QMainWindow>

class COutputTab;
class StatusLine;

// What the window needs of the rooms; their wiring fills it in.
struct FrameHooks {
    std::function<void(const QStringList& paths)> openProjects;
    std::function<void(const QStringList& paths)> preferProjects; // F5 runs the first of them that is open
    std::function<bool()> prepareToQuit;      // closes the documents; false when the user wants to stay
    std::function<void()> prepareToEndAtOnce; // without a question
    std::function<bool()> isIdle;             // no test run is on
    std::function<void()> stopTestRun;
    std::function<void(const QString& line)> jumpToMessageSource;
    std::function<void(const QStringList& hits, int chosen)> followHit; // to where its line is now
};

// The designer's one window.
class CMainFrame : public QMainWindow, public IPanes {
    Q_OBJECT

public:
    CMainFrame(DesignerSettings& settings, const Extensions& extensions, const Places& places);
    ~CMainFrame() override;

    const Services& GetServices() const { return services_; }
    FrameHooks& Hooks() { return hooks_; }
    COutputTab& OutputTab() const { return *output_; }
    PaneSet& Panes() { return panes_; }
    BarLayouts& Layouts() { return layouts_; }

    // As it was left, once the rooms have brought their panes and commands.
    void ShowAsLeft();
    void BringToFront();
    void FocusWork(); // the active document, or else the project tree

    bool IsIdle() const { return !hooks_.isIdle || hooks_.isIdle(); }
    void OpenWorkspaces(const QStringList& paths);   // a test run has to end first
    void OpenNamed(const QStringList& paths);        // from outside: it is what the user wants to work on
    void ReopenWorkspaces(const QStringList& paths); // those of the last time; the panes stay as they are
    void SetEditorMaximized(bool isMaximized);

    void AddContent(Pane pane, QWidget* content) override;
    void ShowContent(Pane pane, QWidget* content) override;
    void SetSubject(Pane pane, const QString& name) override;
    void ShowPane(Pane pane, bool takesFocus = false) override;
    bool IsPaneVisible(Pane pane) const override;
    QToolBar& Bar(std::string_view name) override { return panes_.Bar(name); }
    void SwitchLayout(BarLayout layout) override;

    QMenu* createPopupMenu() override;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void changeEvent(QEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    void MakeMenus();
    void FollowDocuments();
    void ShowTitle();
    bool EndTestRunIfAgreed();
    void OpenDropped(const QString& path);

    Commands commands_;
    PaneSet panes_;
    BarLayouts layouts_;
    HelpWindow help_;
    DocumentArea* documents_;
    StatusLine* status_;
    COutputTab* output_;
    Services services_;
    FrameHooks hooks_;
    bool isReopening_ = false;
    BarLayout wantedLayout_ = BarLayout::Editing; // it waits while the window is minimised
};
