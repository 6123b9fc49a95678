// Goes through a project's folders and hands every file that belongs to it to a receiver.
#pragma once

#include "engine/archive/folder_list.h"
#include "platform/base/text/letter_case.h"
#include "tools/oza/options.h"

#include <cstdint>
#include <map>
#include <string>

class FileReceiver {
public:
    virtual ~FileReceiver() = default;

    // Both report their own failures; false ends the walk.
    virtual bool EnterFolder(const std::string& path) = 0;
    virtual bool TakeFile(const std::string& source, const std::string& path, std::string content,
                          uint32_t dateTime) = 0;

    // Such a file is left out.
    virtual bool Refuses(const std::string& /*source*/) const { return false; }
};

// Other unpackers leave the names of an archive in its code page 932. Beside a file of the same name in
// UTF-8, such a one keeps its bytes: an archive would give the first of the two for both.
std::string PathInUtf8(const std::string& path, const std::string& folder);

class FolderWalk {
public:
    FolderWalk(const Options& options, FileReceiver& receiver) : options_(options), receiver_(receiver) {}

    // Files are handed over under their path below the folder, with the destination in front.
    bool WalkFolder(const std::string& folder, const std::string& destination,
                    const FolderTrail* above = nullptr);

private:
    bool TakeEntry(const FolderEntry& entry, const std::string& source, const std::string& path,
                   const FolderTrail& trail);
    bool TakeFile(const std::string& source, const std::string& path);
    bool Skip(const std::string& path) const; // the walk goes on
    bool IsIgnored(const std::string& name) const;

    const Options& options_;
    FileReceiver& receiver_;
    std::string start_;
    std::map<std::u16string, std::string, decltype(&plat::LessInAnyCase)> taken_{plat::LessInAnyCase};
};
