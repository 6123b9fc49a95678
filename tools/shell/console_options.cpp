#include "tools/shell/console_options.h"

#include "engine/core/classes/api_range.h"

#include <charconv>
#include <cmath>
#include <string_view>

const char usageText[] =
    "usage: ozrshell [switches] FILE|URL\n"
    "  --api WORD            target API word, decimal or 0x...; 0: every class and keyword\n"
    "  --edition run|design  run when absent\n"
    "  --locale FILE         the system.xml of a language, with its messages beside it; the user's when "
    "absent\n"
    "  --work DIR            work folder; a private temporary one when absent\n"
    "  --time-limit SECONDS  none when absent\n"
    "  --dump                print the code of the script instead of running it\n"
    "SYS, GetUUID, SetPalette, syncObject and the bookmarks need yoxbrowser.\n";

namespace {

template <class Number, class... Base>
bool Read(std::string_view word, Number& number, Base... base) {
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number, base...);
    return error == std::errc() && end == word.data() + word.size();
}

bool ReadApiWord(std::string_view word, uint16_t& apiWord) {
    const bool isHexadecimal = word.starts_with("0x") || word.starts_with("0X");
    return Read(isHexadecimal ? word.substr(2) : word, apiWord, isHexadecimal ? 16 : 10) &&
           ApiRange().Holds(apiWord); // no target has the others, nor any class
}

bool ReadEdition(std::string_view word, Edition& edition) {
    edition = word == "design" ? Edition::Design : Edition::Run;
    return word == "run" || word == "design";
}

bool ReadTimeLimit(std::string_view word, std::chrono::milliseconds& limit) {
    constexpr double longest = 1e9;
    double seconds = 0;
    if (!Read(word, seconds) || !(seconds > 0 && seconds < longest)) return false;
    limit = std::chrono::milliseconds(static_cast<int64_t>(std::ceil(seconds * 1000)));
    return true;
}

bool ReadText(std::string_view word, std::string& text) {
    text = word;
    return !word.empty();
}

bool ReadSwitch(std::string_view name, std::string_view value, ConsoleOptions& options) {
    if (name == "--api") return ReadApiWord(value, options.apiWord);
    if (name == "--edition") return ReadEdition(value, options.edition);
    if (name == "--locale") return ReadText(value, options.localeFile);
    if (name == "--work") return ReadText(value, options.workFolder);
    return name == "--time-limit" && ReadTimeLimit(value, options.timeLimit);
}

} // namespace

std::optional<ConsoleOptions> ReadOptions(int count, char** words) {
    ConsoleOptions options;
    for (int i = 1; i < count; i++) {
        const std::string_view word = words[i];
        if (word == "--dump") {
            options.dumps = true;
        } else if (word.starts_with("--")) {
            if (++i == count || !ReadSwitch(word, words[i], options)) return {};
        } else if (options.script.empty() && !word.empty()) {
            options.script = word;
        } else {
            return {};
        }
    }
    return options.script.empty() ? std::nullopt : std::optional(options);
}
