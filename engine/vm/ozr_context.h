// One running application: its objects, its machine, its events, bindings and errors, and what its scripts
// may ask of the host.
#pragma once

#include "engine/core/ozr_class_manager.h"
#include "engine/core/ozr_object_manager.h"
#include "engine/vm/debug_hooks.h"
#include "engine/vm/ozr_error_reporter.h"
#include "engine/vm/ozr_event_queue.h"
#include "engine/vm/ozr_profiler.h"
#include "engine/vm/ozr_shell.h"
#include "engine/vm/ozr_trigger_queue.h"
#include "engine/vm/ozr_vm.h"

class IOzrRequestResolver;
class OzrLangContext;
class OzrMessageCatalog;
class OzrRequestLoader;

// Everything that must be known before the first compile.
struct StartRequest {
    std::string url;
    std::string prefix; // script text that runs before the start URL
    bool isPreview = false;
    DebugHooks* hooks = nullptr;
    int maxCallDepth = 0; // 0: the engine's own limit
    ProfileMode profile = ProfileMode::Off;
    std::chrono::milliseconds timeLimit{
        0}; // 0: none; stands still while a frame waits for an answer or is paused
};

class OzrContext : public IOzrContext {
public:
    // The host keeps all three alive. The class manager says edition and API word.
    OzrContext(OzrShell& shell, OzrClassManager& classes, const OzrLangContext& language);
    ~OzrContext() override;

    uint32_t Number() const { return number_; } // never used again in this process
    uint32_t Generation() const { return generation_; }

    // Starting and stopping: from the host's thread, never with the context's lock held.
    std::shared_ptr<OzrRun> StartUrl(const StartRequest& request);
    std::shared_ptr<OzrRun> RunSource(std::string source, std::string url, std::string resourceId = {});
    void StopVm();
    void Cleanup();
    bool IsVmRunning() const;

    // Evaluates an expression on the calling thread unless it could change something.
    bool EvaluateSideEffectFree(std::string_view source, std::string_view url, OzrData& result);

    // The lock under which script code runs and views are synchronised. Recursive; waiters are served in
    // order.
    bool Lock(std::chrono::milliseconds time); // 0: no limit
    void Unlock();
    bool IsBusy();
    void RequestSync(OzrObject* display = nullptr);
    bool SyncViews(OzrObject* tree = nullptr);

    // Events, from any thread.
    OzrEventObject* NewEvent(OzrObject& target, int code);
    bool PostEvent(OzrObject& event) override;
    bool WaitForShell(OzrObject& waiting, const ShellMessage& message, ReplyHandler reply);
    bool PostShellMessage(std::unique_ptr<ShellMessage> message);

    // Value conversions for the machine and the built-in classes: false with an error pending.
    bool ResolveReference(OzrData& value) override;
    bool ResolveValue(OzrData& value);
    bool ToString(OzrData& value) override;
    bool ToInteger(OzrData& value) override;
    bool ToNumber(OzrData& value);
    bool ToFixed(OzrData& value);
    bool ToBoolean(OzrData& value);
    bool ToDate(OzrData& value);
    bool CallFunctionValue(OzrData function, std::span<OzrData> arguments, OzrData& result);
    static bool GetIntrinsicProperty(OzrObject& object, int id, OzrData& result);

    // What `print` writes; a debugger hears it too.
    std::function<void(std::string_view line)> printOutput;
    void Print(std::string_view text);

    OzrClassManager& Classes() override { return classes_; }
    OzrObjectManager& Objects() override { return *objects_; }
    OzrErrorReporter& Errors() override { return *errors_; }
    IOzrMessages& Messages() override;
    OzrTriggerQueue& Bindings() override { return *bindings_; }
    OzrEventQueue& Events() { return *events_; }
    OzrMachine& Machine();
    OzrVm* Vm() const { return vm_.get(); }
    OzrShell& Shell() const { return shell_; }
    const OzrLangContext& Language() const { return language_; }
    const OzrLocale& Locale() const override;
    OzrObject* Root() const override { return root_; }
    OzrObject* Global() const override { return global_; }
    SourcePosition CurrentPosition() const override;
    bool IsOnVmThread() const override;
    uint32_t CurrentModule() const override;
    OzrData FrameLocal(uint32_t frameIdentity, int32_t index) const override;
    bool CallContextMethod(OzrObject& object, int method, std::span<OzrData> arguments,
                           OzrData& result) override;
    void DebugOutput(int colour, std::string_view text) override;
    bool HasDebugger() const override { return hooks_ != nullptr; }
    DebugHooks* Hooks() const { return hooks_; }
    OzrProfiler* Profiler() const { return profiler_.get(); }
    ProfileMode GetProfileMode() const { return profileMode_; }

    IOzrRequestResolver* resolver = nullptr;

private:
    OzrShell& shell_;
    OzrClassManager& classes_;
    const OzrLangContext& language_;
    uint32_t number_;
    std::atomic<uint32_t> generation_{0};
    std::unique_ptr<OzrObjectManager> objects_;
    std::unique_ptr<OzrErrorReporter> errors_;
    std::unique_ptr<OzrEventQueue> events_;
    std::unique_ptr<OzrTriggerQueue> bindings_;
    std::unique_ptr<OzrProfiler> profiler_;
    std::unique_ptr<OzrVm> vm_;
    OzrObject* root_ = nullptr;
    OzrObject* global_ = nullptr;
    DebugHooks* hooks_ = nullptr;
    ProfileMode profileMode_ = ProfileMode::Off;
};

// For code that gets an object and knows that it lives in a full context.
inline OzrContext& ContextOf(const OzrObject& object) {
    return static_cast<OzrContext&>(object.Context());
}
