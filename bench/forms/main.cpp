// How long forms take to open and to paint: bench_forms [FILE]
#include "device/device_application.h"
#include "platform/base/files.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/testinput.h"

#include <QApplication>
#include <fstream>
#include <time.h>
#include <unistd.h>

namespace {

using Clock = std::chrono::steady_clock;

// Beside the clock's time the processor's, which other programs do not change.
class Measure {
public:
    void Print(const char* what, int times = 1) const {
        const double clock = std::chrono::duration<double, std::milli>(Clock::now() - begin_).count();
        const double processor =
            1000.0 * static_cast<double>(std::clock() - processorBegin_) / CLOCKS_PER_SEC;
        std::printf("%s: %.1f ms, of the processor's time %.1f ms\n", what, clock / times, processor / times);
    }

private:
    const Clock::time_point begin_ = Clock::now();
    const std::clock_t processorBegin_ = std::clock();
};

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
    const Measure opening;
    Open(device);
    opening.Print("a form with 500 controls opens");
    const plat::HWND view = device.Shell().View();
    const Measure painting;
    for (int i = 0; i < paints; i++) {
        plat::RedrawWindow(view, nullptr, nullptr,
                           plat::RDW_INVALIDATE | plat::RDW_ERASE | plat::RDW_ALLCHILDREN);
        plat::PaintNow(view);
    }
    painting.Print("and paints everything again", paints);
    if (const char* picture = std::getenv("PICTURE")) plat::HostWidget(view)->grab().save(picture);
    plat::SetSettleCheck({});
    return 0;
}
