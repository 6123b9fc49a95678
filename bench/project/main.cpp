// A project of 5,000 files in the real window: opening, saving, adding, releasing and packing.
#include "bench/designer_home.h"
#include "bench/measure_window.h"
#include "designer/base/commands/commands.h"
#include "designer/frame/application/yox_designer_app.h"
#include "designer/frame/wiring/rooms.h"
#include "designer/project/files/packaging.h"
#include "designer/project/model/project.h"
#include "designer/project/project_room.h"
#include "designer/project/view/project_tree.h"

#include <QApplication>
#include <QProcess>
#include <filesystem>
#include <fstream>

namespace {

constexpr int fileCount = 5000;

// All in one folder of the tree, which is the worst case for it.
void MakeProject(const std::string& folder) {
    std::filesystem::create_directories(folder);
    std::ofstream project(folder + "/Big.ypm");
    project << "<?xml version=\"1.0\"?><YoxDesigner fileversion='04.05.00'><project "
               "name='Big'><files><filefolder>";
    for (int number = 0; number < fileCount; number++) {
        const std::string name = "file" + std::to_string(number * 7919 % fileCount) + ".txt";
        project << "<file path='" << name << "' />";
        std::ofstream file(folder + '/' + name);
        for (int line = 0; line < 200; line++)
            file << "Label item" << line << " { X = " << line * number << "; }\r\n";
    }
    project << "</filefolder></files></project></YoxDesigner>";
    std::ofstream(folder + "/extra.txt") << "extra";
}

} // namespace

int main(int count, char** words) {
    const DesignerHome home;
    const QApplication application(count, words);
    const QString folder = QString::fromStdString(home.Name() + "/big");
    MakeProject(folder.toStdString());

    CYoxDesignerApp designer(QApplication::applicationDirPath());
    if (designer.InitInstance({})) return 1;
    ProjectRoom& room = designer.GetRooms().Get<ProjectRoom>();
    Commands& commands = room.Root().GetServices().commands;
    room.OpenProjects({folder + "/Big.ypm"});
    commands.Trigger("project.releaseProject"); // now it has a side file

    MeasurePainted("open", [&] { room.OpenProjects({folder + "/Big.ypm"}); });
    CProject& project = *room.Root().Projects().front();
    MeasurePainted("unfold", [&] { room.View().Tree().SelectNode(project.Files().front()); });
    project.SetName("Bigger");
    MeasurePainted("save both files", [&] { project.SaveProjectFile(); });
    MeasurePainted("add a file, without the save",
                   [&] { room.View().Tree().SelectNode(project.AddFile(folder + "/extra.txt")); });
    MeasurePainted("release it, without the save", [&] { room.SelectedNode()->Remove(); });
    MeasurePainted(
        "pack, with the save", [&] { PackageAsOza(project, {folder + "/../designer.oza"}); }, ClockTime);
    const auto runOza = [&] {
        QProcess oza;
        oza.setWorkingDirectory(folder + "/..");
        oza.start(QApplication::applicationDirPath() + "/oza", {folder});
        if (!oza.waitForFinished() || oza.exitCode() != 0) std::puts("oza has failed");
    };
    MeasurePainted("oza", runOza, ClockTime);
}
