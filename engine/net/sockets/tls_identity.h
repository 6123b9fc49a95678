// A certificate with its private key, as this side shows it to a server that demands one.
#pragma once

#include <openssl/ssl.h>

#include <memory>
#include <string>

struct TlsFree {
    void operator()(X509* each) const { X509_free(each); }
    void operator()(EVP_PKEY* each) const { EVP_PKEY_free(each); }
    void operator()(STACK_OF(X509) * each) const { sk_X509_pop_free(each, X509_free); }
};

class TlsIdentity {
public:
    enum class State { Ready, Locked, Unusable };

    // Out of a PEM or PKCS#12 file; with PEM, the key may have a file of its own. Locked: the passphrase is
    // missing or wrong.
    State Load(const std::string& file, const std::string& keyFile, const std::string& passphrase);

    // Whether one of those that the server trusts has signed it. A locked file may hide that; then it may be.
    bool IsSignedByOneOf(const STACK_OF(X509_NAME) * issuers) const;

    bool ShowOn(SSL* connection) const;

private:
    State LoadPem(const std::string& bytes, const std::string& keyBytes, const std::string& passphrase);
    State LoadPkcs12(const std::string& bytes, const std::string& passphrase);

    std::unique_ptr<X509, TlsFree> certificate_;
    std::unique_ptr<EVP_PKEY, TlsFree> key_;
    std::unique_ptr<STACK_OF(X509), TlsFree> chain_; // up to an authority, without the certificate itself
};
