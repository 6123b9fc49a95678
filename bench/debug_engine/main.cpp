// What a breakpoint elsewhere, and stepping over, cost the programs of bench/scripts.
#include "bench/measure.h"
#include "engine/classes/packages.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/files/files.h"
#include "tests/places.h"

#include <cmath>
#include <filesystem>

namespace {

enum Watching { Nobody, Debugger, Breakpoint, StepOver };

class SilentShell : public OzrShell {
    bool PostShellMessage(std::unique_ptr<ShellMessage>) override { return true; }
};

// Its breakpoint is in the first bytes of the script "caller".
class Hooks : public DebugHooks {
public:
    Hooks(OzrContext& context, Watching watching) : context_(context), watching_(watching) {}

    void OnPrint(std::string_view) override {}
    void OnTrace(std::string_view) override {}
    void OnMessage(int, std::string_view) override {}
    void OnCompiled(const ScriptDebugInfo&) override {}
    void OnCreated(const OzrObject&, const SourcePosition&) override {}
    bool HasBreakpoints() const override { return watching_ >= Breakpoint; }
    bool IsBreakpoint(std::string_view id, int32_t) const override {
        return watching_ == StepOver && id == "caller";
    }
    void OnState(State state, const SourcePosition&) override {
        if (state != State::Running) context_.Vm()->Send(OzrVm::Command::StepOver);
    }

private:
    OzrContext& context_;
    Watching watching_;
};

// The program is the body of a function, which another script calls.
double Milliseconds(const std::string& program, Watching watching) {
    SilentShell shell;
    OzrClassManager classes(OzrClassCatalog::Get(Edition::Run, 0, AllPackages()));
    OzrContext context(shell, classes);
    Hooks hooks(context, watching);
    context.SetHooks(watching == Nobody ? nullptr : &hooks);
    const size_t classesEnd = program.starts_with("package") ? program.find("\n}") + 2 : 0;
    context.RunSource(program.substr(0, classesEnd) + "function Whole() {" + program.substr(classesEnd) + "}",
                      {"a", "program"});
    std::shared_ptr<OzrRun> run;
    const double time = BestTime(1, [&] {
        run = context.RunSource("Whole();", {"b", "caller"});
        run->WaitFor({});
    });
    context.StopVm();
    context.SetHooks(nullptr);
    return run->Error() ? NAN : time;
}

} // namespace

int main() {
    std::printf("%-10s %10s %10s %10s %10s\n", "ms", "alone", "debugger", "breakpoint", "step over");
    for (const auto& file : std::filesystem::directory_iterator(SourcePath("bench/scripts"))) {
        if (file.path().extension() != ".ozr") continue;
        const std::string program = plat::ReadFile(file.path()).value_or("");
        std::printf("%-10s", file.path().stem().c_str());
        for (const Watching watching : {Nobody, Debugger, Breakpoint, StepOver})
            std::printf(" %10.0f",
                        std::min(Milliseconds(program, watching), Milliseconds(program, watching)));
        std::puts("");
    }
}
