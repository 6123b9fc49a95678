#include "engine/text/path_text.h"

#include "platform/base/text/codepage.h"

#include <algorithm>

std::string BackslashToSlash(std::string path) {
    for (size_t at = 0; at < path.size(); at += plat::CharLength(path, at))
        if (path[at] == '\\') path[at] = '/';
    return path;
}

// Neither "/" nor ":" can be a second byte.
std::string SlashToBackslash(std::string path) {
    std::replace(path.begin(), path.end(), '/', '\\');
    return path;
}

std::string PathToUrlPath(std::string path) {
    path = BackslashToSlash(std::move(path));
    std::replace(path.begin(), path.end(), ':', '|');
    return path;
}
