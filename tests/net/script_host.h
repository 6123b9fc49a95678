// A context whose scripts reach real servers on the loopback, and a server with pages for them.
#pragma once

#include "engine/net/loader/ozr_plain_resolver.h"
#include "engine/net/loader/package_loader.h"
#include "tests/net/test_server.h"
#include "tests/vm/test_host.h"

#include <map>

class ScriptHost : public TestHost {
public:
    explicit ScriptHost(Edition edition = Edition::Run,
                        std::chrono::milliseconds time = std::chrono::seconds(30),
                        bool followsRedirects = false);
    ~ScriptHost() override { context->StopVm(); }

    bool PostShellMessage(std::unique_ptr<ShellMessage> message) override; // answers who is asked to sign in
    HttpSessionRegistry* GetSessionRegistry() override { return &sessions; }
    void OnRequestState(int seconds) override { requestStates += std::to_string(seconds) + " "; }

    // Starts the script there, and gives what it printed; an error that nobody caught stands at the end.
    std::string RunUrl(const std::string& url);

    OzrRequestLoader& Requests() { return OzrPackageLoader::Of(*context)->requests; }

    HttpSessionRegistry sessions;
    std::string requestStates;
    std::vector<std::string> passwords; // given one after the other; then the user refuses

private:
    ContextRequestHost requestHost_{*context};
    OzrPlainResolver resolver_{sessions, requestHost_};
};

// Answers by path. A page that begins with "HTTP/" is sent as it stands, any other with status 200.
class Site {
public:
    explicit Site(std::initializer_list<std::pair<const std::string, std::string>> pages) : pages_(pages) {}

    void Put(const std::string& path, std::string page);
    std::string Url(const std::string& path) const { return server_.Url(path); }
    std::string Requests(); // since the last call: heads and bodies
    size_t CountRequests(const std::string& path);

private:
    void Serve(TestPeer& peer);

    std::mutex lock_;
    std::map<std::string, std::string> pages_;
    std::string requests_;
    TestServer server_{[this](TestPeer& peer) { Serve(peer); }};
};
