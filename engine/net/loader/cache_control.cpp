#include "engine/net/loader/cache_control.h"

#include "engine/net/loader/package_loader.h"
#include "engine/text/ignore_case.h"
#include "platform/base/files/descriptor.h"
#include "platform/base/files/file_names.h"
#include "platform/base/text/codepage.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>

namespace {

// A reader that has gone must not end this program.
class WithoutPipeSignal {
public:
    WithoutPipeSignal() {
        sigemptyset(&pipe_);
        sigaddset(&pipe_, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &pipe_, &before_);
    }
    ~WithoutPipeSignal() {
        constexpr timespec now{};
        if (!sigismember(&before_, SIGPIPE)) sigtimedwait(&pipe_, nullptr, &now);
        pthread_sigmask(SIG_SETMASK, &before_, nullptr);
    }
    WithoutPipeSignal(const WithoutPipeSignal&) = delete;
    WithoutPipeSignal& operator=(const WithoutPipeSignal&) = delete;

private:
    sigset_t pipe_, before_;
};

std::string SystemErrorText(const std::error_code& error) {
    return "Code:" + std::to_string(error.value()) + " Msg:" + error.message();
}

// Reads the lines of a control file.
class ControlText {
public:
    explicit ControlText(std::string_view text) : left_(text) {}

    // '+', '-', or zero at the end.
    char NextCommand() {
        while (!left_.empty()) {
            const char c = left_.front();
            left_.remove_prefix(plat::CharLength(left_, 0));
            if (c == '+' || c == '-') return c;
        }
        return 0;
    }

    // A backslash takes the next character into the field, whatever it is.
    std::string Field(std::string_view ends) {
        left_.remove_prefix(std::min(left_.find_first_not_of(" \t"), left_.size()));
        std::string field;
        while (!left_.empty() && ends.find(left_.front()) == std::string_view::npos) {
            if (left_.front() == '\\' && left_.size() > 1) left_.remove_prefix(1);
            const size_t length = plat::CharLength(left_, 0);
            field += left_.substr(0, length);
            left_.remove_prefix(length);
        }
        return field;
    }
    bool IsAtBlank() const { return left_.starts_with(' '); }

private:
    std::string_view left_;
};

class CacheControl {
public:
    CacheControl(OzrContext& context, const CacheControlChannel& channel)
        : context_(context), packages_(*OzrPackageLoader::Of(context)), channel_(channel) {}

    bool Run(const std::string& controlFile) {
        if (!packages_.requests.cache.host) return Fail("The cache system cannot be initialized.");
        const auto text = Read(controlFile);
        if (!text) return false;
        ControlText lines(std::string_view(*text).substr(0, text->find(char())));
        while (const char command = lines.NextCommand())
            if (!(command == '+' ? Add(lines) : Remove(lines))) return false;
        return true;
    }

private:
    void Report(std::string text) {
        constexpr size_t longest = 4095;
        constexpr auto patience = std::chrono::seconds(60);
        text.resize(std::min(text.size(), longest));
        const auto length = static_cast<uint32_t>(text.size());
        std::string bytes;
        for (int i = 0; i < 4; i++) bytes += static_cast<char>(length >> 8 * i);
        const WithoutPipeSignal guard;
        if (!plat::WriteAll(channel_.output, bytes + text)) return;
        eventfd_write(channel_.reported, 1);
        eventfd_t count;
        if (plat::WaitFor(channel_.acknowledged, POLLIN, patience) == plat::WaitResult::Ready)
            eventfd_read(channel_.acknowledged, &count);
    }
    bool Fail(const std::string& text) { return Report("ERROR " + text + "\n"), false; }

    std::optional<std::string> Read(const std::string& name) {
        std::error_code error;
        auto bytes = plat::ReadFile(name, HttpLimits().longestBody, &error);
        const char* failed = access(name.c_str(), R_OK) == 0 ? "Api:ReadFile " : "Api:CreateFile ";
        if (!bytes) Fail(failed + SystemErrorText(error) + " File:" + name);
        return bytes;
    }

    std::optional<OzrUrl> ReadUrl(const std::string& text) {
        const OzrUrl url = packages_.requests.ParseUrl(text);
        if (url.IsHttp() && !url.GetHost().empty()) return url;
        Fail("Illegal URL " + text);
        return {};
    }

    bool Add(ControlText& lines) {
        constexpr std::string_view ends = " \r\n", lineEnds = "\r\n";
        const std::string name = lines.Field(ends);
        const bool hasUrl = lines.IsAtBlank();
        const std::string urlText = hasUrl ? lines.Field(ends) : "";
        const std::string date = lines.IsAtBlank() ? lines.Field(lineEnds) : "";
        if (!hasUrl || date.empty()) return Fail("Control file syntax");
        auto bytes = Read(plat::DiskName(name));
        const auto url = bytes ? ReadUrl(urlText) : std::nullopt;
        if (!url) return false;
        OzrRequest request({}, *url);
        LoadedFile entry{.url = *url, .lastModified = date};
        if (!Fill(request, entry, std::move(*bytes), urlText)) return false;
        if (!packages_.requests.cache.Store(request, entry)) return Fail("Cache failed");
        Report("+ " + date + " " + urlText + "\n");
        return true;
    }

    // Scripts are kept as compiled code.
    bool Fill(OzrRequest& request, LoadedFile& entry, std::string bytes, const std::string& url) {
        const std::string extension = entry.url.GetExtension();
        const auto isOneOf = [&](std::initializer_list<const char*> wanted) {
            return std::any_of(wanted.begin(), wanted.end(),
                               [&](const char* each) { return EqualsIgnoreCase(extension, each); });
        };
        if (isOneOf({"ozr", "ozx", "ozr41", "ozx41"})) {
            request = request.ForScript();
            if (context_.CompileFile(bytes, {.url = url, .resourceId = {}}, entry.code)) return true;
            const std::string error = context_.Errors().GetErrorText();
            context_.Errors().Clear();
            return Fail(error);
        }
        if (packages_.IsArchive(entry.url)) request.kind = ContentKind::Archive;
        if (isOneOf({"jpg", "png"})) request.kind = ContentKind::Data;
        entry.body = std::move(bytes);
        return true;
    }

    bool Remove(ControlText& lines) {
        const std::string text = lines.Field(" \r\n");
        if (lines.IsAtBlank()) return Fail("Control file syntax");
        const auto url = ReadUrl(text);
        if (!url) return false;
        packages_.requests.cache.Delete(url->GetHost(), url->GetPort(), url->GetRequestUri());
        Report("- " + text + "\n");
        return true;
    }

    OzrContext& context_;
    OzrPackageLoader& packages_;
    const CacheControlChannel channel_;
};

} // namespace

bool RunCacheControl(OzrContext& context, const std::string& controlFile,
                     const CacheControlChannel& channel) {
    context.options = OzrContext::servesCache;
    if (channel.reported < 0 || channel.acknowledged < 0) return false;
    return CacheControl(context, channel).Run(controlFile);
}
