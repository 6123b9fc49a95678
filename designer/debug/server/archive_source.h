// How the designer asks the network for the archives of the projects, and for what they import.
#pragma once

#include "designer/debug/server/route_table.h"
#include "engine/net/http/ozr_http_session.h"

#include <atomic>
#include <chrono>
#include <future>

struct ArchiveSource {
    std::shared_ptr<ServedWorkspace> workspace;
    std::function<HttpProxy(const OzrUrl&)> chooseProxy;
    HttpSignIn signIn;            // for servers that the user has entered or allowed
    bool takesWhatIsKept = false; // that is of today

    // Keeps what it gets. With a version, a server that still has it need not send it again.
    HttpAnswer Ask(const std::string& method, const OzrUrl& url, const plat::StopSignal* stop,
                   const FetchedVersion* known = nullptr) const;

    // Whether a server had another version than the kept one. One that does not answer well changes nothing.
    bool FetchReplaced(const plat::StopSignal& stop) const;
};

// Asks for replaced archives on a thread of its own, since a server can be away.
class ArchiveWatch {
public:
    ~ArchiveWatch() { stop_.Set(); }

    // Not while it is asking, or right after an answer. The call comes on that thread.
    void Ask(ArchiveSource source, std::function<void()> onAnswer);
    bool IsAsking() const { return isAsking_; }
    bool TakeNews() { return hasNews_.exchange(false); }

private:
    std::atomic<bool> isAsking_ = false, hasNews_ = false;
    std::atomic<std::chrono::steady_clock::time_point> answered_{};
    plat::StopSignal stop_;
    std::future<void> asking_; // goes first, and waits for its thread
};
