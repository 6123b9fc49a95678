#include "engine/net/http/ozr_http_session.h"

#include "engine/net/http/typed_sign_in.h"
#include "engine/net/sockets/local_address.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/files.h"
#include "platform/base/files/settings.h"
#include "platform/base/text/codepage.h"
#include "tests/net/test_server.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <future>

using namespace std::chrono_literals;

namespace {

constexpr char emptyAnswer[] = "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n";

// Remembers what clients sent, and answers each with the same text.
class RecordingServer {
public:
    explicit RecordingServer(std::string answer = emptyAnswer, const TestCertificate* certificate = nullptr)
        : server_([this, answer = std::move(answer), certificate](TestPeer& peer) {
              if (certificate && !peer.StartTls(*certificate)) return;
              const std::string head = peer.ReadHead();
              if (head.empty()) return;
              const size_t length = head.find("Content-Length: ");
              const std::string body =
                  length == std::string::npos ? "" : peer.Read(std::stoul(head.substr(length + 16)));
              {
                  const std::lock_guard guard(lock_);
                  requests_.push_back(head + "\r\n" + body);
              }
              peer.Send(answer);
          }) {}

    std::string Last() {
        const std::lock_guard guard(lock_);
        return requests_.empty() ? std::string() : requests_.back();
    }
    std::string Url(const std::string& path, const std::string& scheme = "http") const {
        return server_.Url(path, scheme);
    }
    int GetPort() const { return server_.GetPort(); }

private:
    std::mutex lock_;
    std::vector<std::string> requests_;
    TestServer server_;
};

std::string HeaderIn(const std::string& request, const std::string& name) {
    const size_t place = request.find("\r\n" + name + ": ");
    if (place == std::string::npos) return "none";
    const size_t start = place + name.size() + 4;
    return request.substr(start, request.find("\r\n", start) - start);
}

HttpAnswer Get(OzrHttpSession& session, const std::string& url) {
    const auto request = session.CreateRequest();
    request->url.Parse(url);
    return session.Get(*request);
}

} // namespace

TEST(HttpSession, WritesRequestsLineByLine) {
    RecordingServer server;
    const std::string host = "localhost:" + std::to_string(server.GetPort());
    const auto session = TestSettings().CreateSession(OzrUrl(server.Url("/")));
    session->SetCredentials("user", "password");
    const auto request = session->CreateRequest();
    request->url.Parse(server.Url("/a b?x=1"));
    request->SetHeader("Cookie", "own");
    request->SetHeader("pragma", "x");
    request->SetHeader("Date", "now");
    request->AddFormField("a", "1");
    request->AddFormField("b", "c/d&");
    request->SetBody("x");
    for (int time = 0; time < 2; ++time) { // a request can be sent again
        ASSERT_TRUE(session->Post(*request));
        EXPECT_EQ(server.Last(),
                  "POST /a%20b?x=1 HTTP/1.1\r\nConnection: Keep-Alive\r\nCookie: own\r\npragma: no-cache\r\n"
                  "Date: now\r\nContent-Type: application/x-www-form-urlencoded\r\nUser-Agent: test agent\r\n"
                  "Host: " +
                      host +
                      "\r\nCache-Control: no-cache\r\nContent-Length: 14\r\n"
                      "Authorization: Basic dXNlcjpwYXNzd29yZA==\r\n\r\nx&a=1&b=c/d%26");
    }
}

TEST(HttpSession, RefusesHeadersThatWouldBecomeSeveral) {
    RecordingServer server;
    const auto session = TestSettings().CreateSession(OzrUrl(server.Url("/")));
    const auto request = session->CreateRequest();
    request->url.Parse(server.Url("/"));
    EXPECT_FALSE(session->Send("GET / HTTP/1.1\r\nX:", *request));
    request->SetHeader("X", "a\r\nY: b");
    EXPECT_EQ(session->Get(*request).error, 10022);
    EXPECT_EQ(Get(*session, "http://local\r\nhost/").error, 11001);
    EXPECT_FALSE(request->SetRawQuery("a b") || request->SetRawQuery("\x82\xA0"));
    EXPECT_EQ(server.Last(), "");
}

