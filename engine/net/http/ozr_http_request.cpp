#include "engine/net/http/ozr_http_request.h"

#include "engine/text/base64.h"
#include "engine/text/ignore_case.h"
#include "engine/text/narrow_find.h"
#include "platform/base/system/clock.h"

#include <algorithm>

namespace {

constexpr char formType[] = "application/x-www-form-urlencoded";
constexpr std::string_view methods[] = {"GET", "POST", "PUT", "DELETE"};

// A line end in a header would begin another header.
bool IsOneLine(std::string_view text) {
    return text.find_first_of(std::string_view("\r\n\0", 3)) == std::string_view::npos;
}

std::string_view TakeWord(std::string_view& text) {
    const std::string_view word = text.substr(0, text.find(' '));
    text.remove_prefix(word.size());
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    return word;
}

std::string VersionOf(std::string_view text) {
    if (!text.starts_with("HTTP/1")) return {};
    const auto ends = [](char c) { return !((c >= '.' && c <= '9') || (c >= 'A' && c <= 'Z')); };
    return {text.begin(), std::find_if(text.begin(), text.end(), ends)};
}

} // namespace

std::string BasicAuthorization(const HttpSignIn& signIn) {
    return "Basic " + Base64Encode(signIn.userName + ':' + signIn.password);
}

HttpSignIn SignInOf(std::string_view authorization) {
    if (!EqualsIgnoreCase(TakeWord(authorization), "Basic")) return {};
    const std::string text = Base64Decode(authorization).value_or("");
    const size_t colon = text.find(':');
    return colon == text.npos ? HttpSignIn() : HttpSignIn{text.substr(0, colon), text.substr(colon + 1)};
}

void OzrHttpRequest::AddFormField(const DualString& name, const DualString& value) {
    formFields.push_back({name, true, value, {}});
}

void OzrHttpRequest::SetBasicAuthorization(const std::string& userName, const std::string& password) {
    SetHeader("Authorization", BasicAuthorization({userName, password}));
}

bool OzrHttpRequest::SetRawQuery(std::string_view query) {
    if (std::any_of(query.begin(), query.end(), [](unsigned char c) { return c <= ' ' || c > 126; }))
        return false;
    rawQuery_ = query;
    return true;
}

std::string OzrHttpRequest::FormText() const {
    std::string text;
    for (const OzrUrlParam& field : formFields) {
        if (!text.empty() || !body.empty()) text += '&';
        text += UrlEncode(field.name) + '=' + UrlEncode(field.value);
    }
    return text;
}

std::string OzrHttpRequest::TargetText(bool isForProxy) const {
    if (rawTarget_) return isForProxy ? "http://" + url.GetHostPort() + *rawTarget_ : *rawTarget_;
    if (!rawQuery_) return isForProxy ? url.ToEncodedString() : url.GetEncodedRequestUri();
    OzrUrl bare = url;
    bare.SetParams({});
    const std::string target = isForProxy ? bare.ToEncodedString() : bare.GetEncodedRequestUri();
    return rawQuery_->empty() ? target : target + '?' + *rawQuery_;
}

HttpHeaders OzrHttpRequest::CompleteHeaders(const OzrHttpSettings& settings, const HttpSendOptions& options,
                                            size_t bodyLength) const {
    HttpHeaders sent = headers;
    const auto setMissing = [&](const char* name, const std::string& value) {
        if (sent.Get(name).empty()) sent.Set(name, value);
    };
    if (!options.cookies.empty() && sent.Get("Cookie").empty())
        sent.Insert(cookiePlace, "Cookie", options.cookies);
    if (!formFields.empty()) sent.Set("Content-Type", formType);
    if (!settings.accept.empty()) setMissing("Accept", settings.accept);
    setMissing("User-Agent", settings.userAgent);
    setMissing("Host", url.GetHostPort());
    setMissing("Date", FormatHttpDate(plat::UnixTime()));
    sent.Set("Pragma", "no-cache");
    sent.Set("Cache-Control", "no-cache");
    if (method == "POST" || method == "PUT" || bodyLength > 0)
        sent.Set("Content-Length", std::to_string(bodyLength));
    if (!options.signIn.userName.empty() && !options.signIn.password.empty())
        sent.Set("Authorization", BasicAuthorization(options.signIn));
    if (options.isForProxy && !options.proxySignIn.userName.empty())
        sent.Set(proxySignInHeader, BasicAuthorization(options.proxySignIn));
    if (!options.farProxy.empty()) sent.Set(farProxyHeader, options.farProxy);
    return sent;
}

