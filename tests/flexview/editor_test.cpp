// Typing into cells and choosing from lists.
#include "engine/flexview/editors/flex_list_editor.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/message.h"
#include "tests/flexview/grid_fixture.h"

#include <QCoreApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <thread>

namespace {

using namespace plat;
using GridEditor = GridTest;

constexpr char focusLog[] =
    R"(function OnGetFocus() { print("got;"); } function OnLostFocus() { print("lost;"); })";
constexpr int f2 = VK_F1 + 1;

// Typing goes on without one, and is dropped when its row has gone.
void AwaitPause() {
    std::this_thread::sleep_for(std::chrono::milliseconds(450));
}

TEST_F(GridEditor, EachRoadCommitsOnceOrNotAtAll) {
    OpenGrid("FlexTextBox a; FlexTextBox:Number n;", focusLog);
    Load("x,1\ny,2");
    Type(u"0123456789abcdefghij");
    EXPECT_EQ(Press(VK_RETURN), "TextChanged:a0;");
    Type(u"lost");
    EXPECT_EQ(InTurn({Press(VK_ESCAPE), Press(f2), Press(VK_RETURN)}), "");
    Press(VK_DOWN);
    Type(u"right");
    EXPECT_EQ(Press(VK_RIGHT), "TextChanged:a1;");
    Type(u"0");
    EXPECT_EQ(Tap(150, RowY(0)), "TextChanged:n1;Clicked:n0;");
    Press(f2);
    Press(VK_END);
    Press(VK_LEFT);
    Type(u"4");
    EXPECT_EQ(Do("//.main.other.SetFocus();"), "TextChanged:n0;lost;");
    EXPECT_EQ(Column("a") + Column("n"), "0123456789abcdefghij right 41 0 ");
    EXPECT_EQ(InTurn({Tap(50, RowY(1)), Press(VK_DELETE), Press(VK_DELETE)}),
              "got;Clicked:a1;TextChanged:a1;");
}

TEST_F(GridEditor, ATypedTimeStaysOnTheDayThatWasThere) {
    OpenGrid(R"(FlexTextBox:Date a { Format = "HH24:MI"; })");
    Load("2020/03/31 09:15\n2020/04/01 10:00");
    for (const plat::TextView typed : {u"2530", u"14:30"}) { // the first is refused
        Tap(50, RowY(0));
        Type(typed);
        Press(VK_RETURN);
        EXPECT_EQ(Column("a"), typed == u"2530" ? "2020/03/31 09:15 2020/04/01 10:00 "
                                                : "2020/03/31 14:30 2020/04/01 10:00 ");
    }
    Tap(50, RowY(1));
    Press(VK_DELETE);
    Type(u"8:00");
    Press(VK_RETURN);
    EXPECT_EQ(Column("a"), "2020/03/31 14:30 2020/04/01 08:00 ");
}

// A reader ends each code with such a key.
TEST_F(GridEditor, KeysThatLeadOnDoSoFromAnOpenCell) {
    OpenGrid(R"(FlexTextBox a; FlexListBox l { ListData = "x,y"; })", focusLog);
    Run(R"(//.main.other { function OnTouch() { print("saved;"); } })");
    Do("g.InsertRow(); g.NextTabKey = $PAGEDOWN; g.PrevTabKey = $ENTER; //.main.other.AltKey = $F06;");
    for (const auto& [key, shift] : {std::pair{VK_TAB, false}, {VK_TAB, true}, {VK_NEXT, false}}) {
        Do("g.GetRow(0).a = \"\"; g.SetFocus();");
        Type(u"49012345");
        EXPECT_EQ(Press(key, shift), "TextChanged:a0;lost;") << key;
    }
    Do("g.SetFocus();");
    Type(u"x");
    Press(VK_HOME);
    EXPECT_EQ(InTurn({Press(VK_F1 + 6), Column("a")}), "49012345 "); // no button has it
    EXPECT_EQ(InTurn({Press(VK_F1 + 5), Column("a")}), "TextChanged:a0;saved;x ");
    Type(u"y");
    EXPECT_EQ(Press(VK_RETURN), "TextChanged:a0;"); // whatever PrevTabKey says
    EXPECT_EQ(GetFocus(), window);
}

TEST_F(GridEditor, ReadsNumbersAsTheColumnShowsThem) {
    struct Case {
        const char *format, *typed, *value;
    };
    const Case cases[] = {
        {"999,990.00", "1,234.50", "1234.5"},
        {"999,990.00", "-1,234,567", "-1234567"},
        {"$999,990.00", "$1,234.50", "1234.5"},
        {"$999,990.00", "12", "12"},
        {"999,990MI", "1,250-", "-1250"},
        {"", "5-", "-5"},
        {"990MI\\\" kg\\\"", "5- kg", "-5"},
        {"", "5-7", "7"}, // two numbers leave the old one
        {"\\\"No. 1: \\\"990\\\" pieces\\\"", "No. 1: 25 pieces", "25"},
        {"", "12,5", "7"},
        {"", "12 5", "7"},
        {"", "  12.5 g", "12.5"},
        {"990\\\" m2\\\"", "25 m2", "25"},
        {"", "1e3", "1000"},
        {"990", "none", "7"},
        {"990", "AB12", "7"},
        {"", " ", "7"}, // Space was for the tick next to it
        {"", ".", "7"}, // which lies beside 0 and Enter
    };
    for (const auto& [format, typed, value] : cases) {
        OpenGrid(std::string("FlexTextBox:Number n { Format = \"") + format + "\"; }");
        Do("g.InsertRow(); g.GetRow(0).n = 7;");
        Type(FromNarrow(typed));
        Press(VK_RETURN);
        EXPECT_EQ(Column("n"), std::string(value) + " ") << format << ' ' << typed;
    }
}

TEST_F(GridEditor, ATextThatMakesNoDateLeavesTheOldOne) {
    OpenGrid(R"(FlexTextBox:Date d { Format = "DD.MM.YYYY"; } FlexTextBox:Date t { Format = "HH24:MI"; })");
    struct Case {
        int x;
        const char *typed, *dates;
    };
    const Case cases[] = {
        {50, "15", "2026/12/24 2026/12/24 10:30 "},    {50, "24/12", "2026/12/24 2026/12/24 10:30 "},
        {50, "none", "2026/12/24 2026/12/24 10:30 "},  {50, "5.2.26", "2026/02/05 2026/12/24 10:30 "},
        {50, "00.00.0000", " 2026/12/24 10:30 "},      {150, "9", "2026/12/24 2026/12/24 09:00 "},
        {150, "9:15", "2026/12/24 2026/12/24 09:15 "},
    };
    for (const auto& [x, typed, dates] : cases) {
        Load("2026/12/24,2026/12/24 10:30");
        Tap(x, RowY(0));
        Type(FromNarrow(typed));
        Press(VK_RETURN);
        EXPECT_EQ(Column("d") + Column("t"), dates) << typed;
    }
}

TEST_F(GridEditor, CommitInputLeavesTheEditorOpen) {
    OpenGrid("FlexTextBox a;");
    Do("g.InsertRow();");
    Type(u"half");
    {
        const OzrContext::Locked locked(device->Context());
        EXPECT_TRUE(grid->IsTextInput() && grid->CommitInput());
    }
    EXPECT_EQ(InTurn({Log(), Column("a")}), "TextChanged:a0;half ");
    Type(u"!");
    EXPECT_EQ(InTurn({Press(VK_RETURN), Column("a")}), "TextChanged:a0;half! ");
}

TEST_F(GridEditor, ColumnsFilterLimitAndMoveOn) {
    OpenGrid("FlexTextBox a { InputMode = $NUMERIC; MaxLength = 3; AutoCursorMove = 1; } FlexTextBox b;"
             "FlexTextBox locked { Editable = 0; }");
    Do("g.InsertRow(2);");
    Type(u"1x234");
    Press(VK_RIGHT);
    Type(u"no");
    EXPECT_FALSE(Editor());
    Tap(50, RowY(1));
    SetClipboardText(u"9\r\na876");
    Press('V', false, true);
    Press(VK_RETURN);
    Compose(device->Shell().View(), u"にほん", u"日本");
    Press(VK_RETURN);
    Tap(50, RowY(0));
    SetClipboardText(u"none");
    Press('V', false, true);
    Press(VK_RETURN);
    Log();
    EXPECT_EQ(Column("a") + Column("b"), "123 9 8 4 \x93\xFA\x96\x7B ");
}

TEST_F(GridEditor, KeepsWhatIsStillBeingComposedAndAnUntouchedValue) {
    OpenGrid("FlexTextBox a; FlexTextBox:Number n;");
    Load("old,3\nx,4");
    const HWND view = device->Shell().View();
    const auto wantsText = [&] { return AnswerImeQuery(view, Qt::ImEnabled) != QVariant(false); };
    EXPECT_TRUE(wantsText());
    HandleImeEvent(view, QInputMethodEvent(QStringLiteral("かな"), {}));
    EXPECT_EQ(Do("g.SetFocus();"), "");
    EXPECT_EQ(Tap(150, RowY(0)), "TextChanged:a0;Clicked:n0;");
    EXPECT_FALSE(wantsText());
    HandleImeEvent(view, QInputMethodEvent(QStringLiteral("か"), {}));
    HandleImeEvent(view, QInputMethodEvent());
    EXPECT_EQ(Press(VK_RETURN), "");
    Compose(view, u"１", u"１２");
    EXPECT_EQ(Press(VK_RETURN), "TextChanged:n0;");
    EXPECT_EQ(Column("a") + Column("n"), "\x82\xA9\x82\xC8 x 12 4 ");
}

// What scripts do here comes unasked, as from a timer.
TEST_F(GridEditor, AnEntryBelongsToItsCellUntilTheUserEndsIt) {
    OpenGrid("FlexTextBox a { TitleResize = $TRUE; } FlexTextBox b;");
    Do("g.InsertRow(30);");
    onModal = [](QWidget* box) { box->close(); };
    const std::pair<const char*, std::function<void()>> meanwhile[] = {
        {"a new value", [&] { Do(R"(g.GetRow(0).a = "40";)"); }},
        {"a message",
         [&] {
             EXPECT_EQ(Do(R"(//.MessageBox("sold"); print(g.GetRow(0).a);)"), "12");
             AwaitPause(); // nobody has asked for it
         }},
        {"the focus", [&] { EXPECT_EQ(Do("g.SetFocus();"), ""); }},
        {"a message and the focus",
         [&] {
             Do(R"(//.MessageBox("sold"); g.SetFocus();)");
             AwaitPause();
         }},
        {"the wheel", [&] { WheelAt(window, 50, RowY(2), -2); }},
        {"the border",
         [&] {
             PressMouseAt(window, 100, 10);
             MoveMouseTo(window, 120, 10, true);
             ReleaseMouseAt(window, 120, 10);
         }},
    };
    for (const auto& [what, happens] : meanwhile) {
        Do(R"(g.GetRow(0).a = "41";)");
        Type(u"12");
        happens();
        Log();
        Type(u"50");
        EXPECT_EQ(InTurn({Press(VK_RETURN), Value("g.GetRow(0).a")}), "TextChanged:a0;1250") << what;
    }
    Type(u"12");
    EXPECT_EQ(Do(R"(//.DecideValue(); g.GetRow(0).a = "next";)"), "");
    Type(u"50");
    EXPECT_EQ(InTurn({Press(VK_RETURN), Value("g.GetRow(0).a")}), "TextChanged:a0;50");
    Type(u"7");
    EXPECT_EQ(Do("//.DecideValue(); print(g.GetRow(0).a);"), "7");
    EXPECT_EQ(Press(VK_ESCAPE), "TextChanged:a0;"); // the cell holds the value already
}

TEST_F(GridEditor, EndsAnEntryThatTheUserOrTheFocusHasLeft) {
    OpenSource(R"(Form main {
        FlexView grid { Width = 300; Height = 120; FlexRecord rec { FlexTextBox a; } InsertRow(); }
        Button other { Y = 180; Height = 20; }
        Label next { Y = 150; Width = 50; Height = 20; function OnClicked() { ^.grid.SetFocus(); } } })");
    Do("g.SetFocus();");
    for (const TextView entry : {u"12", u"34"}) {
        Type(entry);
        ClickAt(Find("//.main").GetWindowHandle(), 5, 155);
        ASSERT_TRUE(Settle());
        EXPECT_EQ(Value("g.GetRow(0).a"), Utf8FromWide(entry));
    }
    onModal = [](QWidget* box) { box->close(); };
    Type(u"5");
    Do("//.MessageBox(\"Look\"); //.main.other.SetFocus();"); // which ends it, too
    AwaitPause();
    Do("g.SetFocus();");
    Type(u"6");
    Press(VK_RETURN);
    EXPECT_EQ(Value("g.GetRow(0).a"), "6");
}

