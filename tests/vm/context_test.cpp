// What a context offers its host besides running scripts.
#include "engine/vm/context/core_dump.h"
#include "engine/vm/context/ozr_context.h"
#include "engine/vm/context/start_url.h"
#include "platform/base/files/files.h"
#include "tests/vm/test_host.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>
#include <map>

using namespace std::chrono_literals;
namespace fs = std::filesystem;

namespace {

OzrData Text(std::string_view text) {
    OzrData value;
    value.SetString(text);
    return value;
}

} // namespace

TEST(StartUrl, GetsASchemeAPageAndAnAbsolutePath) {
    const std::pair<const char*, const char*> cases[] = {
        {"server", "http://server/menu.ozr"},
        {"server:8080/", "http://server:8080/menu.ozr"},
        {"HTTP://server/app/", "HTTP://server/app/menu.ozr"},
        {"https://server/app/a.ozr?x=/", "https://server/app/a.ozr?x=/"},
        {"http://server?x=1", "http://server/menu.ozr?x=1"},
        {"file:///dir/a.ozr", "file:///dir/a.ozr"},
        {"file:C:/dir/a.ozr", "file:C:/dir/a.ozr"},
    };
    for (const auto& [url, expected] : cases) EXPECT_EQ(NormalStartUrl(url), expected) << url;
    EXPECT_EQ(NormalStartUrl("file:dir/a.ozr"), "file://" + fs::current_path().string() + "/dir/a.ozr");
    EXPECT_EQ(EvaluatedUrl("http://server/app/a.ozr?x=/"), "http://server/app/evaluate");
}

namespace {

// Notes what the start of an application asks for.
class NotingLoader : public IScriptLoader {
public:
    explicit NotingLoader(std::vector<std::string>& asked) : asked_(asked) {}
    bool CallMethod(OzrObject&, int, std::span<OzrData> arguments, OzrData&) override {
        asked_.emplace_back(arguments[0].Text());
        return true;
    }
    bool ImportPackage(std::string_view) override { return false; }
    bool ImportUrl(std::string_view, std::optional<std::string_view>) override { return false; }
    std::optional<std::string> ResourceText(std::string_view, std::string_view) override { return {}; }
    void Reset() override {}

private:
    std::vector<std::string>& asked_;
};

} // namespace

TEST(StartUrl, RunsTheHostsRootHandlerFirstExceptInPreviews) {
    const plat::TempFolder folder;
    fs::create_directory(folder.Name() + "/default");
    plat::WriteFile(folder.Name() + "/default/rootHandler.ozr", "");
    TestHost host;
    host.baseFolder = folder.Name();
    std::vector<std::string> asked;
    host.context->loader = std::make_unique<NotingLoader>(asked);
    const std::string start = "http://server/a\"b\\c.ozr";
    for (const bool isPreview : {false, true})
        host.context->StartUrl({.url = start, .prefix = {}, .isPreview = isPreview})->WaitFor(0ms);
    const std::string handler = "file://" + folder.Name() + "/default/rootHandler.ozr";
    EXPECT_EQ(asked, (std::vector{handler, start, start}));
}

TEST(Context, MapsPathsBelowItsRootFolderOnly) {
    const plat::TempFolder folder;
    TestHost host;
    OzrContext& context = *host.context;
    EXPECT_EQ(context.MapVirtualPath("/a"), std::nullopt);
    ASSERT_TRUE(context.SetWorkFolder(folder.Name() + "/made/here"));
    const std::string root = folder.Name() + "/made/here/root";
    EXPECT_TRUE(fs::is_directory(root + "/temp"));
    fs::create_symlink("/etc", root + "/out");
    fs::create_symlink("temp", root + "/in");
    const std::pair<std::string, std::optional<std::string>> cases[] = {
        {"/a/./b/../c", root + "/a/c"},   {"../x", root},
        {"a\\b", root + "/a/b"},          {"", root},
        {"/in/a", root + "/in/a"},        {"/out/passwd", std::nullopt},
        {{'a', '\0', 'b'}, std::nullopt},
    };
    for (const auto& [path, expected] : cases) EXPECT_EQ(context.MapVirtualPath(path), expected) << path;
}

TEST(Context, SelectsProfilesByNameMarkOrDefault) {
    TestHost host;
    OzrContext& context = *host.context;
    EXPECT_FALSE(context.SelectProfile({}));
    context.AddProfile({.name = "Small", .text = {}});
    context.AddProfile({.isPreview = true, .name = "Shown", .text = {}});
    context.AddProfile({.isDefault = true, .name = "Usual", .text = {}});
    const std::pair<std::optional<std::string_view>, const char*> cases[] = {
        {"SMALL", "Small"}, {"[Preview]", "Shown"}, {"unknown", "Usual"}, {std::nullopt, "Usual"}};
    for (const auto& [name, expected] : cases) {
        EXPECT_TRUE(context.SelectProfile(name));
        EXPECT_EQ(context.SelectedProfile()->name, expected);
    }
    EXPECT_EQ(context.FindProfile("unknown"), nullptr);
}

