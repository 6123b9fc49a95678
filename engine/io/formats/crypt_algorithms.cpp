#include "engine/io/formats/crypt_algorithms.h"

#include "engine/archive/blowfish_buffer.h"
#include "engine/archive/cipher.h"
#include "engine/io/formats/text_conversion.h"
#include "engine/text/base64.h"

namespace {

constexpr size_t shortestKey = 4;

// In the order of the algorithms' numbers, from DES on.
constexpr CipherKind cipherKinds[] = {CipherKind::Des, CipherKind::TripleDes, CipherKind::TwoKeyTripleDes,
                                      CipherKind::Rc2};

bool IsBlowfish(int32_t algorithm) {
    return algorithm == CryptAlgorithm::blowfish || algorithm > CryptAlgorithm::rc2;
}

BufferForm FormOf(int32_t algorithm) {
    return algorithm == CryptAlgorithm::blowfish ? BufferForm::Header : BufferForm::Bare;
}

CryptResult Report(CipherResult result, CryptError badData) {
    if (result) return {std::move(result.data)};
    return {{}, result.fault == CipherFault::BadData ? badData : CryptError::Provider, result.systemCode};
}

} // namespace

CryptError CheckCipher(std::string_view key, int32_t algorithm, bool hasBlowfish) {
    if (key.size() < shortestKey) return CryptError::ShortKey;
    const bool isKnown = algorithm >= CryptAlgorithm::blowfish && algorithm <= CryptAlgorithm::paddedBlowfish;
    return isKnown && (hasBlowfish || !IsBlowfish(algorithm)) ? CryptError::None : CryptError::UnknownCipher;
}

CryptError CheckHash(int32_t algorithm) {
    return algorithm >= HashAlgorithm::sha1 && algorithm <= HashAlgorithm::md5 ? CryptError::None
                                                                               : CryptError::UnknownHash;
}

CryptResult EncryptBuffer(int32_t algorithm, std::string_view key, std::string_view data) {
    if (!IsBlowfish(algorithm))
        return Report(EncryptBytes({cipherKinds[algorithm - 1]}, key, data), CryptError::NotEncrypted);
    std::string padded;
    if (algorithm == CryptAlgorithm::paddedBlowfish) {
        const size_t count = 8 - data.size() % 8;
        padded.assign(data).append(count, static_cast<char>(count));
        data = padded;
    }
    CryptResult result;
    if (BlowfishEncryptData(data, result.data, key, FormOf(algorithm)) != BlowfishResult::Done)
        result.error = CryptError::NotEncrypted;
    return result;
}

CryptResult DecryptBuffer(int32_t algorithm, std::string_view key, std::string_view data) {
    if (!IsBlowfish(algorithm))
        return Report(DecryptBytes({cipherKinds[algorithm - 1]}, key, data), CryptError::NotDecrypted);
    CryptResult result;
    if (BlowfishDecryptData(data, result.data, key, FormOf(algorithm)) != BlowfishResult::Done)
        return {{}, CryptError::NotDecrypted};
    if (algorithm != CryptAlgorithm::paddedBlowfish) return result;
    const size_t count = result.data.empty() ? 9 : static_cast<unsigned char>(result.data.back());
    if (count > 8) return {{}, CryptError::NotDecrypted};
    result.data.resize(result.data.size() - count);
    return result;
}

CryptResult HashBuffer(int32_t algorithm, std::string_view data) {
    if (const CryptError error = CheckHash(algorithm); error != CryptError::None) return {{}, error};
    // Both lists begin with the same three, in the same order.
    CryptResult hash = Report(HashBytes(static_cast<HashKind>(algorithm), data), CryptError::Provider);
    if (hash) hash.data = Base64Encode(hash.data);
    return hash;
}

CryptResult EncryptText(int32_t algorithm, std::string_view key, std::string_view text) {
    CryptResult result = EncryptBuffer(algorithm, key, UpToZero(text));
    if (result) result.data = Base64Encode(result.data);
    return result;
}

CryptResult DecryptText(int32_t algorithm, std::string_view key, std::string_view text) {
    const std::optional<std::string> data = Base64Decode(text);
    if (!data) return {{}, CryptError::NotDecrypted};
    CryptResult result = DecryptBuffer(algorithm, key, *data);
    result.data = UpToZero(result.data);
    return result;
}
