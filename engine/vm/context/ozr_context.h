// One running application: its objects, its machine, its events, bindings and errors.
#pragma once

#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/object/ozr_object_manager.h"
#include "engine/lang/ozr_message_catalog.h"
#include "engine/vm/context/context_lock.h"
#include "engine/vm/context/core_dump.h"
#include "engine/vm/context/debug_hooks.h"
#include "engine/vm/context/host_facts.h"
#include "engine/vm/context/ozr_error_reporter.h"
#include "engine/vm/context/ozr_shell.h"
#include "engine/vm/context/ozr_vm.h"
#include "engine/vm/context/script_loader.h"
#include "engine/vm/events/ozr_event_queue.h"
#include "engine/vm/events/ozr_trigger_queue.h"
#include "engine/vm/machine/ozr_profiler.h"

class IOzrRequestResolver;

// Everything that must be known before the first compile.
struct StartRequest {
    std::string url;
    std::string prefix; // script text that runs before the start URL
    bool isPreview = false;
    DebugHooks* hooks = nullptr;
    int maxCallDepth = 0; // 0: the engine's own limit
    ProfileMode profile = ProfileMode::Off;
    // 0: none; stands still while a frame waits for an answer or is paused.
    std::chrono::milliseconds timeLimit{0};
    // The URL of the server's script that asked for this start: a file then runs with that server's rights.
    std::string origin = {};
};

class OzrContext : public IOzrContext, public HostFacts {
public:
    // The host keeps all three alive. The class manager says edition and API word.
    OzrContext(OzrShell& shell, OzrClassManager& classes,
               const OzrLangContext& language = OzrLangContext::BuiltIn());
    ~OzrContext() override;

    uint32_t Generation() const { return generation_; }

    // Starting and stopping: from the host's thread, never with the context's lock held.
    std::shared_ptr<OzrRun> StartUrl(const StartRequest& request); // null without a URL
    std::shared_ptr<OzrRun> RunSource(std::string source, SourcePosition position,
                                      std::chrono::milliseconds timeLimit = {});
    std::shared_ptr<OzrRun> RunFile(std::string bytes, SourcePosition position,
                                    std::chrono::milliseconds timeLimit = {}); // as it was read
    std::shared_ptr<OzrRun> RunCode(OzrData code, SourcePosition position,
                                    std::chrono::milliseconds timeLimit = {});
    void StopVm();
    bool StopVmWithin(std::chrono::milliseconds patience) { return !vm_ || vm_->StopWithin(patience); }
    void Cleanup();
    bool IsVmRunning() const { return vm_ && vm_->IsRunning(); }

    // While it lives, code of others runs, which knows no stop and may never return.
    class ForeignCall {
    public:
        explicit ForeignCall(OzrContext& context) : context_(context) { context_.foreignCalls_++; }
        ~ForeignCall() { context_.foreignCalls_--; }
        ForeignCall(const ForeignCall&) = delete;
        ForeignCall& operator=(const ForeignCall&) = delete;

    private:
        OzrContext& context_;
    };
    bool IsInForeignCall() const { return foreignCalls_ > 0; }

    // False, with the error pending. Any script that the context runs is compiled here.
    [[nodiscard]] bool Compile(std::string source, const SourcePosition& position, OzrData& code);
    [[nodiscard]] bool CompileFile(std::string_view bytes, const SourcePosition& position,
                                   OzrData& code); // as it was received
    // Evaluates an expression on the calling thread unless it could change something.
    bool EvaluateSideEffectFree(std::string_view source, std::string_view url, OzrData& result);
    // Runs code as a frame of its own, on the thread that holds the lock.
    [[nodiscard]] bool RunFrame(const RunRequest& request, OzrData& result);

    // The lock under which script code runs and views are synchronised. Recursive; waiters are served in
    // order.
    bool Lock(std::chrono::milliseconds time) { return lock_.Lock(time); } // 0: no limit
    void Unlock() { lock_.Unlock(); }
    ContextLock& Mutex() { return lock_; }
    bool IsBusy();
    void PostSync(); // if one is due
    void RequestSync(OzrObject* display = nullptr);
    bool SyncViews(OzrObject* tree = nullptr);

