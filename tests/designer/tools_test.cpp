// Options, user tools, waiting, and the shared widgets.
#include "designer/base/programs/wait.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/widgets/color_btn.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/file_dialogs.h"
#include "designer/base/widgets/history_combo.h"
#include "designer/base/widgets/path_edit.h"
#include "tests/designer/fixture/designer_test.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QCheckBox>
#include <QCompleter>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QInputMethodQueryEvent>
#include <QLineEdit>
#include <QListWidget>
#include <QSettings>
#include <QSpinBox>
#include <QTest>
#include <QTreeView>
#include <QWindow>
#include <csignal>

namespace {

class Tools : public DesignerTest {
protected:
    void Options(int page, const std::function<void(QWidget&)>& fill, const char* button = "OK") {
        OnNextDialog([&](QWidget& dialog) {
            Find<QTabWidget>(dialog).setCurrentIndex(page);
            fill(dialog);
            PressButton(dialog, button);
        });
        Run("tools.options");
    }

    static void TypeTool(QWidget& dialog, const QString& name, const QString& command,
                         const QString& argument = {}) {
        Find<QLineEdit>(dialog, "options.toolName").setText(name);
        Find<PathEdit>(dialog, "options.toolCommand").SetPath(command);
        Find<QLineEdit>(dialog, "options.toolArgument").setText(argument);
        Find<QCheckBox>(dialog, "options.toolConsole").setChecked(true);
    }

