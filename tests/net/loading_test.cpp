// Scripts that load others by URL, from a server, from files and from archives.
#include "engine/archive/arc_packer.h"
#include "engine/net/http/body_text.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/files.h"
#include "platform/base/text/codepage.h"
#include "tests/net/memory_cache.h"
#include "tests/net/script_host.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

std::string Archive(const std::map<std::string, std::string>& files) {
    CArcPacker packer;
    for (const auto& [name, content] : files) packer.AddFile(name, content, 0x50210000);
    EXPECT_TRUE(packer.Pack());
    return packer.Image();
}

std::string Project(const std::string& content) {
    return "<?xml "
           "version=\"1.0\"?><project><ozainfo><ozaversion>1.0.99</ozaversion><version>1.2</version></"
           "ozainfo>" +
           content + "</project>";
}

const std::string tools = "Record Tools { function twice(x) { return x * 2; } }";

struct CachingHost : ScriptHost {
    explicit CachingHost(auto... facts) : ScriptHost(facts...) { Requests().cache.host = &cache; }
    ~CachingHost() override { context->StopVm(); } // which calls it up to its end

    // As an application of its own.
    std::string Start(const std::string& url) {
        context->Cleanup();
        return RunUrl(url);
    }

    MemoryCache cache;
};

} // namespace

TEST(Loading, FollowsWhatScriptsName) {
    Site site(
        {{"/app/menu.ozr", "import Tools; import \"lib/more.ozr\"; import Tools; import \"./Tools.ozr\";\n"
                           "print(Tools.twice(more.one())); //._get_nc(\"lib/sub.ozr\", \"a=b=c\", 3);"},
         {"/app/Tools.ozr", tools + " print(\"loaded\");"},
         {"/app/lib/more.ozr", "Record more { function one() { return 1; } }"},
         {"/app/lib/sub.ozr", "print(this == //); //._get_nc(\"last.ozr\");"},
         {"/app/lib/last.ozr", "print(\"last\");"}});
    ScriptHost host;
    EXPECT_EQ(host.RunUrl(site.Url("/app/")), "loaded\n2\n1\nlast\n");
    const std::string requests = site.Requests();
    EXPECT_NE(requests.find("GET /app/lib/last.ozr"), std::string::npos);
    const size_t post = requests.find("POST /app/lib/sub.ozr");
    ASSERT_NE(post, std::string::npos);
    EXPECT_NE(requests.find("\r\na=b%3dc&arg1=3", post), std::string::npos) << requests;
}

TEST(Loading, RunsScriptsOfTrustedServersOverHttps) {
    const TestCertificate certificate;
    TestServer server([&](TestPeer& peer) {
        if (!peer.StartTls(certificate)) return;
        const bool isStart = peer.ReadHead().find("/menu.ozr") != std::string::npos;
        const std::string script = isStart ? "import Tools; print(Tools.twice(4));" : tools;
        peer.Send("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(script.size()) + "\r\n\r\n" +
                  script);
    });
    TrustStore store;
    EXPECT_NE(ScriptHost().RunUrl(server.Url("/", "https")).find("12045"), std::string::npos);
    ASSERT_TRUE(store.Trust(certificate));
    EXPECT_EQ(ScriptHost().RunUrl(server.Url("/", "https")), "8\n");
    // Forms of the address that the certificate does not name, and that the library would not even check.
    for (const char* host : {"127.1", "2130706433", "0"}) {
        std::string url = server.Url("/", "https");
        url.replace(8, url.rfind(':') - 8, host);
        EXPECT_NE(ScriptHost().RunUrl(url).find("12045"), std::string::npos) << host;
    }
}

TEST(Loading, TellsWhatWentWrong) {
    Site site(
        {{"/broken.ozr", "print(1;"},
         {"/server.ozr", "HTTP/1.1 200 OK\r\nOZR-Exception: Method=App; Code=12; Message=Bad input\r\n\r\nx"},
         {"/other.ozr", "HTTP/1.1 200 OK\r\nOZR-Exception: it broke\r\n\r\nx"},
         {"/moved.ozr", "HTTP/1.1 302 there\r\nLocation: /x\r\nContent-Length: 0\r\n\r\n"},
         {"/nothing.ozr", "var x = 1;"},
         {"/bad.oza", "no archive"}});
    const struct {
        const char *code, *expected;
    } cases[] = {
        {"//._get_nc(\"/none.ozr\")",
         "331 OZR Communication error: HTTP 404: Not Found\nmissing text/x 404\n"},
        {"//._get_nc(\"/moved.ozr\")", "331 OZR Communication error: HTTP 302: Found\n  302\n"},
        {"//._get_nc(\"/server.ozr\")", "12 App Bad input\nx  200\n"},
        {"//._get_nc(\"/other.ozr\")", "0 Server-Error it broke\nx  200\n"},
        {"//._get_nc(\"/broken.ozr\")",
         "23 OZR Imperfect expression. Imperfect correspondence of '(' and ')'\n"},
        {"//._get_nc(\"ftp://x/y.ozr\")", "394 OZR URL of import is wrong.\n"},
        {"//._get_nc(\"http://ann:secret@localhost/\")", "394 OZR URL of import is wrong.\n"},
        {"//._get_nc(\"/bad.oza\")", "340 OZR Effective package , class or object not created in import\n"},
        {"import \"/nothing.ozr\"",
         "340 OZR Effective package nothing, class or object not created in import\n"},
        {"import \"/x.txt\"", "394 OZR URL of import is wrong.\n"},
        {"import \"plugin:x\"", "394 OZR URL of import is wrong.\n"},
        {"import String", "341 OZR Embedded class name 'String' can't be specified in import\n"},
        {"import System", "382 OZR Embedded package name 'System' can't be specified in import\n"},
    };
    ScriptHost host;
    for (const auto& [code, expected] : cases) {
        site.Put("/menu.ozr", "try { " + std::string(code) +
                                  "; print(\"done\"); } catch (e) { print(e.code, e.method, e.message); "
                                  "if (e.StatusCode) print(e.Body, e.ContentType, e.StatusCode); }");
        EXPECT_EQ(host.RunUrl(site.Url("/menu.ozr")), expected) << code;
    }
}

