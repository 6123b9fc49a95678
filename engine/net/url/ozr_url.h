// A parsed URL: how the engine passes addresses around. Texts are code page 932.
#pragma once

#include "engine/text/dual_string.h"
#include "engine/text/url_text.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// A query parameter; headers and form fields are kept in the same record.
struct OzrUrlParam {
    DualString name;
    bool hasValue = false;
    DualString value;
    std::string writtenName; // the encoded name, when it holds an "&" that was written as such
};

enum class UrlScheme : int16_t { None = -1, Http = 1, Https = 2, File = 3, Ftp = 4, Plugin = 5 };

// "http", "https", "file", "ftp", "plugin"; empty for None.
std::string_view UrlSchemeName(UrlScheme scheme);

class OzrUrl {
public:
    OzrUrl() = default;
    explicit OzrUrl(std::string_view text) { Parse(text); }

    // Takes any text: what has no known scheme is a path with a query. The mode says what escaped bytes are;
    // bytes that are no UTF-8 are narrow text in both.
    void Parse(std::string_view text, UrlUtf8Mode mode = UrlUtf8Mode::Off);

    UrlScheme GetScheme() const { return scheme_; }
    const std::string& GetHost() const { return host_; }
    int32_t GetPort() const { return port_; } // -1 when not given
    const std::string& GetPath() const { return path_; }
    const std::vector<OzrUrlParam>& GetParams() const { return params_; }
    void SetScheme(UrlScheme scheme) { scheme_ = scheme; }
    void SetHost(std::string host) { host_ = std::move(host); }
    void SetPort(int32_t port) { port_ = port; }
    void SetPath(std::string path) { path_ = std::move(path); }
    // A path that was written in UTF-8 is sent so again.
    bool HasUtf8Path() const { return hasUtf8Path_; }
    void SetHasUtf8Path(bool isUtf8) { hasUtf8Path_ = isUtf8; }
    void SetParams(std::vector<OzrUrlParam> params) { params_ = std::move(params); }

    bool IsHttp() const { return scheme_ == UrlScheme::Http || scheme_ == UrlScheme::Https; }
    bool IsRelative() const;
    bool IsSame(const OzrUrl& other) const;
    bool IsSameServer(const OzrUrl& other) const; // scheme, host and port
    // False for a host that no header may carry: it holds blanks or control characters.
    bool HasCleanHost() const;
    int32_t GetPortOrDefault() const;

    std::string GetExtension() const;
    std::string GetHostPort() const; // the port only when it is not the scheme's own
    std::string GetOrigin() const;
    std::string GetRequestUri() const;
    std::string GetEncodedPath() const;
    std::string GetEncodedRequestUri() const;
    std::string ToString() const;
    std::string ToStringWithoutQuery() const;
    std::string ToEncodedString() const; // for request lines to a proxy and for redirections
    std::string GetLocalPath() const;    // with "\"; plat::DiskName makes the name on disk of it

private:
    void ParseHostAndPort(std::string_view& text);
    void ParsePath(std::string_view path, UrlUtf8Mode mode);
    void ParseQuery(std::string_view query, UrlUtf8Mode mode);
    std::u16string WidePath() const;
    std::string ShownPath() const;
    std::string WithRootSlash(const std::string& path) const;
    std::string FullForm(std::string_view uri, bool writesMissingPort) const;

    UrlScheme scheme_ = UrlScheme::None;
    int32_t port_ = -1;
    std::string host_;
    std::string path_;
    bool hasUtf8Path_ = false;
    std::vector<OzrUrlParam> params_;
};
