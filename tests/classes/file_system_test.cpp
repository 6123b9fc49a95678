// What scripts' file systems ask of the user, and what they keep of the answers.
#include "engine/classes/files/file_messages.h"
#include "engine/io/files/file_proposal.h"
#include "engine/io/files/mount_memory.h"
#include "engine/io/files/private_root.h"
#include "engine/io/files/virtual_path.h"
#include "platform/base/files/files.h"
#include "tests/vm/test_host.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <set>

namespace {

namespace fs = std::filesystem;

// Counts the questions, and chooses a file when it is asked for one.
class FileHost : public TestHost {
public:
    FileHost() {
        setenv("YOX_SETTINGS_FOLDER", work_.Name().c_str(), 1);
        setenv("HOME", home_.Name().c_str(), 1);
        EXPECT_TRUE(context->SetWorkFolder(work_.Name()));
    }

    bool PostShellMessage(std::unique_ptr<ShellMessage> message) override {
        if (message->kind == ShellMessageKind::MessageBox)
            questions += static_cast<const ShellMessageBox&>(*message).title + "\n";
        if (message->kind == ShellMessageKind::FileSelection) {
            auto& box = static_cast<ShellFileSelectionBox&>(*message);
            questions += box.title + " " + box.fileName + "\n";
            box.fileName = chosenFile;
        }
        if (message->kind == ShellMessageKind::MountConfirm) {
            auto& confirm = static_cast<ShellMountConfirm&>(*message);
            questions += confirm.label + " " + confirm.mountPoint + "\n";
            confirm.asksNoMore = asksNoMore;
        }
        return TestHost::PostShellMessage(std::move(message));
    }

    std::string Try(const std::string& code) {
        return Run("var f = new FileSystem(); try { " + code + " } catch (e) { print(e.method, e.code); }");
    }

    std::string Root() const { return context->GetRootFolder(); }
    const std::string& Home() const { return home_.Name(); }

    std::string questions, chosenFile;
    bool asksNoMore = false;

private:
    plat::TempFolder work_, home_;
};

void Write(const std::string& name, std::string_view text = "text") {
    fs::create_directories(fs::path(name).parent_path());
    ASSERT_FALSE(plat::WriteFile(name, text));
}

} // namespace

TEST(FileSystem, AsksBeforeItChangesTheDisk) {
    FileHost host;
    Write(host.Root() + "/a/one");
    Write(host.Root() + "/a/sub/two");
    Write(host.Root() + "/b/a/one", "old");
    host.answer = ShellMessageBox::NoPressed;
    EXPECT_EQ(host.Try("print(f.DeleteFile(\"a\"), f.DeleteFile(\"a/one\"), f.Copy(\"a/one\", \"b/a\"), "
                       "f.Copy(\"a\", \"b\"), f.Rename(\"a\", \"none/x\"));"),
              "0 0 0 1 0\n"); // a folder that the user leaves out counts as done
    EXPECT_EQ(host.questions, "Confirm Folder Delete\nConfirm File Delete\nConfirm File Replace\n"
                              "Confirm Folder Replace\nMove\n");
    EXPECT_EQ(plat::ReadFile(host.Root() + "/b/a/one"), "old");
    host.answer = ShellMessageBox::YesPressed;
    EXPECT_EQ(host.Try("print(f.Copy(\"a\", \"b\"), f.Rename(\"a\", \"none/x\"), f.DeleteFile(\"none\"));"),
              "1 1 1\n");
    EXPECT_EQ(plat::ReadFile(host.Root() + "/b/a/one"), "text");
    EXPECT_TRUE(fs::exists(host.Root() + "/b/a/sub/two"));
    EXPECT_FALSE(fs::exists(host.Root() + "/none"));
}