TEST_F(GridEditor, WhatIsTypedOnDoesNotReachAnotherRow) {
    OpenGrid("FlexTextBox a;");
    uint64_t time = 0; // as the desktop stamps the keys
    for (const char* change : {"g.DeleteRow(0);", "g.ClearRows(); g.InsertRow(3); g.RowPosition = 1;"}) {
        Load("one\ntwo\nthree");
        ScanText(View(), u"12", time += 1000);
        EXPECT_EQ(InTurn({Log(), Do(change)}), "");
        ScanText(View(), u"50\n", time += 300);
        EXPECT_EQ(Log(), "") << change;
        ScanText(View(), u"7\n", time += 700);
        EXPECT_NE(Log(), "") << change;
    }
}

TEST_F(GridEditor, AWordArrivesWholeInTheCellThatIsHiddenMeanwhile) {
    OpenGrid("FlexIndentLabel n; FlexTextBox s;");
    Load("a,,6\nb,a,5", "n.Key, n.ParentKey, s");
    uint64_t time = 0;
    for (const char* hides : {"g.GetRow(0).n.Folding = $TRUE;", "g.rec.s.Width = 0;"}) {
        Do("g.rec.s.Width = 100; g.RowPosition = 1; g.ColumnPosition = 1; g.GetRow(1).s = \"\";");
        ScanText(View(), u"7", time += 1000);
        Log();
        Do(hides);
        PumpMessages(200); // by hand
        ScanText(View(), u"8", time += 200);
        Log();
        ScanText(View(), u"\n", time += 200);
        EXPECT_EQ(Log(), "TextChanged:s1;") << hides;
        PumpMessages(50);
        ScanText(View(), u"9\n", time += 200); // for the next cell there
        Log();
        EXPECT_EQ(Column("s"), "6 78 ") << hides;
    }
}

