// Test runs in the real main window, with the real runtime.
#include "designer/debug/debug_room.h"
#include "designer/debug/panes/profile_grid.h"
#include "designer/debug/panes/watch_item.h"
#include "designer/editor/documents/generic_file_doc.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/project_room.h"
#include "engine/archive/arc_packer.h"
#include "platform/base/system/process.h"
#include "platform/ui/window/rhythm.h"
#include "tests/designer/fixture/designer_test.h"
#include "tests/reserved_port.h"

#include <QApplication>
#include <QClipboard>
#include <QDir>
#include <QLineEdit>
#include <QLocalSocket>
#include <QNetworkInterface>
#include <QTcpSocket>
#include <QTest>
#include <fstream>

namespace {

class Running : public DesignerTest {
protected:
    // Opens it as the shop's start script.
    void Begin(const std::string& script) {
        Write("shop/menu.ozr", script);
        StartWithShop();
        Settings().httpPort = serverPort_.Number();
        Root().OpenFileAtLine(Path("shop/menu.ozr"));
    }

    CAppRootNode& Root() { return Get<ProjectRoom>().Root(); }
    CProject& Project() { return *Root().GetActiveProject(); }
    TestRun& TheRun() { return Get<DebugRoom>().Run(); }
    QTreeWidget& Tree(const QString& name) { return Find<QTreeWidget>(Frame(), "watch." + name); }

    void ToggleBreakpoint(int line, const QString& file = "menu.ozr") {
        Root().OpenFileAtLine(Path("shop/" + file), {line});
        Press("F9");
    }

    void AwaitAnswers() {
        ASSERT_TRUE(WaitFor([&] {
            return TheRun().State() == RunState::Paused && !TheRun().AwaitsReplies();
        })) << OutputText().toStdString();
    }
    void AwaitEnd() {
        ASSERT_TRUE(WaitFor([&] { return TheRun().IsIdle(); }));
    }
    void AwaitOutput(const QString& text) {
        ASSERT_TRUE(WaitFor([&] { return OutputText().contains(text); })) << OutputText().toStdString();
    }

    // The line with the arrow, in the active document.
    QString Arrow() {
        auto& document = *qobject_cast<CGenericFileDoc*>(Documents().Active());
        const std::vector<MarkedRange> lines = document.GetMarkerRanges(Marker::Position);
        const QString text = QString::fromStdString(std::string(document.GetText()));
        return lines.empty() ? "" : text.mid(lines[0].start, lines[0].end - lines[0].start).trimmed();
    }
    QString StopAfter(const char* key) { return Press(key), AwaitAnswers(), Arrow(); }

    // "name=value" of the rows that show, with a ">" for each level.
    static QStringList Rows(const QTreeWidgetItem& parent, const QString& level = {}) {
        QStringList rows;
        for (int i = 0; i < parent.childCount(); i++) {
            rows << level + parent.child(i)->text(0) + '=' + parent.child(i)->text(1);
            if (parent.child(i)->isExpanded()) rows << Rows(*parent.child(i), level + '>');
        }
        return rows;
    }
    QStringList Rows(const QString& tree) { return Rows(*Tree(tree).invisibleRootItem()); }
    QTreeWidgetItem& Row(const QString& tree, const QString& text) {
        const auto found = Tree(tree).findItems(text, Qt::MatchStartsWith | Qt::MatchRecursive);
        if (found.isEmpty()) throw std::runtime_error("There is no row " + text.toStdString());
        return *found[0];
    }

    void Watch(const QString& path) {
        QApplication::clipboard()->setText(path);
        Tree("symbols").setFocus();
        Press("Ctrl+V");
        AwaitAnswers();
    }

