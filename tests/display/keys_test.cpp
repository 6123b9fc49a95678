#include "tests/display/busy_form.h"

#include "device/shell/key_queue.h"
#include "engine/display/input/input_events.h"
#include "engine/display/object/display_members.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/input.h"
#include "tests/net/test_server.h"

#include <QAbstractButton>
#include <QApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPointer>
#include <QTimer>
#include <QWindow>
#include <regex>

namespace {

class KeysTest : public BusyFormTest {
protected:
    void Press(int key, bool shift = false, bool ctrl = false, bool alt = false) {
        plat::PressKey(View(), key, shift, ctrl, alt);
        ASSERT_TRUE(plat::Settle());
    }
    std::string Focused() {
        const OzrDisplayObjectBase* object = OzrDisplayObjectBase::OfWindow(plat::GetFocus());
        return object ? object->Name() : "none";
    }
    // Where each of so many presses leads.
    std::string Walk(int key, int times, bool shift = false) {
        std::string path;
        while (times-- > 0) path += (Press(key, shift), Focused());
        return path;
    }
    void Compose(const QString& finished, const QString& unfinished) {
        QInputMethodEvent event(unfinished, {});
        event.setCommitString(finished);
        QApplication::sendEvent(plat::HostWidget(View()), &event);
        ASSERT_TRUE(plat::Settle());
    }
    static void PressInBox(QWidget& widget, int key, uint64_t stamp, bool isHeld = false) {
        constexpr int scanCode = 36;
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, scanCode, 0, 0,
                        key == Qt::Key_Return  ? "\r"
                        : key == Qt::Key_Space ? " "
                        : key == Qt::Key_Equal ? "="
                                               : "7",
                        isHeld);
        event.setTimestamp(stamp);
        QApplication::sendEvent(&widget, &event);
        QKeyEvent release(QEvent::KeyRelease, key, Qt::NoModifier);
        QApplication::sendEvent(&widget, &release);
    }
};

std::string Field(const std::string& name, int y, const std::string& body) {
    return "EditBox " + name + " { Y = " + std::to_string(y) + "; Height = 24; ScrollBarPosition = 1; " +
           body + " }";
}

} // namespace

TEST(KeyEventArgs, NamesAndNumbersKeys) {
    const std::tuple<int, std::string_view, int> cases[] = {
        {'A', "A", 0},
        {'7', "7", 0},
        {plat::VK_SHIFT, "", 0},
        {0x3A, "", 0},
        {0x5D, "APPS", 0},
        {0x6F, "DIVIDE", 0},
        {plat::VK_F10, "F10", 12},
        {plat::VK_F24, "F24", 0},
        {0xC0, "@", 0},
        {0xE2, "\\", 0},
        {plat::VK_END, "END", 37},
        {plat::VK_NEXT, "NEXT", 18},
        {0x1D, "", 0},
        {0xFE, "OEM_CLEAR", 0},
        {plat::VK_DELETE, "DELETE", 0},
        {1000, "", 0},
    };
    for (const auto& [code, name, number] : cases) {
        const KeyEventArgs key({}, plat::WM_KEYDOWN, static_cast<plat::WPARAM>(code), 0, nullptr);
        EXPECT_EQ(key.name, name) << code;
        EXPECT_EQ(key.navigationKey, number) << code;
    }
}

TEST_F(KeysTest, LeadThroughAForm) {
    OpenSource(R"(Form main { PrevTabKey = $S_F02;
        Button a { Y = 0; Height = 20; }
        Button skipped { Y = 20; Height = 20; SkipTabFocus = true; }
        Form inner { Y = 40; Height = 60; NextTabKey = $ENTER;
            Button b { Height = 20; }
            Button off { Y = 20; Height = 20; Active = false; }
        }
        Button c { Y = 120; Height = 20; }
        Form hidden { Y = 200; Visible = false; Button unseen { } }
    })");
    EXPECT_EQ(Focused(), "a");
    EXPECT_EQ(Walk(plat::VK_TAB, 4), "bcab");
    EXPECT_EQ(Walk(plat::VK_RETURN, 2), "cc");
    EXPECT_EQ(Walk(plat::VK_TAB, 3, true), "bac");
    EXPECT_EQ(Walk(plat::VK_F1 + 1, 1, true), "b");

    const std::pair<const char*, const char*> steps[] = {
        {"skipped.SetFocus()", "skipped"}, {"hidden.unseen.SetFocus()", "skipped"},
        {"skipped.MoveFocus()", "b"},      {"inner.b.MoveFocus(3)", "b"},
        {"a.MoveFocus(2)", "c"},           {"c.Visible = false", "root"}, // no button gets it unasked
        {"c.Visible = true", "c"},         {"skipped.SetFocus()", "skipped"},
        {"skipped.Delete()", "root"},
    };
    for (const auto& [statement, focused] : steps) {
        Run("//.main." + std::string(statement) + ";");
        EXPECT_EQ(Focused(), focused) << statement;
    }
}

TEST_F(KeysTest, WaitWhereAControlHasGone) {
    OpenSource(R"(Form main {
        Button a { Height = 20; }
        Button b { Y = 20; Height = 20; AltKey = $F03; function OnTouch() { Delete(); } }
        Button c { Y = 40; Height = 20; }
    })");
    Run("//.main.b.SetFocus();");
    Press(plat::VK_F1 + 2);
    EXPECT_EQ(Focused(), "root");
    EXPECT_EQ(Walk(plat::VK_TAB, 2), "ca");
}

// Such as a page that is hidden until the server has answered.
TEST_F(KeysTest, GoOnWhereAControlIsBack) {
    OpenSource("Form main { Button home { } Form page { Y = 30; TextBox a { } TextBox b { Y = 30; } } }");
    for (const char* step : {"b.SetFocus()", "Visible = $FALSE", "Visible = $TRUE"})
        Run("//.main.page." + std::string(step) + ";");
    EXPECT_EQ(Focused(), "b");
}

// Such as one that asks the server, and is disabled until the next page shows.
TEST_F(KeysTest, OfADisabledButtonAreForTheNextPage) {
    for (const std::string first : {"ListBox", "Button"}) {
        OpenSource("Form main { Form page { Visible = $FALSE; " + first +
                   " found { } } Button search { Y = 200; } }");
        for (const char* step : {"search.SetFocus()", "search.Active = $FALSE",
                                 "page.Visible = $TRUE; //.main.search.Active = $TRUE"})
            Run("//.main." + std::string(step) + ";");
        EXPECT_EQ(Focused(), "found") << first;
    }
}

TEST_F(KeysTest, FindTheirPlaceWhenTheServerHasAnswered) {
    const struct {
        const char *before, *request, *answer, *after;
    } cases[] = {
        {"text", "Active = $FALSE; wait.Visible = $TRUE", "wait.Visible = $FALSE; Active = $TRUE", "text"},
        {"text", "page.Visible = $FALSE; //.wait.Visible = $TRUE",
         "//.wait.Visible = $FALSE; page.Visible = $TRUE", "text"},
        {"marks.mark", "page.Visible = $FALSE", "page.Visible = $TRUE", "mark"},
        {"refresh", "page.Visible = $FALSE", "page.Visible = $TRUE", "list"}, // which it has filled
        {"refresh", "Active = $FALSE; wait.Visible = $TRUE", "wait.Visible = $FALSE; Active = $TRUE", "list"},
        {"text", "page.Active = $FALSE", "page.Active = $TRUE; wait.Visible = $TRUE", "text"},
        {"text", "page.Visible = $FALSE; next.Visible = $TRUE", "next.Active = $TRUE", "found"},
    };
    for (const auto& [before, request, answer, after] : cases) {
        OpenSource("Form main { function Request() { " + std::string(request) + "; } function Answer() { " +
                   answer + R"(; }
            Form page { ListBox list { Height = 40; } TextBox text { Y = 40; } Button refresh { Y = 80; }
                CheckBox marks { Y = 120; CheckItem mark { } } }
            Form wait { Visible = $FALSE; }
            Form next { Visible = $FALSE; Active = $FALSE; ListBox found { } }
        } Dialog wait { Visible = $FALSE; Form f { Button stop { } } })");
        for (const std::string& step : {"page." + std::string(before) + ".SetFocus()",
                                        std::string("Request()"), std::string("Answer()")})
            Run("//.main." + step + ";");
        EXPECT_EQ(Focused(), after) << request << " from " << before;
    }
}

