// The project tree, its commands, and the two lists beside it.
#include "designer/editor/documents/lock_file.h"
#include "designer/project/view/project_tree_model.h"
#include "engine/archive/arc_extractor.h"
#include "engine/archive/arc_packer.h"
#include "tests/project/project_fixture.h"

#include <QAbstractItemModelTester>
#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QLineEdit>
#include <QMimeData>
#include <QTreeWidget>
#include <fstream>

namespace {

class TreeOfShop : public ProjectFixture {
protected:
    void SetUp() override {
        ProjectFixture::SetUp();
        new QAbstractItemModelTester(Tree().model(), QAbstractItemModelTester::FailureReportingMode::Fatal,
                                     &Tree());
        OpenShop();
    }

    ProjectTreeModel& Model() { return static_cast<ProjectTreeModel&>(*Tree().model()); }

    bool Drop(const QMimeData& data, CPjNodeBase& target) {
        Tree().scrollTo(Model().IndexOf(&target));
        const QPoint point = Tree().visualRect(Model().IndexOf(&target)).center();
        QDragEnterEvent enter(point, Qt::CopyAction | Qt::MoveAction, &data, Qt::LeftButton, {});
        QDropEvent drop(point, Qt::CopyAction | Qt::MoveAction, &data, Qt::LeftButton, {});
        QApplication::sendEvent(Tree().viewport(), &enter);
        return enter.isAccepted() && QApplication::sendEvent(Tree().viewport(), &drop) && drop.isAccepted();
    }

    bool Drag(CPjNodeBase& node, CPjNodeBase& target) {
        return Drop(*std::unique_ptr<QMimeData>(Model().mimeData({Model().IndexOf(&node)})), target);
    }

    CPjNodeBase& AddFolder(CPjNodeBase& parent, const QString& name) {
        Tree().SelectNode(&parent);
        OnDialog([=](QDialog& dialog) { Fill(dialog, "project.folderName", name); });
        Run("project.addFolder");
        return *Tree().GetSelectedNode();
    }

    CPjFolder& Scripts() { return Project().FolderOfKind(NodeType::OzrFile); }

