// Encrypted buffers: data under the Blowfish cipher, with or without a header that tells a right key from a
// wrong one and keeps the length.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

enum class BlowfishResult : uint8_t {
    Done = 0,
    NotEncrypted = 1, // also what a wrong key gives
    NewerVersion = 2,
    NoKey = 3,
    TooLong = 4,
};

enum class BufferForm : uint8_t {
    Header,
    Bare, // the zero bytes that fill the last block stay
};

constexpr size_t longestBlowfishInput = 0x4000000;

using KeyText = std::optional<std::string_view>; // none: the installed buffer key

BlowfishResult BlowfishEncryptData(std::string_view data, std::string& out, KeyText key = {},
                                   BufferForm form = BufferForm::Header);
BlowfishResult BlowfishDecryptData(std::string_view data, std::string& out, KeyText key = {},
                                   BufferForm form = BufferForm::Header);

// The header form as Base64. A failure gives an empty text.
std::string EncryptTextToBase64(std::string_view text, KeyText key = {});
std::string DecryptTextFromBase64(std::string_view text, KeyText key = {});
