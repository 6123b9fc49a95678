#include "engine/net/url/ozr_url.h"

#include "engine/net/url/path_parts.h"
#include "engine/text/ignore_case.h"
#include "engine/text/narrow_find.h"
#include "engine/text/path_text.h"
#include "engine/text/text_encoding.h"
#include "platform/base/files/file_names.h"
#include "platform/base/text/ascii.h"

#include <algorithm>
#include <charconv>

namespace {

struct SchemeRow {
    UrlScheme scheme;
    std::string_view name;
    int32_t port;
};

constexpr SchemeRow schemes[] = {
    {UrlScheme::Http, "http", 80}, {UrlScheme::Https, "https", 443},  {UrlScheme::File, "file", -1},
    {UrlScheme::Ftp, "ftp", -1},   {UrlScheme::Plugin, "plugin", -1},
};
constexpr SchemeRow noScheme = {UrlScheme::None, "", -1};

const SchemeRow& RowOf(UrlScheme scheme) {
    const auto row = std::find_if(std::begin(schemes), std::end(schemes),
                                  [&](const SchemeRow& r) { return r.scheme == scheme; });
    return row == std::end(schemes) ? noScheme : *row;
}

const SchemeRow& TakeScheme(std::string_view& text) {
    for (const SchemeRow& row : schemes) {
        const size_t length = row.name.size();
        if (text.size() <= length || text[length] != ':' ||
            !EqualsIgnoreCase(text.substr(0, length), row.name))
            continue;
        text.remove_prefix(length + 1);
        return row;
    }
    return noScheme;
}

bool HasDrive(std::string_view text, size_t i) {
    return i + 1 < text.size() && plat::IsLetter(text[i]) && (text[i + 1] == ':' || text[i + 1] == '|');
}

// At most two separators stay in front of a file path, and none before a drive.
void TakeFileRoot(std::string_view& text) {
    while (IsSeparator(text, 0) && IsSeparator(text, 1) && IsSeparator(text, 2)) text.remove_prefix(1);
    if (IsSeparator(text, 0) && HasDrive(text, 1)) text.remove_prefix(1);
}

using plat::IsDigit;

// A bare "%" begins no escape, whatever letter follows it.
bool HasEscapedText(std::string_view text) {
    constexpr std::string_view highDigits = "89ABCDEFabcdef", digits = "0123456789ABCDEFabcdef";
    for (size_t at = text.find('%'); at != text.npos; at = text.find('%', at + 1))
        if (at + 2 < text.size() && highDigits.find(text[at + 1]) != highDigits.npos &&
            digits.find(text[at + 2]) != digits.npos)
            return true;
    return false;
}

// Wide when its escapes are UTF-8. What stands there unescaped is narrow text all the same.
DualString Decode(std::string_view text, UrlUtf8Mode mode,
                  std::string (*toUtf8)(std::string_view) = plat::Utf8FromNarrow) {
    if (mode == UrlUtf8Mode::On && HasEscapedText(text)) {
        const std::string bytes = UrlDecode(toUtf8(text)).GetMultiByte();
        if (IsUtf8Text(bytes)) return plat::WideFromUtf8(bytes);
    }
    return UrlDecode(text);
}

// The name with its bare "&" kept, all else encoded; empty when there is none.
std::string KeepBareAmpersands(std::string_view name, UrlUtf8Mode mode) {
    size_t end = FindAnyOf(name, "&");
    if (end == name.size()) return {};
    std::string written;
    for (size_t start = 0;; start = end + 1, end = FindAnyOf(name, "&", start)) {
        written += UrlEncode(Decode(name.substr(start, end - start), mode), true);
        if (end == name.size()) return written;
        written += '&';
    }
}

// Text that came in UTF-8 stays escaped, so that it is still known as such when the URL is read again.
std::string ShownText(const DualString& text) {
    if (!text.IsWide()) return text.GetMultiByte();
    std::string shown;
    for (const char byte : plat::Utf8FromWide(text.GetWide())) {
        const std::string single(1, byte);
        const bool isPlain = static_cast<unsigned char>(byte) < 0x80 && byte != '%';
        shown += isPlain ? single : UrlEncode(single);
    }
    return shown;
}

template <class NameText, class ValueText>
std::string WriteQuery(const std::vector<OzrUrlParam>& params, NameText nameText, ValueText valueText) {
    std::string query;
    for (const OzrUrlParam& param : params) {
        query += query.empty() ? '?' : '&';
        query += nameText(param);
        if (param.hasValue) query += '=';
        query += valueText(param.value);
    }
    return query;
}

} // namespace

