#include "engine/net/http/kept_connection.h"

#include "engine/net/http/ozr_http_response.h"

#include <gtest/gtest.h>

#include <thread>

using namespace std::chrono_literals;

TEST(KeptConnection, IsTakenWhileItsPeerSurelyWaits) {
    const struct {
        const char* header;
        std::chrono::milliseconds roundTrip, forPost, forGet; // how long it may rest
    } cases[] = {
        {"X: y", 0ms, 500ms, 15000ms},
        {"Keep-Alive: timeout=5, max=99", 0ms, 4000ms, 5000ms},
        {"Keep-Alive: max=99, Timeout=5", 2000ms, 3000ms, 5000ms},
        {"Keep-Alive: timeout=12", 0ms, 10800ms, 12000ms},
        {"Keep-Alive: timeout=60", 0ms, 15000ms, 15000ms},
        {"Keep-Alive: timeout=60", 50000ms, 10000ms, 15000ms},
        {"Keep-Alive: timeout=1", 0ms, 0ms, 1000ms},
        {"Keep-Alive: timeout=0", 0ms, 0ms, 0ms},
        {"Keep-Alive: timeout=-7", 0ms, 0ms, 0ms},
    };
    OzrSocket server;
    ASSERT_TRUE(server.Listen(0, OzrSocket::loopback));
    std::unique_ptr<OzrSocket> peer;
    KeptConnection kept;
    const auto isTaken = [&](const auto& each, bool canBeRepeated, std::chrono::milliseconds rest) {
        auto socket = std::make_unique<OzrSocket>();
        EXPECT_TRUE(socket->Connect("127.0.0.1", server.GetPort(), 60s));
        peer = server.Accept();
        OzrHttpResponse answer;
        answer.ParseHeaderLine(each.header);
        constexpr uint32_t late = 0xFFFFFF00;
        kept.Keep(std::move(socket), "route", {answer.Patience(), each.roundTrip}, late);
        const bool isIt =
            kept.Take("route", canBeRepeated, late + static_cast<uint32_t>(rest.count())) != nullptr;
        EXPECT_FALSE(kept.Take("route", canBeRepeated, late));
        return isIt;
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.header);
        for (const bool canBeRepeated : {false, true}) {
            const auto longest = canBeRepeated ? each.forGet : each.forPost;
            EXPECT_EQ(isTaken(each, canBeRepeated, longest - 1ms), longest > 0ms);
            EXPECT_FALSE(isTaken(each, canBeRepeated, longest));
        }
    }
}

TEST(KeptConnection, ServesItsRouteOnlyAndNoPeerThatHasGone) {
    OzrSocket server;
    ASSERT_TRUE(server.Listen(0, OzrSocket::loopback));
    KeptConnection kept;
    for (const bool hasGone : {false, true})
        for (const char* route : {"a", "b"}) {
            auto socket = std::make_unique<OzrSocket>();
            ASSERT_TRUE(socket->Connect("127.0.0.1", server.GetPort(), 60s));
            std::unique_ptr<OzrSocket> peer = server.Accept();
            if (hasGone) {
                peer.reset();
                while (socket->IsQuiet()) std::this_thread::yield();
            }
            kept.Keep(std::move(socket), "a", {}, 0);
            EXPECT_EQ(kept.Take(route, true, 0) != nullptr, !hasGone && *route == 'a');
        }
}
