#include "engine/controls/choices/item_owner.h"
#include "platform/ui/window/rhythm.h"
#include "tests/controls/control_fixture.h"

#include <random>

namespace {

class Choices : public ControlTest {
protected:
    std::string Marks(const std::string& name) { // of its items, in their order
        std::string marks;
        for (OzrObject* item : dynamic_cast<ItemOwner&>(Find("//.main." + name)).Items())
            marks += ItemOwner::IsSelected(*item) ? 'x' : '-';
        return marks;
    }
    std::string Sent(const std::string& name) { // with a request
        std::string sent;
        Find("//.main." + name).CollectValues([&](std::string_view field, std::string_view text) {
            sent += std::string(field) + "=" + std::string(text) + " ";
        });
        return sent;
    }
    void ClickLine(const std::string& list, int line) {
        ClickIn(list, 5, line * plat::ListBox_GetItemHeight(Window(list)) + 3);
    }
    void ExpectAgreement(const std::string& name);
};

constexpr std::pair<const char*, const char*> singleChoices[] = {
    {"ListBox", "ListItem"}, {"PulldownList", "PulldownItem"}, {"OptionButton", "OptionItem"}};

} // namespace

TEST_F(Choices, KeepValueWithItsItem) {
    for (const auto& [control, item] : singleChoices) {
        SCOPED_TRACE(control);
        OpenControls(std::string(control) + " c { " + item +
                     " items[3]; } Label echo { Value &= ^.c.Value; }");
        for (const char* wrong : {"3", "-2", "\"7\"", "99999999999"})
            EXPECT_EQ(Refusal(std::string("c.Value = ") + wrong), "PKG 33");
        const std::pair<const char*, const char*> steps[] = {
            {"c.Value = \"1\";", "1 -x-"},
            {"c.items[0].Insert(2);", "3 ---x-"},
            {"c.items[4].Insert();", "3 ---x--"},
            {"c.items[0].Delete();", "2 --x--"},
            {"c.items[4].Selected = true;", "4 ----x"},
            {"c.items[0].Selected = false;", "4 ----x"},
            {"c.items[4].Delete();", "-1 ----"},
            {"c.items[1].Selected = true; c.items[1].Selected = false;", "-1 ----"},
            {"c.Value = 3; c.items.Truncate();", "-1 "},
        };
        for (const auto& [statement, state] : steps) {
            Do(statement);
            EXPECT_EQ(Read("echo.Value") + " " + Marks("c"), state) << statement;
        }
    }
}

TEST_F(Choices, TellWhatAScriptChangesEachInItsOwnWay) {
    const std::tuple<const char*, const char*, const char*, const char*> cases[] = {
        {"ListBox", "ListItem", "Change:c Touch:a Touch:b", "Change:c Touch:b"},
        {"PulldownList", "PulldownItem", "Change:c Touch:b", "Change:c"},
        {"OptionButton", "OptionItem", "Change:c Touch:b", "Change:c"},
        {"CheckBox", "CheckItem", "Change:c Touch:b", "Change:c Touch:a Touch:b"},
    };
    for (const auto& [control, item, chosen, cleared] : cases) {
        OpenControls(std::string(control) + " c { UseChange = true; " + item + " a; " + item +
                     " b; Value = 0; }");
        Do("c.Value = 1;");
        EXPECT_EQ(Events(), chosen) << control;
        Do("c.Value = $UNSELECTED;");
        EXPECT_EQ(Events(), cleared) << control;
    }
}

TEST_F(Choices, AreEmptyInAFormThatWasCleared) {
    for (const auto& [control, item] :
         {singleChoices[0], singleChoices[1], singleChoices[2], {"CheckBox", "CheckItem"}}) {
        OpenControls(std::string(control) + " c { UseChange = true; " + item +
                     " items[3]; Value = 1; } Label echo { Value &= Str(^.c.Value); }");
        Do("log = \"\"; c.Clear();");
        EXPECT_EQ(Events() + Read("c.Value") + Marks("c") + Read("echo.Value"), "Change:c-1----1") << control;
        Do("ClearChild();");
        EXPECT_EQ(Read("c.Value") + Marks("c"), "-1---") << control;
    }
    OpenControls("TabFrame c { TabForm pages[2]; Value = 1; }");
    Do("ClearChild();");
    EXPECT_EQ(Read("c.Value"), "0");
}

