#include "device/program/start_options.h"

#include "engine/text/ignore_case.h"
#include "platform/base/text/number_text.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <set>

namespace {

struct Switch {
    std::string_view name;
    size_t compared; // so many first letters, in any case; 0: the whole word
    bool takesValue;
    void (*apply)(StartOptions& options, char* value);
};

template <auto field>
void SetText(StartOptions& options, char* value) {
    options.testRun.*field = value;
}

template <auto field>
void SetNumber(StartOptions& options, char* value) {
    options.testRun.*field = plat::ParseInt(value);
}

template <auto field>
void SetOfDevice(StartOptions& options, char* value) {
    options.testRun.device.*field = value ? plat::ParseInt(value) : 1;
}

template <auto size, auto side>
void SetSide(StartOptions& options, char* value) {
    constexpr int longest = 8192;
    options.testRun.device.*size.*side = std::clamp(plat::ParseInt(value), 0, longest);
}

void Ignore(StartOptions&, char*) {}

constexpr Switch switches[] = {
    {"proxy", 5, true,
     [](StartOptions& options, char* value) {
         options.proxy = value;
         if (const char* host = std::strrchr(value, '@')) std::fill(value, const_cast<char*>(host), '*');
     }},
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
    {"-version", 0, false, [](StartOptions& options, char*) { options.tellsVersion = true; }},
    {"-help", 0, false, [](StartOptions& options, char*) { options.tellsUsage = true; }},

    // For test runs.
    {"designer", 0, true, SetText<&TestRunOptions::designerVersion>},
    {"debugId", 0, true, SetText<&TestRunOptions::linkId>},
    {"debugTemp", 0, true, SetText<&TestRunOptions::tempFolder>},
    {"debugHost", 0, true, SetText<&TestRunOptions::host>},
    {"debugWnd", 0, true, Ignore},
    {"http11", 0, false, Ignore},
    {"debugEventLog", 0, false, [](StartOptions& options, char*) { options.testRun.logsEvents = true; }},
    {"ofStranger", 0, true, SetText<&TestRunOptions::stranger>},
    {"I", 0, true, [](StartOptions& options, char* value) { options.testRun.imports.emplace_back(value); }},
    {"profile", 0, true, SetNumber<&TestRunOptions::profile>},
    {"stack", 0, true, SetNumber<&TestRunOptions::stack>},
    {"seclevel", 0, true, SetNumber<&TestRunOptions::securityLevel>},
    {"product", 0, true, SetText<&TestRunOptions::product>},
    {"compatible", 0, true, SetText<&TestRunOptions::compatible>},
    {"stdfont", 0, true, SetText<&TestRunOptions::standardFont>},
    {"fixedfont", 0, true, SetText<&TestRunOptions::fixedFont>},
    {"vwidth", 0, true, SetSide<&DeviceProfile::portrait, &plat::SIZE::cx>},
    {"vheight", 0, true, SetSide<&DeviceProfile::portrait, &plat::SIZE::cy>},
    {"hwidth", 0, true, SetSide<&DeviceProfile::landscape, &plat::SIZE::cx>},
    {"hheight", 0, true, SetSide<&DeviceProfile::landscape, &plat::SIZE::cy>},
    {"barheight", 0, true, SetOfDevice<&DeviceProfile::barHeight>},
    {"showmenu", 0, true, SetOfDevice<&DeviceProfile::shownBars>},
    {"ostype", 0, true, SetOfDevice<&DeviceProfile::system>},
    {"dirchange", 0, false, SetOfDevice<&DeviceProfile::turns>},
    {"horizontal", 0, false, SetOfDevice<&DeviceProfile::startsInLandscape>},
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
            std::fprintf(stderr, "yoxbrowser: unknown switch %s (see --help)\n", word);
        } else if (found->takesValue) {
            waiting.insert(found);
        } else {
            found->apply(options, nullptr);
        }
    }
    options.apiWord = options.testRun.ApiWord().value_or(options.apiWord);
    return options;
}

std::string UsageText() {
    return R"(yoxbrowser [switches] [FILE | URL]
Shows the forms of an application: a script (menu.ozr), an archive (shop.oza) or a server's address.

  -force               a yoxbrowser that runs already opens it
  -proxy HOST:PORT     the proxy; "*" for none
  -scaling FACTORS     "auto", or factors such as h1.5,v1.5,f1.5
  -usemouse            pointer and right button work, whatever the machine's settings say
  -fontquality 3       fonts without smoothing
  -coreDump 0          writes no dump when an application ends by an error
  -product NAME        the target that the application was made for (YBQ, YBVS, YBMW)
  -compatible VERSION  ... and its version, such as 1.2.4.0
  --version, --help    print a text and end
)";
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
