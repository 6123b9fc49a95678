// Files in folders that somebody else may have filled: a name there can be a pipe, a device, or a link to a
// file of this user's.
#pragma once

#include "platform/base/files/files.h"

#include <sys/types.h>

namespace plat {

// Like ReadFile, also through links, but never waits for a pipe nor reads a device that does not end.
std::optional<std::string> ReadPlainFile(const std::string& name, uint64_t limit = noLimit,
                                         std::error_code* error = nullptr);

// Like WriteFile, but a link, a pipe or a device of this name gives way to the new file, and what it led to
// stays as it is.
[[nodiscard]] std::error_code ReplaceFile(const std::string& name, std::string_view bytes,
                                          unsigned rights = 0666);

// Of a file that was made here. It stays as it is where the disk knows no rights, and may even call it
// somebody else's, who alone could change them.
bool SetRights(int file, mode_t rights);

// For an open file that replaces another one. Only an administrator can keep another owner. For others the
// new file is theirs, but stays its group's, or one save would lock the colleagues out.
bool TakeRights(int file, const std::string& replaced);

} // namespace plat