TEST_F(Choices, LetBindingsFollowTheUser) {
    for (const auto& [control, item] :
         {singleChoices[0], singleChoices[1], singleChoices[2], {"CheckBox", "CheckItem"}}) {
        const bool hasWindows = item[0] == 'O' || item[0] == 'C';
        const std::string place = hasWindows ? "Y = 20; Height = 20;" : "";
        OpenControls(std::string(control) + " c { UseChange = true; " + item + " a; " + item + " b[1] { " +
                     place +
                     " } } Label echo { Y = 200; Value &= Str(^.c.a.Selected); }"
                     "Label next { Y = 200; Value &= Str(^.c.b[0].Selected); }");
        Key(hasWindows ? plat::VK_SPACE : plat::VK_DOWN);
        EXPECT_EQ(Events() + Read("echo.Value, next.Value"), "Change:c Touch:a1 0") << control;
        Key(item[0] == 'C' ? plat::VK_TAB : plat::VK_DOWN);
        if (hasWindows) Events(), Key(plat::VK_SPACE);
        EXPECT_EQ(Events() + Read("echo.Value, next.Value"),
                  item[0] == 'C' ? "Change:c Touch:b1 1" : "Change:c Touch:b0 1")
            << control;
    }
}

TEST_F(Choices, LetBindingsFollowAMarkThatGoes) {
    OpenControls(R"(CheckBox checks { CheckItem items[2] { Height = 20; } }
                    ListBox list { Y = 110; SelectionMode = $MULTI; ListItem items[3]; }
                    Number checked, chosen, first;
                    checked &= checks.items[0].Selected * 3 + checks.items[1].Selected * 5;
                    chosen &= list.items[0].Selected * 3 + list.items[1].Selected * 5;
                    first &= checks.items[0].Selected;)");
    Key(plat::VK_SPACE), Key(plat::VK_TAB), Key(plat::VK_SPACE);
    EXPECT_EQ(Read("checked, first"), "8 1");
    Key(plat::VK_SPACE);
    EXPECT_EQ(Read("checked, first"), "3 1");
    ClickLine("list", 0);
    Key(plat::VK_DOWN, true);
    EXPECT_EQ(Read("chosen"), "8");
    Key(plat::VK_UP, true);
    EXPECT_EQ(Read("chosen"), "3");
}

TEST_F(Choices, KeepMarksThatFollowOthers) {
    OpenControls(R"(CheckBox checks { CheckItem items[3] { Height = 20; } }
                    ListBox list { Y = 110; SelectionMode = $MULTI; ListItem items[3]; }
                    Number all; all &= SUM(list.items.Selected) * 10 + SUM(checks.items.Selected);
                    checks.items[1].Selected &= checks.items[0].Selected;
                    list.items[1].Selected &= list.items[0].Selected;)");
    for (const auto& [line, marks] :
         {std::pair(0, "xx-2"), {1, "x--1"}, {2, "x-x2"}, {0, "--x1"}, {1, "-xx2"}}) {
        ClickIn("checks", 5, line * 20 + 10);
        EXPECT_EQ(Marks("checks") + Read("all"), marks);
    }
    Do("checks.Value = $UNSELECTED;");
    ClickLine("list", 0);
    EXPECT_EQ(Marks("list") + Read("all"), "xx-20");
    const std::pair<int, const char*> steps[] = {{plat::VK_DOWN, "x--10"},
                                                 {plat::VK_DOWN, "x-x20"},
                                                 {plat::VK_HOME, "--x10"},
                                                 {plat::VK_DOWN, "-xx20"}};
    for (const auto& [key, marks] : steps) {
        Key(key, false, true), Key(plat::VK_SPACE, false, true);
        EXPECT_EQ(Marks("list") + Read("all"), marks);
    }
}

