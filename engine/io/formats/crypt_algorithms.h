// Encrypting, decrypting and hashing as scripts know them: by the numbers of the algorithms, with the error
// numbers of the security package.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace CryptAlgorithm {
enum : int32_t { blowfish, des, tripleDes, twoKeyTripleDes, rc2, bareBlowfish, paddedBlowfish };
}

namespace HashAlgorithm {
enum : int32_t { sha1, md4, md5 };
}

enum class CryptError : uint8_t {
    None = 0,
    UnknownCipher = 2,
    ShortKey = 3,
    NotEncrypted = 10,
    NotDecrypted = 11,
    UnknownHash = 12,
    Provider = 13, // its argument is the system's error number
};

struct CryptResult {
    std::string data;
    CryptError error = CryptError::None;
    uint32_t systemCode = 0;

    explicit operator bool() const { return error == CryptError::None; }
};

// What is wrong with a script's choice. Devices have no Blowfish.
CryptError CheckCipher(std::string_view key, int32_t algorithm, bool hasBlowfish = true);
CryptError CheckHash(int32_t algorithm);

// The cipher must have been checked.
CryptResult EncryptBuffer(int32_t algorithm, std::string_view key, std::string_view data);
CryptResult DecryptBuffer(int32_t algorithm, std::string_view key, std::string_view data);

// The hash as Base64 text.
CryptResult HashBuffer(int32_t algorithm, std::string_view data);

// Texts end at their first zero byte; encrypted ones are Base64.
CryptResult EncryptText(int32_t algorithm, std::string_view key, std::string_view text);
CryptResult DecryptText(int32_t algorithm, std::string_view key, std::string_view text);
