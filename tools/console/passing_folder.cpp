#include "tools/console/passing_folder.h"

#include "platform/base/files/descriptor.h"
#include "platform/base/system/stop_signal.h"

#include <fcntl.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <filesystem>

namespace {

constexpr int endSignals[] = {SIGINT, SIGTERM, SIGHUP, SIGPIPE};

plat::StopSignal& Wakener() {
    static plat::StopSignal signal;
    return signal;
}

std::atomic<int> signalThatCame = 0;

void OnSignal(int number) {
    const int before = errno;
    signalThatCame = number;
    Wakener().Set();
    errno = before;
}

void Replace(void (*handler)(int), void (*by)(int)) {
    for (const int number : endSignals) {
        struct sigaction action{};
        sigaction(number, nullptr, &action);
        if (action.sa_handler != handler) continue;
        action.sa_handler = by;
        action.sa_flags = SA_RESTART;
        sigaction(number, &action, nullptr);
    }
}

void EndBy(int number) {
    sigset_t itself;
    sigemptyset(&itself);
    sigaddset(&itself, number);
    pthread_sigmask(SIG_UNBLOCK, &itself, nullptr);
    std::signal(number, SIG_DFL);
    std::raise(number);
}

} // namespace

PassingFolder::PassingFolder() : thread_([this] { AwaitSignal(); }) {
    Replace(SIG_DFL, OnSignal);
}

PassingFolder::~PassingFolder() {
    Remove();
    Replace(OnSignal, SIG_DFL);
    Wakener().Set();
}

bool PassingFolder::IsEnding() {
    return signalThatCame != 0;
}

void PassingFolder::AwaitSignal() {
    while (!Wakener().WaitFor(std::chrono::hours(1))) continue;
    if (signalThatCame == 0) return Wakener().Reset();
    Remove();
    EndBy(signalThatCame);
}

// A script that goes on could fill the folder as quickly as it is emptied, so a file takes its place
// meanwhile.
void PassingFolder::Remove() {
    std::call_once(isRemoved_, [this] {
        const std::string aside = Name() + "~";
        std::error_code ignored;
        bool isBarred = false;
        for (int tries = 0; tries < 100 && !isBarred; tries++) {
            std::filesystem::rename(Name(), aside, ignored);
            isBarred = bool(plat::Descriptor(open(Name().c_str(), O_CREAT | O_EXCL | O_CLOEXEC, 0600)));
            for (int more = 0; more < 10 && std::filesystem::exists(aside, ignored); more++)
                std::filesystem::remove_all(aside, ignored);
        }
        unlink(Name().c_str());
    });
}
