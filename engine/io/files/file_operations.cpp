#include "engine/io/files/file_operations.h"

#include "engine/io/files/free_name.h"
#include "engine/io/files/virtual_tree.h"
#include "platform/base/files/descriptor.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/files.h"
#include "platform/base/files/last_error.h"
#include "platform/base/files/plain_files.h"
#include "platform/base/files/real_place.h"
#include "platform/base/system/stop_signal.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/letter_case.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <set>
#include <tuple>

namespace fs = std::filesystem;

namespace {

bool IsFolder(const std::string& name) {
    std::error_code ignored;
    return fs::is_directory(name, ignored);
}

std::string LastPart(const std::string& name) {
    return fs::path(name).filename();
}

// Where the source ends up: in a folder that is there already, or under the very name.
std::string PlaceFor(const std::string& source, const std::string& target) {
    return IsFolder(target) ? plat::SpellAsOnDisk(target + "/" + LastPart(source)) : target;
}

bool IsSame(const std::string& left, const std::string& right) {
    std::error_code ignored;
    return fs::equivalent(left, right, ignored);
}

// Which thing on its disk the name stands for; 0: none.
ino_t NumberOf(const std::string& name) {
    struct stat status{};
    return lstat(name.c_str(), &status) == 0 ? status.st_ino : 0;
}

// Some disks ignore letter case: there the new name leads to the thing itself already.
bool IsRespelling(const std::string& source, const std::string& wanted) {
    std::error_code ignored;
    const bool isAlone = IsFolder(source) || fs::hard_link_count(source, ignored) == 1;
    return source != wanted && isAlone && FolderOf(source) == FolderOf(wanted) && NumberOf(source) != 0 &&
           NumberOf(source) == NumberOf(wanted);
}

// It is there, but under another spelling.
bool IsTakenForAnother(const std::string& name) {
    if (!fs::exists(StatusOf(name))) return false;
    std::error_code error;
    for (fs::directory_iterator each(FolderOf(name), error), end; !error && each != end;
         each.increment(error))
        if (each->path() == name) return false;
    return true;
}

// Block by block, since a script that is to end may be copying a film. The rights go along, but a file that
// is replaced keeps its own.
std::error_code CopyBytes(const std::string& source, const std::string& target, const std::string* replaced,
                          const plat::StopSignal* stop) {
    constexpr size_t blockSize = 1 << 20;
    constexpr mode_t rights = 07777;
    const plat::Descriptor from(open(source.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    const plat::Descriptor to(open(target.c_str(), O_WRONLY | O_TRUNC | O_CLOEXEC));
    struct stat status{};
    if (!from || !to || fstat(from.Get(), &status) != 0) return plat::LastError();
    if (!S_ISREG(status.st_mode)) return std::make_error_code(std::errc::not_supported);
    std::string block(blockSize, '\0');
    while (!stop || !stop->IsSet()) {
        const ssize_t count = read(from.Get(), block.data(), block.size());
        if (count < 0 && errno == EINTR) continue;
        if (count == 0) {
            const bool isDone = replaced ? plat::TakeRights(to.Get(), *replaced) && fsync(to.Get()) == 0
                                         : plat::SetRights(to.Get(), status.st_mode & rights);
            return isDone ? std::error_code() : plat::LastError();
        }
        if (count < 0 ||
            !plat::WriteAll(to.Get(), std::string_view(block).substr(0, static_cast<size_t>(count))))
            return plat::LastError();
    }
    return std::make_error_code(std::errc::operation_canceled);
}

// Readers see the old file or the whole new one, also after a power cut, and a link gives way instead of
// leading elsewhere.
std::error_code CopyWhole(const std::string& source, const std::string& target, bool mayReplace,
                          const plat::StopSignal* stop) {
    const bool replaces = fs::is_regular_file(StatusOf(target));
    if (replaces && access(target.c_str(), W_OK) != 0) return plat::LastError();
    std::error_code error;
    try {
        const plat::TempFile made(unseenEnding, FolderOf(target));
        if (error = CopyBytes(source, made.Name(), replaces ? &target : nullptr, stop); error) return error;
        const auto time = fs::last_write_time(source, error);
        if (!error) fs::last_write_time(made.Name(), time, error);
        if (mayReplace)
            fs::rename(made.Name(), target, error);
        else
            error = MoveToFreeName(made.Name(), target);
    } catch (const std::system_error& failure) {
        error = failure.code();
    }
    return error;
}

// Waits until the disk has a file's content and name. The name alone can be first: after a power cut the file
// would be empty.
std::error_code Settle(const std::string& name) {
    if (!fs::is_regular_file(StatusOf(name))) return {};
    const plat::Descriptor file(open(name.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    return !file || fsync(file.Get()) == 0 ? std::error_code() : plat::LastError();
}

// The same for a folder and all that lies there.
std::error_code SettleFolder(const std::string& name) {
    const plat::Descriptor folder(open(name.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    return !folder || syncfs(folder.Get()) == 0 ? std::error_code() : plat::LastError();
}

std::error_code CopyLink(const std::string& source, const std::string& target, bool mayReplace) {
    std::error_code error;
    if (mayReplace && fs::exists(StatusOf(target)) && !fs::is_directory(StatusOf(target)))
        fs::remove(target, error);
    if (!error) fs::copy_symlink(source, target, error);
    return error;
}

bool IsReadOnly(const std::string& name) {
    return !fs::is_symlink(StatusOf(name)) && eaccess(name.c_str(), W_OK) != 0 && errno != ENOENT;
}

// The names in a folder, or the one, with sizes and times: somebody may still be writing there. A read-only
// folder in it would have to stay.
auto ContentOf(const std::string& name, std::error_code& error) {
    std::set<std::tuple<std::string, off_t, time_t, long>> content;
    std::error_code ignored; // copying meets the same one
    const auto add = [&](const std::string& each) {
        struct stat status{};
        lstat(each.c_str(), &status);
        if (S_ISDIR(status.st_mode) && IsReadOnly(each))
            error = std::make_error_code(std::errc::permission_denied);
        content.emplace(each.substr(name.size()), status.st_size, status.st_mtim.tv_sec,
                        status.st_mtim.tv_nsec);
    };
    add(name);
    if (fs::is_directory(StatusOf(name)))
        for (fs::recursive_directory_iterator each(name, ignored), end; each != end; each.increment(ignored))
            add(each->path());
    return content;
}

// It stops at what is read-only. Links go, what they lead to stays. What another program has deleted
// meanwhile is gone as well.
bool RemoveTree(const std::string& name, std::error_code& error) {
    if (IsReadOnly(name)) return false;
    if (fs::is_directory(StatusOf(name)))
        for (fs::directory_iterator each(name, error), end; !error && each != end; each.increment(error)) {
            const std::string entry = each->path();
            if (!RemoveTree(entry, error) && fs::exists(StatusOf(entry))) return false;
            error.clear();
        }
    return !error && fs::remove(name, error);
}

} // namespace

bool FileOperations::Agrees(FileQuestion question, const std::string& name) {
    return flags_ & AsksNothing || dialogs_.Ask(question, name) == FileReply::Yes;
}

bool FileOperations::Refuse(FileComplaint complaint, const std::string& text) {
    if (!(flags_ & ShowsNoErrors)) dialogs_.Tell(complaint, text);
    return false;
}

bool FileOperations::Finish(const std::error_code& error) {
    const bool isTold = !(flags_ & ShowsNoErrors) && error != std::errc::operation_canceled;
    if (error && isTold) dialogs_.TellError(error);
    return !error;
}

bool FileOperations::Delete(const std::string& name) {
    const fs::file_status status = StatusOf(name);
    if (!fs::exists(status) || IsReadOnly(name)) return false;
    const bool isFolder = fs::is_directory(status);
    if (!Agrees(isFolder ? FileQuestion::DeleteFolder : FileQuestion::DeleteFile, name)) return false;
    std::error_code error;
    const bool isGone = RemoveTree(name, error);
    if (error == std::errc::no_such_file_or_directory) return false; // another program was faster
    return Finish(error) && isGone;
}

bool FileOperations::EnsureFolderOf(const std::string& name, FileQuestion question) {
    const std::string folder = FolderOf(name);
    if (IsFolder(folder)) return true;
    if (!Agrees(question, folder)) return false;
    std::error_code error;
    fs::create_directories(folder, error);
    return !error;
}

bool FileOperations::Move(const std::string& source, const std::string& wanted) {
    if (IsRespelling(source, wanted)) {
        std::error_code error;
        fs::rename(source, wanted, error);
        return Finish(error);
    }
    const std::string target = PlaceFor(source, wanted);
    if (IsSame(source, target) || (IsFolder(source) && plat::LeadsIntoFolder(target, source))) return false;
    if (!EnsureFolderOf(target, FileQuestion::MakeFolderToMove)) return false;
    if (fs::exists(StatusOf(target))) return Finish(std::make_error_code(std::errc::file_exists));
    std::error_code error = Settle(source);
    if (!error) error = MoveToFreeName(source, target);
    if (error == std::errc::cross_device_link) return Finish(MoveToOtherDisk(source, target));
    if (!error) Settle(target); // it is done, also when somebody has moved the file on already
    return Finish(error);
}

// The source keeps its place until the other disk has all of it: a stick can be pulled at once. Then, of all
// who want the source, one gets it, unless somebody has written there meanwhile.
std::error_code FileOperations::MoveToOtherDisk(const std::string& source, const std::string& target) {
    const bool isFolder = fs::is_directory(StatusOf(source));
    const auto settle = isFolder ? SettleFolder : Settle;
    const auto busy = std::make_error_code(std::errc::text_file_busy);
    const UnseenName own(source), unseen(target);
    const std::string& copy = unseen.Get();
    std::string taken = own.Get();
    std::error_code error, ignored;
    const auto content = ContentOf(source, error);
    if (!error) error = isFolder ? CopyFolderTo(source, copy) : CopyWhole(source, copy, true, stop_);
    if (!error) error = settle(copy);
    if (!error && ContentOf(source, ignored) != content) error = busy;
    if (!error) error = MoveToFreeName(source, taken);
    if (error == std::errc::cross_device_link) { // a folder of a container's image can only be copied
        taken = source;
        error.clear();
    }
    if (!error) {
        error = ContentOf(taken, ignored) == content ? MoveToFreeName(copy, target) : busy;
        if (!error) error = settle(target);
        if (error) (void)MoveToFreeName(taken, source); // else both files stay
    }
    fs::remove_all(error ? copy : taken, ignored);
    return error;
}

bool FileOperations::Copy(const std::string& source, const std::string& wanted) {
    std::error_code error;
    if (!fs::exists(source, error)) return Refuse(FileComplaint::CannotRead);
    const std::string target = PlaceFor(source, wanted);
    const bool isFolder = IsFolder(source);
    if (isFolder && (plat::LeadsIntoFolder(target, source) || IsSame(source, wanted)))
        return Refuse(FileComplaint::IntoItself, LastPart(source));
    if (IsSame(source, target)) return false;
    if (!EnsureFolderOf(target, FileQuestion::MakeFolderToCopy)) return false;
    return isFolder ? Finish(CopyFolderTo(source, target)) : CopyFileTo(source, target);
}

bool FileOperations::CopyFileTo(const std::string& source, const std::string& target) {
    const fs::file_status status = StatusOf(target);
    if (fs::is_directory(status)) return Finish(std::make_error_code(std::errc::is_a_directory));
    if (fs::exists(status) && !Agrees(FileQuestion::ReplaceFile, LastPart(target))) return false;
    const bool mayReplace = fs::exists(status) || flags_ & AsksNothing;
    return Finish(CopyWhole(source, target, mayReplace, stop_));
}

// It counts as cancelled when the user has been told, or has stopped it.
std::error_code FileOperations::CopyFolderTo(const std::string& source, const std::string& target) {
    const auto cancelled = std::make_error_code(std::errc::operation_canceled);
    const fs::file_status status = StatusOf(target);
    const bool mayReplace = fs::exists(status) || flags_ & AsksNothing;
    std::error_code error;
    if (!fs::exists(status)) {
        if (!fs::create_directory(target, error)) return error ? error : cancelled;
    } else if (!fs::is_directory(status)) {
        Refuse(FileComplaint::BlockedByFile, LastPart(target));
        return cancelled;
    } else if (!(flags_ & AsksNothing)) {
        const FileReply reply = dialogs_.Ask(FileQuestion::ReplaceFolder, target);
        if (reply == FileReply::No) return {}; // it counts as done
        if (reply != FileReply::Yes) return cancelled;
    }
    std::set<std::u16string, decltype(&plat::LessInAnyCase)> copied(plat::LessInAnyCase);
    for (fs::directory_iterator each(source, error), end; !error && each != end; each.increment(error)) {
        const std::string from = each->path(), to = target + "/" + LastPart(from);
        const bool hasNamesake = !copied.insert(plat::WideFromUtf8(LastPart(from))).second;
        if (hasNamesake && IsTakenForAnother(to)) return std::make_error_code(std::errc::file_exists);
        const fs::file_status kind = StatusOf(from);
        error = fs::is_directory(kind) ? CopyFolderTo(from, to)
                : fs::is_symlink(kind) ? CopyLink(from, to, mayReplace)
                                       : CopyWhole(from, to, mayReplace, stop_);
        if (error) return error;
    }
    return error;
}
