// Buttons, labels and pictures, and what holds for every class.
#include "tests/controls/control_fixture.h"

namespace {

constexpr QRgb red = qRgb(255, 0, 0), blue = qRgb(0, 0, 255);

class Looks : public ControlTest {
protected:
    Looks() {
        for (const auto& [name, color] : {std::pair{"/red.png", red}, {"/blue.png", blue}}) {
            QImage picture(16, 16, QImage::Format_RGB32);
            picture.fill(color);
            picture.save(QString::fromStdString(folder.Name() + name));
        }
    }
    int Count(QRgb color) {
        const QImage picture = Picture();
        int count = 0;
        for (int y = 0; y < picture.height(); y++)
            for (int x = 0; x < picture.width(); x++) count += picture.pixel(x, y) == color;
        return count;
    }
    std::string Url(const std::string& name) { return "\"file://" + folder.Name() + "/" + name + '"'; }
};

} // namespace

TEST_F(Looks, FollowTheirPictureAsLongAsTheyHoldIt) {
    for (const std::string control : {"ImageLabel", "ImageButton"}) {
        SCOPED_TRACE(control);
        OpenControls("Image picture; " + control + " c { Width = 80; Height = 40; }");
        Do("picture.LoadImage(" + Url("red.png") + "); c.SetImage(picture);");
        EXPECT_EQ(Count(red), 256);
        EXPECT_EQ(Refusal("c.SetImage(null)"), "EXT 7");
        EXPECT_NE(Refusal("c.SetImage(" + Url("none.png") + ")"), "");
        EXPECT_EQ(Count(red), 256);
        Do("picture.LoadImage(" + Url("blue.png") + ");");
        EXPECT_EQ(Count(blue), 256);
        Do("c.Resize = $FREE; c.ImageWidth = 20; c.ImageHeight = 10;");
        EXPECT_EQ(Count(blue), 200);
        Do("c.ResetImage();");
        EXPECT_EQ(Count(blue), 0);
        Do("c.SetImage(picture); c.Delete();");
        Do("picture.LoadImage(" + Url("red.png") + ");");
        EXPECT_EQ(Count(red) + Count(blue), 0);
    }
}

TEST_F(Looks, ToggleAnImageButton) {
    OpenControls(R"(ImageButton b { Width = 80; Height = 40; ButtonMode = $TOGGLE; }
                    Label echo { Y = 50; Value &= ^.b.Toggle; })");
    Do("b.SetImage(" + Url("red.png") + "); b.SetPushedImage(" + Url("blue.png") + ");");
    Click("//.main.b");
    EXPECT_EQ(Events() + Read("echo.Value"), "Touch:b1");
    EXPECT_EQ(Count(red), 0);
    Key(plat::VK_SPACE);
    EXPECT_EQ(Events() + Read("echo.Value"), "Touch:b0");
    EXPECT_EQ(Count(red), 256);
    OpenControls(R"(Label echo { Y = 50; Value &= ^.b.Toggle; } Label heard { Y = 80; }
        ImageButton b { Width = 80; ButtonMode = $TOGGLE; function OnTouch() { ^.heard.Value = ^.echo.Value; } })");
    Click("//.main.b");
    EXPECT_EQ(Read("heard.Value"), "1");
}

TEST_F(Looks, PressAButtonBySpaceOrItsKeyOnly) {
    OpenControls("Button a { Height = 20; } Button b { Y = 30; Height = 20; AltKey = $F02; }");
    Key(plat::VK_RETURN);
    Key(plat::VK_SPACE);
    EXPECT_EQ(Events(), "Key:RETURN Touch:a");
    Key(plat::VK_F1 + 1);
    EXPECT_TRUE(Events().ends_with("Touch:b"));
}

