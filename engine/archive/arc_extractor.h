// Reads archives: the directory, and entries one by one.
#pragma once

#include "engine/archive/oza_archive.h"

class CArcExtractor : public OZAArchive {
public:
    explicit CArcExtractor(const KeyTexts& keys = KeyTexts::Installed()) : OZAArchive(keys) {}

    // Takes the archive's bytes; false when they hold no end record.
    bool Open(std::string image);

    // Fills the list of entries; false, and an empty list, at the first damaged record.
    bool ReadDirectory();

    // The entry's content; no value when it is damaged, or encrypted under a keyword that is not known.
    std::optional<std::string> ExtractEntry(const CArcCentralDir& entry);

    // Empty when the archive has none, or one that cannot be read.
    std::string Keyword() const { return keys_.empty() ? "" : keys_.front().keyword; }

private:
    void FindKeyword();
    void ReadKeywordBlock(size_t start, bool longForm);
    std::optional<std::string_view> StoredData(const CArcCentralDir& entry) const;
    std::optional<std::string> ExtractEncrypted(const CArcCentralDir& entry, std::string_view data);

    std::string image_;
    std::optional<CArcEndRecord> end_;
    std::vector<ArchiveKey> keys_;
};
