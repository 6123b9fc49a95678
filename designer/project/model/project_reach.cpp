#include "designer/project/model/project_reach.h"

#include "platform/base/files/files.h"
#include "platform/base/files/real_place.h"

#include <filesystem>

namespace fs = std::filesystem;

namespace {

// Not there counts, too: somebody may be about to write it.
bool CanBePlainFile(const fs::path& name) {
    std::error_code error;
    return !fs::exists(name, error) || fs::is_regular_file(name, error);
}

bool IsHiddenAtHome(const std::string& name) {
    std::error_code error;
    const fs::path home = fs::weakly_canonical(plat::HomeFolder(), error);
    const std::string place = fs::weakly_canonical(name, error).lexically_relative(home).string();
    return error || (place.starts_with('.') && place != "." && !place.starts_with("../"));
}

} // namespace

bool LiesInProject(const std::string& name, const std::string& folder) {
    if (!plat::LeadsIntoFolder(name, folder)) return false;
    return !plat::LeadsIntoFolder(plat::HomeFolder(), folder) || !IsHiddenAtHome(name);
}

bool ProjectReach::MayHave(const QString& path) const {
    const std::string name = path.toStdString();
    if (folder_.empty() || !CanBePlainFile(name)) return false;
    return hasConsent_ || LiesInProject(name, folder_);
}
