#include "platform/ui/services/boxes.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/services/menu.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/window_widget.h"

#include "tests/ui/recorder.h"

#include <QApplication>
#include <QCoreApplication>
#include <QDialog>
#include <QFile>
#include <QFileDialog>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenu>
#include <QMessageBox>
#include <QPushButton>
#include <QScreen>
#include <QScrollBar>
#include <QTemporaryDir>
#include <QTest>
#include <QTextEdit>
#include <QWindow>
#include <atomic>
#include <thread>

using namespace plat;

namespace {

class BoxesTest : public WindowTest {
protected:
    static void Press(QWidget* widget, int key) {
        for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent event(type, key, Qt::NoModifier);
            QCoreApplication::sendEvent(widget, &event);
        }
    }
    static QAbstractButton* ButtonNamed(QWidget* box, const QString& name) {
        for (QAbstractButton* button : static_cast<QMessageBox*>(box)->buttons()) {
            if (button->text() == name) return button;
        }
        return nullptr;
    }
};

TEST_F(BoxesTest, EachSetHasItsButtonsDefaultAndEscape) {
    SetLocaleId(1033);
    struct {
        UINT style;
        int count, standard, closed;
    } const cases[] = {
        {MB_OK | MB_ICONSTOP, 1, IDOK, IDOK},
        {MB_OKCANCEL, 2, IDOK, IDCANCEL},
        {MB_OKCANCEL | MB_DEFBUTTON2, 2, IDCANCEL, IDCANCEL},
        {MB_ABORTRETRYIGNORE | MB_DEFBUTTON3, 3, IDIGNORE, IDABORT},
        {MB_YESNOCANCEL | MB_DEFBUTTON4, 3, IDYES, IDCANCEL},
        {MB_YESNO | MB_DEFBUTTON2, 2, IDNO, IDNO},
        {MB_RETRYCANCEL | 0x800000, 2, IDRETRY, IDCANCEL},
    };
    for (const auto& each : cases) {
        int count = 0;
        OnNextModal([&count](QWidget* box) {
            count = static_cast<int>(static_cast<QMessageBox*>(box)->buttons().size());
            static_cast<QMessageBox*>(box)->defaultButton()->click();
        });
        EXPECT_EQ(MessageBox(top, u"<b>text", u"Title", each.style), each.standard) << each.style;
        EXPECT_EQ(count, each.count);
        OnNextModal([](QWidget* box) { Press(box, Qt::Key_Escape); });
        EXPECT_EQ(MessageBox(top, u"text", u"Title", each.style), each.closed) << each.style;
    }
    SetLocaleId(1041);
}

TEST_F(BoxesTest, LongTextsStayOnTheScreenAndScroll) {
    Text lines, word(3000, u'w');
    for (int i = 0; i < 200; ++i) lines += u"a line\n";
    for (const Text& text : {lines, word}) {
        OnNextModal([](QWidget* box) {
            const auto* view = box->findChild<QTextEdit*>();
            ASSERT_TRUE(view);
            EXPECT_LE(box->height(), box->screen()->availableSize().height());
            EXPECT_EQ(view->horizontalScrollBar()->maximum(), 0);
            EXPECT_TRUE(static_cast<QMessageBox*>(box)->defaultButton()->hasFocus());
            box->close();
        });
        EXPECT_EQ(MessageBox(top, text, u"Title", MB_OK), IDOK);
    }
}

TEST_F(BoxesTest, WhatADialogAsksStandsAboveIt) {
    OnNextModal([this](QWidget* dialog) {
        OnNextModal([dialog](QWidget* box) {
            EXPECT_EQ(box->windowHandle()->transientParent(), dialog->windowHandle());
            box->close();
        });
        MessageBox(top, u"second", u"Title", MB_OK);
        dialog->close();
    });
    MessageBox(top, u"first", u"Title", MB_OK);
}

TEST_F(BoxesTest, AnotherThreadCanAsk) {
    OnNextModal([](QWidget* box) { ButtonNamed(box, QStringLiteral("いいえ(&N)"))->click(); });
    std::atomic<int> answer{0};
    std::thread asker([&] { answer = MessageBox(top, u"text", u"Title", MB_YESNO); });
    for (int i = 0; i < 100 && !answer; ++i) PumpMessages(20);
    asker.join();
    EXPECT_EQ(answer, IDNO);
}

