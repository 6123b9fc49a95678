#include "platform/base/files/real_place.h"

#include <algorithm>
#include <filesystem>
#include <optional>
#include <vector>

namespace fs = std::filesystem;

namespace plat {

namespace {

// Part by part, and on through what is not there: a file can be created through a link to nothing. One look
// at each part is enough, as another program can delete it before a second.
std::optional<fs::path> Follow(const fs::path& name) {
    int linksLeft = 40;
    std::error_code error;
    fs::path place;
    std::vector<fs::path> ahead; // the next part is the last one
    const auto goThrough = [&](const fs::path& path) {
        const std::vector<fs::path> parts(path.begin(), path.end());
        ahead.insert(ahead.end(), parts.rbegin(), parts.rend());
    };
    goThrough(name.empty() ? name : fs::absolute(name, error));
    while (!error && !ahead.empty()) {
        const fs::path part = std::move(ahead.back());
        ahead.pop_back();
        if (part == "..") place = place.parent_path();
        if (part.empty() || part == "." || part == "..") continue;
        const fs::path target = fs::read_symlink(place / part, error);
        const bool isLink = !error;
        if (error == std::errc::invalid_argument || error == std::errc::no_such_file_or_directory ||
            error == std::errc::not_a_directory)
            error.clear();
        if (!isLink) place /= part;
        if (isLink && linksLeft-- == 0) return {};
        if (isLink) goThrough(target);
    }
    return error || place.empty() ? std::nullopt : std::optional(place);
}

} // namespace

std::string RealPlace(const std::string& name) {
    return Follow(name).value_or("");
}

bool LeadsIntoFolder(const std::string& name, const std::string& folder) {
    const auto outer = Follow(folder), inner = Follow(name);
    return outer && inner && std::ranges::mismatch(*outer, *inner).in1 == outer->end();
}

} // namespace plat
