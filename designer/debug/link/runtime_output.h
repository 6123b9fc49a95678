// What a runtime prints. It goes on to the designer's console; the beginning stays, for a runtime that ends
// before it can tell anything itself.
#pragma once

#include "platform/base/system/process.h"
#include "platform/base/system/stop_signal.h"

#include <future>

class RuntimeOutput {
public:
    explicit RuntimeOutput(std::shared_ptr<plat::Process> process);
    ~RuntimeOutput() { stop_.Set(); }

    std::string TakeBeginning(); // once, when the runtime has ended

private:
    std::string PassOn();

    const std::shared_ptr<plat::Process> process_;
    plat::StopSignal stop_;
    std::future<std::string> beginning_; // last: it uses the others until it is there
};