TEST_F(BoxesTest, FileQuestionsKnowFiltersAndExtensions) {
    const QTemporaryDir folder;
    const QString old = folder.filePath("old.txt");
    QFile file(old);
    ASSERT_TRUE(file.open(QFile::WriteOnly));
    FileQuestion question;
    question.title = u"Save it";
    question.save = true;
    question.defaultExtension = u"txt";
    question.filters = {{u"Text", u"*.txt;*.log"}, {u"All", u"*.*"}};
    question.fileName = folder.filePath("first").toStdU16String();
    QStringList filters;
    OnNextModal([&](QWidget* dialog) {
        filters = static_cast<QFileDialog*>(dialog)->nameFilters();
        static_cast<QDialog*>(dialog)->accept();
    });
    EXPECT_TRUE(AskFile(top, question));
    EXPECT_EQ(QString::fromStdU16String(question.fileName), folder.filePath("first.txt"));
    EXPECT_EQ(filters, (QStringList{"Text (*.txt *.log)", "All (*.*)"}));

    question.save = false;
    question.fileName = old.toStdU16String();
    OnNextModal([](QWidget* dialog) { static_cast<QDialog*>(dialog)->reject(); });
    EXPECT_FALSE(AskFile(top, question));
    EXPECT_EQ(QString::fromStdU16String(question.fileName), old);
}

TEST_F(BoxesTest, AFileGetsTheNameThatAStrangerHasShown) {
    const QTemporaryDir folder;
    const std::pair<QString, QString> cases[] = {{"invoice\u202Efdp.desktop", "invoice<202E>fdp.desktop"},
                                                 {"a\u200B\n.sh", "a<200B><000A>.sh"},
                                                 {"invoice", "invoice.desktop"},
                                                 {"  売上　〜  é.txt", "  売上　〜  é.txt"}};
    for (const auto& [proposed, saved] : cases) {
        FileQuestion question{.save = true};
        question.defaultExtension = u".desktop";
        question.fileName = folder.filePath(proposed).toStdU16String();
        question.asker = u"Application";
        QString shown;
        OnNextModal([&](QWidget* dialog) {
            shown = dialog->findChild<QLineEdit*>()->text();
            static_cast<QDialog*>(dialog)->accept();
        });
        EXPECT_TRUE(AskFile(top, question));
        EXPECT_EQ(shown, saved);
        EXPECT_EQ(QString::fromStdU16String(question.fileName), folder.filePath(saved));
    }
}

TEST_F(BoxesTest, ATypedNameGetsItsEnding) {
    const QTemporaryDir folder;
    const std::tuple<const char*, bool, const char*> cases[] = {
        {"card-2.0", true, "card-2.0.txt"}, {"card-2.0", false, "card-2.0"}, // proposed
        {"card.rec", true, "card.rec"},     {"card.csv", true, "card.csv"},
        {"card.dat", true, "card.dat"},     {"St. Gallen", true, "St. Gallen.txt"},
        {"card.v2", true, "card.v2.txt"},   {"card.mt940", true, "card.mt940"}};
    for (const auto& [name, isTyped, saved] : cases) {
        FileQuestion question{.save = true, .asker = u"Application", .defaultExtension = u"txt"};
        question.filters = {{u"Records", u"*.txt;*.rec"}};
        question.fileName = folder.filePath("old").toStdU16String();
        OnNextModal([&](QWidget* dialog) {
            auto* field = dialog->findChild<QLineEdit*>();
            field->setText(name);
            field->setModified(isTyped);
            static_cast<QDialog*>(dialog)->accept();
        });
        EXPECT_TRUE(AskFile(top, question));
        EXPECT_EQ(QString::fromStdU16String(question.fileName), folder.filePath(saved));
    }
}

