#include "tools/console/console_program.h"

#include "engine/classes/errors/rtm_errors.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/io/plugins/ozr_plugin_loader.h"
#include "engine/lang/class_manager_host.h"
#include "engine/lang/code_dump.h"
#include "engine/net/loader/ozr_plain_resolver.h"
#include "engine/net/loader/package_loader.h"
#include "engine/text/ignore_case.h"
#include "engine/vm/code/compiled_script.h"
#include "engine/vm/context/run_clock.h"
#include "engine/vm/context/script_lines.h"
#include "engine/vm/context/start_url.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/files.h"
#include "platform/base/files/written_files.h"
#include "platform/base/text/codepage.h"
#include "tools/console/console_shell.h"
#include "tools/console/standard_output.h"

#include <algorithm>
#include <cerrno>
#include <cstring>

namespace {

bool IsUrl(const std::string& script) {
    for (const std::string_view scheme : {"http:", "https:", "file:"})
        if (EqualsIgnoreCaseN(script, scheme, scheme.size())) return true;
    return false;
}

// The shell itself makes one request, for the script, before any machine could be stopped.
class ScriptRequestHost : public ContextRequestHost {
public:
    using ContextRequestHost::ContextRequestHost;
    const plat::StopSignal* GetStopSignal() override {
        const plat::StopSignal* ofMachine = ContextRequestHost::GetStopSignal();
        return ofMachine ? ofMachine : &isLate;
    }
    plat::StopSignal isLate;
};

class Program {
public:
    Program(ConsoleRun options, std::shared_ptr<const OzrClassCatalog> classes)
        : options_(std::move(options)), classes_(std::move(classes)) {
        if (options_.timeLimit.count() > 0) end_ = ConsoleShell::Clock::now() + options_.timeLimit;
    }

    int Run() {
        int code = RunScript();
        if (plat::HasLostText()) { // of files that the script has not closed
            output_.Flush();
            Complain(options_.script,
                     plat::Utf8FromName(OzrMessageCatalog(language_).Format("RTM", RtmErrors::NotWritten)));
            if (code == Done) code = EndedByError;
        }
        const int error = output_.Finish();
        if (error == 0) return code;
        if (error != EPIPE)
            Complain("standard output", std::strerror(error)); // a reader may go when it has enough
        return code == Done ? EndedByError : code;
    }

private:
    int RunScript() {
        if (!options_.localeFile.empty() && !language_.ReadSystemXml(options_.localeFile))
            return Complain(options_.localeFile, "is no locale file"), EndedByError;
        if (options_.localeFile.empty()) language_.Load(); // without installed files it stays English
        if (!IsUrl(options_.script)) {
            const auto bytes = plat::ReadFile(options_.script);
            if (!bytes) return Complain(options_.script, "cannot be read"), EndedByError;
            source_ = *bytes;
            url_ = plat::FileUrl(options_.script).value_or(options_.script);
        } else {
            url_ = NormalStartUrl(NarrowUrl(options_.script));
        }
        if (IsArchiveExtension(OzrUrl(url_).GetExtension())) source_.reset(); // it says itself what to run
        if (source_) lines_.Add(url_, *source_);
        return Execute();
    }

    static void Complain(const std::string& name, const std::string& what) {
        std::fprintf(stderr, "%s: %s\n", name.c_str(), what.c_str());
    }

    int Dump() {
        if (!source_) return Complain(options_.script, "is no script"), EndedByError;
        ClassManagerHost host(classes_);
        const CompiledScript script = CompileFile(host, *source_, {.url = options_.script, .resourceId = {}});
        if (script.error) return ShowCompileError(*script.error), DoesNotCompile;
        output_.Print(plat::Utf8FromNarrow(BytecodeListing(script.code)));
        return Done;
    }

    void ShowCompileError(const CompileError& error) {
        ShowError({.url = url_, .resourceId = {}, .offset = error.position.offset},
                  OzrMessageCatalog(language_).Format(error.package, error.code,
                                                      {error.arguments[0], error.arguments[1]}));
    }

