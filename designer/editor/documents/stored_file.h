// All that the designer knows of one file on the disk. The document and the project's node of the file share
// it. What others can change is looked up when it is asked for.
#pragma once

#include "designer/editor/documents/file_text.h"
#include "designer/editor/documents/lock_file.h"
#include "designer/editor/documents/rescued_text.h"

class StoredFile {
public:
    explicit StoredFile(const Places& places) : places_(places) {}

    const QString& Path() const { return path_; } // empty for a new one
    void SetPath(const QString& path);
    void FollowPath(const QString& path); // the same file for the project: its lock goes along

    // As it was last read or written here.
    const FileText& Content() const { return content_; }
    std::string Read(std::string bytes, TextEncoding encoding); // answers its text
    void Keep(std::string bytes);                               // of a file that is no text
    std::string Reinterpret(TextEncoding encoding) { return content_.Reinterpret(encoding); }
    QString Version() const; // tells it from other ones

    // What somebody else has written since.
    std::optional<std::string> OtherVersion() const;
    // Whether there is such a version, or one that cannot be read. For those who ask often: only a file that
    // was written since the last time is read.
    bool HasChanged() const;
    bool HasGone() const; // deleted elsewhere

    // Now: a read-only file, one that a colleague has open, and one that the user has opened read-only.
    bool IsWriteProtected() const;
    void OpenReadOnly() { isOpenedReadOnly_ = true; }

    // The lock, which also keeps the editor's text for after a crash.
    LockFile GetLock() const { return LockFile(path_); }
    QString UserIdentity() const;
    std::optional<QString> Colleague() const; // who has the file open
    bool IsLockedByOther() const { return Colleague().has_value(); }
    bool HoldsLock() const;                           // taken here, and as it was written here
    std::error_code TryLock(const std::string& text); // std::errc::file_exists: there is another, of whomever
    std::error_code Lock(const std::string& text);    // in place of any
    void Unlock();

    // For a text that has no lock, or does not fit into it.
    std::error_code Rescue(const RescuedText& text) { return WriteRescued(places_, text, rescued_); }
    void DropRescued();

    void Close(); // lock and copy go

private:
    const Places& places_;
    QString path_;
    FileText content_;
    bool isOpenedReadOnly_ = false;
    std::optional<std::string> textInLock_; // what the lock taken here holds
    QString rescued_;                       // the copy's path

    // What HasChanged has seen last.
    mutable QString stamp_;
    mutable bool hasChanged_ = false;
};
