#include "device/cache/device_cache.h"

#include "device/cache/last_modified.h"
#include "device/root/system_values.h"
#include "engine/archive/little_endian.h"
#include "platform/base/files/files.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include <bit>
#include <fstream>

namespace fs = std::filesystem;

namespace {

constexpr char indexName[] = "CACHE.INF", versionName[] = "CACHE.INF.ver", serialName[] = "CACHE.INF.ser";

std::string VersionBytes() {
    std::string bytes = "YOX3C";
    AppendLittle(bytes, std::bit_cast<uint64_t>(deviceEngineVersion));
    return bytes;
}

// Of letters alone: a second byte can look like one.
std::string Capitals(std::string text) {
    for (size_t at = 0; at < text.size(); at += plat::CharLength(text, at))
        if (text[at] >= 'a' && text[at] <= 'z') text[at] = static_cast<char>(text[at] - 'a' + 'A');
    return text;
}

std::string ServerPrefix(const std::string& host, int32_t port) {
    return Capitals(host) + ':' + (port == -1 ? "" : std::to_string(port) + ':');
}

std::string PersonalKey(const std::string& key, const CachePlace& place) {
    return key + ' ' + place.reader;
}

bool IsPersonal(const std::string& key) {
    return !key.ends_with(':') && !key.ends_with(":HTTPS");
}

// Behind the prefix of a server without a port, the number of one begins another server.
bool IsOfServer(const std::string& key, const std::string& prefix) {
    return key.starts_with(prefix) && !(key[prefix.size()] >= '0' && key[prefix.size()] <= '9');
}

bool IsOnDisk(const std::string& name) {
    const plat::Descriptor file(open(name.c_str(), O_RDONLY | O_CLOEXEC));
    return file && fsync(file.Get()) == 0;
}

uint32_t ChecksumOf(const std::string& body) {
    return static_cast<uint32_t>(crc32_z(0, reinterpret_cast<const Bytef*>(body.data()), body.size()));
}

} // namespace

