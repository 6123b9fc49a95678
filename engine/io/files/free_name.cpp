#include "engine/io/files/free_name.h"

#include "platform/base/files/descriptor.h"
#include "platform/base/files/last_error.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <optional>
#include <thread>

namespace fs = std::filesystem;

std::string FolderOf(const std::string& name) {
    return fs::path(name).parent_path();
}

namespace {

// None: the disk does not answer.
fs::file_type KindOf(const std::string& name) {
    std::error_code ignored;
    return fs::symlink_status(name, ignored).type();
}

bool AreOnOneDisk(const std::string& left, const std::string& right) {
    struct stat first {
    }, second{};
    return stat(left.c_str(), &first) == 0 && stat(right.c_str(), &second) == 0 &&
           first.st_dev == second.st_dev;
}

// A server can do what it is asked for, and its answer be lost: the second try then finds the name taken.
// Disks without second names may give all files the same number.
bool IsSecondName(const std::string& own, const std::string& target) {
    struct stat first {
    }, second{};
    return lstat(own.c_str(), &first) == 0 && lstat(target.c_str(), &second) == 0 &&
           first.st_ino == second.st_ino && first.st_dev == second.st_dev && second.st_nlink > 1;
}

// One call that decides all. None: the disk or its server does not know it.
std::optional<std::error_code> RenameToFree(const std::string& source, const std::string& target) {
    if (renameat2(AT_FDCWD, source.c_str(), AT_FDCWD, target.c_str(), RENAME_NOREPLACE) == 0)
        return std::error_code();
    if (errno == EINVAL || errno == ENOSYS || errno == ENOTSUP) return {};
    return plat::LastError();
}

// While it is open, no other program of this machine takes a file or keeps a place in the folder. One that
// has been stopped in its turn holds nobody up for ever.
plat::Descriptor AwaitTurn(const std::string& folder) {
    plat::Descriptor turn(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    for (int patience = 5000; patience > 0; patience--) {
        if (flock(turn.Get(), LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) break;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return turn;
}

// And does not only keep a place for another one.
bool IsFolderForGood(const std::string& name) {
    const plat::Descriptor turn = AwaitTurn(FolderOf(name));
    return KindOf(name) == fs::file_type::directory;
}

// Some servers let nothing take a kept place, and would need none: their rename never replaces.
std::error_code RenameAgain(const std::string& source, const std::string& target, std::error_code error) {
    const bool isRefused = error == std::errc::file_exists || error == std::errc::operation_not_permitted;
    if (!isRefused) return error;
    return rename(source.c_str(), target.c_str()) == 0 ? std::error_code() : plat::LastError();
}

// An empty one keeps the place for a moment. Of all who want the folder, one has the success.
std::error_code MoveFolder(const std::string& source, const std::string& target) {
    const plat::Descriptor turn = AwaitTurn(FolderOf(target));
    if (mkdir(target.c_str(), S_IRWXU) != 0) return plat::LastError();
    if (rename(source.c_str(), target.c_str()) == 0) return {};
    const std::error_code error = plat::LastError();
    rmdir(target.c_str());
    return RenameAgain(source, target, error);
}

} // namespace

// Else a second name decides, which a file gets only while that is free. Where files have none, an empty one
// keeps the place.
std::error_code GiveFreeName(const std::string& own, const std::string& target) {
    if (const auto result = RenameToFree(own, target)) return *result;
    const fs::file_type kind = KindOf(own);
    if (kind == fs::file_type::not_found) return std::make_error_code(std::errc::no_such_file_or_directory);
    if (kind == fs::file_type::directory) return MoveFolder(own, target);
    const char* const name = target.c_str();
    if (link(own.c_str(), name) == 0) return {};
    if (errno == EEXIST)
        return IsSecondName(own, target) ? std::error_code() : std::make_error_code(std::errc::file_exists);
    const plat::Descriptor turn = AwaitTurn(FolderOf(target));
    if (!plat::Descriptor(open(name, O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, S_IRUSR | S_IWUSR)))
        return plat::LastError();
    if (rename(own.c_str(), name) == 0) return {};
    std::error_code error = plat::LastError();
    const bool isLeft = fs::exists(fs::file_status(KindOf(own)));
    if (isLeft && unlink(name) == 0) error = RenameAgain(own, target, error);
    const bool hasArrived = KindOf(own) == fs::file_type::not_found; // also when the answer was lost
    return hasArrived ? std::error_code() : error;
}

std::error_code MoveToFreeName(const std::string& source, const std::string& target) {
    if (const auto result = RenameToFree(source, target)) return *result;
    if (!AreOnOneDisk(FolderOf(source), FolderOf(target)))
        return std::make_error_code(std::errc::cross_device_link); // before anything is taken
    if (IsFolderForGood(source)) return MoveFolder(source, target);
    try {
        TakenFile taken(source);
        const std::error_code error = GiveFreeName(taken.Name(), target);
        if (!error) taken.GiveAway();
        return error;
    } catch (const std::system_error& failure) {
        return failure.code();
    }
}

// A folder of a container's image can only be copied, and stays where it is until then.
TakenFile::TakenFile(const std::string& source) : source_(source), room_(FolderOf(source) + "/yox-XXXXXX") {
    const plat::Descriptor turn = AwaitTurn(FolderOf(source));
    if (!mkdtemp(room_.data())) throw std::system_error(plat::LastError(), room_);
    name_ = room_ + "/" + fs::path(source).filename().string();
    if (rename(source.c_str(), name_.c_str()) == 0) return;
    const std::error_code error = plat::LastError();
    const bool hasArrived = rmdir(room_.c_str()) != 0 && errno == ENOTEMPTY; // and only the answer was lost
    if (hasArrived) return;
    if (error != std::errc::cross_device_link) throw std::system_error(error, source);
    name_ = source;
}

// When somebody has used the old name meanwhile, both files stay.
TakenFile::~TakenFile() {
    std::error_code ignored;
    if (isGivenAway_)
        fs::remove_all(name_, ignored);
    else if (name_ != source_ && !GiveFreeName(name_, source_))
        unlink(name_.c_str()); // what may be left is a second name
    rmdir(room_.c_str());
}