TEST_F(KeysTest, StayOnAButtonWhosePageATimerHides) {
    const std::pair<const char*, const char*> requests[] = {
        {"Visible = $FALSE", "Visible = $TRUE"},
        {"Active = $FALSE; //.main.wait.Visible = $TRUE", "Active = $TRUE; //.main.wait.Visible = $FALSE"}};
    for (const std::string first : {"Button previous { }", "CheckBox marks { CheckItem mark { } }"})
        for (const auto& [request, answer] : requests) {
            OpenSource("Form main { Form page { " + first +
                       " Button next { Y = 30; } } Form wait { Visible = $FALSE; } }");
            for (const char* step : {"next.SetFocus()", request, answer})
                Run("//.main.page." + std::string(step) + ";");
            EXPECT_EQ(Focused(), "next") << first << request;
        }

    OpenSource("Form main { ListBox customers { } Form page { Y = 200; Button next { } } }");
    for (const char* step : {"next.SetFocus()", "Visible = $FALSE", "Visible = $TRUE"})
        Run("//.main.page." + std::string(step) + ";");
    EXPECT_EQ(Focused(), "next"); // the list has shown all the time
}

TEST_F(KeysTest, BeginAnewBehindSave) {
    for (const bool isTapped : {true, false}) {
        OpenSource(
            R"(Form main { Form page { CheckBox marks { Height = 30; CheckItem mark { } } TextBox amount { Y = 30; Height = 20; }
            Form bar { Y = 60; Button save { Width = 80; Height = 20;
                function OnTouch() { ^.^.Visible = $FALSE; //.main.wait.Visible = $TRUE; } } } }
            Form wait { Visible = $FALSE; } })");
        Run("//.main.page.amount.SetFocus();");
        Type(u"5");
        if (isTapped)
            Click("//.main.page.bar.save");
        else
            for (const int key : {plat::VK_TAB, plat::VK_SPACE}) Press(key);
        Run("//.main.wait.Visible = $FALSE; //.main.page.Visible = $TRUE;");
        EXPECT_EQ(Focused(), "mark") << isTapped;
    }
}

TEST_F(KeysTest, BeginAnewBehindSaveAlsoAfterALookup) {
    OpenSource(R"(Form main { function OnKeyDown() { page.Visible = $FALSE; }
        Form page { CheckBox marks { Height = 30; CheckItem mark { } } TextBox code { Y = 30; Height = 20; }
            Button save { Y = 60; function OnTouch() { ^.Visible = $FALSE; } } } })");
    Run("//.main.page.code.SetFocus();");
    Type(u"5");
    Press(plat::VK_RETURN);
    Run("//.main.page.Visible = $TRUE;");
    EXPECT_EQ(Focused(), "code");
    for (const int key : {plat::VK_TAB, plat::VK_SPACE}) Press(key);
    Run("//.main.page.Visible = $TRUE;");
    EXPECT_EQ(Focused(), "mark");
}

TEST_F(KeysTest, BeginAnewBehindSaveAlsoWhenOnlyTheAnswerHidesThePage) {
    OpenSource("Form main { Form page { CheckBox marks { CheckItem mark { } } Button save { Y = 30; } } }");
    Run("//.main.page.save.SetFocus();");
    Press(plat::VK_SPACE);
    for (const char* step : {"$FALSE", "$TRUE"}) Run("//.main.page.Visible = " + std::string(step) + ";");
    EXPECT_EQ(Focused(), "mark");
}

TEST_F(KeysTest, BeginAnewOnAPanelThatTheUserOpensAgain) {
    OpenSource(R"(Form main {
        function OnKeyDown(e) { //.ask.Visible = e.Key == "F4"; entry.Visible = e.Key == "F2"; }
        Form entry { Visible = $FALSE; ListBox kind { Height = 40; } TextBox amount { Y = 40; } }
    } Dialog ask { Visible = $FALSE; Form f { Button ok { AltKey = $F03;
        function OnTouch() { //.ask.Visible = $FALSE; //.main.entry.Visible = $TRUE; } } } })");
    for (const bool asksBefore : {false, false, true, true}) {
        Press(asksBefore ? plat::VK_F1 + 3 : plat::VK_F1 + 1);
        if (asksBefore) Press(plat::VK_F1 + 2);
        EXPECT_EQ(Focused(), "kind");
        Press(plat::VK_TAB);
        Press(plat::VK_RETURN);
    }
}

TEST_F(KeysTest, BeginInThePanelAlsoBesideAList) {
    OpenSource(
        R"(Form main { function OnKeyDown(e) { entry.Visible = e.Key == "F2"; } ListBox orders { Height = 40; }
        Form entry { Y = 40; Visible = $FALSE; TextBox amount { } Form more { Y = 40; TextBox note { } } } })");
    Press(plat::VK_F1 + 1);
    Run("//.main.entry.more.note.SetFocus();");
    Press(plat::VK_RETURN);
    Press(plat::VK_F1 + 1);
    EXPECT_EQ(Focused(), "amount");
}

TEST_F(KeysTest, FindTheirPlaceAlsoWhenSomebodyHasTypedOn) {
    OpenSource(R"(Form main { function OnKeyDown() { page.Visible = $FALSE; wait.Visible = $TRUE; }
        Form page { ListBox list { Height = 40; } TextBox code { Y = 40; } } Form wait { Visible = $FALSE; } })");
    Run("//.main.page.code.SetFocus();");
    for (int i = 0; i < 2; i++) Press(plat::VK_RETURN);
    Run("//.main.wait.Visible = $FALSE; //.main.page.Visible = $TRUE;");
    EXPECT_EQ(Focused(), "code");
}

// The goods that it has read stand above it.
TEST_F(KeysTest, OfAReaderFindTheirFieldBelowAGridAgain) {
    OpenSource("Form main { FlexView goods { Height = 40; } TextBox code { Y = 40; } }");
    for (const char* step : {"code.SetFocus()", "Active = $FALSE", "Active = $TRUE"})
        Run("//.main." + std::string(step) + ";");
    EXPECT_EQ(Focused(), "code");
}

TEST_F(KeysTest, GoOnWhereOneHandlerHidesAndShowsThePage) {
    OpenSource(
        R"(Form main { function OnKeyDown(e) { page.Visible = $FALSE; syncObject(); page.Visible = $TRUE; }
        Form page { Button top { Height = 20; } TextBox code { Y = 40; } } })",
        Edition::Run, 0x4100);
    Run("//.main.page.code.SetFocus();");
    Press(plat::VK_RETURN);
    EXPECT_EQ(Focused(), "code");
}

TEST_F(KeysTest, AreHeardByThePageWhereAControlHasGone) {
    const std::pair<const char*, const char*> cases[] = {
        {"line.send.Active = $FALSE", "line"}, {"line.send.Delete()", "line"},   {"line.Delete()", "page"},
        {"line.Visible = $FALSE", "page"},     {"line.Active = $FALSE", "page"}, {"Visible = $FALSE", "main"},
    };
    for (const auto& [statement, form] : cases) {
        OpenSource(R"(Form main { String log = ""; function OnKeyDown(e) { log = log + e.From.Name; }
            Button home { Height = 20; }
            Form page { Y = 30; Form line { Button send { } } }
        })");
        Run("//.main.page.line.send.SetFocus();");
        Run("//.main.page." + std::string(statement) + ";");
        Press('X');
        EXPECT_EQ(Ask("//.main.log"), form) << statement;
    }
}

TEST_F(KeysTest, ReachTheirHandlers) {
    OpenSource(R"(Form main { String log = "";
        function OnKeyDown(e) { log = log + e.From.Name + ":" + e.Key + str(e.AltKey) + str(e.ShiftKey) + str(e.CtrlKey) + " "; }
        function OnTouch(e) { log = log + e.From.Name + " "; }
        function OnFocusOperation(e) { log = log + e.Key + str(e.Direction) + " "; }
        Form inner { Height = 30; Button first { Height = 20; AutoTabFocus = false; } }
        Button off { Y = 40; AltKey = $F05; Active = false; }
        Form hidden { Y = 50; Visible = false; Button unseen { AltKey = $F05; } }
        Button invisible { Y = 60; AltKey = $F05; Visible = false; }
    })");
    Press(plat::VK_F1 + 4);
    Press(plat::VK_F1 + 4, false, true);
    Press(plat::VK_F10);
    Press('X', true, false, true);
    Press(plat::VK_SHIFT);
    Press(plat::VK_TAB, true);
    EXPECT_EQ(Ask("//.main.log"), "invisible inner:F5001 inner:F10000 inner:X110 TAB2 ");
    EXPECT_EQ(Focused(), "first");
}

