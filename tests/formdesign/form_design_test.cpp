// Designs a form in the real main window, and judges by the script's text.
#include "designer/base/texts/icons.h"
#include "designer/editor/documents/ozr_doc.h"
#include "designer/formdesign/design_objects.h"
#include "designer/formdesign/form_design_room.h"
#include "designer/formdesign/properties/prop_grid.h"
#include "designer/formdesign/surface/design_view.h"
#include "designer/project/model/project.h"
#include "designer/project/project_room.h"
#include "tests/designer/fixture/designer_test.h"

#include <QTest>
#include <random>

namespace {

const QString kForm = R"(Form till {
    Width = 400; Height = 400;
    Button a { X=10 /* left */ ; Y = 20; Width = 40; Height = 30; Title = "one"; }
    Button b { X = 67; Y = 60; Width = 60; Height = 30; }
    Button c { X = 200; Y = 100; Width = 50; Height = 30; }
    TabFrame tabs {
        X = 10; Y = 200; Width = 300; Height = 150;
        TabForm first { Title = "1"; }
        TabForm second { Title = "2"; Button inner { X = 20; Y = 20; Width = 60; Height = 30; } }
    }
}
)";

QString With(const char* old, const char* text) {
    return QString(kForm).replace(old, text);
}

class FormDesign : public DesignerTest {
protected:
    void TearDown() override { Documents().CloseWithoutAsking(*Design().ScriptDocument()); }

    void SetUp() override {
        Write("shop/forms/till.ozr", kForm.toStdString());
        StartWithShop();
        ASSERT_TRUE(Design().OpenDocument());
        Settle();
        ASSERT_TRUE(Get<FormDesignRoom>().ActiveView());
    }

    CPjDesign& Design() const {
        return dynamic_cast<CPjDesign&>(*Get<ProjectRoom>().Root().FindFileNode(Path("shop/forms/till.ozr")));
    }
    CDesignView& View() const { return Find<CDesignView>(Frame()); }
    QString Text() const { return QString::fromStdString(Design().ScriptDocument()->GetText()); }
    void SetText(const QString& text) const { Design().ScriptDocument()->SetText(text.toStdString()); }
    QWidget* Glass() const { return &Find(Frame(), "design.glass"); }

    void Drag(QPoint from, QPoint to, const char* keysMeanwhile = nullptr) const {
        QTest::lastMouseTimestamp += QApplication::doubleClickInterval();
        QTest::mousePress(Glass(), Qt::LeftButton, {}, from);
        if (keysMeanwhile) Press(keysMeanwhile);
        QTest::mouseRelease(Glass(), Qt::LeftButton, {}, to);
    }
    void Select(std::vector<NamePath> paths) const { SelectPaths(Design().Script(), paths); }

    void TypeInCell(const QString& property, const QString& text) const {
        auto& grid = Find<PropGrid>(Frame(), "design.properties");
        const auto row = std::ranges::find(grid.Rows(), property, &GridRow::name) - grid.Rows().begin();
        grid.setCurrentIndex(grid.model()->index(int(row), PropGrid::Name));
        grid.setFocus();
        Press("Return");
        Type(text);
    }
};

TEST_F(FormDesign, EscapeAndTheLockLeaveTheTextAlone) {
    Drag({30, 35}, {50, 45}, "Escape");
    Run("layout.lock");
    Drag({90, 75}, {120, 90});
    Press("Right");
    EXPECT_EQ(Text(), kForm);
}

TEST_F(FormDesign, ABandTakesWhatLiesWhollyInsideAndLayoutCommandsLineItUp) {
    Drag({3, 3}, {240, 150});
    EXPECT_EQ(View().Map().Selected().size(), 2u);
    EXPECT_FALSE(IsEnabled("layout.spaceAcross"));
    Select({{"till", "a"}, {"till", "b"}, {"till", "c"}});
    Find(Frame(), "design.properties").setFocus();
    Run("layout.spaceAcross");
    EXPECT_EQ(Text(), With("X = 67", "X = 95"));
    Run("layout.center");
    EXPECT_EQ(Text().count("(^.Width - Width) / 2"), 3);
    EXPECT_EQ(View().Map().Find({"till", "c"})->rect.x(), 175);
}

