// Script nodes and class models in real projects.
#include "designer/base/extensions/extensions.h"
#include "designer/base/texts/texts.h"
#include "designer/editor/aids/call_tips.h"
#include "designer/editor/aids/expression.h"
#include "designer/editor/aids/script_lookup.h"
#include "designer/editor/documents/ozr_doc.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/scripts/pj_ozr_file.h"
#include "tests/project/legacy_designs.h"
#include "tests/project/project_fixture.h"
#include "tests/script/edit_trial.h"
#include "tests/script/libraries.h"

#include <QDialog>
#include <malloc.h>

namespace {

constexpr uint16_t earlyTarget = 0x452, lateTarget = 0x4124; // the late one has packages, and Fixed

class ScriptNodes : public ProjectFixture {
protected:
    CProject& NewProject(const QString& name, uint16_t target, const std::string& files = {}) {
        Put(At(name + '/' + name + ".ypm"),
            Stored("<YoxDesigner fileversion=\"04.05.00\"><project name=\"" + name.toStdString() +
                   "\"><files><ozrfolder>" + files + "</ozrfolder></files></project></YoxDesigner>"));
        CProject& project = Open(name + '/' + name + ".ypm");
        project.SetCompatibleVersion(target, false);
        return project;
    }

    CPjOzrFile& Add(CProject& project, const QString& name, std::string_view bytes) {
        Put(project.Folder() + name, bytes);
        return dynamic_cast<CPjOzrFile&>(*project.AddFile(project.Folder() + name));
    }

    // As the settings page does it.
    static void Refer(CProject& project, std::vector<ARCREFERENCE> references) {
        project.Settings().references = std::move(references);
        ProjectConsent(project.Folder()).Give();
    }

    static void AddLibrary(CProject& project, const QString& name) {
        Put(project.Folder() + name, LibraryArchive());
        project.AddFile(project.Folder() + name);
    }

    // Its scripts run again afterwards.
    static void Rebuild(CProject& project) {
        project.SetCompatibleVersion(project.Settings().compatibleVersion,
                                     !project.Settings().compatibleMode);
    }

    // Null for a script that does not run.
    OzrObject* Select(CPjFile& file) {
        Tree().SelectNode(&file);
        return dynamic_cast<CPjOzrFile&>(file).GetRootObject();
    }

    // Those of Qt's pools come and go.
    static int CountThreads() {
        int count = 0;
        for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
            std::string name;
            std::getline(std::ifstream(thread.path() / "comm"), name);
            count += !name.empty() && name != "Thread (pooled)";
        }
        return count;
    }
};

TEST_F(ScriptNodes, TwoProjectsHaveTheirOwnClasses) {
    CProject &early = NewProject("Early", earlyTarget), &late = NewProject("Late", lateTarget);
    AddLibrary(late, "lib.oza");
    Refer(late, {{"lib.oza"}});
    CPjOzrFile &plain = Add(early, "plain.ozr", "Number n;"), &tooNew = Add(early, "new.ozr", "Fixed f;");
    late.RebuildClassModel();
    CPjOzrFile& priced = Add(late, "priced.ozr", "Fixed f; Money m;");
    for (int round = 0; round < 5; round++) {
        const ClassModel old = priced.ClassModel();
        for (CProject* project : {&late, &early}) Rebuild(*project);
        EXPECT_TRUE(Select(priced) && Select(plain) && !Select(tooNew));
        EXPECT_TRUE(priced.ClassModel() != old && old->FindClass("Money") &&
                    priced.ClassModel()->FindClass("Money"));
        EXPECT_FALSE(plain.ClassModel()->FindClass("Fixed") || plain.ClassModel()->FindClass("Money"));
    }
}

TEST_F(ScriptNodes, MayBeAddedBeforeWhatTheyImport) {
    CProject& project = NewProject("Late", lateTarget);
    EXPECT_EQ(Add(project, "page.ozr", "import \"kit.ozr\"; Form page { }").GetNodeType(), NodeType::Form);
    EXPECT_FALSE(OutputText().contains("OZR"));
}

