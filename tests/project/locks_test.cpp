// Files that are open: their locks, colleagues, and what a crash leaves.
#include "designer/editor/documents/lock_file.h"
#include "designer/project/nodes/unsaved_files.h"
#include "tests/project/project_fixture.h"

#include <QDirIterator>
#include <QFileInfo>
#include <filesystem>
#include <fstream>
#include <set>

using namespace std::chrono_literals;
using namespace std::string_literals;

namespace {

class Locks : public ProjectFixture {
protected:
    // What would outlive a crash now.
    std::map<QString, std::string> KeptFiles() const {
        std::map<QString, std::string> files;
        for (QDirIterator at(Path("data/yox/designer/unsaved"), QDir::Files, QDirIterator::Subdirectories);
             at.hasNext();) {
            const QString path = at.next();
            files[path] = BytesOf(path);
        }
        return files;
    }

    // As "mv", "cp -p" and version control do, which keep the time of writing.
    void MoveToNotes(const std::string& bytes, std::chrono::seconds age) {
        const QString other = At("other.txt");
        Put(other, bytes);
        std::filesystem::last_write_time(other.toStdString(), std::chrono::file_clock::now() - age);
        std::filesystem::rename(other.toStdString(), At("notes.txt").toStdString());
    }
};

TEST_F(Locks, GoWithTheDocumentAndKeepItsText) {
    OpenShop();
    const std::string shared = BytesOf(At("Shop.ypm"));
    const LockFile lock(At("notes.txt"));
    OpenByEnter("notes.txt");
    ASSERT_EQ(lock.Read()->owner, Root().UserIdentity());
    Type("ab");
    Root().OnAutoBackupTimer();
    EXPECT_EQ(lock.Read()->text, "abメモ\r\n");
    Run("file.save");
    Run("file.close");
    EXPECT_EQ(BytesOf(At("notes.txt")), "ab\x83\x81\x83\x82\r\n");
    EXPECT_FALSE(lock.Exists());
    EXPECT_EQ(BytesOf(At("Shop.ypm")), shared);
}

// On another computer of the same name, for one.
TEST_F(Locks, OfTheSameUserElsewhereKeepTheirText) {
    OpenShop();
    const LockFile lock(At("notes.txt"));
    OpenByEnter("notes.txt");
    Type("mine ");
    lock.Write({Root().UserIdentity(), "typed elsewhere"});
    Root().OnAutoBackupTimer();
    ASSERT_EQ(KeptFiles().size(), 1u);
    EXPECT_TRUE(KeptFiles().begin()->second.ends_with("mine メモ\r\n"));
    Run("file.save");
    Run("file.close");
    EXPECT_EQ(lock.Read()->text, "typed elsewhere");
    EXPECT_TRUE(KeptFiles().empty());
}

TEST_F(Locks, OfAColleagueAreRespectedAndLeft) {
    OpenShop();
    const LockFile lock(At("notes.txt"));
    lock.Create({"bob@desk", "his"});
    ExpectMessage(201, "bob@desk", "No");
    OpenByEnter("notes.txt");
    EXPECT_FALSE(File("notes.txt").IsOpen());
    ExpectMessage(201, "bob@desk", "Yes");
    OpenByEnter("notes.txt");
    EXPECT_TRUE(File("notes.txt").File().IsWriteProtected());
    Root().OnAutoBackupTimer();
    Run("file.close");
    ExpectMessage(106);
    Run("project.releaseNode");
    EXPECT_EQ(lock.Read()->text, "his");
}

TEST_F(Locks, OfAColleagueCountAsTheProjectSpellsTheFile) {
    OpenShop();
    CPjEtcFile& file = File("notes.txt");
    QFile::rename(At("notes.txt"), At("NOTES.TXT"));
    file.SetStoredPath("notes.txt");
    const LockFile lock(At("notes.txt"));
    lock.Create({"bob@desk", "his"});
    ExpectMessage(201, "bob@desk", "Yes");
    file.OpenDocument();
    EXPECT_TRUE(file.File().IsWriteProtected());
    EXPECT_FALSE(QFile::exists(At("NOTES_TXT.lck")));
    Run("file.close");
    ExpectMessage(201, "bob@desk", "No");
    EXPECT_FALSE(file.OpenDocument());
    Tree().SelectNode(&file);
    ExpectMessage(106);
    Run("project.releaseNode");
    ExpectMessage(201, "bob@desk", "Yes");
    file.OpenDocument();
    lock.Delete();
    EXPECT_FALSE(file.File().IsWriteProtected());
    LockFile(At("Notes.txt")).Create({"bob@desk", "his"}); // whose project has that name
    EXPECT_TRUE(file.File().IsWriteProtected());
    std::ofstream(At("Notes.txt").toStdString()) << "another file, which he has open";
    EXPECT_FALSE(file.File().IsWriteProtected());
}

TEST_F(Locks, RecoveryKeepsEncodingAndMark) {
    OpenShop();
    Root().Projects()[0]->SetCompatibleVersion(0x4124, false); // which knows "#encoding"
    const std::string latin = "#encoding \"ISO-8859-1\"\n", mark = "\xEF\xBB\xBF";
    const struct {
        const char* file;
        std::string before, after, kept = "店";
    } cases[] = {
        {"notes.txt", "\x83\x81\x83\x82", "\x93\x58"},
        {"notes.txt", "\xFF\xFEx\0"s, "\xFF\xFE\x97\x5E"},
        {"notes.txt", "\xEF\xBB\xBFx", "\xEF\xBB\xBF店"},
        {"notes.txt", "é", "店"},
        {"notes.txt", "x", "\x93\x58"}, // as scripts read it
        {"notes.txt", "5 кг", "店"},
        {"A.ozr", "String s;", "\x93\x58"},
        {"A.ozr", "String s;", latin + "/* \xFC */", latin + "/* ü */"},
        {"A.ozr", mark + latin, mark + latin + "/* 店 */", latin + "/* 店 */"},
    };
    for (const auto& each : cases) {
        Put(At(each.file), each.before);
        LockFile(At(each.file)).Create({Root().UserIdentity(), each.kept});
        ExpectChoice("is locked", "project.recover");
        OpenByEnter(each.file);
        EXPECT_EQ(BytesOf(At(each.file)), each.after);
        EXPECT_EQ(File(each.file).GetDocument()->GetText(), each.kept);
        Run("file.close");
    }
}

TEST_F(Locks, EnterLosesNeitherTheBackupNorANewerFile) {
    OpenShop();
    for (const bool isFileNewer : {false, true}) {
        if (!isFileNewer) MoveToNotes("saved", 60s);
        QTest::qWait(20); // the clock of files is a coarse one
        LockFile(At("notes.txt")).Write({Root().UserIdentity(), "typed"});
        if (isFileNewer) MoveToNotes("saved", 60s);
        OnNextDialog([](QWidget& box) {
            EXPECT_TRUE(box.property("text").toString().startsWith("notes.txt"));
            QTest::qWait(500); // keys count after a pause only
            QTest::keyClick(&box, Qt::Key_Return);
        });
        OpenByEnter("notes.txt");
        EXPECT_EQ(BytesOf(At("notes.txt")), isFileNewer ? "saved" : "typed");
        EXPECT_EQ(File("notes.txt").File().IsWriteProtected(), isFileNewer);
        Run("file.close");
    }
}

TEST_F(Locks, HoldNoTextThatLacksAnotherVersion) {
    OpenShop();
    OpenByEnter("notes.txt");
    Type("typed ");
    Put(At("notes.txt"), "theirs");
    Root().OnAutoBackupTimer();
    EXPECT_EQ(LockFile(At("notes.txt")).Read()->text, "");
    const std::map<QString, std::string> kept = KeptFiles();
    ASSERT_EQ(kept.size(), 1u);
    ExpectBox("Save the changes", "No");
    Quit();
    for (const auto& [path, bytes] : kept) Put(path, bytes);
    ExpectChoice(At("notes.txt"), "project.openUnsaved");
    Start({At("Shop.ypm")});
    ASSERT_TRUE(WaitFor([&] { return Documents().Documents().size() == 2; }));
    EXPECT_EQ(File("notes.txt").GetDocument()->GetText(), "theirs");
    ExpectBox("Save the changes", "No");
    Quit();
}

TEST_F(Locks, AskNothingWhenTheyHoldTheFilesText) {
    OpenShop();
    LockFile(At("notes.txt")).Create({Root().UserIdentity(), "メモ\r\n"});
    OpenByEnter("notes.txt");
    EXPECT_TRUE(File("notes.txt").File().HoldsLock());
}

TEST_F(Locks, RecoveryAsksBeforeItLosesACharacter) {
    OpenShop();
    const std::string before = BytesOf(At("notes.txt"));
    const LockFile lock(At("notes.txt"));
    lock.Create({Root().UserIdentity(), "café"});
    ExpectChoice("is locked", "project.recover");
    ExpectBox("\"é\" in line 1", "Cancel");
    OpenByEnter("notes.txt");
    EXPECT_EQ(BytesOf(At("notes.txt")), before);
    EXPECT_EQ(File("notes.txt").GetDocument()->GetText(), "café");
    EXPECT_EQ(lock.Read()->text, "café");
    ExpectBox("Save the changes", "No");
    Run("file.close");
}

TEST_F(Locks, KeepTheTextOfAFileThatHasGone) {
    OpenShop();
    QFile::remove(At("notes.txt"));
    LockFile(At("notes.txt")).Create({Root().UserIdentity(), "kept"});
    ExpectChoice("File: missing", "project.recover");
    OpenByEnter("notes.txt");
    EXPECT_EQ(BytesOf(At("notes.txt")), "kept");
    EXPECT_EQ(File("notes.txt").GetDocument()->GetText(), "kept");

    ChooseFile(At("copy.txt"));
    QFile::remove(At("notes.txt"));
    Run("file.saveAs");
    EXPECT_FALSE(Holds(At("Shop.ypm"), "notes.txt"));

    QFile::remove(At("A.ozr"));
    LockFile(At("A.ozr")).Create({Root().UserIdentity(), ""}); // as beside a private file
    ExpectMessage(13, At("A.ozr"));
    EXPECT_FALSE(File("A.ozr").OpenDocument());
}

TEST_F(Locks, AnOpenTextGoesIntoTheFileThatAColleagueHasRenamed) {
    OpenShop();
    OpenByEnter("notes.txt");
    QFile::rename(At("notes.txt"), At("Notes.txt")); // the same for the project
    Type("typed ");
    Press("Ctrl+S");
    EXPECT_TRUE(BytesOf(At("Notes.txt")).starts_with("typed "));
    EXPECT_FALSE(QFileInfo::exists(At("notes.txt")));
}

TEST_F(Locks, AProjectThatRaisesAnExceptionAsItOpensStaysOut) {
    OpenShop();
    auto& room = Get<ProjectRoom>();
    const auto fail = [&] {
        try {
            throw 0;
        } catch (int) {
            room.PrepareToEndAtOnce();
        }
        EXPECT_TRUE(room.Root().Settings().projects.isEmpty());
    };
    room.Root().TryWith(*room.Root().Projects()[0], fail);
}

TEST_F(Locks, AnEndAtOnceKeepsWhatWasNotSaved) {
    OpenShop();
    OpenByEnter("A.ozr");
    const std::string script = BytesOf(At("A.ozr"));
    QFile::remove(At("A.ozr")); // its text is left in the window alone
    Get<ProjectRoom>().PrepareToEndAtOnce();
    EXPECT_TRUE(LockFile(At("A.ozr")).Exists());
    Put(At("A.ozr"), script);
    OpenByEnter("notes.txt");
    Type("typed ");
    Get<ProjectRoom>().PrepareToEndAtOnce();
    const QString sideFile = SideFile();
    const std::string lock = BytesOf(LockFile(At("notes.txt")).Path()), side = BytesOf(sideFile);
    EXPECT_FALSE(LockFile(At("A.ozr")).Exists());
    ExpectBox("Save the changes", "No");
    Quit();
    Put(LockFile(At("notes.txt")).Path(), lock);
    Put(sideFile, side);
    ExpectChoice("is locked", "project.cancel");
    Start({At("Shop.ypm")});
    ASSERT_TRUE(WaitFor([&] { return File("A.ozr").IsOpen(); }));
    Quit();
    ExpectChoice("is locked", "project.recover"); // it is asked again
    Start({At("Shop.ypm")});
    ASSERT_TRUE(WaitFor([&] { return File("notes.txt").IsOpen(); }));
    EXPECT_EQ(File("notes.txt").GetDocument()->GetText(), "typed メモ\r\n");
}

// Which takes its time on a slow disk, and at the end of a session.
TEST_F(Locks, ABackupWhileTheDesignerClosesForgetsNoDocument) {
    OpenShop();
    OpenByEnter("notes.txt");
    ASSERT_TRUE(Frame().close());
    Root().OnAutoBackupTimer();
    EXPECT_TRUE(Holds(SideFile(), "open=\"true\""));
}

TEST_F(Locks, OfFilesThatVersionControlHasRenamedGiveTheirTextBack) {
    OpenShop();
    const QString user = Root().UserIdentity();
    Quit();
    for (const auto& [from, to] : {std::pair("notes.txt", "memo.txt"), {"A.ozr", "a.ozr"}}) {
        LockFile(At(from)).Create({user, "kept"});
        QFile::rename(At(from), At(to));
        std::string project = BytesOf(At("Shop.ypm"));
        project.replace(project.find('"' + std::string(from)) + 1, std::strlen(from), to);
        Put(At("Shop.ypm"), project);
    }
    ExpectChoice(At("notes.txt"), "project.openUnsaved");
    Start({At("Shop.ypm")});
    ASSERT_TRUE(WaitFor([&] { return Documents().Documents().size() == 1; }));
    auto& text = static_cast<CDocBase&>(*Documents().Documents()[0]);
    EXPECT_EQ(text.FileNode().NodeName(), "notes.txt");
    EXPECT_EQ(text.GetText(), "kept");
    EXPECT_FALSE(LockFile(At("notes.txt")).Exists());
    ExpectChoice("is locked", "project.recover");
    OpenByEnter("a.ozr");
    EXPECT_EQ(BytesOf(At("a.ozr")), "kept");
    ExpectBox("Save the changes", "No");
    Quit();
}

// The project lists "notes.txt". Deliveries from other systems spell it so, whatever the disk has.
TEST_F(Locks, AndSavedTextsFollowTheFileThatCountsInTheProject) {
    OpenShop();
    Quit();
    ASSERT_TRUE(QFile::rename(At("notes.txt"), At("NOTES.TXT")));
    Start({At("Shop.ypm")});
    OpenByEnter("notes.txt");
    ASSERT_EQ(Documents().Active()->Path(), At("NOTES.TXT"));
    Type("typed ");
    std::ofstream(At("notes.txt").toStdString()) << "theirs";
    ExpectChoice(At("notes.txt"), "editor.writeOver");
    Run("file.save");
    EXPECT_EQ(BytesOf(At("notes.txt")), "typed \x83\x81\x83\x82\r\n");
    EXPECT_EQ(BytesOf(At("NOTES.TXT")), "\x83\x81\x83\x82\r\n");
    EXPECT_TRUE(OutputText().contains("differ only in letter case"));
    QFile::remove(At("notes.txt")); // the other one is left
    Root().OnWatchTimer();
    CDocBase& document = *File("notes.txt").GetDocument();
    EXPECT_EQ(document.Path(), At("NOTES.TXT"));
    EXPECT_EQ(document.GetText(), "メモ\r\n");
    Run("edit.undo");
    EXPECT_EQ(document.GetText(), "typed メモ\r\n");
    EXPECT_TRUE(File("notes.txt").File().HoldsLock());
    Root().OnAutoBackupTimer();
    const QString lock = LockFile(At("notes.txt")).Path();
    const std::string kept = BytesOf(lock);
    ExpectBox("Save the changes", "No");
    Quit();

    Put(lock, kept);
    ExpectChoice("is locked", "project.recover");
    Start({At("Shop.ypm")});
    ASSERT_TRUE(WaitFor([&] { return File("notes.txt").IsOpen(); }));
    EXPECT_EQ(File("notes.txt").GetDocument()->GetText(), "typed メモ\r\n");
}

TEST_F(Locks, NewFilesOutliveACrashToo) {
    OpenShop();
    for (const NodeType type : {NodeType::Form, NodeType::EtcFile, NodeType::Resource}) {
        Project().AddNewFile(type);
        Run("view.scriptPage");
        Press("Ctrl+Home");
        Type(type == NodeType::Form ? "/* é */" : "typed");
    }
    Root().OnAutoBackupTimer();
    const std::map<QString, std::string> kept = KeptFiles();
    ASSERT_EQ(kept.size(), 3u);
    for (int i = 0; i < 3; i++) ExpectBox("Save the changes", "No");
    Quit();
    EXPECT_TRUE(KeptFiles().empty());

    for (const auto& [path, bytes] : kept) Put(path, bytes);
    ExpectChoice("Form1", "project.openUnsaved");
    Start({At("Shop.ypm")});
    ASSERT_TRUE(WaitFor([&] { return Documents().Documents().size() == 3; }));
    for (Document* document : Documents().Documents()) {
        auto& file = static_cast<CDocBase&>(*document);
        const std::string text = file.GetText();
        EXPECT_TRUE(text.starts_with("/* é */Form Form1 {") || text.starts_with("typed")) << text;
        file.SetText("x");
        file.Editor().Undo();
        EXPECT_TRUE(file.IsModified());
    }
    EXPECT_EQ(KeptFiles().size(), 3u);
    for (const auto& [path, bytes] : kept) EXPECT_FALSE(QFile::exists(path));
    for (int i = 0; i < 3; i++) ExpectBox("Save the changes", "No");
    Quit();
}

TEST_F(Locks, AKeptTextNeverTakesThePlaceOfANewerOne) {
    OpenShop();
    OpenByEnter("notes.txt");
    LockFile(At("notes.txt")).Delete();
    Type("typed ");
    Root().OnAutoBackupTimer();
    const std::string kept = KeptFiles().begin()->second;
    const QString path = KeptFiles().begin()->first;
    ExpectBox("Save the changes", "No");
    Quit();
    Put(path, kept);
    Put(path + "2", kept + "second");
    ExpectChoice("notes.txt", "project.openUnsaved");
    Start({At("Shop.ypm")});
    ASSERT_TRUE(WaitFor([&] { return Documents().Documents().size() == 2; }));
    std::set<std::string> texts;
    for (Document* document : Documents().Documents())
        texts.insert(static_cast<CDocBase*>(document)->GetText());
    EXPECT_EQ(texts, (std::set<std::string>{"typed メモ\r\n", "typed メモ\r\nsecond"}));
    for (int i = 0; i < 2; i++) ExpectBox("Save the changes", "No");
    Quit();

    Put(path, kept);
    MoveToNotes("another", 60s);
    ExpectChoice("notes.txt", "project.openUnsaved");
    Start({At("Shop.ypm")});
    ASSERT_TRUE(WaitFor([&] { return Documents().Documents().size() == 2; }));
    EXPECT_EQ(File("notes.txt").GetDocument()->GetText(), "another");
    ExpectBox("Save the changes", "No");
    Quit();
}

TEST_F(Locks, AKeptTextFollowsItsFileWhenTheProjectIsRenamedButNoNamesake) {
    OpenShop();
    Put(At("lib2/b.ozr"), "String another;");
    QTest::qWait(20); // the clock of files is a coarse one
    for (const char* name : {"notes.txt", "lib/b.ozr"}) {
        OpenByEnter(name);
        LockFile(At(name)).Delete();
        Type("typed ");
    }
    Root().OnAutoBackupTimer();
    const std::map<QString, std::string> kept = KeptFiles();
    ASSERT_EQ(kept.size(), 2u);
    for (int i = 0; i < 2; i++) ExpectBox("Save the changes", "No");
    Quit();
    for (const auto& [path, bytes] : kept) Put(path, bytes);
    for (const auto& [from, to] : {std::pair("Shop.ypm", "Store.ypm"), {"lib", "lib1"}, {"lib2", "lib"}})
        ASSERT_TRUE(QFile::rename(At(from), At(to)));

    ExpectBox("Shop.ypm");
    ExpectChoice(At("notes.txt"), "project.openUnsaved");
    Start({At("Store.ypm")});
    ASSERT_TRUE(WaitFor([&] { return Documents().Documents().size() == 3; }));
    EXPECT_EQ(File("notes.txt").GetDocument()->GetText(), "typed メモ\r\n");
    EXPECT_EQ(File("lib/b.ozr").GetDocument()->GetText(), "String another;");
    for (int i = 0; i < 2; i++) ExpectBox("Save the changes", "No");
    Quit();
}

TEST_F(Locks, WhatAFullDiskKeptOutOfTheLockComesBackIntoItsFile) {
    OpenShop();
    OpenByEnter("notes.txt");
    LockFile(At("notes.txt")).Delete(); // there was no place for it
    File("notes.txt").GetDocument()->SetText("店");
    Root().OnAutoBackupTimer();
    const std::map<QString, std::string> kept = KeptFiles();
    ASSERT_EQ(kept.size(), 1u);
    ExpectBox("Save the changes", "No");
    Quit();
    for (const auto& [path, bytes] : kept) Put(path, bytes);
    ExpectChoice("notes.txt", "project.openUnsaved");
    Start({At("Shop.ypm")});
    ASSERT_TRUE(WaitFor([&] { return File("notes.txt").IsOpen(); }));
    EXPECT_TRUE(File("notes.txt").GetDocument()->IsModified());
    Run("file.save");
    EXPECT_EQ(BytesOf(At("notes.txt")), "\x93\x58");
}

TEST_F(Locks, ATextComesBackWhoseFileHasGoneWithItsLock) {
    OpenShop();
    OpenByEnter("notes.txt");
    Type("typed ");
    QFile::remove(At("notes.txt"));
    LockFile(At("notes.txt")).Delete();
    Root().OnAutoBackupTimer();
    const std::map<QString, std::string> kept = KeptFiles();
    ASSERT_EQ(kept.size(), 1u);
    ExpectBox("deleted elsewhere", "No");
    Quit();
    for (const auto& [path, bytes] : kept) Put(path, bytes);
    ExpectChoice("notes.txt", "project.openUnsaved");
    Start({At("Shop.ypm")});
    ASSERT_TRUE(WaitFor([&] { return Documents().Active(); }));
    Run("file.save");
    EXPECT_TRUE(BytesOf(At("notes.txt")).starts_with("typed "));
}

TEST_F(Locks, AFileOfNoProjectOutlivesACrashWithNothingBesideIt) {
    Put(At("loose.txt"), "saved");
    Root().OpenFileAtLine(At("loose.txt"));
    Type("typed ");
    Get<ProjectRoom>().PrepareToEndAtOnce();
    const std::map<QString, std::string> kept = KeptFiles();
    ASSERT_EQ(kept.size(), 1u);
    EXPECT_EQ(QDir(At("")).entryList(QDir::Files | QDir::Hidden), QStringList{"loose.txt"});
    ExpectBox("Save the changes", "No");
    Quit();
    for (const auto& [path, bytes] : kept) Put(path, bytes);
    ExpectChoice(At("loose.txt"), "project.openUnsaved");
    Start();
    ASSERT_TRUE(WaitFor([&] { return Documents().Active(); }));
    EXPECT_TRUE(Documents().Active()->IsModified());
    Run("file.save");
    EXPECT_TRUE(BytesOf(At("loose.txt")).ends_with("typed saved"));
    EXPECT_TRUE(KeptFiles().empty());
}

TEST_F(Locks, FollowTheDiskWhileTheFileIsOpen) {
    OpenShop();
    OpenByEnter("notes.txt");
    const StoredFile& file = File("notes.txt").File();
    const auto isShownProtected = [&] {
        Root().OnWatchTimer();
        return Documents().Active()->Title().contains("read-only");
    };
    QFile::setPermissions(At("notes.txt"), QFile::ReadOwner);
    EXPECT_TRUE(file.IsWriteProtected() && isShownProtected());
    QFile::setPermissions(At("notes.txt"), QFile::ReadOwner | QFile::WriteOwner);
    EXPECT_FALSE(file.IsWriteProtected() || isShownProtected());
    Type("x");
    Run("file.save"); // asks for no name
    EXPECT_TRUE(BytesOf(At("notes.txt")).starts_with("x"));
    Put(At("notes.txt"), "theirs");
    Root().OnWatchTimer();
    EXPECT_EQ(File("notes.txt").GetDocument()->GetText(), "theirs");
}

// Its lock could not be made, and saving could not put a new file there.
TEST_F(Locks, AFileInAClosedFolderOpensReadOnlyWithoutAWord) {
    OpenShop();
    QFile::setPermissions(At("lib"), QFile::ReadOwner | QFile::ExeOwner);
    OpenByEnter("lib/b.ozr");
    EXPECT_TRUE(File("lib/b.ozr").File().IsWriteProtected());
    QFile::setPermissions(At("lib"), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    EXPECT_FALSE(File("lib/b.ozr").File().IsWriteProtected());
}

TEST_F(Locks, AFileThatIsOpenThroughAnotherProjectIsNoCrash) {
    OpenShop();
    OpenByEnter("notes.txt");
    Put(At("Twin.ypm"), BytesOf(At("Shop.ypm")));
    CProject& twin = Open("Twin.ypm");
    twin.FindFileNode(At("notes.txt"))->OpenDocument();
    EXPECT_EQ(Documents().Documents().size(), 1u);
    Root().OnWatchTimer();
    EXPECT_EQ(Documents().Active()->Title(), "Shop(Shop.ypm):notes.txt ");
    Type("typed ");
    EXPECT_TRUE(twin.SaveDocuments()); // as before packing
    EXPECT_TRUE(Holds(At("notes.txt"), "typed "));

    Root().Projects().back()->FindFileNode(At("A.ozr"))->OpenDocument();
    ChooseFile(At("notes.txt"));
    ExpectBox("already exists", "Yes");
    ExpectMessage(101, At("notes.txt"));
    Run("file.saveAs");
    Put(At("other/Other.ypm"), Stored("<YoxDesigner fileversion=\"04.05.00\"><project name=\"Other\"><files>"
                                      "</files></project></YoxDesigner>"));
    Put(At("other/mine.txt"), "mine");
    Open("other/Other.ypm").AddFile(At("other/mine.txt"))->OpenDocument();
    ChooseFile(At("notes.txt"));
    ExpectBox("already exists", "Yes");
    ExpectBox("open in another window");
    Run("file.saveAs");
    EXPECT_TRUE(LockFile(At("notes.txt")).Exists());
}

TEST_F(Locks, SavingUnderANewNameMovesTheLockAndKeepsTheOldFile) {
    OpenShop();
    OpenByEnter("notes.txt");
    ChooseFile(At("lib/copy.txt"));
    Run("file.saveAs");
    EXPECT_TRUE(LockFile(At("lib/copy.txt")).Exists());
    EXPECT_FALSE(LockFile(At("notes.txt")).Exists());
    EXPECT_TRUE(
        Holds(At("Shop.ypm"), "<file path=\"lib\\copy.txt\" />\r\n\t\t\t\t<file path=\"notes.txt\" />"));
}

} // namespace
