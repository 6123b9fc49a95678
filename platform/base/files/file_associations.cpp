#include "platform/base/files/file_associations.h"

#include "platform/base/files/files.h"

#include <unistd.h>

#include <algorithm>
#include <cstdlib>

namespace plat {
namespace {

using Texts = std::vector<std::string>;

Texts Split(std::string_view text, char separator) {
    Texts parts;
    while (!text.empty()) {
        const size_t end = std::min(text.find(separator), text.size());
        if (end > 0) parts.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return parts;
}

std::string Variable(const char* name, const std::string& absent) {
    const char* value = std::getenv(name);
    return value && *value ? value : absent;
}

// The user's own folder first.
Texts DataFolders() {
    Texts folders{Variable("XDG_DATA_HOME", Variable("HOME", "") + "/.local/share")};
    for (std::string& each : Split(Variable("XDG_DATA_DIRS", "/usr/local/share:/usr/share"), ':'))
        folders.push_back(std::move(each));
    return folders;
}

Texts ConfigFolders() {
    Texts folders{Variable("XDG_CONFIG_HOME", Variable("HOME", "") + "/.config")};
    for (std::string& each : Split(Variable("XDG_CONFIG_DIRS", "/etc/xdg"), ':'))
        folders.push_back(std::move(each));
    return folders;
}

// One value of a file with "[Section]" and "key=value" lines; empty when it is missing.
std::string ReadKey(const std::string& file, std::string_view section, std::string_view key) {
    bool isInside = false;
    for (const std::string_view line : Split(ReadFile(file).value_or(""), '\n')) {
        if (line.starts_with('[')) {
            isInside =
                line.substr(1).starts_with(section) && line.substr(1 + section.size()).starts_with(']');
        } else if (isInside && line.starts_with(key) && line.substr(key.size()).starts_with('=')) {
            return std::string(line.substr(key.size() + 1));
        }
    }
    return {};
}

std::string WithFolder(const std::string& program) {
    if (program.find('/') != std::string::npos) return access(program.c_str(), X_OK) == 0 ? program : "";
    for (const std::string& folder : Split(Variable("PATH", ""), ':'))
        if (const std::string name = folder + "/" + program; access(name.c_str(), X_OK) == 0) return name;
    return {};
}

// "%f" and its relatives are the documents; the other marks are about icons and captions.
std::optional<Opener> OpenerOf(const std::string& desktopFile) {
    constexpr std::string_view section = "Desktop Entry";
    if (ReadKey(desktopFile, section, "Terminal") == "true") return {};
    Texts words = SplitCommandLine(ReadKey(desktopFile, section, "Exec"));
    if (words.empty()) return {};
    Opener opener{.program = WithFolder(words[0]), .arguments = {}};
    if (opener.program.empty()) return {};
    std::optional<size_t> place;
    for (size_t i = 1; i < words.size(); i++) {
        const bool isMark = words[i].size() == 2 && words[i][0] == '%';
        if (!isMark)
            opener.arguments.push_back(std::move(words[i]));
        else if (std::string_view("fFuU").find(words[i][1]) != std::string_view::npos)
            place = opener.arguments.size();
    }
    opener.documentPlace = place.value_or(opener.arguments.size());
    return opener;
}

std::string Lower(std::string text) {
    for (char& c : text)
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c + ('a' - 'A'));
    return text;
}

std::string ContentTypeOf(std::string_view ending) {
    const std::string pattern = Lower("*." + std::string(ending));
    for (const std::string& folder : DataFolders())
        for (const std::string& line : Split(ReadFile(folder + "/mime/globs2").value_or(""), '\n')) {
            const Texts fields = Split(line, ':'); // weight, type, pattern; the best ones come first
            if (fields.size() >= 3 && fields[2] == pattern) return fields[1];
        }
    return {};
}

// In a folder the desktop's own list comes before the common one.
Texts ListsIn(const std::string& folder) {
    Texts lists;
    for (const std::string& desktop : Split(Variable("XDG_CURRENT_DESKTOP", ""), ':'))
        lists.push_back(folder + '/' + Lower(desktop) + "-mimeapps.list");
    lists.push_back(folder + "/mimeapps.list");
    return lists;
}

// The type itself, and then what it is a kind of: "text/csv" is a "text/plain".
Texts WithWiderTypes(std::string_view contentType) {
    Texts pairs, types{std::string(contentType)};
    for (const std::string& folder : DataFolders())
        for (std::string& pair : Split(ReadFile(folder + "/mime/subclasses").value_or(""), '\n'))
            pairs.push_back(std::move(pair));
    for (size_t i = 0; i < types.size(); i++)
        for (const std::string& pair : pairs) {
            if (!pair.starts_with(types[i] + ' ')) continue;
            std::string wider = pair.substr(types[i].size() + 1);
            if (std::ranges::count(types, wider) == 0) types.push_back(std::move(wider));
        }
    return types;
}

std::optional<Opener> FindOpenerOfExactly(const std::string& contentType) {
    const Texts data = DataFolders();
    Texts lists; // what the user chose comes first
    const auto addLists = [&lists](const std::string& folder) {
        for (std::string& list : ListsIn(folder)) lists.push_back(std::move(list));
    };
    for (const std::string& folder : ConfigFolders()) addLists(folder);
    for (const std::string& folder : data) addLists(folder + "/applications");
    Texts names;
    const auto collect = [&](const std::string& file, const char* section) {
        for (std::string& name : Split(ReadKey(file, section, contentType), ';'))
            names.push_back(std::move(name));
    };
    for (const std::string& list : lists) collect(list, "Default Applications");
    for (const std::string& list : lists) collect(list, "Added Associations");
    for (const std::string& folder : data) collect(folder + "/applications/mimeinfo.cache", "MIME Cache");
    for (const std::string& name : names)
        for (const std::string& folder : data)
            if (auto opener = OpenerOf(folder + "/applications/" + name)) return opener;
    return {};
}

} // namespace

Texts Opener::ArgumentsFor(const Texts& documents) const {
    Texts all = arguments;
    all.insert(all.begin() + static_cast<ptrdiff_t>(documentPlace), documents.begin(), documents.end());
    return all;
}

std::optional<Opener> FindOpenerOfType(std::string_view contentType) {
    for (const std::string& type : WithWiderTypes(contentType))
        if (auto opener = FindOpenerOfExactly(type)) return opener;
    return {};
}

std::optional<Opener> FindOpenerOfEnding(std::string_view ending) {
    const std::string type = ContentTypeOf(ending);
    return type.empty() ? std::nullopt : FindOpenerOfType(type);
}

Texts SplitCommandLine(std::string_view text) {
    Texts words;
    bool isQuoted = false, isInWord = false;
    for (size_t at = 0; at < text.size(); at++) {
        const bool isBlank = text[at] == ' ' || text[at] == '\t';
        if (isBlank && !isQuoted) {
            isInWord = false;
            continue;
        }
        if (!isInWord) words.emplace_back();
        isInWord = true;
        if (text[at] == '"') {
            isQuoted = !isQuoted;
        } else {
            if (text.substr(at).starts_with("\\\"")) at++;
            words.back() += text[at];
        }
    }
    return words;
}

} // namespace plat
