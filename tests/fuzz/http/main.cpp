#include "engine/net/http/body_text.h"
#include "engine/net/http/http_cookies.h"
#include "engine/net/http/http_redirect.h"
#include "tests/fuzz/fuzzer.h"

#include <stdexcept>

using namespace std::chrono_literals;

namespace {

const FuzzCase::Texts answers = {
    "HTTP/1.1 200 OK\r\nContent-Length: 5\r\nContent-Type: text/plain; charset=utf-8\r\n\r\n\xE3\x81\x82xy",
    "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n3;n=v\r\nabc\r\n2\r\nAB\r\n0\r\nTrailer: x\r\n\r\n",
    "HTTP/1.1 100 Continue\r\n\r\nHTTP/1.0 404 x\nConnection: keep-alive\n\n\xFF\xFEto the end",
    "HTTP/1.1 302 Found\r\nLocation: ../other/menu.ozr?a=%82%A0\r\nContent-Length: 0\r\n\r\n",
    "HTTP/1.1 307 x\r\nLocation: https://other:8443/a b\r\n\r\n"};
const FuzzCase::Texts requests = {
    "GET http://yoxdesigner.invalid/Shop_0/%E3%81%82.ozr?a=1&b HTTP/1.1\r\nHost: x\r\n\r\n",
    "POST /order HTTP/1.0\r\nContent-Type: application/x-www-form-urlencoded\r\nContent-Length: "
    "9\r\n\r\na=%82&b=c"};
const FuzzCase::Texts answerPieces = {"\r\n",
                                      "\n",
                                      "\r",
                                      ":",
                                      " ",
                                      "\t",
                                      "-1",
                                      "0",
                                      "ffffffffffffffff",
                                      "18446744073709551616",
                                      "Content-Length: 7\r\n",
                                      "Transfer-Encoding: chunked\r\n",
                                      "file:///",
                                      "http://",
                                      "//",
                                      "%0d%0a",
                                      "\x81"};
const FuzzCase::Texts cookies = {"id=1; Path=/; Domain=.shop.example; Secure; Max-Age=60",
                                 "a=\"x\"; expires=Wed, 09 Jun 2021 10:18:14 GMT, b=2",
                                 "a=; Expires=Wednesday, 09-Jun-21 10:18:14 GMT", "Wed Jan  2 02:03:55 1980"};
const FuzzCase::Texts cookiePieces = {";", ",", "=",       " ",        "-",
                                      ":", ".", "Domain=", "Max-Age=", "99999999999999999999"};

constexpr size_t longestBody = 1000;
const char* const asked = "https://www.shop.example/app/menu.ozr";

// From a peer in this process, which has said all and gone before the first byte is read.
template <class Message>
bool Receive(Message& message, std::string_view bytes) {
    constexpr size_t fitsConnection = 8192;
    static OzrSocket server;
    OzrSocket client;
    if ((!server.GetPort() && !server.Listen(0)) || !client.Connect("127.0.0.1", server.GetPort(), 60s))
        throw std::runtime_error("no connection within this machine");
    server.Accept()->SendAll(bytes.substr(0, fitsConnection));
    OzrHttpSettings settings("fuzz");
    settings.limits = {.longestLine = 200, .mostHeaders = 10, .longestBody = longestBody};
    HttpChannel channel{client, settings};
    return message.Read(channel);
}

// A failure has a reason, a body keeps its limit, and no redirection leaves https or splits a request.
bool IsReadSafely(const std::string& bytes) {
    OzrHttpResponse answer;
    if (!Receive(answer, bytes)) return answer.error != 0;
    answer.KeepsConnection();
    answer.Patience();
    for (const char* charset : {"", "utf-8", "utf-16", "euc-jp"}) TextOfBody(answer.body, charset);
    OzrHttpRequest request;
    request.method = "POST";
    request.url.Parse(asked);
    const std::optional<OzrHttpRequest> next = RequestAfterRedirect(request, answer);
    return answer.body.size() <= longestBody &&
           (!next || (next->url.GetScheme() == UrlScheme::Https &&
                      next->TargetText(false).find_first_of(" \r\n") == std::string::npos));
}

bool StaysWithItsServer(const std::string& setCookie) {
    ParseHttpDate(setCookie);
    HttpCookies jar;
    jar.Take(setCookie, OzrUrl(asked), 1'600'000'000);
    jar.HeaderFor(OzrUrl(asked));
    return jar.HeaderFor(OzrUrl("https://stranger.test/")).empty();
}

// What the designer's server has read, it can send on as one request.
bool IsForwardedWhole(const std::string& bytes) {
    OzrHttpRequest request;
    if (!Receive(request, bytes)) return true;
    request.SetRawQuery(request.receivedQuery);
    return request.body.size() <= longestBody &&
           request.TargetText(false).find_first_of(" \r\n") == std::string::npos;
}

} // namespace

std::vector<FuzzCase> FuzzCases() {
    return {{"answer", answers, answerPieces, IsReadSafely, 2'000},
            {"cookie", cookies, cookiePieces, StaysWithItsServer, 10'000},
            {"request", requests, answerPieces, IsForwardedWhole, 2'000}};
}
