// What a run needs besides its windows: versions, arguments, replies, and the two links.
#include "designer/base/texts/texts.h"
#include "designer/debug/link/debug_reply.h"
#include "designer/debug/link/local_debug_link.h"
#include "designer/debug/link/message_source.h"
#include "designer/debug/link/remote_debug_link.h"
#include "designer/debug/link/run_arguments.h"
#include "designer/debug/link/runtime_program.h"
#include "designer/debug/traffic/log_grid.h"
#include "designer/project/model/project_settings.h"
#include "tests/designer/fixture/designer_test.h"

#include <QDir>
#include <QProcess>
#include <QTest>
#include <unistd.h>

namespace {

RunPlan PlanFor(const ProjectSettings& project, const QString& version = "5,1,0,0") {
    return {project, "http://h/P/", "a.ozr", version, "/work", 8889, 50};
}

class RemoteLink : public testing::Test {
protected:
    RemoteLink() {
        link.mayConnect = [this](const NetworkPeer&) { return questions++, allows; };
        QObject::connect(&link, &DebugLink::Notified,
                         [this](const DebugNotification& each) { heard.push_back(each.code); });
        EXPECT_TRUE(link.Open(0));
    }

    static bool WaitFor(const std::function<bool()>& condition) { return QTest::qWaitFor(condition, 60'000); }

    // It sends all that, and stays until the link ends the connection or the code has been heard.
    std::string Visit(const std::string& bytes, int code = -1) {
        QTcpSocket device;
        device.connectToHost(QHostAddress::LocalHost, static_cast<quint16>(link.Port()));
        device.write(QByteArray::fromStdString(bytes));
        EXPECT_TRUE(WaitFor([&] {
            return device.state() == QAbstractSocket::UnconnectedState ||
                   (!heard.empty() && heard.back() == code && device.bytesAvailable() >= 8);
        }));
        const std::string answer = device.readAll().toStdString();
        device.close();
        EXPECT_TRUE(WaitFor([&] { return !link.IsRunning(); }));
        return answer;
    }

    const std::string handshake = EncodeWord(0x11) + EncodeWord(1);
    bool allows = true;
    int questions = 0;
    std::vector<int> heard;
    RemoteDebugLink link;
};

} // namespace

TEST(RuntimeVersions, ComeFromTheProductAndGiveTheLevel) {
    const std::tuple<const char*, const char*, int> cases[] = {// and the newest command
                                                               {"yoxbrowser 5,1,0,0", "5,1,0,0", 16},
                                                               {"yoxbrowser 4, 6, 14, 0", "4,1,0,0", 15},
                                                               {"Marrowick 2, 0, 3, 0", "5,1,0,0", 16},
                                                               {"Marrowick 1,9,0,0", "5,0,0,0", 15},
                                                               {"Tessaline 1", "5,1,0,0", 16},
                                                               {"Other 3, 2, 0, 1", "3,2,0,1", 12},
                                                               {"Other 3,0,0,0", "3,0,0,0", 10},
                                                               {"Other 10,0,0,0", "10,0,0,0", 16},
                                                               {"", "", 0}};
    for (const auto& [line, version, newest] : cases) {
        EXPECT_EQ(ProgramVersionOfLine(line).text, version);
        LocalDebugLink link;
        link.SetRuntimeVersion(version);
        EXPECT_EQ(link.Supports(newest), newest > 0) << line;
        EXPECT_FALSE(link.Supports(newest + 1)) << line;
    }
}

TEST(RunArguments, NameAllThatTheProjectAsksFor) {
    ProjectSettings project;
    QStringList warnings;
    EXPECT_EQ(
        LocalArguments(PlanFor(project), warnings).join(' '),
        "-designer 4.1.0.0 -debugId yoxdesigner -debugWnd 0 -proxy localhost:8889 -debugTemp /work -http11 "
        "-stack 51 -product YBQ -compatible 4.5.2.0 -seclevel 2 http://h/P/a.ozr");

    project.references = {{"unused.oza", false, true}, {"lib/a b.oza", true, true}};
    project.compatibleVersion = 0x4122;
    project.fontScale = 1.5;
    project.useProfile = project.profile.changeable = true;
    project.profile.standardFont = "A \"B\"";
    RunPlan plan = PlanFor(project);
    plan.profile = 2, plan.maxCallStack = 0, plan.startFile = "a?x=1";
    EXPECT_EQ(LocalArguments(plan, warnings).mid(11).join('|'),
              "-I|http://h/P/lib/a "
              "b.oza|-profile|2|-stack|0|-product|YBVS|-compatible|1.2.2.0|-scaling|h1.0,v1.0,f1.5|"
              "-vwidth|64|-vheight|64|-hwidth|64|-hheight|64|-barheight|26|-showmenu|15|-ostype|0|-dirchange|"
              "-stdfont|A \"B\"|-fixedfont|Courier New|-seclevel|2|http://h/P/a?x=1");
    EXPECT_EQ(
        RemoteStartUrl(plan, warnings),
        "http://h/P/"
        "a?x=1&debugEventLog=false&proxyport=8889&import1=http%3A%2F%2Fh%2FP%2Flib%2Fa%20b.oza&profile=2"
        "&stack=0&product=YBVS&apiVersion=16&version=1.2.2&compatibleMode=0&horzScale=1.0&vertScale=1.0"
        "&fontScale=1.5&seclevel=2");
    EXPECT_TRUE(warnings.isEmpty());

    project.profile.standardFont = "-debugHost";
    EXPECT_FALSE(LocalArguments(plan, warnings).join('|').contains("-debugHost"));

    plan.importScript = "kit.ozr";
    EXPECT_TRUE(LocalArguments(plan, warnings).join(' ').contains("b.oza -I http://h/P/kit.ozr "));
    plan.importScript.clear();

    plan.stranger = "0a1b";
    EXPECT_TRUE(LocalArguments(plan, warnings).join(' ').contains(" -ofStranger 0a1b "));
    EXPECT_TRUE(
        RemoteStartUrl(plan, warnings).contains("debugEventLog=false&proxyport=8889&ofStranger=0a1b&"));
    plan.stranger.clear();

    plan.startFile = QString(60, 'x');
    EXPECT_TRUE(RemoteStartUrl(plan, warnings).endsWith("&vertScale=1.0"));
    EXPECT_EQ(warnings, QStringList{Tr("run.leftOut", QString("fontScale, seclevel"))});

    plan.runtimeVersion = "3,2,0,0";
    warnings.clear();
    EXPECT_EQ(LocalArguments(plan, warnings).at(11), "-product");
    EXPECT_EQ(warnings.size(), 3);
}

TEST(RunArguments, SayWhatTheDesignerCannotStandInFor) {
    const plat::TempFolder folder;
    const QString place = QString::fromStdString(folder.Name());
    ASSERT_TRUE(QDir(place).mkpath("hömé"));
    // The URL, the start script, what the runtime gets, and what the output names.
    const std::tuple<QString, QString, QString, QString> cases[] = {
        {"http://h/％c3％a9/", "a.ozr", "http://h/％c3％a9/a.ozr", ""},
        {"https://h/％c3％a9/", "a.ozr", "https://h/％c3％a9/a.ozr", "https://h/é/"},
        {place + "/h％c3％b6m％c3％a9/", "％c3％a9.ozr", place + "/hömé/é.ozr", place + "/hömé/"},
        {"file://" + place + "/h％c3％b6m％c3％a9/", "100%25.ozr?x=1",
         "file://" + place + "/h%C3%B6m%C3%A9/100%25.ozr?x=1", "file://" + place + "/hömé/"},
        {"file://" + place + "/h%C3%B6m%C3%A9/", "a.ozr", "file://" + place + "/h%C3%B6m%C3%A9/a.ozr",
         "file://" + place + "/h%C3%B6m%C3%A9/"}};
    for (const auto& [url, script, argument, named] : cases) {
        ProjectSettings project;
        RunPlan plan = PlanFor(project);
        plan.previewUrl = url, plan.startFile = script;
        QStringList warnings, remoteWarnings;
        EXPECT_EQ(LocalArguments(plan, warnings).last(), argument);
        EXPECT_EQ(warnings, named.isEmpty() ? QStringList() : QStringList{Tr("run.otherFiles", named)});
        RemoteStartUrl(plan, remoteWarnings);
        EXPECT_EQ(remoteWarnings, warnings);
    }
}

TEST(MessageSources, AreTheFirstBracketWithOnlyANumber) {
    const std::pair<const char*, const char*> cases[] = {
        {"http://h/a.ozr(12): text", "http://h/a.ozr line 12"},
        {"/old (2)/a.ozr [345]: f(x): g(3): y", "/old (2)/a.ozr byte 345"},
        {"a.ozr{7}: ", "a.ozr unit 7"},
        {"f(x): a[1] (2):", ""},
        {"a(1]: ", ""}};
    for (const auto& [line, expected] : cases) {
        const auto source = SourceOfMessage(line);
        const char* kind = !source                        ? ""
                           : source->position.isLine      ? " line "
                           : source->position.countsUtf16 ? " unit "
                                                          : " byte ";
        EXPECT_EQ(source ? source->url + kind + QString::number(source->position.number) : "", expected);
    }
}

TEST(AccessLogs, KeepTheirRowsWhenOldBodiesNeedTheRoom) {
    AccessLogModel model;
    model.room = 100;
    const auto afterNext = [&](const char* url, size_t sent, size_t received) {
        const auto log = std::make_shared<CAccessLog>();
        log->id = url;
        log->request.url.Parse(url);
        log->request.body.assign(sent, 'x');
        log->answer.status = 200;
        log->answer.body.assign(received, 'x');
        model.Add(log);
        EXPECT_TRUE(QTest::qWaitFor([&] { return model.rowCount() == std::ssize(model.Logs()); }));
        QString left; // of what was sent, and of the answer
        for (const auto& each : model.Logs())
            left += QString("%1+%2 ").arg(each->request.body.size()).arg(each->answer.body.size());
        return left;
    };
    EXPECT_EQ(afterNext("http://h/a.ozr", 0, 60), "0+60 ");
    EXPECT_EQ(afterNext("http://h/data", 30, 40), "0+60 30+0 ");
    EXPECT_EQ(afterNext("http://h/more", 40, 0), "0+0 30+0 40+0 ");
    EXPECT_EQ(afterNext("http://h/more", 50, 0), "0+0 0+0 40+0 50+0 ");
    const auto status = [&](int row) { return model.index(row, 2).data().toString(); };
    EXPECT_EQ(status(0), "200 : OK " + Tr("traffic.dropped"));
    EXPECT_EQ(status(2), "200 : OK");
    EXPECT_TRUE(model.Logs()[1]->isSentDropped && !model.Logs()[0]->isSentDropped);
}

TEST(DebugReplies, KeepEveryFrameOfADeepStack) {
    const QByteArray frames =
        QByteArray("<stack><var/>").repeated(5000) + QByteArray("</stack>").repeated(5000);
    const auto reply = ReadDebugReply(("<ozrdebug>" + frames + "</ozrdebug>").toStdString());
    ASSERT_TRUE(reply);
    const ReplyNode* frame = &*reply;
    int above = 0;
    for (; frame->children.size() <= 2; above++) frame = &frame->children.back();
    EXPECT_EQ(above + frame->children.size() - 1, 5000u);
    EXPECT_EQ(frame->children.back().children.size(), 1u);
    EXPECT_FALSE(ReadDebugReply("<ozrdebug><a></ozrdebug>"));
}

TEST_F(RemoteLink, ABadPeerCostsOnlyItsConnection) {
    Visit(EncodeWord(0x11) + EncodeWord(2));
    EXPECT_EQ(heard, std::vector<int>{});
    Visit(handshake + std::string(20, '\xEE'));
    Visit(handshake + DebugNotification{3}.Encode());
    EXPECT_EQ(std::exchange(heard, {}), (std::vector{12, 13, 12, 13}));
    const std::string cut = DebugNotification{4, "never whole"}.Encode().substr(0, 12);
    EXPECT_EQ(Visit(handshake + DebugNotification{5}.Encode() + cut, 5),
              EncodeWord(0x4F5A5255) + EncodeWord(1));
    EXPECT_EQ(heard, (std::vector{12, 5, 13}));
    EXPECT_EQ(questions, 1);
}

TEST_F(RemoteLink, SilentPeersMakeWayForARuntime) {
    QTcpSocket silent[3];
    for (QTcpSocket& each : silent) {
        each.connectToHost(QHostAddress::LocalHost, static_cast<quint16>(link.Port()));
        ASSERT_TRUE(WaitFor([&] { return each.state() == QAbstractSocket::ConnectedState; }));
    }
    Visit(handshake + DebugNotification{4, "x"}.Encode(), 4);
    EXPECT_EQ(heard, (std::vector{12, 4, 13}));
}

TEST_F(RemoteLink, ARefusedPeerIsNotHeard) {
    allows = false;
    for (int i = 0; i < 2; i++) Visit(handshake + DebugNotification{4, "x"}.Encode());
    EXPECT_EQ(heard, std::vector<int>{});
    EXPECT_EQ(questions, 1);
    EXPECT_FALSE(link.Pause());
    allows = true;
    EXPECT_TRUE(link.Open(0)); // the user has a way back
    Visit(handshake + DebugNotification{4, "x"}.Encode(), 4);
    EXPECT_EQ(questions, 2);
}

// Another user can be played by an administrator only.
TEST_F(RemoteLink, OtherUsersOfTheMachineGetAQuestionOfTheirOwn) {
    if (getuid() != 0) GTEST_SKIP();
    std::string asked;
    link.mayConnect = [&](const NetworkPeer& peer) {
        asked += peer.ToString() + ' ';
        return peer.IsThisUser();
    };
    Visit(handshake + DebugNotification{4, "x"}.Encode(), 4);
    QProcess stranger;
    const QString port = QString::number(link.Port());
    stranger.start("setpriv",
                   {"--reuid=65534", "--clear-groups", "bash", "-c",
                    "exec 3<>/dev/tcp/127.0.0.1/" + port + R"(; printf '\x11\0\0\0\1\0\0\0' >&3; cat <&3)"});
    EXPECT_TRUE(WaitFor([&] { return stranger.state() == QProcess::NotRunning; }));
    EXPECT_EQ(heard, (std::vector{12, 4, 13}));
    EXPECT_EQ(asked, "127.0.0.1 127.0.0.1 (nobody) ");
}

TEST_F(RemoteLink, AProfileMayTakeItsTimeAtTheEnd) {
    const std::string profile = DebugNotification{DebugNotification::Profile, "0123456789"}.Encode();
    QTcpSocket device;
    device.connectToHost(QHostAddress::LocalHost, static_cast<quint16>(link.Port()));
    device.write(QByteArray::fromStdString(handshake));
    ASSERT_TRUE(WaitFor([&] { return link.IsRunning(); }));
    link.Terminate();
    const int pause = static_cast<int>(DebugLink::patience.count()) * 2 / 3;
    for (size_t at = 0; at < profile.size(); at += 9, QTest::qWait(at < profile.size() ? pause : 0))
        device.write(QByteArray::fromStdString(profile.substr(at, 9)));
    EXPECT_TRUE(WaitFor([&] { return heard.back() == DebugNotification::Profile; }));
}