TEST(Context, EvaluatesOnlyWhatChangesNothing) {
    TestHost host;
    host.Run("Record r; r = 20;");
    OzrData value;
    EXPECT_TRUE(host.context->EvaluateSideEffectFree("r * 2 + 1;", "page", value));
    EXPECT_EQ(value.ToInteger(), 41);
    for (const char* script :
         {"r = 5;", "r++;", "print(1);", "Record s;", "function f() { }", "r +", "while (r) { }"})
        EXPECT_FALSE(host.context->EvaluateSideEffectFree(script, "page", value)) << script;
    EXPECT_EQ(host.Run("print(r);"), "20\n");

    const auto endless = host.Start("while (true) { }");
    while (endless->GetState() == OzrRun::State::Waiting) std::this_thread::yield();
    EXPECT_TRUE(host.context->EvaluateSideEffectFree("r;", "page", value)) << "start code lends its lock";
    endless->Cancel();
}

TEST(Context, ComparesRequiredVersionsWithTheHosts) {
    TestHost host;
    EXPECT_EQ(host.Run("#agent 9.5\nprint(1);"), "1\n"); // a host without a version
    host.context->SetHostValue(HostValue::ClientVersion, OzrData::OfText("4.1"));
    EXPECT_EQ(host.Run("#agent 4.1\nprint(2);"), "2\n");
    EXPECT_EQ(host.Run("#agent 4.2\nprint(3);"), "");
    ASSERT_EQ(host.Errors().size(), 1u);
    EXPECT_EQ(host.Errors()[0].code, 3);
}

TEST(Errors, KeepTheLastOneAndStandStillUnderAGuard) {
    TestHost host;
    OzrErrorReporter& errors = host.context->Errors();
    EXPECT_TRUE(errors.IsClear());
    EXPECT_EQ(errors.Report(), std::nullopt);
    errors.SetError("", 116);
    errors.SetError("OZR", 304, {"Thing"});
    EXPECT_EQ(errors.GetErrorText(), "[0]: OZR 304 Class 'Thing' not found");
    {
        const OzrErrorReporter::Guard guard(errors);
        errors.SetError("OZR", 1);
        errors.Clear();
    }
    EXPECT_EQ(errors.Get()->code, 304);
    errors.Report();
    EXPECT_TRUE(errors.IsClear());
    ASSERT_EQ(host.Errors().size(), 1u);
    EXPECT_EQ(host.Errors()[0].message, "Class 'Thing' not found");
    host.Run("Record r; r = 5; throw r;");
    EXPECT_EQ(host.Errors()[1].text, "[0]: 0 5") << "a thrown object has no place of its own";
}

