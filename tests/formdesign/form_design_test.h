// Designs a form in the real main window, and judges by the script's text.
#pragma once

#include "designer/editor/documents/ozr_doc.h"
#include "designer/formdesign/design_objects.h"
#include "designer/formdesign/surface/design_view.h"
#include "designer/project/model/project.h"
#include "designer/project/project_room.h"
#include "designer/project/scripts/pj_design.h"
#include "tests/designer/fixture/designer_test.h"

#include <QApplication>
#include <QTest>

inline const QString tillForm = R"(Form till {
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

inline QString With(const char* old, const char* text) {
    return QString(tillForm).replace(old, text);
}

// Begins with that form open.
class FormDesignTest : public DesignerTest {
protected:
    void SetUp() override {
        Write("shop/forms/till.ozr", tillForm.toStdString());
        StartWithShop();
        ASSERT_TRUE(Get<ProjectRoom>().Root().FindFileNode(Path("shop/forms/till.ozr"))->OpenDocument());
        Settle();
        ASSERT_TRUE(View().IsInFront());
    }
    void TearDown() override {
        while (Documents().Active()) Documents().CloseWithoutAsking(*Documents().Active());
    }

    CPjFile& Add(const QString& name, const std::string& bytes) const {
        Write("shop/" + name, bytes);
        return *Get<ProjectRoom>().Root().GetActiveProject()->AddFile(Path("shop/" + name));
    }
    void AddLibrary(const std::string& classes) const {
        constexpr uint16_t knowsPackages = 0x4124;
        Design().Project().SetCompatibleVersion(knowsPackages, false);
        Add("fancy.ozr", "package extras { " + classes + " }");
    }
    void Open(const QString& name, const std::string& bytes) const {
        Add(name, bytes).OpenDocument();
        Settle();
        if (!View().IsInFront()) throw std::runtime_error(OutputText().toStdString());
    }

    // Of the active document.
    CDesignView& View() const { return Find<CDesignView>(*Documents().Active()->Frame()); }
    CPjDesign& Design() const { return View().Design(); }
    QString Text() const { return QString::fromStdString(Design().ScriptDocument()->GetText()); }
    void SetText(const QString& text) const { Design().ScriptDocument()->SetText(text.toStdString()); }
    void Select(std::vector<NamePath> paths) const { SelectPaths(Design().Script(), paths); }
    void Retype(const QString& text) {
        Run("view.scriptPage");
        SetText(text);
        Run("view.designPage");
    }

    void Drag(QPoint from, QPoint to, Qt::KeyboardModifiers held = {},
              const char* keysMeanwhile = nullptr) const {
        QWidget* glass = &Find(View(), "design.glass");
        QTest::lastMouseTimestamp += QApplication::doubleClickInterval(); // only the event's stamp
        QTest::mousePress(glass, Qt::LeftButton, held, from);
        if (keysMeanwhile) Press(keysMeanwhile);
        QTest::mouseRelease(glass, Qt::LeftButton, held, to);
        Settle();
    }
    void ClickAt(QPoint point, Qt::KeyboardModifiers held = {}) const { Drag(point, point, held); }
    void DragBy(const NamePath& object, QPoint distance) const {
        const SurfaceItem* item = View().Map().Find(object);
        if (!item) throw std::runtime_error("The surface lacks " + object.back());
        const QPoint middle = item->rect.center() - View().ScrollPlace();
        Drag(middle, middle + distance);
    }
};
