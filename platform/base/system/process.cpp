#include "platform/base/system/process.h"

#include "platform/base/system/stop_signal.h"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <filesystem>
#include <system_error>

namespace plat {

namespace {

// What the child starts with: no signal blocked or ignored, no input, and none of our open files.
class SpawnPlan {
public:
    SpawnPlan(const std::string& folder, int output) {
        posix_spawnattr_init(&attributes_);
        posix_spawn_file_actions_init(&actions_);
        sigset_t none, all;
        sigemptyset(&none);
        sigfillset(&all);
        posix_spawnattr_setsigmask(&attributes_, &none);
        posix_spawnattr_setsigdefault(&attributes_, &all);
        posix_spawnattr_setflags(&attributes_, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
        posix_spawn_file_actions_addopen(&actions_, 0, "/dev/null", O_RDONLY, 0);
        if (output >= 0) {
            posix_spawn_file_actions_adddup2(&actions_, output, 1);
            posix_spawn_file_actions_adddup2(&actions_, output, 2);
        }
        posix_spawn_file_actions_addclosefrom_np(&actions_, 3);
        if (!folder.empty()) posix_spawn_file_actions_addchdir_np(&actions_, folder.c_str());
    }
    ~SpawnPlan() {
        posix_spawn_file_actions_destroy(&actions_);
        posix_spawnattr_destroy(&attributes_);
    }
    SpawnPlan(const SpawnPlan&) = delete;
    SpawnPlan& operator=(const SpawnPlan&) = delete;

    int Start(const std::string& program, const std::vector<std::string>& arguments, pid_t& id) const {
        std::vector<char*> texts{const_cast<char*>(program.c_str())};
        for (const std::string& argument : arguments) texts.push_back(const_cast<char*>(argument.c_str()));
        texts.push_back(nullptr);
        return posix_spawnp(&id, program.c_str(), &actions_, &attributes_, texts.data(), environ);
    }

private:
    posix_spawnattr_t attributes_;
    posix_spawn_file_actions_t actions_;
};

// Processes that nobody watches any more; they are collected when the next one starts.
class Orphans {
public:
    void Add(pid_t id) {
        const std::lock_guard guard(lock_);
        ids_.push_back(id);
    }
    void Collect() {
        const std::lock_guard guard(lock_);
        std::erase_if(ids_, [](pid_t id) { return waitpid(id, nullptr, WNOHANG) != 0; });
    }

private:
    std::mutex lock_;
    std::vector<pid_t> ids_;
};

Orphans& GetOrphans() {
    static Orphans orphans;
    return orphans;
}

std::optional<rlimit> usualFileLimit; // none: it was not raised

} // namespace

void RaiseFileLimit() {
    rlimit limit{};
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0) return;
    usualFileLimit = limit;
    limit.rlim_cur = limit.rlim_max;
    setrlimit(RLIMIT_NOFILE, &limit);
}

void KeepUsualFileLimit(int process) {
    if (usualFileLimit) prlimit(process, RLIMIT_NOFILE, &*usualFileLimit, nullptr);
}

std::shared_ptr<Process> Process::Start(const std::string& program, const std::vector<std::string>& arguments,
                                        const Options& options, int* error) {
    GetOrphans().Collect();
    int ends[2] = {-1, -1};
    if (options.capturesOutput && pipe2(ends, O_CLOEXEC) != 0)
        throw std::system_error(errno, std::generic_category(), "pipe");
    Descriptor output(ends[0]);
    const Descriptor childEnd(ends[1]);
    pid_t id = 0;
    const int code = SpawnPlan(options.folder, childEnd.Get()).Start(program, arguments, id);
    if (error) *error = code;
    if (code == 0) KeepUsualFileLimit(id);
    return code == 0 ? std::shared_ptr<Process>(new Process(id, std::move(output))) : nullptr;
}

Process::Process(int id, Descriptor output)
    : id_(id), ended_(static_cast<int>(syscall(SYS_pidfd_open, id, 0))), output_(std::move(output)) {}

Process::~Process() {
    if (!ExitCode()) GetOrphans().Add(id_);
}

std::optional<int> Process::ExitCode() {
    const std::lock_guard guard(lock_);
    int status = 0;
    if (!exitCode_ && waitpid(id_, &status, WNOHANG) == id_)
        exitCode_ = WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
    return exitCode_;
}

std::optional<int> Process::WaitForExit(std::optional<std::chrono::milliseconds> time,
                                        const StopSignal* signal) {
    WaitFor(ended_.Get(), POLLIN, time, {signal});
    return ExitCode();
}

void Process::Terminate() {
    const std::lock_guard guard(lock_);
    // Once collected, the number may belong to somebody else.
    if (!exitCode_) kill(id_, SIGKILL);
}

std::optional<std::string> Process::ReadOutput(const StopSignal* signal) {
    if (!output_ || WaitFor(output_.Get(), POLLIN, std::nullopt, {signal}) != WaitResult::Ready)
        return std::nullopt;
    std::string piece(65536, '\0');
    ssize_t length;
    do length = read(output_.Get(), piece.data(), piece.size());
    while (length < 0 && errno == EINTR);
    if (length <= 0) return std::nullopt;
    piece.resize(static_cast<size_t>(length));
    return piece;
}

std::string ProgramFolder() {
    std::error_code ignored;
    return std::filesystem::read_symlink("/proc/self/exe", ignored).parent_path().string();
}

} // namespace plat
