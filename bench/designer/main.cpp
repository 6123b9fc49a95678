// The designer's start, its output pane, and what it costs at rest. It wants a screen, or
// QT_QPA_PLATFORM=offscreen.
#include "bench/measure.h"
#include "designer/base/programs/launcher.h"
#include "designer/frame/application/yox_designer_app.h"
#include "designer/frame/panes/output_tab.h"
#include "designer/frame/window/main_frame.h"
#include "tests/places.h"

#include <QApplication>
#include <QWindow>
#include <filesystem>

namespace {

void Rest(int milliseconds) {
    QEventLoop loop;
    QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
    loop.exec();
}

} // namespace

int main(int count, char** words) {
    const plat::TempFolder home;
    std::filesystem::copy(SourcePath("examples/shop"), home.Name() + "/shop",
                          std::filesystem::copy_options::recursive);
    for (const char* variable : {"YOX_SETTINGS_FOLDER", "XDG_DATA_HOME"})
        qputenv(variable, home.Name().c_str());

    QApplication application(count, words);
    CYoxDesignerApp designer(QString::fromStdString(BuildPath("bin")));
    if (designer.InitInstance({QString::fromStdString(home.Name() + "/shop/Shop.ypm")})) return 1;
    CMainFrame& frame = designer.Frame();
    while (!frame.windowHandle()->isExposed()) QApplication::processEvents(QEventLoop::WaitForMoreEvents);
    frame.repaint();
    Report("start to painted window", ProcessorTime());
    Report("memory", PeakMegabytes(), "MB");

    Rest(1000);
    Measure("six seconds at rest", 1, [] { Rest(6000); });
    const auto showLines = [&] {
        LaunchProcessWithPipe({"seq", {"-f", "line %g of a tool's output", "100000"}}, frame.OutputTab(),
                              OutputSource::Tool);
        frame.OutputTab().GetText(OutputPage::Result);
        frame.repaint();
    };
    Measure("100,000 lines of a tool", 1, showLines, ClockTime);
}
