#include "designer/debug/server/archive_source.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

// What was written in the very second of its answer can change in it once more.
FetchedVersion VersionOf(const OzrUrl& url, const OzrHttpResponse& response) {
    const std::string time = response.GetHeader("Last-Modified");
    return {url, response.GetHeader("ETag"), time == response.GetHeader("Date") ? "" : time};
}

} // namespace

HttpAnswer ArchiveSource::Ask(const std::string& method, const OzrUrl& url, const plat::StopSignal* stop,
                              const FetchedVersion* known) const {
    OzrHttpSettings settings("yoxdesigner");
    settings.chooseProxy = chooseProxy;
    settings.followsRedirects = true; // as the runtime does
    const std::shared_ptr<OzrHttpSession> session = settings.CreateSession(url);
    const auto routes = workspace->Routes();
    if (std::ranges::any_of(routes->allowedUrls, [&](const OzrUrl& each) { return each.IsSameServer(url); }))
        session->SetCredentials(signIn.userName, signIn.password);
    const std::unique_ptr<OzrHttpRequest> request = session->CreateRequest();
    request->url = url;
    if (known && !known->tag.empty()) request->SetHeader("If-None-Match", known->tag);
    if (known && !known->time.empty()) request->SetHeader("If-Modified-Since", known->time);
    HttpAnswer answer = session->Send(method, *request, stop);
    if (answer && answer->status == 200)
        workspace->StoreResponseBody(VersionOf(url, *answer.response), answer->body);
    return answer;
}

bool ArchiveSource::FetchReplaced(const plat::StopSignal& stop) const {
    bool hasAny = false;
    for (const FetchedVersion& known : workspace->FetchedVersions()) {
        if (stop.IsSet()) break;
        const std::optional<std::string> kept = workspace->RestoreResponseBody(known.url);
        const HttpAnswer answer = Ask("GET", known.url, &stop, &known);
        hasAny |= answer && answer->status == 200 && answer->body != kept;
    }
    return hasAny;
}

void ArchiveWatch::Ask(ArchiveSource source, std::function<void()> onAnswer) {
    constexpr auto freshTime = 1s; // several pages can come to the front at once
    if (isAsking_ || std::chrono::steady_clock::now() < answered_.load() + freshTime) return;
    isAsking_ = true;
    asking_ = std::async(std::launch::async, [this, source = std::move(source), tell = std::move(onAnswer)] {
        if (source.FetchReplaced(stop_)) hasNews_ = true;
        answered_ = std::chrono::steady_clock::now();
        isAsking_ = false;
        tell();
    });
}
