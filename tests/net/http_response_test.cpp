#include "engine/net/http/ozr_http_session.h"

#include "platform/base/text/codepage.h"
#include "tests/net/test_server.h"

#include <gtest/gtest.h>

#include <future>

using namespace std::chrono_literals;

namespace {

struct Answer {
    int status = 0;
    std::string body;
    int error = 0;
};

Answer Fetch(const OzrHttpSettings& settings, const std::string& url) {
    const auto session = settings.CreateSession(OzrUrl(url));
    const auto request = session->CreateRequest();
    request->url.Parse(url);
    const auto response = session->Get(*request);
    if (!response) return {0, "", response.error};
    return {response->status, response->body, 0};
}

Answer FetchFrom(const TestServer::Serve& serve) {
    const TestServer server(serve);
    return Fetch(TestSettings(), server.Url("/"));
}

std::string Show(const Answer& answer) {
    return std::to_string(answer.status) + ' ' + answer.body + ' ' + std::to_string(answer.error);
}

// The server stays silent with the connection open.
TestServer::Serve SendAndHang(std::string text) {
    return [text = std::move(text)](TestPeer& peer) {
        peer.ReadHead();
        peer.Send(text);
        peer.WaitForEnd();
    };
}

} // namespace

TEST(HttpResponse, ReadsWholeAnswers) {
    const struct {
        const char *text, *answer;
    } cases[] = {
        {"HTTP/1.1 200 OK\r\nContent-Length: 3\r\n\r\nabcdef", "200 abc 0"},
        {"\r\n\nHTTP/1.0   404 x\n\nto the end", "404 to the end 0"},
        {"HTTP/1.1 200 OK\r\nTransfer-Encoding: Chunked\r\nContent-Length: 1\r\n\r\n"
         "1a;name=value\r\nabcdefghijklmnopqrstuvwxyz\r\n2\r\nAB\r\n0\r\nTrailer: x\r\n\r\n",
         "200 abcdefghijklmnopqrstuvwxyzAB 0"},
        {"HTTP/1.1 100 Continue\r\n\r\nHTTP/1.1 103 Early\r\nX: y\r\n\r\nHTTP/1.1 200 OK\r\nContent-Length: "
         "0\r\n\r\n",
         "200  0"},
        {"HTTP/1.1 200 OK\r\nTransfer-Encoding: gzip, chunked\r\n\r\n", "0  1002"},
    };
    for (const auto& [text, answer] : cases) EXPECT_EQ(Show(FetchFrom(AnswerWith(text))), answer) << text;
}

TEST(HttpResponse, DoesNotWaitForABodyThatCannotCome) {
    for (const char* status : {"204", "304", "101"}) {
        const TestServer server(SendAndHang("HTTP/1.1 " + std::string(status) + " x\r\n\r\n"));
        EXPECT_EQ(Show(Fetch(TestSettings(1h), server.Url("/"))), std::string(status) + "  0");
    }
}

TEST(HttpResponse, NeverTakesAPartForTheWhole) {
    const std::string chunked = "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n";
    const std::pair<std::string, int> cases[] = {
        {"", 1001},
        {"HTTP/1.1 200 OK\r\nContent-Le", 1001},
        {"HTTP/1.1 200 OK\r\nContent-Length: 9\r\n", 1001},
        {"HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nabc", 1003},
        {"HTTP/1.1 200 OK\r\nContent-Length: many\r\n\r\nabc", 1003},
        {chunked, 1004},
        {chunked + "3\r\nabc\r\n000", 1004},
        {chunked + "9\r\nabc", 1004},
        {chunked + "3\r\nabc", 1004},
        {chunked + "3\r\nabc\r\n", 1004},
        {chunked + "3\r\nabc\r\nxyz\r\n", 1004},
    };
    const auto errorAfterSilence = [](const std::string& text) {
        const TestServer server(SendAndHang(text));
        return Fetch(TestSettings(1s), server.Url("/")).error;
    };
    std::vector<std::future<int>> silences;
    for (const auto& [text, error] : cases)
        silences.push_back(std::async(std::launch::async, errorAfterSilence, text));
    for (size_t i = 0; i < std::size(cases); ++i) {
        EXPECT_EQ(FetchFrom(AnswerWith(cases[i].first)).error, cases[i].second)
            << "closed after " << cases[i].first;
        EXPECT_EQ(silences[i].get(), cases[i].second) << "silent after " << cases[i].first;
    }
    // Only the connection's end tells that an answer without a length is whole.
    EXPECT_EQ(errorAfterSilence("HTTP/1.1 200 OK\r\n\r\nhalf"), 1001);
}

