// The main window: the first road, documents, panes, layouts and what survives a restart.
#include "designer/base/files/encodings.h"
#include "designer/base/settings/profile.h"
#include "designer/base/status_bar.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/frame/panes/draw_frame.h"
#include "designer/frame/panes/output_tab.h"
#include "designer/frame/panes/pin_dock_bar.h"
#include "designer/project/model/project.h"
#include "designer/project/project_room.h"
#include "designer/project/view/project_tree.h"
#include "engine/lang/ozr_lang_context.h"
#include "tests/designer/fixture/designer_test.h"

#include <QAction>
#include <QApplication>
#include <QDir>
#include <QFileInfo>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QMimeData>
#include <QProcess>
#include <QTabBar>
#include <QTest>
#include <QTextBrowser>
#include <set>

namespace {

class Window : public DesignerTest {
protected:
    CAppRootNode& Root() const { return Get<ProjectRoom>().Root(); }
    CPinDockBar& Dock(Pane pane) const { return Frame().Panes().Dock(pane); }
    void Open(const QString& name) { ASSERT_TRUE(Root().OpenFileAtLine(Path("shop/" + name))); }

    QStringList LockFiles(const QString& folder) const {
        return QDir(Path(folder)).entryList({"*.lck"}, QDir::Files | QDir::Hidden);
    }

    QString Places() const {
        Settle();
        QString places;
        for (const CPinDockBar* pane : Frame().Panes().Docks()) {
            QDebug note(&places);
            note << pane->objectName() << (Frame().Panes().GetAutoHideBar(*pane) ? "pinned" : "");
            if (pane->isVisible())
                note << pane->isFloating()
                     << (pane->isFloating() ? QRect({}, pane->size()) : pane->geometry());
        }
        return places;
    }

