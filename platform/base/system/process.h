// Other programs, started without a shell: no text in an argument can become a command.
#pragma once

#include "platform/base/files/descriptor.h"

#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace plat {

class Process {
public:
    struct Options {
        std::string folder;          // working folder; this program's own when empty
        bool capturesOutput = false; // standard output and error, together, go to ReadOutput
    };

    // A program name without "/" is sought in the search path. Null when it cannot be started; the code says
    // why.
    static std::shared_ptr<Process> Start(const std::string& program,
                                          const std::vector<std::string>& arguments, const Options& options,
                                          int* error = nullptr);
    static std::shared_ptr<Process> Start(const std::string& program,
                                          const std::vector<std::string>& arguments) {
        return Start(program, arguments, Options());
    }

    // A process that still runs is left running.
    ~Process();
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;

    // No value while it runs. A process that a signal ended has the code 128 + signal, as in a shell.
    std::optional<int> ExitCode();
    std::optional<int> WaitForExit(std::optional<std::chrono::milliseconds> time = std::nullopt,
                                   const StopSignal* signal = nullptr);
    void Terminate();

    // The next piece of captured output; no value at its end or when the signal came.
    std::optional<std::string> ReadOutput(const StopSignal* signal = nullptr);

private:
    Process(int id, Descriptor output);

    std::mutex lock_;
    int id_;
    std::optional<int> exitCode_;
    Descriptor ended_; // readable when the process has ended
    Descriptor output_;
};

// This program may open as many files as the system allows. The usual limit is for programs that cannot cope
// with high numbers, so those that it starts keep it.
void RaiseFileLimit();
void KeepUsualFileLimit(int process = 0); // 0: the running one

// The folder of the running program, without a "/" at its end.
std::string ProgramFolder();

} // namespace plat
