#include "engine/classes/system/system_package.h"
#include "engine/lang/class_manager_host.h"
#include "engine/lang/code_dump.h"
#include "engine/vm/code/compiled_script.h"
#include "tests/fuzz/fuzzer.h"
#include "tools/console/console_shell.h"

using namespace std::chrono_literals;

namespace {

const FuzzCase::Texts scripts = {
    R"(function f(a, b) { if (a < 1) return b; else return a * 2 + b % 3; } print(f(4, 0.5), f("1", null));)",
    R"(var a = new Array(); a[0] = "x"; a["k"] = 2; for (var k in a) { print(k, a[k]); } print(a.length);)",
    R"(try { var o = null; o.x = 1; } catch (e) { print(e.code, e.message); } print(1 / 0);)",
    R"(var n = 2; switch (n) { case 1: n++; break; case 2: n -= 1; default: print(n > 0 ? "a" : "b"); })",
    R"(Number a = 1; Number b; b.Value &= a.Value * 2; a.Value = 4; print(b.Value); a.Delete();)",
    R"(Record r[2] { String s = "x"; Number n = 3; function g() { return s + n; } } print(r[1].g());)",
    R"(Record r { function OnGo(e) { print(e.From.Name); Delete(); } } r.PostEvent(5001, "Go");)",
    R"(var s = new String("abc"); print(s.substring(1, 2), s.split("b")[0], mid("abc", 1, 1), str(1.5, "0.0"));)",
    R"(var d = new Date(2020, 1, 29); print(d + 1, year(d), Math.pow(2, 3), round(2.55, 1));)",
    R"(Record row[3] { Record n, sum; sum &= n * 2; } row[1].n = 5; row.Insert(); print(row[1].sum);)",
    R"(var i = 0; while (i < 3) { i++; if (i == 2) continue; print(i); })"};
const FuzzCase::Texts pieces = {"(",
                                ")",
                                "{",
                                "}",
                                "[",
                                "]",
                                ";",
                                ",",
                                ".",
                                "\"",
                                "/*",
                                "//.",
                                "^.",
                                "-",
                                "!",
                                "+",
                                "++",
                                "=",
                                "&=",
                                "<<",
                                "0",
                                "-1",
                                "1e308",
                                "2147483648",
                                "\x81",
                                "null",
                                "this",
                                "[0]",
                                "()",
                                ".Value",
                                "new ",
                                "var ",
                                "return;",
                                "break;",
                                "continue;",
                                "throw 1;",
                                "this.Delete();",
                                "function h() {}",
                                "Number z;",
                                "try {} catch (x) {}"};

// The language's own classes, without a loader: nothing here reaches a file, a server or a program.
constexpr const OzrPackageEntry* packages[] = {&systemPackage, &plainRootPackage};

OzrClassManager Classes() {
    return OzrClassManager(OzrClassCatalog::Get(Edition::Run, 0, packages));
}

CompiledScript Compile(const std::string& source) {
    OzrClassManager classes = Classes();
    ClassManagerHost host(classes);
    return CompileFile(host, source, {});
}

// An error lies within the text, and code can be read back.
bool CompilesOrSaysWhere(const std::string& source) {
    const CompiledScript script = Compile(source);
    if (script.error) return script.error->position.offset <= std::ssize(script.text);
    BytecodeListing(script.code);
    return true;
}

// What the compiler accepts, the machine brings to an end, if need be by the time limit.
bool EndsInOrder(const std::string& source) {
    if (Compile(source).error) return true; // starting a machine is slow under the sanitizers
    OzrClassManager classes = Classes();
    ConsoleShell shell;
    OzrContext context(shell, classes);
    context.printOutput = [](std::string_view) {};
    shell.context = &context;
    shell.onError = [](const ShellError&) {};
    const auto run = context.RunFile(source, {.url = "fuzz", .resourceId = {}}, 100ms);
    shell.WaitForRun(*run);
    context.StopVm();
    return run->GetState() != OzrRun::State::DidNotCompile;
}

} // namespace

std::vector<FuzzCase> FuzzCases() {
    return {{"compiler", scripts, pieces, CompilesOrSaysWhere},
            {"machine", scripts, pieces, EndsInOrder, 1'000}};
}