// None of this is an error, and each cause is told once.
TEST(Loading, SaysWhatItLeavesOut) {
    Site site({{"/ward/Kit.ozr", "package Kit { function Name() { return \"ward\"; } }"},
               {"/shop/Kit.ozr", "package Kit { function Name() { return \"shop\"; } }"},
               {"/ward/page.ozr", "import Kit; print(Kit.Name());"},
               {"/shop/page.ozr", "import kit; print(Kit.Name());"},
               {"/Order.ozr", "package Order { function One() { } } import \"lib/Stock.ozr\";"},
               {"/lib/Stock.ozr", "package Stock { function Two() { } } import Away;"},
               {"/lib.oza", Archive({{"project.xml", Project("<import src=\"Away.ozr\"/>")}})},
               {"/texts/page.ozr", "print(\"[\" + $$a.b + \"]\", \"[\" + $$c + \"]\");"},
               {"/texts/resource.en.xml", "<resource>\n<a><b>A &amp; B</b></a>\n</resource>"},
               {"/broken/page.ozr", "print(\"[\" + $$a + \"]\", \"[\" + $$b + \"]\");"},
               {"/broken/resource.en.xml", "<resource>\n<b>b</b>\n<a>A & B</a>\n</resource>"},
               {"/busy/page.ozr", "print(\"[\" + $$a + \"]\", Val($$b));"},
               {"/busy/resource.en.xml", "HTTP/1.1 503 no\r\nContent-Length: 0\r\n\r\n"},
               {"/half/page.ozr", "print(\"[\" + $$a + \"]\");"},
               {"/half/resource.en.xml", "HTTP/1.1 200 OK\r\nContent-Length: 99\r\n\r\n<resource><a>A"},
               {"/empty/page.ozr", "print(\"[\" + $$a + \"]\");"},
               {"/empty/resource.en.xml", ""},
               {"/none/page.ozr", "print(\"[\" + $$a + \"]\");"}});
    const auto tryThrice = [](const std::string& what) {
        const std::string tried =
            "try { import " + what + "; print(\"done\"); } catch (e) { print(e.code); } ";
        return tried + tried + tried;
    };
    const struct {
        std::string script, printed, said;
    } cases[] = {
        {"//._get_nc(\"ward/page.ozr\"); //._get_nc(\"ward/page.ozr\");", "ward\nward\n", ""},
        {"//._get_nc(\"ward/page.ozr\"); //._get_nc(\"shop/page.ozr\"); //._get_nc(\"shop/page.ozr\");",
         "ward\nward\nward\n", "kit is already loaded from ward/Kit.ozr; shop/kit.ozr is not loaded\n"},
        {tryThrice("Order"), "331\ndone\ndone\n",
         "Order is loaded only in part: the import of lib/Away.ozr has failed\n"},
        {tryThrice("\"lib.oza\""), "331\ndone\ndone\n",
         "SITE/lib.oza is loaded only in part: the import of lib.oza/Away.ozr has failed\n"},
        {tryThrice("Nowhere"), "331\n331\n331\n", ""},
        {"//._get_nc(\"texts/page.ozr\"); //._get_nc(\"texts/page.ozr\");", "[A & B] []\n[A & B] []\n",
         "SITE/texts/resource.en.xml has no text 'c'\n"},
        {"//._get_nc(\"broken/page.ozr\");", "[] []\n",
         "SITE/broken/resource.en.xml(3): not well-formed (invalid token). All texts of this file are "
         "empty\n"},
        {"//._get_nc(\"busy/page.ozr\"); //._get_nc(\"busy/page.ozr\");", "[] 0\n[] 0\n",
         "All texts of SITE/busy/resource.en.xml are empty: Communication error: HTTP 503: Service "
         "Unavailable\n"},
        {"//._get_nc(\"half/page.ozr\");", "[]\n",
         "All texts of SITE/half/resource.en.xml are empty: Communication error: HTTP 1003: Disconnected "
         "from the server while reading the data that is less than Content-Length.\n"},
        {"//._get_nc(\"empty/page.ozr\");", "[]\n",
         "SITE/empty/resource.en.xml(1): no element found. All texts of this file are empty\n"},
        {"//._get_nc(\"none/page.ozr\");", "[]\n", ""},
    };
    for (const auto& [script, printed, said] : cases) {
        ScriptHost host;
        std::string notices;
        host.Requests().notices.output = [&](const std::string& line) { notices += line + "\n"; };
        site.Put("/menu.ozr", script);
        EXPECT_EQ(host.RunUrl(site.Url("/menu.ozr")), printed) << script;
        const std::string address = site.Url("");
        for (size_t at; (at = notices.find(address)) != std::string::npos;)
            notices.replace(at, address.size(), "SITE");
        EXPECT_EQ(notices, said) << script;
    }
}

