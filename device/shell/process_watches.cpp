#include "device/shell/process_watches.h"

#include "engine/display/input/input_events.h"

using namespace std::chrono_literals;

ProcessWatches::ProcessWatches() {
    clock_.setInterval(100ms);
    clock_.callOnTimeout([this] { WatchProcesses(); });
}

void ProcessWatches::Add(std::unique_ptr<ShellWatch> watch) {
    watches_.push_back(std::move(watch));
    if (!clock_.isActive()) clock_.start();
}

void ProcessWatches::WatchProcesses() {
    constexpr int endProcess = 21;
    std::erase_if(watches_, [](const std::unique_ptr<ShellWatch>& watch) {
        const std::optional<int> code = watch->process->ExitCode();
        if (!code) return false;
        NodeRef<OzrEventObject> event = NewEventFor(*watch->object, endProcess);
        AddEventValue(event, "processId", watch->watch);
        AddEventValue(event, "exitCode", *code);
        PostEventObject(std::move(event));
        return true;
    });
    if (watches_.empty()) clock_.stop();
}