    void Drop(const QStringList& paths) {
        QList<QUrl> urls;
        for (const QString& path : paths) urls << QUrl::fromLocalFile(path);
        QMimeData data;
        data.setUrls(urls);
        QDragEnterEvent enter({5, 5}, Qt::CopyAction, &data, Qt::LeftButton, {});
        QDropEvent drop({5, 5}, Qt::CopyAction, &data, Qt::LeftButton, {});
        QApplication::sendEvent(&Frame(), &enter);
        QApplication::sendEvent(&Frame(), &drop);
        Settle();
    }
};

TEST_F(Window, TheFirstRoad) {
    const std::string script = Read("shop/scripts/prices.ozr"), project = Read("shop/Shop.ypm");
    ASSERT_EQ(DetectTextEncoding(script), encodingSjis);
    StartWithShop();
    EXPECT_EQ(Frame().windowTitle(), "yoxdesigner");
    Press("*");
    Type("scripts/p");
    Press("Return");
    ASSERT_TRUE(Documents().Active());
    EXPECT_EQ(Frame().windowTitle(), Documents().Active()->Title().trimmed() + " - yoxdesigner");
    EXPECT_EQ(LockFiles("shop/scripts").size(), 1);
    Press("Ctrl+Home");
    Type("/* 表 */");
    Press("Ctrl+S");
    EXPECT_EQ(Read("shop/scripts/prices.ozr"), "/* \x95\x5C */" + script);
    Press("Ctrl+W");
    EXPECT_FALSE(Documents().Active());
    EXPECT_TRUE(LockFiles("shop/scripts").isEmpty());
    EXPECT_TRUE(Dock(Pane::Project).isAncestorOf(QApplication::focusWidget()));
    Quit();
    EXPECT_EQ(Read("shop/Shop.ypm"), project);
}

TEST_F(Window, OneRefusalKeepsAllDocumentsAndTheWindow) {
    StartWithShop();
    Open("menu.ozr");
    Open("readme.txt");
    Type("x");
    Press("Ctrl+PgDown");
    ExpectBox("readme.txt", "Cancel");
    Run("window.closeAll");
    EXPECT_EQ(Documents().Documents().size(), 2u);
    ExpectBox("readme.txt", "Cancel");
    Press("Ctrl+Q");
    EXPECT_TRUE(Frame().isVisible());
    ExpectBox("readme.txt", "Yes");
    Run("window.closeAll");
    EXPECT_TRUE(Documents().Documents().empty());
    EXPECT_TRUE(Read("shop/readme.txt").starts_with("xThe till"));
}

TEST_F(Window, APageMayRefuseToShow) {
    Start();
    bool agrees = false;
    auto owned = std::make_unique<CChildFrameBase>(std::make_unique<Document>());
    owned->AddPage({PageKind::Script, new QLineEdit});
    owned->AddPage({PageKind::Design, new QLineEdit, [&] { return agrees; }});
    const CChildFrameBase& frame = Documents().Open(std::move(owned));
    EXPECT_FALSE(IsEnabled("view.historyPage"));
    auto& tabs = Find<QTabBar>(frame, "pages");
    QTest::mouseClick(&tabs, Qt::LeftButton, {}, tabs.tabRect(0).center());
    EXPECT_EQ(frame.CurrentPage(), PageKind::Script);
    EXPECT_EQ(tabs.currentIndex(), 1);
    agrees = true;
    Press("Alt+1");
    EXPECT_EQ(QApplication::focusWidget(), frame.Page(PageKind::Design));
}

TEST_F(Window, AClickOnADocumentsTabLeadsTheKeysThere) {
    Start();
    for (int i = 0; i < 2; i++) {
        auto frame = std::make_unique<CChildFrameBase>(std::make_unique<Document>());
        frame->AddPage({PageKind::File, new QLineEdit});
        Documents().Open(std::move(frame));
    }
    auto& tabs = *Documents().findChild<QTabBar*>(QString(), Qt::FindDirectChildrenOnly);
    for (const int index : {0, 0, 1}) { // behind, in front, behind
        Get<ProjectRoom>().View().Tree().setFocus();
        QTest::mouseClick(&tabs, Qt::LeftButton, {}, tabs.tabRect(index).center());
        const Document& document = *Documents().Documents()[static_cast<size_t>(index)];
        EXPECT_EQ(QApplication::focusWidget(), document.Frame()->Page(PageKind::File));
    }
}

TEST_F(Window, APinnedPaneSlidesOutAndStaysWhileItHasTheFocus) {
    StartWithShop();
    Open("readme.txt");
    QCursor::setPos(Frame().mapToGlobal(QPoint(Frame().width() - 5, 5)));
    Click(Find(Dock(Pane::Project), "pane.pin"));
    EXPECT_FALSE(Frame().IsPaneVisible(Pane::Project));
    Click(Find(Frame(), "pane.project.button"));
    QWidget& slide = Find(Frame(), "pane.project.slide");
    EXPECT_TRUE(slide.isAncestorOf(QApplication::focusWidget()));
    ASSERT_TRUE(WaitFor([&] { return slide.width() == Dock(Pane::Project).sizeDraw; }));
    QTest::mousePress(&slide, Qt::LeftButton, {}, {slide.width() - 2, 50});
    QTest::mouseMove(&slide, {298, 50});
    QTest::mouseRelease(&slide, Qt::LeftButton, {}, {298, 50});
    EXPECT_EQ(slide.width(), 300);
    Frame().FocusWork();
    EXPECT_TRUE(WaitFor([&] { return slide.isHidden(); }));
    Quit();
    Start();
    EXPECT_EQ(Dock(Pane::Project).sizeDraw, 300);
    EXPECT_FALSE(IsChecked("view.project"));
    Run("view.project");
    EXPECT_TRUE(Dock(Pane::Project).isVisible());
    EXPECT_FALSE(Frame().findChild<QWidget*>("pane.project.button"));
}

TEST_F(Window, APointerThatPassesByTakesNoPaneFromTheKeyboard) {
    StartWithShop();
    Settings().useAnimation = false;
    for (const Pane pane : {Pane::Project, Pane::Object}) Click(Find(Dock(pane), "pane.pin"));
    QWidget& button = Find(Frame(), "pane.object.button");
    const auto isOut = [this](const char* name) { return Find(Frame(), name).isVisible(); };
    const auto pass = [&] {
        QEnterEvent enter({5, 5}, {5, 5}, button.mapToGlobal(QPointF(5, 5)));
        QApplication::sendEvent(&button, &enter);
    };
    Click(Find(Frame(), "pane.project.button"));
    pass();
    EXPECT_TRUE(isOut("pane.project.slide") && !isOut("pane.object.slide"));
    Click(button);
    EXPECT_TRUE(!isOut("pane.project.slide") && isOut("pane.object.slide"));
}

TEST_F(Window, MaximizingTwiceChangesNothingAndIsNeverStored) {
    StartWithShop();
    const QSize docked = Dock(Pane::Object).size();
    Click(Find(Dock(Pane::Object), "pane.pin"));
    const QString before = Places();
    Press("F8");
    EXPECT_FALSE(Dock(Pane::Project).isVisible() || Dock(Pane::Output).isVisible() ||
                 IsEnabled("view.project"));
    Press("F8");
    EXPECT_EQ(Places(), before);
    Open("readme.txt");
    Press("F8, Ctrl+W");
    EXPECT_EQ(Places(), before);
    Press("F8");
    Quit();
    Start();
    EXPECT_EQ(Places(), before);
    Run("view.object");
    EXPECT_EQ(Dock(Pane::Object).size(), docked);
}

TEST_F(Window, OutputSlidesOutOfItsStripUntilTheUserGoesOn) {
    StartWithShop();
    Settings().useAnimation = false;
    Open("readme.txt");
    Run("view.output"); // also when it was closed before
    Press("F8");
    QCursor::setPos(Frame().mapToGlobal(QPoint(Frame().width() / 2, 5)));
    const QWidget* focus = QApplication::focusWidget();
    GetServices().output.Output({"found"});
    const auto& slide = Find<CDrawFrame>(Frame(), "pane.output.slide");
    EXPECT_TRUE(slide.isVisible() && slide.IsHeldOut());
    EXPECT_EQ(QApplication::focusWidget(), focus);
    Press("Down");
    EXPECT_FALSE(slide.IsHeldOut());
}

TEST_F(Window, BothLayoutsAndItsPlaceSurviveARestart) {
    StartWithShop();
    Frame().showNormal();
    Frame().setGeometry(20, 30, 760, 540);
    Settle();
    Click(Find(Dock(Pane::Object), "pane.float"));
    const QString editing = Places();
    Frame().SwitchLayout(BarLayout::TestRun);
    Run("view.output");
    const QString running = Places();
    EXPECT_NE(running, editing);
    Quit();
    Start();
    EXPECT_EQ(Frame().size(), QSize(760, 540));
    EXPECT_EQ(Places(), editing);
    Frame().showMinimized();
    Frame().SwitchLayout(BarLayout::TestRun);
    EXPECT_EQ(Frame().Layouts().CurrentLayout(), BarLayout::Editing);
    Frame().showNormal();
    EXPECT_EQ(Places(), running);
    EXPECT_EQ(Root().Projects().size(), 1u);
    EXPECT_EQ(Settings().recentProjects.Texts().first(), Path("shop/Shop.ypm"));
}

TEST_F(Window, DocumentsComeBackWhereTheirWindowsWere) {
    StartWithShop();
    Open("readme.txt");
    Open("scripts/prices.ozr");
    Run("window.tileAcross");
    const auto places = [&] {
        QStringList all;
        for (const Document* each : Documents().Documents())
            QDebug(&all.emplace_back()) << each->Path() << Documents().PlaceOf(*each);
        return all.sort(), all;
    };
    const QStringList before = places();
    Quit();
    Start();
    ASSERT_TRUE(WaitFor([&] { return Documents().Documents().size() == 2; }));
    EXPECT_EQ(places(), before);
}

TEST_F(Window, OptionsAndProjectsOutlastACrash) {
    StartWithShop();
    Settings().editor.tabSize = 7;
    Q_EMIT Settings().Changed();
    const auto stored = [] {
        DesignerSettings settings;
        settings.Load(0);
        return QString::number(settings.editor.tabSize) + ' ' + settings.projects.join(' ');
    };
    EXPECT_TRUE(WaitFor([&] { return stored() == "7 " + Path("shop/Shop.ypm"); }));
    Run("project.releaseProject");
    EXPECT_EQ(stored(), "7 ");
}

TEST_F(Window, DamagedSettingsGiveTheDefaults) {
    Start();
    const QString first = Places();
    Run("view.output");
    Quit();
    {
        ProfileWriter writer;
        writer.SetBytes("Windows\\DockingBar", "BarState",
                        GetProfileBytes("Windows\\DockingBar", "BarState").chopped(9));
        writer.SetString("Windows\\Frame", "Geometry", "wide");
        writer.SetString("ScriptEditor", "TabSize", "four");
        writer.SetInt("Common", "BkupInterval", 0);
        writer.SetInt("URLRedirection", "Count", -1);
    }
    Write("config/user.settings", Read("config/user.settings") + "\"cut = \xFF\n");
    Start();
    EXPECT_EQ(Places(), first);
    EXPECT_EQ(Settings().editor.tabSize, 4);
    EXPECT_EQ(Settings().bkupInterval, 1800);
}

TEST_F(Window, ASecondStartOpensItsFileInTheFirst) {
    Start();
    QProcess second;
    second.setWorkingDirectory(Path("shop/forms"));
    second.start(programFolder + "/yoxdesigner", {"../Shop.ypm"});
    EXPECT_TRUE(
        WaitFor([&] { return second.state() == QProcess::NotRunning && Root().Projects().size() == 1; }));
    EXPECT_EQ(second.exitCode(), 0);
}

TEST_F(Window, MakesItsFoldersAndLeavesNoWorkBehind) {
    Start();
    const QString work = GetServices().places.workFolder;
    EXPECT_FALSE(QFileInfo(work).permissions() & QFile::ReadOther);
    EXPECT_FALSE(QFileInfo(Path("data/yox/designer/ydcvs.sys")).permissions() &
                 (QFile::ReadGroup | QFile::ReadOther));
    EXPECT_TRUE(FromUtf8(Read("data/applications/yoxdesigner.desktop"))
                    .contains("Exec=\"" + programFolder + "/yoxdesigner\" %F"));
    ASSERT_TRUE(QDir(work).mkpath("left/behind"));
    Quit();
    EXPECT_FALSE(QFileInfo::exists(work));
    programFolder = Path("nowhere");
    ExpectBox("required for initialization");
    EXPECT_THROW(Start(), std::runtime_error);
}

TEST_F(Window, OneRefusalKeepsAllDocumentsOpen) {
    StartWithShop();
    for (const char* name : {"readme.txt", "scripts/prices.ozr", "menu.ozr"}) Open(name);
    Open("readme.txt");
    Press("Ctrl+Home, X");
    const auto refuse = [this](const char* command) {
        ExpectBox("Save the changes", "Cancel");
        Run(command);
        EXPECT_EQ(Documents().Documents().size(), 3u) << command;
    };
    refuse("project.releaseProject");
    refuse("project.reloadProject");
    ExpectBox("Save the changes", "Cancel");
    Press("Ctrl+Q");
    Settle();
    EXPECT_EQ(Documents().Documents().size(), 3u);
    ExpectBox("Save the changes", "No");
    Quit();
}

TEST_F(Window, SaveAllGoesOnAfterAFileThatIsNotSaved) {
    StartWithShop();
    Root().Projects().front()->AddNewFile(NodeType::EtcFile);
    Open("readme.txt");
    Press("Ctrl+Home");
    Type("typed");
    OnNextDialog([](QWidget& dialog) { dialog.close(); });
    Run("file.saveAll");
    EXPECT_TRUE(Read("shop/readme.txt").starts_with("typed"));
    ExpectBox("Save the changes to Shop:Untitled?", "No");
    Quit();
}

TEST_F(Window, AQuestionOfTheStartMayOutlastTheSplash) {
    StartWithShop();
    Open("readme.txt");
    const std::string lock = Read("shop/readme_txt.lck");
    Quit();
    Write("shop/readme_txt.lck", lock); // as a crash leaves it
    Write("shop/readme.txt", "another text");
    OnNextDialog([](QWidget& box) {
        EXPECT_TRUE(WaitFor([] { return !FindWindow("splash"); }));
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        PressButton(box, "Unlock and Open");
    });
    Start();
    EXPECT_TRUE(WaitFor([&] { return Documents().Active() != nullptr; }));
}

TEST_F(Window, TakesOneDroppedWorkspace) {
    Start();
    Drop({Path("shop/Shop.ypm"), Path("shop/menu.ozr")});
    ExpectBox("not supported");
    Drop({Path("shop/menu.ozr")});
    EXPECT_TRUE(Root().Projects().empty());
    Drop({Path("shop/Shop.ypm")});
    EXPECT_EQ(Root().Projects().size(), 1u);
}

TEST_F(Window, ATestRunEndsOnlyWhenTheUserAgrees) {
    StartWithShop();
    bool isRunning = true;
    Frame().Hooks().isIdle = [&] { return !isRunning; };
    Frame().Hooks().stopTestRun = [&] { isRunning = false; };
    EXPECT_FALSE(IsEnabled("file.recent"));
    ExpectBox("End the test run?", "No");
    Press("Ctrl+Q");
    EXPECT_TRUE(Frame().isVisible() && isRunning);
    ExpectBox("End the test run?", "Yes");
    Quit();
    EXPECT_FALSE(isRunning);
}

TEST_F(Window, CommandsFollowSelectionAndFocus) {
    const auto expect = [&](const char* enabled, const char* disabled) {
        for (const QString& name : QString(enabled).split(' '))
            EXPECT_TRUE(IsEnabled(name.toStdString())) << name.toStdString();
        for (const QString& name : QString(disabled).split(' '))
            EXPECT_FALSE(IsEnabled(name.toStdString())) << name.toStdString();
        std::map<QKeySequence, std::string> owners;
        for (const std::string& name : GetServices().commands.Names()) {
            if (!IsEnabled(name)) continue;
            for (const QKeySequence& keys : GetServices().commands.Action(name)->shortcuts())
                EXPECT_TRUE(owners.emplace(keys, name).second)
                    << name << " shares its keys with " << owners[keys];
        }
    };
    Start();
    expect("project.newProject project.addProject tools.options",
           "project.newFile project.addFiles project.releaseProject project.editSettings file.save "
           "file.close edit.paste");
    Press("Ctrl+N, Ctrl+O, Ctrl+S, Ctrl+W");
    Frame().OpenWorkspaces({Path("shop/Shop.ypm")});
    expect("project.newFile project.releaseProject project.editSettings project.pack",
           "project.releaseNode project.addFolder tools.generate");
    Open("menu.ozr");
    Run("view.syncProject");
    Frame().FocusWork();
    expect("project.releaseNode project.editFile file.close edit.paste edit.find",
           "project.renameFolder edit.undo");
    Write("shop/Shop.ypm", Read("shop/Shop.ypm") + "<!-- changed -->");
    Root().OnWatchTimer();
    expect("project.editFile project.reloadProject",
           "project.releaseNode project.newFile project.editSettings project.pack");
    Frame().ShowPane(Pane::Output, true);
    expect("edit.copy edit.clear file.close", "edit.paste edit.delete");
}

// Two items with one letter make that key walk between them instead of choosing.
void ExpectOwnMnemonics(const QWidget& menu) {
    std::map<QKeySequence, QString> owners;
    for (const QAction* item : menu.actions()) {
        const QKeySequence key = QKeySequence::mnemonic(item->text());
        EXPECT_TRUE(key.isEmpty() || owners.emplace(key, item->text()).second)
            << (item->text() + " and " + owners[key]).toStdString();
        if (item->menu()) ExpectOwnMnemonics(*item->menu());
    }
}

TEST_F(Window, MenusUseNoMnemonicTwice) {
    for (const char* language : {"C.UTF-8", "ja_JP.UTF-8"}) {
        qputenv("LC_ALL", language);
        StartWithShop();
        ExpectOwnMnemonics(*Frame().menuWidget());
        Open("readme.txt"); // one item of the View menu has another text now
        ExpectOwnMnemonics(*Frame().menuWidget());
    }
}

TEST_F(Window, ALoneAltAndAMenuThatClosesLeaveTheKeysToTheText) {
    StartWithShop();
    Open("readme.txt");
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Alt, Qt::AltModifier);
    Type("a");
    OnNextDialog([](QWidget& menu) { QTest::keyClick(&menu, Qt::Key_Escape); });
    Press("Alt+F");
    Frame().activateWindow(); // nobody does it without a screen
    Settle();
    Type("b");
    Press("Ctrl+S");
    EXPECT_TRUE(Read("shop/readme.txt").starts_with("abThe till"));
}

