#include "designer/base/commands/commands.h"
#include "designer/base/documents/document_area.h"
#include "designer/base/texts/texts.h"
#include "designer/editor/editor_room.h"
#include "designer/frame/wiring/rooms.h"
#include "designer/project/model/project.h"
#include "designer/project/project_room.h"

namespace {

// Two of the options reach into the open projects.
void FollowOptions(ProjectRoom& projects) {
    CAppRootNode& root = projects.Root();
    const DesignerSettings& settings = root.Settings();
    QObject::connect(&settings, &DesignerSettings::Changed, &projects,
                     [&, depth = settings.maxCallStack, isRemote = settings.useRemoteDebugging]() mutable {
                         if (std::exchange(depth, settings.maxCallStack) != settings.maxCallStack)
                             root.ReloadProjectClasses();
                         if (std::exchange(isRemote, settings.useRemoteDebugging) !=
                             settings.useRemoteDebugging)
                             root.SaveModifiedTree();
                     });
}

void PreferFirst(CAppRootNode& root, const QStringList& paths) {
    if (!root.IsIdle()) return; // its user did not want to end the test run
    for (const QString& path : paths) {
        CProject* project = root.FindProject(path);
        if (!project) continue;
        root.SetActiveProject(project);
        return Q_EMIT root.Events().SelectionWanted(project);
    }
}

// Without a project, the one thing to do stands in the middle.
void ShowFirstStep(const CAppRootNode& root) {
    const Services& services = root.GetServices();
    const auto keysOf = [&](const char* command) {
        return services.commands.Action(command)->shortcut().toString(QKeySequence::NativeText);
    };
    services.documents.SetHint(
        root.Projects().empty()
            ? Tr("document.noProject", keysOf("project.newProject"), keysOf("project.addProject"))
            : Tr("document.none"));
}

} // namespace

void WireProjects(Rooms& rooms) {
    ProjectRoom& projects = rooms.Make<ProjectRoom>(rooms.Get<EditorRoom>().Context());
    CAppRootNode& root = projects.Root();
    FrameHooks& hooks = rooms.Frame().Hooks();
    hooks.openProjects = [&](const QStringList& paths) { projects.OpenProjects(paths); };
    hooks.preferProjects = [&](const QStringList& paths) { PreferFirst(root, paths); };
    hooks.prepareToQuit = [&] { return projects.PrepareToQuit(); };
    hooks.prepareToEndAtOnce = [&] { projects.PrepareToEndAtOnce(); };
    hooks.isIdle = [&] { return root.IsIdle(); };
    hooks.stopTestRun = [&] { root.Hooks().testRuns->StopTestRun(); };
    FollowOptions(projects);
    const auto showFirstStep = [&root] { ShowFirstStep(root); };
    QObject::connect(&root.Events(), &WorkspaceEvents::ProjectOpened, &projects, showFirstStep);
    QObject::connect(&root.Events(), &WorkspaceEvents::ProjectReleased, &projects, showFirstStep);
    showFirstStep();
    rooms.BeforeExit([&] { projects.CloseProjects(); });
}
