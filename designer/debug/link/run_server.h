// What a test run needs of the server that feeds it. All on the window thread.
#pragma once

#include "designer/base/programs/network_peer.h"
#include "designer/project/nodes/pj_file.h"

#include <optional>
#include <string>

class IRunServer {
public:
    virtual ~IRunServer() = default;

    virtual bool CheckPreviewUrlConflicts() = 0; // false after its message
    virtual void ClearAccessLogs() = 0;          // the records, their grid and their documents

    // For a run of that project, on the port of the settings, for this user and for that device, if its
    // address is not empty. What it serves sends its breakpoints through the link, until the stop.
    virtual bool StartTestServer(CProject& project, IBreakpointLink& link, const NetworkPeer& device) = 0;
    virtual void StopTestServer() = 0; // also when it did not start

    // The script that was served under this id, with the arrow at the position. Nothing for an unknown id.
    virtual void ShowAccessLogSource(const std::string& id, TextPosition position) = 0;

    // Where a URL lies in the open projects.
    struct LocalPlace {
        CProject* project = nullptr;
        QString path; // empty: nowhere
    };
    virtual LocalPlace FindLocalPlace(const QString& url) = 0;
    virtual std::optional<std::string>
    FetchedBody(const QString& url) = 0; // by the last run or the resolvers

    virtual void OnReleasingProject(CProject& project) = 0; // redirections that name it may go with it
};
