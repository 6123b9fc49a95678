#include "tools/oza/options.h"

#include <algorithm>
#include <string_view>

namespace {

struct Reading {
    Options options;
    std::string ignored;
};

struct ValueRow {
    std::string_view name;
    std::string& (*target)(Reading&);
};

constexpr ValueRow valueRows[] = {
    {"-k", [](Reading& reading) -> std::string& { return reading.options.keyword; }},
    {"-o", [](Reading& reading) -> std::string& { return reading.options.output; }},
    {"-i", [](Reading& reading) -> std::string& { return reading.ignored; }},
};

struct FlagRow {
    std::string_view name;
    bool Options::* flag;
};

constexpr FlagRow flagRows[] = {
    {"-s", &Options::weakKey},      {"-b", &Options::blowfish}, {"-n", &Options::takesAllFolders},
    {"-c", &Options::cutsComments}, {"-e", &Options::exports},  {"-v", &Options::verbose},
};

std::vector<std::string> Extensions(std::string_view list) {
    std::vector<std::string> extensions;
    while (!list.empty()) {
        const std::string_view piece = list.substr(0, list.find(','));
        if (!piece.empty()) extensions.push_back("." + std::string(piece));
        list.remove_prefix(std::min(piece.size() + 1, list.size()));
    }
    return extensions;
}

bool SetFlag(Options& options, std::string_view name) {
    for (const FlagRow& row : flagRows) {
        if (row.name != name) continue;
        options.*row.flag = true;
        return true;
    }
    return false;
}

} // namespace

std::optional<Options> ParseOptions(const std::vector<std::string>& arguments) {
    Reading reading;
    std::string* waiting = nullptr;
    for (const std::string& argument : arguments) {
        if (waiting) {
            *waiting = argument;
            waiting = nullptr;
            continue;
        }
        for (const ValueRow& row : valueRows)
            if (row.name == argument) waiting = &row.target(reading);
        if (waiting) {
            if (!waiting->empty()) return {};
        } else if (argument.starts_with('-')) {
            if (!SetFlag(reading.options, argument)) return {};
        } else {
            if (!reading.options.folder.empty()) return {};
            reading.options.folder = argument;
        }
    }
    Options& options = reading.options;
    if (options.folder.empty() || waiting || (options.exports && options.output.empty())) return {};
    options.ignoredExtensions = Extensions(reading.ignored);
    return options;
}
