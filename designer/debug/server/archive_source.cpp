#include "designer/debug/server/archive_source.h"

#include <algorithm>

HttpAnswer ArchiveSource::Ask(const std::string& method, const OzrUrl& url,
                              const plat::StopSignal* stop) const {
    OzrHttpSettings settings("yoxdesigner");
    settings.chooseProxy = chooseProxy;
    settings.followsRedirects = true; // as the runtime does
    const std::shared_ptr<OzrHttpSession> session = settings.CreateSession(url);
    const auto routes = workspace->Routes();
    if (std::ranges::any_of(routes->allowedUrls, [&](const OzrUrl& each) { return each.IsSameServer(url); }))
        session->SetCredentials(signIn.userName, signIn.password);
    const std::unique_ptr<OzrHttpRequest> request = session->CreateRequest();
    request->url = url;
    HttpAnswer answer = session->Send(method, *request, stop);
    if (answer && answer->status == 200) workspace->StoreResponseBody(url, answer->body);
    return answer;
}
