#include "platform/base/files/file_names.h"

#include "platform/base/files/name_marks.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/letter_case.h"
#include "platform/base/text/twin_characters.h"

#include <dirent.h>
#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <memory>

namespace plat {

namespace {

// Backslashes become slashes and runs of slashes one: "\\dir\a" and "//dir/a" both mean "/dir/a". A zero byte
// leaves nothing.
std::string JoinSeparators(std::u16string_view path) {
    if (path.find(u'\0') != path.npos) return {};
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

std::u16string KnownAs(std::string_view name) {
    return WideFromUtf8(WithTwins(name, TwinOfFiles));
}

// With either one of each twin, in byte order; of many twins only all on one side.
std::vector<std::string> SpellingsOf(const std::string& name) {
    constexpr size_t most = 16;
    std::vector<std::string> spellings{""};
    for (size_t at = 0; at < name.size();) {
        const size_t length = Utf8At(name, at).length;
        const std::string character = name.substr(at, length), typed = WithTwins(character, TypedTwin);
        const size_t count = spellings.size();
        for (size_t i = 0; i < count && typed != character; i++)
            spellings.push_back(spellings[i] + character);
        if (spellings.size() > most) return {WithTwins(name, TypedTwin)};
        for (size_t i = 0; i < count; i++) spellings[i] += typed;
        at += length;
    }
    std::ranges::sort(spellings);
    return spellings;
}

// The first name, in byte order, that differs from the wanted one in letter case or twins only; empty when
// none does. Twins alone are likely, and need no look at every name.
std::string FindInFolder(const std::string& folder, const std::string& wanted, bool wantsFolder) {
    for (const std::string& each : SpellingsOf(wanted))
        if (each != wanted && (wantsFolder ? IsFolder(folder + each) : Exists(folder + each))) return each;
    const std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.empty() ? "." : folder.c_str()),
                                                      closedir);
    if (!entries || !IsValidUtf8(wanted)) return {};
    const std::u16string wide = KnownAs(wanted);
    std::string found;
    while (const dirent* entry = readdir(entries.get())) {
        const std::string name = entry->d_name;
        if ((!found.empty() && name >= found) || !IsValidUtf8(name)) continue;
        if (EqualsInAnyCase(KnownAs(name), wide) && (!wantsFolder || IsFolder(folder + name))) found = name;
    }
    return found;
}

// Scripts can write the twin of files, so that stands there unless it leads to another file.
std::string WithWritableTwins(const std::string& diskName, const std::string& folder) {
    const std::string writable = WithTwins(diskName, TwinOfFiles);
    const bool leadsBack = writable == diskName || SpellAsOnDisk(folder + writable) == folder + diskName;
    return leadsBack ? writable : diskName;
}

// Where a "%" of the name would begin an escape, once the URL is text again.
bool LooksEscaped(std::string_view name) {
    constexpr std::string_view digits = "0123456789abcdefABCDEF";
    for (size_t at = name.find('%'); at != name.npos; at = name.find('%', at + 1))
        if (name.size() > at + 2 && name.find_first_not_of(digits, at + 1) > at + 2) return true;
    return false;
}

bool NeedsEscape(char c) {
    return static_cast<unsigned char>(c) <= ' ' || c == 127 || c == '%' || c == '#';
}

} // namespace

std::string DiskName(std::string_view narrowPath) {
    return SpellAsOnDisk(WithoutMarks(JoinSeparators(FromNarrow(narrowPath))));
}

std::string DiskName(std::u16string_view widePath) {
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

std::string NarrowName(const std::string& diskName, const std::string& folder) {
    return NarrowFromUtf8(WithMarks(WithWritableTwins(diskName, folder), "\\"));
}

std::vector<std::string> NarrowNames(const std::vector<std::string>& diskNames, const std::string& folder) {
    std::map<std::u16string, int, decltype(&LessInAnyCase)> counts(LessInAnyCase);
    for (const std::string& each : diskNames) counts[KnownAs(each)]++;
    std::vector<std::string> names;
    for (const std::string& each : diskNames) {
        const bool isAlone = IsValidUtf8(each) && counts[KnownAs(each)] == 1;
        names.push_back(isAlone ? NarrowFromUtf8(WithMarks(WithTwins(each, TwinOfFiles), "\\"))
                                : NarrowName(each, folder));
    }
    return names;
}

std::string Utf8FromName(std::string_view narrowName) {
    return WithoutMarks(Utf8FromNarrow(narrowName));
}

std::string NarrowPath(std::string_view urlPath) {
    return NarrowFromUtf8(WithMarks(urlPath, ""));
}

std::string UrlPath(const std::string& diskName, const std::string& folder) {
    const std::string_view signs = LooksEscaped(diskName) ? "\\|?%" : "\\|?"; // "|" would stand for ":"
    return NarrowFromUtf8(WithMarks(WithWritableTwins(diskName, folder), signs));
}

std::optional<std::string> FileUrl(const std::string& diskName) {
    constexpr char digits[] = "0123456789abcdef";
    std::error_code ignored; // the path is then empty
    const std::string path = UrlPath(std::filesystem::absolute(diskName, ignored).string());
    if (path.empty()) return std::nullopt;
    std::string url = "file://";
    for (size_t i = 0; i < path.size();) {
        const size_t length = CharLength(path, i);
        const char c = path[i];
        if (length == 1 && NeedsEscape(c))
            url += {'%', digits[static_cast<unsigned char>(c) >> 4], digits[c & 15]};
        else
            url.append(path, i, length);
        i += length;
    }
    return url;
}

} // namespace plat
