#include "engine/net/http/path_forms.h"

#include "engine/text/ignore_case.h"
#include "platform/base/files/file_names.h"
#include "platform/base/text/twin_characters.h"

#include <map>
#include <mutex>
#include <set>

namespace {

constexpr int badRequest = 400, notFound = 404, firstError = 400;

// In UTF-8 with twins as files have them, or as input methods on Linux type them.
enum class PathForm { ShiftJis, Utf8, TypedUtf8 };

class LastForms {
public:
    PathForm At(const OzrUrl& server) const {
        const std::lock_guard guard(lock_);
        const auto found = byOrigin_.find(LowerCase(server.GetOrigin()));
        return found == byOrigin_.end() ? PathForm::ShiftJis : found->second;
    }
    void Set(const OzrUrl& server, PathForm form) {
        const std::lock_guard guard(lock_);
        byOrigin_[LowerCase(server.GetOrigin())] = form;
    }

private:
    mutable std::mutex lock_;
    std::map<std::string, PathForm> byOrigin_;
};
LastForms lastForms;

OzrUrl InForm(OzrUrl url, PathForm form) {
    if (form != PathForm::ShiftJis) url.SetHasUtf8Path(true); // what came so stays so
    if (form == PathForm::TypedUtf8)
        url.SetPath(plat::NarrowPath(plat::WithTwins(plat::Utf8FromName(url.GetPath()), plat::TypedTwin)));
    return url;
}

// Some servers refuse what can be no UTF-8.
bool HasNothing(const HttpAnswer& answer) {
    return answer && (answer->status == notFound || answer->status == badRequest);
}

} // namespace

HttpAnswer SendInEitherForm(OzrHttpRequest& request, const std::function<HttpAnswer()>& send) {
    const OzrUrl url = request.url;
    std::set<std::string> asked;
    HttpAnswer answer;
    for (const PathForm form : {lastForms.At(url), PathForm::Utf8, PathForm::ShiftJis, PathForm::TypedUtf8}) {
        request.url = InForm(url, form);
        if (!asked.insert(request.TargetText(false)).second) continue;
        HttpAnswer next = send();
        if (next && next->status < firstError) lastForms.Set(url, form);
        const bool isFinal = !HasNothing(next);
        if (isFinal || !answer || answer->status == badRequest) answer = std::move(next);
        const bool mayBeForItsBody = request.method != "GET" && answer && answer->status == badRequest;
        if (isFinal || mayBeForItsBody) break;
    }
    request.url = answer.answeringUrl = url;
    if (answer) answer->url = url;
    return answer;
}
