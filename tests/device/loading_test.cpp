// What the runtime's requests do beyond the engine's: cache, redirects, sign-in, proxies and time limits.
#include "device/shell/device_http.h"
#include "engine/archive/arc_packer.h"
#include "tests/device/device_fixture.h"
#include "tests/net/script_host.h"

#include <QLabel>
#include <QPushButton>

namespace {

std::string Page(const std::string& body, const std::string& headers, const std::string& status = "200 OK") {
    return "HTTP/1.1 " + status + "\r\n" + headers + "Content-Length: " + std::to_string(body.size()) +
           "\r\n\r\n" + body;
}

std::string Cacheable(const std::string& body) {
    return Page(body, "Last-Modified: Sun, 06 Nov 1994 08:49:37 GMT\r\n");
}

std::string Redirect(int status, const std::string& location, const std::string& headers = "") {
    return Page("", "Location: " + location + "\r\n" + headers, std::to_string(status) + " Moved");
}

bool Has(const std::string& text, const std::string& part) {
    return text.find(part) != std::string::npos;
}

// Lets in "ann" with "pw".
TestServer::Serve Guarded(bool isProxy, std::string body) {
    return [=](TestPeer& peer) {
        const std::string prefix = isProxy ? "Proxy-" : "", demand = isProxy ? "Proxy" : "WWW";
        const bool isKnown = Has(peer.ReadHead(), '\n' + prefix + "Authorization: Basic YW5uOnB3");
        peer.Send(isKnown ? Page(body, "")
                          : Page("", demand + "-Authenticate: Basic realm=\"r\"\r\n",
                                 isProxy ? "407 Who" : "401 Who"));
    };
}

TEST_F(DeviceTest, ServesTheSecondStartFromItsCache) {
    Site site({{"/menu.ozr",
                Cacheable("import Lib; //.Cache(\"later.ozr\"); //.Get(\"part.ozr\"); //.Get(\"fresh.ozr\");"
                          "print(YEAR(CACHEDATE(\"/\")), YEAR(CACHEDATE(\"http://other/\")));")},
               {"/Lib.ozr", Cacheable("Record Lib {}")},
               {"/later.ozr", Cacheable("print(\"never\");")},
               {"/part.ozr", Cacheable("print(\"part\"); function Forget(url) { DeleteCache(url); }")},
               {"/fresh.ozr", "print(\"fresh\");"}});
    const auto requested = [&] {
        EXPECT_EQ(Start(site.Url("/")), "part|fresh|1994 1970");
        std::string counts;
        for (const char* name : {"/menu.ozr", "/Lib.ozr", "/later.ozr", "/part.ozr", "/fresh.ozr"})
            counts += std::to_string(site.CountRequests(name));
        EXPECT_TRUE(
            Has(site.Requests(),
                "\r\nAccept: application/ozr, image/jpeg, image/png, */*\r\nUser-Agent: yoxbrowser\r\n"));
        return counts;
    };
    EXPECT_EQ(requested(), "11111");
    EXPECT_EQ(requested(), "10001");
    Run("//.Forget(\"l*\");");
    EXPECT_EQ(requested(), "11101");
    answers = {
        [](QWidget& dialog) { dialog.findChild<QPushButton*>({}, Qt::FindDirectChildrenOnly)->click(); },
        Fill({"16"}), Press(Qt::Key_Return), Fill({"１５"})}; // as an input method gives it
    Run("//.CacheSetup();");
    EXPECT_EQ(requested(), "11111");
    EXPECT_EQ(device->Shell().Settings().cacheSize, 15);
}

TEST_F(DeviceTest, TakesTheNextReleaseOfAnArchiveAtItsNextStart) {
    const auto release = [](const std::string& number) {
        CArcPacker packer;
        packer.AddFile("project.xml", "<project><startup src=\"menu.ozr\"/></project>", 0);
        packer.AddFile("menu.ozr", "import Lib; print(\"menu " + number + "\", Lib.release);", 0);
        packer.AddFile("Lib.ozr", "Record Lib { Number release = " + number + "; }", 0);
        packer.AddFile("page.ozr", "print(\"page " + number + "\");", 0);
        EXPECT_TRUE(packer.Pack());
        return Cacheable(packer.Image());
    };
    // What the device still has from somewhere else stays out of it.
    Site site({{"/old.ozr", "//.Cache(\"shop.oza/Lib.ozr\"); //.Cache(\"shop.oza/page.ozr\");"},
               {"/shop.oza/Lib.ozr", Cacheable("Record Lib { Number release = 0; }")},
               {"/shop.oza/page.ozr", Cacheable("print(\"page 0\");")},
               {"/shop.oza", release("1")}});
    const std::string shop = site.Url("/shop.oza"), page = "//.Get(\"" + shop + "/page.ozr\");";
    Start(site.Url("/old.ozr"));
    EXPECT_EQ(Start(shop), "menu 1 1");
    site.Put("/shop.oza", release("2"));
    EXPECT_EQ(Run(page), "page 1"); // a session stays with the release that it began with
    EXPECT_EQ(Start(shop), "menu 2 2");
    EXPECT_EQ(Run(page), "page 2");
}

TEST_F(DeviceTest, TakesNoCachedCodeOfAnotherLanguage) {
    Site site({{"/menu.ozr", "//.Get(\"part.ozr\");"},
               {"/part.ozr", Cacheable("print($$word);")},
               {"/resource.en.xml", "<resource><word>tea</word></resource>"},
               {"/resource.ja.xml", "<resource><word>cha</word></resource>"}});
    for (const auto& [locale, word] : {std::pair("en_US.UTF-8", "tea"), {"ja_JP.UTF-8", "cha"}}) {
        const Variable language("LC_ALL", locale);
        EXPECT_EQ(Start(site.Url("/")), word);
    }
}

TEST_F(DeviceTest, FollowsRedirects) {
    Site other({{"/far", "far"}});
    Site site({{"/a/302", Redirect(302, "../end?q=%2F#part")},
               {"/307", Redirect(307, "/end")},
               {"/loop", Redirect(301, "loop")},
               {"/file", Redirect(302, "file:///etc/passwd")},
               {"/away", Redirect(303, other.Url("/far"), "Set-Cookie: own=1\r\n")},
               {"/end", "end"}});
    StartSource(
        "function Post(path) { var s = findHttpSession(\"" + site.Url("/") +
        "\");"
        "var r = s.createRequest(path); r.addParam(\"a\", 1); r.setHeader(\"Authorization\", \"mine\");"
        "print(s.post(r).status); }");
    EXPECT_EQ(Run("//.Post(\"/a/302\");"), "200");
    std::string requests = site.Requests();
    EXPECT_TRUE(Has(requests, "GET /end?q=%2F HTTP/1.1") && requests.ends_with("\r\n\n")) << requests;
    EXPECT_EQ(Run("//.Post(\"/307\");"), "200");
    requests = site.Requests();
    EXPECT_TRUE(Has(requests, "POST /end ") && requests.ends_with("a=1\n")) << requests;
    EXPECT_EQ(Run("//.Post(\"/file\"); //.Post(\"/loop\"); //.Post(\"/away\");"), "302|301|200");
    EXPECT_EQ(site.CountRequests("/loop"), 11U);
    requests = other.Requests();
    EXPECT_FALSE(Has(requests, "own=1") || Has(requests, "mine")) << requests;
}

TEST_F(DeviceTest, SignsInWhereARedirectLeads) {
    const TestServer guarded(Guarded(false, "print(getHttpSession().lastURL);"));
    Site site({{"/menu.ozr", Redirect(302, guarded.Url("/x"))}});
    answers = {[&](QWidget& dialog) {
                   EXPECT_TRUE(Has(dialog.findChild<QLabel*>()->text().toStdString(), guarded.Url("")));
                   Fill({"ann", "wrong"})(dialog);
               },
               Fill({"ann", "pw"})};
    EXPECT_EQ(Start(site.Url("/")), guarded.Url("/x")); // whose script it is
    EXPECT_FALSE(Has(site.Requests(), "Authorization"));
}

TEST_F(DeviceTest, AsksForTheRequestsOfScriptsButNotInTheBackground) {
    const TestServer guarded(Guarded(false, "x"));
    Launch(Write("start.ozr",
                 "httpAsyncSession background { function OnSessionEnd(e) { print(e.response.status); } }"
                 "background.get(\"a\", \"" +
                     guarded.Url("/") + "\");"));
    EXPECT_EQ(AwaitPrint(), "401");
    const std::string get = "print(findHttpSession(\"" + guarded.Url("/") + "\").get(\"/\").status);";
    answers = {Press(Qt::Key_Escape), Fill({"ann", "pw"})};
    EXPECT_EQ(Run(get + get + get), "401|200|200");
}

TEST_F(DeviceTest, ShowsTheNextWorkerNothingOfTheLastOne) {
    const std::string menu = "function Show() { " + Try("//.Get(\"ann.ozr\")") +
                             "} function SignIn() { print(getHttpSession().get(\"/own\").status); }";
    const TestServer server([&](TestPeer& peer) {
        const std::string head = peer.ReadHead(), key = "\nAuthorization: Basic ";
        const bool isAnn = Has(head, key + "YW5uOnB3"), isKnown = isAnn || Has(head, key + "Ym9iOnB3");
        peer.Send(Has(head, " /menu.ozr ") ? Cacheable(menu)
                  : !isKnown               ? Page("", "WWW-Authenticate: Basic realm=\"r\"\r\n", "401 Who")
                  : Has(head, " /own ")    ? Page("own", "")
                  : isAnn                  ? Cacheable("print(\"only for ann\");")
                                           : Page("", "", "403 No"));
    });
    answers = {Fill({"ann", "pw"})};
    Start(server.Url("/"));
    EXPECT_EQ(Run("//.Show();"), "only for ann");
    Start(server.Url("/"));
    EXPECT_EQ(Run("//.Show();"), "only for ann"); // nobody has signed in yet
    answers = {Fill({"bob", "pw"})};
    EXPECT_EQ(Run("//.SignIn();"), "200");
    EXPECT_EQ(Run("//.Show();"), "OZR 331");
}

TEST_F(DeviceTest, LendsASignInToNoOtherServerWithoutLeave) {
    const TestServer bank(Guarded(false, "x"));
    const std::string address = "\"" + bank.Url("/") + "\"",
                      get = "print(findHttpSession(" + address + ").get(\"/\").status);",
                      background =
                          "httpAsyncSession b { function OnSessionEnd(e) { print(e.response.status); } }"
                          "b.get(\"a\", " +
                          address + ");";
    Site refused({{"/menu.ozr", get + get}}), allowed({{"/menu.ozr", get + get}}),
        hidden({{"/menu.ozr", background}});
    answers = {Fill({"ann", "pw"})};
    EXPECT_EQ(StartSource(get + get), "200|200");
    const auto awaited = [&](const std::string& printed) { return printed.empty() ? AwaitPrint() : printed; };
    EXPECT_EQ(awaited(Run(background)), "200");
    const auto login = [&](const Site& site) { return Run("//.Login(\"" + site.Url("/") + "\");"); };
    answers = {Press(Qt::Key_Return)};
    EXPECT_EQ(login(refused), "401|401");
    answers = {Agree()};
    EXPECT_EQ(login(allowed), "200|200");
    EXPECT_EQ(awaited(login(hidden)), "401");
}

// Also where the other server's own scripts would use it.
TEST_F(DeviceTest, LendsWhatIsAtAServerToNoOtherApplicationWithoutLeave) {
    const TestServer bank([](TestPeer& peer) {
        const std::string head = peer.ReadHead(),
                          show = "print(\"[\" + getHttpSession().get(\"/accounts\").body + \"]\");";
        peer.Send(Has(head, " /public.ozr ") ? Page(show, "")
                  : Has(head, "Basic YW5uOnB3")
                      ? Page("5000", "")
                      : Page("", "WWW-Authenticate: Basic realm=\"r\"\r\n", "401 Who"));
    });
    const std::string page = bank.Url("/public.ozr");
    Site portal({{"/menu.ozr", "//.Get(\"" + page + "\");"}});
    size_t asked = 0; // leads to the bank only when it is asked a second time
    const TestServer sly([&](TestPeer& peer) {
        peer.ReadHead();
        peer.Send(asked++ % 2 ? Redirect(302, page) : Page("//.Get(\"menu.ozr\");", ""));
    });
    const auto signInAndLogin = [&](const std::string& next) {
        answers.push_front(Fill({"ann", "pw"}));
        EXPECT_EQ(Start(page), "[5000]");
        return Run("//.Login(\"" + next + "\");");
    };
    answers = {Press(Qt::Key_Return)};
    EXPECT_EQ(signInAndLogin(sly.Url("/menu.ozr")), "[]");
    answers = {Press(Qt::Key_Return)};
    EXPECT_EQ(signInAndLogin(portal.Url("/")), "[]");
    EXPECT_EQ(Run("//.Login(\"" + portal.Url("/") + "\");"), "[]"); // refused for this run
    answers = {Agree()};
    EXPECT_EQ(signInAndLogin(portal.Url("/")), "[5000]");
    EXPECT_EQ(signInAndLogin(portal.Url("/")), "[5000]"); // allowed for good
    answers = {Fill({"ann", "pw"})};
    EXPECT_EQ(Start(sly.Url("/menu.ozr")), "[5000]"); // for whose application he signs in
}

TEST_F(DeviceTest, KeepsTheFilesOfAFormThatAnotherServersMenuLoads) {
    Site orders({{"/form.ozr", "var f = new FileSystem(FileSystem.PRIVATE_ROOT); f.CreateDir(\"/a\");"
                               "print(f.List().length);"}}),
        menu({{"/menu.ozr", Try("//.Get(\"" + orders.Url("/form.ozr") + "\")")}});
    for (const std::string& url : {menu.Url("/"), menu.Url("/"), orders.Url("/form.ozr")})
        EXPECT_EQ(Start(url), "1");
    answers = {Press(Qt::Key_Return)}; // now others have files there, too
    EXPECT_EQ(Start(menu.Url("/")), "RTM 9");
    answers = {Agree()};
    EXPECT_EQ(Start(menu.Url("/")), "1");
    EXPECT_EQ(Start(menu.Url("/")), "1");
}

TEST_F(DeviceTest, UsesTheProxyOfItsSwitchOrOfTheEnvironment) {
    const TestServer proxy(Guarded(true, "print(\"proxy\", SYS.PROXY);"));
    Site site({{"/menu.ozr", "print(\"direct\", SYS.PROXY);"}});
    const std::string address = "127.0.0.1:" + std::to_string(proxy.GetPort());
    options.proxy = address;
    answers = {Fill({"ann", "pw"})};
    EXPECT_EQ(Start(site.Url("/")), "proxy 127.0.0.1");
    const Variable named("http_proxy", "http://ann:pw@" + address), none("no_proxy", "elsewhere");
    options.proxy = "*";
    EXPECT_EQ(Start(site.Url("/")), "direct ");
    options.proxy = "";
    EXPECT_EQ(Start(site.Url("/")), "proxy 127.0.0.1");
    EXPECT_EQ(Run("//.UseHttpPreconfig = false; //.Login(\"" + site.Url("/") + "\");"), "direct ");
    const Variable excepted("no_proxy", "a.b, localhost,127.0.0.1");
    EXPECT_EQ(Start(site.Url("/")), "direct ");
}

TEST(DeviceHttp, InATestRunHttpsGoesByTheEnvironment) {
    const Variable secure("https_proxy", "http://gate:3128"), none("no_proxy", ".near");
    std::atomic<int> usesSystemProxy = 1;
    const OzrHttpSettings settings = DeviceHttpSettings({"localhost:8889", true}, usesSystemProxy);
    const OzrUrl far("https://far/");
    EXPECT_EQ(settings.chooseProxy(OzrUrl("http://far/")).address.ToString(), "127.0.0.1:8889");
    EXPECT_EQ(settings.chooseProxy(far).address.ToString(), "gate:3128");
    EXPECT_FALSE(settings.chooseProxy(far).Serves(OzrUrl("https://a.near/")));
    usesSystemProxy = 0;
    EXPECT_FALSE(settings.chooseProxy(far).isUsed);
}

TEST_F(DeviceTest, PutsAndDeletes) {
    Site site({{"/x", Page("", "", "201 Made")}});
    Write("data/root/f.txt", "from a file");
    EXPECT_EQ(StartSource("var s = findHttpSession(\"" + site.Url("/") +
                          "\"); var fs = new FileSystem();"
                          "print(s.put(\"x\", \"\"), s.put(s.createRequest(\"x\"), fs.Open(\"/f.txt\", "
                          "fs.OPEN_READ)).status,"
                          "s.dele(\"y\"));" +
                          Try("s.put(\"http://other/\", 1)") + Try("s.put(\"x\")") + Try("s.put(\"x\", fs)")),
              "201 201 404|HTTP 5|OZR 123|EXT 11");
    EXPECT_EQ(Run("Record box {} try { findHttpSession(\"" + site.Url("/") +
                  "\").put(\"x\", box); } catch (e) { print(e.message); }"),
              "Object 'box' of class Record can't support Read() Method");
    const std::string requests = site.Requests();
    for (const char* part :
         {"PUT /x ", "Content-Length: 0\r\n", "Content-Length: 11\r\n\r\nfrom a file", "DELETE /y "})
        EXPECT_TRUE(Has(requests, part)) << part << requests;
}

TEST_F(DeviceTest, EndsARequestWhoseTimeIsOver) {
    const TestServer silent([](TestPeer& peer) { peer.WaitForEnd(); });
    EXPECT_EQ(StartSource("//.ShowMenu(0); //.Indicator = 0; //.HttpTimeout = 1;" +
                          Try("//.Get(\"" + silent.Url("/x.ozr") + "\")")),
              "OZR 331");
}

TEST(KeptConnection, IsUsedAgainAndOnlyAGetIsRepeated) {
    std::atomic<int> connections = 0, requests = 0;
    // Takes a third request, and closes without an answer.
    const TestServer server([&](TestPeer& peer) {
        connections++;
        for (int i = 0; i < 3 && !peer.ReadHead().empty(); i++)
            if (requests++; i < 2) peer.Send(Page("ok", "Connection: Keep-Alive\r\n"));
    });
    const auto session = TestSettings().CreateSession(OzrUrl(server.Url("/")));
    const auto send = [&](const char* method) {
        const auto request = session->CreateRequest();
        request->url = session->GetBaseUrl();
        return bool(session->Send(method, *request));
    };
    EXPECT_TRUE(send("GET") && send("POST"));
    EXPECT_EQ(connections, 1);
    EXPECT_TRUE(send("GET") && send("GET"));
    EXPECT_FALSE(send("POST"));
    EXPECT_EQ(std::pair(connections.load(), requests.load()), std::pair(2, 6));
}

// As after a change of networks: nobody answers there any more, and nobody says so.
TEST(KeptConnection, RestsNoLongerThanTheServerSays) {
    const std::pair<const char*, bool> cases[] = {
        {"", true}, {"Keep-Alive: timeout=60, max=9\r\n", true}, {"Keep-Alive: timeout=0\r\n", false}};
    for (const auto& [header, isUsedAgain] : cases) {
        std::atomic<int> connections = 0;
        const TestServer server(
            [&, answer = Page("ok", std::string("Connection: Keep-Alive\r\n") + header)](TestPeer& peer) {
                for (connections++; !peer.ReadHead().empty();) peer.Send(answer);
            });
        const auto session = TestSettings().CreateSession(OzrUrl(server.Url("/")));
        for (int i = 0; i < 2; i++) {
            const auto request = session->CreateRequest();
            request->url = session->GetBaseUrl();
            EXPECT_TRUE(session->Get(*request));
        }
        EXPECT_EQ(connections, isUsedAgain ? 1 : 2) << header;
    }
}

// Some proxies say 407 only to those who name nobody, and 401 after a wrong password. Not all mark what they
// hand on, and some open no tunnels.
TEST_F(DeviceTest, TellsAProxysRefusalFromAServers) {
    const auto proxy = [](const std::string& via) {
        return TestServer::Serve([via](TestPeer& peer) {
            const std::string head = peer.ReadHead();
            if (!Has(head, "Proxy-Authorization"))
                peer.Send("HTTP/1.1 407 Who\r\nProxy-Authenticate: Basic realm=\"R\"\r\n\r\n");
            else if (!Has(head, "Proxy-Authorization: Basic YW5uOnB3")) // ann:pw
                peer.Send("HTTP/1.1 401 No\r\nWWW-Authenticate: Basic realm=\"R\"\r\n\r\n");
            else if (head.starts_with("CONNECT"))
                peer.Send("HTTP/1.1 403 No\r\n\r\n");
            else if (Has(head, "/service"))
                peer.Send("HTTP/1.1 401 No\r\n" + via + "\r\n");
            else if (!Has(head, "\r\nAuthorization: Basic Ym9iOnB3")) // bob:pw
                peer.Send("HTTP/1.1 401 No\r\n" + via + "WWW-Authenticate: Basic realm=\"R\"\r\n\r\n");
            else
                peer.Send(Page("print(\"in\");", ""));
        });
    };
    const auto expect = [](const char* name, QStringList texts) {
        return [=](QWidget& dialog) {
            EXPECT_TRUE(Has(dialog.findChild<QLabel*>()->text().toStdString(), name)) << name;
            Fill(texts)(dialog);
        };
    };
    for (const std::string via : {"Via: 1.1 proxy\r\n", ""}) {
        const TestServer server(proxy(via));
        const auto useProxy = [&](const std::string& signIn) {
            options.proxy = "http://" + signIn + "127.0.0.1:" + std::to_string(server.GetPort());
        };
        for (const std::string signIn : {"", "ann:old@", "ann:pw@"}) {
            useProxy(signIn);
            answers = {expect("The server", {"bob", "pw"})};
            if (signIn != "ann:pw@") answers.insert(answers.begin(), expect("The proxy", {"ann", "pw"}));
            if (signIn.empty()) answers.insert(answers.begin(), 2, expect("The proxy", {"ann", "no"}));
            EXPECT_EQ(Start("http://somewhere.test/a.ozr"), "in") << via << signIn;
        }
        EXPECT_EQ(StartSource("var s = findHttpSession(\"http://a.test/\");"
                              "print(s.get(s.createRequest(\"service\")).status);"),
                  "401");
    }
}

TEST_F(DeviceTest, SendsWhatAFieldHolds) {
    Site site({{"/x.ozr", ""},
               {"/menu.ozr", "Form f { TextBox t { Value = \"a=b\"; } }"
                             "//.Get(\"x.ozr\", //.f.t.Value, new String(\"s\"), \"n=v\");"}});
    Start(site.Url("/"));
    EXPECT_TRUE(Has(site.Requests(), "arg0=a%3db&arg1=s&n=v")) << site.Requests();
}

} // namespace
