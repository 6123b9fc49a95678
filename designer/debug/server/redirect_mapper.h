// The user's rules that send the requests for one place to another.
#pragma once

#include "engine/net/http/http_proxy.h"

struct RedirectRule {
    HttpSignIn signIn;
    std::string source, destination, proxy;

    OzrUrl Rewrite(OzrUrl url) const;
};

class redirectMapper {
public:
    bool AddRule(RedirectRule rule); // false: a text of it is no address, or its source has a rule
    const RedirectRule* Find(const OzrUrl& url) const; // the first that fits

private:
    std::vector<RedirectRule> rules_;
};

bool IsHttpAddress(std::string_view text);
