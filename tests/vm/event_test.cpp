// Events that the machine handles itself, and how posted ones reach their handlers.
#include "tests/vm/test_host.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace {

class Events : public testing::Test {
protected:
    OzrObject& Find(std::string_view name) {
        const OzrContext::Locked locked(*host.context); // the views may just be sorted
        return *host.context->Objects().FindChildObject(*host.context->Root(), name);
    }
    // Posts the event and gives what the scripts and objects said to it.
    std::string Post(std::string_view target, int code, int property = 0) {
        OzrEventObject* event = host.context->NewEvent(Find(target), code);
        event->GetPropertyEntry(PropertyId::EventProperty)->value.SetInteger(property);
        host.context->PostEvent(*event);
        host.context->Vm()->WaitIdle(0ms);
        return host.Printed();
    }

    TestHost host;
};

} // namespace

TEST_F(Events, MoveTheFocusToTheNextObjectThatTakesIt) {
    host.Run("Widget a, b, c, d; b = 1;");
    host.Errors(); // the views exist
    EXPECT_EQ(Post("a", OzrEventObject::FocusForward), "focus on c\n");
    EXPECT_EQ(Post("d", OzrEventObject::FocusForward), "focus on a\n");
    EXPECT_EQ(Post("c", OzrEventObject::FocusBackward), "focus on a\n");
    host.Run("c = 2;");
    EXPECT_EQ(Post("a", OzrEventObject::FocusForward), "");
}

TEST_F(Events, RunBindingsOnceForSeveralChangesOfOneProperty) {
    host.Run(
        "Record a, b; b.UseChange = true; b &= a + 1; function OnChange(e) { print(\"b is\", e.From); }");
    host.Printed();
    std::vector<OzrEventQueue::Event> events;
    for (int i = 0; i < 3; i++) {
        OzrEventObject* event = host.context->NewEvent(Find("a"), OzrEventObject::PropertyChanged);
        event->GetPropertyEntry(PropertyId::EventProperty)->value.SetInteger(0);
        events.push_back(OzrEventQueue::Event::Adopt(event));
    }
    Find("a").GetPropertyEntry(PropertyId::Value)->value.SetInteger(4);
    host.context->PostEvents(std::move(events));
    host.context->Vm()->WaitIdle(0ms);
    EXPECT_EQ(host.Printed(), "b is 5\n");
}

TEST_F(Events, FindBindingsUpToDateWhileTheUserTypesOn) {
    host.Run("Record a, b; b &= a + 1; function OnTold() { print(b); }");
    std::vector<OzrEventQueue::Event> events;
    for (const int code :
         {int(OzrEventObject::PropertyChanged), 5001, int(OzrEventObject::PropertyChanged)}) {
        OzrEventObject* event = host.context->NewEvent(Find("a"), code);
        event->GetPropertyEntry(PropertyId::EventProperty)->value.SetInteger(0);
        event->GetPropertyEntry(PropertyId::EventName)->value.SetString("told");
        events.push_back(OzrEventQueue::Event::Adopt(event));
    }
    Find("a").GetPropertyEntry(PropertyId::Value)->value.SetInteger(4);
    host.context->PostEvents(std::move(events));
    host.context->Vm()->WaitIdle(0ms);
    EXPECT_EQ(host.Printed(), "5\n");
}

TEST_F(Events, OfPanesAreHandledOnThePostingThread) {
    host.Run("Host h; Pane pane { function OnFocus(e) { print(\"at once\"); //.h.ask(); } }");
    OzrEventObject* event = host.context->NewEvent(Find("pane"), 5001);
    event->GetPropertyEntry(PropertyId::EventName)->value.SetString("focus");
    EXPECT_FALSE(host.context->PostEvent(*event));
    EXPECT_EQ(host.Printed(), "at once\n");
    ASSERT_EQ(host.Errors().size(), 1u);
    EXPECT_EQ(host.Errors()[0].code, 353) << "nobody could take the user's answer";
    EXPECT_TRUE(host.context->Errors().IsClear());
}

// The thread sanitizer sees who looks at the tree without the lock.
TEST_F(Events, ReachObjectsThatScriptsMoveMeanwhile) {
    host.Run("Record a, b;");
    OzrObject &a = Find("a"), &b = Find("b");
    const NodeRef<OzrObject> moved(&b);
    std::thread mover([&] {
        for (int i = 0; i < 200; i++) {
            const OzrContext::Locked locked(*host.context);
            OzrObject& from = *b.ParentObject();
            from.RemoveChild(b);
            (&from == &a ? *host.context->Root() : a).InsertBefore(b, nullptr);
        }
    });
    for (int i = 0; i < 200; i++) host.context->PostEvent(*host.context->NewEvent(b, 5001));
    mover.join();
    host.context->Vm()->WaitIdle(0ms);
    EXPECT_EQ(b.ParentObject(), host.context->Root());
    EXPECT_TRUE(host.context->Events().IsEmpty());
}

TEST_F(Events, TellTheirMakerHowFarTheyCame) {
    host.Run("Record r { function OnGo(e) { print(\"handler\"); } }");
    OzrEventObject* event = host.context->NewEvent(Find("r"), 5001);
    event->GetPropertyEntry(PropertyId::EventName)->value.SetString("go");
    event->completion = [this](OzrObject& target, OzrEventObject&, OzrEventObject::Phase phase) {
        host.context->Print(target.Name() + std::to_string(static_cast<int>(phase)));
    };
    host.context->PostEvent(*event);
    host.context->Vm()->WaitIdle(0ms);
    EXPECT_EQ(host.Printed(), "r0\nr1\nhandler\nr2\n");
}

TEST_F(Events, LeaveNoDeadObjectsBehindWhileTheyGoOn) {
    constexpr size_t few = 10000;
    const auto run = host.Start("Record r; r = 0; function OnGo(e) { //.r = //.r + 1; new Record();"
                                " if (//.r == 10000) print(\"many\"); //.PostEvent(5001, \"go\"); }"
                                "//.PostEvent(5001, \"go\");");
    ASSERT_TRUE(host.WaitForPrint("many"));
    EXPECT_LT(host.context->Objects().CountNodes(), few);
    run->Cancel();
    run->WaitFor(0ms);
}

TEST_F(Events, OfAContextThatDoesNotRunAreDropped) {
    host.Run("Record r;");
    host.context->StopVm();
    EXPECT_TRUE(host.context->PostEvent(*host.context->NewEvent(Find("r"), 5001)));
    EXPECT_TRUE(host.context->Events().IsEmpty());
}

TEST_F(Events, EndTheMachineInOrderWhenNativeCodeThrows) {
    EXPECT_EQ(host.Run("Host h; try { h.fail(); } catch (e) { print(e.code); }"), "120\n");
    host.context->Vm()->RunAtStatementEnd([] { throw std::runtime_error("thrown"); });
    while (host.context->IsVmRunning()) std::this_thread::yield();
    EXPECT_EQ(host.Errors().size(), 1u);
    EXPECT_EQ(host.Run("print(\"again\");"), "again\n");
}