TEST(FileSystem, NeverFollowsLinksOutOfItsFolders) {
    FileHost host;
    const std::string secret = host.Home() + "/secret";
    Write(secret);
    Write(host.Root() + "/a/file", "new");
    Write(host.Root() + "/b/a/other");
    fs::create_symlink(host.Home(), host.Root() + "/a/out");
    fs::create_symlink(secret, host.Root() + "/b/a/file");
    fs::create_symlink(host.Home() + "/unborn", host.Root() + "/dangling");
    EXPECT_EQ(host.Try("f.Open(\"dangling\", FileSystem.OPEN_WRITE);"), "RTM 1\n");
    EXPECT_FALSE(fs::exists(host.Home() + "/unborn"));
    EXPECT_EQ(host.Try("f.Exists(\"a/out/secret\");"), "RTM 1\n");
    EXPECT_EQ(host.Try("print(f.GetLength(\"a/out/secret\"), f.GetLength(\"" + secret + "\"));"), "-1 -1\n");
    EXPECT_EQ(host.Try("print(f.Copy(\"a\", \"b\", 2), f.DeleteFile(\"a\", 2), f.DeleteFile(\"b\", 2));"),
              "1 1 1\n");
    EXPECT_EQ(plat::ReadFile(secret), "text");
}

TEST(FileSystem, KeepsReadOnlyFilesInAFolderThatIsDeleted) {
    constexpr uid_t nobody = 65534; // the administrator may write everything
    const bool isAdministrator = geteuid() == 0;
    ASSERT_TRUE(!isAdministrator || seteuid(nobody) == 0);
    {
        FileHost host;
        Write(host.Root() + "/a/b/kept");
        fs::permissions(host.Root() + "/a/b/kept", fs::perms::owner_read);
        EXPECT_EQ(host.Try("print(f.DeleteFile(\"a\", 6), f.Exists(\"a/b/kept\"));"), "0 1\n");
    }
    ASSERT_TRUE(!isAdministrator || seteuid(0) == 0);
}

TEST(FileSystem, RenamesToAnotherLetterCase) {
    FileHost host;
    Write(host.Root() + "/Case.txt");
    Write(host.Root() + "/Sub/x");
    EXPECT_EQ(host.Try("print(f.Rename(\"/Case.txt\", \"case.TXT\"), f.Rename(\"/SUB\", \"/sub\"), "
                       "f.Rename(\"/sub\", \"/sub\"));"),
              "1 1 0\n");
    EXPECT_TRUE(fs::exists(host.Root() + "/case.TXT") && fs::exists(host.Root() + "/sub/x"));
}

TEST(FileSystem, TellsWhenItCannotMakeTheApplicationsFolder) {
    FileHost host;
    Write(host.context->GetWorkFolder() + "/private_root", "in the way");
    EXPECT_EQ(host.Try("f = new FileSystem(FileSystem.PRIVATE_ROOT);"), "RTM 28\n");
}

TEST(FileSystem, ListsOnlyWhatScriptsCanOpen) {
    FileHost host;
    for (const char* name : {"/notes...txt", "/a..b"}) Write(host.Root() + name);
    EXPECT_EQ(host.Try("print(f.ListFiles().length, f.FindFiles()[0], f.GetLength(f.List()[0]));"),
              "1 a..b 4\n");
}

