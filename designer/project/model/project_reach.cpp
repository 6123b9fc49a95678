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

QString RealFile(const QString& path) {
    std::error_code error;
    const fs::path name = path.toStdString();
    const bool isThere = fs::exists(name, error) || fs::is_symlink(name, error);
    const fs::path place = isThere ? fs::canonical(name, error) : fs::weakly_canonical(name, error);
    // Another file could have the same name once it is shown or stored.
    const QString shown = QString::fromStdString(place.string());
    const bool isClear = shown.toStdString() == place.string() && !shown.contains('\n');
    return !error && isClear && CanBePlainFile(place) ? shown : QString();
}

bool ProjectReach::MayHave(const QString& path) const {
    const std::string name = path.toStdString();
    if (folder_.empty() || !CanBePlainFile(name)) return false;
    return LiesInProject(name, folder_) || allowed_.contains(RealFile(path));
}
