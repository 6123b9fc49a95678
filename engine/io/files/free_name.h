// Names that files and folders get only while they are free, whoever else is after the same name or the same
// file. Who is told an error has changed nothing. All names are names on disk.
#pragma once

#include <string>
#include <system_error>

std::string FolderOf(const std::string& name);

std::error_code MoveToFreeName(const std::string& source, const std::string& target);

// For what nobody else looks for, such as a TempFile. That name can stay as a second one, and goes with its
// owner.
std::error_code GiveFreeName(const std::string& own, const std::string& target);

// A file or folder that its name no longer leads to: of all who want it, one gets it. It has its name again
// at the end, unless it has been given away.
class TakenFile {
public:
    explicit TakenFile(const std::string& source); // throws std::system_error
    ~TakenFile();
    TakenFile(const TakenFile&) = delete;
    TakenFile& operator=(const TakenFile&) = delete;

    const std::string& Name() const { return name_; }
    void GiveAway() { isGivenAway_ = true; }

private:
    const std::string source_;
    std::string room_; // a folder that only goes when it is empty
    std::string name_;
    bool isGivenAway_ = false;
};
