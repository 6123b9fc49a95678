#include "tools/oza/folder_walk.h"

#include "engine/archive/comment_cutter.h"
#include "engine/archive/dos_time.h"
#include "engine/archive/private_files.h"
#include "engine/text/text_conversion.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/plain_files.h"
#include "platform/base/files/real_place.h"
#include "platform/base/system/memory_load.h"
#include "platform/base/text/codepage.h"
#include "tools/oza/messages.h"

#include <strings.h>
#include <sys/stat.h>

#include <algorithm>
#include <filesystem>

namespace {

constexpr uint64_t largestFile = 0xFFFFFFFF;

std::string ExtensionOf(const std::string& name) {
    const size_t dot = name.rfind('.');
    return dot == std::string::npos || name.find('/', dot) != std::string::npos ? "" : name.substr(dot);
}

bool IsScript(const std::string& name) {
    const std::string extension = ExtensionOf(name);
    return strncasecmp(extension.c_str(), ".ozr", 4) == 0 || strncasecmp(extension.c_str(), ".ozx", 4) == 0;
}

// What version control and the designer keep for themselves.
bool IsWorkEntry(const FolderEntry& entry) {
    const bool isFolder = entry.kind == FolderEntry::Kind::Folder;
    return IsVersionControl(entry) || (isFolder && strcasecmp(entry.name.c_str(), "_image_cache") == 0);
}

std::string NameInUtf8(const std::string& name) {
    const bool isNarrow = !plat::IsValidUtf8(name) && !DecodeText(name, encodingSjis).firstLoss;
    return isNarrow ? plat::Utf8FromName(name) : name;
}

// Beside the file of that name in code page 932.
bool IsThereInUtf8(const std::string& folder, const std::string& name) {
    const std::string known = NameInUtf8(name);
    struct stat status;
    return known != name && lstat((folder + known).c_str(), &status) == 0;
}

} // namespace

std::string PathInUtf8(const std::string& path, const std::string& folder) {
    std::string utf8;
    for (size_t begin = 0; begin <= path.size();) {
        const size_t end = std::min(path.find('/', begin), path.size());
        const std::string name = path.substr(begin, end - begin);
        const bool isTaken = IsThereInUtf8(folder + path.substr(0, begin), name);
        utf8 += (begin > 0 ? "/" : "") + (isTaken ? name : NameInUtf8(name));
        begin = end + 1;
    }
    return utf8;
}

bool FolderWalk::WalkFolder(const std::string& folder, const std::string& destination,
                            const FolderTrail* above) {
    if (!above) start_ = folder;
    if (!receiver_.EnterFolder(destination)) return false;
    const auto entries = ListFolder(folder);
    if (!entries) {
        Print(Message::CannotOpenFile, folder);
        return false;
    }
    const FolderTrail trail(folder, above);
    const std::string prefix = destination.empty() ? "" : destination + '/';
    return std::all_of(entries->begin(), entries->end(), [&](const FolderEntry& entry) {
        if (entry.kind == FolderEntry::Kind::File && IsPrivateFile(folder, entry.name, *entries))
            return Skip(prefix + entry.name);
        return TakeEntry(entry, (folder == "/" ? "" : folder) + '/' + entry.name, prefix + entry.name, trail);
    });
}

bool FolderWalk::TakeEntry(const FolderEntry& entry, const std::string& source, const std::string& path,
                           const FolderTrail& trail) {
    const bool isFolder = entry.kind == FolderEntry::Kind::Folder;
    if (!options_.takesAllFolders && IsWorkEntry(entry)) return true;
    const bool isSkipped = isFolder ? FolderTrail(source, &trail).IsLoop()
                                    : entry.kind == FolderEntry::Kind::Other || IsIgnored(entry.name) ||
                                          receiver_.Refuses(source);
    if (isSkipped) return Skip(path);
    if (IsThereInUtf8(source.substr(0, source.size() - entry.name.size()), entry.name))
        Print(Message::FileIsThereTwice,
              path.substr(0, path.size() - entry.name.size()) + NameInUtf8(entry.name));
    return isFolder ? WalkFolder(source, path, &trail) : TakeFile(source, path);
}

bool FolderWalk::Skip(const std::string& path) const {
    if (options_.verbose) Print(Message::FileSkipped, path);
    return true;
}

bool FolderWalk::IsIgnored(const std::string& name) const {
    const auto& ignored = options_.ignoredExtensions;
    return std::find(ignored.begin(), ignored.end(), ExtensionOf(name)) != ignored.end();
}

bool FolderWalk::TakeFile(const std::string& source, const std::string& path) {
    struct stat status{};
    const bool found = stat(source.c_str(), &status) == 0;
    if (found && static_cast<uint64_t>(status.st_size) > largestFile) {
        Print(Message::FileTooLarge, path);
        return true;
    }
    constexpr off_t large = 10'000'000;
    if (status.st_size > large && static_cast<uint64_t>(status.st_size) > plat::AvailableMemoryBytes() / 2)
        throw std::bad_alloc(); // before the system ends some program for want of memory
    std::optional<std::string> content = found ? plat::ReadPlainFile(source, largestFile) : std::nullopt;
    if (!content) {
        Print(Message::CannotOpenFile, path);
        return false;
    }
    if (!plat::LeadsIntoFolder(source, start_)) {
        std::error_code ignored;
        Print(Message::FileOutside, path + " -> " + std::filesystem::canonical(source, ignored).string());
    }
    const size_t begin = start_.size() + (start_.ends_with('/') ? 0 : 1);
    const std::u16string packedAs =
        plat::FromNarrow(plat::NarrowPath(PathInUtf8(source.substr(begin), source.substr(0, begin))));
    if (const auto [twin, isNew] = taken_.emplace(packedAs, path); !isNew)
        Print(Message::FilesDifferInCase, twin->second + ", " + path);
    if (options_.cutsComments && IsScript(source) && StripBlockComments(*content) && options_.verbose)
        Print(Message::CommentRemoved, path);
    return receiver_.TakeFile(source, path, std::move(*content), DosDateTime(status.st_mtime));
}
