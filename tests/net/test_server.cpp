#include "tests/net/test_server.h"

#include "platform/base/files/settings.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <arpa/inet.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>

#include <csignal>
#include <stdexcept>

namespace {

std::string TakeText(BIO* bio) {
    char* text = nullptr;
    const long length = BIO_get_mem_data(bio, &text);
    const std::string taken(text, static_cast<size_t>(length));
    BIO_free(bio);
    return taken;
}

void AddExtension(X509* certificate, int kind, const char* value) {
    X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, kind, value);
    X509_add_ext(certificate, extension, -1);
    X509_EXTENSION_free(extension);
}

// On this thread only: the client under test has to see to itself.
void IgnoreLostClients() {
    sigset_t lost;
    sigemptyset(&lost);
    sigaddset(&lost, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &lost, nullptr);
}

} // namespace

TestCertificate::TestCertificate()
    : key(EVP_EC_gen("P-256"), EVP_PKEY_free), certificate(X509_new(), X509_free) {
    X509* made = certificate.get();
    X509_set_version(made, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(made), 1);
    X509_gmtime_adj(X509_getm_notBefore(made), -3600);
    X509_gmtime_adj(X509_getm_notAfter(made), 3600);
    X509_NAME* name = X509_get_subject_name(made);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("test"), -1,
                               -1, 0);
    X509_set_issuer_name(made, name);
    X509_set_pubkey(made, key.get());
    AddExtension(made, NID_basic_constraints, "critical,CA:TRUE");
    AddExtension(made, NID_subject_alt_name, "DNS:localhost,IP:127.0.0.1");
    X509_sign(made, key.get(), EVP_sha256());
}

std::string TestCertificate::Pem() const {
    BIO* bio = BIO_new(BIO_s_mem());
    PEM_write_bio_X509(bio, certificate.get());
    return TakeText(bio);
}

std::string TestCertificate::KeyPem(std::string passphrase) const {
    BIO* bio = BIO_new(BIO_s_mem());
    PEM_write_bio_PrivateKey(bio, key.get(), passphrase.empty() ? nullptr : EVP_aes_256_cbc(), nullptr, 0,
                             nullptr, passphrase.data());
    return TakeText(bio);
}

bool TrustStore::Trust(const TestCertificate& certificate) {
    auto key = plat::SettingsKey::Open(u"Software\\Vyrn Software\\TrustedCertificates", true,
                                       plat::SettingsOwner::Machine);
    return key && key->Set(u"test", plat::WideFromUtf8(certificate.Pem()));
}

bool TestPeer::StartTls(const TestCertificate& certificate) {
    SSL_CTX* context = SSL_CTX_new(TLS_server_method());
    SSL_CTX_use_certificate(context, certificate.certificate.get());
    SSL_CTX_use_PrivateKey(context, certificate.key.get());
    tls_.reset(SSL_new(context));
    SSL_CTX_free(context);
    SSL_set_fd(tls_.get(), descriptor_.Get());
    return SSL_accept(tls_.get()) == 1;
}

size_t TestPeer::ReadSome(char* bytes, size_t size) {
    const ssize_t got =
        tls_ ? SSL_read(tls_.get(), bytes, static_cast<int>(size)) : recv(descriptor_.Get(), bytes, size, 0);
    return got > 0 ? static_cast<size_t>(got) : 0;
}

std::string TestPeer::ReadHead() {
    std::string head;
    char c;
    while (!head.ends_with("\r\n\r\n") && ReadSome(&c, 1) == 1) head += c;
    return head.substr(0, head.size() - std::min<size_t>(head.size(), 2));
}

std::string TestPeer::Read(size_t length) {
    std::string bytes(length, '\0');
    size_t done = 0;
    while (done < length) {
        const size_t got = ReadSome(bytes.data() + done, length - done);
        if (got == 0) break;
        done += got;
    }
    bytes.resize(done);
    return bytes;
}

bool TestPeer::Send(std::string_view text) {
    while (!text.empty()) {
        const ssize_t sent = tls_ ? SSL_write(tls_.get(), text.data(), static_cast<int>(text.size()))
                                  : send(descriptor_.Get(), text.data(), text.size(), MSG_NOSIGNAL);
        if (sent <= 0) return false;
        text.remove_prefix(static_cast<size_t>(sent));
    }
    return true;
}

void TestPeer::End() {
    if (tls_) SSL_shutdown(tls_.get());
    Cut();
}

void TestPeer::Cut() {
    tls_.reset();
    shutdown(descriptor_.Get(), SHUT_WR);
}

void TestPeer::WaitForEnd() {
    char ignored[4096];
    while (recv(descriptor_.Get(), ignored, sizeof ignored, 0) > 0) {
    }
}

TestServer::TestServer(Serve serve)
    : serve_(std::move(serve)), listener_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    sockaddr* generic = reinterpret_cast<sockaddr*>(&address);
    if (bind(listener_.Get(), generic, length) != 0 || listen(listener_.Get(), 200) != 0)
        throw std::runtime_error("no port");
    getsockname(listener_.Get(), generic, &length);
    port_ = ntohs(address.sin_port);
    runner_ = std::thread([this] { Run(); });
}

void TestServer::Run() {
    for (;;) {
        const int accepted = accept(listener_.Get(), nullptr, nullptr);
        if (accepted < 0) return;
        const std::lock_guard guard(lock_);
        TestPeer& peer = peers_.emplace_back(accepted);
        threads_.emplace_back([this, &peer] {
            IgnoreLostClients();
            serve_(peer);
            peer.End();
            peer.WaitForEnd(); // closing with bytes unread would reset the connection
        });
    }
}

TestServer::~TestServer() {
    shutdown(listener_.Get(), SHUT_RDWR);
    runner_.join();
    for (const TestPeer& peer : peers_) shutdown(peer.GetDescriptor(), SHUT_RDWR);
    for (std::thread& thread : threads_) thread.join();
}

std::string TestServer::Url(const std::string& path, const std::string& scheme) const {
    return scheme + "://localhost:" + std::to_string(port_) + path;
}

TestServer::Serve AnswerWith(std::string text) {
    return [text = std::move(text)](TestPeer& peer) {
        peer.ReadHead();
        peer.Send(text);
    };
}

OzrHttpSettings TestSettings(std::chrono::milliseconds time) {
    OzrHttpSettings settings("test agent");
    settings.lineTime = settings.bodyTime = time;
    return settings;
}
