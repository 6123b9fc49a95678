#include "designer/debug/link/runtime_output.h"

#include <cstdio>

RuntimeOutput::RuntimeOutput(std::shared_ptr<plat::Process> process)
    : process_(std::move(process)), beginning_(std::async(std::launch::async, [this] { return PassOn(); })) {}

std::string RuntimeOutput::PassOn() {
    constexpr size_t mostKept = 4096;
    std::string beginning;
    while (const auto piece = process_->ReadOutput(&stop_)) {
        std::fwrite(piece->data(), 1, piece->size(), stderr);
        beginning.append(*piece, 0, mostKept - beginning.size());
    }
    return beginning;
}

std::string RuntimeOutput::TakeBeginning() {
    using namespace std::chrono_literals;
    beginning_.wait_for(500ms); // a program that it has started may go on, and hold the pipe
    stop_.Set();
    return beginning_.get();
}