TEST_F(Choices, TellOfItemsThatABindingChooses) {
    for (const auto& [control, item] :
         {singleChoices[0], singleChoices[1], singleChoices[2], {"CheckBox", "CheckItem"}}) {
        OpenControls("Number wanted; Number seen; " + std::string(control) + " c { " + item +
                     " items[3]; } seen &= c.items[2].Selected; c.Value &= wanted;");
        Do("wanted = 2;");
        EXPECT_EQ(Read("c.Value, seen"), "2 1") << control;
    }
}

TEST_F(Choices, KeepSeveral) {
    OpenControls(R"(CheckBox checks { CheckItem items[3] { Height = 20; } }
                    ListBox list { Y = 110; SelectionMode = $MULTI; ListItem items[30]; })");
    Do("checks.Value = 0; checks.Value = 2; checks.items[2].Selected = false; checks.items[0].Insert();");
    EXPECT_EQ(Read("checks.Value") + Marks("checks"), "2-x--");
    EXPECT_EQ(Sent("checks"), "checks=0 checks=1 checks=0 checks=0 ");
    Do("checks.items[1].Delete();");
    EXPECT_EQ(Read("checks.Value"), "-1");

    ClickLine("list", 1);
    Key(plat::VK_DOWN, true);
    EXPECT_EQ(Read("list.Value") + Marks("list").substr(0, 4), "2-xx-");
    EXPECT_TRUE(Sent("list").starts_with("list=0 list=1 list=1 list=0 "));
    plat::ListBox_SetTopIndex(Window("list"), 9);
    Do("list.items[1].Title = \"new\";");
    EXPECT_EQ(plat::ListBox_GetSelItems(Window("list")), (std::vector{1, 2}));
    EXPECT_EQ(plat::ListBox_GetTopIndex(Window("list")), 9);
}

TEST_F(Choices, TellWhereALineWasDoubleClicked) {
    OpenControls("ListBox list { ListItem items[3] { function OnDoubleClicked(e) { print(Index, e.xPos, "
                 "e.yPos); } } }");
    plat::DoubleClickAt(Window("list"), 30, 15);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(std::exchange(printed, {}), "1 30 15");

    // Among several it is not always the one that Value names.
    OpenControls("ListBox list { SelectionMode = $MULTI; ListItem items[3] { function OnDoubleClicked(e) { "
                 "print(Index); } } Value = 0; Value = 2; }");
    plat::DoubleClickAt(Window("list"), 30, 3);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(printed, "0");
}

TEST_F(Choices, MakeOneStopOfOptions) {
    OpenControls(R"(Button before { Height = 20; }
        OptionButton c { Y = 30; OptionItem a { Height = 20; } OptionItem off { Y = 20; Height = 20; Active = false; }
                         OptionItem b { Y = 40; Height = 20; } OptionItem d { Y = 60; Height = 20; } Value = 3; }
        Button after { Y = 140; })");
    std::string way;
    for (const int key : {plat::VK_TAB, plat::VK_DOWN, plat::VK_RIGHT, plat::VK_TAB})
        Key(key), way += Focused() + " ";
    EXPECT_EQ(way + Read("c.Value"), "d a b after 3");
    Do("c.Value = -1;");
    Key(plat::VK_TAB, true);
    EXPECT_EQ(Focused(), "a");

    OpenControls("OptionButton c { OptionItem a { Height = 20; } OptionItem b { Y = 20; } Value = 1; }");
    EXPECT_EQ(Focused(), "b"); // as the form's first focus
}