std::string_view UrlSchemeName(UrlScheme scheme) {
    return RowOf(scheme).name;
}

void OzrUrl::Parse(std::string_view text, UrlUtf8Mode mode) {
    OzrUrl url;
    const SchemeRow& row = TakeScheme(text);
    url.scheme_ = row.scheme;
    url.port_ = row.port;
    if (url.IsHttp()) url.ParseHostAndPort(text);
    if (url.scheme_ == UrlScheme::File) TakeFileRoot(text);
    const size_t pathEnd = FindAnyOf(text, "?");
    url.ParsePath(text.substr(0, pathEnd), mode);
    if (pathEnd < text.size()) url.ParseQuery(text.substr(pathEnd + 1), mode);
    *this = std::move(url);
}

void OzrUrl::ParseHostAndPort(std::string_view& text) {
    if (text.starts_with("//")) text.remove_prefix(2);
    // A name and a password are no part of an address here. They stay in the host, which no request accepts.
    const size_t serverEnd = FindAnyOf(text, "/?");
    const bool hasSignIn = FindAnyOf(text.substr(0, serverEnd), "@") < serverEnd;
    const size_t hostEnd = hasSignIn ? serverEnd : FindAnyOf(text, "/:?");
    host_ = text.substr(0, hostEnd);
    text.remove_prefix(hostEnd);
    if (!text.starts_with(':')) return;
    text.remove_prefix(1);
    size_t digits = 0;
    while (digits < text.size() && IsDigit(text[digits])) ++digits;
    int32_t port = 0;
    const auto result = std::from_chars(text.data(), text.data() + digits, port);
    if (result.ec == std::errc::result_out_of_range)
        port = INT32_MAX; // no such port, which connecting will say
    if (port != 0) port_ = port;
    text.remove_prefix(digits);
}

void OzrUrl::ParsePath(std::string_view path, UrlUtf8Mode mode) {
    const DualString text = Decode(path, mode, plat::Utf8FromName);
    hasUtf8Path_ = text.IsWide();
    path_ = hasUtf8Path_ ? plat::NarrowPath(plat::Utf8FromWide(text.GetWide())) : text.GetMultiByte();
}

void OzrUrl::ParseQuery(std::string_view query, UrlUtf8Mode mode) {
    while (!query.empty()) {
        const size_t nameEnd = FindAnyOf(query, "=");
        const std::string_view name = query.substr(0, nameEnd);
        OzrUrlParam param;
        param.name = Decode(name, mode);
        param.writtenName = KeepBareAmpersands(name, mode);
        param.hasValue = nameEnd < query.size();
        query.remove_prefix(std::min(nameEnd + 1, query.size()));
        if (param.hasValue) {
            const size_t valueEnd = FindAnyOf(query, "&");
            param.value = Decode(query.substr(0, valueEnd), mode);
            query.remove_prefix(std::min(valueEnd + 1, query.size()));
        }
        params_.push_back(std::move(param));
    }
}

bool OzrUrl::IsRelative() const {
    switch (scheme_) {
    case UrlScheme::Http:
    case UrlScheme::Https: return !path_.empty() && path_[0] != '/';
    case UrlScheme::File:
        return !(path_.size() > 2 &&
                 (HasDrive(path_, 0) || path_.starts_with("//") || path_.starts_with("\\\\")));
    case UrlScheme::None: return true;
    default: return false;
    }
}

bool OzrUrl::IsSame(const OzrUrl& other) const {
    return IsSameServer(other) && GetRequestUri() == other.GetRequestUri();
}

