// Libraries that were built from the published header.
#include "designer/base/files/paths.h"
#include "designer/base/widgets/path_edit.h"
#include "designer/project/model/project.h"
#include "designer/project/project_room.h"
#include "tests/designer/fixture/designer_test.h"
#include "tests/places.h"

#include <QAction>
#include <QClipboard>
#include <QComboBox>
#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMenuBar>
#include <QPrinter>
#include <QToolBar>
#include <filesystem>

namespace {

class ExtensionTest : public DesignerTest {
protected:
    void Install(const std::vector<std::string>& names) {
        programFolder = Path("program");
        QDir().mkpath(programFolder + "/extension");
        std::filesystem::create_symlink(BuildPath("bin/settings.v41"),
                                        programFolder.toStdString() + "/settings.v41");
        for (const std::string& name : names)
            std::filesystem::create_symlink(BuildPath("tests/designer/" + name + ".so"),
                                            programFolder.toStdString() + "/extension/" + name + ".so");
    }

    CAppRootNode& Root() const { return Get<ProjectRoom>().Root(); }

    bool HasMenu(const QString& title) const {
        return std::ranges::count(Frame().menuBar()->actions(), title, &QAction::text) > 0;
    }

    void Generate(const QString& folder, const QString& subject) {
        OnNextDialog([&](QWidget& dialog) {
            EXPECT_EQ(Find<QLabel>(dialog, "generate.subject").text(), subject);
            auto& formats = Find<QComboBox>(dialog, "generate.format");
            EXPECT_EQ(formats.count(), 2);
            formats.setCurrentIndex(1);
            Find<PathEdit>(dialog).SetPath(Path(folder));
            PressButton(dialog, "OK");
        });
        Run("tools.generate");
    }
};

TEST_F(ExtensionTest, FaultyOnesGetTheirMessages) {
    Install({"fourth_type", "incomplete", "no_export", "too_new", "wizard"});
    Write("program/extension/broken.so", "no library");
    ExpectBox("Cannot load extension(broken.so).");
    ExpectBox("Extension type is not supported(fourth_type.so).");
    ExpectBox("Illegal extension format(no_export.so).");
    ExpectBox("The extension(Sample wizard) requires higher version");
    Start();
    EXPECT_EQ(GetServices().extensions.wizards.size(), 1u);
    EXPECT_TRUE(GetServices().extensions.editors.empty());
}

TEST_F(ExtensionTest, AWizardMakesAProject) {
    Install({"wizard"});
    Start();
    OnNextDialog([](QWidget& dialog) {
        Press("End");
        EXPECT_TRUE(Find<QLabel>(dialog, "description").text().contains("Makes a project named Made."));
        Press("Return");
    });
    Press("Ctrl+Shift+N");
    ASSERT_EQ(Root().Projects().size(), 1u);
    EXPECT_EQ(Root().Projects()[0]->FilePath(), Path("Made.ypm"));
}

TEST_F(ExtensionTest, AnEditorBringsCommandsAndSavesAndPrints) {
    Install({"editor"});
    Write("shop/tea.MOTTO", "slow \x92\x83"); // in Shift JIS
    StartWithShop();
    QAction& button = *Find<QToolBar>(Frame(), "bar.extension1").actions().first();
    EXPECT_FALSE(HasMenu("&Motto") || button.isEnabled());
    Root().OpenFileAtLine(Path("shop/readme.txt"));
    EXPECT_NE(Find<QLabel>(Frame(), "status.first").text(), "");
    Root().Projects()[0]->AddFile(Path("shop/tea.MOTTO"))->OpenDocument();
    Settle();
    EXPECT_EQ(Find<QLabel>(Frame(), "status.first").text(), "");
    EXPECT_TRUE(HasMenu("&Motto") && button.isEnabled());
    EXPECT_FALSE(IsEnabled("encoding.utf8"));
    button.trigger();
    EXPECT_TRUE(Documents().Active()->IsModified());
    EXPECT_FALSE(IsEnabled("extension1.1"));
    Press("Ctrl+S");
    EXPECT_EQ(Read("shop/tea.MOTTO"), "SLOW \x92\x83");

    Run("extension1.2");
    EXPECT_EQ(Find<QLabel>(Frame(), "status.first").text(), Path("shop").left(8));
    EXPECT_EQ(Find<QLabel>(Frame(), "status.second").text(), "Shop");
    ChooseMenuItem("Seven");
    Run("extension1.3");
    EXPECT_EQ(Find<QLineEdit>(*Documents().Active()->Frame()).text(), "7");

    // What the editor offers, but leaves to the designer.
    Press("Ctrl+A");
    EXPECT_TRUE(IsEnabled("extension1.57634"));
    ChooseMenuItem("Copy");
    Run("extension1.4");
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "7");

