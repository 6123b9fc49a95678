#include "designer/frame/window/frame_commands.h"

#include "designer/base/documents/document_area.h"
#include "designer/base/programs/launcher.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/frame/help/about_dlg.h"
#include "designer/frame/help/tip_dlg.h"
#include "designer/frame/options/option_dlg.h"
#include "designer/frame/panes/auto_hide_bar.h"
#include "designer/frame/panes/pin_dock_bar.h"
#include "designer/frame/window/main_frame.h"

#include <QAction>
#include <QApplication>
#include <QMenu>
#include <QStatusBar>
#include <QToolBar>
#include <algorithm>

namespace {

constexpr auto Check = CommandRow::Check, Submenu = CommandRow::Submenu;

constexpr CommandRow rows[] = {
    {"file.close", "", "Ctrl+W; Ctrl+F4", "file:220"},
    {"file.save", "save", "Ctrl+S", "file:310", "standard:210"},
    {"file.saveAs", "", "", "file:320"},
    {"file.print", "print", "Ctrl+P", "file:510"},
    {"file.printPreview", "print-preview", "", "file:520"},
    {"file.recent", "history", "", "file:610", "", Submenu},
    {"file.quit", "", "Ctrl+Q", "file:910"},

    {"edit.undo", "undo", "Ctrl+Z; Alt+Backspace", "edit:110", "standard:340"},
    {"edit.redo", "redo", "Ctrl+Y; Ctrl+Shift+Z", "edit:120", "standard:350"},
    {"edit.cut", "cut", "Ctrl+X; Shift+Del", "edit:210", "standard:310"},
    {"edit.copy", "copy", "Ctrl+C; Ctrl+Ins", "edit:220", "standard:320"},
    {"edit.paste", "paste", "Ctrl+V; Shift+Ins", "edit:230", "standard:330"},
    {"edit.delete", "delete", "Del", "edit:240"},
    {"edit.selectAll", "", "Ctrl+A", "edit:310"},
    {"edit.find", "find", "Ctrl+F", "edit:410", "standard:410"},
    {"edit.replace", "replace", "Ctrl+H", "edit:420"},
    {"edit.clear", "clear"},
    {"edit.wrap", "wrap", "", "view:830", "", Check},

    {"view.designPage", "form", "Alt+1", "view:110"},
    {"view.scriptPage", "script", "Alt+2", "view:120"},
    {"view.historyPage", "history", "Alt+3", "view:130"},
    {"view.bars", "", "", "view:310", "", Submenu},
    {"view.statusBar", "", "", "view:320", "", Check},
    {"view.maximize", "maximize", "F8", "view:410", "standard:510", Check},
    {"output.jump", "jump"},
    {"output.next", "", "F4", "view:610"},
    {"output.previous", "", "Shift+F4", "view:620"},

    {"tools.browser", "browser", "", "tools:110"},
    {"tools.options", "settings", "", "tools:910"},

    {"window.nextPane", "", "F6", "window:110"},
    {"window.next", "", "Ctrl+PgDown", "window:120"},
    {"window.previous", "", "Ctrl+PgUp", "window:130"},
    {"window.closeAll", "", "", "window:210"},
    {"window.tabs", "window-tabs", "", "window:310", "", Check},
    {"window.cascade", "window-cascade", "", "window:320"},
    {"window.tileAcross", "window-across", "", "window:330"},
    {"window.tileDown", "window-down", "", "window:340"},

    {"help.guide", "help", "F1", "help:110"},
    {"help.tip", "tip", "", "help:120"},
    {"help.about", "about", "", "help:210"},
};

constexpr int browserFailed = 400;

QString AsMenuText(int number, QString text) {
    text.replace('&', "&&");
    return number < 10 ? QString("&%1  ").arg(number) + text : QString::number(number) + "  " + text;
}

QString Shortened(const QMenu& menu, const QString& text) {
    constexpr int letters = 80;
    const QFontMetrics metrics = menu.fontMetrics();
    return metrics.elidedText(text, Qt::ElideMiddle, metrics.horizontalAdvance('x') * letters);
}

void FillRecentMenu(QMenu& menu, CMainFrame& frame) {
    menu.clear();
    int number = 0;
    for (const QString& path : frame.GetServices().settings.recentProjects.Texts()) {
        menu.addAction(AsMenuText(++number, Shortened(menu, path)), &frame,
                       [&frame, path] { frame.OpenWorkspaces({path}); });
    }
}

void ListDocuments(QMenu& menu, DocumentArea& documents) {
    qDeleteAll(menu.findChildren<QAction*>("document"));
    const auto add = [&](QAction* action) {
        action->setObjectName("document");
        return action;
    };
    add(menu.addSeparator());
    int number = 0;
    for (Document* document : documents.Documents()) {
        const QString title = Shortened(menu, document->Title().trimmed());
        QAction* item = add(menu.addAction(AsMenuText(++number, title), document,
                                           [&documents, document] { documents.Activate(*document); }));
        item->setCheckable(true);
        item->setChecked(document == documents.Active());
    }
}

void ActivateNeighbour(DocumentArea& documents, int step) {
    const std::vector<Document*> all = documents.Documents();
    const ptrdiff_t index = std::ranges::find(all, documents.Active()) - all.begin();
    documents.Activate(*all[static_cast<size_t>(index + step + std::ssize(all)) % all.size()]);
}

// By side, then from its beginning. What floats comes last.
auto PlaceInRound(CMainFrame& frame, CPinDockBar& pane) {
    constexpr Qt::DockWidgetArea sides[] = {Qt::LeftDockWidgetArea, Qt::RightDockWidgetArea,
                                            Qt::BottomDockWidgetArea, Qt::TopDockWidgetArea};
    const CAutoHideBar* strip = frame.Panes().GetAutoHideBar(pane);
    const Qt::DockWidgetArea area = strip ? strip->Side() : frame.dockWidgetArea(&pane);
    const auto side = std::ranges::find(sides, pane.isFloating() ? Qt::NoDockWidgetArea : area) - sides;
    const bool isColumn = area == Qt::LeftDockWidgetArea || area == Qt::RightDockWidgetArea;
    return std::tuple(side, isColumn ? pane.y() : pane.x(), isColumn ? pane.x() : pane.y());
}

// From the document through the panes, and back.
void FocusNextPane(CMainFrame& frame) {
    std::vector<CPinDockBar*> panes;
    for (CPinDockBar* pane : frame.Panes().Docks()) {
        if (!pane->isHidden() || frame.Panes().GetAutoHideBar(*pane)) panes.push_back(pane);
    }
    std::ranges::stable_sort(panes, {}, [&](CPinDockBar* pane) { return PlaceInRound(frame, *pane); });
    const QWidget* focus = QApplication::focusWidget();
    auto next = std::ranges::find_if(panes, [&](const CPinDockBar* pane) {
        return pane->Body().parentWidget()->isAncestorOf(focus) || pane->isAncestorOf(focus);
    });
    next = next == panes.end() ? panes.begin() : std::next(next);
    if (next != panes.end()) return frame.ShowPane((*next)->Kind().pane, true);
    frame.activateWindow();
    frame.FocusWork();
}

void BindFileCommands(CMainFrame& frame) {
    const Services& services = frame.GetServices();
    Commands& commands = services.commands;
    const auto hasRecent = [&] { return !services.settings.recentProjects.Texts().isEmpty(); };
    DocumentArea& documents = services.documents;
    commands.Bind({
        {"file.close", [&] { documents.Close(*documents.Active()); }, [&] { return documents.Active(); }},
        {"file.quit", [&] { frame.close(); }},
        {"file.recent", {}, [&, hasRecent] { return frame.IsIdle() && hasRecent(); }},
    });
    QMenu* recent = commands.Action("file.recent")->menu();
    QObject::connect(recent, &QMenu::aboutToShow, &frame,
                     [recent, &frame] { FillRecentMenu(*recent, frame); });
}

void BindWindowCommands(CMainFrame& frame) {
    using enum DocumentArea::Arrangement;
    Commands& commands = frame.GetServices().commands;
    DocumentArea& documents = frame.GetServices().documents;
    const auto hasOne = [&] { return documents.Active() != nullptr; };
    const auto hasTwo = [&] { return documents.Documents().size() > 1; };
    const auto areTabs = [&] { return documents.viewMode() == QMdiArea::TabbedView; };
    commands.Bind({
        {"window.nextPane", [&] { FocusNextPane(frame); }},
        {"window.next", [&] { ActivateNeighbour(documents, 1); }, hasTwo},
        {"window.previous", [&] { ActivateNeighbour(documents, -1); }, hasTwo},
        {"window.closeAll", [&] { documents.CloseAll(); }, hasOne},
        {"window.tabs", [&] { documents.Arrange(Tabs); }, {}, areTabs},
        {"window.cascade", [&] { documents.Arrange(Cascade); }, hasOne},
        {"window.tileAcross", [&] { documents.Arrange(TileAcross); }, hasOne},
        {"window.tileDown", [&] { documents.Arrange(TileDown); }, hasOne},
    });
    QMenu* menu = frame.findChild<QMenu*>("menu.window");
    QObject::connect(menu, &QMenu::aboutToShow, &documents,
                     [menu, &documents] { ListDocuments(*menu, documents); });
    QObject::connect(&documents, &DocumentArea::ActiveDocumentChanged, &commands, [&] {
        const bool isFile = documents.Active() && documents.Active()->Frame()->Page(PageKind::File);
        commands.Action("view.scriptPage")->setText(Tr(isFile ? "view.filePage" : "view.scriptPage"));
    });
}

void BindToolAndHelpCommands(CMainFrame& frame) {
    const Services& services = frame.GetServices();
    Commands& commands = services.commands;
    commands.Bind("tools.browser", [&] {
        if (!LaunchProcess({.program = services.settings.browserPath}))
            CErrorMessage::ShowMessage(browserFailed);
    });
    commands.Bind("tools.options", [&] {
        COptionDlg dialog(services, frame.IsIdle(), [&] { frame.Layouts().ResetBarLayout(); });
        RunDialog(dialog);
    });
    commands.Bind("help.guide", [&] { services.help.ShowHelp(); });
    commands.Action("help.guide")->setShortcutContext(Qt::WidgetShortcut); // F1 goes to the panes first
    commands.Bind("help.tip", [&] { ShowTipOfTheDay(frame, services.places); });
    commands.Bind("help.about", [&] { ShowAboutBox(frame); });
}

void AddPaneSwitch(CMainFrame& frame, CPinDockBar& pane, int order) {
    const Pane which = pane.Kind().pane;
    const std::string name = std::string("view.") + pane.Kind().name, place = "view:" + std::to_string(order);
    Commands& commands = frame.GetServices().commands;
    commands.Add({name, pane.Kind().icon, "", place, "", Check}, Tr(name));
    const auto toggle = [&] {
        frame.Panes().ShowBar(pane, pane.isHidden());
        if (!pane.isHidden()) pane.FocusContent();
    };
    const bool outlastsMaximizing = which == Pane::Property || which == Pane::ClassSelector;
    commands.Bind(
        name, toggle,
        [&frame, outlastsMaximizing] { return outlastsMaximizing || !frame.Layouts().IsEditorMaximized(); },
        [&] { return !pane.isHidden(); });
}

void AddSwitch(Commands& commands, const std::string& name, QWidget& bar) {
    commands.Bind(name, [&] { bar.setVisible(bar.isHidden()); }, {}, [&] { return !bar.isHidden(); });
}

} // namespace