// While it lives, no other thread and no other process touches the cache. The lock lies beside the folder,
// since clearing deletes all inside.
class DeviceCache::Turn {
public:
    explicit Turn(DeviceCache& cache) : guard_(cache.mutex_) {
        if (cache.folder_.empty()) return;
        file_ = plat::Descriptor(open((cache.folder_ + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
        int result = -1;
        while (file_ && (result = flock(file_.Get(), LOCK_EX)) != 0 && errno == EINTR) continue;
        isReady_ = result == 0 && cache.ReadIndex();
    }
    explicit operator bool() const { return isReady_; }

private:
    std::lock_guard<std::mutex> guard_;
    plat::Descriptor file_;
    bool isReady_ = false;
};

// Only keys of https entries and of personal ones go on behind the last colon.
std::string DeviceCache::MakeKey(const CachePlace& place) {
    return ServerPrefix(place.host, place.port) + Capitals(place.path) + ':' +
           (place.isSecure ? "HTTPS" : "");
}

bool DeviceCache::Open(const std::string& root, int megabytes) {
    {
        const std::lock_guard guard(mutex_);
        folder_ = root + "/cache.v4";
        limit_ = static_cast<uint64_t>(megabytes) << 20;
        indexFile_.Close();
        std::error_code error;
        fs::create_directories(folder_, error);
    }
    const Turn turn(*this);
    if (!turn) return false;
    const std::vector<uint32_t> gone = index_.Evict(limit_);
    return gone.empty() || Commit(gone);
}

// The serial alone would not do: it begins anew whenever somebody clears the cache.
bool DeviceCache::IsCurrent(uint32_t serial) const {
    struct stat known, now;
    return indexFile_ && serial == serial_ && fstat(indexFile_.Get(), &known) == 0 &&
           stat(PathOf(indexName).c_str(), &now) == 0 && known.st_ino == now.st_ino;
}

bool DeviceCache::ReadIndex() {
    if (!plat::ReadFile(PathOf(versionName)).value_or("").starts_with(VersionBytes())) return Wipe();
    const std::string counted = plat::ReadFile(PathOf(serialName)).value_or("");
    const uint32_t serial = counted.size() < sizeof serial_ ? 0 : ReadLittle<uint32_t>(counted, 0);
    if (IsCurrent(serial)) return true;
    serial_ = serial;
    indexFile_ = plat::Descriptor(open(PathOf(indexName).c_str(), O_RDONLY | O_CLOEXEC));
    index_ = CacheIndex::Parse(indexFile_ ? plat::ReadRest(indexFile_.Get()).value_or("") : "");
    Drop([](const DeviceCacheEntry& each) { return each.key.empty(); });
    return true;
}

// Readers see the old file or the whole new one. Only a body for which another goes is forced to the disk:
// one that a power cut has damaged is a miss.
bool DeviceCache::Replace(const std::string& name, std::string_view bytes, bool mustLast) const {
    const std::string draft = PathOf("new");
    std::ofstream file(draft, std::ios::binary);
    file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    file.close();
    if (file && (!mustLast || IsOnDisk(draft)) && std::rename(draft.c_str(), PathOf(name).c_str()) == 0)
        return true;
    unlink(draft.c_str());
    return false;
}

// Bodies go only when no index lists them any more. After a failure the index on disk holds.
bool DeviceCache::Commit(const std::vector<uint32_t>& gone) {
    indexFile_.Close();
    if (!Replace(indexName, index_.Bytes())) return false;
    indexFile_ = plat::Descriptor(open(PathOf(indexName).c_str(), O_RDONLY | O_CLOEXEC));
    std::string counted;
    AppendLittle(counted, ++serial_);
    (void)Replace(serialName, counted); // the index file has another identity, too
    for (const uint32_t number : gone) unlink(PathOf(std::to_string(number)).c_str());
    return true;
}

bool DeviceCache::Wipe() {
    unlink(PathOf(indexName).c_str()); // first, since numbers are given anew
    std::error_code error, ignored;
    fs::create_directories(folder_, error);
    for (fs::directory_iterator each(folder_, error), end; !error && each != end; each.increment(error))
        fs::remove(each->path(), ignored);
    index_ = {};
    serial_ = 0;
    return Commit({}) && Replace(versionName, VersionBytes());
}

// What a reader gets there.
const DeviceCacheEntry* DeviceCache::Find(const CachePlace& place) const {
    const std::string key = MakeKey(place);
    const DeviceCacheEntry* own = index_.Find(PersonalKey(key, place));
    const DeviceCacheEntry* entry = own ? own : index_.Find(key);
    const bool isForeign = entry && entry->kind == ContentKind::Script && entry->dialect != dialect;
    return isForeign ? nullptr : entry;
}

std::optional<CacheEntry> DeviceCache::Lookup(const CachePlace& place) {
    const Turn turn(*this);
    const DeviceCacheEntry* entry = turn ? Find(place) : nullptr;
    if (!entry) return {};
    std::optional<std::string> body = plat::ReadFile(PathOf(std::to_string(entry->number)), entry->length);
    if (body && body->size() == entry->length && ChecksumOf(*body) == entry->checksum)
        return CacheEntry{entry->kind, std::move(*body), entry->isOfUse};
    Drop([damaged = entry->number](const DeviceCacheEntry& each) { return each.number == damaged; });
    return {};
}

bool DeviceCache::Store(const CachePlace& place, const std::string& lastModified, const CacheEntry& entry) {
    const std::optional<int64_t> time = ParseLastModified(lastModified);
    if (!time || entry.bytes.size() > UINT32_MAX) return false;
    const Turn turn(*this);
    if (!turn) return false;
    const std::string common = MakeKey(place), personal = PersonalKey(common, place);
    const std::string& key = place.isPersonal ? personal : common;
    const bool isSuccessor = Find(place);
    const uint32_t number = index_.TakeNumber();
    if (!Replace(std::to_string(number), entry.bytes, isSuccessor)) return false;
    std::vector<uint32_t> gone = index_.RemoveIf(
        [&](const DeviceCacheEntry& each) { return each.key == key || each.key == personal; });
    index_.Append({number, static_cast<uint32_t>(entry.bytes.size()), entry.kind, *time, key, dialect,
                   ChecksumOf(entry.bytes), entry.isOfUse});
    std::ranges::copy(index_.Evict(limit_), std::back_inserter(gone));
    if (Commit(gone)) return true;
    unlink(PathOf(std::to_string(number)).c_str());
    return false;
}

void DeviceCache::MarkUseless(const CachePlace& place) {
    const Turn turn(*this);
    const DeviceCacheEntry* entry = turn ? Find(place) : nullptr;
    if (!entry || !entry->isOfUse) return;
    index_.MarkUseless(entry->key);
    Commit({});
}

void DeviceCache::Delete(const CachePlace& place, bool isPrefix) {
    const Turn turn(*this);
    if (!turn) return;
    const bool isOne = !place.path.empty() && !isPrefix;
    if (!isOne && place.host.empty()) return void(Wipe());
    const std::string prefix = ServerPrefix(place.host, place.port) + Capitals(place.path);
    const std::string start = isOne ? prefix + ':' : prefix;
    Drop([&](const DeviceCacheEntry& each) { return each.key.starts_with(start); });
}

void DeviceCache::Drop(const std::function<bool(const DeviceCacheEntry&)>& goes) {
    const std::vector<uint32_t> gone = index_.RemoveIf(goes);
    if (gone.empty() || Commit(gone)) return;
    // On a full disk the entries stay listed, but no longer hit.
    for (const uint32_t number : gone) unlink(PathOf(std::to_string(number)).c_str());
}

int64_t DeviceCache::NewestTime(const std::string& host, int32_t port) {
    const Turn turn(*this);
    if (!turn) return 0;
    const std::string prefix = ServerPrefix(host, port);
    std::optional<int64_t> newest;
    for (const DeviceCacheEntry& entry : index_.Entries())
        if (entry.key.starts_with(prefix)) newest = std::max(newest.value_or(INT64_MIN), entry.lastModified);
    return newest.value_or(0);
}

// The last one's name is kept as a personal entry without a path and a body.
void DeviceCache::OnSignedIn(const std::string& host, int32_t port, const std::string& userName) {
    const Turn turn(*this);
    const std::string prefix = ServerPrefix(host, port), mark = prefix + ' ' + userName + ' ';
    if (!turn || index_.Find(mark)) return;
    Drop([&](const DeviceCacheEntry& each) { return IsOfServer(each.key, prefix) && IsPersonal(each.key); });
    index_.Append({.number = index_.TakeNumber(), .key = mark});
    Commit({});
}