TEST(FileSystem, ReachesEveryFileByTheNameThatItLists) {
    FileHost host;
    const std::set<std::string> names = {"café",     "cafe", "〜",          "～",   "−1",        "￠",
                                         "か\u3099", "が",   "caf％c3％a9", "a\\b", "wrong\xFF", "😀"};
    for (const std::string& name : names) Write(host.Root() + "/" + name, name);
    EXPECT_EQ(host.Try("var all = f.ListFiles(); f.CreateDir(\"/new\"); print(all.length);"
                       "for (var i = 0; i < all.length; i++) {"
                       "    var file = f.Open(all[i], FileSystem.OPEN_APPEND); file.WriteString(\"+\");"
                       "    file.Close();"
                       "    var copy = \"/new/\" + Str(i); var renamed = \"/\" + Str(i) + all[i];"
                       "    if (!f.Copy(all[i], copy, 6) || !f.Rename(all[i], renamed, 6) ||"
                       "        f.GetLength(f.MapPath(renamed)) != f.GetLength(copy) ||"
                       "        !f.DeleteFile(renamed, 6)) print(all[i]);"
                       "}"
                       "print(f.ListFiles().length);"),
              "12\n0\n");
    std::set<std::string> copies;
    for (const auto& each : fs::directory_iterator(host.Root() + "/new"))
        copies.insert(plat::ReadFile(each.path()).value());
    EXPECT_EQ(copies.size(), names.size());
    for (const std::string& name : names) EXPECT_TRUE(copies.contains(name + "+")) << name;
}

// Its folder was that of whoever answers http for the host.
TEST(FileSystem, MovesTheFilesOfHttpsApplicationsOnce) {
    FileHost host;
    const std::string work = host.context->GetWorkFolder(), old = work + "/private_root/bank";
    const ScriptOrigin bank(OzrUrl("https://bank/a.ozr"));
    Write(old + "/secret");
    ASSERT_TRUE(MountMemory::Open("bank")->Keep("/m", {"/photos", true}));
    const std::string root = OpenPrivateRoot(work, bank).value();
    EXPECT_EQ(plat::ReadFile(root + "/secret"), "text");
    EXPECT_FALSE(fs::exists(old));
    EXPECT_EQ(MountMemory::Open(bank.StoreName())->Find("/m")->folder, "/photos");
    EXPECT_FALSE(MountMemory::Open("bank")->Find("/m"));
    Write(old + "/later");
    EXPECT_EQ(OpenPrivateRoot(work, bank), root);
    EXPECT_TRUE(fs::exists(old + "/later"));
}

TEST(FileSystem, CopiesAMountedFolder) {
    FileHost host;
    Write(host.Home() + "/photos/x.jpg");
    host.answer = 0;
    EXPECT_EQ(host.Try("f = new FileSystem(FileSystem.PRIVATE_ROOT); f.Mount(\"\", \"/m\", \"" + host.Home() +
                       "/photos\"); print(f.Copy(\"/m\", \"/backup\", 6), f.Exists(\"/backup/x.jpg\"), "
                       "f.Rename(\"/m\", \"/n\", 6));"),
              "1 1 0\n");
}

TEST(FileSystem, HoldsTablesAndDocumentsThatAreReadAsTheirMarkSays) {
    const std::string utf8 = "\xEF\xBB\xBF", utf16 = "\xFF\xFE", pear = "\x97\x9C", kana = "\xC5\xBC";
    const std::string read = "print(t.find(0, \"0==" + pear + "\"), t.rows, t.getCell(t.rows - 1, 1));";
    const struct {
        std::string bytes, printed;
    } tables[] = {
        {utf8 + "梨,Café\n", "0 1 Cafe\n"},
        {utf8 + "梨,3\nx," + pear + "\nx," + kana + "\n", "0 3 " + kana + "\n"}, // from a script
        {utf8 + "梨,3\nx," + pear + "\nx,Café\n", "0 3 Cafe\n"},
        {utf16 + std::string("\xA8\x68,\0x\0", 6), "0 1 x\n"},
        {pear + ",x", "0 1 x\n"},
        {utf8, "-1 0 null\n"},
    };
    FileHost host;
    for (const auto& each : tables) {
        Write(host.Root() + "/t.csv", each.bytes);
        for (const char* way : {"t.load(f.Open(\"t.csv\", 1));", "t.parse(f.Open(\"t.csv\", 1).Read());"})
            EXPECT_EQ(host.Try("var t = new CSVDocument(); " + (way + read)), each.printed) << way;
    }
    Write(host.Root() + "/t.json", utf8 + "{ \"a\" : \"梨\" }");
    EXPECT_EQ(host.Try("var j = new JSONDocument(); j.load(f.Open(\"t.json\", 1)); print(j.Value[\"a\"]);"),
              pear + "\n");
}

