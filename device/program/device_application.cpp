#include "device/program/device_application.h"

#include "device/dialogs/own_dialogs.h"
#include "device/external/device_external_object.h"
#include "device/root/ozr_root_wnd.h"
#include "device/root/start_form.h"
#include "device/root/system_values.h"
#include "device/services/compressed_dump_file.h"
#include "device/services/device_runtime_object.h"
#include "engine/classes/member_rows.h"
#include "engine/controls/standard_package.h"
#include "engine/debug/ozrdb_reciver.h"
#include "engine/display/object/root_members.h"
#include "engine/flexview/script/flex_package.h"
#include "engine/io/plugins/ozr_plugin_loader.h"
#include "engine/net/loader/package_loader.h"
#include "engine/vm/context/start_url.h"
#include "engine/vm/context/unforgiven_error.h"
#include "platform/base/files/file_names.h"
#include "platform/base/system/users_work.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/number_text.h"
#include "platform/ui/controls/scrollbar.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/services/boxes.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/host.h"

#include <QApplication>
#include <QStandardPaths>
#include <filesystem>

using namespace std::chrono_literals;
namespace fs = std::filesystem;

namespace {

constexpr OzrClassCatalog::Override factories[] = {
    {.className = "root", .factory = MakeObject<OzrRootWnd>},
    {.className = "Runtime", .factory = MakeObject<DeviceRuntimeObject>},
    {.className = "ExternalObject", .factory = MakeObject<DeviceExternalObject>},
};

// It holds what applications store, and the dumps.
std::string MakeDataFolder(std::string folder) {
    if (folder.empty())
        folder = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation).toStdString() +
                 "/yox/yoxbrowser";
    std::error_code error;
    fs::create_directories(folder, error);
    fs::permissions(folder, fs::perms::owner_all, error);
    return folder;
}

} // namespace

DeviceApplication::Language::Language(const TestRunOptions& run) {
    Load(); // without installed files it stays English
    OzrFontTable& fonts = ChangeFonts();
    if (!run.standardFont.empty()) fonts.Set(0, 0, {plat::NarrowFromUtf8(run.standardFont)});
    if (!run.fixedFont.empty()) fonts.Set(0, OzrFontTable::fixedPitch, {plat::NarrowFromUtf8(run.fixedFont)});
}

DeviceApplication::DeviceApplication(const StartOptions& options, OzrdbReciver* debugger)
    : options_(options),
      debugger_(debugger),
      dataFolder_(MakeDataFolder(options.workFolder)),
      classes_(OzrClassCatalog::Get(options.edition, options.apiWord, VisiblePackages(), factories)),
      output_(STDOUT_FILENO, [this](size_t lines) { return DroppedLines(lines); }),
      errors_(STDERR_FILENO, [this](size_t lines) { return DroppedLines(lines); }),
      shell_(frame_, texts_, settings_, *this, {options.proxy, debugger != nullptr}),
      context_(std::make_unique<OzrContext>(shell_, classes_, language_)) {
    RegisterControlClasses();
    shell_.programFolder = options.programFolder.empty() ? plat::ProgramFolder() : options.programFolder;
    shell_.baseFolder = shell_.programFolder + "/settings.v4";
    settings_.Load(dataFolder_);
    context_->SetWorkFolder(dataFolder_);
    context_->printOutput = [this](std::string_view line) {
        if (!context_->HasDebugger()) output_.Write(plat::Utf8FromNarrow(line));
    };
    if (options.coreDump != 0) context_->coreDump.sink = CompressedDumpFile::OpenStream;
    InitSystemValues(*context_);
    SetUpScreen();
    SetUpLoading();
    shell_.Attach(*context_);
    if (debugger_)
        SetUpDebugger();
    else
        TellClosedFolder();
    retry_.setSingleShot(true);
    retry_.callOnTimeout([this] { TryToLeave(); });
}

// The views go with the context, so the frame must still be there.
DeviceApplication::~DeviceApplication() {
    if (debugger_) debugger_->StopReaderThread();
    context_->StopVm();
    shell_.EndLeaving();
    context_->Cleanup();
    shell_.Detach();
    context_.reset();
}

std::string DeviceApplication::DroppedLines(size_t count) const {
    return texts_(Say::LinesDropped, {static_cast<int>(count)}).toStdString();
}

