#include "platform/base/files/real_place.h"

#include <algorithm>
#include <filesystem>
#include <optional>

namespace fs = std::filesystem;

namespace plat {

namespace {

// The library stops at a link to nothing, through which a file can be created all the same.
std::optional<fs::path> Follow(const fs::path& name, int linksLeft = 40) {
    std::error_code error;
    const fs::path known = fs::weakly_canonical(name, error);
    if (error || name.empty() || linksLeft == 0) return {};
    fs::path place;
    for (auto part = known.begin(); part != known.end(); ++part) {
        if (part->empty() || !fs::is_symlink(place /= *part, error)) continue;
        fs::path target = place.parent_path() / fs::read_symlink(place, error);
        while (++part != known.end()) target /= *part;
        return error ? std::nullopt : Follow(target, linksLeft - 1);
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
