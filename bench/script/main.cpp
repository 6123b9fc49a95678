// How long the designer takes to understand a script, to change one and to know a project's classes.
#include "bench/measure.h"
#include "designer/script/text/script_source.h"
#include "engine/lang/class_manager_host.h"
#include "engine/vm/code/compiled_script.h"
#include "platform/ui/window/host.h"
#include "tests/script/script_fixture.h"

#include <QApplication>

namespace {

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
    Measure("the first class model", 1, [] { OzrClassManagerP::BuiltIn({}); });
    Measure("a class model of another target", 1, [] { OzrClassManagerP::BuiltIn({.apiWord = 0x4122}); });

    const OzrClassManagerD classes({});
    const std::string large = FormWith(6400);
    ClassManagerHost host(classes);
    std::printf("a script of %zu bytes\n", large.size());
    Measure("  parsed", 9, [&] { OzrScriptDocument(classes, large); });
    Measure("  compiled", 9, [&] { CompileText(host, large, {}); });

    OpenScript open(FormWith(500));
    const plat::HWND window = plat::CreateHost(nullptr);
    open.script.SetDesignWindow(window);
    std::puts("a form of 500 controls");
    Measure("  run", 5, [&] { open.script.Unload(), open.script.FollowEditor(); });
    int x = 0;
    Measure("  one property set", 19, [&] { open.Set({"F", "b250"}, "Y", std::to_string(++x)); });
    Measure("  one that the script reads", 19, [&] { open.Set({"F", "b250"}, "X", std::to_string(++x)); });
    open.script.Selection().Set(open.script.GetTreeChildren(open.Object({"F"})));
    Measure("  one property of all set", 5,
            [&] { open.script.SetSelectionProperty("X", {std::to_string(++x)}); });
    Measure("  one property added to all", 1, [&] { open.script.SetSelectionProperty("Active", {"0"}); });
    open.script.SetDesignWindow({});
    plat::DestroyWindow(window);
    std::fputs(open.output.text.c_str(), stderr);
    return open.output.text.empty() ? 0 : 1;
}
