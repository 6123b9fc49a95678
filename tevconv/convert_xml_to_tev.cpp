// The library's one export.
#include "platform/base/files/file_names.h"
#include "platform/base/files/files.h"
#include "tevconv/tev_script.h"

#include <dlfcn.h>

#include <filesystem>

// Writes the access log, an XML text, as a Tev script. False when the log is no XML, a template is missing or
// the file cannot be written; a file that was there before then stays as it was. The path is narrow text.
extern "C" __attribute__((visibility("default"))) bool ConvertXMLToTev(const char* httplog, const char* path);

namespace {

std::filesystem::path FindModuleFolder() {
    Dl_info module;
    if (!dladdr(reinterpret_cast<const void*>(&ConvertXMLToTev), &module)) return {};
    return std::filesystem::absolute(module.dli_fname).parent_path();
}

// Found while the library is loaded: its name may count from a working folder that changes later.
const std::filesystem::path moduleFolder = FindModuleFolder();

// Line ends become LF.
std::optional<std::string> ReadText(const char* name) {
    std::optional<std::string> text = plat::ReadFile(moduleFolder / name);
    if (!text) return text;
    for (size_t at = 0; (at = text->find("\r\n", at)) != std::string::npos; ++at) text->erase(at, 1);
    return text;
}

std::string WithDosLineEnds(const std::string& text) {
    std::string converted;
    for (char c : text) {
        if (c == '\n') converted += '\r';
        converted += c;
    }
    return converted;
}

} // namespace

bool ConvertXMLToTev(const char* httplog, const char* path) try {
    const std::optional<std::string> header = ReadText("tevHeader.txt");
    const std::optional<std::string> page = ReadText("pageTemplate.txt");
    if (!header || !page) return false;
    const std::optional<std::string> script = MakeTevScript(httplog, {*header, *page});
    return script && !plat::WriteFile(plat::DiskName(path), WithDosLineEnds(*script));
} catch (...) {
    return false; // callers may be written in any language
}
