// The script classes of HTTP against a server.
#include "platform/base/files/files.h"
#include "tests/net/script_host.h"

#include <gtest/gtest.h>

#include <filesystem>

using namespace std::chrono_literals;

namespace {

std::string Show(const std::string& code) {
    return "try { " + code + "; print(\"done\"); } catch (e) { print(e.code, e.method); }\n";
}

} // namespace

TEST(HttpClasses, SendRequestsAndReadAnswers) {
    Site site({{"/app/data",
                "HTTP/1.1 201 made\r\nSet-Cookie: a=x%20y; b=2\r\nX-Empty: \r\nX-Two: 1\r\nx-two: 2\r\n\r\n"
                "one\r\ntwo\n\nfour\rfive"}});
    site.Put("/app/utf8", "\xE3\x81\x82\nnext");
    site.Put("/app/xml", "<a\nb='4-11'>Mito 4-11\r\n2-305</a>");
    site.Put("/app/menu.ozr", R"(
        var s = getHttpSession();
        print(s.server == SYS.SERVER + ":" + SYS.SERVER_PORT.toString(), s.protocol);
        var r = s.createRequest("data?q=1");
        print(r.URL, r.timeout);
        r.setHeader("X-Own", "1"); r.setHeader("x-own", "2"); r.setHeader("content-length", "1");
        r.addParam("p", "a b"); r.addParam("p", "c");
        print(r.write(""), r.writeString("body"), r.addBody(new ByteArray(0, 65)));
        var a = s.post(r);
        print(a.status, a.URL == s.lastURL, a.getHeader("X-TWO"), a.getHeader("X-Empty") == null, a.getHeader("none") == null);
        var lines = "";
        for (var line = a.readLine(); line != null; line = a.readLine()) lines += "[" + line + "]";
        print(lines, a.readLine() == null);
        print(a.read().length, a.body.length, a.readBinary().length);
        var headers = a.getHeaderList();
        print(headers.length, headers[0].headerName, headers[0].headerValue);
        var cookies = s.getCookie();
        print(cookies.length, cookies[0].cookieId, cookies[0].cookieValue, s.getCookie("a"), "[" + s.getCookie("c") + "]");
        print(s.get("data").status, s.get(r).status);
        print(httpSession.toAbsoluteURL("x/../y", "http://h:8080/a/b"), findHttpSession("none").server == s.server);
        a = s.get("utf8");
        a.readLine();
        print(a.readLine());
        print(new xmlDOMImplementation().load(s.get("xml")).documentElement.XML);
    )");
    ScriptHost host;
    EXPECT_EQ(host.RunUrl(site.Url("/app/menu.ozr")),
              "1 http\ndata?q=1 0\n1 1 1\n201 1 1 1 1\n[one][two][][four][five] 1\n19 19 19\n"
              "3 Set-Cookie a=x%20y; b=2\n2 a x%20y x y []\n201 201\nhttp://h:8080/a/y 1\nnext\n"
              "<a b=\"4-11\">Mito 4-11\n2-305</a>\n");
    const std::string requests = site.Requests();
    const size_t post = requests.find("POST /app/data?q=1 "), get = requests.find("GET /app/data ");
    ASSERT_TRUE(post != std::string::npos && get != std::string::npos);
    EXPECT_NE(requests.find("\r\nX-Own: 2\r\n", post), std::string::npos);
    EXPECT_NE(requests.find("\r\nbody" + std::string("\0A", 2) + "&p=a%20b&p=c\n", post), std::string::npos);
    EXPECT_NE(requests.find("\r\nCookie: a=x%20y; b=2;\r\n", get), std::string::npos);
    EXPECT_EQ(requests.find("content-length: 1"), std::string::npos); // what follows would be a request
}

