#include "designer/debug/test_server_room.h"

#include "designer/base/commands/commands.h"
#include "designer/base/files/encodings.h"
#include "designer/base/programs/wait.h"
#include "designer/base/settings/system_proxy.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/debug/server/request_resolver.h"
#include "designer/debug/traffic/add_redirect_dlg.h"
#include "designer/debug/traffic/log_doc.h"
#include "designer/debug/traffic/proxy_dlg.h"
#include "designer/editor/documents/doc_base.h"
#include "designer/editor/documents/file_text.h"
#include "designer/project/files/packaging.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/nodes/pj_etc_file.h"
#include "designer/project/scripts/script_support.h"
#include "engine/lang/ozr_lang_context.h"
#include "engine/net/http/typed_sign_in.h"
#include "engine/net/url/path_parts.h"
#include "engine/vm/context/start_url.h"

#include <QCoreApplication>
#include <QEvent>
#include <QScopeGuard>
#include <future>
#include <ranges>

using namespace std::chrono_literals;

namespace {

enum Message { BadRedirect = 111, SameUrl = 406, DropRedirect = 409 };

// The window thread may be the one that waits for the server to stop.
template <class Answer>
Answer AwaitUnlessStopped(std::future<Answer> answer, const plat::StopSignal& stop) {
    while (answer.wait_for(5ms) != std::future_status::ready)
        if (stop.IsSet()) return {};
    return answer.get();
}

constexpr CommandRow serverRows[] = {
    {"run.network", "network", "", "run:410"},
    {"traffic.export"},
};

OzrUrl UrlOf(const QString& text) {
    OzrUrl url;
    url.Parse(NarrowUrl(text.toStdString()), UrlUtf8Mode::On);
    return url;
}

HttpProxy MakeProxy(const QString& address, bool bypassesLocal, const QStringList& bypassList) {
    HttpProxy proxy{.isUsed = true, .bypassesLocal = bypassesLocal};
    proxy.address.Parse(ToNarrow(address));
    if (proxy.address.port == 0) proxy.address.port = HostAndPort().port;
    for (const QString& entry : bypassList) proxy.bypassList.push_back(ToNarrow(entry));
    return proxy;
}

HttpProxy ProxyOfSystem(const char* variable = "http_proxy") {
    return GetIEProxySettings(variable).value_or(HttpProxy{.bypassesLocal = false});
}

HttpProxy UpstreamProxy(const DesignerSettings& settings) {
    if (settings.useIEProxy) return ProxyOfSystem();
    if (settings.defaultProxyHost.isEmpty()) return {.bypassesLocal = false};
    const QString port = settings.defaultProxyPort.isEmpty() ? "" : ':' + settings.defaultProxyPort;
    return MakeProxy(settings.defaultProxyHost + port, settings.proxyIsNoUse, settings.ProxyBypassList());
}

HttpSignIn DefaultSignIn(const DesignerSettings& settings) {
    return TypedSignIn(settings.defaultUserID.toStdU16String(), settings.defaultPassword.toStdU16String());
}

std::optional<std::string> ContentOf(const CPjFile& file) {
    const auto* editable = dynamic_cast<const CPjEtcFile*>(&file);
    return editable ? editable->GetContent() : ReadFileToString(file.Path(), true);
}

// The runtime knows a manifest that stands for its archive by the declaration, which a packed one can lack.
std::string ManifestOf(CProject& project) {
    const CPjFile* file = FindOwnManifest(project);
    const std::optional<std::string> own = file ? ContentOf(*file) : std::nullopt; // it can have gone
    std::string text = own ? *own : BuildOzaManifest(project.Settings(), project.Folder());
    const std::string_view mark = ByteOrderMark(encodingUtf8);
    if (text.find("<?xml") == text.npos)
        text.insert(text.starts_with(mark) ? mark.size() : 0, "<?xml version=\"1.0\"?>");
    return text + '\0';
}

// An archive lies behind the project's server, if that is its own.
OzrUrl ArchiveUrl(const CProject& project, const ARCREFERENCE& archive) {
    const bool hasServer = !project.Settings().targetServerUrl.isEmpty();
    const bool isWhole = OzrUrl(archive.url.toStdString()).GetScheme() != UrlScheme::None;
    return UrlOf((hasServer && !isWhole ? project.GetPreviewUrl() : "") + archive.url);
}

HttpServerRoute RouteOf(CProject& project) {
    HttpServerRoute route{
        .prefix = UrlOf(project.GetPreviewUrl()), .folder = project.Folder(), .project = &project};
    for (const CPjFile* file : project.Files()) {
        route.fileKeys.insert(file->Key());
        if (!file->LiesBeside()) continue;
        OzrUrl url = UrlOf(file->Url());
        url.SetPath(NormalizePath(url.GetPath()));
        route.filesOutside.emplace_back(std::move(url), file->Path());
    }
    const ProjectConsent consent(project.Folder());
    route.reach = {project.Folder(), consent.IsGiven()};
    route.isForItself = HasOwnAddress(project) && !consent.IsGiven();
    route.manifest = ManifestOf(project);
    return route;
}

} // namespace

