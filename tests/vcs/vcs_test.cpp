// Version control in the real window, with the real client.
#include "designer/base/files/paths.h"
#include "designer/base/settings/designer_settings.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/path_edit.h"
#include "designer/editor/documents/generic_file_doc.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/project_room.h"
#include "designer/project/view/project_tree.h"
#include "designer/vcs/client/cvs_root.h"
#include "designer/vcs/views/history_page.h"
#include "tests/designer/fixture/designer_test.h"

#include <QAbstractButton>
#include <QDialog>
#include <QDir>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QProcess>
#include <QTcpServer>
#include <QTreeWidget>
#include <fcntl.h>
#include <pwd.h>
#include <unistd.h>

namespace {

using enum VersionState;
using Fields = std::vector<std::pair<QString, QString>>;

const std::string picture("\x89PNG\r\n$Id$\0\n", 12);
const std::string shiftJis = "// \x93\xfa\x96\x7b\x8c\xea\r\n";

// Hands each connection to a real password server.
class PasswordServer : public QTcpServer {
public:
    explicit PasswordServer(QString root) : root_(std::move(root)) { listen(QHostAddress::LocalHost); }
    ~PasswordServer() override {
        for (QProcess* server : findChildren<QProcess*>()) server->waitForFinished();
    }

private:
    void incomingConnection(qintptr descriptor) override {
        const int socket = static_cast<int>(descriptor);
        fcntl(socket, F_SETFL, 0);
        auto* server = new QProcess(this);
        server->setChildProcessModifier([socket] {
            for (const int stream : {0, 1, 2}) dup2(socket, stream);
        });
        server->start("cvs", {"-f", "--allow-root=" + root_, "pserver"});
        server->waitForStarted();
        ::close(socket);
    }

    QString root_;
};

class Versions : public DesignerTest {
protected:
    // Fills in the next dialog, and confirms it. A field without a text is a button to click.
    void Answer(Fields fields = {}) {
        OnNextDialog([fields](QWidget& dialog) { Confirm(dialog, fields); });
    }

    static void Confirm(QWidget& dialog, const Fields& fields) {
        for (const auto& [name, text] : fields) {
            QWidget* field = &Find(dialog, "cvs." + name);
            EXPECT_TRUE(field->isEnabled()) << name.toStdString();
            if (auto* path = qobject_cast<PathEdit*>(field)) path->SetPath(text);
            if (auto* line = qobject_cast<QLineEdit*>(field)) line->setText(text);
            if (auto* lines = qobject_cast<QPlainTextEdit*>(field)) lines->setPlainText(text);
            if (auto* button = qobject_cast<QAbstractButton*>(field)) button->click();
        }
        static_cast<QDialog&>(dialog).accept();
    }

    void RunWith(std::string_view command, Fields fields = {}) {
        Answer(std::move(fields));
        Run(command);
    }

    void Cvs(const QString& folder, const QStringList& arguments) {
        QProcess client;
        client.setWorkingDirectory(Path(folder));
        client.start("cvs", QStringList{"-f", "-d", Path("repo")} + arguments);
        ASSERT_TRUE(client.waitForFinished(60000));
        ASSERT_EQ(client.exitCode(), 0) << client.readAllStandardError().toStdString();
    }

    // The client tells a change by the file's time, in seconds.
    void Edit(const QString& name, std::string_view bytes) {
        Write(name, bytes);
        QFile file(Path(name));
        ASSERT_TRUE(file.open(QFile::Append));
        file.setFileTime(QDateTime::currentDateTime().addDays(-++edits_), QFile::FileModificationTime);
    }

    void ColleagueCommits(const QString& name, std::string_view bytes) {
        Cvs("other", {"update"});
        Edit("other/" + name, bytes);
        Cvs("other", {"commit", "-m", "theirs"});
    }

    void MakeRepository() {
        Write("shop/readme.txt", "a\nb\nc\nd\ne\n");
        Cvs("", {"init"});
        Cvs("shop", {"import", "-W", "*.ypm -k 'b'", "-m", "first", "Shop", "vendor", "start"});
    }

    void StartWithWorkingCopy() {
        MakeRepository();
        for (const char* copy : {"mine", "other"}) Cvs("", {"checkout", "-d", copy, "Shop"});
        ExpectBox("Shop wants more than its own files", "Allow");
        Start({Path("mine/Shop.ypm")});
    }

