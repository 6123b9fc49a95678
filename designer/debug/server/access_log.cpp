#include "designer/debug/server/access_log.h"

#include "designer/base/files/encodings.h"
#include "designer/editor/styles/language.h"
#include "engine/text/base64.h"

#include <QList>

namespace {

std::string Escaped(QString text) {
    for (QChar& c : text)
        if ((c < ' ' && c != '\t' && c != '\n' && c != '\r') || c.unicode() >= 0xFFFE) c = '?';
    return text.toHtmlEscaped().toStdString();
}

std::string_view UpToZero(const std::string& bytes) {
    return bytes.c_str();
}

std::string Line(int depth, const std::string& text) {
    return std::string(depth, '\t') + text + "\r\n";
}

std::string HeaderLines(int depth, const HttpHeaders& headers) {
    std::string lines = Line(depth, "<header>");
    for (const OzrUrlParam& header : headers.All())
        lines +=
            Line(depth + 1, "<parameter name=\"" + Escaped(FromNarrow(header.name.GetMultiByte())) +
                                "\" value=\"" + Escaped(FromNarrow(header.value.GetMultiByte())) + "\" />");
    return lines + Line(depth, "</header>");
}

std::string AnswerBody(const std::string& body) {
    constexpr size_t groupsPerLine = 64;
    const TextEncoding encoding = DetectTextEncoding(body);
    const bool isText = encoding == encodingPlain || encoding == encodingSjis;
    return isText ? Escaped(FromNarrow(UpToZero(body))) : Base64Encode(body, groupsPerLine);
}

std::string RequestElement(const CAccessLog& log) {
    const auto& [status, headers, body, origin, path, elapsedMs, isDropped] = log.answer;
    return Line(1, "<request uri=\"" + Escaped(log.Url()) + "\" method=\"" + log.request.method +
                       "\" version=\"HTTP/1.1\">") +
           Line(2, "<interval millisecond=\"" + std::to_string(log.intervalMs) + "\" />") +
           HeaderLines(2, log.ShownRequestHeaders()) +
           Line(2, "<body>" + Escaped(FromUtf8OrNarrow(UpToZero(log.request.body))) + "</body>") +
           Line(2, "<response status=\"" + std::to_string(status) + "\">") +
           Line(3, "<time millisecond=\"" + std::to_string(elapsedMs) + "\" />") + HeaderLines(3, headers) +
           Line(3, "<body>" + AnswerBody(body) + "</body>") + Line(2, "</response>") + Line(1, "</request>");
}

} // namespace

QString CAccessLog::Url() const {
    OzrUrl shown = request.url;
    shown.SetHasUtf8Path(false); // with letters, not escapes
    return FromNarrow(shown.ToStringWithoutQuery());
}

QString CAccessLog::RowText() const {
    QStringList parameters;
    for (const OzrUrlParam& each : request.url.GetParams())
        parameters << FromNarrow(each.name.GetMultiByte() + '=' + each.value.GetMultiByte());
    return FromNarrow(request.method) + ' ' + Url() +
           (parameters.isEmpty() ? "" : '?' + parameters.join('&'));
}

bool CAccessLog::LooksLikeScript() const {
    return Language::OfExtension(request.url.GetExtension()).isScript ||
           FromNarrow(answer.headers.Get("Content-Type")).contains("ozr");
}

HttpHeaders CAccessLog::ShownRequestHeaders() const {
    HttpHeaders shown = request.headers;
    for (const char* name : {proxySignInHeader, farProxyHeader}) shown.Remove(name);
    return shown;
}

std::string HttpLogText(const AccessLogs& logs) {
    std::string text = "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n\r\n<httplog>\r\n";
    for (const auto& log : logs) text += RequestElement(*log);
    return text + "</httplog>\r\n";
}
