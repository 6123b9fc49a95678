#include "engine/io/files/free_name.h"

#include "platform/base/files/descriptor.h"
#include "platform/base/files/last_error.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>
#include <random>

namespace fs = std::filesystem;

std::string FolderOf(const std::string& name) {
    return fs::path(name).parent_path();
}

fs::file_status StatusOf(const std::string& name) {
    std::error_code ignored;
    return fs::symlink_status(name, ignored);
}

// The processor's own numbers come twice on some machines when two ask at the same moment.
UnseenName::UnseenName(const std::string& beside)
    : folder_(FolderOf(beside) + "/yox-" + std::to_string(std::random_device("getentropy")()) + unseenEnding),
      name_(folder_) {
    if (fs::is_directory(StatusOf(beside)) || mkdir(folder_.c_str(), S_IRWXU) != 0) return;
    name_ += std::string("/") + unseenEnding;
}

UnseenName::~UnseenName() {
    rmdir(folder_.c_str());
}

namespace {

// Nobody else knows one of the names, so they tell what a server has done when its answer was lost.
std::error_code Rename(const std::string& source, const std::string& target) {
    if (rename(source.c_str(), target.c_str()) == 0) return {};
    const std::error_code error = plat::LastError();
    return !fs::exists(StatusOf(source)) && fs::exists(StatusOf(target)) ? std::error_code() : error;
}

// A folder only ever replaces an empty one. A file gets a second name, or where it can have none, an empty
// file keeps the place for a moment.
std::error_code GiveFreeName(const std::string& own, const std::string& target) {
    if (fs::is_directory(StatusOf(own))) return Rename(own, target);
    const char* const name = target.c_str();
    std::error_code error, ignored;
    if (link(own.c_str(), name) != 0) error = plat::LastError();
    if (!error || (fs::equivalent(own, target, ignored) && fs::hard_link_count(own, ignored) > 1))
        return unlink(own.c_str()), std::error_code();
    if (error == std::errc::file_exists) return error;
    if (!plat::Descriptor(open(name, O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, S_IRUSR | S_IWUSR)))
        return plat::LastError();
    error = Rename(own, target);
    if (!error || unlink(name) != 0) return error;
    return Rename(own, target); // some servers let nothing take a kept place, and would need none
}

} // namespace

// One call decides all, but many servers do not know it. There the source first gets a name of its own.
std::error_code MoveToFreeName(const std::string& source, const std::string& target) {
    if (renameat2(AT_FDCWD, source.c_str(), AT_FDCWD, target.c_str(), RENAME_NOREPLACE) == 0) return {};
    if (errno != EINVAL && errno != ENOSYS && errno != ENOTSUP) return plat::LastError();
    const UnseenName own(source);
    if (const std::error_code error = Rename(source, own.Get())) return error;
    const std::error_code error = GiveFreeName(own.Get(), target);
    if (error) GiveFreeName(own.Get(), source); // when somebody has used that name meanwhile, both files stay
    return error;
}
