#include "engine/net/loader/ozr_request.h"

#include "engine/text/ignore_case.h"
#include "engine/text/narrow_find.h"

#include <algorithm>

namespace {

std::string_view WithoutBlanks(std::string_view text) {
    const size_t start = std::min(text.find_first_not_of(" \t"), text.size());
    return text.substr(start, text.find_last_not_of(" \t") + 1 - start);
}

} // namespace

std::string LoadedFile::GetContentTypeCharset() const {
    constexpr std::string_view name = "charset=";
    std::string charset;
    for (std::string_view left = contentType; !left.empty();) {
        const size_t end = FindAnyOf(left, ";");
        std::string_view part = WithoutBlanks(left.substr(0, end));
        left.remove_prefix(std::min(end + 1, left.size()));
        if (!EqualsIgnoreCaseN(part, name, name.size())) continue;
        part = WithoutBlanks(part.substr(name.size()));
        if (part.size() > 1 && part.front() == '"' && part.back() == '"')
            part = part.substr(1, part.size() - 2);
        charset = part;
    }
    return charset;
}