TEST(HttpClasses, RefuseWhatCannotBeSent) {
    Site site({});
    const std::string other = "http://localhost:1/";
    site.Put(
        "/menu.ozr",
        "var s = getHttpSession(); var none = new httpSession(); var a = new httpAsyncSession();\n" +
            Show("none.createRequest(\"x\")") + Show("s.post(a.createRequest(\"x\", \"y\"))") +
            Show("none.get(\"x\")") + Show("s.get(null)") + Show("s.get(\"" + other + "\")") +
            Show("s.createRequest(\"ftp://x/\")") + Show("findHttpSession(\"" + other + "\").get(\"x\")") +
            Show("none.getCookie()") + Show("new httpRequest().write(\"x\")") +
            Show("new httpResponse().readLine()") + Show("httpSession.toAbsoluteURL(\"ftp://x/y\")") +
            Show("s.createRequest(\"x\").setHeader(\"a b\", \"c\")") +
            Show("s.createRequest(\"x\").setHeader(\"a\", \"\")") +
            Show("s.createRequest(\"x\").timeout = 28801") + Show("s.createRequest(\"x\").timeout = 28800") +
            Show("a.get(\"x\", \"y\")") + Show("a.abort(\"none\")") + Show("a.get(\"\", \"y\")") +
            Show("a.get(\"z\", \"ftp://x/y\")") + Show("a.post(s.createRequest(\"x\"))") +
            "print(new httpResponse().status + new httpResponse().URL);");
    ScriptHost host;
    EXPECT_EQ(
        host.RunUrl(site.Url("/menu.ozr")),
        "1 HTTP\n2 HTTP\n3 HTTP\n4 HTTP\n5 HTTP\n5 HTTP\n6 HTTP\n7 HTTP\n8 HTTP\n9 HTTP\n10 HTTP\n11 HTTP\n"
        "11 HTTP\n146 OZR\ndone\n100 HTTP\n101 HTTP\n102 HTTP\n103 HTTP\n2 HTTP\n0\n");
    ScriptHost designer(Edition::Design);
    EXPECT_EQ(designer.Run("var s = new httpSession(); print(\"[\" + s.server + \"]\"); " +
                           Show("s.get(\"x\")") + "var a = new httpAsyncSession(); print(a.sessions); " +
                           Show("a.isBusy()")),
              "[]\n337 OZR\n0\n337 OZR\n");
}

TEST(HttpClasses, WaitAsLongAsARequestSays) {
    TestServer silent([](TestPeer& peer) { peer.WaitForEnd(); });
    Site site({{"/menu.ozr", "var s = findHttpSession(\"" + silent.Url("/") +
                                 "\"); var r = s.createRequest(\"/x\"); r.timeout = 1; s.get(r);"}});
    ScriptHost host;
    EXPECT_EQ(host.RunUrl(site.Url("/menu.ozr")).substr(0, 2), "6:");
    EXPECT_EQ(host.requestStates, "1 0 ");
}

TEST(HttpClasses, LogRequestsWithoutPasswords) {
    const plat::TempFolder folder;
    Site site({{"/menu.ozr",
                "var s = getHttpSession(); var r = s.createRequest(\"x?token=t1\"); r.addParam(\"name\", "
                "\"n1\"); r.addParam(\"PassWord\", \"p1\"); s.post(r);"}});
    ScriptHost host;
    ASSERT_TRUE(host.context->SetWorkFolder(folder.Name()));
    const std::string log = folder.Name() + "/http.log";
    host.RunUrl(site.Url("/menu.ozr"));
    EXPECT_FALSE(std::filesystem::exists(log));
    host.context->options = OzrContext::logsHttp;
    host.RunUrl(site.Url("/menu.ozr"));
    const std::string text = plat::ReadFile(log).value_or("");
    EXPECT_EQ(text, "------->\nPOST " + site.Url("/x?token=***") +
                        "\n\tname: n1\n\tPassWord: ***\n<-------\nstatus code 404\nbody size 7\nmissing\n");
    EXPECT_EQ(std::filesystem::status(log).permissions(), std::filesystem::perms(0600));
}

namespace {

const std::string listener = R"(
    var open = 0;
    httpAsyncSession session {
        function OnSessionEnd(event) {
            print(event.id, event.status, event.response.body, isBusy(event.id), event.message);
        }
    }
)";

// It may come while the start script still runs, or later.
void ExpectEvent(ScriptHost& host, const std::string& printed, const char* event) {
    EXPECT_TRUE(printed.find(event) != std::string::npos || host.WaitForPrint(event)) << event;
}

} // namespace

