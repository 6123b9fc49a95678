// Runs scripts on a private context for one task, with the project's archives imported: to make a document of
// a script, or a picture of a form. Callers look at the context's objects afterwards.
#pragma once

#include "designer/script/run/design_context.h"

class IOutput;

class COzrExecutor {
public:
    // Without windows; errors go to the output.
    COzrExecutor(const ScriptSettings& settings, IOutput& output);
    // The objects make their windows in that one, which outlives the executor; errors are dropped.
    COzrExecutor(const ScriptSettings& settings, plat::HWND window);

    // UTF-8; ReadScript makes it of a file's bytes.
    bool RunScript(std::string_view text, std::string_view url = {});

    DesignContext& Context() { return context_; }
    // The script's structure as XML, with the values that its properties come to here.
    std::string DescribeScript(std::string text, std::string_view url);

private:
    COzrExecutor(const ScriptSettings& settings, std::unique_ptr<ShellBase> shell, plat::HWND window);

    const std::string defaultUrl_;
    const std::unique_ptr<ShellBase> shell_;
    OzrClassManagerD classes_;
    DesignContext context_;
};

// A shell whose errors become lines of the output.
std::unique_ptr<LightShell> MakeLightShell(IOutput& output);