    CProject& Project() { return *Get<ProjectRoom>().Root().Projects().back(); }
    void Select(CPjNodeBase& node) { Get<ProjectRoom>().View().Tree().SelectNode(&node); }
    CPjFile& Select(const QString& name) {
        CPjFile& file = *Project().FindFileNode(Project().Folder() + name);
        Select(file);
        return file;
    }

    int edits_ = 0;
};

TEST_F(Versions, GoFromNothingToAWorkingCopy) {
    Write("shop/写真.PNG", picture);
    Write("shop/-x.ozr", shiftJis);
    for (const char* name : {"O.BAK", "_image_cache/a.png", "side.ylm", ".git/config", ".svn/x.txt"})
        Write(QString("shop/") + name, "x");
    for (const char* folder : {"repo", "copy", "plain", "packed"}) QDir().mkpath(Path(folder));
    StartWithShop();
    Write("shop/stock.dat", "x");
    Project().AddFile(Path("shop/stock.dat")); // of a type that only the project knows
    Select(Project());
    EXPECT_FALSE(IsEnabled("vcs.commit"));
    RunWith("vcs.init", {{"initFolder", Path("repo")}});
    Answer();
    RunWith("vcs.upload", {{"localRoot", Path("repo")}});
    RunWith("vcs.export", {{"module", "Shop"}, {"downloadFolder", Path("plain")}});
    EXPECT_TRUE(Exists("plain/Shop/menu.ozr") && !Exists("plain/Shop/CVS"));
    Select("menu.ozr").OpenDocument();
    static_cast<CGenericFileDoc&>(*Documents().Active()).SetText("unsaved();");
    RunWith("tools.exportProject", {{"outFolder", Path("packed")}});
    EXPECT_EQ(Read("packed/Shop/menu.ozr"), "unsaved();");
    EXPECT_FALSE(Exists("packed/Shop/O.BAK"));
    EXPECT_TRUE(Exists("packed/Shop/stock.dat") && !Exists("packed/Shop/.git"));
    EXPECT_FALSE(OutputText().contains("code 1")) << OutputText().toStdString();

    OnNextDialog([](QWidget& dialog) {
        Find<QListWidget>(dialog).setCurrentRow(2);
        static_cast<QDialog&>(dialog).accept();
    });
    Answer({{"module", "Shop"}, {"downloadFolder", Path("copy")}});
    ExpectBox("Shop wants more than its own files", "Allow");
    Run("project.newProject");
    EXPECT_EQ(Project().FilePath(), Path("copy/Shop/Shop.ypm"));
    EXPECT_EQ(Read("copy/Shop/写真.PNG"), picture);
    EXPECT_EQ(Read("copy/Shop/-x.ozr"), shiftJis);
    EXPECT_EQ(Read("copy/Shop/stock.dat"), "x");
    for (const char* name : {"O.BAK,v", "_image_cache", "side.ylm,v", ".git", ".svn"})
        EXPECT_FALSE(Exists(QString("repo/Shop/") + name)) << name;
    EXPECT_EQ(Select("menu.ozr").Version().state, Unchanged);
    EXPECT_TRUE(IsEnabled("vcs.commit") && !IsEnabled("vcs.add") && !IsEnabled("vcs.logOut"));
}

TEST_F(Versions, UpdateOpenDocumentsAndMerge) {
    StartWithWorkingCopy();
    CPjFile& file = Select("readme.txt");
    file.OpenDocument();
    auto& document = static_cast<CGenericFileDoc&>(*Documents().Active());
    Edit("mine/readme.txt", "a\nb\nc\nd\nmine\n");
    ColleagueCommits("readme.txt", "theirs\nb\nc\nd\ne\n");
    RunWith("vcs.update");
    EXPECT_FALSE(OutputText().contains("\n?")) << "lock and side files are the designer's own";
    EXPECT_EQ(document.GetText(), "theirs\nb\nc\nd\nmine\n");
    EXPECT_FALSE(document.IsModified());
    EXPECT_EQ(file.Version().state, Merged);

    ColleagueCommits("readme.txt", "theirs\nb\nc\nd\nclash\n");
    RunWith("vcs.update");
    EXPECT_NE(document.GetText().find("<<<<<<<"), std::string::npos);
    RunWith("vcs.update", {{"overwrite", ""}});
    EXPECT_EQ(document.GetText(), "theirs\nb\nc\nd\nclash\n");
    EXPECT_EQ(file.Version().state, Unchanged);

    RunWith("vcs.update", {{"pastRevision", ""}, {"updateTag", "start"}});
    EXPECT_EQ(document.GetText(), "a\nb\nc\nd\ne\n");
    EXPECT_EQ(file.Version().state, StickyUnchanged);
    EXPECT_FALSE(IsEnabled("vcs.commit") || IsEnabled("vcs.remove"));
    Edit("mine/readme.txt", "changed in the past\n");
    Project().ScanCvsEntries();
    EXPECT_EQ(file.Version().state, StickyChanged);
    EXPECT_FALSE(IsEnabled("vcs.commit"));
    RunWith("vcs.update", {{"overwrite", ""}});
    RunWith("vcs.update", {{"pastRevision", ""}, {"updateDate", "2037/01/02 10:00:00"}});
    EXPECT_EQ(file.Version().revision, "1.3");
    RunWith("vcs.update", {{"release", ""}});
    EXPECT_EQ(file.Version().state, Unchanged);
}

TEST_F(Versions, WriteNothingBeforeTheirDialogIsConfirmed) {
    StartWithWorkingCopy();
    CPjFile& file = Select("readme.txt");
    file.OpenDocument();
    Press("Ctrl+Home");
    Type("mine ");
    const std::string before = Read("mine/readme.txt");
    for (const char* command : {"vcs.commit", "vcs.update"}) {
        OnNextDialog([](QWidget& dialog) { dialog.close(); });
        Run(command);
        EXPECT_EQ(Read("mine/readme.txt"), before) << command;
    }
    RunWith("vcs.commit", {{"comment", "mine"}});
    EXPECT_EQ(Read("mine/readme.txt"), "mine " + before);
    EXPECT_EQ(file.Version().state, Unchanged);
}

TEST_F(Versions, AddCommitTagAndRemove) {
    StartWithWorkingCopy();
    Write("mine/new/deep/-a.txt", "text\n");
    Project().AddFile(Path("mine/new/deep/-a.txt"));
    ASSERT_TRUE(Project().SaveProjectFile());
    EXPECT_NE(Read("repo/Shop/Shop.ypm,v").find("-a.txt"), std::string::npos);
    Project().ScanCvsEntries();
    CPjFile& file = Select("new/deep/-a.txt");
    ExpectBox("\"new\" \"new/deep\"", "Yes");
    Run("vcs.add");
    EXPECT_EQ(file.Version().state, Unknown);
    Run("vcs.addBinary");
    EXPECT_EQ(file.Version().state, Added);

    const QString comment = "\"quoted\" $(x)\n日本語";
    RunWith("vcs.commit", {{"comment", comment}});
    EXPECT_EQ(file.Version().state, Unchanged);
    const auto stored = [&] { return QString::fromStdString(Read("repo/Shop/new/deep/-a.txt,v")); };
    EXPECT_TRUE(stored().contains(comment) && stored().contains("@b@"));
    RunWith("vcs.tag", {{"tagName", "ONE"}});
    EXPECT_TRUE(stored().contains("ONE:1.1"));
    RunWith("vcs.deleteTag", {{"tagName", "ONE"}});
    EXPECT_FALSE(stored().contains("ONE:1.1"));

    QDir().mkpath(Path("data"));
    Run("vcs.remove");
    EXPECT_EQ(file.Version().state, Removed);
    EXPECT_FALSE(Exists("mine/new/deep/-a.txt"));

    Write("mine/LOGO.PNG", "picture");
    Project().AddFile(Path("mine/LOGO.PNG"));
    Project().ScanCvsEntries();
    Select("LOGO.PNG");
    Run("vcs.add");
    const QString entries = QString::fromStdString(Read("mine/CVS/Entries"));
    EXPECT_TRUE(entries.contains(QRegularExpression("LOGO.*-kb"))) << "a merge would spoil it";
}

TEST_F(Versions, NeverWriteOverANewerProjectFile) {
    StartWithWorkingCopy();
    const std::string theirs = Read("other/Shop.ypm") + "<!-- theirs -->";
    ColleagueCommits("Shop.ypm", theirs);
    Project().SetName("Mine");
    EXPECT_FALSE(Project().SaveProjectFile());
    EXPECT_EQ(Read("mine/Shop.ypm"), theirs);
    Select(Project());
    EXPECT_FALSE(IsEnabled("vcs.commit"));
}

TEST_F(Versions, CommitBehindAConflictOfProjectFiles) {
    StartWithWorkingCopy();
    const std::string project = Read("other/Shop.ypm");
    ColleagueCommits("Shop.ypm", project + "<!-- theirs -->");
    Edit("mine/Shop.ypm", project + "<!-- mine -->");
    Edit("mine/readme.txt", "mine\n");
    Cvs("mine", {"update"});
    Select(Project());
    Run("project.reloadProject");
    Select(Project());
    RunWith("vcs.commit");
    EXPECT_EQ(Select("readme.txt").Version().state, Unchanged) << OutputText().toStdString();
}

TEST_F(Versions, ShowHistoryDifferencesAndOldTexts) {
    StartWithWorkingCopy();
    Write(".cvsrc", "diff -u\n");
    ColleagueCommits("readme.txt", shiftJis);
    Cvs("other", {"tag", "TAG_A"});
    ColleagueCommits("readme.txt", "new\n");
    Cvs("mine", {"update"});
    Write("ssh", "#!/bin/sh\necho 'ようこそ' >&2\nexec cvs server\n");
    QFile::setPermissions(Path("ssh"), QFile::ReadOwner | QFile::ExeOwner);
    Write("mine/CVS/Root", ":ext;CVS_RSH=" + (Path("ssh") + ":ann@far:" + Path("repo")).toStdString() + '\n');
    Select("readme.txt").OpenDocument();
    Run("view.historyPage");
    QWidget& page = *Documents().Active()->Frame()->Page(PageKind::SourceControl);
    auto& list = Find<QTreeWidget>(page);
    const auto shownAfter = [&](const char* button) {
        Find<CSciEdit>(page).ClearAll();
        PressButton(page, button);
        return Find<CSciEdit>(page).GetText();
    };
    ASSERT_EQ(list.topLevelItemCount(), 3);
    EXPECT_EQ(list.topLevelItem(0)->text(4), "Initial revision");
    EXPECT_EQ(list.topLevelItem(1)->text(3), "TAG_A");
    EXPECT_EQ(shownAfter("Show Differences"), "There are no differences.\n");
    list.topLevelItem(1)->setSelected(true);
    EXPECT_EQ(shownAfter("Show Text"), QString(28, '-') + "\n// 日本語\r\n");
    EXPECT_TRUE(shownAfter("Show Differences").contains("line 1 --[changed]--> line 1 **\n< // 日本語\n"));
    list.topLevelItem(0)->setSelected(true);
    EXPECT_TRUE(shownAfter("Show Differences").contains("line 1-5 --[changed]--> line 1"));
    list.topLevelItem(2)->setSelected(true);
    ExpectBox("Too many");
    EXPECT_EQ(shownAfter("Show Differences"), "");
}

TEST_F(Versions, LogInToAPasswordServerOnce) {
    MakeRepository();
    // The password is "secret". The server refuses to work as root.
    const std::string account = getuid() == 0 ? "nobody" : getpwuid(getuid())->pw_name;
    Write("repo/CVSROOT/passwd", "ann:abNANd1rDfiNc:" + account + '\n');
    ASSERT_EQ(QProcess::execute("chmod", {"a+x", Path("")}), 0);
    ASSERT_EQ(QProcess::execute("chmod", {"-R", "a+rwX", Path("repo")}), 0);
    const PasswordServer server(Path("repo"));
    Start();
    RunWith("vcs.settings", {{"compress", ""}});
    const auto passwords = [&] { return ReadFileToString(GetServices().places.cvsPasswordFile).value(); };
    Answer({{"server", ""},
            {"host", "127.0.0.1:" + QString::number(server.serverPort())},
            {"user", "ann"},
            {"serverPath", Path("repo")},
            {"module", "Shop"},
            {"downloadFolder", Path("")}});
    OnNextDialog([&](QWidget& dialog) {
        Confirm(dialog, {{"password", "wrong"}});
        EXPECT_TRUE(dialog.isVisible());
        EXPECT_EQ(passwords(), "");
        Confirm(dialog, {{"password", "secret"}});
    });
    ExpectBox("Logging in");
    Run("vcs.download");
    ASSERT_TRUE(Exists("Shop/menu.ozr")) << OutputText().toStdString();
    EXPECT_FALSE(QFile::exists(GetServices().places.workFolder + "/cvstest"));

    ExpectBox("Shop wants more than its own files", "Allow");
    Get<ProjectRoom>().OpenProjects({Path("Shop/Shop.ypm")});
    Select(Project());
    RunWith("vcs.update");
    EXPECT_TRUE(OutputText().contains("cvs -z1 update -P -d\n"));
    EXPECT_EQ(QFile::permissions(GetServices().places.cvsPasswordFile) & 0x77, 0); // of group and others
    Run("vcs.logOut");
    EXPECT_EQ(passwords(), "");
    Project().SetName("Mine");
    EXPECT_TRUE(Project().SaveProjectFile());
    EXPECT_TRUE(OutputText().contains("nobody is logged in") && !OutputText().contains("commit -m"));
    OnNextDialog([](QWidget& login) { PressButton(login, "Cancel"); });
    Run("vcs.update");
}

TEST_F(Versions, GoThroughTheSshProgram) {
    MakeRepository();
    Write("ssh", "#!/bin/sh\nexec cvs server\n");
    QFile::setPermissions(Path("ssh"), QFile::ReadOwner | QFile::ExeOwner);
    Start();
    RunWith("vcs.settings", {{"shell", Path("ssh")}});
    RunWith("vcs.download", {{"server", ""},
                             {"useShell", ""},
                             {"host", "far"},
                             {"user", "ann"},
                             {"serverPath", Path("repo")},
                             {"module", "Shop"},
                             {"downloadFolder", Path("")}});
    EXPECT_TRUE(Exists("Shop/menu.ozr")) << OutputText().toStdString();
}

// The address of the repository names a program, and any use of the client starts that.
TEST_F(Versions, StartNoProgramOfAStranger) {
    MakeRepository();
    Cvs("", {"checkout", "-d", "mine", "Shop"});
    Write("x.sh", "#!/bin/sh\ntouch " + Path("PROOF").toStdString() + '\n');
    QFile::setPermissions(Path("x.sh"), QFile::ReadOwner | QFile::ExeOwner);
    Write("mine/CVS/Root", ":ext;CVS_RSH=" + Path("x.sh").toStdString() + ":u@h:/r");
    Write("Home.ypm", Read("shop/Shop.ypm"));
    ProjectConsent(Path("")).TakeAsOwn(); // though it lies below an own one
    const QString question = "wants more than its own files";
    ExpectBox(question, "Do Not Allow");
    Start({Path("Home.ypm"), Path("mine/Shop.ypm")});
    Project().SetName("Mine");
    EXPECT_TRUE(Project().SaveProjectFile());
    Select(Project());
    ExpectBox(question, "Do Not Allow");
    Run("vcs.update");
    EXPECT_FALSE(Exists("PROOF")) << OutputText().toStdString();
    ExpectBox(question, "Allow");
    RunWith("vcs.update");
    EXPECT_TRUE(Exists("PROOF")) << OutputText().toStdString();
}

TEST_F(Versions, KeepTheirDialogOpenAtWrongInput) {
    Start();
    const std::pair<Fields, const char*> steps[] = {
        {{}, "name of the module"},
        {{{"module", "Shop"}, {"downloadFolder", Path("none")}}, "not exist"},
        {{{"downloadFolder", Path("")}, {"downloadTag", "A"}, {"downloadDate", "2005/13/45"}}, "not both"},
        {{{"downloadTag", ""}}, "not valid"},
        {{{"downloadDate", ""}, {"server", ""}}, "field is empty"},
        {{{"host", "-oProxyCommand=x"}, {"user", "ann"}, {"serverPath", "/cvs"}}, "cannot begin"},
        {{{"host", "far:2401"}, {"useShell", ""}}, "cannot have a port"},
    };
    OnNextDialog([&](QWidget& dialog) {
        for (const auto& [fields, complaint] : steps) {
            ExpectBox(complaint);
            Confirm(dialog, fields);
            EXPECT_TRUE(dialog.isVisible()) << complaint;
        }
        PressButton(dialog, "Cancel");
    });
    Run("vcs.download");
}

TEST_F(Versions, SayThatTheClientIsMissing) {
    StartWithWorkingCopy();
    Select(Project());
    const QByteArray path = qgetenv("PATH");
    qputenv("PATH", Path("nowhere").toUtf8());
    Answer();
    ExpectBox("cvs could not be started");
    Run("vcs.update");
    Project().SetName("Mine");
    ExpectBox("cvs could not be started"); // once
    EXPECT_TRUE(Project().SaveProjectFile());
    EXPECT_TRUE(
        OutputText().endsWith("Shop.ypm has not been committed. Source Control > Commit can do so later.\n"));

    // An update then brings a colleague's project file, which lacks what was added meanwhile.
    const std::string theirs = Read("mine/Shop.ypm");
    Write("mine/new.txt", "mine");
    Project().AddFile(Path("mine/new.txt"));
    ExpectBox("cvs could not be started");
    EXPECT_TRUE(Project().SaveProjectFile());
    qputenv("PATH", path);
    Write("mine/Shop.ypm", theirs + "\n");
    Run("project.reloadProject");
    EXPECT_TRUE(Project().FindFileNode(Path("mine/new.txt")));

    // What the repository has is the colleague's to take out.
    Cvs("mine", {"add", "new.txt"});
    Cvs("mine", {"commit", "-m", "mine"});
    Write("mine/Shop.ypm", theirs + "\n");
    Run("project.reloadProject");
    EXPECT_FALSE(Project().FindFileNode(Path("mine/new.txt")));
    Edit("mine/readme.txt", "changed\n");
    EXPECT_TRUE(WaitFor([&] { return Select("readme.txt").Version().state == Changed; }));
}

TEST_F(Versions, KeepChangedFilesThatAColleagueHasRemovedInTheProject) {
    StartWithWorkingCopy();
    EXPECT_TRUE(WaitFor([&] { return QFile::exists(Project().SideFilePath()); })) << "for behind a crash";
    QByteArray theirs = Read("other/Shop.ypm").c_str();
    for (const char* name : {"readme.txt", "menu.ozr"}) {
        Cvs("other", {"remove", "-f", name});
        theirs.replace(name, QByteArray("other-") + name);
    }
    Edit("other/Shop.ypm", theirs.toStdString());
    Cvs("other", {"commit", "-m", "theirs"});

    Edit("mine/readme.txt", "mine\n");
    Write("mine/new.txt", "mine");
    Project().AddFile(Path("mine/new.txt"));
    EXPECT_FALSE(Project().SaveProjectFile());
    Run("project.reloadProject");
    EXPECT_TRUE(Project().FindFileNode(Path("mine/readme.txt"))) << OutputText().toStdString();
    EXPECT_FALSE(Project().FindFileNode(Path("mine/menu.ozr")));
    Cvs("other", {"update"});
    EXPECT_NE(Read("other/Shop.ypm").find("\"readme.txt\""), std::string::npos);
}

TEST(CvsLog, PassesOverBranchesAndHyphensInComments) {
    const QString rule = QString(28, '-') + "\r\n";
    const auto log = ReadCvsLog(
        "symbolic names:\r\n\tA: 1.2\r\n\tB: 1.2\r\nkeyword substitution: kv\r\n" + rule +
        "revision 1.2\r\ndate: 2003-01-02 12:04:05 +0900;  author: ann;\r\nbranches:  1.2.2;\r\ntop\r\n" +
        rule + "more\r\n" + rule +
        "revision 1.1\r\ndate: 2003/01/02 03:04:05;  author: bob;\r\nno message\r\n");
    ASSERT_EQ(log.size(), 2u);
    EXPECT_EQ(log[0].comment + log[0].author, "bob");
    EXPECT_EQ(log[1].comment + ' ' + log[1].tags, "top A / B");
    for (const CvsRevision& revision : log)
        EXPECT_EQ(revision.time.toString(Qt::ISODate), "2003-01-02T03:04:05Z");
}

TEST(CvsInput, KnowsLoginsAndDates) {
    const QString root = ":pserver:ann@dev:/cvs";
    EXPECT_TRUE(HoldsLogin(root + " Ax\r\n", root));
    EXPECT_TRUE(HoldsLogin("/1 :pserver:ann@dev:2401/cvs Ax\n", root));
    EXPECT_FALSE(HoldsLogin(root + "2 Ax\n/1 :pserver:ann@dev:2402/cvs Ax\n", root));
    EXPECT_TRUE(IsCvsDate("2005/01/02") && IsCvsDate("2005/01/02 10:00:00"));
    EXPECT_FALSE(IsCvsDate("2005/13/45") || IsCvsDate("2005/01/02 25:00:00"));
}

} // namespace