TEST(HttpSession, SendsNameAndPasswordOnlyToItsOwnServer) {
    RecordingServer own, other;
    const auto session = TestSettings().CreateSession(OzrUrl(own.Url("/")));
    session->SetCredentials("user", "password");
    ASSERT_TRUE(Get(*session, own.Url("/x")) && Get(*session, other.Url("/x")));
    EXPECT_NE(HeaderIn(own.Last(), "Authorization"), "none");
    EXPECT_EQ(HeaderIn(other.Last(), "Authorization"), "none");
}

TEST(TypedSignIn, IsUtf8WhenTheCodePageLacksALetter) {
    const std::tuple<std::u16string, std::u16string, HttpSignIn> cases[] = {
        {u"urs", u"Zürich7", {"urs", "Z\xC3\xBCrich7"}},
        {u"geneviève",
         u"£5",
         {"genevi\xC3\xA8ve", "\xC2\xA3"
                              "5"}},
        {u"山", u"é", {"\xE5\xB1\xB1", "\xC3\xA9"}},
        {u"yamada", u"¥100", {"yamada", "\\100"}},
        {u"山〜～",
         u"ｱ1",
         {"\x8E\x52\x81\x60\x81\x60", "\xB1"
                                      "1"}}};
    for (const auto& [userName, password, sent] : cases) {
        EXPECT_EQ(TypedSignIn(userName, password), sent);
        const HttpSignIn again = TypedSignIn(ShownUserName(sent.userName), password);
        EXPECT_EQ(again, sent);
    }
}

TEST(HttpSession, KeepsCookiesForTheServerThatSetThem) {
    RecordingServer server("HTTP/1.1 200 OK\r\nSet-Cookie: a=1; path=/\r\nset-cookie: b=2; HttpOnly; "
                           "c=3\r\nContent-Length: 0\r\n\r\n");
    const auto session = TestSettings().CreateSession(OzrUrl(server.Url("/")));
    const auto early = session->CreateRequest(); // made before the session has a cookie
    ASSERT_TRUE(Get(*session, server.Url("/")));
    early->url.Parse(server.Url("/"));
    early->SetHeader("X", "y");
    ASSERT_TRUE(session->Get(*early));
    EXPECT_NE(server.Last().find("Connection: Keep-Alive\r\nCookie: a=1; b=2; c=3;\r\nX: y\r\n"),
              std::string::npos)
        << server.Last();
    ASSERT_TRUE(Get(*session, "http://127.0.0.1:" + std::to_string(server.GetPort()) + "/"));
    EXPECT_EQ(HeaderIn(server.Last(), "Cookie"), "none");
    session->Reset();
    ASSERT_TRUE(Get(*session, server.Url("/")));
    EXPECT_EQ(HeaderIn(server.Last(), "Cookie"), "none");
}

TEST(HttpCookies, FollowTheirAttributes) {
    const OzrUrl from("http://www.example.org/");
    const int64_t now = 1700000000;
    const struct {
        std::vector<const char*> received;
        const char *url, *sent;
    } cases[] = {
        {{"a=1; path=/", "b=2; expires=Wed, 09 Jun 2100 10:18:14 GMT"},
         "http://www.example.org/",
         "a=1; b=2;"},
        {{"x=; y=3"}, "http://www.example.org/", "y=3;"},
        {{"a=1", "A=2", "a=3=4"}, "http://WWW.example.org:81/", "a=3=4; A=2;"},
        {{"a=1"}, "http://example.org/", ""},
        {{"a=1; Domain=.example.org"}, "http://other.example.org/", "a=1;"},
        {{"a=1; Domain=example.org"}, "http://badexample.org/", ""},
        {{"a=1; Domain=org"}, "http://other.org/", ""},
        {{"a=1; Domain=elsewhere.org"}, "http://elsewhere.org/", ""},
        {{"a=1; Secure"}, "http://www.example.org/", ""},
        {{"a=1; Secure"}, "https://www.example.org/", "a=1;"},
        {{"a=1", "b=2", "a="}, "http://www.example.org/", "b=2;"},
        {{"a=1", "a=2; Max-Age=0"}, "http://www.example.org/", ""},
        {{"a=1; Max-Age=\"60\""}, "http://www.example.org/", "a=1;"},
        {{"a=1", "a=2; expires=Tue, 14-Nov-2023 22:13:20 GMT"}, "http://www.example.org/", ""},
        {{"a=1", "a=2; expires=Tue Nov 14 22:13:21 2023"}, "http://www.example.org/", "a=2;"},
        {{"a=1; Max-Age=5; expires=Thu, 01 Jan 1970 00:00:00 GMT; SameSite=Lax"},
         "http://www.example.org/",
         "a=1;"},
        {{"a=1\r2", "=1", "b"}, "http://www.example.org/", ""},
    };
    for (const auto& [received, url, sent] : cases) {
        HttpCookies cookies;
        for (const char* text : received) cookies.Take(text, from, now);
        EXPECT_EQ(cookies.HeaderFor(OzrUrl(url)), sent) << received.back();
    }
}

