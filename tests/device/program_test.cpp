// The command line, the one instance, and how applications begin and end.
#include "device/program/single_instance.h"
#include "device/root/device_settings.h"
#include "engine/archive/arc_packer.h"
#include "platform/base/files/file_names.h"
#include "tests/device/device_fixture.h"
#include "tests/net/script_host.h"

#include <QComboBox>
#include <fcntl.h>
#include <filesystem>
#include <zlib.h>

#include <csignal>
#include <thread>

namespace {

TEST(CommandLine, TakesValuesAndHidesPasswords) {
    std::string words[] = {"-scaling",     "h2",        "sub/a.ozr", "-FORCEd",
                           "-proxyserver", "-usemous",  "p:8",       "-user",
                           "bob/secret",   "-coredump", "0",         "-unknown"};
    std::vector<char*> pointers;
    for (std::string& word : words) pointers.push_back(word.data());
    const StartOptions options = ParseCommandLine(pointers);
    EXPECT_EQ(options.url, std::filesystem::current_path() / "sub/a.ozr");
    EXPECT_EQ(options.scaling + options.proxy, "h2p:8");
    EXPECT_TRUE(options.forces && options.usesMouse && options.coreDump == 0);
    EXPECT_EQ(words[8], "**********");
    EXPECT_EQ(AbsoluteTarget("FILE:/a/b.ozr"), "/a/b.ozr");
    EXPECT_EQ(AbsoluteTarget("HTTPS://a/b"), "HTTPS://a/b");
}

TEST(SingleInstance, HandsLinesToTheFirstAndTakesOverLeftovers) {
    const plat::TempFolder folder;
    const std::string name = folder.Name() + "/one";
    plat::WriteFile(name + ".sock", "left by one that was killed");
    SingleInstance first(name);
    ASSERT_TRUE(first.ClaimOrSend("raise"));
    EXPECT_FALSE(SingleInstance(name).ClaimOrSend("open /a b")); // before the first one listens
    std::string heard;
    first.Listen([&](const std::string& line) { heard += line + ';'; });
    EXPECT_FALSE(SingleInstance(name).ClaimOrSend("call 7"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return heard == "open /a b;call 7;"; }, 30000)) << heard;
}

TEST(LineWriter, WaitsForNoReader) {
    int ends[2];
    ASSERT_EQ(pipe2(ends, O_CLOEXEC), 0);
    plat::Descriptor reader(ends[0]);
    const plat::Descriptor end(ends[1]);
    constexpr size_t all = 2000;
    size_t kept = 0, dropped = 0;
    {
        LineWriter writer(end.Get(), [](size_t lines) { return "without " + std::to_string(lines); });
        const std::string line(1023, 'x');
        for (size_t i = 0; i < all; i++) writer.Write(line);
        std::jthread late([&] {
            std::string text;
            char piece[4096];
            for (size_t start = 0, stop = 0; kept + dropped < all; start = stop + 1) {
                while ((stop = text.find('\n', start)) == text.npos)
                    text.append(piece, static_cast<size_t>(read(reader.Get(), piece, sizeof piece)));
                text[start] == 'x' ? kept++ : dropped += std::stoul(text.substr(start + 8));
            }
        });
    }
    EXPECT_EQ(kept + dropped, all);
    EXPECT_GE(kept, 1024U);
    const auto before = signal(SIGPIPE, SIG_IGN);
    reader.Close();
    LineWriter(end.Get(), {}).Write("to nobody");
    signal(SIGPIPE, before);
}

TEST(LineWriter, GoesOnWhenAFullDiskHasRoomAgain) {
    const plat::TempFolder folder;
    const std::string log = folder.Name() + "/log";
    const plat::Descriptor stream(open("/dev/full", O_WRONLY | O_CLOEXEC));
    const plat::Descriptor room(open(log.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600));
    LineWriter writer(stream.Get(), [](size_t) { return std::string(); });
    writer.Write("lost");
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    ASSERT_GE(dup2(room.Get(), stream.Get()), 0);
    writer.Write("kept");
    writer.Finish();
    EXPECT_TRUE(plat::ReadFile(log).value().ends_with("kept\n"));
}

TEST_F(DeviceTest, EndsWhenItsStartScriptDeletesTheRoot) {
    EXPECT_EQ(StartSource("//.Delete(); print(1);"), "1");
    EXPECT_EQ(exitCode, 0);
}

TEST_F(DeviceTest, EndsWhenTheDesignerSaysSoWhileTheNextApplicationStarts) {
    StartSource("print(1);");
    device->Context().PostShellMessage(std::make_unique<ShellExit>());
    device->OnLine("open " + Path("start.ozr"));
    Settle();
    EXPECT_EQ(exitCode, 0);
}