TEST_F(ScriptNodes, HundredsAreSelectedInTurnAndLeaveNothing) {
    constexpr size_t count = 200,
                     slack = 2048; // bytes for each file: the heap itself wavers by a quarter of that
    const char* const texts[] = {"Form F { Label a[3]; Button b { Title &= a[0].Value; } }", "missing();",
                                 "package p { class C extends Record { } }", "import \"p.ozr\"; C made;"};
    std::string files;
    for (size_t i = 0; i < count; i++) {
        Put(At("Many/" + QString::number(i) + ".ozr"), texts[i % std::size(texts)]);
        files += "<ozrfile path=\"" + std::to_string(i) + ".ozr\"/>";
    }
    CProject& project = NewProject("Many", lateTarget, files);
    Add(project, "p.ozr", texts[2]);
    const int threads = CountThreads();
    const auto selectAll = [&] {
        Rebuild(project);
        EXPECT_EQ(std::ranges::count_if(project.Files(), [&](CPjFile* file) { return Select(*file); }), 151);
        Settle();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); // as the event loop does
        EXPECT_TRUE(WaitFor([&] { return CountThreads() <= threads; })); // each holds memory while it ends
        const struct mallinfo2 heap = mallinfo2();
        return heap.uordblks + heap.hblkhd;
    };
    selectAll();
    // A cache may grow now and then; what is lost grows with every round.
    size_t before = selectAll(), after = selectAll();
    for (int round = 0; round < 3 && after > before + count * slack; round++)
        before = std::exchange(after, selectAll());
    EXPECT_LE(after, before + count * slack);
}

TEST_F(ScriptNodes, ABrokenScriptStaysBehindANewFile) {
    OpenShop();
    Put(At("A.ozr"), "Label {");
    OpenByEnter("A.ozr");
    const auto* made = dynamic_cast<CPjEtcFile*>(Project().AddNewFile(NodeType::EtcFile));
    Settle();
    EXPECT_EQ(Documents().Active(), made->GetDocument());
}

TEST_F(ScriptNodes, ABrokenScriptThatIsWrittenElsewhereLeavesTheKeysToTheTree) {
    OpenShop();
    OpenByEnter("A.ozr");
    Tree().setFocus();
    Put(At("A.ozr"), "Label {");
    Documents().FollowFiles();
    EXPECT_EQ(File("A.ozr").GetDocument()->GetText(), "Label {");
    EXPECT_TRUE(Tree().hasFocus());
}

// What a script is made of is its own text and all that it imports.
TEST_F(ScriptNodes, FollowTheLibraryThatTheyImport) {
    CProject& project = NewProject("Shop", lateTarget);
    CPjOzrFile& library = Add(project, "deep.ozr", "package deep { class C extends Record { } }");
    Add(project, "lib.ozr", "import \"deep.ozr\"; package lib { class D extends C { } }");
    CPjOzrFile& user = Add(project, "user.ozr", "import \"lib.ozr\"; D made;");
    ASSERT_TRUE(Select(user)) << OutputText().toStdString();
    const auto rewrite = [&](const char* text) {
        Tree().SelectNode(&project);
        Put(library.Path(), text);
    };
    rewrite("package deep { clas C { } }");
    EXPECT_TRUE(user.HaveSourcesChanged());
    EXPECT_FALSE(Select(user));
    EXPECT_TRUE(user.ItemText().startsWith("[X]"));

    rewrite("package deep { class C extends Record { } } ");
    Root().OnWatchTimer();
    EXPECT_EQ(user.ItemText(), "user.ozr");
    EXPECT_TRUE(Select(user));
    EXPECT_FALSE(user.HaveSourcesChanged());
}

// As when the version control brings another one.
TEST_F(ScriptNodes, FollowAnArchiveThatIsReplacedInTheProject) {
    CProject& project = NewProject("Shop", lateTarget);
    AddLibrary(project, "lib.oza");
    const std::string whole = BytesOf(At("Shop/lib.oza"));
    Put(At("Shop/lib.oza"), "broken");
    Refer(project, {{"lib.oza"}});
    project.RebuildClassModel();
    CPjOzrFile& user = Add(project, "user.ozr", "Money made;");
    EXPECT_FALSE(Select(user));
    Put(At("Shop/lib.oza"), whole);
    bool isPreviewRenewed = false;
    QObject::connect(&Root().Events(), &WorkspaceEvents::PreviewChanged, &Tree(),
                     [&](const CPjNodeBase* node) { isPreviewRenewed |= node == &user; });
    ASSERT_TRUE(user.OpenDocument());
    EXPECT_TRUE(user.GetRootObject()) << OutputText().toStdString();
    EXPECT_TRUE(user.ClassModel()->FindClass("Money"));
    EXPECT_TRUE(WaitFor([&] { return isPreviewRenewed; }));
}

