#include "engine/archive/arc_packer.h"

#include "engine/archive/little_endian.h"
#include "engine/archive/parallel_deflater.h"

#include <zlib.h>

#include <limits>

namespace {

constexpr size_t mostEntries = 32767; // readers take the count as a signed number
constexpr size_t longestName = 0xFFFF;
constexpr uint64_t largest = std::numeric_limits<uint32_t>::max();

} // namespace

void CArcPacker::AddFile(std::string name, std::string data, uint32_t dateTime) {
    CArcCentralDir entry;
    entry.name = std::move(name);
    entry.dateTime = dateTime;
    entry.uncompressedSize = static_cast<uint32_t>(data.size());
    entry.crc = static_cast<uint32_t>(crc32_z(0, reinterpret_cast<const Bytef*>(data.data()), data.size()));
    entries_.push_back(std::move(entry));
    contents_.push_back(std::move(data));
}

bool CArcPacker::IsTooLarge() const {
    if (entries_.size() > mostEntries) return true;
    for (size_t i = 0; i < entries_.size(); ++i)
        if (entries_[i].name.size() > longestName || contents_[i].size() > largest) return true;
    return false;
}

bool CArcPacker::Pack(const PackProgress& progress) {
    image_.clear();
    const std::optional<std::string> keywordBlock = KeywordBlock();
    if (!keywordBlock || IsTooLarge()) return false;
    std::vector<std::string> stored(entries_.size());
    ParallelDeflater deflater(contents_);
    for (size_t i = 0; i < entries_.size(); ++i) {
        CArcCentralDir& entry = entries_[i];
        if (progress && !progress(PackStage::Compressing, entry)) return false;
        std::optional<std::string> packed = deflater.Take(i);
        if (!packed) {
            if (progress) progress(PackStage::Failed, entry);
            return false;
        }
        stored[i] = std::move(*packed);
        if (!Finish(entry, stored[i], progress)) return false;
    }
    return BuildImage(stored, *keywordBlock);
}

// From the deflated data to what the archive stores.
bool CArcPacker::Finish(CArcCentralDir& entry, std::string& data, const PackProgress& progress) const {
    const auto report = [&](PackStage stage) { return !progress || progress(stage, entry); };
    entry.compressedSize = static_cast<uint32_t>(data.size());
    if (!report(PackStage::Compressed)) return false;
    if (key_.keyword.empty()) return true;
    if (!report(PackStage::Encrypting)) return false;
    std::optional<std::string> encrypted = EncryptEntry(key_, data);
    if (!encrypted) {
        report(PackStage::Failed);
        return false;
    }
    data = std::move(*encrypted);
    entry.flags |= CArcLocalHeader::encryptedFlag;
    entry.compressedSize = static_cast<uint32_t>(data.size());
    return report(PackStage::Encrypted);
}

std::optional<std::string> CArcPacker::KeywordBlock() const {
    if (key_.keyword.empty()) return "";
    const std::optional<std::string> data = EncryptKeyword(key_);
    if (!data) return {};
    std::string block(key_.mode == 0 ? shortKeywordTag : longKeywordTag);
    if (key_.mode != 0) AppendLittle(block, static_cast<uint32_t>(key_.mode));
    AppendLittle(block, static_cast<uint32_t>(data->size()));
    block += *data;
    return block.size() > longestKeywordBlock ? std::nullopt : std::optional(block);
}

bool CArcPacker::BuildImage(const std::vector<std::string>& stored, const std::string& keywordBlock) {
    uint64_t size = keywordBlock.size() + CArcEndRecord::fixedSize;
    for (size_t i = 0; i < stored.size(); ++i)
        size += CArcLocalHeader::fixedSize + CArcCentralDir::fixedSize + 2 * entries_[i].name.size() +
                stored[i].size();
    if (size > largest) return false;

    image_.reserve(size);
    for (size_t i = 0; i < stored.size(); ++i) {
        entries_[i].headerOffset = static_cast<uint32_t>(image_.size());
        entries_[i].CArcLocalHeader::Write(image_);
        image_ += stored[i];
    }
    CArcEndRecord end;
    end.entries = static_cast<uint16_t>(entries_.size());
    end.directoryOffset = static_cast<uint32_t>(image_.size());
    for (const CArcCentralDir& entry : entries_) entry.Write(image_);
    end.directorySize = static_cast<uint32_t>(image_.size() - end.directoryOffset);
    image_ += keywordBlock;
    end.Write(image_);
    return true;
}
