// The grid under a person's hands: cursor, scrolling, clicks, buttons and folding.
#include "platform/ui/controls/scrollbar.h"
#include "tests/flexview/grid_fixture.h"

namespace {

using namespace plat;
using GridInput = GridTest;

TEST_F(GridInput, CursorMoveDecidesWhereKeysLead) {
    OpenGrid("FlexLabel a; FlexTextBox b; FlexButton c;");
    Do("g.InsertRow(3);");
    struct Case {
        const char* mode;
        int column, key;
        bool shift;
        const char* expected;
    };
    const Case cases[] = {
        {"0", 2, VK_RIGHT, false, "1 2"},
        {"$LINEFEED", 2, VK_RIGHT, false, "2 0"},
        {"$LINEFEED + $INPUTITEM", 2, VK_RIGHT, false, "2 1"},
        {"$LINEFEED + $INPUTITEM", 1, VK_LEFT, false, "0 2"},
        {"0", 1, VK_RETURN, false, "1 1"},
        {"$ENTER", 1, VK_RETURN, false, "1 2"},
        {"$ENTER", 1, VK_RETURN, true, "1 0"},
        {"$ENTER + $LINEUP", 1, VK_RETURN, false, "2 1"},
        {"$ENTER + $LINEUP", 1, VK_RETURN, true, "1 1"},
        {"0", 1, VK_UP, true, "1 1"},
    };
    for (const auto& [mode, column, key, shift, expected] : cases) {
        Do("g.CursorMove = " + std::string(mode) +
           "; g.RowPosition = 1; g.ColumnPosition = " + std::to_string(column) + ";");
        Press(key, shift);
        EXPECT_EQ(Cursor(), expected) << mode << ' ' << key;
    }
}

TEST_F(GridInput, AnEntryLeadsOnToTheNextGroup) {
    OpenGrid("FlexTreeHeader h; FlexLabel a; FlexTextBox b { AutoCursorMove = 1; }");
    for (const std::string way : {"$LINEFEED", "$LINEUP"}) {
        Load("x,1,\ny,2,\ny,3,");
        Do("g.CursorMove = $INPUTITEM + $ENTER + " + way + "; g.RowPosition = 0; g.ColumnPosition = 1;");
        for (const char16_t* typed : {u"4", u"5", u"6"}) {
            TypeText(device->Shell().View(), typed);
            Press(VK_RETURN);
        }
        EXPECT_EQ(Column("b"), "4 5 6 ") << way;

        Load("x,1,\ny,2,"); // with the last group folded
        Do("g.RowPosition = 0; g.ColumnPosition = 1;");
        for (const int key : {VK_DOWN, VK_LEFT, VK_UP}) Press(key);
        for (const char16_t* typed : {u"7", u"8"}) {
            TypeText(device->Shell().View(), typed);
            Press(VK_RETURN);
        }
        EXPECT_EQ(Column("b"), "7  ") << way;
    }
}

TEST_F(GridInput, NoKeyReachesAColumnWithoutAWidth) {
    OpenGrid(
        "FlexTextBox key { Width = 0; } FlexTextBox a { Width = 50; AutoCursorMove = 1; }"
        "FlexRowSet set { Width = 0; FlexTextBox inside; } FlexCheckButton tick { Width = 0; } FlexLabel b;",
        "CursorMove = $LINEFEED;");
    Load("k,1,i,,x\nk,2,i,,y");
    EXPECT_EQ(Cursor(), "0 1");
    Press(VK_RIGHT);
    EXPECT_EQ(Cursor(), "0 4");
    Press(VK_RIGHT);
    EXPECT_EQ(Cursor(), "1 1");
    Type(u"77");
    EXPECT_EQ(InTurn({Press(VK_RETURN), Cursor()}), "TextChanged:a1;1 4");
    Do("g.ColumnPosition = 0;");
    Type(u"99");
    EXPECT_EQ(InTurn({Press(VK_DELETE), Press(VK_RETURN), Column("key"), Cursor()}), "k k 1 0");

    Do("g.ClearRows(); g.CursorMove = $INPUTITEM; g.InsertRow(2); g.rec.a.Width = 0;");
    EXPECT_EQ(Cursor(), "0 1");
    Press(VK_RIGHT); // no column that shows takes input
    EXPECT_EQ(Cursor(), "0 4");
}

TEST_F(GridInput, ClicksReachTheirItemOnceWithTheirRow) {
    OpenGrid("FlexHeader h { Width = 40; } FlexLabel a; FlexCheckButton c { Selected = 0; }");
    Do("g.InsertRow(3);");
    EXPECT_EQ(Tap(60, RowY(2)), "Clicked:a2;");
    EXPECT_EQ(Tap(150, RowY(1), 2), "RClicked:c1;");
    EXPECT_EQ(Tap(10, RowY(0)), "Clicked:h0;");
    EXPECT_EQ(Cursor(), "0 1");
    EXPECT_EQ(InTurn({Tap(170, RowY(1)), Tap(145, RowY(2)), Press(VK_SPACE, true)}), "CheckChanged:c2;");
    EXPECT_EQ(InTurn({Press(VK_UP), Press(VK_SPACE)}), "CheckChanged:c1;");
    EXPECT_EQ(Column("c.Selected"), "0 1 1 ");
    EXPECT_EQ(InTurn({Tap(60, 10), Tap(10, 10, 2), Tap(60, RowY(4))}), "TitleLClicked:a;TitleRClicked:h;");
    DoubleClickAt(window, 60, RowY(1));
    EXPECT_EQ(Log(), "Clicked:a1;DoubleClicked:a1;");
    Do("g.InsertRow(1, 0);"); // puts another row below the finger
    QueueClickAt(window, 60, RowY(1), 1, true);
    EXPECT_EQ(Log(), "");
    Do("g.ShowTitle = 0;");
    EXPECT_EQ(Tap(60, 10), "Clicked:a0;");
}

TEST_F(GridInput, ADoubleClickCountsAlsoWhenItsClickLoadsTheListAnew) {
    OpenGrid(
        "FlexLabel a { function OnClicked(e) { //.main.grid.ClearRows(); //.main.grid.InsertRow(3); } }");
    Do("g.InsertRow(3);");
    Tap(60, RowY(1));
    QueueClickAt(window, 60, RowY(1), 1, true);
    EXPECT_EQ(Log(), "DoubleClicked:a1;");
}

TEST_F(GridInput, AButtonIsPushedWhenLetGoInsideIt) {
    OpenGrid("FlexButton b;");
    Do("g.InsertRow(3); g.GetRow(2).b.Active = 0;");
    const auto drag = [&](int toRow, const char* meanwhile) {
        PressMouseAt(window, 50, RowY(1));
        MoveMouseTo(window, 250, RowY(1), true);
        std::string log = InTurn({Log(), Do(meanwhile)});
        MoveMouseTo(window, 50, RowY(toRow), true);
        ReleaseMouseAt(window, 50, RowY(toRow));
        return log + Log();
    };
    EXPECT_EQ(drag(1, ""), "Pushed:b1;");
    EXPECT_EQ(drag(0, ""), "");
    EXPECT_EQ(Press(VK_SPACE), "Pushed:b1;");
    EXPECT_EQ(InTurn({Tap(50, RowY(2)), Press(VK_SPACE)}), "");
    EXPECT_EQ(drag(1, "g.DeleteRow(1);"), "");
    EXPECT_FALSE(GetCapture());
}

// Each tap counts, but not for the row that has moved up below the pointer.
TEST_F(GridInput, QuickTapsOnAButtonMeetTheRowTheyWereMeantFor) {
    OpenGrid("FlexButton add { function OnPushed(e) { e.row.n = e.row.n + 1; } }"
             "FlexButton remove { function OnPushed(e) { //.main.grid.DeleteRow(e.row.Position); } }"
             "FlexLabel n;");
    Load("+,-,1\n+,-,2\n+,-,3");
    for (const int x : {50, 50, 150}) DoubleClickAt(window, x, RowY(0));
    EXPECT_EQ(InTurn({Log(), Column("n")}), "2 3 ");
}

TEST_F(GridInput, TapsCountAlsoOnTheLowestRowThatShowsInPart) {
    OpenGrid("FlexLabel a; FlexButton b;", "Height = 110;");
    Do("g.InsertRow(9);");
    const std::pair<int, const char*> cells[] = {{150, "Pushed:b4;Pushed:b4;"},
                                                 {50, "Clicked:a4;DoubleClicked:a4;"}};
    for (const auto& [x, expected] : cells) {
        for (const bool isSecond : {false, true}) {
            QueueClickAt(window, x, 102, 1, isSecond);
            ASSERT_TRUE(plat::Settle());
        }
        EXPECT_EQ(Log(), expected);
    }
    EXPECT_EQ(Value("g.GetScrollPos()"), "1");
}

TEST_F(GridInput, ATapThatEndsAnEntryChoosesItsRowBeforeTheHandlerSorts) {
    OpenGrid(R"(FlexHeader key; FlexTextBox s { function OnTextChanged(e) { //.main.grid.Sort(0, "d"); } })");
    Load("a,\nb,\nc,\nd,");
    Tap(150, RowY(0));
    TypeText(device->Shell().View(), u"1");
    Tap(150, RowY(2));
    TypeText(device->Shell().View(), u"2");
    Press(VK_RETURN);
    EXPECT_EQ(Column("key") + Column("s"), "d c b a  2  1 ");
}

TEST_F(GridInput, ACountFollowsTheScannedRowThatATimerSorts) {
    OpenSource(R"(Form main {
        TextBox code { Y = 200; Height = 20; Width = 90; function OnTouch() {
            //.main.grid.RowPosition = 0; //.main.grid.SetFocus(); //.main.SetTimer(0.1); } }
        FlexView grid { Width = 300; Height = 120; FlexRecord rec { FlexHeader key; FlexTextBox n {
            function OnTextChanged(e) { ^.^.RowPosition = 0; //.main.SetTimer(0.1); } } } }
        function OnTimer() { SetTimer(0); grid.Sort(0, grid.GetRow(0).key == "a" ? "d" : ""); print("sorted"); } })");
    window = Find("root.main.grid").GetWindowHandle();
    Load("a,\nb,\nc,");
    Do("//.main.code.SetFocus();");
    for (const char16_t* typed : {u"a", u"7", u"8"}) { // behind the count, the next row is wanted
        TypeText(device->Shell().View(), typed);
        for (std::string log = Press(VK_RETURN); log.empty();) log = Log();
    }
    EXPECT_EQ(Column("key") + Column("n"), "c b a 8  7 ");
}

TEST_F(GridInput, ACountBehindTheUsersOwnSortGoesToTheScannedArticleOrElseToTheTop) {
    OpenSource(R"(Form main {
        TextBox code { Y = 200; Height = 20; Width = 90; function OnTouch() {
            //.main.grid.RowPosition = Val(Value); //.main.grid.SetFocus(); } }
        FlexView grid { Width = 300; Height = 120; FlexRecord rec { FlexHeader key; FlexTextBox n; }
            function OnTitleLClicked() { Sort(0, "d"); } } })");
    window = Find("root.main.grid").GetWindowHandle();
    for (const bool scans : {true, false}) {
        Load("a,\nb,\nc,");
        Do(scans ? "//.main.code.SetFocus();" : "g.SetFocus();");
        if (scans) TypeText(device->Shell().View(), u"0");
        Press(VK_RETURN);
        Tap(50, 10);
        TypeText(device->Shell().View(), u"5");
        Press(VK_RETURN);
        EXPECT_EQ(Column("n"), scans ? "  5 " : "5   ");
    }
}

TEST_F(GridInput, ACountBehindTheUsersOwnChangeGoesToTheRowThatHasComeBelowTheCursor) {
    const std::pair<std::string, const char*> cases[] = {{"ClearRows(); InsertRow(3);", "5   "},
                                                         {"DeleteRow(1);", " 5 "}};
    for (const auto& [does, booked] : cases) {
        OpenSource("Form main { FlexView grid { Width = 300; Height = 120; FlexRecord rec { FlexHeader key;"
                   "FlexTextBox n; } function OnTitleLClicked() { " +
                   does + " } } }");
        window = Find("root.main.grid").GetWindowHandle();
        Load("a,\nb,\nc,");
        Tap(150, RowY(1));
        Tap(50, 10);
        TypeText(device->Shell().View(), u"5");
        Press(VK_RETURN);
        EXPECT_EQ(Column("n"), booked);
    }
}

TEST_F(GridInput, TheFirstRowIsTheNextOneWhereATimerSortsTheFinishedOneToTheEnd) {
    OpenSource(R"(Form main {
        FlexView grid { Width = 300; Height = 120; CursorMove = $ENTER + $LINEUP; FlexRecord rec { FlexHeader key;
            FlexTextBox n { AutoCursorMove = 1; function OnTextChanged(e) {
                e.row.key = "z" + e.row.key; ^.^.RowPosition = 0; //.main.SetTimer(0.1); } } } }
        function OnTimer() { SetTimer(0); grid.Sort(0); print("sorted"); } })");
    window = Find("root.main.grid").GetWindowHandle();
    Load("a,\nb,\nc,");
    Tap(150, RowY(0));
    for (const char16_t* typed : {u"1", u"2", u"3"}) {
        TypeText(device->Shell().View(), typed);
        for (std::string log = Press(VK_RETURN); log.empty();) log = Log();
    }
    EXPECT_EQ(Column("n"), "1 2 3 ");
}

// A form with an answer, which puts the finished rows to the end, and with an ear for codes.
class GridInForm : public GridTest {
protected:
    void SetUp() override {
        OpenSource(R"(Form main { String choosesRow = "";
            FlexView grid { Width = 300; Height = 120; FlexRecord rec { FlexHeader key;
                FlexTextBox n { Width = 50; } FlexCheckButton c { Width = 50; }
                FlexTextBox s { function OnTextChanged(e) { e.row.key = "z"; //.main.SetTimer(0.1);
                    if (//.main.choosesRow == "yes") //.main.grid.RowPosition = e.row.Position; } } } }
            function OnTimer() { SetTimer(0); grid.Sort(0); print("sorted"); }
            function OnKeyDown(e) { print(e.Key); } })");
        window = Find("root.main.grid").GetWindowHandle();
        Load("a,1,,\nb,2,,\nc,3,,");
    }
};

TEST_F(GridInForm, NoEntryOverwritesTheLastOneWhoseAnswerHasSortedTheRows) {
    for (const char* choosesRow : {"no", "yes"}) {
        Do("//.main.choosesRow = \"" + std::string(choosesRow) + "\"; while (g.RowCount) g.DeleteRow(0);");
        Load("a,1,,\nb,2,,\nc,3,,");
        Tap(250, RowY(0));
        for (const char16_t* typed : {u"1", u"2"}) {
            TypeText(device->Shell().View(), typed);
            for (std::string log = Press(VK_RETURN); log.empty();) log = Log();
        }
        EXPECT_EQ(Column("s"), " 2 1 ") << choosesRow;
    }
}

TEST_F(GridInForm, TheFormHearsCodesAlsoWhenTheRowOfATickHasGone) {
    const std::string mode = "$INPUTITEM + $ENTER";
    Do("g.rec.n.Editable = $FALSE;");
    for (const int x : {155, 120}) { // or that of a text which nobody can change
        for (const char* emptied : {"", "while (g.RowCount) g.DeleteRow(0);"}) {
            Do("g.CursorMove = " + (x == 155 ? mode : "0") + ";");
            Tap(x, RowY(1));
            Do(emptied);
            Load("a,1,,\nb,2,,");
            EXPECT_EQ(Press('7'), "7") << x << emptied;
            for (const char16_t* typed : {u" ", u"8", u"9"}) {
                TypeText(device->Shell().View(), typed);
                Press(VK_RETURN);
            }
            EXPECT_EQ(Column("n") + Column("s"), "1 2   ") << x << emptied;
        }
    }
}

TEST_F(GridInput, SpacePressesNoOtherRowsButtonWhenATimerDeletesTheCursors) {
    OpenGrid("FlexHeader key; FlexButton b { Value = \"x\"; function OnPushed(e) { print(e.row.key); } }");
    Load("a,\nb,\nc,\nd,\ne,\nf,");
    Tap(150, RowY(0));
    Press(VK_DOWN);
    Do("g.DeleteRow(1);");
    EXPECT_EQ(Press(VK_SPACE), "");
    Press(VK_UP);
    Press(VK_DOWN);
    for (const char* pressed : {"c", "d"}) { // down the rows, each of which a late answer deletes
        EXPECT_EQ(Press(VK_SPACE), pressed);
        Do("g.DeleteRow(1);");
    }
    Do("g.DeleteRow(1);");
    EXPECT_EQ(Press(VK_SPACE), "");
}

TEST_F(GridInput, TheCursorStaysInSightWithAndWithoutBars) {
    OpenGrid("FlexLabel a[5];", "VScroll = $NONE; HScroll = $NONE;");
    Do("g.InsertRow(100000); g.RowPosition = 99990;");
    EXPECT_EQ(Value("g.GetScrollPos()"), "99986");
    for (int i = 0; i < 12; i++) Press(i < 4 ? VK_RIGHT : VK_DOWN);
    EXPECT_EQ(Value("g.GetScrollPos()"), "99994");
    Tap(290, RowY(0));
    EXPECT_EQ(Cursor(), "99994 4");
    EXPECT_EQ(Do("g.SetScrollPos(50); print(g.GetScrollPos());"), "50");
    Do("g.GetRow(3).GetColumn(0).Value = 1;");
    EXPECT_EQ(Value("g.GetScrollPos()"), "50");
    Do("g.SetScrollPos(99999);");
    EXPECT_EQ(Value("g.GetScrollPos()"), "99995");
}

TEST_F(GridInput, RowsThatComeOrGoLeaveThoseThatTheUserHasScrolledTo) {
    OpenGrid("FlexLabel a;");
    Do("g.InsertRow(100);");
    const auto top = [&](const std::string& script) { return Do(script), Value("g.GetScrollPos()"); };
    EXPECT_EQ(top("g.SetScrollPos(50);"), "50");
    EXPECT_EQ(InTurn({top("g.InsertRow();"), top("g.InsertRow(2, 0);"), top("g.DeleteRow(1);")}), "505251");
    EXPECT_EQ(Cursor(), "1 0");
    EXPECT_EQ(top("g.RowPosition = 2; g.InsertRow(9, 0);"), "11"); // the cursor takes the view along
    EXPECT_EQ(InTurn({top("g.InsertRow(5, 0);"), Cursor()}), "1616 0");
    EXPECT_EQ(top("g.SetScrollPos(50);"), "50");
    EXPECT_EQ(top("g.DeleteRow(3); g.DeleteRow(3); g.DeleteRow(48);"), "48"); // the last was the top row
    Do("g.RowPosition = g.RowCount - 1;");
    EXPECT_EQ(InTurn({top("g.SetScrollPos(20);"), top("g.DeleteRow(g.RowCount - 1);")}), "2020");
}

TEST_F(GridInput, BarsWheelAndPagesScrollWithoutTheCursor) {
    OpenGrid("FlexHeader h { Width = 50; } FlexLabel a; FlexLabel b; FlexLabel c;");
    Do("g.InsertRow(100000);");
    const auto scroll = [&](UINT bar, int code, int position = 0) {
        const OzrContext::Locked locked(device->Context());
        SendMessage(window, bar, MAKEWPARAM(code, position));
        return grid->GetScrollPos();
    };
    WheelAt(window, 50, 50, -2);
    Log();
    EXPECT_EQ(scroll(WM_VSCROLL, SB_LINEUP), 5);
    EXPECT_EQ(scroll(WM_VSCROLL, SB_PAGEDOWN), 9);
    EXPECT_EQ(scroll(WM_VSCROLL, SB_THUMBTRACK, 15000), 50000);
    EXPECT_EQ(scroll(WM_VSCROLL, SB_THUMBTRACK, 29999), 99996);
    EXPECT_EQ(scroll(WM_VSCROLL, SB_TOP), 0);
    scroll(WM_HSCROLL, SB_BOTTOM);
    EXPECT_EQ(Cursor(), "0 0");
    EXPECT_EQ(InTurn({Tap(40, 10), Tap(90, 10)}), "TitleLClicked:h;TitleLClicked:b;");
    Do("g.ClearRows();");
    EXPECT_FALSE(GetStyle(window) & WS_VSCROLL);
}

TEST_F(GridInput, OnlyResizableBordersAreDragged) {
    OpenGrid("FlexLabel a { TitleResize = $TRUE; } FlexLabel b;");
    const auto drag = [&](int from, int to) {
        PressMouseAt(window, from, 10);
        Log();
        MoveMouseTo(window, to, 10, true);
        ReleaseMouseAt(window, to, 10);
        Log();
        return Value("g.rec.a.Width, g.rec.b.Width");
    };
    EXPECT_EQ(drag(99, 60), "60 100");
    EXPECT_EQ(drag(159, 200), "60 100");
    EXPECT_EQ(drag(61, -5), "60 100");
    EXPECT_EQ(drag(60, 5000), "3200 100");
}

TEST_F(GridInput, GroupsFoldOnTheirOwnHeaderAndOpenForTheCursor) {
    OpenGrid("FlexHeader no { Width = 20; Numbered = $TRUE; } FlexTreeHeader t { Width = 20; } FlexLabel a;");
    Load("1,A,x\n2,A,y\n3,B,z");
    EXPECT_EQ(Tap(100, 20 + 18 + 30), "Clicked:a1;");
    EXPECT_EQ(Tap(28, 28), "");
    EXPECT_EQ(Tap(100, 45), "Clicked:t2;");
    Press(VK_UP);
    Press(VK_RIGHT);
    Press(VK_DOWN);
    EXPECT_EQ(Cursor(), "0 0");
    Press(VK_UP);
    Press(VK_LEFT);
    Do("g.GetRow(2).t = \"C\";");
    Press(VK_DOWN);
    EXPECT_EQ(Cursor(), "2 0");
    Do("g.RowPosition = 1;");
    EXPECT_EQ(Tap(100, 45), "Clicked:a0;");
}

TEST_F(GridInput, AGroupsLineKeepsTheCursorAndStaysFolded) {
    const std::pair<const char*, int> cases[] = {{"g.InsertRow(1, 0).t = \"B\";", 5},
                                                 {"g.InsertRow(1, 0).t = \"A\";", 3},
                                                 {"g.Sort(1, \"d\");", 3},
                                                 {"g.DeleteRow(0);", 3}};
    for (const auto& [change, lines] : cases) {
        OpenGrid("FlexTreeHeader t { Width = 20; } FlexTextBox a;");
        Load("A,1\nA,2\nB,3");
        Tap(100, 28);
        Press(VK_LEFT);
        Do(change);
        TypeText(device->Shell().View(), u"7");
        Press(VK_RETURN);
        EXPECT_EQ(Value("g.GetRow(g.RowPosition).t"), "A") << change;
        EXPECT_EQ(Column("a").find('7'), std::string::npos) << change;
        Press(VK_LEFT);
        EXPECT_EQ(grid->Lines().Count(), lines) << change;
    }
    Do("g.InsertRow(50); g.RowPosition = 50;");
    Do("g.RowPosition = 0;"); // shows the group's line, too
    EXPECT_EQ(grid->Scrolling().TopLine(), 0);
}

TEST_F(GridInput, OnlyRootsFold) {
    OpenGrid("FlexIndentLabel n;");
    Load("a,\nb,a\nc,b\nd,", "n.Key, n.ParentKey");
    EXPECT_EQ(InTurn({Tap(5, RowY(1)), Tap(5, RowY(3)), Tap(5, RowY(0))}), "Clicked:n1;");
    EXPECT_EQ(Column("n.Folding"), "1 0 0 0 ");
    Press(VK_DOWN);
    EXPECT_EQ(Cursor(), "3 0");
    Do("g.GetRow(0).n.Folding = 0;");
    EXPECT_EQ(Tap(50, RowY(2)), "Clicked:n2;");
}

TEST_F(GridInput, AFoldedRootTakesTheCursorButOpensForAScriptThatWantsTheRow) {
    OpenGrid("FlexIndentLabel n; FlexTextBox s;",
             "Number tells = 0; function OnCursorMoved(e) { if (tells) print(e.row.Position, \"\"); }");
    const std::string collapseAll = "for (var r = g.GetRow(); !r.End; r.MoveNext()) r.n.Folding = $TRUE;";
    struct Case {
        int cursor;
        std::string change;
        const char *moved, *after, *folding;
    };
    const Case cases[] = {
        {2, collapseAll, "0 ", "0 1", "1 1 1 1 1 1 "},
        {2, collapseAll + "g.ColumnPosition = 0;", "0 ", "0 0", "1 1 1 1 1 1 "},
        {2, collapseAll + "g.RowPosition = 4;", "4 ", "4 1", "1 1 1 0 1 1 "},
        {2, collapseAll + "g.RowPosition = 2;", "", "2 1", "0 1 1 1 1 1 "},
        {5, collapseAll + "g.DeleteRow(5);", "3 ", "3 1", "1 1 1 1 1 "},
        {1, "g.GetRow(3).n.Folding = $TRUE; g.Sort(1);", "", "4 1", "0 0 1 0 0 0 "},
        {2, "g.GetRow(3).n.Folding = $TRUE; g.IndentSort(1);", "", "5 1", "0 1 0 0 0 0 "},
        {3, "g.GetRow(0).n.Folding = $TRUE; g.GetRow(3).n.ParentKey = \"a\";", "0 ", "0 1", "1 0 0 0 0 0 "},
    };
    for (const auto& [cursor, change, moved, after, folding] : cases) {
        Do("g.tells = 0;");
        Load("a,,6\nb,a,5\nc,b,4\nd,,3\ne,d,2\nf,,1", "n.Key, n.ParentKey, s");
        Do("g.RowPosition = " + std::to_string(cursor) + "; g.ColumnPosition = 1;");
        EXPECT_EQ(Do("g.tells = 1;" + change), moved) << change;
        EXPECT_EQ(Cursor(), after) << change;
        EXPECT_EQ(Column("n.Folding"), folding) << change;
    }
}

TEST_F(GridInput, AKeyOfACellBringsItIntoSight) {
    OpenGrid("FlexCheckButton c { Selected = 0; } FlexTextBox s;");
    Do("g.InsertRow(100); g.GetRow(0).s = \"text\";");
    const auto scrolledAfter = [&](int column, int key) {
        Do("g.ColumnPosition = " + std::to_string(column) + "; g.SetScrollPos(50);");
        Press(key);
        return Value("g.GetScrollPos()");
    };
    EXPECT_EQ(InTurn({scrolledAfter(0, VK_SPACE), scrolledAfter(1, VK_DELETE)}), "00");
    EXPECT_EQ(Value("g.GetRow().c.Selected, \"[\" + g.GetRow().s + \"]\""), "1 []");
    EXPECT_EQ(scrolledAfter(0, VK_DELETE), "50");
}

// What a timer does between the tap and the first key.
TEST_F(GridInput, WhatIsTypedGoesToTheRowThatTheUserHasChosenOrNowhere) {
    OpenGrid("FlexHeader key; FlexTextBox s;");
    const std::string reload = "var d = csv {\nx,\na,\nb,\nc,\n}; g << d;";
    const struct {
        std::string change;
        const char* booked;
    } cases[] = {
        {"g.Sort(0, \"d\");", "b82"},
        {"g.RowPosition = 2; g.Sort(0, \"d\");", "c82"},
        {"g.InsertRow(1, 0); g.DeleteRow(1);", "b82"},
        {"g.DeleteRow(1);", ""},
        {"g.ClearRows(); g.InsertRow(3).key = \"x\";", ""},
        {reload, ""},
        {reload + "g.RowPosition = 2;", "b82"},
        {reload + "g.SetFocus();", "x82"},
    };
    const auto booked = [&] {
        return Do("for (var r = g.GetRow(); !r.End; r.MoveNext()) if (r.s != \"\") print(r.key + r.s);");
    };
    for (const auto& [change, expected] : cases) {
        Load("a,\nb,\nc,");
        Tap(150, RowY(1));
        Do(change);
        TypeText(device->Shell().View(), u"82");
        Press(VK_RETURN);
        EXPECT_EQ(booked(), expected) << change;
    }
    // An entry is ended: what comes next is for the row that takes its place.
    Load("a,\nb,\nc,");
    Tap(150, RowY(0));
    for (const char16_t* typed : {u"1", u"2"}) {
        TypeText(device->Shell().View(), typed);
        Press(VK_RETURN);
        Do("g.Sort(0, \"d\");");
    }
    EXPECT_EQ(booked(), "c2a1");
    // Lists are loaded anew while somebody scans, and he does not look.
    Load("a,\nb,\nc,");
    Tap(150, RowY(1));
    uint64_t time = 10000;
    for (const char* expected : {"", "x22", "x22"}) {
        Do(reload);
        ScanText(device->Shell().View(), u"22\n", time += 1000);
        Log();
        EXPECT_EQ(booked(), expected);
    }
    // His own entry can take its row away.
    OpenGrid("FlexHeader key; FlexTextBox s { function OnTextChanged(e) {"
             "if (e.row.s == \"0\") { //.main.grid.DeleteRow(e.row.Position); //.main.grid.Sort(0); } } }");
    Load("b,\nc,\nd,\na,");
    Tap(150, RowY(1));
    for (const char16_t* typed : {u"0", u"82"}) {
        TypeText(device->Shell().View(), typed);
        Press(VK_RETURN);
    }
    EXPECT_EQ(booked(), "d82");
    // A new list begins above, by however many columns it is sorted.
    OpenGrid("FlexHeader key; FlexTextBox s;");
    Do("var d = csv {\nb,\nc,\na,\n}; g << d; g.Sort(0, \"d\"); g.Sort(0); g.SetFocus();");
    TypeText(device->Shell().View(), u"82");
    Press(VK_RETURN);
    EXPECT_EQ(booked(), "a82");
}

TEST_F(GridInput, NoOtherRowTakesWhatIsTypedWhenTheOneHasGoneToWhichEnterHasLed) {
    OpenGrid("FlexHeader key; FlexTextBox s { AutoCursorMove = $TRUE; }", "CursorMove = $ENTER + $LINEUP;");
    const struct {
        int row;
        const char *change, *booked;
    } cases[] = {
        {0, "g.Sort(0, \"d\");", "b2a1"}, {0, "g.DeleteRow(1);", "a1"},
        {0, "g.DeleteRow(2);", "a1b2"},   {0, "g.ClearRows(); g.InsertRow(2).key = \"x\";", ""},
        {2, "g.Sort(0, \"d\");", "c1a2"}, // it led nowhere: the next one is for the last place
    };
    for (const auto& [row, change, booked] : cases) {
        Load("a,\nb,\nc,");
        Tap(150, RowY(row));
        for (const char16_t* typed : {u"1", u"2"}) {
            TypeText(device->Shell().View(), typed);
            Press(VK_RETURN);
            if (*typed == u'1') Do(change);
        }
        EXPECT_EQ(Do("for (var r = g.GetRow(); !r.End; r.MoveNext()) if (r.s != \"\") print(r.key + r.s);"),
                  booked)
            << change;
    }
}

} // namespace
