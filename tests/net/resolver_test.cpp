#include "engine/net/loader/ozr_plain_resolver.h"

#include "platform/base/files/file_names.h"
#include "platform/base/files/files.h"
#include "tests/net/test_server.h"
#include "tests/vm/test_host.h"

#include <gtest/gtest.h>

namespace {

class CountingHost : public ContextRequestHost {
public:
    using ContextRequestHost::ContextRequestHost;
    bool ToFormFields(int count, const OzrData*, std::vector<OzrUrlParam>& fields) override {
        fields.push_back({"count", true, std::to_string(count), {}});
        return count < 9;
    }
    void OnTransfer(bool begins) override { transfers += begins ? '(' : ')'; }

    std::string transfers;
};

class PlainResolver : public testing::Test {
protected:
    std::unique_ptr<IOzrResponse> Load(const std::string& url, int count = 0) {
        return resolver_.Resolve(count ? "POST" : "GET", OzrUrl(url), nullptr)->Send(count, nullptr);
    }

    TestHost scripts_;
    CountingHost host_{*scripts_.context};
    HttpSessionRegistry sessions_{TestSettings()};
    OzrPlainResolver resolver_{sessions_, host_};
};

} // namespace

TEST_F(PlainResolver, TellsTheLoaderWhatTheServerSaid) {
    const struct {
        const char* headers;
        bool isCacheable;
    } cases[] = {
        {"", false},
        {"Last-Modified: x\r\n", true},
        {"Last-Modified: x\r\nCache-Control: No-Store\r\n", false},
        {"Last-Modified: x\r\nCache-Control: no-cache, max-age=0\r\n", true},
        {"Last-Modified: x\r\nPragma: no-cache\r\nOZR-CACHE-CONTROL: cache\r\n", true},
        {"Last-Modified: x\r\nOZR-CACHE-CONTROL: no-cache\r\n", false},
    };
    for (const auto& [headers, isCacheable] : cases) {
        const TestServer server(
            AnswerWith("HTTP/1.1 200 OK\r\nContent-Type: text/ozr; charset=x\r\nOZR-Exception: Code=1\r\n" +
                       std::string(headers) + "\r\nbody"));
        const auto response = Load(server.Url("/"));
        ASSERT_TRUE(response);
        EXPECT_EQ(response->IsCacheable(), isCacheable) << headers;
        EXPECT_EQ(response->GetContentType(), "text/ozr; charset=x");
        EXPECT_EQ(response->GetExceptionText(), "Code=1");
        EXPECT_EQ(response->GetHeader("ozr-exception"), "Code=1");
        EXPECT_EQ(response->DetachBody(), "body");
        EXPECT_EQ(response->GetBodyLength(), 0u);
    }
}

TEST_F(PlainResolver, SendsValuesAndAnswersFailures) {
    std::string request;
    {
        const TestServer server([&](TestPeer& peer) {
            request = peer.ReadHead();
            request += peer.Read(7);
            peer.Send("HTTP/1.1 500 no\r\nLast-Modified: x\r\n\r\nwhy");
        });
        const auto response = Load(server.Url("/"), 2);
        ASSERT_TRUE(response);
        EXPECT_EQ(std::to_string(response->GetStatusCode()) + response->GetBody(), "500why");
        EXPECT_FALSE(response->IsCacheable());
        EXPECT_NE(request.find("\r\nAccept-Language: ja\r\n"), std::string::npos);
        EXPECT_TRUE(request.ends_with("count=2"));
        EXPECT_EQ(host_.transfers, "()");
        EXPECT_FALSE(Load(server.Url("/"), 9));
    }
    EXPECT_EQ(Load("http://localhost:1/")->GetStatusCode(), 10061);
    EXPECT_FALSE(Load("ftp://localhost/"));
    const plat::TempFile file(".txt");
    ASSERT_FALSE(plat::WriteFile(file.Name(), "text"));
    const auto response = Load(plat::FileUrl(file.Name()).value());
    EXPECT_EQ(response->GetContentType() + ' ' + response->GetBody(), "text/plain text");
    EXPECT_FALSE(response->IsCacheable());
}

TEST_F(PlainResolver, RemembersASignInThatWorked) {
    const TestServer server([](TestPeer& peer) {
        const bool isKnown = peer.ReadHead().find("Basic bWU6bWU=") != std::string::npos;
        peer.Send(isKnown ? "HTTP/1.1 200 OK\r\n\r\n" : "HTTP/1.1 401 Who\r\n\r\n");
    });
    const auto type = [&](const std::string& name) {
        const auto refusal = Load(server.Url("/"));
        EXPECT_EQ(refusal->GetStatusCode(), 401);
        sessions_.GetSession(refusal->GetUrl())->SignIn(refusal->challenge.value(), {{name, name}, {}});
        return refusal->challenge->refusedUser;
    };
    EXPECT_EQ(type("you"), "");
    EXPECT_EQ(type("me"), "you");
    EXPECT_EQ(Load(server.Url("/"))->GetStatusCode(), 200);
    const auto held = sessions_.GetSession(OzrUrl(server.Url("/"))); // as a script's object would
    resolver_.Reset(); // the next application of the same server
    EXPECT_EQ(Load(server.Url("/"))->GetStatusCode(), 200);
    sessions_.ForgetSignIns();
    EXPECT_EQ(Load(server.Url("/"))->GetStatusCode(), 401);
    const auto request = held->CreateRequest();
    request->url.Parse(server.Url("/"));
    const auto answer = held->Get(*request);
    ASSERT_TRUE(answer);
    EXPECT_EQ(answer->status, 401);
}

TEST(HttpSessionRegistry, KeepsOneSessionForEachServer) {
    HttpSessionRegistry sessions(TestSettings());
    EXPECT_EQ(sessions.GetPrimarySession(), nullptr);
    const auto first = sessions.GetSession(OzrUrl("http://Server/a"));
    EXPECT_EQ(sessions.GetSession(OzrUrl("http://server:80/b?c")), first);
    for (const char* other : {"https://server/", "http://server:81/", "http://x/", "file:///x"}) {
        EXPECT_NE(sessions.GetSession(OzrUrl(other)), first) << other;
        EXPECT_EQ(sessions.GetSession(OzrUrl(other)), sessions.GetSession(OzrUrl(other)));
    }
    EXPECT_EQ(sessions.GetSession(OzrUrl("ftp://server/")), nullptr);
    EXPECT_EQ(sessions.GetPrimarySession(), first);
    first->SetCredentials("user", "password");
    const auto clone = sessions.CloneSessionFor(OzrUrl("http://server/"));
    EXPECT_NE(clone, first);
    EXPECT_EQ(clone->GetUserName(), "user");
    EXPECT_FALSE(clone->Owns(*first->CreateRequest()));
    EXPECT_TRUE(first->Owns(*first->CreateRequest()));
}
