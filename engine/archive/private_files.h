// The files that the designer keeps for one person beside those of a project.
#pragma once

#include "engine/archive/folder_list.h"

// "menu_ozr.lck" for "menu.ozr": it tells who has the file open, and holds the unsaved text.
std::string LockNameOf(const std::string& fileName);

// A lock beside its file, a backup, or a side file with settings. They belong into no archive, and a search
// would find each text twice.
bool IsPrivateFile(const std::string& name, const std::vector<FolderEntry>& folder);