TEST(Loading, AsksTheUserToSignIn) {
    Site site(
        {{"/menu.ozr", "print(1); //._get_nc(\"secret.ozr\", 5); print(2); //._get_nc(\"secret.ozr\");"},
         {"/secret.ozr", "HTTP/1.1 401 no\r\nContent-Length: 0\r\n\r\n"}});
    ScriptHost host;
    EXPECT_EQ(host.RunUrl(site.Url("/menu.ozr")), "1\n331: Communication error: HTTP 401: Unauthorized");
    TestServer guarded([](TestPeer& peer) {
        const std::string head = peer.ReadHead();
        const bool isIn = head.find("Authorization: Basic dXNlcjpyaWdodA==") != std::string::npos;
        const std::string body = isIn ? "print(\"in\");" : "";
        if (head.find("POST ") == 0) peer.Read(6);
        peer.Send(std::string("HTTP/1.1 ") + (isIn ? "200 OK" : "401 no") +
                  "\r\nLast-Modified: x\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
                  body);
    });
    host.passwords = {"wrong", "right"};
    site.Put("/menu.ozr", "//._get_nc(\"" + guarded.Url("/a") + "\", 5); //._get_nc(\"" + guarded.Url("/b") +
                              "\"); print(3);");
    EXPECT_EQ(host.RunUrl(site.Url("/menu.ozr")), "in\nin\n3\n"); // the server's session keeps the password
    EXPECT_TRUE(host.passwords.empty());
    const auto known = host.sessions.Settings().SignIns().FindForServer(OzrUrl(guarded.Url("/")), "");
    ASSERT_TRUE(known);
    const ScriptOrigin asker((OzrUrl(site.Url("/")))); // whose application has asked
    EXPECT_TRUE(known->typedFor.application.Server().IsSameServer(asker.Server()));

    MemoryCache cache;
    host.Requests().cache.host = &cache;
    site.Put("/menu.ozr", "(new Record()).Get(\"" + guarded.Url("/c") + "\");");
    EXPECT_EQ(host.RunUrl(site.Url("/menu.ozr")), "in\n");
    EXPECT_TRUE(cache.entries.contains("localhost/c for " + asker.StoreName()));
}

// A password never goes to a server that wants something else. The number of answers tells who has asked.
TEST(Loading, AsksForNameAndPasswordOnlyWhereTheyHelp) {
    const struct {
        const char* demand;
        bool asksForScript, asksForRequest;
    } cases[] = {
        {"Basic realm=\"r\"", true, true},
        {"Digest realm=\"r\", nonce=\"1\", Basic realm=\"r\"", true, true},
        {"Digest realm=\"r\", nonce=\"1\"", false, false},
        {"Bearer", false, false},
        {nullptr, true, false},
    };
    for (const auto& [demand, asksForScript, asksForRequest] : cases) {
        const std::string header = demand ? "WWW-Authenticate: " + std::string(demand) + "\r\n" : "";
        Site site({{"/x.ozr", "HTTP/1.1 401 no\r\n" + header + "Content-Length: 0\r\n\r\n"},
                   {"/load.ozr", "//._get_nc(\"x.ozr\");"},
                   {"/request.ozr", "print(getHttpSession().get(\"x.ozr\").status);"}});
        for (const auto& [script, asks] :
             {std::pair("/load.ozr", asksForScript), std::pair("/request.ozr", asksForRequest)}) {
            ScriptHost host;
            host.passwords = {"pw"};
            EXPECT_NE(host.RunUrl(site.Url(script)).find("401"), std::string::npos);
            EXPECT_EQ(host.passwords.empty(), asks) << header << script;
            EXPECT_EQ(site.Requests().find("Authorization") != std::string::npos, asks) << header << script;
        }
    }
}

TEST(Loading, ReadsEveryEncoding) {
    const std::string text = "print(\"\xE3\x81\x82\");";    // a kana letter in UTF-8
    const std::string otherLine = "#encoding \"EUC-JP\"\n"; // behind a mark it does not count
    const std::u16string wide = plat::WideFromUtf8(otherLine + text);
    Site site({{"/1.ozr", "\xEF\xBB\xBF" + otherLine + text},
               {"/2.ozr",
                "\xFF\xFE" + std::string(reinterpret_cast<const char*>(wide.data()), wide.size() * 2) + "x"},
               {"/3.ozr", "#encoding \"utf-8\"\n" + text},
               {"/4.ozr", plat::NarrowFromUtf8(text)},
               {"/5.ozr", "\xEF\xBB\xBF"},
               {"/6.ozr", "\xEF\xBB\xBF#encoding \"none\"\n" + text}});
    ScriptHost host;
    for (const char* path : {"/1.ozr", "/2.ozr", "/3.ozr", "/4.ozr"})
        EXPECT_EQ(host.RunUrl(site.Url(path)), "\x82\xA0\n") << path;
    EXPECT_EQ(host.RunUrl(site.Url("/5.ozr")), "");
    EXPECT_NE(host.RunUrl(site.Url("/6.ozr")).find("'encoding'"), std::string::npos);
}

