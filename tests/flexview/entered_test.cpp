// Fields, choices and a column are bound to a record, or to each other. What the user enters in them stays
// until something that they read has another value, whatever methods run meanwhile. ENTERED_STEPS makes it
// longer.
#include "platform/base/text/codepage.h"
#include "tests/flexview/grid_fixture.h"

#include <map>
#include <random>
#include <thread>

namespace {

constexpr char source[] = R"(
Record rec { String a = "1"; String b = "2"; String c = "3"; }
Form main { Width = 400; Height = 400;
    TextBox plain { Width = 60; Height = 20; Value &= //.rec.a; }
    TextBox called { Y = 30; Width = 60; Height = 20; Value &= Trim(//.rec.b) + missing; }
    TextBox joined { Y = 60; Width = 60; Height = 20; Value &= ^.plain.Value + Str(//.rec.c); }
    CheckBox box { Y = 90; Width = 60; Height = 20; CheckItem tick { Width = 60; Height = 20; Selected &= Val(//.rec.a) > 4; } }
    ListBox list { X = 100; Width = 60; Height = 250; ListItem lines[10]; Value &= //.rec.b; }
    FlexView grid { X = 170; Width = 200; Height = 120; FlexRecord row { FlexTextBox rate { Value &= Str(//.rec.c); } } }
})";

constexpr char all[] = "//.main.plain.Value, //.main.called.Value, //.main.joined.Value,"
                       " //.main.box.tick.Selected, //.main.list.Value, g.GetRow(0).rate.Value";

// None of them changes what a binding reads.
constexpr const char* calls[] = {
    "//.MessageBox(\"?\")",   "m.MessageBox(\"?\")",       "m.SetTimer(5000)",
    "m.RemoveTimer()",        "//.SetCursor(1)",           "//.ResetCursor()",
    "//.DecideValue()",       "m.grid.SetScrollPos(0)",    "m.called.SetFocus()",
    "m.plain.MoveFocus()",    "//.rec.b = //.rec.b",       "m.list.lines.Insert()",
    "//.rec.c.concat()",      "//.rec.Append(new String)", "m.joined.SetMargins(1, 1)",
    "//.Eval(\"var x = 1;\")"};

class EnteredValues : public GridTest {
protected:
    int Below(size_t limit) { return static_cast<int>(random_() % limit); }

    // In the order in which they are read.
    void Follow(char changed) {
        if (changed == 'a') SetPlain(record_['a']), expected_["tick"] = record_['a'] > "4" ? "1" : "0";
        if (changed == 'b') expected_["called"] = expected_["list"] = record_['b'];
        if (changed == 'c')
            expected_["joined"] = expected_["plain"] + record_['c'], expected_["rate"] = record_['c'];
    }
    void SetPlain(const std::string& value) {
        if (std::exchange(expected_["plain"], value) != value) expected_["joined"] = value + record_['c'];
    }

    void Enter(const std::string& digit) {
        const plat::Text typed = plat::FromNarrow(digit);
        switch (Below(6)) {
        case 0: EnterInField("plain", typed); return SetPlain(digit);
        case 1: EnterInField("called", typed); return void(expected_["called"] = digit);
        case 2: EnterInField("joined", typed); return void(expected_["joined"] = digit);
        case 3:
            Click("root.main.box.tick");
            return void(expected_["tick"] = expected_["tick"] == "1" ? "0" : "1");
        case 4: {
            const plat::HWND list = Find("root.main.list").GetWindowHandle();
            plat::ClickAt(list, 5, (digit[0] - '0') * plat::ListBox_GetItemHeight(list) + 3);
            return void(expected_["list"] = digit);
        }
        default:
            Tap(20, RowY(0));
            Type(typed);
            Press(plat::VK_RETURN);
            expected_["rate"] = digit;
        }
    }
    void EnterInField(const std::string& name, const plat::Text& typed) {
        Run("//.main." + name + ".SetFocus();");
        Type(typed);
        Press(plat::VK_RETURN);
    }

    std::mt19937 random_{0};
    std::map<char, std::string> record_{{'a', "1"}, {'b', "2"}, {'c', "3"}};
    std::map<std::string, std::string> expected_;
};

TEST_F(EnteredValues, StayUntilWhatTheyReadChanges) {
    OpenSource(source, Edition::Run, 0x4124); // with more methods
    grid = &static_cast<OzrFlexView&>(Find("root.main.grid"));
    window = grid->GetWindowHandle();
    Run("//.main.grid.InsertRow(2);");
    for (const char each : {'a', 'b', 'c'}) Follow(each);
    onModal = [](QWidget* box) { box->close(); };
    const auto untilKeysCount = std::chrono::milliseconds(450); // those that follow a box at once are dropped
    const char* wanted = std::getenv("ENTERED_STEPS");
    std::string done, before;
    for (int step = wanted ? std::atoi(wanted) : 150; step > 0 && !HasFailure(); step--) {
        before += done + "\n";
        const std::string digit = std::to_string(Below(10));
        if (Below(3) == 0) {
            const char name = "abc"[Below(3)];
            done = std::string("//.rec.") + name + " = " + digit;
            Run(done + ";");
            if (std::exchange(record_[name], digit) != digit) Follow(name);
        } else if (Below(2)) {
            done = calls[Below(std::size(calls))];
            EXPECT_EQ(Do("var m = //.main; " + done + ";"), "") << done;
            if (done.find("Box") != done.npos) std::this_thread::sleep_for(untilKeysCount);
        } else {
            done = "entered " + digit;
            Enter(digit);
        }
        std::string values;
        for (const char* name : {"plain", "called", "joined", "tick", "list", "rate"})
            values += expected_[name] + " ";
        EXPECT_EQ(Value(all) + " ", values) << before << done;
    }
}

} // namespace
