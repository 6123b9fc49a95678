#include "engine/net/url/path_parts.h"
#include "engine/net/url/script_origin.h"

#include "platform/base/files/file_names.h"
#include "platform/base/text/codepage.h"

#include <gtest/gtest.h>

namespace {

std::string Describe(const OzrUrl& url) {
    std::string text = std::to_string(static_cast<int>(url.GetScheme())) + ' ' + url.GetHost() + ' ' +
                       std::to_string(url.GetPort()) + ' ' + url.GetPath();
    for (const OzrUrlParam& param : url.GetParams())
        text +=
            " [" + param.name.GetMultiByte() + (param.hasValue ? "=" : "") + param.value.GetMultiByte() + ']';
    return text;
}

} // namespace

TEST(Url, TakesTextsApart) {
    const struct {
        const char *text, *parts;
    } cases[] = {
        {"HTTP://Server:8080/App/menu.ozr?a=1", "1 Server 8080 /App/menu.ozr [a=1]"},
        {"http://server", "1 server 80 "},
        {"http://server:0/x", "1 server 80 /x"},
        {"http://server:abc/x", "1 server 80 abc/x"},
        {"http://ann:secret@server/x@y", "1 ann:secret@server 80 /x@y"}, // no such host
        {"http:/x", "1  80 /x"},
        {"https://server?", "2 server 443 "},
        {"http://s:99999999999/", "1 s 2147483647 /"},
        {"index.ozr", "-1  -1 index.ozr"},
        {"ftp://host/x?y", "4  -1 //host/x [y]"},
        {"plugin:a", "5  -1 a"},
        {"file:/C:/dir/a.ozr", "3  -1 C:/dir/a.ozr"},
        {"file:C:\\dir\\a.ozr", "3  -1 C:\\dir\\a.ozr"},
        {"file://share/dir", "3  -1 //share/dir"},
        {"file:///C:/dir", "3  -1 //C:/dir"},
        {"file:/dir/a", "3  -1 /dir/a"},
        {"file:////////dir", "3  -1 //dir"},
        {"file:/\x83\x7C/a", "3  -1 /\x83\x7C/a"},
        {"x?a=1&b=2", "-1  -1 x [a=1] [b=2]"},
        {"x?a=1&&b=2", "-1  -1 x [a=1] [&b=2]"},
        {"x?flag", "-1  -1 x [flag]"},
        {"x?x&y=1=2&z=", "-1  -1 x [x&y=1=2] [z=]"},
        {"%41%2f%zz+?%3d=%26", "-1  -1 A/%zz+ [==&]"},
        {"\x83\x5C?\x83\x5C=\x83\x5C", "-1  -1 \x83\x5C [\x83\x5C=\x83\x5C]"},
    };
    for (const auto& [text, parts] : cases) EXPECT_EQ(Describe(OzrUrl(text)), parts) << text;

    OzrUrl utf8;
    utf8.Parse("%e3%81%82?%e3%81%82", UrlUtf8Mode::On);
    EXPECT_EQ(Describe(utf8), "-1  -1 \x82\xA0 [\x82\xA0]");
    // Whatever a text is written in, the server gets it as it was.
    for (const char* uri : {"%e3%81%82?%e3%81%82&a", "%82%a0?%82%a0=%82%a0", "caf%c3%a9?%c3%a9=1", "a%20b"}) {
        utf8.Parse(uri, UrlUtf8Mode::On);
        EXPECT_EQ(utf8.GetEncodedRequestUri(), uri);
        OzrUrl again;
        again.Parse("http://s/" + std::string(uri), UrlUtf8Mode::On);
        again.Parse(again.ToString(), UrlUtf8Mode::On);
        EXPECT_EQ(again.GetEncodedRequestUri(), "/" + std::string(uri));
    }
    utf8.Parse("\x82\xA0?\x82\xA0", UrlUtf8Mode::On);
    EXPECT_EQ(Describe(utf8), "-1  -1 \x82\xA0 [\x82\xA0]");
    utf8.Parse("a%b&c.ozr", UrlUtf8Mode::On); // it counts from a folder whose name is sent in narrow text
    EXPECT_FALSE(utf8.HasUtf8Path());
    utf8.Parse(plat::NarrowFromUtf8("%C3%A9/caf％c3％a9"), UrlUtf8Mode::On); // as a list of files names it
    EXPECT_EQ(utf8.GetEncodedPath(), "%c3%a9/caf%c3%a9");
}