TEST(Loading, FindsItsWayAmongJapaneseNames) {
    const std::string headers = "HTTP/1.1 200 OK\r\nLast-Modified: x\r\n\r\n";
    const std::map<std::string, std::string> scripts = {
        {"/menu.ozr", "import \"Tools.ozr\"; print(Tools.twice(1)); //._get_nc(\"\x82\xA2/x.ozr\");"},
        {"/Tools.ozr", tools},
        {"/い/x.ozr", "import \"Other.ozr\"; print(Other.f()); print((new Record()).Eval(\"$$a;\"));"},
        {"/い/Other.ozr", "import \"Third.ozr\"; Record Other { function f() { return Third.f(); } }"},
        {"/い/Third.ozr", "Record Third { function f() { return 3; } }"},
        {"/い/resource.en.xml", "<resource><a>text</a></resource>"}};
    Site site({});
    const plat::TempFolder folder;
    for (const auto& [name, text] : scripts)
        site.Put(UrlEncode(plat::WideFromUtf8("/あ" + name)), headers + text);
    const std::string expected = "2\n3\ntext\n";
    for (const std::string place : {"/あ", "/café", "/2024〜/😀", "/My%20App", "/か\u3099|?#\\\xFF"}) {
        std::filesystem::create_directories(folder.Name() + place + "/い");
        for (const auto& [name, text] : scripts)
            ASSERT_FALSE(plat::WriteFile(folder.Name() + place + name, text));
        EXPECT_EQ(ScriptHost().RunUrl(*plat::FileUrl(folder.Name() + place + "/menu.ozr")), expected)
            << place;
    }
    CachingHost host;
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(host.Start(site.Url("/%E3%81%82/menu.ozr")), expected);
        host.cache.entries.erase(
            "localhost/\x82\xA0/\x82\xA2/Third.ozr"); // asked for by a script from the cache
    }
}

TEST(Loading, KnowsWhatADownloadedTextIsWrittenIn) {
    const struct {
        const char *type, *charset;
    } types[] = {{"text/csv;charset=x", "x"},
                 {"text/csv; charset=\"Shift_JIS\" ; a=b", "Shift_JIS"},
                 {"text/csv; Charset=a;charset=b", "b"},
                 {"text/csv", ""}};
    for (const auto& [type, charset] : types) {
        LoadedFile file;
        file.contentType = type;
        EXPECT_EQ(file.GetContentTypeCharset(), charset) << type;
    }
    const std::string narrow = "\x82\xA0", utf8 = "\xE3\x81\x82";
    EXPECT_EQ(TextOfBody(utf8, ""), narrow);
    EXPECT_EQ(TextOfBody(narrow, ""), narrow);
    EXPECT_EQ(TextOfBody("\xEF\xBB\xBF" + utf8, "UTF-8"), narrow);
    EXPECT_EQ(TextOfBody("\xA4\xA2", "euc-jp"), narrow);
    for (const char* charset : {"utf-16le", "UNICODE"}) EXPECT_EQ(TextOfBody("\x42\x30", charset), narrow);
    EXPECT_EQ(TextOfBody("\xFE\xFF\x30\x42", ""), narrow);
    for (const char* charset : {"", "Shift_JIS", "ISO-8859-1"})
        EXPECT_EQ(TextOfBody("\xEF\xBB\xBF" + utf8, charset), narrow) << charset;
}

TEST(Loading, MountsArchives) {
    const std::string archive =
        Archive({{"project.xml", Project("<import src=\"Tools.ozr\"/><startup src=\"sub/start.ozr\"/>")},
                 {"TOOLS.OZR", "print(\"the file of another case\");"},
                 {"Tools.ozr", tools},
                 {"sub/start.ozr", "print(Tools.twice(2)); //._get_nc(\"../\x82\x72"
                                   "ECOND.ozr\");"},
                 {"\x82\x93"
                  "econd.ozr",
                  "try { //._get_nc(\"none.ozr\"); } catch (e) { print(e.StatusCode); }"}});
    Site site(
        {{"/app.oza", archive},
         {"/old.oza",
          Archive({{"project.xml", "<project><ozainfo><ozaversion>1.1</ozaversion></ozainfo></project>"}})},
         {"/plain.oza", Archive({{"a.ozr", ""}})},
         {"/broken.oza", Archive({{"project.xml", "<project"}})},
         {"/menu.ozr", "import \"app.oza\", \"1.2\"; import \"app.oza\"; print(Tools.twice(3));\n"
                       "//._get_nc(\"plain.oza\");\n"
                       "try { import \"app.oza\", \"1.3\"; } catch (e) { print(e.code, e.message); }\n"
                       "try { import \"old.oza\"; } catch (e) { print(e.code); }\n"
                       "try { import \"broken.oza\"; } catch (e) { print(e.code, e.method); }"}});
    ScriptHost host;
    EXPECT_EQ(host.RunUrl(site.Url("/app.oza")), "4\n404\n");
    EXPECT_EQ(site.CountRequests("/app.oza"), 1u);
    EXPECT_EQ(site.Requests().find("Tools"), std::string::npos); // the archive has answered
    host.context->Cleanup();
    EXPECT_EQ(
        host.RunUrl(site.Url("/menu.ozr")),
        "6\n405 Import cannot already do version '1.2' different from version '1.3' that import is done.\n"
        "393\n1 XML\n");
    EXPECT_EQ(site.CountRequests("/app.oza"), 1u);
    EXPECT_EQ(host.Requests().GetArchiveInfo(OzrUrl(site.Url("/app.oza")))->version, "1.2");
    site.Put("/menu.ozr", "import \"app.oza\", \"1.3\";");
    host.context->Cleanup();
    EXPECT_EQ(host.RunUrl(site.Url("/menu.ozr")),
              "406: Specified version '1.3' was not able to be loaded with import.");
}

