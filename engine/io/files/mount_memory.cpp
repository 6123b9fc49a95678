#include "engine/io/files/mount_memory.h"

#include "engine/io/files/file_proposal.h"
#include "engine/io/files/virtual_tree.h"
#include "platform/base/files/files.h"
#include "platform/base/files/real_place.h"
#include "platform/base/text/codepage.h"

#include <mntent.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <memory>

namespace fs = std::filesystem;

namespace {

const std::u16string settings = u"Software\\Vyrn Software\\yoxbrowser\\4.1\\Settings\\";

bool IsBelowHome(const std::string& folder) {
    const std::string home = plat::HomeFolder();
    return !plat::LeadsIntoFolder("/", home) && plat::LeadsIntoFolder(folder, home) &&
           !plat::LeadsIntoFolder(home, folder);
}

bool IsOnRemovableMedium(const std::string& folder) {
    const std::unique_ptr<FILE, int (*)(FILE*)> mounts(setmntent("/proc/self/mounts", "r"), endmntent);
    while (const mntent* each = mounts ? getmntent(mounts.get()) : nullptr) {
        const std::string_view medium = each->mnt_dir;
        const bool isRemovable = medium.starts_with("/media/") || medium.starts_with("/run/media/");
        if (isRemovable && plat::LeadsIntoFolder(folder, each->mnt_dir)) return true;
    }
    return false;
}

bool CanReadAll(const fs::path& folder) {
    std::error_code error;
    for (fs::directory_iterator each(folder, error), end; !error && each != end; each.increment(error))
        if (each->symlink_status(error); error) return false;
    return !error;
}

} // namespace

bool IsMountableFolder(const std::string& folder) {
    std::error_code error;
    const fs::path real = fs::canonical(folder, error);
    if (error || !fs::is_directory(real, error) || HasHiddenPart(real)) return false;
    return (IsBelowHome(real) || IsOnRemovableMedium(real)) && CanReadAll(real);
}

bool IsListedForMounts(const std::string& folder) {
    for (const auto owner : {plat::SettingsOwner::Machine, plat::SettingsOwner::User}) {
        const auto key = plat::SettingsKey::Open(settings + u"MountableFolders", false, owner);
        for (const std::u16string& name : key ? key->Names() : std::vector<std::u16string>()) {
            const std::string listed = plat::Utf8FromWide(key->GetText(name).value_or(u""));
            if (plat::LeadsIntoFolder(folder, listed) && plat::LeadsIntoFolder(listed, folder)) return true;
        }
    }
    return false;
}

namespace {

std::u16string PathFor(std::string_view origin) {
    return settings + u"mtab\\" + plat::FromNarrow(origin);
}

} // namespace

std::optional<MountMemory> MountMemory::Open(std::string_view origin) {
    auto key = plat::SettingsKey::Open(PathFor(origin), true);
    return key ? std::optional(MountMemory(std::move(*key))) : std::nullopt;
}

void MountMemory::Move(std::string_view from, std::string_view to) {
    const auto source = plat::SettingsKey::Open(PathFor(from));
    auto target = source ? plat::SettingsKey::Open(PathFor(to), true) : std::nullopt;
    if (!target) return;
    std::vector<std::pair<std::u16string, plat::Setting>> mounts;
    for (const std::u16string& point : source->Names())
        if (const auto entry = source->Get(point)) mounts.emplace_back(point, *entry);
    if (target->SetAll(mounts)) plat::SettingsKey::DeleteTree(PathFor(from));
}

// "1;" or "0;" and the folder; 1: the user wants to be asked no more.
std::optional<MountMemory::Entry> MountMemory::Find(std::string_view point) {
    const auto text = key_.GetText(plat::FromNarrow(point));
    if (!text) return {};
    if (text->size() > 2 && (text->starts_with(u"1;") || text->starts_with(u"0;")))
        return Entry{plat::Utf8FromWide(text->substr(2)), text->front() == u'1'};
    Forget(point);
    return {};
}

bool MountMemory::Keep(std::string_view point, const Entry& entry) {
    return key_.Set(plat::FromNarrow(point),
                    (entry.asksNoMore ? u"1;" : u"0;") + plat::WideFromUtf8(entry.folder));
}

bool MountMemory::Forget(std::string_view point) {
    const std::u16string name = plat::FromNarrow(point);
    return !key_.Get(name) || key_.Delete(name);
}
