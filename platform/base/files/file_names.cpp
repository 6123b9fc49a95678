#include "platform/base/files/file_names.h"

#include "platform/base/text/codepage.h"
#include "platform/base/text/letter_case.h"
#include "platform/base/text/twin_characters.h"

#include <dirent.h>
#include <sys/stat.h>

#include <algorithm>
#include <charconv>
#include <filesystem>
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

// Files from elsewhere have the first of two twins, input methods on Linux type the second.
std::u16string WithFirstTwins(std::u16string text) {
    for (char16_t& unit : text)
        if (twins[1].find(unit) != twins[1].npos) unit = TwinOf(unit);
    return text;
}

// The first name, in byte order, that differs from the wanted one in letter case or twins only; empty when
// none does.
std::string FindInFolder(const std::string& folder, std::string_view wanted, bool wantsFolder) {
    const std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.empty() ? "." : folder.c_str()),
                                                      closedir);
    if (!entries) return {};
    const std::u16string wide = WithFirstTwins(WideFromUtf8(wanted));
    std::string found;
    while (const dirent* entry = readdir(entries.get())) {
        const std::string name = entry->d_name;
        if ((!found.empty() && name >= found) || !IsValidUtf8(name)) continue;
        if (EqualsInAnyCase(WithFirstTwins(WideFromUtf8(name)), wide) &&
            (!wantsFolder || IsFolder(folder + name)))
            found = name;
    }
    return found;
}

bool NeedsEscape(char c) {
    return static_cast<unsigned char>(c) <= ' ' || c == 127 || c == '%' || c == '#';
}

constexpr char hexDigits[] = "0123456789abcdef";
// Before each byte of what narrow text cannot hold.
constexpr std::string_view mark = "％", narrowMark = "\x81\x93";

std::string Marked(std::string_view bytes) {
    std::string marked;
    for (const char byte : bytes)
        marked.append(narrowMark) += {hexDigits[static_cast<unsigned char>(byte) >> 4], hexDigits[byte & 15]};
    return marked;
}

// A byte that is no character, or would be a separator, has a form that UTF-8 forbids.
std::string FormOfByte(unsigned char byte) {
    return {'\xE0', static_cast<char>(0x80 | byte >> 6), static_cast<char>(0x80 | (byte & 0x3F))};
}

// What stands marked at the start of the text, and how long it is there; empty when nothing does.
std::pair<std::string, size_t> TakeMarked(std::string_view text) {
    constexpr size_t length = mark.size() + 2, longest = 4;
    std::string bytes;
    while (bytes.size() < longest && text.starts_with(mark) && text.size() >= length) {
        unsigned char byte = 0;
        const char* const end = text.data() + length;
        if (std::from_chars(end - 2, end, byte, 16).ptr != end) break;
        bytes += static_cast<char>(byte);
        text.remove_prefix(length);
    }
    const Utf8Character first = Utf8At(bytes, 0);
    if (first.isValid && first.length > 1) return {bytes.substr(0, first.length), first.length * length};
    if (bytes.size() < 3) return {};
    const auto byte = static_cast<unsigned char>(bytes[1] << 6 | (bytes[2] & 0x3F));
    const bool isByte =
        (byte >= 0x80 || byte == '\\' || byte == '|' || byte == '?') && bytes.starts_with(FormOfByte(byte));
    return isByte ? std::pair(std::string(1, static_cast<char>(byte)), 3 * length)
                  : std::pair<std::string, size_t>();
}

std::string WithoutMarks(std::string utf8) {
    for (size_t at = utf8.find(mark); at != utf8.npos; at = utf8.find(mark, at)) {
        const auto [bytes, length] = TakeMarked(std::string_view(utf8).substr(at));
        utf8.replace(at, length, bytes);
        at += length ? bytes.size() : mark.size();
    }
    return utf8;
}

enum class Kind { File, FileOfFirstTwins, Url };

std::string WithMarks(std::string_view name, Kind kind) {
    std::string narrow;
    for (size_t at = 0; at < name.size();) {
        const Utf8Character next = Utf8At(name, at);
        const std::string_view character = name.substr(at, next.length);
        const std::u16string wide = WideFromUtf8(character);
        const auto code = ToNarrowExact(kind == Kind::FileOfFirstTwins ? WithFirstTwins(wide) : wide);
        if (!next.isValid || (next.code == '\\' && kind != Kind::Url))
            for (const char byte : character) narrow += Marked(FormOfByte(static_cast<unsigned char>(byte)));
        else
            narrow += code && TakeMarked(name.substr(at)).first.empty() ? *code : Marked(character);
        at += next.length;
    }
    return narrow;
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
    const auto plain = ToNarrowExact(WideFromUtf8(diskName));
    if (plain && diskName.find('\\') == diskName.npos && diskName.find(mark) == diskName.npos) return *plain;
    std::string narrow = WithMarks(diskName, Kind::FileOfFirstTwins), exact = WithMarks(diskName, Kind::File);
    const std::string path = folder + diskName;
    const bool leadsBack =
        narrow == exact || !Exists(path) || SpellAsOnDisk(folder + Utf8FromName(narrow)) == path;
    return leadsBack ? narrow : exact;
}

std::string Utf8FromName(std::string_view narrowName) {
    return WithoutMarks(Utf8FromNarrow(narrowName));
}

std::string NarrowPath(std::u16string_view urlPath) {
    return WithMarks(Utf8FromWide(urlPath), Kind::Url);
}

std::string UrlPath(std::string_view path) {
    std::string url;
    for (size_t i = 0; i < path.size();) {
        const size_t length = CharLength(path, i);
        const char c = path[i];
        if (c == '|' || c == '?') // they would stand for ":" and for a query, once the URL is text again
            url += Marked(FormOfByte(static_cast<unsigned char>(c)));
        else if (length == 1 && NeedsEscape(c))
            url += {'%', hexDigits[static_cast<unsigned char>(c) >> 4], hexDigits[c & 15]};
        else
            url.append(path, i, length);
        i += length;
    }
    return url;
}

std::optional<std::string> FileUrl(const std::string& diskName) {
    std::error_code ignored; // the path is then empty
    const std::string path = std::filesystem::absolute(diskName, ignored).string();
    return path.empty() ? std::nullopt : std::optional("file://" + UrlPath(NarrowName(path)));
}

} // namespace plat