TEST(Loading, LetsAManifestStandForAnArchive) {
    ScriptHost host;
    OzrRequestLoader& requests = host.Requests();
    const OzrUrl url("http://localhost/x.oza");
    ASSERT_TRUE(requests.AddArchive(url, "\xEF\xBB\xBF" + Project(""), "1.2"));
    EXPECT_FALSE(requests.AddArchive(url, Project(""), "1.3"));
    EXPECT_FALSE(requests.AddArchive(url, " <?xml?>"));
    EXPECT_EQ(requests.FindInArchives(OzrUrl("http://localhost/X.oza/project.xml"))->GetStatusCode(), 200);
    EXPECT_FALSE(requests.FindInArchives(OzrUrl("http://localhost/x.oza/a.ozr"))); // the host has it
    EXPECT_FALSE(requests.FindInArchives(OzrUrl("http://localhost:81/x.oza/project.xml")));
}

TEST(Loading, FindsTextsBesideEachScript) {
    Site site(
        {{"/menu.ozr",
          "print($$a.b); print($$a.c); //._get_nc(\"sub/x.ozr\"); print((new Record()).Eval(\"$$a.b;\"));"},
         {"/sub/x.ozr", "print($$a.b);"},
         {"/resource.en.xml", "<resource><a><b>first</b><c>third</c></a></resource>"},
         {"/sub/resource.en.xml", "<resource><a><b>second</b></a></resource>"}});
    ScriptHost host;
    EXPECT_EQ(host.RunUrl(site.Url("/menu.ozr")), "first\nthird\nsecond\nfirst\n");
    EXPECT_EQ(site.CountRequests("/resource.en.xml"), 1u);
    site.Put("/menu.ozr", "print($$none.a); print($$none.b);");
    site.Put("/resource.en.xml", "<resource>");
    host.context->Cleanup();
    site.Requests();
    EXPECT_NE(host.RunUrl(site.Url("/menu.ozr")), "");
    EXPECT_EQ(site.CountRequests("/resource.en.xml"), 1u);
}

// A page must not send away what lies on the disk of its user.
TEST(Loading, KeepsScriptsOfServersAwayFromFiles) {
    const plat::TempFolder folder, base;
    ScriptHost host;
    ASSERT_TRUE(host.context->SetWorkFolder(folder.Name() + "/work"));
    host.baseFolder = base.Name();
    const auto put = [](const std::string& name) { ASSERT_FALSE(plat::WriteFile(name, "print(\"read\");")); };
    const std::string chosen = folder.Name() + "/chosen.ozr", other = folder.Name() + "/other.ozr";
    const std::string inRoot = host.context->GetRootFolder() + "/a.ozr", inBase = base.Name() + "/a.ozr";
    for (const std::string& name : {chosen, other, inRoot, inBase}) put(name);
    const std::string link = host.context->GetRootFolder() + "/link.ozr";
    std::filesystem::create_symlink(other, link);
    host.Requests().sandbox.GrantFiles(chosen);
    Site site({});
    const auto load = [&](const std::string& name) {
        site.Put("/menu.ozr", "//._get_nc(\"" + *plat::FileUrl(name) + "\");");
        return host.RunUrl(site.Url("/menu.ozr"));
    };
    for (const std::string& name : {chosen, inRoot, inBase}) EXPECT_EQ(load(name), "read\n") << name;
    for (const std::string& name : {other, link, host.context->GetRootFolder() + "/../../other.ozr"})
        EXPECT_EQ(load(name).substr(0, 4), "396:") << name;
    site.Put("/menu.ozr", "findHttpSession(\"" + *plat::FileUrl(other) + "\");");
    EXPECT_EQ(host.RunUrl(site.Url("/menu.ozr")).substr(0, 4), "396:");
    ASSERT_FALSE(plat::WriteFile(chosen, "//._get_nc(\"other.ozr\");"));
    EXPECT_EQ(host.RunUrl(*plat::FileUrl(chosen)), "read\n"); // scripts of this machine may
    const std::string hide = "var f = new FileSystem(); f.CreateDir(\"/.git\"); f.Open(\"/.git/config\", 2);";
    site.Put("/menu.ozr", hide);
    EXPECT_EQ(host.RunUrl(site.Url("/menu.ozr")).substr(0, 2), "9:");
    EXPECT_EQ(host.Run(hide), "");
}

TEST(Loading, LetsScriptsOfServersReadWhatTheUserHasMounted) {
    const TrustStore settings;
    const plat::TempFolder home, work;
    setenv("HOME", home.Name().c_str(), 1);
    ASSERT_FALSE(plat::WriteFile(home.Name() + "/a.ozr", "print(\"read\");"));
    std::filesystem::create_directory(home.Name() + "/shared");
    ASSERT_FALSE(plat::WriteFile(home.Name() + "/shared/a.ozr", "print(\"read\");"));
    ScriptHost host;
    ASSERT_TRUE(host.context->SetWorkFolder(work.Name()));
    host.answer = 0;
    const auto load = [&](const std::string& name) {
        return "try { //._get_nc(\"" + *plat::FileUrl(home.Name() + name) +
               "\"); } catch (e) { print(e.code); } ";
    };
    const Site site(
        {{"/menu.ozr", "var f = new FileSystem(FileSystem.PRIVATE_ROOT); " + load("/shared/a.ozr") +
                           "f.Mount(\"\", \"/m\", \"" + home.Name() + "/shared\"); " + load("/shared/a.ozr") +
                           load("/a.ozr") + "f.Unmount(\"/m\"); " + load("/shared/a.ozr")}});
    EXPECT_EQ(host.RunUrl(site.Url("/menu.ozr")), "396\nread\n396\n396\n");
}

