#include "engine/net/http/http_texts.h"
#include "engine/net/http/ozr_http_request.h"
#include "platform/base/system/stop_signal.h"
#include "tests/net/test_server.h"
#include "tests/reserved_port.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>

#include <future>

using namespace std::chrono_literals;

namespace {

// Reads one request on the server's side; the client sends the text and then ends or stays silent.
bool ReadRequest(const std::string& text, OzrHttpRequest& request) {
    OzrSocket listener, client;
    if (!listener.Listen(0) || !client.Connect("127.0.0.1", listener.GetPort(), 60s)) return false;
    const std::unique_ptr<OzrSocket> accepted = listener.Accept();
    client.SendAll(text);
    const OzrHttpSettings settings = TestSettings(300ms);
    HttpChannel channel{*accepted, settings};
    return request.Read(channel);
}

} // namespace

TEST(Socket, ReadsLinesHoweverTheyArrive) {
    const std::string longLine(20000, 'x');
    const TestServer server([&](TestPeer& peer) {
        peer.Send("a\r\n\nb\rc\n" + longLine + "\r");
        peer.Send("\nrest");
        peer.Send("abc");
    });
    OzrSocket socket;
    ASSERT_TRUE(socket.Connect("localhost", server.GetPort(), 60s));
    EXPECT_EQ(socket.GetPeer(), "localhost");
    EXPECT_TRUE(socket.IsAlive());
    std::string line;
    for (const std::string& wanted : {std::string("a"), std::string(), std::string("b\rc"), longLine}) {
        ASSERT_TRUE(socket.ReadLine(line, 60s));
        EXPECT_EQ(line, wanted);
    }
    char bytes[4];
    size_t count = 0;
    ASSERT_TRUE(socket.Receive(bytes, 4, count, 60s)); // takes what reading lines left over
    EXPECT_EQ(std::string(bytes, count), "rest");
    ASSERT_TRUE(socket.ReadLine(line, 60s));
    EXPECT_EQ(line, "abc");
    EXPECT_FALSE(socket.ReadLine(line, 60s));
    EXPECT_EQ(socket.GetError(), 0);
}

TEST(Socket, TellsSilenceFromAnEnd) {
    plat::StopSignal isOver;
    const TestServer server([&](TestPeer&) { isOver.WaitFor(1h); });
    OzrSocket socket;
    ASSERT_TRUE(socket.Connect("127.0.0.1", server.GetPort(), 60s));
    char byte;
    size_t count = 1;
    EXPECT_TRUE(socket.Receive(&byte, 1, count, 1ms));
    EXPECT_EQ(count, 0u);
    EXPECT_EQ(socket.GetError(), 2);
    std::string line;
    EXPECT_FALSE(socket.ReadLine(line, 1ms));
    EXPECT_EQ(socket.GetError(), 2);
    EXPECT_FALSE(socket.SendAll(std::string(64 << 20, 'x'), 10ms)); // nobody reads it
    EXPECT_EQ(socket.GetError(), 2);
    isOver.Set();
}

TEST(Socket, FailsToConnectWithTheNumbersThatScriptsKnow) {
    OzrSocket socket, taken;
    ASSERT_TRUE(taken.Listen(0));
    EXPECT_FALSE(socket.Listen(taken.GetPort()));
    EXPECT_EQ(socket.GetError(), 10048);
    const ReservedPort unused;
    EXPECT_FALSE(socket.Connect("127.0.0.1", unused.Number(), 60s));
    EXPECT_EQ(socket.GetError(), 10061);
    EXPECT_FALSE(socket.Connect("127.0.0.1", 70000, 60s));
    EXPECT_EQ(socket.GetError(), 10049);
    EXPECT_FALSE(socket.Connect("", 80, 60s));
    EXPECT_EQ(socket.GetError(), 11001);
}

TEST(Socket, GivesUpConnectingInTime) {
    // A full queue of waiting connections makes the system ignore further ones.
    const plat::Descriptor full(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    ASSERT_EQ(bind(full.Get(), reinterpret_cast<sockaddr*>(&address), length), 0);
    ASSERT_EQ(listen(full.Get(), 0), 0);
    ASSERT_EQ(getsockname(full.Get(), reinterpret_cast<sockaddr*>(&address), &length), 0);
    OzrSocket sockets[4];
    int error = 0;
    for (OzrSocket& socket : sockets)
        if (!socket.Connect("127.0.0.1", ntohs(address.sin_port), 100ms)) error = socket.GetError();
    EXPECT_EQ(error, 2);

    plat::StopSignal stop;
    stop.Set();
    sockets[3].StopOn(nullptr, &stop);
    EXPECT_FALSE(sockets[3].Connect("127.0.0.1", ntohs(address.sin_port), 1h));
    EXPECT_EQ(sockets[3].GetError(), 10004);
}

TEST(Socket, StopsWaitingForClientsWhenAskedTo) {
    plat::StopSignal stop;
    OzrSocket listener;
    listener.StopOn(&stop);
    ASSERT_TRUE(listener.Listen(0));
    auto accepting = std::async(std::launch::async, [&] { return listener.Accept(); });
    stop.Set();
    EXPECT_EQ(accepting.get(), nullptr);
    EXPECT_EQ(listener.GetError(), 10004);
}

TEST(HttpRequest, IsReadByAServer) {
    OzrHttpRequest get;
    ASSERT_TRUE(ReadRequest("GET  /a%20b?flag&x=%26 HTTP/1.1\r\nHost: server:81\r\n\r\n", get));
    EXPECT_EQ(get.url.ToString(), "http://server:81/a b?flag&x=&");
    EXPECT_EQ(get.receivedQuery, "flag&x=%26");
    EXPECT_EQ(get.version, "HTTP/1.1");

    OzrHttpRequest post;
    ASSERT_TRUE(ReadRequest(
        "POST http://other/x HTTP/1.0\r\nHost: server\r\nContent-Type: Application/X-www-form-urlencoded\r\n"
        "Content-Length: 18\r\n\r\na=1&b&%41=%41&=&x=ignored",
        post));
    std::string fields;
    for (const OzrUrlParam& field : post.formFields)
        fields += field.name.GetMultiByte() + '=' + field.value.GetMultiByte() + ' ';
    EXPECT_EQ(fields, "a=1 b= %41=A = x= ");
    EXPECT_EQ(post.url.GetHostPort(), "other");

    OzrHttpRequest silent;
    ASSERT_TRUE(ReadRequest("PUT /x\r\n\r\nwithout a length", silent));
    EXPECT_EQ(silent.body, "without a length");
    EXPECT_EQ(silent.url.GetPort(), 80);

    for (const char* text :
         {"HEAD / HTTP/1.1\r\n\r\n", "get / HTTP/1.1\r\n\r\n", "GET / HTTP/1.1\r\nHost: x\r\n"}) {
        OzrHttpRequest refused;
        EXPECT_FALSE(ReadRequest(text, refused)) << text;
    }
}
