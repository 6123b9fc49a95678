#include "platform/base/files/settings.h"

#include "platform/base/files/descriptor.h"
#include "platform/base/files/files.h"
#include "platform/base/files/settings_batch.h"
#include "platform/base/files/settings_text.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/number_text.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <memory>
#include <mutex>

namespace plat {

namespace {

using Records = std::shared_ptr<const SettingsRecords>;

// The file as last read. The open descriptor keeps its number on disk from being given to a newer file, so
// equal numbers and times mean equal content.
struct CachedFile {
    Descriptor file;
    struct stat status{};
    Records records;
};

bool IsSameFile(const struct stat& a, const struct stat& b) {
    return a.st_dev == b.st_dev && a.st_ino == b.st_ino && a.st_size == b.st_size &&
           a.st_mtim.tv_sec == b.st_mtim.tv_sec && a.st_mtim.tv_nsec == b.st_mtim.tv_nsec;
}

// Null when there is a file that cannot be read: nobody may then write over it.
Records ReadRecords(const std::string& name) {
    static std::mutex lock;
    static std::map<std::string, CachedFile> cache;
    const std::lock_guard guard(lock);
    Descriptor file(open(name.c_str(), O_RDONLY | O_CLOEXEC));
    if (!file) return errno == ENOENT ? std::make_shared<SettingsRecords>() : nullptr;
    struct stat status{};
    if (fstat(file.Get(), &status) != 0) return nullptr;
    CachedFile& cached = cache[name];
    if (cached.records && IsSameFile(status, cached.status)) return cached.records;
    const std::optional<std::string> text = ReadRest(file.Get());
    if (!text) return nullptr;
    cached = {std::move(file), status, std::make_shared<SettingsRecords>(ParseSettings(*text))};
    return cached.records;
}

Descriptor LockForWriting(const std::string& name) {
    Descriptor lock(open((name + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
    while (lock && flock(lock.Get(), LOCK_EX) != 0)
        if (errno != EINTR) lock.Close();
    return lock;
}

// The change answers whether there is something to write; without it nothing is written and the result is
// false.
bool Change(SettingsOwner owner, const std::function<bool(SettingsRecords&)>& change) {
    const std::string name = SettingsFileName(owner);
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(name).parent_path(), ignored);
    const Descriptor lock = LockForWriting(name);
    if (!lock) return false;
    const Records old = ReadRecords(name);
    if (!old) return false;
    SettingsRecords records = *old;
    return change(records) &&
           !WriteFile(name, FormatSettings(records), owner == SettingsOwner::User ? 0600 : 0644);
}

// Empty for paths that a line of the file cannot hold.
std::u16string CleanPath(std::u16string_view path) {
    std::u16string clean;
    for (char16_t unit : path) {
        if (unit < u' ') return {};
        if (unit != u'\\' || (!clean.empty() && clean.back() != u'\\')) clean += unit;
    }
    if (clean.ends_with(u'\\')) clean.pop_back();
    return clean;
}

bool IsBelow(std::u16string_view path, std::u16string_view top) {
    return path.size() > top.size() && path[top.size()] == u'\\' &&
           EqualsInAnyCase(path.substr(0, top.size()), top);
}

std::string UserFolder() {
    const char* config = std::getenv("XDG_CONFIG_HOME");
    if (config && config[0] == '/') return std::string(config) + "/yox";
    return HomeFolder() + "/.config/yox";
}

} // namespace

std::string SettingsFileName(SettingsOwner owner) {
    const char* moved = std::getenv("YOX_SETTINGS_FOLDER");
    if (owner == SettingsOwner::Machine)
        return moved ? std::string(moved) + "/machine.settings" : "/etc/yox/settings";
    return moved ? std::string(moved) + "/user.settings" : UserFolder() + "/settings";
}

std::optional<SettingsKey> SettingsKey::Open(std::u16string_view path, bool create, SettingsOwner owner) {
    const std::u16string clean = CleanPath(path);
    if (clean.empty()) return std::nullopt;
    const Records records = ReadRecords(SettingsFileName(owner));
    if (!records) return std::nullopt;
    const bool exists = records->contains(clean) ||
                        std::any_of(records->begin(), records->end(),
                                    [&](const auto& record) { return IsBelow(record.first, clean); });
    const auto add = [&](SettingsRecords& changed) { return changed.try_emplace(clean), true; };
    if (!exists && !(create && Change(owner, add))) return std::nullopt;
    return SettingsKey(clean, owner);
}

bool SettingsKey::DeleteTree(std::u16string_view path, SettingsOwner owner) {
    const std::u16string clean = CleanPath(path);
    if (clean.empty()) return false;
    return Change(owner, [&](SettingsRecords& records) {
        return std::erase_if(records, [&](const auto& record) {
                   return EqualsInAnyCase(record.first, clean) || IsBelow(record.first, clean);
               }) > 0;
    });
}

std::optional<Setting> SettingsKey::Get(std::u16string_view name) const {
    const Records records = ReadRecords(SettingsFileName(owner_));
    if (!records) return std::nullopt;
    const auto record = records->find(path_);
    const Setting* value = record == records->end() ? nullptr : record->second.Find(name);
    return value ? std::optional(*value) : std::nullopt;
}

std::optional<std::u16string> SettingsKey::GetText(std::u16string_view name) const {
    const std::optional<Setting> value = Get(name);
    const auto* text = value ? std::get_if<std::u16string>(&*value) : nullptr;
    return text ? std::optional(*text) : std::nullopt;
}

std::optional<int32_t> SettingsKey::GetNumber(std::u16string_view name) const {
    const std::optional<Setting> value = Get(name);
    if (!value || std::holds_alternative<SettingBytes>(*value)) return std::nullopt;
    if (const auto* number = std::get_if<uint32_t>(&*value)) return static_cast<int32_t>(*number);
    return ParseInt(Utf8FromWide(std::get<std::u16string>(*value)));
}

bool SettingsKey::Set(std::u16string_view name, const Setting& value) {
    return SetAll({{std::u16string(name), value}});
}

bool SettingsKey::SetAll(const std::vector<std::pair<std::u16string, Setting>>& values) {
    return Change(owner_, [&](SettingsRecords& records) {
        SettingsRecord& record = records[path_];
        for (const auto& [name, value] : values) record.Set(name, value);
        return true;
    });
}

bool SettingsKey::Delete(std::u16string_view name) {
    return Change(owner_, [&](SettingsRecords& records) {
        const auto record = records.find(path_);
        return record != records.end() && record->second.Erase(name);
    });
}

bool SettingsBatch::Write(SettingsOwner owner) const {
    return items.empty() || Change(owner, [&](SettingsRecords& records) {
               for (const Item& item : items) {
                   const std::u16string path = CleanPath(item.path);
                   if (path.empty()) return false;
                   SettingsRecord& record = records[path];
                   if (item.value)
                       record.Set(item.name, *item.value);
                   else
                       record.Erase(item.name);
               }
               return true;
           });
}

std::vector<std::u16string> SettingsKey::Names() const {
    std::vector<std::u16string> names;
    const Records records = ReadRecords(SettingsFileName(owner_));
    const auto record = records ? records->find(path_) : SettingsRecords::const_iterator();
    if (records && record != records->end())
        for (const auto& value : record->second.values) names.push_back(value.first);
    return names;
}

} // namespace plat
