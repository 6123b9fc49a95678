#include "designer/editor/documents/stored_file.h"

#include "designer/base/files/paths.h"
#include "designer/base/services.h"

#include <QCryptographicHash>
#include <QFileInfo>
#include <utility>

void StoredFile::SetPath(const QString& path) {
    if (path == path_) return;
    path_ = path;
    isOpenedReadOnly_ = false;
    textInLock_.reset();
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

QString StoredFile::Version() const {
    return QCryptographicHash::hash(content_.Bytes(), QCryptographicHash::Sha1).toHex();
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

// Saving puts a new file in the place of the old one, which needs the folder's leave.
bool StoredFile::IsWriteProtected() const {
    if (isOpenedReadOnly_) return true;
    if (path_.isEmpty()) return false;
    const QFileInfo file(path_); // one that has gone has no canonical path
    return IsReadOnly(path_) || IsReadOnly(file.exists() ? file.canonicalPath() : file.path()) ||
           IsLockedByOther();
}

QString StoredFile::UserIdentity() const {
    return places_.userName + '@' + places_.computerName;
}

std::optional<QString> StoredFile::Colleague() const {
    if (path_.isEmpty()) return {};
    const std::optional<QString> owner = GetLock().ReadOwner();
    return owner == UserIdentity() ? std::nullopt : owner;
}

void StoredFile::FollowPath(const QString& path) {
    const QString lock = HoldsLock() ? GetLock().Path() : QString();
    path_ = path;
    stamp_.clear();
    if (!lock.isEmpty() && lock != GetLock().Path()) QFile::rename(lock, GetLock().Path());
}

bool StoredFile::HoldsLock() const {
    if (!textInLock_) return false;
    const std::optional<LockFile::Content> lock = GetLock().Read();
    return lock && lock->owner == UserIdentity() && lock->text == textInLock_;
}

std::error_code StoredFile::TryLock(const std::string& text) {
    if (HoldsLock()) return Lock(text);
    const std::error_code error = GetLock().Create({UserIdentity(), text});
    if (!error) textInLock_ = text;
    return error;
}

std::error_code StoredFile::Lock(const std::string& text) {
    const std::error_code error = GetLock().Write({UserIdentity(), text});
    if (!error) textInLock_ = text;
    return error;
}

void StoredFile::Unlock() {
    if (HoldsLock()) GetLock().Delete();
    textInLock_.reset();
}

void StoredFile::DropRescued() {
    if (!rescued_.isEmpty()) QFile::remove(std::exchange(rescued_, {}));
}

void StoredFile::Close() {
    Unlock();
    DropRescued();
    isOpenedReadOnly_ = false;
    Keep({});
}
