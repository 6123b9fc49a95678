// Which programs the user's desktop opens documents, folders and links with.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace plat {

// How to start a program so that it opens documents.
struct Opener {
    std::string program; // with its folder
    std::vector<std::string> arguments;
    size_t documentPlace = 0; // among the arguments

    std::vector<std::string> ArgumentsFor(const std::vector<std::string>& documents) const;
};

// By a file name's ending, without the point ("txt"), or by a kind of content such as "inode/directory" or
// "x-scheme-handler/https". No value when no program is known that works without a terminal.
std::optional<Opener> FindOpenerOfEnding(std::string_view ending);
std::optional<Opener> FindOpenerOfType(std::string_view contentType);

// Blanks separate the words, double quotes hold them together, \" is a quote.
std::vector<std::string> SplitCommandLine(std::string_view text);

} // namespace plat