TEST_F(FormDesign, TheShownPageIsHitAndSurvivesAWholeRun) {
    const NamePath inner = {"till", "tabs", "second", "inner"};
    EXPECT_FALSE(View().Map().Find(inner));
    Select({{"till", "tabs"}});
    Press("PgDown");
    Run("view.scriptPage");
    SetText(kForm + "\n");
    Run("view.designPage");
    ASSERT_TRUE(View().Map().Find(inner));
    const QPoint middle = View().Map().Find(inner)->rect.center();
    Drag(middle, middle + QPoint(5, 7));
    EXPECT_EQ(Text(), With("X = 20; Y = 20", "X = 25; Y = 27") + "\n");
}

TEST_F(FormDesign, ACellWritesItsValueOrBringsTheOldOneBack) {
    Select({{"till", "b"}});
    TypeInCell("X", "5 /*");
    Press("Return");
    EXPECT_EQ(Text(), kForm);
    EXPECT_EQ(OutputText().count("till.b.X"), 1);
    TypeInCell("X", "7");
    Press("Ctrl+S"); // commits the open cell first
    EXPECT_EQ(Read("shop/forms/till.ozr"), With("X = 67", "X = 7").toStdString());
}

TEST_F(FormDesign, EachLayoutCommandWritesItsPlaces) {
    Design().SetGrid({.isOn = true});
    const std::pair<const char*, const char*> cases[] = {
        {"layout.left", "b { X = 0;"},
        {"layout.center", "b { X &= (^.Width - Width) / 2;"},
        {"layout.bottom", "b { X = 67; Y &= ^.Height - Height;"},
        {"layout.sameY", "c { X = 200; Y = 20;"},
        {"layout.spaceAcross", "b { X = 95;"},
        {"layout.snap", "b { X = 64; Y = 56;"},
    };
    for (const auto& [command, written] : cases) {
        Select({{"till", "a"}, {"till", "b"}, {"till", "c"}});
        Run(command);
        EXPECT_TRUE(Text().contains(written)) << command << '\n' << Text().toStdString();
        View().setFocus();
        Press("Ctrl+Z");
        EXPECT_EQ(Text(), kForm) << command;
    }
}

TEST_F(FormDesign, TheBoxBindsAValueAndALengthMakesAnArray) {
    Select({{"till", "b"}});
    TypeInCell("X", "^.c.X - 100");
    Press("Return, Space");
    TypeInCell("Length", "3");
    Press("Return");
    EXPECT_EQ(Text(), With("b { X = 67", "b[3] { X &= ^.c.X - 100"));
}

TEST_F(FormDesign, AFormTakesBreakpointsThatStayOnTheirStatements) {
    Design().ShowPosition({5});
    Press("F9");
    ASSERT_TRUE(Design().ScriptDocument()->Frame()->SwitchTo(PageKind::Design));
    Drag({30, 35}, {130, 35});
    const std::vector<MarkedRange> marks = Design().ScriptDocument()->GetMarkerRanges(Marker::Breakpoint);
    ASSERT_EQ(marks.size(), 1u);
    EXPECT_TRUE(Text().contains("X=110") && Text().mid(marks[0].start).startsWith("    Button c"));
}

TEST_F(FormDesign, ColourPaneAndFontBarWriteNames) {
    Select({{"till", "tabs"}});
    auto& swatches = Find<ColorSwatches>(Frame(), "design.swatches");
    QTest::mouseClick(&swatches, Qt::LeftButton, {}, swatches.RectOf(21).center());
    Run("font.italic");
    Run("font.bold");
    EXPECT_TRUE(Text().contains("BgColor = $FFCCCC;")) << Text().toStdString();
    EXPECT_TRUE(Text().contains("FontFace = $BOLD + $ITALIC;"));
    EXPECT_TRUE(IsChecked("font.bold"));
}

