// Names of files, between the engine's texts (code page 932, "/" or "\", any letter case) and the disk
// (UTF-8). Reading, writing and temporary files are in files.h.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace plat {

// The name on disk for any path text that scripts, settings or file URLs hold. Scripts were written for a
// system that ignores letter case, so a name that is missing is sought in other spellings. Empty when the
// text holds a zero byte: it names no file.
std::string DiskName(std::string_view narrowPath);
std::string DiskName(std::u16string_view widePath);

// The spelling that files and folders have on disk, in letter case and twins (twin_characters.h); parts that
// do not exist stay as they are.
std::string SpellAsOnDisk(const std::string& diskName);

// A name or path from the disk as the engine writes it, so that DiskName leads back to it: what code page 932
// lacks is marked (name_marks.h). A name without its path needs its folder, with "/" at the end.
std::string NarrowName(const std::string& diskName, const std::string& folder = {});

// The same for all names of a folder at once. It is only searched for those that differ in letter case or
// twins.
std::vector<std::string> NarrowNames(const std::vector<std::string>& diskNames, const std::string& folder);

// The other way for one name, as it is written.
std::string Utf8FromName(std::string_view narrowName);

// The path of a URL in UTF-8 as the engine writes it. Both kinds of slashes separate its parts.
std::string NarrowPath(std::string_view urlPath);

// Like NarrowName, for URLs: no letter of it would be taken for a sign of them.
std::string UrlPath(const std::string& diskName, const std::string& folder = {});

// The only maker of file URLs: three slashes, since engine URLs read one slash as "relative". A relative name
// counts from the working folder. No value for an empty name.
std::optional<std::string> FileUrl(const std::string& diskName);

} // namespace plat