// The handler empties its field, and sends the focus on or keeps it.
TEST_F(KeysTest, OfAReaderArriveWholeAndInOrder) {
    const std::string take = "NextTabKey = $ENTER; AutoTabFocus = false; function OnTouch() { ^.log = ^.log "
                             "+ Name + Value + \" \"; Value = \"\"; ";
    OpenSource("Form main { String log = \"\"; function OnTimer() { } SetTimer(0.1);" +
               Field("a", 0, take + "^.b.SetFocus(); }") +
               Field("b", 30, take + "for (var i = 0; i < 20000; i++) { } ^.a.SetFocus(); }") + "}");
    std::string typed, expected;
    for (int i = 0; i < 60; i++) {
        const std::string code = std::to_string(4900000000000 + i * 7919);
        typed += code + "\n";
        expected += (i % 2 ? "b" : "a") + code + " ";
    }
    Scan(typed);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(Ask("//.main.log"), expected);
}

TEST_F(KeysTest, TypedBeforeTheFirstFormWaitForIt) {
    OpenSource("");
    Hold();
    device->Context().RunSource("print(1); Form main { " + Field("a", 0, "") + " }", {});
    Scan("early");
    LetGo();
    EXPECT_EQ(plat::GetWindowText(plat::GetFocus()), u"early");
}

TEST_F(KeysTest, TypedOnBeforeABoxOpensDoNotAnswerIt) {
    OpenSource(R"(Form main { TextBox a { function OnTouch() { print(1); MessageBox("Delete all?"); } } })");
    onModal = [](QWidget* box) {
        for (const uint64_t stamp : {2200, 3000}) {
            EXPECT_TRUE(box->isVisible()) << stamp;
            PressInBox(*box, Qt::Key_Return, stamp);
        }
        EXPECT_FALSE(box->isVisible());
        box->close();
    };
    Hold();
    TypeByHand("1\r2", 1000);
    AwaitBusy();
    while (plat::GetCursor() != plat::LoadCursor(plat::CursorKind::Wait)) plat::PumpMessages(5);
    TypeByHand("3", 2000);
    LetGo();
}

TEST_F(KeysTest, AreNotOvertakenByAClick) {
    OpenSource(R"(Form main { String log = "";
        function OnKeyDown(e) { log = log + e.Key; }
        function OnClicked() { log = log + "click"; }
    })");
    Scan("abc");
    plat::QueueClickAt(Find("//.main").GetWindowHandle(), 5, 5);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(Ask("//.main.log"), "ABCclick");

    plat::SetTestTime(100'000); // nor behind the first of several
    Scan("d", 1000);
    plat::QueueClickAt(Find("//.main").GetWindowHandle(), 5, 5);
    plat::PumpMessages(50);
    Scan("ef", 1000);
    plat::SetTestTime(100'200);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(Ask("//.main.log"), "ABCclickDEFclick");
    plat::SetTestTime(0);
}

TEST_F(KeysTest, EnableAButtonForTheTapBehindThem) {
    OpenSource(R"(Form main { String log = "";
        function OnTouch(e) { log = log + e.From.Name; }
        function OnClicked(e) { log = log + e.From.Name; }
        TextBox code { Height = 20; function OnTouch() { ^.pay.Active = $TRUE; ^.back.Active = $FALSE; } }
        Button pay { Y = 30; Height = 20; Active = $FALSE; }
        Button back { Y = 60; }
    })");
    const plat::HWND buttons[] = {Find("//.main.pay").GetWindowHandle(),
                                  Find("//.main.back").GetWindowHandle()};
    Scan("5\n");
    for (const plat::HWND button : buttons) plat::QueueClickAt(button, 5, 5);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(Ask("//.main.log"), "pay");
}

// Qt calls the second of two quick equal keys a repeat as well.
TEST_F(KeysTest, RepeatedByTheKeyboardDoNotPileUp) {
    OpenSource(R"(Form main { String log = ""; function OnKeyDown(e) { print(1); log = log + e.Key; } })");
    Hold();
    SendKey('0', "0", 1000, false);
    SendKey('0', "0", 1000, true);
    SendKey('A', "a", 1001, false);
    for (const uint64_t stamp : {1500, 1530, 1560}) SendKey('A', "a", stamp, true);
    LetGo();
    EXPECT_EQ(Ask("//.main.log"), "00A");
    for (const uint64_t stamp : {5000, 5500, 5530}) { // nor delete three rows
        SendKey(Qt::Key_Delete, "", stamp, stamp > 5000);
        ASSERT_TRUE(plat::Settle());
    }
    printed.clear();
    EXPECT_EQ(Ask("//.main.log"), "00ADELETE");
}

TEST_F(KeysTest, PressAButtonOnceWhileItsTouchIsHandled) {
    OpenSource(R"(Form main { String log = "";
        function OnKeyDown(e) { log = log + e.Key; }
        Button b { AltKey = $ENTER; function OnTouch() { print(1); ^.log = ^.log + "touch"; } }
    })");
    Hold();
    Scan("\n\n\nx\n");
    LetGo();
    Press(plat::VK_RETURN);
    for (const uint64_t heldFor : {0, 500, 530}) {
        SendKey(Qt::Key_Return, "\r", 900'000 + heldFor, heldFor > 0);
        ASSERT_TRUE(plat::Settle());
    }
    printed.clear();
    EXPECT_EQ(Ask("//.main.log"), "touchXtouchtouchtouch");
}

TEST_F(KeysTest, OfTheFormCountOnceWhileTheyAreHandledUnlessSomethingIsTypedInBetween) {
    OpenSource(
        R"(Form main { String log = ""; function OnKeyDown(e) { print(1); log = log + e.Key + " "; } })");
    Hold();
    uint64_t stamp = 1000;
    for (const Qt::Key key : {Qt::Key_F5, Qt::Key_F5, Qt::Key_Escape, Qt::Key_F5, Qt::Key_Down, Qt::Key_Down})
        SendKey(key, "", stamp += 500, false);
    SendKey(Qt::Key_A, "a", stamp += 500, false);
    SendKey(Qt::Key_F5, "", stamp += 500, false);
    LetGo();
    EXPECT_EQ(Ask("//.main.log"), "F5 ESCAPE DOWN DOWN A F5 ");
}

