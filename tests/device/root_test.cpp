// The root's members, and dialogs.
#include "device/frame/power_notifier.h"
#include "device/root/device_settings.h"
#include "engine/display/object/ozr_display_object_base.h"
#include "platform/base/files/settings.h"
#include "platform/ui/window/host.h"
#include "tests/device/device_fixture.h"
#include "tests/net/script_host.h"

#include <QMenuBar>

namespace {

// A class, and members that it must have at the runtime's own word.
constexpr std::pair<const char*, const char*> members[] = {
    {"Event ByteArray String Number Date Record Math Function Array Exception _iterator _sys_OBJECT "
     "_sys_GLOBAL "
     "Label Button TextBox EditBox OptionButton OptionItem CheckBox CheckItem ListBox ListItem PulldownList "
     "PulldownItem Form NumberEdit DateEdit TabFrame TabForm CSVDocument File httpRequest httpResponse "
     "httpAsyncSession Encryptor Decryptor Hash MaskEdit GroupBox ImageButton ImageLabel Image ImageList "
     "FlexView "
     "FlexRecord FlexItem FlexData FlexHeader FlexLabel FlexIndentLabel FlexButton FlexCheckButton "
     "FlexTextBox "
     "FlexListBox FlexRow FlexCell FlexHeaderCell FlexLabelCell FlexIndentLabelCell FlexButtonCell "
     "FlexCheckButtonCell FlexTextBoxCell FlexListBoxCell FlexColumnSet FlexRowSet FlexGroupHeader "
     "FlexTreeHeader "
     "FlexGroupHeaderCell FlexTreeHeaderCell TextConverter NewLineConverter Base64Decoder Base64Encoder "
     "JSONDocument",
     ""},
    {"root Dialog",
     "Value BgColor Width Height X Y TabIndex NextTabKey PrevTabKey Title UseChange Active Layout "
     "LayoutMargin "
     "LayoutSpacing Visible Delete PostEvent DeleteChild Clear ClearChild GetChildObjects Append Get Cache "
     "MessageBox popupMenu SetTimer RemoveTimer SetCursor ResetCursor Change OkSelected CancelSelected "
     "YesSelected NoSelected RetrySelected Timer Close"},
    {"root",
     "ShellId Embedded ReSize HttpTimeout AutoDial UseHttpPreconfig DisplayOrient DialEntry HttpRetryTime "
     "Indicator MinimizeBox _HorizontalScale _VerticalScale _FontScale _get_nc Login Logout SetWareki "
     "DeleteCache "
     "CacheSetup DecideValue SetBookMark RemBookMark GetBookMark ShowMenu CopyString PasteString ShowSIP "
     "Dial "
     "GetPowerState SetUserSIP WindowStateChanged ExternalCall PowerStateChanged Hide CommandBar StatusBar "
     "TaskBar SIPBar Off Up Down Silent DownAlt deg0 deg90 deg180 deg270"},
    {"Dialog", "Border Scroll Clicked DoubleClicked"},
    {"_sys_OBJECT", "OS OS_VERSION HOSTNAME CLIENT CLIENT_VERSION MODELNAME PLATFORM DEVICEID LANGUAGEID"},
    {"httpSession", "put dele proxy"},
    {"Runtime", "Value ShellOpen ShellExplore ShellEdit Exec CallDll GetUUID DeleteUUID EndProcess MODE_HIDE "
                "MODE_MAXIMIZE MODE_MINIMIZE MODE_SHOW MODE_DEFAULT WaitExit"},
    {"FileSystem",
     "DeleteFile Exists IsDirectory IsFile GetLength CreateDir Rename Copy SILENT NOCONFIRM NOERRORUI"},
    {"ExternalObject",
     "Type ObjectId GetProperty SetProperty Invoke InvokeStatic GetPropStatic SetPropStatic"},
    {"ExtVal", "Value Type Library SetValue Int32 UInt32 Boolean Int16 UInt16 Byte SByte Int64 UInt64 Single "
               "Double Char IntPtr UIntPtr String ByteArray DateTime Enume ByVal ByRef"},
    {"xmlDOMImplementation", "parse load encodeXML decodeXML"},
    {"xmlNodeList", "length item nextNode reset"},
    {"xmlNode xmlDocument xmlElement xmlText",
     "nodeName nodeValue nodeType parentNode childNodes firstChild lastChild previousSibling nextSibling "
     "namespaceURI prefix localName XML text hasChildNodes normalize hasAttributes selectNodes "
     "selectSingleNode "
     "lookupNamespaceURI lookupPrefix ELEMENT_NODE NOTATION_NODE"},
    {"xmlDocument", "documentElement indexAttributeName getElementsByTagName getElementById"},
    {"xmlElement", "tagName getAttribute getElementsByTagName hasAttribute"},
};

TEST_F(DeviceTest, HasEveryClassAndMemberOfADevice) {
    StartSource("");
    const auto words = [](const char* text) { return QByteArray(text).split(' '); };
    for (const auto& [classes, names] : members)
        for (const QByteArray& className : words(classes)) {
            const OzrClassDescriptor* found = device->Context().Classes().FindClass(className.constData());
            EXPECT_TRUE(found) << className.constData();
            for (const QByteArray& word : found && *names ? words(names) : QByteArrayList()) {
                const NameKey name(word.constData());
                EXPECT_TRUE(found->FindProperty(name) || found->FindMethod(name) ||
                            found->FindStaticMethod(name) || found->Members().events.Find(name) ||
                            found->FindConstant(name))
                    << className.constData() << '.' << word.constData();
            }
        }
}

TEST_F(DeviceTest, ServesTheRootsMembers) {
    StartSource("Form f {}");
    const std::pair<std::string, const char*> cases[] = {
        {"//.CopyString(\"a<b>\"); print(//.PasteString());", "a<b>"},
        {"//.SetWareki(\"Longer name\", \"N\", \"2030/04/01\"); print(Str(new Date(\"2031/05/06\"), "
         "\"WSWYY\"));",
         "N02"},
        {"print(//.AutoDial, //.Indicator, //.UseHttpPreconfig, //.Dial(//.Up), SYS.CLIENT, "
         "SYS.CLIENT_VERSION);",
         "3 15 1 0 yoxbrowser 4.521"},
        {"try { //.Dial(//.Silent); } catch (e) { print(1); } try { //.ShowSIP(5); } catch (e) { print(2); }"
         "try { //.ShowMenu(16); } catch (e) { print(3); } try { //.DisplayOrient = 3; } catch (e) { "
         "print(4); }",
         "1|2|3|4"},
        {"//.Width = 9; //.ShowMenu(//.Hide); print(//.Width - //.f.Width, //.Height - //.f.Height, "
         "//.f.Height > 640);",
         "4 4 1"},
        {"//.ShowMenu(15); print(//.f.Width, //.f.Height); //.DisplayOrient = //.deg90;", "480 640"},
        {"print(//.f.Width, //.f.Height, //.DisplayOrient);", "640 480 1"},
    };
    for (const auto& [source, expected] : cases) EXPECT_EQ(Run(source), expected) << source;
}

TEST_F(DeviceTest, GivesAServerTheClipboardBehindItsBox) {
    answers = {Press(Qt::Key_Return)};
    const Site site({{"/menu.ozr", "//.CopyString(\"a\"); //.MessageBox(\"b\"); print(//.PasteString());"}});
    EXPECT_EQ(Start(site.Url("/menu.ozr")), "a");
}

TEST_F(DeviceTest, KeepsBookmarks) {
    StartSource("setBookmark(\"http://Host/a\", \"one\"); setBookmark(\"http://host:80/a\"); setBookmark(\"- "
                "nothing -\");"
                "setBookmark(\"local:x\"); setBookmark(\"http://host/b\", \"old\"); "
                "setBookmark(\"http://host/b\", \"new\");"
                "setBookmark(\"http://host/c\"); remBookmark(\"http://HOST/c\");");
    const char* list =
        "var all = getBookmark(); for (var i = 0; i < all.length; i++) print(all[i].url, all[i].title);";
    EXPECT_EQ(Run(list), "http://Host/a one|local:x |http://host/b new");
    EXPECT_EQ(StartSource(list), "http://Host/a one|http://host/b new");
}

TEST(Bookmark, NamesNoOtherAddress) {
    const std::tuple<const char*, const char*, bool> cases[] = {
        {"http://evil/", "http://bank/", true},
        {"http://evil/", "  HTTP:\\\\bank", true},
        {"http://evil/", "\x82\x88\x82\x94\x82\x94\x82\x90\x81\x46\x81\x5E\x81\x5E bank",
         true}, // in wide letters
        {"http://evil/?http://bank.example/", "bank.example", true},
        {"http://bank.example.evil/", "My bank.example", true},
        {"http://host:81/a", "http://host:82/a", true},
        {"http://shop.example/r2/menu.ozr", "http://shop.example/r2", false},
        {"http://shop.example/menu.ozr", "Orders 2.0 (shop.example)", false},
        {"file:///a/menu.ozr", "menu.ozr: 10:30", false}};
    for (const auto& [url, title, isOther] : cases)
        EXPECT_EQ((Bookmark{url, title}).NamesAnotherAddress(), isOther) << title;
}

TEST_F(DeviceTest, TellsTheRootWhatHappensAroundIt) {
    StartSource("function OnExternalCall(e) { print(e.type, e.param); } function OnPowerStateChanged(e) { "
                "print(\"up\"); }"
                "function OnWindowStateChanged(e) { if (e.State < $FRONT) print(e.State); }");
    device->OnLine("call 42");
    device->OnResume();
    EXPECT_EQ(Settle(), "0 42|up");
    device->Frame().resize(300, 300);
    EXPECT_EQ(AwaitPrint(), "0");
    device->Frame().setWindowState(Qt::WindowMinimized);
    EXPECT_EQ(AwaitPrint(), "1");
}

TEST_F(DeviceTest, ReadsThePowerSupplies) {
    const auto read = [this] {
        const PowerState state = PowerState::Read(Path("power"));
        return std::tuple(state.isOnMains, state.percent, state.secondsLeft);
    };
    for (const auto& [name, text] : {std::pair("mouse/type", "Battery"), {"mouse/scope", "Device"}})
        Write(std::string("power/") + name, text);
    EXPECT_EQ(read(), std::tuple(1, -1, -1));
    for (const auto& [name, text] : {std::pair("B/type", "Battery\n"),
                                     {"B/capacity", "57\n"},
                                     {"B/energy_now", "300"},
                                     {"B/power_now", "-200"},
                                     {"AC/type", "Mains"},
                                     {"AC/online", "0"}})
        Write(std::string("power/") + name, text);
    EXPECT_EQ(read(), std::tuple(0, 57, 5400));
}

class DialogTest : public DeviceTest {
protected:
    plat::HWND Window(const std::string& path) {
        const OzrContext::Locked locked(device->Context());
        return static_cast<OzrDisplayObjectBase&>(*device->Context().Objects().FindObjectByPath(path))
            .GetWindowHandle();
    }
    plat::HWND Frame(const std::string& path) { return plat::GetTopLevel(Window(path)); }
};

TEST_F(DialogTest, TakesInputFromAllBelowItUntilItIsDeleted) {
    StartSource("Form main { Button a {} Button b { Y = 100; } b.SetFocus(); }");
    const char* body = " { Form f { Button ok {} } function OnClose(e) { print(Name); } }";
    Run(std::string("Dialog first") + body);
    Run(std::string("Dialog second") + body);
    EXPECT_FALSE(plat::IsWindowEnabled(Frame("//.main")) || plat::IsWindowEnabled(Frame("//.first")));
    EXPECT_EQ(plat::GetFocus(), Window("//.second.f.ok"));
    EXPECT_EQ(plat::GetWindowText(Frame("//.second")), u"Dialog");
    plat::HostWidget(Frame("//.second"))->close();
    EXPECT_EQ(Settle(), "second");
    Run("//.second.Delete();");
    EXPECT_EQ(plat::GetFocus(), Window("//.first.f.ok"));
    Run("//.first.Delete();");
    EXPECT_EQ(plat::GetFocus(), Window("//.main.b"));
}

TEST_F(DialogTest, TakesWhatIsBeingTypedWhenItIsClosed) {
    StartSource(
        "Form main {} Dialog d { Form f { TextBox t { } } function OnClose() { print(f.t.Value); } }");
    plat::ScanText(Frame("//.d"), u"x", 1000); // is cut off by the dialog's opening
    plat::ScanText(Frame("//.d"), u"abc", 5000);
    Settle();
    plat::HostWidget(Frame("//.d"))->close();
    EXPECT_EQ(Settle(), "abc");
}

TEST_F(DialogTest, LeavesTheInputToTheFormBelowWhileItIsHidden) {
    StartSource("Form main { Button a {} Button b { Y = 100; } b.SetFocus(); }"
                "Dialog d { Visible = false; Form f { Button one {} Button two { Y = 100; } } }");
    EXPECT_TRUE(plat::IsWindowEnabled(Frame("//.main")));
    Run("//.d.f.two.SetFocus();");
    EXPECT_EQ(plat::GetFocus(), Window("//.main.b"));
    Run("//.d.Visible = true;");
    EXPECT_FALSE(plat::IsWindowEnabled(Frame("//.main")));
    EXPECT_EQ(plat::GetFocus(), Window("//.d.f.two"));
    Run("//.d.Visible = false;");
    EXPECT_TRUE(plat::IsWindowEnabled(Frame("//.main")));
    EXPECT_EQ(plat::GetFocus(), Window("//.main.b"));
}

TEST_F(DialogTest, ShowsWhatAScriptHasDoneSoFarWhenItAsks) {
    options.apiWord = 0x4100; // the first target that knows the function
    StartSource(
        "Form main { Button a { Title = \"old\"; } } Dialog d { Form f {} function Work() {"
        "//.main.a.Title = \"new\"; Delete(); syncObject(); //.MessageBox(\"look\"); print(Name); } }");
    const plat::HWND dialog = Frame("//.d");
    answers = {[&](QWidget& box) {
        EXPECT_EQ(plat::GetWindowText(Window("//.main.a")), u"new");
        EXPECT_FALSE(plat::IsWindow(dialog));
        box.close();
    }};
    EXPECT_EQ(Run("//.d.Work();"), "d");
    EXPECT_EQ(Run("print(//.FindChild(\"d\") == null);"), "1");
}

TEST_F(DialogTest, IsPlacedInTheFrameAndSizedWithItsForm) {
    options.scaling = "h1.5";
    StartSource("Form main {} Dialog centred { Width = 200; Height = 100; Form f {} }"
                "Dialog corner { X = 0; Y = 0; Form f { Width = 50; Height = 60; } }"
                "Dialog wide { X = 10; Y = 3000; Width = 900; Border = true; Form f {} }");
    const int height = device->Frame().height();
    EXPECT_EQ(plat::GetWindowRect(Frame("//.centred")).Width(), 296);
    EXPECT_EQ(
        Run("print(//.centred.X, //.centred.f.Width, //.centred.f.Height); print(//.corner.X, //.corner.Y,"
            "//.corner.Width, //.corner.Height); print(//.wide.X, //.wide.Y, //.wide.f.Width);"),
        "92 192 70|0 0 58 90|0 " + std::to_string(height - 100) + " 888");
    const plat::RECT before = plat::GetWindowRect(Frame("//.centred"));
    EXPECT_EQ(Run("//.centred.Width = 108; print(//.centred.f.Width);"), "100");
    EXPECT_EQ(plat::GetWindowRect(Frame("//.centred")),
              (plat::RECT{before.left, before.top, before.left + 158, before.bottom}));
    EXPECT_EQ(plat::GetClientRect(Window("//.centred")), plat::GetClientRect(Window("//.centred.f")));
}

} // namespace