bool OzrHttpRequest::Write(HttpChannel& channel, const HttpSendOptions& options) {
    if (!IsHttpToken(method)) return Fail(socket_error::invalidArgument);
    const std::string form = FormText();
    std::string head =
        method + ' ' + TargetText(options.isForProxy) + ' ' + channel.settings.httpVersion + "\r\n";
    const HttpHeaders sent = CompleteHeaders(channel.settings, options, body.size() + form.size());
    for (const OzrUrlParam& header : sent.All()) {
        const std::string name = header.name.GetMultiByte(), value = header.value.GetMultiByte();
        if (!IsOneLine(name) || !IsOneLine(value)) return Fail(socket_error::invalidArgument);
        head.append(name).append(": ").append(value).append("\r\n");
    }
    head += "\r\n";
    OzrSocket& socket = channel.socket;
    const auto time = channel.settings.sendTime.value_or(channel.settings.lineTime);
    if (socket.SendAll(head, time) && socket.SendAll(body, time) && socket.SendAll(form, time)) return true;
    if (socket.GetError() == socket_error::timedOut) return Fail(http_error::noAnswer);
    // A server may refuse a request before it has read it all; its answer is then waiting.
    return socket.GetError() != socket_error::interrupted || Fail(socket_error::interrupted);
}

bool OzrHttpRequest::Read(HttpChannel& channel) {
    std::string line;
    size_t linesLeft = channel.settings.limits.mostHeaders;
    if (!ReadLine(channel, line) || !ParseRequestLine(line) || !ReadHeaders(channel, linesLeft) ||
        !ReadBody(channel, OpenEnd::Silence))
        return false;
    const std::string host = GetHeader("Host");
    if (url.GetHost().empty() && !host.empty()) {
        HostAndPort address;
        address.Parse(host);
        url.SetHost(address.host);
        url.SetPort(address.port);
    }
    ParseFormBody();
    return true;
}

bool OzrHttpRequest::ParseRequestLine(const std::string& line) {
    std::string_view rest = line;
    method = TakeWord(rest);
    if (std::find(std::begin(methods), std::end(methods), method) == std::end(methods)) return false;
    const std::string_view target = TakeWord(rest);
    url.Parse(target, UrlUtf8Mode::On);
    if (url.GetScheme() == UrlScheme::File) return false; // its path would be sent on without escapes
    receivedWholeUrl = url.GetScheme() != UrlScheme::None;
    if (!receivedWholeUrl) url.SetScheme(UrlScheme::Http);
    if (url.GetPort() == -1 || url.GetPort() == 0) url.SetPort(80);
    const size_t query = target.find('?');
    receivedQuery = query == std::string_view::npos ? std::string_view() : target.substr(query + 1);
    version = VersionOf(rest);
    return true;
}

void OzrHttpRequest::ParseFormBody() {
    if (!EqualsIgnoreCase(GetHeader("Content-Type"), formType)) return;
    std::string_view rest = body.c_str(); // a zero byte ends the form
    while (!rest.empty() && rest[0] != '\n') {
        const std::string_view field = rest.substr(0, FindAnyOf(rest, "&"));
        rest.remove_prefix(std::min(field.size() + 1, rest.size()));
        const size_t equals = FindAnyOf(field, "=");
        const std::string name(field.substr(0, equals));
        AddFormField(name, UrlDecode(field.substr(std::min(equals + 1, field.size()))));
    }
}
