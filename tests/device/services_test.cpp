// Identifiers, libraries, the desktop's programs, the questions of files, and external objects.
#include "device/services/device_uuid.h"
#include "platform/base/files/file_names.h"
#include "platform/base/text/codepage.h"
#include "tests/device/device_fixture.h"
#include "tests/net/script_host.h"

#include <QLineEdit>
#include <QPushButton>
#include <QTreeWidget>
#include <filesystem>

namespace {

namespace fs = std::filesystem;

TEST(SettingCipher, MakesItsKeyFromSha1) {
    EXPECT_EQ(EncryptSettingValue("plain text", "password"), "smMSFjer5MVrs6SpeLoS/g==");
    EXPECT_EQ(DecryptSettingValue("smMSFjer5MVrs6SpeLoS/g==", "password"), "plain text");
    EXPECT_EQ(EncryptSettingValue("plain text", "") + DecryptSettingValue("no base", "password"), "");
}

TEST_F(DeviceTest, KeepsIdentifiers) {
    const std::string make = "var r = new Runtime(); ",
                      get = make + "print(r.GetUUID(\"a\"), r.GetUUID(\"a\", \"key\"));";
    const std::string both = StartSource(get);
    ASSERT_EQ(both.size(), 73U);
    EXPECT_EQ(StartSource(get), both);
    EXPECT_EQ(StartSource(make + Try("r.GetUUID(\"a-b\")") + Try("r.GetUUID(\"a\", \"other\")") +
                          "print(r.DeleteUUID(\"a\", \"key\"), r.DeleteUUID(\"b\"));"),
              "RTM 26|RTM 27|1 0");
    const std::string later = StartSource(get);
    EXPECT_EQ(later.substr(0, 36), both.substr(0, 36));
    EXPECT_NE(later, both);
}

// Nobody else gets an identifier, and servers know the device by it for ever.
TEST_F(DeviceTest, KeepsIdentifiersOfServersApart) {
    const auto get = [](const char* url) {
        std::string uuid;
        EXPECT_EQ(DeviceUuid("a", "key", ScriptOrigin(OzrUrl(url))).Get(uuid), DeviceUuid::None) << url;
        return uuid;
    };
    const std::string old = get("http://bank:443/"); // as https://bank/ once kept it
    EXPECT_EQ(get("https://bank/"), old);
    EXPECT_NE(get("http://bank:443/"), old);
    EXPECT_EQ(get("https://bank/"), old);
    EXPECT_NE(get("http://localfile/"), get("file:///a"));
}

TEST_F(DeviceTest, CallsTheUsersLibraries) {
    Start(SourcePath("examples/services/services.ozr"));
    EXPECT_EQ(Run("print(//.main.digit.Value); print(//.main.panel.Value);"),
              "Check digit of 490123456789: 4|The panel is shown in sub-mode 0");
    EXPECT_EQ(Run("var r = new Runtime(\"scanner.so\"); print(r.CallDll(\"CheckDigit\", new "
                  "ByteArray(\"000000000001\")));"
                  "try { r.CallDll(\"CheckDigit\", 1.5); } catch (e) { print(e.message); }" +
                  Try("r.CallDll(\"abort\")") + Try("new Runtime(\"..\\\\dll\\\\scanner.so\")") +
                  Try("new Runtime(\"none\")") + Try("//.SetUserSIP($SIP_USER2, \"scanner.so\")") +
                  Try("//.SetUserSIP(0xD0000, \"scanner.so\")")),
              "7|Error occurred in external module. Error 'twelve digits, please'|RTM 101|RTM 100|RTM "
              "100|PKG 104|Func 4");
}

TEST_F(DeviceTest, GivesPluginsTheWindow) {
    Write("machine.settings",
          "[Software\\Vyrn Software\\OzrPlugins]\n\"Bank\" = \"" + BuildPath("plugins/bank.so") + "\"\n");
    EXPECT_EQ(StartSource("import \"plugin:Bank\"; Account ann {} print(Right(Probe.Family(//.ann), 1));"),
              "0"); // not null
}

// A desktop whose one program writes down what it is to open.
class DesktopTest : public DeviceTest {
protected:
    DesktopTest() {
        fs::permissions(Write("opener", "#!/bin/sh\necho \"$1\" >> " + Path("opened") + "\nexit 3\n"),
                        fs::perms::owner_all);
        Write("share/mime/globs2", "50:text/plain:*.txt\n");
        Write("share/applications/o.desktop",
              "[Desktop Entry]\nType=Application\nExec=" + Path("opener") + " %u\n");
        Write("config/mimeapps.list",
              "[Default Applications]\ntext/plain=o.desktop\ninode/directory=o.desktop\n"
              "x-scheme-handler/http=o.desktop\nx-scheme-handler/mailto=o.desktop\n");
        Write("data/root/a.txt", "text");
    }
    std::string Opened() {
        std::string line;
        EXPECT_TRUE(QTest::qWaitFor(
            [&] { return (line = plat::ReadFile(Path("opened")).value_or("")).ends_with('\n'); }, patience));
        fs::remove(Path("opened"));
        return line.substr(0, line.size() - 1);
    }