void DeviceApplication::SetUpScreen() {
    constexpr int withoutSmoothing = 3;
    FormHost& forms = shell_.Forms();
    forms.scale.resolution = static_cast<int>(frame_.Resolution() * DeviceScaler::one);
    forms.scale.ReadSwitch(options_.scaling);
    plat::SetScrollBarSize(frame_.View(), plat::GetSystemMetrics(plat::SM_CXVSCROLL) *
                                              forms.scale.resolution / DeviceScaler::one);
    forms.usesMouse = options_.usesMouse || DeviceSettings::MachineSwitch(u"USEMOUSE") != 0;
    const auto quality =
        options_.fontQuality ? options_.fontQuality : DeviceSettings::MachineSwitch(u"FONTQUALITY");
    plat::SetFontSmoothing(quality != withoutSmoothing);
    if (const DeviceProfile& device = options_.testRun.device; device.IsGiven())
        frame_.FixViewSizes(device.ViewSize(false, options_.apiWord),
                            device.ViewSize(true, options_.apiWord));
}

void DeviceApplication::SetUpDebugger() {
    context_->SetHooks(debugger_);
    context_->Events().tracesEvents = options_.testRun.logsEvents;
    debugger_->StartReaderThread(*context_);
}

// Other scripts, packages, archives and data.
void DeviceApplication::SetUpLoading() {
    requests_ = std::make_unique<ContextRequestHost>(*context_);
    resolver_ = std::make_unique<OzrPlainResolver>(*shell_.GetSessionRegistry(), *requests_);
    context_->resolver = resolver_.get();
    auto loader = std::make_unique<OzrPackageLoader>(*context_);
    loader->requests.sandbox.isTestRun = debugger_ != nullptr;
    loader->requests.sandbox.stranger = options_.testRun.stranger;
    const auto plugins = std::make_shared<OzrPluginLoader>(*context_);
    plugins->api->rootWindow = [this] { return reinterpret_cast<void*>(frame_.internalWinId()); };
    loader->loadPlugin = [plugins](const OzrUrl& url) { return plugins->LoadPlugin(url.GetPath()); };
    loader->onNoStartUp = [this](const OzrUrl&) { RefuseStartedArchive(); };
    cache_.dialect = static_cast<uint32_t>(language_.Id()) << 16 | options_.apiWord;
    // A cache that cannot be opened is off for this run.
    settings_.usesCache = settings_.usesCache && cache_.Open(dataFolder_, settings_.cacheSize);
    if (settings_.usesCache) loader->requests.cache.host = &cache_;
    shell_.GetSessionRegistry()->Settings().SignIns().onSignedIn = [this](const OzrUrl& server,
                                                                          const std::string& userName) {
        cache_.OnSignedIn(server.GetHost(), server.GetPort(), userName);
    };
    loader->requests.notices.output = [this](const std::string& line) {
        errors_.Write(plat::Utf8FromName(line));
    };
    loader->requests.onScript = [this](const std::string& url, const std::string& bytes, bool isSecret) {
        if (!isSecret) lines_.Add(url, bytes);
    };
    context_->loader = std::move(loader);
}

// A script may mount such an archive for its files; as the application it would leave the window empty.
void DeviceApplication::RefuseStartedArchive() {
    const OzrUrl asker = OzrRequestLoader::Of(*context_)->CurrentUrl();
    if (!IsArchiveExtension(asker.GetExtension())) return; // only a start has the archive's own URL
    auto error = std::make_unique<ShellError>();
    error->text = texts_.Narrow(Say::NoStartUp, {context_->StartedUrl()});
    context_->PostShellMessage(std::move(error));
}

// Starting and ending

// An application starts at once. A question for a server waits until the frame has its place.
void DeviceApplication::Start() {
    frame_.show();
    options_.url.empty() ? shell_.Post([this] { OpenTarget({}); }) : OpenTarget(options_.url);
}

void DeviceApplication::Open(const std::string& target) {
    closing_.AfterInput([this, target] { closing_.FinishEntry([this, target] { OpenTarget(target); }); });
}

void DeviceApplication::OpenTarget(const std::string& target) {
    if (target.empty() || IsUrl(target)) return OpenUrl(ShellOpenUrl(NarrowUrl(target)));
    OpenFile(target, false);
}

