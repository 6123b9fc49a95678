#include "platform/base/system/library.h"
#include "platform/base/system/msg_queue.h"
#include "platform/base/system/process.h"
#include "platform/base/system/stop_signal.h"

#include <dlfcn.h>
#include <functional>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <future>
#include <system_error>
#include <thread>

using namespace std::chrono_literals;
using plat::MsgQueue;
using plat::Process;

namespace {

std::string ReadAllOutput(Process& process) {
    std::string all;
    while (const std::optional<std::string> piece = process.ReadOutput()) all += *piece;
    return all;
}

// Queues are known to all processes, and several of them may be running these tests.
std::string OwnName() {
    return "test " + std::to_string(getpid());
}

int CodeOf(const std::function<void()>& call) {
    try {
        call();
    } catch (const std::system_error& error) {
        return error.code().value();
    }
    return 0;
}

} // namespace

TEST(Process, HandsArgumentsOverAsTheyAreAndCapturesBothOutputs) {
    const auto process =
        Process::Start("sh", {"-c", "pwd; printf '%s|' \"$@\" >&2; exit 3", "sh", "a b", "$(id); *", ""},
                       {.folder = "/usr", .capturesOutput = true});
    ASSERT_TRUE(process);
    EXPECT_EQ(ReadAllOutput(*process), "/usr\na b|$(id); *||");
    EXPECT_EQ(process->WaitForExit(60s), 3);
}

TEST(Process, TellsMissingProgramsAndEndsRunningOnes) {
    int error = 0;
    EXPECT_FALSE(Process::Start("/none/such", {}, {}, &error));
    EXPECT_EQ(error, ENOENT);
    const auto process = Process::Start("sleep", {"100"});
    ASSERT_TRUE(process);
    plat::StopSignal stop;
    stop.Set();
    EXPECT_EQ(process->WaitForExit(std::nullopt, &stop), std::nullopt);
    process->Terminate();
    EXPECT_EQ(process->WaitForExit(60s), 128 + SIGKILL);
}

TEST(Library, FindsNamesInLibrariesGivenByFileName) {
    std::string whyNot;
    EXPECT_FALSE(plat::Library::Load("libm.so.6", &whyNot));
    EXPECT_NE(whyNot, "");
    EXPECT_FALSE(plat::Library::Load("/none/such.so", &whyNot));
    Dl_info loaded;
    ASSERT_NE(dladdr(reinterpret_cast<void*>(&getpid), &loaded), 0);
    const auto library = plat::Library::Load(loaded.dli_fname, &whyNot);
    ASSERT_TRUE(library) << whyNot;
    EXPECT_EQ(library->Find<pid_t()>("getpid")(), getpid());
    EXPECT_EQ(library->Find<void()>("no_such_name"), nullptr);
}

TEST(MsgQueue, KeepsMessagesApartWhicheverSideComesFirst) {
    for (const bool readerFirst : {true, false}) {
        auto first = MsgQueue::Open(OwnName(), readerFirst), second = MsgQueue::Open(OwnName(), !readerFirst);
        ASSERT_TRUE(first && second);
        const auto reader = readerFirst ? first : second, writer = readerFirst ? second : first;
        first = second = nullptr;
        const std::string longest(MsgQueue::longestMessage, 'x');
        std::thread writing([writer = writer] {
            for (int i = 0; i < 1000; ++i) writer->Write(std::string(MsgQueue::longestMessage, 'x'));
            writer->Write("end");
        });
        for (int i = 0; i < 1000; ++i) ASSERT_EQ(reader->Read(), longest);
        EXPECT_EQ(reader->Read(), "end");
        writing.join();
    }
}

TEST(MsgQueue, EndsWhenThePartnerGoesOrTheSignalComes) {
    plat::StopSignal stop;
    const auto reader = MsgQueue::Open(OwnName(), true);
    auto waiting = std::async(std::launch::async, [&] { return CodeOf([&] { reader->Read(&stop); }); });
    stop.Set();
    EXPECT_EQ(waiting.get(), ECANCELED);

    auto writer = MsgQueue::Open(OwnName(), false);
    writer->Write("last words");
    EXPECT_EQ(CodeOf([&] { writer->Write(std::string(MsgQueue::longestMessage + 1, 'x')); }), EMSGSIZE);
    writer = nullptr;
    EXPECT_EQ(reader->Read(), "last words");
    EXPECT_EQ(CodeOf([&] { reader->Read(); }), EPIPE);
}

// It has not been asked whether it can cope with high numbers.
TEST(Process, StartsWithTheUsualFileLimit) {
    rlimit before{}, raised{};
    getrlimit(RLIMIT_NOFILE, &before);
    const rlimit low{std::min<rlim_t>(before.rlim_max, 200), before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &low);
    plat::RaiseFileLimit();
    getrlimit(RLIMIT_NOFILE, &raised);
    EXPECT_EQ(raised.rlim_cur, before.rlim_max);
    const auto process = plat::Process::Start("/bin/sh", {"-c", "sleep 0.2; [ $(ulimit -n) = 200 ]"}, {});
    ASSERT_TRUE(process);
    EXPECT_EQ(process->WaitForExit(), 0);
    setrlimit(RLIMIT_NOFILE, &before);
}
