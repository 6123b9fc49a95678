#include "engine/net/http/http_cookies.h"

#include "engine/net/http/http_texts.h"
#include "engine/net/url/host_and_port.h"
#include "engine/text/ignore_case.h"
#include "platform/base/text/ascii.h"
#include "platform/base/text/number_text.h"

#include <algorithm>
#include <ctime>
#include <span>

namespace {

constexpr std::string_view attributeNames[] = {"expires", "domain",   "path",       "secure",
                                               "max-age", "samesite", "httponly",   "priority",
                                               "version", "comment",  "partitioned"};

using plat::IsDigit;

struct Part {
    std::string name, value;
    bool hasValue = false;
};

std::vector<Part> SplitParts(std::string_view text) {
    std::vector<Part> parts;
    while (!text.empty()) {
        std::string_view piece = text.substr(0, text.find(';'));
        text.remove_prefix(std::min(piece.size() + 1, text.size()));
        piece.remove_prefix(std::min(piece.find_first_not_of("\t "), piece.size()));
        if (piece.empty()) continue;
        const size_t equals = std::min(piece.find('='), piece.size());
        const bool hasValue = equals < piece.size();
        parts.push_back({std::string(piece.substr(0, equals)),
                         std::string(hasValue ? piece.substr(equals + 1) : ""), hasValue});
    }
    return parts;
}

// A cookie that no header can carry would spoil every later request.
bool IsCookie(const Part& part, bool isFirst) {
    constexpr size_t neverCookies = 4; // the other names are attributes only behind the first pair
    const auto attributes =
        std::span(attributeNames).first(isFirst ? neverCookies : std::size(attributeNames));
    return part.hasValue && IsHttpFieldText(part.name) &&
           (part.value.empty() || IsHttpFieldText(part.value)) &&
           std::ranges::none_of(attributes,
                                [&](std::string_view name) { return EqualsIgnoreCase(part.name, name); });
}

bool IsInDomain(std::string_view host, std::string_view domain) {
    if (EqualsIgnoreCase(host, domain)) return true;
    return host.size() > domain.size() && host[host.size() - domain.size() - 1] == '.' &&
           EqualsIgnoreCase(host.substr(host.size() - domain.size()), domain);
}

// A domain counts when the host lies in it; one without a dot would be a whole country's.
void ApplyDomain(std::string_view domain, HttpCookie& cookie) {
    if (domain.starts_with('.')) domain.remove_prefix(1);
    if (domain.find('.') == std::string_view::npos || IsNumericHost(cookie.host) ||
        !IsInDomain(cookie.host, domain))
        return;
    cookie.host = domain;
    cookie.isForSubdomains = true;
}

// "Max-Age" counts more than "Expires".
bool IsOver(const std::vector<Part>& parts, int64_t now) {
    bool isOver = false;
    for (const Part& part : parts) {
        size_t digits = 0;
        const double age =
            EqualsIgnoreCase(part.name, "max-age") ? plat::ParseDouble(part.value, &digits) : 0;
        if (digits > 0) return age <= 0;
        if (!part.hasValue || !EqualsIgnoreCase(part.name, "expires")) continue;
        const std::optional<int64_t> date = ParseHttpDate(part.value);
        isOver = date && *date <= now;
    }
    return isOver;
}

int MonthNumber(std::string_view word) {
    constexpr std::string_view months = "janfebmaraprmayjunjulaugsepoctnovdec";
    for (int month = 0; month < 12; ++month)
        if (EqualsIgnoreCase(word.substr(0, 3), months.substr(static_cast<size_t>(month) * 3, 3)))
            return month + 1;
    return 0;
}

// Digits, letters and ":" stay together, everything else parts them.
std::vector<std::string_view> SplitDate(std::string_view text) {
    const auto belongs = [](char c) {
        return IsDigit(c) || c == ':' || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    };
    std::vector<std::string_view> words;
    for (size_t i = 0; i < text.size();) {
        size_t end = i;
        while (end < text.size() && belongs(text[end])) ++end;
        if (end > i) words.push_back(text.substr(i, end - i));
        i = end + 1;
    }
    return words;
}

bool ReadClock(std::string_view word, tm& date) {
    size_t used = 0;
    date.tm_hour = plat::ParseInt(word, &used);
    word.remove_prefix(std::min(used + 1, word.size()));
    date.tm_min = plat::ParseInt(word, &used);
    word.remove_prefix(std::min(used + 1, word.size()));
    date.tm_sec = plat::ParseInt(word);
    return date.tm_hour < 24 && date.tm_min < 60 && date.tm_sec < 61;
}

} // namespace

std::optional<int64_t> ParseHttpDate(std::string_view text) {
    tm date{};
    int month = 0;
    bool hasTime = false, hasDay = false, hasYear = false;
    for (const std::string_view word : SplitDate(text)) {
        if (word.find(':') != std::string_view::npos) {
            hasTime = ReadClock(word, date);
        } else if (!IsDigit(word[0])) {
            if (month == 0) month = MonthNumber(word);
        } else if (!hasDay && word.size() <= 2) {
            date.tm_mday = plat::ParseInt(word);
            hasDay = date.tm_mday >= 1 && date.tm_mday <= 31;
        } else if (!hasYear) {
            const int year = plat::ParseInt(word);
            date.tm_year = year < 70 ? year + 100 : year < 100 ? year : year - 1900;
            hasYear = true;
        }
    }
    if (!hasTime || !hasDay || !hasYear || month == 0) return std::nullopt;
    date.tm_mon = month - 1;
    return timegm(&date);
}

void HttpCookies::Take(std::string_view setCookie, const OzrUrl& from, int64_t now) {
    const std::vector<Part> parts = SplitParts(setCookie);
    HttpCookie common;
    common.host = from.GetHost();
    for (const Part& part : parts) {
        if (EqualsIgnoreCase(part.name, "secure")) common.isSecure = true;
        if (part.hasValue && EqualsIgnoreCase(part.name, "domain")) ApplyDomain(part.value, common);
    }
    const bool isOver = IsOver(parts, now);
    for (const Part& part : parts) {
        if (!IsCookie(part, &part == &parts.front())) continue;
        HttpCookie cookie = common;
        cookie.name = part.name;
        if (!isOver) cookie.value = part.value;
        Store(std::move(cookie));
    }
}

void HttpCookies::Store(HttpCookie cookie) {
    const auto old = std::find_if(cookies_.begin(), cookies_.end(), [&](const HttpCookie& c) {
        return c.name == cookie.name && EqualsIgnoreCase(c.host, cookie.host);
    });
    if (old == cookies_.end()) {
        if (!cookie.value.empty()) cookies_.push_back(std::move(cookie));
    } else if (cookie.value.empty()) {
        cookies_.erase(old);
    } else {
        *old = std::move(cookie);
    }
}

std::string HttpCookies::HeaderFor(const OzrUrl& to) const {
    std::string header;
    for (const HttpCookie& cookie : cookies_) {
        const bool isHost = EqualsIgnoreCase(to.GetHost(), cookie.host);
        if (!isHost && !(cookie.isForSubdomains && IsInDomain(to.GetHost(), cookie.host))) continue;
        if (cookie.isSecure && to.GetScheme() != UrlScheme::Https) continue;
        header += (header.empty() ? "" : " ") + cookie.name + '=' + cookie.value + ';';
    }
    return header;
}
