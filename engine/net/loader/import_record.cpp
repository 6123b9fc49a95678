#include "engine/net/loader/import_record.h"

#include "engine/text/ignore_case.h"
#include "engine/vm/context/ozr_context.h"

#include <algorithm>
#include <utility>

namespace {

// Nobody keeps two files apart by letter case or query.
bool IsSameFile(const OzrUrl& left, const OzrUrl& right) {
    return left.IsSameServer(right) && EqualsIgnoreCase(left.GetPath(), right.GetPath());
}

// Both as seen from the innermost folder that holds them.
std::pair<std::string, std::string> FromSharedFolder(const OzrUrl& left, const OzrUrl& right) {
    std::string first = ShownAddress(left), second = ShownAddress(right);
    const auto differs = std::ranges::mismatch(first, second).in1;
    const size_t slash = std::string_view(first.begin(), differs).rfind('/');
    if (slash == std::string::npos) return {first, second};
    return {first.substr(slash + 1), second.substr(slash + 1)};
}

} // namespace

void ImportRecord::OnBegin(const std::string& name, const OzrUrl& asked) {
    imports_[LowerCase(name)] = {.asked = asked, .answering = asked, .failed = {}};
}

void ImportRecord::OnAnswered(const std::string& name, const OzrUrl& answering) {
    imports_[LowerCase(name)].answering = answering;
}

void ImportRecord::OnFailed(const std::string& name) {
    Import& import = imports_[LowerCase(name)];
    std::string error = context_.Errors().GetErrorText();
    if (error != error_) failed_ = import.asked;
    error_ = std::move(error);
    import.failed = failed_;
}

void ImportRecord::OnKnown(const std::string& name, const OzrUrl& asked) {
    const auto found = imports_.find(LowerCase(name));
    if (found == imports_.end()) return; // a script has made it in passing
    const Import& import = found->second;
    if (!IsSameFile(asked, import.asked) && !IsSameFile(asked, import.answering)) {
        const auto [loaded, skipped] = FromSharedFolder(import.asked, asked);
        notices_.Tell(LoadNotices::OtherFileLoaded, {name, loaded, skipped});
    }
    if (import.failed)
        notices_.Tell(LoadNotices::LoadedInPart,
                      {name, FromSharedFolder(*import.failed, import.asked).first});
}

void ImportRecord::Clear() {
    imports_.clear();
    error_.clear();
}
