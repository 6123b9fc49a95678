#include "engine/net/http/ozr_http_message.h"

#include "engine/text/ignore_case.h"
#include "platform/base/system/clock.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstdio>
#include <new>

namespace {

constexpr size_t pieceSize = 32768;

std::string FormatDate(const char* format, const plat::CalendarTime& time) {
    constexpr const char* days[] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
    constexpr const char* months[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                      "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    char text[64];
    std::snprintf(text, sizeof text, format, days[time.weekday], months[time.month - 1], time.day, time.hour,
                  time.minute, time.second, time.year);
    return text;
}

} // namespace

void HttpHeaders::Set(const DualString& name, const DualString& value) {
    for (OzrUrlParam& header : list_)
        if (DualStringEqualsIgnoreCase(header.name, name)) {
            header.value = value;
            return;
        }
    Add(name, value);
}

void HttpHeaders::Add(const DualString& name, const DualString& value) {
    Insert(list_.size(), name, value);
}

void HttpHeaders::Insert(size_t place, const DualString& name, const DualString& value) {
    const auto position = list_.begin() + static_cast<ptrdiff_t>(std::min(place, list_.size()));
    list_.insert(position, OzrUrlParam{name, true, value, {}});
}

void HttpHeaders::Remove(const DualString& name) {
    std::erase_if(list_,
                  [&](const OzrUrlParam& each) { return DualStringEqualsIgnoreCase(each.name, name); });
}

std::string HttpHeaders::Get(const DualString& name) const {
    for (const OzrUrlParam& header : list_)
        if (DualStringEqualsIgnoreCase(header.name, name)) return header.value.GetMultiByte();
    return {};
}

std::string FormatHttpDate(int64_t unixTime) {
    return FormatDate("%s %s %2d %02d:%02d:%02d %04d", plat::ToLocalTime(unixTime));
}

std::string FormatFileDate(int64_t unixTime) {
    return FormatDate("%s %s %02d %02d:%02d:%02d %04d", plat::ToUtcTime(unixTime));
}

void OzrHttpMessage::AddDateHeader() {
    SetHeader("Date", FormatHttpDate(plat::UnixTime()));
}

void OzrHttpMessage::ParseHeaderLine(std::string_view line) {
    const size_t colon = line.find(':');
    if (colon == std::string_view::npos || colon == 0) return;
    const size_t value = line.find_first_not_of(":\t ", colon);
    if (value == std::string_view::npos) return;
    AddHeader(std::string(line.substr(0, colon)), std::string(line.substr(value)));
}

bool OzrHttpMessage::AppendBody(std::string_view bytes) {
    try {
        body.append(bytes);
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

bool OzrHttpMessage::Fail(int code) {
    error = code;
    return false;
}

// A lost connection is told by what it cut off; what this side ended keeps its own reason.
bool OzrHttpMessage::FailAs(int code) {
    const bool isOwnDoing = error == socket_error::interrupted || error == http_error::tooLarge;
    return Fail(isOwnDoing ? error : code);
}

bool OzrHttpMessage::ReadLine(HttpChannel& channel, std::string& line) {
    const OzrHttpSettings& settings = channel.settings;
    if (channel.socket.ReadLine(line, settings.lineTime, settings.limits.longestLine)) return true;
    const int code = channel.socket.GetError();
    const bool hasNoAnswer = code == socket_error::timedOut || code == socket_error::undefined;
    return Fail(hasNoAnswer ? http_error::noAnswer : code);
}

bool OzrHttpMessage::ReadHeaders(HttpChannel& channel, size_t& linesLeft) {
    headers.Clear();
    std::string line;
    while (ReadLine(channel, line)) {
        if (line.empty()) return true;
        if (linesLeft == 0) return Fail(http_error::tooLarge);
        --linesLeft;
        ParseHeaderLine(line);
    }
    return FailAs(http_error::noAnswer);
}

bool OzrHttpMessage::ReadBody(HttpChannel& channel, OpenEnd end) {
    body.clear();
    const std::string coding = GetHeader("Transfer-Encoding");
    if (EqualsIgnoreCase(coding, "chunked")) return ReadChunkedBody(channel);
    if (!coding.empty()) return Fail(http_error::unknownCoding);
    const std::string length = GetHeader("Content-Length");
    if (length.empty()) return method == "GET" || method == "DELETE" || ReadToEnd(channel, end);
    uint64_t expected = 0;
    const auto result = std::from_chars(length.data(), length.data() + length.size(), expected);
    if (result.ec == std::errc::invalid_argument) return Fail(http_error::shortBody);
    if (result.ec != std::errc() || expected > channel.settings.limits.longestBody)
        return Fail(http_error::tooLarge);
    return ReadExactly(channel, expected, http_error::shortBody);
}

bool OzrHttpMessage::TakePiece(HttpChannel& channel, std::string_view piece) {
    const bool fits = piece.size() <= channel.settings.limits.longestBody - body.size();
    return (fits && AppendBody(piece)) || Fail(http_error::tooLarge);
}

bool OzrHttpMessage::ReadExactly(HttpChannel& channel, uint64_t length, int shortError) {
    std::array<char, pieceSize> piece;
    while (length > 0) {
        size_t count = 0;
        const size_t wanted = static_cast<size_t>(std::min<uint64_t>(length, piece.size()));
        const bool isRead = channel.socket.Receive(piece.data(), wanted, count, channel.settings.bodyTime);
        if (!isRead && channel.socket.GetError() == socket_error::interrupted)
            return Fail(socket_error::interrupted);
        if (count == 0) return Fail(shortError);
        if (!TakePiece(channel, {piece.data(), count})) return false;
        length -= count;
    }
    return true;
}

bool OzrHttpMessage::ReadToEnd(HttpChannel& channel, OpenEnd end) {
    std::array<char, pieceSize> piece;
    const bool silenceEnds = end == OpenEnd::Silence;
    const OzrHttpSettings& settings = channel.settings;
    for (;;) {
        size_t count = 0;
        const bool isRead = channel.socket.Receive(piece.data(), piece.size(), count,
                                                   silenceEnds ? settings.bodyTime : settings.lineTime);
        const int code = channel.socket.GetError();
        if (!isRead && (code == socket_error::interrupted || !silenceEnds)) return Fail(code);
        if (count == 0) return code == 0 || silenceEnds || Fail(http_error::noAnswer);
        if (!TakePiece(channel, {piece.data(), count})) return false;
    }
}

bool OzrHttpMessage::ReadChunkedBody(HttpChannel& channel) {
    std::string line;
    for (;;) {
        if (!ReadLine(channel, line)) return FailAs(http_error::shortChunk);
        if (channel.socket.WasLineCut()) return Fail(http_error::shortChunk);
        uint64_t size = 0;
        const auto result = std::from_chars(line.data(), line.data() + line.size(), size, 16);
        if (result.ec == std::errc::invalid_argument) return Fail(http_error::shortChunk);
        if (result.ec != std::errc() || size > channel.settings.limits.longestBody - body.size())
            return Fail(http_error::tooLarge);
        if (size == 0) break;
        if (!ReadChunk(channel, size)) return false;
    }
    // The body is whole; what may follow it is of no use to anybody.
    for (size_t linesLeft = channel.settings.limits.mostHeaders;
         linesLeft > 0 && ReadLine(channel, line) && !line.empty();)
        --linesLeft;
    error = 0;
    return true;
}

bool OzrHttpMessage::ReadChunk(HttpChannel& channel, uint64_t size) {
    if (!ReadExactly(channel, size, http_error::shortChunk)) return false;
    std::string end;
    return ReadLine(channel, end) || FailAs(http_error::shortChunk);
}
