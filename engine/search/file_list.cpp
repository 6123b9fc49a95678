#include "engine/search/file_list.h"

#include "engine/archive/private_files.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/letter_case.h"

#include <algorithm>

namespace {

bool MatchWildcards(std::u16string_view name, std::u16string_view pattern) {
    size_t at = 0, next = 0, star = pattern.npos, afterStar = 0;
    while (at < name.size()) {
        if (next < pattern.size() && pattern[next] == u'*') {
            star = next++;
            afterStar = at;
        } else if (next < pattern.size() &&
                   (pattern[next] == u'?' || plat::LowerCase(pattern[next]) == plat::LowerCase(name[at]))) {
            ++next;
            ++at;
        } else if (star != pattern.npos) {
            next = star + 1;
            at = ++afterStar;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of(u'*', next) == pattern.npos;
}

void AddFiles(const std::string& prefix, const FileTypes& types, bool includeSubfolders,
              const FolderTrail* above, std::vector<std::string>& files) {
    const auto entries = ListFolder(prefix);
    const FolderTrail trail(prefix, above);
    if (!entries || trail.IsLoop()) return;
    for (const FolderEntry& entry : *entries) {
        if (IsVersionControl(entry)) continue;
        if (entry.kind == FolderEntry::Kind::File && types.Match(entry.name) &&
            (types.MatchEnding(entry.name) || !IsPrivateFile(prefix, entry.name, *entries)))
            files.push_back(prefix + entry.name);
        if (entry.kind == FolderEntry::Kind::Folder && includeSubfolders)
            AddFiles(prefix + entry.name + '/', types, true, &trail, files);
    }
}

} // namespace

FileTypes::FileTypes(std::string_view patterns) {
    for (size_t begin = 0; begin <= patterns.size();) {
        const size_t end = std::min(patterns.find(',', begin), patterns.size());
        std::string_view pattern = patterns.substr(begin, end - begin);
        if (const size_t first = pattern.find_first_not_of(' '); first != pattern.npos)
            pattern = pattern.substr(first, pattern.find_last_not_of(' ') + 1 - first);
        patterns_.push_back(pattern.empty() || pattern == "*.*" ? u"*" : plat::WideFromUtf8(pattern));
        begin = end + 1;
    }
}

bool FileTypes::Match(std::string_view name) const {
    const std::u16string wide = plat::WideFromUtf8(name);
    return std::any_of(patterns_.begin(), patterns_.end(),
                       [&](const std::u16string& pattern) { return MatchWildcards(wide, pattern); });
}

bool FileTypes::MatchEnding(std::string_view name) const {
    const std::u16string wide = plat::WideFromUtf8(name);
    return std::any_of(patterns_.begin(), patterns_.end(), [&](const std::u16string& pattern) {
        const size_t dot = pattern.rfind(u'.');
        return dot != pattern.npos && pattern.find_first_not_of(u"*?", dot + 1) != pattern.npos &&
               MatchWildcards(wide, pattern);
    });
}

std::vector<std::string> ListFiles(const std::string& folder, const FileTypes& types,
                                   bool includeSubfolders) {
    std::vector<std::string> files;
    AddFiles(folder.ends_with('/') ? folder : folder + '/', types, includeSubfolders, nullptr, files);
    std::sort(files.begin(), files.end());
    return files;
}