    OnNextDialog([&](QWidget& dialog) {
        Find<QLineEdit>(dialog, "filename").setText(Path("motto.pdf"));
        PressButton(dialog, "Print");
    });
    Press("Ctrl+P");
    EXPECT_NE(Read("motto.pdf").find("/Count 2"), std::string::npos);
    Press("Ctrl+W");
    EXPECT_FALSE(HasMenu("&Motto"));
}

TEST_F(ExtensionTest, AnEditorOfTextGetsBinaryFilesAsTheyAre) {
    Install({"editor"});
    const std::string bytes("\xC3\xA9\0", 3);
    Write("shop/tea.motto", bytes);
    StartWithShop();
    Root().Projects()[0]->AddFile(Path("shop/tea.motto"))->OpenDocument();
    EXPECT_EQ(Documents().Active()->Frame()->findChild<QLineEdit*>()->text()[0], QChar(0xE9));
}

TEST_F(ExtensionTest, WhatRaisesAnExceptionDoesNotOpenAgain) {
    Install({"editor"});
    Write("shop/tea.motto", "slow");
    StartWithShop();
    CProject& project = *Root().Projects()[0];
    project.AddFile(Path("shop/tea.motto"))->OpenDocument();
    Root().OpenFileAtLine(Path("shop/readme.txt"));
    try {
        throw 0;
    } catch (int) {
        Get<ProjectRoom>().PrepareToEndAtOnce();
    }
    const auto notes = QString::fromStdString(*ReadFileToString(project.SideFilePath()));
    EXPECT_TRUE(notes.contains("readme.txt\" open=\"true"));
    EXPECT_TRUE(notes.contains("tea.motto\" open=\"false"));
}

TEST_F(ExtensionTest, DataIsSavedOnceTheEditorHasChangedIt) {
    Install({"data_editor"});
    Write("shop/tea.motto", "slow");
    StartWithShop();
    Root().Projects()[0]->AddFile(Path("shop/tea.motto"))->OpenDocument();
    Settle();
    EXPECT_FALSE(IsEnabled("file.save"));
    Run("extension1.1");
    ExpectBox("tea.motto", "Yes");
    Press("Ctrl+W");
    EXPECT_EQ(Read("shop/tea.motto"), "SLOW");
}

TEST_F(ExtensionTest, AGeneratorGetsTheProjectOrTheActiveFile) {
    Install({"generator"});
    Write("shop/menu.ozr", "Number first;");
    const std::string project = Read("shop/Shop.ypm");
    Write("shop/Shop.ypm",
          project.substr(0, project.find("<form ")) + project.substr(project.find("</formfolder>")));
    StartWithShop();
    Root().OpenFileAtLine(Path("shop/readme.txt"));
    Generate("all", "Shop (the whole project)");
    EXPECT_EQ(Read("all/calls"), "Shop txt\nozrfile scripts/prices.ozr\nozrfile menu.ozr\nend txt\n");
    EXPECT_TRUE(OutputText().endsWith("Generate documents : Done\n"));

    Root().OpenFileAtLine(Path("shop/scripts/prices.ozr"), {.number = 4});
    Generate("one", "scripts/prices.ozr");
    EXPECT_EQ(Read("one/calls"), "Shop txt\nozrfile scripts/prices.ozr\nend txt\n");
    Press("End, Ctrl+F2, Ctrl+S");
    EXPECT_NE(Read("shop/scripts/prices.ozr").find("/** \x90\xE0\x96\xBE: ozrfile of Shop */"),
              std::string::npos);

    Generate("shop/readme.txt", "scripts/prices.ozr");
    EXPECT_TRUE(OutputText().endsWith("could not be created.\nGenerate documents : Failed\n"));
}

} // namespace