    // For script methods that need the user-interface thread: runs the function there and waits for it.
    // False: the script was stopped, and the function never runs.
    bool CallInterface(std::function<void()> function);

    // Events, from any thread.
    OzrEventObject* NewEvent(OzrObject& target, int code);
    bool PostEvent(OzrObject& event) override;
    void PostEvents(std::vector<OzrEventQueue::Event> events);
    // Before the message is posted. False: the script method fails, and the message is not to be posted.
    bool WaitForShell(OzrObject& waiting, ShellMessage& message, ReplyHandler reply);
    // For native code that goes on with the answer: returns when it is there.
    bool AskShell(OzrObject& waiting, std::unique_ptr<ShellMessage> message, ReplyHandler reply);
    bool PostShellMessage(std::unique_ptr<ShellMessage> message);
    void RequireWorkFolder();
    void PostStatus(int status, int phase, int value);
    static void PostAnswer(std::unique_ptr<ShellMessage> message);
    void ChangeFromView(std::function<void()> change) override;

    // Value conversions for the machine and the built-in classes: false with an error pending.
    [[nodiscard]] bool ResolveReference(OzrData& value) override;
    [[nodiscard]] bool ResolveValue(OzrData& value);
    [[nodiscard]] bool ToString(OzrData& value) override;
    [[nodiscard]] bool ToInteger(OzrData& value) override;
    [[nodiscard]] bool ToNumber(OzrData& value);
    [[nodiscard]] bool ToFixed(OzrData& value);
    [[nodiscard]] bool ToBoolean(OzrData& value);
    [[nodiscard]] bool ToDate(OzrData& value);
    [[nodiscard]] bool CallFunctionValue(OzrData function, std::span<OzrData> arguments, OzrData& result);
    static bool GetIntrinsicProperty(OzrObject& object, int id, OzrData& result);

    // Scripts, packages and data by URL.
    bool CallContextMethod(OzrObject& object, int method, std::span<OzrData> arguments,
                           OzrData& result) override;
    [[nodiscard]] bool ImportPackage(std::string_view name);
    [[nodiscard]] bool ImportUrl(std::string_view url, std::optional<std::string_view> version);
    bool EvaluateText(OzrObject& self, std::span<OzrData> arguments, OzrData& result); // the method Eval
    std::unique_ptr<IScriptLoader> loader;
    IOzrRequestResolver* resolver = nullptr;

    // What `print` writes, without its line end; a debugger hears it too.
    std::function<void(std::string_view line)> printOutput;
    void Print(std::string_view text);

    // What applications may change of their language's settings, until the next start.
    void ResetLocale();
    void AddEra(OzrEraEntry era) { locale_.AddEra(std::move(era)); }
    void SetFontFace(int kind, int flags, OzrFontRecord font) { fonts_.Set(kind, flags, std::move(font)); }
    std::string GetFontFace(int kind, int flags) const { return fonts_.Face(kind, flags); }
    const OzrFontRecord* GetFontEntry(int kind, int flags) const { return fonts_.Find(kind, flags); }

    CoreDump coreDump{*this};
    void WriteCoreDump() { coreDump.Write(); }
    std::string GetCoreDumpPath() const { return coreDump.Path(); }
    static double GetApiVersion() { return 4.45; }