TEST(HttpSession, GoesThroughAProxyUnlessBypassed) {
    RecordingServer proxy, server;
    OzrHttpSettings settings = TestSettings();
    settings.proxy = {
        .isUsed = true, .address = {"127.0.0.1", proxy.GetPort()}, .bypassList = {"*.direct:81"}};
    const auto session = settings.CreateSession(OzrUrl("http://far.example/"));
    ASSERT_TRUE(Get(*session, "http://far.example/a b?c"));
    EXPECT_EQ(proxy.Last().substr(0, proxy.Last().find('\r')), "GET http://far.example/a%20b?c HTTP/1.1");
    ASSERT_TRUE(Get(*session, server.Url("/near"))); // a plain machine name
    EXPECT_EQ(HeaderIn(server.Last(), "Connection"),
              "none"); // its request was made right after one through the proxy
    EXPECT_EQ(server.Last().substr(0, 9), "GET /near");
    EXPECT_FALSE(settings.proxy.Serves(OzrUrl("http://127.0.0.2/")));
    EXPECT_FALSE(settings.proxy.Serves(OzrUrl("http://x.direct:81/")));
    EXPECT_TRUE(settings.proxy.Serves(OzrUrl("http://x.direct/")));
}

// It is asked for a tunnel, since it might have refused its own user.
TEST(HttpSession, ASilentProxyHasNotRefusedAnybody) {
    const TestServer proxy([](TestPeer& peer) {
        if (peer.ReadHead().starts_with("GET")) return void(peer.Send("HTTP/1.1 401 No\r\n\r\n"));
        peer.WaitForEnd();
    });
    OzrHttpSettings settings = TestSettings(1s);
    settings.proxy = {.isUsed = true, .address = {"127.0.0.1", proxy.GetPort()}, .signIn = {"ann", "pw"}};
    const auto session = settings.CreateSession(OzrUrl("http://far.example/"));
    const HttpAnswer answer = Get(*session, "http://far.example/");
    EXPECT_EQ(answer ? answer->status : answer.error, 401);
}

TEST(HttpProxy, MatchesBypassEntries) {
    const struct {
        const char *entry, *url;
        bool matches;
    } cases[] = {
        {"*.example", "http://host.example", true},
        {"*.example", "http://example", false},
        {"example*", "http://Example.org", true},
        {"example", "http://example.org", false},
        {"*.corp", "http://www.corporate.corp", true},
        {"*tran*", "http://intranet", true},
        {"a", "http://ba", false},
        {"a", "http:///", false},
        {"https://*", "http://x", false},
        {"https://*", "https://x", true},
        {"http://x", "https://x", false},
        {":8080", "http://x:8080", true},
        {":8080", "http://x", false},
        {"x:443", "https://x", true},
        {"x:80*", "http://xy", true},
        {"<local>", "http://server", true},
        {"<local>", "http://a.own.net", true},
        {"<local>", "http://a.other.net", false},
        {"<local>", "http://10.0.0.1", false},
    };
    for (const auto& [entry, url, matches] : cases)
        EXPECT_EQ(MatchBypass(entry, OzrUrl(url), "me.own.net"), matches) << entry << ' ' << url;
}