TestServerRoom::TestServerRoom(CAppRootNode& root)
    : root_(root), services_(root.GetServices()), grid_(std::make_unique<CLogGrid>(services_, logs_)) {
    services_.output.AddPage(OutputPage::AccessLog, grid_.get());
    connect(grid_.get(), &QAbstractItemView::activated, this,
            [this](const QModelIndex& row) { ShowAccessLogSource(Logs()[row.row()]->id, {}); });
    connect(&services_.settings, &DesignerSettings::Changed, this, [this] { FollowSettings(); });
    OfferResolvers();
    BindCommands();
}

TestServerRoom::~TestServerRoom() {
    server_.reset();
    workspace_->ReportRefused({}); // scripts may still run
    ScriptSupport::Of(root_).makeResolver = nullptr;
}

void TestServerRoom::BindCommands() {
    Commands& commands = services_.commands;
    commands.Add(serverRows);
    commands.Bind("traffic.export", [this] { grid_->OnExport(); }, [this] { return !Logs().empty(); });
    commands.Bind(
        "run.network",
        [this] {
            CProxyDlg dialog(root_, isDeviceConnected());
            RunDialog(dialog);
        },
        [this] { return root_.IsIdle(); });
}

// The projects, for other threads

void TestServerRoom::OfferResolvers() {
    ScriptSupport::Of(root_).makeResolver =
        [this](CProject& project, ScriptSupport::Purpose purpose,
               ScriptSupport::Sources sources) -> std::shared_ptr<IOzrRequestResolver> {
        RenewRoutes(&project);
        if (purpose == ScriptSupport::Purpose::Scripts)
            return std::make_shared<CRequestResolver>(workspace_, &project, std::move(sources));
        return std::make_shared<CRequestResolverP>(Archives(), &project);
    };
    workspace_->ReportRefused([this](CProject* project) { AskAboutFilesLater(project); });
    routesTimer_.setSingleShot(true);
    routesTimer_.callOnTimeout(this, [this] { CallWhenNotWaiting(*this, [this] { RenewRoutes(); }); });
    WorkspaceEvents* events = &root_.Events();
    for (const auto change : {&WorkspaceEvents::NodeAdded, &WorkspaceEvents::NodeRemoving})
        connect(events, change, this, [this] { routesTimer_.start(); });
    connect(events, &WorkspaceEvents::ProjectSaved, this, [this] { routesTimer_.start(); });
    connect(events, &WorkspaceEvents::ReloadingClasses, this, [this] { workspace_->ClearStoredResponses(); });
}

ArchiveSource TestServerRoom::Archives() const {
    const auto chooseProxy = [plain = ProxyOfSystem(),
                              secure = ProxyOfSystem("https_proxy")](const OzrUrl& url) {
        return url.GetScheme() == UrlScheme::Https ? secure : plain;
    };
    return {workspace_, chooseProxy, DefaultSignIn(services_.settings)};
}

void TestServerRoom::AskAboutFilesLater(CProject* project) {
    QMetaObject::invokeMethod(
        this, [=, this] { CallWhenNotWaiting(*this, [=, this] { AskAboutFiles(project); }); },
        Qt::QueuedConnection);
}

// A script has asked in vain. It is read again once it can have them.
void TestServerRoom::AskAboutFiles(CProject* project) {
    if (!std::ranges::count(root_.Projects(), project)) return;
    if (isAsking_) return void(unasked_.insert(project));
    isAsking_ = true;
    const auto askOthers = qScopeGuard([this] {
        isAsking_ = false;
        for (CProject* other : std::exchange(unasked_, {})) AskAboutFilesLater(other);
    });
    ProjectConsent consent(project->Folder());
    const bool isNew = !consent.IsGiven();
    if (!consent.AskOnce(project->GetName())) return;
    RenewRoutes();
    if (!isNew || !root_.IsIdle() || !std::ranges::count(root_.Projects(), project)) return;
    root_.ReloadProjectClasses();
    for (CPjFile* file : project->Files()) file->OnSettingsChanged();
}

