// An HTTP response: read by a client, or filled by a server.
#pragma once

#include "engine/net/http/ozr_http_message.h"

class OzrHttpResponse : public OzrHttpMessage {
public:
    bool Read(HttpChannel& channel);
    bool ReadHead(HttpChannel& channel); // status line and headers of the final answer
    bool ReadRest(HttpChannel& channel); // the body, if it has one
    void ParseStatusLine(const std::string& line);
    // Whether the server waits for another request: it says so, and has told where its answer ends.
    bool KeepsConnection() const;
    std::optional<std::chrono::seconds> Patience() const; // for how long, when it names a time

    std::string statusLine; // as received
    int status = 0;
    bool isPersonal = false; // for somebody who had signed in, or shown a certificate

    // Kept by a server for its log; a client leaves them alone.
    int servingKind = 0;
    int contentOrigin = 0;
    void* routeContext = nullptr;
    std::string servedPath;

private:
    bool HasBody() const { return status != 101 && status != 204 && status != 304; }
    bool ReadStatusLine(HttpChannel& channel, size_t& linesLeft);
};
