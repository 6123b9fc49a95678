// The dialogs that belong to the runtime rather than to an application.
#pragma once

#include "device/dialogs/shell_dialog.h"

#include <optional>

class DeviceSettings;

// Stands in for the start form. The server that the user has named.
std::optional<std::string> RunServerDialog(const DialogPlace& place, const DeviceSettings& settings);

// The size that the user wants, in megabytes. The cache's size is none while it is off.
std::optional<int> RunCacheSizeDialog(const DialogPlace& place, std::optional<int> size,
                                      std::function<void()> clear);

void RunAboutDialog(const DialogPlace& place);
