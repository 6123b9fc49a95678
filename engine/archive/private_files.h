// What lies in a project's folder and is no part of the project.
#pragma once

#include "engine/archive/folder_list.h"

#include <span>
#include <string_view>

// What version controls keep beside the files. It can hold passwords and all that was ever deleted, so only
// somebody who names it himself gets it. In a further working copy, that of git is a file.
std::span<const std::string_view> VersionControlNames();
bool IsVersionControl(const FolderEntry& entry);

// "menu_ozr.lck" for "menu.ozr": it tells who has the file open, and holds the unsaved text.
std::string LockNameOf(const std::string& fileName);
constexpr std::string_view lockHeading = "/***** yoxdesigner Managed *****/\r\n";

// A lock, also of a file that has gone, a backup, a side file with settings, or what CVS keeps of a file that
// it has merged. They belong into no archive, and a search would find each text twice.
bool IsPrivateFile(const std::string& folder, const std::string& name,
                   const std::vector<FolderEntry>& entries);
