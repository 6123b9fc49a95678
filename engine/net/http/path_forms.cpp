#include "engine/net/http/path_forms.h"

#include "engine/text/ignore_case.h"
#include "platform/base/files/file_names.h"
#include "platform/base/text/twin_characters.h"

#include <atomic>
#include <map>
#include <mutex>
#include <set>

namespace {

constexpr int badRequest = 400, notFound = 404, firstError = 400;

// In UTF-8 with twins as files have them, or as input methods on Linux type them.
enum class PathForm { ShiftJis, Utf8, TypedUtf8 };

// In which the server has found last what it had not under another.
std::atomic<PathForm>& LastForm(const OzrUrl& server) {
    static std::mutex lock;
    static std::map<std::string, std::atomic<PathForm>> forms;
    const std::lock_guard guard(lock);
    return forms[LowerCase(server.GetOrigin())];
}

OzrUrl InForm(OzrUrl url, PathForm form) {
    if (form != PathForm::ShiftJis) url.SetHasUtf8Path(true); // what came so stays so
    if (form == PathForm::TypedUtf8)
        url.SetPath(plat::NarrowPath(plat::WithTwins(plat::Utf8FromName(url.GetPath()), plat::TypedTwin)));
    return url;
}

} // namespace

HttpAnswer SendInEitherForm(OzrHttpRequest& request, const std::function<HttpAnswer()>& send) {
    const OzrUrl url = request.url;
    std::atomic<PathForm>& last = LastForm(url);
    std::set<std::string> sent;
    HttpAnswer answer;
    for (const PathForm form : {last.load(), PathForm::Utf8, PathForm::ShiftJis, PathForm::TypedUtf8}) {
        request.url = InForm(url, form);
        if (!sent.insert(request.TargetText(false)).second) continue;
        HttpAnswer next = send();
        if (next && next->status < firstError && sent.size() > 1) last = form;
        const bool isFinal =
            !next || (next->status != notFound && (next->status != badRequest || request.method != "GET"));
        if (isFinal || !answer || answer->status == badRequest) answer = std::move(next);
        if (isFinal) break;
    }
    request.url = answer.answeringUrl = url;
    if (answer) answer->url = url;
    return answer;
}
