#include "engine/net/http/path_forms.h"

#include "engine/text/ignore_case.h"
#include "platform/base/files/file_names.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/twin_characters.h"

#include <mutex>
#include <set>

namespace {

constexpr int badRequest = 400, notFound = 404, firstError = 400;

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

// As input methods on Linux type it.
std::string WithTypedTwins(const std::string& path) {
    return plat::NarrowPath(plat::WithTwins(plat::Utf8FromName(path), plat::TypedTwin));
}

// Some servers refuse what can be no UTF-8.
bool MayKnowOtherForm(const HttpAnswer& answer) {
    return answer && (answer->status == notFound || answer->status == badRequest);
}

bool HasFound(const HttpAnswer& answer) {
    return answer && (answer->status < firstError || answer->status == http_status::unauthorized);
}

// The folder came in UTF-8, but its files may have been named in a script.
HttpAnswer SendWithEitherTwin(OzrHttpRequest& request, const std::function<HttpAnswer()>& send) {
    HttpAnswer first = send();
    if (!MayKnowOtherForm(first) || request.method != "GET") return first;
    const std::string path = request.url.GetPath(), target = request.TargetText(false);
    request.url.SetPath(WithTypedTwins(path));
    HttpAnswer second = request.TargetText(false) == target ? HttpAnswer() : send();
    request.url.SetPath(path);
    if (!HasFound(second)) return first;
    second.answeringUrl = second->url = request.url;
    return second;
}

} // namespace

HttpAnswer SendInEitherForm(OzrHttpRequest& request, const std::function<HttpAnswer()>& send) {
    if (request.url.HasUtf8Path()) return SendWithEitherTwin(request, send);
    if (!HasTwoForms(request)) return send();
    const std::string path = request.url.GetPath(), typed = WithTypedTwins(path);
    const auto sendIn = [&](bool isUtf8, const std::string& spelled) {
        request.url.SetHasUtf8Path(isUtf8);
        request.url.SetPath(spelled);
        HttpAnswer answer = send();
        request.url.SetPath(path);
        request.url.SetHasUtf8Path(false);
        answer.answeringUrl = request.url;
        if (answer) answer->url = request.url;
        return answer;
    };
    const bool isUtf8 = utf8Servers.Has(request.url);
    HttpAnswer first = sendIn(isUtf8, path);
    if (!MayKnowOtherForm(first) || request.method != "GET") return first;
    HttpAnswer second = sendIn(!isUtf8, path);
    const bool isTyped = !HasFound(second) && typed != path;
    if (isTyped) second = sendIn(true, typed);
    const bool isMissing = first->status == badRequest && second && second->status == notFound;
    if (!HasFound(second)) return isMissing ? std::move(second) : std::move(first);
    utf8Servers.Learn(request.url, isTyped || !isUtf8);
    return second;
}
