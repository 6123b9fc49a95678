// Deleting, moving and copying files and folders, with questions to the user. All names are names on disk.
#pragma once

#include <string>
#include <system_error>

enum class FileQuestion {
    DeleteFolder = 1,
    DeleteFile,
    ReplaceFile,
    ReplaceFolder,
    MakeFolderToMove,
    MakeFolderToCopy
};
enum class FileComplaint { BlockedByFile = 11, IntoItself, CannotRead, SystemError };
enum class FileReply { Yes, No, Cancel };

class IFileDialogs {
public:
    virtual ~IFileDialogs() = default;
    virtual FileReply Ask(FileQuestion question, const std::string& name) = 0;
    virtual void Tell(FileComplaint complaint, const std::string& text) = 0;
};

class FileOperations {
public:
    enum Flag { Silent = 1, AsksNothing = 2, ShowsNoErrors = 4 };

    FileOperations(IFileDialogs& dialogs, int flags) : dialogs_(dialogs), flags_(flags) {}

    // False when it was not done, or not completely; nothing is undone then.
    bool Delete(const std::string& name);
    // Into the target when that is a folder, else to that very name, whose missing folders are made.
    bool Move(const std::string& source, const std::string& target);
    bool Copy(const std::string& source, const std::string& target);

private:
    bool Agrees(FileQuestion question, const std::string& name);
    bool Refuse(FileComplaint complaint, const std::string& text = {});
    bool Finish(const std::error_code& error);
    bool EnsureFolderOf(const std::string& name, FileQuestion question);
    bool CopyFileTo(const std::string& source, const std::string& target);
    bool CopyFolderTo(const std::string& source, const std::string& target, std::error_code& error);

    IFileDialogs& dialogs_;
    const int flags_;
};
