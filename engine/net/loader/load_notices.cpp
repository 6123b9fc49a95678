#include "engine/net/loader/load_notices.h"

#include "engine/net/url/ozr_url.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/files/file_names.h"

void LoadNotices::Tell(Code code, MessageArguments arguments) {
    constexpr int warningColour = 15;
    if (code == BrokenTexts || code == NoSuchText || code == NoTextsCame) lacksTexts_ = true;
    const std::string line = context_.Messages().Format("OZR", code, arguments);
    {
        const std::lock_guard guard(lock_);
        if (!told_.insert(line).second) return;
    }
    context_.DebugOutput(warningColour, line + "\n");
    if (output) output(line);
}

void LoadNotices::Clear() {
    const std::lock_guard guard(lock_);
    told_.clear();
    lacksTexts_ = false;
}

std::string ShownAddress(const OzrUrl& url) {
    return url.GetScheme() == UrlScheme::File ? plat::NarrowName(plat::DiskName(url.GetLocalPath()))
                                              : url.ToString();
}
