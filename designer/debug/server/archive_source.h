// How the designer asks the network for the archives of the projects, and for what they import.
#pragma once

#include "designer/debug/server/route_table.h"
#include "engine/net/http/ozr_http_session.h"

struct ArchiveSource {
    std::shared_ptr<ServedWorkspace> workspace;
    std::function<HttpProxy(const OzrUrl&)> chooseProxy;
    HttpSignIn signIn; // for servers that the user has entered or allowed

    HttpAnswer Ask(const std::string& method, const OzrUrl& url,
                   const plat::StopSignal* stop) const; // and keeps it
};