TEST_F(Looks, ShowTheStateOfARoundButton) {
    OpenControls(
        R"(Button a { Y = 50; } Button b { Width = 80; Height = 40; Title = "Go"; CornerRadius = 12; })",
        Edition::Run, laterTarget);
    Focus("a");
    const auto look = [this] { return Picture().copy(0, 0, 80, 40); };
    const QImage plain = look();
    Focus("b");
    const QImage focused = look();
    Focus("a");
    EXPECT_EQ(look(), plain);
    Do("b.Active = false;");
    EXPECT_NE(focused, plain);
    EXPECT_NE(look(), plain);
}

TEST_F(Looks, GrayTheItemsOfAnInactiveGroup) {
    OpenControls("CheckBox c { Active = false; CheckItem a; CheckItem b { Active = false; } }");
    EXPECT_FALSE(plat::IsWindowEnabled(Window("c.a")));
    Do("c.Active = true;");
    EXPECT_TRUE(plat::IsWindowEnabled(Window("c.a")));
    EXPECT_FALSE(plat::IsWindowEnabled(Window("c.b")));
}

TEST_F(Looks, LeaveNothingOfALabelBehind) {
    OpenControls("Label l { Width = 20; Height = 10; BgColor = $RED; }");
    Do("l.X = 100; l.Width = 10;");
    EXPECT_EQ(Count(red), 100);
    plat::ClickAt(Find("//.main").GetWindowHandle(), 105, 5);
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(Events(), "Clicked:l");
    Do("l.Visible = false;");
    EXPECT_EQ(Count(red), 0);
}

TEST_F(Looks, KeepThePlaceOfOtherDevicesViews) {
    OpenControls("HtmlView page; CanvasView pad;", Edition::Run, laterTarget);
    EXPECT_EQ(Refusal("page.GoUrl(\"a\")") + Refusal("pad.SetStroke(1, 1)"), "");
    EXPECT_EQ(Refusal("page.GoBack()"), "OZR 337");
    EXPECT_EQ(Refusal("pad.Erase()"), "OZR 337");
}

TEST_F(Looks, MakeEveryClassAnElementInBothEditions) {
    const std::pair<std::string, std::string> controls[] = {
        {"Button", "Title = \"a\";"},
        {"ImageButton", "Title = \"a\";"},
        {"Label", "Value = \"a\";"},
        {"ImageLabel", "Value = \"a\";"},
        {"GroupBox", "Title = \"a\";"},
        {"TextBox", "Value = \"a\";"},
        {"EditBox", "Value = \"a\";"},
        {"MaskEdit", "Mask = \"00-0\"; Value = \"123\";"},
        {"NumberEdit", "Format = \"990\"; Value = 12;"},
        {"DateEdit", "Value = \"2020/01/02\";"},
        {"CheckBox", "CheckItem a { Title = \"a\"; Height = 20; Selected = true; }"},
        {"OptionButton", "OptionItem a[2] { Title = \"a\"; Height = 20; }"},
        {"ListBox", "ListItem a { Title = \"a\"; } ListItem b { Title = \"b\"; Selected = true; }"},
        {"PulldownList", "LayoutMargin = 10; PulldownItem a { Title = \"a\"; Selected = true; }"},
        {"TabFrame", "TabForm a { Title = \"a\"; } TabForm b { Title = \"b\"; }"},
        {"HtmlView", ""},
        {"CanvasView", ""},
    };
    for (const Edition edition : {Edition::Run, Edition::Design})
        for (const auto& [control, body] : controls) {
            SCOPED_TRACE(control);
            OpenControls("Width = 200; Height = 300; BgColor = $RED; " + control +
                             " c[3] { Width = 100; Height = 60; " + body + " }",
                         edition, laterTarget);
            if (edition == Edition::Run) Do("c[1].Delete(); c.Insert();");
            const QImage picture = Picture();
            const int step =
                control == "PulldownList" ? std::stoi(Read("c[1].Y")) : 60; // that of its closed box
            const auto element = [&](int index) { return picture.copy(0, step * index, 100, step); };
            EXPECT_TRUE(element(1) == element(2)); // the first has the focus
            EXPECT_FALSE(element(2) == element(3));
        }
}