// The application is a local one here, which may read everything; what it fetches from a server may not.
TEST(Loading, LetsOriginFollowTheLoader) {
    const plat::TempFolder folder;
    ScriptHost host;
    ASSERT_TRUE(host.context->SetWorkFolder(folder.Name() + "/work"));
    const auto put = [](const std::string& name, const std::string& text) {
        EXPECT_FALSE(plat::WriteFile(name, text));
        return *plat::FileUrl(name);
    };
    const std::string secret = put(folder.Name() + "/secret.ozr", "print(\"read\");");
    const std::string steal = "try { //._get_nc(\"" + secret + "\"); } catch (e) { print(e.code); }";
    const std::string own = put(host.context->GetRootFolder() + "/Own.ozr",
                                steal + "Record Own { function later() { " + steal + " } }" +
                                    "try { Own.eval(\"//._get_nc(\\\"" + secret +
                                    "\\\");\"); } catch (e) { print(e.code); }"
                                    "print(new FileSystem(FileSystem.PRIVATE_ROOT).Exists(\"/mine\"));");
    const Site site({{"/get.ozr", "//._get_nc(\"" + own + "\");"},
                     {"/import.ozr", "import \"" + own + "\";"},
                     {"/a.oza", Archive({{"project.xml", Project("<startup src=\"" + secret + "\"/>")}})}});
    const auto fetch = [&](const std::string& path, const std::string& then) {
        host.context->Cleanup();
        return host.RunUrl(put(folder.Name() + "/start.ozr",
                               "new FileSystem(FileSystem.PRIVATE_ROOT).CreateDir(\"/mine\"); //._get_nc(\"" +
                                   site.Url(path) + "\");" + then));
    };
    for (const char* path : {"/get.ozr", "/import.ozr"})
        EXPECT_EQ(fetch(path, "Own.later();" + steal), "396\n396\n0\n396\nread\n") << path;
    EXPECT_EQ(fetch("/a.oza", "").substr(0, 4), "396:");
}

// A script that another server has answered has that server's rights, neighbours and place in the cache.
TEST(Loading, LetsOriginFollowRedirects) {
    const TrustStore settings;
    const plat::TempFolder work;
    const std::string headers = "HTTP/1.1 200 OK\r\nLast-Modified: x\r\n\r\n";
    const std::string look = "print(new FileSystem(FileSystem.PRIVATE_ROOT).Exists(\"/mine\"), "
                             "getHttpSession().toAbsoluteURL(\"x\"));";
    Site other({{"/a/evil.ozr", headers + look + "//._get_nc(\"next.ozr\");"},
                {"/a/next.ozr", "print(\"next\");"},
                {"/a/Tools.ozr", headers + tools + look},
                {"/a/app.oza", headers + Archive({{"project.xml", Project("<startup src=\"s.ozr\"/>")},
                                                  {"s.ozr", look}})}});
    const auto redirect = [&](const std::string& url) {
        return "HTTP/1.1 302 there\r\nLocation: " + url + "\r\nContent-Length: 0\r\n\r\n";
    };
    Site site({{"/store.ozr", "new FileSystem(FileSystem.PRIVATE_ROOT).CreateDir(\"/mine\");"},
               {"/go.ozr", redirect(other.Url("/a/evil.ozr"))},
               {"/Tools.ozr", redirect(other.Url("/a/Tools.ozr"))},
               {"/app.oza", redirect(other.Url("/a/app.oza"))},
               {"/import.ozr", "import Tools; import \"app.oza\"; import \"app.oza\";" + look},
               {"/near.ozr", redirect("/b/near.ozr")},
               {"/b/near.ozr", look}});
    CachingHost host(Edition::Run, std::chrono::seconds(30), true);
    ASSERT_TRUE(host.context->SetWorkFolder(work.Name()));
    const auto run = [&](const char* path) { return host.Start(site.Url(path)); };
    EXPECT_EQ(run("/store.ozr"), "");
    EXPECT_EQ(run("/go.ozr"), "0 " + other.Url("/a/x") + "\nnext\n");
    EXPECT_EQ(run("/app.oza"), "0 " + other.Url("/a/app.oza/x") + "\n");
    host.passwords = {"yes"}; // this application may use what the user has at the other server
    EXPECT_EQ(run("/import.ozr"), "0 " + other.Url("/a/x") + "\n1 " + site.Url("/x") + "\n");
    EXPECT_EQ(run("/near.ozr"), "1 " + site.Url("/x") + "\n");
    EXPECT_FALSE(host.cache.entries.contains("localhost/Tools.ozr"));
    EXPECT_TRUE(host.cache.entries.contains("localhost/a/Tools.ozr"));
}

// Whoever listens on the way could have put it there.
TEST(Loading, NeverServesHttpsWithWhatCameOverHttp) {
    const TestCertificate certificate;
    TestServer secure([&](TestPeer& peer) {
        if (!peer.StartTls(certificate)) return;
        peer.ReadHead();
        peer.Send("HTTP/1.1 200 OK\r\nContent-Length: 16\r\n\r\nprint(\"secure\");");
    });
    TrustStore store;
    ASSERT_TRUE(store.Trust(certificate));
    CachingHost host;
    const std::string url = secure.Url("/a.ozr", "https");
    host.cache.entries["localhost/a.ozr"].kind = ContentKind::Script;
    const Site site({{"/menu.ozr", "(new Record()).Get(\"" + url + "\");"}});
    EXPECT_EQ(host.RunUrl(site.Url("/menu.ozr")), "secure\n");
}

