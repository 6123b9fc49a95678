// How fast controls open, take keys and fill with items. For the start of an application: bench_forms FILE
#include "bench/measure.h"
#include "device/program/device_application.h"
#include "engine/controls/image/form_image.h"
#include "engine/display/container/ozr_container.h"
#include "engine/display/print/page_setter.h"
#include "platform/base/files/files.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/testinput.h"

#include <QApplication>

namespace {

void Settle() {
    if (!plat::Settle(60000)) std::abort();
}

// Each round ends when all is painted.
void MeasureSettled(const std::string& what, int rounds, const std::function<void(int round)>& work) {
    Report(what, MeanTime(rounds, [&](int round) { work(round), Settle(); }));
}

class Application {
public:
    explicit Application(const std::string& controls) : device_({.url = folder_.Name() + "/form.ozr"}) {
        (void)plat::WriteFile(folder_.Name() + "/form.ozr", "Form main {" + controls + "}");
        plat::SetSettleCheck([this] { return device_.Shell().IsIdle(); });
    }
    ~Application() { plat::SetSettleCheck({}); }

    void Start() { device_.Start(), Settle(); }
    void Run(const std::string& statements) {
        device_.Context().RunSource("//.main {" + statements + "}", {}), Settle();
    }
    OzrContainer& Form() {
        return static_cast<OzrContainer&>(*device_.Context().Objects().FindObjectByPath("//.main"));
    }
    void Key(int key) { plat::PressKey(device_.Shell().View(), key); }

private:
    plat::TempFolder folder_;
    DeviceApplication device_;
};

std::string TenPages() {
    const char* kinds[] = {"Label",    "Button",  "TextBox",      "NumberEdit", "DateEdit",
                           "MaskEdit", "ListBox", "PulldownList", "GroupBox",   "ImageButton"};
    std::string source = "TabFrame tabs { Width = 480; Height = 600; TabWidth = 46;";
    for (int page = 0; page < 10; page++) {
        source += "TabForm p" + std::to_string(page) + " { Title = \"Page\";";
        for (int i = 0; i < 50; i++)
            source += std::string(kinds[i % 10]) + " c" + std::to_string(i) +
                      " { Width = 88; Height = 24; X = " + std::to_string(i % 5 * 92) +
                      "; Y = " + std::to_string(i / 5 * 50) + "; }";
        source += "}";
    }
    return source + "}";
}

void MeasurePages() {
    Application application(TenPages());
    MeasureSettled("500 controls on ten pages open", 1, [&](int) { application.Start(); });
    MeasureSettled("a page is turned", 50, [&](int round) {
        application.Run("tabs.Value = " + std::to_string((round + 1) % 10) + ";");
    });
}

void MeasureField(const std::string& kind, const std::string& more) {
    Application application(kind + " field { Width = 300; Height = 40; " + more + " }");
    application.Start();
    MeasureSettled("a key in a " + kind, 200,
                   [&](int round) { application.Key(round % 2 ? int(plat::VK_BACK) : '1'); });
}

void MeasureList(const std::string& kind, const std::string& item, int count) {
    std::string rows = "var rows = csv (Title) {\n";
    for (int i = 0; i < count; i++) rows += "Line " + std::to_string(i) + "\n";
    Application application(kind + " list { Height = 300; " + item + " items[]; }");
    application.Start();
    const auto measure = [&](const std::string& what, const std::string& statements) {
        MeasureSettled(kind + ", " + std::to_string(count) + " items: " + what, 1,
                       [&](int) { application.Run(statements); });
    };
    measure("filled", rows + "}; list.items << rows;");
    application.Run("list.Value = list.items.length - 1;");
    MeasureSettled(kind + ", " + std::to_string(count) + " items: an arrow key", 100,
                   [&](int) { application.Key(plat::VK_UP); });
    measure("deleted", "list.items.Truncate();");
    application.Run("list.items.Insert(1); list.Value = 0;");
    measure("filled while one is selected", rows + "}; list.items << rows;");
}

void MeasureBackground() {
    std::string drawing = "var d = xml <<- <svg>";
    for (int i = 0; i < 1000; i++)
        drawing += "<circle r='9' fill='red' stroke='navy' cx='" + std::to_string(i % 20 * 24) + "' cy='" +
                   std::to_string(i / 20 * 24) + "'/>";
    Application application("Label last { Y = 1200; Width = 9; Height = 9; }");
    application.Start();
    const auto measure = [&](const std::string& what) {
        MeasureSettled("a repaint " + what, 100, [&](int) { application.Form().Repaint(); });
        MeasureSettled("a scroll step " + what, 30, [&](int round) {
            application.Form().DoScroll(true, OzrContainer::ScrollStep::To, round * 10);
        });
    };
    measure("without a background");
    application.Run(drawing + "</svg> ->>; BgPattern = d;");
    measure("before 1,000 shapes");
}

void MeasurePrinting() {
    Application application(
        "Label cells[500] { Width = 90; Height = 20; Border = true; Value = \"A caption\"; }");
    application.Start();
    SvgExportHook hook({});
    MeasureSettled("the image of 500 labels", 5, [&](int) { WriteFormImage(hook, application.Form()); });

    std::string text;
    while (text.size() < 1'000'000) text += "Words of all lengths fill line after line. ";
    const TypesetStyleRun run{{.face = "Gothic"}, 0};
    MeasureSettled("1 MB of text set into pages", 1, [&](int) {
        for (PageSetter setter(text, {&run, 1}, {.right = 600, .bottom = 900}); !setter.IsDone();)
            setter.LayoutPage();
    });
}

} // namespace

int main(int count, char** words) {
    qputenv("QT_ENABLE_HIGHDPI_SCALING", "0");
    QApplication application(count, words);
    MeasureField("TextBox", "");
    MeasureField("EditBox", "");
    MeasureField("MaskEdit", "Mask = \"000-0000\";");
    MeasureField("NumberEdit", "Format = \"9,990.0\";");
    MeasureField("DateEdit", "");
    MeasurePages();
    MeasureBackground();
    MeasurePrinting();
    for (const int items : {1'000, 10'000}) {
        MeasureList("ListBox", "ListItem", items);
        MeasureList("PulldownList", "PulldownItem", items);
    }
    return 0;
}
