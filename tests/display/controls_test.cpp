#include "tests/display/form_fixture.h"

#include "platform/base/files/file_names.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/input.h"

#include <filesystem>

// Places and states that a script changes reach the windows.
TEST_F(FormTest, FollowsItsScript) {
    OpenSource(R"(Form main {
        Button b { X = 10; Y = 10; Width = 80; Height = 30; Title = "Go"; }
        Label l { X = 10; Y = 60; Width = 80; Height = 20; Value = 12; BgColor = $RED; }
    })");
    const plat::HWND button = Find("//.main.b").GetWindowHandle();
    EXPECT_EQ(Picture().pixel(85, 78), qRgb(255, 0, 0));
    Run("//.main.b { X = 200; Width = 50; Active = false; Title = \"Stop\"; } //.main.l.X = 100; "
        "SetPalette(5, 0, 0, 255);");
    EXPECT_EQ(plat::MapPoint(button, device->Shell().View(), {}), (plat::POINT{200, 10}));
    EXPECT_EQ(plat::GetClientRect(button).Width(), 50);
    EXPECT_EQ(plat::GetWindowText(button), u"Stop");
    EXPECT_FALSE(plat::IsWindowEnabled(button));
    EXPECT_EQ(Picture().pixel(85, 78), qRgb(240, 240, 240));
    EXPECT_EQ(Picture().pixel(175, 78), qRgb(0, 0, 255));
    Run("//.main.b.Visible = false; //.main.l.Delete();");
    EXPECT_FALSE(plat::IsWindowVisible(button));
    EXPECT_EQ(Picture().pixel(175, 78), qRgb(240, 240, 240));
    Run("//.main.b.Delete();");
    EXPECT_FALSE(plat::IsWindow(button));
}

// The page is as large as the window, and bindings hear of it.
TEST_F(FormTest, FillsItsWindow) {
    OpenSource("Form main { Width = 10; Label l { Width &= ^.Width - 20; } }");
    const auto expectFilled = [this] {
        const plat::RECT view = plat::GetClientRect(device->Shell().View());
        EXPECT_EQ(Ask("//.main.Width, //.main.Height, //.main.l.Width"),
                  std::to_string(view.right) + " " + std::to_string(view.bottom) + " " +
                      std::to_string(view.right - 20));
    };
    expectFilled();
    device->Frame().resize(600, 300);
    ASSERT_TRUE(plat::Settle());
    expectFilled();
}

TEST_F(FormTest, TakesInputAsItsFieldSays) {
    OpenSource(R"(Form main {
        String log = "";
        function OnTouch(event) { log = log + event.From.Name + " "; }
        EditBox number { ScrollBarPosition = 1; Width = 80; Height = 24; Value = 5; }
        EditBox short { ScrollBarPosition = 1; Y = 30; Width = 80; Height = 24; MaxLength = 3; }
        EditBox fixed { ScrollBarPosition = 1; Y = 60; Width = 80; Height = 24; Value = "stays"; Editable = false; }
        Button other { Y = 90; Width = 80; Height = 24; }
    })");
    const auto typeInto = [this](const std::string& name, plat::TextView text) {
        Click("//.main." + name);
        plat::Edit_SetSel(Find("//.main." + name).GetWindowHandle(), 0, -1);
        Type(text);
    };
    typeInto("number", u"41");
    typeInto("short", u"abcdef");
    typeInto("fixed", u"x");
    EXPECT_EQ(Ask("//.main.number.Value + 1, //.main.short.Value, //.main.fixed.Value"), "42 abc stays");
    EXPECT_EQ(Ask("//.main.log"), "number short ");

    // A value that a script has set meanwhile is not overwritten with the old text.
    typeInto("short", u"old");
    Run("//.main.short.Value = \"new\"; //.main.other.SetFocus();");
    EXPECT_EQ(plat::GetFocus(), Find("//.main.other").GetWindowHandle());
    EXPECT_EQ(Ask("//.main.short.Value"), "new");
}

