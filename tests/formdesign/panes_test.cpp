// The property window, the colour pane, the font bar and the object tree.
#include "designer/base/texts/icons.h"
#include "designer/formdesign/properties/ozr_prop_holder.h"
#include "designer/formdesign/properties/prop_grid.h"
#include "designer/project/model/runtime_targets.h"
#include "designer/project/scripts/script_support.h"
#include "designer/project/view/project_tree.h"
#include "tests/formdesign/form_design_test.h"

#include <QClipboard>
#include <QComboBox>
#include <QTabBar>
#include <QTimer>
#include <QTreeView>
#include <set>

namespace {

class Panes : public FormDesignTest {
protected:
    PropGrid& Grid(const char* name = "design.properties") const { return Find<PropGrid>(Frame(), name); }

    const GridRow* Row(const QString& name) const {
        const auto found = std::ranges::find(Grid().Rows(), name, &GridRow::name);
        return found == Grid().Rows().end() ? nullptr : &*found;
    }
    static void GoToRow(PropGrid& grid, const QString& name) {
        const auto row = std::ranges::find(grid.Rows(), name, &GridRow::name) - grid.Rows().begin();
        grid.setCurrentIndex(grid.model()->index(int(row), PropGrid::Name));
        grid.setFocus();
    }
    void TypeInCell(const QString& property, const QString& text) const {
        GoToRow(Grid(), property);
        Press("Return");
        Type(text);
    }
};

TEST_F(Panes, ACellWritesItsValueOrBringsTheOldOneBack) {
    Select({{"till", "b"}});
    TypeInCell("X", "5 /*");
    Press("Return"); // the cell stays open with what was typed
    EXPECT_EQ(Text(), tillForm);
    EXPECT_EQ(OutputText().count("till.b.X = 5 /*: "), 1);
    Press("Backspace, Backspace, Return");
    EXPECT_EQ(Text(), With("X = 67", "X = 5"));
    TypeInCell("X", "67\n");
    TypeInCell("X", "6 6");
    ClickAt({225, 115});
    EXPECT_EQ(Text(), tillForm);
    Select({{"till", "b"}});
    EXPECT_EQ(Row("X")->value, "67");
    TypeInCell("Title", "Save\n"); // a name, which may come to exist
    EXPECT_EQ(OutputText().count("Save is not found"), 1);
    Press("Ctrl+Z");
}

TEST_F(Panes, SavingInTheMiddleOfAValueStoresItAndLetsOneTypeOn) {
    Select({{"till", "b"}});
    TypeInCell("X", "71");
    Press("Left, Ctrl+S");
    EXPECT_EQ(Read("shop/forms/till.ozr"), With("X = 67", "X = 71").toStdString());
    Write("shop/forms/till.ozr", With("X = 67", "X = 71").toStdString() + "\n");
    Documents().FollowFiles();
    Type("2\n");
    EXPECT_EQ(Text(), With("X = 67", "X = 721") + "\n");

    TypeInCell("Title", "\"Save a"); // would not run
    Press("Ctrl+S");
    Type("ll\"\n");
    EXPECT_TRUE(Text().contains("Title = \"Save all\";")) << Text().toStdString();

    auto& comment = Find(Frame(), "design.comment");
    comment.setFocus();
    Type("Three ");
    Press("Ctrl+S");
    Type("words");
    Press("Ctrl+S");
    EXPECT_TRUE(Read("shop/forms/till.ozr").find("Three words") != std::string::npos) << Text().toStdString();
}

TEST_F(Panes, WhatWasRefusedIsTriedAgainOnlyByEnter) {
    Select({{"till", "b"}});
    const auto refusals = [this] { return OutputText().count("till.b.X = 5 /*: "); };
    TypeInCell("X", "5 /*\n\n");
    EXPECT_EQ(refusals(), 2);
    Press("Tab");
    EXPECT_EQ(refusals(), 2);
    TypeInCell("X", "5 /*\n");
    ClickAt({225, 115});
    EXPECT_EQ(refusals(), 3);
    EXPECT_EQ(Text(), tillForm);
}

TEST_F(Panes, APressThatEndsACancelledEditDragsNothing) {
    Retype(With("    Button a", "    function Wait() { while (1) { } return 5; }\n    Button a"));
    const QString before = Text();
    Select({{"till", "b"}});
    TypeInCell("Height", "^.Wait()");
    QWidget& glass = Find(View(), "design.glass");
    QTimer look;
    QObject::connect(&look, &QTimer::timeout, &look, [&] {
        QWidget* wait = FindWindow("wait");
        if (!wait) return;
        QTest::mouseRelease(&glass, Qt::LeftButton, {}, {225, 115});
        PressButton(*wait, "Cancel");
    });
    look.start(20);
    QTest::mousePress(&glass, Qt::LeftButton, {}, {225, 115});
    look.stop();
    ClickAt({300, 150});
    EXPECT_EQ(Text(), before);
}

TEST_F(Panes, AColorIsPickedInItsCell) {
    Select({{"till", "tabs", "first"}});
    GoToRow(Grid(), "BgColor");
    OnNextDialog([](QWidget& popup) {
        auto& swatches = Find<ColorSwatches>(popup, "design.swatches");
        QTest::mouseClick(&swatches, Qt::LeftButton, {}, swatches.RectOf(21).center());
    });
    Press("Return, Ctrl+.");
    EXPECT_TRUE(Text().contains("BgColor = $FFCCCC;")) << Text().toStdString();
}

TEST_F(Panes, AWheelChangesNoValue) {
    Select({{"till", "tabs", "first"}});
    const QString before = Text();
    GoToRow(Grid(), "Active");
    Press("Return");
    auto& list = Find<QComboBox>(Grid());
    QWheelEvent turn({3, 3}, list.mapToGlobal(QPointF(3, 3)), {}, {0, -120}, Qt::NoButton, Qt::NoModifier,
                     Qt::NoScrollPhase, false);
    QApplication::sendEvent(&list, &turn);
    Press("Return");
    EXPECT_EQ(Text().toStdString(), before.toStdString());
}

TEST_F(Panes, TheColorsOfACellGoWithItsControl) {
    Select({{"till", "tabs", "first"}});
    GoToRow(Grid(), "BgColor");
    OnNextDialog([this](QWidget&) {
        Write("shop/forms/till.ozr", With("TabForm first { Title = \"1\"; }", "").toStdString());
        Documents().FollowFiles();
        delete &Find(Frame(), "design.cell"); // which the event loop would do next
    });
    Press("Return, Ctrl+.");
    EXPECT_FALSE(Text().contains("first"));
}

TEST_F(Panes, NumbersAndQuotesMayComeInFullWidth) {
    Select({{"till", "b"}});
    TypeInCell("X", "１２\n");
    EXPECT_EQ(Text(), With("X = 67", "X = 12"));
    for (const char* typed : {"”棚１”\n", "\"棚１”\n"}) {
        TypeInCell("Title", typed);
        EXPECT_TRUE(Text().contains("Title = \"棚１\";")) << typed;
        TypeInCell("Title", "\"\"\n");
    }
    TypeInCell("(Name)", "棚Ａ\n");
    EXPECT_TRUE(Text().contains("Button 棚Ａ"));
    GoToRow(Grid(), "(Name)");
    EXPECT_TRUE(Grid().testAttribute(Qt::WA_InputMethodEnabled)); // the first key goes there, too
}

// The key that begins a word finishes the one before it.
TEST_F(Panes, WordsThatFollowEachOtherGoIntoTheCellThatTheFirstHasOpened) {
    const auto compose = [](const QString& finished, const QString& unfinished) {
        QInputMethodEvent event(unfinished, {});
        event.setCommitString(finished);
        QCoreApplication::sendEvent(QApplication::focusWidget(), &event);
    };
    Select({{"till", "b"}});
    GoToRow(Grid(), "Title");
    compose({}, "”さとう");
    for (const char* word : {"”砂糖", "山田”"}) {
        compose(word, {});
        compose({}, "や");
        QTest::keyRelease(&Grid(), Qt::Key_Y);
        EXPECT_TRUE(Grid().hasFocus());
        const QWidget &grid = Grid(), &cell = Find(grid, "design.cell");
        EXPECT_EQ(grid.inputMethodQuery(Qt::ImCursorRectangle).toRect().bottom(), // the candidates show below
                  cell.mapTo(&grid, cell.rect().bottomLeft()).y());
    }
    compose({}, {}); // taken back
    QTest::keyRelease(&Grid(), Qt::Key_Backspace);
    Press("Return");
    EXPECT_TRUE(Text().contains("Title = \"砂糖山田\";"));

    compose({}, "”さとう”");
    compose("”砂糖”", {});
    View().setFocus();
    EXPECT_TRUE(Text().contains("Title = \"砂糖\";"));
}

// Some input methods give the word to the grid while the keyboard goes to the cell.
TEST_F(Panes, AClickIntoTheCellThatAWordHasOpenedGivesItTheKeyboard) {
    Select({{"till", "b"}});
    GoToRow(Grid(), "Title");
    QInputMethodEvent begun("”さとう”", {}), next("や", {}), finished;
    finished.setCommitString("”砂糖”");
    QCoreApplication::sendEvent(&Grid(), &begun);
    QObject::connect(
        Grid().window()->windowHandle(), &QWindow::focusObjectChanged, &Grid(),
        [&] { QCoreApplication::sendEvent(&Grid(), &finished); }, Qt::SingleShotConnection);
    Find(Grid(), "design.cell").setFocus();
    Press("Return");
    EXPECT_TRUE(Text().contains("Title = \"砂糖\";"));
    EXPECT_TRUE(Grid().hasFocus());

    for (QInputMethodEvent* event : {&begun, &finished, &next}) QCoreApplication::sendEvent(&Grid(), event);
    QTest::mouseClick(Grid().indexWidget(Grid().currentIndex()), Qt::LeftButton);
    EXPECT_FALSE(Grid().hasFocus());
}

TEST_F(Panes, TheBoxBindsAValueAndALengthMakesAnArray) {
    Select({{"till", "b"}});
    TypeInCell("X", "^.c.X - 100");
    Press("Return, Space");
    TypeInCell("Length", "3");
    Press("Return");
    EXPECT_EQ(Text(), With("b { X = 67", "b[3] { X &= ^.c.X - 100"));
}

TEST_F(Panes, AnOpenCellGoesToTheObjectForWhichItWasOpened) {
    Select({{"till", "b"}});
    TypeInCell("X", "7");
    ClickAt({225, 115});
    EXPECT_EQ(Text(), With("X = 67", "X = 7"));
    EXPECT_EQ(Row("(Name)")->value, "c");
}

TEST_F(Panes, NamesAndLengthsAreChecked) {
    Select({{"till", "b"}});
    for (const char* name : {"_b", "1b", "b b"}) {
        TypeInCell("(Name)", QString(name) + '\n');
        Press("Escape");
    }
    TypeInCell("Length", "-1\n");
    Press("Escape");
    EXPECT_EQ(Text(), tillForm);
    EXPECT_EQ(OutputText().count("DES 3"), 3);
    EXPECT_EQ(OutputText().count("DES 4"), 1);
    TypeInCell("(Name)", "送信_2\n");
    EXPECT_EQ(Text(), With("Button b", "Button 送信_2"));
    EXPECT_EQ(Row("(Name)")->value, "送信_2");
}

TEST_F(Panes, CopyAndDeleteMeanTheCellAndNotTheObject) {
    Select({{"till", "a"}});
    GoToRow(Grid(), "Title");
    Press("Ctrl+C, Del");
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "\"one\"");
    EXPECT_TRUE(Text().contains("Button a") && !Text().contains("one"));
}