    OzrClassManager& Classes() override { return classes_; }
    OzrObjectManager& Objects() override { return *objects_; }
    OzrErrorReporter& Errors() override { return *errors_; }
    OzrMessageCatalog& Messages() override { return messages_; }
    OzrTriggerQueue& Bindings() override { return *bindings_; }
    OzrEventQueue& Events() { return *events_; }
    OzrMachine& Machine() { return RequireVm().Machine(); } // made when first asked for
    OzrVm* Vm() const { return vm_.get(); } // null before; its thread starts with the first run
    OzrShell& Shell() const { return shell_; }
    const OzrLangContext& Language() const { return language_; }
    const OzrLocale& Locale() const override { return locale_; }
    OzrObject* Root() const override { return root_; }
    OzrObject* Global() const override { return global_; }
    SourcePosition CurrentPosition() const override;
    bool IsOnVmThread() const override { return runningHere_ == this; }
    uint32_t CurrentModule() const override;
    OzrData FrameLocal(uint32_t frameIdentity, int32_t index) const override;
    void DebugOutput(int colour, std::string_view text) override;
    bool HasDebugger() const override { return hooks_ != nullptr; }
    void OnCreated(const OzrObject& object) override;
    void OnUnfolded(const OzrObject& child, const SourcePosition& declaredAt) override;
    SourcePosition CreatedAt(const OzrObject& object) const override;
    void DumpCode(std::FILE* file, const OzrData& code) const override;
    DebugHooks* Hooks() const { return hooks_; }
    void SetHooks(DebugHooks* hooks) { hooks_ = hooks; } // while nothing runs
    const std::shared_ptr<OzrProfiler>& Profiler() const {
        return profiler_;
    } // functions report at their end
    ProfileMode GetProfileMode() const { return profileMode_; }
    void SetProfileMode(ProfileMode mode);
    bool IsPreview() const { return isPreview_; }
    const std::string& StartedUrl() const { return startUrl_; }
    const std::string& StartOrigin() const { return startOrigin_; }

    static constexpr uint32_t logsHttp = 2, servesCache = 16;
    uint32_t options = 0;

    class Locked {
    public:
        explicit Locked(OzrContext& context) : context_(context) {
            context_.Lock(std::chrono::milliseconds(0));
        }
        ~Locked() { context_.Unlock(); }
        Locked(const Locked&) = delete;
        Locked& operator=(const Locked&) = delete;

    private:
        OzrContext& context_;
    };

    // While it lives, the calling thread runs this context's scripts.
    class RunningHere {
    public:
        explicit RunningHere(OzrContext* context) : before_(std::exchange(runningHere_, context)) {}
        ~RunningHere() { runningHere_ = before_; }
        RunningHere(const RunningHere&) = delete;
        RunningHere& operator=(const RunningHere&) = delete;

    private:
        const OzrContext* before_;
    };

    // Tells the shell that script code runs, unless it knows already.
    class ScriptStatus {
    public:
        explicit ScriptStatus(OzrContext& context);
        ~ScriptStatus();
        ScriptStatus(const ScriptStatus&) = delete;
        ScriptStatus& operator=(const ScriptStatus&) = delete;

    private:
        OzrContext& context_;
        const bool isFirst_;
    };

private:
    friend class OzrVm;

    OzrVm& RequireVm();
    std::shared_ptr<OzrRun> Enqueue(std::shared_ptr<OzrRun> run);
    bool Take(struct CompiledScript&& script, OzrData& code);
    bool HasLoader(std::string_view wanted);
    bool CreateGlobals();
    void DestroyGlobals();
    void ForgetAll();
    bool SyncGlobal(OzrObject*& object);

    OzrShell& shell_;
    OzrClassManager& classes_;
    const uint32_t number_; // never used again in this process
    std::atomic<uint32_t> generation_{0};
    ContextLock lock_;
    const OzrLangContext& language_;
    OzrLocale locale_;
    OzrFontTable fonts_;
    OzrMessageCatalog messages_;
    std::unique_ptr<OzrObjectManager> objects_;
    std::unique_ptr<OzrErrorReporter> errors_;
    std::unique_ptr<OzrEventQueue> events_;
    std::unique_ptr<OzrTriggerQueue> bindings_;
    std::shared_ptr<OzrProfiler> profiler_; // functions report to it when they go, however late
    std::unique_ptr<OzrVm> vm_;
    OzrObject* root_ = nullptr;
    OzrObject* global_ = nullptr;
    DebugHooks* hooks_ = nullptr;
    ProfileMode profileMode_ = ProfileMode::Off;

    std::atomic<bool> wantsSync_{false}; // until the shell is told
    bool isSyncing_ = false;

    std::string startUrl_, startOrigin_;
    bool isPreview_ = false;
    std::atomic<int> foreignCalls_{0};

    static thread_local const OzrContext* runningHere_;
};

// For code that gets an object and knows that it lives in a full context.
inline OzrContext& ContextOf(const OzrObject& object) {
    return static_cast<OzrContext&>(object.Context());
}