TEST_F(FormTest, KnowsTheKeysOfItsFields) {
    OpenSource(R"(Form main {
        String log = "";
        function OnTouch(event) { log = log + event.From.Value + ";"; }
        EditBox text { ScrollBarPosition = 1; Width = 80; Height = 60; }
        EditBox fixed { ScrollBarPosition = 1; Y = 70; Width = 80; Height = 24; Value = "stays"; Editable = false; }
    })");
    const auto press = [this](int key, bool shift, bool control) {
        plat::PressKey(device->Shell().View(), key, shift, control);
        ASSERT_TRUE(plat::Settle());
    };
    Click("//.main.text");
    Type(u"ab");
    press(plat::VK_TAB, false, false); // belongs to the text
    EXPECT_EQ(Ask("//.main.log"), "");
    press(plat::VK_BACK, true, false); // does nothing
    press(plat::VK_RETURN, false, false);
    EXPECT_EQ(Ask("//.main.log"), "ab\t;");
    const plat::HWND window = Find("//.main.text").GetWindowHandle();
    EXPECT_EQ(plat::GetFocus(), window);
    EXPECT_EQ(plat::GetWindowText(window), u"ab\t\r\n");
    press('A', false, true);
    Type(u"c");
    press(plat::VK_ESCAPE, false, false);
    EXPECT_EQ(Ask("//.main.log"), "ab\t;c;");

    Click("//.main.fixed");
    press('A', false, true);
    press('C', false, true);
    EXPECT_EQ(plat::GetClipboardText(), u"stays");
}

// Leaving the field starts its handler between the press and the release.
TEST_F(FormTest, LosesNoClickWhileAHandlerRuns) {
    OpenSource(R"(Form main {
        Number touches = 0;
        EditBox e { ScrollBarPosition = 1; Width = 80; Height = 24;
            function OnTouch() { for (var i = 0; i < 200000; i = i + 1) {} ^.touches = ^.touches + 10; } }
        Button b { Y = 30; Width = 80; Height = 24; function OnTouch() { ^.touches = ^.touches + 1; } }
    })");
    Click("//.main.e");
    Type(u"x");
    Click("//.main.b");
    EXPECT_EQ(Ask("//.main.touches"), "11");
}

// Forms on the designer's page draw their buttons themselves.
TEST_F(FormTest, DrawsButtonsForTheDesigner) {
    OpenSource("Form main { Button b { X = 10; Y = 10; Width = 80; Height = 30; Title = \"Go\"; } }",
               Edition::Design, 0);
    EXPECT_EQ(Picture().pixel(10, 10), qRgb(173, 173, 173));
    EXPECT_EQ(Picture().pixel(20, 15), qRgb(225, 225, 225));
}

// An error that no script handles is shown, and ends the program.
TEST_F(FormTest, ShowsErrorsAndEnds) {
    OpenSource("Form main { Button b { Width = 80; Height = 30; function OnTouch() { SetTimer(-1); } } }");
    Click("//.main.b");
    ASSERT_EQ(errors.size(), 1U);
    EXPECT_NE(errors[0].find("SetTimer"), std::string::npos) << errors[0];
    EXPECT_FALSE(device->Frame().isVisible());
    errors.clear();
}

// What the host cannot ask is answered, so that the script goes on; also without a window.
TEST_F(FormTest, LeavesNoScriptWaiting) {
    OpenSource("Form main { }");
    const auto message = [] { return std::make_unique<ShellMessage>(ShellMessageKind::NopLoop); };
    EXPECT_TRUE(device->Context().PostShellMessage(message()));
    ASSERT_TRUE(plat::Settle());
    device->Shell().Detach();
    EXPECT_FALSE(device->Context().PostShellMessage(message()));
}

// An application that deletes its root has ended.
TEST_F(FormTest, EndsWithItsRoot) {
    OpenSource("Form main { Button b { Width = 80; Height = 30; function OnTouch() { //.Delete(); } } }");
    ASSERT_TRUE(device->Frame().isVisible());
    Click("//.main.b");
    EXPECT_FALSE(device->Frame().isVisible());
}

TEST_F(FormTest, KeepsTheFilesOfItsScripts) {
    OpenSource("Form main { }");
    Run("var files = new FileSystem(); files.CreateDir(\"/notes\");");
    EXPECT_TRUE(std::filesystem::is_directory(folder.Name() + "/data/root/notes"));
}

// Applications start by URL too, and consist of several scripts.
TEST_F(FormTest, LoadsScriptsByUrl) {
    const std::string file = folder.Name() + "/page.ozr";
    ASSERT_FALSE(
        plat::WriteFile(folder.Name() + "/Texts.ozr", "Record Texts { String greeting = \"here\"; }"));
    ASSERT_FALSE(
        plat::WriteFile(file, "import \"Texts.ozr\"; Form main { Label l { Value = Texts.greeting; } }"));
    Open(plat::FileUrl(file).value());
    EXPECT_EQ(Ask("//.main.l.Value"), "here");
}
