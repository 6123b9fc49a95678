#include "engine/net/loader/sandbox.h"

#include "engine/core/value/ozr_errors.h"
#include "engine/text/narrow_find.h"
#include "engine/vm/context/ozr_context.h"
#include "engine/vm/machine/ozr_symbol_table.h"
#include "platform/base/files/file_names.h"

namespace {

OzrUrl ParseUrl(std::string_view text) {
    OzrUrl url;
    url.Parse(text, UrlUtf8Mode::On);
    return url;
}

} // namespace

void Sandbox::Reset() {
    files_.Clear();
    const std::lock_guard guard(lock_);
    unclearUrls_.clear();
    answeredStart_ = {};
}

OzrUrl Sandbox::CurrentUrl() const {
    return UrlOf(context_.CurrentPosition().url);
}

std::string Sandbox::TextOf(const OzrUrl& script) {
    const std::string text = script.ToString();
    if (ParseUrl(text).IsSame(script)) return text;
    const std::lock_guard guard(lock_);
    unclearUrls_[text] = script;
    return text;
}

OzrUrl Sandbox::UrlOf(const std::string& text) const {
    const std::lock_guard guard(lock_);
    const auto known = unclearUrls_.find(text);
    return known != unclearUrls_.end() ? known->second : ParseUrl(text);
}

OzrUrl Sandbox::StartUrl() const {
    const OzrUrl start = ParseUrl(context_.StartedUrl());
    const std::lock_guard guard(lock_);
    return start.IsSame(answeredStart_.first) ? answeredStart_.second : start;
}

void Sandbox::OnAnswered(const OzrUrl& asked, const OzrUrl& answering) {
    if (!asked.IsSame(ParseUrl(context_.StartedUrl()))) return;
    const std::lock_guard guard(lock_);
    if (!asked.IsSame(answeredStart_.first))
        answeredStart_ = {asked, answering.IsSameServer(asked) ? asked : answering};
}

ScriptOrigin Sandbox::StartedBy() const {
    const OzrUrl script = ParseUrl(context_.StartOrigin()), start = StartUrl();
    return script.IsHttp() ? ScriptOrigin(script) : start.IsHttp() ? ScriptOrigin(start) : ScriptOrigin();
}

ScriptOrigin Sandbox::CurrentOrigin() const {
    const bool isScript = context_.IsOnVmThread() && context_.Vm();
    if (isScript && asking_) return *asking_;
    const ScriptOrigin current(CurrentUrl());
    if (current.IsServer()) return current;
    const OzrvmSymbolTable* code = isScript ? context_.Machine().CurrentSymbols() : nullptr;
    const OzrUrl loader = ParseUrl(code ? code->Origin() : "");
    const ScriptOrigin starter = loader.IsHttp() ? ScriptOrigin(loader) : StartedBy();
    return starter.IsServer() ? starter : current;
}

ScriptAsker Sandbox::CurrentAsker() const {
    return {CurrentOrigin(), isTestRun && stranger.empty() ? ScriptOrigin() : StartedBy()};
}

ScriptOrigin Sandbox::OriginOf(const OzrUrl& script) const {
    return script.IsHttp() ? ScriptOrigin(script) : CurrentOrigin();
}

bool Sandbox::MayReach(const OzrUrl& url) {
    const auto refuse = [&](int error) { return context_.Errors().SetError("OZR", error), false; };
    const UrlScheme scheme = url.GetScheme();
    const bool hasSignIn = FindAnyOf(url.GetHost(), "@") < url.GetHost().size();
    if (scheme == UrlScheme::Ftp || scheme == UrlScheme::Plugin || hasSignIn)
        return refuse(OzrErrors::WrongUrl);
    if (context_.IsPreview() && !StartUrl().IsSameServer(url)) return refuse(OzrErrors::OtherServer);
    const bool isForeign = scheme == UrlScheme::File && CurrentOrigin().IsServer() &&
                           !files_.Cover(plat::DiskName(url.GetLocalPath()),
                                         {context_.GetRootFolder(), context_.Shell().baseFolder});
    return isForeign ? refuse(OzrErrors::OtherServer) : true;
}