void TestServerRoom::RenewRoutes(CProject* opening) {
    std::vector<CProject*> projects = root_.Projects();
    if (opening && !std::ranges::count(projects, opening)) projects.push_back(opening);
    HttpServerRouteTable routes;
    for (CProject* project : projects) {
        routes.AddRoute(RouteOf(*project));
        if (!ProjectConsent(project->Folder()).IsGiven()) continue;
        for (const ARCREFERENCE& archive : project->Settings().references)
            if (archive.use) routes.allowedUrls.push_back(ArchiveUrl(*project, archive));
    }
    for (const REDIRECTMAP& redirect : services_.settings.redirects)
        routes.allowedUrls.push_back(UrlOf(redirect.destination));
    workspace_->SetRoutes(std::move(routes));
}

IRunServer::LocalPlace TestServerRoom::FindLocalPlace(const QString& url) {
    RenewRoutes();
    const auto routes = workspace_->Routes();
    const auto [route, path] = routes->Map(UrlOf(url));
    return {route ? route->project : nullptr, path};
}

// What the last run got is newer than what the designer has asked for itself.
std::optional<std::string> TestServerRoom::FetchedBody(const QString& url) {
    const OzrUrl wanted = UrlOf(url);
    for (const auto& log : Logs() | std::views::reverse)
        if (log->answer.status == 200 && !log->answer.body.empty() && UrlOf(log->Url()).IsSame(wanted))
            return log->answer.body;
    return workspace_->RestoreResponseBody(wanted);
}

void TestServerRoom::OnReleasingProject(CProject& project) {
    const auto namesIt = [&](const REDIRECTMAP& entry) {
        return NamesProject(entry.source, project.GetName());
    };
    std::vector<REDIRECTMAP>& redirects = services_.settings.redirects;
    if (std::ranges::any_of(redirects, namesIt) && CErrorMessage::Ask(DropRedirect))
        std::erase_if(redirects, namesIt);
}

// Starting and stopping

bool TestServerRoom::CheckPreviewUrlConflicts() {
    const std::vector<CProject*> projects = root_.Projects();
    for (const CProject* first : projects)
        for (const CProject* second : projects)
            if (first != second && IsSamePlace(UrlOf(first->GetPreviewUrl()), UrlOf(second->GetPreviewUrl())))
                return CErrorMessage::ShowMessage2(SameUrl, first->GetName(), second->GetName()), false;
    return true;
}

std::optional<redirectMapper> TestServerRoom::MakeRedirects() const {
    redirectMapper mapper;
    for (const auto& [text, destination, proxy] : services_.settings.redirects) {
        const QString source = ExpandProjectUrl(root_, text);
        if (source.isEmpty()) return {};
        if (!mapper.AddRule({DefaultSignIn(services_.settings), NarrowUrl(source.toStdString()),
                             NarrowUrl(destination.toStdString()), ToNarrow(proxy)}))
            return CErrorMessage::ShowMessage(BadRedirect, source + " -> " + destination), std::nullopt;
    }
    return mapper;
}

bool TestServerRoom::StartTestServer(CProject& project, IBreakpointLink& link, const NetworkPeer& device) {
    StopTestServer();
    for (CPjFile* file : root_.Files()) file->FollowLetterCase();
    RenewRoutes();
    std::optional<redirectMapper> redirects = MakeRedirects();
    if (!redirects) return false;

    const DesignerSettings& settings = services_.settings;
    HttpProxyServer::Options options{.port = settings.httpPort,
                                     .bandLimit = settings.bandLimit,
                                     .redirects = std::move(*redirects),
                                     .folder = project.Folder(),
                                     .project = &project,
                                     .device = device,
                                     .computerName = ToNarrow(services_.places.computerName),
                                     .errorPage = Tr("server.errorPage"),
                                     .language = TextLanguage() == LanguageId::Japanese
                                                     ? MessageLanguage::Japanese
                                                     : MessageLanguage::English};
    options.http.proxy = UpstreamProxy(settings);
    if (settings.proxyTimeout > 0) options.http.lineTime = std::chrono::seconds(settings.proxyTimeout);
    link_ = &link;
    toldOfQuery_.clear();
    server_ = std::make_unique<HttpProxyServer>(std::move(options), workspace_,
                                                static_cast<ITestServerHost&>(*this));
    FollowSettings();
    return server_->Start();
}

void TestServerRoom::StopTestServer() {
    server_.reset();
    link_ = nullptr;
    // What it had still to tell belongs to this run.
    QCoreApplication::sendPostedEvents(this, QEvent::MetaCall);
    for (const auto& log : Logs()) log->Unserve();
    for (CPjFile* file : root_.Files()) file->Unserve();
    EnableLogButtons();
}