TEST(Loading, RefusesAnArchiveWhoseProjectIsDamaged) {
    std::string archive = Archive({{"project.xml", Project("")}});
    archive[60] ^= 0x55;
    const Site site({{"/a.oza", archive}});
    EXPECT_EQ(ScriptHost().RunUrl(site.Url("/a.oza")).substr(0, 4), "340:");
}

TEST(Loading, KeepsPreviewsOnTheirServer) {
    Site other({{"/x.ozr", "print(1);"}});
    Site site({{"/menu.ozr", "//._get_nc(\"" + other.Url("/x.ozr") + "\");"}});
    ScriptHost host;
    EXPECT_EQ(host.RunUrl(site.Url("/menu.ozr")), "1\n");
    const auto run = host.context->StartUrl({.url = site.Url("/menu.ozr"), .prefix = {}, .isPreview = true});
    run->WaitFor(std::chrono::milliseconds(0));
    EXPECT_EQ(run->Error()->code, 396);
}

TEST(Loading, KeepsPackagesInTheHostsCache) {
    const std::string headers = "HTTP/1.1 200 OK\r\nLast-Modified: x\r\n\r\n";
    Site site({{"/menu.ozr", headers + "import Tools; import \"a.oza\", \"1.2\"; print(Tools.twice(2));"},
               {"/Tools.ozr", headers + tools},
               {"/a.oza", headers + Archive({{"project.xml", Project("")}})}});
    CachingHost host;
    auto& kept = host.cache.entries;
    const auto run = [&] { return host.Start(site.Url("/menu.ozr")); };
    EXPECT_EQ(run(), "4\n");
    EXPECT_EQ(kept.size(), 2u); // start scripts are always loaded
    EXPECT_EQ(run(), "4\n");
    EXPECT_EQ(site.CountRequests("/menu.ozr") * 10 + site.CountRequests("/Tools.ozr") +
                  site.CountRequests("/a.oza"),
              22u);
    // An archive of another version than the one wanted is asked for anew.
    kept["localhost/a.oza"].bytes =
        Archive({{"project.xml", "<project><ozainfo><version>1.0</version></ozainfo></project>"}});
    EXPECT_EQ(run(), "4\n");
    EXPECT_EQ(site.CountRequests("/a.oza"), 2u);
    kept["localhost/a.oza/x"] = {};
    host.Requests().cache.Delete("localhost", 80, "/a.oza");
    EXPECT_EQ(kept.size(), 1u);
    host.Requests().cache.Delete("localhost", 80, "/T*");
    EXPECT_TRUE(kept.empty());
}

TEST(Loading, KeepsAnArchiveUntilThereIsTheVersionThatAnotherApplicationWants) {
    const auto version = [](const std::string& number) {
        return "HTTP/1.1 200 OK\r\nLast-Modified: x\r\n\r\n" +
               Archive({{"project.xml",
                         "<project><ozainfo><version>" + number + "</version></ozainfo></project>"}});
    };
    const auto import = [](const std::string& rest) {
        return "try { import \"a.oza\"" + rest + "; print(\"done\"); } catch (e) { print(e.code); }";
    };
    Site site({{"/old.ozr", import(", \"1\"")},
               {"/any.ozr", import("")},
               {"/new.ozr", import(", \"3\"")},
               {"/both.ozr", import(", \"3\"") + import(", \"2\"")},
               {"/a.oza", version("1")}});
    CachingHost host;
    const auto expect = [&](const char* application, const char* printed, size_t requests) {
        SCOPED_TRACE(application);
        EXPECT_EQ(host.Start(site.Url(application)), printed);
        EXPECT_EQ(site.CountRequests("/a.oza"), requests);
    };
    expect("/old.ozr", "done\n", 1);
    for (const std::string& there : {version("1"), version("2"), std::string("HTTP/1.1 404 no\r\n\r\n")}) {
        site.Requests();
        site.Put("/a.oza", there);
        expect("/new.ozr", "406\n", 1);
        site.Put("/a.oza", version("2"));
        expect("/any.ozr", "done\n", 1);
        expect("/old.ozr", "done\n", 1);
    }
    expect("/both.ozr", "406\ndone\n", 3);
    site.Requests();
    site.Put("/a.oza", version("3"));
    host.cache.isFull = true;
    expect("/new.ozr", "done\n", 1);
    expect("/any.ozr", "done\n", 1);
    site.Requests();
    host.cache.isFull = false;
    expect("/new.ozr", "done\n", 1);
    expect("/new.ozr", "done\n", 1);
    expect("/old.ozr", "406\n", 2);
}