TEST_F(Panes, RowsTellWhereAValueComesFrom) {
    EXPECT_FALSE(Row("Layout") || Row("Length")); // the form of the window has none
    Retype(With("    TabFrame", "    b.Title = \"late\"; c.Y = 100;\n    TabFrame"));
    Select({{"till", "b"}});
    EXPECT_TRUE(Row("Title")->isSet);
    EXPECT_FALSE(Row("X")->isSet);

    Run("view.propertyTotals");
    Select({{"till", "b"}, {"till", "c"}});
    EXPECT_EQ(Row("Height")->value, "30");
    EXPECT_EQ(Row("X")->value, "");
    EXPECT_FALSE(Row("(Name)"));
    const QString before = Text();
    GoToRow(Grid(), "X");
    Press("Space"); // would take X from both
    EXPECT_EQ(Text(), before);
    Select({{"till", "b"}, {"till", "tabs"}});
    EXPECT_FALSE(Row("Title"));
}

TEST_F(Panes, ACellKeepsTheLinesOfItsValue) {
    const QString text = With("\"one\"", "\"one\" +\n        \"two\"");
    Retype(text);
    Select({{"till", "a"}});
    TypeInCell("Title", "\n");
    EXPECT_EQ(Text(), text);
    Press("Return, End, Left");
    Type("s\n");
    EXPECT_EQ(Text(), QString(text).replace("two", "twos"));
}

