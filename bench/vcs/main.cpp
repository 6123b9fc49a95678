// A working copy in the real window: the states of 5,000 files, and a history of 2,000 revisions.
#include "bench/designer_home.h"
#include "bench/measure_window.h"
#include "designer/frame/application/yox_designer_app.h"
#include "designer/frame/wiring/rooms.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/project_room.h"
#include "designer/project/view/project_tree.h"
#include "designer/vcs/views/history_page.h"

#include <QApplication>
#include <filesystem>
#include <fstream>

namespace {

constexpr int fileCount = 5000, revisionCount = 2000;

void WriteEntries(const std::string& folder, const char* revision) {
    std::ofstream entries(folder + "/CVS/Entries");
    entries << "/Big.ypm/1.1/Thu Jan  2 03:04:05 2003//\n";
    for (int number = 0; number < fileCount; number++)
        entries << '/' << number << ".txt/" << revision << "/Thu Jan  2 03:04:05 2003//\n";
}

void MakeWorkingCopy(const std::string& folder) {
    std::filesystem::create_directories(folder + "/CVS");
    std::ofstream(folder + "/CVS/Root") << ":local:/nowhere\n";
    WriteEntries(folder, "0");
    std::ofstream project(folder + "/Big.ypm");
    project << "<?xml version=\"1.0\"?><YoxDesigner fileversion='04.05.00'><project "
               "name='Big'><files><filefolder>";
    for (int number = 0; number < fileCount; number++) {
        project << "<file path='" << number << ".txt' />";
        std::ofstream(folder + '/' + std::to_string(number) + ".txt") << number;
    }
    project << "</filefolder></files></project></YoxDesigner>";
}

QString MakeLog() {
    QString log = "symbolic names:\nkeyword substitution: kv\n";
    for (int number = revisionCount; number > 0; number--) {
        log += QString(28, '-') + "\nrevision 1." + QString::number(number) +
               "\ndate: 2003-01-02 12:04:05 +0900;  author: ann;  state: Exp;\nA comment\n";
    }
    return log;
}

} // namespace

int main(int count, char** words) {
    const DesignerHome home;
    const QApplication application(count, words);
    const std::string folder = home.Name() + "/big";
    MakeWorkingCopy(folder);

    CYoxDesignerApp designer(QApplication::applicationDirPath());
    if (designer.InitInstance({})) return 1;
    ProjectRoom& room = designer.GetRooms().Get<ProjectRoom>();
    const QString shownFolder = QString::fromStdString(folder);
    ProjectConsent(shownFolder).Give();
    room.OpenProjects({shownFolder + "/Big.ypm"});
    CProject& project = *room.Root().Projects().front();
    room.View().Tree().SelectNode(project.Files().front());
    project.StopFolderWatch();
    const CvsClient client(room.Root().GetServices());
    HistoryPage page(client, *project.Files().front());
    page.show();
    const QString log = MakeLog();
    WriteEntries(folder, "1.1");
    QCoreApplication::processEvents();

    MeasurePainted("5,000 states, all changed", [&] { project.StartFolderWatch(); });
    MeasurePainted("2,000 revisions", [&] { page.List().ShowRevisions(ReadCvsLog(log)); });
}