TEST(Url, WritesItsFormsWithTheirPortRules) {
    const struct {
        const char *text, *hostPort, *full, *withoutQuery, *encoded;
    } cases[] = {
        {"http://s:8080/a b?x=/+", "s:8080", "http://s:8080/a b?x=/+", "http://s:8080/a b",
         "http://s:8080/a%20b?x=%2f%2b"},
        {"http://s:80", "s", "http://s/", "http://s", "http://s/"},
        {"https://s:80/x", "s:80", "https://s:80/x", "https://s:80/x", "https://s:80/x"},
        {"https://s/x", "s", "https://s/x", "https://s/x", "https://s/x"},
        {"http:/x", "", "http://localhost/x", "http://localhost/x", "http://localhost/x"},
        {"http://s:abc/x", "s", "http://s/abc/x", "http://s/abc/x", "http://s/abc/x"},
        {"file:C:\\dir\\a.ozr", "", "file:C:\\dir\\a.ozr", "file:C:\\dir\\a.ozr", "file:C|/dir/a.ozr"},
        {"file:///dir/a.ozr", "", "file:///dir/a.ozr", "file:///dir/a.ozr", "file:///dir/a.ozr"},
        {"plugin:a", "", "plugin://localhosta", "plugin://localhosta", "plugin://localhosta"},
        {"x?y", "", "://localhostx?y", "://localhostx", "://localhostx?y"},
    };
    for (const auto& [text, hostPort, full, withoutQuery, encoded] : cases) {
        const OzrUrl url(text);
        EXPECT_EQ(url.GetHostPort(), hostPort) << text;
        EXPECT_EQ(url.ToString(), full) << text;
        EXPECT_EQ(url.ToStringWithoutQuery(), withoutQuery) << text;
        EXPECT_EQ(url.ToEncodedString(), encoded) << text;
    }
    OzrUrl portless("http://s/x");
    portless.SetPort(-1);
    EXPECT_EQ(portless.ToString(), "http://s:-1/x");
    EXPECT_EQ(portless.ToEncodedString(), "http://s/x");
    EXPECT_EQ(OzrUrl("https://S:443/a").GetOrigin(), "https://S");
}

TEST(Url, WritesQueriesBackAsTheServerKnowsThem) {
    for (const char* query : {"flag&x=1", "flag%26x=1", "a=1&&b=%26", "a&b&c", "a=", "%82%a0&%82%a0=1"})
        EXPECT_EQ(OzrUrl("http://s/?" + std::string(query)).GetEncodedRequestUri(),
                  "/?" + std::string(query));
}

TEST(Url, ComparesAndClassifies) {
    EXPECT_TRUE(OzrUrl("HTTP://Server:80/a?b").IsSame(OzrUrl("http://server/a?b")));
    EXPECT_FALSE(OzrUrl("http://server/A").IsSame(OzrUrl("http://server/a")));
    EXPECT_FALSE(OzrUrl("https://s:80/").IsSameServer(OzrUrl("http://s/")));
    // The second byte of ポ is "|", which only a Latin letter has as a drive.
    for (const char* text :
         {"a", "/a", "file:/dir/a.ozr", "file:a", "file:C:", "file:\x83\x7C/a.ozr", "http://s:/x:a/b"})
        EXPECT_EQ(OzrUrl(text).IsRelative(), OzrUrl(text).GetPath() != "/x:a/b") << text;
    for (const char* text :
         {"http://s", "http://s/a", "file:C|/a", "file://a", "file:\\\\s\\x", "ftp:a", "plugin:a"})
        EXPECT_FALSE(OzrUrl(text).IsRelative()) << text;
    EXPECT_EQ(OzrUrl("x.tar.gz").GetExtension(), "gz");
    EXPECT_EQ(OzrUrl("a/b.c/d").GetExtension(), "");
    EXPECT_EQ(OzrUrl("a.b\\c").GetExtension(), "");
    EXPECT_FALSE(OzrUrl("http://a b/").HasCleanHost());
    EXPECT_FALSE(OzrUrl("http://a\r\nX/").HasCleanHost());
}