    QString Pack(const QString& key, int mode, const QString& question = {}, const QString& answer = {}) {
        Tree().SelectNode(&Project());
        const QString path = At(QString("out%1.oza").arg(mode));
        ChooseFile(path);
        OnDialog([=](QDialog& dialog) {
            Fill(dialog, "project.packKey", key);
            Find<QComboBox>(dialog, "project.packMode").setCurrentIndex(mode);
            Find<QCheckBox>(dialog, "project.packCutsComments").setChecked(true);
        });
        if (!question.isEmpty()) ExpectBox(question, answer);
        Run("project.pack");
        return path;
    }
};

TEST_F(TreeOfShop, OpensUnfoldedAndFindsTypedNames) {
    EXPECT_EQ(Tree().GetSelectedNode(), &Project());
    EXPECT_TRUE(Tree().isExpanded(Model().IndexOf(&Project())));
    ASSERT_TRUE(WaitFor([&] { return Tree().hasFocus(); }));
    Type("*no");
    EXPECT_EQ(Tree().GetSelectedNode(), &File("notes.txt"));
    EXPECT_EQ(RowsBelow(Scripts()), (QStringList{"A.ozr", "lib/b.ozr", "c.ozr"}));

    Put(File("c.ozr").Path(), "missing();");
    Tree().SelectNode(&File("c.ozr"));
    EXPECT_EQ(RowsBelow(Scripts()).back(), "[X]c.ozr");
    for (const auto& [typed, name] :
         {std::pair("b.o", "lib/b.ozr"), {"c.o", "c.ozr"}, {"lib", "lib/b.ozr"}}) {
        QTest::qWait(QApplication::keyboardInputInterval() + 50); // a new word
        Type(typed);
        EXPECT_EQ(Tree().GetSelectedNode(), &File(name)) << typed;
    }
}

// The side file may have come with the project.
TEST_F(TreeOfShop, TheNextArchiveTakesNoHiddenPlaceNorOneOfAnotherSystem) {
    Tree().SelectNode(&Project());
    for (const auto& [last, offered] : {std::pair(Path("out.oza"), "out.oza"),
                                        {Path(".profile"), "Shop.oza"},
                                        {"D:\\out\\Old.oza", "Shop.oza"}}) {
        Project().Settings().packing.path = last;
        OnNextDialog([offered](QWidget& dialog) {
            EXPECT_EQ(Find<QLineEdit>(dialog, "fileNameEdit").text(), offered);
            static_cast<QDialog&>(dialog).reject();
        });
        Run("project.pack");
    }
}

TEST_F(TreeOfShop, NodesMoveWithinTheirKindOnly) {
    CPjNodeBase &outer = AddFolder(Scripts(), "outer"), &inner = AddFolder(outer, "inner");
    EXPECT_FALSE(Drag(outer, inner));
    EXPECT_FALSE(Drag(inner, outer));
    EXPECT_FALSE(Drag(File("notes.txt"), inner));
    EXPECT_FALSE(Drag(File("A.ozr"), File("c.ozr")));
    EXPECT_TRUE(Drag(File("c.ozr"), inner));
    EXPECT_TRUE(Drag(inner, Scripts()));
    EXPECT_EQ(Tree().GetSelectedNode(), &inner);
    EXPECT_TRUE(Tree().isExpanded(Model().IndexOf(&inner)));
    EXPECT_TRUE(
        Holds(At("Shop.ypm"), "\t\t\t\t<userfolder name=\"inner\">\r\n\t\t\t\t\t<ozrfile path=\"c.ozr\" />"));

    OnDialog([](QDialog& dialog) { Fill(dialog, "project.folderName", "aa"); });
    Run("project.renameFolder");
    EXPECT_EQ(RowsBelow(Scripts()), (QStringList{"A.ozr", "aa", "lib/b.ozr", "outer"}));
    EXPECT_TRUE(Tree().isExpanded(Model().IndexOf(&inner)));

    QMimeData foreign;
    foreign.setData(DragFormat::node, "1234");
    EXPECT_FALSE(Drop(foreign, outer));
}

TEST_F(TreeOfShop, DeleteReleasesAndSelectsTheNeighbour) {
    Tree().SelectNode(&Scripts());
    QTest::keyClick(&Tree(), Qt::Key_Delete);
    Tree().SelectNode(&File("lib/b.ozr"));
    QTest::keyClick(&Tree(), Qt::Key_Delete);
    EXPECT_EQ(Tree().GetSelectedNode(), &File("c.ozr"));
    EXPECT_TRUE(QFile::exists(At("lib/b.ozr")));
    EXPECT_FALSE(Holds(At("Shop.ypm"), "b.ozr"));

    CPjNodeBase& folder = AddFolder(Scripts(), "old");
    Drag(File("c.ozr"), folder);
    Tree().SelectNode(&folder);
    const LockFile colleague(At("c.ozr"));
    colleague.Create({"bob@desk", ""});
    ExpectMessage(106);
    QTest::keyClick(&Tree(), Qt::Key_Delete);
    colleague.Delete();
    ExpectMessage(110, {}, "Yes");
    QTest::keyClick(&Tree(), Qt::Key_Delete);
    EXPECT_EQ(RowsBelow(Scripts()), QStringList{"A.ozr"});
    EXPECT_EQ(Project().FindFileNode(At("c.ozr")), nullptr);
}

TEST_F(TreeOfShop, DroppedFilesGoToTheFoldersOfTheirKinds) {
    const std::pair<const char*, NodeType> cases[] = {
        {"x.ozx41", NodeType::OzrFile},  {"lib/x.JPG", NodeType::Image},
        {"x.tif", NodeType::EtcFile},    {"x.OZA", NodeType::Archive},
        {"list.xml", NodeType::EtcFile}, {"Resource.a.xml", NodeType::Resource},
    };
    QList<QUrl> urls = {QUrl::fromLocalFile("/etc/hostname")};
    for (const auto& [name, type] : cases) {
        Put(At(name), "");
        urls << QUrl::fromLocalFile(At(name));
    }
    QMimeData data;
    data.setUrls(urls);
    CPjNodeBase& folder = AddFolder(Scripts(), "new");
    ASSERT_TRUE(Drop(data, folder));
    ASSERT_TRUE(WaitFor([&] { return Holds(At("Shop.ypm"), "Resource.a.xml"); }));
    for (const auto& [name, type] : cases)
        EXPECT_EQ(Project().FindFileNode(At(name))->ParentNode(),
                  type == NodeType::OzrFile ? &folder : &Project().FolderOfKind(type));
    EXPECT_FALSE(Holds(At("Shop.ypm"), "hostname"));

    Put(At("new.txt"), "");
    data.setUrls(urls << QUrl::fromLocalFile(At("new.txt")));
    ExpectMessage(101, At("x.ozx41")); // and no other box for the rest
    ASSERT_TRUE(Drop(data, folder));
    EXPECT_TRUE(WaitFor([&] { return Holds(At("Shop.ypm"), "new.txt"); }));

    ExpectMessage(101, At("LIB/X.jpg"));
    EXPECT_EQ(Project().AddFile(At("LIB/X.jpg")), nullptr);
    ExpectBox("cannot be part");
    EXPECT_EQ(Project().AddFile(At("a\\b.txt")), nullptr);
}

TEST_F(TreeOfShop, ANewFileJoinsTheProjectFileWithItsFirstPath) {
    Run("project.newResource");
    Run("project.newResource");
    EXPECT_EQ(RowsBelow(Project().FolderOfKind(NodeType::Resource)),
              (QStringList{"resource.1.xml", "resource.2.xml"}));
    EXPECT_FALSE(Holds(At("Shop.ypm"), "<resource"));
    ChooseFile(At("resource.2.xml"));
    Run("file.save");
    EXPECT_TRUE(Holds(At("Shop.ypm"), "<resource path=\"resource.2.xml\" />"));
    EXPECT_EQ(BytesOf(At("resource.2.xml")),
              "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"utf-8\" ?>\r\n\r\n<resource>\r\n\r\n</resource>");
}

TEST_F(TreeOfShop, ABookmarkListsItsFilesAndOpensThem) {
    for (const char* name : {"b.log", "a.txt", ".hidden.txt", "other.csv", "sub.txt/c.txt"})
        Put(At("logs/") + name, "x");
    const auto bookmark = [&](QDialog& dialog) {
        Fill(dialog, "project.bookmarkPath", At("logs"));
        Fill(dialog, "project.bookmarkFilter", "*.txt,*.log");
    };
    OnDialog(bookmark);
    Run("project.newBookmark");
    auto& list = Find<QTreeWidget>(Frame(), "project.bookmarkList");
    EXPECT_EQ(TextsOf(*list.model()), (QStringList{"a.txt", "b.log"}));
    OnDialog([](QDialog& dialog) { Find<QCheckBox>(dialog, "project.showHidden").click(); });
    Run("project.editFilter");
    EXPECT_EQ(TextsOf(*list.model()), (QStringList{".hidden.txt", "a.txt", "b.log"}));

    OnDialog(bookmark);
    ExpectMessage(101, At("logs"));
    Run("project.newBookmark");
    ASSERT_TRUE(Project().RevealInBookmarks("B.LOG"));
    QTest::keyClick(&list, Qt::Key_Return);
    QTest::keyClick(&list, Qt::Key_Return);
    ASSERT_EQ(Documents().Documents().size(), 1u);
    EXPECT_EQ(Documents().Documents()[0]->Path(), At("logs/b.log"));

    QFile::remove(At("logs/a.txt"));
    list.setCurrentItem(list.findItems("a.txt", Qt::MatchExactly).value(0));
    ExpectMessage(13, At("logs/a.txt"));
    QTest::keyClick(&list, Qt::Key_Return);
}

TEST_F(TreeOfShop, PackingSavesDocumentsAndCutsCommentsOfScriptsOnly) {
    OpenByEnter("notes.txt");
    Type("/**/");
    File("lib/b.ozr").SetStoredPath(".\\lib\\..\\lib\\b.ozr"); // no runtime looks for such a name
    for (const int mode : {0, 1, 2}) {
        CArcExtractor archive;
        ASSERT_TRUE(archive.Open(BytesOf(Pack("key", mode))) && archive.ReadDirectory());
        std::map<std::string, std::string> members;
        for (const CArcCentralDir& entry : archive.Entries())
            members[entry.name] = archive.ExtractEntry(entry).value();
        EXPECT_EQ(archive.Keyword(), "key");
        EXPECT_EQ(members.size(), 5u);
        EXPECT_EQ(members["lib/b.ozr"], "String b;");
        EXPECT_EQ(members["notes.txt"], "/**/\x83\x81\x83\x82\r\n");
    }
    EXPECT_TRUE(File("notes.txt").IsOpen());
    EXPECT_TRUE(OutputText().contains("It has no startup script"));
    EXPECT_FALSE(OutputText().contains("import "));
    EXPECT_TRUE(Holds(SideFile(), "encryptionLevels=\"2\" cutComment=\"true\""));
}

TEST_F(TreeOfShop, PackingNamesTheArchivesThatTheApplicationHasToImport) {
    Put(At("start.ozr"), "import \"known.oza\";");
    Project().Settings().startupScript = "start.ozr";
    Project().Settings().references = {
        {.url = "known.oza"}, {.url = "lib/new.oza"}, {.url = "unused.oza", .use = false}};
    Pack("", 0);
    EXPECT_TRUE(OutputText().contains("has to begin with: import \"lib/new.oza\";\n"))
        << OutputText().toStdString();

    // A manifest of its own can import them, and name another script.
    Put(At("main.ozr"), "import \"known.oza\";");
    Put(At("project.xml"), "<project><import src=\"lib/new.oza\"/><startup src=\"Main.ozr\"/></project>");
    Project().AddFile(At("project.xml"));
    Project().Settings().startupScript.clear();
    Pack("", 1);
    EXPECT_EQ(OutputText().count("has to begin with"), 1) << OutputText().toStdString();
}

TEST_F(TreeOfShop, FilesFromElsewhereArePackedOnceTheUserAgrees) {
    Put(Path("private"), "mine");
    QFile::link(Path("private"), At("logo.txt"));
    Project().AddFile(At("logo.txt"));
    const auto hasLogo = [&](const QString& path) {
        CArcExtractor archive;
        EXPECT_TRUE(archive.Open(BytesOf(path)) && archive.ReadDirectory());
        return std::ranges::any_of(archive.Entries(), [](auto& entry) { return entry.name == "logo.txt"; });
    };
    const char question[] = "Shop wants more than its own files";
    EXPECT_FALSE(hasLogo(Pack("", 0, question, "Do Not Allow")));
    EXPECT_TRUE(hasLogo(Pack("", 1, question, "Allow")));
    EXPECT_TRUE(hasLogo(Pack("", 2)));
}

TEST_F(TreeOfShop, PacksNamesThatNarrowTextLacks) {
    Put(At("café.ozr"), "");
    Project().AddFile(At("café.ozr"));
    Project().Settings().startupScript = "café.ozr";
    const QString packed = Pack("", 0);
    CArcExtractor archive;
    ASSERT_TRUE(archive.Open(BytesOf(packed)) && archive.ReadDirectory());
    const auto has = [&](const char* name) {
        return std::ranges::any_of(archive.Entries(),
                                   [&](auto& each) { return FromNarrow(each.name) == name; });
    };
    EXPECT_TRUE(has("caf％c3％a9.ozr"));
    const auto manifest = std::ranges::find(archive.Entries(), "project.xml", &CArcCentralDir::name);
    ASSERT_NE(manifest, archive.Entries().end());
    EXPECT_NE(archive.ExtractEntry(*manifest)->find("src=\"caf％c3％a9.ozr\""), std::string::npos);
    EXPECT_TRUE(OutputText().contains("café.ozr\tcompress..."));
    Tree().SelectNode(Project().AddFile(packed));
    EXPECT_TRUE(TextsOf(*Find<QTreeWidget>(Frame(), "project.archiveTree").model()).contains("café.ozr"));
}

TEST_F(TreeOfShop, PackingTakesTheFileThatIsSpeltAsListedAndNamesTheOther) {
    CPjEtcFile& script = File("c.ozr");
    ASSERT_TRUE(QFile::rename(At("c.ozr"), At("C.OZR")) && QDir(At("")).mkdir("LIB"));
    script.SetStoredPath("c.ozr");
    std::ofstream(At("c.ozr").toStdString()) << "String delivered;";
    CArcExtractor archive;
    ASSERT_TRUE(archive.Open(BytesOf(Pack("", 0))) && archive.ReadDirectory());
    const auto packed = std::ranges::find(archive.Entries(), "c.ozr", &CArcCentralDir::name);
    ASSERT_NE(packed, archive.Entries().end());
    EXPECT_EQ(archive.ExtractEntry(*packed), "String delivered;");
    for (const char* names : {"(C.OZR, c.ozr)", "(LIB, lib)"})
        EXPECT_EQ(OutputText().count(names), 1) << names;
}

TEST_F(TreeOfShop, AnArchiveShowsItsMembersButOpensOnlyPlainOnes) {
    const QString plain = Pack("", 0), secret = Pack("key", 1);
    auto& members = Find<QTreeWidget>(Frame(), "project.archiveTree");
    const auto openFirst = [&](const QString& archive) {
        Tree().SelectNode(Project().AddFile(archive));
        EXPECT_EQ(TextsOf(*members.model()),
                  (QStringList{"A.ozr", "c.ozr", "lib", "notes.txt", "project.xml"}));
        members.setCurrentItem(members.topLevelItem(2)->child(0));
        QTest::keyClick(&members, Qt::Key_Return);
    };
    ExpectMessage(103);
    openFirst(secret);
    openFirst(plain);
    ASSERT_EQ(Documents().Documents().size(), 1u);
    EXPECT_TRUE(Documents().Documents()[0]->Title().contains("b.ozr"));

    Put(At("broken.oza"), "no archive");
    Tree().SelectNode(Project().AddFile(At("broken.oza")));
    EXPECT_EQ(Tree().GetSelectedNode()->ItemText(), "[X]broken.oza");
    EXPECT_EQ(members.topLevelItemCount(), 0);
}

// As a tree, few bytes can take all the memory there is.
TEST_F(TreeOfShop, AnArchiveOfDeepFoldersShowsWholeNamesInTheEnd) {
    constexpr int count = 500, levels = 256, mostNodes = 100'000;
    std::string deep;
    for (int i = 1; i < levels; i++) deep += "/a";
    CArcPacker packer;
    for (int i = 0; i < count; i++) packer.AddFile(std::to_string(i) + deep, "x", 0x21 << 16);
    ASSERT_TRUE(packer.Pack());
    Put(At("deep.oza"), packer.Image());
    Tree().SelectNode(Project().AddFile(At("deep.oza")));
    auto& members = Find<QTreeWidget>(Frame(), "project.archiveTree");
    ASSERT_EQ(members.topLevelItemCount(), count);
    int folders = 0;
    for (int i = 0; i < count; i++) folders += members.topLevelItem(i)->childCount();
    EXPECT_EQ(folders, mostNodes / levels + 1);
}

} // namespace
