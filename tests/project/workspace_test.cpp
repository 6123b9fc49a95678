// Opening, saving and converting, judged by the files.
#include "platform/base/text/codepage.h"
#include "tests/project/project_fixture.h"

#include <QLineEdit>
#include <sys/resource.h>

#include <csignal>

using namespace std::string_literals;

namespace {

const std::string everyKind = Stored(R"(<YoxDesigner fileversion="04.05.00">
	<project name="R&amp;D &quot;店&quot;">
		<class_settings>
			<indexrule start="5" digits="3" />
			<naming class="button" object="btn" />
			<naming class="label" object="ラベル" />
		</class_settings>
		<files>
			<ozrfolder>
				<ozrfile path="z.ozr" />
				<userfolder name="&lt;é&gt;">
					<ozrfile path="LIB\a&amp;b.ozr" />
				</userfolder>
			</ozrfolder>
			<dlgfolder>
				<dialog name="Ask" path="lib/ask.ozr" />
			</dlgfolder>
			<formfolder>
				<form name="画面" path="画面.ozr" />
			</formfolder>
			<filefolder>
				<file path="café.txt" />
			</filefolder>
			<pkgfolder>
				<package name="util.ozr" path="link\util.ozr" />
			</pkgfolder>
			<imgfolder>
				<image path="logo.png" />
			</imgfolder>
			<ozafolder>
				<ozafile path="kit.oza" />
			</ozafolder>
			<resfolder>
				<userfolder name="ja">
					<resource path="resource.1.xml" />
				</userfolder>
			</resfolder>
		</files>
	</project>
</YoxDesigner>
)");

std::string EverySetting() {
    std::string colors;
    for (int no = 0; no < 116; no++)
        colors += QString("\t\t\t<color no=\"%1\" r=\"%1\" g=\"7\" b=\"255\" />\n").arg(no).toStdString();
    return Stored(R"(<YoxDesigner fileversion="04.05.00">
	<project name="R&amp;D &quot;店&quot;" startup="true">
		<startupozr use="true" name="z.ozr" />
		<network>
			<targetserver url="http://example.invalid/a?b&amp;c" />
		</network>
		<versioning use="false" />
		<filepreview use="false" />
		<pretesttool>
			<tool no="3" name="&lt;b&gt;" command="/bin/b" />
			<tool no="1" name="a" command="/bin/a" />
			<tool no="3" name="" command="" />
		</pretesttool>
		<palette>
)" + colors + R"(		</palette>
		<fontmap>
			<font no="0" variable="A&amp;B" fixed="ゴシック" />
		</fontmap>
		<referencelist>
			<reference url="kit.oza" use="false" />
		</referencelist>
		<archive path="/out/é.oza" key="YknTEOsxJ0Q=" encryptionLevels="2" cutComment="true" />
		<importozr name="lib/util.ozr" />
		<information>
			<description>&quot;a&quot; &lt; b</description>
			<company>会社</company>
			<copyright>©</copyright>
			<ozaversion>1.0.0.0</ozaversion>
			<ozrversion>4.0.0.0</ozrversion>
			<comment></comment>
			<version>1.2</version>
			<project_reference>about.xml</project_reference>
		</information>
		<security level="4" />
		<profileset use="true">
			<name>Pad</name>
			<os type="WindowsMobile" />
			<verticalsize width="240" height="320" />
			<horizontalsize width="320" height="240" />
			<commandbar height="30" />
			<direction initial="horizontal" changeable="true" />
			<showmenu mode="5" />
		</profileset>
		<compatible product="YBVS" version="1.2.4" mode="true" />
		<objectwarn threshold="4000000000" />
		<metrics scrollbarsize="20" />
		<initialscaling horizontal="1.5" vertical="0.5" font="2.0" />
		<files>
				<ozrfile path="z.ozr" open="false" x="0" y="0" width="0" height="0" />
					<ozrfile path="LIB\a&amp;b.ozr" open="false" x="0" y="0" width="0" height="0" />
				<dialog name="Ask" usegrid="true" xgrid="4" ygrid="6" editlock="true" path="lib/ask.ozr" open="false" x="0" y="0" width="0" height="0" />
				<form name="画面" usegrid="false" xgrid="8" ygrid="8" editlock="false" path="画面.ozr" open="false" x="0" y="0" width="0" height="0" />
				<file path="café.txt" open="true" x="10" y="20" width="300" height="200" />
				<package name="util.ozr" path="link\util.ozr" open="false" x="0" y="0" width="0" height="0" />
				<image path="logo.png" open="false" x="0" y="0" width="0" height="0" />
				<ozafile encrypted="true" path="kit.oza" open="false" x="0" y="0" width="0" height="0" />
					<resource path="resource.1.xml" open="false" x="0" y="0" width="0" height="0" />
			<bmfolder>
				<userfolder name="Logs">
					<bookmark name="/var/é" filter="*.log,*.txt" showhidden="true" showsystem="false" user="bob@desk" />
				</userfolder>
			</bmfolder>
		</files>
	</project>
</YoxDesigner>
)");
}

using Workspace = ProjectFixture;

TEST_F(Workspace, ComesBackByteForByte) {
    Put(At("All.ypm"), everyKind);
    Put(SideFile("All"), EverySetting());
    for (const char* name : {"lib/a&b.ozr", "lib/util.ozr", "café.txt"}) Put(At(name), "");
    QFile::link(At("lib"), At("link"));
    const QString stamp = StampOf(At("All.ypm"));

    ExpectChoice("wants more than its own files", "consent.allow");
    CProject& project = Open("All.ypm");
    EXPECT_EQ(project.Settings().packing.key, "secret");
    EXPECT_EQ(project.Settings().compatibleVersion, 0x4124);
    EXPECT_EQ(File("lib/a&b.ozr").Path(), At("lib/a&b.ozr"));
    EXPECT_EQ(File("LIB/UTIL.ozr").RelativeUrlPath(), "link/util.ozr");
    ASSERT_TRUE(WaitFor([&] { return File("café.txt").IsOpen(); }));
    EXPECT_EQ(Root().OpenProject(At("link/../ALL.ypm")), nullptr);

    Run("project.releaseProject");
    EXPECT_EQ(StampOf(At("All.ypm")), stamp);
    EXPECT_EQ(BytesOf(SideFile("All")), EverySetting());
    EXPECT_EQ(BytesOf(At("~" + StemOf(SideFile("All")) + ".bk1")), EverySetting());
}

TEST_F(Workspace, AFileThatDeclaresShiftJisBecomesUtf8WithAllItsNames) {
    const std::string text =
        "<?xml version=\"1.0\" encoding=\"Shift_JIS\"?>\r\n"
        "<YoxDesigner fileversion=\"04.05.00\"><project name=\"診療所ソ\"><files><ozrfolder>"
        "<ozrfile path=\"表.ozr\"/></ozrfolder></files></project></YoxDesigner>";
    Put(At("表.ozr"), "");
    // The second one was converted by an editor, which has left the declaration.
    for (const std::string& bytes : {plat::NarrowFromUtf8(text), text}) {
        Put(At("Clinic.ypm"), bytes);
        EXPECT_EQ(Open("Clinic.ypm").GetName(), "診療所ソ");
        EXPECT_EQ(File("表.ozr").Path(), At("表.ozr"));
        Run("project.releaseProject");
        EXPECT_TRUE(Holds(At("Clinic.ypm"), "encoding=\"UTF-8\""));
        EXPECT_TRUE(Holds(At("Clinic.ypm"), "<ozrfile path=\"表.ozr\" />"));
    }
}

// As after a first session with a file written by hand, which a signal has ended.
TEST_F(Workspace, WhatBothFilesNameIsThereOnce) {
    std::string shared = everyKind;
    shared.insert(shared.find("\t\t<files>"),
                  R"(<referencelist><reference url="own.oza"/><reference url="kit.oza"/></referencelist>
                     <pretesttool><tool no="1" name="a" command="/bin/a"/><tool no="7"/></pretesttool>)");
    Put(At("All.ypm"), shared);
    Put(SideFile("All"), EverySetting());
    ExpectChoice("wants more than its own files", "consent.refuse");
    const ProjectSettings& settings = Open("All.ypm").Settings();
    ASSERT_EQ(settings.references.size(), 2);
    EXPECT_TRUE(settings.references[1].url == "kit.oza" && !settings.references[1].use);
    const std::vector<PreTestTool> tools = {{7}, {3, "<b>", "/bin/b"}, {1, "a", "/bin/a"}, {3}};
    EXPECT_EQ(settings.preTestTools, tools);
}

TEST_F(Workspace, AColleaguesVersionIsNeverWrittenOver) {
    CProject& project = OpenShop();
    ASSERT_TRUE(project.SaveProjectFile());
    EXPECT_EQ(QFile::permissions(SideFile()) & (QFile::ReadGroup | QFile::ReadOther), 0);
    Put(At("Shop.ypm"), BytesOf(At("Shop.ypm")));
    Root().OnWatchTimer();
    EXPECT_EQ(RowsBelow(Root()).front(), "Shop");

    // Another branch, and back.
    const std::string ours = BytesOf(At("Shop.ypm"));
    for (const auto& [bytes, row] : {std::pair(ours + "\n", "Shop(changed on disk)"), {ours, "Shop"}}) {
        Put(At("Shop.ypm"), bytes);
        Root().OnWatchTimer();
        EXPECT_EQ(RowsBelow(Root()).front(), row);
        EXPECT_EQ(IsEnabled("project.newText"), bytes == ours);
    }

    const std::string theirs =
        QByteArray(BytesOf(At("Shop.ypm")).c_str()).replace("Shop", "Mall").toStdString();
    Put(At("Shop.ypm"), theirs);
    Root().OnWatchTimer();
    EXPECT_EQ(RowsBelow(Root()).front(), "Shop(changed on disk)");
    EXPECT_FALSE(IsEnabled("project.newText"));
    EXPECT_FALSE(project.SaveProjectFile());
    EXPECT_FALSE(OutputText().contains("was not saved")); // there was nothing to save
    Put(At("mine.txt"), "");
    project.AddFile(At("mine.txt"));
    project.Settings().naming.start = 9;
    project.Settings().securityLevel = 3;
    EXPECT_FALSE(project.SaveProjectFile());
    EXPECT_TRUE(OutputText().contains("was not saved"));

    Run("project.reloadProject");
    EXPECT_EQ(RowsBelow(Root()).front(), "Mall");
    EXPECT_TRUE(OutputText().contains("mine.txt was added to the project again"));
    EXPECT_TRUE(Holds(At("Shop.ypm"), "Mall") && Holds(At("Shop.ypm"), "path=\"mine.txt\""));
    EXPECT_FALSE(Holds(SideFile(), "unsaved"));
    EXPECT_EQ(Project().Settings().securityLevel, 3);
}

TEST_F(Workspace, FilesChosenWhileAColleaguesVersionArrivesAreAdded) {
    OpenShop();
    Put(At("mine.txt"), "");
    const std::string theirs = BytesOf(At("Shop.ypm")) + "\n";
    OnNextDialog([&](QWidget& dialog) {
        Put(At("Shop.ypm"), theirs);
        Root().OnWatchTimer();
        Find<QLineEdit>(dialog, "fileNameEdit").setText(At("mine.txt"));
        static_cast<QDialog&>(dialog).accept();
    });
    Run("project.addFiles");
    EXPECT_TRUE(OutputText().contains("was not saved"));
    EXPECT_EQ(BytesOf(At("Shop.ypm")), theirs);

    Run("project.reloadProject");
    EXPECT_TRUE(Holds(At("Shop.ypm"), "path=\"mine.txt\""));
}

TEST_F(Workspace, AFileSavedBehindAColleaguesRenamingStaysInTheProject) {
    OpenShop();
    OpenByEnter("notes.txt");
    Type("typed ");
    QFile::rename(At("notes.txt"), At("memo.txt"));
    Put(At("Shop.ypm"),
        QByteArray(BytesOf(At("Shop.ypm")).c_str()).replace("notes.txt", "memo.txt").toStdString());
    Root().OnWatchTimer();
    ExpectBox("notes.txt", "Yes");
    Run("project.reloadProject");
    EXPECT_TRUE(Holds(At("notes.txt"), "typed "));
    for (const char* path : {"path=\"memo.txt\"", "path=\"notes.txt\""})
        EXPECT_TRUE(Holds(At("Shop.ypm"), path)) << path;
}

TEST_F(Workspace, AFileSavedAfterAColleagueHasTakenItOutStaysInTheProject) {
    OpenShop();
    QByteArray theirs = BytesOf(At("Shop.ypm")).c_str();
    for (const char* path : {"notes.txt", "c.ozr"}) {
        OpenByEnter(path);
        theirs.replace(path, QByteArray("other-") + path);
    }
    Put(At("Shop.ypm"), BytesOf(At("Shop.ypm")) + "\n");
    Type("/**/");
    Run("file.save"); // c.ozr, which is still listed
    Put(At("Shop.ypm"), theirs.toStdString());
    Run("file.save"); // nothing: nobody has typed into c.ozr
    OpenByEnter("notes.txt");
    Type("typed ");
    Run("file.save");
    EXPECT_TRUE(Holds(Project().SideFilePath(), "unsaved")) << "the next start may come behind a crash";
    Type("typed ");
    ExpectBox("notes.txt", "Yes");
    Run("project.reloadProject");
    EXPECT_TRUE(Project().FindFileNode(At("notes.txt")));
    EXPECT_FALSE(Project().FindFileNode(At("c.ozr")));
}

// Its layout alone is nothing of the user's.
TEST_F(Workspace, AFileThatAnotherProgramHasWrittenLeavesNothingToSave) {
    const std::string text = "<YoxDesigner fileversion=\"04.05.00\"><project name=\"Made\"/></YoxDesigner>";
    Put(At("Made.ypm"), text);
    CProject& project = Open("Made.ypm");
    Put(At("Made.ypm"), text + "\n");
    EXPECT_FALSE(project.SaveProjectFile());
    EXPECT_FALSE(OutputText().contains("was not saved"));
}

TEST_F(Workspace, AConflictInTheFileLeavesTheProjectOpen) {
    OpenShop();
    OpenByEnter("notes.txt");
    Type("typed ");
    std::string bytes = BytesOf(At("Shop.ypm"));
    bytes.insert(bytes.find("<project"), "\n<<<<<<< HEAD\n");
    Put(At("Shop.ypm"), bytes);
    Root().OnWatchTimer();
    ExpectBox("Line 5 of the project file", "Open as Text");
    Run("project.reloadProject");
    EXPECT_TRUE(File("notes.txt").IsOpen());
    EXPECT_EQ(Documents().Active()->Path(), At("Shop.ypm"));
}

TEST_F(Workspace, AConflictThatComesBehindTheQuestionLeavesTheProjectOpen) {
    OpenShop();
    OpenByEnter("notes.txt");
    Type("typed ");
    OnNextDialog([&](QWidget& box) {
        Put(At("Shop.ypm"), "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<<<<<<< HEAD\n");
        PressButton(box, "Yes");
    });
    ExpectBox("Line 2 of the project file", "Cancel");
    Run("project.reloadProject");
    EXPECT_EQ(Root().Projects().size(), 1U);
}

TEST_F(Workspace, AConflictAtTheStartLeavesTheProjectToTheNext) {
    Put(At("Shop.ypm"), "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<<<<<<< HEAD\n");
    Root().Settings().SetProjectOpen(At("Shop.ypm"), true);
    ExpectBox("Line 2 of the project file", "Cancel");
    Frame().ReopenWorkspaces({At("Shop.ypm")});
    EXPECT_TRUE(Root().Projects().empty() && Root().Settings().projects.contains(At("Shop.ypm")));
}

// As when the line ends of all lines differ.
TEST_F(Workspace, AConflictCanBeginInTheFirstLine) {
    OpenShop();
    Put(At("Shop.ypm"), "<<<<<<< HEAD\n" + BytesOf(At("Shop.ypm")));
    Root().OnWatchTimer();
    ExpectBox("Line 1 of the project file", "Cancel");
    Run("project.reloadProject");
    EXPECT_EQ(Root().Projects().size(), 1U);

    Quit();
    ExpectBox("Line 1 of the project file", "Cancel");
    Start({});
    EXPECT_TRUE(Root().Projects().empty() && Root().Settings().projects.contains(At("Shop.ypm")));
}

TEST_F(Workspace, AMappedUrlWithoutASchemeMeansHttp) {
    CProject& project = OpenShop();
    const std::pair<const char*, const char*> cases[] = {
        {"shop.example:80/app", "http://shop.example:80/app/"},
        {"https://shop.example/", "https://shop.example/"},
        {"/srv/shop.oza", "/srv/shop.oza/"}};
    for (const auto& [given, url] : cases) {
        project.Settings().targetServerUrl = given;
        EXPECT_EQ(project.GetPreviewUrl(), url);
    }
}

TEST_F(Workspace, ASideFileThatCannotBeUsedIsPutAside) {
    const std::string newer = Stored("<YoxDesigner fileversion='04.06.00'><project /></YoxDesigner>"),
                      older = Stored("<YoxDesigner fileversion='04.04.00'><project /></YoxDesigner>");
    Put(At("All.ypm"), everyKind);
    QString number;
    for (const std::string& bytes : {newer, EverySetting().substr(0, 999), older}) {
        Put(SideFile("All"), bytes);
        const QString kept = At('~' + StemOf(SideFile("All")) + "_old" + number + ".ylm");
        if (bytes == older) ExpectMessage(109, SideFile("All"), "No");
        ExpectBox(kept);
        CProject& project = Open("All.ypm");
        for (int save = 0; save < 4; save++) project.SaveProjectFile();
        EXPECT_EQ(BytesOf(kept), bytes);
        Run("project.releaseProject");
        number = number.isEmpty() ? "2" : "3";
    }
}

TEST_F(Workspace, F5RunsTheProjectThatWasNamed) {
    OpenShop();
    Put(At("Other.ypm"), BytesOf(At("Shop.ypm")));
    Quit();
    Start({At("Other.ypm")});
    ASSERT_EQ(Root().Projects().size(), 2);
    EXPECT_EQ(Root().GetActiveProject()->FilePath(), At("Other.ypm"));
}

TEST_F(Workspace, AFileThatIsNoProjectGetsOneMessageAndNothingIsWritten) {
    std::string deep =
        "<?xml version=\"1.0\"?><YoxDesigner fileversion='04.05.00'><project><files><ozrfolder>";
    for (int level = 0; level < 256; level++) deep += "<userfolder>";
    for (int level = 0; level < 256; level++) deep += "</userfolder>";
    const std::pair<std::string, int> cases[] = {
        {"\0\1\2\xFF"s, 0},
        {deep + "</ozrfolder></files></project></YoxDesigner>", 0},
        {Stored("<YoxDesigner fileversion='04.05.00' />"), 0},
        {Stored("<YoxDesigner fileversion='04.06.00'><project /></YoxDesigner>"), 1},
    };
    for (const auto& [bytes, message] : cases) {
        for (const char* name : {"Bad.ypm", "Bad.ydp"}) {
            Put(At(name), bytes);
            ExpectMessage(message);
            EXPECT_EQ(Root().OpenProject(At(name)), nullptr);
            EXPECT_EQ(FilesIn(At("")), QStringList{name});
            QFile::remove(At(name));
        }
    }
    ExpectBox(At("Missing.ypm") + ": No such file");
    EXPECT_EQ(Root().OpenProject(At("Missing.ypm")), nullptr);

    Put(At("All.ypm"), everyKind);
    Put(SideFile("All"), "");
    QFile::setPermissions(SideFile("All"), QFile::ReadOwner);
    ExpectMessage(105, SideFile("All"));
    EXPECT_EQ(Root().OpenProject(At("All.ypm")), nullptr);
    QFile::setPermissions(At("All.ypm"), QFile::ReadOwner);
    ExpectBox("open the copy");
    EXPECT_EQ(Root().OpenProject(At("All.ypm")), nullptr);
}

TEST_F(Workspace, OlderFilesConvertAndTheCopyIsTheOldFile) {
    const std::string ini = "[Header]\r\nVersion=1\r\n[General]\r\nProjectName=Old\r\nMaxForm=1\r\n"
                            "StartUpOzr=forms\\top.ozr\r\n[Network]\r\n"
                            "Server=host\r\nRootPath=/app\r\n[DesignFilePath]\r\nForm0=forms\\top.ozr\r\n";
    const std::string xml =
        Stored("<YoxDesigner fileversion='04.04.00'><project name='Old' /></YoxDesigner>");
    const std::tuple<QString, QString, std::string> cases[] = {
        {"Ini", ".ypm", ini}, {"Earlier", ".ydp", ini}, {"Capital", ".YDP", ini}, {"Xml", ".ypm", xml}};
    Put(At("forms/top.ozr"), "Form top {}");
    Put(At("Ini.nlk"), "\0\0\0\0\2\0\0\0\2/a\0\2/"s);
    for (const auto& [stem, extension, bytes] : cases) {
        Put(At(stem + extension), bytes);
        const QStringList before = FilesIn(At(""));
        ExpectMessage(109, At(stem + ".ypm"), "No");
        EXPECT_EQ(Root().OpenProject(At(stem + extension)), nullptr);
        EXPECT_EQ(FilesIn(At("")), before);
        EXPECT_EQ(BytesOf(At(stem + extension)), bytes);

        ExpectMessage(109, At(stem + ".ypm"), "Yes");
        if (stem == "Ini") ExpectChoice("wants more than its own files", "consent.allow"); // for the folder
        EXPECT_EQ(Open(stem + extension).GetName(), "Old");
        EXPECT_EQ(BytesOf(At('~' + stem + "_old.ypm")), bytes);
        EXPECT_TRUE(Holds(At(stem + ".ypm"), "fileversion=\"04.05.00\""));
    }
    EXPECT_TRUE(Holds(At("Ini.ypm"), "<form name=\"top\" path=\"forms\\top.ozr\" />"));
    EXPECT_TRUE(Holds(SideFile("Ini"), "name=\"forms/top.ozr\""));
    EXPECT_TRUE(Holds(SideFile("Ini"), "url=\"http://host/app\""));
    EXPECT_TRUE(Holds(SideFile("Ini"), "<bookmark name=\"/a\" filter=\"*.*\""));
    EXPECT_TRUE(OutputText().contains("is cut off"));
}

TEST_F(Workspace, WhatNobodyAskedForIsNotWrittenThroughLinks) {
    const std::string older =
        Stored("<YoxDesigner fileversion='04.04.00'><project name='Old' /></YoxDesigner>");
    Put(At("mine"), "mine");
    Put(At("Old.ypm"), older);
    QFile::link(At("mine"), At("~Old_old.ypm"));
    ExpectMessage(109, At("Old.ypm"), "Yes");
    Open("Old.ypm").SaveProjectFile();
    EXPECT_EQ(BytesOf(At("mine")), "mine");
    EXPECT_EQ(BytesOf(At("~Old_old.ypm")), older);

    ASSERT_TRUE(QFile::rename(SideFile("Old"), At("side")) && QFile::link(At("side"), SideFile("Old")));
    const std::string before = BytesOf(At("side"));
    Project().Settings().securityLevel = 4;
    EXPECT_TRUE(Project().SaveProjectFile());
    EXPECT_EQ(BytesOf(At("side")), before);
    EXPECT_NE(BytesOf(SideFile("Old")), before);
}

TEST_F(Workspace, AFullDiskLeavesTheOldFiles) {
    CProject& project = OpenShop();
    project.SaveProjectFile();
    project.SaveProjectFile();
    const QStringList files = FilesIn(At(""));
    const std::string shared = BytesOf(At("Shop.ypm")), side = BytesOf(SideFile());
    project.SetName("Mall");
    rlimit old;
    getrlimit(RLIMIT_FSIZE, &old);
    const rlimit tiny{100, old.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    ExpectMessage(107);
    ExpectMessage(107);
    setrlimit(RLIMIT_FSIZE, &tiny);
    const bool isSaved = project.SaveProjectFile();
    setrlimit(RLIMIT_FSIZE, &old);
    EXPECT_FALSE(isSaved);
    EXPECT_EQ(FilesIn(At("")), files);
    EXPECT_EQ(BytesOf(At("Shop.ypm")) + BytesOf(SideFile()), shared + side);
}

TEST_F(Workspace, TheStartupProjectStaysWhenAnotherOneCloses) {
    OpenShop();
    std::vector<CProject*> others;
    for (const QString name : {"Second", "Third"}) {
        Put(At(name + '/' + name + ".ypm"), BytesOf(At("Shop.ypm")));
        others.push_back(&Open(name + '/' + name + ".ypm"));
    }
    Root().SetActiveProject(others[0]);
    Tree().SelectNode(others[1]);
    Run("project.releaseProject");
    EXPECT_TRUE(others[0]->IsActive());
    Tree().SelectNode(others[0]);
    Run("project.releaseProject");
    EXPECT_TRUE(Project().IsActive());
}

TEST_F(Workspace, AProjectWhoseFolderHasGoneCanBeClosed) {
    OpenShop();
    QDir(At("")).removeRecursively();
    for (const QString answer : {"No", "Yes"}) {
        ExpectMessage(107);
        ExpectBox("without saving", answer);
        Run("project.releaseProject");
        EXPECT_EQ(Root().Projects().size(), answer == "No" ? 1u : 0u);
    }
}

TEST_F(Workspace, AnOpenTextOfAServerBecomesWhatIsShownNext) {
    for (const char* text : {"first", "second"}) {
        Root().ShowTextDocument({}, "http://host/lib.oza/a.ozr", text, true);
        ASSERT_EQ(Documents().Documents().size(), 1u);
        EXPECT_EQ(dynamic_cast<CGenericFileDoc&>(*Documents().Active()).GetText(), text);
    }
}

TEST_F(Workspace, StatesFollowTheWorkingCopyAlsoInNewFolders) {
    Put(At("CVS/Root"), ":pserver:ann@host:/cvs\n");
    Put(At("CVS/Entries"), "/Shop.ypm/0/dummy//\n");
    ExpectChoice("wants more than its own files", "consent.refuse");
    CProject& project = OpenShop();
    EXPECT_EQ(project.GetWorkingCopy().Kind(), VersioningKind::PasswordServer);
    EXPECT_EQ(project.GetWorkingCopy().VersionOfProject().state, VersionState::Added);
    const auto becomes = [&](VersionState state) {
        return WaitFor([&] { return File("lib/b.ozr").Version().state == state; });
    };
    EXPECT_TRUE(becomes(VersionState::Unknown));
    Root().ShowTextDocument({}, "outside", "text", false); // of no project, and it calls off the exit
    Type("x");
    ExpectBox("Save the changes", "Cancel");
    Press("Ctrl+Q");
    Documents().CloseWithoutAsking(*Documents().Active());
    Put(At("lib/CVS/Entries"), "/b.ozr/0/dummy//\n");
    EXPECT_TRUE(becomes(VersionState::Added));
    QFile inPlace(At("lib/CVS/Entries"));
    ASSERT_TRUE(inPlace.open(QFile::WriteOnly | QFile::Unbuffered));
    inPlace.write("/b.ozr/-1.1/dummy//\n");
    EXPECT_TRUE(becomes(VersionState::Removed));
}

} // namespace