TEST_F(GridEditor, WhatIsTypedOnReachesNoFieldWhenTheGridGoes) {
    uint64_t time = 0;
    for (const char* change : {"g.Visible = 0;", "g.Delete();"}) {
        OpenGrid("FlexTextBox a;");
        Run("//.main { TextBox next { Y = 150; } Form off { Visible = 0; TextBox x { } } }");
        Load("one");
        ScanText(View(), u"12", time += 1000);
        Log();
        Do("//.main.off.x.SetFocus();"); // which nobody sees
        ScanText(View(), u"3", time += 1000);
        EXPECT_EQ(GetWindowText(Editor()), u"123");
        Do(std::string(change) + "//.main.next.SetFocus();");
        ScanText(View(), u"50", time += 300);
        Log();
        ScanText(View(), u"7", time += 1000);
        Log();
        EXPECT_EQ(GetWindowText(GetFocus()), u"7") << change;
    }
}

// While a script is busy, the user lets go of a key and types on. All that was meant for the old list, which
// is loaded anew without waiting for a pause in the typing.
TEST_F(GridEditor, KeysThatWaitGoWithTheirRow) {
    OpenGrid("FlexTextBox a;");
    Load("one\ntwo\nthree");
    uint64_t time = 1000;
    const auto typeNext = [&] { ScanText(View(), u"x", time += 120); };
    typeNext();
    Log();
    OzrContext& context = device->Context();
    {
        const OzrContext::Locked busy(context);
        // The thread that holds up the machine must not give it work itself.
        std::thread([&] {
            context.RunSource("//.main.grid { ClearRows(); InsertRow(3); RowPosition = 1; }", {});
        }).join();
        QKeyEvent release(QEvent::KeyRelease, Qt::Key_X, Qt::NoModifier);
        release.setTimestamp(time + 60);
        QCoreApplication::sendEvent(HostWidget(View()), &release);
        for (int i = 0; i < 3; i++) typeNext();
    }
    int typedOn = 0;
    for (; !device->Shell().IsIdle() && typedOn < 100; typedOn++) {
        typeNext();
        PumpMessages(50);
    }
    EXPECT_LT(typedOn, 100);
    ScanText(View(), u"\n", time += 1000);
    EXPECT_EQ(InTurn({Log(), Column("a")}), "   ");
}