TEST_F(Panes, AnEventGetsItsHandlerOnceAndACommentItsPlace) {
    Select({{"till", "b"}});
    Find(Frame(), "design.comment").setFocus();
    Type("pays");
    Press("Escape");
    EXPECT_TRUE(Text().contains(QRegularExpression(R"(/\*\s*pays\s*\*/\s*Button b)")))
        << Text().toStdString();

    Find<QTabBar>(Frame(), "design.propertyTabs").setCurrentIndex(2);
    for (int time = 0; time < 2; time++) {
        GoToRow(Grid("design.events"), "Touch");
        Press("Return");
        EXPECT_EQ(Documents().Active()->Frame()->CurrentPage(), PageKind::Script);
        EXPECT_EQ(Text().count("OnTouch("), 1);
        Run("view.designPage");
    }
}

TEST_F(Panes, ColourPaneAndFontBarWriteNames) {
    Select({{"till", "tabs"}});
    auto& swatches = Find<ColorSwatches>(Frame(), "design.swatches");
    QTest::mouseClick(&swatches, Qt::LeftButton, {}, swatches.RectOf(21).center());
    Run("font.italic");
    Run("font.bold");
    EXPECT_TRUE(Text().contains("BgColor = $FFCCCC;")) << Text().toStdString();
    EXPECT_TRUE(Text().contains("FontFace = $BOLD + $ITALIC;"));
    EXPECT_TRUE(IsChecked("font.bold"));
}

