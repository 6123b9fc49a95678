#include "engine/archive/oza_archive.h"

#include "engine/archive/blowfish_buffer.h"

namespace {

constexpr CipherSpec rc4 = {CipherKind::Rc4, 128};
constexpr size_t rc4Piece = 32;

// Some providers use only 40 bits of an RC2 key when nobody names a number.
constexpr int effectiveBitsToTry[] = {0, 40};

CipherSpec Rc2(int32_t mode, int effectiveBits) {
    return {CipherKind::Rc2, mode, effectiveBits};
}

std::optional<std::string> Value(CipherResult result) {
    return result ? std::optional(std::move(result.data)) : std::nullopt;
}

// The key stream starts anew with every piece, so the same bytes cover all of them. Encrypts and decrypts.
std::optional<std::string> ApplyRc4(const std::string& keyText, std::string_view data) {
    const CipherResult stream = EncryptBytes(rc4, keyText, std::string(rc4Piece, '\0'));
    if (!stream) return {};
    std::string out(data);
    for (size_t i = 0; i < out.size(); ++i) out[i] = static_cast<char>(out[i] ^ stream.data[i % rc4Piece]);
    return out;
}

} // namespace

std::optional<std::string> OZAArchive::EncryptKeyword(const ArchiveKey& key) const {
    if (key.mode == 0) return Value(EncryptBytes(rc4, keys_.archivePassword, key.keyword));
    if (key.mode > 0) return Value(EncryptBytes(Rc2(key.mode, 0), keys_.archivePassword, key.keyword));
    const std::string text = EncryptTextToBase64(key.keyword, keys_.archivePassword);
    return text.empty() ? std::nullopt : std::optional(text + '\0');
}

std::vector<OZAArchive::ArchiveKey> OZAArchive::DecryptKeyword(int32_t mode, std::string_view block) const {
    std::vector<ArchiveKey> found;
    if (mode < 0) {
        std::string keyword = DecryptTextFromBase64(block.substr(0, block.find('\0')), keys_.archivePassword);
        if (!keyword.empty()) found.push_back({std::move(keyword), ArchiveMode::blowfish});
        return found;
    }
    for (const int bits : effectiveBitsToTry) {
        if (mode == 0 && bits != 0) continue;
        const CipherResult plain =
            DecryptBytes(mode == 0 ? rc4 : Rc2(mode, bits), keys_.archivePassword, block);
        if (plain) found.push_back({plain.data.substr(0, plain.data.find('\0')), mode, bits});
    }
    return found;
}

std::optional<std::string> OZAArchive::EncryptEntry(const ArchiveKey& key, std::string_view data) const {
    if (key.mode == 0) return ApplyRc4(EntryKeyText(key), data);
    if (key.mode > 0) return Value(EncryptBytes(Rc2(key.mode, key.effectiveBits), EntryKeyText(key), data));
    std::string out;
    if (BlowfishEncryptData(data, out, key.keyword) != BlowfishResult::Done) return {};
    return out;
}

std::optional<std::string> OZAArchive::DecryptEntry(const ArchiveKey& key, std::string_view data) const {
    if (key.mode == 0) return ApplyRc4(EntryKeyText(key), data);
    if (key.mode > 0) return Value(DecryptBytes(Rc2(key.mode, key.effectiveBits), EntryKeyText(key), data));
    std::string out;
    if (BlowfishDecryptData(data, out, key.keyword) != BlowfishResult::Done) return {};
    return out;
}
