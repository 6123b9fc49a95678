// Runs, from their start to every kind of end.
#include "engine/classes/packages.h"
#include "engine/vm/context/script_lines.h"
#include "tests/vm/test_host.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;
using State = OzrRun::State;

TEST(Run, TellsHowItEnded) {
    TestHost host;
    const auto sum = host.Start("1 + 2;");
    EXPECT_TRUE(sum->WaitFor(0ms));
    EXPECT_EQ(sum->GetState(), State::Done);
    EXPECT_EQ(sum->Result().ToInteger(), 3);

    const auto wrong = host.Start("print(1);\nvar = 3;");
    wrong->WaitFor(0ms);
    EXPECT_EQ(wrong->GetState(), State::DidNotCompile);
    EXPECT_EQ(wrong->Error()->position.url, "test");
    EXPECT_GT(wrong->Error()->position.offset, 0);
    EXPECT_TRUE(host.context->IsVmRunning()) << "a script that does not compile harms nobody";

    host.answers = false;
    const auto failing = host.Start("(new Host()).ask(); throw new Exception(\"MINE\", 12, \"no\");");
    const auto behind = host.Start("print(\"never\");");
    ASSERT_TRUE(host.WaitForQuestion());
    host.AnswerOpenQuestions();
    failing->WaitFor(0ms);
    behind->WaitFor(0ms);
    EXPECT_EQ(failing->GetState(), State::Failed);
    EXPECT_EQ(failing->Error()->Line(),
              "test[" + std::to_string(failing->Error()->position.offset) + "]: MINE 12 no");
    EXPECT_EQ(behind->GetState(), State::Stopped);

    EXPECT_EQ(host.Run("print(\"again\");"), "again\n") << "the next run starts the machine anew";
    host.context->StopVm();
    EXPECT_EQ(host.Errors().size(), 2u);
}

TEST(Run, MayFollowAFailedOneAtOnce) {
    TestHost host;
    for (int i = 0; i < 100; i++) {
        host.Start("throw 1;")->WaitFor(0ms);
        const auto next = host.Start("1;");
        next->WaitFor(0ms);
        ASSERT_EQ(next->GetState(), State::Done) << i;
    }
}

TEST(Run, FailsWithoutAThread) {
    TestHost host;
    pthread_attr_t usual, greedy;
    pthread_getattr_default_np(&usual);
    pthread_getattr_default_np(&greedy);
    pthread_attr_setstacksize(&greedy, size_t(1) << 46);
    pthread_setattr_default_np(&greedy);
    const auto run = host.Start("print(1);");
    pthread_setattr_default_np(&usual);
    EXPECT_TRUE(run->WaitFor(60s));
    EXPECT_EQ(run->GetState(), State::Failed);
    EXPECT_EQ(run->Error()->text, "Can't start the thread.");
    EXPECT_EQ(host.Run("print(2);"), "2\n");
}

TEST(Run, IncludesTheEventsThatItCaused) {
    TestHost host;
    EXPECT_EQ(
        host.Run(
            "function OnGo(e) { print(e.Reason); if (e.Reason < 5003) //.PostEvent(e.Reason + 1, \"go\"); }"
            "//.PostEvent(5001, \"go\"); print(\"posted\");"),
        "posted\n5001\n5002\n5003\n");
    const auto failing = host.Start("function OnBad(e) { throw new Exception(\"MINE\", 1, \"no\"); }"
                                    "//.PostEvent(5001, \"bad\");");
    failing->WaitFor(0ms);
    EXPECT_EQ(failing->GetState(), State::Failed);
}

TEST(Run, EndsAtACancelAlsoInsideBlockingCalls) {
    for (const char* script :
         {"print(\"on\"); while (true) { } print(\"off\");",
          "Host h; print(\"on\"); h.block(); print(\"off\");",
          "Host h; print(\"on\"); h.ask(); print(\"off\");",
          "function OnGo(e) { print(\"on\"); while (true) { } } //.PostEvent(5001, \"go\");"}) {
        TestHost host;
        host.answers = false;
        const auto run = host.Start(script);
        ASSERT_TRUE(host.WaitForPrint("on")) << script;
        const auto behind = host.Start("print(\"never\");");
        behind->Cancel();
        EXPECT_EQ(behind->GetState(), State::Stopped);
        run->Cancel();
        run->WaitFor(0ms);
        EXPECT_EQ(run->GetState(), State::Stopped) << script;
        EXPECT_EQ(host.Printed(), "on\n");
        EXPECT_TRUE(host.Errors().empty());
        EXPECT_EQ(host.Run("print(\"next\");"), "next\n");
    }
}

TEST(Run, EndsAtACancelThatComesWhileItBegins) {
    TestHost host;
    for (int i = 0; i < 500; i++) {
        const auto run = host.Start("while (true) { }");
        std::this_thread::sleep_for(i % 50 * 2us);
        run->Cancel();
        ASSERT_TRUE(run->WaitFor(60s)) << i;
        ASSERT_EQ(run->GetState(), State::Stopped);
    }
}

