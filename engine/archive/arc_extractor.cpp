#include "engine/archive/arc_extractor.h"

#include "engine/archive/little_endian.h"

#include <zlib.h>

#include <algorithm>

namespace {

// Deflate packs 1032 bytes into one at the very best.
constexpr uint64_t bestRatio = 1032, ratioMargin = 64;

std::optional<std::string> Inflate(std::string_view data, size_t size) {
    std::string out(size, '\0');
    Bytef none = 0;
    z_stream stream{};
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
    stream.avail_in = static_cast<uInt>(data.size());
    stream.next_out = size ? reinterpret_cast<Bytef*>(out.data()) : &none;
    stream.avail_out = static_cast<uInt>(size);
    if (inflateInit2(&stream, -MAX_WBITS) != Z_OK) return {};
    const int result = inflate(&stream, Z_PARTIAL_FLUSH);
    inflateEnd(&stream);
    if ((result != Z_OK && result != Z_STREAM_END) || stream.total_out != size) return {};
    return out;
}

std::optional<std::string> Unpack(const CArcCentralDir& entry, std::string_view data) {
    const bool deflated = entry.method == CArcLocalHeader::deflated;
    if (!deflated && data.size() != entry.uncompressedSize) return {};
    std::optional<std::string> content = deflated ? Inflate(data, entry.uncompressedSize) : std::string(data);
    if (!content) return {};
    const uLong crc = crc32_z(0, reinterpret_cast<const Bytef*>(content->data()), content->size());
    return crc == entry.crc ? content : std::nullopt;
}

bool IsKnownMethod(const CArcCentralDir& entry) {
    if (entry.hostNeeded != 0) return false;
    return (entry.method == CArcLocalHeader::deflated && entry.versionNeeded == 20) ||
           (entry.method == CArcLocalHeader::stored && entry.versionNeeded == 10);
}

} // namespace

bool CArcExtractor::Open(std::string image) {
    entries_.clear();
    keys_.clear();
    image_ = std::move(image);
    end_.emplace();
    if (!end_->Read(image_)) {
        end_.reset();
        image_.clear();
        return false;
    }
    FindKeyword();
    return true;
}

// The first tag before the end record decides, whether its block is sound or not.
void CArcExtractor::FindKeyword() {
    const size_t lowest = end_->start - std::min(end_->start, longestKeywordBlock);
    for (size_t at = end_->start; at-- > lowest;) {
        const std::string_view tag = std::string_view(image_).substr(at, 4);
        if (tag == shortKeywordTag || tag == longKeywordTag)
            return ReadKeywordBlock(at, tag == longKeywordTag);
    }
}

void CArcExtractor::ReadKeywordBlock(size_t start, bool longForm) {
    const size_t data = start + (longForm ? 12 : 8);
    if (data > end_->start || ReadLittle<uint32_t>(image_, data - 4) != end_->start - data) return;
    const auto mode =
        longForm ? static_cast<int32_t>(ReadLittle<uint32_t>(image_, start + 4)) : ArchiveMode::rc4;
    keys_ = DecryptKeyword(mode, std::string_view(image_).substr(data, end_->start - data));
}

bool CArcExtractor::ReadDirectory() {
    entries_.clear();
    if (!end_) return false;
    uint64_t at = end_->directoryOffset;
    for (uint16_t i = 0; i < end_->entries; ++i) {
        CArcCentralDir entry;
        if (!entry.Read(image_, at)) {
            entries_.clear();
            return false;
        }
        at = entry.end;
        entries_.push_back(std::move(entry));
    }
    return true;
}

std::optional<std::string_view> CArcExtractor::StoredData(const CArcCentralDir& entry) const {
    CArcLocalHeader header;
    if (!header.Read(image_, entry.headerOffset) || image_.size() - header.end < entry.compressedSize)
        return {};
    return std::string_view(image_).substr(header.end, entry.compressedSize);
}

std::optional<std::string> CArcExtractor::ExtractEntry(const CArcCentralDir& entry) {
    if (!IsKnownMethod(entry)) return {};
    if (entry.uncompressedSize > entry.compressedSize * bestRatio + ratioMargin) return {};
    const std::optional<std::string_view> data = StoredData(entry);
    if (!data) return {};
    return entry.IsEncrypted() ? ExtractEncrypted(entry, *data) : Unpack(entry, *data);
}

// The first entry whose content proves right settles which of the keys it is.
std::optional<std::string> CArcExtractor::ExtractEncrypted(const CArcCentralDir& entry,
                                                           std::string_view data) {
    for (const ArchiveKey& key : keys_) {
        const std::optional<std::string> plain = DecryptEntry(key, data);
        std::optional<std::string> content = plain ? Unpack(entry, *plain) : std::nullopt;
        if (!content) continue;
        if (keys_.size() > 1) keys_ = {ArchiveKey(key)};
        return content;
    }
    return {};
}
