// examples/shop, used as a clerk uses it.
#include "tests/display/form_fixture.h"
#include "tests/net/test_server.h"
#include "tests/places.h"

#include <QTest>

#include <filesystem>
#include <fstream>

namespace {

class Shop : public FormTest {
protected:
    void Scan(plat::TextView codes) {
        plat::ScanText(View(), codes);
        ASSERT_TRUE(plat::Settle());
    }
    void SendTo(const TestServer& server) {
        Run("shop.server = \"" + server.Url("") + "\";");
        Send();
    }
    void Send() {
        Click("//.screens.outbox.send");
        ASSERT_TRUE(
            QTest::qWaitFor([&] { return Ask("//.screens.outbox.notice.Value") != "Sending..."; }, 60000));
    }
    std::vector<std::string> KeptOrders() const {
        std::vector<std::string> orders;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.Name())) {
            if (entry.path().parent_path().filename() != "outbox") continue;
            std::ifstream file(entry.path(), std::ios::binary);
            std::getline(file, orders.emplace_back(), '\0');
        }
        return orders;
    }
};

TEST_F(Shop, AnOrderIsScannedConfirmedAndKeptUntilAServerTakesIt) {
    Open(SourcePath("examples/shop/menu.ozr"));
    Scan(u"77\n");
    EXPECT_EQ(Ask("//.screens.home.Visible"), "0");
    Scan(u"1001\n");
    ASSERT_EQ(Ask("//.screens.home.Visible"), "1");
    Click("//.screens.home.toOrder");

    std::u16string codes = u"999\n"; // no article
    for (int round = 0; round < 5; round++) codes += u"101\n107\n101\n112\n";
    Scan(codes);
    EXPECT_EQ(Ask("//.screens.order.pieces, //.screens.order.lines.RowCount"), "20 3");
    EXPECT_NE(Ask("//.screens.order.totalSum.Value").find("19,332"), std::string::npos);

    // Into the first quantity: a number replaces it, a code still adds its article.
    for (const auto& [typed, pieces] :
         {std::pair<plat::TextView, std::string>{u"9\n", "19"}, {u"101\n", "20"}}) {
        plat::ClickAt(Find("//.screens.order.lines").GetWindowHandle(), 310, 50);
        Type(typed);
        EXPECT_EQ(Ask("//.screens.order.pieces"), pieces);
    }

    Click("//.screens.order.finish");
    Click("//.confirm.page.no");
    EXPECT_TRUE(KeptOrders().empty());
    Click("//.screens.order.finish");
    Click("//.confirm.page.yes");
    const std::string order = "101,10,480\r\n107,5,220\r\n112,5,2400\r\n";
    ASSERT_EQ(KeptOrders(), std::vector{order});
    EXPECT_EQ(Ask("//.screens.order.total, //.screens.outbox.orders.GetRow(0).total"), "0 19332");

    Send(); // from a folder there is no server
    ASSERT_EQ(KeptOrders(), std::vector{order});

    std::mutex lock;
    std::string received;
    const auto answering = [&](std::string status) {
        return [&, status](TestPeer& peer) {
            const std::lock_guard guard(lock);
            received = peer.ReadHead();
            received += peer.Read(order.size());
            peer.Send("HTTP/1.1 " + status + "\r\nContent-Length: 0\r\n\r\n");
        };
    };
    for (const std::string status : {"507 Insufficient Storage", "200 Sign in first"}) {
        SendTo(TestServer(answering(status)));
        EXPECT_NE(Ask("//.screens.outbox.notice.Value").find(status.substr(0, 3)), std::string::npos);
        ASSERT_EQ(KeptOrders(), std::vector{order});
    }

    SendTo(TestServer(answering("201 Created")));
    EXPECT_TRUE(received.starts_with("PUT /orders/")) << received;
    EXPECT_TRUE(received.ends_with(order)) << received;
    EXPECT_TRUE(KeptOrders().empty());
}

TEST_F(Shop, OneOrderNeverStandsInTheWayOfAnother) {
    Open(SourcePath("examples/shop/menu.ozr"));
    EXPECT_EQ(Ask("shop.NewName() != shop.NewName()"), "1"); // in one second, with one badge
    const std::pair<std::string, std::string> waiting[] = {
        {"1", "101,1\\n107,1,220"}, {"2", "101,1,480"}, {"3", "101,1,480"}}; // the first is damaged
    for (const auto& [name, lines] : waiting)
        Run("var f = shop.Files().Open(\"/outbox/" + name +
            ".csv\", FileSystem.OPEN_WRITE); f.WriteString(\"" + lines + "\"); f.Close();");
    Run("shop.Show(//.screens.outbox);");
    ASSERT_EQ(KeptOrders().size(), 3U);
    EXPECT_EQ(Ask("//.screens.outbox.orders.RowCount"), "3");
    SendTo(TestServer([](TestPeer& peer) {
        const std::string head = peer.ReadHead();
        peer.Read(9);
        peer.Send(head.starts_with("PUT /orders/2.csv") ? "HTTP/1.1 409 no\r\nContent-Length: 0\r\n\r\n"
                                                        : "HTTP/1.1 201 ok\r\nContent-Length: 0\r\n\r\n");
    }));
    EXPECT_EQ(KeptOrders(), std::vector{waiting[1].second});
    EXPECT_EQ(Ask("//.screens.outbox.orders.GetRow(0).fileName"), "(409) 2");
}

} // namespace