    const Variable data{"XDG_DATA_HOME", Path("share")}, config{"XDG_CONFIG_HOME", Path("config")};
};

TEST_F(DesktopTest, OpensDocumentsAndLinksButNoPrograms) {
    const std::pair<const char*, std::string> cases[] = {
        {"print(r.ShellOpen(\"/a.txt\", 7));", Path("data/root/a.txt")},
        {"print(r.ShellExplore(\"/temp\"));", Path("data/root/temp")},
        {"Link(\"MAILTO:a@b\"); print(1);", "MAILTO:a@b"},
        {"Link(\"http://h/a b+c?q=a+b%2F#d\"); print(1);", "http://h/a%20b+c?q=a+b%2F#d"},
        {"Link(\"data/root/a.txt\"); print(1);", Path("data/root/a.txt")},
    };
    for (const auto& [source, target] : cases) {
        ASSERT_EQ(StartSource(std::string("var r = new Runtime();") + source), "1") << source;
        EXPECT_EQ(Opened(), target);
    }
    fs::permissions(Write("data/root/runs.txt", "x"), fs::perms::owner_all);
    fs::create_symlink(Write("data/root/x.Desktop", ""), Path("data/root/link.txt"));
    for (const char* name :
         {"data/root/b.CMD", "data/root/Gift.YPM", "data/root/c.ozr", "data/root/a.remmina"})
        Write(name, "");
    for (const std::string name : {"runs.txt", "link.txt", "b.CMD", "Gift.YPM", "c.ozr", "a.remmina"})
        EXPECT_EQ(StartSource(Try("(new Runtime()).ShellEdit(\"" + name + "\")") +
                              Try("Link(\"data/root/" + name + "\")")),
                  "RTM 11|Func 12")
            << name;
    EXPECT_EQ(Run("var r = new Runtime();" + Try("r.ShellOpen(\"none\")") + Try("r.ShellExplore(\"a.txt\")") +
                  Try("Link(\"ftp://h/\")") + "print(r.ShellOpen(\"a.txt\", 5, \"print\"));"),
              "RTM 13|RTM 14|Func 9|0");
}

TEST_F(DesktopTest, GivesTheBrowserAddressesInUtf8) {
    Site site({{"/app/menu.ozr", plat::NarrowFromUtf8("Link(\"駅.html?q=駅+a#b\"); print(1);")}});
    EXPECT_EQ(Start(site.Url("/app/menu.ozr")), "1");
    EXPECT_EQ(Opened(), site.Url("/app/%e9%a7%85.html?q=%e9%a7%85+a#b"));
}

TEST_F(DesktopTest, GoesByTheDesktopsOwnListAndByWiderTypes) {
    Write("share/mime/globs2", "50:text/csv:*.csv\n");
    Write("share/mime/subclasses", "text/csv text/plain\n");
    Write("share/applications/own.desktop", "[Desktop Entry]\nExec=" + Path("opener") + " own\n");
    Write("config/gnome-mimeapps.list", "[Default Applications]\ntext/plain=own.desktop\n");
    const std::string table = Write("data/root/a.csv", "1,2");
    for (const auto& [desktop, opened] : {std::pair("KDE", table), {"ubuntu:GNOME", "own"}}) {
        const Variable current{"XDG_CURRENT_DESKTOP", desktop};
        EXPECT_EQ(StartSource("print((new Runtime()).ShellOpen(\"/a.csv\"));"), "1");
        EXPECT_EQ(Opened(), opened);
    }
}

TEST_F(DesktopTest, StartsAProgramWhenTheUserAgrees) {
    answers = {Press(Qt::Key_Escape)};
    EXPECT_EQ(StartSource("var r = new Runtime();" + Try("r.Exec(\".txt\", \"no\")")), "PKG 22");
    answers = {Press(Qt::Key_Return)}; // refuses, too
    EXPECT_EQ(Run(Try("(new Runtime()).Exec(\".txt\", \"no\")")), "PKG 22");
    answers = {Agree()};
    device->Context().RunSource(
        "var r = new Runtime { function OnEndProcess(e) { print(e.processId, e.exitCode); } };"
        "r.Exec(\".txt\", \"yes\", \"job\");",
        {});
    EXPECT_EQ(AwaitPrint(), "job 3");
    EXPECT_EQ(Opened(), "yes");
}

TEST_F(DeviceTest, MountsTheFolderThatTheUserChooses) {
    const Variable home("HOME", folder.Name());
    Write("Docs/Inner/a.txt", "text");
    const Answer browse = [](QWidget& dialog) {
        dialog.findChild<QPushButton*>({}, Qt::FindDirectChildrenOnly)->click();
    };
    const Answer choose = [](QWidget& chooser) {
        auto* tree = chooser.findChild<QTreeWidget*>();
        EXPECT_EQ(tree->currentItem()->text(0), "Docs");
        for (const bool isOpen : {true, false, true}) tree->currentItem()->setExpanded(isOpen);
        EXPECT_EQ(tree->currentItem()->childCount(), 1);
        tree->setCurrentItem(tree->currentItem()->child(0));
        QTest::keyClick(tree, Qt::Key_Return);
    };
    answers = {Press(Qt::Key_Escape),
               [](QWidget& dialog) {
                   dialog.findChild<QLineEdit*>()->setText("/etc");
                   Agree()(dialog);
               },
               Press(Qt::Key_Return),
               [&](QWidget& dialog) { dialog.findChild<QLineEdit*>()->setText(Path("docs").c_str()); },
               browse,
               choose,
               Agree()};
    const std::string mount = "fs.Mount(\"why\", \"/m\")";
    EXPECT_EQ(StartSource("var fs = new FileSystem(FileSystem.PRIVATE_ROOT);" + Try(mount) + mount +
                          "; print(fs.GetLength(\"/m/a.txt\"));"),
              "RTM 19|4");
}

TEST_F(DeviceTest, ReachesExternalObjects) {
    StartSource("");
    const std::pair<std::string, const char*> cases[] = {
        {"print(o.Type, o.ObjectId > 0, o.Invoke(\"Nothing\") == null);", "T 1 1"},
        {"o.SetProperty(\"p\", \"v\", 3); o.SetProperty(\"p\", 2.5); print(o.GetProperty(\"p\", 3), "
         "o.GetProperty(\"p\"));",
         "v 2.5"},
        {"ExternalObject.SetPropStatic(\"S\", null, \"p\", 7); print(ExternalObject.GetPropStatic(\"S\", "
         "null, \"p\"),"
         "ExternalObject.InvokeStatic(\"S\", \"lib\", \"Tag\", o));",
         "7 15"},
        {"print(o.Invoke(\"Tag\", 3.0), o.Invoke(\"Tag\", 3.5), o.Invoke(\"Tag\", null), o.Invoke(\"Tag\", "
         "new ExtVal(1, ExtVal.UInt64)));",
         "0 8 18 20"},
        {"print(o.Invoke(\"Echo\", new ExtVal(-5000000000, ExtVal.Int64)), o.Invoke(\"Echo\", new "
         "ExtVal(4000000000, ExtVal.UInt32)),"
         "o.Invoke(\"Echo\", new ExtVal(1.5, ExtVal.Single)), o.Invoke(\"Echo\", new ExtVal(1, "
         "ExtVal.Boolean)),"
         "o.Invoke(\"Echo\", new ExtVal(\"Red\", ExtVal.Enume, \"lib\")), o.Invoke(\"Echo\", new "
         "Date(\"2001/02/03 04:05:06\")));",
         "-5000000000 4000000000 1.5 1 Red 2001/02/03 04:05:06"},
        {"var t = \"ab\"; for (var i = 0; i < 12; i++) t = t + t; print(o.Invoke(\"Echo\", t) == t);", "1"},
        {"var v = new ExtVal(21, ExtVal.Int32 + ExtVal.ByRef); o.Invoke(\"Nothing\", 1, v); print(v.Value, "
         "o.Invoke(\"Child\").Type);",
         "42 Child"},
        {"try { o.Invoke(\"Throw\"); } catch (e) { print(e.code, e.message, e.ExtException.Type, "
         "e.ExtException.Invoke(\"Echo\", 1)); }",
         "6 External User Exception happened:it broke Trouble 1"},
        {Try("new ExternalObject(\"Missing\")") + Try("o.GetProperty(\"none\")") +
             Try("o.Invoke(\"Echo\", 1, new ExtVal(1, 15))") + Try("new ExtVal(1)") +
             Try("new ExtVal(1, 17)") + "print(o.Invoke(\"Echo\", 5));",
         "EXTOBJ 2|EXTOBJ 2|EXTOBJ 4|OZR 16|OZR 146|5"},
    };
    for (const auto& [source, expected] : cases)
        EXPECT_EQ(Run("var o = new ExternalObject(\"T\", null);" + source), expected) << source;
    device->Open(Write("next.ozr", "print(ExternalObject.InvokeStatic(\"S\", null, \"Living\"));"));
    EXPECT_EQ(Settle(), "0");
}

TEST_F(DeviceTest, EndsTheLinkToAProgramThatMisbehaves) {
    for (const std::string method : {"WrongStatus", "WrongTag", "TooLong", "WrongPlace", "Die"})
        EXPECT_EQ(StartSource("var o = new ExternalObject(\"T\");" + Try("o.Invoke(\"" + method + "\")") +
                              Try("o.Invoke(\"Nothing\")")),
                  (method == "Die" ? "OZR 10002" : "EXTOBJ 5") + std::string("|OZR 10002"))
            << method;
    options.programFolder = folder.Name();
    const std::string create = Try("new ExternalObject(\"T\")");
    EXPECT_EQ(StartSource(create + create), "OZR 10001|OZR 10003");
    fs::permissions(Write("invoker", "#!/bin/sh\n"), fs::perms::owner_all); // ends before it opens its queues
    EXPECT_EQ(StartSource(create), "OZR 10002");
}

} // namespace
