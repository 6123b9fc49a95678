// The test server in the real main window, asked as a runtime asks it.
#include "designer/base/texts/texts.h"
#include "designer/debug/test_server_room.h"
#include "designer/debug/traffic/add_redirect_dlg.h"
#include "designer/debug/traffic/log_doc.h"
#include "designer/editor/documents/generic_file_doc.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/project_room.h"
#include "designer/project/scripts/script_support.h"
#include "engine/net/loader/request_resolver.h"
#include "platform/base/text/codepage.h"
#include "tests/designer/fixture/designer_test.h"
#include "tests/net/test_server.h"
#include "tests/reserved_port.h"

#include <QComboBox>
#include <QFileInfo>
#include <QLineEdit>
#include <QProcess>
#include <QPushButton>
#include <QSpinBox>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTreeWidget>
#include <QXmlStreamReader>
#include <unistd.h>

namespace {

// Answers with all that it was sent.
void Echo(TestPeer& peer) {
    std::string request = peer.ReadHead();
    if (request.starts_with("POST")) request += "|" + peer.Read(5);
    peer.Send("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(request.size()) + "\r\n\r\n" + request);
}

class Serving : public DesignerTest, public IBreakpointLink {
protected:
    void SetUp() override {
        Write("shop/menu.ozr", "print(1);\nprint(2);\n");
        Write("shop/secret.txt", "not of the project");
        StartWithShop();
        Settings().httpPort = port_.Number();
        Settings().useIEProxy = false;
        ProjectConsent(Project().Folder()).TakeAsOwn();
    }
    void TearDown() override { Room().StopTestServer(); }

    bool IsRunning() const override { return true; }
    void AddBreakpoint(const std::string& key, MarkedRange) override { told += '+' + key; }
    void RemoveBreakpoint(const std::string& key, MarkedRange) override { told += '-' + key; }

    TestServerRoom& Room() { return Get<TestServerRoom>(); }
    CAppRootNode& Root() { return Get<ProjectRoom>().Root(); }
    CProject& Project() { return *Root().GetActiveProject(); }
    CProject& OpenGift() { // of a stranger
        Write("gift/gift.ypm", "<?xml version=\"1.0\"?><YoxDesigner fileversion='04.05.00'><project "
                               "name='gift'/></YoxDesigner>");
        return *Root().OpenProject(Path("gift/gift.ypm"));
    }
    void Serve() { ASSERT_TRUE(Room().StartTestServer(Project(), *this, {})); }

    std::unique_ptr<QTcpSocket> Send(const QString& line, const QString& rest = "\r\n") {
        auto socket = std::make_unique<QTcpSocket>();
        socket->connectToHost(QHostAddress::LocalHost, Settings().httpPort);
        socket->write((line + " HTTP/1.1\r\n" + rest).toUtf8());
        return socket;
    }
    QString Ask(const QString& line, const QString& rest = "\r\n") {
        const auto socket = Send(line, rest);
        EXPECT_TRUE(WaitFor([&] { return socket->state() == QAbstractSocket::UnconnectedState; }));
        Settle();
        return socket->readAll();
    }
    int StatusOf(const QString& url) { return Ask("GET " + url).section(' ', 1, 1).toInt(); }

    const TestServer outside{Echo};
    const QString far = QString::fromStdString(outside.Url("/"));
    std::string told;

private:
    const ReservedPort port_;
};

TEST_F(Serving, GivesUnsavedTextWithItsBreakpointsAndNothingOutsideTheProject) {
    const QString base = Project().GetPreviewUrl();
    Root().OpenFileAtLine(Path("shop/menu.ozr"), {2});
    qobject_cast<CGenericFileDoc*>(Documents().Active())->SetText("print(1);\nprint(22);\n");
    Root().OpenFileAtLine(Path("shop/menu.ozr"), {2});
    Press("F9");
    Serve();
    const QString answer = Ask("GET " + base + "menu.ozr");
    EXPECT_TRUE(answer.endsWith("print(22);\n") && answer.contains("yox_break_point: 10,"))
        << answer.toStdString();
    const CPjFile& file = *Root().FindFileNode(Path("shop/menu.ozr"));
    EXPECT_EQ(file.BreakpointRanges().size(), 1u);
    EXPECT_EQ(told, "");
    Press("F9");
    EXPECT_EQ("-" + answer.section("YoxResourceId: ", 1).section("\r\n", 0, 0).toStdString(), told);

    const std::pair<QString, int> refused[] = {
        {base + "secret.txt", 400},
        {base + "../../../../etc/passwd", 400},
        {base + "menu.ozr?x=1", 400},
        {base, 404},
        {QString("http://localhost:%1/x").arg(Settings().httpPort), 404},
        {"http://127.0.0.1:1/", 500},
    };
    for (const auto& [url, status] : refused) EXPECT_EQ(StatusOf(url), status) << url.toStdString();
    Room().StopTestServer();
    EXPECT_FALSE(file.IsServed());
    Documents().CloseWithoutAsking(*Documents().Active());
}

TEST_F(Serving, ForwardsAndRedirectsWithQueryBodyAndSignIn) {
    Settings().redirects = {{"http://old.example/a/", far + "b", ""}};
    Settings().defaultUserID = "me";
    Settings().defaultPassword = "pü";
    Serve();
    const QString echo = Ask("POST http://old.example/a/c.cgi?q=%7e+&r", "Content-Length: 5\r\n\r\nx=a&y");
    for (const char* part : {"POST /b/c.cgi?q=%7e+&r HTTP", "Authorization: Basic bWU6cMO8", "|x=a&y"})
        EXPECT_TRUE(echo.contains(part)) << echo.toStdString();
    EXPECT_EQ(Room().Logs().back()->RowText().section('?', 0, 0), "POST http://old.example/a/c.cgi");

    Settings().redirects = {{"Project:gone", far, ""}};
    ExpectBox("gone");
    EXPECT_FALSE(Room().StartTestServer(Project(), *this, {}));
}

// Any script can find the port, and write any header.
TEST_F(Serving, GoesByTheRequestLineAlone) {
    Settings().redirects = {{"http://old.example/", far, ""}};
    Settings().defaultUserID = Settings().defaultPassword = "me";
    Serve();
    const QString menu = OzrUrl(Project().GetPreviewUrl().toStdString() + "menu.ozr").GetPath().c_str();
    const std::pair<QString, QString> cases[] = {
        {menu, "yoxdesigner.invalid"}, {"//yoxdesigner.invalid" + menu, "x"}, {"/a", "old.example"}};
    for (const auto& [target, host] : cases)
        EXPECT_TRUE(Ask("GET " + target, "Host: " + host + "\r\n\r\n").contains(" 404 "))
            << target.toStdString();
}

// An own project has both without a question.
TEST_F(Serving, AStrangersRunAsksForOtherProjectsAndThePassword) {
    CProject& gift = OpenGift();
    Settings().redirects = {{"http://old.example/", far, ""}};
    Settings().defaultUserID = Settings().defaultPassword = "me";
    const QString menu = Project().GetPreviewUrl() + "menu.ozr";
    ExpectBox("gift wants more than its own files", "Do Not Allow"); // once
    for (const bool isAllowed : {false, true}) {
        if (isAllowed) ProjectConsent(gift.Folder()).Give();
        ASSERT_TRUE(Room().StartTestServer(gift, *this, {}));
        EXPECT_EQ(StatusOf(menu), isAllowed ? 200 : 404);
        EXPECT_EQ(Ask("GET http://old.example/a").contains("Authorization"), isAllowed);
    }
}

TEST_F(Serving, ForwardsThroughTheProxyOfTheSettingsOrOfARedirection) {
    const TestServer other{AnswerWith("HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nother")};
    Settings().defaultProxyHost = "127.0.0.1";
    Settings().defaultProxyPort = QString::number(outside.GetPort());
    Settings().proxyNoUseList = "local*";
    Settings().redirects = {
        {"http://old.example/", "http://new.example/", QString("127.0.0.1:%1").arg(other.GetPort())}};
    Serve();
    EXPECT_TRUE(Ask("GET http://far.example/a?b=1").contains("GET http://far.example/a?b=1 HTTP"));
    EXPECT_TRUE(Ask("GET " + far + "direct").contains("GET /direct HTTP"));
    EXPECT_TRUE(Ask("GET http://old.example/a").endsWith("other"));
}

// The runtime knows the designer only, so it says for which proxy a sign-in is.
TEST_F(Serving, EachProxyGetsItsOwnSignIn) {
    const auto guarded = [](const std::string& signIn) {
        return TestServer::Serve([signIn](TestPeer& peer) {
            const bool isKnown =
                peer.ReadHead().find("Proxy-Authorization: " + signIn + "\r\n") != std::string::npos;
            peer.Send(isKnown ? "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nin"
                              : "HTTP/1.1 407 Who\r\nProxy-Authenticate: Basic\r\nContent-Length: 0\r\n\r\n");
        });
    };
    const std::string ann = "Basic YW5uOnB3", carl = "Basic Y2FybDpwdw==";
    const TestServer office(guarded(ann)), branch(guarded(carl));
    const auto nameOf = [](const TestServer& proxy) { return QString("127.0.0.1:%1").arg(proxy.GetPort()); };
    const auto typed = [&](const std::string& signIn, const TestServer& proxy) {
        return "Proxy-Authorization: " + QString::fromStdString(signIn) + "\r\nYoxProxy: " + nameOf(proxy) +
               "\r\n\r\n";
    };
    Settings().defaultProxyHost = "127.0.0.1";
    Settings().defaultProxyPort = QString::number(office.GetPort());
    Settings().redirects = {{"http://old.example/", "http://new.example/", nameOf(branch)}};
    Serve();
    const QString far = "GET http://far.example/a", old = "GET http://old.example/a";
    EXPECT_TRUE(Ask(far).contains("YoxProxy: " + nameOf(office) + "\r\n"));
    EXPECT_TRUE(Ask(far, typed(ann, office)).endsWith("in"));
    EXPECT_TRUE(Ask(old, typed(ann, office)).contains("YoxProxy: " + nameOf(branch) + "\r\n"));
    EXPECT_TRUE(Ask(old, typed(carl, branch)).endsWith("in"));
    EXPECT_TRUE(Ask(far, typed(carl, branch)).endsWith("in"));
    EXPECT_TRUE(Ask(old).endsWith("in"));
}

TEST_F(Serving, TheProxysPasswordReachesTheProxyAlone) {
    const TestServer asking{AnswerWith("HTTP/1.1 407 Who\r\nWWW-Authenticate: Basic\r\n"
                                       "Proxy-Authenticate: Basic\r\nContent-Length: 0\r\n\r\n")};
    const QString typed = "proxy-authorization: Basic dHlwZWQ6eA==\r\n\r\n", own = " Basic YW5uOnB3",
                  address = QString("127.0.0.1:%1").arg(outside.GetPort());
    const QByteArray proxyBefore = qgetenv("http_proxy"), listBefore = qgetenv("no_proxy");
    qputenv("http_proxy", ("http://ann:pw@" + address).toUtf8());
    qputenv("no_proxy", "localhost");
    Settings().useIEProxy = true;
    Settings().redirects = {
        {"http://old.example/", "http://new.example/", "localhost:" + address.section(':', 1)}};
    Serve();
    EXPECT_TRUE(Ask("GET http://far.example/a").contains(own));
    const QString second = Ask("GET http://far.example/a", typed);
    EXPECT_TRUE(second.contains("dHlwZWQ6eA==") && !second.contains(own)) << second.toStdString();
    const QString cancelled = "YoxProxy: " + address + "\r\n\r\n";
    EXPECT_TRUE(Ask("GET http://far.example/a", cancelled).contains(own));
    const QString redirected = Ask("GET http://old.example/a", typed);
    EXPECT_FALSE(redirected.contains(own) || redirected.contains("dHlwZWQ6eA==")) << redirected.toStdString();
    EXPECT_FALSE(Ask("GET " + far + "direct", typed).contains("dHlwZWQ6eA=="));
    EXPECT_EQ(Room().Logs().back()->ShownRequestHeaders().Get(proxySignInHeader), "");
    const QString refusal = Ask("GET " + QString::fromStdString(asking.Url("/")));
    EXPECT_TRUE(refusal.contains(" 407 ") && refusal.contains("Proxy-Authenticate: None"))
        << refusal.toStdString();
    EXPECT_FALSE(refusal.contains("Basic"));
    qputenv("http_proxy", proxyBefore);
    qputenv("no_proxy", listBefore);
}

// A runtime writes paths in Shift_JIS, or in UTF-8 with either "〜" where it has learned that the server
// wants that.
TEST_F(Serving, FindsFilesAndRedirectionsByBothFormsOfAPath) {
    Write("site/site.ypm",
          "<?xml version=\"1.0\"?><YoxDesigner fileversion='04.05.00'><project name='site'>"
          "<files><ozrfolder><ozrfile path='明細.ozr'/><ozrfile path='é.ozr'/><ozrfile path='ﾃｪ.ozr'/>"
          "</ozrfolder></files></project></YoxDesigner>");
    for (const auto& [name, text] : {std::pair("明細", "detail"), {"é", "acute"}, {"ﾃｪ", "small"}})
        Write(QString("site/%1.ozr").arg(name), text);
    CProject* site = Root().OpenProject(Path("site/site.ypm"));
    ASSERT_TRUE(site);
    site->Settings().targetServerUrl = "http://shop.example/%E6%B3%A8%E6%96%87%E3%80%9C/";
    ProjectConsent(site->Folder()).Give();
    Settings().redirects = {{"http://old.example/注文/", far + "%E5%85%A5/", ""}};
    ASSERT_TRUE(Room().StartTestServer(*site, *this, {}));
    const std::pair<QString, QString> cases[] = {
        {"http://shop.example/%e6%b3%a8%e6%96%87%e3%80%9c/%e6%98%8e%e7%b4%b0.ozr", "detail"},
        {"http://shop.example/%92%8d%95%b6%81%60/%96%be%8d%d7.ozr", "detail"},
        {"http://shop.example/%e6%b3%a8%e6%96%87%ef%bd%9e/%c3%a9.ozr", "acute"},
        {"http://shop.example/%92%8d%95%b6%81%60/%c3%aa.ozr", "small"}, // its bytes are "ê", too
        {"http://old.example/%e6%b3%a8%e6%96%87/a", "GET /%e5%85%a5/a HTTP"},
        {"http://old.example/%92%8d%95%b6/a", "GET /%e5%85%a5/a HTTP"},
        {far + "%e6%96%87/caf%e9/%e3%80%9c", "GET /%e6%96%87/caf%e9/%e3%80%9c HTTP"},
        {far + "%e6%96%87/%ef%bd%9e/%f0%9f%98%80", "GET /%e6%96%87/%ef%bd%9e/%f0%9f%98%80 HTTP"},
        {far + "%95%b6/%81%60", "GET /%95%b6/%81%60 HTTP"}};
    for (const auto& [url, answer] : cases)
        EXPECT_TRUE(Ask("GET " + url).section("\r\n\r\n", 1).startsWith(answer)) << url.toStdString();
    EXPECT_TRUE(Room().Logs().front()->Url().endsWith("/明細.ozr"));
}

TEST_F(Serving, NamesAFileThatIsTheServersForItsQuery) {
    Project().Settings().targetServerUrl = far;
    ProjectConsent(Project().Folder()).Give();
    Serve();
    for (const char* file : {"menu.ozr", "menu.ozr?v=2", "menu.ozr?v=3", "other.ozr?v=2"})
        Ask("GET " + far + file);
    ASSERT_TRUE(WaitFor([&] { return Room().Logs().back()->answer.status == 200; }));
    EXPECT_EQ(OutputText().count(Tr("run.hasQuery", QString("menu.ozr"))), 1) << OutputText().toStdString();
}

TEST_F(Serving, HandsOnNoHeaderOfOneConnection) {
    const TestServer chunked{AnswerWith("HTTP/1.1 200 OK\r\ntransfer-encoding: chunked\r\n\r\n"
                                        "3\r\none\r\n0\r\n\r\n")};
    Serve();
    const QString answer = Ask("DELETE " + QString::fromStdString(chunked.Url("/x")));
    EXPECT_FALSE(answer.contains("chunked")) << answer.toStdString();
    EXPECT_TRUE(answer.endsWith("\r\n\r\none"));
}

TEST_F(Serving, OpensItsPortToOtherAddressesOnlyForADevice) {
    const auto isOpen = [&] {
        QTcpSocket socket;
        socket.connectToHost(QHostAddress("127.0.0.2"), Settings().httpPort);
        return socket.waitForConnected(60000);
    };
    Serve();
    EXPECT_FALSE(isOpen());
    ASSERT_TRUE(Room().StartTestServer(Project(), *this, {.address = "192.0.2.1", .user = {}}));
    EXPECT_TRUE(isOpen());
}

TEST_F(Serving, ShowsUtf8InTheViewerUntilItTurnsOutToBeAScript) {
    const TestServer xml{AnswerWith("HTTP/1.1 200 OK\r\nContent-Type: text/xml\r\n\r\n"
                                    "<?xml version=\"1.0\" encoding=\"UTF-8\"?><a>é</a>")};
    Serve();
    Ask("GET " + QString::fromStdString(xml.Url("/a.do")));
    ASSERT_TRUE(WaitFor([&] { return Room().Logs().back()->answer.status == 200; }));
    const auto editsText = [&](TextPosition position) {
        Room().ShowAccessLogSource(Room().Logs().back()->id, position);
        auto& document = dynamic_cast<CLogDoc&>(*Documents().Active());
        EXPECT_TRUE(document.GetText().ends_with("<a>é</a>"));
        return document.Editor().EditsText();
    };
    EXPECT_FALSE(editsText({}));
    EXPECT_TRUE(editsText({.number = 1, .isLine = false}));
    EXPECT_EQ(Documents().Documents().size(), 1u);
}

// Many servers name one for all their files. The runtime reads the script as it is, and its lines must agree.
TEST_F(Serving, ShowsAScriptInItsOwnEncoding) {
    const std::string script = "/* 日本語の説明 */\nprint(1);\n";
    const TestServer western{
        AnswerWith("HTTP/1.1 200 OK\r\nContent-Type: text/plain; charset=ISO-8859-1\r\n\r\n" +
                   plat::NarrowFromUtf8(script))};
    Serve();
    Ask("GET " + QString::fromStdString(western.Url("/a.ozr")));
    ASSERT_TRUE(WaitFor([&] { return Room().Logs().back()->answer.status == 200; }));
    Room().ShowAccessLogSource(Room().Logs().back()->id, {.number = 2, .isLine = true});
    EXPECT_EQ(dynamic_cast<CLogDoc&>(*Documents().Active()).GetText(), script);
}

TEST_F(Serving, StopsAtOnceInTheMiddleOfASlowAnswer) {
    Settings().bandLimit = 8;
    Settings().httpServerResponseDelayEnabled = true;
    Settings().httpServerResponseDelay = 3'600'000;
    Serve();
    const auto socket = Send("GET " + far + "?" + QString(4000, 'x'));
    ASSERT_TRUE(WaitFor([&] { return socket->bytesAvailable() > 0; }));
    Serve();
    EXPECT_EQ(Room().Logs().back()->answer.status, 0);
}

TEST_F(Serving, ShowsSendsAgainAndExportsAnExchange) {
    Serve();
    Ask("POST " + far + "order?n=1", "X-Note: \"a\" <b>\r\nContent-Length: 5\r\n\r\n\1あ!");
    ASSERT_TRUE(WaitFor([&] { return Room().Logs().back()->answer.status == 200; }));
    auto& grid = dynamic_cast<CLogGrid&>(Find(Frame(), "traffic"));
    EXPECT_TRUE(WaitFor([&] { return grid.RowText(0) == "1\tPOST " + far + "order?n=1\t200 : OK"; }));
    Q_EMIT grid.activated(grid.model()->index(0, 0));
    auto& document = dynamic_cast<CLogDoc&>(*Documents().Active());
    ChooseFile(Path("answer.txt"));
    Run("file.saveAs");
    Write("answer.txt", "an older one");
    Click(*document.View().reload);
    document.FollowFile();
    EXPECT_TRUE(document.GetText().starts_with("POST /order?n=1 "));
    EXPECT_TRUE(document.Title().endsWith("order[sent again]"));
    EXPECT_TRUE(Room().Logs().back()->answer.body.starts_with("POST /order?n=1 "));

    for (const QString name : {"log.yal", "log.tev", "é.tev"}) {
        ChooseFile(Path(name));
        Run("traffic.export");
        EXPECT_NE(Read(name).find("/order"), std::string::npos);
        EXPECT_FALSE(QFileInfo(Path(name)).permission(QFile::ReadOther));
    }
    QXmlStreamReader reader(QByteArray::fromStdString(Read("log.yal")));
    while (!reader.atEnd()) reader.readNext();
    EXPECT_FALSE(reader.hasError());
    EXPECT_NE(Read("log.yal").find("<body>?あ!</body>"), std::string::npos);
    Room().ClearAccessLogs();
    EXPECT_TRUE(Documents().Documents().empty());
}

TEST_F(Serving, ShowsAFormWithoutItsEscapes) {
    Serve();
    Ask("POST " + far + "order",
        "Content-Type: application/x-www-form-urlencoded\r\nContent-Length: 5\r\n\r\n%61=b");
    Room().ShowAccessLogSource(Room().Logs().back()->id, {});
    const auto& fields = Find<QTreeWidget>(Frame(), "traffic.parameters");
    ASSERT_EQ(fields.topLevelItemCount(), 1);
    EXPECT_EQ(fields.topLevelItem(0)->text(0), "a");
}

TEST_F(Serving, ScriptsInTheDesignerGetOnlyWhatTheClassModelHasFetched) {
    using enum ScriptSupport::Purpose;
    CProject* asking = &Project();
    const auto fetch = [&](ScriptSupport::Purpose purpose, const QString& url) {
        const auto resolver = ScriptSupport::Of(Root()).makeResolver(*asking, purpose, {});
        return resolver->Resolve("GET", OzrUrl(url.toStdString()), nullptr)->Send(0, nullptr)->body;
    };
    Settings().defaultUserID = Settings().defaultPassword = "me";
    EXPECT_EQ(fetch(Scripts, Project().GetPreviewUrl() + "menu.ozr"), Read("shop/menu.ozr"));
    EXPECT_EQ(fetch(Scripts, Project().GetPreviewUrl() + "secret.txt") + fetch(Scripts, far + "a.oza"), "");
    const std::string stranger = fetch(ClassModel, far + "a.oza");
    EXPECT_TRUE(stranger.starts_with("GET /a.oza") && stranger.find("Authorization") == stranger.npos);
    EXPECT_EQ(fetch(Scripts, far + "a.oza"), stranger);
    // A stranger's word gives nobody the password.
    asking = &OpenGift();
    asking->Settings().references.push_back({.url = far + "b.oza"});
    EXPECT_EQ(fetch(ClassModel, far + "b.oza").find("Authorization"), std::string::npos);
    ProjectConsent(asking->Folder()).Give();
    Root().ReloadProjectClasses();
    EXPECT_NE(fetch(ClassModel, far + "b.oza").find("Authorization"), std::string::npos);
}

TEST_F(Serving, AnArchiveThatItsServerHasReplacedIsLoadedWithTheClasses) {
    std::atomic<int> version = 1;
    const TestServer server([&](TestPeer& peer) {
        peer.ReadHead();
        peer.Send("HTTP/1.1 200 OK\r\nContent-Length: 1\r\n\r\n" + std::to_string(version));
    });
    const QString url = QString::fromStdString(server.Url("/lib.oza"));
    Project().Settings().references.push_back({.url = url});
    ProjectConsent(Project().Folder()).Give();
    const auto loaded = [&] {
        const auto resolver =
            ScriptSupport::Of(Root()).makeResolver(Project(), ScriptSupport::Purpose::Scripts, {});
        return resolver->Resolve("GET", OzrUrl(url.toStdString()), nullptr)->Send(0, nullptr)->body;
    };
    for (; version <= 2; version++) {
        Root().ReloadProjectClasses();
        EXPECT_EQ(loaded(), std::to_string(version));
    }
    Project().RebuildClassModel(); // as for a new archive in the folder, when the server may be away
    EXPECT_EQ(loaded(), "2");
}

TEST_F(Serving, AnOpenProjectStandsInForItsArchive) {
    Project().Settings().targetServerUrl = "http://shop.example/app.oza";
    ProjectConsent(Project().Folder()).Give();
    Serve();
    const QString answer = Ask("GET http://shop.example/app.oza");
    EXPECT_TRUE(answer.section("\r\n\r\n", 1).startsWith(QChar(0xFEFF) + QString("<?xml")))
        << answer.toStdString();

    // Packed, it would keep its own. The runtime takes nothing for a manifest without the first line.
    Write("shop/project.xml", "<project><import src=\"kit.ozr\"/></project>");
    Project().AddFile(Path("shop/project.xml"));
    Serve();
    EXPECT_TRUE(Ask("GET http://shop.example/app.oza")
                    .contains("\r\n\r\n<?xml version=\"1.0\"?><project><import src=\"kit.ozr\"/></project>"));
    QFile::remove(Path("shop/project.xml"));
    Serve();
    EXPECT_TRUE(Ask("GET http://shop.example/app.oza").endsWith(answer.section("\r\n\r\n", 1)));
}

TEST_F(Serving, AnArchiveThatIsNotFetchedIsNotCalledDamaged) {
    Write("shop/menu.ozr", "import \"" + outside.Url("/lib.oza") + "\";");
    Root().OpenFileAtLine(Path("shop/menu.ozr"), {1});
    EXPECT_TRUE(WaitFor([&] { return OutputText().contains("OZR 340"); }));
    EXPECT_FALSE(OutputText().contains("no archive")) << OutputText().toStdString();
}

TEST_F(Serving, TwoProjectsAtOneUrlHaveItEachForTheirOwnScripts) {
    Write("copy/shop.ypm", Read("shop/shop.ypm"));
    Write("copy/menu.ozr", "copied");
    Write("other/other.ypm",
          "<?xml version=\"1.0\"?><YoxDesigner fileversion='04.05.00'><project name='o'/></YoxDesigner>");
    CProject* copy = Root().OpenProject(Path("copy/shop.ypm"));
    CProject* other = Root().OpenProject(Path("other/other.ypm"));
    ASSERT_TRUE(copy && other);
    const QString url = "http://shop.example/app/";
    for (CProject* each : {&Project(), copy}) each->Settings().targetServerUrl = url;
    const auto read = [&](CProject& project) {
        const auto resolver =
            ScriptSupport::Of(Root()).makeResolver(project, ScriptSupport::Purpose::Scripts, {});
        const OzrUrl menu((url + "menu.ozr").toStdString());
        return resolver->Resolve("GET", menu, nullptr)->Send(0, nullptr)->body;
    };
    ProjectConsent(copy->Folder()).Give();
    EXPECT_EQ(read(Project()), Read("shop/menu.ozr"));
    EXPECT_EQ(read(*copy), "copied");
    EXPECT_EQ(read(*other), "");
}

TEST_F(Serving, AnAllowedFileFromOutsideLiesWhereItsImportLeads) {
    Write("lib/kit.ozr", "shared");
    Write("lib/private.txt", "mine");
    Write("far/other/other.ypm",
          "<?xml version=\"1.0\"?><YoxDesigner fileversion='04.05.00'><project name='o'/></YoxDesigner>");
    Write("far/lib/kit.ozr", "another");
    CProject* other = Root().OpenProject(Path("far/other/other.ypm"));
    ASSERT_TRUE(other);
    Project().AddFile(Path("lib/kit.ozr"));
    other->AddFile(Path("far/lib/kit.ozr"));
    for (const QString server : {"http://yoxdesigner.invalid/", "http://shop.example/"}) {
        if (server.contains("shop")) Project().Settings().targetServerUrl = server + "app/";
        Serve();
        EXPECT_TRUE(Ask("GET " + server + "lib/kit.ozr").endsWith("shared")) << server.toStdString();
    }
    Project().Settings().targetServerUrl.clear();
    Serve();
    EXPECT_EQ(StatusOf("http://yoxdesigner.invalid/lib/private.txt"), 404);
}

TEST_F(Serving, ScriptsInTheDesignerFindFilesInAnyLetterCase) {
    CProject& gift = OpenGift();
    Write("private.txt", "mine");
    Write("gift/TOOL.OZR", "tool");
    ASSERT_TRUE(QFile::link(Path("private.txt"), Path("gift/LINK.TXT")));
    ExpectBox("gift wants more than its own files", "Do Not Allow");
    for (const char* name : {"TOOL.OZR", "LINK.TXT"}) gift.AddFile(Path("gift/" + QString(name)));
    const auto resolver = ScriptSupport::Of(Root()).makeResolver(gift, ScriptSupport::Purpose::Scripts, {});
    const auto read = [&](const char* name) {
        const OzrUrl url((gift.GetPreviewUrl() + name).toStdString());
        return resolver->Resolve("GET", url, nullptr)->Send(0, nullptr)->body;
    };
    EXPECT_EQ(read("tool.ozr"), "tool");
    EXPECT_EQ(read("link.txt"), "");
    ASSERT_TRUE(Room().StartTestServer(gift, *this, {}));
    EXPECT_EQ(StatusOf(gift.GetPreviewUrl() + "link.txt"), 400); // nor does a runtime get it
}

TEST_F(Serving, ScriptsInTheDesignerReadFilesOfOpenProjectsOnly) {
    Write("private.txt", "mine");
    Write("kit.oza", "shared");
    Write("shop/page.txt", "page");
    ASSERT_TRUE(QFile::link(Path("private.txt"), Path("shop/link.txt")));
    Project().Settings().references.push_back({.url = "file://" + Path("kit.oza")});
    ProjectConsent(Project().Folder()).Give();
    const auto resolver =
        ScriptSupport::Of(Root()).makeResolver(Project(), ScriptSupport::Purpose::ClassModel, {});
    const std::pair<QString, const char*> cases[] = {{Path("shop/page.txt"), "page"},
                                                     {Path("kit.oza"), "shared"},
                                                     {Path("private.txt"), ""},
                                                     {Path("shop/../private.txt"), ""},
                                                     {Path("shop/link.txt"), ""},
                                                     {"/proc/self/root" + Path("private.txt"), ""},
                                                     {"/proc/self/root" + Path("shop/page.txt"), "page"}};
    for (const auto& [path, content] : cases) {
        const OzrUrl url(("file://" + path).toStdString());
        EXPECT_EQ(resolver->Resolve("GET", url, nullptr)->Send(0, nullptr)->body, content)
            << path.toStdString();
    }
}

// Another user can be played by an administrator only.
TEST_F(Serving, OtherUsersOfTheMachineGetNothing) {
    if (getuid() != 0) GTEST_SKIP();
    const auto ask = [&](const QStringList& asUser) {
        const QString url = Project().GetPreviewUrl() + "menu.ozr",
                      port = QString::number(Settings().httpPort);
        QProcess client;
        client.start("setpriv", asUser + QStringList{"curl", "-s", "-x", "http://127.0.0.1:" + port, url});
        EXPECT_TRUE(WaitFor([&] { return client.state() == QProcess::NotRunning; }));
        return client.readAllStandardOutput().toStdString();
    };
    constexpr uid_t tunnel = 65533;
    for (const NetworkPeer& device : {NetworkPeer(), {"127.0.0.1", getuid()}, {"127.0.0.1", tunnel}}) {
        ASSERT_TRUE(Room().StartTestServer(Project(), *this, device));
        EXPECT_EQ(ask({"--reuid=0"}), Read("shop/menu.ozr"));
        EXPECT_EQ(ask({"--reuid=65534", "--clear-groups"}), "");
        EXPECT_EQ(ask({"--reuid=65533", "--clear-groups"}),
                  device.user == tunnel ? Read("shop/menu.ozr") : "");
    }
}

TEST_F(Serving, TheNetworkDialogChecksItsEntries) {
    OnNextDialog([&](QWidget& dialog) {
        Find<QDoubleSpinBox>(dialog, "network.port").setValue(9999);
        OnNextDialog([&](QWidget& redirect) {
            Find<QComboBox>(redirect, "redirect.source").setCurrentIndex(0);
            Find<QComboBox>(redirect, "redirect.destination").setEditText("ftp://far/");
            ExpectBox("http://");
            PressButton(redirect, "OK");
            Find<QComboBox>(redirect, "redirect.destination").setEditText("http://far/");
            PressButton(redirect, "OK");
        });
        EXPECT_LE(dialog.minimumSizeHint().height(), 480);
        PressButton(dialog, "Add");
        Find<QLineEdit>(dialog, "network.proxyPort").setText("8080");
        ExpectBox("host");
        PressButton(dialog, "OK");
        Find<QLineEdit>(dialog, "network.proxyHost").setText("proxy");
        PressButton(dialog, "OK");
    });
    Run("run.network");
    EXPECT_EQ(Settings().httpPort, 9999);
    ASSERT_EQ(Settings().redirects.size(), 1u);
    EXPECT_EQ(Settings().redirects[0].source, Project().GetPreviewUrl());
}

TEST_F(Serving, TheHistoryOfSourcesHoldsNoProjects) {
    const auto add = [&](const QString& source) {
        CAddRedirectDlg dialog(Root(), {});
        auto& sources = Find<QComboBox>(dialog, "redirect.source");
        QStringList offered;
        for (int index = 0; index < sources.count(); ++index) offered << sources.itemText(index);
        sources.setEditText(source);
        Find<QComboBox>(dialog, "redirect.destination").setEditText("http://far/");
        dialog.accept();
        return offered;
    };
    EXPECT_EQ(add("http://typed/"), QStringList{"Project:Shop"});
    EXPECT_EQ(add("Project:Shop"), QStringList({"Project:Shop", "http://typed/"}));
    EXPECT_EQ(add("http://last/"), QStringList({"Project:Shop", "http://typed/"}));
    EXPECT_EQ(add("http://last/"), QStringList({"Project:Shop", "http://last/", "http://typed/"}));
}

} // namespace