void DeviceApplication::OpenUrl(const ShellOpenUrl& request) {
    StartRequest start{.url = request.url, .prefix = {}, .origin = request.origin};
    if (start.url.empty()) {
        if (const auto form = FindStartForm(shell_.baseFolder, dataFolder_, texts_,
                                            [this](const std::string& name) { TellUnreadable(name); }))
            return OpenFile(*form, true);
        asksForServer_ = true;
        start.url = RunServerDialog(shell_.PlaceForDialogs(), settings_).value_or("");
        asksForServer_ = false;
        if (shell_.IsLeaving()) return;
        if (start.url.empty() && !request.endsApplication) {
            if (exitCode_ != 0) End();
            return;
        }
    }
    if (!debugger_ && !start.url.empty() && (request.remembers || request.url.empty())) {
        const OzrUrl url = OzrRequestLoader::ParseUrl(
            OzrUrl(start.url).GetScheme() == UrlScheme::None ? "http://" + start.url : start.url);
        if (url.HasCleanHost()) settings_.AddBookmark(url.IsHttp() ? url.ToString() : start.url, {});
    }
    Restart([this, start] { StartUrl(start); });
}

// The context cannot see what lies in a folder that is closed to this user, and starts without it.
void DeviceApplication::TellClosedFolder() {
    const std::string handler = shell_.baseFolder + "/default/rootHandler.ozr";
    std::error_code error;
    if (!fs::exists(handler, error) && error == std::errc::permission_denied) TellUnreadable(handler);
}

void DeviceApplication::TellUnreadable(const std::string& name) {
    constexpr int forbidden = 403;
    errors_.Write(
        plat::Utf8FromName(OzrRequestLoader::Of(*context_)->ErrorText(forbidden, plat::NarrowName(name))));
}

void DeviceApplication::StartUrl(StartRequest request) {
    request.hooks = debugger_;
    ApplyTestRun(options_.testRun, request);
    context_->StartUrl(request);
}

void DeviceApplication::OpenFile(const std::string& name, bool isStartForm) {
    const std::string url = plat::FileUrl(name).value_or("");
    Restart([this, url] { StartUrl({.url = url, .prefix = {}}); }, isStartForm);
}

void DeviceApplication::Restart(std::function<void()> start, bool isStartForm) {
    if (sinceEnd_.isValid()) return;
    Leave([this, start = std::move(start), isStartForm] {
        context_->Cleanup();
        lines_.Clear();
        shell_.ShowBars(Bar::All);
        ScreenScale fresh;
        fresh.ReadSwitch(options_.scaling);
        shell_.Forms().scale.fitsFirstForm = fresh.fitsFirstForm; // each application has its own first form
        showsStartForm_ = isStartForm;
        closing_.Forget();
        exitCode_ = 0;
        start();
    });
}

void DeviceApplication::End() {
    if (!sinceEnd_.isValid()) {
        sinceEnd_.start();
        if (onEnding) onEnding();
    }
    Leave([this] {
        QGuiApplication::inputMethod()->hide();
        frame_.hide();
        if (onEnded) onEnded(exitCode_);
    });
}

void DeviceApplication::Leave(std::function<void()> next) {
    next_ = std::move(next);
    shell_.BeginLeaving();
    TryToLeave();
}

// The machine stops first, so that it takes no closing box for the user's answer. Its objects go only when no
// handler of theirs is left on this thread's stack.
void DeviceApplication::TryToLeave() {
    constexpr auto patience = 5ms;
    if (!next_) return;
    if (context_->Mutex().IsMine()) return retry_.start(1ms);
    if (!context_->StopVmWithin(patience)) return WaitForMachine();
    if (plat::LeaveNestedLoops()) return retry_.start(1ms);
    shell_.EndLeaving();
    std::exchange(next_, nullptr)();
}

// Native code does not hear of a stop, and a library's function may never return. Our own is never cut off.
void DeviceApplication::WaitForMachine() {
    constexpr std::chrono::milliseconds pause = 20ms, longest = 3s;
    if (sinceEnd_.isValid()) {
        for (QWidget* each : QApplication::topLevelWidgets()) each->hide();
        if (sinceEnd_.hasExpired(longest.count()) && context_->IsInForeignCall()) {
            output_.Finish();
            return onHung(exitCode_);
        }
    }
    retry_.start(pause);
}

