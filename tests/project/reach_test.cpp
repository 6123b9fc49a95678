// What a project may reach beyond its own files, and what is asked before.
#include "designer/editor/documents/lock_file.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project_consent.h"
#include "tests/project/project_fixture.h"

#include <filesystem>
#include <fstream>
#include <sys/stat.h>

namespace {

class Reach : public ProjectFixture {};

} // namespace

TEST_F(Reach, IsTheProjectsFolderAndWhatTheUserAllows) {
    CProject& project = OpenShop();
    Put(Path("key"), "private");
    Put(Path("shared.ozr"), "shared");
    Put(Path("work-2"), "a name that begins as the folder's does");
    const std::pair<const char*, const char*> links[] = {{"key", "logo.png"},
                                                         {"work/logo.png", "again.png"},
                                                         {"work/notes.txt", "notes.lnk"},
                                                         {"", "above"},
                                                         {"gone", "nothing"}};
    for (const auto& [target, name] : links) ASSERT_TRUE(QFile::link(Path(target), At(name)));
    ASSERT_EQ(mkfifo(At("pipe").toUtf8().constData(), 0600), 0);
    ProjectConsent(project.Folder()).Give({{Wish::File, Path("shared.ozr")}});
    const std::pair<const char*, bool> cases[] = {{"notes.txt", true},
                                                  {"notes.lnk", true},
                                                  {"lib/../notes.txt", true},
                                                  {"gone.txt", true},
                                                  {"../work/notes.txt", true},
                                                  {"../shared.ozr", true},
                                                  {"above/shared.ozr", true},
                                                  {"../key", false},
                                                  {"logo.png", false},
                                                  {"again.png", false},
                                                  {"above/key", false},
                                                  {"above/work/notes.txt", true},
                                                  {"../work-2", false},
                                                  {"nothing", false},
                                                  {"pipe", false},
                                                  {"lib", false},
                                                  {"/proc/self/environ", false}};
    for (const auto& [name, may] : cases) {
        const QString path = *name == '/' ? name : At(name);
        EXPECT_EQ(MayHaveFile(project, path), may) << name;
    }
}

// A project file can be saved there by chance, or by a browser.
TEST_F(Reach, InTheHomeFolderHoldsNoHiddenFiles) {
    const CProject& project = OpenShop();
    ASSERT_TRUE(QFile::link(At(".ssh"), At("keys")) && QDir().mkpath(At(".ssh")));
    const QByteArray home = qgetenv("HOME");
    const std::pair<QString, bool> homes[] = {
        {At(""), false}, {At("ann"), false}, {At(".ssh"), true}, {Path(""), true}};
    for (const auto& [folder, mayHaveKeys] : homes) {
        const bool isAnn = folder.endsWith("ann");
        qputenv("HOME", folder.toUtf8());
        EXPECT_EQ(MayHaveFile(project, At(isAnn ? "ann/.ssh/id" : ".ssh/id")), mayHaveKeys)
            << folder.toStdString();
        EXPECT_EQ(MayHaveFile(project, At("keys/id")), mayHaveKeys || isAnn) << folder.toStdString();
        EXPECT_TRUE(MayHaveFile(project, At("notes.txt"))) << folder.toStdString();
    }
    qputenv("HOME", home);
}

TEST_F(Reach, AnAddressIsAServersOrAskedAbout) {
    CProject& project = OpenShop();
    const QString own = project.GetPreviewUrl();
    const struct {
        QString server, address;
        bool isLocal;
    } cases[] = {{"", own, false},
                 {"http://shop.example/app", "http://shop.example/app/", false},
                 {"file:///proc/self/cwd/case/", "file:///proc/self/cwd/case/", true},
                 {"FILE:///srv", "FILE:///srv/", true},
                 {" file:///srv/", " file:///srv/", true},
                 {"/srv/shop.oza", "/srv/shop.oza/", true},
                 {"http://yoxdesigner.invalid/Other_0/forms/", own, false},
                 {"YoxDesigner.Invalid:80/Other_0", own, false}};
    for (const auto& [server, address, isLocal] : cases) {
        project.Settings().targetServerUrl = server;
        EXPECT_EQ(project.GetPreviewUrl(), address);
        EXPECT_EQ(LocalAddressOf(project).size(), isLocal ? 1U : 0U) << server.toStdString();
    }
    project.Settings().targetServerUrl.clear();
    project.SetName("Other_0/forms");
    EXPECT_EQ(project.GetPreviewUrl(), "http://yoxdesigner.invalid/Other_0_forms_0/");
}

TEST_F(Reach, RepositoriesAreFoundUnderAnyName) {
    CProject& project = OpenShop();
    int number = 0;
    for (const std::string name : {"plain", "p\xFF", "店", ".hidden", "a\nb"}) {
        const std::string folder = At("").toStdString() + name + "/CVS";
        std::filesystem::create_directories(folder);
        std::ofstream(folder + "/Root") << "/root" << ++number << '\n';
    }
    EXPECT_EQ(RepositoriesBelow(project.Folder()).size(), 5U);
}

TEST_F(Reach, ABackupGoesIntoNoFileOutsideUnasked) {
    Put(Path("profile"), "mine");
    CProject& project = OpenShop();
    CPjEtcFile& file = File("notes.txt");
    ASSERT_TRUE(QFile::remove(At("notes.txt")) && QFile::link(Path("profile"), At("notes.txt")));
    const LockFile lock(At("notes.txt"));
    lock.Create({Root().UserIdentity(), "theirs"});
    ExpectChoice(Path("profile"), "project.recover");
    ExpectChoice(Path("profile"), "consent.refuse");
    EXPECT_FALSE(file.OpenDocument());
    EXPECT_EQ(BytesOf(Path("profile")), "mine");
    EXPECT_EQ(lock.Read()->text, "theirs");

    ExpectChoice(Path("profile"), "project.recover");
    ExpectChoice(Path("profile"), "consent.allow");
    EXPECT_TRUE(file.OpenDocument());
    EXPECT_EQ(BytesOf(Path("profile")), "theirs");
    EXPECT_TRUE(MayHaveFile(project, At("notes.txt")));
}
