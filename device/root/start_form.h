// The script that shows when no application is named: a field for an address, and the bookmarks.
#pragma once

#include <optional>
#include <string>

class DeviceTexts;

// The file in the settings folder beside the program, or else the one in the data folder, which is written
// when it is missing or still is as an earlier version wrote it. None when neither can be had.
std::optional<std::string> FindStartForm(const std::string& baseFolder, const std::string& dataFolder,
                                         const DeviceTexts& texts);
