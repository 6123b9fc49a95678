// The test plays the designer, over a pair of sockets.
#include "engine/debug/ozrdb_reciver.h"
#include "platform/base/text/codepage.h"
#include "tests/vm/test_host.h"

#include <gtest/gtest.h>
#include <poll.h>
#include <sys/socket.h>

#include <regex>

using namespace std::chrono_literals;
using Ask = DebugCommand;
using Tell = DebugNotification;
using Texts = std::vector<std::string>;

namespace {

// The first group of each match, or both with "=" between them.
Texts All(const std::string& text, const std::string& pattern) {
    Texts found;
    const std::regex expression(pattern);
    for (std::sregex_iterator each(text.begin(), text.end(), expression), end; each != end; ++each)
        found.push_back(each->str(1) + (each->size() > 2 ? "=" + each->str(2) : ""));
    return found;
}

const std::string variable = R"re(<var name="(\w+)".* value="(.*)"/>)re",
                  node = R"re(<node name="([^"]*)")re";

class Reciver : public testing::Test {
protected:
    Reciver() {
        int ends[2];
        socketpair(AF_UNIX, SOCK_STREAM, 0, ends);
        socket_ = plat::Descriptor(ends[0]);
        reciver_ = std::make_unique<OzrdbReciver>(
            std::make_unique<DesignerConnection>(plat::Descriptor(ends[1])), OzrdbReciver::Options());
        host_ = std::make_unique<TestHost>();
        Context().SetHooks(reciver_.get());
        reciver_->StartReaderThread(Context());
    }
    ~Reciver() override {
        reciver_->StopReaderThread();
        socket_.Close();
        host_.reset();
    }

    OzrContext& Context() { return *host_->context; }

    // With a breakpoint on each line that ends in "/*!*/". The bytes are the same text as a file has it.
    void Start(const std::string& text, std::optional<std::string> bytes = {}) {
        text_ = plat::WideFromUtf8(text);
        std::string ranges;
        for (size_t at = 0; (at = text_.find(u"/*!*/", at)) != text_.npos; at += 5)
            ranges += std::to_string(text_.rfind('\n', at) + 1) + ',' + std::to_string(at + 5) + ' ';
        reciver_->OnFetched("7", ranges);
        Context().RunFile(bytes.value_or("\xEF\xBB\xBF" + text),
                          {.url = "http://h/a&b.ozr", .resourceId = "7"});
    }

    void Send(const DebugCommand& command) { send(socket_.Get(), command.Encode()->data(), Ask::size, 0); }

    std::string Await(int code) {
        for (;;) {
            while (const auto next = reader_.Next()) {
                heard += std::to_string(next->code);
                if (next->code == Tell::Message || next->code == Tell::PrintText) texts += next->payload;
                if (next->code == code) return next->payload;
            }
            char bytes[4096];
            if (plat::WaitFor(socket_.Get(), POLLIN, 60s) != plat::WaitResult::Ready)
                throw std::runtime_error("no notification " + std::to_string(code) + " after " + texts);
            reader_.Add({bytes, static_cast<size_t>(recv(socket_.Get(), bytes, sizeof bytes, 0))});
        }
    }

    // The line of the next stop, from 1; 0 for one without a place.
    int NextStop() {
        for (;;) {
            const std::string vm = Await(Tell::VmStatus);
            statuses += All(vm, R"re(status="(\d)")re").at(0);
            if (!statuses.ends_with('1') && !statuses.ends_with('2')) continue;
            const Texts at = All(vm, R"re(id="7" position="(\d+)")re");
            return at.empty() ? 0 : 1 + int(std::ranges::count(text_.substr(0, std::stoul(at[0])), '\n'));
        }
    }

    int After(Ask::Code command) { return Send({command}), NextStop(); }
    std::string Stack() { return Send({Ask::RequestStackList}), Await(Tell::StackList); }
    std::string Evaluate(const std::string& path) {
        return Send({.code = Ask::Evaluate, .text = path, .value1 = 1, .value2 = 5}), Await(Tell::Evaluation);
    }
    std::string Property(const std::string& path, const std::string& name) {
        const Texts found = All(Evaluate(path), "<property name=\"" + name + "\" value=\"([^\"]*)");
        return found.empty() ? "none" : found[0];
    }
    std::string PathOf(const std::string& name) {
        return All(Stack(), "<var name=\"" + name + "\".* path=\"([^\"]*)").at(0);
    }

    std::string heard, statuses, texts;

private:
    plat::Descriptor socket_;
    NotificationReader reader_;
    std::unique_ptr<OzrdbReciver> reciver_;
    std::unique_ptr<TestHost> host_;
    std::u16string text_;
};

std::string AsItIs(std::string_view utf8) {
    return std::string(utf8);
}

std::string Utf16Of(std::string_view utf8) {
    const std::u16string wide = plat::WideFromUtf8(utf8);
    return {reinterpret_cast<const char*>(wide.data()), wide.size() * sizeof wide[0]};
}

struct Encoded {
    const char *name, *head, *mark, *word;
    std::string (*encode)(std::string_view utf8);
};

class Positions : public Reciver, public testing::WithParamInterface<Encoded> {};

} // namespace

TEST_P(Positions, ABreakpointOnEachLineStopsOnThatLine) {
    const Encoded& file = GetParam();
    std::string text = file.head;
    for (int i = 0; i < 12; i++) text += std::string("\r\nvar a = \"") + file.word + file.word + "\"; /*!*/";
    Start(text, file.mark + file.encode(text));
    EXPECT_EQ(NextStop(), 2);
    for (int line = 3; line <= 13; line++) EXPECT_EQ(After(Ask::Resume), line);
}

INSTANTIATE_TEST_SUITE_P(Reciver, Positions,
                         testing::Values(Encoded{"ShiftJis", "", "", "日本語ｶﾅ表", plat::NarrowFromUtf8},
                                         Encoded{"Utf8", "", "\xEF\xBB\xBF", "日本😀😀😀é", AsItIs},
                                         Encoded{"Utf16", "", "\xFF\xFE", "日本😀😀😀é", Utf16Of},
                                         Encoded{"Named", "#encoding \"UTF-8\"", "", "日本😀😀😀é", AsItIs}),
                         [](const auto& each) { return std::string(each.param.name); });

TEST_F(Reciver, StepsThroughRecursionThrowsAndLoops) {
    Start("function down(n) {\n"    // 1
          "  if (n == 0)\n"         // 2
          "    return 0;\n"         // 3
          "  return down(n - 1);\n" // 4
          "}\n"                     // 5
          "function c() { throw new Exception(\"m\", 1, \"x\"); }\n"
          "function b() { c(); }\n"    // 7
          "function a() { b(); }\n"    // 8
          "function loop() {\n"        // 9
          "  while (true) return 1;\n" // 10
          "}\n"                        // 11
          "down(3); /*!*/\n"           // 12
          "try {\n"                    // 13
          "  a();\n"                   // 14
          "} catch (e) {\n"            // 15
          "  loop();\n"                // 16
          "}\n"                        // 17
          "print(\"end\");\n");        // 18
    ASSERT_EQ(NextStop(), 12);
    EXPECT_EQ(statuses, "41");
    const std::pair<Ask::Code, int> steps[] = {{Ask::StepInto, 2},  {Ask::StepOver, 4},  {Ask::StepInto, 2},
                                               {Ask::StepOver, 4},  {Ask::StepOver, 5},  {Ask::StepOut, 5},
                                               {Ask::StepOver, 13}, {Ask::StepOver, 14}, {Ask::StepOver, 16},
                                               {Ask::StepInto, 10}, {Ask::StepOut, 18}};
    for (const auto& [step, line] : steps) EXPECT_EQ(After(step), line) << "command " << step;
    Send({Ask::StepOver});
    EXPECT_EQ(Await(Tell::PrintText), "end\r\n");
}

TEST_F(Reciver, PausesInAnEndlessLoopAndAtRest) {
    Start("print(1);\nwhile (true) {}");
    Await(Tell::PrintText);
    EXPECT_EQ(After(Ask::Pause), 2);
    Context().StopVm();
    EXPECT_NE(Stack().find("<stacklist>"), std::string::npos); // without a machine, too
    Context().RunSource("", {})->WaitFor(60s);
    EXPECT_EQ(After(Ask::Pause), 0);
}

TEST_F(Reciver, EachFrameShowsItsOwnVariables) {
    Start("var top = 1;\n"
          "function outer(p) {\n"
          "  var s = \"a<\\\"\\t\x01\";\n"
          "  function inner(q) {\n"
          "    var v = 3;\n"
          "    { var V = 4;\n"
          "      switch (q) { case 2: v = 5; } /*!*/\n"
          "    } var later;\n"
          "  } /*!*/\n"
          "  inner(2);\n"
          "}\n"
          "outer(9);");
    ASSERT_EQ(NextStop(), 7);
    const std::string stack = Stack();
    Texts variables = All(stack, variable);
    std::ranges::sort(variables);
    EXPECT_EQ(variables, (Texts{"V=4", "p=9", "q=2", "s=a&lt;&quot;&#9;?", "top=1"})) << stack;
    EXPECT_EQ(All(stack, R"re(<stack url="http://h/a&amp;b.ozr" id="7" position="\d+" label="(.*)">)re"),
              (Texts{"&gt;&gt;&gt;.root", "outer.root", "inner.root"}));
    EXPECT_EQ(Property(PathOf("q"), "Value"), "2");
    int line = 7; // has several statements
    while (line == 7) line = After(Ask::Resume);
    ASSERT_EQ(line, 9);
    variables = All(Stack(), variable);
    std::ranges::sort(variables);
    EXPECT_EQ(variables, (Texts{"later=null", "p=9", "q=2", "s=a&lt;&quot;&#9;?", "top=1", "v=3"}));
}

TEST_F(Reciver, StopsInClassBodiesAndConstructors) {
    Start("var outside = 1;\n"
          "package P { class Pet extends Object {\n"
          "  String nick = \"x\"; /*!*/\n"
          "  function Pet(n) {\n"
          "    nick = n; /*!*/\n"
          "  }\n"
          "}\n"
          "class Dog extends Pet { function Dog(d) { super(d); } } }\n"
          "new Dog(\"Rex\");");
    ASSERT_EQ(NextStop(), 3);
    EXPECT_EQ(All(Stack(), variable), Texts{"outside=1"}); // once: in the script's frame
    ASSERT_EQ(After(Ask::Resume), 5);
    EXPECT_EQ(All(Stack(), variable), (Texts{"outside=1", "d=Rex", "n=Rex"}));
    Send({.code = Ask::RequestClassInfo, .text = "dog", .value1 = 10, .value2 = -20});
    const std::string info = Await(Tell::ClassInfo);
    EXPECT_EQ(All(info, R"re(<class name="(\w+)".* id="(7)")re"), (Texts{"Dog=7", "Pet=7"})) << info;
    EXPECT_EQ(All(info, R"re(data1="(.*)" data2="(.*)">)re"), Texts{"10=-20"});
}

// Its body runs for the first pet only, unless the user wants to look into it.
TEST_F(Reciver, AClassBodyIsSteppedIntoAndTellsWhereMembersAreDeclared) {
    Start("package P { class Pet extends Object {\n" // 1
          "  Record id = 1;\n"                       // 2
          "  String nick = \"x\"; } }\n"             // 3
          "var a = new Pet;\n"                       // 4
          "var b = new Pet; /*!*/\n"                 // 5
          "var c = new Pet;\n"                       // 6
          "c.id = 2; /*!*/");                        // 7
    ASSERT_EQ(NextStop(), 5);
    const auto members = [this](const char* pet) {
        return All(Evaluate(PathOf(pet)), R"re(<node name="(\w+)".* id="7" position="(\d+)")re");
    };
    const Texts declared = members("a");
    ASSERT_EQ(declared.size(), 2u) << Evaluate(PathOf("a"));
    EXPECT_EQ(After(Ask::StepInto), 2);
    EXPECT_EQ(After(Ask::Resume), 7);
    EXPECT_EQ(members("b"), declared);
    EXPECT_EQ(members("c"), declared);
}

TEST_F(Reciver, EveryListedObjectCanBeOpenedByItsName) {
    Start("Record shelf { Record rows[2] { Number n = 4; } }\n"
          "var loose = new Record { String tag = \"found\"; };\n"
          "var second = shelf.rows[1];\n"
          "print(\"abc\".length); /*!*/");
    ASSERT_EQ(NextStop(), 4) << texts;
    EXPECT_EQ(All(Evaluate("root.shelf"), node), (Texts{"rows[]", "rows[0]", "rows[1]"}));
    EXPECT_EQ(Property("root.shelf.rows[]", "length"), "2");
    EXPECT_EQ(Property("root.shelf.rows[1].n", "Value"), "4");
    EXPECT_EQ(Property(PathOf("second"), "index"), "1");
    const Texts unnamed = All(Evaluate("*"), R"re(<node name="(0x\w+) \((\w+)\)".* id="7")re");
    ASSERT_EQ(unnamed.size(), 1u) << Evaluate("*");
    EXPECT_EQ(Property("*." + unnamed[0].substr(0, 10) + ".tag", "Value"), "found");

    Send({.code = Ask::RequestNodeList, .value1 = 1});
    const Texts global = All(Await(Tell::NodeList), R"re(<node name="(0x\w+) \(_sys_GLOBAL)re");
    EXPECT_NE(Evaluate(global.at(0)).find("<pathnode"), std::string::npos);
    Send({Ask::RequestContextNodeList});
    EXPECT_EQ(All(Await(Tell::ContextNodeList), node), (Texts{"root", "SYS", "shelf", "*"}));
    for (const char* nothing : {"nowhere", "*x", "root.[", "0x00000000"})
        EXPECT_EQ(Evaluate(nothing).find("<pathnode"), std::string::npos) << nothing;
}

TEST_F(Reciver, APropertyIsFoundLikeAnObject) {
    Start("Record shelf { Record rows[2] { String text = \"deep\"; } }\n"
          "function f(a) {\n  print(a); /*!*/\n}\n"
          "f(shelf.rows[1].text.Value);");
    ASSERT_EQ(NextStop(), 3) << texts;
    for (const std::string& path : {PathOf("a"), std::string("//.shelf.rows[1].text.value")})
        EXPECT_EQ(Property(path, "Value"), "deep") << path;
    EXPECT_EQ(Property("root.shelf.rows[].length", "Value"), "2");
}

TEST_F(Reciver, LongValuesAreCut) {
    Start("var bytes, none, s = \"\"; for (var i = 0; i < 2000; i++) s += \"あ\";\n"
          "bytes = new ByteArray(255,1,2,3,4,5,6,7,8,9,10,11,12,13,14,15,16); none = new ByteArray;\n"
          "var list = new Array(); list[\"name\"] = \"Ann\"; list[2026122801] = 1;\n"
          "print(1); /*!*/");
    ASSERT_EQ(NextStop(), 4) << texts;
    EXPECT_EQ(Property(PathOf("list"), "Value"), std::string(1024, ','));
    EXPECT_EQ(Property(PathOf("list") + "[\"name\"]", "Value"), "Ann");
    EXPECT_EQ(plat::WideFromUtf8(Property(PathOf("s"), "Value")), std::u16string(1024, u'あ'));
    EXPECT_EQ(Property(PathOf("bytes"), "Value"), "ff 01 02 03 04 05 06 07 08 09 0a 0b 0c 0d 0e 0f...");
    EXPECT_EQ(Property(PathOf("none"), "Value"), "(null)");
}

TEST_F(Reciver, AnUncaughtErrorTellsItsTextOnceBeforeItsStop) {
    Start("function f(n) {\n  throw new Exception(\"M\", 3, \"broken\");\n}\nf(8);");
    EXPECT_EQ(NextStop(), 2);
    EXPECT_EQ(heard + ' ' + statuses, "700 52");
    EXPECT_EQ(All(Stack(), variable), Texts{"n=8"});
    Evaluate("root.[nothing"); // leaves the error as it is
    Send({Ask::Resume});
    ASSERT_TRUE(Context().Vm()->WaitIdle(60s));
    Stack();
    EXPECT_EQ(All(texts, "(broken)").size(), 1u) << texts;
}

TEST_F(Reciver, AScriptThatDoesNotCompileStopsAtItsError) {
    Start("var a = \"😀😀😀😀😀😀😀😀😀😀😀😀\";\nvar = 2;\nvar c;");
    EXPECT_EQ(NextStop(), 2);
    EXPECT_EQ(statuses, "52");
}

TEST(CreationRecords, GoWithTheirObjects) {
    TestHost host;
    OzrObjectManager& objects = host.context->Objects();
    const auto make = [&] {
        return NodeRef<OzrObject>::Adopt(objects.CreateObjectByClassName("Record", "r"));
    };
    CreationRecords records;
    const auto kept = make();
    records.Add(*kept, {"url", "7", 42});
    for (int i = 0; i < 20'000; i++) {
        records.Add(*make(), {"url", "7", i});
        if (i % 100 == 0) objects.CollectGarbage(0, true);
    }
    EXPECT_LT(records.Size(), 5'000u);
    EXPECT_EQ(records.Find(*kept)->offset, 42);
}