TEST_F(GridEditor, FollowsItsCellAndGoesWithIt) {
    OpenGrid("FlexTextBox a; FlexLabel key;");
    Load("x,2\ny,1");
    Type(u"typed");
    Do("g.InsertRow(1, 0); g.Sort(1);");
    EXPECT_EQ(EditorPlace().top, 61);
    EXPECT_EQ(Press(VK_RETURN), "TextChanged:a2;");
    Press(f2);
    Do(R"(g.GetRow(1).a = "new";)");
    EXPECT_EQ(GetWindowText(Editor()), u"new");
    Type(u"kept");
    EXPECT_EQ(Do("g.InsertRow(20); g.SetScrollPos(9); print(g.GetScrollPos());"), "9");
    AwaitPause();
    EXPECT_EQ(Do("g.RowPosition = 0;"), "TextChanged:a1;");
    for (const char* ending : {"g.GetRow(0).a.Editable = 0;", "g.DeleteRow(1);", "g.rec.a.Delete();"}) {
        AwaitPause();
        Type(u"lost");
        ASSERT_TRUE(Editor()) << ending;
        EXPECT_EQ(Do(ending), "");
        EXPECT_FALSE(Editor()) << ending;
        EXPECT_EQ(GetFocus(), window);
        if (Value("g.GetRow(0).GetColumn(0).Editable") == "0") Do("g.RowPosition = 1;");
    }
}

