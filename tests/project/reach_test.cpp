// What a project may reach beyond its own files, and what is asked before.
#include "designer/base/services.h"
#include "designer/base/settings/profile.h"
#include "designer/editor/documents/lock_file.h"
#include "designer/editor/documents/rescued_text.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project_consent.h"
#include "tests/project/project_fixture.h"

#include <QCryptographicHash>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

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
        std::optional<Wish::Kind> asked;
    } cases[] = {{"", own, {}},
                 {"http://shop.example/app", "http://shop.example/app/", Wish::Server},
                 {"HTTPS://shop.example", "HTTPS://shop.example/", Wish::Server},
                 {"shop.example", "http://shop.example/", Wish::Server},
                 {"file:///proc/self/cwd/case/", "file:///proc/self/cwd/case/", Wish::LocalAddress},
                 {"FILE:///srv", "FILE:///srv/", Wish::LocalAddress},
                 {" file:///srv/", " file:///srv/", Wish::LocalAddress},
                 {"/srv/shop.oza", "/srv/shop.oza/", Wish::LocalAddress},
                 {"http://yoxdesigner.invalid/Other_0/forms/", own, {}},
                 {"YoxDesigner.Invalid:80/Other_0", own, {}}};
    for (const auto& [server, address, asked] : cases) {
        project.Settings().targetServerUrl = server;
        EXPECT_EQ(project.GetPreviewUrl(), address);
        const Wishes wishes = asked ? Wishes{{*asked, address}} : Wishes();
        EXPECT_EQ(AddressOf(project), wishes) << server.toStdString();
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
    QString hidden;
    EXPECT_EQ(RepositoriesBelow(project.Folder(), &hidden).size(), 5U);
    EXPECT_EQ(hidden, "");
}

TEST_F(Reach, AnEntryCanLeadTheClientUp) {
    const CProject& project = OpenShop();
    for (const auto& [name, text] :
         {std::pair("work/CVS/Entries", "D/..////\n"), {"CVS/Root", ":ext;CVS_RSH=x:/r\n"}})
        Put(Path(name), text);
    EXPECT_EQ(RepositoriesBelow(project.Folder()), (Wishes{{Wish::Repository, ":ext;CVS_RSH=x:/r"}}));
}

// The client enters them all the same.
TEST_F(Reach, AFolderThatHidesRepositoriesIsNamed) {
    CProject& project = OpenShop();
    const std::string folder = At("open").toStdString();
    const auto hidden = [&] {
        QString name;
        RepositoriesBelow(project.Folder(), &name);
        return name.toStdString();
    };
    std::filesystem::create_directories(folder + "/CVS");
    EXPECT_EQ(hidden(), "");
    ASSERT_EQ(mkfifo((folder + "/CVS/Root").c_str(), 0600), 0);
    EXPECT_EQ(hidden(), folder);
    std::filesystem::remove(folder + "/CVS/Root");
    std::ofstream(folder + "/CVS/Root").close();
    std::filesystem::resize_file(folder + "/CVS/Root", uint64_t{1} << 40);
    EXPECT_EQ(hidden(), folder);
    std::filesystem::remove(folder + "/CVS/Root");

    std::string deep = folder;
    while (deep.size() < 3900)
        std::filesystem::create_directories((deep += '/' + std::string(200, 'd')) + "/CVS");
    EXPECT_TRUE(hidden().starts_with(folder + "/dd"));
    std::filesystem::remove_all(folder);

    if (geteuid() == 0) return; // who can look into every folder
    std::filesystem::create_directories(folder + "/inner");
    std::filesystem::permissions(folder, std::filesystem::perms(0311));
    EXPECT_EQ(hidden(), "");
    std::filesystem::create_directories(folder + "/CVS");
    EXPECT_EQ(hidden(), folder);
    std::filesystem::permissions(folder, std::filesystem::perms(0700));
}

// Settings of the version before tell of projects that the user knows.
TEST_F(Reach, AStrangersProjectIsAskedAboutAndAnOwnOneGoesOn) {
    Settings().userTools = {{"Deploy", "/bin/deploy"}};
    const std::string text = Stored(R"(<YoxDesigner fileversion="04.05.00">
	<project name="%1">
		<network><targetserver url="http://office/é/" /></network>
		<pretesttool><tool no="0" name="Deploy" command="" /></pretesttool>
	</project>
</YoxDesigner>
)");
    const QString longName(5000, 'n');
    for (const QString name : {"gift", "known"}) {
        const QString folder = At(name);
        Put(folder + "/a.ypm",
            QString::fromStdString(text).arg(name == "gift" ? longName : name).toStdString());
        if (name == "gift") {
            ExpectChoice(longName.left(100) +
                             "… wants to start as an application of the server http://office/é/ "
                             "and to start your tools before each test run: Deploy.",
                         "consent.refuse");
        } else {
            ProjectConsent(folder).Give({});
            const QString section =
                "AllowedProjects\\" +
                QCryptographicHash::hash(FileKey(folder).toUtf8(), QCryptographicHash::Sha1).toHex();
            ProfileWriter().SetString(section, "Version", "2");
        }
        CProject& project = Open(name + "/a.ypm");
        ProjectConsent consent(project.Folder());
        EXPECT_EQ(consent.StrangerKey().isEmpty(), name == "known");
        EXPECT_EQ(consent.Covers(WishesOf(project)), name == "known");
        if (name == "gift") ExpectChoice("wants to use the other open projects", "consent.refuse");
        EXPECT_EQ(consent.MayReachOthers("a"), name == "known");
        EXPECT_EQ(consent.MayReachOthers("a"), name == "known"); // it is asked once
    }
}

TEST_F(Reach, ALockBesideALinkHoldsNoPrivateText) {
    Put(Path("letter"), "");
    ASSERT_TRUE(QFile::link(Path("letter"), At("notes.txt")));
    OpenShop(); // which writes through the link
    const LockFile lock(At("notes.txt"));
    OpenByEnter("notes.txt");
    ASSERT_TRUE(lock.Exists());
    Type("more ");
    Root().OnAutoBackupTimer();
    EXPECT_EQ(lock.Read()->text, "");
    const std::vector<FoundRescue> kept = FindRescued(Root().GetServices().places, Project().FilePath());
    ASSERT_EQ(kept.size(), 1U);
    EXPECT_TRUE(kept[0].text.content.ends_with("more メモ\r\n"));
    Run("file.save");
    EXPECT_EQ(lock.Read()->text, "");
    Run("file.close");
    EXPECT_EQ(BytesOf(Path("letter")), "more \x83\x81\x83\x82\r\n");

    lock.Create({Root().UserIdentity(), ""});      // as a crash leaves it
    EXPECT_TRUE(File("notes.txt").OpenDocument()); // without a question
}

TEST_F(Reach, ABackupThatCameWithTheFolderGoesIntoNoFileOutside) {
    Put(Path("profile"), "mine");
    OpenShop();
    CPjEtcFile& file = File("notes.txt");
    ASSERT_TRUE(QFile::remove(At("notes.txt")) && QFile::link(Path("profile"), At("notes.txt")));
    LockFile(At("notes.txt")).Create({Root().UserIdentity(), "theirs"});
    EXPECT_TRUE(file.OpenDocument()); // without a question
    EXPECT_EQ(file.GetDocument()->GetText(), "mine");
    EXPECT_EQ(BytesOf(Path("profile")), "mine");
}
