// The runtime's end of a debug link: it obeys the designer, and tells it what the engine does.
#pragma once

#include "engine/debug/creation_records.h"
#include "engine/debug/debugged_scripts.h"
#include "engine/debug/designer_connection.h"
#include "engine/vm/context/debug_hooks.h"

#include <thread>

class OzrContext;

// It is the hooks of the context's starts, and outlives the context, which gives it the profile at its end.
class OzrdbReciver : public DebugHooks {
public:
    struct Options {
        std::string designerVersion = "4.1";
        std::string tempFolder = {}; // takes "profile.xml"; without one the profile is sent
        int securityLevel = 0;
    };

    OzrdbReciver(std::unique_ptr<DesignerConnection> connection, Options options);
    ~OzrdbReciver() override;

    // The reader takes the designer's commands, and ends the application when the link ends. It must be
    // stopped before the context goes, never with the context's lock held.
    void StartReaderThread(OzrContext& context);
    void StopReaderThread();

    int QueryDesigner() const { return options_.securityLevel; }

    void OnPrint(std::string_view text) override;
    void OnTrace(std::string_view text) override { SendText(DebugNotification::TraceText, text); }
    void OnMessage(int colour, std::string_view text) override;
    void OnState(State state, const SourcePosition& position) override;
    bool HasBreakpoints() const override { return scripts_.HasBreakpoints(); }
    bool IsBreakpoint(std::string_view id, int32_t offset) const override {
        return scripts_.IsBreakpoint(id, offset);
    }
    void OnFetched(const std::string& id, std::string_view breakpoints) override;
    void OnDecoded(const std::string& id, TextOffsets&& text) override {
        scripts_.SetText(id, std::move(text));
    }
    void OnCompiled(const ScriptDebugInfo& script) override { scripts_.SetVariableScopes(script); }
    void OnCreated(const OzrObject& object, const SourcePosition& position) override;
    void OnUnfolded(const OzrObject& child, const SourcePosition& declaredAt) override;
    SourcePosition CreatedAt(const OzrObject& object) const override;
    void OnProfile(const OzrProfiler& profiler) override;

private:
    void ReadCommands();
    void Dispatch(const DebugCommand& command);
    void Ask(const DebugCommand& question);
    void Answer(const DebugCommand& question);
    void EndApplication();

    void SendText(DebugNotification::Code code, std::string_view text);
    void SendBreakState(int status, const SourcePosition& position = {});

    const std::unique_ptr<DesignerConnection> connection_;
    const Options options_;
    OzrContext* context_ = nullptr;
    DebuggedScripts scripts_;
    CreationRecords creations_;
    bool isLooking_ = false; // what is made meanwhile is no script's; under the context's lock
    std::atomic<bool> isStopping_{false};
    std::thread reader_;
};