TEST_F(ScriptNodes, TipsTellOfArchivesAndPluginsInBothLanguages) {
    InstallBankPlugin(Path("bank").toStdString());
    const std::string text = "Money m; Account a; a.";
    const std::pair<const char*, const char*> languages[] = {
        {"en_US.UTF-8", "1: An amount|1: Holds money|1: Whose it is|integer Deposit(amount)\nPays in"},
        {"ja_JP.UTF-8", "1: 金額|1: 口座|1: 名義人|integer Deposit(amount)\n入金します"}};
    CProject& made = NewProject("Shop", lateTarget);
    AddLibrary(made, "libs/new.oza");
    Add(made, "use.ozr", "Money m; Account a;");
    Refer(made, {{"libs/new.oza"}, {"unused.oza", false}, {"plugin:Bank"}});
    for (const auto& [locale, tips] : languages) {
        Quit();
        qputenv("LC_ALL", locale);
        Start({At("Shop/Shop.ypm")});
        Settle();
        auto& file = dynamic_cast<CPjOzrFile&>(File("Shop/use.ozr"));
        EXPECT_TRUE(Select(file)) << OutputText().toStdString();
        const ClassModel model = file.ClassModel();
        EXPECT_EQ(model->GetWordTip("money") + '|' + model->GetWordTip("account") + '|' +
                      model->GetWordTip("owner") + '|' +
                      CallTipOf(ScriptLookup(model, nullptr, text, text.size()), *Split("a.Deposit")),
                  tips);
        const std::vector<ARCREFERENCE>& references = Project().Settings().references;
        EXPECT_TRUE(references.at(0).information.company == "Acme" && !references.at(1).loaded);
    }
}

TEST_F(ScriptNodes, AnArchiveThatOnlyLiesInTheFolderIsExplained) {
    CProject& project = NewProject("Shop", lateTarget);
    Put(At("Shop/lib.oza"), LibraryArchive());
    Refer(project, {{"lib.oza"}});
    Get<ProjectRoom>().Scripts().makeResolver = nullptr; // it would ask the network
    project.RebuildClassModel();
    EXPECT_TRUE(OutputText().endsWith("Add it to the project to use it.\n")) << OutputText().toStdString();
}

TEST_F(ScriptNodes, ArchivesOfAStrangerLoadOnceTheUserAllowsIt) {
    const auto isLoaded = [&](size_t index) { return Project().Settings().references.at(index).loaded; };
    Put(At("Case/lib.oza"), LibraryArchive());
    Put(At("Case/Case.ypm"),
        Stored("<YoxDesigner fileversion=\"04.05.00\"><project name=\"Case\"><referencelist>"
               "<reference url=\"lib.oza\" use=\"true\"/></referencelist>"
               "<compatible product=\"YBVS\" version=\"1.2.4\" mode=\"false\"/>"
               "<files><ozafolder><ozafile path=\"lib.oza\"/></ozafolder></files></project></YoxDesigner>"));
    ExpectChoice("Case wants more than its own files", "consent.refuse");
    Open("Case/Case.ypm");
    EXPECT_FALSE(isLoaded(0));
    const QString side = Project().SideFilePath();
    Quit();
    Start(); // the answer stays, and the settings ask again
    EXPECT_FALSE(isLoaded(0));
    Tree().SelectNode(&Project());
    OnDialog([](QDialog&) {});
    ExpectChoice("Case wants more", "consent.allow");
    Run("project.editSettings");
    EXPECT_TRUE(isLoaded(0)) << OutputText().toStdString();

    Quit(); // the side file has the references now
    std::string settings = BytesOf(side);
    settings.insert(settings.find("<reference url"),
                    "<reference url=\"http://127.0.0.1:1/y.oza\" use=\"true\"/>");
    Put(side, settings);
    Start(); // nobody is asked about what a colleague adds
    EXPECT_TRUE(OutputText().contains("(http://127.0.0.1:1/y.oza)")) << OutputText().toStdString();
}

TEST_F(ScriptNodes, FilesThatAreAddedAtOnceMayNeedEachOther) {
    CProject& project = NewProject("Shop", lateTarget);
    Put(project.Folder() + "Kit.ozr", "package Kit { class Page extends Form { } }");
    Put(project.Folder() + "day.ozr", "import Kit; Page day { }");
    Put(project.Folder() + "n.ozr", "Number n;");
    Q_EMIT Tree().FilesDropped(
        {project.Folder() + "day.ozr", project.Folder() + "Kit.ozr", project.Folder() + "n.ozr"});
    const auto rows = [&](NodeType type) { return RowsBelow(project.FolderOfKind(type)); };
    EXPECT_TRUE(WaitFor([&] { return Holds(project.FilePath(), "n.ozr"); }));
    EXPECT_EQ(rows(NodeType::Form), QStringList{"day(day.ozr)"}) << OutputText().toStdString();
    EXPECT_EQ(rows(NodeType::OzrFile), QStringList{"n.ozr"});
}

