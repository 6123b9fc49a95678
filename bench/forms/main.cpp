// How long forms take to open and to paint: bench_forms [FILE]
#include "device/device_application.h"
#include "platform/base/files.h"
#include "platform/ui/host.h"
#include "platform/ui/testinput.h"

#include <QApplication>
#include <fstream>
#include <time.h>
#include <unistd.h>

namespace {

using Clock = std::chrono::steady_clock;

double MillisecondsSince(Clock::time_point begin) {
    return std::chrono::duration<double, std::milli>(Clock::now() - begin).count();
}

// As the system counts it, in steps of ten milliseconds.
double MillisecondsSinceProcessBegan() {
    constexpr int startTimeField = 22;
    std::ifstream file("/proc/self/stat");
    std::string field;
    double ticks = 0;
    for (int i = 1; i <= startTimeField && file >> field; i++) ticks = std::strtod(field.c_str(), nullptr);
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<double>(now.tv_sec) * 1000 + static_cast<double>(now.tv_nsec) / 1e6 -
           ticks * 1000 / static_cast<double>(sysconf(_SC_CLK_TCK));
}

std::string ManyControls(int count) {
    constexpr int columns = 10, width = 47, height = 12;
    const char* kinds[] = {"Label:String c%d { Value = \"%d\";", "Button c%d { Title = \"%d\";",
                           "EditBox c%d { Value = \"%d\"; ScrollBarPosition = 1;"};
    std::string source = "Form main {\n";
    for (int i = 0; i < count; i++) {
        char line[200];
        std::snprintf(line, sizeof line, kinds[i % 3], i, i);
        source += line;
        std::snprintf(line, sizeof line, " X = %d; Y = %d; Width = %d; Height = %d; FontSize = 6; }\n",
                      i % columns * width, i / columns * height, width - 2, height - 1);
        source += line;
    }
    return source + "}\n";
}

// Until the form is on the screen and nothing is left to do.
void Open(DeviceApplication& device) {
    plat::SetSettleCheck([&device] { return device.Shell().IsIdle(); });
    if (!device.Start() || !plat::Settle(60000)) std::abort();
}

} // namespace

int main(int count, char** words) {
    constexpr int controls = 500, paints = 50;
    qputenv("QT_ENABLE_HIGHDPI_SCALING", "0");
    QApplication application(count, words);
    if (count > 1) {
        DeviceApplication device({.url = words[1]});
        Open(device);
        std::printf("from the process's begin to the painted form: %.0f ms\n",
                    MillisecondsSinceProcessBegan());
        plat::SetSettleCheck({});
        return 0;
    }
    const plat::TempFolder folder;
    const std::string file = folder.Name() + "/many.ozr";
    plat::WriteFile(file, ManyControls(controls));
    DeviceApplication device({.url = file});
    auto begin = Clock::now();
    Open(device);
    std::printf("a form with %d controls opens: %.1f ms\n", controls, MillisecondsSince(begin));
    const plat::HWND view = device.Shell().View();
    begin = Clock::now();
    for (int i = 0; i < paints; i++) {
        plat::RedrawWindow(view, nullptr, nullptr,
                           plat::RDW_INVALIDATE | plat::RDW_ERASE | plat::RDW_ALLCHILDREN);
        plat::PaintNow(view);
    }
    std::printf("and paints everything again: %.1f ms\n", MillisecondsSince(begin) / paints);
    if (const char* picture = std::getenv("PICTURE")) plat::HostWidget(view)->grab().save(picture);
    plat::SetSettleCheck({});
    return 0;
}
