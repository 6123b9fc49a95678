#include "engine/net/http/path_forms.h"

#include "engine/text/ignore_case.h"
#include "platform/base/files/file_names.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/twin_characters.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

namespace {

constexpr int isThere = 200, badRequest = 400, notFound = 404, firstError = 400;

// In UTF-8 with twins as files have them, or as input methods on Linux type them.
enum class PathForm { ShiftJis, Utf8, TypedUtf8 };
constexpr PathForm allForms[] = {PathForm::ShiftJis, PathForm::Utf8, PathForm::TypedUtf8};

class KnownForms {
public:
    PathForm Of(const OzrUrl& url) const { return Shown(url).value_or(PathForm::ShiftJis); }
    std::optional<PathForm> Shown(const OzrUrl& url) const {
        const std::lock_guard guard(lock_);
        const auto found = byOrigin_.find(LowerCase(url.GetOrigin()));
        return found == byOrigin_.end() ? std::nullopt : std::optional(found->second);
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

OzrUrl InForm(OzrUrl url, PathForm form) {
    url.SetHasUtf8Path(form != PathForm::ShiftJis);
    if (form == PathForm::TypedUtf8)
        url.SetPath(plat::NarrowPath(plat::WithTwins(plat::Utf8FromName(url.GetPath()), plat::TypedTwin)));
    return url;
}

// Those that differ. What came in UTF-8 stays so. Bytes that are no text, and a target that somebody else has
// written, have one form.
std::vector<PathForm> FormsOf(OzrHttpRequest& request) {
    const OzrUrl url = request.url;
    const bool isUtf8 = url.HasUtf8Path();
    if (!isUtf8 && plat::FromNarrow(url.GetPath()).find(u'\uFFFD') != std::u16string::npos) return {};
    std::vector<PathForm> forms;
    std::vector<std::string> targets;
    for (const PathForm form : allForms) {
        if (isUtf8 && form == PathForm::ShiftJis) continue;
        request.url = InForm(url, form);
        std::string target = request.TargetText(false);
        if (std::ranges::count(targets, target) > 0) continue;
        targets.push_back(std::move(target));
        forms.push_back(form);
    }
    request.url = url;
    return forms;
}

// Some servers refuse what can be no UTF-8.
bool MayKnowOtherForm(const HttpAnswer& answer) {
    return answer && (answer->status == notFound || answer->status == badRequest);
}

// Busy servers, and gateways that reach none.
constexpr int hasNotLooked[] = {408, 429, 502, 503, 504};

// The one that says most is the request's. To names in a form that is not theirs, servers may say anything.
enum class Failure { IsRefused, IsMissing, IsOther };
Failure FailureOf(const HttpAnswer& answer, bool isTheirForm) {
    if (!answer) return Failure::IsOther;
    if (answer->status == notFound) return Failure::IsMissing;
    const bool isOfForm = !isTheirForm && std::ranges::count(hasNotLooked, answer->status) == 0;
    return answer->status == badRequest || isOfForm ? Failure::IsRefused : Failure::IsOther;
}

bool HasFound(const HttpAnswer& answer) {
    return answer && (answer->status < firstError || answer->status == http_status::unauthorized);
}

// A server that has found a place by UTF-8 knows that form, whoever has written it.
void LearnFrom(const OzrUrl& utf8Url) {
    const std::string path = plat::Utf8FromName(utf8Url.GetPath());
    const bool showsForm = std::ranges::any_of(path, [](unsigned char byte) { return byte > 127; });
    if (plat::WithTwins(path, plat::TwinOfFiles) != path)
        knownForms.Learn(utf8Url, PathForm::TypedUtf8);
    else if (showsForm && knownForms.Of(utf8Url) == PathForm::ShiftJis)
        knownForms.Learn(utf8Url, PathForm::Utf8);
}

} // namespace

HttpAnswer SendInEitherForm(OzrHttpRequest& request, const std::function<HttpAnswer()>& send) {
    std::vector<PathForm> forms = FormsOf(request);
    if (forms.size() < 2) {
        HttpAnswer answer = send();
        if (answer && answer->status == isThere && request.url.HasUtf8Path()) LearnFrom(request.url);
        return answer;
    }
    const auto sendIn = [&](PathForm form) {
        const OzrUrl url = request.url;
        request.url = InForm(url, form);
        HttpAnswer answer = send();
        request.url = answer.answeringUrl = url;
        if (answer) answer->url = url;
        return answer;
    };
    PathForm known = knownForms.Of(request.url);
    if (request.url.HasUtf8Path() || std::ranges::count(forms, known) == 0) known = PathForm::Utf8;
    std::ranges::stable_partition(forms, [&](PathForm each) { return each == known; });
    HttpAnswer answer = sendIn(known);
    if (known == PathForm::ShiftJis && answer && answer->status == isThere)
        knownForms.Learn(request.url, known);
    if (!MayKnowOtherForm(answer) || request.method != "GET") return answer;
    const bool isOfShiftJis = knownForms.Shown(request.url) == PathForm::ShiftJis;
    const auto failureOf = [&](const HttpAnswer& failed, PathForm form) {
        return FailureOf(failed, (form == PathForm::ShiftJis) == isOfShiftJis);
    };
    Failure failure = failureOf(answer, known);
    for (const PathForm form : std::span(forms).subspan(1)) {
        HttpAnswer other = sendIn(form);
        if (HasFound(other)) {
            knownForms.Learn(request.url, form);
            return other;
        }
        if (failureOf(other, form) <= failure) continue;
        failure = failureOf(other, form);
        answer = std::move(other);
    }
    return answer;
}
