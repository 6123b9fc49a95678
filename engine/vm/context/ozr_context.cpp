#include "engine/vm/context/ozr_context.h"

#include "engine/core/value/ozr_errors.h"
#include "engine/lang/class_manager_host.h"
#include "engine/lang/code_dump.h"
#include "engine/lang/code_reader.h"
#include "engine/lang/opcodes.h"
#include "engine/text/text_offsets.h"
#include "engine/vm/code/compiled_script.h"
#include "engine/vm/context/context_registry.h"
#include "engine/vm/context/start_url.h"
#include "engine/vm/machine/ozr_symbol_table.h"

#include <cassert>

using namespace std::chrono_literals;

thread_local const OzrContext* OzrContext::runningHere_ = nullptr;

OzrContext::OzrContext(OzrShell& shell, OzrClassManager& classes, const OzrLangContext& language)
    : shell_(shell),
      classes_(classes),
      number_(ContextRegistry::Enter(*this)),
      language_(language),
      messages_(language),
      objects_(std::make_unique<OzrObjectManager>(*this)),
      errors_(std::make_unique<OzrErrorReporter>(*this)),
      events_(std::make_unique<OzrEventQueue>(*this)),
      bindings_(std::make_unique<OzrTriggerQueue>(*this)) {
    ResetLocale();
    lock_.onWaiting = [this] {
        if (vm_) vm_->Machine().attention |= OzrMachine::LockWanted;
    };
}

OzrContext::~OzrContext() {
    ContextRegistry::Leave(number_);
    StopVm();
    ForgetAll();
    if (hooks_ && profiler_) hooks_->OnProfile(*profiler_); // functions report when they go
    loader.reset();
    vm_.reset();
}

void OzrContext::ResetLocale() {
    locale_ = language_.Locale();
    fonts_ = language_.Fonts();
}

// Everything that its scripts have made.
void OzrContext::ForgetAll() {
    const Locked locked(*this);
    bindings_->DeleteAll();
    events_->Clear();
    DestroyGlobals();
    errors_->Clear();
    events_->Clear();
    if (vm_) vm_->Machine().DropSpareObjects();
    objects_->FreeAllNodes();
    classes_.UnloadPackages();
}

OzrVm& OzrContext::RequireVm() {
    if (!vm_) vm_ = std::make_unique<OzrVm>(*this);
    return *vm_;
}

void OzrContext::StopVm() {
    if (vm_) vm_->Stop();
}

std::shared_ptr<OzrRun> OzrContext::Enqueue(std::shared_ptr<OzrRun> run) {
    assert(!lock_.IsMine());
    OzrVm& vm = RequireVm();
    try {
        do vm.Start();
        while (!vm.Enqueue(run));
    } catch (const std::system_error&) {
        vm.Refuse(*run);
    }
    return run;
}

std::shared_ptr<OzrRun> OzrContext::RunSource(std::string source, SourcePosition position,
                                              std::chrono::milliseconds timeLimit) {
    return Enqueue(std::make_shared<OzrRun>(OzrRun::Text, std::move(source), std::move(position), timeLimit));
}

std::shared_ptr<OzrRun> OzrContext::RunFile(std::string bytes, SourcePosition position,
                                            std::chrono::milliseconds timeLimit) {
    return Enqueue(std::make_shared<OzrRun>(OzrRun::File, std::move(bytes), std::move(position), timeLimit));
}

std::shared_ptr<OzrRun> OzrContext::RunCode(OzrData code, SourcePosition position,
                                            std::chrono::milliseconds timeLimit) {
    return Enqueue(std::make_shared<OzrRun>(std::move(code), std::move(position), timeLimit));
}

std::shared_ptr<OzrRun> OzrContext::StartUrl(const StartRequest& request) {
    constexpr int bannerColour = 13;
    shell_.OnReset();
    if (request.url.empty()) return nullptr;
    StopVm();
    {
        const Locked locked(*this); // a debugger may be asking
        DestroyGlobals();
        ResetLocale();
        hooks_ = request.hooks;
        SetProfileMode(request.profile);
        isPreview_ = request.isPreview;
        startUrl_ = NormalStartUrl(request.url);
        startOrigin_ = request.origin;
    }
    RequireVm().SetMaxCallDepth(request.maxCallDepth);
    std::string source = request.prefix;
    if (hooks_)
        DebugOutput(bannerColour, "=== " + shell_.GetBannerText() + " ===\n");
    else if (const std::string handler = RootHandlerUrl(shell_.baseFolder); !handler.empty() && !isPreview_)
        source += "//._get_ncs(" + QuotedForScript(handler) + ");\n";
    source += "//._get_nc(" + QuotedForScript(startUrl_) + ");\n";
    return RunSource(std::move(source), {.url = startUrl_, .resourceId = {}}, request.timeLimit);
}