TEST_F(Panes, TheFontBarServesAllSelectedObjects) {
    Retype("Form till { Width = 300; Height = 300; Label a { FontSize = 9; } Label b { FontFace = $BOLD; } "
           "Form c; }");
    Select({{"till", "a"}, {"till", "b"}});
    auto& size = Find<QComboBox>(Frame(), "font.size");
    EXPECT_EQ(size.currentText(), "");
    size.setFocus();
    QTest::keyClicks(&size, "12\r"); // the small window may have no room for the bar
    EXPECT_EQ(Text().count("FontSize = 12;"), 2);
    EXPECT_TRUE(Frame().focusWidget()->inherits("CDesignView")); // where Ctrl+Z takes it back
    const std::pair<const char*, const char*> cases[] = {{"font.underline", "FontFace = $UNDER;"},
                                                         {"font.right", "HorizontalAlign = $RIGHT;"},
                                                         {"font.right", "HorizontalAlign = $STD;"},
                                                         {"font.middle", "VerticalAlign = $CENTER;"}};
    for (const auto& [command, written] : cases) {
        Run(command);
        EXPECT_EQ(Text().count(written), 2) << Text().toStdString();
    }
    Q_EMIT Find<QComboBox>(Frame(), "font.name").activated(1);
    EXPECT_EQ(Text().count("FontFace = $UNDER + $FIXED;"), 2);
    Select({{"till", "a"}, {"till", "c"}});
    EXPECT_FALSE(IsEnabled("font.bold") || size.isEnabled());
}

