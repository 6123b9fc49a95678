// The client against a server that others wrote.
#include "engine/net/http/ozr_http_session.h"
#include "engine/net/sockets/client_certificates.h"
#include "platform/base/files/files.h"
#include "platform/base/files/settings.h"
#include "platform/base/system/process.h"
#include "platform/base/text/codepage.h"
#include "tests/net/test_server.h"
#include "tests/reserved_port.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

namespace {

constexpr char configurationText[] = R"(
ServerName localhost
ServerRoot /usr/lib/apache2/modules
DefaultRuntimeDir %F
PidFile %F/pid
ErrorLog %F/errors
User #65534
Group #65534
LoadModule mpm_event_module mod_mpm_event.so
LoadModule alias_module mod_alias.so
LoadModule auth_basic_module mod_auth_basic.so
LoadModule authn_core_module mod_authn_core.so
LoadModule authn_file_module mod_authn_file.so
LoadModule authz_core_module mod_authz_core.so
LoadModule authz_user_module mod_authz_user.so
LoadModule include_module mod_include.so
LoadModule ssl_module mod_ssl.so
Listen 127.0.0.1:%P
Listen 127.0.0.1:%S
DocumentRoot %F
Alias /chunked %F
Alias /private %F
Alias /proven %F
Redirect /moved /data
<VirtualHost 127.0.0.1:%S>
    SSLEngine on
    SSLCertificateFile %F/certificate
    SSLCertificateKeyFile %F/key
    SSLCACertificateFile %F/certificate
    <Location /proven>
        SSLVerifyClient require
    </Location>
</VirtualHost>
<Location /chunked>
    Options +Includes
    SetOutputFilter INCLUDES
</Location>
<Location /private>
    AuthType Basic
    AuthName who
    AuthUserFile %F/users
    Require valid-user
</Location>
)";

std::string Fill(std::string text, const std::string& mark, const std::string& value) {
    for (size_t place = text.find(mark); place != std::string::npos; place = text.find(mark))
        text.replace(place, 2, value);
    return text;
}

class RealServer : public testing::Test {
protected:
    void SetUp() override {
        setenv("YOX_SETTINGS_FOLDER", folder_.Name().c_str(), 1);
        Write("certificate", certificate_.Pem());
        Write("key", certificate_.KeyPem());
        Write("users", "user:{SHA}W6ph5Mm5Pz8GgiULbPgzG37mj9g=\n");
        Write("data", data_);
        auto key = plat::SettingsKey::Open(u"Software\\Vyrn Software\\TrustedCertificates", true,
                                           plat::SettingsOwner::Machine);
        ASSERT_TRUE(key && key->Set(u"server", plat::WideFromUtf8(folder_.Name() + "/certificate")));
        std::string configuration = Fill(configurationText, "%F", folder_.Name());
        configuration = Fill(configuration, "%P", std::to_string(port_.Number()));
        Write("configuration", Fill(configuration, "%S", std::to_string(tlsPort_.Number())));
        std::filesystem::permissions(folder_.Name(),
                                     std::filesystem::perms(0755)); // the server drops its rights
        server_ = plat::Process::Start(
            "/usr/sbin/apache2", {"-DNO_DETACH", "-DFOREGROUND", "-f", folder_.Name() + "/configuration"});
        ASSERT_TRUE(server_);
        OzrSocket probe;
        while (!server_->ExitCode() &&
               !probe.Connect("127.0.0.1", tlsPort_.Number(), std::chrono::seconds(1)))
            std::this_thread::yield();
        ASSERT_FALSE(server_->ExitCode()) << plat::ReadFile(folder_.Name() + "/errors").value_or("");
    }
    void TearDown() override {
        if (server_) {
            plat::Process::Start("/usr/sbin/apache2", {"-k", "stop", "-f", folder_.Name() + "/configuration"})
                ->WaitForExit();
            server_->WaitForExit();
        }
        unsetenv("YOX_SETTINGS_FOLDER");
    }

    void Write(const std::string& name, const std::string& bytes) {
        ASSERT_FALSE(plat::WriteFile(folder_.Name() + '/' + name, bytes));
    }

    const plat::TempFolder folder_;
    const TestCertificate certificate_;
    const std::string data_ = "<!--#set var=\"x\" value=\"y\" -->" + std::string(300000, 'x');
    const ReservedPort port_, tlsPort_;
    std::shared_ptr<plat::Process> server_;
};

} // namespace