TEST_F(Choices, KeepTheKeysOfAnOpenList) {
    OpenControls(
        R"(NextTabKey = $ENTER; PulldownList c { DropDownKey = $F02; PulldownItem items[3]; Value = 0; }
                    Button after { Y = 140; })");
    const auto keys = [this](std::initializer_list<int> all) {
        for (const int key : all) {
            std::this_thread::sleep_for(std::chrono::milliseconds(plat::gapInCode + 10)); // else it is a code
            Key(key);
        }
        return Read("c.Value") + Focused() + (plat::ComboBox_GetDroppedState(Window("c")) ? " open" : "");
    };
    EXPECT_EQ(keys({plat::VK_F1 + 1, plat::VK_END}), "0c open");
    EXPECT_EQ(keys({plat::VK_ESCAPE}), "0c");
    EXPECT_EQ(keys({plat::VK_F4, plat::VK_END, plat::VK_RETURN}), "2c");
    EXPECT_EQ(keys({plat::VK_F4, plat::VK_UP, plat::VK_TAB}), "1after");
}

TEST_F(Choices, TurnPages) {
    OpenControls(R"(TabFrame tabs { Width = 400; Height = 200; UseChange = true;
        TabForm hidden { Visible = false; }
        TabForm a { Title = "A"; TextBox first { Height = 20; } }
        TabForm b { Title = "B"; Label wide { Width &= ^.Width; } Button second { AltKey = $F05; Height = 20; } }
        TabForm c; })");
    EXPECT_EQ(Read("tabs.Value, tabs.b.X, tabs.b.Y, tabs.b.wide.Width, tabs.b.Height") + Focused(),
              "1 4 23 392 173first");
    Key(plat::VK_TAB);
    Key(plat::VK_F1 + 4);
    Type(u"x");
    EXPECT_EQ(Events() + Focused(), "Key:F5first");
    ClickIn("tabs", 140, 10);
    EXPECT_EQ(Events(), "Clicked:tabs Touch:first Change:tabs LostFocus:first GetFocus:second");

    EXPECT_EQ(Refusal("tabs.Value = 0"), "PKG 33");
    EXPECT_EQ(Refusal("tabs.Value = -1"), "PKG 33");
    EXPECT_EQ(Refusal("tabs.hidden.Selected = true"), "EXT 2");
    EXPECT_EQ(Refusal("tabs.a.Width = 5"), "OZR 144");
    const std::pair<const char*, const char*> steps[] = {
        {"tabs.b.Selected = false;", "2--x-"}, {"tabs.b.Visible = false;", "3---x"},
        {"tabs.c.Delete();", "1-x-"},          {"tabs.a.Delete();", "-1--"},
        {"tabs.b.Visible = true;", "1-x"},     {"tabs.hidden.Delete();", "0x"},
    };
    for (const auto& [statement, state] : steps) {
        Do(statement);
        EXPECT_EQ(Read("tabs.Value") + Marks("tabs"), state) << statement;
    }
    EXPECT_EQ(Focused(), "second");
}

TEST_F(Choices, TakeAllRowsOfATable) {
    OpenControls(
        R"(ListBox list { Height = 20; ListItem items[]; } CheckBox checks { Y = 30; Height = 20; CheckItem items[]; }
                    Label labels[] { Y = 60; Height = 20; })");
    Do("var rows = csv (Title, Selected) {\na,\nb,1\nc,\n}; list.items << rows; checks.items << rows; labels "
       "<< {\n1\n2\n3\n};");
    EXPECT_EQ(Marks("list") + Marks("checks") + Read("labels.length, labels[2].Y"), "-x--x-3 100");
    EXPECT_EQ(plat::ListBox_GetCurSel(Window("list")), 1);
}

