// How long the designer takes to understand a script, to change one and to know a project's classes.
#include "designer/script/text/script_source.h"
#include "engine/lang/class_manager_host.h"
#include "engine/vm/code/compiled_script.h"
#include "platform/ui/window/host.h"
#include "tests/script/script_fixture.h"

#include <QApplication>

namespace {

void Measure(const char* name, int rounds, const std::function<void(int)>& work) {
    double best = 1e9;
    for (int round = 0; round < rounds; round++) {
        const auto start = std::chrono::steady_clock::now();
        work(round);
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count());
    }
    std::printf("%-44s %8.2f ms\n", name, best);
}

std::string FormWith(int controls) {
    std::string text = "Form F {\r\n\tWidth = 800;\r\n\tHeight = 600;\r\n";
    for (int i = 0; i < controls; i++)
        text += "\tButton b" + std::to_string(i) + " {\r\n\t\tX = " + std::to_string(i % 20 * 40) +
                ";\r\n\t\tY = " + std::to_string(i / 20 * 24) +
                ";\r\n\t\tWidth = 38;\r\n\t\tHeight = 22;\r\n\t\tTitle = \"Go\";\r\n"
                "\t\tFunction OnTouch(e) { if (X > 3) Title = Title + \"!\"; }\r\n\t}\r\n";
    return text + "}\r\n";
}

} // namespace

int main(int count, char** words) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(count, words);
    Measure("the first class model", 1, [](int) { OzrClassManagerP::BuiltIn({}); });
    Measure("a class model of another target", 1,
            [](int) { OzrClassManagerP::BuiltIn({.apiWord = 0x4122}); });

    const OzrClassManagerD classes({});
    const std::string large = FormWith(6400);
    ClassManagerHost host(classes);
    std::printf("a script of %zu bytes\n", large.size());
    Measure("  parsed", 9, [&](int) { OzrScriptDocument(classes, large); });
    Measure("  compiled", 9, [&](int) { CompileText(host, large, {}); });

    OpenScript open(FormWith(500));
    const plat::HWND window = plat::CreateHost(nullptr);
    open.script.SetDesignWindow(window);
    std::puts("a form of 500 controls");
    Measure("  run", 5, [&](int) { open.script.Unload(), open.script.FollowEditor(); });
    Measure("  one property set", 19, [&](int round) {
        open.Set({"F", "b250"}, "X", std::to_string(round));
    });
    open.script.SetSelection(open.script.GetTreeChildren(open.Object({"F"})));
    Measure("  one property of all set", 5,
            [&](int round) { open.script.SetSelectionProperty("X", {std::to_string(round)}); });
    Measure("  one property added to all", 1,
            [&](int) { open.script.SetSelectionProperty("Active", {"0"}); });
    open.script.SetDesignWindow({});
    plat::DestroyWindow(window);
    std::fputs(open.output.text.c_str(), stderr);
    return open.output.text.empty() ? 0 : 1;
}
