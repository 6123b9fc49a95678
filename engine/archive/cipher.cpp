#include "engine/archive/cipher.h"

#include "platform/base/system/c_owner.h"

#include <openssl/core_names.h>
#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/provider.h>

#include <array>
#include <climits>

namespace {

enum class KeySource : uint8_t { Hash, ExpandedHash };

struct CipherRow {
    const char* name;
    size_t keyBytes;
    KeySource source;
};

// In the order of CipherKind.
constexpr std::array<CipherRow, 5> cipherRows = {{
    {"DES-CBC", 8, KeySource::Hash},
    {"DES-EDE3-CBC", 24, KeySource::ExpandedHash},
    {"DES-EDE-CBC", 16, KeySource::Hash},
    {"RC2-CBC", 16, KeySource::Hash},
    {"RC4", 16, KeySource::Hash},
}};

// In the order of HashKind.
constexpr std::array<const char*, 3> hashNames = {"SHA1", "MD4", "MD5"};

using CipherContext = plat::COwner<EVP_CIPHER_CTX, EVP_CIPHER_CTX_free>;

// The old algorithms come from a provider of their own, loaded into a library context that nothing else uses.
class Algorithms {
public:
    static const Algorithms& Get() {
        static const Algorithms algorithms;
        return algorithms;
    }

    const EVP_CIPHER* Cipher(CipherKind kind) const { return ciphers_[static_cast<size_t>(kind)].get(); }
    const EVP_MD* Hash(HashKind kind) const { return hashes_[static_cast<size_t>(kind)].get(); }

private:
    Algorithms() : library_(OSSL_LIB_CTX_new()) {
        default_.reset(OSSL_PROVIDER_load(library_.get(), "default"));
        legacy_.reset(OSSL_PROVIDER_load(library_.get(), "legacy"));
        for (size_t i = 0; i < ciphers_.size(); ++i)
            ciphers_[i].reset(EVP_CIPHER_fetch(library_.get(), cipherRows[i].name, nullptr));
        for (size_t i = 0; i < hashes_.size(); ++i)
            hashes_[i].reset(EVP_MD_fetch(library_.get(), hashNames[i], nullptr));
        ERR_clear_error();
    }

    plat::COwner<OSSL_LIB_CTX, OSSL_LIB_CTX_free> library_;
    plat::COwner<OSSL_PROVIDER, OSSL_PROVIDER_unload> default_, legacy_;
    std::array<plat::COwner<EVP_CIPHER, EVP_CIPHER_free>, cipherRows.size()> ciphers_;
    std::array<plat::COwner<EVP_MD, EVP_MD_free>, hashNames.size()> hashes_;
};

CipherResult ProviderFault() {
    const unsigned long code = ERR_get_error();
    ERR_clear_error();
    // A provider that is not installed leaves no error behind.
    const uint32_t unsupported = ERR_PACK(ERR_LIB_EVP, 0, EVP_R_UNSUPPORTED_ALGORITHM);
    return {{}, CipherFault::Provider, code ? static_cast<uint32_t>(code) : unsupported};
}

// 24 bytes from a shorter hash: the hashes of two 64-byte pads that hold it.
CipherResult ExpandHash(HashKind kind, const std::string& hash) {
    std::string key;
    for (const char pad : {'\x36', '\x5C'}) {
        std::string block(64, pad);
        for (size_t i = 0; i < hash.size(); ++i) block[i] = static_cast<char>(block[i] ^ hash[i]);
        CipherResult part = HashBytes(kind, block);
        if (!part) return part;
        key += part.data;
    }
    return {key.substr(0, 24)};
}

CipherResult MakeKey(const CipherSpec& spec, std::string_view keyText) {
    const CipherRow& row = cipherRows[static_cast<size_t>(spec.kind)];
    const size_t length = spec.keyBits > 0 ? static_cast<size_t>(spec.keyBits) / 8 : row.keyBytes;
    CipherResult key = HashBytes(spec.keyHash, keyText);
    if (key && row.source == KeySource::ExpandedHash) key = ExpandHash(spec.keyHash, key.data);
    if (!key) return key;
    if (length == 0 || length > key.data.size()) return {{}, CipherFault::Provider, EVP_R_INVALID_KEY_LENGTH};
    key.data.resize(length);
    return key;
}

bool Start(EVP_CIPHER_CTX* context, const CipherSpec& spec, const std::string& key, bool encrypt) {
    const std::array<unsigned char, EVP_MAX_IV_LENGTH> zeros{};
    const EVP_CIPHER* cipher = Algorithms::Get().Cipher(spec.kind);
    if (!cipher || !EVP_CipherInit_ex2(context, cipher, nullptr, nullptr, encrypt, nullptr)) return false;
    if (EVP_CIPHER_CTX_get_key_length(context) != static_cast<int>(key.size()) &&
        !EVP_CIPHER_CTX_set_key_length(context, static_cast<int>(key.size())))
        return false;
    if (spec.kind == CipherKind::Rc2) {
        size_t bits = spec.effectiveBits > 0 ? static_cast<size_t>(spec.effectiveBits) : key.size() * 8;
        const OSSL_PARAM parameters[] = {OSSL_PARAM_construct_size_t(OSSL_CIPHER_PARAM_RC2_KEYBITS, &bits),
                                         OSSL_PARAM_construct_end()};
        if (!EVP_CIPHER_CTX_set_params(context, parameters)) return false;
    }
    return EVP_CipherInit_ex2(context, nullptr, reinterpret_cast<const unsigned char*>(key.data()),
                              zeros.data(), encrypt, nullptr);
}

CipherResult Run(const CipherSpec& spec, std::string_view keyText, std::string_view data, bool encrypt) {
    CipherResult key = MakeKey(spec, keyText);
    if (!key) return key;
    ERR_clear_error(); // what others left there
    const CipherContext context(EVP_CIPHER_CTX_new());
    if (!context || !Start(context.get(), spec, key.data, encrypt)) return ProviderFault();
    if (data.size() > INT_MAX - EVP_MAX_BLOCK_LENGTH) return {{}, CipherFault::BadData};

    std::string out(data.size() + EVP_MAX_BLOCK_LENGTH, '\0');
    auto* bytes = reinterpret_cast<unsigned char*>(out.data());
    int length = 0, rest = 0;
    const bool done =
        EVP_CipherUpdate(context.get(), bytes, &length, reinterpret_cast<const unsigned char*>(data.data()),
                         static_cast<int>(data.size())) &&
        EVP_CipherFinal_ex(context.get(), bytes + length, &rest);
    if (!done) {
        ERR_clear_error();
        return {{}, CipherFault::BadData};
    }
    out.resize(static_cast<size_t>(length) + static_cast<size_t>(rest));
    return {std::move(out)};
}

} // namespace

CipherResult EncryptBytes(const CipherSpec& spec, std::string_view keyText, std::string_view data) {
    return Run(spec, keyText, data, true);
}

CipherResult DecryptBytes(const CipherSpec& spec, std::string_view keyText, std::string_view data) {
    return Run(spec, keyText, data, false);
}

CipherResult HashBytes(HashKind kind, std::string_view data) {
    const EVP_MD* algorithm = Algorithms::Get().Hash(kind);
    std::string out(EVP_MAX_MD_SIZE, '\0');
    unsigned length = 0;
    if (!algorithm || !EVP_Digest(data.data(), data.size(), reinterpret_cast<unsigned char*>(out.data()),
                                  &length, algorithm, nullptr))
        return ProviderFault();
    out.resize(length);
    return {std::move(out)};
}