TEST_F(DeviceTest, EndsAtAnErrorWithADump) {
    StartSource("Number answer = 4711; function deep() { throw \"bad\"; } deep();");
    EXPECT_EQ(exitCode, 1);
    EXPECT_TRUE(std::exchange(complaints, {}).ends_with(Path("data/yoxbrowser.core")));
    const std::string file = plat::ReadFile(Path("data/yoxbrowser.core")).value();
    ASSERT_EQ(file.substr(0, 8), std::string("CORM\0\0\5\4", 8));
    std::string text(1 << 22, '\0');
    uLongf length = text.size();
    ASSERT_EQ(uncompress(reinterpret_cast<Bytef*>(text.data()), &length,
                         reinterpret_cast<const Bytef*>(file.data()) + 8, file.size() - 8),
              Z_OK);
    text.resize(length);
    for (const char* part : {"Value 4711", "-- vm context", "dump end\n"})
        EXPECT_NE(text.find(part), std::string::npos) << part;

    options.coreDump = 0;
    StartSource("Form f {}\n  throw \"bad\\r\\nnews\";");
    const std::string shown = "bad\r\nnews\r\nline 2: throw \"bad\u00A5r\u00A5nnews\";"; // to a Japanese user
    EXPECT_TRUE(std::exchange(complaints, {}).ends_with(shown));
    Start(Path("missing.ozr"));
    EXPECT_EQ(exitCode, 1);
    EXPECT_TRUE(std::exchange(complaints, {})
                    .ends_with("missing.ozr: OZR 331 Communication error: HTTP 404: Not Found"));
}

TEST_F(DeviceTest, EndsWithoutABoxWhenOnExceptionDoesNotGoOn) {
    const std::string fails = "function OnGo(e) { missing.x = 1; } //.PostEvent(5001, \"go\");";
    EXPECT_EQ(StartSource("function OnException(e) { print(e.code); }" + fails), "108");
    EXPECT_EQ(exitCode, 1);
    EXPECT_EQ(StartSource("function OnException(e) { print(1); return true; }" + fails), "1");
    EXPECT_FALSE(exitCode);
}

TEST_F(DeviceTest, LendsTheErrorHandlerOfTheRootHandler) {
    options.programFolder = Path("program");
    Write("program/settings.v4/default/rootHandler.ozr",
          "function OnException(e) { print(\"lent\"); return true; } function Other() {}");
    const std::string fails = "function OnGo(e) { missing.x = 1; } //.PostEvent(5001, \"go\");";
    EXPECT_EQ(StartSource(fails), "lent");
    EXPECT_EQ(StartSource("function OnException(e) { print(\"own\"); return true; }" + fails), "own");
    for (const char* twice : {"function Other() {}", "function OnException(e) {} function OnException(e) {}"})
        EXPECT_EQ(StartSource(Try(twice)), "OZR 350") << twice;
}

TEST_F(DeviceTest, TakesFromTheMachinesSettingsWhatTheUserHasNotSet) {
    const std::string key = "[Software\\RURUDIZE\\yoxbrowser\\4.0\\Settings\\";
    Start(Write("start.ozr", "")); // writes the defaults
    Write("machine.settings", key + "Cache]\n\"cache\" = 1\n\"limit\" = 1\n\"size\" = 7\n" + key +
                                  "Login]\n\"server\" = \"shop\"\n" + key +
                                  "Bookmark]\n\"http://shop/\" = \"Shop\"\n\"http://b/\" = \"\"\n");
    const auto settings = [this] {
        Start(Path("start.ozr"));
        const DeviceSettings& all = device->Shell().Settings();
        std::string text = std::to_string(all.cacheSize) + ' ' + all.GetServer();
        for (const Bookmark& each : all.GetBookmarks()) text += ' ' + each.title;
        return text;
    };
    EXPECT_EQ(settings(), "7 shop Shop ");
    device->Shell().Settings().AddBookmark("http://shop/", "Mine");
    device->Shell().Settings().cacheSize = 0;
    device->Shell().Settings().SaveCache("");
    EXPECT_EQ(settings(), "0 shop Mine ");
}

TEST_F(DeviceTest, AFirstStartThatWasCutOffBeginsAgain) {
    Write("user.settings", "[Software\\RURUDIZE\\yoxbrowser\\4.0\\Settings\\Cache]\n");
    const std::string script = Write("start.ozr", "");
    for (const char* start : {"first", "second"}) {
        Start(script);
        EXPECT_TRUE(device->Shell().Settings().usesCache) << start;
    }
}