TEST(HttpResponse, HoldsNoMoreThanItsLimits) {
    OzrHttpSettings settings = TestSettings();
    settings.limits = {.longestLine = 100, .mostHeaders = 10, .longestBody = 100000};
    const std::string ok = "HTTP/1.1 200 OK\r\n", piece(5000, 'x');
    const std::pair<std::string, std::string> cases[] = {
        // what comes once, and what follows without end
        {"", piece},
        {"", "\r\n"},
        {ok, "X: y\r\n"},
        {ok, "X: " + piece},
        {"", "HTTP/1.1 100 Continue\r\n\r\n"},
        {ok + "\r\n", piece},
        {ok + "Content-Length: 100001\r\n\r\n", piece},
        {ok + "Content-Length: 99999999999999999999\r\n\r\n", piece},
        {ok + "Transfer-Encoding: chunked\r\n\r\n", "1388\r\n" + piece + "\r\n"},
        {ok + "Transfer-Encoding: chunked\r\n\r\nffffffffffffffffffff\r\n", piece},
        {ok + "Transfer-Encoding: chunked\r\n\r\n", piece},
    };
    for (const auto& [start, endless] : cases) {
        const TestServer server([&](TestPeer& peer) {
            peer.ReadHead();
            peer.Send(start);
            for (int i = 0; i < 100000 && peer.Send(endless); ++i) {
            }
        });
        EXPECT_EQ(Fetch(settings, server.Url("/")).error, 1005) << start << endless.substr(0, 40);
    }
}

TEST(HttpResponse, KeepsHeadersAsReceived) {
    OzrHttpResponse response;
    for (const char* line : {"A: : \t 1 ", "B:", "no colon", ": x", "a:2", ""})
        response.ParseHeaderLine(line);
    ASSERT_EQ(response.headers.All().size(), 2u);
    EXPECT_EQ(response.GetHeader("a"), "1 ");
    response.SetHeader("a", "3");
    EXPECT_EQ(response.headers.All()[0].name, DualString("A"));
    EXPECT_EQ(response.headers.All()[0].value, DualString("3"));
    EXPECT_EQ(response.headers.All()[1].value, DualString("2"));
}

TEST(HttpTexts, NameStatusesAndErrors) {
    const auto utf8 = [](int code) { return plat::Utf8FromNarrow(GetHttpErrorMessage(code)); };
    EXPECT_EQ(utf8(404), "HTTP 404: 要求したオブジェクトは見つかりませんでした");
    EXPECT_EQ(utf8(10061), "SOCKET 10061: サーバが応答しません。接続に失敗しました。(10061)");
    EXPECT_EQ(utf8(12345), "SOCKET 12345: 未定義の通信エラーが発生しました。(12345)");
    EXPECT_EQ(GetHttpErrorMessage(1001, MessageLanguage::English), "HTTP 1001: No server response");
    EXPECT_STREQ(GetHttpReasonPhrase(204), "No Contents");
    EXPECT_STREQ(GetHttpReasonPhrase(299), "Server Error");
    EXPECT_TRUE(IsHttpToken("X-Name") && IsHttpFieldText("a b"));
    for (const char* name : {"", "a b", "a:b", "a\tb", "a\x7F"}) EXPECT_FALSE(IsHttpToken(name)) << name;
    EXPECT_FALSE(IsHttpFieldText("a\tb") || IsHttpFieldText("") || IsHttpFieldText("a\r\nb"));
}