bool OzrUrl::IsSameServer(const OzrUrl& other) const {
    return scheme_ == other.scheme_ && EqualsIgnoreCase(GetHostPort(), other.GetHostPort());
}

bool OzrUrl::HasCleanHost() const {
    return FindAnyOf(host_, "@") == host_.size() &&
           std::none_of(host_.begin(), host_.end(), [](unsigned char c) { return c <= ' ' || c == 127; });
}

int32_t OzrUrl::GetPortOrDefault() const {
    return port_ == 0 || port_ == -1 ? RowOf(scheme_).port : port_;
}

std::string OzrUrl::GetExtension() const {
    size_t dot = path_.size();
    for (size_t i = FindAnyOf(path_, "./\\"); i < path_.size(); i = FindAnyOf(path_, "./\\", i + 1))
        dot = path_[i] == '.' ? i : path_.size();
    return dot < path_.size() ? path_.substr(dot + 1) : std::string();
}

std::string OzrUrl::GetHostPort() const {
    const bool writesPort = IsHttp() && port_ != 0 && port_ != -1 && port_ != RowOf(scheme_).port;
    return writesPort ? host_ + ':' + std::to_string(port_) : host_;
}

std::string OzrUrl::GetOrigin() const {
    return std::string(UrlSchemeName(scheme_)) + "://" + GetHostPort();
}

std::string OzrUrl::WithRootSlash(const std::string& path) const {
    return IsHttp() && !path.starts_with('/') ? '/' + path : path;
}

std::string OzrUrl::GetRequestUri() const {
    const auto name = [](const OzrUrlParam& param) { return param.name.GetMultiByte(); };
    const auto value = [](const DualString& text) { return text.GetMultiByte(); };
    return WithRootSlash(path_) + WriteQuery(params_, name, value);
}

std::string OzrUrl::GetEncodedPath() const {
    if (scheme_ == UrlScheme::File) return PathToUrlPath(path_);
    return UrlEncode(hasUtf8Path_ ? DualString(WidePath()) : DualString(path_));
}

std::string OzrUrl::GetEncodedRequestUri() const {
    const auto name = [](const OzrUrlParam& param) {
        return param.writtenName.empty() ? UrlEncode(param.name, true) : param.writtenName;
    };
    const auto value = [](const DualString& text) { return UrlEncode(text, true); };
    return WithRootSlash(GetEncodedPath()) + WriteQuery(params_, name, value);
}

std::string OzrUrl::FullForm(std::string_view uri, bool writesMissingPort) const {
    std::string text = std::string(UrlSchemeName(scheme_)) + ':';
    // A path from the top folder on has two slashes. With no more than these its first folder would be a
    // host.
    if (scheme_ == UrlScheme::File && uri.starts_with("//")) text += '/';
    if (scheme_ != UrlScheme::File) text += "//" + (host_.empty() ? std::string("localhost") : host_);
    if (IsHttp() && port_ != RowOf(scheme_).port && (port_ != -1 || writesMissingPort))
        text += ':' + std::to_string(port_);
    return text.append(uri);
}

std::u16string OzrUrl::WidePath() const {
    return plat::WideFromUtf8(plat::Utf8FromName(path_));
}

std::string OzrUrl::ShownPath() const {
    return hasUtf8Path_ && IsHttp() ? ShownText(WidePath()) : path_;
}

std::string OzrUrl::ToString() const {
    const auto name = [](const OzrUrlParam& param) { return ShownText(param.name); };
    return FullForm(WithRootSlash(ShownPath()) + WriteQuery(params_, name, ShownText), true);
}

std::string OzrUrl::ToStringWithoutQuery() const {
    return FullForm(path_.empty() ? path_ : WithRootSlash(ShownPath()), true);
}

std::string OzrUrl::ToEncodedString() const {
    return FullForm(GetEncodedRequestUri(), false);
}

std::string OzrUrl::GetLocalPath() const {
    std::string local = path_;
    for (size_t i = FindAnyOf(local, "/|"); i < local.size(); i = FindAnyOf(local, "/|", i + 1))
        local[i] = local[i] == '/' ? '\\' : ':';
    return local;
}
