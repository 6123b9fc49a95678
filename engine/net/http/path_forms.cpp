#include "engine/net/http/path_forms.h"

#include "engine/text/ignore_case.h"
#include "platform/base/files/file_names.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/twin_characters.h"

#include <map>
#include <mutex>

namespace {

constexpr int badRequest = 400, notFound = 404, firstError = 400;

// With twins as files have them, or as input methods on Linux type them.
enum class PathForm { ShiftJis, Utf8, TypedUtf8 };

class KnownForms {
public:
    PathForm Of(const OzrUrl& url) const {
        const std::lock_guard guard(lock_);
        const auto found = byOrigin_.find(LowerCase(url.GetOrigin()));
        return found == byOrigin_.end() ? PathForm::ShiftJis : found->second;
    }
    void Learn(const OzrUrl& url, PathForm form) {
        const std::lock_guard guard(lock_);
        byOrigin_[LowerCase(url.GetOrigin())] = form;
    }

private:
    mutable std::mutex lock_;
    std::map<std::string, PathForm> byOrigin_;
};
KnownForms knownForms;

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
    const auto sendIn = [&](PathForm form) {
        request.url.SetHasUtf8Path(form != PathForm::ShiftJis);
        request.url.SetPath(form == PathForm::TypedUtf8 ? typed : path);
        HttpAnswer answer = send();
        request.url.SetPath(path);
        request.url.SetHasUtf8Path(false);
        answer.answeringUrl = request.url;
        if (answer) answer->url = request.url;
        return answer;
    };
    PathForm known = knownForms.Of(request.url);
    if (known == PathForm::TypedUtf8 && typed == path) known = PathForm::Utf8;
    HttpAnswer first = sendIn(known), other;
    if (!MayKnowOtherForm(first) || request.method != "GET") return first;
    for (const PathForm form : {PathForm::ShiftJis, PathForm::Utf8, PathForm::TypedUtf8}) {
        if (form == known || (form == PathForm::TypedUtf8 && typed == path)) continue;
        other = sendIn(form);
        if (!HasFound(other)) continue;
        knownForms.Learn(request.url, form);
        return other;
    }
    const bool isMissing = first->status == badRequest && other && other->status == notFound;
    return isMissing ? std::move(other) : std::move(first);
}