TEST(HttpProxy, LeavesOutWhatNoProxyExcepts) {
    const std::string desktop = "localhost, 127.0.0.0/8\t::1,", all = "localhost,*";
    const struct {
        std::string noProxy;
        const char* url;
        bool isExcepted;
    } cases[] = {
        {desktop, "http://localhost", true},
        {desktop, "http://127.8.0.1", true},
        {desktop, "http://128.0.0.1", false},
        {desktop, "http://127.0.0.1.example", false},
        {desktop, "http://www.example", false},
        {"*.corp.example", "http://www.corp.example", true},
        {"*.corp.example", "http://www.other.example", false},
        {".corp.example", "http://corp.example", true},
        {"corp.example", "http://A.B.Corp.Example", true},
        {"corp.example", "http://mycorp.example", false},
        {"corp.example:81", "http://corp.example:81", true},
        {"corp.example:81", "http://corp.example", false},
        {"10.1.2.3/32", "http://10.1.2.3", true},
        {"10.1.2.3/32", "http://10.1.2.4", false},
        {all, "http://www.example", true},
        {"", "http://localhost", false},
    };
    for (const auto& [noProxy, url, isExcepted] : cases) {
        const HttpProxy proxy{.isUsed = true,
                              .bypassesLocal = false,
                              .address = {"gate", 3128},
                              .bypassList = BypassListOf(noProxy)};
        EXPECT_EQ(proxy.Serves(OzrUrl(url)), !isExcepted) << noProxy << ' ' << url;
    }
}

TEST(LocalAddress, LiesInANetworkOfThisMachine) {
    for (const char* address : {"127.0.0.1", "127.1.2.3", "383.0.0.256"})
        EXPECT_TRUE(IsLocalAddress(address)) << address;
    for (const char* address : {"203.0.113.7", "127.0.0.a", "127.0.0", "", "127.0.0.1x"})
        EXPECT_FALSE(IsLocalAddress(address)) << address;
}

namespace {

class Tls : public testing::Test {
protected:
    void Trust(const TestCertificate& certificate) { ASSERT_TRUE(trusted_.Trust(certificate)); }

    TrustStore trusted_;
    TestCertificate certificate_;
};

} // namespace

TEST_F(Tls, ReachesServersWithTrustedCertificatesOnly) {
    RecordingServer server("HTTP/1.1 200 OK\r\n\r\nsecret", &certificate_);
    const auto stranger = TestSettings().CreateSession(OzrUrl(server.Url("/", "https")));
    const HttpAnswer refusal = Get(*stranger, server.Url("/", "https"));
    EXPECT_FALSE(refusal);
    EXPECT_EQ(refusal.error, 12045);
    EXPECT_EQ(refusal.reason, "self-signed certificate");

    Trust(certificate_);
    const auto session = TestSettings().CreateSession(OzrUrl(server.Url("/", "https")));
    for (const char* host : {"localhost", "127.0.0.1"}) {
        const auto response =
            Get(*session, "https://" + std::string(host) + ':' + std::to_string(server.GetPort()) + "/x");
        ASSERT_TRUE(response) << response.error;
        EXPECT_EQ(response->body, "secret");
    }
    EXPECT_FALSE(Get(*session, "https://127.0.0.2:" + std::to_string(server.GetPort()) + "/"));
    EXPECT_FALSE(Get(*session, "https://localhost.localdomain:1/"));
}

TEST_F(Tls, TellsWhyAnEntryGivesNoCertificate) {
    RecordingServer server(emptyAnswer, &certificate_);
    ASSERT_FALSE(
        plat::WriteFile(plat::SettingsFileName(plat::SettingsOwner::Machine),
                        "[Software\\Vyrn Software\\TrustedCertificates]\n# \"old\" = /old.pem\n"
                        "\"gone\" = \"/no/such.pem\"\n\"text\" = \"hello\"\n\"bare\" = /etc/office.pem\n"));
    const auto session = TestSettings().CreateSession(OzrUrl(server.Url("/", "https")));
    EXPECT_EQ(Get(*session, server.Url("/", "https")).reason,
              "self-signed certificate; no certificate in TrustedCertificates: \"gone\" (/no/such.pem: "
              "No such file or directory), \"text\" (not PEM), \"bare\" (line not understood)");
}

TEST_F(Tls, TakesACutConnectionForNoEnd) {
    Trust(certificate_);
    const TestServer server([&](TestPeer& peer) {
        if (!peer.StartTls(certificate_)) return;
        peer.ReadHead();
        peer.Send("HTTP/1.1 200 OK\r\n\r\nhalf");
        peer.Cut();
    });
    const auto session = TestSettings().CreateSession(OzrUrl(server.Url("/", "https")));
    EXPECT_EQ(Get(*session, server.Url("/", "https")).error, 10054);
}

