#include "device/program/start_options.h"

#include "engine/text/ignore_case.h"
#include "platform/base/number_text.h"

namespace {

struct Switch {
    std::string_view name;
    size_t compared; // so many first letters, in any case; 0: the whole word
    bool takesValue;
    void (*apply)(StartOptions& options, char* value);
};

constexpr Switch switches[] = {
    {"proxy", 5, true, [](StartOptions& options, char* value) { options.proxy = value; }},
    {"user", 4, true, [](StartOptions&, char* value) { std::memset(value, '*', std::strlen(value)); }},
    {"usemouse", 7, false, [](StartOptions& options, char*) { options.usesMouse = true; }},
    {"fontquality", 11, true,
     [](StartOptions& options, char* value) {
         if (const int quality = plat::ParseInt(value); quality >= 0) options.fontQuality = quality;
     }},
    {"scaling", 7, true, [](StartOptions& options, char* value) { options.scaling = value; }},
    {"coreDump", 8, true,
     [](StartOptions& options, char* value) { options.coreDump = plat::ParseInt(value); }},
    {"force", 5, false, [](StartOptions& options, char*) { options.forces = true; }},
};

const Switch* FindSwitch(std::string_view word) {
    for (const Switch& each : switches)
        if (each.compared ? EqualsIgnoreCaseN(word, each.name, each.compared)
                          : EqualsIgnoreCase(word, each.name))
            return &each;
    return nullptr;
}

} // namespace

// A switch takes the next word that is none itself; when several wait, in the order of the table.
StartOptions ParseCommandLine(std::span<char*> words) {
    StartOptions options;
    std::set<const Switch*> waiting;
    for (char* word : words) {
        if (*word != '-') {
            if (waiting.empty())
                options.url = AbsoluteTarget(word);
            else
                waiting.extract(waiting.begin()).value()->apply(options, word);
        } else if (const Switch* found = FindSwitch(word + 1); !found) {
            std::fprintf(stderr, "yoxbrowser: unknown switch %s\n", word);
        } else if (found->takesValue) {
            waiting.insert(found);
        } else {
            found->apply(options, nullptr);
        }
    }
    return options;
}

bool IsUrl(std::string_view text) {
    return EqualsIgnoreCaseN(text, "http:", 5) || EqualsIgnoreCaseN(text, "https:", 6) ||
           EqualsIgnoreCaseN(text, "file://", 7);
}

std::string AbsoluteTarget(std::string_view text) {
    constexpr std::string_view file = "file:";
    if (text.empty() || IsUrl(text)) return std::string(text);
    if (EqualsIgnoreCaseN(text, file, file.size())) text.remove_prefix(file.size());
    std::error_code error;
    return std::filesystem::absolute(text, error).string();
}
