// The wizards and the seven pages of settings.
#include "designer/base/widgets/number_field.h"
#include "designer/project/files/new_workspace.h"
#include "designer/project/model/project_consent.h"
#include "tests/project/project_fixture.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QDialog>
#include <QLabel>
#include <QListWidget>
#include <QTabWidget>
#include <QTableWidget>

namespace {

enum Page { basic, information, naming, tools, palette, references, profile };

class SettingsPages : public ProjectFixture {
protected:
    using Edit = std::function<void(QDialog&)>;

    void SetUp() override {
        ProjectFixture::SetUp();
        Root().Settings().userTools = {{"Lint", "/bin/true"}, {"Count", "/bin/wc"}};
        OpenShop().Settings().profile.menuMode = 3;
        ProjectConsent(Project().Folder()).TakeAsOwn();
    }

    // The lines that are new in the two files.
    QStringList LinesChangedBy(Page page, const Edit& edit, bool isConfirmed = true) {
        const auto lines = [&] {
            return QString::fromStdString(BytesOf(At("Shop.ypm")) + BytesOf(SideFile())).split("\r\n");
        };
        Project().SaveProjectFile();
        const QStringList before = lines();
        OnDialog(
            [=](QDialog& dialog) {
                dialog.findChild<QTabWidget*>()->setCurrentIndex(page);
                edit(dialog);
            },
            isConfirmed);
        Run("project.editSettings");
        Project().SaveProjectFile();
        QStringList changed;
        for (const QString& line : lines())
            if (!before.contains(line)) changed << line.trimmed();
        return changed;
    }

