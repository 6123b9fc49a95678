// What a generator of documentation is asked, so that it writes the comment of a definition.
#pragma once

#include <optional>
#include <string>
#include <string_view>

class IScriptFile;

struct DocCommentRequest {
    std::string xml;
    size_t position; // where the definition begins
};

// No value outside every definition.
std::optional<DocCommentRequest> RequestDocComment(const IScriptFile& file, std::string_view text,
                                                   size_t caret);
