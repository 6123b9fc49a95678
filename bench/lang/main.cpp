// How long scripts of extreme shapes take to compile: run the release build.
#include "engine/lang/ozr_compiler.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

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

void Measure(const char* name, const std::string& text) {
    constexpr int rounds = 5;
    PlainHost host;
    OzrData code;
    double best = 1e9;
    for (int round = 0; round < rounds; ++round) {
        const auto start = std::chrono::steady_clock::now();
        OzrCompiler compiler(host);
        if (!compiler.Compile(code, "u", "r", text)) std::printf("error %d: ", compiler.Error()->code);
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count());
    }
    std::printf("%-36s %8zu bytes %8.2f ms\n", name, text.size(), best);
}

} // namespace

int main() {
    Measure("application", Application());
    Measure("\"a\" + \"b\" + ..., 10,000 terms", "x = \"a\"" + Repeat(" + \"b\"", 10000) + ";");
    Measure("a + b + ...", "x = a" + Repeat(" + b", 250000) + ";");
    Measure("a = a = ...", "x = " + Repeat("a = ", 250000) + "1;");
    Measure("f(1)(1)(1)...", "x = f" + Repeat("(1)", 300000) + ";");
    Measure("f(1, 1, 1, ...)", "f(1" + Repeat(", 1", 300000) + ");");
    Measure("x = a ? b : c ? d : e; ...", Repeat("x = a ? b : c ? d : e;", 40000));
    Measure("900 blocks around one", Repeat("{", 900) + Repeat("a;", 500000) + Repeat("}", 900));
    Measure("900 functions around one",
            Repeat("function f() {", 900) + Repeat("a;", 500000) + Repeat("}", 900));
    Measure("900 switches around one",
            Repeat("switch (a) { case 1:", 900) + Repeat("a;", 500000) + Repeat("}", 900));
}
