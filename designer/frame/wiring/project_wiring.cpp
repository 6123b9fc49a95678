#include "designer/editor/editor_room.h"
#include "designer/frame/wiring/rooms.h"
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

} // namespace

void WireProjects(Rooms& rooms) {
    ProjectRoom& projects = rooms.Make<ProjectRoom>(rooms.Get<EditorRoom>().Context());
    CAppRootNode& root = projects.Root();
    FrameHooks& hooks = rooms.Frame().Hooks();
    hooks.openProjects = [&](const QStringList& paths) { projects.OpenProjects(paths); };
    hooks.prepareToQuit = [&] { return projects.PrepareToQuit(); };
    hooks.prepareToEndAtOnce = [&] { projects.PrepareToEndAtOnce(); };
    hooks.isIdle = [&] { return root.IsIdle(); };
    hooks.stopTestRun = [&] { root.Hooks().testRuns->StopTestRun(); };
    FollowOptions(projects);
    rooms.BeforeExit([&] { projects.CloseProjects(); });
}
