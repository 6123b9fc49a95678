// Gestures and keys on the design page.
#include "designer/base/files/paths.h"
#include "designer/formdesign/properties/prop_grid.h"
#include "designer/formdesign/surface/surface_glass.h"
#include "engine/display/object/ozr_display_object_base.h"
#include "platform/ui/window/host.h"
#include "tests/formdesign/form_design_test.h"

#include <QClipboard>
#include <QMimeData>
#include <QScrollBar>
#include <QSpinBox>
#include <QStatusBar>
#include <QTreeView>
#include <random>

namespace {

using Surface = FormDesignTest;

TEST_F(Surface, ADragChangesOnlyItsNumbersAndTypingChangesTheDrawing) {
    Drag({30, 35}, {45, 42});
    EXPECT_EQ(Text(), With("X=10 /* left */ ; Y = 20", "X=25 /* left */ ; Y = 27"));
    Retype(With("X=10", "X=200"));
    Drag({220, 35}, {220, 45});
    EXPECT_EQ(Text(), With("X=10 /* left */ ; Y = 20", "X=200 /* left */ ; Y = 30"));

    Press("Ctrl+Z, Ctrl+Z, Ctrl+Z");
    EXPECT_EQ(Text(), tillForm);
    EXPECT_FALSE(Documents().Active()->IsModified());
}

TEST_F(Surface, HandlesAndShiftedArrowsResizeAndNoArrowKeyIsLost) {
    ClickAt({225, 115});
    Drag({247, 127}, {257, 132});
    Press("Shift+Left");
    for (int i = 0; i < 20; i++) Press("Right");
    EXPECT_EQ(Text(),
              With("X = 200; Y = 100; Width = 50; Height = 30", "X = 220; Y = 100; Width = 59; Height = 35"));
}

TEST_F(Surface, EscapeAndTheLockLeaveTheTextAlone) {
    Drag({30, 35}, {50, 45}, {}, "Escape");
    Run("layout.lock");
    Drag({90, 75}, {120, 90});
    Press("Right");
    EXPECT_EQ(Text(), tillForm);
}

TEST_F(Surface, OnlySiblingsAreAddedToASelectionAndACommandIsOneStepToUndo) {
    ClickAt({30, 35});
    ClickAt({90, 75}, Qt::ControlModifier);
    ClickAt({225, 115}, Qt::ShiftModifier);
    ClickAt({225, 115}, Qt::ShiftModifier);   // goes again
    ClickAt({150, 300}, Qt::ControlModifier); // a tab page
    EXPECT_EQ(SelectedPaths(Design().Script()), (std::vector<NamePath>{{"till", "a"}, {"till", "b"}}));
    Run("layout.sameWidth");
    EXPECT_EQ(Text(), With("Width = 40;", "Width = 60;"));
    Run("edit.delete");
    EXPECT_FALSE(Text().contains("Button a") || Text().contains("Button b"));
    Press("Ctrl+Z, Ctrl+Z");
    EXPECT_EQ(Text(), tillForm);
}

TEST_F(Surface, ABandTakesWhatLiesWhollyInsideAndLayoutCommandsLineItUp) {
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

TEST_F(Surface, EachLayoutCommandWritesItsPlaces) {
    Design().SetGrid({.isOn = true});
    const std::pair<const char*, const char*> cases[] = {
        {"layout.left", "b { X = 0;"},
        {"layout.center", "b { X &= (^.Width - Width) / 2;"},
        {"layout.right", "b { X &= ^.Width - Width;"},
        {"layout.top", "b { X = 67; Y = 0;"},
        {"layout.middle", "b { X = 67; Y &= (^.Height - Height) / 2;"},
        {"layout.sameX", "c { X = 10;"},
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
        EXPECT_EQ(Text(), tillForm) << command;
    }
}

// The first element of an array stands behind its LayoutSpacing.
TEST_F(Surface, WhatMovesArraysTakesTheirSpacingOff) {
    const QString size = "Width = 40; Height = 20; LayoutSpacing = 6; ";
    const QString text = "Form till { Width = 400; Height = 400;\n"
                         "Label a[2] { X = 21; Y = 30; " +
                         size +
                         "}\n"
                         "Label b[2] { X = 100; Y = 101; Layout = $HORIZONTAL; " +
                         size +
                         "}\n"
                         "Label c { X = 201; Y = 250; " +
                         size +
                         "}\n"
                         "CheckBox d { X = 10; Y = 300; Width = 200; Height = 60;\n"
                         "CheckItem e[2] { X = 8; Y = 9; Layout = $OPTIMAL; " +
                         size + "} } }";
    Retype(text);
    Design().SetGrid({.isOn = false, .step = {10, 10}});
    const std::vector<NamePath> labels = {{"till", "a"}, {"till", "b"}, {"till", "c"}};
    const auto places = [&] {
        std::vector<QPoint> found;
        for (const NamePath& label : labels) found.push_back(View().Map().Find(label)->place.topLeft());
        return found;
    };
    const std::vector<QPoint> first = {{21, 36}, {106, 101}, {201, 250}};
    ASSERT_EQ(places(), first);

    struct {
        const char* name;
        std::function<void()> act;
        std::vector<QPoint> places;
    } const cases[] = {
        {"drag", [&] { DragBy(labels[0], {10, 10}); }, {{31, 46}, {116, 111}, {211, 260}}},
        {"keys", [] { Press("Right, Down, Down"); }, {{22, 38}, {107, 103}, {202, 252}}},
        {"same x", [&] { Run("layout.sameX"); }, {{21, 36}, {21, 101}, {21, 250}}},
        {"same y", [&] { Run("layout.sameY"); }, {{21, 36}, {106, 36}, {201, 36}}},
        {"across", [&] { Run("layout.spaceAcross"); }, {{21, 36}, {111, 101}, {201, 250}}},
        {"down", [&] { Run("layout.spaceDown"); }, {{21, 36}, {106, 143}, {201, 250}}},
        {"left", [&] { Run("layout.left"); }, {{0, 36}, {6, 101}, {0, 250}}},
        {"snap",
         [&] {
             Design().SetGrid({true, {10, 10}});
             Run("layout.snap");
         },
         {{20, 30}, {100, 100}, {200, 250}}},
    };
    for (const auto& each : cases) {
        Select(labels);
        View().setFocus();
        each.act();
        EXPECT_EQ(places(), each.places) << each.name << '\n' << Text().toStdString();
        Design().SetGrid({false, {10, 10}});
        Retype(text);
    }
    const NamePath item = {"till", "d", "e"};
    DragBy(item, {10, 10});
    EXPECT_TRUE(Text().contains("X = 18; Y = 19; Layout = $OPTIMAL")) << Text().toStdString();
}

TEST_F(Surface, TheShownPageIsHitAndSurvivesAWholeRun) {
    const NamePath inner = {"till", "tabs", "second", "inner"};
    EXPECT_FALSE(View().Map().Find(inner));
    Select({{"till", "tabs"}});
    Press("PgDown");
    Retype(tillForm + "\n");
    DragBy(inner, {5, 7});
    EXPECT_EQ(Text(), With("X = 20; Y = 20", "X = 25; Y = 27") + "\n");
    ClickAt({25, 210}); // the first tab
    EXPECT_FALSE(View().Map().Find(inner));
}

TEST_F(Surface, TheShownPageOfAFrameWithoutTabsSurvivesAnEdit) {
    constexpr uint16_t drawsNoTabs = 0x4124;
    Design().Project().SetCompatibleVersion(drawsNoTabs, false);
    Retype(tillForm + '\n');
    Select({{"till", "tabs", "second"}});
    Select({{"till", "a"}});
    Press("Right");
    EXPECT_TRUE(View().Map().Find({"till", "tabs", "second", "inner"}));
}

TEST_F(Surface, AnInvisiblePageCanBeDesigned) {
    Retype(With("Title = \"2\";", "Visible = $FALSE;"));
    const NamePath inner = {"till", "tabs", "second", "inner"};
    Select({inner});
    DragBy(inner, {5, 7});
    EXPECT_TRUE(Text().contains("X = 25; Y = 27")) << OutputText().toStdString();
}

TEST_F(Surface, ADialogKeepsItsFormAndCountsFromIt) {
    const QString dialog = "Dialog ask { Form page { Width = 200; Height = 100; Button ok { X = 16; Y = 8; "
                           "Width = 60; Height = 30; } } }";
    Open("ask.ozr", dialog.toStdString());
    EXPECT_FALSE(IsEnabled("edit.delete") || IsEnabled("edit.copy") || IsEnabled("layout.left"));
    const QRect page = View().Map().Find({"ask", "page"})->rect;
    EXPECT_NE(View().CapturePicture().pixelColor(page.bottomRight() + QPoint(1, 1)),
              Qt::black); // its frame is whole
    Design().SetGrid({.isOn = true});
    DragBy({"ask", "page", "ok"}, {19, 10});
    EXPECT_EQ(Text(), QString(dialog).replace("X = 16; Y = 8", "X = 32; Y = 16"));
}

TEST_F(Surface, ASelectionOutsideTheViewComesIntoItAndThePlaceSurvivesTyping) {
    const QString tall =
        "Form till { Width = 200; Height = 5000; Button far { X = 10; Y = 4000; Width = 60; Height = 30; } }";
    Retype(tall);
    Select({{"till", "far"}});
    const QPoint place = View().ScrollPlace();
    EXPECT_GT(place.y(), 0);
    Retype(tall + '\n');
    EXPECT_EQ(View().ScrollPlace(), place);
    DragBy({"till", "far"}, {0, -9});
    EXPECT_TRUE(Text().contains("Y = 3991"));
}

TEST_F(Surface, TextIsEditedInPlaceInUnicode) {
    const QString typed = With("\"one\"", "\"café\"");
    Retype(typed);
    ClickAt({30, 35});
    Press("F2, X, Escape, F2, Return");
    EXPECT_EQ(Text(), typed);
    QGuiApplication::clipboard()->setMimeData(new QMimeData); // as after the end of its owner
    Press("F2, Ctrl+V, Return");
    EXPECT_EQ(Text(), typed);
    Press("F2, End, Ctrl+Return");
    Type("\"é\\");
    ClickAt({300, 10});
    EXPECT_EQ(Text(), With("\"one\"", R"("café\r\n\"é\\")"));
}

TEST_F(Surface, CopiesArePlacedInAnotherForm) {
    Select({{"till", "a"}, {"till", "b"}});
    Run("design.copyPath");
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "till.a");
    Press("Ctrl+C");
    Open("other.ozr", "Form other {\n    Width = 300; Height = 300;\n    Label b;\n}\n");
    const QString before = Text();
    Press("Ctrl+V, Del, Ctrl+X, Ctrl+Z, Escape"); // only the last one is for the outlines
    EXPECT_EQ(Text(), before);
    Press("Ctrl+V");
    ClickAt({168, 154}); // their middle was at 68, 54
    EXPECT_TRUE(Text().contains("Button a { X=110 /* left */ ; Y = 120;") &&
                Text().contains("Button b1 { X = 167; Y = 160;"))
        << Text().toStdString();
}

TEST_F(Surface, TheMouseMenuCanOutliveItsFile) {
    OnNextDialog([this](QWidget& menu) {
        Documents().CloseWithoutAsking(*Documents().Active());
        menu.close();
    });
    QTest::mousePress(&Find(View(), "design.glass"), Qt::RightButton, {}, {300, 10});
    EXPECT_FALSE(Documents().Active());
}

TEST_F(Surface, ToolButtonsLeaveTheTargetOfACopyAlone) {
    Select({{"till", "a"}});
    Press("Ctrl+C");
    Select({{"till", "tabs", "second"}});
    EXPECT_TRUE(IsEnabled("edit.delete"));
    Press("Ctrl+V");
    EXPECT_FALSE(IsEnabled("edit.delete") || IsEnabled("edit.cut") || IsEnabled("edit.undo"));
    Press("Escape");
    EXPECT_TRUE(IsEnabled("edit.delete"));
}

TEST_F(Surface, AClassThatTheOtherFormLacksIsNamed) {
    AddLibrary("class Fancy extends Button { }");
    Open("one.ozr", "import \"fancy.ozr\";\nForm one { Width = 99; Height = 99; Fancy mine; }");
    Select({{"one", "mine"}});
    Press("Ctrl+C");
    Open("other.ozr", "Form other { Width = 99; Height = 99; }");
    Press("Ctrl+V");
    const QString told = Find<QStatusBar>(Frame()).currentMessage();
    EXPECT_TRUE(told.contains("class Fancy")) << told.toStdString();
}

TEST_F(Surface, PastingSaysWhyItDoesNothing) {
    Retype("Form till { Width = 300; Height = 300; ListBox from { ListItem one; } ListBox to; }");
    const auto told = [this](const NamePath& target) {
        Select({{"till", "from", "one"}});
        Press("Ctrl+C");
        Select({target});
        Press("Escape, Ctrl+V");
        return Find<QStatusBar>(Frame()).currentMessage();
    };
    for (const char* place : {"design.view", "design.objects"})
        for (const NamePath& target :
             {NamePath{"till"}, NamePath{"till", "to"}, NamePath{"till", "from", "one"}}) {
            Find(Frame(), place).setFocus();
            EXPECT_TRUE(told(target).contains("ListItem")) << place << ' ' << target.back();
        }
}

TEST_F(Surface, AFormComesBackWhenWhatItImportsIsMended) {
    const std::string library = "Record lib { Number helper; }";
    CPjFile& imported = Add("lib.ozr", library);
    Open("user.ozr", "import \"lib.ozr\";\nForm user { Width = 99; Height = 99; }");
    const CDesignView& view = View();
    const auto comeBackAfter = [&](const std::string& text) {
        imported.OpenDocument();
        dynamic_cast<COzrDoc&>(*Documents().Active()).SetText(text);
        Press("Ctrl+S, Ctrl+PgUp");
        return !view.Map().Items().empty();
    };
    EXPECT_FALSE(comeBackAfter(library + "("));
    const QString told = OutputText();
    Press("Ctrl+PgDown, Ctrl+PgUp");
    EXPECT_EQ(OutputText(), told);
    EXPECT_TRUE(comeBackAfter(library));
}

TEST_F(Surface, AFormShowsTheFirstTextsOfItsProject) {
    Open("user.ozr", "Form user { Height = 99; Width = $$width; }");
    Add("resource.en.xml", "<resource><width>77</width></resource>").OpenDocument();
    Press("Ctrl+PgUp");
    EXPECT_EQ(IntegerOf(*Design().Script().GetMainObject(), PropertyId::Width), 77);
}

TEST_F(Surface, EveryDesignableClassCanBeDrawn) {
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
    EXPECT_EQ(model.index(0, 0).data().toString(), "Standard");
    for (const char* name : {"Form", "PulldownList", "FlexView"}) EXPECT_TRUE(drawn.contains(name)) << name;
    EXPECT_EQ(Text(), tillForm);
}

TEST_F(Surface, AHeaderGoesInFrontOfTheColumns) {
    Retype("Form till { Width = 300; Height = 300; FlexView v { Width = 200; Height = 99;\n"
           "FlexRecord r { FlexHeader h; FlexLabel l; } } }");
    const OzrClassDescriptor* header = Design().Script().Classes()->FindClass("FlexGroupHeader");
    ASSERT_TRUE(header && Design().Script().InsertNewObject(*header, {"till", "v", "r"}, {}, 1, true))
        << OutputText().toStdString();
    EXPECT_TRUE(Text().contains(QRegularExpression(R"(FlexHeader h;\s*FlexGroupHeader \w+;\s*FlexLabel l;)")))
        << Text().toStdString();
}

TEST_F(Surface, AHintLastsUntilTheNextKey) {
    Retype("Form till { Width = 300; Height = 300; OptionButton o { Width = 200; Height = 200; } }");
    auto& list = Find<QTreeView>(Frame(), "design.designableClasses");
    list.setCurrentIndex(list.model()
                             ->match(list.model()->index(0, 0), Qt::DisplayRole, "OptionItem", 1,
                                     Qt::MatchExactly | Qt::MatchRecursive)
                             .value(0));
    Drag({50, 50}, {100, 80});
    const auto& bar = Find<QStatusBar>(Frame());
    EXPECT_TRUE(bar.currentMessage().contains("Length")) << bar.currentMessage().toStdString();
    Press("Escape");
    EXPECT_FALSE(bar.currentMessage().contains("Length"));
}

// An edit repaints only what it changes.
TEST_F(Surface, AResizedControlLooksAsAfterAWholeRun) {
    const char* controls[] = {
        R"(Button c { Title = "x";)",
        R"(ImageButton c { Title = "x";)",
        R"(Label c { Value = "x"; HorizontalAlign = $RIGHT; Border = $TRUE;)",
        R"(GroupBox c { Title = "x";)",
        R"(TextBox c { Value = "x"; HorizontalAlign = $RIGHT;)",
        R"(EditBox c { Value = "x";)",
        "NumberEdit c {",
        "ListBox c { ListItem i[9];",
        "PulldownList c {",
        "CheckBox c { CheckItem i[2] { Height &= ^.Height / 2; }",
        "OptionButton c { OptionItem i[2] { Height &= ^.Height / 2; }",
        "TabFrame c { TabForm a; TabForm b;",
        "Form c { Border = $TRUE; Button b;",
        "FlexView c { FlexRecord r { FlexLabel l; }",
    };
    // A paint that came while the script ran is put off, and may still be due.
    const auto picture = [this] {
        Settle();
        plat::PaintNow(AsDisplay(Design().Script().GetMainObject())->GetWindowHandle());
        return View().viewport()->grab().toImage();
    };
    for (const QString control : controls) {
        Retype("Form till { Width = 300; Height = 300; " + control + " Width = 120; Height = 80; } }");
        Select({{"till", "c"}});
        for (const char* size : {"50", "150"}) {
            for (const char* side : {"Width", "Height"}) Design().Script().SetSelectionProperty(side, {size});
            const QImage edited = picture();
            Retype(Text() + ' ');
            EXPECT_TRUE(edited == picture()) << Text().toStdString();
        }
    }
}

TEST_F(Surface, PagesAreInsertedByTheirNumber) {
    Select({{"till", "a"}});
    EXPECT_FALSE(IsEnabled("design.insertChild"));
    Select({{"till", "tabs"}});
    OnNextDialog([](QWidget& dialog) {
        Find<QDoubleSpinBox>(dialog).setValue(2);
        PressButton(dialog, "Insert");
    });
    Run("design.insertChild");
    EXPECT_EQ(Text().count("TabForm TabForm"), 2) << Text().toStdString();
}

// Whatever is done, and in the middle of what, undo leads back to the first bytes.
class RandomGestures : public FormDesignTest {
protected:
    size_t Below(size_t limit) { return random_() % limit; }
    QPoint Point() { return {int(Below(320)), int(Below(320))}; }
    const char* Key() {
        constexpr const char* keys[] = {"Left",   "Shift+Down",   "Tab",        "Shift+Tab", "Del",
                                        "Ctrl+C", "Ctrl+X",       "Ctrl+V",     "Ctrl+A",    "Ctrl+Z",
                                        "Ctrl+Y", "PgDown",       "F2",         "A",         "Escape",
                                        "Return", "Alt+2, Alt+1", "Ctrl+PgDown"};
        return keys[Below(std::size(keys))];
    }

    // By another program, which leaves the text as it is but for its end.
    void ChangeFile() {
        const QString path = Documents().Active()->Path();
        ASSERT_FALSE(Documents().Active()->IsModified());
        ASSERT_EQ(WriteSafeFile(path, Design().ScriptDocument()->GetText() + '\n'), "");
        Documents().FollowFiles();
    }

    void DragWithAKeyOrAChangeInTheMiddle() {
        const bool changesFile = Below(4) == 0;
        if (changesFile) Run("file.save");
        auto& glass = static_cast<SurfaceGlass&>(Find(View(), "design.glass"));
        QTest::mousePress(&glass, Qt::LeftButton, {}, Point());
        const QString before = Text();
        if (changesFile) {
            ChangeFile();
            EXPECT_FALSE(glass.IsTracking());
        } else if (const char* key = Key(); glass.IsTracking() && key != QString("Return")) {
            Press(key);
            EXPECT_EQ(Text(), before) << key;
        }
        QTest::mouseRelease(&glass, Qt::LeftButton, {}, Point());
        Settle();
    }

    void SaveAndGoOnTyping() {
        Press("Escape, Escape");
        Select({{Design().GetMainForm()->Name().data()}});
        auto& cells = Find<PropGrid>(Frame(), "design.properties");
        const auto width = std::ranges::find(cells.Rows(), "Width", &GridRow::name) - cells.Rows().begin();
        cells.setCurrentIndex(cells.model()->index(int(width), PropGrid::Value));
        cells.setFocus();
        Type("4");
        Press("Ctrl+S");
        if (Below(2) == 0) ChangeFile();
        const QString stored = Text();
        Type("21\n");
        EXPECT_TRUE(Text().contains("Width = 421;")) << Text().toStdString();
        Press("Ctrl+Z");
        EXPECT_EQ(Text(), stored);
        View().setFocus();
    }

    std::mt19937 random_{1};
};

TEST_F(RandomGestures, CanAllBeUndone) {
    Open("other.ozr", With("till", "other").toStdString());
    for (int step = 0; step < 300; step++) {
        const size_t kind = Below(20);
        if (kind == 0)
            SaveAndGoOnTyping();
        else if (kind < 7)
            DragWithAKeyOrAChangeInTheMiddle();
        else
            Press(Key());
        if (!View().IsInFront()) Run("view.designPage");
    }
    Press("Escape");
    for (int form = 0; form < 2; form++, Press("Ctrl+PgDown")) {
        EXPECT_TRUE(IsEnabled("edit.undo"));
        while (IsEnabled("edit.undo")) Run("edit.undo");
        EXPECT_EQ(Text().replace("other", "till"), tillForm);
    }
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

} // namespace