TEST(FileSystem, FindsWhatOpenFilesHold) {
    FileHost host;
    EXPECT_EQ(
        host.Try("var t = new CSVDocument(); t.parse(\"1008,4711\"); t.save(f.Open(\"new\", 2));"
                 "print(f.GetLength(\"new\"), f.Copy(\"new\", \"good\", 6), f.GetLength(\"good\"));"
                 "var log = f.Open(\"log\", 2); log.WriteString(\"abc\");"
                 "print(f.Open(\"log\", 1).Read(), f.Copy(\"log\", \"good\", 6));"
                 "log.WriteString(\"de\"); log.Close(); print(f.GetLength(\"good\"), f.GetLength(\"log\"));"),
        "10 1 10\nabc 1\n3 5\n");
}

TEST(FileSystem, OpensWhatTheUserChooses) {
    FileHost host;
    host.chosenFile = host.Home() + "/chosen";
    host.answer = 0;
    EXPECT_EQ(
        host.Try("var file = f.SaveDialog(\"Save\", \"\", \"txt\", \"a.txt\"); file.WriteString(\"abc\");"
                 "file.Close(); file = f.OpenDialog(\"Open\", \"\", \"\", \"\"); print(file.Read());"),
        "abc\n");
    EXPECT_EQ(host.questions, "Save a.txt\nOpen \n");
    host.answer = 21;
    EXPECT_EQ(host.Try("f.OpenDialog(\"\", \"\", \"\", \"\");"), "PKG 21\n");
}

// One Enter opens or overwrites what a dialog proposes.
TEST(FileSystem, ProposesNothingHiddenForServers) {
    const FileHost host;
    const std::string &home = host.Home(), own = host.Root() + "/.data";
    fs::create_directories(home + "/Docs");
    fs::create_directories(own);
    fs::create_symlink(home + "/.config/later", home + "/Docs/link");
    const std::pair<std::string, std::string> cases[] = {
        {home + "/Docs/a.txt", home + "/Docs/a.txt"},
        {"Docs/a.txt", "Docs/a.txt"},
        {"", ""},
        {own + "/a.txt", own + "/a.txt"},
        {home + "/.config/autostart/x.desktop", home + "/x.desktop"},
        {home + "/Docs/../.ssh/id", home + "/id"},
        {home + "/Docs/link", home + "/link"},
        {"~/.ssh/id", home + "/id"},
        {".netrc", home + "/"},
        {own + "/../../.netrc", home + "/"},
        {home + "/a\".netrc\"", home + "/a.netrc"}}; // the dialog would take this for two names
    for (const auto& [name, proposed] : cases) EXPECT_EQ(ProposedFile(name, {host.Root()}), proposed) << name;
}

TEST(FileSystem, ShowsThatItLooksAtTheDisk) {
    FileHost host;
    EXPECT_EQ(host.Try("f.Exists(\"a\"); f.IsFile(\"a\"); f.IsDirectory(\"a\"); f.ChangeDir(\"/\"); "
                       "f.CreateTempFile(\"a\");"),
              "");
    const auto statuses = host.Statuses();
    for (const int phase : {ShellStatus::Begin, ShellStatus::End})
        EXPECT_EQ(std::ranges::count(statuses, std::pair<int, int>(ShellStatus::LocalData, phase)), 5);
}

