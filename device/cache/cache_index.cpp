#include "device/cache/cache_index.h"

#include "engine/archive/little_endian.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

constexpr size_t headSize = 4, recordSize = 32;
enum Offset : size_t {
    Number = 0,
    Length = 4,
    Kind = 8,
    Dialect = 12,
    Time = 16,
    KeyLength = 24,
    Checksum = 28
};
constexpr uint32_t uselessMark = 0x100, newKeyMark = 0x200; // of a kind

// Older programs have taken the second byte of a character for a letter, so that "ホット.png" and
// "セット.png" had one key. The mark tells ours from theirs.
bool NeedsMark(std::string_view key) {
    for (size_t at = 0; at < key.size(); at += plat::CharLength(key, at))
        if (plat::CharLength(key, at) == 2 && key[at + 1] >= 'A' && key[at + 1] <= 'Z') return true;
    return false;
}

} // namespace

CacheIndex CacheIndex::Parse(std::string_view bytes) {
    CacheIndex index;
    if (bytes.size() < headSize) return index;
    index.nextNumber_ = ReadLittle<uint32_t>(bytes, 0);
    for (bytes.remove_prefix(headSize); bytes.size() >= recordSize;) {
        const size_t keyLength = ReadLittle<uint32_t>(bytes, KeyLength);
        if (keyLength > bytes.size() - recordSize) break;
        const auto kind = ReadLittle<uint32_t>(bytes, Kind);
        const std::string key(bytes.substr(recordSize, keyLength));
        index.Append({.number = ReadLittle<uint32_t>(bytes, Number),
                      .length = ReadLittle<uint32_t>(bytes, Length),
                      .kind = static_cast<ContentKind>(kind & ~(uselessMark | newKeyMark)),
                      .lastModified = static_cast<int64_t>(ReadLittle<uint64_t>(bytes, Time)),
                      .key = kind & newKeyMark || !NeedsMark(key) ? key : "",
                      .dialect = ReadLittle<uint32_t>(bytes, Dialect),
                      .checksum = ReadLittle<uint32_t>(bytes, Checksum),
                      .isOfUse = (kind & uselessMark) == 0});
        bytes.remove_prefix(recordSize + keyLength);
    }
    return index;
}

std::string CacheIndex::Bytes() const {
    std::string bytes;
    AppendLittle(bytes, nextNumber_);
    for (const DeviceCacheEntry& entry : entries_) {
        const size_t at = bytes.size();
        bytes.resize(at + recordSize);
        WriteLittle(bytes, at + Number, entry.number);
        WriteLittle(bytes, at + Length, entry.length);
        WriteLittle(bytes, at + Kind,
                    static_cast<uint32_t>(entry.kind) | (entry.isOfUse ? 0 : uselessMark) |
                        (NeedsMark(entry.key) ? newKeyMark : 0));
        WriteLittle(bytes, at + Dialect, entry.dialect);
        WriteLittle(bytes, at + Time, entry.lastModified);
        WriteLittle(bytes, at + KeyLength, static_cast<uint32_t>(entry.key.size()));
        WriteLittle(bytes, at + Checksum, entry.checksum);
        bytes += entry.key;
    }
    return bytes;
}

const DeviceCacheEntry* CacheIndex::Find(const std::string& key) const {
    const auto found = places_.find(key);
    return found == places_.end() ? nullptr : &entries_[found->second];
}

// Whatever a damaged head says, no new body takes the name of one that is listed.
void CacheIndex::Append(DeviceCacheEntry entry) {
    nextNumber_ = std::max(nextNumber_, entry.number + 1);
    places_[entry.key] = entries_.size();
    entries_.push_back(std::move(entry));
}

void CacheIndex::MarkUseless(const std::string& key) {
    if (const auto found = places_.find(key); found != places_.end()) entries_[found->second].isOfUse = false;
}

std::vector<uint32_t> CacheIndex::RemoveIf(const std::function<bool(const DeviceCacheEntry&)>& goes) {
    std::vector<uint32_t> gone;
    std::erase_if(entries_, [&](const DeviceCacheEntry& entry) {
        if (!goes(entry)) return false;
        gone.push_back(entry.number);
        return true;
    });
    if (gone.empty()) return gone;
    places_.clear();
    for (size_t place = 0; place < entries_.size(); place++) places_[entries_[place].key] = place;
    return gone;
}

std::vector<uint32_t> CacheIndex::Evict(uint64_t limit) {
    if (limit == 0) return {};
    size_t older = entries_.size();
    for (uint64_t total = 0; older > 0 && total <= limit;) total += entries_[--older].length;
    return RemoveIf([&older](const DeviceCacheEntry& entry) {
        return older > 0 && older-- && entry.length > 0; // the others take no room
    });
}
