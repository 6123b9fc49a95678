#include "engine/net/sockets/tls.h"

#include "engine/net/sockets/socket_errors.h"
#include "engine/net/url/host_and_port.h"
#include "platform/base/files/files.h"
#include "platform/base/files/settings_text.h"
#include "platform/base/text/codepage.h"

#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>

#include <cerrno>
#include <new>

namespace {

int SendQuietly(BIO* bio, const char* bytes, int size) {
    BIO_clear_retry_flags(bio);
    const int descriptor = *static_cast<const int*>(BIO_get_data(bio));
    const ssize_t sent = send(descriptor, bytes, static_cast<size_t>(size), MSG_NOSIGNAL);
    if (sent < 0 && (errno == EAGAIN || errno == EINTR)) BIO_set_retry_write(bio);
    return static_cast<int>(sent);
}

int ReceiveBytes(BIO* bio, char* bytes, int size) {
    BIO_clear_retry_flags(bio);
    const int descriptor = *static_cast<const int*>(BIO_get_data(bio));
    const ssize_t got = recv(descriptor, bytes, static_cast<size_t>(size), 0);
    if (got < 0 && (errno == EAGAIN || errno == EINTR)) BIO_set_retry_read(bio);
    return static_cast<int>(got);
}

long Control(BIO*, int command, long, void*) {
    return command == BIO_CTRL_FLUSH;
}

// The library's own socket functions raise SIGPIPE when the peer has gone.
BIO_METHOD* SocketMethod() {
    static BIO_METHOD* const method = [] {
        BIO_METHOD* made = BIO_meth_new(BIO_get_new_index() | BIO_TYPE_SOURCE_SINK, "quiet socket");
        if (!made) throw std::bad_alloc();
        BIO_meth_set_write(made, SendQuietly);
        BIO_meth_set_read(made, ReceiveBytes);
        BIO_meth_set_ctrl(made, Control);
        return made;
    }();
    return method;
}

// False when there is no certificate.
bool TrustPem(X509_STORE* store, const std::string& pem) {
    bool isFound = false;
    const std::unique_ptr<BIO, int (*)(BIO*)> text(BIO_new_mem_buf(pem.data(), static_cast<int>(pem.size())),
                                                   BIO_free);
    while (X509* certificate = PEM_read_bio_X509(text.get(), nullptr, nullptr, nullptr)) {
        X509_STORE_add_cert(store, certificate);
        X509_free(certificate);
        isFound = true;
    }
    ERR_clear_error();
    return isFound;
}

// Empty when all went well, else why there is no certificate.
std::string TrustEntry(X509_STORE* store, const std::string& text) {
    std::error_code error;
    const bool isFile = text.starts_with('/');
    const std::string pem = isFile ? plat::ReadFile(text, 1 << 20, &error).value_or("") : text;
    if (error) return text + ": " + error.message();
    return TrustPem(store, pem) ? "" : (isFile ? text + ": " : "") + "not PEM";
}

// A line that the settings cannot read, as without its quotes, is no entry. What it was to be called.
std::string NameInLine(std::string_view line) {
    const size_t start = line.find_first_not_of(" \t\""), end = line.find_first_of("=\"", start);
    const bool isEntry = end != std::string_view::npos && line[start] != '#' && line[start] != ';';
    if (!isEntry) return {};
    const std::string_view name = line.substr(start, end - start);
    return std::string(name.substr(0, name.find_last_not_of(" \t") + 1));
}

// The entries that have given none, for people, each with the reason.
std::string TrustEnteredCertificates(X509_STORE* store) {
    std::string empty;
    const auto tell = [&](const std::string& name, const std::string& reason) {
        if (!reason.empty()) empty += (empty.empty() ? "\"" : ", \"") + name + "\" (" + reason + ')';
    };
    const auto records = plat::ParseSettings(
        plat::ReadFile(plat::SettingsFileName(plat::SettingsOwner::Machine)).value_or(""));
    const auto entered = records.find(u"Software\\Vyrn Software\\TrustedCertificates");
    if (entered == records.end()) return empty;
    for (const auto& [name, value] : entered->second.values) {
        const auto* text = std::get_if<std::u16string>(&value);
        tell(plat::Utf8FromWide(name), TrustEntry(store, text ? plat::Utf8FromWide(*text) : ""));
    }
    for (const std::string& line : entered->second.otherLines)
        if (const std::string name = NameInLine(line); !name.empty()) tell(name, "line not understood");
    return empty;
}

} // namespace

