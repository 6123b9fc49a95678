// Forms as files: their texts, their pages and their pictures.
#include "designer/base/files/encodings.h"
#include "tests/formdesign/form_design_test.h"

#include <QFileInfo>

namespace {

using namespace std::string_literals;
using DesignFiles = FormDesignTest;

TEST_F(DesignFiles, AnAwkwardFormDiffersOnlyByItsNumbers) {
    const QString text = R"(/* 先頭 */ import "fancy.ozr";
Form odd { /* 表 */
    Width = 400; Height = /* h */ 400;
    Number n, m;
    Button a /* odd */ { X /* x */ = 10 ; Y=10;Width = 80; Height = 30; Title = "表示ソ"; Visible = $FALSE; }
    if (false) { print(1); } else if (false) { print(2); } else { }
    Label b {
        X = 10; /* left */
        Y = 60; Width = 80; Height = 30;
    }
    ListBox c { X = 10; Y = 110; Width = 90; Height = 60; ListItem items[] << csv(.Title) {
一
二
}; }
    Fancy d;
}
)";
    AddLibrary("class Fancy extends Record { Number n; }");
    for (const TextEncoding encoding : {encodingSjis, encodingUtf8}) {
        const auto bytesOf = [&](const QString& each) {
            return ConvertUtf8ToEncoding(each.toStdString(), encoding).bytes;
        };
        const QString name = QString("odd%1.ozr").arg(encoding);
        Open(name, bytesOf(text));
        for (const char* each : {"a", "b", "c"}) DragBy({"odd", each}, {7, 0});
        Press("Ctrl+S");
        EXPECT_EQ(Read("shop/" + name),
                  bytesOf(QString(text).replace("= 10 ;", "= 17 ;").replace("X = 10;", "X = 17;")));
    }
}

TEST_F(DesignFiles, AFormTakesBreakpointsThatStayOnTheirStatements) {
    Design().ShowPosition({5});
    Press("F9");
    ASSERT_TRUE(Design().ScriptDocument()->Frame()->SwitchTo(PageKind::Design));
    Drag({30, 35}, {130, 35});
    const std::vector<MarkedRange> marks = Design().ScriptDocument()->GetMarkerRanges(Marker::Breakpoint);
    ASSERT_EQ(marks.size(), 1u);
    EXPECT_TRUE(Text().contains("X=110") && Text().mid(marks[0].start).startsWith("    Button c"));
}

TEST_F(DesignFiles, AScriptThatFailsKeepsTheScriptTab) {
    for (const QString& text : {With("Button b", "Nothing b"), QString("Number till;")}) {
        Retype(text);
        EXPECT_EQ(Documents().Active()->Frame()->CurrentPage(), PageKind::Script);
    }
    EXPECT_EQ(OutputText().count("DES 1"), 1);
}

TEST_F(DesignFiles, PaletteCallsAreOfferedOnTheScriptTabAlone) {
    EXPECT_FALSE(IsEnabled("edit.paletteInput") || IsEnabled("edit.projectPalette"));
    Run("view.scriptPage");
    Design().ScriptDocument()->SetReadOnly(true);
    EXPECT_TRUE(IsEnabled("edit.paletteInput") && IsEnabled("edit.projectPalette"));
}

