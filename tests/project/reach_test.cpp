// What a project may reach beyond its own files, and what is asked before.
#include "designer/base/services.h"
#include "designer/base/settings/profile.h"
#include "designer/editor/documents/lock_file.h"
#include "designer/editor/documents/rescued_text.h"
#include "designer/project/files/new_workspace.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/model/project_paths.h"
#include "tests/project/project_fixture.h"

#include <QCryptographicHash>
#include <QFileInfo>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

namespace {

class Reach : public ProjectFixture {};

} // namespace

TEST_F(Reach, IsTheProjectsFolderUntilTheUserAllowsMore) {
    CProject& project = OpenShop();
    Put(Path("key"), "private");
    Put(Path("work-2"), "a name that begins as the folder's does");
    const std::pair<const char*, const char*> links[] = {{"key", "logo.png"},
                                                         {"work/logo.png", "again.png"},
                                                         {"work/notes.txt", "notes.lnk"},
                                                         {"", "above"},
                                                         {"gone", "nothing"}};
    for (const auto& [target, name] : links) ASSERT_TRUE(QFile::link(Path(target), At(name)));
    ASSERT_EQ(mkfifo(At("pipe").toUtf8().constData(), 0600), 0);
    enum { never, afterConsent, always };
    const std::pair<const char*, int> cases[] = {{"notes.txt", always},
                                                 {"notes.lnk", always},
                                                 {"lib/../notes.txt", always},
                                                 {"gone.txt", always},
                                                 {"../work/notes.txt", always},
                                                 {"above/work/notes.txt", always},
                                                 {"../key", afterConsent},
                                                 {"logo.png", afterConsent},
                                                 {"again.png", afterConsent},
                                                 {"above/key", afterConsent},
                                                 {"../work-2", afterConsent},
                                                 {"nothing", afterConsent},
                                                 {"pipe", never},
                                                 {"lib", never}};
    for (const bool isAllowed : {false, true}) {
        if (isAllowed) ProjectConsent(project.Folder()).Give();
        for (const auto& [name, may] : cases)
            EXPECT_EQ(MayHaveFile(project, At(name)), may == always || (isAllowed && may == afterConsent))
                << name;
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

TEST_F(Reach, AnAddressIsTheDesignersOwnOrAskedAbout) {
    CProject& project = OpenShop();
    const QString own = project.GetPreviewUrl();
    const std::pair<QString, QString> cases[] = {
        {"", own},
        {"http://shop.example/app", "http://shop.example/app/"},
        {"HTTPS://shop.example", "HTTPS://shop.example/"},
        {"shop.example", "http://shop.example/"},
        {"file:///proc/self/cwd/case/", "file:///proc/self/cwd/case/"},
        {"FILE:///srv", "FILE:///srv/"},
        {" file:///srv/", " file:///srv/"},
        {"/srv/shop.oza", "/srv/shop.oza/"},
        {"http://yoxdesigner.invalid/Other_0/forms/", own},
        {"YoxDesigner.Invalid:80/Other_0", own}};
    for (const auto& [server, address] : cases) {
        project.Settings().targetServerUrl = server;
        EXPECT_EQ(project.GetPreviewUrl(), address);
        EXPECT_EQ(HasOwnAddress(project), address != own) << server.toStdString();
    }
    project.Settings().targetServerUrl.clear();
    project.SetName("Other_0/forms");
    EXPECT_EQ(project.GetPreviewUrl(), "http://yoxdesigner.invalid/Other_0_forms_0/");
}

TEST_F(Reach, AStrangersProjectIsAskedAboutOnce) {
    Settings().userTools = {{"Deploy", "/bin/deploy"}};
    const QString longName(5000, 'n');
    const QString text = QString::fromStdString(Stored(R"(<YoxDesigner fileversion="04.05.00">
	<project name="%1"><pretesttool><tool no="0" name="Deploy" command="" /></pretesttool></project>
</YoxDesigner>
)"));
    for (const QString name : {"gift", "known"}) {
        Put(At(name) + "/a.ypm", text.arg(longName).toStdString());
        if (name == "gift")
            ExpectChoice(longName.left(100) + "… wants more than its own files", "consent.refuse");
        else
            Settings().recentProjects.Push(At(name) + "/a.ypm"); // in days when nobody was asked
        CProject& project = Open(name + "/a.ypm");
        ProjectConsent consent(project.Folder());
        EXPECT_EQ(consent.StrangerKey().isEmpty(), name == "known");
        EXPECT_EQ(consent.AskOnce("a"), name == "known");
        Run("project.releaseProject");
        Open(name + "/a.ypm");
        EXPECT_EQ(ProjectConsent(At(name) + '/').IsGiven(), name == "known"); // though it is a recent one now
    }
    // Earlier versions kept no birth of the folder.
    const QByteArray key = QCryptographicHash::hash(FileKey(At("known")).toUtf8(), QCryptographicHash::Sha1);
    const QString section = "AllowedProjects\\" + key.toHex();
    ProfileWriter().Delete(section, "Birth");
    Run("project.releaseProject");
    Open("known/a.ypm");
    EXPECT_EQ(GetProfileString(section, "Birth").isEmpty(), !QFileInfo(At("known")).birthTime().isValid());
    // One has asked about an archive that somebody else had added.
    ProfileWriter().SetString(section, "Refused", "alib.oza");
    EXPECT_TRUE(ProjectConsent(At("known")).IsRefused());
}

TEST_F(Reach, AProjectThatIsMadeAmongFilesOfOthersIsAStrangers) {
    Put(At("gift/CVS/Root"), ":ext;CVS_RSH=x.sh:u@h:/r\n");
    OpenShop();
    for (const char* name : {"gift", "new"}) {
        ASSERT_TRUE(CreateWorkspace(Root(), At(name), "a", nullptr));
        EXPECT_EQ(ProjectConsent(At(name)).IsGiven(), *name == 'n') << name;
    }
    // So is what comes into the place of an own one that has gone, where the disk tells.
    ASSERT_TRUE(QDir(At("new")).removeRecursively() && QDir().mkdir(At("new")));
    EXPECT_EQ(ProjectConsent(At("new")).IsGiven(), !QFileInfo(At("new")).birthTime().isValid());
}

TEST_F(Reach, ALockBesideALinkHoldsNoPrivateText) {
    Put(Path("letter"), "");
    ASSERT_TRUE(QFile::link(Path("letter"), At("notes.txt")));
    ExpectChoice("Shop wants more", "consent.refuse");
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