void AddFrameCommands(CMainFrame& frame) {
    Commands& commands = frame.GetServices().commands;
    commands.Add(rows);
    BindFileCommands(frame);
    BindWindowCommands(frame);
    BindToolAndHelpCommands(frame);
    AddSwitch(commands, "view.statusBar", *frame.statusBar());
    commands.Bind(
        "view.maximize", [&] { frame.SetEditorMaximized(!frame.Layouts().IsEditorMaximized()); }, {},
        [&] { return frame.Layouts().IsEditorMaximized(); });
}

void AddViewCommands(CMainFrame& frame) {
    Commands& commands = frame.GetServices().commands;
    int order = 200;
    for (CPinDockBar* pane : frame.Panes().Docks()) {
        if (pane->HasContent()) AddPaneSwitch(frame, *pane, ++order);
    }
    for (QToolBar* bar : frame.Panes().Bars()) {
        if (bar->actions().isEmpty()) continue;
        const std::string name = "view." + bar->objectName().toStdString(),
                          place = "view.bars:" + std::to_string(++order);
        commands.Add({name, "", "", place, "", Check}, HasText(name) ? Tr(name) : bar->windowTitle());
        AddSwitch(commands, name, *bar);
    }
}

void FillBarMenu(QMenu& menu, Commands& commands) {
    commands.FillMenu(menu,
                      {"view.bar.standard", "view.statusBar", "-", "view.bar.run", "view.bar.layout",
                       "view.bar.editor", "view.bar.vcs", "view.bar.font", "-", "view.project", "view.object",
                       "view.property", "view.output", "view.watch", "-", "view.classes", "view.colors"});
}