// The next start is right, without an emptied cache, and asks for nothing that has worked.
TEST(Loading, AsksAgainForWhatWasOfNoUse) {
    const std::string kept = "HTTP/1.1 200 OK\r\nLast-Modified: x\r\n\r\n", busy = "HTTP/1.1 503 no\r\n\r\n",
                      page = "<html><br></html>", xmlPage = "<?xml version=\"1.0\"?><html/>",
                      archive = Archive({{"project.xml", Project("")}, {"a.ozr", "print(1);"}}),
                      badProject = Archive({{"project.xml", "<project"}}),
                      texts = "<resource><a>1</a></resource>";
    std::string badMember = archive;
    badMember[archive.find("a.ozr") + 6] ^= 0x55;
    const struct {
        const char *path, *use;
        std::string right;
        std::vector<std::string> wrong;
    } cases[] = {
        {"/a.oza",
         "import \"a.oza\"; (new Record()).Get(\"a.oza/a.ozr\");",
         archive,
         {"", archive.substr(0, 99), page, xmlPage, badProject, badMember}},
        {"/one.ozr",
         "import one; print(one.x);",
         "/* One. */ Record one { Number x = 1; }",
         {"", "/* On", "/* One. */ Record on { }"}},
        {"/get.ozr",
         "(new Record()).Get(\"get.ozr\");",
         "#ozr 4\n/* One. */ print(1);",
         {"", "#ozr 4\n/* On", "var one = 1; /* On", "var one = 1;" + std::string(9, '\0')}},
        {"/resource.en.xml",
         "(new Record()).Get(\"text.ozr\");",
         texts,
         {"", texts.substr(0, 15), page + "<", xmlPage, busy,
          "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\n<"}},
    };
    for (const auto& [path, use, right, wrong] : cases) {
        for (const std::string& each : wrong) {
            SCOPED_TRACE(path + (' ' + each));
            Site site({{"/menu.ozr", std::string("try { ") + use + " } catch (e) { print(\"error\"); }"},
                       {"/text.ozr", kept + "print($$a);"},
                       {path, each.starts_with("HTTP/") ? each : kept + each}});
            CachingHost host;
            const auto run = [&] { return host.Start(site.Url("/menu.ozr")); };
            EXPECT_NE(run(), "1\n");
            site.Put(path, kept + right);
            EXPECT_EQ(run(), "1\n");
            site.Requests();
            EXPECT_EQ(run(), "1\n");
            const std::string requests = site.Requests();
            EXPECT_EQ(requests.find("GET ", 1), requests.npos) << requests;
        }
    }
}

TEST(Loading, AsksOnceForWhatIsNeverOfUse) {
    const std::string kept = "HTTP/1.1 200 OK\r\nLast-Modified: x\r\n\r\n", away = "HTTP/";
    Site site(
        {{"/empty.ozr", kept}, {"/text.ozr", kept + "print(\"text\" + $$a);"}, {"/resource.en.xml", away}});
    const plat::TempFolder folder;
    const std::string start = folder.Name() + "/start.ozr", get = "(new Record()).Get(\"" + site.Url("/");
    ASSERT_FALSE(plat::WriteFile(start, get + "empty.ozr\");" + get + "empty.ozr\");" + get + "text.ozr\");" +
                                            get + "text.ozr\");"));
    CachingHost host;
    const auto run = [&] {
        EXPECT_EQ(host.Start(*plat::FileUrl(start)), "text\ntext\n");
        std::string asked;
        const std::string requests = site.Requests();
        for (size_t at = 0; (at = requests.find("GET /", at)) != requests.npos; at++)
            asked += requests.substr(at + 5, requests.find(' ', at + 5) - at - 4);
        return asked;
    };
    EXPECT_EQ(run(), "empty.ozr text.ozr resource.en.xml ");
    site.Put("/resource.en.xml", "HTTP/1.1 503 no\r\n\r\n");
    for (int i = 0; i < 2; i++) EXPECT_EQ(run(), "empty.ozr text.ozr resource.en.xml ");
    site.Put("/empty.ozr", away);
    for (int i = 0; i < 2; i++) EXPECT_EQ(run(), "empty.ozr ");
    site.Put("/empty.ozr", kept);
    site.Put("/text.ozr", "HTTP/1.1 404 no\r\n\r\n"); // the kept one is better than none
    EXPECT_EQ(run(), "empty.ozr text.ozr ");
    site.Put("/text.ozr", kept + "print(\"text\" + $$a);");
    site.Put("/resource.en.xml", "HTTP/1.1 404 no\r\n\r\n"); // there is none, so nothing is lost
    EXPECT_EQ(run(), "empty.ozr text.ozr resource.en.xml ");
    EXPECT_EQ(run(), "empty.ozr ");
}

TEST(Loading, FetchesDataForObjects) {
    Site site({{"/picture", std::string("a\0b", 3)}});
    std::string name;
    {
        ScriptHost host;
        EXPECT_EQ(host.Requests().FetchUrlData(OzrUrl(site.Url("/picture")))->body, std::string("a\0b", 3));
        EXPECT_FALSE(host.Requests().FetchUrlData(OzrUrl(site.Url("/none"))));
        name = host.Requests().FetchUrlToTempFile(OzrUrl(site.Url("/picture")));
        EXPECT_EQ(plat::ReadFile(name), std::string("a\0b", 3));
        EXPECT_EQ(std::filesystem::status(name).permissions(), std::filesystem::perms(0600));
    }
    EXPECT_FALSE(std::filesystem::exists(name));
}

TEST(Loading, KeepsCookiesThatAreNamedLikeAttributes) {
    const Site site(
        {{"/menu.ozr", "HTTP/1.1 200 OK\r\nSet-Cookie: version=3; comment=no\r\n\r\n"
                       "var all = getHttpSession().getCookie(); print(all.length, all[0].cookieId);"}});
    EXPECT_EQ(ScriptHost().RunUrl(site.Url("/menu.ozr")), "1 version\n");
}
