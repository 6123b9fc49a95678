#include "designer/frame/wiring/rooms.h"
#include "designer/project/project_room.h"
#include "designer/vcs/vcs_room.h"

void WireVersionControl(Rooms& rooms) {
    ProjectRoom& projects = rooms.Get<ProjectRoom>();
    VcsRoom& room = rooms.Make<VcsRoom>(rooms.GetServices(), projects);
    WorkspaceHooks& hooks = projects.Root().Hooks();
    hooks.versionControl = &room;
    hooks.wizards.push_back(room.Wizard());
}
