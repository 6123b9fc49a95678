#include "designer/debug/server/request_resolver.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/texts.h"
#include "designer/project/model/project_paths.h"
#include "designer/project/scripts/source_files.h"
#include "engine/net/http/ozr_http_session.h"
#include "engine/net/loader/context_request_host.h"
#include "engine/text/ignore_case.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/plain_files.h"

namespace {

constexpr int notFound = 404, notAllowed = 405;

// Nothing is done until the loader sends it, which it may not: it has archives of its own.
class Target : public IOzrRequestTarget {
public:
    using Answer = std::function<void(IOzrResponse&)>;
    Target(const std::string& method, const OzrUrl& url, Answer answer)
        : IOzrRequestTarget(method, url), answer_(std::move(answer)) {}

    std::unique_ptr<IOzrResponse> Send(int, const OzrData*) override {
        auto response = std::make_unique<IOzrResponse>(GetUrl());
        answer_(*response);
        return response;
    }

private:
    Answer answer_;
};

void Fill(IOzrResponse& response, std::optional<std::string> body) {
    if (!body) response.status = notFound;
    response.body = std::move(body).value_or("");
}

} // namespace

CRequestResolver::CRequestResolver(std::shared_ptr<ServedWorkspace> workspace, const CProject* project,
                                   std::shared_ptr<SourceFiles> sources)
    : workspace_(std::move(workspace)),
      project_(project),
      sources_(std::move(sources)),
      warning_(Tr("server.ignored")) {}

std::unique_ptr<IOzrRequestTarget> CRequestResolver::Resolve(const std::string& method, const OzrUrl& url,
                                                             OzrContext* context) {
    return std::make_unique<Target>(method, url,
                                    [=, this](IOzrResponse& response) { Answer(method, response, context); });
}

void CRequestResolver::Answer(const std::string& method, IOzrResponse& response, OzrContext* context) {
    const OzrUrl& url = response.GetUrl();
    const auto routes = workspace_->Routes();
    const auto [route, path] = routes->Map(url, project_);
    const bool isFile = url.GetScheme() == UrlScheme::File;
    const bool isOfProject = route && (path.isEmpty() || workspace_->HasFile(*route, path));
    if (sources_ && !path.isEmpty()) sources_->Note(path); // also one that is still to come
    if (!isFile && !isOfProject)
        AnswerOutside(method, response, context);
    else if (method == "POST")
        response.status = notAllowed;
    else if (isOfProject && path.isEmpty())
        response.body = route->manifest;
    else if (isOfProject)
        ReadFile(path, response);
    else if (routes->MayReadFile(url))
        ReadFile(QString::fromStdString(plat::DiskName(url.GetLocalPath())), response);
    else
        Fill(response, {});
}

void CRequestResolver::ReadFile(const QString& path, IOzrResponse& response) {
    if (sources_) sources_->Note(path);
    std::optional<std::string> bytes = plat::ReadPlainFile(path.toStdString()); // it may have been replaced
    Fill(response, bytes ? std::move(bytes) : workspace_->RestoreResponseBody(response.GetUrl()));
}

void CRequestResolver::AnswerOutside(const std::string&, IOzrResponse& response, OzrContext* context) {
    constexpr int noticeCode = 0xFFFF;
    if (auto stored = workspace_->RestoreResponseBody(response.GetUrl()))
        return Fill(response, std::move(stored));
    if (!context) return;
    response.reason = ToNarrow(warning_);
    auto notice = std::make_unique<ShellError>();
    notice->code = noticeCode;
    notice->position = context->CurrentPosition();
    notice->message = response.reason;
    notice->text =
        notice->position.url + '[' + std::to_string(notice->position.offset) + "]: " + notice->message;
    context->PostShellMessage(std::move(notice));
}

void CRequestResolverP::ReadFile(const QString& path, IOzrResponse& response) {
    Fill(response, plat::ReadPlainFile(path.toStdString()));
    if (response.status != notFound && EqualsIgnoreCase(response.GetUrl().GetExtension(), "oza"))
        workspace_->StoreResponseBody(response.GetUrl(), response.body);
}

void CRequestResolverP::AnswerOutside(const std::string& method, IOzrResponse& response,
                                      OzrContext* context) {
    if (method == "POST") return void(response.status = notAllowed);
    const OzrUrl& url = response.GetUrl();
    if (url.GetHost() == virtualHost) return Fill(response, {}); // no name server knows it
    if (auto kept = workspace_->RestoreResponseBody(url)) return Fill(response, std::move(kept));
    const HttpAnswer answer =
        source_.Ask(method, url, context ? ContextRequestHost(*context).GetStopSignal() : nullptr);
    response.status = answer ? answer->status : answer.error;
    response.reason = answer.reason;
    if (answer && answer->status == 200) response.body = std::move(answer->body);
}
