// The file that a dialog offers when a server's script has named it: one Enter must not open the user's keys,
// nor write what the next login starts.
#pragma once

#include <string>
#include <vector>

// As it was named, unless that is hidden, or lies in a hidden folder that is none of the script's own: then
// the same name in the user's home folder.
std::string ProposedFile(std::string diskName, const std::vector<std::string>& ownFolders);

bool HasHiddenPart(const std::string& path);
