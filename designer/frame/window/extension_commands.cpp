#include "designer/frame/window/extension_commands.h"

#include "designer/base/documents/document_area.h"
#include "designer/base/extensions/extension_wnd.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/frame/window/main_frame.h"

#include <QAction>
#include <QMenu>
#include <QMenuBar>
#include <QToolBar>

namespace {

CExtensionWnd* ActiveEditor(const Services& services, const EditorExtension& extension) {
    const Document* active = services.documents.Active();
    auto* window = active ? active->Frame()->findChild<CExtensionWnd*>() : nullptr;
    return window && &window->Extension() == &extension ? window : nullptr;
}

// The command reaches the active document's editor also while a pane has the focus.
QAction& ActionOf(const Services& services, const EditorExtension& extension, const YDEX_COMMAND& command) {
    const std::string name = extension.CommandName(command.id);
    QAction& action =
        services.commands.Add({name, "", command.shortcut ? command.shortcut : ""}, command.text);
    if (command.icon) action.setIcon(IconFromSvg(command.icon));
    const auto state = [&services, &extension, name] {
        CExtensionWnd* editor = ActiveEditor(services, extension);
        return (editor ? editor->StateOf(name) : std::nullopt).value_or(CommandState{.isEnabled = false});
    };
    services.commands.Bind(
        name, [&services, &extension, name] { ActiveEditor(services, extension)->Execute(name); },
        [state] { return state().isEnabled; }, [state] { return state().isChecked; });
    return action;
}

void Fill(QWidget& holder, const Services& services, const EditorExtension& extension,
          const YDEX_COMMAND* commands) {
    for (const YDEX_COMMAND* command = commands; command->id || command->text; ++command) {
        if (command->submenu) {
            auto* submenu = new QMenu(command->text, &holder);
            Fill(*submenu, services, extension, command->submenu);
            holder.addAction(submenu->menuAction());
        } else if (command->id == 0) {
            holder.addAction(QString())->setSeparator(true);
        } else {
            holder.addAction(&ActionOf(services, extension, *command));
        }
    }
}

void AddMenu(CMainFrame& frame, const EditorExtension& extension) {
    const Services& services = frame.GetServices();
    auto* menu = new QMenu(extension.record.menuTitle ? extension.record.menuTitle : extension.title, &frame);
    Fill(*menu, services, extension, extension.record.menu);
    QObject::connect(menu, &QMenu::aboutToShow, &services.commands, &Commands::Update);
    QObject::connect(&services.documents, &DocumentArea::ActiveDocumentChanged, menu,
                     [&frame, &extension, menu] {
                         QMenuBar& bar = *frame.menuBar();
                         if (!ActiveEditor(frame.GetServices(), extension))
                             return bar.removeAction(menu->menuAction());
                         if (!bar.actions().contains(menu->menuAction()))
                             bar.insertMenu(bar.findChild<QMenu*>("menu.view")->menuAction(), menu);
                     });
}

} // namespace

void AddExtensionCommands(CMainFrame& frame) {
    for (const EditorExtension& extension : frame.GetServices().extensions.editors) {
        const YDEX_EDITOR_INFO& record = extension.record;
        if (record.menu) AddMenu(frame, extension);
        if (!record.toolBar) continue;
        const QString title =
            record.toolBarTitle ? record.toolBarTitle : Tr("bar.extension", extension.number);
        Fill(frame.Panes().AddBar("extension" + std::to_string(extension.number), title), frame.GetServices(),
             extension, record.toolBar);
    }
}
