#include "engine/classes/http/http_log.h"

#include "engine/text/ignore_case.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/files/descriptor.h"

#include <fcntl.h>
#include <unistd.h>

namespace {

bool LooksSecret(std::string_view name) {
    for (; !name.empty(); name.remove_prefix(1))
        for (const std::string_view each : {"pass", "pwd", "secret", "token"})
            if (EqualsIgnoreCaseN(name, each, each.size())) return true;
    return false;
}

std::string Shown(const OzrUrlParam& field) {
    return LooksSecret(field.name.GetMultiByte()) ? "***" : field.value.GetMultiByte();
}

OzrUrl Shown(OzrUrl url) {
    std::vector<OzrUrlParam> params = url.GetParams();
    for (OzrUrlParam& each : params) each.value = Shown(each);
    url.SetParams(std::move(params));
    return url;
}

} // namespace

HttpLog::HttpLog(const OzrContext& context) {
    if (context.options & OzrContext::logsHttp && !context.GetWorkFolder().empty())
        file_ = context.GetWorkFolder() + "/http.log";
}

void HttpLog::Append(const std::string& text) const {
    const plat::Descriptor file(
        open(file_.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC | O_NOFOLLOW, 0600));
    if (file && write(file.Get(), text.data(), text.size()) < 0) return; // a log that is full stops nobody
}

void HttpLog::Request(const OzrHttpRequest& request, const std::string& method) const {
    if (file_.empty()) return;
    std::string text = "------->\n" + method + " " + Shown(request.url).ToString() + "\n";
    for (const OzrUrlParam& field : request.formFields)
        text += "\t" + field.name.GetMultiByte() + ": " + Shown(field) + "\n";
    Append(text);
}

void HttpLog::Response(const OzrHttpResponse& response) const {
    if (file_.empty()) return;
    Append("<-------\nstatus code " + std::to_string(response.status) + "\nbody size " +
           std::to_string(response.body.size()) + "\n" + response.body + "\n");
}

void HttpLog::Failure(int code, const std::string& text) const {
    if (!file_.empty()) Append("<-------\nerror code=" + std::to_string(code) + " " + text + "\n");
}
