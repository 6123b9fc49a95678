// How fast forms open, paint, scroll and take keys: bench_forms [SCRIPT | --sheet PICTURE]
#include "bench/forms/border_sheet.h"
#include "bench/measure.h"
#include "device/program/device_application.h"
#include "engine/display/picture/dib_image.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/files.h"
#include "platform/ui/drawing/handles.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/message.h"
#include "platform/ui/window/testinput.h"

#include <QApplication>
#include <QImage>
#include <fstream>
#include <malloc.h>
#include <time.h>
#include <unistd.h>

namespace {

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

// An application that is on the screen, with nothing left to do.
class OpenForm {
public:
    explicit OpenForm(const std::string& file) : device_({.url = file}) {
        plat::SetSettleCheck([this] { return device_.Shell().IsIdle(); });
        device_.Start();
        Settle();
    }
    ~OpenForm() { plat::SetSettleCheck({}); }

    plat::HWND View() { return device_.Shell().View(); }
    void Run(const std::string& source) {
        device_.Context().RunSource(source, {});
        Settle();
    }
    static void Settle() {
        if (!plat::Settle(120000)) std::abort();
    }

private:
    DeviceApplication device_;
};

std::string InFolder(const std::string& name) {
    static const plat::TempFolder folder;
    return folder.Name() + "/" + name;
}

std::string Script(const std::string& source) {
    (void)plat::WriteFile(InFolder("form.ozr"), source);
    return InFolder("form.ozr");
}

template <class Work>
void Time(const std::string& what, int times, const Work& work) {
    Report(what, MeanTime(times, [&](int) { work(); }));
}

void OpenAndPaint() {
    const std::string file = Script(ManyControls(500));
    const double start = ProcessorTime();
    OpenForm form(file);
    Report("a form with 500 controls opens", ProcessorTime() - start);
    Time("and paints everything again", 50, [&] {
        plat::RedrawWindow(form.View(), plat::RDW_INVALIDATE | plat::RDW_ERASE | plat::RDW_ALLCHILDREN);
        plat::PaintNow(form.View());
    });
}

void ChangeLabels(int count) {
    const std::string all = std::to_string(count);
    OpenForm form(Script("Form main { Number round = 0; Label l[" + all +
                         "] { Width = 40; Height = 12; FontSize = 6; Layout = $BLANK; }"
                         "for (var i = 0; i < " +
                         all +
                         "; i++) { l[i].X = i % 10 * 45; l[i].Y = int(i / 10) * 14; }"
                         "function Change() { round = round + 1; for (var i = 0; i < " +
                         all + "; i++) l[i].Value = i + round; } }"));
    Time("a script changes " + all + " labels", 10, [&] { form.Run("//.main.Change();"); });
}

void MoveAmongControls() {
    OpenForm form(Script("Form main { Button b[2000] { Height = 24; Title = \"Button\"; } }"));
    const auto time = [&](const char* what, auto step) {
        Time(std::string(what) + " among 2,000 controls", 100, [&] { step(), OpenForm::Settle(); });
    };
    time("a scroll step", [&] { plat::WheelAt(plat::GetParent(plat::GetFocus()), 200, 10, -1); });
    time("Tab", [&] { plat::PressKey(form.View(), plat::VK_TAB); });
    plat::PressKey(form.View(), plat::VK_TAB, true);
    time("Shift+Tab", [&] { plat::PressKey(form.View(), plat::VK_TAB, true); });
}

void DeliverKeys() {
    OpenForm form(Script("Form main { Label last; function OnKeyDown(e) { last.Value = e.Key; } }"));
    plat::Text keys;
    while (keys.size() < 1000) keys += u"0123456789";
    Time("1,000 waiting keys with a handler", 1,
         [&] { plat::ScanText(form.View(), keys), OpenForm::Settle(); });
}

std::string Picture(const std::string& name, int width, int height) {
    QImage picture(width, height, QImage::Format_RGB32);
    picture.fill(Qt::darkCyan);
    picture.save(QString::fromStdString(InFolder(name)));
    return InFolder(name);
}

void PaintPhotograph() {
    DibImage photograph;
    if (!photograph.LoadFile(Picture("photograph.jpg", 4000, 3000))) std::abort();
    const plat::MemoryDc dc(nullptr, plat::SIZE{200, 150});
    const auto draw = [&] { photograph.Draw(dc, {0, 0, 200, 150}); };
    Time("12 megapixels are shown at 200 by 150", 1, draw);
    Time("and painted again", 100, draw);
}

void MakeAndDelete() {
    OpenForm form(Script("Form main { }"));
    const std::string make = "//.main { Form f { Image picture; picture.LoadImage(\"" +
                             plat::FileUrl(Picture("small.png", 32, 32)).value() + "\"); SetTimer(100); } }";
    for (int done = 2000; done <= 10000; done += 2000) {
        MeanTime(2000, [&](int) { form.Run(make), form.Run("//.main.f.Delete();"); });
        plat::PumpMessages(250); // timers look after their objects with each tick
        std::printf("%d forms with a picture and a timer made and deleted: %zu KB in use\n", done,
                    mallinfo2().uordblks / 1024);
    }
}

// Each of a thousand in a form that shows some thirty of them.
void MeasureMemory() {
    for (const std::string name : {"Label", "Button", "TextBox", "EditBox", "MaskEdit", "NumberEdit",
                                   "DateEdit", "CheckBox", "PulldownList", "ListBox"}) {
        OpenForm form(Script("Form main { Form first { " + name + " one; } }"));
        const size_t before = mallinfo2().uordblks;
        form.Run("//.main { Form f { " + name + " c[1000] { Height = 24; } } }");
        Report("memory of a " + name, static_cast<double>(mallinfo2().uordblks - before) / 1000, "bytes");
    }
}

} // namespace

int main(int count, char** words) {
    qputenv("QT_ENABLE_HIGHDPI_SCALING", "0");
    QApplication application(count, words);
    if (count > 2 && std::string_view(words[1]) == "--sheet") return !WriteBorderSheet(words[2]);
    if (count > 1) {
        const OpenForm form(words[1]);
        std::printf("from the process's begin to the painted form: %.0f ms\n",
                    MillisecondsSinceProcessBegan());
        return 0;
    }
    OpenAndPaint();
    ChangeLabels(1000);
    ChangeLabels(4000);
    MoveAmongControls();
    DeliverKeys();
    PaintPhotograph();
    MeasureMemory();
    MakeAndDelete();
    return 0;
}
