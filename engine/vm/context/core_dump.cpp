#include "engine/vm/context/core_dump.h"

#include "engine/core/value/ozr_errors.h"
#include "engine/text/ignore_case.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/files.h"
#include "platform/base/system/clock.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <future>

namespace {

using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

std::string DumpFolder(const std::string& workFolder) {
    if (!workFolder.empty()) return workFolder;
    const char* state = std::getenv("XDG_STATE_HOME");
    const char* home = std::getenv("HOME");
    if (state && *state) return std::string(state) + "/yoxbrowser";
    return home && *home ? std::string(home) + "/.local/state/yoxbrowser" : std::string();
}

// The dump holds what the user typed, so nobody else may read it.
File CreatePrivately(const std::string& name) {
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(name).parent_path(), error);
    unlink(name.c_str());
    const int descriptor = open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, 0600);
    return {descriptor < 0 ? nullptr : fdopen(descriptor, "w"), std::fclose};
}

// What is still in a buffer may not fit on the disk.
bool CloseWhole(File file) {
    const bool isWhole = !std::ferror(file.get());
    return std::fclose(file.release()) == 0 && isWhole;
}

std::string HostText(const OzrContext& context, int number) {
    OzrData value;
    context.GetHostValue(number, value);
    return value.GetText();
}

double HostNumber(const OzrContext& context, int number) {
    OzrData value;
    context.GetHostValue(number, value);
    return value.ToDouble();
}

void WriteHead(std::FILE* file, OzrContext& context, const std::string& name) {
    const plat::CalendarTime now = plat::ToLocalTime(plat::UnixTime());
    std::fprintf(file, "yoxbrowser CORE DUMP - %4.4d/%2.2d/%2.2d %2.2d:%2.2d %2.2d -\n", now.year, now.month,
                 now.day, now.hour, now.minute, now.second);
    std::fprintf(file, "core:\t\t\t%s\nmessage:\t\t%s\n\n-- version --\n", name.c_str(),
                 context.Errors().GetErrorText().c_str());
    const int language = LanguageId::OfUser();
    std::fprintf(file, "os:\t\t\t\t%s\nos version:\t\t%2.4f\n", HostText(context, HostValue::System).c_str(),
                 HostNumber(context, HostValue::SystemVersion));
    std::fprintf(file, "system lang id\t%d\nuser lang id\t%d\ncurrent lang\t%s\n", language, language,
                 context.Language().Code().c_str());
    std::fprintf(file, "host name:\t\t%s\nagent:\t\t\t%s\nagent version:\t%2.4f\n",
                 HostText(context, HostValue::HostName).c_str(), HostText(context, HostValue::Client).c_str(),
                 HostNumber(context, HostValue::ClientVersion));
    std::fprintf(file, "ozr version:\t%2.4f\ncommand line:\t%s\n\n", OzrContext::GetApiVersion(),
                 CommandLineForDump(plat::ReadFile("/proc/self/cmdline").value_or("")).c_str());
}

void WriteState(std::FILE* file, OzrContext& context) {
    context.Classes().DumpClassMap(file);
    std::fputs("-- event --\n", file);
    context.Events().Dump(file);
    std::fputs("\n-- object --\n", file);
    context.Objects().DumpNodes(file);
    std::fputs("\n-- stack --\n", file);
    if (context.Vm()) context.Machine().DumpFrames(file);
    std::fputs("\n", file);
}

// A script may change the objects at any time, so it stands still meanwhile. False: it comes neither to a
// statement's end nor to a call that waits for something, where its lock is free; or the writing failed.
bool WhileScriptStands(OzrContext& context, const std::function<void()>& write) {
    using Clock = std::chrono::steady_clock;
    constexpr auto patience = std::chrono::seconds(5);
    constexpr auto glance = std::chrono::milliseconds(20);
    struct Turn {
        std::atomic<bool> isTaken{false};
        std::promise<bool> isWhole;
    };
    const auto turn = std::make_shared<Turn>();
    auto isWhole = turn->isWhole.get_future();
    const auto take = [turn, &write] {
        if (turn->isTaken.exchange(true)) return;
        try {
            write();
            turn->isWhole.set_value(true);
        } catch (const std::exception&) {
            turn->isWhole.set_value(false);
        }
    };
    if (context.IsOnVmThread()) return take(), isWhole.get();
    if (context.Vm()) context.Vm()->RunAtStatementEnd(take);
    for (const auto end = Clock::now() + patience; Clock::now() < end;) {
        if (context.Lock(glance)) {
            take();
            context.Unlock();
        }
        if (isWhole.wait_for(glance) == std::future_status::ready) return isWhole.get();
    }
    return turn->isTaken.exchange(true) && isWhole.get();
}

} // namespace

// Switches are known by their first letters, in any case; other switches may stand before the value.
std::string CommandLineForDump(std::string_view words) {
    std::string line;
    bool isSecretNext = false;
    while (!words.empty()) {
        const std::string_view word = words.substr(0, words.find('\0'));
        words.remove_prefix(std::min(word.size() + 1, words.size()));
        const bool isSwitch = word.starts_with('-') || word.starts_with('/');
        if (isSwitch || !std::exchange(isSecretNext, false))
            line.append(line.empty() ? "" : " ").append(word);
        if (isSwitch && EqualsIgnoreCaseN(word.substr(1), "user", 4)) isSecretNext = true;
    }
    return line;
}

void CoreDump::Write() {
    if (context_.IsPreview()) return;
    const OzrErrorReporter::Guard keepsError(context_.Errors());
    const std::string folder = DumpFolder(context_.GetWorkFolder());
    const std::string name = folder + "/yoxbrowser.core";
    File file = folder.empty() ? File(nullptr, std::fclose) : CreatePrivately(name);
    if (!file) return;
    {
        const std::lock_guard guard(mutex_);
        path_ = name;
        isNew_ = true;
    }
    File stream(sink ? sink(file.get()) : nullptr, std::fclose);
    std::FILE* text = stream ? stream.get() : file.get();
    WriteHead(text, context_, name);
    const bool isWhole = WhileScriptStands(context_, [&] { WriteState(text, context_); });
    std::fputs(isWhole ? "dump end\n" : "dump error\n", text);
    const bool isTextKept = !stream || CloseWhole(std::move(stream));
    if (CloseWhole(std::move(file)) && isTextKept) return;
    // On a full disk half a dump tells nothing, and takes what room is left.
    const std::lock_guard guard(mutex_);
    unlink(name.c_str());
    path_.clear();
    isNew_ = false;
}

void CoreDump::OfEndingError() {
    {
        const std::lock_guard guard(mutex_);
        if (!sink || context_.HasDebugger() || isNew_) return;
    }
    const OzrContext::Locked locked(context_);
    Write();
}

std::string CoreDump::Path() const {
    const std::lock_guard guard(mutex_);
    return path_;
}

std::string CoreDump::TakeNotice() {
    const std::lock_guard guard(mutex_);
    if (!std::exchange(isNew_, false) || context_.IsPreview()) return {};
    return context_.Messages().Format("OZR", OzrErrors::CoreDumpWritten, {plat::NarrowName(path_)});
}