TEST_F(DeviceTest, SaysWhyAnArchiveStartsNothing) {
    const auto pack = [this](const std::string& name, const char* file, const char* text) {
        CArcPacker packer;
        packer.AddFile(file, text, 0);
        EXPECT_TRUE(packer.Pack());
        return Write(name, packer.Image());
    };
    for (const std::string& archive :
         {pack("bare.oza", "menu.ozr", ""), pack("a.oza", "project.xml", "<project/>")}) {
        Start(archive);
        EXPECT_EQ(exitCode, 1);
        EXPECT_NE(std::exchange(complaints, {}).find(archive), std::string::npos);
    }
    EXPECT_EQ(StartSource("//.Get(\"bare.oza\"); print(1);"), "1");
    EXPECT_FALSE(exitCode);
}

TEST_F(DeviceTest, AsksOnlyAnApplicationThatListensWhetherToClose) {
    StartSource("Form f {} function OnClose(e) { print(\"asked\"); }");
    device->Frame().close();
    EXPECT_EQ(Settle(), "asked");
    EXPECT_FALSE(exitCode);
    StartSource("Form f {}");
    device->Frame().close();
    Settle();
    EXPECT_EQ(exitCode, 0);
}

TEST_F(DeviceTest, SavesWhatWasTypedLastWhenItCloses) {
    StartSource(R"(Form f { TextBox t { Width = 80; Height = 20; } }
        function OnClose() { if (//.MessageBox("Save?", "", $YESNO) == YesSelected) print(//.f.t.Value); })");
    plat::TypeText(device->Shell().View(), u"abc");
    answers = {Press(Qt::Key_Return)};
    device->Frame().close();
    EXPECT_EQ(Settle(), "abc");
    StartSource("Form f { TextBox t { } } function OnClose() { print(//.f.t.Value); }");
    for (const auto& [typed, value] : {std::pair(u"a", "a"), {u"b", "ab"}}) { // the entry can go on
        plat::TypeText(device->Shell().View(), typed);
        device->Frame().close();
        EXPECT_EQ(Settle(), value);
    }
}

// Whatever ends the application, and however long its handlers take.
TEST_F(DeviceTest, GivesTheScriptWhatWasTypedLastBeforeItGoes) {
    const std::string next = Write("next.ozr", "print(\"next\"); Form f {}");
    const std::string source = R"(Form f { TextBox t { Width = 80; Height = 20;
        function OnTouch() { PostEvent(new Event(UserEvent, "Store")); }
        function OnStore() { var i; for (i = 0; i < 300000; i++) {} print(Value); } } })";
    const auto closesTwice = [this] { device->Frame().close(), device->Frame().close(); };
    const std::pair<std::function<void()>, const char*> ways[] = {
        {closesTwice, "abc"},
        {[this] { device->OnEndSignal(); }, "abc"},
        {[&] { device->OnLine("open " + next); }, "abc|next"},
        {[&] { device->OnLine("open " + next), device->Frame().close(); }, "abc"}, // the last wish counts
    };
    for (const auto& [leave, printed] : ways) {
        StartSource(source);
        plat::TypeText(device->Shell().View(), u"abc");
        leave();
        EXPECT_EQ(Settle(), printed);
        EXPECT_EQ(exitCode.has_value(), std::string(printed) == "abc");
    }
}

TEST_F(DeviceTest, ClosesBehindTheKeysThatStillWaitAndTheirBoxes) {
    const std::tuple<const char*, const char16_t*, std::deque<Answer>, const char*> cases[] = {
        {"print(Value);", u"1\n2\n3", {}, "1|12|123"},
        {"if (//.MessageBox(\"Keep?\", \"\", $YESNO) == YesSelected) print(Value);",
         u"1\n",
         {Press(Qt::Key_Return)},
         "1"}};
    for (const auto& [handler, keys, itsAnswers, printed] : cases) {
        StartSource("Form f { TextBox t { Width = 80; Height = 20; function OnTouch() { " +
                    std::string(handler) + " } } }");
        answers = itsAnswers;
        plat::ScanText(device->Shell().View(), keys);
        device->Frame().close();
        EXPECT_TRUE(QTest::qWaitFor([this] { return exitCode.has_value(); }, patience));
        EXPECT_EQ(Printed(), printed);
    }
}

TEST_F(DeviceTest, CanBeClosedWhileTheLastEntryIsNeverDone) {
    StartSource("Form f { TextBox t { Width = 80; Height = 20; function OnTouch() { while (true) {} } } }");
    plat::TypeText(device->Shell().View(), u"abc");
    answers = {Agree()};
    const auto isClosed = [this] { return device->Frame().close(), exitCode.has_value(); };
    EXPECT_TRUE(QTest::qWaitFor(isClosed, patience));
}

