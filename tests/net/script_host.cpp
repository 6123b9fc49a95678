#include "tests/net/script_host.h"

#include "engine/net/http/shell_password.h"

using namespace std::chrono_literals;

namespace {

OzrHttpSettings SettingsWith(std::chrono::milliseconds time, bool followsRedirects) {
    OzrHttpSettings settings = TestSettings(time);
    settings.followsRedirects = followsRedirects;
    return settings;
}

} // namespace

ScriptHost::ScriptHost(Edition edition, std::chrono::milliseconds time, bool followsRedirects)
    : TestHost(edition), sessions(SettingsWith(time, followsRedirects)) {
    context->resolver = &resolver_;
    context->loader = std::make_unique<OzrPackageLoader>(*context);
}

bool ScriptHost::PostShellMessage(std::unique_ptr<ShellMessage> message) {
    if (message->kind != ShellMessageKind::Password) return TestHost::PostShellMessage(std::move(message));
    if (passwords.empty()) return Refuse(std::move(message)), true;
    auto& question = static_cast<ShellPasswd&>(*message);
    question.userName = "user";
    question.password = passwords.front();
    question.answer = ShellPasswd::SignedIn;
    passwords.erase(passwords.begin());
    return Answer(std::move(message)), true;
}

std::string ScriptHost::RunUrl(const std::string& url) {
    const auto run = context->StartUrl({.url = url, .prefix = {}});
    run->WaitFor(0ms);
    const auto error = run->Error();
    return Printed() + (error ? std::to_string(error->code) + ": " + error->text : "");
}

void Site::Put(const std::string& path, std::string page) {
    const std::lock_guard guard(lock_);
    pages_[path] = std::move(page);
}

std::string Site::Requests() {
    const std::lock_guard guard(lock_);
    return std::exchange(requests_, {});
}

size_t Site::CountRequests(const std::string& path) {
    const std::lock_guard guard(lock_);
    size_t count = 0;
    for (size_t at = 0; (at = requests_.find(" " + path + " HTTP/", at)) != std::string::npos; at++) count++;
    return count;
}

void Site::Serve(TestPeer& peer) {
    const std::string head = peer.ReadHead();
    const size_t length = head.find("Content-Length: ");
    const std::string body =
        length == std::string::npos ? "" : peer.Read(std::stoul(head.substr(length + 16)));
    const size_t path = head.find(' ') + 1;
    std::string answer = "HTTP/1.1 404 no\r\nContent-Type: text/x\r\nContent-Length: 7\r\n\r\nmissing";
    {
        const std::lock_guard guard(lock_);
        requests_ += head + "\r\n" + body + "\n";
        const auto page = pages_.find(head.substr(path, head.find_first_of(" ?", path) - path));
        if (page != pages_.end()) answer = page->second;
    }
    if (!answer.starts_with("HTTP/"))
        answer = "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(answer.size()) + "\r\n\r\n" + answer;
    peer.Send(answer);
}
