#include "engine/net/http/http_redirect.h"

#include <algorithm>
#include <filesystem>

namespace {

bool KeepsMethod(int status) {
    return status == 307 || status == 308;
}

bool IsRedirect(int status) {
    return (status >= 301 && status <= 303) || KeepsMethod(status);
}

// As the server wrote it, but for the bytes that no request line may hold.
std::string Escaped(std::string_view location) {
    constexpr char digits[] = "0123456789ABCDEF";
    location = location.substr(0, location.find('#'));
    location = location.substr(0, location.find_last_not_of(" \t") + 1);
    std::string text;
    for (const unsigned char c : location) {
        if (c > ' ' && c < 127)
            text += static_cast<char>(c);
        else
            text += {'%', digits[c >> 4], digits[c & 15]};
    }
    return text;
}

std::string AbsoluteLocation(const std::string& location, const OzrHttpRequest& from) {
    const size_t mark = location.find_first_of(":/?");
    if (mark != std::string::npos && location[mark] == ':') return location;
    const std::string scheme = std::string(UrlSchemeName(from.url.GetScheme())) + ':';
    if (location.starts_with("//")) return scheme + location;
    const std::string server = scheme + "//" + from.url.GetHostPort();
    if (location.starts_with('/')) return server + location;
    const std::string target = from.TargetText(false), path = target.substr(0, target.find('?'));
    if (location.starts_with('?')) return server + path + location;
    const size_t query = std::min(location.find('?'), location.size());
    const std::filesystem::path joined = path.substr(0, path.rfind('/') + 1) + location.substr(0, query);
    return server + joined.lexically_normal().string() + location.substr(query);
}

std::string TargetOf(const std::string& url) {
    const size_t start = url.find_first_of("/?", url.find("//") + 2);
    if (start == std::string::npos) return "/";
    return (url[start] == '?' ? "/" : "") + url.substr(start);
}

} // namespace

std::optional<OzrHttpRequest> RequestAfterRedirect(const OzrHttpRequest& request,
                                                   const OzrHttpResponse& answer) {
    if (!IsRedirect(answer.status)) return {};
    const std::string written = Escaped(answer.GetHeader("Location"));
    if (written.empty()) return {};
    const std::string location = AbsoluteLocation(written, request);
    OzrUrl url;
    url.Parse(location, UrlUtf8Mode::On);
    if (!url.IsHttp() || location.find("//") == std::string::npos) return {};
    if (request.url.GetScheme() == UrlScheme::Https && url.GetScheme() != UrlScheme::Https) return {};

    OzrHttpRequest next = request;
    next.url = url;
    next.SetRawTarget(TargetOf(location));
    if (!url.IsSameServer(request.url))
        for (const char* name : {"Cookie", "Authorization", "Host"}) next.headers.Remove(name);
    if (answer.status == 303 || (request.method == "POST" && !KeepsMethod(answer.status))) {
        next.method = "GET";
        next.body.clear();
        next.formFields.clear();
        for (const char* name : {"Content-Type", "Content-Length"}) next.headers.Remove(name);
    }
    return next;
}
