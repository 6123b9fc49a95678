// Names that files and folders get only while they are free. All names are names on disk.
#pragma once

#include <filesystem>
#include <string>
#include <system_error>

std::string FolderOf(const std::string& name);

// A link is a thing of its own: following it could lead anywhere.
std::filesystem::file_status StatusOf(const std::string& name);

constexpr char unseenEnding[] = "...new"; // no path can hold it, so scripts never take what is under way

// A name beside the given one, for what is under way. Other programs collect the files there, so a file has a
// folder of its own, unless the disk is full.
class UnseenName {
public:
    explicit UnseenName(const std::string& beside);
    ~UnseenName(); // the folder only goes when it is empty
    UnseenName(const UnseenName&) = delete;
    UnseenName& operator=(const UnseenName&) = delete;

    const std::string& Get() const { return name_; }

private:
    const std::string folder_;
    std::string name_;
};

// Of all who want the file or folder, or the new name, one gets it. Who is told an error has changed nothing.
[[nodiscard]] std::error_code MoveToFreeName(const std::string& source, const std::string& target);