void OzrContext::Cleanup() {
    shell_.OnCleanup();
    generation_++;
    StopVm();
    ForgetAll();
    messages_.RemovePackageCatalogues();
    if (loader) loader->Reset();
    const Locked locked(*this);
    startUrl_.clear();
    startOrigin_.clear();
}

bool OzrContext::CreateGlobals() {
    if (root_) return true;
    root_ = objects_->CreateObjectByClassName("root", "root");
    if (!root_) return false;
    const auto system = NodeRef<OzrObject>::Adopt(objects_->CreateObjectByClassName("_sys_OBJECT", "SYS"));
    if (!system) return false;
    root_->InsertBefore(*system, nullptr);
    global_ = objects_->CreateObjectByClassName("_sys_GLOBAL", "global");
    if (!global_) return false;
    // Static methods are called on an object that has its class's name.
    bool isWhole = true;
    classes_.ForEachClass([&](const OzrClassDescriptor& each) {
        if (!each.factory || each.Members().staticMethods.Rows().empty() || each.Name().starts_with("_sys_"))
            return;
        const auto object = NodeRef<OzrObject>::Adopt(objects_->CreateObject(each, each.Name()));
        isWhole &= object && global_->InsertBefore(*object, nullptr);
    });
    return isWhole;
}

void OzrContext::DestroyGlobals() {
    const RunningHere here(nullptr);
    bindings_->DeleteAll();
    if (root_) objects_->DeleteObject(*root_);
    if (global_) objects_->DeleteObject(*global_);
    constexpr int attempts = 10; // of views that refuse
    for (int i = 0; i < attempts && root_ && !SyncViews(); i++) {
    }
    for (OzrObject** each : {&root_, &global_})
        if (OzrObject* left = std::exchange(*each, nullptr)) left->Release();
}

namespace {

class ContextHost : public ClassManagerHost {
public:
    explicit ContextHost(OzrContext& context) : ClassManagerHost(context.Classes()), context_(context) {
        context_.PostStatus(ShellStatus::Compilation, ShellStatus::Begin, 0);
    }
    ~ContextHost() override { context_.PostStatus(ShellStatus::Compilation, ShellStatus::End, 0); }
    double AgentVersion() const override {
        OzrData version;
        context_.GetHostValue(HostValue::ClientVersion, version);
        return version.ToDouble();
    }
    bool HasDebugger() const override { return context_.HasDebugger(); }
    std::optional<std::string> ResourceText(std::string_view scriptUrl, std::string_view name) override {
        return context_.loader ? context_.loader->ResourceText(scriptUrl, name) : std::nullopt;
    }
    bool ShouldStop() const override {
        return context_.IsOnVmThread() && context_.Vm() && context_.Vm()->IsEnding();
    }

private:
    OzrContext& context_;
};

} // namespace

bool OzrContext::Compile(std::string source, const SourcePosition& position, OzrData& code) {
    ContextHost host(*this);
    return Take(CompileText(host, std::move(source), position), code);
}

bool OzrContext::CompileFile(std::string_view bytes, const SourcePosition& position, OzrData& code) {
    ContextHost host(*this);
    CompiledScript script = ::CompileFile(host, bytes, position);
    if (hooks_ && !position.resourceId.empty())
        hooks_->OnDecoded(position.resourceId, script.decoded ? TextOffsets::OfWide(*script.decoded)
                                                              : TextOffsets::OfNarrow(script.text));
    return Take(std::move(script), code);
}

bool OzrContext::Take(CompiledScript&& script, OzrData& code) {
    if (hooks_ && !script.error) hooks_->OnCompiled(script.debugInfo);
    if (const auto& error = script.error)
        errors_->SetErrorAt(error->package, error->code, error->position,
                            {error->arguments[0], error->arguments[1]});
    code = std::move(script.code);
    return !code.IsUndefined();
}

namespace {

bool HasSideEffects(std::string_view code) {
    CodeReader reader(code);
    OzrData item;
    for (;;) {
        switch (reader.Next(item)) {
        case CodeReader::Result::End: return false;
        case CodeReader::Result::Damaged: return true;
        case CodeReader::Result::Item: break;
        }
        if (item.Type() != OzrDataType::Operator) return true;
        const OpInfo& info = GetOpInfo(item.Integer());
        if (!info.name || info.hasSideEffects) return true;
        for (int left = info.operands; left > 0; left--) {
            if (reader.Next(item) != CodeReader::Result::Item) return true;
            if (item.Type() != OzrDataType::Integer) continue;
            if (info.form == OperandForm::Symbols) left += item.Integer();
            // Nothing changes that could end a loop.
            if (info.form == OperandForm::Jump && item.Integer() < 0) return true;
        }
    }
}

} // namespace