TlsTrust::TlsTrust() : context_(SSL_CTX_new(TLS_client_method())) {
    if (!context_) throw std::bad_alloc();
    SSL_CTX_set_min_proto_version(context_, TLS1_2_VERSION);
    SSL_CTX_set_verify(context_, SSL_VERIFY_PEER, nullptr);
    SSL_CTX_set_default_verify_paths(context_);
    SSL_CTX_set_mode(context_, SSL_MODE_ENABLE_PARTIAL_WRITE | SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER);
    X509_STORE* store = SSL_CTX_get_cert_store(context_);
    X509_STORE_set_flags(store, X509_V_FLAG_PARTIAL_CHAIN); // a server's own certificate can be entered too
    emptyEntries_ = TrustEnteredCertificates(store);
    SSL_CTX_set_post_handshake_auth(context_, 1); // some servers demand a certificate for some folders only
}

TlsTrust::~TlsTrust() {
    SSL_CTX_free(context_);
}

std::string TlsTrust::Explain(long verifyResult) const {
    const std::string reason = X509_verify_cert_error_string(verifyResult);
    return emptyEntries_.empty() ? reason
                                 : reason + "; no certificate in TrustedCertificates: " + emptyEntries_;
}

TlsStream::TlsStream(const TlsTrust& trust, int descriptor, const std::string& host, CertificateDemand demand)
    : trust_(trust),
      demand_(std::move(demand)),
      descriptor_(descriptor),
      ssl_(SSL_new(trust.Get()), SSL_free) {
    BIO* bio = BIO_new(SocketMethod());
    if (!ssl_ || !bio) throw std::bad_alloc();
    BIO_set_data(bio, &descriptor_);
    BIO_set_init(bio, 1);
    SSL_set_bio(ssl_.get(), bio, bio);
    // An empty name would switch the check of the name off.
    const std::string checked = host.empty() ? "localhost" : host;
    SSL_set_hostflags(ssl_.get(), X509_CHECK_FLAG_NO_PARTIAL_WILDCARDS);
    if (IsNumericHost(checked)) {
        checksName_ = X509_VERIFY_PARAM_set1_ip_asc(SSL_get0_param(ssl_.get()), checked.c_str());
    } else {
        checksName_ = SSL_set1_host(ssl_.get(), checked.c_str());
        SSL_set_tlsext_host_name(ssl_.get(), checked.c_str());
    }
    SSL_set_cert_cb(ssl_.get(), OnDemand, this);
    SSL_set_connect_state(ssl_.get());
}

// Without an answer of the user's the connection stops here, and fails.
int TlsStream::OnDemand(SSL* ssl, void* stream) {
    constexpr int goesOn = 1, stops = -1;
    CertificateDemand& demand = static_cast<TlsStream*>(stream)->demand_;
    demand.answer.emplace();
    if (demand.known) demand.answer = demand.known->ShowOn(ssl, demand.peer, demand.canAsk);
    return demand.answer->mustAsk ? stops : goesOn;
}

IoStep TlsStream::Judge(int result, size_t count) {
    if (result > 0) return {IoStep::Done, count, 0};
    const int systemError = errno;
    const int reason = SSL_get_error(ssl_.get(), result);
    if (const char* text = reason == SSL_ERROR_SSL ? ERR_reason_error_string(ERR_peek_last_error()) : nullptr)
        reason_ = text;
    ERR_clear_error();
    switch (reason) {
    case SSL_ERROR_WANT_READ: return {IoStep::NeedsRead};
    case SSL_ERROR_WANT_WRITE: return {IoStep::NeedsWrite};
    case SSL_ERROR_ZERO_RETURN: return {IoStep::Ended};
    // An end without a goodbye may have been made by somebody else on the way.
    case SSL_ERROR_SYSCALL:
        return {IoStep::Failed, 0, systemError ? socket_error::FromErrno(systemError) : socket_error::reset};
    default: return {IoStep::Failed, 0, socket_error::aborted};
    }
}

IoStep TlsStream::Handshake() {
    if (!checksName_) return {IoStep::Failed, 0, socket_error::certificate};
    ERR_clear_error();
    errno = 0;
    IoStep step = Judge(SSL_do_handshake(ssl_.get()), 0);
    const long verified = SSL_get_verify_result(ssl_.get());
    if (step.state == IoStep::Failed && verified != X509_V_OK) {
        step.error = socket_error::certificate;
        reason_ = trust_.Explain(verified);
    }
    return step;
}

IoStep TlsStream::Read(char* bytes, size_t size) {
    ERR_clear_error();
    errno = 0;
    size_t count = 0;
    const int result = SSL_read_ex(ssl_.get(), bytes, size, &count);
    return Judge(result, count);
}

IoStep TlsStream::Write(const char* bytes, size_t size) {
    ERR_clear_error();
    errno = 0;
    size_t count = 0;
    const int result = SSL_write_ex(ssl_.get(), bytes, size, &count);
    return Judge(result, count);
}

void TlsStream::SayGoodbye() {
    SSL_shutdown(ssl_.get());
    ERR_clear_error();
}
