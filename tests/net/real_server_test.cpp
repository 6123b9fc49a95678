// The client against a server that others wrote. Runs where nginx is installed; packages.txt leaves it out,
// because its package starts a server on port 80.
#include "engine/net/http/ozr_http_session.h"
#include "platform/base/codepage.h"
#include "platform/base/files.h"
#include "platform/base/process.h"
#include "platform/base/settings.h"
#include "tests/net/test_server.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

constexpr char kConfiguration[] = R"(
user root;
daemon off;
pid %F/pid;
error_log %F/errors;
events {}
http {
    access_log off;
    client_body_temp_path %F/t1; proxy_temp_path %F/t2; fastcgi_temp_path %F/t3; uwsgi_temp_path %F/t4; scgi_temp_path %F/t5;
    server {
        listen 127.0.0.1:%P;
        listen 127.0.0.1:%S ssl;
        ssl_certificate %F/certificate;
        ssl_certificate_key %F/key;
        root %F;
        location /chunked/ { alias %F/; ssi on; ssi_types *; }
        location /private/ { alias %F/; auth_basic "who"; auth_basic_user_file %F/users; }
        location /moved { return 302 /data; }
    }
}
)";

int FreePort() {
    OzrSocket socket;
    socket.Listen(0);
    return socket.GetPort();
}

std::string Fill(std::string text, const std::string& mark, const std::string& value) {
    for (size_t place = text.find(mark); place != std::string::npos; place = text.find(mark))
        text.replace(place, 2, value);
    return text;
}

class Nginx : public testing::Test {
protected:
    void SetUp() override {
        setenv("YOX_SETTINGS_FOLDER", folder_.Name().c_str(), 1);
        Write("certificate", certificate_.Pem());
        Write("key", certificate_.KeyPem());
        Write("users", "user:{PLAIN}password\n");
        Write("data", data_);
        auto key = plat::SettingsKey::Open(u"Software\\Vyrn Software\\TrustedCertificates", true,
                                           plat::SettingsOwner::Machine);
        ASSERT_TRUE(key && key->Set(u"nginx", plat::WideFromUtf8(folder_.Name() + "/certificate")));
        std::string configuration = Fill(kConfiguration, "%F", folder_.Name());
        configuration = Fill(configuration, "%P", std::to_string(port_));
        Write("configuration", Fill(configuration, "%S", std::to_string(tlsPort_)));
        nginx_ = plat::Process::Start(
            "nginx", {"-e", folder_.Name() + "/errors", "-c", folder_.Name() + "/configuration"});
        if (!nginx_) GTEST_SKIP() << "nginx is not installed";
        OzrSocket probe;
        while (!nginx_->ExitCode() && !probe.Connect("127.0.0.1", tlsPort_, std::chrono::seconds(1)))
            std::this_thread::yield();
        ASSERT_FALSE(nginx_->ExitCode()) << plat::ReadFile(folder_.Name() + "/errors").value_or("");
    }
    void TearDown() override {
        if (nginx_)
            plat::Process::Start("nginx", {"-c", folder_.Name() + "/configuration", "-s", "stop"})
                ->WaitForExit();
        if (nginx_) nginx_->WaitForExit();
        unsetenv("YOX_SETTINGS_FOLDER");
    }

    void Write(const std::string& name, const std::string& bytes) {
        ASSERT_FALSE(plat::WriteFile(folder_.Name() + '/' + name, bytes));
    }

    const plat::TempFolder folder_;
    const TestCertificate certificate_;
    const std::string data_ = "<!--#echo var=\"x\" default=\"\" -->" + std::string(300000, 'x');
    const int port_ = FreePort(), tlsPort_ = FreePort();
    std::shared_ptr<plat::Process> nginx_;
};

} // namespace

TEST_F(Nginx, ServesFilesChunksRedirectionsAndSignIns) {
    const OzrHttpSettings settings = TestSettings();
    for (const std::string& server :
         {"http://localhost:" + std::to_string(port_), "https://localhost:" + std::to_string(tlsPort_)}) {
        const auto session = settings.CreateSession(OzrUrl(server));
        const auto get = [&](const std::string& path) {
            const auto request = session->CreateRequest();
            request->url.Parse(server + path);
            auto response = session->Get(*request);
            EXPECT_TRUE(response) << server << path << session->GetLastError();
            return response ? std::move(response) : std::make_unique<OzrHttpResponse>();
        };
        EXPECT_EQ(get("/data")->body, data_);
        const auto chunked = get("/chunked/data");
        EXPECT_EQ(chunked->GetHeader("Transfer-Encoding"), "chunked");
        EXPECT_EQ(chunked->body, data_.substr(data_.find("-->") + 3));
        const auto moved = get("/moved");
        EXPECT_EQ(moved->status, 302);
        EXPECT_EQ(OzrUrl(moved->GetHeader("Location")).GetPath(), "/data");
        EXPECT_EQ(get("/private/data")->status, 401);
        session->SetCredentials("user", "password");
        EXPECT_EQ(get("/private/data")->status, 200);
        EXPECT_EQ(get("/none")->status, 404);
    }
}