    void StartWithTool(const std::string& script) {
        Write("tool.sh", script);
        Start();
        Options(3, [&](QWidget& dialog) {
            TypeTool(dialog, "Tool", "sh", '"' + Path("tool.sh") + "\" %");
            PressButton(dialog, "Add");
        });
    }
};

TEST_F(Tools, OptionsCountOnlyAfterOkAndSurviveARestart) {
    const auto change = [&](QWidget& dialog) {
        Find<QDoubleSpinBox>(dialog, "options.tabSize").setValue(8);
        Find<QCheckBox>(dialog, "options.whiteSpace").click();
        OnNextDialog([](QWidget& popup) { popup.findChildren<QToolButton*>()[1]->click(); });
        Find<CColorBtn>(dialog, "options.color3").click();
        Find<QComboBox>(dialog, "options.fontSize").setEditText("13");
        Find<QComboBox>(dialog, "options.fontStyle").setCurrentIndex(3);
    };
    Start();
    Options(1, change, "Cancel");
    EXPECT_EQ(Settings().editor.tabSize, 4);
    Options(1, change);
    EXPECT_EQ(Find<QTreeView>(Find(Frame(), "pane.project")).font().pointSize(), 13);
    Settings().defaultPassword = "secret";
    Settings().redirects = {{"a", "b", "c"}};
    for (const char* text : {"old", "新", "old"}) Settings().findTexts.Push(text);
    Quit();
    EXPECT_EQ(Read("config/user.settings").find("secret"), std::string::npos);
    Start();
    EXPECT_EQ(Settings().editor.tabSize, 8);
    EXPECT_EQ(Settings().editor.visibleWS, 1);
    EXPECT_EQ(Settings().editor.colors[3], 0x000080);
    EXPECT_TRUE(Settings().fonts[0].isBold && Settings().fonts[0].isItalic && !Settings().fonts[1].isBold);
    EXPECT_EQ(Settings().defaultPassword + Settings().redirects.at(0).proxy, "secretc");
    EXPECT_EQ(Settings().findTexts.Texts().join(' '), "old 新");
    EXPECT_EQ(Settings().findFiles.Texts().first(), "*.*");
    EXPECT_EQ(Settings().documentExtension, -1);
}

TEST_F(Tools, ANumberOutsideItsLimitsIsRefused) {
    Start();
    Options(0, [&](QWidget& dialog) {
        auto& interval = Find<QDoubleSpinBox>(dialog, "options.interval");
        QInputMethodQueryEvent query(Qt::ImEnabled);
        QApplication::sendEvent(&interval, &query);
        EXPECT_FALSE(query.value(Qt::ImEnabled).toBool()); // it would drop digits in full width
        for (const int wrong : {4, 3601}) {
            interval.setValue(wrong);
            ExpectBox("from 5 to 3600");
            PressButton(dialog, "OK");
            EXPECT_TRUE(interval.isVisible());
        }
        interval.setValue(5);
        Find<QCheckBox>(dialog, "options.autoBackup").click();
        EXPECT_FALSE(interval.isEnabled() || Find(dialog, "options.generator").isEnabled());
    });
    EXPECT_EQ(Settings().bkupInterval, 5);
    EXPECT_FALSE(Settings().autoBackup);
    Options(2, [&](QWidget& dialog) {
        auto& size = Find<QComboBox>(dialog, "options.fontSize");
        size.lineEdit()->selectAll();
        QTest::keyClicks(size.lineEdit(), "1000");
        ExpectBox("from 1 to 999");
        PressButton(dialog, "OK");
        size.setEditText("12");
    });
    EXPECT_EQ(Settings().fonts[0].size, 12);
}

TEST_F(Tools, TenToolsStandInTheMenuInTheirOrder) {
    Start();
    EXPECT_FALSE(IsEnabled("tools.noUserTools"));
    Options(3, [&](QWidget& dialog) {
        for (int tool = 0; tool < 10; ++tool) {
            TypeTool(dialog, "T" + QString::number(tool), "/missing");
            PressButton(dialog, "Add");
        }
        EXPECT_FALSE(Find(dialog, "options.toolAdd").isEnabled());
        Find<QListWidget>(dialog, "options.toolList").setCurrentRow(0);
        PressButton(dialog, "Delete");
        PressButton(dialog, "Add");
        Find<QLineEdit>(dialog, "options.toolName").setText("Last");
        PressButton(dialog, "Modify");
        PressButton(dialog, "Move Up");
    });
    EXPECT_FALSE(GetServices().commands.Action("tools.noUserTools"));
    ExpectBox("The tool Last could not be started");
    ExpectBox("The tool T9 could not be started");
    Press("Ctrl+9, Ctrl+0");
}

TEST_F(Tools, OutputArrivesWholeAndTheRunEndsWithTheProgram) {
    StartWithTool(R"(
        seq 100000
        printf '\343\201'; sleep 0.05; printf '\202 of %s\n\202\242\n' $# >&2
        sleep 100 & echo $! > "$HOME/child"
        printf last; exit 26)");
    Press("Ctrl+1");
    EXPECT_EQ(kill(std::stoi(Read("child")), SIGKILL), 0);
    const QString text = OutputText();
    EXPECT_TRUE(text.startsWith("----------\n> sh "));
    EXPECT_EQ(text.count('\n'), 100006);
    EXPECT_EQ(text.mid(text.indexOf("100000")),
              "100000\nあ of 0\nい\nlast\n*** Ended with code 26 (1a) ***\n");
}

TEST_F(Tools, OneThatNeverEndsCanBeCancelledAndNothingElseMeanwhile) {
    StartWithTool("trap '' TERM; echo begun; sleep 1000");
    QTimer user;
    bool hasNoticed = false;
    QObject::connect(&user, &QTimer::timeout, [&] {
        QWidget* wait = FindWindow("wait");
        if (!wait || !OutputText().contains("begun")) return;
        user.stop();
        QTest::keyClick(Frame().windowHandle(), Qt::Key_F8);
        Frame().close();
        CallWhenNotWaiting(user, [&] { hasNoticed = true; });
        EXPECT_FALSE(hasNoticed);
        PressButton(*wait, "Cancel");
    });
    user.start(10);
    Press("Ctrl+1");
    EXPECT_TRUE(OutputText().endsWith("sh was cancelled.\n*** Ended with code 137 (89) ***\n"));
    EXPECT_TRUE(Frame().isVisible() && hasNoticed);
    EXPECT_FALSE(IsChecked("view.maximize"));
}

TEST_F(Tools, AWaitForAScriptKeepsTheKeys) {
    Start();
    auto* field = new QLineEdit;
    auto frame = std::make_unique<CChildFrameBase>(std::make_unique<Document>());
    frame->AddPage({PageKind::File, field});
    Documents().Open(std::move(frame));
    bool isDone = false;
    QTimer::singleShot(0, [&] {
        for (const char key : {'a', 'b'}) QTest::keyClick(Frame().windowHandle(), key);
        EXPECT_EQ(field->text(), "");
        isDone = true;
    });
    EXPECT_TRUE(WaitUntil([&] { return isDone; }, {.keepsInput = true}));
    Settle();
    EXPECT_EQ(field->text(), "ab");
}

TEST_F(Tools, TheRestrictedFileDialogStaysInItsFolder) {
    Start();
    OnNextDialog([&](QWidget& dialog) {
        for (const char* path : {"../menu.ozr", "till.ozr"}) {
            Settle();
            if (path[0] == '.') ExpectBox("Only files in");
            Find<QLineEdit>(dialog, "fileNameEdit").setText(path);
            static_cast<QDialog&>(dialog).accept();
        }
    });
    EXPECT_EQ(AskFileToOpen({.folder = Path("shop/forms"), .staysInFolder = true}),
              Path("shop/forms/till.ozr"));
}

TEST_F(Tools, AFileDialogTakesAllTypedNamesAndLeavesQtsOwnLooksAlone) {
    Start();
    const auto looks = [] {
        return QSettings(QSettings::UserScope, "QtProject").value("FileDialog/shortcuts");
    };
    QFileDialog().setSidebarUrls({QUrl::fromLocalFile(Path("shop"))});
    const QVariant before = looks();
    OnNextDialog([](QWidget& dialog) {
        auto& field = Find<QLineEdit>(dialog, "fileNameEdit");
        field.clear();
        field.setFocus();
        Type("\"menu.ozr\" \"readme.txt\"");
        static_cast<QDialog&>(dialog).accept();
    });
    const FileRequest request{.folder = Path("shop"), .filters = {"Scripts (*.ozr)"}, .staysInFolder = true};
    EXPECT_EQ(AskFilesToOpen(request), QStringList({Path("shop/menu.ozr"), Path("shop/readme.txt")}));
    EXPECT_EQ(looks(), before);
}

TEST_F(Tools, ANameTypedForSavingHasItsEndingOnce) {
    Start();
    for (const char* typed : {"till", "till.ozr"}) {
        OnNextDialog([&](QWidget& dialog) {
            Settle();
            Type(typed);
            static_cast<QDialog&>(dialog).accept();
        });
        EXPECT_EQ(AskFileToSave({.folder = Path("shop"), .name = "Form1.ozr"}), Path("shop/till.ozr"));
    }
    const FileRequest archive{
        .folder = Path("shop"), .filters = {"Archives (*.oza)"}, .defaultExtension = "oza"};
    for (const auto& [typed, saved] : {std::pair("card", "card.oza"),
                                       {"card-2.0", "card-2.0.oza"},
                                       {"card-2.0.OZA", "card-2.0.OZA"},
                                       {"card.zip", "card.zip"},
                                       {"\"card-2.0\"", "card-2.0"}}) {
        OnNextDialog([&](QWidget& dialog) {
            Find<QLineEdit>(dialog, "fileNameEdit").setText(typed);
            static_cast<QDialog&>(dialog).accept();
        });
        EXPECT_EQ(AskFileToSave(archive), Path("shop") + '/' + saved);
    }
}

TEST_F(Tools, AFolderThatHasGoneIsNotOfferedForSaving) {
    Start();
    OnNextDialog([](QWidget& dialog) { static_cast<QDialog&>(dialog).accept(); });
    EXPECT_EQ(AskFileToSave({.folder = Path("shop"), .name = "/gone/a.oza"}), Path("shop/a.oza"));
}

TEST_F(Tools, AHistoryMindsLetterCaseAndHoldsNothingTwice) {
    for (const char* text : {"a", "A", "b", "a"}) {
        CHistoryCombo combo;
        combo.SetHistoryName("Test");
        combo.setEditText(text);
        combo.SaveHistory();
    }
    CHistoryCombo combo;
    combo.SetHistoryName("Test");
    EXPECT_EQ(combo.count(), 3);
    EXPECT_EQ(combo.itemText(0) + combo.itemText(1) + combo.itemText(2), "abA");
}

TEST_F(Tools, EnterConfirmsADialogWhileItsHistoryOffersTexts) {
    QDialog dialog;
    History history;
    history.Push("abc");
    auto* combo = new CHistoryCombo(&dialog);
    combo->Fill(history, false);
    MakeDialogButtons(dialog)->setParent(&dialog);
    OnNextDialog([&](QWidget&) {
        QTest::keyClicks(combo, "ab");
        EXPECT_TRUE(combo->completer()->popup()->isVisible());
        QTest::keyClick(combo->completer()->popup(), Qt::Key_Return);
        Settle();
    });
    EXPECT_TRUE(RunDialog(dialog));
    EXPECT_EQ(combo->currentText(), "ab");
}

} // namespace
