// The ciphers and hashes that archives and scripts share, keyed by a text.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

enum class CipherKind : uint8_t { Des, TripleDes, TwoKeyTripleDes, Rc2, Rc4 };
enum class HashKind : uint8_t { Sha1, Md4, Md5 };

struct CipherSpec {
    CipherKind kind;
    int keyBits = 0;       // 0: the cipher's usual length
    int effectiveBits = 0; // RC2 only; 0: the key's length
    HashKind keyHash = HashKind::Md5;
};

enum class CipherFault : uint8_t {
    None,
    BadData,  // wrong length or padding, which is also what a wrong key gives
    Provider, // the algorithm is missing or refused its work; systemCode says why
};

struct CipherResult {
    std::string data;
    CipherFault fault = CipherFault::None;
    uint32_t systemCode = 0;

    explicit operator bool() const { return fault == CipherFault::None; }
};

// The key is made from the hash of the text. Block ciphers chain their blocks from a start of zeros and
// pad with 1 to 8 bytes that hold their count.
CipherResult EncryptBytes(const CipherSpec& spec, std::string_view keyText, std::string_view data);
CipherResult DecryptBytes(const CipherSpec& spec, std::string_view keyText, std::string_view data);

CipherResult HashBytes(HashKind kind, std::string_view data);
