// A test run as its user waits for it: the start, a step, floods of prints and of files. It wants a screen,
// or QT_QPA_PLATFORM=offscreen.
#include "bench/measure.h"
#include "designer/debug/debug_room.h"
#include "designer/debug/panes/watch_detail_grid.h"
#include "designer/frame/application/yox_designer_app.h"
#include "designer/frame/panes/output_tab.h"
#include "designer/frame/wiring/rooms.h"
#include "designer/project/model/project.h"
#include "designer/project/project_room.h"
#include "platform/base/files/files.h"
#include "tests/places.h"

#include <QApplication>
#include <QElapsedTimer>
#include <filesystem>

namespace {

// The form shows by the time that an event after its script is handled.
constexpr std::string_view script = R"(
//.Get("forms/till.ozr");
function OnShown(e) {
    print("shown");
    for (var i = 0; i < 1000000000; i++) //.till.amount = i;
}
//.PostEvent(5001, "Shown");
)";
constexpr std::string_view flood =
    R"(for (var i = 0; i < 100000; i++) print("line " + Str(i)); print("done");)";
constexpr std::string_view fetching =
    R"(print("fetching"); for (var i = 0; i < 1000; i++) //.Get(Str(i) + ".ozr"); print("fetched");)";

// Gives the longest time for which the window did not answer.
qint64 WaitFor(const std::function<bool()>& isDone) {
    qint64 longest = 0;
    QTimer beat;
    beat.start(1);
    for (QElapsedTimer clock; !isDone(); longest = std::max(longest, clock.elapsed())) {
        clock.start();
        QApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    return longest;
}

// By the clock: the designer and the runtime wait for each other.
template <class Work>
void MeasureRun(const char* what, int times, const Work& work) {
    Report(what, MeanTime(times, [&](int) { work(); }, ClockTime));
}

} // namespace

int main(int count, char** words) {
    const plat::TempFolder home;
    const std::string shop = home.Name() + "/shop";
    std::filesystem::copy(SourcePath("tests/designer/fixture/shop"), shop,
                          std::filesystem::copy_options::recursive);
    (void)plat::WriteFile(shop + "/menu.ozr", script);
    for (const char* variable : {"YOX_SETTINGS_FOLDER", "XDG_DATA_HOME"})
        qputenv(variable, home.Name().c_str());

    QApplication application(count, words);
    CYoxDesignerApp designer(QString::fromStdString(BuildPath("bin")));
    if (designer.InitInstance({QString::fromStdString(shop + "/Shop.ypm")})) return 1;
    CMainFrame& frame = designer.Frame();
    frame.GetServices().settings.httpPort = 18889; // beside a designer that is at work
    CProject& project = *designer.GetRooms().Get<ProjectRoom>().Root().GetActiveProject();
    TestRun& run = designer.GetRooms().Get<DebugRoom>().Run();
    std::string lastText;
    QObject::connect(&run.GetActiveDebugLink(), &DebugLink::Notified, [&](const DebugNotification& heard) {
        if (heard.code == DebugNotification::PrintText) lastText = heard.payload;
    });
    const auto runUntil = [&](const char* file, const char* text) {
        run.StartTestRun(project, file);
        return WaitFor([&] { return lastText.starts_with(text) || run.IsIdle(); });
    };
    const auto awaitStop = [&] {
        WaitFor([&] { return run.CanStep(DebugCommand::StepOver) || run.IsIdle(); });
    };
    const auto step = [&] { run.Step(DebugCommand::StepOver), awaitStop(), frame.repaint(); };

    MeasureRun("F5 to the form", 1, [&] { runUntil("menu.ozr", "shown"); });
    auto& symbols = *dynamic_cast<CWatchDetailGrid*>(frame.findChild<QWidget*>("watch.symbols"));
    symbols.SetSymbols({"i", "//.till"});
    run.GetActiveDebugLink().Pause();
    awaitStop();
    MeasureRun("a step", 50, step);
    symbols.SetSymbols(QStringList(25, "//.till.total"));
    step();
    symbols.expandAll();
    MeasureRun("a step with about 1000 open rows", 50, step);
    MeasureRun("the end", 1, [&] { run.StopTestRun(); });

    (void)plat::WriteFile(shop + "/scripts/prices.ozr", flood);
    qint64 deaf = 0;
    MeasureRun("100,000 prints, with the start", 1, [&] {
        deaf = runUntil("scripts/prices.ozr", "done");
        frame.OutputTab().GetText(OutputPage::Result);
        frame.repaint();
    });
    Report("the window's longest silence", static_cast<double>(deaf));
    run.StopTestRun();

    for (int i = 0; i < 1000; i++) {
        const std::string path = shop + "/scripts/" + std::to_string(i) + ".ozr";
        (void)plat::WriteFile(path, "var a = 1;");
        project.AddFile(QString::fromStdString(path));
    }
    (void)plat::WriteFile(shop + "/scripts/prices.ozr", fetching);
    runUntil("scripts/prices.ozr", "fetching");
    MeasureRun("1,000 files served and logged", 1, [&] {
        WaitFor([&] { return lastText.starts_with("fetched") || run.State() != RunState::Running; });
        frame.repaint();
    });
    if (!lastText.starts_with("fetched")) return std::puts("  the script has failed!"), 1;
}
