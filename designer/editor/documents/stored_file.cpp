#include "designer/editor/documents/stored_file.h"

#include "designer/base/files/paths.h"
#include "designer/base/services.h"

#include <QFileInfo>
#include <utility>

void StoredFile::SetPath(const QString& path) {
    if (path == path_) return;
    path_ = path;
    isOpenedReadOnly_ = hasLocked_ = false;
    stamp_.clear();
}

std::string StoredFile::Read(std::string bytes, TextEncoding encoding) {
    stamp_.clear();
    return content_.Read(std::move(bytes), encoding);
}

void StoredFile::Keep(std::string bytes) {
    stamp_.clear();
    content_.Keep(std::move(bytes));
}

std::optional<std::string> StoredFile::OtherVersion() const {
    if (path_.isEmpty()) return {};
    std::optional<std::string> bytes = ReadFileToString(path_, true);
    if (bytes == content_.Bytes()) bytes.reset();
    return bytes;
}

bool StoredFile::HasChanged() const {
    const QString now = StampOf(path_);
    if (now.isEmpty()) return false;
    if (std::exchange(stamp_, now) != now) hasChanged_ = ReadFileToString(path_, true) != content_.Bytes();
    return hasChanged_;
}

bool StoredFile::HasGone() const {
    return !path_.isEmpty() && !QFileInfo::exists(path_);
}

bool StoredFile::IsWriteProtected() const {
    return isOpenedReadOnly_ || (!path_.isEmpty() && (IsReadOnly(path_) || IsLockedByOther()));
}

QString StoredFile::UserIdentity() const {
    return places_.userName + '@' + places_.computerName;
}

bool StoredFile::IsLockedByOther() const {
    if (path_.isEmpty()) return false;
    const std::optional<LockFile::Content> lock = LockFile(path_).Read();
    return lock && lock->owner != UserIdentity();
}

bool StoredFile::HoldsLock() const {
    return hasLocked_ && LockFile(path_).IsOwnedBy(UserIdentity());
}

std::error_code StoredFile::TryLock(std::string text) {
    const std::error_code error = LockFile(path_).Create({UserIdentity(), std::move(text)});
    hasLocked_ = !error;
    return error;
}

std::error_code StoredFile::Lock(std::string text) {
    hasLocked_ = true;
    return LockFile(path_).Write({UserIdentity(), std::move(text)});
}

void StoredFile::Unlock() {
    if (HoldsLock()) LockFile(path_).Delete();
    hasLocked_ = false;
}

void StoredFile::Close() {
    Unlock();
    DropRescued();
    isOpenedReadOnly_ = false;
    Keep({});
}
