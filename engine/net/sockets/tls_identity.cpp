#include "engine/net/sockets/tls_identity.h"

#include "platform/base/files/files.h"
#include "platform/base/system/c_owner.h"

#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/pkcs12.h>
#include <openssl/provider.h>
#include <sys/stat.h>

#include <cstdio>
#include <cstring>

namespace {

using Bio = std::unique_ptr<BIO, int (*)(BIO*)>;

Bio Reader(const std::string& bytes) {
    return {BIO_new_mem_buf(bytes.data(), static_cast<int>(bytes.size())), BIO_free};
}

struct Passphrase {
    const std::string& text;
    bool isAsked = false;
};

int GivePassphrase(char* buffer, int size, int, void* given) {
    auto& passphrase = *static_cast<Passphrase*>(given);
    passphrase.isAsked = true;
    const size_t length = passphrase.text.size();
    if (length == 0 || length > static_cast<size_t>(size)) return -1;
    std::memcpy(buffer, passphrase.text.data(), length);
    return static_cast<int>(length);
}

std::string ReadKeyFile(const std::string& name) {
    struct stat status{};
    if (stat(name.c_str(), &status) == 0 && (status.st_mode & S_IROTH))
        std::fprintf(stderr, "%s: everybody on this machine can read this private key\n", name.c_str());
    return plat::ReadFile(name, 1 << 20).value_or("");
}

bool IsPem(const std::string& bytes) {
    return bytes.find("-----BEGIN ") != std::string::npos;
}

} // namespace

TlsIdentity::State TlsIdentity::Load(const std::string& file, const std::string& keyFile,
                                     const std::string& passphrase) {
    // Windows and OpenSSL 1 lock files with ciphers that only this provider knows.
    const plat::COwner<OSSL_PROVIDER, OSSL_PROVIDER_unload> old(OSSL_PROVIDER_try_load(nullptr, "legacy", 1));
    const std::string bytes =
        keyFile.empty() ? ReadKeyFile(file) : plat::ReadFile(file, 1 << 20).value_or("");
    const State state = IsPem(bytes)
                            ? LoadPem(bytes, keyFile.empty() ? bytes : ReadKeyFile(keyFile), passphrase)
                            : LoadPkcs12(bytes, passphrase);
    ERR_clear_error();
    return state;
}

TlsIdentity::State TlsIdentity::LoadPem(const std::string& bytes, const std::string& keyBytes,
                                        const std::string& passphrase) {
    const Bio certificates = Reader(bytes), key = Reader(keyBytes);
    certificate_.reset(PEM_read_bio_X509(certificates.get(), nullptr, nullptr, nullptr));
    if (!certificate_) return State::Unusable;
    chain_.reset(sk_X509_new_null());
    while (X509* next = PEM_read_bio_X509(certificates.get(), nullptr, nullptr, nullptr))
        sk_X509_push(chain_.get(), next);
    Passphrase given{passphrase};
    key_.reset(PEM_read_bio_PrivateKey(key.get(), nullptr, GivePassphrase, &given));
    if (!key_) return given.isAsked ? State::Locked : State::Unusable;
    return X509_check_private_key(certificate_.get(), key_.get()) == 1 ? State::Ready : State::Unusable;
}

TlsIdentity::State TlsIdentity::LoadPkcs12(const std::string& bytes, const std::string& passphrase) {
    const std::unique_ptr<PKCS12, void (*)(PKCS12*)> store(d2i_PKCS12_bio(Reader(bytes).get(), nullptr),
                                                           PKCS12_free);
    if (!store) return State::Unusable;
    // Nothing and an empty text are two passphrases.
    const char* given =
        passphrase.empty() && PKCS12_verify_mac(store.get(), nullptr, 0) ? nullptr : passphrase.c_str();
    if (given && !PKCS12_verify_mac(store.get(), given, -1)) return State::Locked;
    EVP_PKEY* key = nullptr;
    X509* certificate = nullptr;
    STACK_OF(X509)* chain = nullptr;
    if (!PKCS12_parse(store.get(), given, &key, &certificate, &chain)) return State::Unusable;
    key_.reset(key);
    certificate_.reset(certificate);
    chain_.reset(chain);
    return key_ && certificate_ ? State::Ready : State::Unusable;
}

bool TlsIdentity::IsSignedByOneOf(const STACK_OF(X509_NAME) * issuers) const {
    if (!certificate_ || sk_X509_NAME_num(issuers) <= 0) return true;
    const auto isOne = [&](const X509* signedOne) {
        for (int i = 0; i < sk_X509_NAME_num(issuers); i++)
            if (X509_NAME_cmp(X509_get_issuer_name(signedOne), sk_X509_NAME_value(issuers, i)) == 0)
                return true;
        return false;
    };
    bool isFound = isOne(certificate_.get());
    for (int i = 0; !isFound && i < sk_X509_num(chain_.get()); i++)
        isFound = isOne(sk_X509_value(chain_.get(), i));
    return isFound;
}

bool TlsIdentity::ShowOn(SSL* connection) const {
    return SSL_use_cert_and_key(connection, certificate_.get(), key_.get(), chain_.get(), 1) == 1;
}
