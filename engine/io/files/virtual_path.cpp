#include "engine/io/files/virtual_path.h"

#include "engine/text/ignore_case.h"
#include "engine/text/path_text.h"

#include <algorithm>

// "/" and "." are never second bytes, so plain searches find them.

std::optional<std::string> NormalPath(std::string_view path, std::string_view currentFolder) {
    std::string whole = BackslashToSlash(std::string(path));
    if (whole.find("...") != whole.npos || whole.find('\0') != whole.npos) return {};
    if (!whole.empty() && whole[0] != '/') whole.insert(0, std::string(currentFolder) + "/");
    std::vector<std::string_view> parts;
    for (const std::string_view part : SplitPath(whole)) {
        if (part == "..") {
            if (!parts.empty()) parts.pop_back();
        } else if (!part.empty() && part != ".") {
            parts.push_back(part);
        }
    }
    std::string normal;
    for (const std::string_view part : parts) normal.append("/").append(part);
    return normal.empty() ? "/" : normal;
}

bool IsPathAtOrBelow(std::string_view path, std::string_view folder) {
    if (folder == "/") return true;
    return EqualsIgnoreCase(path.substr(0, folder.size()), folder) &&
           (path.size() == folder.size() || path[folder.size()] == '/');
}

PathEnds CutPath(std::string_view path) {
    const size_t slash = path.rfind('/');
    if (slash == path.npos) return {{}, path};
    return {path.substr(0, slash), path.substr(slash + 1)};
}

std::vector<std::string_view> SplitPath(std::string_view path) {
    std::vector<std::string_view> pieces;
    for (size_t slash; (slash = path.find('/')) != path.npos; path.remove_prefix(slash + 1))
        pieces.push_back(path.substr(0, slash));
    if (!path.empty()) pieces.push_back(path);
    return pieces;
}

std::string_view PathSuffix(std::string_view path) {
    const size_t dot = path.rfind('.');
    return dot == path.npos ? std::string_view() : path.substr(dot + 1);
}

void AppendToPath(std::string& path, std::string_view part) {
    if (path.ends_with('/'))
        part.remove_prefix(std::min(part.find_first_not_of('/'), part.size()));
    else if (!part.empty() && part[0] != '/')
        path += '/';
    path += part;
}
