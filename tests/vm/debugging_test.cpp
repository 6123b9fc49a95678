// Breakpoints, steps, pauses, and the look of an error that nobody catches.
#include "tests/vm/test_host.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <future>

using namespace std::chrono_literals;
using Command = OzrVm::Command;

namespace {

class Debugger : public DebugHooks {
public:
    void OnPrint(std::string_view) override {}
    void OnTrace(std::string_view text) override {
        const std::lock_guard guard(mutex_);
        trace_ += text;
    }
    void OnMessage(int, std::string_view text) override {
        const std::lock_guard guard(mutex_);
        messages_ += text;
    }
    void OnState(State state, const SourcePosition& position) override {
        const std::lock_guard guard(mutex_);
        if (state == State::Running) return;
        stops_++;
        offset_ = position.offset;
        isError_ = state == State::Error;
        changed_.notify_all();
    }
    bool HasBreakpoints() const override { return breakpoint >= 0; }
    bool IsBreakpoint(std::string_view id, int32_t offset) const override {
        return id == "id" && offset >= breakpoint && offset < breakpoint + 9;
    }
    void OnCompiled(const ScriptDebugInfo& script) override { functions = script.functions.size(); }
    void OnCreated(const OzrObject&, const SourcePosition&) override {}

    // Where the script stands after the next stop; -1: it does not stop.
    int NextStop() {
        std::unique_lock guard(mutex_);
        if (!changed_.wait_for(guard, 60s, [this] { return stops_ > seen_; })) return -1;
        seen_++;
        return offset_;
    }
    bool IsError() {
        const std::lock_guard guard(mutex_);
        return isError_;
    }
    int CountStops() {
        const std::lock_guard guard(mutex_);
        return stops_;
    }
    std::string Trace() {
        const std::lock_guard guard(mutex_);
        return trace_;
    }

    std::string Messages() {
        const std::lock_guard guard(mutex_);
        return std::exchange(messages_, {});
    }

    std::atomic<int> breakpoint{-1};
    std::atomic<size_t> functions{0};

private:
    std::mutex mutex_;
    std::condition_variable changed_;
    int stops_ = 0, seen_ = 0, offset_ = 0;
    bool isError_ = false;
    std::string trace_, messages_;
};

class Debugging : public testing::Test {
protected:
    Debugging() { host.context->SetHooks(&debugger); }
    ~Debugging() override { host.context->StopVm(); }

    // The statement that comes next, by its text.
    std::string StopIn(const std::string& script) {
        const int offset = debugger.NextStop();
        if (offset < 0) return "no stop";
        const size_t begin = script.find_last_of(";{}\n", std::max(offset - 1, 0)) + 1;
        std::string statement = script.substr(begin, script.find_first_of(";{}", begin) - begin);
        statement.erase(0, statement.find_first_not_of(' '));
        return statement;
    }
    void Send(Command command) { host.context->Vm()->Send(command); }

    Debugger debugger;
    TestHost host;
};

} // namespace

TEST_F(Debugging, StopsAtABreakpointAndStepsFromThere) {
    const std::string script = "function inner() { var i = 1; i = 2; return i; }\n"
                               "function outer() { var a = 1; inner(); a = 3; return a; }\n"
                               "var x = 0; outer(); x = 5; x = 6; x = 7;";
    debugger.breakpoint = static_cast<int>(script.find("var a = 1"));
    const auto run = host.Start(script);
    EXPECT_EQ(StopIn(script), "var a = 1");
    EXPECT_EQ(debugger.functions, 3u);
    EXPECT_EQ(host.context->Vm()->Machine().Frames().size(), 2u);
    EXPECT_FALSE(run->IsOver());

    const std::pair<Command, const char*> steps[] = {
        {Command::StepOver, "inner()"},  {Command::Step, "var i = 1"}, {Command::StepOut, "a = 3"},
        {Command::StepOver, "return a"}, {Command::StepOut, "x = 5"},  {Command::StepOver, "x = 6"}};
    for (const auto& [command, next] : steps) {
        Send(command);
        EXPECT_EQ(StopIn(script), next);
    }

    // While it is paused, jobs run and the lock is free.
    std::promise<size_t> frames;
    EXPECT_TRUE(host.context->Vm()->RunAtStatementEnd(
        [&] { frames.set_value(host.context->Machine().Frames().size()); }));
    EXPECT_EQ(frames.get_future().get(), 1u);
    EXPECT_TRUE(host.context->Lock(60s));
    host.context->Unlock();

    Send(Command::Continue);
    EXPECT_TRUE(run->WaitFor(60s));
}

TEST_F(Debugging, ForgetsAStepThatABreakpointEndedEarly) {
    const std::string script = "function inner() { var i = 1; }\nvar x = 0; inner(); x = 5; x = 6;";
    debugger.breakpoint = static_cast<int>(script.find("var x = 0"));
    const auto run = host.Start(script);
    EXPECT_EQ(StopIn(script), "var x = 0");
    Send(Command::StepOver);
    EXPECT_EQ(StopIn(script), "inner()");
    debugger.breakpoint = static_cast<int>(script.find("var i = 1"));
    host.context->Vm()->BreakpointsChanged();
    Send(Command::StepOver);
    EXPECT_EQ(StopIn(script), "var i = 1");
    Send(Command::Continue);
    EXPECT_TRUE(run->WaitFor(60s));
    EXPECT_EQ(debugger.CountStops(), 3);
}