TEST(FileSystem, MountsFoldersThatTheUserAllows) {
    FileHost host;
    const std::string folder = host.Home() + "/photos";
    Write(folder + "/x.jpg");
    const std::string script = "f = new FileSystem(FileSystem.PRIVATE_ROOT); f.Mount(\"show\", \"/SD\", \"";
    const std::string look =
        "\"); print(f.GetLength(\"/sd/x.jpg\"), f.FindFiles(\"/*\")[0], f.Exists(\"/sdcard\"));";
    host.answer = 17;
    EXPECT_EQ(host.Try(script + folder + look), "RTM 19\n");
    host.answer = 0;
    EXPECT_EQ(host.Try(script + host.Home() + look), "RTM 9\n");
    host.asksNoMore = true;
    EXPECT_EQ(host.Try(script + folder + look), "4 SD 0\n");
    EXPECT_EQ(host.questions, "show /SD\nshow /SD\nshow /SD\n");
    // Now the answer is known, and the folder as well.
    EXPECT_EQ(host.Try(script + look +
                       "f.ChangeDir(\"/sd\"); try { f.Mount(\"\", \"/sd\"); } "
                       "catch (e) { print(e.code); } f.Unmount(\"/SD\");"),
              "4 SD 0\n17\nRTM 21\n");
    EXPECT_EQ(host.Try(script + look +
                       "print(f.DeleteFile(\"/sd\", 2)); f.Unmount(\"/sd\", true);"
                       "print(f.List().length); f.Unmount(\"/sd\");"),
              "4 SD 0\n0\n0\nRTM 20\n");
    EXPECT_TRUE(fs::exists(folder));
    host.answer = 17;
    EXPECT_EQ(host.Try(script + folder + look), "RTM 19\n");
}

TEST(FileSystem, ServesTheClassRuntime) {
    FileHost host;
    Write(host.Root() + "/a/b.none");
    const std::string script = "f.ChangeDir(\"a\"); (new Runtime(f)).ShellOpen(\"";
    EXPECT_EQ(host.Try(script + "missing\");"), "RTM 13\n");
    EXPECT_EQ(host.Try(script + "b.none\");"), "RTM 30\n"); // found, and refused by the user
}

TEST(MountableFolders, AreTheUsersOwnAndNotHidden) {
    const FileHost host;
    const std::string& home = host.Home();
    fs::create_directories(home + "/.ssh/keys");
    fs::create_directories(home + "/a/b");
    fs::create_symlink("/usr", home + "/usr");
    fs::create_symlink(home + "/.ssh", home + "/keys");
    for (const char* name : {"/a", "/a/b", "/a/../a/"}) EXPECT_TRUE(IsMountableFolder(home + name)) << name;
    for (const std::string& name : {home, home + "/.ssh", home + "/.ssh/keys", home + "/usr", home + "/keys",
                                    home + "/none", std::string("/"), std::string("/usr"), std::string()})
        EXPECT_FALSE(IsMountableFolder(name)) << name;

    constexpr auto list = u"Software\\Vyrn Software\\yoxbrowser\\4.1\\Settings\\MountableFolders";
    EXPECT_FALSE(IsListedForMounts("/usr/share"));
    ASSERT_TRUE(plat::SettingsKey::Open(list, true)->Set(u"shared", u"/usr/share/"));
    EXPECT_TRUE(IsListedForMounts("/usr/share"));
    for (const char* name : {"/usr", "/usr/share/doc", ""}) EXPECT_FALSE(IsListedForMounts(name)) << name;
}

TEST(VirtualPaths, StayBelowTheRoot) {
    const std::pair<const char*, const char*> cases[] = {
        {"c", "/a/b/c"},
        {"../c", "/a/c"},
        {"/../x", "/x"},
        {".", "/a/b"},
        {"", "/"},
        {"..\\..\\..\\x", "/x"},
        {"/x//y/", "/x/y"},
        {"\x95\x5C\\..\\x", "/a/b/x"},
        {"\x95/../../x", "/a/x"},
        {"/..", "/"},
    };
    for (const auto& [path, normal] : cases) EXPECT_EQ(NormalPath(path, "/a/b"), normal) << path;
    EXPECT_FALSE(NormalPath("a/.../b", "/"));
    EXPECT_FALSE(NormalPath(std::string_view("a\0b", 3), "/"));
}
