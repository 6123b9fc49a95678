// Gestures on the design page of the real main window, and what they do to the script's text.
#include "designer/editor/documents/generic_file_doc.h"
#include "designer/formdesign/form_design_room.h"
#include "designer/formdesign/surface/design_view.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "designer/project/project_room.h"
#include "tests/designer/fixture/designer_test.h"

#include <QTest>

namespace {

const QString form = R"(Form main {
    Width = 300; Height = 300;
    Button ok { X=10 /* left */ ; Y = 20; Width = 80; Height = 30; Title = "café"; }
    if (false) { print(1); } else if (false) { print(2); }
    Label note { X = 100; Y = 100; Width = 50; Height = 20; }
    TabFrame tabs {
        Y = 150; Width = 280; Height = 140;
        TabForm first { Title = "a"; }
        TabForm second { Title = "b"; Button inner { X = 30; Y = 30; Width = 200; Height = 60; } }
        Value = 1;
    }
}
)";

class Surface : public DesignerTest {
protected:
    void SetUp() override {
        Write("shop/drawn.ozr", "\xEF\xBB\xBF" + form.toStdString());
        StartWithShop();
        file = Get<ProjectRoom>().Root().GetActiveProject()->AddFile(Path("shop/drawn.ozr"));
        ASSERT_TRUE(file && file->OpenDocument());
        Settle();
        ASSERT_TRUE(Get<FormDesignRoom>().ActiveView()) << OutputText().toStdString();
    }
    void TearDown() override { Documents().CloseWithoutAsking(Script()); }

    CGenericFileDoc& Script() { return *qobject_cast<CGenericFileDoc*>(Documents().Active()); }
    QString Text() { return QString::fromStdString(Script().GetText()); }
    static QString With(const char* from, const char* to) { return QString(form).replace(from, to); }

    void Drag(QPoint from, QPoint by, Qt::KeyboardModifiers keys = {}) {
        QWidget* glass = &Find(Frame(), "design.glass");
        constexpr int notADoubleClick = 1000; // only the event's stamp
        QTest::lastMouseTimestamp += notADoubleClick;
        QTest::mousePress(glass, Qt::LeftButton, keys, from);
        QTest::mouseRelease(glass, Qt::LeftButton, keys, from + by);
        Settle();
    }

    CPjFile* file = nullptr;
};

TEST_F(Surface, ADragChangesOnlyItsNumbersAndTypingChangesTheDrawing) {
    Drag({50, 35}, {15, 7});
    EXPECT_EQ(Text(), With("X=10 /* left */ ; Y = 20", "X=25 /* left */ ; Y = 27"));

    Script().Frame()->SwitchTo(PageKind::Script);
    Script().SetText(With("X=10", "X=200").toStdString());
    ASSERT_TRUE(Script().Frame()->SwitchTo(PageKind::Design));
    Drag({240, 35}, {0, 10});
    EXPECT_EQ(Text(), With("X=10 /* left */ ; Y = 20", "X=200 /* left */ ; Y = 30"));

    Press("Ctrl+Z, Ctrl+Z, Ctrl+Z");
    EXPECT_EQ(Text(), form);
    EXPECT_FALSE(Script().IsModified());
}

TEST_F(Surface, FindsAButtonOnTheSecondTabPageAndLosesNoArrowKey) {
    Drag({130, 235}, {});
    for (int i = 0; i < 20; i++) Press("Right");
    EXPECT_EQ(Text(), With("inner { X = 30", "inner { X = 50"));
    Run("layout.lock");
    Press("Right");
    Drag({130, 235}, {9, 9});
    EXPECT_EQ(Text(), With("inner { X = 30", "inner { X = 50"));
}

TEST_F(Surface, ALayoutCommandIsOneStepToUndo) {
    Drag({50, 35}, {});
    Drag({120, 110}, {}, Qt::ControlModifier);
    Run("layout.sameWidth");
    EXPECT_EQ(Text(), With("Width = 50", "Width = 80"));
    Run("edit.delete");
    EXPECT_FALSE(Text().contains("Button ok") || Text().contains("Label note"));
    Press("Ctrl+Z, Ctrl+Z");
    EXPECT_EQ(Text(), form);
}

TEST_F(Surface, TextIsEditedInPlaceInUnicode) {
    Drag({50, 35}, {});
    Press("F2, End");
    Type("s");
    Drag({200, 10}, {});
    EXPECT_EQ(Text(), With("café", "cafés"));
}

TEST_F(Surface, ThePreviewIsTheFormsOwnRectangle) {
    file->UpdatePreviewImage();
    const QString picture = file->PreviewFile();
    ASSERT_TRUE(WaitFor([&] { return QFileInfo::exists(picture); }));
    EXPECT_EQ(QImage(picture).size(), QSize(300, 300));
}

} // namespace