void TestServerRoom::FollowSettings() {
    if (!server_) return;
    server_->responseDelay = services_.settings.ResponseDelay();
    server_->replacesHost = services_.settings.replaceHost;
}

// From the server's thread

void TestServerRoom::OnTestServerRequest(std::shared_ptr<CAccessLog> log) {
    QMetaObject::invokeMethod(
        this,
        [this, log = std::move(log)] {
            if (link_) log->SetServed(log->id, *link_);
            logs_.Add(log);
            services_.output.ShowPage(OutputPage::AccessLog);
        },
        Qt::QueuedConnection);
}

void TestServerRoom::OnTestServerResponse(const std::string& id, LoggedAnswer answer) {
    QMetaObject::invokeMethod(
        this,
        [this, id, answer = std::move(answer)]() mutable {
            const std::shared_ptr<CAccessLog> log = logs_.Find(id);
            if (!log) return;
            log->answer = std::move(answer);
            TellWhatIsMissing(*log);
            TellWhatHasAQuery(*log);
            logs_.ShowChangesSoon();
            for (CLogDoc* document : LogDocuments())
                if (document->Log() == log) document->FillFromAccessLog();
            EnableLogButtons();
        },
        Qt::QueuedConnection);
}

// A file of the folder that the project has not, or no longer.
void TestServerRoom::TellWhatIsMissing(const CAccessLog& log) {
    constexpr int badRequest = 400;
    if (log.answer.status != badRequest || log.answer.origin != ContentOrigin::None) return;
    const LocalPlace place = FindLocalPlace(log.Url());
    if (!place.project || place.path.isEmpty() || place.project->FindFileNode(place.path)) return;
    services_.output.Line(Tr("run.notOfProject", GetRelativePath(place.project->Folder(), place.path),
                             place.project->GetName()),
                          OutputStyle::Message);
}

// Scripts may ask for it again and again, with another query each time.
void TestServerRoom::TellWhatHasAQuery(const CAccessLog& log) {
    const ContentOrigin origin = log.answer.origin;
    const bool isOfProject = origin != ContentOrigin::None && origin != ContentOrigin::Forwarded;
    if (isOfProject || log.request.receivedQuery.empty()) return;
    const auto routes = workspace_->Routes();
    const auto [route, path] = routes->Map(UrlOf(log.Url()));
    if (route && route->Lists(path) && toldOfQuery_.insert(path).second)
        services_.output.Line(Tr("run.hasQuery", GetRelativePath(route->folder, path)), OutputStyle::Message);
}

std::optional<ServedFile> TestServerRoom::GetContentForServing(const QString& path, const std::string& id,
                                                               const plat::StopSignal& stop) {
    const auto promise = std::make_shared<std::promise<std::optional<ServedFile>>>();
    QMetaObject::invokeMethod(
        this, [=, this] { promise->set_value(ServeFile(path, id)); }, Qt::QueuedConnection);
    return AwaitUnlessStopped(promise->get_future(), stop);
}

bool TestServerRoom::MayReachOthers(const QString& folder, const plat::StopSignal& stop) {
    const auto promise = std::make_shared<std::promise<bool>>();
    const auto ask = [=, this] {
        const std::vector<CProject*> projects = root_.Projects();
        const auto asking = std::ranges::find(projects, folder, &CProject::Folder);
        const bool isOver = !link_ || asking == projects.end();
        promise->set_value(!isOver && ProjectConsent(folder).AskOnce((*asking)->GetName()));
    };
    QMetaObject::invokeMethod(this, [=, this] { CallWhenNotWaiting(*this, ask); }, Qt::QueuedConnection);
    return AwaitUnlessStopped(promise->get_future(), stop);
}

std::optional<ServedFile> TestServerRoom::ServeFile(const QString& path, const std::string& id) {
    CPjFile* node = link_ ? root_.FindFileNode(path) : nullptr;
    if (!node) return {};
    std::optional<std::string> content = ContentOf(*node);
    if (!content) return {};
    const auto* editable = dynamic_cast<CPjEtcFile*>(node);
    CDocBase* document = editable ? editable->GetDocument() : nullptr;
    const auto marks = document ? document->GetMarkerRanges(Marker::Breakpoint) : std::vector<MarkedRange>();
    node->SetServed(id, *link_, marks);
    // The runtime may stop in the script before the answer is logged.
    if (const auto log = logs_.Find(id)) log->answer.servedPath = path;
    return ServedFile{std::move(*content), BreakpointText(marks), document != nullptr};
}
