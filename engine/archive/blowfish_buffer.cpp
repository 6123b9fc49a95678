#include "engine/archive/blowfish_buffer.h"

#include "engine/archive/blowfish_cipher.h"
#include "engine/archive/key_texts.h"
#include "engine/archive/little_endian.h"
#include "engine/text/base64.h"

using namespace std::string_view_literals;

namespace {

constexpr std::string_view magic = "YOX\0"sv;
constexpr uint32_t formatVersion = 0x01000000;
constexpr size_t headerSize = 12;

std::string_view KeyOf(const KeyText& key) {
    return key ? *key : std::string_view(KeyTexts::Installed().bufferKey);
}

} // namespace

BlowfishResult BlowfishEncryptData(std::string_view data, std::string& out, KeyText key, BufferForm form) {
    const std::string_view keyText = KeyOf(key);
    if (keyText.empty()) return BlowfishResult::NoKey;
    if (data.size() > longestBlowfishInput) return BlowfishResult::TooLong;
    std::string plain;
    if (form == BufferForm::Header) {
        plain = magic;
        AppendLittle(plain, formatVersion);
        AppendLittle(plain, static_cast<uint32_t>(data.size()));
    }
    plain += data;
    out = BlowfishCipher(keyText).EncryptBuffer(plain);
    return BlowfishResult::Done;
}

BlowfishResult BlowfishDecryptData(std::string_view data, std::string& out, KeyText key, BufferForm form) {
    const std::string_view keyText = KeyOf(key);
    if (keyText.empty()) return BlowfishResult::NoKey;
    if (data.size() % 8 != 0 || (form == BufferForm::Header && data.size() <= headerSize))
        return BlowfishResult::NotEncrypted;
    std::string plain = BlowfishCipher(keyText).DecryptBuffer(data);
    if (form == BufferForm::Header) {
        if (!plain.starts_with(magic)) return BlowfishResult::NotEncrypted;
        if (ReadLittle<uint32_t>(plain, 4) > formatVersion) return BlowfishResult::NewerVersion;
        const auto length = ReadLittle<uint32_t>(plain, 8);
        if (length > plain.size() - headerSize) return BlowfishResult::NotEncrypted;
        plain = plain.substr(headerSize, length);
    }
    out = std::move(plain);
    return BlowfishResult::Done;
}

std::string EncryptTextToBase64(std::string_view text, KeyText key) {
    std::string encrypted;
    if (text.empty() || BlowfishEncryptData(text, encrypted, key) != BlowfishResult::Done) return "";
    return Base64Encode(encrypted);
}

std::string DecryptTextFromBase64(std::string_view text, KeyText key) {
    std::string plain;
    const std::optional<std::string> encrypted = Base64Decode(text);
    if (!encrypted || BlowfishDecryptData(*encrypted, plain, key) != BlowfishResult::Done) return "";
    return plain.substr(0, plain.find('\0'));
}
