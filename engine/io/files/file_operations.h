// Deleting, moving and copying files and folders, with questions to the user. All names are names on disk.
#pragma once

#include <string>
#include <system_error>

namespace plat {
class StopSignal;
}

enum class FileQuestion {
    DeleteFolder = 1,
    DeleteFile,
    ReplaceFile,
    ReplaceFolder,
    MakeFolderToMove,
    MakeFolderToCopy
};
enum class FileComplaint { BlockedByFile = 11, IntoItself, CannotRead };
enum class FileReply { Yes, No, Cancel };

class IFileDialogs {
public:
    virtual ~IFileDialogs() = default;
    virtual FileReply Ask(FileQuestion question, const std::string& name) = 0;
    virtual void Tell(FileComplaint complaint, const std::string& text) = 0;
    virtual void TellError(const std::error_code& error) = 0;
};

class FileOperations {
public:
    enum Flag { Silent = 1, AsksNothing = 2, ShowsNoErrors = 4 };

    // The signal ends copying, also in the middle of a file. What is not whole then is not there.
    FileOperations(IFileDialogs& dialogs, int flags, const plat::StopSignal* stop = nullptr)
        : dialogs_(dialogs), flags_(flags), stop_(stop) {}

    // False when it was not done, or not completely; what is deleted or copied by then stays so.
    [[nodiscard]] bool Delete(const std::string& name);
    // Into the target when that is a folder, else to that very name, whose missing folders are made. Nothing
    // is ever replaced, and false means that the source is where it was.
    [[nodiscard]] bool Move(const std::string& source, const std::string& target);
    [[nodiscard]] bool Copy(const std::string& source, const std::string& target);

private:
    bool Agrees(FileQuestion question, const std::string& name);
    bool Refuse(FileComplaint complaint, const std::string& text = {});
    bool Finish(const std::error_code& error);
    bool EnsureFolderOf(const std::string& name, FileQuestion question);
    [[nodiscard]] std::error_code MoveToOtherDisk(const std::string& source, const std::string& target);
    [[nodiscard]] bool CopyFileTo(const std::string& source, const std::string& target);
    [[nodiscard]] std::error_code CopyFolderTo(const std::string& source, const std::string& target);

    IFileDialogs& dialogs_;
    const int flags_;
    const plat::StopSignal* const stop_;
};
