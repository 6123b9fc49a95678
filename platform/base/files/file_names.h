// Names of files, between the engine's texts (code page 932, "/" or "\", any letter case) and the disk
// (UTF-8). Reading, writing and temporary files are in files.h.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace plat {

// The name on disk for any path text that scripts, settings or file URLs hold. Scripts were written for a
// system that ignores letter case, so a name that is missing is sought in other spellings. Empty when the
// text holds a zero byte: it names no file.
std::string DiskName(std::string_view narrowPath);
std::string DiskName(std::u16string_view widePath);

// The letter case that files and folders have on disk; parts that do not exist stay as they are.
std::string SpellAsOnDisk(const std::string& diskName);

// A name or path from the disk as the engine writes it; no value for one that DiskName could not lead back
// to.
std::optional<std::string> NarrowName(std::string_view diskName);

// The only maker of file URLs: three slashes, since engine URLs read one slash as "relative". A relative name
// counts from the working folder. No value for names without a narrow form.
std::optional<std::string> FileUrl(const std::string& diskName);

} // namespace plat
