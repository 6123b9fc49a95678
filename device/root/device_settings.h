// What the runtime keeps in the user's settings: the cache's size, the login server and the bookmarks. What
// the user has not set comes from the machine's settings.
#pragma once

#include "platform/base/files/settings.h"

#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct Bookmark {
    std::string url, title;

    // Whoever sees only the title would take the bookmark for that of the other address.
    bool NamesAnotherAddress() const;
};

class DeviceSettings {
public:
    static std::u16string KeyPath(std::u16string_view subkey);
    // One of the switches that whoever builds a device sets for all its users.
    static std::optional<int> MachineSwitch(std::u16string_view name);

    // A first start writes the defaults. What cannot be read stays as it is by default.
    void Load(const std::string& dataFolder);

    bool usesCache = true;
    int cacheSize = 0; // in megabytes; 0: no limit
    bool SaveCache(const std::string& folder) const { return WriteCache(folder, true); }

    const std::string& GetServer() const { return server_; }

    // For any thread. Only the one bookmark is written, so that those of other runtimes stay. False: the
    // change holds for this run only.
    std::vector<Bookmark> GetBookmarks() const;
    bool AddBookmark(const std::string& url, const std::string& title); // an empty title keeps the old one
    bool RemoveBookmark(const std::string& url);

private:
    void LoadBookmark(Bookmark mark);
    void ReadCache(const plat::SettingsKey& key);
    bool WriteCache(const std::string& folder, bool isChosen) const;
    std::vector<Bookmark>::iterator Find(const std::string& url);

    std::string server_;
    mutable std::mutex mutex_; // guards the bookmarks
    std::vector<Bookmark> bookmarks_;
};
