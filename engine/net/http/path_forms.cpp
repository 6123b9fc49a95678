#include "engine/net/http/path_forms.h"

#include "engine/text/ignore_case.h"
#include "platform/base/text/codepage.h"

#include <mutex>
#include <set>

namespace {

constexpr int notFound = 404, firstError = 400;

class Utf8Servers {
public:
    bool Has(const OzrUrl& url) const {
        const std::lock_guard guard(lock_);
        return origins_.contains(LowerCase(url.GetOrigin()));
    }
    void Learn(const OzrUrl& url, bool isUtf8) {
        const std::lock_guard guard(lock_);
        if (isUtf8)
            origins_.insert(LowerCase(url.GetOrigin()));
        else
            origins_.erase(LowerCase(url.GetOrigin()));
    }

private:
    mutable std::mutex lock_;
    std::set<std::string> origins_;
};
Utf8Servers utf8Servers;

std::string TargetIn(OzrHttpRequest& request, bool isUtf8) {
    request.url.SetHasUtf8Path(isUtf8);
    std::string target = request.TargetText(false);
    request.url.SetHasUtf8Path(false);
    return target;
}

// A target that somebody else has written has only one.
bool HasTwoForms(OzrHttpRequest& request) {
    const std::string& path = request.url.GetPath();
    return !request.url.HasUtf8Path() && plat::ToNarrowExact(plat::FromNarrow(path)) == path &&
           TargetIn(request, false) != TargetIn(request, true);
}

bool HasFound(const HttpAnswer& answer) {
    return answer && (answer->status < firstError || answer->status == http_status::unauthorized);
}

} // namespace

HttpAnswer SendInEitherForm(OzrHttpRequest& request, const std::function<HttpAnswer()>& send) {
    if (!HasTwoForms(request)) return send();
    const auto sendIn = [&](bool isUtf8) {
        request.url.SetHasUtf8Path(isUtf8);
        HttpAnswer answer = send();
        request.url.SetHasUtf8Path(false);
        answer.answeringUrl = request.url;
        if (answer) answer->url = request.url;
        return answer;
    };
    const bool isUtf8 = utf8Servers.Has(request.url);
    HttpAnswer first = sendIn(isUtf8);
    if (!first || first->status != notFound || request.method != "GET") return first;
    HttpAnswer second = sendIn(!isUtf8);
    if (!HasFound(second)) return first;
    utf8Servers.Learn(request.url, !isUtf8);
    return second;
}
