// TLS on the client's side. Certificates and host names are always checked.
#pragma once

#include "engine/net/sockets/client_certificates.h"
#include "engine/net/sockets/io_step.h"

#include <openssl/ssl.h>

#include <memory>
#include <string>

// The certificates that connections trust: the system's, and those that an administrator entered in the
// machine's settings under "Software\Vyrn Software\TrustedCertificates", as PEM text or as the name of a PEM
// file.
class TlsTrust {
public:
    TlsTrust();
    ~TlsTrust();
    TlsTrust(const TlsTrust&) = delete;
    TlsTrust& operator=(const TlsTrust&) = delete;

    SSL_CTX* Get() const { return context_; }
    // Why a server cannot be trusted; it also names entries of the settings that hold no certificate.
    std::string Explain(long verifyResult) const;

private:
    SSL_CTX* context_;
    std::string emptyEntries_;
};

class TlsStream {
public:
    // The descriptor must not block; it stays the caller's.
    TlsStream(const TlsTrust& trust, int descriptor, const std::string& host, CertificateDemand demand);
    TlsStream(const TlsStream&) = delete;
    TlsStream& operator=(const TlsStream&) = delete;

    IoStep Handshake();
    IoStep Read(char* bytes, size_t size);
    IoStep Write(const char* bytes, size_t size);
    void SayGoodbye();

    const CertificateDemand& GetDemand() const { return demand_; }
    const std::string& GetReason() const { return reason_; } // of a failure, in the library's words

private:
    static int OnDemand(SSL* ssl, void* stream);
    IoStep Judge(int result, size_t count);

    const TlsTrust& trust_;
    CertificateDemand demand_;
    std::string reason_;

    int descriptor_;          // the library holds its address
    bool checksName_ = false; // the library refuses "127.1" and its kin, and would then check nothing
    std::unique_ptr<SSL, void (*)(SSL*)> ssl_;
};
