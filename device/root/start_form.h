// The script that shows when no application is named: a field for an address, and the bookmarks.
#pragma once

#include <functional>
#include <optional>
#include <string>

class DeviceTexts;

// The file in the settings folder beside the program, or else the one in the data folder, which is written
// when it is missing or still is as an earlier version wrote it. None when neither can be had. The first is
// passed over when this user may not read it, and told.
std::optional<std::string> FindStartForm(const std::string& baseFolder, const std::string& dataFolder,
                                         const DeviceTexts& texts,
                                         const std::function<void(const std::string& name)>& onUnreadable);
