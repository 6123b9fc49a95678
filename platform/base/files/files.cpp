#include "platform/base/files/files.h"

#include "platform/base/files/descriptor.h"
#include "platform/base/files/last_error.h"
#include "platform/base/files/plain_files.h"
#include "platform/base/system/memory_load.h"

#include <fcntl.h>
#include <linux/limits.h>
#include <linux/posix_acl.h>
#include <linux/posix_acl_xattr.h>
#include <pwd.h>
#include <sys/random.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <span>
#include <utility>

namespace plat {

namespace {

std::string FolderOf(const std::string& name) {
    const size_t slash = name.rfind('/');
    return slash == std::string::npos ? std::string() : name.substr(0, slash + 1);
}

std::string FollowLinks(const std::string& name) {
    char resolved[PATH_MAX];
    return realpath(name.c_str(), resolved) ? resolved : name;
}

Descriptor CreateBeside(const std::string& target, unsigned rights, std::string& name) {
    for (;;) {
        uint64_t number = 0;
        if (getrandom(&number, sizeof number, 0) < 0) return Descriptor();
        char ending[32];
        std::snprintf(ending, sizeof ending, ".new-%016llx", static_cast<unsigned long long>(number));
        name = FolderOf(target) + ending;
        Descriptor file(open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, rights));
        if (file || errno != EEXIST) return file;
    }
}

// Beside such a list, the mode's rights of the group are only the most that anybody in the list has. Another
// group gets only what everybody has, whose entry is the last. False: so it has to be in the mode.
bool TakeAccessList(int file, const std::string& replaced, bool sameGroup) {
    constexpr char name[] = "system.posix_acl_access";
    std::string list(XATTR_SIZE_MAX, '\0');
    const ssize_t length = lgetxattr(replaced.c_str(), name, list.data(), list.size());
    if (length < 0 && errno == ENODATA)
        return fremovexattr(file, name) == 0 && sameGroup; // which the folder gave the new one
    if (length <= 0) return sameGroup;
    list.resize(static_cast<size_t>(length));
    using Entry = posix_acl_xattr_entry;
    const std::span entries(reinterpret_cast<Entry*>(list.data() + sizeof(posix_acl_xattr_header)),
                            (list.size() - sizeof(posix_acl_xattr_header)) / sizeof(Entry));
    for (Entry& each : entries)
        if (each.e_tag == ACL_GROUP_OBJ && !sameGroup) each.e_perm = entries.back().e_perm;
    return fsetxattr(file, name, list.data(), list.size(), 0) == 0;
}

std::error_code Replace(const std::string& target, std::string_view bytes, bool replaces, unsigned rights) {
    std::string name;
    const Descriptor file = CreateBeside(target, rights, name);
    if (!file) return LastError();
    const bool isWhole = WriteAll(file.Get(), bytes) && (!replaces || TakeRights(file.Get(), target)) &&
                         fsync(file.Get()) == 0 && rename(name.c_str(), target.c_str()) == 0;
    if (isWhole) return {};
    const std::error_code error = LastError();
    unlink(name.c_str());
    return error;
}

// Devices and pipes have no content to protect, and must never be replaced.
std::error_code WriteInPlace(const std::string& name, std::string_view bytes) {
    const Descriptor file(open(name.c_str(), O_WRONLY | O_CLOEXEC));
    return file && WriteAll(file.Get(), bytes) ? std::error_code() : LastError();
}

// A file of a few bytes on the disk can claim any size. Whoever reads a text mostly makes some copies of it.
bool FitsMemory(uint64_t size) {
    constexpr uint64_t large = 1 << 24, copies = 5;
    return size < large || size < AvailableMemoryBytes() / copies;
}

bool ReadAll(int file, uint64_t limit, uint64_t mostGrowth, std::string& bytes) {
    struct stat status;
    if (fstat(file, &status) != 0) return false;
    const auto size = static_cast<uint64_t>(status.st_size);
    if (limit == noLimit && !FitsMemory(size)) {
        errno = EFBIG;
        return false;
    }
    if (mostGrowth != noLimit) limit = std::min(limit, size + mostGrowth);
    // One byte more than the file has, so that the end shows without growing the text.
    const uint64_t most = limit == noLimit ? noLimit : limit + 1;
    bytes.resize(std::min(std::max<uint64_t>(size + 1, 4096), most));
    for (size_t length = 0;;) {
        const ssize_t got = read(file, bytes.data() + length, bytes.size() - length);
        if (got < 0 && errno != EINTR) return false;
        length += static_cast<size_t>(std::max<ssize_t>(got, 0));
        if (length > limit) {
            errno = EFBIG;
            return false;
        }
        if (got == 0) {
            bytes.resize(length);
            return true;
        }
        if (length == bytes.size()) bytes.resize(std::min<uint64_t>(length * 2, most));
    }
}

std::optional<std::string> ReadOrTell(int descriptor, uint64_t limit, uint64_t mostGrowth,
                                      std::error_code* error) {
    std::string bytes;
    if (ReadAll(descriptor, limit, mostGrowth, bytes)) return bytes;
    if (error) *error = LastError();
    return std::nullopt;
}

} // namespace