TEST_F(FormDesign, EveryDesignableClassCanBeDrawn) {
    auto& list = Find<QTreeView>(Frame(), "design.designableClasses");
    const QAbstractItemModel& model = *list.model();
    QStringList drawn;
    for (int package = 0; package < model.rowCount(); package++) {
        for (int row = 0; row < model.rowCount(model.index(package, 0)); row++) {
            const QModelIndex item = model.index(row, 0, model.index(package, 0));
            const QString name = item.data().toString();
            if (name.endsWith("Item") || name == "TabForm") continue; // no form takes them
            list.setCurrentIndex(item);
            Drag({260, 10}, {339, 59});
            EXPECT_TRUE(Text().contains(name + ' ' + name + '1'))
                << name.toStdString() << OutputText().toStdString();
            drawn << name;
            Run("edit.undo");
        }
    }
    EXPECT_TRUE(drawn.contains("Form") && drawn.contains("FlexView"));
    EXPECT_EQ(Text(), kForm);
}

TEST_F(FormDesign, EveryClassHasAnIcon) {
    const ClassModel model = Design().Script().Classes();
    for (const CLSDATA& row : model->CollectAllClassData())
        EXPECT_FALSE(Icon(row.iconName).isNull()) << row.name;
}

TEST_F(FormDesign, AScriptThatFailsKeepsTheScriptTab) {
    Run("view.scriptPage");
    SetText(With("Button b", "Nothing b"));
    Run("view.designPage");
    EXPECT_EQ(Documents().Active()->Frame()->CurrentPage(), PageKind::Script);
}

// Whatever is done, undo leads back to the first bytes.
TEST_F(FormDesign, RandomGesturesCanAllBeUndone) {
    constexpr const char* keys[] = {"Left",   "Shift+Down", "Tab",    "Shift+Tab", "Del",         "Ctrl+C",
                                    "Ctrl+X", "Ctrl+V",     "Ctrl+A", "Ctrl+Z",    "Ctrl+Y",      "PgDown",
                                    "F2",     "A",          "Escape", "Return",    "Alt+2, Alt+1"};
    std::mt19937 random(1);
    const auto point = [&] { return QPoint(int(random() % 320), int(random() % 320)); };
    for (int step = 0; step < 300; step++) {
        if (random() % 3 == 0)
            Drag(point(), point());
        else
            Press(keys[random() % std::size(keys)]);
        if (!View().IsInFront()) Run("view.designPage");
    }
    Press("Escape");
    EXPECT_NE(Text(), kForm);
    while (IsEnabled("edit.undo")) Run("edit.undo");
    EXPECT_EQ(Text(), kForm);
}

TEST(HandleTracker, SnapsToTheGridAndOffersOnlyItsHandles) {
    const QRect rect(20, 20, 30, 30);
    const auto dragged = [&](Handle handle, int distance) {
        CHandleTracker tracker({rect}, handle, {}, {{5, 5}, {10, 10}});
        tracker.Follow({distance, 0});
        return tracker.Rect();
    };
    EXPECT_EQ(dragged(Handle::Body, 17).left(), 35);
    EXPECT_EQ(dragged(Handle::Right, 9).right(), 54);
    EXPECT_EQ(dragged(Handle::Right, -90).width(), 10);
    EXPECT_EQ(HitTest(rect, HandleMask::farSides, rect.topLeft()), Handle::Body);
    EXPECT_EQ(HitTest(rect, HandleMask::farSides, rect.bottomRight()), Handle::BottomRight);
}

TEST(NewDesign, TakesWhatTheDeviceLeaves) {
    ProjectSettings settings;
    EXPECT_EQ(NewDesignSize(settings, false), QSize(234, 278));
    settings.useProfile = true;
    settings.profile = {.name = {},
                        .verticalWidth = 240,
                        .verticalHeight = 320,
                        .menuMode = 0,
                        .standardFont = {},
                        .fixedFont = {}};
    EXPECT_EQ(NewDesignSize(settings, false), QSize(240, 365));
    EXPECT_EQ(NewDesignSize(settings, true), QSize(240, 327));
}

} // namespace
