// A context in which the designer runs scripts to look at their objects. It has no work folder, and a thread
// only while it runs: between runs its objects belong to the user-interface thread.
#pragma once

#include "designer/script/objects/design_host_record.h"
#include "designer/script/run/script_settings.h"
#include "designer/script/run/shell_base.h"
#include "engine/vm/context/ozr_context.h"

class DesignContext : public OzrContext {
public:
    // Shell and classes outlive it.
    DesignContext(ShellBase& shell, OzrClassManagerD& classes);
    ~DesignContext() override;

    void Configure(const ScriptSettings& settings);
    void Close(); // all objects and packages go

    // Runs UTF-8 text among the objects that are there, waits for it, and lets the views follow. The shell
    // has reported its error when it returns.
    OzrRun::State Run(std::string_view text, std::string_view url);

    // Whether the name would mean something in a statement of that object.
    bool HasName(OzrObject& scope, std::string_view name);

    IDesignHost* DesignHost() const override { return &record; }
    mutable DesignHostRecord record;

private:
    OzrRun::State RunAndWait(std::string narrow, std::string_view url);

    ShellBase& shell_;
    std::shared_ptr<IOzrRequestResolver> resolver_;
};

// The statements that import the project's archives; empty when it has none.
std::string ImportStatements(const ScriptSettings& settings);
