#include "tests/display/form_fixture.h"

#include "engine/display/container/ozr_container.h"
#include "engine/display/scale/screen_scale.h"
#include "platform/ui/controls/scrollbar.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/message_words.h"

#include <QGuiApplication>
#include <QScreen>

namespace {

class ContainerTest : public FormTest {
protected:
    std::string BarsOf(const std::string& path) {
        const plat::DWORD style = plat::GetStyle(Find(path).GetWindowHandle());
        return std::string(style & plat::WS_HSCROLL ? "h" : "") + (style & plat::WS_VSCROLL ? "v" : "");
    }
    void Scroll(const std::string& path, int code) {
        const OzrContext::Locked locked(device->Context());
        plat::SendMessage(Find(path).GetWindowHandle(), plat::WM_VSCROLL, static_cast<plat::WPARAM>(code));
    }
    void ExpectNothingLeftBehind() {
        ASSERT_TRUE(plat::Settle());
        const QImage shown = Picture();
        plat::RedrawWindow(View(), plat::RDW_INVALIDATE | plat::RDW_ERASE | plat::RDW_ALLCHILDREN);
        ASSERT_TRUE(plat::Settle());
        EXPECT_EQ(shown, Picture());
    }
};

} // namespace

TEST(DeviceScaler, RoundsAwayFromZeroAndReadsItsSwitch) {
    const DeviceScaler scaler(15000, 20000, 10000);
    EXPECT_EQ(scaler.ScaleRect({15, 100, -15, 0}), (plat::RECT{23, 200, -23, 0}));
    EXPECT_EQ(scaler.UnscaleRect({23, 201, 10, -201}), (plat::RECT{15, 100, 7, -100}));

    const std::pair<const char*, DeviceScaler> cases[] = {{"H1.5,V2,F0.8", {15000, 20000, 8000}},
                                                          {"h12,v0", {}},
                                                          {"x1.5,,h,f2", {10000, 10000, 20000}},
                                                          {"Auto", {}}};
    for (const auto& [text, expected] : cases) {
        ScreenScale scale;
        scale.ReadSwitch(text);
        EXPECT_EQ(scale.chosen, expected) << text;
        EXPECT_EQ(scale.fitsFirstForm, text[0] == 'A');
    }
}

TEST_F(ContainerTest, ShowsBarsWhenItsContentNeedsThem) {
    OpenSource("Form main { Form f { Width = 204; Height = 204; Border = true; Label l { } } "
               "Form always { Y = 210; Scroll = $STATIC; } Form never { X = 210; Scroll = $NONE; Label l { X "
               "= 500; } } }");
    EXPECT_EQ(BarsOf("//.main.always") + "," + BarsOf("//.main.never"), "hv,");
    const std::pair<const char*, const char*> cases[] = {{"Width = 200; Height = 200;", ""},
                                                         {"Width = 210; Height = 150;", "h"},
                                                         {"Width = 190; Height = 210;", "hv"},
                                                         {"Width = 183; Height = 210;", "v"},
                                                         {"Visible = false;", ""}};
    for (const auto& [change, bars] : cases) {
        Run("//.main.f.l { " + std::string(change) + " }");
        EXPECT_EQ(BarsOf("//.main.f"), bars) << change;
    }
}

TEST_F(ContainerTest, ScrollsLabelsAndWindowsAsOne) {
    OpenSource(R"(Form main { Form f { Width = 200; Height = 100;
        Label l { Y = 40; Width = 60; Height = 30; BgColor = $RED; Value = "text"; }
        Button b { X = 70; Y = 40; Width = 60; Height = 30; Title = "b"; }
        Label end { Y = 180; Height = 20; }
    } })");
    const OzrDisplayObjectBase& form = Find("//.main.f");
    const std::pair<int, int> steps[] = {{plat::SB_LINEDOWN, 16},
                                         {plat::SB_PAGEDOWN, 100},
                                         {plat::SB_LINEDOWN, 100},
                                         {plat::SB_LINEUP, 84},
                                         {plat::SB_PAGEUP, 0}};
    for (const auto& [code, position] : steps) {
        Scroll("//.main.f", code);
        EXPECT_EQ(form.ScrollY(), position);
        EXPECT_EQ(Find("//.main.f.b").RectInRoot().top, 40 - position);
        EXPECT_EQ(Find("//.main.f.l").RectInRoot().top, 40 - position);
        ExpectNothingLeftBehind();
    }
    plat::WheelAt(Find("//.main.f.b").GetWindowHandle(), 5, 5, -1);
    EXPECT_EQ(form.ScrollY(), 16);
    Run("//.main.f.l.X = 5;");
    ExpectNothingLeftBehind();
    Run("//.main.f.end.Delete();");
    EXPECT_EQ(Find("//.main.f.b").RectInRoot().top, 40);
    ExpectNothingLeftBehind();
}

