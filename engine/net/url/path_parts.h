// Paths as URLs and scripts write them, taken apart and joined as texts; nothing is looked up on disk.
#pragma once

#include <string>
#include <string_view>

// "app/forms/main.ozr" gives "app/forms" and "main.ozr"; without a folder it is "/".
void SplitPath(std::string_view path, std::string& folder, std::string& name);

// The relative part is joined with the folder's own kind of separator, even when it begins with one.
std::string CombinePath(std::string_view folder, std::string_view relative);

// Takes out "." and ".." segments that a separator follows.
std::string NormalizePath(std::string_view path);

// Either kind of slash stands there.
bool IsSeparator(std::string_view path, size_t i);
