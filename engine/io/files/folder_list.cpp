#include "engine/io/files/folder_list.h"

#include "engine/archive/folder_list.h"
#include "engine/io/files/virtual_path.h"
#include "platform/base/files/file_names.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/letter_case.h"

#include <filesystem>

namespace fs = std::filesystem;

namespace {

bool Matches(std::u16string_view name, std::u16string_view pattern) {
    size_t inName = 0, inPattern = 0;
    size_t star = pattern.npos, starEnd = 0; // the last "*" and how far it reaches in the name
    const auto isNext = [&] {
        return inPattern < pattern.size() &&
               (pattern[inPattern] == u'?' ||
                plat::LowerCase(pattern[inPattern]) == plat::LowerCase(name[inName]));
    };
    while (inName < name.size()) {
        if (inPattern < pattern.size() && pattern[inPattern] == u'*') {
            star = inPattern++;
            starEnd = inName;
        } else if (isNext()) {
            inName++;
            inPattern++;
        } else if (star != pattern.npos) {
            inPattern = star + 1;
            inName = ++starEnd;
        } else {
            return false;
        }
    }
    // At the end of a name ".*" and "?" may stand for nothing.
    const auto mayBeMissing = [&] {
        return pattern[inPattern] == u'*' || pattern[inPattern] == u'?' ||
               (pattern[inPattern] == u'.' && inPattern + 1 < pattern.size());
    };
    while (inPattern < pattern.size() && mayBeMissing()) inPattern++;
    return inPattern == pattern.size();
}

// Not every name of the disk is one for scripts.
bool IsPath(const std::string& name) {
    return NormalPath(name, "/") == "/" + name;
}

// Also when nobody can tell, as on a share whose server has gone.
bool MayHoldFiles(const std::string& folder) {
    std::error_code ignored;
    const fs::file_type type = fs::status(folder, ignored).type();
    return type == fs::file_type::directory || type == fs::file_type::none;
}

} // namespace

bool MatchesFilePattern(std::string_view name, std::string_view pattern) {
    return Matches(plat::FromNarrow(name), plat::FromNarrow(pattern));
}

std::optional<std::vector<VisibleEntry>> ListFolder(const std::string& folder, std::string_view pattern) {
    const std::u16string widePattern = plat::FromNarrow(pattern);
    const auto found = ListFolder(folder);
    std::vector<VisibleEntry> entries;
    if (!found) return MayHoldFiles(folder) ? std::nullopt : std::optional(entries);
    std::vector<std::string> names;
    for (const FolderEntry& each : *found) names.push_back(each.name);
    names = plat::NarrowNames(names, folder + "/");
    for (size_t i = 0; i < found->size(); i++)
        if (IsPath(names[i]) && Matches(plat::FromNarrow(names[i]), widePattern))
            entries.push_back({std::move(names[i]), (*found)[i].kind == FolderEntry::Kind::Folder});
    return entries;
}
