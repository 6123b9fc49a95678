// A form of 500 controls in the real window: opening, dragging, selecting and undoing; and a huge form's
// memory.
#include "bench/designer_home.h"
#include "bench/measure_window.h"
#include "designer/base/commands/commands.h"
#include "designer/frame/application/yox_designer_app.h"
#include "designer/frame/wiring/rooms.h"
#include "designer/project/model/project.h"
#include "designer/project/project_room.h"

#include <QApplication>
#include <QTest>
#include <fstream>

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

QWidget* Glass(const Services& services) {
    return services.window.findChild<QWidget*>("design.glass");
}

} // namespace

int main(int count, char** words) {
    const DesignerHome home;
    const QApplication application(count, words);
    const QString folder = QString::fromStdString(home.Name());
    MakeProject(home.Name());

    CYoxDesignerApp designer(QApplication::applicationDirPath());
    if (designer.InitInstance({})) return 1;
    ProjectRoom& room = designer.GetRooms().Get<ProjectRoom>();
    const Services& services = room.Root().GetServices();
    MeasurePainted("open the project", [&] { room.OpenProjects({folder + "/Big.ypm"}); });
    MeasurePainted("open 500 controls",
                   [&] { room.Root().FindFileNode(folder + "/many.ozr")->OpenDocument(); });
    MeasurePainted("press", [&] { QTest::mousePress(Glass(services), Qt::LeftButton, {}, {20, 12}); });
    MeasurePainted("move", [&] { QTest::mouseMove(Glass(services), {40, 40}); });
    MeasurePainted("release", [&] { QTest::mouseRelease(Glass(services), Qt::LeftButton, {}, {40, 40}); });
    bool hasRun = true;
    MeasurePainted("select all", [&] { hasRun &= services.commands.Trigger("edit.selectAll"); });
    MeasurePainted("undo", [&] { hasRun &= services.commands.Trigger("edit.undo"); });
    const double before = PeakMegabytes();
    MeasurePainted("open 20,000 by 20,000",
                   [&] { room.Root().FindFileNode(folder + "/huge.ozr")->OpenDocument(); });
    Report("more memory for it", PeakMegabytes() - before, "MB");
    return hasRun ? 0 : 1;
}