TEST_F(GridEditor, ListsOfferTheirItemsAndAnUnknownValue) {
    OpenGrid(R"(FlexListBox l { ListData = "ab,a,c"; AutoCursorMove = 1; } FlexLabel x;)", focusLog);
    Load("other\nc\nc\nc\nc");
    Tap(95, RowY(0));
    EXPECT_EQ(ListBox_GetCount(Editor()), 4);
    Do(R"(g.GetRow(0).l = "a";)");
    EXPECT_EQ(ListBox_GetCount(Editor()), 3);
    EXPECT_EQ(ListBox_GetCurSel(Editor()), 1);
    EXPECT_EQ(InTurn({Press(VK_DOWN), Press(VK_ESCAPE), Press(VK_F4), Press(VK_UP), Press(VK_RETURN)}),
              "SelectChanged:l0;");
    EXPECT_EQ(Cursor(), "0 1");
    Do("g.InsertRow(9, 5);");
    Tap(95, RowY(0));
    WheelAt(Editor(), 5, 3, -1);
    EXPECT_TRUE(Editor());
    EXPECT_EQ(InTurn({Press(VK_ESCAPE), Value("g.GetScrollPos()")}), "0");
    Tap(95, RowY(4));
    EXPECT_EQ(EditorPlace().bottom, 120);
    ClickAt(Editor(), 5, 3);
    EXPECT_EQ(Log(), "SelectChanged:l4;");
    Press(VK_SPACE);
    Do(R"(g.rec.l.ListData = "z";)");
    EXPECT_FALSE(Editor());
    EXPECT_EQ(Column("l").substr(0, 12), "ab c c c ab ");
}

TEST(ListData, IsSplitAtCommasOutsideQuotes) {
    using Items = std::vector<std::string>;
    EXPECT_EQ(SplitListData(R"(a,"b,c",d\,e)"), (Items{"a", "b,c", "d,e"}));
    EXPECT_EQ(SplitListData(R"("q""\"",,x\y,"end" ,lost)"), (Items{"q\"\"", "", "x\\y", "end"}));
    EXPECT_EQ(SplitListData("\x95\x5C,b"), (Items{"\x95\x5C", "b"}));
}

} // namespace
