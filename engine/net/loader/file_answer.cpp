#include "engine/net/loader/file_answer.h"

#include "engine/net/loader/load_notices.h"
#include "engine/text/ignore_case.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/files.h"
#include "platform/base/files/written_files.h"
#include "platform/base/system/clock.h"

#include <cerrno>
#include <sys/stat.h>

namespace {

struct TypeRow {
    std::string_view extension;
    const char* type;
};

constexpr TypeRow types[] = {{"xml", "text/xml"}, {"csv", "text/csv"}, {"svg", "text/svg"},
                             {"ozr", "text/ozr"}, {"ozx", "text/ozx"}, {"txt", "text/plain"}};

const char* TypeOf(const std::string& extension) {
    for (const TypeRow& row : types)
        if (EqualsIgnoreCase(extension, row.extension)) return row.type;
    return "application/octet-stream";
}

constexpr int forbidden = 403;

int FillFromFile(const OzrUrl& url, uint64_t longestBody, OzrHttpResponse& response, int& error) {
    plat::WriteWaitingText();
    const std::string name = plat::DiskName(url.GetLocalPath());
    struct stat status;
    if (stat(name.c_str(), &status) != 0) return errno == EACCES ? forbidden : 404;
    if (!S_ISREG(status.st_mode)) return forbidden; // pipes and devices would never end
    std::error_code why;
    std::optional<std::string> bytes = plat::ReadFile(name, longestBody, &why);
    if (!bytes && why == std::errc::file_too_large) error = http_error::tooLarge;
    if (!bytes) return forbidden;
    response.SetBody(std::move(*bytes));
    const int64_t changed = status.st_mtime > 0 ? status.st_mtime : plat::UnixTime();
    response.AddHeader("LAST-MODIFIED", FormatFileDate(changed));
    response.AddHeader("CONTENT-TYPE", TypeOf(url.GetExtension()));
    return 200;
}

} // namespace

HttpAnswer AnswerFileUrl(const std::string& method, const OzrUrl& url, uint64_t longestBody) {
    HttpAnswer answer{.response = std::make_unique<OzrHttpResponse>(), .answeringUrl = url};
    answer->url = url;
    answer->status = method != "GET" || !url.GetParams().empty()
                         ? 400
                         : FillFromFile(url, longestBody, *answer.response, answer.error);
    if (answer.error != 0) answer.response.reset();
    if (answer && answer->status == forbidden) answer.reason = ShownAddress(url); // whose rights to look at
    return answer;
}