TEST_F(Panes, TheTreeSelectsWhatTheTextDefines) {
    AddLibrary("class Fancy extends Record { Number theirs; }");
    Open("other.ozr", "import \"fancy.ozr\";\nForm other { Width = 99; Height = 99; Fancy mine; }");
    Find(Frame(), "design.objects").setFocus();
    Press("Down");
    const std::vector<NamePath> mine = {{"other", "mine"}};
    EXPECT_EQ(SelectedPaths(Design().Script()), mine);
    Press("Right, Down");
    EXPECT_EQ(SelectedPaths(Design().Script()), mine);
    EXPECT_FALSE(IsEnabled("edit.delete"));
    Run("design.copyPath");
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "other.mine.theirs");

    Get<ProjectRoom>().Scripts().SetShownFile(nullptr); // as a click on a folder does
    ClickAt({5, 5});
    EXPECT_TRUE(Find(Frame(), "design.objects").isVisible());
}

TEST_F(Panes, TheObjectPaneIsNamedAfterWhatItShows) {
    CProjectTree& tree = Get<ProjectRoom>().View().Tree();
    const auto title = [&] { return Find(Frame(), "pane.object").windowTitle(); };
    tree.setFocus();
    tree.SelectNode(&Add("notes.txt", ""));
    EXPECT_TRUE(title().contains("notes.txt")) << title().toStdString();
    ClickAt({5, 5});
    QTest::mouseClick(tree.viewport(), Qt::LeftButton, {}, tree.visualRect(tree.currentIndex()).center());
    EXPECT_TRUE(Find(Frame(), "design.objects").isVisible());
    EXPECT_TRUE(title().contains(Design().GetName())) << title().toStdString();
}

TEST_F(Panes, TheObjectsOfAFormGoWhenItCloses) {
    CProjectTree& tree = Get<ProjectRoom>().View().Tree();
    tree.setFocus();
    tree.SelectNode(&Add("notes.txt", ""));
    ClickAt({5, 5});
    const QAbstractItemModel& objects = *Find<QTreeView>(Frame(), "design.objects").model();
    EXPECT_EQ(objects.rowCount(), 1);
    Press("Ctrl+W");
    EXPECT_EQ(objects.rowCount(), 0);
    EXPECT_TRUE(Find(Frame(), "pane.object").windowTitle().contains("notes.txt"));
}

class Keys : public Panes {
protected:
    // As a merge does it.
    void BreakTill() const {
        Write("shop/forms/till.ozr", broken);
        Documents().FollowFiles();
        Settle();
    }

    const std::string broken = "Form till {{";
};