TEST_F(Window, OutputComesToTheFrontWithoutTheFocusAndLeadsToItsLines) {
    Start();
    Run("view.output");
    const QWidget* focus = QApplication::focusWidget();
    GetServices().output.OnOutputLine(OutputSource::Search, "one\n");
    GetServices().output.OnOutputLine(OutputSource::None, "unseen\n");
    GetServices().output.Output({"two", OutputPage::Search, false, 0xFF0000});
    EXPECT_TRUE(Find(Frame(), "output.search").isVisible());
    EXPECT_EQ(QApplication::focusWidget(), focus);
    EXPECT_EQ(OutputText(OutputPage::Search) + OutputText(), "one\ntwo");
    QStringList jumps;
    Frame().Hooks().jumpToMessageSource = [&](const QString& line) { jumps << line; };
    Press("F4, Shift+F4");
    EXPECT_EQ(jumps.join('|'), "one\n|two");
}

TEST_F(Window, SpeaksJapanese) {
    qputenv("LC_ALL", "ja_JP.UTF-8");
    Start();
    GetServices().status.SetStatusCaret(1, 2, 3, 0x3042, 0);
    EXPECT_EQ(Find<QLabel>(Frame(), "status.second").text() + Find<QLabel>(Frame(), "status.third").text(),
              "文字： 3042(12354)BIN");
    GetServices().status.SetStatusRect(QRect(QPoint(10, 20), QPoint(10, 20)));
    EXPECT_EQ(Find<QLabel>(Frame(), "status.second").text(), "サイズ：(1, 1)");
    EXPECT_EQ(CErrorMessage::ShowMessage(3), 1);
    ExpectBox("ファイル(a)を開けません。\n詳細：b");
    EXPECT_EQ(CErrorMessage::ShowMessage(13, "a", "b"), 1);
    ExpectBox("テスト実行を終了しますか？", "はい");
    EXPECT_EQ(CErrorMessage::ShowMessage(205), 6);
}

