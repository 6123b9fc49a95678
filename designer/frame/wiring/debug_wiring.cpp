#include "designer/debug/debug_room.h"
#include "designer/debug/link/message_source.h"
#include "designer/debug/test_server_room.h"
#include "designer/frame/tools/user_tools.h"
#include "designer/frame/wiring/rooms.h"
#include "designer/project/project_room.h"

void WireTestRuns(Rooms& rooms) {
    CAppRootNode& root = rooms.Get<ProjectRoom>().Root();
    TestServerRoom& server = rooms.Make<TestServerRoom>(root);
    TestRun& run = rooms.Make<DebugRoom>(root, server).Run();
    server.isDeviceConnected = [&run] { return run.RemoteLink().IsRunning(); };
    run.runUserTool = [&tools = rooms.Get<UserTools>()](int index) { tools.RunUserTool(index); };
    rooms.Frame().Hooks().jumpToMessageSource = [&](const QString& line) {
        JumpToMessageSource(root, server, line);
    };
    rooms.BeforeExit([&] { run.StopTestRun(); });
}
