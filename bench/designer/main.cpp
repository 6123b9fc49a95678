// The designer's start, its output pane, and what it costs at rest. It wants a screen, or
// QT_QPA_PLATFORM=offscreen.
#include "designer/base/programs/launcher.h"
#include "designer/frame/application/yox_designer_app.h"
#include "designer/frame/panes/output_tab.h"
#include "designer/frame/window/main_frame.h"
#include "tests/places.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QWindow>
#include <filesystem>
#include <sys/resource.h>

namespace {

rusage Usage() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage;
}

double ProcessorMs() {
    return 1000.0 * static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

void Report(const char* what, const QElapsedTimer& clock, double processorBefore) {
    std::printf("%-28s %6lld ms, %6.1f ms of processor\n", what, clock.elapsed(),
                ProcessorMs() - processorBefore);
}

void Measure(const char* what, const std::function<void()>& work) {
    QElapsedTimer clock;
    clock.start();
    const double before = ProcessorMs();
    work();
    Report(what, clock, before);
}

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

    QElapsedTimer clock;
    clock.start();
    QApplication application(count, words);
    CYoxDesignerApp designer(QString::fromStdString(BuildPath("bin")));
    if (designer.InitInstance({QString::fromStdString(home.Name() + "/shop/Shop.ypm")})) return 1;
    CMainFrame& frame = designer.Frame();
    while (!frame.windowHandle()->isExposed()) QApplication::processEvents(QEventLoop::WaitForMoreEvents);
    frame.repaint();
    Report("start to painted window", clock, 0);
    std::printf("%-28s %6ld MB\n", "memory", Usage().ru_maxrss / 1024);

    Rest(1000);
    Measure("six seconds at rest", [] { Rest(6000); });
    Measure("100,000 lines of a tool", [&] {
        LaunchProcessWithPipe({"seq", {"-f", "line %g of a tool's output", "100000"}}, frame.OutputTab(),
                              OutputSource::Tool);
        frame.OutputTab().GetText(OutputPage::Result);
        frame.repaint();
    });
}