TEST_F(ContainerTest, LetsTheThumbReachTheEndOfTheLargestContent) {
    scaling = "h2,v2";
    OpenSource("Form main { Form f { Width = 150; Height = 100; Label l { Y = 32767; Height = 32767; } } }");
    const plat::HWND window = Find("//.main.f").GetWindowHandle();
    plat::PressMouseAt(window, 290, 20);
    plat::MoveMouseTo(window, 290, 199, true);
    plat::ReleaseMouseAt(window, 290, 199);
    EXPECT_EQ(Find("//.main.f").ScrollY(), 4 * 32767 - 200);
}

// The user has scrolled it away by the wheel, and types on.
TEST_F(ContainerTest, BringsAFieldBackByItsOwnKeys) {
    OpenSource(R"(Form main { Form f { Width = 200; Height = 100;
        TextBox text { Width = 80; Height = 20; }
        NumberEdit number { Width = 80; Height = 20; Y = 20; }
        ListBox list { Width = 80; Height = 20; Y = 40; ListItem a { Title = "a"; } ListItem b { Title = "b"; } }
        EditBox tall { X = 90; Width = 80; Height = 150; }
        TextBox scanner { X = 90; Width = 0; Height = 20; }
        FlexView grid { Y = 60; Width = 80; Height = 40; ShowTitle = 0; FlexRecord r { FlexTextBox t; } InsertRow(); }
        FlexView tallGrid { X = 180; Y = 20; Width = 15; Height = 200; FlexRecord r { FlexTextBox t; } InsertRow(); }
        Button key { X = 180; Width = 10; Height = 10; AltKey = $F05; }
        Label end { Y = 400; Height = 20; }
        function OnKeyDown(e) { }
    } })");
    plat::SetClipboardText(u"7");
    const auto press = [this](int key, bool ctrl = false) {
        return [=, this] { plat::PressKey(View(), key, false, ctrl); };
    };
    const std::tuple<const char*, std::function<void()>, bool> cases[] = {
        {"text", press('A'), true},
        {"text", press(plat::VK_HOME), true},
        {"text", press('V', true), true},
        {"text", press('Z', true), true},
        {"text", [this] { plat::Compose(View(), u"x", u"x"); }, true},
        {"text", press(plat::VK_F1 + 4), false},
        {"text", press(plat::VK_F1 + 6), false},
        {"number", press('1'), true},
        {"number", press('A'), false},
        {"list", press('B'), true},
        {"list", press(plat::VK_UP), true},
        {"list", press(plat::VK_SPACE), false},
        {"tall", press('A'), false},
        {"scanner", press('1'), false},
        {"grid", press(plat::VK_DELETE), true},
        {"grid", press('1'), true}, // which goes on with the next case
        {"grid", press('V', true), true},
        {"grid", press(plat::VK_F1 + 6), false},
        {"tallGrid", press(plat::VK_DELETE), true},
    };
    const OzrDisplayObjectBase& form = Find("//.main.f");
    int number = 0;
    for (const auto& [name, act, comesBack] : cases) {
        Run("//.main.f." + std::string(name) + ".SetFocus();");
        for (int i = 0; i < 16; i++) Scroll("//.main.f", i < 8 ? plat::SB_PAGEUP : plat::SB_LINEDOWN);
        ASSERT_EQ(form.ScrollY(), 128);
        act();
        ASSERT_TRUE(plat::Settle());
        EXPECT_EQ(form.ScrollY() < 128, comesBack) << name << ' ' << number++;
    }
}

TEST_F(ContainerTest, BringsTheFocusIntoView) {
    OpenSource(R"(Form main { Button first { Height = 20; }
        Form f { Y = 2000; Width = 200; Height = 100; Button far { X = 250; Width = 40; Height = 20; } } })");
    plat::PressKey(View(), plat::VK_TAB);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(Find("//.main.f").ScrollX(), 90); // the end of the range comes before the next line
    const plat::RECT place = Find("//.main.f.far").RectInRoot();
    EXPECT_TRUE(plat::GetClientRect(View()).Contains({place.right - 1, place.bottom - 1}));
    ExpectNothingLeftBehind();
}

TEST_F(ContainerTest, LaysOutItsArrays) {
    OpenSource(R"(Form main {
        Label row[3] { X = 20; Width = 30; Layout = $HORIZONTAL; LayoutSpacing = 10; LayoutMargin = 4; }
        Button column[3] { Y = 5; Height = 10; }
        Label free[2] { Layout = $BLANK; }
        Label fitted[2] { Width = 7; Layout = $OPTIMAL; }
    })",
               Edition::Run, 0);
    Run("//.main { row[1].Width = 40; column[0].Delete(); }");
    EXPECT_EQ(Ask("//.main.row[0].X, //.main.row[1].X, //.main.row[2].X"), "30 64 108");
    EXPECT_EQ(Ask("//.main.column[1].Y, //.main.free[1].Y, //.main.fitted[1].X"), "15 0 7");
}

