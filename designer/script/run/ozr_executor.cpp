#include "designer/script/run/ozr_executor.h"

#include "designer/base/files/encodings.h"
#include "designer/base/output.h"
#include "designer/script/text/structure_xml.h"
#include "platform/base/text/codepage.h"

namespace {

constexpr std::string_view ownName = "OzrExecutor.ozr"; // of a text that lies in no file

} // namespace

std::unique_ptr<LightShell> MakeLightShell(IOutput& output) {
    auto shell = std::make_unique<LightShell>();
    shell->onError = [&output](const ShellError& error) {
        const bool hasPlace = !error.position.url.empty() && !error.position.url.ends_with(ownName);
        output.OnOutputLine(OutputSource::Error, hasPlace ? FromNarrow(error.text) : ErrorText(error));
    };
    return shell;
}

COzrExecutor::COzrExecutor(const ScriptSettings& settings, IOutput& output)
    : COzrExecutor(settings, MakeLightShell(output), {}) {}

COzrExecutor::COzrExecutor(const ScriptSettings& settings, plat::HWND window)
    : COzrExecutor(settings, std::make_unique<DesignerShell>(), window) {}

COzrExecutor::COzrExecutor(const ScriptSettings& settings, std::unique_ptr<ShellBase> shell,
                           plat::HWND window)
    : defaultUrl_(settings.previewUrl + std::string(ownName)),
      shell_(std::move(shell)),
      classes_(settings.target),
      context_(*shell_, classes_) {
    context_.record.designWindow = window;
    context_.Configure(settings);
    if (!settings.imports.empty()) RunScript(ImportStatements(settings)); // scripts may do without them
}

bool COzrExecutor::RunScript(std::string_view text, std::string_view url) {
    if (url.empty()) url = defaultUrl_;
    shell_->subject = FromUtf8(url.substr(url.rfind('/') + 1));
    return context_.Run(text, url) == OzrRun::State::Done;
}

std::string COzrExecutor::DescribeScript(std::string text, std::string_view url) {
    const std::string narrowUrl = plat::NarrowFromUtf8(url);
    context_.Vm()->Start(); // a machine that was stopped evaluates nothing
    const auto evaluate = [&](std::string_view expression, OzrData& value) {
        const OzrContext::Locked locked(context_);
        const bool hasValue =
            context_.EvaluateSideEffectFree(plat::NarrowFromUtf8(expression) + ';', narrowUrl, value);
        context_.Errors().Clear();
        return hasValue;
    };
    std::string xml = StructureXml(OzrScriptDocument(classes_, std::move(text)), evaluate);
    context_.StopVm();
    return xml;
}