TEST_F(KeysTest, PressedAgainWhileTheyEndAnEntryDoNotReachTheForm) {
    OpenSource(R"(Form main { String log = ""; function OnKeyDown(e) { log = log + e.Key; }
        TextBox a { Height = 20; NextTabKey = $ENTER; function OnTouch() { print(1); } }
        Button b { Y = 30; Height = 20; } })");
    Hold();
    TypeByHand("1\r\r", 1000);
    LetGo();
    EXPECT_EQ(Ask("//.main.log"), "");
    plat::PumpMessages(plat::gapInTyping + plat::gapInCode);
    Press(plat::VK_RETURN);
    EXPECT_EQ(Ask("//.main.log"), "RETURN");
}

TEST_F(KeysTest, HeldOnOnePageDoNothingOnTheNext) {
    OpenSource(R"(Form main { String log = "";
        Form one { function OnKeyDown(e) { ^.log = ^.log + "1"; Visible = $FALSE; ^.two.Visible = $TRUE; ^.two.b.SetFocus(); }
            Button a { } }
        Form two { Visible = $FALSE; function OnKeyDown(e) { ^.log = ^.log + "2"; } Button b { } }
    })");
    for (const uint64_t stamp : {1000, 1500, 1530, 5000}) {
        SendKey(Qt::Key_Return, "\r", stamp, stamp == 1500 || stamp == 1530);
        ASSERT_TRUE(plat::Settle());
        EXPECT_EQ(Ask("//.main.log"), stamp == 5000 ? "12" : "1");
    }
}

TEST_F(KeysTest, ThatWaitAreDroppedWhenABoxOpens) {
    OpenSource(R"(Form main { String log = "";
        function OnKeyDown(e) { log = log + e.Key; if (e.Key == "B") { print(1); MessageBox("wrong code"); } }
    })");
    Hold();
    Scan("abcd\n");
    LetGo();
    EXPECT_EQ(std::exchange(errors, {}), std::vector<std::string>{"wrong code"});
    Scan("e", 5000);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(Ask("//.main.log"), "ABE");
}

