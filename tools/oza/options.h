// The archiver's command line.
#pragma once

#include <optional>
#include <string>
#include <vector>

struct Options {
    std::string folder;
    std::string keyword;                        // -k
    std::string output;                         // -o
    std::vector<std::string> ignoredExtensions; // -i, each with its dot
    bool weakKey = false;                       // -s
    bool blowfish = false;                      // -b
    bool takesAllFolders = false;               // -n
    bool cutsComments = false;                  // -c
    bool exports = false;                       // -e
    bool verbose = false;                       // -v
};

// No value when the arguments are wrong.
std::optional<Options> ParseOptions(const std::vector<std::string>& arguments);
