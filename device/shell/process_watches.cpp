#include "device/shell/process_watches.h"

#include "engine/display/input/input_events.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/system/users_work.h"

using namespace std::chrono_literals;

ProcessWatches::ProcessWatches() {
    clock_.setInterval(100ms);
    clock_.callOnTimeout([this] { WatchProcesses(); });
}

void ProcessWatches::Add(std::unique_ptr<ShellWatch> watch) {
    watches_.push_back(std::move(watch));
    if (!clock_.isActive()) clock_.start();
}

// While a script runs, the event could not be handled anyway: it is made as soon as the lock is free.
void ProcessWatches::WatchProcesses() {
    constexpr int endProcess = 21;
    const plat::UsersWork work(false);
    std::erase_if(watches_, [](const std::unique_ptr<ShellWatch>& watch) {
        const std::optional<int> code = watch->process->ExitCode();
        OzrContext& context = ContextOf(*watch->object);
        if (!code || !context.Lock(5ms)) return false;
        NodeRef<OzrEventObject> event = NewEventFor(*watch->object, endProcess);
        AddEventValue(event, "processId", watch->watch);
        AddEventValue(event, "exitCode", *code);
        PostEventObject(std::move(event));
        context.Unlock();
        return true;
    });
    if (watches_.empty()) clock_.stop();
}
