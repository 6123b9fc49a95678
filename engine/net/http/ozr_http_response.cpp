#include "engine/net/http/ozr_http_response.h"

#include "engine/text/ignore_case.h"
#include "platform/base/text/number_text.h"

#include <algorithm>

bool OzrHttpResponse::Read(HttpChannel& channel) {
    return ReadHead(channel) && ReadRest(channel);
}

bool OzrHttpResponse::ReadRest(HttpChannel& channel) {
    body.clear();
    return !HasBody() || ReadBody(channel, OpenEnd::Connection);
}

bool OzrHttpResponse::KeepsConnection() const {
    const bool hasEnd =
        !HasBody() || !GetHeader("Content-Length").empty() || !GetHeader("Transfer-Encoding").empty();
    return hasEnd && status != 101 &&
           LowerCase(GetHeader("Connection")).find("keep-alive") != std::string::npos;
}

std::optional<std::chrono::seconds> OzrHttpResponse::Patience() const {
    constexpr std::string_view limit = "timeout=";
    const std::string named = LowerCase(GetHeader("Keep-Alive"));
    const size_t place = named.find(limit);
    if (place == std::string::npos) return std::nullopt;
    return std::chrono::seconds(plat::ParseInt(named.substr(place + limit.size())));
}

bool OzrHttpResponse::ReadHead(HttpChannel& channel) {
    size_t linesLeft = channel.settings.limits.mostHeaders + 1; // with the status line
    do
        if (!ReadStatusLine(channel, linesLeft) || !ReadHeaders(channel, linesLeft)) return false;
    while (status / 100 == 1 && status != 101); // interim answers
    return true;
}

bool OzrHttpResponse::ReadStatusLine(HttpChannel& channel, size_t& linesLeft) {
    std::string line;
    while (ReadLine(channel, line)) {
        if (linesLeft == 0) return Fail(http_error::tooLarge);
        --linesLeft;
        if (line.empty()) continue;
        ParseStatusLine(line);
        return true;
    }
    return false;
}

void OzrHttpResponse::ParseStatusLine(const std::string& line) {
    statusLine = line;
    const size_t space = std::min(line.find(' '), line.size());
    version = line.substr(0, space);
    const size_t number = std::min(line.find_first_not_of(' ', space), line.size());
    status = plat::ParseInt(std::string_view(line).substr(number));
}
