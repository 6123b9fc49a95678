// Changes to many keys of the settings store, in one write.
#pragma once

#include "platform/base/files/settings.h"

namespace plat {

struct SettingsBatch {
    struct Item {
        std::u16string path;
        std::u16string name;
        std::optional<Setting> value; // none deletes it
    };
    std::vector<Item> items;

    bool Write(SettingsOwner owner = SettingsOwner::User) const;
};

} // namespace plat
