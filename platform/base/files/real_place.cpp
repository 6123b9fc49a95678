#include "platform/base/files/real_place.h"

#include <algorithm>
#include <filesystem>
#include <optional>

namespace fs = std::filesystem;

namespace plat {

namespace {

// The library stops at a link to nothing, through which a file can be created all the same.
std::optional<fs::path> FollowOnce(const fs::path& name, std::error_code& error, int linksLeft = 40) {
    const fs::path known = fs::weakly_canonical(name, error);
    if (error || name.empty() || linksLeft == 0) return {};
    fs::path place;
    for (auto part = known.begin(); part != known.end(); ++part) {
        if (part->empty() || !fs::is_symlink(place /= *part, error)) continue;
        fs::path target = place.parent_path() / fs::read_symlink(place, error);
        while (++part != known.end()) target /= *part;
        return error ? std::nullopt : FollowOnce(target, error, linksLeft - 1);
    }
    return place;
}

// What another program deletes meanwhile is missed at a place where it was just seen: the next look tells.
std::optional<fs::path> Follow(const fs::path& name) {
    constexpr int mostLooks = 100;
    std::optional<fs::path> place;
    std::error_code error;
    for (int look = 0; look < mostLooks; look++) {
        place = FollowOnce(name, error);
        if (place || error != std::errc::no_such_file_or_directory) break;
    }
    return place;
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
