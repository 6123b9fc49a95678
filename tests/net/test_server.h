// A server on the loopback that does exactly what a test tells it, however wrong that is.
#pragma once

#include "engine/net/http/ozr_http_settings.h"
#include "platform/base/files/descriptor.h"
#include "platform/base/files/files.h"

#include <openssl/ssl.h>

#include <cstdlib>
#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

// For "localhost" and 127.0.0.1, signed by itself.
class TestCertificate {
public:
    TestCertificate();

    std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key;
    std::unique_ptr<X509, void (*)(X509*)> certificate;
    std::string Pem() const;
    std::string KeyPem(std::string passphrase = {}) const;
};

// Settings of a test's own, in which an administrator has entered a certificate.
class TrustStore {
public:
    TrustStore() { setenv("YOX_SETTINGS_FOLDER", folder_.Name().c_str(), 1); }
    ~TrustStore() { unsetenv("YOX_SETTINGS_FOLDER"); }
    TrustStore(const TrustStore&) = delete;
    TrustStore& operator=(const TrustStore&) = delete;

    bool Trust(const TestCertificate& certificate);

private:
    plat::TempFolder folder_;
};

// The server's end of one connection. Its calls do nothing once the client has gone.
class TestPeer {
public:
    explicit TestPeer(int descriptor) : descriptor_(descriptor) {}

    bool StartTls(const TestCertificate& certificate);
    std::string ReadHead(); // up to the empty line, without it
    std::string Read(size_t length);
    bool Send(std::string_view text); // false once the client has gone
    void WaitForEnd();                // of the client's side
    void End();
    void Cut(); // ends without a goodbye
    int GetDescriptor() const { return descriptor_.Get(); }

private:
    size_t ReadSome(char* bytes, size_t size);

    plat::Descriptor descriptor_;
    std::unique_ptr<SSL, void (*)(SSL*)> tls_{nullptr, SSL_free};
};

class TestServer {
public:
    using Serve = std::function<void(TestPeer&)>;

    // Each connection is served on a thread of its own and closed afterwards.
    explicit TestServer(Serve serve);
    ~TestServer();

    int GetPort() const { return port_; }
    std::string Url(const std::string& path, const std::string& scheme = "http") const;

private:
    void Run();

    Serve serve_;
    plat::Descriptor listener_;
    int port_ = 0;
    std::mutex lock_;
    std::list<TestPeer> peers_;
    std::list<std::thread> threads_;
    std::thread runner_;
};

// Answers every connection with the same text.
TestServer::Serve AnswerWith(std::string text);

// Patient enough for a busy machine. A test that waits for a time limit gives the time itself.
OzrHttpSettings TestSettings(std::chrono::milliseconds time = std::chrono::seconds(30));