TEST_F(Window, HelpFindsClassesMembersAndWordsOrShowsItsIndex) {
    Start();
    const std::pair<const char*, const char*> pages[] = {{"", "The designer"},
                                                         {"object.FindChild", "FindChild("},
                                                         {"import", "import Tools;"},
                                                         {"fullp", "Fullp(text"},
                                                         {"Button.SetFocus", "SetFocus("},
                                                         {"Title", "Button.Title"},
                                                         {"YESNO", "Yes and No"},
                                                         {"FlexLabel", "Grids"},
                                                         {"Date", "The Ozr language"},
                                                         {"Hash", "new Hash(stream, algorithm)"},
                                                         {"nonsense", "Index"}};
    for (const auto& [keyword, text] : pages) {
        GetServices().help.ShowHelp(keyword);
        EXPECT_TRUE(Find<QTextBrowser>(*FindWindow("help")).toPlainText().contains(text)) << keyword;
    }
    SetTextLanguage(LanguageId::Japanese);
    for (const auto& [keyword, text] : {std::pair{"import", "予約語"}, {"", "拡張機能"}}) {
        GetServices().help.ShowHelp(keyword);
        EXPECT_TRUE(Find<QTextBrowser>(*FindWindow("help")).toPlainText().contains(text)) << keyword;
    }
    auto& page = Find<QTextBrowser>(*FindWindow("help"));
    Q_EMIT page.anchorClicked(QString("debugging.md"));
    const QString english = "../debugging.md#the-link";
    EXPECT_TRUE(page.toHtml().contains(english));
    Q_EMIT page.anchorClicked(english);
    EXPECT_TRUE(page.toPlainText().contains("The link"));
    Q_EMIT page.anchorClicked(QString("language.md"));
    EXPECT_TRUE(page.toPlainText().contains("&, |, &&, ||"));
}

TEST_F(Window, TipsGoOnWhereTheyStopped) {
    Start();
    std::set<QString> tips;
    for (int round = 0; round < 2; ++round) {
        OnNextDialog([&](QWidget& dialog) {
            tips.insert(Find<QLabel>(dialog, "tip.text").text());
            PressButton(dialog, "Next Tip");
            tips.insert(Find<QLabel>(dialog, "tip.text").text());
            PressButton(dialog, "Close");
        });
        Run("help.tip");
    }
    EXPECT_EQ(tips.size(), 4u);
}

} // namespace
