// Paths as scripts write them, in code page 932: "/" is the root of their file system, not of the disk.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The whole path without ".", ".." and doubled slashes, which never leads out of "/"; relative ones count
// from the current folder. No value for texts that are no path: with three dots in a row or a zero byte.
std::optional<std::string> NormalPath(std::string_view path, std::string_view currentFolder);

// Both whole paths; letter case is ignored.
bool IsPathAtOrBelow(std::string_view path, std::string_view folder);

struct PathEnds {
    std::string_view folder, name; // "/a/b": "/a" and "b"; "/a": "" and "a"
};
PathEnds CutPath(std::string_view path);

// Every piece that a slash ends, and what follows the last one.
std::vector<std::string_view> SplitPath(std::string_view path);

std::string_view PathSuffix(std::string_view path); // behind the last dot

// With one slash in between, however many there are already.
void AppendToPath(std::string& path, std::string_view part);
