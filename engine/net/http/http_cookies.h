// The cookies of a session: which server set them, and which servers see them again.
#pragma once

#include "engine/net/url/ozr_url.h"

#include <cstdint>
#include <optional>

struct HttpCookie {
    std::string name, value;
    std::string host;
    bool isForSubdomains = false;
    bool isSecure = false; // goes over https only
};

class HttpCookies {
public:
    // The value of a "Set-Cookie" header that came from the URL. One header may set several cookies; an empty
    // value, a date that is over or a "Max-Age" of 0 deletes them.
    void Take(std::string_view setCookie, const OzrUrl& from, int64_t now);

    // "a=1; b=2;" for a request to the URL; empty when there is nothing to send.
    std::string HeaderFor(const OzrUrl& to) const;

    const std::vector<HttpCookie>& All() const { return cookies_; } // in the order first received
    void Clear() { cookies_.clear(); }

private:
    void Store(HttpCookie cookie);

    std::vector<HttpCookie> cookies_;
};

// Reads the forms of dates that servers write, such as "Wed, 09 Jun 2021 10:18:14 GMT"; seconds since 1970.
std::optional<int64_t> ParseHttpDate(std::string_view text);