TEST_F(DeviceTest, LeadsFromTheStartFormToAServerAndBack) {
    Site site({{"/app/menu.ozr", "print(\"in\"); Form f {}"}});
    Start("");
    const std::string address = site.Url("/app/").substr(7);
    plat::TypeText(device->Shell().View(), std::u16string(address.begin(), address.end()));
    plat::PressKey(device->Shell().View(), '\r');
    EXPECT_EQ(AwaitPrint(), "in");
    EXPECT_EQ(Settle() + Run("//.Logout(); print(\"goes on\");"), "");
    const char* listed = "print(//.frmLogin.fxBookmark.RowCount, //.frmLogin.txURL.Value);";
    EXPECT_EQ(Run(listed), "1 " + site.Url("/app/"));
    Start("");
    EXPECT_EQ(Run(listed), "1 " + site.Url("/app/"));
    answers = {Press(Qt::Key_Return)};
    Run("//.frmLogin.DeleteBookmark(0);");
    Start("");
    EXPECT_EQ(Run(listed), "0 ");
}

TEST_F(DeviceTest, RenewsItsStartFormUntilSomebodyChangesIt) {
    Start("");
    const std::string file = Path("data/default/login.ozr"), now = plat::ReadFile(file).value();
    const std::string isNew = "\t\tNoPrefix = $TRUE;\n";
    std::string old = now.substr(0, now.rfind("/*"));
    old.erase(old.find(isNew), isNew.size());
    for (const auto& [found, left] : {std::pair(old, now), std::pair(old + "/**/", old + "/**/")}) {
        Write("data/default/login.ozr", found);
        Start("");
        EXPECT_EQ(plat::ReadFile(file), left);
    }
}

TEST_F(DeviceTest, AsksForAServerWhereNoStartFormCanBeHad) {
    Site site({{"/menu.ozr", "print(\"in\");"}});
    Write("data/default", "no folder");
    answers = {Fill({""}), Press(Qt::Key_Return), Fill({(site.Url("/") + " - a title").c_str()})};
    EXPECT_EQ(Start(""), "in");
    EXPECT_EQ(Run("var all = getBookmark(); print(all[0].url);"), site.Url("/"));
}

TEST_F(DeviceTest, KeepsAServersScriptFromBecomingLocal) {
    const std::string secret = *plat::FileUrl(Write("secret.ozr", "print(\"read\");"));
    const std::string own = *plat::FileUrl(
        Write("data/root/own.ozr", Try("//.Get(\"" + secret + "\")") + "print(getBookmark().length);"));
    std::string marks; // the form would leave out what stands before the address
    for (const char* before : {"", " ", "\\t", "\x81\x40", "f\\ni"})
        marks += "setBookmark(\"" + std::string(before) + own + "\");";
    Site site({{"/menu.ozr", Try("//.Login(\"" + secret + "\")") + Try("Link(\"" + secret + "\")") + marks +
                                 "//.Login(\"" + own + "\");"}});
    EXPECT_EQ(Start(site.Url("/")), "OZR 396|OZR 396|OZR 396|0");
}

TEST_F(DeviceTest, HearsAFingerThatComesBeforeTheLastOneGoes) {
    StartSource("Form keys { Width = 200; Height = 90;\n"
                "Button a { Width = 90; Height = 90; function OnTouch() { print(1); } }\n"
                "Button b { X = 100; Width = 90; Height = 90; function OnTouch() { print(2); } } }");
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    QWidget& view = *device->Frame().centralWidget();
    const QPoint a = view.mapTo(&device->Frame(), QPoint(45, 45)), b = a + QPoint(100, 0);
    auto fingers = QTest::touchEvent(device->Frame().windowHandle(), screen.get(), false);
    fingers.press(0, a).commit();
    fingers.stationary(0).press(1, b).commit();
    fingers.release(0, a).stationary(1).commit();
    fingers.release(1, b).commit();
    EXPECT_EQ(Settle(), "1|2");
}