TEST_F(KeysTest, AreNotForTheNextApplication) {
    const std::string next = folder.Name() + "/next.ozr";
    ASSERT_FALSE(plat::WriteFile(next, "Form next { " + Field("a", 0, "") + " }"));
    OpenSource("Form main { function OnKeyDown(e) { print(1); //.Login(\"file://" + next + "\"); } }");
    Hold();
    Scan("\nold", 1000);
    LetGo();
    Scan("new", 900'000);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(plat::GetWindowText(plat::GetFocus()), u"new");
}

TEST_F(KeysTest, AreNotOvertakenByTheTextOfAnInputMethod) {
    const std::string moves =
        "NextTabKey = $ENTER; AutoTabFocus = false; function OnTouch() { ^.b.SetFocus(); }";
    OpenSource("Form main { " + Field("a", 0, moves) + Field("b", 30, "") + " }");
    Scan("x\n");
    Compose("漢字", {});
    EXPECT_EQ(plat::GetWindowText(Find("//.main.b").GetWindowHandle()), u"漢字");
}

TEST_F(KeysTest, OfAWordStandBehindTheBoxThatInterruptsIt) {
    OpenSource("Form main { " + Field("a", 0, "") + " }");
    plat::HostWidget(View())->activateWindow();
    onModal = [](QWidget* box) {
        plat::PumpMessages(100);
        box->close();
    };
    Compose({}, "kan");
    QKeyEvent release(QEvent::KeyRelease, Qt::Key_N, Qt::NoModifier, 57, 0, 0); // waits when the box opens
    QApplication::sendEvent(plat::HostWidget(View()), &release);
    Run("//.main.MessageBox(\"Look\"); print(//.main.a.Value);");
    EXPECT_EQ(printed, "kan");
    plat::PumpMessages(2 * plat::gapInCode);
    Compose("ji", {});
    EXPECT_EQ(plat::GetWindowText(Find("//.main.a").GetWindowHandle()), u"kanji");
}

// A desktop goes on telling keys to a dialog that has closed, until it hears of that.
TEST_F(KeysTest, ThatComeLateToAClosedDialogGoToTheOneBelow) {
    OpenSource("Form main { } Dialog first { Form f { " + Field("a", 0, "") + " } }");
    Run("Dialog second { Form f { } }");
    for (const uint64_t stamp : {1000, 5000}) Scan("a", stamp); // ends the code that its opening has cut off
    ASSERT_TRUE(plat::Settle());
    QWidget* closing = plat::HostWidget(Find("//.second").GetWindowHandle());
    QObject::connect(closing->windowHandle(), &QWindow::visibleChanged, closing, [closing] {
        constexpr int scanCode = 53;
        QKeyEvent late(QEvent::KeyPress, Qt::Key_X, Qt::NoModifier, scanCode, 0, 0, "x");
        late.setTimestamp(900'000);
        QApplication::sendEvent(closing, &late);
    });
    const QPointer<QWidget> widget(closing);
    Run("//.second.Delete();");
    while (widget && widget->isVisible()) plat::PumpMessages(1);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(plat::GetWindowText(Find("//.first.f.a").GetWindowHandle()), u"x");
}

TEST_F(KeysTest, ReplaceTheCodeOfAFieldThatADialogGivesTheFocusBack) {
    OpenSource("Form main { TextBox a { Height = 24; } Button b { } }");
    Run("//.main.a.SetFocus();");
    for (const uint64_t stamp : {1000, 5000}) {
        Scan("7\r", stamp);
        ASSERT_TRUE(plat::Settle());
        Run("//.main.b.SetFocus();");
        Run("Dialog ask { Form f { } }");
        Run("//.ask.Delete(); //.main.a.SetFocus();");
    }
    Scan("8", 9000);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(plat::GetWindowText(Find("//.main.a").GetWindowHandle()), u"8");
}

TEST_F(KeysTest, HeldSinceBeforeABoxDoNotAnswerIt) {
    OpenSource("Form main { function OnKeyDown(e) { MessageBox(\"Delete all?\"); } }");
    onModal = [](QWidget* box) {
        const auto send = [box](QEvent::Type type, uint64_t stamp) {
            constexpr int scanCode = 36;
            QKeyEvent event(type, Qt::Key_Return, Qt::NoModifier, scanCode, 0, 0, "\r");
            event.setTimestamp(stamp);
            QApplication::sendEvent(box, &event);
        };
        for (const uint64_t repetition : {1500, 1530, 1560}) {
            send(QEvent::KeyRelease, repetition);
            send(QEvent::KeyPress, repetition);
        }
        EXPECT_TRUE(box->isVisible());
        send(QEvent::KeyRelease, 1590);
        send(QEvent::KeyPress, 2000);
        EXPECT_FALSE(box->isVisible());
        box->close();
    };
    SendKey(Qt::Key_Return, "\r", 1000, false);
    ASSERT_TRUE(plat::Settle());
}

TEST_F(KeysTest, OfAWordNeverAnswerABoxThatComesUnasked) {
    OpenSource("Form main { " + Field("a", 0, "") + " }");
    Scan("one", 1000);
    ASSERT_TRUE(plat::Settle());
    onModal = [](QWidget* box) {
        for (const uint64_t stamp : {1150, 1450, 1800, 1'000'000}) {
            EXPECT_TRUE(box->isVisible()) << stamp;
            PressInBox(*box, Qt::Key_Return, stamp);
        }
        EXPECT_FALSE(box->isVisible());
        box->close();
    };
    Run("//.main.MessageBox(\"Time for the next round\");");
}

TEST_F(KeysTest, OfTheNextWordDoNotAnswerABoxThatComesUnasked) {
    OpenSource("Form main { " + Field("a", 0, "") + " }");
    Scan("one", 1000);
    ASSERT_TRUE(plat::Settle());
    onModal = [](QWidget* box) {
        QWidget& button = *box->findChild<QAbstractButton*>();
        PressInBox(button, Qt::Key_Space, 1150);       // the rest of the last one
        PressInBox(button, Qt::Key_Space, 1650, true); // which is held
        plat::PumpMessages(2 * plat::gapInTyping);
        EXPECT_TRUE(box->isVisible());
        PressInBox(button, Qt::Key_Space, 1'000'000);
        plat::PumpMessages(2 * plat::gapInCode);
        PressInBox(button, Qt::Key_7, 1'000'150);
        PressInBox(*box, Qt::Key_Return, 1'000'300); // ends that word
        plat::PumpMessages(2 * plat::gapInTyping);
        EXPECT_TRUE(box->isVisible());
        PressInBox(button, Qt::Key_Space, 1'002'000); // alone
        plat::PumpMessages(2 * plat::gapInTyping);
        EXPECT_FALSE(box->isVisible());
        box->close();
    };
    Run("//.main.MessageBox(\"Close the gate?\", \"Flood\", $YESNO);");
}

// The user has opened the calculator, and not what comes while he works in it.
TEST_F(KeysTest, OfTheCalculatorDoNotAnswerABoxThatComesUnasked) {
    OpenSource("Form main { NumberEdit n { Width = 90; Height = 30; } }"
               "function OnExternalCall(e) { //.main.MessageBox(\"Delete the order?\"); }");
    bool isAsked = false;
    onModal = [&](QWidget* widget) {
        if (!qobject_cast<QMessageBox*>(widget)) {
            device->OnLine("call 5");
            while (!isAsked) plat::PumpMessages(5);
            return widget->close(), void();
        }
        isAsked = true;
        for (const uint64_t stamp : {1'000'000, 1'000'200}) PressInBox(*widget, Qt::Key_Return, stamp);
        EXPECT_TRUE(widget->isVisible());
        widget->close();
    };
    Press(plat::VK_SPACE);
    EXPECT_TRUE(isAsked);
}

TEST_F(KeysTest, OfACodeThatIsReadWhileABoxIsOpenDoNotAnswerIt) {
    OpenSource("Form main { }");
    onModal = [](QWidget* box) {
        QWidget& ok = *static_cast<QMessageBox*>(box)->buttons().first();
        plat::PumpMessages(2 * plat::gapInTyping);
        PressInBox(ok, Qt::Key_Tab, 1000);                   // by somebody who has seen it
        for (const int first : {Qt::Key_Space, Qt::Key_7}) { // scales begin with blanks
            PressInBox(ok, first, 10'000 * first);
            PressInBox(ok, Qt::Key_Return, 10'000 * first + 10);
            EXPECT_TRUE(box->isVisible());
        }
        PressInBox(ok, Qt::Key_Return, 2'000'000);
        EXPECT_FALSE(box->isVisible());
        box->close();
    };
    Run("//.main.MessageBox(\"Another patient\");");
}

// The last letters are on their way to the menu's window when the menu closes.
TEST_F(KeysTest, OfATextCloseTheMenuOfAFieldAndReachItWhole) {
    OpenSource(R"(Form main {
        TextBox a { Width = 100; Height = 24; NextTabKey = $ENTER; function OnTouch() { print(Value); Value = ""; } }
    })");
    const std::vector<uint64_t> codeAndHand[] = {{1000, 1005, 1010}, {3000, 3160, 3185}};
    for (const std::vector<uint64_t>& stamps : codeAndHand) {
        printed.clear();
        onModal = [&](QWidget* menu) {
            for (const uint64_t stamp : stamps) PressInBox(*menu, Qt::Key_7, stamp);
            EXPECT_FALSE(menu->isVisible());
            EXPECT_TRUE(menu->windowHandle()->handle()) << "the desktop's window has gone";
            PressInBox(*menu, Qt::Key_Return, stamps[2] + 5);
        };
        plat::ClickAt(Find("//.main.a").GetWindowHandle(), 5, 5, 2);
        ASSERT_TRUE(plat::Settle());
        EXPECT_EQ(printed, "777") << stamps[0];
    }
}

TEST_F(KeysTest, ThatAnInputMethodTakesCloseTheMenuOfAFieldToo) {
    OpenSource("Form main { TextBox a { Width = 100; Height = 24; } }");
    onModal = [&](QWidget* menu) {
        for (const QString text : {"", "7"}) {
            QInputMethodEvent event;
            event.setCommitString(text);
            QApplication::sendEvent(plat::HostWidget(View()), &event);
            EXPECT_EQ(menu->isVisible(), text.isEmpty());
        }
        menu->close();
    };
    plat::ClickAt(Find("//.main.a").GetWindowHandle(), 5, 5, 2);
    ASSERT_TRUE(plat::Settle());
    Run("//.DecideValue();");
    EXPECT_EQ(Ask("//.main.a.Value"), "7");
}

// Also from a keyboard whose keys come as fast as a reader's.
TEST_F(KeysTest, ChooseInAnOpenList) {
    OpenSource(R"(Form main { PulldownList p { Width = 100; Height = 100; PulldownItem items[3]; } })");
    plat::ClickAt(Find("//.main.p").GetWindowHandle(), 5, 5);
    ASSERT_TRUE(QApplication::activePopupWidget());
    for (const uint64_t stamp : {1000, 1020}) SendKey(Qt::Key_Down, "", stamp, false);
    Scan("\n", 1040);
    ASSERT_TRUE(plat::Settle());
    EXPECT_FALSE(QApplication::activePopupWidget());
    EXPECT_EQ(Ask("//.main.p.Value"), "1");
}

TEST_F(KeysTest, GoToTheFieldWhoseTapHasClosedAListOrAPopUp) {
    OpenSource(R"(Form main { Height = 300;
        PulldownList p { Width = 90; Height = 90; PulldownItem a { Selected = true; } PulldownItem b { Title = "b"; } }
        NumberEdit n { Y = 100; Width = 90; Height = 30; Value = 5; }
        DateEdit d { Y = 140; Width = 90; Height = 30; Value = "2026/12/29"; }
        TextBox t { X = 100; Width = 90; Height = 30; NextTabKey = $ENTER; }
    })");
    const plat::HWND text = Find("//.main.t").GetWindowHandle();
    onModal = [&](QWidget* popup) {
        plat::ClickAt(View(), 150, 80); // on no field
        EXPECT_TRUE(popup->isVisible());
        plat::ClickAt(text, 5, 5);
        EXPECT_FALSE(popup->isVisible());
        popup->close();
    };
    uint64_t stamp = 1'000'000;
    for (const std::string field : {"p", "n", "d"}) {
        Run("//.main.t = \"\"; //.main." + field + ".SetFocus();");
        field == "p" ? Press(plat::VK_F4) : TypeByHand(" ", stamp += 10'000);
        if (QApplication::activePopupWidget()) plat::ClickAt(text, 5, 5);
        ASSERT_TRUE(plat::Settle());
        TypeByHand("b 12\r", stamp += 10'000);
        ASSERT_TRUE(plat::Settle());
        EXPECT_EQ(Ask("//.main.t.Value"), "b 12") << field;
    }
    EXPECT_EQ(Ask("//.main.p.Value, //.main.n.Value, //.main.d.Value"), "0 5 2026/12/29");
}

TEST_F(KeysTest, OfANumberOrADateOpenNoHelperByTheirBlanks) {
    OpenSource(R"(Form main {
        NumberEdit n { Width = 90; Height = 30; Format = "99990.00"; }
        DateEdit d { Y = 40; Width = 150; Height = 30; Format = "DD.MM.YYYY HH24:MI"; }
    })");
    int opened = 0;
    onModal = [&](QWidget* popup) { opened++, popup->close(); };
    uint64_t stamp = 1'000'000;
    const auto enter = [&](const std::string& field, const std::string& text, bool isCode) {
        Run("//.main." + field + ".Clear(); //.main." + field + ".SetFocus();");
        stamp += 10'000;
        isCode ? Scan(text + "\n", stamp) : TypeByHand(text + "\r", stamp);
        EXPECT_TRUE(plat::Settle());
        return Ask("//.main." + field + ".Value");
    };
    for (const bool isCode : {false, true}) {
        EXPECT_EQ(enter("n", "1 841.25 ", isCode), "1841.25") << isCode;
        EXPECT_EQ(enter("d", "24.12.2026 14:05", isCode), "2026/12/24 14:05") << isCode;
    }
    EXPECT_EQ(enter("n", "   12.35 g", true), "12.35"); // as a balance sends it
    for (const std::string field : {"n", "d"}) {
        enter(field, "", false);
        for (const char letter : std::string(field == "n" ? "1 841.25 \r" : "1 2 26 8:05\r")) {
            TypeByHand({letter}, stamp += 1000);
            ASSERT_TRUE(plat::Settle());
        }
    }
    EXPECT_EQ(Ask("//.main.n.Value, //.main.d.Value"), "1841.25 2026/02/01 08:05");
    EXPECT_EQ(opened, 0);
    for (const std::string field : {"n", "d"}) {
        Run("//.main." + field + ".Clear(); //.main." + field + ".SetFocus();");
        TypeByHand(" ", stamp += 10'000);
        ASSERT_TRUE(plat::Settle());
    }
    EXPECT_EQ(opened, 2);
}

TEST_F(KeysTest, StayInTheCalculatorOfADialogWhenTheFormBelowIsTapped) {
    OpenSource("Form main { TextBox t { Width = 90; Height = 30; } }"
               "Dialog ask { Form f { NumberEdit n { Width = 90; Height = 30; } } }");
    std::string stayed;
    onModal = [&](QWidget* popup) {
        plat::ClickAt(Find("//.main.t").GetWindowHandle(), 5, 5);
        stayed = popup->isVisible() ? "stayed" : "closed";
        popup->close();
    };
    for (const uint64_t stamp : {1000, 5000}) TypeByHand(" ", stamp); // the first is cut off by the dialog
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(stayed, "stayed");
}

// Some before it opens, some before the desktop has given it the keyboard.
TEST_F(KeysTest, BehindTheSpaceThatOpensCalculatorOrCalendarAreForThat) {
    OpenSource("Form main { NumberEdit n { Width = 90; Height = 30; Format = \"99990\"; }"
               "DateEdit d { Y = 50; Width = 90; Height = 30; Format = \"YYYY/MM/DD\"; } }");
    Run("//.main.d.Value = DATEVAL(\"2026/12/10\");");
    const struct {
        std::string field, question;
        int key;
        const char* text;
        std::string result;
    } cases[] = {{"n", "//.main.n.Value", Qt::Key_7, "7", "7777"},
                 {"d", "DAY(//.main.d.Value)", Qt::Key_Right, "", "14"}};
    uint64_t stamp = 1'000'000;
    for (const auto& [field, question, key, text, result] : cases) {
        Run("//.main." + field + ".SetFocus();");
        onModal = [&](QWidget*) {
            for (int i = 0; i < 2; i++) SendKey(key, text, stamp += 40, false);
            SendKey(Qt::Key_Return, "\r", stamp += 60, false);
        };
        SendKey(Qt::Key_Space, " ", stamp += 10'000, false);
        for (int i = 0; i < 2; i++) SendKey(key, text, stamp += 60, false);
        ASSERT_TRUE(plat::Settle());
        Run("//.DecideValue();");
        EXPECT_EQ(Ask(question), result);
    }
}

TEST_F(KeysTest, BehindADateOpenTheCalendarAfterAPause) {
    OpenSource("Form main { DateEdit d { Width = 90; Height = 30; } }");
    int opened = 0;
    onModal = [&](QWidget* calendar) { opened++, calendar->close(); };
    TypeByHand("2026/02/05 ", 1'000'000);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(opened, 0);
    TypeByHand(" ", 1'002'000);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(opened, 1);
}

// A word that the pointer has chosen has no time of its own.
TEST_F(KeysTest, BehindAChosenWordOpenTheCalendarOfTheNextField) {
    OpenSource("Form main { TextBox a { Height = 20; } DateEdit d { Y = 30; Width = 90; Height = 30; } }");
    int opened = 0;
    onModal = [&](QWidget* calendar) { opened++, calendar->close(); };
    Run("//.main.a.SetFocus();");
    QInputMethodEvent word;
    word.setCommitString(QStringLiteral("や"));
    QApplication::sendEvent(plat::HostWidget(View()), &word);
    Run("//.main.d.SetFocus();");
    plat::PumpMessages(plat::gapInTyping + plat::gapInCode);
    TypeByHand(" ", 1'000'000);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(opened, 1);
}

// But for the rest of a code whose first sign has closed it.
TEST_F(KeysTest, BehindTheAnswerOfTheCalculatorGoOnInTheForm) {
    OpenSource(
        "Form main { NextTabKey = $ENTER; NumberEdit n { Width = 90; Height = 30; Format = \"99990\"; }"
        "TextBox t { Y = 50; Width = 90; Height = 30; } }");
    uint64_t stamp = 1'000'000;
    const auto calculate = [&](int lastKey) {
        Run("//.main.n.Value = 0; //.main.n.SetFocus();");
        onModal = [&, lastKey](QWidget* popup) {
            for (const int key : {int(Qt::Key_7), lastKey}) PressInBox(*popup, key, stamp += 200);
            EXPECT_FALSE(popup->isVisible());
            popup->close();
        };
        SendKey(Qt::Key_Space, " ", stamp += 10'000, false);
        ASSERT_TRUE(plat::Settle());
    };
    for (const int key : {Qt::Key_Equal, Qt::Key_Return}) {
        Run("//.main.t.Value = \"\";");
        calculate(key);
        TypeByHand("\r25\r", stamp);
        ASSERT_TRUE(plat::Settle());
        EXPECT_EQ(Ask("//.main.n.Value, //.main.t.Value"), "7 25") << key;
    }
}

TEST_F(KeysTest, ThatGiveTheCalculatorNothingLeaveTheNumber) {
    OpenSource("Form main { NumberEdit n { Width = 90; Height = 30; Format = \"990.0\"; } }");
    const struct {
        bool withNumber; // Shift+Space
        std::vector<int> keys;
        std::string number;
    } cases[] = {{false, {}, "77.5"},
                 {false, {Qt::Key_Backspace}, "77.5"},
                 {false, {Qt::Key_0}, "0"},
                 {true, {Qt::Key_Backspace, Qt::Key_Backspace}, "77"}};
    for (const auto& [withNumber, keys, number] : cases) {
        Run("//.main.n.Value = 77.5;");
        onModal = [&](QWidget* popup) {
            for (const int key : keys)
                QApplication::postEvent(popup, new QKeyEvent(QEvent::KeyPress, key, Qt::NoModifier,
                                                             key == Qt::Key_0 ? "0" : "\b"));
            QApplication::postEvent(popup,
                                    new QKeyEvent(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, "\r"));
        };
        plat::PumpMessages(2 * plat::gapInCode); // else it belongs to a code
        Press(plat::VK_SPACE, withNumber);
        Run("//.DecideValue();");
        EXPECT_EQ(Ask("//.main.n.Value"), number) << keys.size();
    }
}

TEST_F(KeysTest, GoToTheFieldWhoseTapHasClosedTheMenuOfAnother) {
    OpenSource("Form main { TextBox a { Width = 90; Height = 30; } TextBox b { Y = 200; Width = 90; Height = "
               "30; } }");
    const plat::POINT place = plat::MapPoint(Find("//.main.b").GetWindowHandle(), {}, {5, 5});
    onModal = [&](QWidget* menu) {
        const QPointF screen = QPointF(place.x, place.y) / menu->devicePixelRatioF();
        for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            QMouseEvent event(type, menu->mapFromGlobal(screen), screen, Qt::LeftButton,
                              type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton,
                              Qt::NoModifier);
            QApplication::sendEvent(menu, &event);
        }
        EXPECT_FALSE(menu->isVisible());
        menu->close();
    };
    plat::ClickAt(Find("//.main.a").GetWindowHandle(), 5, 5, 2);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(Focused(), "b");
}

TEST_F(KeysTest, GoAfterABoxWhereTheScriptWantsThem) {
    OpenSource(R"(Form main { String log = "";
        function OnGetFocus(e) { log = log + "+" + e.From.Name; }
        function OnLostFocus(e) { log = log + "-" + e.From.Name; }
        TextBox a { }
        TextBox b { Y = 30; }
        TextBox checked { Y = 60; function OnLostFocus() {
            ^.log = ^.log + "-checked";
            if (Value != "ok") { MessageBox("wrong"); SetFocus(); }
        } }
        Form hidden { Visible = $FALSE; TextBox unseen { } }
    })");
    onModal = [](QWidget* box) { box->close(); };
    plat::HostWidget(View())->activateWindow();
    const struct {
        const char *statement, *log, *typed;
        plat::TextView text; // of the field that has the focus then
    } steps[] = {
        {"b.SetFocus()", "-a+b", "abc", u"abc"},
        {"MessageBox(\"Look\")", "-b+b", "d", u"abcd"}, // an interrupted word goes on
        {"MessageBox(\"Look\"); //.main.hidden.unseen.SetFocus()", "-b+b", "d", u"abcdd"},
        {"MessageBox(\"Look\"); //.main.a.SetFocus()", "-b+a", "e", u"e"},
        {"b.SetFocus()", "-a+b", "f", u"f"}, // selected as a whole
        {"checked.SetFocus()", "-b+checked", "no", u"no"},
        {"a.SetFocus()", "-checked+a-a+checked", "ok", u"ok"},
    };
    Run("//.main.log = \"\";");
    uint64_t stamp = 0;
    for (const auto& [statement, log, typed, text] : steps) {
        Run("//.main." + std::string(statement) + ";");
        EXPECT_EQ(Ask("//.main.log"), log) << statement;
        Scan(typed, stamp += 100'000);
        ASSERT_TRUE(plat::Settle());
        EXPECT_EQ(plat::GetWindowText(plat::GetFocus()), text) << statement;
        Run("//.main.log = \"\";");
    }
}

TEST_F(KeysTest, TypedOnWhenTheirFieldGoesUnaskedReachNoOther) {
    for (const char* statement : {"one.a.Visible = $FALSE", "one.Visible = $FALSE", "Value = 1",
                                  "Value = 1; //.main.t.two.b.SetFocus()"}) {
        OpenSource(R"(Form main { TabFrame t { Width = 300; Height = 200;
            TabForm one { TextBox a { } TextBox c { Y = 30; Value = "old"; } }
            TabForm two { TextBox b { Value = "old"; } }
        } })");
        Run("//.main.t.one.a.SetFocus();");
        SendKey(Qt::Key_X, "x", 1000, false);
        ASSERT_TRUE(plat::Settle());
        Run("//.main.t." + std::string(statement) + ";");
        SendKey(Qt::Key_Y, "y", 1200, false);
        ASSERT_TRUE(plat::Settle());
        EXPECT_EQ(plat::GetWindowText(plat::GetFocus()), u"old") << statement;
        SendKey(Qt::Key_Z, "z", 2000, false);
        ASSERT_TRUE(plat::Settle());
        EXPECT_EQ(plat::GetWindowText(plat::GetFocus()), u"z") << statement;
    }
}

// What comes unasked behind his key, such as a server's answer, can be handled before the page shows.
TEST_F(KeysTest, TypedOnAreForThePageThatTheUserHasTurned) {
    for (const std::string turn : {"one.Visible = $FALSE", "one.Delete()", "Value = 1"}) {
        OpenSource("Form main { function OnTimer() { } function OnKeyDown() { print(1); t." + turn +
                   R"(; t.two.b.SetFocus(); }
            TabFrame t { Width = 300; Height = 200; TabForm one { TextBox a { } } TabForm two { TextBox b { } } } })");
        Run("//.main.t.one.a.SetFocus();");
        OzrDisplayObjectBase& main = Find("//.main");
        Hold();
        SendKey(Qt::Key_F5, "", 1000, false);
        AwaitBusy();
        PostEventObject(NewEventFor(main, DisplayEvent::Timer));
        LetGo();
        Scan("4711", 1200);
        ASSERT_TRUE(plat::Settle());
        EXPECT_EQ(plat::GetWindowText(plat::GetFocus()), u"4711") << turn;
    }
}

// Nor has he turned one whose key has only shown that it works.
TEST_F(KeysTest, TypedOnReachNoPageThatATimerHasTurned) {
    OpenSource(R"(Form main { function OnTimer() { t.Value = 1; t.two.b.SetFocus(); }
        function OnKeyDown() { print(1); busy.Visible = $TRUE; } Label busy { Visible = $FALSE; }
        TabFrame t { Width = 300; Height = 200; TabForm one { TextBox a { } } TabForm two { TextBox b { } } } })");
    Run("//.main.t.one.a.SetFocus();");
    OzrDisplayObjectBase& main = Find("//.main");
    Hold();
    SendKey(Qt::Key_F5, "", 1000, false);
    AwaitBusy();
    PostEventObject(NewEventFor(main, DisplayEvent::Timer));
    LetGo();
    Scan("4711", 1200);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(plat::GetWindowText(Find("//.main.t.two.b").GetWindowHandle()), u"");
}

// The page turns when the code has arrived; its last key then moves the focus of a page that has gone.
TEST_F(KeysTest, OfACodeLeaveTheFocusWhereATimerWantsIt) {
    for (const std::string control : {"TextBox", "ListBox", "Button", "FlexView"}) {
        OpenSource("Form main { TabFrame t { Width = 300; Height = 200;"
                   "TabForm one { Button first { } TextBox a { Y = 40; } } TabForm two { " +
                   control + " b { } } TabForm three { } } }");
        Run("//.main.t.Value = 1; //.main.t.two.b.SetFocus();");
        SendKey(Qt::Key_5, "5", 1000, false);
        const auto turn = device->Context().RunSource("//.main.t.Value = 0; //.main.t.one.a.SetFocus();", {});
        while (!turn->IsOver()) plat::PumpMessages(1);
        SendKey(Qt::Key_6, "6", 1005, false);
        SendKey(Qt::Key_Tab, "\t", 1010, false);
        ASSERT_TRUE(plat::Settle());
        EXPECT_EQ(Focused(), "a") << control;
    }
}

// The time in which a question stood open is not the script's.
TEST(ScriptActivity, BeginsAnewWithAnAnswer) {
    ScriptActivity activity;
    activity.Notice(ShellStatus(ShellStatus::Script, ShellStatus::Begin, 0));
    while (!activity.IsBusy()) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    activity.OnAnswered();
    EXPECT_FALSE(activity.IsBusy());
    activity.Notice(ShellStatus(ShellStatus::Script, ShellStatus::End, 0));
    activity.OnAnswered();
    EXPECT_FALSE(activity.IsInScript());
}

TEST_F(KeysTest, LikeQuickTapsNeitherAnswerABoxNorPressWhatIsBelowIt) {
    OpenSource(R"(Form main { Button b { Width = 90; Height = 30;
        function OnTouch(e) { print(MessageBox("Sure?", "b", $YESNO) == YesSelected); }
    } })");
    const auto tap = [](QWidget* widget, QEvent::Type press, uint64_t stamp) {
        for (const QEvent::Type type : {press, QEvent::MouseButtonRelease}) {
            const bool isDown = type == press;
            QMouseEvent event(type, {5, 5}, widget->mapToGlobal(QPointF(5, 5)), Qt::LeftButton,
                              isDown ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
            event.setTimestamp(stamp);
            QApplication::sendEvent(widget, &event);
        }
    };
    onModal = [&](QWidget* box) {
        QWidget* yes = static_cast<QMessageBox*>(box)->buttons().first();
        tap(yes, QEvent::MouseButtonDblClick, 1);
        EXPECT_TRUE(box->isVisible());
        tap(yes, QEvent::MouseButtonPress, 2); // of a finger that has rolled a little
        EXPECT_TRUE(box->isVisible());
        plat::PumpMessages(plat::gapInTyping + plat::gapInCode);
        tap(yes, QEvent::MouseButtonPress, 3);
        EXPECT_FALSE(box->isVisible());
    };
    Click("//.main.b");
    tap(plat::HostWidget(View()), QEvent::MouseButtonDblClick, 4);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(printed, "1");
    plat::PumpMessages(plat::gapInTyping);
    Run("//.main.MessageBox(\"Close the gate?\", \"Flood\", $YESNO);"); // which nobody has asked for
}