TEST(Run, HasATimeLimitThatStandsStillWhileTheUserIsAsked) {
    TestHost host;
    host.answers = false;
    const auto asking = host.Start("Host h; print(\"ask\"); print(h.ask());", 300ms);
    ASSERT_TRUE(host.WaitForQuestion());
    EXPECT_FALSE(asking->WaitFor(600ms));
    host.AnswerOpenQuestions();
    asking->WaitFor(0ms);
    EXPECT_EQ(asking->GetState(), State::Done);

    const auto endless = host.Start("while (true) { }", 50ms);
    endless->WaitFor(0ms);
    EXPECT_EQ(endless->GetState(), State::Failed);
    EXPECT_EQ(endless->Error()->code, 9010);
}

TEST(Run, WaitsUntilNoFrameIsLeftOfTheOneBefore) {
    TestHost host;
    host.answers = false;
    host.answer = 5;
    host.Start(
        "Host h; function OnGo(e) { print(\"ask\"); print(h.ask()); } function OnNext(e) { print(\"next\"); }"
        "//.PostEvent(5001, \"go\"); //.PostEvent(5002, \"next\");");
    ASSERT_TRUE(host.WaitForQuestion());
    const auto second = host.Start("print(\"second\");");
    EXPECT_FALSE(second->WaitFor(20ms));
    EXPECT_TRUE(host.context->IsBusy());
    host.AnswerOpenQuestions();
    second->WaitFor(0ms);
    EXPECT_EQ(host.Printed(), "ask\n5\nnext\nsecond\n");
    EXPECT_FALSE(host.context->IsBusy());
}

TEST(Run, TellsTheShellWhatGoesOn) {
    TestHost host;
    host.Run("1;");
    host.context->StopVm();
    using S = ShellStatus;
    const std::vector<std::pair<int, int>> expected = {{S::Machine, S::Begin},   {S::Compilation, S::Begin},
                                                       {S::Compilation, S::End}, {S::Script, S::Begin},
                                                       {S::Script, S::End},      {S::Machine, S::End}};
    EXPECT_EQ(host.Statuses(), expected);
}

TEST(Run, StopsAndStartsAgainAThousandTimes) {
    constexpr const char* scripts[] = {
        "while (true) { }",
        "var h = new Host(); h.block();",
        "var h = new Host(); while (true) h.ask();",
        "var h = new Host(); while (true) h.call();",
        "Record a@, b@; b@ &= a@ * 2; while (true) a@ = a@ + 1;",
        "function OnGo(e) { //.PostEvent(5001, \"go\"); } //.PostEvent(5001, \"go\");",
        "Record r@ { UseChange = true; function OnChange(e) { this.Value = this.Value + 1; } } r@ = 1;",
        "while (true) { var r = new Record(); r = 3; }",
    };
    TestHost host;
    for (int i = 0; i < 1000; i++) {
        std::string script = scripts[i % std::size(scripts)];
        for (size_t at = 0; (at = script.find('@')) != std::string::npos;)
            script.replace(at, 1, std::to_string(i));
        const auto run = host.Start(script);
        host.answers = i % 3 != 0;
        if (i % 2) std::this_thread::sleep_for(std::chrono::microseconds(i % 700));
        if (i % 5 == 0)
            run->Cancel();
        else if (i % 5 == 1)
            host.context->Cleanup();
        else if (i % 5 == 2)
            host.context->StopVm();
        // Else the next start has to deal with what still runs.
        else
            run->Cancel(), run->WaitFor(0ms);
        host.AnswerOpenQuestions();
    }
    host.context->Cleanup();
    EXPECT_EQ(host.Run("print(\"still there\");"), "still there\n");
    for (const ShellError& error : host.Errors()) ADD_FAILURE() << error.text;
}

TEST(Run, ShowsTheSurroundingsOfAFaultInALongLine) {
    const std::string first(70, 'a'), second(70, 'b'), third(70, 'c');
    const std::string text = "ok;\n  " + first + "X" + second + "Y" + third + " \r\nend;";
    const auto shown = [&](char sign) {
        return ScriptLines::LineAt(text, static_cast<int>(text.find(sign))).text;
    };
    EXPECT_EQ(shown('a'), first + "X" + second.substr(0, 29) + "...");
    EXPECT_EQ(shown('Y'), "..." + second.substr(0, 50) + "Y" + third.substr(0, 49) + "...");
    EXPECT_EQ(shown('\r'), "..." + second.substr(0, 29) + "Y" + third);
    EXPECT_EQ(ScriptLines::LineAt(text, 0).text, "ok;");
    EXPECT_EQ(ScriptLines::LineAt(text, static_cast<int>(text.size())).number, 3);
}

// Servers can make scripts under ever new addresses. An application's own come first.
TEST(Run, RemembersTheFirstScriptsAndTheNewest) {
    const OzrClassManager classes(OzrClassCatalog::Get(Edition::Run, 0, AllPackages()));
    ScriptLines lines(classes);
    const std::string text = "\n  here;" + std::string(1 << 20, '\n');
    const auto isKnown = [&](int script) {
        const auto line = lines.Find({.url = std::to_string(script), .offset = 3});
        return line && line->number == 2 && line->text == "here;";
    };
    for (int script = 0; script < 100; script++) {
        lines.Add(std::to_string(script), text);
        if (script > 20) lines.Add("20", text); // it is loaded again and again
    }
    for (const int script : {0, 6, 20, 94, 99}) EXPECT_TRUE(isKnown(script)) << script;
    for (const int script : {8, 19, 21, 90}) EXPECT_FALSE(isKnown(script)) << script;
    lines.Clear();
    EXPECT_FALSE(isKnown(0));
}
