// Builds archives in memory: every entry deflated and, with a keyword, encrypted.
#pragma once

#include "engine/archive/oza_archive.h"

#include <functional>

enum class PackStage : uint8_t { Compressing, Compressed, Encrypting, Encrypted, Failed };

// Sees every entry in its order; false ends the packing, except at Failed.
using PackProgress = std::function<bool(PackStage, const CArcCentralDir&)>;

class CArcPacker : public OZAArchive {
public:
    explicit CArcPacker(const KeyTexts& keys = KeyTexts::Installed()) : OZAArchive(keys) {}

    // The name with "/" between its parts, in code page 932; the MS-DOS date in the high half, the time in
    // the low.
    void AddFile(std::string name, std::string data, uint32_t dateTime);

    // An empty keyword leaves the entries plain, whatever the mode.
    void SetPassword(std::string keyword) { key_.keyword = std::move(keyword); }
    void SetMode(int32_t mode) { key_.mode = mode; }

    // To be called once. False when an entry fails, the caller stops it, or the format cannot hold the
    // archive.
    bool Pack(const PackProgress& progress = {});

    const std::string& Image() const { return image_; }

private:
    bool IsTooLarge() const;
    bool Finish(CArcCentralDir& entry, std::string& data, const PackProgress& progress) const;
    bool BuildImage(const std::vector<std::string>& stored, const std::string& keywordBlock);
    std::optional<std::string> KeywordBlock() const;

    ArchiveKey key_;
    std::vector<std::string> contents_;
    std::string image_;
};