// Behind the error's whole message, before the notice of a dump. A designer shows the place itself.
std::string DeviceApplication::WithLine(const ShellError& error) {
    const auto line = debugger_ ? std::nullopt : lines_.Find(error.position);
    if (!line) return error.text;
    std::string text = error.text;
    const size_t end = text.find("\r\n", text.find(error.message) + error.message.size());
    return text.insert(std::min(end, text.size()),
                       "\r\n" + texts_.Narrow(Say::FailedLine, {line->number, line->text}));
}

void DeviceApplication::OnFatalError(const ShellError& error) {
    const std::string text = plat::Utf8FromName(WithLine(error)); // it may name files
    exitCode_ = 1;
    errors_.Write(text);
    // The script's own handler has told the user what it wants to tell.
    if (!dynamic_cast<const UnforgivenError*>(&error))
        plat::MessageBox(shell_.PlaceForDialogs().owner, plat::WideFromUtf8(text), u"yoxbrowser",
                         plat::MB_OK | plat::MB_ICONSTOP);
    if (!shell_.IsLeaving() && !asksForServer_) End();
}

// An application that does not listen could never be closed; on a device of its own that is as it should be.
void DeviceApplication::OnCloseRequest() {
    if (shell_.IsLeaving() || showsStartForm_) return End();
    const bool asks = frame_.FillsScreen() || shell_.HearsClose();
    if (!asks) return closing_.FinishEntry([this] { End(); });
    if (!closing_.Ask()) End();
}

void DeviceApplication::OnEndSignal() {
    const auto end = [this] { End(); };
    QTimer::singleShot(3s, &frame_, end);
    closing_.AfterInput([this, end] { closing_.IsOverdue() ? end() : closing_.FinishEntry(end); });
}

// The user, and other programs

void DeviceApplication::OnCommand(Command command) {
    const plat::UsersWork work(true);
    switch (command) {
    case Command::Login: return Open({});
    case Command::Open: return AskForFile();
    case Command::Exit: return closing_.AfterInput([this] { OnCloseRequest(); });
    case Command::CacheSetup: return SetUpCache();
    case Command::About: return RunAboutDialog(shell_.PlaceForDialogs());
    }
}

void DeviceApplication::AskForFile() {
    shell_.FinishInput(); // behind the dialog, the field has no focus yet
    plat::FileQuestion question{
        .title = texts_(Say::Open).toStdU16String(),
        .filters = {{texts_(Say::Applications).toStdU16String(), u"*.ozr;*.ozx;*.oza"},
                    {texts_(Say::AllFiles).toStdU16String(), u"*"}}};
    if (plat::AskFile(shell_.PlaceForDialogs().owner, question)) Open(plat::Utf8FromWide(question.fileName));
}

void DeviceApplication::SetUpCache() {
    const DialogPlace place = shell_.PlaceForDialogs();
    const auto now = settings_.usesCache ? std::optional(settings_.cacheSize) : std::nullopt;
    const std::optional<int> size = RunCacheSizeDialog(place, now, [this] { cache_.Delete({}, false); });
    if (!size || !now) return; // one that is switched off stays so
    cache_.Open(dataFolder_, settings_.cacheSize = *size);
    if (!settings_.SaveCache(dataFolder_))
        plat::MessageBox(place.owner, texts_(Say::CannotWriteSettings).toStdU16String(), u"yoxbrowser",
                         plat::MB_OK | plat::MB_ICONSTOP);
}

void DeviceApplication::OnFrameState(int state) {
    if (context_) shell_.RaiseRootEvent(RootEvent::WindowStateChanged, {{"State", state}});
}

void DeviceApplication::OnResume() {
    shell_.RaiseRootEvent(RootEvent::PowerStateChanged);
}

void DeviceApplication::OnLine(const std::string& line) {
    const std::string word = line.substr(0, line.find(' '));
    const std::string rest = line.substr(std::min(word.size() + 1, line.size()));
    if (word == "raise" || word == "open") frame_.BringForward();
    if (word == "open" && !rest.empty()) Open(AbsoluteTarget(rest));
    if (word == "call" && !rest.empty())
        shell_.RaiseRootEvent(RootEvent::ExternalCall, {{"type", 0}, {"param", plat::ParseInt(rest)}});
}