TEST_F(ScriptNodes, APackageIsOneWhateverTheTarget) {
    const std::string_view package = "/* a */ import \"n.ozr\"; package Kit { class Page extends Form { } }";
    CProject& project =
        NewProject("Shop", earlyTarget, "<ozrfile path=\"old.ozr\"/><ozrfile path=\"n.ozr\"/>");
    Put(project.Folder() + "old.ozr", package);
    Put(project.Folder() + "n.ozr", "Form n; function package() { }");
    Add(project, "Kit.ozr", package);
    const auto rows = [&](NodeType type) { return RowsBelow(project.FolderOfKind(type)); };
    EXPECT_EQ(rows(NodeType::Package), QStringList{"Kit.ozr"});
    project.SetCompatibleVersion(lateTarget, false);
    EXPECT_EQ(rows(NodeType::Package), QStringList({"Kit.ozr", "old.ozr"}));
    EXPECT_EQ(rows(NodeType::OzrFile), QStringList{"n.ozr"});
}

// As when both have come from version control, and their forms open again at the start.
TEST_F(ScriptNodes, EachProjectAsksAboutItsLinksThoughAnotherOneIsAsking) {
    Put(Path("kit.ozr"), "package kit { class Pair extends Record { } }");
    std::vector<CPjOzrFile*> users;
    for (const QString name : {"One", "Two"}) {
        CProject& project = NewProject(name, lateTarget);
        ASSERT_TRUE(QFile::link(Path("kit.ozr"), project.Folder() + "kit.ozr"));
        users.push_back(&Add(project, "user.ozr", "import \"kit.ozr\"; Pair made;"));
        project.AddFile(project.Folder() + "kit.ozr");
        ExpectChoice(name + " wants more", "consent.allow");
    }
    for (CPjOzrFile* user : users) user->LoadObjectView();
    EXPECT_TRUE(WaitFor([&] { return Select(*users[0]) && Select(*users[1]); }))
        << OutputText().toStdString();
}

TEST_F(ScriptNodes, TheEditorUndoesAllEditsInEveryEncoding) {
    CProject& project = NewProject("Shop", lateTarget);
    Add(project, "lib.ozr", AwkwardFile::library);
    for (unsigned seed = 0; const TextEncoding encoding : {encodingSjis, encodingUtf16, encodingUtf8}) {
        Choices choices = Choices::AtRandom(++seed);
        const AwkwardFile first(choices, encoding);
        CPjOzrFile& file = Add(project, QString::number(seed) + ".ozr", first.bytes);
        ASSERT_TRUE(file.OpenDocument());
        const auto save = [&] { return Press("Ctrl+S"), BytesOf(file.Path()); };
        EditTrial trial(file.Script(), first, choices, save);
        for (int edit = 0; edit < 8; edit++) ASSERT_EQ(trial.Step(), "") << OutputText().toStdString();
        EXPECT_NE(save(), first.bytes);
        file.ScriptDocument()->ShowSourceView();
        for (int edit = 0; edit < 8; edit++) Press("Ctrl+Z");
        EXPECT_EQ(save(), first.bytes);
    }
}

// As when the version control changes files, and a test run starts.
TEST_F(ScriptNodes, AnErrorFromOutsideStaysInTheBackgroundAndGoesWhenMended) {
    CProject& project = NewProject("Shop", lateTarget);
    CPjOzrFile &form = Add(project, "F.ozr", "Form F { }"), &front = Add(project, "n.ozr", "Number n;");
    ASSERT_TRUE(form.OpenDocument() && front.OpenDocument());
    const auto countMarks = [&](std::string_view text) {
        Put(form.Path(), text);
        EXPECT_TRUE(form.SaveDocument());
        Settle();
        EXPECT_EQ(GetServices().documents.Active(), front.GetDocument());
        return form.GetDocument()->GetMarkerRanges(Marker::Position).size();
    };
    EXPECT_EQ(countMarks("Form F { Width = = 3; }"), 1);
    EXPECT_EQ(countMarks("Form F { }"), 0);
}

