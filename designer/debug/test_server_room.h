// Gives the open projects to test runs and to the scripts that run inside the designer, and shows the
// traffic.
#pragma once

#include "designer/debug/link/run_server.h"
#include "designer/debug/server/archive_source.h"
#include "designer/debug/server/http_proxy_server.h"
#include "designer/debug/traffic/log_grid.h"

#include <QTimer>
#include <set>

class CAppRootNode;
class CLogDoc;

class TestServerRoom : public QObject, public IRunServer, private ITestServerHost {
public:
    explicit TestServerRoom(CAppRootNode& root);
    ~TestServerRoom() override;

    const AccessLogs& Logs() const { return logs_.Logs(); }

    std::function<bool()> isDeviceConnected = [] { return false; };

    bool CheckPreviewUrlConflicts() override;
    void ClearAccessLogs() override;
    bool StartTestServer(CProject& project, IBreakpointLink& link, const NetworkPeer& device) override;
    void StopTestServer() override;
    void ShowAccessLogSource(const std::string& id, TextPosition position) override;
    LocalPlace FindLocalPlace(const QString& url) override;
    std::optional<std::string> FetchedBody(const QString& url) override;
    void OnReleasingProject(CProject& project) override;

private:
    void OfferResolvers();
    ArchiveSource Archives() const;
    void AskAboutFilesLater(CProject* project); // from any thread
    void AskAboutFiles(CProject* project);
    void BindCommands();
    void RenewRoutes(CProject* opening = nullptr);
    std::optional<redirectMapper> MakeRedirects() const;
    void FollowSettings();
    void TellWhatIsMissing(const CAccessLog& log);
    void TellWhatHasAQuery(const CAccessLog& log);

    void OnTestServerRequest(std::shared_ptr<CAccessLog> log) override;
    void OnTestServerResponse(const std::string& id, LoggedAnswer answer) override;
    std::optional<ServedFile> GetContentForServing(const QString& path, const std::string& id,
                                                   const plat::StopSignal& stop) override;
    std::optional<ServedFile> ServeFile(const QString& path, const std::string& id);
    bool MayReachOthers(const QString& folder, const plat::StopSignal& stop) override;

    // test_server_log.cpp
    std::vector<CLogDoc*> LogDocuments() const;
    CLogDoc& ShowLog(const std::shared_ptr<CAccessLog>& log, bool hasRun);
    void EnableLogButtons();
    void Resend(CLogDoc& document);
    void OpenFileOfUrl(const QString& url);

    CAppRootNode& root_;
    const Services& services_;
    const std::shared_ptr<ServedWorkspace> workspace_ = std::make_shared<ServedWorkspace>();
    QTimer routesTimer_;
    bool isAsking_ = false;
    std::set<CProject*> unasked_; // their scripts have asked in vain meanwhile
    AccessLogModel logs_;
    std::unique_ptr<CLogGrid> grid_;
    IBreakpointLink* link_ = nullptr;         // during a run
    std::set<QString> toldOfQuery_;           // the files, in this run
    std::unique_ptr<HttpProxyServer> server_; // the same
};