TEST(BackgroundRequests, EndWithAnEvent) {
    plat::StopSignal isThrough; // until then the requests are under way, however slow the script is
    TestServer slow([&](TestPeer& peer) {
        if (peer.ReadHead().starts_with("POST")) peer.Read(3);
        isThrough.WaitFor(std::chrono::seconds(60));
        peer.Send("HTTP/1.1 200 OK\r\nContent-Length: 6\r\nConnection: close\r\n\r\nanswer");
    });
    Site site({{"/menu.ozr", listener + "var a = \"" + slow.Url("/a") + "\";" + R"(
        session.get("first", a);
        print(session.isBusy("first"), session.isBusy(), session.isBusy("none"), session.sessions);
        try { session.get("first", a); } catch (e) { print(e.code); }
        var request = session.createRequest("second", a);
        print(session.isBusy("second"), session.sessions);
        request.addParam("x", "1");
        session.post(request);
        try { session.post(request); } catch (e) { print(e.code); }
        session.get("third", "http://localhost:1/");
    )"}});
    ScriptHost host;
    const std::string printed = host.RunUrl(site.Url("/menu.ozr")); // with the first events, maybe
    isThrough.Set();
    EXPECT_TRUE(printed.starts_with("1 1 0 1\n100\n0 2\n2\n")) << printed;
    for (const char* event : {"first 200 answer 0 \n", "second 200 answer 0 \n", "third 0  0 SOCKET 10061"})
        ExpectEvent(host, printed, event);
}

// But no event comes before a script's own end, so one that waits hears of the answer.
TEST(BackgroundRequests, StayBusyUntilTheScriptHasHeardOfTheEnd) {
    Site answer({{"/a", "answer"}});
    Site site({{"/menu.ozr", listener + "var a = \"" + answer.Url("/a") + "\";" + R"(
        function IsSending() { return session.isBusy(); }
        Number pings = 0;
        function OnPing() {
            pings = pings + 1;
            if (pings == 1) return print("later", IsSending(), IsSending(), session.isBusy("first"));
            print("on", IsSending());
            var start = _GetTickCount();
            while (_GetTickCount() - start < 1100) {} /* to look twice is not to wait */
            try { session.createRequest("first", "/a"); } catch (e) { print(e.code); }
            session.abort("first");                 /* who has heard that it is busy may do so */
            while (session.isBusy()) if (session.isBusy("first")) Sleep(0.01);
            session.createRequest("first", "/a");
            print("again", session.sessions);
        }
        for (var ping = 0; ping < 2; ping++) //.PostEvent(5001, "ping");
        session.get("second", a);
        for (var i = 0; i < 20; i++) findHttpSession(a).get(a); /* the answer comes */
        print("working", session.isBusy("second"), IsSending(), session.sessions);
        session.get("second", a);                   /* who has sent one may send the next */
        while (session.isBusy("second")) {}
        session.get("first", a);
        do Sleep(0.01); while (session.sessions > 0);
        print("waited", session.isBusy("first"));
    )"}});
    ScriptHost host;
    const std::string printed = host.RunUrl(site.Url("/menu.ozr"));
    EXPECT_TRUE(printed.starts_with("working 1 1 1\nwaited 0\n")) << printed;
    ExpectEvent(host, printed, "later 1 1 1\non 1\n100\nagain 1\n");
    ExpectEvent(host, printed, "first 200 answer 0 \n");
}

TEST(BackgroundRequests, CloseTheirConnections) {
    plat::StopSignal isClosed;
    TestServer server([&](TestPeer& peer) {
        peer.ReadHead();
        peer.Send("HTTP/1.1 200 OK\r\nContent-Length: 6\r\nConnection: Keep-Alive\r\n\r\nanswer");
        peer.WaitForEnd();
        isClosed.Set();
    });
    Site site({{"/menu.ozr", listener + "session.get(\"a\", \"" + server.Url("/") + "\");"}});
    ScriptHost host;
    ExpectEvent(host, host.RunUrl(site.Url("/menu.ozr")), "a 200 answer 0 \n");
    EXPECT_TRUE(isClosed.WaitFor(std::chrono::seconds(60)));
}

TEST(BackgroundRequests, EndWhenTheScriptStopsThem) {
    TestServer silent([](TestPeer& peer) { peer.WaitForEnd(); });
    Site site(
        {{"/menu.ozr", listener + "session.get(\"a\", \"" + silent.Url("/") + "\"); session.abort(\"a\");"}});
    ScriptHost host;
    ExpectEvent(host, host.RunUrl(site.Url("/menu.ozr")), "a 0  0 ");
}

// Whatever state they are in: looking up, connected, reading, or handing over their answer.
TEST(BackgroundRequests, StopHalfWay) {
    std::atomic<int> served = 0;
    TestServer server([&](TestPeer& peer) {
        peer.ReadHead();
        peer.Send("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\n1234");
        if (served++ % 2) peer.Send("56789");
        peer.WaitForEnd();
    });
    constexpr int rounds = 6;
    for (int round = 0; round < rounds; round++) {
        ScriptHost host;
        host.Start("httpAsyncSession s { function OnSessionEnd(event) { print(event.status); } }\n"
                   "for (var i = 0; i < 100; i++) s.get(\"n\" + i, \"" +
                   server.Url("/") + "\"); print(\"all\");");
        const int wanted = served + round * 8;
        EXPECT_TRUE(host.WaitForPrint("all"));
        while (served < wanted) std::this_thread::yield();
        if (round % 3 == 0) host.context->Cleanup();
        if (round % 3 == 1) host.Run("s.abort();");
    }
}