TEST_F(Keys, GoToTheDocumentInFrontHoweverItCameThere) {
    const CPjDesign& till = Design();
    CPjFile& other = Add("other.ozr", "Number n;");
    for (const auto arrangement : {DocumentArea::Arrangement::Tabs, DocumentArea::Arrangement::TileAcross}) {
        Retype(tillForm);
        Press("Ctrl+S");
        other.OpenDocument();
        Documents().Arrange(arrangement);
        BreakTill();
        if (arrangement == DocumentArea::Arrangement::Tabs) {
            auto* tabs = Documents().findChild<QTabBar*>(QString(), Qt::FindDirectChildrenOnly);
            QTest::mouseClick(tabs, Qt::LeftButton, {}, tabs->tabRect(0).center());
        } else {
            QWidget* window = till.GetDocument()->Frame()->parentWidget();
            QTest::mouseClick(window, Qt::LeftButton, {}, {window->width() / 2, 5}); // its title
        }
        Press("Ctrl+A, Ctrl+X");
        EXPECT_EQ(till.GetDocument()->GetText(), "");
        EXPECT_EQ(other.OpenDocument() ? static_cast<CPjEtcFile&>(other).GetDocument()->GetText() : "",
                  "Number n;");
        till.GetDocument()->ActivateFrame();
    }
}

TEST_F(Keys, FollowTheDrawingIntoItsScriptButNotAPane) {
    QWidget& tree = Find(Frame(), "project.tree");
    tree.setFocus();
    BreakTill();
    EXPECT_TRUE(tree.hasFocus());
    Retype(tillForm);
    Press("Ctrl+S");
    BreakTill();
    Type("x");
    tree.setFocus();
    Press("Ctrl+Z");
    EXPECT_EQ(Text().toStdString(), 'x' + broken);
}

TEST_F(Keys, StayInTheTreeWhenAFileThatItReleasesCloses) {
    CProjectTree& tree = Get<ProjectRoom>().View().Tree();
    for (const char* typed : {"", "x"}) {
        CPjFile& notes = Add("notes.txt", "");
        notes.OpenDocument();
        Type(typed);
        tree.SelectNode(&notes);
        tree.setFocus();
        if (*typed) ExpectBox("notes.txt", "No");
        Press("Del");
        EXPECT_TRUE(View().IsInFront() && tree.hasFocus());
    }
}

TEST_F(Panes, AClickOnTheSelectedBookmarkBringsItsFilesBack) {
    CProjectTree& tree = Get<ProjectRoom>().View().Tree();
    tree.setFocus();
    tree.SelectNode(Design().Project().AddBookmark(Path("shop"), {"*.txt"}, nullptr));
    const QWidget& files = Find(Frame(), "project.bookmarkList");
    EXPECT_TRUE(files.isVisible());
    ClickAt({5, 5});
    EXPECT_FALSE(files.isVisible());
    QTest::mouseClick(tree.viewport(), Qt::LeftButton, {}, tree.visualRect(tree.currentIndex()).center());
    EXPECT_TRUE(files.isVisible());
}

// Only the list of the oldest targets holds keyboards that their scripts cannot name.
TEST(Choices, AreConstantsOfTheTarget) {
    constexpr uint16_t oldKeyboards = 0x30F;
    for (const RuntimeProduct& product : RuntimeProducts())
        for (const OfferedTarget& target : product.targets) {
            const ClassModel model = OzrClassManagerP::BuiltIn({target.code});
            std::set<std::string> unknown;
            for (const CLSDATA& row : model->CollectAllClassData())
                for (const OzrPropertyEntry* property : row.descriptor->Members().properties.Rows())
                    for (const OzrConstantEntry* choice : ChoicesOf(*row.descriptor, *property, *model))
                        if (*choice->name == '$' && model->GetConstant(choice->name).IsUndefined())
                            unknown.insert(choice->name);
            const bool mayLackSome = target.code <= oldKeyboards;
            for (const std::string& name : unknown)
                EXPECT_TRUE(mayLackSome && name.starts_with("$SIP_"))
                    << name << " for " << target.title.toStdString();
        }
}

TEST_F(Panes, EveryClassHasAnIcon) {
    const ClassModel model = Design().Script().Classes();
    for (const CLSDATA& row : model->CollectAllClassData())
        EXPECT_FALSE(Icon(row.iconName).isNull()) << row.name;
}

} // namespace
