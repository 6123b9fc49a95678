// What requests and responses have in common: headers and a body, and how both are read from a connection.
#pragma once

#include "engine/net/http/http_texts.h"
#include "engine/net/http/ozr_http_settings.h"
#include "engine/net/sockets/ozr_socket.h"
#include "engine/net/url/ozr_url.h"

// A connection, and how long and how much to read from it.
struct HttpChannel {
    OzrSocket& socket;
    const OzrHttpSettings& settings;
};

// Headers in the order of writing; names are found in any letter case.
class HttpHeaders {
public:
    void Set(const DualString& name, const DualString& value); // in the place of the first one of that name
    void Add(const DualString& name, const DualString& value);
    void Insert(size_t place, const DualString& name, const DualString& value);
    void Remove(const DualString& name);
    std::string Get(const DualString& name) const; // empty when there is none
    const std::vector<OzrUrlParam>& All() const { return list_; }
    void Clear() { list_.clear(); }

private:
    std::vector<OzrUrlParam> list_;
};

class OzrHttpMessage {
public:
    virtual ~OzrHttpMessage() = default;

    void SetHeader(const DualString& name, const DualString& value) { headers.Set(name, value); }
    void AddHeader(const DualString& name, const DualString& value) { headers.Add(name, value); }
    std::string GetHeader(const DualString& name) const { return headers.Get(name); }
    void ClearHeaders() { headers.Clear(); }
    void SetContentLength(uint64_t length) { SetHeader("Content-Length", std::to_string(length)); }
    void SetContentType(const std::string& type) { SetHeader("Content-Type", type); }
    void AddDateHeader();

    // Without a colon, a name or a value a line adds nothing.
    void ParseHeaderLine(std::string_view line);

    bool AppendBody(std::string_view bytes); // false when memory runs out
    void SetBody(std::string bytes) { body = std::move(bytes); }

    std::string method;  // empty in a response
    std::string version; // as received
    HttpHeaders headers;
    std::string body;
    int error = 0; // of the last failure: http_error or socket_error
    OzrUrl url;    // the request's target; what a response answers

protected:
    // What ends a body whose length nobody told.
    enum class OpenEnd { Connection, Silence };

    bool Fail(int code);
    bool FailAs(int code);
    bool ReadLine(HttpChannel& channel, std::string& line);
    bool ReadHeaders(HttpChannel& channel, size_t& linesLeft);
    bool ReadBody(HttpChannel& channel, OpenEnd end);

private:
    bool ReadChunkedBody(HttpChannel& channel);
    bool ReadChunk(HttpChannel& channel, uint64_t size);
    bool ReadExactly(HttpChannel& channel, uint64_t length, int shortError);
    bool ReadToEnd(HttpChannel& channel, OpenEnd end);
    bool TakePiece(HttpChannel& channel, std::string_view piece);
};

// "Wed Jan  2 02:03:55 1980", in local time.
std::string FormatHttpDate(int64_t unixTime);

// "Wed Jan 02 02:03:55 1980", in universal time.
std::string FormatFileDate(int64_t unixTime);