TEST_F(Tls, GoesThroughATunnelOfTheProxy) {
    Trust(certificate_);
    std::string asked, inside;
    const TestServer proxy([&](TestPeer& peer) {
        asked = peer.ReadHead();
        peer.Send("HTTP/1.1 200 Connected\r\n\r\n");
        if (!peer.StartTls(certificate_)) return;
        inside = peer.ReadHead();
        peer.Send(emptyAnswer);
    });
    OzrHttpSettings settings = TestSettings();
    settings.proxy = {
        .isUsed = true, .bypassesLocal = false, .address = {"127.0.0.1", proxy.GetPort()}, .bypassList = {}};
    const auto session = settings.CreateSession(OzrUrl("https://localhost/"));
    EXPECT_EQ(Get(*session, "https://localhost/x").error, 0);
    EXPECT_EQ(asked, "CONNECT localhost:443 HTTP/1.1\r\nHost: localhost:443\r\nUser-Agent: test agent\r\n");
    EXPECT_EQ(inside.substr(0, 17), "GET /x HTTP/1.1\r\n");

    RecordingServer refusing("HTTP/1.1 407 Who are you\r\n\r\nSet-Cookie: x=y");
    settings.proxy.address.port = refusing.GetPort();
    const auto refused = settings.CreateSession(OzrUrl("https://localhost/"));
    EXPECT_EQ(Get(*refused, "https://localhost/x").error, 407);
}

// Whose files are named in UTF-8; it tells the path of each request.
class Utf8Server {
public:
    explicit Utf8Server(const std::string& file)
        : server_([this, file](TestPeer& peer) {
              const std::string head = peer.ReadHead(), line = head.substr(0, head.find(" HTTP/"));
              if (line.empty()) return;
              const std::lock_guard guard(lock_);
              log_ += line + ';';
              const bool isFound = line.substr(line.find('/')).starts_with(file);
              peer.Send(isFound ? emptyAnswer : "HTTP/1.1 404 no\r\nContent-Length: 0\r\n\r\n");
          }) {}

    std::string Url(const std::string& path) const { return server_.Url(path); }
    std::string TakeLog() {
        const std::lock_guard guard(lock_);
        return std::exchange(log_, "");
    }

private:
    std::mutex lock_;
    std::string log_;
    TestServer server_;
};

TEST(HttpSession, AsksForAJapanesePathInBothForms) {
    Utf8Server server("/%e8%a1%a8");
    const auto session = TestSettings().CreateSession(OzrUrl(server.Url("/")));
    struct {
        std::string method, path, requests;
        int status;
    } const cases[] = {
        {"GET", "/無", "GET /%96%b3;GET /%e7%84%a1;", 404},
        {"POST", "/表?q=表", "POST /%95%5c?q=%95%5c;POST /%e8%a1%a8?q=%95%5c;", 200},
        {"GET", "/表", "GET /%e8%a1%a8;", 200}, // what has found something comes first
        {"POST", "/表", "POST /%e8%a1%a8;", 200},
        {"GET", "/無", "GET /%e7%84%a1;GET /%96%b3;", 404},
        {"GET", "/a", "GET /a;", 404},
        {"GET", "/%ee%e0", "GET /%e9%ab%99;GET /%ee%e0;", 404}, // the other code of 髙
        // As input methods type it, after two failures.
        {"GET", "/～", "GET /%ef%bd%9e;GET /%81%60;GET /%e3%80%9c;", 404},
        {"GET", "/%c3%a9/～", "GET /%c3%a9/%ef%bd%9e;GET /%c3%a9/%e3%80%9c;", 404},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.method + each.path);
        const auto request = session->CreateRequest();
        request->url.Parse(plat::NarrowFromUtf8(server.Url(each.path)), UrlUtf8Mode::On);
        const std::string asked = request->url.ToString();
        const auto response = session->Send(each.method, *request);
        ASSERT_TRUE(response);
        EXPECT_EQ(response->status, each.status);
        EXPECT_EQ(response->url.ToString(), asked);
        EXPECT_EQ(server.TakeLog(), each.requests);
    }
}