TEST_F(BoxesTest, MenuAnswersTheChosenNumber) {
    const std::vector<MenuItem> items = {
        {.id = 1, .text = u"One", .isChecked = true},
        {.isSeparator = true},
        {.id = 2, .text = u"Two", .isGrayed = true},
        {.text = u"More", .sub = {{.id = 30, .text = u"Thirty"}}},
    };
    const auto choose = [](QMenu* menu, int place) {
        menu->setActiveAction(menu->actions()[place]);
        Press(menu, Qt::Key_Return);
    };
    OnNextModal([&](QWidget* widget) {
        auto* menu = static_cast<QMenu*>(widget);
        EXPECT_TRUE(menu->actions()[0]->isChecked());
        EXPECT_TRUE(menu->actions()[1]->isSeparator());
        EXPECT_FALSE(menu->actions()[2]->isEnabled());
        choose(menu, 0);
    });
    EXPECT_EQ(TrackPopupMenu(items, {10, 10}, top), 1);
    OnNextModal([&](QWidget* widget) {
        QMenu* sub = static_cast<QMenu*>(widget)->actions()[3]->menu();
        choose(static_cast<QMenu*>(widget), 3);
        choose(sub, 0);
    });
    EXPECT_EQ(TrackPopupMenu(items, {10, 10}, top), 30);
    OnNextModal([](QWidget* menu) { menu->close(); });
    EXPECT_EQ(TrackPopupMenu(items, {10, 10}, top), 0);
}

TEST_F(BoxesTest, MenuLeavesTheInputMethodToTheFieldBelow) {
    SetFocus(top);
    const QWidget* field = HostOf(top);
    bool isTaken = false;
    const auto link = QObject::connect(qApp, &QGuiApplication::focusObjectChanged,
                                       [&isTaken](const QObject* object) { isTaken |= !object; });
    for (const auto keys : {KeysOfMenu::Menu, KeysOfMenu::Owner}) {
        QPointer<QWidget> closed;
        OnNextModal([&](QWidget* menu) {
            closed = menu;
            Press(menu, Qt::Key_Down);
            EXPECT_EQ(QApplication::focusWidget() == field, keys == KeysOfMenu::Owner);
            Press(menu, Qt::Key_Return);
        });
        EXPECT_EQ(TrackPopupMenu({{.id = 1, .text = u"Copy"}}, {10, 10}, top, keys), 1);
        EXPECT_TRUE(QTest::qWaitFor([&] { return !closed; }));
        EXPECT_EQ(QApplication::focusWidget(), field);
        EXPECT_FALSE(isTaken);
    }
    QObject::disconnect(link);
}

TEST_F(BoxesTest, LiftingTheFingerThatHasOpenedAMenuChoosesNothing) {
    const std::vector<MenuItem> items = {{.id = 1, .text = u"Delete"}, {.id = 2, .text = u"Back"}};
    for (const auto& [button, chosen] : {std::pair{Qt::LeftButton, 2}, {Qt::RightButton, 1}}) {
        QTest::mousePress(HostOf(top)->windowHandle(), button, {}, {20, 20});
        OnNextModal([button](QWidget* widget) {
            auto* menu = static_cast<QMenu*>(widget);
            const auto place = [menu](int i) { return menu->actionGeometry(menu->actions()[i]).center(); };
            for (const int i : {1, 0, 1, 0}) QTest::mouseMove(menu->windowHandle(), place(i));
            QTest::mouseRelease(menu->windowHandle(), button, {}, place(0));
            if (!menu->isVisible()) return;
            for (const int i : {0, 1}) QTest::mouseMove(menu->windowHandle(), place(i));
            QTest::mouseClick(menu->windowHandle(), Qt::LeftButton, {}, place(1));
        });
        EXPECT_EQ(TrackPopupMenu(items, {100, 100}, top), chosen);
    }
}

TEST_F(BoxesTest, ClipboardKeepsLineEndsOnBothSides) {
    EXPECT_TRUE(SetClipboardText(u"a\r\n日本"));
    EXPECT_TRUE(HasClipboardText());
    EXPECT_EQ(GetClipboardText(), u"a\r\n日本");
    EXPECT_TRUE(SetClipboardText(u"か\u3099"));
    EXPECT_EQ(GetClipboardText(), u"が");
}

} // namespace
