#include "tests/display/busy_form.h"

#include "platform/ui/window/rhythm.h"

#include <QInputMethodEvent>
#include <QTimer>
#include <map>
#include <random>
#include <string>
#include <vector>

namespace {

// One row of what comes while a script is long at work, and of what that does in the end.
struct Case {
    const char *start, *typed, *then, *booked;
};
// In "typed", letters come by hand, and those between brackets as a code. P taps the page, L a label that
// does nothing, C one that answers (D twice), R another row, G a button of the grid, I a line of the list, J
// the next one, T the other tab, B a button, K one of a keypad, M an arrow, A the field a; v is an arrow, f a
// function key, _ a pause, and + lets the next code follow at once.
class LateKeysTest : public BusyFormTest {
protected:
    void Play(const std::string& typed);
    void TapOn(char what);
    void OpenWith(const std::string& handler);
    void PlayBeside(const std::string& work, const std::string& typed);
    void Check(const Case& each);

    std::string handler = "", entry = "5\r"; // of the user's own
    int stamp_ = 0;
    std::map<std::string, plat::HWND> windows_; // which nobody can ask for while a script is at work
};

constexpr char form[] = R"(Form main { Width = 400; Height = 400; String log = "";
    function Fill() { var i; for (i = 0; i < 4; i++) t.one.grid.InsertRow(1, i).key = Str(i); }
    Number looks = 0;
    function OnTimer() { SetTimer(0); looks = looks + 1; if (looks == 1) SetTimer(0.1); else Lead(); }
    function Lead() { print(1); t.one.grid.RowPosition = 2; }
    function Scanned(field) { log = log + field.Value + ";"; field.Value = ""; }
    TabFrame t { Width = 400; Height = 180;
        TabForm one { FlexView grid { Width = 200; Height = 120; FlexRecord rec { FlexLabel key { Width = 50; }
            FlexTextBox n { Width = 50; function OnTextChanged(e) { //.main.log = //.main.log + e.row.key + "=" + e.row.n + ";"; HANDLER } }
            FlexButton more { Width = 50; Value = "+"; function OnPushed() { //.main.log = //.main.log + "+;"; } } } }
            TextBox code { X = 210; Width = 80; Height = 20; NextTabKey = $ENTER; AutoTabFocus = $FALSE;
                function OnTouch() { //.main.Scanned(this); HANDLER } } }
        TabForm two { }
    }
    EditBox text { Y = 190; Width = 100; Height = 60; }
    ListBox list { X = 110; Y = 190; Width = 80; Height = 60; ListItem i[9] { function OnTouch() { //.main.log = //.main.log + Title + ";"; } } }
    TextBox a { Y = 260; Width = 80; Height = 20; }
    Button pay { Y = 290; Width = 80; Height = 20; function OnTouch() { ^.log = ^.log + "paid;"; HANDLER } }
    Button five { X = 180; Y = 290; Width = 80; Height = 20; Title = "5"; function OnTouch() { ^.log = ^.log + "5;"; } }
    Button more { X = 270; Y = 290; Width = 80; Height = 20; Title = ">"; function OnTouch() { ^.log = ^.log + ">;"; } }
    Button take { X = 90; Y = 290; Width = 80; Height = 20; AltKey = $F05; function OnTouch() { ^.log = ^.log + "F5 " + ^.a.Value + ";"; } }
    TextBox ware { X = 90; Y = 260; Width = 80; Height = 20; NextTabKey = $ENTER; AutoTabFocus = $FALSE;
        function OnTouch() { ^.Scanned(this); ^.a.SetFocus(); } }
    Label still { Y = 320; Width = 80; Height = 20; }
    Label answers { Y = 350; Width = 80; Height = 20; function OnClicked() { ^.log = ^.log + "tapped;"; }
        function OnDoubleClicked() { ^.log = ^.log + "twice;"; } }
})";

void LateKeysTest::TapOn(char what) {
    const auto at = [&](const char* path, int x, int y) { plat::QueueClickAt(windows_.at(path), x, y); };
    switch (what) {
    case 'P': return at("", 300, 300);
    case 'L': return at("", 10, 325);
    case 'C': return at("", 10, 355);
    case 'D': return at("", 10, 355), plat::QueueClickAt(windows_.at(""), 10, 355, 1, true);
    case 'R': return at(".t.one.grid", 60, 90);
    case 'G': return at(".t.one.grid", 120, 50);
    case 'I': return at(".list", 10, 5);
    case 'J': return at(".list", 10, 20);
    case 'T': return at(".t", 60, 8);
    case 'A': return at(".a", 10, 10);
    case 'K': return at(".five", 10, 10);
    case 'M': return at(".more", 10, 10);
    default: return at(".pay", 10, 10);
    }
}

void LateKeysTest::Play(const std::string& typed) {
    for (size_t at = 0; at < typed.size(); at++) {
        const char each = typed[at];
        if (each == '[') {
            const size_t end = typed.find(']', at);
            Scan(typed.substr(at + 1, end - at - 1), static_cast<uint64_t>(stamp_ += 200));
            at = end;
        } else if (each == '_') {
            stamp_ += 1000;
        } else if (each == '+') {
            stamp_ -= 120;
        } else if (each == 'v' || each == 'f') {
            SendKey(each == 'v' ? Qt::Key_Down : Qt::Key_F5, "", static_cast<uint64_t>(stamp_ += 100), false);
        } else if (each >= 'A' && each <= 'Z') {
            TapOn(each);
        } else {
            TypeByHand(std::string(1, each), static_cast<uint64_t>(stamp_ += 100) - 100);
        }
    }
}

void LateKeysTest::OpenWith(const std::string& handler) {
    std::string source = form;
    for (size_t at; (at = source.find("HANDLER")) != std::string::npos;) source.replace(at, 7, handler);
    OpenSource(source);
    for (const std::string path : {"", ".t", ".t.one.grid", ".list", ".pay", ".five", ".more", ".a"})
        windows_[path] = Find("//.main" + path).GetWindowHandle();
}

// The work has to wait for what is played.
void LateKeysTest::PlayBeside(const std::string& work, const std::string& typed) {
    Hold();
    if (handler.empty())
        device->Context().RunSource("print(1); //.main { " + work + " }", {});
    else
        Play(entry);
    AwaitBusy();
    stamp_ += 1000;
    Play(typed);
    LetGo();
    stamp_ += 1000;
    Run("//.main.a.SetFocus();"); // ends an entry
}

void LateKeysTest::Check(const Case& each) {
    OpenWith(handler);
    Run(std::string("//.main { for (var i = 0; i < 9; i++) list.i[i].Title = Str(i); Fill(); "
                    "t.one.grid.RowPosition = 1; t.one.grid.ColumnPosition = 1; ") +
        each.start + ".SetFocus(); }");
    PlayBeside(each.then, each.typed);
    EXPECT_EQ(Ask("//.main.log"), each.booked)
        << each.start << ": " << each.typed << ", " << handler << each.then;
}

} // namespace

// What a script that nobody has asked for does to the place.
TEST_F(LateKeysTest, GoToTheirFieldAndRowOrNowhere) {
    const Case cases[] = {
        {"t.one.grid", "82\r", "", "1=82;"},
        {"t.one.grid", "82\r", "t.one.grid.Sort(0, \"d\");", "1=82;"},
        {"t.one.grid", "82\r", "t.one.grid.DeleteRow(1);", ""},
        {"t.one.grid", "R82\r", "t.one.grid.Sort(0, \"d\");", "3=82;"},
        {"t.one.grid", "R82\r", "t.one.grid.InsertRow(1, 0);", "3=82;"},
        {"t.one.grid", "R82\r", "t.one.grid.DeleteRow(3);", ""},
        {"t.one.grid", "82\r", "t.one.grid.DeleteRow(0);", "1=82;"},
        {"t.one.grid", "82\r",
         "t.one.grid.ClearRows(); Fill(); t.one.grid.RowPosition = 1; t.one.grid.ColumnPosition = 1;", ""},
        {"t.one.grid", "82\r", "t.one.grid.RowPosition = 3;", ""},
        {"t.one.grid", "82\r", "t.one.grid.RowPosition = 3; t.one.grid.SetFocus();", ""},
        {"t.one.grid", "[4711\n]", "", "1=4711;"},
        {"t.one.grid", "[4711\n]", "t.one.grid.Sort(0, \"d\");", "1=4711;"},
        {"t.one.code", "[11\n][22\n]", "t.one.grid.Sort(0, \"d\");", "11;22;"},
        {"t.one.code", "[11\n][22\n]", "t.one.grid.RowPosition = 3;", "11;22;"},
    };
    for (const Case& each : cases) Check(each);
}

TEST_F(LateKeysTest, MoveWhereTheControlDoesSoByItself) {
    const Case cases[] = {
        {"t.one.grid", "v82\r", "", "2=82;"},
        {"t.one.grid", "v82\r", "t.one.grid.RowPosition = 3;", ""},
        {"pay", "v \r", "", ""},
    };
    for (const Case& each : cases) Check(each);
    Check({"list", "vvv", "", "0;1;2;"});
    Check({"text", "a\r\rb", "", ""}); // each Enter is a line
    EXPECT_EQ(Ask("//.main.text.Value"), "a\r\n\r\nb");
}

// A timer has loaded the list anew since the user has tapped a row. Only the first code was for that.
TEST_F(LateKeysTest, GoOnBehindACodeForARowThatHasGone) {
    OpenWith("");
    Run("//.main { Fill(); t.one.grid.CursorMove = $INPUTITEM; }");
    plat::ClickAt(windows_[".t.one.grid"], 60, 90);
    Run("//.main { t.one.grid.ClearRows(); Fill(); }");
    PlayBeside("", "[11\n][22\n]");
    EXPECT_EQ(Ask("//.main.log"), "0=22;");
}

// A late answer takes the row away in which he has pressed.
TEST_F(LateKeysTest, GoOnBehindAPushedRow) {
    OpenWith("");
    Run("//.main.Fill();");
    plat::ClickAt(windows_[".t.one.grid"], 120, 50);
    PlayBeside("t.one.grid.DeleteRow(1);", "[ ]");
    EXPECT_EQ(Ask("//.main.log"), "+;+;");
}

TEST_F(LateKeysTest, OfACodeStayTogetherWhenSomebodyTaps) {
    OpenWith("");
    Run("//.main.t.one.code.SetFocus();");
    Hold();
    device->Context().RunSource("print(1);", {});
    AwaitBusy();
    Scan("47", 1000);
    TapOn('A');
    Scan("11\n", 1010);
    LetGo();
    EXPECT_EQ(Ask("//.main.log"), "4711;");
}

TEST_F(LateKeysTest, OfACodeStayTogetherWhenAFingerIsLifted) {
    OpenSource(R"(Form main { String log = ""; TextBox code { }
        Button next { Y = 120; function OnTouch() { ^.code.SetFocus(); } }
        function OnKeyDown(e) { log = log + e.Key; } })");
    const plat::HWND button = Find("//.main.next").GetWindowHandle();
    plat::PressMouseAt(button, 5, 5);
    plat::SetTestTime(1000); // stands still until the rest comes
    Scan("47", 1000);
    QTimer::singleShot(100, [this] { Scan("11\n", 1010); });
    plat::ReleaseMouseAt(button, 5, 5);
    ASSERT_TRUE(plat::Settle());
    plat::SetTestTime(0);
    EXPECT_EQ(Ask("//.main.log"), "4711RETURN");
}

// Shift only leads to a letter: it must not stand between that and the Tab whose move is under way.
TEST_F(LateKeysTest, GoOnWithACapitalBehindTab) {
    OpenSource("Form main { TextBox a { } TextBox b { Y = 30; } }");
    Run("//.main.a.SetFocus();");
    Hold();
    device->Context().RunSource("print(1); //.main.b.Width = 90;", {});
    AwaitBusy();
    TypeByHand("c\t", 1000);
    SendKey(Qt::Key_Shift, "", 1250, false);
    SendKey('M', "M", 1300, false);
    LetGo();
    EXPECT_EQ(plat::GetWindowText(Find("//.main.a").GetWindowHandle()), u"c");
    EXPECT_EQ(plat::GetWindowText(Find("//.main.b").GetWindowHandle()), u"M");
}

TEST_F(LateKeysTest, OfOneCodeFillTwoFields) {
    OpenSource(
        "Form main { TextBox a { MaxLength = 2; AutoTab = $TRUE; } TextBox b { Y = 30; } Label l { } }");
    Run("//.main.a.SetFocus();");
    Hold();
    device->Context().RunSource("print(1); //.main.l.Value = \"news\";", {});
    AwaitBusy();
    Scan("1234", 1000);
    LetGo();
    EXPECT_EQ(plat::GetWindowText(Find("//.main.a").GetWindowHandle()), u"12");
    EXPECT_EQ(plat::GetWindowText(Find("//.main.b").GetWindowHandle()), u"34");
}

TEST_F(LateKeysTest, FillFieldsThatAreAlike) {
    for (const uint64_t pause : {0, 200}) { // a slip, and quick hands
        OpenSource("Form main { TextBox a { function OnTouch() { print(1); } } TextBox b { } TextBox c { } "
                   "TextBox d { } }");
        Run("//.main.a.SetFocus();");
        Hold();
        uint64_t stamp = 1000;
        for (const char* each : {"2\t", "2\t", "2\t", "x\t"}) Scan(each, stamp += pause);
        AwaitBusy();
        LetGo();
        EXPECT_EQ(Ask("//.main.a.Value + //.main.b.Value + //.main.c.Value + //.main.d.Value"), "222x");
    }
}

// He cannot have seen yet that his tap has met nothing.
TEST_F(LateKeysTest, BehindALostTapReachNoOtherRow) {
    const std::string load = "Fill(); t.one.grid.RowPosition = 1; t.one.grid.ColumnPosition = 1; ";
    for (const char* before : {"", "R"}) { // he may have tapped that row already
        plat::SetTestTime(100'000);        // a slow machine makes no pause
        OpenWith("");
        Run("//.main { " + load + "t.one.grid.SetFocus(); }");
        Play(before);
        ASSERT_TRUE(plat::Settle());
        plat::SetTestTime(110'000);
        Hold();
        device->Context().RunSource("print(1); //.main { t.one.grid.ClearRows(); " + load + "}", {});
        AwaitBusy();
        Play("R");
        LetGo();
        Play("82\rA7"); // but the field that he taps then hears him
        ASSERT_TRUE(plat::Settle());
        plat::SetTestTime(0);
        EXPECT_EQ(Ask("//.main.log"), "") << before;
        EXPECT_EQ(plat::GetWindowText(windows_.at(".a")), u"7") << before;
    }
}

// A double click is meant for what its first tap opens.
TEST_F(LateKeysTest, BehindASecondTapReachTheFieldToWhichTheFirstHasLed) {
    for (const bool isDoubleClick : {true, false}) {
        OpenSource(
            R"(Form main { FlexView grid { Width = 200; Height = 120; FlexRecord r { FlexLabel key { Width = 50;
                function OnClicked() { print(1); //.main { grid.ClearRows(); grid.InsertRow(3); a.SetFocus(); } } } } }
            TextBox a { Y = 130; Width = 80; Height = 20; } })");
        Run("//.main.grid.InsertRow(3);");
        const plat::HWND grid = Find("//.main.grid").GetWindowHandle();
        plat::SetTestTime(100'000);
        Hold();
        plat::QueueClickAt(grid, 10, 50);
        AwaitBusy();
        plat::QueueClickAt(grid, 10, 50, 1, isDoubleClick);
        Scan("7");
        LetGo();
        Scan("8", 1000);
        EXPECT_TRUE(plat::Settle());
        plat::SetTestTime(0);
        EXPECT_EQ(plat::GetWindowText(Find("//.main.a").GetWindowHandle()), isDoubleClick ? u"78" : u"8");
    }
}

// He means the button once, and types on in the field to which that has led. A tick box he changes twice.
TEST_F(LateKeysTest, BehindADoubleClickOnAButtonReachTheFieldToWhichThatHasLed) {
    for (const std::string kind : {"Button", "ImageButton", "CheckItem"}) {
        const bool isButton = kind != "CheckItem";
        const std::string item = kind + " b { Width = 80; Height = 20; " +
                                 (isButton ? "function OnTouch() { //.main.Lead(); }" : "") + "}";
        OpenSource(
            R"(Form main { String log = ""; function Lead() { print(1); log = log + "1;"; a.SetFocus(); }
            TextBox a { Y = 130; Width = 80; Height = 20; } )" +
            (isButton ? item : "CheckBox c { Scroll = 0; function OnTouch() { ^.Lead(); } " + item + "}") +
            " }");
        const plat::HWND box = Find(isButton ? "//.main.b" : "//.main.c.b").GetWindowHandle();
        plat::SetTestTime(100'000);
        Hold();
        plat::QueueClickAt(box, 10, 10);
        AwaitBusy();
        plat::QueueClickAt(box, 10, 10, 1, true);
        Scan("7");
        LetGo();
        EXPECT_EQ(Ask("//.main.log"), isButton ? "1;" : "1;1;") << kind;
        EXPECT_EQ(plat::GetWindowText(Find("//.main.a").GetWindowHandle()), u"7") << kind;
        plat::SetTestTime(110'000);
        plat::ClickAt(box, 10, 10);
        EXPECT_TRUE(plat::Settle());
        plat::SetTestTime(0);
        printed.clear();
        EXPECT_EQ(Ask("//.main.log"), isButton ? "1;1;" : "1;1;1;") << kind;
    }
}

// That Enter has ended a text, and is no press of which the tap would be the second one.
TEST_F(LateKeysTest, BehindACorrectionPress) {
    OpenSource(
        R"(Form main { NextTabKey = $TAB; String log = ""; function OnKeyDown(e) { print(1); log = log + e.Key + ";"; }
        TextBox a { Width = 80; Height = 20; }
        Button pay { Y = 30; Width = 80; Height = 20; function OnTouch() { ^.log = ^.log + "paid;"; } } })");
    const plat::HWND pay = Find("//.main.pay").GetWindowHandle();
    int stamp = 0;
    for (const auto& [key, text] :
         {std::pair(Qt::Key_Backspace, "\b"), {Qt::Key_Delete, ""}, {Qt::Key_Space, " "}}) {
        Run("//.main { log = \"\"; a.SetFocus(); }");
        Hold();
        TypeByHand("669", stamp += 10'000);
        SendKey(key, text, stamp + 400, false);
        TypeByHand("\r", stamp + 400);
        AwaitBusy();
        plat::QueueClickAt(pay, 10, 10);
        LetGo();
        printed.clear();
        EXPECT_EQ(Ask("//.main.log"), "RETURN;paid;") << key;
    }
}

// Which an input method sends when a field is left.
TEST_F(LateKeysTest, BehindAnEmptyWordCountAsIfThereWereNone) {
    OpenSource(R"(Form main { String log = ""; TextBox a { Width = 80; Height = 20; }
        Button pay { Y = 30; Width = 80; Height = 20; function OnTouch() { print(1); ^.log = ^.log + "paid;"; } } })");
    const plat::HWND pay = Find("//.main.pay").GetWindowHandle();
    Hold();
    plat::QueueClickAt(pay, 10, 10);
    AwaitBusy();
    QInputMethodEvent empty;
    QApplication::sendEvent(plat::HostWidget(View()), &empty);
    plat::QueueClickAt(pay, 10, 10);
    LetGo();
    EXPECT_EQ(Ask("//.main.log"), "paid;");
}

// What the handler of the user's own entry does, and what that has set going.
TEST_F(LateKeysTest, FollowTheUsersOwnEntry) {
    const std::pair<const char*, Case> cases[] = {
        {"print(1); //.main.t.one.grid.RowPosition = 2;", {"t.one.grid", "[22\n]", "", "1=5;2=22;"}},
        {"print(1); //.main.t.one.grid.Sort(0, \"d\");", {"t.one.grid", "[22\n]", "", "1=5;2=22;"}},
        {"print(1); //.main.a.SetFocus();", {"t.one.code", "[22\n]", "", "5;"}},
        {"print(1); //.main.t.one.grid.RowPosition = 2; //.main.t.one.grid.SetFocus();",
         {"t.one.code", "22\r", "", "5;2=22;"}},
        {"print(1); //.main.t.one.grid.RowPosition = 2; //.main.t.one.grid.SetFocus();",
         {"t.one.code", "[22\n]", "", "5;2=22;"}},
        {"//.main.SetTimer(0.1);", {"t.one.grid", "[22\n]", "", "1=5;2=22;"}},
    };
    for (const auto& [does, each] : cases) {
        handler = does;
        Check(each);
    }
}

// A number and its function key belong together. An impatient finger presses once, but on a keypad it types.
TEST_F(LateKeysTest, PressInOrder) {
    const Case cases[] = {
        {"a", "82f", "", "F5 82;"},
        {"a", "82ff", "", "F5 82;"},
        {"a", "82\rf", "", "F5 82;"},
        {"a", "\rf", "", "F5 ;"},     // nobody hears that Enter
        {"a", "fvf", "", "F5 ;F5 ;"}, // he has moved on
        {"a", "BffB", "take.Title = \"> (F5)\";", "paid;F5 ;F5 ;paid;"},
        {"take.Title = \">\"; pay.AltKey = $ENTER; a", "f\r\r", "", "F5 ;paid;"},
        {"a", "BB", "", "paid;"},
        {"a", "BvB", "", "paid;"}, // but a button works until it is done
        {"a", "D", "", "tapped;twice;"},
        {"a", "KKBBK", "", "5;5;paid;5;"},
        {"a", "KK", "five.Title = \"5 (1)\";", "5;5;"},
        {"a", "MM", "", ">;>;"},
        {"a", "GG", "", "+;+;"},
        {"a", "BGB", "", "paid;+;"},
        {"a", "IJ", "", "0;1;"},
        {"a", "IJI", "", "0;1;0;"}, // he has changed his mind
        {"a", "J", "list.i[1].Title = \"9\";", ""},
        {"a", "B", "pay.Title = \"Order 2\";", ""}, // is another one by then
    };
    for (const Case& each : cases) Check(each);
    handler = "print(1);";
    entry = "B";
    Check({"pay", "B", "", "paid;"});
    OpenWith(handler);
    Hold();
    for (const int64_t time : {100'000, 100'200, 100'400, 101'000}) { // the work is done before the third
        plat::SetTestTime(time);
        Play("B");
        if (time == 100'000) AwaitBusy();
        if (time == 100'200) LetGo();
        EXPECT_TRUE(time < 100'200 || plat::Settle());
    }
    plat::SetTestTime(0);
    printed.clear();
    EXPECT_EQ(Ask("//.main.log"), "paid;paid;");
}

TEST_F(LateKeysTest, OfACodeThatIsReadTwiceGoToNoOtherField) {
    handler = "print(1); //.main.a.SetFocus();";
    entry = "[4711\n]";
    for (const std::string next : {"[4711\n]", "L[4711\n]", "[12\n]"}) { // nor behind a tap on nothing
        Check({"t.one.code", next.c_str(), "", "4711;"});
        EXPECT_EQ(Ask("//.main.a.Value"), next == "[12\n]" ? "12" : "") << next;
    }
    handler = "print(1);";
    Check({"t.one.code", "[4711\n]", "", "4711;4711;"}); // two pieces
    Check({"t.one.code", "A[4711\n]", "", "4711;"});     // a tap means the next field
    EXPECT_EQ(Ask("//.main.a.Value"), "4711");
    OpenSource(R"(Form main { FlexView grid { FlexRecord r { FlexLabel key { } } }
        TextBox code { NextTabKey = $ENTER; AutoTabFocus = $FALSE; function OnTouch() { print(Value); Value = ""; } }
        function OnKeyDown(e) { if (e.Key == "RETURN") { print("first "); code.SetFocus(); } } })");
    Run("//.main.grid.InsertRow(); //.main.grid.SetFocus();");
    printed.clear();
    Scan("4711\n4711\n4711\n"); // the page has taken the first one
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(printed, "first 47114711");
    OpenSource("Form main { TextBox a { MaxLength = 2; AutoTab = $TRUE; } TextBox b { Y = 30; } }");
    Scan("1212"); // one code for two fields
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(plat::GetWindowText(Find("//.main.b").GetWindowHandle()), u"12");
}

TEST_F(LateKeysTest, ArriveBeforeANotice) {
    onModal = [](QWidget* box) { box->close(); };
    Check({"t.one.code", "[11\n]", "MessageBox(\"Break\");", "11;"});
    Check({"t.one.grid", "[11\n]", "MessageBox(\"Break\");", "1=11;"});
    const std::string news = "^ { Dialog news { Form page { TextBox b { function OnTouch() "
                             "{ //.main.log = Value; } } } } }";
    Check({"t.one.code", "[11\n]", news.c_str(), "11;"});
    Check({"t.one.grid", "[11\n]", news.c_str(), ""});
}

// The pen may come down while a script works, and draw on after that.
TEST_F(LateKeysTest, LeaveNoStrokeTorn) {
    OpenSource(R"(Form main { Width = 200; Height = 200; UseMouseMove = $LEFTCLICK; String log = "";
        function OnMouseMove() { log = log + "L"; }
        Label l { Width = 100; Height = 100;
            function OnClicked() { ^.log = ^.log + "M"; }
            function OnLButtonUp() { ^.log = ^.log + "U"; } } })");
    const plat::HWND page = Find("//.main").GetWindowHandle();
    Hold();
    device->Context().RunSource("print(1);", {});
    AwaitBusy();
    QTimer::singleShot(0, [this] { LetGo(); });
    plat::PressMouseAt(page, 10, 10);
    plat::MoveMouseTo(page, 20, 20, true);
    plat::ReleaseMouseAt(page, 20, 20);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(Ask("//.main.log"), "MLU");
}
