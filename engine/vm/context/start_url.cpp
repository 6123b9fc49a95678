#include "engine/vm/context/start_url.h"

#include "engine/text/ignore_case.h"
#include "engine/text/url_text.h"
#include "platform/base/files/file_names.h"
#include "platform/base/text/ascii.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/twin_characters.h"

#include <algorithm>
#include <filesystem>

namespace {

constexpr std::string_view startPage = "menu.ozr";
constexpr std::string_view fileScheme = "file:";

std::string NormalHttpUrl(std::string url) {
    const size_t host = url.find("//") == std::string::npos ? url.find(':') + 1 : url.find("//") + 2;
    const size_t query = std::min(url.find('?', host), url.size());
    const size_t path = std::min(url.find('/', host), query);
    if (path == query)
        url.insert(path, "/" + std::string(startPage));
    else if (url[query - 1] == '/')
        url.insert(query, startPage);
    return url;
}

// One slash begins a relative path.
std::string NormalFileUrl(const std::string& url) {
    const std::string_view path = std::string_view(url).substr(fileScheme.size());
    const bool hasDrive = path.size() > 2 && plat::IsLetter(path[0]) && (path[1] == ':' || path[1] == '|');
    if (path.starts_with("//") || path.starts_with("\\\\") || hasDrive) return url;
    std::string relative = plat::DiskName(path);
    relative.erase(0, relative.find_first_not_of('/'));
    return plat::FileUrl(relative).value_or(url);
}

} // namespace

std::string NarrowUrl(std::string_view typed) {
    if (EqualsIgnoreCaseN(typed, fileScheme, fileScheme.size())) return plat::NarrowPath(typed);
    const std::string written = plat::WithTwins(typed, plat::TwinOfFiles);
    std::string url;
    for (size_t at = 0, length; at < written.size(); at += length) {
        length = plat::Utf8At(written, at).length;
        const std::string character = written.substr(at, length);
        const auto code = plat::ToNarrowExact(plat::WideFromUtf8(character));
        url += code ? *code : UrlEncode(character);
    }
    return url;
}

std::string NormalStartUrl(std::string_view url) {
    if (EqualsIgnoreCaseN(url, fileScheme, fileScheme.size())) return NormalFileUrl(std::string(url));
    for (const std::string_view scheme : {"http:", "https:"})
        if (EqualsIgnoreCaseN(url, scheme, scheme.size())) return NormalHttpUrl(std::string(url));
    return NormalHttpUrl("http://" + std::string(url));
}

std::string EvaluatedUrl(std::string_view scriptUrl) {
    const std::string_view path = scriptUrl.substr(0, scriptUrl.find('?'));
    const size_t slash = path.find_last_of("/\\");
    return std::string(slash == std::string_view::npos ? std::string_view() : path.substr(0, slash + 1)) +
           "evaluate";
}

std::string RootHandlerUrl(const std::string& baseFolder) {
    const std::string file = baseFolder + "/default/rootHandler.ozr";
    std::error_code error;
    return !baseFolder.empty() && std::filesystem::exists(file, error) ? plat::FileUrl(file).value_or("")
                                                                       : "";
}

std::string QuotedForScript(std::string_view text) {
    std::string quoted = "\"";
    for (size_t at = 0; at < text.size();) {
        const size_t length = plat::CharLength(text, at);
        if (text[at] == '"' || text[at] == '\\') quoted += '\\';
        quoted += text.substr(at, length);
        at += length;
    }
    return quoted + "\"";
}