    static void Push(QDialog& dialog, const char* name) { Find<QAbstractButton>(dialog, name).click(); }
};

TEST_F(SettingsPages, EachChangesItsOwnLinesAndCancelNone) {
    const std::tuple<Page, Edit, const char*> cases[] = {
        {basic, [](QDialog& d) { Fill(d, "project.importScript", "lib\\b.ozr"); },
         R"(<importozr name="lib/b.ozr" />)"},
        {basic, [](QDialog& d) { Find<QComboBox>(d, "project.targetProduct").setCurrentText("Vosstrel"); },
         R"(<compatible product="YBVS" version="1.2.4" mode="false" />)"},
        {information, [](QDialog& d) { Fill(d, "project.company", "A&B"); }, "<company>A&amp;B</company>"},
        {naming, [](QDialog& d) { Fill(d, "project.startNumber", "63335"); },
         R"(<indexrule start="63335" digits="0" />)"},
        {tools,
         [](QDialog& d) {
             Find<QListWidget>(d, "project.knownTools").setCurrentRow(1);
             Push(d, "project.chooseTool");
         },
         R"(<tool no="1" name="Count" command="/bin/wc" />)"},
        {palette,
         [](QDialog& d) {
             Find<QTableWidget>(d, "Swatches").setCurrentCell(2, 0);
             Fill(d, "project.greenChannel", "1");
             Push(d, "project.setColor");
         },
         R"(<color no="20" r="255" g="1" b="204" />)"},
        {references,
         [this](QDialog& d) {
             OnDialog([](QDialog& url) { Fill(url, "project.urlField", "libs/x/../kit.oza"); });
             Push(d, "project.addReference");
         },
         R"(<reference url="libs/kit.oza" use="true" />)"},
        {profile, [](QDialog& d) { Fill(d, "project.barHeight", "40"); }, R"(<commandbar height="40" />)"},
    };
    for (const auto& [page, edit, line] : cases) {
        EXPECT_EQ(LinesChangedBy(page, edit, false), QStringList()) << line;
        EXPECT_EQ(LinesChangedBy(page, edit), QStringList{line});
    }
}

TEST_F(SettingsPages, AnUnlistedTargetStaysAndANewOneClosesTheDocuments) {
    Project().Settings().compatibleVersion = 0x4123;
    OpenByEnter("notes.txt");
    EXPECT_EQ(LinesChangedBy(basic, [](QDialog&) {}), QStringList());
    EXPECT_TRUE(File("notes.txt").IsOpen());
    LinesChangedBy(basic, [](QDialog& d) { Find<QComboBox>(d, "project.targetVersion").setCurrentIndex(3); });
    EXPECT_EQ(Project().Settings().compatibleVersion, 0x4111);
    EXPECT_FALSE(File("notes.txt").IsOpen());
}

TEST_F(SettingsPages, APageWithAWrongValueIsNotLeft) {
    const auto edit = [this](QDialog& dialog) {
        Fill(dialog, "project.settingsName", "a,b");
        ExpectBox("cannot contain");
        dialog.findChild<QTabWidget*>()->setCurrentIndex(palette);
        EXPECT_EQ(dialog.findChild<QTabWidget*>()->currentIndex(), basic);
    };
    EXPECT_EQ(LinesChangedBy(basic, edit, false), QStringList());
}

TEST_F(SettingsPages, AWrongNumberStaysAndIsRefusedWithItsLimits) {
    const std::tuple<Page, const char*, QString, QString> cases[] = {
        {basic, "project.scrollBarSize", "150", "from 10 to 100."},
        {basic, "project.horizontalScale", "20", "from 0.1 to 10.0."},
        {basic, "project.objectWarning", "99999999999", "from 0 to 4294967295."},
        {palette, "project.redChannel", "2560", "from 0 to 255."},
        {profile, "project.portraitHeight", "2560", "from 64 to 2048."},
        {profile, "project.portraitHeight", "-64", "from 64 to 2048."},
    };
    for (const auto& [page, name, number, limits] : cases) {
        const auto edit = [&, page = page](QDialog& dialog) {
            Fill(dialog, name, number);
            ExpectBox(limits);
            PressButton(dialog, "OK");
            ExpectBox(limits);
            Find<QTabWidget>(dialog).setCurrentIndex(information);
            EXPECT_EQ(Find<QTabWidget>(dialog).currentIndex(), page);
            EXPECT_TRUE(Find<NumberField>(dialog, name).text().startsWith(number));
        };
        EXPECT_EQ(LinesChangedBy(page, edit, false), QStringList()) << name;
    }
}

TEST_F(SettingsPages, NobodyIsAskedAboutAGreyNumber) {
    const auto edit = [](QDialog& dialog) {
        Find<QAbstractButton>(dialog, "project.canTurn").setChecked(true);
        Fill(dialog, "project.landscapeWidth", "5000");
        Find<QAbstractButton>(dialog, "project.canTurn").setChecked(false);
    };
    EXPECT_EQ(LinesChangedBy(profile, edit), QStringList{R"(<horizontalsize width="2048" height="64" />)"});
}

TEST_F(SettingsPages, CtrlTabTurnsThePageFromEveryField) {
    OnDialog(
        [](QDialog& dialog) {
            dialog.activateWindow();
            Settle();
            Find(dialog, "project.targetProduct").setFocus();
            Press("Ctrl+Tab");
            EXPECT_EQ(Find<QTabWidget>(dialog).currentIndex(), 1);
            Press("Ctrl+Shift+Tab, Ctrl+Shift+Tab");
            EXPECT_EQ(Find<QTabWidget>(dialog).currentIndex(), 6);
        },
        false);
    Run("project.editSettings");
}

TEST_F(SettingsPages, FitOnALowScreenAndGreyTheLabelsOfFieldsThatAreOff) {
    const auto look = [](QDialog& dialog) {
        auto& tabs = Find<QTabWidget>(dialog);
        for (int page = 0; page < tabs.count(); ++page) tabs.setCurrentIndex(page);
        EXPECT_LE(dialog.minimumSizeHint().height(), 480);
        const QWidget& level = Find(dialog, "project.securityLevel");
        const QList<QLabel*> labels = dialog.findChildren<QLabel*>();
        const auto label = std::ranges::find(labels, &level, &QLabel::buddy);
        ASSERT_NE(label, labels.end());
        for (const bool isOn : {true, false}) {
            Find<QComboBox>(dialog, "project.targetProduct").setCurrentText(isOn ? "Vosstrel" : "yoxbrowser");
            EXPECT_EQ((*label)->isEnabled(), isOn);
        }
    };
    OnDialog(look, false);
    Run("project.editSettings");
}

TEST_F(SettingsPages, ThePaletteOfAProjectFileComesFromTheSideFile) {
    Project().Settings().palette[5] = 0x010203;
    Project().SaveProjectFile();
    Put(At("Other.ypm"), BytesOf(At("Shop.ypm")));
    Put(SideFile("Other"), BytesOf(SideFile()));
    Project().Settings().palette = DefaultPalette();
    const auto import = [this](QDialog& dialog) {
        ChooseFile(At("Other.ypm"));
        Push(dialog, "project.importPalette");
    };
    EXPECT_EQ(LinesChangedBy(palette, import), QStringList{R"(<color no="5" r="1" g="2" b="3" />)"});
}

TEST_F(SettingsPages, ClearingTheCacheFollowsNoLink) {
    const auto clear = [](QDialog& dialog) { Push(dialog, "project.clearPreviewCache"); };
    QFile::link(At("lib"), At("_image_cache"));
    LinesChangedBy(basic, clear);
    QFile::remove(At("_image_cache"));
    Put(At("_image_cache/sub/a.png"), "");
    QFile::link(At("lib"), At("_image_cache/sub/lib"));
    LinesChangedBy(basic, clear);
    EXPECT_EQ(FilesIn(At("lib")), QStringList{"b.ozr"});
    EXPECT_TRUE(QDir(At("_image_cache/sub")).exists() && QDir(At("_image_cache/sub")).isEmpty());
}

TEST_F(SettingsPages, NamesAreCheckedAndComeBackFromTheirFile) {
    const auto edit = [this](QDialog& dialog) {
        auto& grid = Find<QTableWidget>(dialog, "ClassGrid");
        QTableWidgetItem* name = grid.item(grid.findItems("Button", Qt::MatchExactly).at(0)->row(), 2);
        for (const char* listed : {"Dialog", "ListItem", "FlexLabel"})
            EXPECT_EQ(grid.findItems(listed, Qt::MatchExactly).size(), 1) << listed;
        EXPECT_TRUE(grid.findItems("Exception", Qt::MatchExactly).isEmpty()); // no design can hold one
        name->setText("btn");
        ExpectBox("not a valid");
        name->setText("1st");
        ChooseFile(At("names.ycs"));
        Push(dialog, "project.exportNames");
        Push(dialog, "project.resetNames");
        EXPECT_EQ(name->text(), "");
        ChooseFile(At("names.ycs"));
        Push(dialog, "project.importNames");
    };
    EXPECT_EQ(LinesChangedBy(naming, edit), QStringList{R"(<naming class="button" object="btn" />)"});
}

TEST_F(SettingsPages, ADeviceProfileComesBackFromItsFile) {
    const auto edit = [this](QDialog& dialog) {
        ExpectBox("has no name");
        Push(dialog, "project.exportProfile");
        Fill(dialog, "project.profileName", "Pad");
        ChooseFile(At("pad.xml"));
        Push(dialog, "project.exportProfile");
        Fill(dialog, "project.profileName", "Other");
        ChooseFile(At("pad.xml"));
        Push(dialog, "project.importProfile");
    };
    EXPECT_EQ(LinesChangedBy(profile, edit), QStringList{"<name>Pad</name>"});
}

using Wizards = ProjectFixture;

TEST_F(Wizards, AProfileGoesIntoTheNewProjectAndMovesToTheSideFile) {
    Root().Settings().appFolder = At("");
    OnDialog([](QDialog& dialog) { dialog.findChild<QListWidget*>()->setCurrentRow(1); });
    OnDialog([&](QDialog& dialog) {
        ExpectBox("fill in");
        dialog.accept();
        Fill(dialog, "project.wizardName", "R&D4567890123456789");
        Find<QComboBox>(dialog, "project.wizardProfile").setCurrentText("Android phone 480 x 800");
    });
    Run("project.newProject");
    ASSERT_EQ(Root().Projects().size(), 1u);
    EXPECT_EQ(Project().FilePath(), At("R&D4567890123456/R&D4567890123456.ypm"));
    EXPECT_TRUE(Project().IsActive());
    Project().SaveProjectFile();
    EXPECT_FALSE(Holds(Project().FilePath(), "profileset"));
    EXPECT_TRUE(Holds(Project().SideFilePath(), R"(<verticalsize width="480" height="800" />)"));
    EXPECT_TRUE(Holds(Project().SideFilePath(), R"(product="YBMW" version="1.0.1")"));
}

TEST_F(Wizards, AFolderThatCannotBeWrittenLeavesWhatWasTyped) {
    Root().Settings().appFolder = At("");
    CreateFolderTree(At("Barn"));
    QFile::setPermissions(At("Barn"), QFile::ReadOwner | QFile::ExeOwner);
    OnDialog([](QDialog&) {});
    OnDialog([&](QDialog& dialog) {
        Fill(dialog, "project.wizardFolder", At("")); // ends with "/": the project goes inside
        Fill(dialog, "project.wizardName", "Barn");
        ExpectBox("read-only");
        dialog.accept();
        EXPECT_TRUE(dialog.isVisible());
        QFile::setPermissions(At("Barn"), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    });
    Run("project.newProject");
    ASSERT_EQ(Root().Projects().size(), 1u);
    EXPECT_EQ(Project().FilePath(), At("Barn/Barn.ypm"));
}

TEST_F(Wizards, ANewProjectLeavesTheOldOneInItsBackups) {
    const auto create = [&] { return CreateWorkspace(Root(), At(""), "Shop", nullptr).has_value(); };
    OpenShop();
    ExpectBox("is open");
    EXPECT_FALSE(create());
    Run("project.releaseProject");
    const std::string old = BytesOf(At("Shop.ypm")) + BytesOf(SideFile());
    OnNextDialog([](QWidget& box) { QTest::keyClick(&box, Qt::Key_Return); });
    EXPECT_FALSE(create());
    EXPECT_EQ(BytesOf(At("Shop.ypm")) + BytesOf(SideFile()), old);
    ExpectBox("exists already", "Yes");
    EXPECT_TRUE(create());
    EXPECT_EQ(BytesOf(At("~Shop.bk1")) + BytesOf(At('~' + StemOf(SideFile()) + ".bk1")), old);
    EXPECT_FALSE(QFile::exists(SideFile()));
}

} // namespace