// It trembles, as real ones do.
TEST_F(DeviceTest, HearsAFingerBesideAThumbThatHasSlid) {
    struct : QObject {
        quint64 time = 0;
        bool eventFilter(QObject*, QEvent* event) override {
            if (auto* touch = dynamic_cast<QTouchEvent*>(event)) touch->setTimestamp(time += 500);
            return false;
        }
    } slowly;
    StartSource("Form keys { Width = 400; Height = 90;\n"
                "Button a { Width = 90; Height = 90; function OnTouch() { print(1); } } }");
    qApp->installEventFilter(&slowly);
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    const QPoint a = device->Frame().centralWidget()->mapTo(&device->Frame(), QPoint(45, 45));
    auto fingers = QTest::touchEvent(device->Frame().windowHandle(), screen.get(), false);
    fingers.press(0, a + QPoint(200, 0)).commit();
    for (const int x : {250, 252, 250, 252, 250}) fingers.move(0, a + QPoint(x, 0)).commit();
    fingers.stationary(0).press(1, a).commit();
    fingers.stationary(0).release(1, a).commit();
    EXPECT_EQ(Settle(), "1");
}

TEST_F(DeviceTest, CountsQuickTapsOnALabel) {
    StartSource("Form keys { Width = 200; Height = 90; Label more { Width = 90; Height = 90;\n"
                "function OnClicked() { print(1); } function OnDoubleClicked() { print(2); } } }");
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    for (const int x : {45, 48, 46}) {
        const QPoint place = device->Frame().centralWidget()->mapTo(&device->Frame(), QPoint(x, 45));
        QTest::touchEvent(device->Frame().windowHandle(), screen.get()).press(0, place);
        QTest::touchEvent(device->Frame().windowHandle(), screen.get()).release(0, place);
        EXPECT_EQ(Settle(), "1") << x;
    }
}

TEST_F(DeviceTest, DrawsOnWhenTheHandComesDown) {
    StartSource("Form paper { Width = 400; Height = 90; UseMouseMove = $LEFTCLICK;\n"
                "function OnClicked(e) { print(e.xPos); } function OnMouseMove(e) { print(e.xPos); } }");
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    auto fingers = QTest::touchEvent(device->Frame().windowHandle(), screen.get(), false);
    const QPoint start = device->Frame().centralWidget()->mapTo(&device->Frame(), QPoint(20, 45));
    fingers.press(0, start).commit();
    fingers.move(0, start + QPoint(50, 0)).commit();
    fingers.stationary(0).press(1, start + QPoint(200, 0)).commit();
    fingers.move(0, start + QPoint(70, 0)).stationary(1).commit();
    EXPECT_EQ(Settle(), "20|70|90");
}

TEST_F(DeviceTest, LeavesATouchPadToItsPointer) {
    StartSource("Form paper { Width = 200; Height = 90; function OnClicked() { print(1); } }");
    const std::unique_ptr<QPointingDevice> pad(QTest::createTouchDevice(
        QInputDevice::DeviceType::TouchPad, QInputDevice::Capability::MouseEmulation));
    QTest::touchEvent(device->Frame().windowHandle(), pad.get()).press(0, QPoint(45, 45));
    EXPECT_EQ(Settle(), "");
}

// The number of rounds can be raised from outside.
TEST_F(DeviceTest, LeavesAnApplicationWhateverItDoes) {
    const TestServer silent([](TestPeer& peer) { peer.WaitForEnd(); });
    const std::string next = Write("next.ozr", "print(\"next\"); Form f {}");
    const std::string states[] = {
        "//.MessageBox(\"open\");",
        "findHttpSession(\"" + silent.Url("/") + "\").get(\"/x\");",
        "while (true) {}",
        "(new ExternalObject(\"T\")).Invoke(\"Hang\");",
        "Dialog d { Form f { Button b {} } } d.SetTimer(0.1); d.f.popupMenu(\"a\");",
    };
    Start(next);
    const int rounds = std::max(qEnvironmentVariableIntValue("YOX_ROUNDS"), 15);
    for (int round = 0; round < rounds; round++) {
        const size_t state = static_cast<size_t>(round) % std::size(states);
        device->Open(Write("busy.ozr", "print(\"busy\"); " + states[state] + " print(\"answered\");"));
        const bool closes = round % 3 == 2;
        if (state == 0) answers = {[](QWidget& box) { box.setProperty("ignored", true); }};
        // From a timer: the box has a loop of its own.
        QTimer user;
        std::string heard;
        user.callOnTimeout([&] {
            const bool isThere = answers.empty() && (state != 4 || QApplication::activePopupWidget());
            if ((heard += Printed()).empty() || !isThere) return;
            user.stop();
            closes ? device->End() : device->OnLine("open " + next);
        });
        user.start(1);
        ASSERT_TRUE(QTest::qWaitFor([&] { return !user.isActive(); }, patience));
        ASSERT_EQ(heard + Settle(), closes ? "busy" : "busynext") << round;
        ASSERT_EQ(exitCode.has_value(), closes);
        if (closes) Start(next);
    }
}

} // namespace
