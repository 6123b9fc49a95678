// A form of 500 controls in the real window: opening, dragging, selecting and undoing; and a huge form's
// memory.
#include "designer/base/commands/commands.h"
#include "designer/frame/application/yox_designer_app.h"
#include "designer/frame/wiring/rooms.h"
#include "designer/project/model/project.h"
#include "designer/project/project_room.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QMouseEvent>
#include <fstream>
#include <sys/resource.h>

namespace {

void MakeProject(const std::string& folder) {
    std::ofstream(folder + "/Big.ypm")
        << "<?xml version=\"1.0\"?><YoxDesigner fileversion='04.05.00'><project "
           "name='Big'><files><formfolder>"
           "<form name='many' path='many.ozr' /><form name='huge' path='huge.ozr' />"
           "</formfolder></files></project></YoxDesigner>";
    std::ofstream(folder + "/huge.ozr") << "Form huge { Width = 20000; Height = 20000; }";
    std::ofstream many(folder + "/many.ozr");
    many << "Form many {\n\tWidth = 1000; Height = 750;\n";
    for (int i = 0; i < 500; i++)
        many << (i % 2 ? "\tLabel c" : "\tButton c") << i << " { X = " << i % 20 * 50
             << "; Y = " << i / 20 * 30 << "; Width = 46; Height = 26; }\n";
    many << "}\n";
}

// With the painting that follows.
void Measure(const char* name, const std::function<void()>& work) {
    QElapsedTimer clock;
    clock.start();
    work();
    for (int round = 0; round < 3; round++) QCoreApplication::processEvents();
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    std::printf("%-28s %5lld ms, at most %ld MB so far\n", name, clock.elapsed(), usage.ru_maxrss / 1024);
}

void SendMouse(QWidget& window, QEvent::Type type, QPoint point) {
    QMouseEvent event(type, point, point, Qt::LeftButton, Qt::LeftButton, {});
    QCoreApplication::sendEvent(window.findChild<QWidget*>("design.glass"), &event);
}

} // namespace

int main(int count, char** words) {
    const plat::TempFolder home;
    for (const char* name : {"HOME", "XDG_DATA_HOME", "YOX_SETTINGS_FOLDER"})
        qputenv(name, home.Name().c_str());
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(count, words);
    const QString folder = QString::fromStdString(home.Name());
    MakeProject(home.Name());

    CYoxDesignerApp designer(QApplication::applicationDirPath());
    if (designer.InitInstance({})) return 1;
    ProjectRoom& room = designer.GetRooms().Get<ProjectRoom>();
    const Services& services = room.Root().GetServices();
    Measure("open the project", [&] { room.OpenProjects({folder + "/Big.ypm"}); });
    Measure("open 500 controls", [&] { room.Root().FindFileNode(folder + "/many.ozr")->OpenDocument(); });
    Measure("press", [&] { SendMouse(services.window, QEvent::MouseButtonPress, {20, 12}); });
    Measure("move", [&] { SendMouse(services.window, QEvent::MouseMove, {40, 40}); });
    Measure("release", [&] { SendMouse(services.window, QEvent::MouseButtonRelease, {40, 40}); });
    bool hasRun = true;
    Measure("select all", [&] { hasRun &= services.commands.Trigger("edit.selectAll"); });
    Measure("undo", [&] { hasRun &= services.commands.Trigger("edit.undo"); });
    Measure("open 20,000 by 20,000", [&] { room.Root().FindFileNode(folder + "/huge.ozr")->OpenDocument(); });
    return hasRun ? 0 : 1;
}