TEST_F(ScriptNodes, AConvertedDesignKeepsWhatItOverwrites) {
    using namespace legacy_designs;
    CProject& project = NewProject("Shop", earlyTarget);
    const std::string design = Design({.kind = 48, .name = "Order", .comment = "\x93\xfa"});
    Put(At("Shop/order.ozr"), "Number kept;");
    Put(At("Shop/order.ozr.bak"), "Number older;");
    CPjOzrFile& file = Add(project, "order.ydf", design);
    ExpectMessage(109, file.Path(), "No");
    EXPECT_FALSE(file.OpenDocument());
    EXPECT_EQ(BytesOf(At("Shop/order.ozr")), "Number kept;");

    ExpectMessage(109, file.Path(), "Yes");
    ASSERT_TRUE(file.OpenDocument());
    EXPECT_EQ(file.Path(), At("Shop/order.ozr"));
    EXPECT_TRUE(Holds(file.Path(), "/*\r\n\x93\xfa\r\n*/\r\nForm:String Order {") && file.GetRootObject());
    EXPECT_EQ(BytesOf(At("Shop/order.ozr.bak")) + BytesOf(At("Shop/order.ozr.bak2")),
              "Number older;Number kept;");
    EXPECT_EQ(BytesOf(At("Shop/order.ydf")), design);
    EXPECT_TRUE(OutputText().contains("order.ozr.bak2"));
    EXPECT_TRUE(Holds(project.FilePath(), "path=\"order.ozr\""));
}

TEST_F(ScriptNodes, ADesignThatCannotBeReadIsToldWhenItIsAddedOrOpenedOnly) {
    using namespace legacy_designs;
    CProject& project = NewProject("Shop", earlyTarget, "<ozrfile path=\"a.ozr\" />");
    const std::string design = Design({.kind = 48, .name = "Order"});
    const std::pair<std::string, int> unreadable[] = {{design.substr(0, design.size() / 2), 0},
                                                      {Design({.kind = 48, .name = "Order"}, 1282), 1}};
    for (const auto& [bytes, message] : unreadable) {
        Put(At("Shop/order.ydf"), bytes);
        ExpectMessage(message);
        EXPECT_EQ(project.AddFile(At("Shop/order.ydf")), nullptr);
    }
    Put(At("Shop/order.ydf"), design);
    CPjFile& file = *project.AddFile(At("Shop/order.ydf"));
    Put(file.Path(), unreadable[0].first);
    EXPECT_EQ(Select(file), nullptr); // without a box
    ExpectMessage(0);
    EXPECT_FALSE(file.OpenDocument());
}

TEST_F(ScriptNodes, AGeneratorGetsTheStructureOfWhatRuns) {
    static std::string given;
    DocumentGenerator generator;
    generator.record.generate = [](auto*, const char* kind, const char* path, const char* image,
                                   const char* output, const char* xml, const char*) {
        given = std::string(kind) + ' ' + path + ' ' + output +
                (image && QFile::exists(image) ? " picture " : " ");
        return given += xml, true;
    };
    const_cast<Extensions&>(GetServices().extensions).generators = {generator};
    CProject& project = NewProject("Shop", earlyTarget);
    const auto generate = [&](const QString& name, std::string_view text) {
        given.clear();
        EXPECT_TRUE(Add(project, name, text).GenerateDocument({.outputFolder = At("o/"), .format = "html"}));
        if (const size_t at = given.find(At("").toStdString()); at != given.npos)
            given.erase(at, At("").toStdString().size());
        return given;
    };
    EXPECT_EQ(
        generate("forms/a.ozr", "Form F { Width = 20 * 3; Height = 9; }").substr(0, 207),
        R"(form forms/a.ozr o/forms/a.ozr.html picture <ozr><object name="F" class="Form" dataclass="" )"
        R"(baseclass="Form">Form F { <property name="Width" expr="false" type="integer" value="20 * 3" )"
        R"(calctype="integer" calc)");
    EXPECT_TRUE(OutputText().endsWith("forms/a.ozr ... done\n")) << OutputText().toStdString();
    EXPECT_EQ(generate("empty.ozr", ""), "");
    EXPECT_EQ(generate("broken.ozr", "missing();"), "");
    EXPECT_TRUE(OutputText().contains("empty.ozr ... " + Tr("script.emptyFile")) &&
                OutputText().endsWith(Tr("script.notAnalysed") + '\n'))
        << OutputText().toStdString();

    const DocumentRequest request{.outputFolder = At("o/"), .format = "html"};
    CPjFile& gone = Add(project, "gone.ozr", "Number n;");
    QFile::remove(gone.Path());
    EXPECT_TRUE(gone.GenerateDocument(request));
    EXPECT_TRUE(OutputText().endsWith("gone.ozr ... " + Tr("script.unreadableFile") + '\n'));
    EXPECT_TRUE(project.AddNewFile(NodeType::Form)->GenerateDocument(request));
    EXPECT_NE(given.find("form Form1 " + At("o/Form1.html").toStdString()), given.npos) << given;
}

} // namespace