TEST_F(RealServer, ServesFilesChunksRedirectionsAndSignIns) {
    const OzrHttpSettings settings = TestSettings();
    for (const std::string& server : {"http://localhost:" + std::to_string(port_.Number()),
                                      "https://localhost:" + std::to_string(tlsPort_.Number())}) {
        const auto session = settings.CreateSession(OzrUrl(server));
        const auto get = [&](const std::string& path) {
            const auto request = session->CreateRequest();
            request->url.Parse(server + path);
            auto response = session->Get(*request);
            EXPECT_TRUE(response) << server << path << response.error;
            return response ? std::move(response.response) : std::make_unique<OzrHttpResponse>();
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

// It demands one for a folder only, so after the handshake.
TEST_F(RealServer, GetsTheCertificateThatTheUserChooses) {
    Write("locked", certificate_.Pem() + certificate_.KeyPem("secret"));
    const std::string server = "https://localhost:" + std::to_string(tlsPort_.Number());
    OzrHttpSettings settings = TestSettings();
    std::shared_ptr<OzrHttpSession> session;
    std::optional<ScriptAsker> asker;
    HttpAnswer answer;
    const auto get = [&] {
        const auto request = session->CreateRequest();
        request->url.Parse(server + "/proven/data");
        request->asker = asker;
        answer = session->Get(*request);
        return answer ? answer->status : answer.error;
    };
    const auto enter = [&](const char16_t* name, const std::string& file, const std::string& ownServer) {
        const std::u16string place = u"Software\\Vyrn Software\\ClientCertificates";
        plat::SettingsKey::Open(place, true)->Set(name, plat::WideFromUtf8(folder_.Name() + file));
        plat::SettingsKey::Open(place + u'\\' + name, true)->Set(u"server", plat::WideFromUtf8(ownServer));
        settings = TestSettings();
        settings.canAskForCertificate = true;
        session = settings.CreateSession(OzrUrl(server));
    };
    enter(u"other", "/locked", "https://elsewhere.example");
    EXPECT_EQ(get(), 12044);
    EXPECT_FALSE(answer.challenge);
    enter(u"locked", "/locked", server);
    EXPECT_EQ(get(), 12044);
    ASSERT_TRUE(answer.challenge);
    ASSERT_EQ(answer.challenge->certificates.size(), 1u);
    EXPECT_TRUE(answer.challenge->certificates[0].isLocked);
    settings.canAskForCertificate = false;
    const auto unattended = std::exchange(session, settings.CreateSession(OzrUrl(server)));
    EXPECT_EQ(get(), 12044);
    EXPECT_NE(answer.reason.find("passphrase of \"locked\""), std::string::npos);
    session = unattended;
    EXPECT_FALSE(settings.Certificates()->Choose(OzrUrl(server), "locked", "wrong"));
    EXPECT_TRUE(settings.Certificates()->Choose(OzrUrl(server), "locked", "secret"));
    EXPECT_EQ(get(), 200);
    settings.Certificates()->ForgetChoices();
    session = settings.CreateSession(OzrUrl(server));
    EXPECT_EQ(get(), 12044); // the next person has to know it
    const std::string folder = folder_.Name() + '/';
    plat::Process::Start("openssl", {"pkcs12", "-export", "-legacy", "-in", folder + "certificate", "-inkey",
                                     folder + "key", "-passout", "pass:", "-out", folder + "open"})
        ->WaitForExit(); // as Windows writes it
    enter(u"open", "/open", "");
    EXPECT_EQ(get(), 12044);
    ASSERT_TRUE(answer.challenge);
    EXPECT_EQ(answer.challenge->certificates.size(), 2u);
    settings.canAskForCertificate = false;
    session = settings.CreateSession(OzrUrl(server));
    EXPECT_EQ(get(), 200); // with the one that needs nobody

    // Other servers' applications need leave, unless the entry names them.
    const std::u16string entry = u"Software\\Vyrn Software\\ClientCertificates\\open";
    plat::SettingsKey::Open(entry, true)->Set(u"applications", u"http://a.example https://friend.example");
    settings = TestSettings();
    settings.canAskForCertificate = true;
    settings.Certificates()->Choose(OzrUrl(server), "open", "");
    session = settings.CreateSession(OzrUrl(server));
    const std::pair<std::string, int> askers[] = {{server, 200},
                                                  {"https://stranger.example", 12044},
                                                  {"https://friend.example:443", 200},
                                                  {"http://friend.example", 12044}};
    for (const auto& [origin, status] : askers) {
        asker = {{}, ScriptOrigin(OzrUrl(origin))}; // as the application, whosever script it runs
        EXPECT_EQ(get(), status) << origin;
    }
    ASSERT_TRUE(answer.challenge);
    ASSERT_EQ(answer.challenge->strangers.size(), 1u);
    EXPECT_FALSE(answer.challenge->strangers[0].isRefused);
    settings.SignIns().guests.Answer(OzrUrl(server), asker->application, true, false);
    EXPECT_EQ(get(), 200);
}