TEST(HttpSession, FindsWhatHasAnotherFormThanTheLastOne) {
    const std::string inShiftJis = "/%95%5c", inUtf8 = "/%e8%a1%a8", typed = "/%e3%80%9c",
                      ofFiles = "/%ef%bc%8d";
    const TestServer server([&](TestPeer& peer) {
        const std::string head = peer.ReadHead(), path = head.substr(0, head.find(" HTTP/"));
        const bool isFound = path.ends_with(inShiftJis) || path.ends_with(typed) || path.ends_with(ofFiles);
        peer.Send(isFound ? emptyAnswer : "HTTP/1.1 404 no\r\nContent-Length: 0\r\n\r\n");
    });
    const auto session = TestSettings().CreateSession(OzrUrl(server.Url("/")));
    for (const char* method : {"GET", "POST"})
        for (const char* path : {"/～", "/表", "/－", "/%e3%80%9c", "/表"}) {
            const auto request = session->CreateRequest();
            request->url.Parse(plat::NarrowFromUtf8(server.Url(path)), UrlUtf8Mode::On);
            EXPECT_EQ(session->Send(method, *request)->status, 200) << method << path;
        }
}

TEST(HttpSession, AsksAgainWhereAPathMustBeUtf8) {
    for (const auto& [path, status] : {std::pair("/入", 200), {"/無", 404}}) {
        const TestServer server([](TestPeer& peer) {
            const std::string head = peer.ReadHead();
            const char* answer = head.starts_with("GET /%e5%85%a5 ")   ? "200 OK"
                                 : head.starts_with("GET /%e7%84%a1 ") ? "404 no"
                                                                       : "400 Bad Request";
            peer.Send("HTTP/1.1 " + std::string(answer) + "\r\nContent-Length: 0\r\n\r\n");
        });
        const auto session = TestSettings().CreateSession(OzrUrl(server.Url("/")));
        EXPECT_EQ(Get(*session, plat::NarrowFromUtf8(server.Url(path)))->status, status) << path;
    }
}

// What a plain name finds says nothing about the form, and it can take longer than what does.
TEST(HttpSession, KeepsTheFormThatWasFoundMeanwhile) {
    std::function<void()> meanwhile;
    const TestServer server([&](TestPeer& peer) {
        const std::string head = peer.ReadHead();
        if (head.starts_with("GET /plain ")) meanwhile();
        const bool isRefused = head.find(" /%95%5c ") != std::string::npos;
        peer.Send(isRefused ? "HTTP/1.1 400 no\r\nContent-Length: 0\r\n\r\n" : emptyAnswer);
    });
    const auto statusOf = [&](const char* method, const char* path) {
        const auto session = TestSettings().CreateSession(OzrUrl(server.Url("/")));
        const auto request = session->CreateRequest();
        request->url.Parse(plat::NarrowFromUtf8(server.Url(path)));
        return session->Send(method, *request)->status;
    };
    meanwhile = [&] { EXPECT_EQ(statusOf("GET", "/表"), 200); };
    EXPECT_EQ(statusOf("GET", "/plain"), 200);
    EXPECT_EQ(statusOf("POST", "/表"), 200);
}

TEST(HttpSession, SaysNotThereOnlyWhenAllFormsWereLookedFor) {
    constexpr int none = 0; // a cut line
    struct {
        const char* method;
        int toShiftJis, toUtf8, expected;
    } const cases[] = {{"GET", 404, none, none}, {"GET", 404, 503, 503},    {"GET", 404, 404, 404},
                       {"GET", 400, 404, 404},   {"POST", 404, none, none}, {"POST", 404, 400, 400},
                       {"POST", 400, 200, 400}}; // for what it holds
    for (const auto& [method, toShiftJis, toUtf8, expected] : cases) {
        const TestServer server([&, toShiftJis = toShiftJis, toUtf8 = toUtf8](TestPeer& peer) {
            const int status =
                peer.ReadHead().find(" /%e8%a1%a8 ") == std::string::npos ? toShiftJis : toUtf8;
            if (status != none)
                peer.Send("HTTP/1.1 " + std::to_string(status) + " x\r\nContent-Length: 0\r\n\r\n");
        });
        const auto session = TestSettings().CreateSession(OzrUrl(server.Url("/")));
        const auto request = session->CreateRequest();
        request->url.Parse(plat::NarrowFromUtf8(server.Url("/表")));
        const auto answer = session->Send(method, *request);
        EXPECT_EQ(answer ? answer->status : none, expected) << method << ' ' << toShiftJis << ' ' << toUtf8;
    }
}