TEST(CoreDump, ShowsTheStandingScriptToItsOwnerOnly) {
    const plat::TempFolder folder;
    TestHost host;
    OzrContext& context = *host.context;
    context.SetWorkFolder(folder.Name());
    context.SetHostValue(HostValue::Client, Text("tester"));
    host.Run(
        "package Shop { class Item extends Record { Number price; function Item(p) { price = p; p = 0; } } }"
        "Array items; for (var i = 0; i < 4; i++) items[i] = new Item(i + 812);");
    const auto run = host.Start("Record r; function loops() { while (true) { r = r + 1; } } loops();");
    while (run->GetState() == OzrRun::State::Waiting) std::this_thread::yield();
    context.WriteCoreDump();
    run->Cancel();
    run->WaitFor(0ms);

    const std::string name = folder.Name() + "/yoxbrowser.core";
    EXPECT_EQ(context.GetCoreDumpPath(), name);
    struct stat status{};
    ASSERT_EQ(stat(name.c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u);
    const std::string dump = plat::ReadFile(name).value();
    for (const char* part : {"yoxbrowser CORE DUMP - ", "agent:\t\t\ttester\n", "-- object --\n",
                             "Value 815\n", "-- stack --\n", "-- vm context (0000", "dump end\n"})
        EXPECT_NE(dump.find(part), std::string::npos) << part;
    const size_t table = dump.find("-- symbols (") + 12;
    EXPECT_NE(dump.find("symbol table=" + dump.substr(table, 8) + " -----"), std::string::npos);

    context.Errors().SetError("OZR", 1);
    context.Errors().Report();
    context.Errors().SetError("OZR", 1);
    context.Errors().Report();
    EXPECT_TRUE(host.Errors()[0].text.ends_with("\r\nCore dump outputted to " + name));
    EXPECT_FALSE(host.Errors()[1].text.ends_with(name));

    context.WriteCoreDump();
    host.Run("try { throw \"caught\"; } catch (e) { } throw \"another\";");
    EXPECT_FALSE(host.Errors()[2].text.ends_with(name)) << "the dump was made for the error before";
}

TEST(CoreDump, IsWholeWhileAScriptWaitsForSomething) {
    const plat::TempFolder folder;
    TestHost host;
    host.context->SetWorkFolder(folder.Name());
    const auto run = host.Start("Host h; print(\"on\"); h.block();");
    ASSERT_TRUE(host.WaitForPrint("on"));
    host.context->WriteCoreDump();
    run->Cancel();
    const std::string dump = plat::ReadFile(folder.Name() + "/yoxbrowser.core").value();
    EXPECT_TRUE(dump.ends_with("dump end\n")) << dump;
}

TEST(CoreDump, IsNotToldOfWhenTheDiskWasFull) {
    const plat::TempFolder folder;
    TestHost host;
    host.context->SetWorkFolder(folder.Name());
    host.context->coreDump.sink = [](std::FILE*) { return std::fopen("/dev/full", "w"); };
    host.Run("throw \"bad\";");
    EXPECT_TRUE(host.Errors()[0].text.ends_with("bad")) << host.Errors()[0].text;
    EXPECT_FALSE(std::filesystem::exists(folder.Name() + "/yoxbrowser.core"));
}

TEST(CoreDump, KeepsNoPassword) {
    for (const auto& [words, shown] : {std::pair("program -user bob/secret url ", "program -user url"),
                                       {"program /UserName -force bob/secret", "program /UserName -force"}}) {
        std::string separate = words;
        std::replace(separate.begin(), separate.end(), ' ', '\0');
        EXPECT_EQ(CommandLineForDump(separate), shown);
    }
}

TEST(Views, AreSynchronisedBetweenScripts) {
    TestHost host;
    host.answers = false;
    host.Run("Record r; r = 1;");
    host.Errors(); // all messages are handled
    EXPECT_GT(host.syncs, 0);

    const auto run = host.Start("r = 2; (new Host()).ask(); r = 3;");
    ASSERT_TRUE(host.WaitForQuestion());
    EXPECT_FALSE(host.context->SyncViews()) << "a frame waits for its user";
    host.AnswerOpenQuestions();
    run->WaitFor(0ms);
    host.context->Vm()->WaitIdle(0ms);
    EXPECT_TRUE(host.context->SyncViews());
}

TEST(Views, StoreWhatTheUserTypesBeforeLaterEvents) {
    TestHost host;
    host.Run("Record r; function OnGo(e) { print(r); }");
    OzrContext& context = *host.context;
    OzrObject& r = *context.Objects().FindChildObject(*context.Root(), "r");
    const auto busy = host.Start(
        "function OnBusy(e) { print(\"busy\"); var i = 0; while (r.name != \"x\" && i < 300000) i++; }"
        "//.PostEvent(5001, \"busy\");");
    ASSERT_TRUE(host.WaitForPrint("busy"));
    for (int typed = 1; typed <= 20; typed++) {
        OzrData value;
        value.SetInteger(typed);
        r.SetPropertyFromView(PropertyId::Value, value);
    }
    OzrEventObject* event = context.NewEvent(*context.Root(), 5002);
    event->GetPropertyEntry(PropertyId::EventName)->value.SetString("go");
    context.PostEvent(*event);
    ASSERT_TRUE(host.WaitForPrint("20"));
    busy->WaitFor(0ms);
}

TEST(Answers, OfFormerTimesAreDropped) {
    TestHost host;
    host.answers = false;
    host.Start("(new Host()).ask(); print(\"never\");");
    ASSERT_TRUE(host.WaitForQuestion());
    host.context->Cleanup();
    const auto run = host.Start("print(\"second\", (new Host()).ask());");
    host.answer = 8;
    host.AnswerOpenQuestions();
    if (!run->WaitFor(20ms)) {
        ASSERT_TRUE(host.WaitForQuestion());
        host.AnswerOpenQuestions();
    }
    run->WaitFor(0ms);
    EXPECT_EQ(host.Printed(), "second 8\n");
}

TEST(Profile, CountsFunctionsAndMethods) {
    TestHost host;
    host.context->SetProfileMode(ProfileMode::ByPath);
    host.Run("Record r { function f(a) { if (a) throw a; } } r.f(); r.f(); try { r.f(1); } catch (e) { }"
             "Host h; h.call();");
    host.context->Cleanup();
    const std::string xml = host.context->Profiler()->ProfileXml("Shift_JIS");
    EXPECT_TRUE(
        xml.starts_with("<?xml version=\"1.0\" encoding=\"Shift_JIS\"?>\r\n<ozrdebug>\r\n\t<profile>\r\n"))
        << xml;
    EXPECT_NE(xml.find("\t\t<entry name=\"root.r.f\" call_count=\"3\" exec_times=\""), std::string::npos)
        << xml;
    EXPECT_NE(xml.find("<entry name=\"root.h.call\" call_count=\"1\""), std::string::npos) << xml;
}

TEST(Profile, CountsAnObjectOnce) {
    TestHost host;
    host.context->SetProfileMode(ProfileMode::ByClass);
    host.Run("package Pk { class Made extends Object { var i = 1; function Made() { } }"
             "class Plain extends Object { var i = 1; } } new Made(); new Made(); new Plain();");
    host.context->Cleanup();
    std::map<std::string, int> calls;
    for (const OzrProfiler::Entry& entry : host.context->Profiler()->Entries())
        calls[entry.name] = entry.calls;
    EXPECT_EQ(calls["Made::Made"], 2);
    EXPECT_EQ(calls["Plain::Plain"], 1);
}
