#include "designer/editor/editor_room.h"
#include "designer/frame/wiring/rooms.h"
#include "designer/project/project_room.h"

void WireProjects(Rooms& rooms) {
    ProjectRoom& projects = rooms.Make<ProjectRoom>(rooms.Get<EditorRoom>().Context());
    CAppRootNode& root = projects.Root();
    FrameHooks& hooks = rooms.Frame().Hooks();
    hooks.openProjects = [&](const QStringList& paths) { projects.OpenProjects(paths); };
    hooks.prepareToQuit = [&] { return projects.PrepareToQuit(); };
    hooks.isIdle = [&] { return root.IsIdle(); };
    hooks.stopTestRun = [&] { root.Hooks().testRuns->StopTestRun(); };
    rooms.BeforeExit([&] { projects.CloseProjects(); });
}
