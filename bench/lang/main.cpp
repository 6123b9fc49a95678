// How long scripts of extreme shapes take to compile: run the release build.
#include "bench/measure.h"
#include "engine/lang/ozr_compiler.h"

namespace {

class PlainHost : public CompilerHost {
public:
    uint16_t ApiWord() const override { return 0; }
    bool HasClassKeywords() const override { return true; }
    OzrData Constant(std::string_view) const override { return {}; }
    const OzrLiteralTypeEntry* LiteralType(std::string_view) const override { return nullptr; }
};

std::string Repeat(std::string_view text, int times) {
    std::string out;
    while (times-- > 0) out += text;
    return out;
}

std::string Application() {
    constexpr size_t size = size_t(1) << 20;
    std::string text;
    for (int i = 0; text.size() < size; ++i) {
        const std::string n = std::to_string(i);
        text +=
            "function handler" + n + "(ev, arg) {\n  var total" + n +
            " = 0;\n  for (var i = 0; i < 10; i++) {\n    if (ev.code == i && arg.items[i] != null) total" +
            n + " += arg.price * 1.08;\n    else print(\"none\", i);\n  }\n  Button b" + n +
            " { width = 10; text = \"abc\"; }\n  return total" + n + ";\n}\n";
    }
    return text;
}

void Compile(const std::string& name, const std::string& text) {
    Measure(name + ", " + std::to_string(text.size()) + " bytes", 5, [&] {
        PlainHost host;
        OzrData code;
        OzrCompiler compiler(host);
        if (!compiler.Compile(code, "u", "r", text)) std::printf("error %d: ", compiler.Error()->code);
    });
}

} // namespace

int main() {
    Compile("application", Application());
    Compile("\"a\" + \"b\" + ..., 10,000 terms", "x = \"a\"" + Repeat(" + \"b\"", 10000) + ";");
    Compile("a + b + ...", "x = a" + Repeat(" + b", 250000) + ";");
    Compile("a = a = ...", "x = " + Repeat("a = ", 250000) + "1;");
    Compile("f(1)(1)(1)...", "x = f" + Repeat("(1)", 300000) + ";");
    Compile("f(1, 1, 1, ...)", "f(1" + Repeat(", 1", 300000) + ");");
    Compile("x = a ? b : c ? d : e; ...", Repeat("x = a ? b : c ? d : e;", 40000));
    Compile("900 blocks around one", Repeat("{", 900) + Repeat("a;", 500000) + Repeat("}", 900));
    Compile("900 functions around one",
            Repeat("function f() {", 900) + Repeat("a;", 500000) + Repeat("}", 900));
    Compile("900 switches around one",
            Repeat("switch (a) { case 1:", 900) + Repeat("a;", 500000) + Repeat("}", 900));
}