TEST(Url, LeadsFromAFileNameToTheSameFile) {
    EXPECT_EQ(OzrUrl("file:C|/dir/a.ozr").GetLocalPath(), "C:\\dir\\a.ozr");
    for (const char* name : {"/no such/100% ソ表/a:b?.ozr", "/x", "/caf\u00E9/My%20App/a|b\\〜#\xFF.ozr"}) {
        const OzrUrl url(plat::FileUrl(name).value());
        EXPECT_FALSE(url.IsRelative());
        EXPECT_EQ(plat::DiskName(url.GetLocalPath()), name);
        EXPECT_EQ(plat::DiskName(OzrUrl(url.ToString()).GetLocalPath()), name);
        EXPECT_EQ(plat::DiskName(OzrUrl(url.ToEncodedString()).GetLocalPath()).substr(0, 2),
                  std::string(name).substr(0, 2));
    }
}

TEST(PathParts, SplitAndJoin) {
    const struct {
        const char *path, *folder, *name;
    } splits[] = {
        {"app/forms/main.ozr", "app/forms", "main.ozr"},
        {"main.ozr", "/", "main.ozr"},
        {"/main.ozr", "/", "main.ozr"},
        {"a//b", "a", "b"},
        {"app/", "app", ""},
        {"C:main.ozr", "C", "main.ozr"},
        {"a/b?c/d", "a", "b?c/d"},
        {"\x83\x5Cx", "/", "\x83\x5Cx"},
        {"", "/", ""},
    };
    for (const auto& [path, wantedFolder, wantedName] : splits) {
        std::string folder, name;
        SplitPath(path, folder, name);
        EXPECT_EQ(folder + '|' + name, std::string(wantedFolder) + '|' + wantedName) << path;
    }
    const struct {
        const char *folder, *relative, *joined;
    } joins[] = {
        {"C:", "", "C:\\"},
        {"dir\\sub\\", "x.ozr", "dir\\sub\\x.ozr"},
        {"dir/sub", "../x.ozr", "dir/x.ozr"},
        {"a/b", "/c", "a/b/c"},
        {"", "x", "/x"},
        {"/", "x", "/x"},
        {"a/\x83\x5C", "b", "a/\x83\x5C/b"},
        {"//home", "a/b.ozr", "//home/a/b.ozr"},
    };
    for (const auto& [folder, relative, joined] : joins)
        EXPECT_EQ(CombinePath(folder, relative), joined) << folder;
}

TEST(PathParts, TakeOutDotSegments) {
    const struct {
        const char *path, *normal;
    } cases[] = {
        {"a/b/../c", "a/c"},      {"a/./b", "a/b"},        {"a/./", "a/"},       {"/../x", "/x"},
        {"a/../b", "/b"},         {"x\\y\\..\\z", "x\\z"}, {"a/b/..", "a/b/.."}, {"../a", "../a"},
        {"a/b/c/../../d", "a/d"}, {"a/.../b", "a/.../b"},  {"/a/.", "/a/."},     {"a/../../b", "/b"},
    };
    for (const auto& [path, normal] : cases) EXPECT_EQ(NormalizePath(path), normal) << path;
}

// Names of folders that hold what users have stored.
TEST(ScriptOrigin, HasAStoreOfItsOwn) {
    const struct {
        const char *url, *name, *former;
    } cases[] = {
        {"file:///a.ozr", "localfile", ""},
        {"a.ozr", "..localhost", ""},
        {"http://Server.example:8080/a.ozr", "server.example_8080", ""},
        {"https://Server.example:8080/a.ozr", "https+server.example_8080", "server.example_8080"},
        {"https://server.example:443/", "https+server.example", "server.example"},
        {"http://../a.ozr", "%2e%2e", ""},
        {"http://a%b/", "a%25b", ""},
        {"http://https+a/", "https%2ba", ""},
        {"http://LocalFile/a.ozr", "%6c%6f%63%61%6c%66%69%6c%65", ""},
        {"https://localfile/", "https+%6c%6f%63%61%6c%66%69%6c%65", "%6c%6f%63%61%6c%66%69%6c%65"},
    };
    for (const auto& [url, name, former] : cases) {
        EXPECT_EQ(ScriptOrigin(OzrUrl(url)).StoreName(), name) << url;
        EXPECT_EQ(ScriptOrigin(OzrUrl(url)).FormerStoreName(), former) << url;
    }
}