// Value, Selected and the window.
void Choices::ExpectAgreement(const std::string& name) {
    const std::string marks = Marks(name);
    const int value = std::stoi(Read(name + ".Value"));
    const plat::HWND window = Window(name);
    const std::vector<OzrObject*> items = dynamic_cast<ItemOwner&>(Find("//.main." + name)).Items();
    std::string shown;
    for (int i = 0; i < std::ssize(items); i++) {
        const auto own = [&] { return static_cast<OzrDisplayObjectBase*>(items[i])->GetWindowHandle(); };
        const bool isShown = name == "pulldown"       ? plat::ComboBox_GetCurSel(window) == i
                             : name == "tabs"         ? plat::IsWindowVisible(own())
                             : name.ends_with("list") ? plat::ListBox_GetSel(window, i) > 0
                                                      : plat::Button_GetCheck(own());
        shown += isShown ? 'x' : '-';
    }
    ASSERT_EQ(shown, marks) << name;
    if (name == "checks" || name == "multilist") return;
    ASSERT_EQ(value, static_cast<int>(marks.find('x'))) << name;
    ASSERT_EQ(marks.find('x'), marks.rfind('x')) << name;
}

// The seed and the number of steps can be set for longer runs.
TEST_F(Choices, SurviveARandomMix) {
    OpenControls(
        R"(ListBox list { ListItem items[4]; } ListBox multilist { X = 110; SelectionMode = $MULTI; ListItem items[4]; }
        PulldownList pulldown { X = 220; PulldownItem items[4]; }
        CheckBox checks { Y = 110; CheckItem items[4] { Height = 16; Width = 60; } }
        OptionButton options { X = 110; Y = 110; OptionItem items[4] { Height = 16; Width = 60; } }
        TabFrame tabs { Y = 220; Width = 400; Height = 130; TabForm items[3] {
            DateEdit d { Height = 20; Format = "WRWYY/MM/DD DJ HH24"; } NumberEdit n { Y = 20; Height = 20; Format = "S990.0"; }
            MaskEdit m { Y = 40; Height = 20; Mask = "(&0)a"; } TextBox t { Y = 60; Height = 20; MaxLength = 2; AutoTab = 1; } } })");
    onModal = [](QWidget* popup) { popup->close(); };
    const std::string names[] = {"list", "multilist", "pulldown", "checks", "options", "tabs"};
    const int keys[] = {plat::VK_TAB,
                        plat::VK_TAB,
                        plat::VK_SPACE,
                        plat::VK_UP,
                        plat::VK_DOWN,
                        plat::VK_LEFT,
                        plat::VK_RIGHT,
                        plat::VK_F4,
                        plat::VK_RETURN,
                        plat::VK_END,
                        plat::VK_BACK,
                        plat::VK_DELETE,
                        '1',
                        '9',
                        'H',
                        'X',
                        'V',
                        'Z'};
    std::mt19937 random(qEnvironmentVariableIntValue("MIX_SEED"));
    for (int step = std::max(qEnvironmentVariableIntValue("MIX_STEPS"), 150); step > 0; step--) {
        const std::string& name = names[random() % std::size(names)];
        const std::string index = std::to_string(random() % 5), item = name + ".items[" + index + "]";
        const std::string flag = std::to_string(random() % 2);
        const std::string statements[] = {name + ".Value = " + index + " - 1",
                                          name + ".items[" + index + "].Insert()",
                                          name + ".items.Insert(2)",
                                          item + ".Delete()",
                                          item + ".Delete()",
                                          item + ".Selected = " + flag,
                                          item + ".Title = " + index,
                                          item + ".Visible = " + flag,
                                          item + ".Active = " + flag,
                                          item + ".d.SetFocus()",
                                          item + ".m.Delete()"};
        SCOPED_TRACE(step);
        switch (random() % 4) {
        case 0: ClickIn(name, static_cast<int>(random() % 100), static_cast<int>(random() % 70)); break;
        case 1: Key(keys[random() % std::size(keys)], random() % 5 == 0, random() % 5 == 0); break;
        default: Do("try { " + statements[random() % std::size(statements)] + "; } catch (e) {} log = \"\";");
        }
        ASSERT_NO_FATAL_FAILURE(ExpectAgreement(name));
        ASSERT_TRUE(!plat::GetFocus() || plat::IsWindowVisible(plat::GetFocus()));
    }
}
