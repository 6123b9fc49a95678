#include "platform/base/files/file_names.h"

#include "platform/base/text/codepage.h"
#include "platform/base/text/letter_case.h"

#include <dirent.h>
#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <memory>

namespace plat {

namespace {

// Backslashes become slashes and runs of slashes one: "\\dir\a" and "//dir/a" both mean "/dir/a".
std::string JoinSeparators(std::u16string_view path) {
    std::u16string joined;
    for (char16_t unit : path) {
        if (unit == u'\\') unit = u'/';
        if (unit != u'/' || joined.empty() || joined.back() != u'/') joined += unit;
    }
    return Utf8FromWide(joined);
}

bool Exists(const std::string& name) {
    struct stat status;
    return lstat(name.c_str(), &status) == 0;
}

bool IsFolder(const std::string& name) {
    struct stat status;
    return stat(name.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

// The first name, in byte order, that differs from the wanted one in letter case only; empty when none does.
std::string FindInFolder(const std::string& folder, std::string_view wanted, bool wantsFolder) {
    const std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.empty() ? "." : folder.c_str()),
                                                      closedir);
    if (!entries) return {};
    const std::u16string wide = WideFromUtf8(wanted);
    std::string found;
    while (const dirent* entry = readdir(entries.get())) {
        const std::string name = entry->d_name;
        if (!found.empty() && name >= found) continue;
        if (EqualsInAnyCase(WideFromUtf8(name), wide) && (!wantsFolder || IsFolder(folder + name)))
            found = name;
    }
    return found;
}

bool NeedsEscape(char c) {
    return static_cast<unsigned char>(c) <= ' ' || c == 127 || c == '%' || c == '?' || c == '#';
}

} // namespace

std::string DiskName(std::string_view narrowPath) {
    return DiskName(FromNarrow(narrowPath));
}

std::string DiskName(std::u16string_view widePath) {
    if (widePath.find(u'\0') != std::u16string_view::npos) return {};
    return SpellAsOnDisk(JoinSeparators(widePath));
}

std::string SpellAsOnDisk(const std::string& diskName) {
    if (diskName.empty() || Exists(diskName)) return diskName;
    std::string spelled;
    for (size_t begin = 0; begin < diskName.size();) {
        const size_t end = std::min(diskName.find('/', begin), diskName.size());
        const std::string part = diskName.substr(begin, end - begin);
        const bool isLast = end == diskName.size();
        if (!part.empty() && !Exists(spelled + part)) {
            const std::string found = FindInFolder(spelled, part, !isLast);
            if (found.empty()) return spelled + diskName.substr(begin);
            spelled += found;
        } else {
            spelled += part;
        }
        if (!isLast) spelled += '/';
        begin = end + 1;
    }
    return spelled;
}

std::optional<std::string> NarrowName(std::string_view diskName) {
    // A backslash is an ordinary letter on disk, but a separator in every narrow path.
    if (!IsValidUtf8(diskName) || diskName.find('\\') != std::string_view::npos) return std::nullopt;
    return ToNarrowExact(WideFromUtf8(diskName));
}

std::optional<std::string> FileUrl(const std::string& diskName) {
    std::error_code ignored; // the path is then empty
    const std::optional<std::string> path = NarrowName(std::filesystem::absolute(diskName, ignored).string());
    // In file URLs "|" stands for ":".
    if (!path || path->empty() || path->find('|') != std::string::npos) return std::nullopt;
    constexpr char digits[] = "0123456789abcdef";
    std::string url = "file://";
    for (size_t i = 0; i < path->size();) {
        const size_t length = CharLength(*path, i);
        const char c = (*path)[i];
        if (length == 1 && NeedsEscape(c))
            url += {'%', digits[static_cast<unsigned char>(c) >> 4], digits[c & 15]};
        else
            url.append(*path, i, length);
        i += length;
    }
    return url;
}

} // namespace plat
