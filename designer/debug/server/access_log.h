// One exchange with the test server.
#pragma once

#include "designer/editor/pane/breakpoint.h"
#include "engine/net/http/ozr_http_request.h"

#include <QString>

enum class ContentOrigin { None, Disk, Editor, Manifest, Cache, Forwarded };

struct LoggedAnswer {
    int status = 0; // 0: it has not come yet
    HttpHeaders headers;
    std::string body;
    ContentOrigin origin = ContentOrigin::None;
    QString servedPath; // of a project's file
    int elapsedMs = 0;
    bool isDropped = false; // its body is, since others needed the room
};

// A script from another server has its breakpoints here.
struct CAccessLog : IBreakpoint {
    std::string id; // by which the runtime knows what it got
    OzrHttpRequest request;
    LoggedAnswer answer;
    int intervalMs = 0; // since the request before it
    bool resent = false;
    bool isSentDropped = false; // what was sent is, too

    QString Url() const;     // without the query
    QString RowText() const; // with method and query
    bool LooksLikeScript() const;
    HttpHeaders ShownRequestHeaders() const; // all but what is for the proxy
};
using AccessLogs = std::vector<std::shared_ptr<CAccessLog>>;

std::string HttpLogText(const AccessLogs& logs); // the XML of the export, in UTF-8