// Views that have to follow do not keep the window thread from hearing of the tap.
TEST_F(KeysTest, LikeTapsAreForWhatShowsWhileAScriptWorks) {
    OpenSource(R"(Form main { Number page = 0;
        function OnTurn() { var end = _GetTickCount() + 500; while (_GetTickCount() < end) { } page = 1; }
        Button beer { Visible &= ^.page == 0; function OnTouch() { print(Name); } }
        Button tofu { Visible &= ^.page == 1; function OnTouch() { print(Name); } } })");
    device->Context().RunSource("//.main.PostEvent(5001, \"Turn\");", {});
    AwaitBusy();
    for (int i = 0; i < 5; i++) device->Context().PostShellMessage(std::make_unique<ShellSync>(0));
    QTimer::singleShot(0, [this] { plat::QueueClickAt(View(), 5, 5); });
    ASSERT_TRUE(plat::Settle());
    Click("//.main.tofu");
    EXPECT_EQ(printed, "tofu"); // once
}

TEST_F(KeysTest, HaveEndedTheirEntryWhenATapOpensADialog) {
    OpenSource(R"(Form main { Number pieces = 0;
        NumberEdit n { Width = 90; Height = 30; function OnTouch() { ^.pieces = Value; } }
        Label l { Y = 40; Width = 90; Height = 30; function OnClicked() { // { Dialog d { Form f { } } }; } } })");
    Run("//.main.n.SetFocus();");
    Type(u"7");
    plat::ClickAt(Find("//.main").GetWindowHandle(), 10, 50);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(Ask("//.main.pieces"), "7");
}

// A full field opens a dialog, and its full field closes that.
TEST_F(KeysTest, OfACodeDoNotGoOnInAnotherWindow) {
    const std::string field = "TextBox a { MaxLength = 1; AutoTab = $TRUE; function OnTouch() {"
                              "if (Value != \"\") { print(Value); Value = \"\"; ";
    OpenSource("Form main { " + field + "//.Open(); } } } }" + "function Open() { // { Dialog d { Form f { " +
               field + "//.d.Delete(); } } } } } }; }");
    uint64_t stamp = 0;
    for (const std::string part : {"1", "23", "4", "56"}) {
        Scan(part, stamp += part.size() == 1 ? 5000 : 10);
        ASSERT_TRUE(plat::Settle());
    }
    EXPECT_EQ(printed, "14");
}

TEST_F(KeysTest, StopAScriptThatNeverRests) {
    OpenSource(R"(Form main { Number goes = 1; function OnGo() { if (goes) PostEvent(5001, "Go"); }
        function OnKeyDown() { goes = 0; } })");
    device->Context().RunSource("//.main.PostEvent(5001, \"Go\");", {});
    plat::SetTestTime(100'000);
    Scan("x");
    plat::PumpMessages(100);
    plat::SetTestTime(103'000);
    EXPECT_TRUE(plat::Settle());
    plat::SetTestTime(0);
    EXPECT_EQ(Ask("//.main.goes"), "0");
}

// Which lets go of the lock.
TEST_F(KeysTest, WaitForAScriptThatWaitsLongForItsServer) {
    std::promise<void> answer;
    const std::shared_future<void> answered = answer.get_future().share();
    std::atomic<bool> isAsked = false;
    const TestServer server([&](TestPeer& peer) {
        peer.ReadHead();
        isAsked = true;
        answered.wait();
        peer.Send("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nprint(1);");
    });
    OpenSource("Form main { TextBox a { NextTabKey = $ENTER; function OnTouch() { //.Get(\"" +
               server.Url("/") + "\"); ^.b.SetFocus(); } } TextBox b { Y = 30; } }");
    plat::SetTestTime(100'000);
    Scan("1\n");
    while (!isAsked) plat::PumpMessages(5);
    Scan("2", 5000);
    for (const int64_t time : {100'000, 103'000, 106'000}) { // Enter goes up, then comes the 2
        plat::SetTestTime(time);
        plat::PumpMessages(100);
    }
    answer.set_value();
    EXPECT_TRUE(plat::Settle());
    plat::SetTestTime(0);
    EXPECT_EQ(plat::GetWindowText(Find("//.main.b").GetWindowHandle()), u"2");
}

// A busy machine hears the rest of a code late. Who types by hand still sees what timers change.
TEST_F(KeysTest, OfACodeHoldUpWhatComesUnasked) {
    OpenSource("Form main { TextBox a { function OnTouch() { print(Value); } } }");
    plat::SetTestTime(100'000);
    Scan("47");
    ASSERT_TRUE(plat::Settle());
    plat::SetTestTime(100'200);
    const auto news = device->Context().RunSource("// { Dialog news { Form f { } } }", {});
    plat::PumpMessages(100);
    Scan("11\n", 10);
    EXPECT_TRUE(plat::Settle());
    EXPECT_EQ(printed, "4711");
    Run("//.news.Delete();");
    plat::SetTestTime(110'000);
    Scan("8", 20'000);
    ASSERT_TRUE(plat::Settle());
    plat::SetTestTime(110'200);
    Run("//.main.a.Width = 50;");
    EXPECT_EQ(plat::GetWindowRect(Find("//.main.a").GetWindowHandle()).Width(), 50);
    plat::SetTestTime(0);
}

// A box that has come unasked interrupts it, and the script then leads elsewhere.
TEST_F(KeysTest, HaveEndedTheirEntryWhenItsPlaceIsLeftBehindABox) {
    onModal = [](QWidget* box) { box->close(); };
    for (const char* leave : {"main.b.SetFocus()", "main.one.Visible = $FALSE", "ask.Visible = $FALSE"})
        for (const bool isTapped : {false, true}) {
            const std::string field =
                "TextBox a { Width = 90; Height = 30; function OnTouch() { print(Value); } }";
            const bool isInDialog = leave[0] == 'a';
            OpenSource("Form main { Form one { Height = 40; " + field + " } Button b { Y = 50; } }" +
                       (isInDialog ? "Dialog ask { Form f { " + field + " } }" : ""));
            const std::string place = isInDialog ? "//.ask.f.a" : "//.main.one.a";
            Run(isTapped ? "//.main.b.SetFocus();" : place + ".SetFocus();");
            if (isTapped) plat::ClickAt(Find(place).GetWindowHandle(), 5, 5);
            plat::HostWidget(plat::GetFocus())->activateWindow();
            SendKey(Qt::Key_Home, "", 1000, false); // what opens unasked hears nothing so early
            Scan("82", 500'000);
            ASSERT_TRUE(plat::Settle());
            Run("//.main.MessageBox(\"Break\"); //." + std::string(leave) + ";");
            EXPECT_EQ(std::exchange(printed, {}), "82") << leave << isTapped;
        }
}
