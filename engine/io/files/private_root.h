// The folder in which the scripts of one origin keep their own files.
#pragma once

#include "engine/net/url/script_origin.h"

#include <optional>

std::string PrivateRootName(const std::string& workFolder, const ScriptOrigin& origin); // on disk

// That name; the folder is made when it is missing. None: the disk does not allow it.
std::optional<std::string> OpenPrivateRoot(const std::string& workFolder, const ScriptOrigin& origin);