TEST(HttpSession, AnswersFileUrlsFromTheDisk) {
    const plat::TempFolder folder;
    const std::string name = folder.Name() + "/表.CSV";
    ASSERT_FALSE(plat::WriteFile(name, std::string("a\0b", 3)));
    const timespec times[2] = {{1672560309, 0}, {1672560309, 0}};
    ASSERT_EQ(utimensat(AT_FDCWD, name.c_str(), times, 0), 0);
    OzrHttpSettings settings = TestSettings();
    settings.limits.longestBody = 3;
    const std::string url = plat::FileUrl(name).value();
    const auto session = settings.CreateSession(OzrUrl(url));
    const auto response = Get(*session, url);
    ASSERT_TRUE(response);
    EXPECT_EQ(response->status, 200);
    EXPECT_EQ(response->body, std::string("a\0b", 3));
    EXPECT_EQ(response->GetHeader("Last-Modified"), "Sun Jan 01 08:05:09 2023");
    EXPECT_EQ(response->GetHeader("Content-Type"), "text/csv");

    EXPECT_EQ(Get(*session, url + "?x")->status, 400);
    EXPECT_EQ(Get(*session, url + "x")->status, 404);
    EXPECT_EQ(Get(*session, plat::FileUrl(folder.Name()).value())->status, 403);
    ASSERT_FALSE(plat::WriteFile(name, "four"));
    EXPECT_EQ(Get(*session, url).error, 1005);
    EXPECT_FALSE(Get(*session, "ftp://host/"));
}

TEST(HttpSession, EndsAtOnceWhenAskedTo) {
    std::promise<void> reached;
    const TestServer server([&](TestPeer& peer) {
        peer.ReadHead();
        reached.set_value();
        peer.WaitForEnd();
    });
    const std::string url = server.Url("/");
    const auto session = TestSettings(1h).CreateSession(OzrUrl(url));
    plat::StopSignal stop;
    const auto run = [&] {
        const auto request = session->CreateRequest();
        request->url.Parse(url);
        return session->Send("GET", *request, &stop).error;
    };
    const std::pair<std::function<void()>, int> endings[] = {{[&] { session->Disconnect(); }, 10004},
                                                             {[&] { session->GiveUp(); }, 1001},
                                                             {[&] { stop.Set(); }, 10004},
                                                             {[&] { session->Cancel(); }, 10004}};
    for (const auto& [end, error] : endings) {
        stop.Reset();
        reached = {};
        auto running = std::async(std::launch::async, run);
        reached.get_future().wait();
        EXPECT_TRUE(session->IsConnected());
        end();
        EXPECT_EQ(running.get(), error);
        EXPECT_FALSE(session->IsConnected());
    }
    EXPECT_EQ(run(), 10004); // cancelled for good
}

TEST(HttpSession, RunsManyAtOnceAndStopsThemHalfWay) {
    std::atomic<int> served = 0;
    const TestServer server([&](TestPeer& peer) {
        peer.ReadHead();
        if (++served % 2)
            peer.WaitForEnd();
        else
            peer.Send(emptyAnswer);
    });
    const OzrHttpSettings settings = TestSettings(1h);
    std::vector<std::shared_ptr<OzrHttpSession>> sessions;
    std::vector<std::future<int>> results;
    for (int i = 0; i < 100; ++i) {
        sessions.push_back(settings.CreateSession(OzrUrl(server.Url("/"))));
        results.push_back(std::async(std::launch::async, [session = sessions.back(), url = server.Url("/")] {
            return Get(*session, url).error;
        }));
    }
    while (served < 50) std::this_thread::yield();
    for (const auto& session : sessions) session->Cancel();
    sessions.clear();
    for (auto& result : results) {
        const int error = result.get();
        EXPECT_TRUE(error == 0 || error == 10004) << error;
    }
}