TEST_F(Debugging, PausesWhileTheUserIsAsked) {
    host.answers = false;
    const std::string script = "Host h; h.ask(); print(\"answered\"); 1;";
    const auto run = host.Start(script);
    ASSERT_TRUE(host.WaitForQuestion());
    Send(Command::Break);
    EXPECT_EQ(StopIn(script), "h.ask()");
    host.AnswerOpenQuestions();
    EXPECT_FALSE(run->WaitFor(20ms));
    EXPECT_EQ(host.Printed(), "");
    Send(Command::StepOver);
    EXPECT_EQ(StopIn(script), "print(\"answered\")");
    Send(Command::Continue);
    EXPECT_TRUE(run->WaitFor(60s));
    EXPECT_EQ(host.Printed(), "answered\n");
}

TEST_F(Debugging, PausesAnEndlessScriptAndTheNextHandler) {
    const auto run = host.Start(
        "function OnGo(e) { print(\"on\"); } print(\"begun\"); var x = 1; while (x) { x = x + 1; }");
    ASSERT_TRUE(host.WaitForPrint("begun"));
    host.Printed();
    Send(Command::Break);
    EXPECT_GE(debugger.NextStop(), 0);
    run->Cancel();
    run->WaitFor(0ms);
    EXPECT_EQ(run->GetState(), OzrRun::State::Stopped);

    host.Start("1;")->WaitFor(0ms);
    Send(Command::Break);
    EXPECT_EQ(debugger.NextStop(), 0);
    OzrObject& root = *host.context->Root();
    OzrEventObject* event = host.context->NewEvent(root, 5001);
    event->GetPropertyEntry(PropertyId::EventName)->value.SetString("go");
    host.context->PostEvent(*event);
    std::this_thread::sleep_for(10ms);
    EXPECT_EQ(host.Printed(), "");
    Send(Command::Continue);
    EXPECT_TRUE(host.WaitForPrint("on"));
}

TEST_F(Debugging, ShowsAnUncaughtErrorWhileItsFramesStand) {
    const std::string script = "function fails() { throw new Exception(\"MINE\", 1, \"no\"); }\n"
                               "try { fails(); } catch (e) { print(\"caught\"); }\n"
                               "fails();";
    const auto run = host.Start(script);
    debugger.NextStop();
    EXPECT_TRUE(debugger.IsError());
    EXPECT_EQ(host.Printed(), "caught\n");
    EXPECT_EQ(host.context->Vm()->Machine().Frames().size(), 2u);
    Send(Command::Continue);
    run->WaitFor(0ms);
    EXPECT_EQ(run->Error()->text, "no");
    EXPECT_EQ(debugger.CountStops(), 1);
}

TEST_F(Debugging, PassesOverErrorsThatTheMachineDealsWith) {
    const auto run = host.Start("Record a, b; a = 1; b &= 6 / a; a = 0; a = 2; print(b);");
    EXPECT_TRUE(run->WaitFor(60s));
    EXPECT_EQ(host.Printed(), "3\n");
    EXPECT_EQ(debugger.CountStops(), 0);

    host.Start("Record OnException; function OnGo(e) { missing = 1; } //.PostEvent(5001, \"go\");");
    EXPECT_GE(debugger.NextStop(), 0) << "only a function of that name takes errors";
}

TEST_F(Debugging, HearsOfQueuedEvents) {
    host.context->Events().tracesEvents = true;
    host.Run("Record r { UseChange = true; } r = 3; r.PostEvent(5001, \"go\"); r.PostEvent(5002, \"\");");
    EXPECT_EQ(debugger.Trace(), "Event root.r(Change)\nEvent root.r(go)\nEvent root.r(UserEvent002)\n");
}

TEST_F(Debugging, HearsOfNamesThatMeanNothing) {
    host.Run("Record r[2] { Record s; } var v = 1;");
    debugger.Messages();
    const std::pair<const char*, const char*> cases[] = {
        {"var v; v = gone + 1;", "test[15]: root.gone is not found\n"},
        {"r.gone.s;", "test[6]: root.r.gone is not found\ntest[8]: s is not found\n"},
        {"var v; v.s;", "test[10]: .s is not found\n"},
        {"r[5];", "test[1]: root.r[5] is not found\n"},
        {"\"abc\"[1];", "test[5]:  index[1] is not found\n"},
        {"Number n; n &= gone;", ""},
        {"var t = \"abc\"; t.Value = 1;", "test[22]: Temporary String object was updated\n"},
        {"try { gone(); } catch (e) { }",
         "test[10]: root.gone is not found\nException caught: test[10]: OZR 116 Function not found\n"},
    };
    for (const auto& [script, lines] : cases) {
        host.Run(script);
        EXPECT_EQ(debugger.Messages(), lines) << script;
    }
}
