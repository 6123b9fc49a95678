#include "designer/editor/documents/lock_file.h"

#include "designer/base/files/paths.h"
#include "engine/archive/folder_list.h"
#include "engine/archive/private_files.h"
#include "platform/base/files/descriptor.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/last_error.h"
#include "platform/base/files/plain_files.h"

#include <algorithm>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

#include <QUuid>

namespace {

std::string Bytes(const LockFile::Content& content) {
    return std::string(lockHeading) + "/***** " + content.owner.toStdString() + " *****/\r\n" + content.text;
}

std::optional<LockFile::Content> ContentOf(const std::string& bytes) {
    if (!bytes.starts_with(lockHeading)) return std::nullopt;
    const size_t end = std::min(bytes.find("\r\n", lockHeading.size()), bytes.size());
    QString owner = QString::fromStdString(bytes.substr(lockHeading.size(), end - lockHeading.size()));
    return LockFile::Content{owner.remove("/***** ").remove(" *****/"),
                             bytes.substr(std::min(end + 2, bytes.size()))};
}

// Whoever may read or write a file may do so with its lock, and nobody else.
void ShareLike(const std::string& lock, const std::string& file) {
    struct stat status;
    if (stat(file.c_str(), &status) != 0) return;
    std::ignore = chown(lock.c_str(), static_cast<uid_t>(-1), status.st_gid);
    chmod(lock.c_str(), (status.st_mode & 0666) | 0600);
}

// Beside the file there can be another one whose name differs in letter case only.
bool IsOfAnother(const std::string& lock, const std::string& file) {
    const std::filesystem::path place(lock);
    return std::ranges::any_of(ListFolder(place.parent_path()).value_or(std::vector<FolderEntry>()),
                               [&](const FolderEntry& each) {
                                   return LockNameOf(each.name) == place.filename() &&
                                          each.name != std::filesystem::path(file).filename();
                               });
}

// Shows the whole draft under the name, unless that is taken.
std::error_code Publish(const std::string& draft, const std::string& name) {
    if (link(draft.c_str(), name.c_str()) == 0) return {};
    if (errno != EEXIST) { // a file system without links
        const plat::Descriptor place(open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
        if (place && rename(draft.c_str(), name.c_str()) == 0) return {};
    }
    return plat::LastError();
}

} // namespace

LockFile::LockFile(const QString& lockedFile) : lockedFile_(lockedFile) {
    const std::string name = LockNameOf(GetFileNameOfPath(lockedFile).toStdString()),
                      path = GetFolderOfPath(lockedFile).toStdString() + name,
                      found = plat::SpellAsOnDisk(path);
    const bool isOurs = found == path || !IsOfAnother(found, lockedFile.toStdString());
    path_ = QString::fromStdString(isOurs ? found : path);
}

bool LockFile::Exists() const {
    return access(path_.toUtf8().constData(), F_OK) == 0;
}

std::optional<LockFile::Content> LockFile::Read() const {
    const std::optional<std::string> bytes = plat::ReadPlainFile(path_.toStdString());
    return bytes ? ContentOf(*bytes) : std::nullopt;
}

std::optional<QString> LockFile::ReadOwner() const {
    std::string start(1024, '\0');
    const plat::Descriptor file(open(path_.toUtf8().constData(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    const ssize_t length = file ? read(file.Get(), start.data(), start.size()) : 0;
    start.resize(static_cast<size_t>(std::max<ssize_t>(length, 0)));
    const std::optional<Content> content = ContentOf(start);
    return content ? std::optional(content->owner) : std::nullopt;
}

std::error_code LockFile::Create(const Content& content) const {
    const std::string draft =
        (GetFolderOfPath(path_) + ".new-" + QUuid::createUuid().toString(QUuid::Id128)).toStdString();
    if (const std::error_code error = plat::WriteFile(draft, Bytes(content), 0600)) return error;
    ShareLike(draft, lockedFile_.toStdString());
    const std::error_code error = Publish(draft, path_.toStdString());
    unlink(draft.c_str());
    return error;
}

std::error_code LockFile::Write(const Content& content) const {
    return Exists() ? plat::ReplaceFile(path_.toStdString(), Bytes(content)) : Create(content);
}

void LockFile::Delete() const {
    unlink(path_.toUtf8().constData());
}
