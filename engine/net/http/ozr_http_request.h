// An HTTP request: filled and written by a client, or read by a server.
#pragma once

#include "engine/net/http/ozr_http_message.h"
#include "engine/net/url/script_origin.h"

// What the session adds to a request when it is sent.
struct HttpSendOptions {
    std::string cookies = {};
    HttpSignIn signIn = {};  // empty for servers that are not to see it
    bool isForProxy = false; // the request line then holds the whole URL
    HttpSignIn proxySignIn = {};
    std::string farProxy = {}; // for which that is
};

std::string BasicAuthorization(const HttpSignIn& signIn); // the value of its header
HttpSignIn SignInOf(std::string_view authorization);      // empty unless it is Basic

class OzrHttpRequest : public OzrHttpMessage {
public:
    // The fields become a form-encoded part of the body when the request is written.
    void AddFormField(const DualString& name, const DualString& value);
    void SetUserAgent(const std::string& agent) { SetHeader("User-Agent", agent); }
    void SetBasicAuthorization(const std::string& userName, const std::string& password);

    // Sends a query as somebody else wrote it, in place of the URL's parameters. False for blanks, control
    // characters and bytes above 126, which no request line may hold.
    bool SetRawQuery(std::string_view query);
    void SetRawTarget(std::string target) { rawTarget_ = std::move(target); } // path and query, all escaped
    std::string TargetText(bool isForProxy) const;

    // Changes nothing in the request, so it can be sent again. A lost connection shows when the answer is
    // read.
    bool Write(HttpChannel& channel, const HttpSendOptions& options);

    // The server's side. False for a request that is not to be answered.
    bool Read(HttpChannel& channel);
    bool ParseRequestLine(const std::string& line);
    void ParseFormBody();

    std::vector<OzrUrlParam> formFields;
    std::string receivedQuery;             // as the client wrote it
    bool receivedWholeUrl = false;         // as a client writes it to a proxy
    uint64_t sessionNumber = 0;            // of the session that made it
    std::chrono::milliseconds patience{0}; // in place of the settings' times; 0: these
    size_t cookiePlace = 0;                // among the headers
    std::optional<ScriptAsker> asker;      // none: the program itself
    bool isInBackground = false;           // nobody can be asked for leave

private:
    HttpHeaders CompleteHeaders(const OzrHttpSettings& settings, const HttpSendOptions& options,
                                size_t bodyLength) const;
    std::string FormText() const;

    std::optional<std::string> rawQuery_, rawTarget_;
};