TEST_F(DesignFiles, APreviewIsTheFormsOwnRectangleUpToItsLimit) {
    const std::pair<const char*, QSize> cases[] = {{"X = 40; Y = 9; Width = 101; Height = 50;", {101, 50}},
                                                   {"Width = 3000; Height = 100;", {2048, 100}}};
    for (const auto& [members, size] : cases) {
        CPjFile& file =
            Add(QString("f%1.ozr").arg(size.width()), "Form f { BgColor = $RED; "s + members + '}');
        const QString path = file.PreviewFile();
        ASSERT_TRUE(WaitFor([&] { return QFileInfo::exists(path); }));
        const QImage picture(path);
        EXPECT_EQ(picture.size(), size);
        EXPECT_EQ(picture.pixelColor(0, 0), Qt::red);
        EXPECT_EQ(picture.pixelColor(picture.rect().bottomRight()), Qt::red);

        Write("shop/" + QFileInfo(file.Path()).fileName(), "Form f { BgColor = $BLUE; }");
        QFile script(file.Path());
        ASSERT_TRUE(script.open(QFile::Append)); // as if written right behind the picture
        ASSERT_TRUE(script.setFileTime(QFileInfo(path).lastModified(), QFileDevice::FileModificationTime));
        file.PreviewFile();
        EXPECT_TRUE(WaitFor([&] { return QImage(path).pixelColor(0, 0) == Qt::blue; }));

        Write("shop/" + QFileInfo(file.Path()).fileName(), "Form f { Nothing x; }");
        file.UpdatePreviewImage();
        EXPECT_FALSE(QFileInfo::exists(path));
    }
}

TEST_F(DesignFiles, AFormFromAComputerWhoseClockIsAheadIsDrawnOnce) {
    CPjFile &early = Add("early.ozr", "Form early {}"), &other = Add("other.ozr", "Form other {}");
    QFile script(early.Path());
    ASSERT_TRUE(script.open(QFile::Append));
    script.setFileTime(QDateTime::currentDateTime().addDays(1), QFileDevice::FileModificationTime);
    std::vector<const CPjNodeBase*> drawn;
    const QObject listener;
    QObject::connect(&Get<ProjectRoom>().Root().Events(), &WorkspaceEvents::PreviewWritten, &listener,
                     [&](const CPjNodeBase* node) { drawn.push_back(node); });
    Q_EMIT Get<ProjectRoom>().Root().Events().SelectionWanted(&early);
    ASSERT_TRUE(WaitFor([&] { return !drawn.empty(); }));
    other.PreviewFile();
    EXPECT_TRUE(WaitFor([&] { return drawn.back() == &other; }));
    EXPECT_EQ(drawn, (std::vector<const CPjNodeBase*>{&early, &other}));
}

TEST_F(DesignFiles, SavingShowsNoPreviewWhereTheyAreSwitchedOff) {
    Design().Project().Settings().filePreview = false;
    WorkspaceEvents& events = Get<ProjectRoom>().Root().Events();
    Q_EMIT events.SelectionWanted(&Design());
    QWidget& pane = Find(Frame(), "project.preview");
    const QImage empty = pane.grab().toImage();
    bool isWritten = false;
    const QObject listener;
    QObject::connect(&events, &WorkspaceEvents::PreviewWritten, &listener, [&] { isWritten = true; });
    Retype(With("Button b", "Label b"));
    Press("Ctrl+S");
    ASSERT_TRUE(WaitFor([&] { return isWritten; }));
    EXPECT_EQ(pane.grab().toImage(), empty);
}

// Documents show the form as it is in the editor.
TEST_F(DesignFiles, ThePictureOfADiscardedTextGoesWithIt) {
    const QString path = Design().PreviewFile();
    ASSERT_TRUE(WaitFor([&] { return QFileInfo::exists(path); }));
    const QImage saved(path);
    Retype(With("Button b", "Label b"));
    Design().UpdatePreviewImage();
    ASSERT_TRUE(WaitFor([&] { return QImage(path) != saved; }));
    Design().CloseDocument();
    EXPECT_FALSE(QFileInfo::exists(path));
}

TEST_F(DesignFiles, TheGridAndTheLockAreRemembered) {
    Design().SetGrid({true, {0, 12}});
    Run("layout.lock");
    Quit();
    StartWithShop();
    EXPECT_TRUE(View().IsInFront() && IsChecked("layout.lock") && IsChecked("layout.grid"));
    EXPECT_EQ(Design().Grid().step, QSize(8, 12));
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
