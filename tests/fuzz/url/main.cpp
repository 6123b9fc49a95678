#include "engine/net/url/host_and_port.h"
#include "engine/net/url/ozr_url.h"
#include "engine/net/url/path_parts.h"
#include "tests/fuzz/fuzzer.h"

#include <algorithm>
#include <array>

namespace {

const FuzzCase::Texts urls = {"http://server:8080/app/../menu.ozr?a=1&b=%82%A0+x&c",
                              "https://[::1]/%E3%81%82/\x83\x5C.ozr?q=%26#part", "file:///c:/data/a%20b.csv",
                              "plugin://name/x", "../forms/./till.ozr?x=&=y"};
const FuzzCase::Texts pieces = {"/", "\\", "..",  "../",  "./",   ":",   "://", "?",
                                "&", "=",  "#",   "%",    "@",    "[",   "]",   " ",
                                "+", "%0", "%00", "\r\n", "\x81", "%E3", "%81", "99999999999"};

bool FitsRequestLine(const std::string& text) {
    return std::ranges::all_of(text, [](unsigned char byte) { return byte > ' ' && byte < 127; });
}

// Whatever was written, nothing of it can break out of a request line. Files are not asked for by one.
bool IsSentSafely(const std::string& text) {
    return std::ranges::all_of(std::array{UrlUtf8Mode::Off, UrlUtf8Mode::On}, [&](UrlUtf8Mode mode) {
        OzrUrl url;
        url.Parse(text, mode);
        for (const std::string& form : {url.ToString(), url.ToEncodedString(), url.ToStringWithoutQuery(),
                                        url.GetOrigin(), url.GetLocalPath(), url.GetExtension()})
            OzrUrl().Parse(form, mode);
        return url.GetScheme() == UrlScheme::File || FitsRequestLine(url.GetEncodedRequestUri());
    });
}

bool IsTakenApart(const std::string& text) {
    HostAndPort().Parse(text);
    std::string folder, name;
    SplitPath(text, folder, name);
    NormalizePath(CombinePath(folder, text));
    return text.ends_with(name);
}

} // namespace

std::vector<FuzzCase> FuzzCases() {
    return {{"URL", urls, pieces, IsSentSafely, 10'000}, {"path", urls, pieces, IsTakenApart, 10'000}};
}
