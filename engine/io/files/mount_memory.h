// Which real folders scripts may mount in their file system, and what the user said about them before.
#pragma once

#include "platform/base/files/settings.h"

#include <optional>
#include <string>
#include <string_view>

// Folders below the user's home and on removable media, without hidden ones: those hold settings and keys.
bool IsMountableFolder(const std::string& folder);

// Hosts without a user interface agree only to folders that the settings list: texts under
// "Software\Vyrn Software\yoxbrowser\4.1\Settings\MountableFolders", of the machine or the user.
bool IsListedForMounts(const std::string& folder);

// The folders that the scripts of one origin had mounted, by mount point.
class MountMemory {
public:
    struct Entry {
        std::string folder; // on disk
        bool asksNoMore = false;
    };

    // By the name under which the origin stores. None: the settings cannot be written.
    static std::optional<MountMemory> Open(std::string_view origin);
    static void Move(std::string_view from, std::string_view to);

    std::optional<Entry> Find(std::string_view point); // an entry that makes no sense is removed
    bool Keep(std::string_view point, const Entry& entry);
    bool Forget(std::string_view point);

private:
    explicit MountMemory(plat::SettingsKey key) : key_(std::move(key)) {}

    plat::SettingsKey key_;
};