TEST_F(ContainerTest, FitsItemsToTheirCaptions) {
    OpenSource(R"(Form main { CheckBox box { Width = 400;
        CheckItem item[3] { Layout = $OPTIMAL; LayoutMargin = 4; Title = "ab"; }
    } })");
    const auto place = [this](int index) {
        return Find("//.main.box.item[" + std::to_string(index) + "]").RectInRoot();
    };
    const int narrow = place(0).Width();
    EXPECT_GT(narrow, 17);
    Run("//.main.box.item[1].Title = \"a longer one\";");
    EXPECT_GT(place(1).Width(), 2 * narrow);
    EXPECT_EQ(place(2).left, place(1).right + 4);
}

TEST_F(ContainerTest, TellsClicksInTheUnitsOfScripts) {
    scaling = "h1.5,v1.5";
    OpenSource(R"(Form main { String log = "";
        function Note(kind, e) { log = log + kind + e.From.Name + str(e.xPos) + "," + str(e.yPos) + " "; }
        function OnClicked(e) { Note("", e); }
        function OnRClicked(e) { Note("R", e); }
        function OnDoubleClicked(e) { Note("D", e); }
        function OnMouseMove(e) { Note("M", e); }
        Form f { Width = 200; Height = 100; UseMouseMove = $LEFTCLICK;
            Label hidden { Visible = false; }
            Label off { Active = false; }
            Label l { X = 20; Y = 30; Width = 40; Height = 200; }
        } })");
    const plat::HWND window = Find("//.main.f").GetWindowHandle();
    Scroll("//.main.f", plat::SB_LINEDOWN);
    plat::ClickAt(window, 45, 36);
    plat::ClickAt(window, 15, 6, 2);
    plat::DoubleClickAt(window, 150, 6);
    ASSERT_TRUE(plat::Settle());
    plat::MoveMouseTo(window, 3, 3);
    plat::MoveMouseTo(window, 30, 60, true);
    ASSERT_TRUE(plat::Settle());
    device->Shell().Forms().usesMouse = false;
    plat::ClickAt(window, 15, 6, 2);
    EXPECT_EQ(Ask("//.main.log"), "l10,10 Rf10,20 f100,20 Df100,20 Mf20,56 ");
}

TEST_F(ContainerTest, FollowsEveryFactorAtOnce) {
    OpenSource(R"(Form main { Form f { X = 10; Width = 200; Height = 200;
        Button a { X = 1; Width = 15; Height = 20; } Label b { X = 16; Width = 15; Height = 20; BgColor = $RED; } } })");
    const auto fontHeight = [this] {
        return plat::GetLogFont(plat::GetWindowFont(Find("//.main.f.a").GetWindowHandle())).height;
    };
    const int plainHeight = fontHeight(), viewWidth = plat::GetClientRect(View()).right;
    Run("//.main.f.HorizontalScale = 1.5; //.main.f._FontScale = 2;");
    EXPECT_EQ(Find("//.main.f").RectInRoot(), (plat::RECT{10, 0, 210, 200}));
    EXPECT_EQ(Find("//.main.f.a").RectInRoot(), (plat::RECT{12, 0, 34, 20}));
    EXPECT_EQ(Find("//.main.f.b").RectInRoot().left, 34);
    EXPECT_EQ(fontHeight(), 2 * plainHeight);
    ExpectNothingLeftBehind();

    Run("//._HorizontalScale = 2;");
    EXPECT_EQ(Find("//.main.f.a").RectInRoot().left, 23);
    EXPECT_EQ(Find("//.main").RectInRoot().right, viewWidth);
    EXPECT_EQ(Ask("//.main.Width, //._HorizontalScale, //.main.f._HorizontalScale"),
              std::to_string(viewWidth / 2) + " 2 1.5");
    EXPECT_EQ(ErrorOf("//._FontScale = 0") + ErrorOf("//.main.f.VerticalScale = -1"), "OZR 146OZR 146");
    ExpectNothingLeftBehind();
}

TEST_F(ContainerTest, ScalesToItsFirstFormWhenAsked) {
    scaling = "auto";
    OpenSource(
        "Form main { Width = 240; Height = 160; Button b { X = 120; Y = 80; Width = 120; Height = 80; } }");
    const plat::RECT view = plat::GetClientRect(View()), place = Find("//.main.b").RectInRoot();
    EXPECT_EQ(Ask("//.main.Width, //.main.Height"), "240 160");
    EXPECT_EQ((plat::POINT{place.right, place.bottom}), (plat::POINT{view.right, view.bottom}));
    EXPECT_EQ(BarsOf("//.main"), "");
}

// It runs a second time, on a screen of 192 dots per inch.
TEST_F(ContainerTest, GrowsWithTheResolutionOfTheScreen) {
    OpenSource("Form main { Form f { Width = 100; Height = 100; Scroll = $STATIC; } }");
    const QScreen& screen = *QGuiApplication::primaryScreen();
    const int side = qRound((100 - 17) * screen.logicalDotsPerInchY() * screen.devicePixelRatio() / 96);
    EXPECT_EQ(plat::GetClientRect(Find("//.main.f").GetWindowHandle()), (plat::RECT{0, 0, side, side}));
}