bool SetRights(int file, mode_t rights) {
    struct stat made{};
    return fchmod(file, rights) == 0 || errno == ENOSYS || errno == EOPNOTSUPP ||
           (fstat(file, &made) == 0 && made.st_uid != geteuid());
}

bool TakeRights(int file, const std::string& replaced) {
    struct stat old, made;
    if (lstat(replaced.c_str(), &old) != 0) return errno == ENOENT; // deleted just now
    const bool sameOwner = fchown(file, old.st_uid, old.st_gid) == 0;
    if (!sameOwner) std::ignore = fchown(file, static_cast<uid_t>(-1), old.st_gid);
    const bool sameGroup =
        fstat(file, &made) == 0 && made.st_gid == old.st_gid; // also where no disk lets it change
    mode_t rights = old.st_mode & (sameOwner ? 07777 : 0777);
    if (!TakeAccessList(file, replaced, sameGroup)) rights = (rights & ~070u) | (rights & 07) << 3;
    return SetRights(file, rights);
}

std::optional<std::string> ReadFile(const std::string& name, uint64_t limit, std::error_code* error) {
    const Descriptor file(open(name.c_str(), O_RDONLY | O_CLOEXEC));
    if (file) return ReadRest(file.Get(), limit, error);
    if (error) *error = LastError();
    return std::nullopt;
}

std::optional<std::string> ReadRest(int descriptor, uint64_t limit, std::error_code* error) {
    return ReadOrTell(descriptor, limit, noLimit, error);
}

std::optional<std::string> ReadPlainFile(const std::string& name, uint64_t limit, std::error_code* error) {
    // Files of /proc and the like claim to be empty, and some of them never end.
    constexpr uint64_t mostGrowth = 1 << 24;
    const Descriptor file(open(name.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK | O_NOCTTY));
    struct stat status;
    if (!file || fstat(file.Get(), &status) != 0) {
        if (error) *error = LastError();
        return std::nullopt;
    }
    if (S_ISREG(status.st_mode)) return ReadOrTell(file.Get(), limit, mostGrowth, error);
    if (error)
        *error = std::make_error_code(S_ISDIR(status.st_mode) ? std::errc::is_a_directory
                                                              : std::errc::operation_not_supported);
    return std::nullopt;
}

std::error_code WriteFile(const std::string& name, std::string_view bytes, unsigned rights) {
    const std::string target = FollowLinks(name);
    struct stat old;
    const bool isSpecial = stat(target.c_str(), &old) == 0 && !S_ISDIR(old.st_mode) && !S_ISREG(old.st_mode);
    return isSpecial ? WriteInPlace(target, bytes) : ReplaceFile(target, bytes, rights);
}

std::error_code ReplaceFile(const std::string& name, std::string_view bytes, unsigned rights) {
    struct stat old;
    if (lstat(name.c_str(), &old) != 0) return Replace(name, bytes, false, rights);
    if (S_ISDIR(old.st_mode)) return std::make_error_code(std::errc::is_a_directory);
    if (!S_ISREG(old.st_mode)) return Replace(name, bytes, false, rights);
    // Taking a file's place needs no right to write to it, so that right is asked for here.
    if (access(name.c_str(), W_OK) != 0) return LastError();
    return Replace(name, bytes, true, rights);
}

std::string HomeFolder() {
    const char* home = std::getenv("HOME");
    if (home && home[0] == '/') return home;
    const passwd* user = getpwuid(getuid());
    return user && user->pw_dir ? user->pw_dir : std::string();
}

std::string TempRoot() {
    std::error_code error;
    const std::filesystem::path folder = std::filesystem::temp_directory_path(error);
    return error ? "/tmp" : folder.string();
}

TempFile::TempFile(std::string_view ending, const std::string& folder) : name_(folder + "/yox-XXXXXX") {
    name_ += ending;
    const Descriptor file(mkostemps(name_.data(), static_cast<int>(ending.size()), O_CLOEXEC));
    if (!file) throw std::system_error(LastError(), name_);
}

TempFile::~TempFile() {
    if (!name_.empty()) unlink(name_.c_str());
}

TempFile::TempFile(TempFile&& other) noexcept : name_(std::exchange(other.name_, {})) {}

TempFile& TempFile::operator=(TempFile&& other) noexcept {
    std::swap(name_, other.name_);
    return *this;
}

TempFolder::TempFolder(const std::string& folder) : name_(folder + "/yox-XXXXXX") {
    if (!mkdtemp(name_.data())) throw std::system_error(LastError(), name_);
}

TempFolder::~TempFolder() {
    std::error_code ignored;
    if (!name_.empty()) std::filesystem::remove_all(name_, ignored);
}

TempFolder::TempFolder(TempFolder&& other) noexcept : name_(std::exchange(other.name_, {})) {}

TempFolder& TempFolder::operator=(TempFolder&& other) noexcept {
    std::swap(name_, other.name_);
    return *this;
}

} // namespace plat