    // A program that says this of itself, and then does that.
    void UseRuntime(const std::string& version, const std::string& work) {
        Write("runtime", "#!/bin/sh\n[ \"$1\" = --version ] && exec echo " + version + "\n" + work + "\n");
        QFile::setPermissions(Path("runtime"), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        Settings().browserPath = Path("runtime");
        Q_EMIT Settings().Changed();
    }

private:
    const ReservedPort serverPort_;
};

const std::string counting = "Record box { Record inner { Number n = 0; } }\n" // 1
                             "function add(step) {\n"                          // 2
                             "    var sum = box.inner.n + step;\n"             // 3
                             "    box.inner.n = sum;\n"                        // 4
                             "}\n"                                             // 5
                             "var loose = new Record { String tag = \"t\"; };\n"
                             "for (var i = 1; i <= 3; i++)\n" // 7
                             "    add(i * 10);\n"             // 8
                             "print(\"total \" + Str(box.inner.n));\n";

} // namespace

TEST_F(Running, StopsShowsAndGoesOn) {
    Begin(counting);
    ToggleBreakpoint(4);
    EXPECT_EQ(StopAfter("F5"), "box.inner.n = sum;");
    EXPECT_EQ(Rows("stack").filter(QRegularExpression("^>>>\\w+=")),
              (QStringList{">>>step=10", ">>>sum=10"}));
    EXPECT_EQ(Root().Editors().runs->PausedTip("SUM"), "10(Number)");
    EXPECT_FALSE(IsEnabled("run.pause"));
    EXPECT_EQ(StopAfter("F10"), "}");
    EXPECT_EQ(StopAfter("Ctrl+F5"), "box.inner.n = sum;");
    ToggleBreakpoint(4);
    Press("F5");
    AwaitOutput("total 60\n");
    EXPECT_EQ(Arrow(), "");
    EXPECT_FALSE(IsEnabled("run.start"));

    OnNextDialog([](QWidget& box) { // the file has been served
        Press("Return, Tab");       // meant for the text
        Type("yz");
        Press("Backspace, Left");
        Type("1 ");
        Press("Right, Return");
        EXPECT_TRUE(box.isVisible());
        PressButton(box, "Yes");
    });
    plat::SetTestTime(1); // a slow machine makes no pause
    Type("x");
    Settle();
    plat::SetTestTime(0);
    const std::string text(qobject_cast<CGenericFileDoc*>(Documents().Active())->GetText());
    EXPECT_NE(text.find("x\n\t\t1 y\n"), text.npos) << text;
    AwaitEnd();
    EXPECT_EQ(Rows("stack"), QStringList());
    EXPECT_EQ(QDir(GetServices().places.workFolder).entryList({"*.sock"}, QDir::System), QStringList());
}

TEST_F(Running, LeavesWhatIsTypedBehindAPullInThePulledText) {
    Begin(counting);
    Press("F5");
    AwaitOutput("total 60\n");
    // The designer runs it, too, and has to wait.
    const std::string theirs = counting + "var t = _GetTickCount(); while (_GetTickCount() - t < 150) {}\n";
    Write("shop/menu.ozr", theirs);
    OnNextDialog([](QWidget& box) {
        Type("yz");
        PressButton(box, "Yes");
    });
    Type("x");
    Settle();
    AwaitEnd();
    Press("Ctrl+S"); // asks nothing
    EXPECT_EQ(Read("shop/menu.ozr"), "xyz" + theirs);
}

TEST_F(Running, AnUndoBehindAPullLeavesThePulledText) {
    Begin(counting);
    Type("x");
    Press("Backspace, Ctrl+S, F5");
    AwaitOutput("total 60\n");
    Write("shop/menu.ozr", counting + "/* theirs */\n");
    OnNextDialog([](QWidget& box) { PressButton(box, "Yes"); });
    Press("Ctrl+Z");
    Settle();
    AwaitEnd();
    Press("Ctrl+S");
    EXPECT_EQ(Read("shop/menu.ozr"), counting + "/* theirs */\n");
}

TEST_F(Running, WatchedRowsKeepTheirPlacesAndSurviveARestart) {
    Begin(counting);
    ToggleBreakpoint(4);
    StopAfter("F5");
    for (const char* path : {"doomed", "step", "//.box", "0x00000000"}) Watch(path);
    for (const char* name : {"step", "//.box", "inner"})
        Row("symbols", name).setExpanded(true), AwaitAnswers();
    Row("symbols", "inner").child(Row("symbols", "inner").childCount() - 1)->setExpanded(true);

    // The first row goes while the answers for all are on their way.
    const auto deleting = QObject::connect(&TheRun(), &TestRun::Replied, &Frame(), [&](int code) {
        if (code != DebugNotification::StackList) return;
        Tree("symbols").setCurrentItem(&Row("symbols", "doomed"));
        Press("Del");
    });
    StopAfter("F5");
    QObject::disconnect(deleting);
    EXPECT_EQ(Rows("symbols").filter(QRegularExpression("^[^>]|Value=[^0]")),
              (QStringList{"step=[ Number ]", ">Value=20", "//.box=[ Record ]", ">>>Value=10",
                           "0x00000000=No such object"}));

    Root().OpenFileAtLine(Path("shop/scripts/prices.ozr"));
    const Document* active = Documents().Active();
    Tree("symbols").setFocus();
    Press("Shift+F5");
    AwaitEnd();
    EXPECT_EQ(Documents().Active(), active); // although the focus had to leave the watch pane
    Quit();
    Start();
    EXPECT_EQ(Rows("symbols"), (QStringList{"step=?", "//.box=?"}));
}

TEST_F(Running, UnnamedObjectsOpenAndFramesLeadToTheirLines) {
    Begin(counting);
    ToggleBreakpoint(3);
    StopAfter("F5");
    Row("objects", "Unnamed").setExpanded(true);
    const auto records = [&] {
        return Tree("objects").findItems("(Record)", Qt::MatchEndsWith | Qt::MatchRecursive);
    };
    ASSERT_TRUE(WaitFor([&] { return records().size() == 1; }));
    records()[0]->setExpanded(true);
    ASSERT_TRUE(WaitFor([&] { return Rows("objects").contains(">>tag="); }));
    StopAfter("F10");
    EXPECT_TRUE(WaitFor([&] { return Rows("objects").contains(">>tag="); })); // still open
    Tree("objects").setCurrentItem(records()[0]);
    Tree("objects").setFocus();
    Run("watch.class");
    EXPECT_TRUE(WaitFor([] { return FindWindow("classList"); }));
    FindWindow("classList")->close();
    Q_EMIT Tree("objects").itemActivated(records()[0], 0);
    EXPECT_TRUE(Arrow().startsWith("var loose"));

    Frame().activateWindow();
    Tree("objects").setFocus();
    Settle();
    Run("watch.find");
    ASSERT_TRUE(WaitFor([&] {
        return QApplication::activeWindow() == FindWindow("objectFind") &&
               !Tree("objects").findItems("inner", Qt::MatchRecursive).isEmpty();
    }));
    Type("INN");
    Press("Return");
    EXPECT_EQ(Tree("objects").currentItem()->text(0), "inner");
    ExpectBox("was not found");
    Press("Return");
    Type("add");
    EXPECT_EQ(Find<QLineEdit>(*FindWindow("objectFind"), "objectFind.text").text(), "add");

    Q_EMIT Tree("stack").itemActivated(Row("stack", "add.").parent(), 0);
    EXPECT_EQ(Arrow(), "add(i * 10);");
    EXPECT_EQ(Root().Editors().runs->PausedTip("i"), "1(Number)");
    EXPECT_EQ(Root().Editors().runs->PausedTip("step"), "");
}

TEST_F(Running, AnErrorInALoadedScriptShowsItsTextAndItsLine) {
    Write("shop/scripts/prices.ozr", "var a = 1;\nvar = 2;\nvar c;\n");
    Begin("var length = \"text\".length;\n//.Get(\"scripts/prices.ozr\");\n");
    EXPECT_EQ(StopAfter("F5"), "var = 2;");
    EXPECT_FALSE(IsEnabled("run.stepOver"));
    Press("Shift+F5");
    AwaitEnd();
    EXPECT_FALSE(OutputText().contains("still in use")) << OutputText().toStdString();
    Root().OpenFileAtLine(Path("shop/menu.ozr"));
    Frame().Hooks().jumpToMessageSource(OutputText().split('\n').filter("prices.ozr[").value(0));
    EXPECT_EQ(Arrow(), "var = 2;");
}

TEST_F(Running, ADeviceRunsTwiceAndSendsItsProfile) {
    Begin(counting);
    Settings().useRemoteDebugging = true;
    const ReservedPort debugPort;
    Settings().debugPort = debugPort.Number();
    Q_EMIT Settings().Changed();
    Run("run.profile");
    ToggleBreakpoint(9);
    for (int round = 0; round < 2; round++) {
        EXPECT_FALSE(IsEnabled("run.start"));
        ExpectBox("Connected");
        const auto device =
            plat::Process::Start(Settings().browserPath.toStdString(),
                                 {"-debugHost", "127.0.0.1:" + std::to_string(Settings().debugPort)});
        ASSERT_TRUE(WaitFor([&] { return IsEnabled("run.start"); }));
        Frame().activateWindow();
        Run("run.start");
        AwaitAnswers();
        EXPECT_TRUE(Arrow().startsWith("print"));
        ExpectBox("was lost");
        Run("run.stop");
        AwaitEnd();
        EXPECT_EQ(device->WaitForExit(std::chrono::seconds(60)), 0);
        auto& grid = *dynamic_cast<CProfileGrid*>(&Find(Frame(), "profiling"));
        EXPECT_GT(grid.RowCount(), 0);
    }
    ChooseFile(Path("out.txt"));
    Run("profiling.export");
    EXPECT_TRUE(Read("out.txt").starts_with("Function or method\tCalls\tTime (ms)\n"));
    EXPECT_EQ(QString::fromStdString(Read("out.txt")).count("add\t3\t"), 1) << Read("out.txt");
}

TEST_F(Running, ATypedLetterLetsNoStrangerIn) {
    const QList<QHostAddress> addresses = QNetworkInterface::allAddresses();
    const auto outer = std::ranges::find_if(addresses, [](const QHostAddress& each) {
        return each.protocol() == QAbstractSocket::IPv4Protocol && !each.isLoopback();
    });
    if (outer == addresses.end()) GTEST_SKIP() << "This machine is in no network.";
    Begin("");
    const ReservedPort debugPort;
    Settings().useRemoteDebugging = true;
    Settings().debugPort = debugPort.Number();
    Q_EMIT Settings().Changed();
    OnNextDialog([](QWidget& box) {
        QTest::keyClick(&box, Qt::Key_Y);
        for (const auto* button : box.findChildren<QAbstractButton*>()) EXPECT_FALSE(button->isDown());
        PressButton(box, "No");
    });
    QTcpSocket stranger;
    stranger.connectToHost(*outer, static_cast<quint16>(Settings().debugPort));
    stranger.write(QByteArray::fromStdString(EncodeWord(0x11) + EncodeWord(1)));
    ASSERT_TRUE(stranger.waitForConnected());
    EXPECT_TRUE(WaitFor([&] { return stranger.state() == QAbstractSocket::UnconnectedState; }));
    EXPECT_FALSE(IsEnabled("run.start"));
}

TEST_F(Running, ADeviceComesAndGoesWithoutTouchingWhatIsTyped) {
    Begin("");
    Type("1");
    for (const auto code : {DebugNotification::Connected, DebugNotification::Disconnected}) {
        OnNextDialog([](QWidget& box) {
            Type("25 ");
            EXPECT_TRUE(box.isVisible());
            PressButton(box, "OK");
        });
        TheRun().OnNotification({code});
        Settle();
    }
    OnNextDialog([](QWidget& box) {
        QTest::qSleep(450);
        Type(" "); // the author answers
        EXPECT_FALSE(box.isVisible());
        box.close();
    });
    TheRun().OnNotification({DebugNotification::Connected});
    Settle();
    EXPECT_EQ(qobject_cast<CGenericFileDoc*>(Documents().Active())->GetText(), "125 25 ");
}

TEST_F(Running, ADeviceOfTheWrongKindGivesOneMessage) {
    Begin("");
    OnNextDialog([&](QWidget& box) {
        TheRun().OnNotification({DebugNotification::Disconnected});
        PressButton(box, "OK");
    });
    TheRun().OnNotification({DebugNotification::WrongTarget});
}

TEST_F(Running, ARuntimeThatIsMissingWrongOrDeafLeavesNoRun) {
    Begin("");
    Settings().browserPath = Path("missing");
    Q_EMIT Settings().Changed();
    ExpectBox("could not be started");
    Run("run.start");
    EXPECT_TRUE(TheRun().IsIdle());

    UseRuntime("Tessaline 1,0", "");
    ExpectBox("not supported");
    Run("run.start");
    EXPECT_TRUE(TheRun().IsIdle());

    UseRuntime("yoxbrowser 5,1,0,0", "exec sleep 100");
    Run("run.start");
    Run("run.stop");
    AwaitEnd();
}

TEST_F(Running, SaysBeforehandThatTheStartFileIsMissing) {
    Begin("");
    Project().Settings().useStartupScript = true;
    Project().Settings().startupScript = "forms/";
    ExpectBox("begins with forms/menu.ozr");
    Run("run.start");
    EXPECT_TRUE(TheRun().IsIdle());
}

TEST_F(Running, AVariableThatHoldsNothingSaysSo) {
    Begin("var none = null;\nvar unset = 1;\n");
    ToggleBreakpoint(2);
    StopAfter("F5");
    EXPECT_EQ(Root().Editors().runs->PausedTip("none"), "null");
    for (const char* name : {"none", "unset"}) Watch(name);
    EXPECT_EQ(Rows("symbols"), (QStringList{"none=null", "unset=undefined"}));
}

TEST_F(Running, TellsWhyARuntimeDidNotStart) {
    Begin("");
    UseRuntime("Other 3,0,0,0", "echo no libshop.so >&2; exit 127");
    Run("run.start");
    AwaitEnd();
    EXPECT_TRUE(OutputText().contains("runtime ended before it had reported to the designer.\nno libshop.so\n"
                                      "*** Ended with code 127"))
        << OutputText().toStdString();
}

TEST_F(Running, AnOlderRuntimeListsTreesAndProperties) {
    Begin("");
    UseRuntime("Other 3,0,0,0", "exec sleep 100");
    Run("run.start");
    QLocalSocket runtime;
    runtime.connectToServer(GetServices().places.workFolder + "/yoxdesigner.sock");
    const auto tell = [&](int code, const std::string& body) {
        runtime.write(
            QByteArray::fromStdString(DebugNotification{code, "<ozrdebug>" + body + "</ozrdebug>"}.Encode()));
    };
    const auto asked = [&] {
        EXPECT_TRUE(WaitFor([&] { return runtime.bytesAvailable() >= qint64{DebugCommand::size}; }));
        return DebugCommand::Decode(
            runtime.read(DebugCommand::size).leftJustified(DebugCommand::size, 0).toStdString());
    };
    tell(0, R"(<vm status="4"/>)");
    tell(0, R"(<vm status="1"/>)");
    EXPECT_EQ(asked(), (DebugCommand{.code = 7, .value1 = 1}));
    EXPECT_EQ(asked().code, 10);
    tell(
        1,
        R"(<nodelist><node name="root"><node name="SYS"><node name="x"/></node><node name="あ"/></node></nodelist>)");
    tell(6, "<stacklist/>");
    EXPECT_EQ(asked().code, 8);
    EXPECT_EQ(Rows("objects"), (QStringList{"//=", ">SYS=", ">あ="}));
    EXPECT_TRUE(IsEnabled("run.stepInto"));
    EXPECT_FALSE(IsEnabled("run.stepOver"));

    Tree("objects").setCurrentItem(&Row("objects", "あ"));
    EXPECT_EQ(asked(), (DebugCommand{.code = 8, .text = "//.\x82\xa0"}));
    tell(2, R"(<propertylist><property name="b" value="2"/><property name="a" value="1"/></propertylist>)");
    EXPECT_TRUE(WaitFor([&] { return Rows("properties") == QStringList{"a=1", "b=2"}; }));

    ExpectBox("cannot be read");
    tell(6, "<stacklist>");
    EXPECT_EQ(asked().code, DebugCommand::Terminate);
    AwaitEnd();
}

TEST_F(Running, TheWatchHoldsAboutAThousandRows) {
    Begin(counting);
    ToggleBreakpoint(4);
    StopAfter("F5");
    Watch("step");
    const int rowsOfOne = 1 + Tree("symbols").topLevelItem(0)->childCount();
    while (Tree("symbols").topLevelItemCount() * rowsOfOne <= 1024) Watch("step");
    const int count = Tree("symbols").topLevelItemCount();
    ExpectBox("Too many");
    Watch("sum");
    Tree("symbols").expandAll();
    StopAfter("F5");
    EXPECT_EQ(Rows("symbols").count(">Value=20"), count);
    EXPECT_EQ(Tree("symbols").topLevelItemCount(), count);
}

TEST_F(Running, StopsInTheConstructorOfAnImportedPackage) {
    Write("shop/scripts/prices.ozr", "package prices {\n"
                                     "  class Tag extends Object {\n"
                                     "    function Tag(yen) {\n"
                                     "      print(yen);\n"
                                     "    }\n"
                                     "  }\n"
                                     "}\n");
    Begin("import \"scripts/prices.ozr\";\nvar tag = new Tag(5);\n");
    Project().SetCompatibleVersion(0x4124, false);
    ToggleBreakpoint(4, "scripts/prices.ozr");
    Root().OpenFileAtLine(Path("shop/menu.ozr"));
    EXPECT_EQ(StopAfter("F5"), "print(yen);");
    TheRun().GetActiveDebugLink().RequestClassInfo("Tag", {10, 10});
    ASSERT_TRUE(WaitFor([] { return FindWindow("classList"); }));
    auto& classes = Find<QTreeWidget>(*FindWindow("classList"));
    EXPECT_EQ(Rows(*classes.invisibleRootItem()), (QStringList{"Tag=", ">Object="}));
    Q_EMIT classes.itemActivated(classes.topLevelItem(0), 0);
    EXPECT_EQ(Arrow(), "class Tag extends Object {");
}

TEST_F(Running, AMessageLeadsIntoAnArchiveOrToAnyFile) {
    CArcPacker packer;
    packer.AddFile("in/a.ozr", "first;\nsecond;\n", 0x21 << 16);
    ASSERT_TRUE(packer.Pack());
    Write("shop/lib.oza", packer.Image());
    Write("old (2)/notes.txt", "one\ntwo\nthree\n");
    Begin("");
    ASSERT_TRUE(Project().AddFile(Path("shop/lib.oza")));
    const auto jump = [&](const QString& line) { return Frame().Hooks().jumpToMessageSource(line), Arrow(); };
    EXPECT_EQ(jump(Project().GetPreviewUrl() + "lib.oza/in/a.ozr(2): text"), "second;");
    EXPECT_EQ(jump(Path("old (2)/notes.txt") + "(3): f(x): text"), "three");
    EXPECT_EQ(jump("file://" + Path("old (2)/notes.txt") + "{3}: "), "one");
    EXPECT_EQ(jump("file://" + Path("old (2)/notes.txt") + "{4}: "), "two");
    EXPECT_EQ(jump("ftp://host/notes.txt(1): "), "two");
    Write("é/notes.txt", "four\n");
    EXPECT_EQ(jump("file://" + Path("％c3％a9/notes.txt") + "(1): "), "four");
    EXPECT_EQ(Documents().Documents().size(), 4u);
}

TEST_F(Running, LogsEventsAndShowsWhatAServerAnswered) {
    Write("shop/readme.txt", "\xEF\xBB\xBF" + std::string(1020, 'a') + "あ");
    Begin("var session = getHttpSession();\n"
          "var answer = session.get(\"/Shop_0/readme.txt\");\n"
          "//.PostEvent(5001, \"Ping\");\n");
    ToggleBreakpoint(3);
    StopAfter("F5");
    Watch("answer");
    EXPECT_TRUE(Row("symbols", "body").text(1).endsWith(QString(1020, 'a'))); // not half a character
    EXPECT_EQ(Root().Editors().runs->PausedTip("answer"), "(...)(httpResponse)");
    Press("F12, F5");
    AwaitOutput("Event root(Ping)\n");
}

TEST_F(Running, StopsInAScriptOfAnOutsideServer) {
    QTcpServer outside;
    outside.listen(QHostAddress::LocalHost);
    QObject::connect(&outside, &QTcpServer::newConnection, [&] {
        QTcpSocket* client = outside.nextPendingConnection();
        const QByteArray script = "\xEF\xBB\xBF"
                                  "function far(n) {\n  print(n);\n  return n;\n}\n";
        client->write("HTTP/1.1 200 OK\r\nContent-Type: text/plain\r\nConnection: close\r\nContent-Length: " +
                      QByteArray::number(script.size()) + "\r\n\r\n" + script);
    });
    Begin("//.Get(\"http://127.0.0.1:" + std::to_string(outside.serverPort()) +
          "/far.ozr\");\nfar(1);\nfar(2);\n");
    Settings().useIEProxy = false;
    ToggleBreakpoint(2);
    StopAfter("F5");
    EXPECT_EQ(StopAfter("F11"), "print(n);");
    Press("Down, F9");
    EXPECT_EQ(StopAfter("F5"), "return n;");
    EXPECT_EQ(StopAfter("F5"), "return n;");
    EXPECT_EQ(Root().Editors().runs->PausedTip("n"), "2(Number)");
}

TEST_F(Running, AServedFileThatChangedOnDiskIsReadAtTheEnd) {
    Begin("var a = 1;\n");
    ToggleBreakpoint(1);
    StopAfter("F5");
    Write("shop/menu.ozr", "var b = 2;\n");
    Press("Shift+F5");
    AwaitEnd();
    EXPECT_EQ(qobject_cast<CGenericFileDoc*>(Documents().Active())->GetText(), "var b = 2;\n");
}

TEST_F(Running, GetsWhatAToolHasWrittenIntoAnOpenFile) {
    Begin("var version = 1;\n");
    Write("stamped", "var version = 2;\n");
    const USERTOOL stamp{"Stamp", "/bin/cp", Path("stamped") + ' ' + Path("shop/menu.ozr"), "", true};
    Settings().userTools = {stamp, {"Other", "/bin/rm", Path("shop/menu.ozr"), "", true}};
    Project().Settings().preTestTools = {{1, "Stamp", "/bin/cp"}}; // it was the second when it was chosen
    ProjectConsent(Project().Folder()).Give();
    ToggleBreakpoint(1);
    EXPECT_EQ(StopAfter("F5"), "var version = 2;");
}

TEST_F(Running, OneTypesOnAndRunsAnewWhileARunEnds) {
    Begin("var a = 1;\n");
    ToggleBreakpoint(1);
    StopAfter("F5");
    Press("Ctrl+Home");
    ExpectBox("End the test run?", "Yes");
    Type(" ");
    const auto state = TheRun().State(); // a busy machine may have ended it by now
    EXPECT_TRUE(state == RunState::Ending || state == RunState::Idle);
    Frame().activateWindow(); // as the desktop does
    Type(" ");
    EXPECT_EQ(qobject_cast<CGenericFileDoc*>(Documents().Active())->GetText(), "  var a = 1;\n");
    EXPECT_EQ(StopAfter("F5"), "var a = 1;");
}

TEST_F(Running, RunsFromAFileWithAJapaneseName) {
    Write("shop/表 示/画面.ozr", "var a = 1;\nprint(a);\n");
    Begin("");
    Project().SetName("お茶 é屋");
    ASSERT_TRUE(Project().AddFile(Path("shop/表 示/画面.ozr")));
    ToggleBreakpoint(2, "表 示/画面.ozr");
    EXPECT_EQ(StopAfter("Ctrl+F5"), "print(a);");
}

TEST_F(Running, RunsTheFileInFrontAndNoneThatLooksLikeIt) {
    Write("shop/e.ozr", "var a = 1;\nprint(a);\n");
    Write("shop/é.ozr", "var a = 1;\nprint(a + 1);\n");
    Begin("");
    for (const char* name : {"e.ozr", "é.ozr"}) ASSERT_TRUE(Project().AddFile(Path(QString("shop/") + name)));
    ToggleBreakpoint(2, "é.ozr");
    EXPECT_EQ(StopAfter("Ctrl+F5"), "print(a + 1);");
    Press("Shift+F5");
    AwaitEnd();
    Project().Settings().useStartupScript = true;
    Project().Settings().startupScript = "é.ozr";
    EXPECT_EQ(StopAfter("F5"), "print(a + 1);");
}

TEST_F(Running, GetsTheListedFileOfTwoThatDifferInLetterCase) {
    Write("shop/PART.ozr", "Record part {\n}\n");
    Begin("import \"part.ozr\";\nprint(1);\n");
    ASSERT_TRUE(Project().AddFile(Path("shop/PART.ozr")));
    std::ofstream(Path("shop/part.ozr").toStdString()) << "Number other;";
    ToggleBreakpoint(2);
    EXPECT_EQ(StopAfter("F5"), "print(1);");
}

TEST_F(Running, ImportsTheScriptThatTheSettingsName) {
    Write("shop/部品/kit.ozr", "Record kit { Number N = 7; }\n");
    Begin("var a = kit.N;\nprint(a);\n");
    ASSERT_TRUE(Project().AddFile(Path("shop/部品/kit.ozr")));
    Project().Settings().importScript = "部品/kit.ozr";
    ToggleBreakpoint(2);
    StopAfter("F5");
    EXPECT_EQ(Root().Editors().runs->PausedTip("a"), "7(Number)");
}

TEST_F(Running, RunsAProjectWhoseUrlIsAnArchive) {
    Begin("//.Get(\"forms/till.ozr\");\nprint(//.till.amount);\n");
    Project().Settings().targetServerUrl = "http://shop.invalid/app/shop.oza";
    ProjectConsent(Project().Folder()).Give();
    Project().Settings().startupScript = "menu.ozr";
    ToggleBreakpoint(2);
    EXPECT_EQ(StopAfter("F5"), "print(//.till.amount);");
}