    int Execute() {
        OzrContext context(shell_, classes_, language_);
        if (!options_.workFolder.empty() && !context.SetWorkFolder(options_.workFolder))
            return Complain(options_.workFolder, "is no work folder"), EndedByError;
        context.printOutput = [this](std::string_view text) {
            output_.Print(plat::Utf8FromNarrow(text) + '\n');
        };
        ScriptRequestHost host(context);
        OzrPlainResolver resolver(*shell_.GetSessionRegistry(), host);
        context.resolver = &resolver;
        auto loader = std::make_unique<OzrPackageLoader>(context);
        loader->loadPlugin = [plugins = std::make_shared<OzrPluginLoader>(context)](const OzrUrl& url) {
            return plugins->LoadPlugin(url.GetPath());
        };
        context.loader = std::move(loader);
        shell_.Attach(context);
        shell_.onError = [this](const ShellError& error) { ShowError(error.position, error.message); };
        OzrRequestLoader::Of(context)->onScript = [this](const std::string& url, const std::string& bytes,
                                                         bool /*isSecret*/) { lines_.Add(url, bytes); };
        OzrRequestLoader::Of(context)->notices.output = [this](const std::string& line) {
            output_.Flush();
            std::fprintf(stderr, "%s\n", plat::Utf8FromName(line).c_str());
        };
        if (!Fetch(context, host.isLate)) return EndedByError;
        if (options_.dumps) return Dump();
        const auto run = Start(context);
        shell_.WaitForRun(*run);
        const bool isDone = run->GetState() == OzrRun::State::Done;
        const bool isLate = isDone && !shell_.SettleDown(end_);
        const bool hasSucceeded = isDone && !shell_.hasEnded && !isLate && Finish(context);
        context.StopVm();
        if (isLate) ShowLate();
        if (run->GetState() == OzrRun::State::DidNotCompile) return DoesNotCompile;
        return hasSucceeded ? Done : EndedByError;
    }

    bool Finish(OzrContext& context) const {
        if (!options_.afterwards) return true;
        const OzrContext::Locked locked(context);
        return options_.afterwards(context);
    }

    std::chrono::milliseconds TimeLeft() const { // 0: no limit
        if (!end_) return {};
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(*end_ - ConsoleShell::Clock::now());
        return std::max(left, std::chrono::milliseconds(1));
    }

    void ShowLate() { ShowError({}, OzrMessageCatalog(language_).Format("OZR", OzrErrors::TimeIsOver)); }

    // A script from elsewhere is as good as a file once it is here: its errors have lines.
    bool Fetch(OzrContext& context, plat::StopSignal& isLate) {
        OzrRequestLoader& requests = *OzrRequestLoader::Of(context);
        const OzrUrl url = requests.ParseUrl(url_);
        if (source_ || IsArchiveExtension(url.GetExtension())) return true;
        std::optional<RunClock> clock;
        if (end_) clock.emplace(TimeLeft(), [&isLate] { isLate.Set(); });
        std::optional<LoadedFile> file = requests.Execute({url, url});
        if (!file) {
            if (isLate.IsSet())
                ShowLate();
            else if (const auto error = context.Errors().Get())
                ShowError({}, error->text);
            return false;
        }
        source_ = std::move(file->body);
        lines_.Add(url_, *source_);
        return true;
    }

    std::shared_ptr<OzrRun> Start(OzrContext& context) {
        if (!source_) return context.StartUrl({.url = url_, .prefix = {}, .timeLimit = TimeLeft()});
        return context.RunFile(*source_, {.url = url_, .resourceId = {}}, TimeLeft());
    }

    // FILE(LINE): message; for a text that a script has evaluated FILE(LINE): Eval(LINE): message
    void ShowError(SourcePosition position, std::string text) {
        for (const FailedEvaluation& each : shell_.EvaluationsAround(position)) {
            if (position.url != EvaluatedUrl(each.caller.url)) break;
            text = "Eval(" + std::to_string(ScriptLines::LineAt(each.text, position.offset).number) +
                   "): " + text;
            position = each.caller;
        }
        std::replace(text.begin(), text.end(), '\n', ' ');
        std::erase(text, '\r');
        output_.Flush();
        if (position.url.empty()) position.url = url_;
        const std::string name = position.url == url_ ? options_.script : LocalName(position.url);
        const auto line = lines_.Find(position);
        std::fprintf(stderr, "%s(%d): %s\n", name.c_str(), line ? line->number : 0,
                     plat::Utf8FromName(text).c_str());
    }

    static std::string LocalName(const std::string& text) {
        const OzrUrl url(text);
        return url.GetScheme() == UrlScheme::File ? plat::DiskName(url.GetLocalPath())
                                                  : plat::Utf8FromNarrow(text);
    }

    ConsoleRun options_;
    std::optional<ConsoleShell::Clock::time_point> end_;
    OzrClassManager classes_;
    OzrLangContext language_;
    StandardOutput output_;
    ConsoleShell shell_;
    std::optional<std::string> source_; // of a file
    std::string url_;
    ScriptLines lines_{classes_};
};

} // namespace

int RunOnConsole(ConsoleRun run, std::shared_ptr<const OzrClassCatalog> classes) {
    return Program(std::move(run), std::move(classes)).Run();
}