bool OzrContext::EvaluateSideEffectFree(std::string_view source, std::string_view url, OzrData& result) {
    constexpr auto patience = 1s;
    OzrData code;
    const SourcePosition position{.url = std::string(url), .resourceId = {}};
    if (!Compile(std::string(source), position, code) || HasSideEffects(code.Code()->bytes) ||
        !Lock(patience))
        return false;
    const RunningHere here(this);
    RunRequest request;
    request.code = code;
    request.position = position;
    request.self.SetReference(root_);
    const bool isDone = Machine().Run(request, result);
    Unlock();
    return isDone;
}

bool OzrContext::RunFrame(const RunRequest& request, OzrData& result) {
    return RequireVm().RunFrame(request, result);
}

bool OzrContext::EvaluateText(OzrObject& self, std::span<OzrData> arguments, OzrData& result) {
    if (arguments.empty() || !ToString(arguments[0])) return false;
    const OzrData text = arguments[0];
    const SourcePosition caller = CurrentPosition();
    RunRequest request;
    request.position.url = EvaluatedUrl(caller.url);
    request.self.SetReference(&self);
    if (const OzrvmSymbolTable* running = Machine().CurrentSymbols())
        request.symbols = OzrvmSymbolTable::Empty(running->Origin());
    if (Compile(std::string(text.Text()), request.position, request.code) && RunFrame(request, result))
        return true;
    if (const auto error = errors_->Get())
        shell_.OnEvaluationFailed({std::string(text.Text()), caller, error->position});
    return false;
}

bool OzrContext::CallContextMethod(OzrObject& object, int method, std::span<OzrData> arguments,
                                   OzrData& result) {
    switch (method) {
    case MethodId::PostEvent: return events_->PostFromScript(object, arguments);
    case MethodId::Eval: return EvaluateText(object, arguments, result);
    case MethodId::Cache: return !loader || loader->CallMethod(object, method, arguments, result);
    default: return HasLoader(object.Name()) && loader->CallMethod(object, method, arguments, result);
    }
}

bool OzrContext::HasLoader(std::string_view wanted) {
    if (!loader) errors_->SetError("OZR", OzrErrors::CommunicationFailed, {wanted});
    return loader != nullptr;
}

bool OzrContext::ImportPackage(std::string_view name) {
    return HasLoader(name) && loader->ImportPackage(name);
}

bool OzrContext::ImportUrl(std::string_view url, std::optional<std::string_view> version) {
    return HasLoader(url) && loader->ImportUrl(url, version);
}

SourcePosition OzrContext::CurrentPosition() const {
    return vm_ && IsOnVmThread() ? vm_->Machine().CurrentPosition() : SourcePosition();
}

uint32_t OzrContext::CurrentModule() const {
    const OzrvmSymbolTable* symbols = vm_ ? vm_->Machine().CurrentSymbols() : nullptr;
    return symbols ? symbols->Module() : 0;
}

OzrData OzrContext::FrameLocal(uint32_t frameIdentity, int32_t index) const {
    return vm_ ? vm_->Machine().FrameLocal(frameIdentity, index) : OzrData();
}

void OzrContext::DebugOutput(int colour, std::string_view text) {
    if (hooks_) hooks_->OnMessage(colour, text);
}

void OzrContext::OnCreated(const OzrObject& object) {
    if (hooks_) hooks_->OnCreated(object, CurrentPosition());
}

void OzrContext::OnUnfolded(const OzrObject& child, const SourcePosition& declaredAt) {
    if (hooks_) hooks_->OnUnfolded(child, declaredAt);
}

SourcePosition OzrContext::CreatedAt(const OzrObject& object) const {
    return hooks_ ? hooks_->CreatedAt(object) : SourcePosition();
}

void OzrContext::DumpCode(std::FILE* file, const OzrData& code) const {
    DumpBytecode(1, code, file);
}

void OzrContext::Print(std::string_view text) {
    if (hooks_) hooks_->OnPrint(text);
    if (printOutput) printOutput(text);
}

void OzrContext::SetProfileMode(ProfileMode mode) {
    profileMode_ = mode;
    if (mode != ProfileMode::Off && !profiler_) profiler_ = std::make_shared<OzrProfiler>();
}
