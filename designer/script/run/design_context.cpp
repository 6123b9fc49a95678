#include "designer/script/run/design_context.h"

#include "designer/script/classes/ozr_lang_context_d.h"
#include "designer/script/text/script_source.h"
#include "engine/io/plugins/ozr_plugin_loader.h"
#include "engine/net/loader/package_loader.h"
#include "platform/base/text/codepage.h"

using namespace std::chrono_literals;

DesignContext::DesignContext(ShellBase& shell, OzrClassManagerD& classes)
    : OzrContext(shell, classes, OzrLangContextD::OfUser()), shell_(shell) {
    auto packages = std::make_unique<OzrPackageLoader>(*this);
    packages->loadPlugin = [plugins = std::make_shared<OzrPluginLoader>(*this)](const OzrUrl& url) {
        return plugins->LoadPlugin(url.GetPath());
    };
    packages->requests.notices.output = [this](const std::string& line) {
        constexpr int noticeCode = 0xFFFF;
        auto notice = std::make_unique<ShellError>();
        notice->code = noticeCode;
        notice->text = notice->message = line;
        PostShellMessage(std::move(notice));
    };
    loader = std::move(packages);
}

// Objects that go still ask for the record.
DesignContext::~DesignContext() {
    Close();
    resolver = nullptr;
}

void DesignContext::Close() {
    Cleanup();
}

void DesignContext::Configure(const ScriptSettings& settings) {
    resolver_ = settings.resolver;
    resolver = resolver_.get();
    record.palette = settings.palette;
    record.scrollBarSize = settings.scrollBarSize;
    Machine().SetMaxDepth(settings.maxCallDepth);
    ResetLocale();
    if (!settings.standardFont.empty()) SetFontFace(0, 0, {plat::NarrowFromUtf8(settings.standardFont)});
    if (!settings.fixedFont.empty())
        SetFontFace(0, OzrFontTable::fixedPitch, {plat::NarrowFromUtf8(settings.fixedFont)});
}

OzrRun::State DesignContext::RunAndWait(std::string narrow, std::string_view url) {
    constexpr auto timeLimit = 15s;
    const auto run =
        RunSource(std::move(narrow), {.url = plat::NarrowFromUtf8(url), .resourceId = {}}, timeLimit);
    shell_.WaitForRun(*run);
    return run->GetState();
}

OzrRun::State DesignContext::Run(std::string_view text, std::string_view url) {
    Errors().Clear();
    OzrRun::State state = RunAndWait(plat::NarrowFromUtf8(text), url);
    if (state == OzrRun::State::Done) SyncViews();
    // New views may raise events and change other objects; a run includes the events that wait.
    if (state == OzrRun::State::Done && record.CreatesWindows()) state = RunAndWait({}, url);
    if (state == OzrRun::State::Done) SyncViews();
    StopVm();
    shell_.DispatchShellMessages();
    return state;
}

bool DesignContext::HasName(OzrObject& scope, std::string_view name) {
    const NameKey key(name);
    const OzrData member = Objects().ResolveMember(scope, key);
    if (member.IsReference() && (member.Node() || member.Kind() == ReferenceKind::StaticMethod)) return true;
    for (const OzrObject* each = &scope; each; each = each->ParentObject())
        if (each->IsNamed(key)) return true;
    return scope.Class().FindConstant(key) || Objects().FindChildObject(*Global(), key) ||
           Global()->Class().FindMethod(key) || Classes().FindClass(key);
}

std::string ImportStatements(const ScriptSettings& settings) {
    std::string statements;
    for (const std::string& url : settings.imports) {
        const bool isRelative = OzrUrl(plat::NarrowFromUtf8(url)).GetScheme() == UrlScheme::None;
        statements += "import " + ScriptString(isRelative ? settings.previewUrl + url : url) + ";\r\n";
    }
    return statements;
}
