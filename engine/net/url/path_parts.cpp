#include "engine/net/url/path_parts.h"

#include "engine/text/narrow_find.h"

#include <vector>

namespace {

bool IsParentSegment(std::string_view path, size_t separator) {
    return path.substr(separator + 1, 2) == ".." && IsSeparator(path, separator + 3);
}

bool IsSameSegment(std::string_view path, size_t separator) {
    return path.substr(separator + 1, 1) == "." && IsSeparator(path, separator + 2);
}

} // namespace

bool IsSeparator(std::string_view path, size_t i) {
    return i < path.size() && (path[i] == '/' || path[i] == '\\');
}

void SplitPath(std::string_view path, std::string& folder, std::string& name) {
    constexpr size_t none = std::string_view::npos;
    size_t runStart = none, runEnd = 0; // the last run of separators
    for (size_t i = FindAnyOf(path, "/:\\|?"); i < path.size() && path[i] != '?';
         i = FindAnyOf(path, "/:\\|?", i + 1)) {
        if (runStart == none || i != runEnd) runStart = i;
        runEnd = i + 1;
    }
    const bool hasFolder = runStart != none && runStart > 0;
    const std::string whole(path); // the results may be the argument's own text
    folder = hasFolder ? whole.substr(0, runStart) : "/";
    name = whole.substr(runEnd);
}

std::string CombinePath(std::string_view folder, std::string_view relative) {
    const bool hasBackslash = FindAnyOf(folder, "\\") < folder.size();
    size_t last = 0;
    for (size_t i = 0; i < folder.size(); i += plat::CharLength(folder, i)) last = i;
    if (IsSeparator(folder, last) && last + 1 == folder.size()) folder.remove_suffix(1);
    std::string joined(folder);
    if (relative.empty()) {
        if (folder.size() == 2 && folder[1] == ':') joined += '\\';
    } else {
        if (!IsSeparator(relative, 0)) joined += hasBackslash ? '\\' : '/';
        joined += relative;
    }
    return NormalizePath(joined);
}

std::string NormalizePath(std::string_view path) {
    std::string normal;
    std::vector<size_t> separators; // places in the normal path
    for (size_t i = 0; i < path.size();) {
        const size_t length = plat::CharLength(path, i);
        const bool isSeparator = length == 1 && IsSeparator(path, i);
        if (isSeparator && IsParentSegment(path, i)) {
            normal.resize(separators.empty() ? 0 : separators.back());
            if (!separators.empty()) separators.pop_back();
            i += 3;
        } else if (isSeparator && IsSameSegment(path, i)) {
            i += 2;
        } else {
            if (isSeparator) separators.push_back(normal.size());
            normal.append(path, i, length);
            i += length;
        }
    }
    return normal;
}
