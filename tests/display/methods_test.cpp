#include "tests/display/form_fixture.h"

#include "device/shell/script_timers.h"
#include "platform/ui/window/input.h"

#include <QAbstractButton>
#include <QAction>
#include <QCoreApplication>
#include <QKeyEvent>
#include <QMenu>
#include <QPushButton>

namespace {

std::string Describe(const QMenu& menu) {
    std::string text;
    for (const QAction* item : menu.actions()) {
        text += item->isSeparator() ? "|" : item->text().toStdString();
        text += std::string(item->isChecked() ? "+" : "") + (item->isEnabled() ? "" : "!");
        text += item->menu() ? "(" + Describe(*item->menu()) + ")" : " ";
    }
    return text;
}

} // namespace

TEST_F(FormTest, AsksWithAMessageBox) {
    OpenSource(R"(Form main { String log = ""; function OnNoSelected() { log = log + "no"; } })");
    onModal = [](QWidget* modal) {
        auto& box = static_cast<QMessageBox&>(*modal);
        EXPECT_EQ(box.icon(), QMessageBox::Question);
        EXPECT_EQ(box.buttons().size(), 3);
        box.defaultButton()->click();
    };
    EXPECT_EQ(Ask(R"(//.main.MessageBox("Save?", "Orders", $YESNOCANCEL + $IconQuestion + $DEFBUTTON2))"),
              "26");
    EXPECT_EQ(Ask("//.main.log"), "no");

    onModal = [](QWidget* modal) {
        EXPECT_EQ(modal->windowTitle(), "yoxbrowser");
        static_cast<QMessageBox&>(*modal).buttons().front()->click();
    };
    EXPECT_EQ(Ask(R"(//.main.MessageBox("Done") == OkSelected)"), "1");
}

TEST_F(FormTest, AsksWithAMenu) {
    OpenSource(R"(Form main {
        Record more { String sort = "Sort" { String up = "*Up"; String down = "Down"; } }
        Record deep { String a = "a" { String b = "b" { String c = "c" { String d = "d" { String e = "e"; } } } } }
    })");
    std::string shown;
    onModal = [&shown](QWidget* modal) {
        auto& menu = static_cast<QMenu&>(*modal);
        shown = Describe(menu);
        QMenu& inner = *menu.actions().back()->menu();
        menu.setActiveAction(menu.actions().back());
        inner.setActiveAction(inner.actions().back());
        if (inner.actions().back()->menu()) return void(menu.close());
        QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
        QCoreApplication::sendEvent(&inner, &enter);
    };
    EXPECT_EQ(Ask(R"(//.main.popupMenu("Open", "-", "~Print", //.main.more))"), "402");
    EXPECT_EQ(shown, "Open | Print! Sort(Up+ Down )");
    EXPECT_EQ(ErrorOf("//.main.popupMenu(//.main.deep)"), "PKG 1");
}

TEST_F(FormTest, RefusesTimersAndCursorsThatCannotBe) {
    OpenSource("Form main { Label many[2]; }");
    const std::pair<const char*, const char*> cases[] = {
        {"SetTimer(-0.2)", "PKG 24"},     {"SetTimer(-0.1)", ""},          {"many.SetTimer(1)", "PKG 35"},
        {"many.RemoveTimer()", "PKG 36"}, {"many.SetCursor(1)", "PKG 57"}, {"many.ResetCursor()", "PKG 57"},
        {"many[0].SetCursor()", ""},
    };
    for (const auto& [call, error] : cases) EXPECT_EQ(ErrorOf("//.main." + std::string(call)), error) << call;
    EXPECT_EQ(plat::KindOf(plat::GetCursor()), plat::CursorKind::Wait);
    Run("//.main.ResetCursor();");
    EXPECT_EQ(plat::KindOf(plat::GetCursor()), plat::CursorKind::Arrow);
}

// The intervals are so long that only the test's own ticks count.
TEST_F(FormTest, RunsTimersAsLongAsTheirObjects) {
    OpenSource(R"(Form main { String log = "";
        function OnTimer(e) { log = log + e.From.Name + " "; }
        Label a; Label b; Form f { Label c; }
    })");
    Run("//.main { a.SetTimer(5000); a.SetTimer(1000); b.SetTimer(1000); f.c.SetTimer(1000); SetTimer(5000); "
        "}");
    ScriptTimers& timers = device->Shell().Forms().Timers();
    const auto waitOneInterval = [&] {
        for (int i = 0; i < 10000; i++) timers.Tick();
        ASSERT_TRUE(plat::Settle());
    };
    waitOneInterval();
    Run("//.main { b.RemoveTimer(); f.Delete(); }");
    waitOneInterval();
    EXPECT_EQ(Ask("//.main.log"), "a b c a ");
    EXPECT_EQ(timers.Count(), 2U);
}
