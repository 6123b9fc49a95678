// What a designer tells the runtime, by switches or in the start URL.
#include "device/program/start_options.h"
#include "engine/vm/context/ozr_context.h"

#include <QByteArray>
#include <QByteArrayList>
#include <QString>
#include <gtest/gtest.h>

namespace {

StartOptions Parsed(const QString& line) {
    QByteArrayList texts = line.toUtf8().split(' ');
    std::vector<char*> words;
    for (QByteArray& text : texts) words.push_back(text.data());
    return ParseCommandLine(words);
}

} // namespace

TEST(TestRunSwitches, ShapeTheStart) {
    const StartOptions options =
        Parsed(R"(-designer 4.1.0.0 -debugId d -debugWnd 0 -debugTemp /t -http11 -I a"b\.oza )"
               "-I c.oza -profile 2 -stack 51 -product YBMW -compatible 3.0.12.0 http://h/");
    EXPECT_TRUE(options.testRun.HasLink());
    EXPECT_EQ(options.url, "http://h/");
    EXPECT_EQ(options.apiWord, 0x830C);
    StartRequest request;
    ApplyTestRun(options.testRun, request);
    EXPECT_EQ(request.prefix, "import \"a\\\"b\\\\.oza\";\nimport \"c.oza\";\n");
    EXPECT_EQ(request.maxCallDepth, 51);
    EXPECT_EQ(request.profile, ProfileMode::ByPath);
    EXPECT_FALSE(Parsed("-debugIdent d").testRun.HasLink());
}

TEST(TestRunSwitches, GiveTheViewTheSizeOfAForm) {
    const std::tuple<const char*, int, int> cases[] = {
        // its height, and that when it is turned
        {"-showmenu 0 -ostype 0", 365, 365},
        {"-showmenu 3 -ostype 1 -dirchange", 372, 292},
        {"-showmenu 15 -ostype 2 -product YBMW -compatible 2.2.0.0 -horizontal -dirchange", 266, 346}};
    for (const auto& [switches, straight, turned] : cases) {
        const StartOptions options =
            Parsed(QString("-vwidth 240 -vheight 320 -hwidth 320 -hheight 240 -barheight 26 ") + switches);
        EXPECT_EQ(options.testRun.device.ViewSize(false, options.apiWord).cy, straight) << switches;
        EXPECT_EQ(options.testRun.device.ViewSize(true, options.apiWord).cy, turned) << switches;
    }
}

TEST(RemoteStart, TakesItsSettingsOffTheUrl) {
    StartOptions options;
    EXPECT_TRUE(TakeRemoteStart(
        "http://h/a?stack=own&debugEventLog=true&proxyport=81&import1=http%3A%2F%2Fh%2Fa%26b.oza"
        "&product=YBVS&apiVersion=16&horzScale=1.0&fontScale=1.5",
        "pc", options));
    EXPECT_EQ(options.url, "http://h/a?stack=own");
    EXPECT_EQ(options.proxy, "pc:81");
    EXPECT_EQ(options.testRun.imports, std::vector<std::string>{"http://h/a&b.oza"});
    EXPECT_EQ(options.apiWord, 0x4122);
    EXPECT_EQ(options.scaling, ",h1.0,f1.5");
    for (const std::string target : {"YBVS&apiVersion=1", "YBMW&apiVersion=99", "other"})
        EXPECT_FALSE(TakeRemoteStart("http://h/?debugEventLog=false&product=" + target, "pc", options))
            << target;
}
