// What the reader and the writer of archives share: the entries, and the ciphers of the keyword and the
// entries.
#pragma once

#include "engine/archive/arc_records.h"
#include "engine/archive/cipher.h"
#include "engine/archive/key_texts.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The archive's mode word. Any other positive number is a length of RC2 keys in bits.
namespace ArchiveMode {
constexpr int32_t rc4 = 0, rc2 = 56, blowfish = -1;
}

class OZAArchive {
public:
    const std::vector<CArcCentralDir>& Entries() const { return entries_; }

protected:
    struct ArchiveKey {
        std::string keyword;
        int32_t mode = ArchiveMode::rc4;
        int effectiveBits = 0; // of RC2 keys; 0: all
    };

    explicit OZAArchive(const KeyTexts& keys) : keys_(keys) {}
    ~OZAArchive() = default;

    std::optional<std::string> EncryptKeyword(const ArchiveKey& key) const;
    std::optional<std::string> EncryptEntry(const ArchiveKey& key, std::string_view data) const;
    std::optional<std::string> DecryptEntry(const ArchiveKey& key, std::string_view data) const;

    // Archives do not say how many bits of an RC2 key count, so several keys can fit.
    std::vector<ArchiveKey> DecryptKeyword(int32_t mode, std::string_view block) const;

    // Before an archive's directory ends: a tag, the mode word in the second form, the length of the data.
    static constexpr std::string_view shortKeywordTag = "\x73\x45\x93\x73",
                                      longKeywordTag = "\x73\x45\x93\x74";
    static constexpr size_t longestKeywordBlock = 1023;

    std::vector<CArcCentralDir> entries_;

private:
    std::string EntryKeyText(const ArchiveKey& key) const { return key.keyword + keys_.archiveKeySuffix; }

    KeyTexts keys_;
};
