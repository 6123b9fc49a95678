#include "platform/base/text/codepage.h"

#include <iconv.h>

#include <cerrno>
#include <map>

namespace plat {
namespace {

constexpr int narrowPage = 932;
constexpr int systemPage = 0; // callers mean the engine's own
constexpr int utf8Page = 65001;

std::string IconvName(int codePage) {
    static const std::map<int, const char*> names = {
        {1200, "UTF-16LE"},    {1201, "UTF-16BE"},     {20127, "ASCII"},     {20932, "EUC-JP-MS"},
        {28591, "ISO-8859-1"}, {50220, "ISO-2022-JP"}, {51932, "EUC-JP-MS"},
    };
    auto found = names.find(codePage);
    return found == names.end() ? "CP" + std::to_string(codePage) : found->second;
}

class Converter {
public:
    Converter(const std::string& to, const std::string& from)
        : handle_(iconv_open(to.c_str(), from.c_str())) {}
    ~Converter() {
        if (IsOpen()) iconv_close(handle_);
    }
    Converter(const Converter&) = delete;
    Converter& operator=(const Converter&) = delete;

    bool IsOpen() const { return handle_ != iconv_t(-1); }

    // Converts up to the end or to a place that cannot be converted, and gives that place.
    size_t Run(std::string_view bytes, std::string& out) {
        char* in = const_cast<char*>(bytes.data());
        size_t left = bytes.size();
        while (left > 0 && Step(&in, &left, out) && errno == E2BIG) {
        }
        return bytes.size() - left;
    }

    // Stateful code pages close with a sequence back to their first state.
    void Finish(std::string& out) { Step(nullptr, nullptr, out); }

private:
    bool Step(char** in, size_t* left, std::string& out) {
        char buffer[4096];
        char* end = buffer;
        size_t room = sizeof buffer;
        bool failed = iconv(handle_, in, left, &end, &room) == static_cast<size_t>(-1);
        out.append(buffer, end);
        return failed;
    }

    iconv_t handle_;
};

std::u16string WideOf(const std::string& bytes) {
    std::u16string wide(bytes.size() / sizeof(char16_t), u'\0');
    bytes.copy(reinterpret_cast<char*>(wide.data()), wide.size() * sizeof(char16_t));
    return wide;
}

} // namespace

std::optional<std::u16string> FromCodePage(std::string_view bytes, int codePage) {
    if (codePage == narrowPage || codePage == systemPage) return FromNarrow(bytes);
    if (codePage == utf8Page) return WideFromUtf8(bytes);
    Converter converter("UTF-16LE", IconvName(codePage));
    if (!converter.IsOpen()) return std::nullopt;
    std::string out;
    for (size_t at = converter.Run(bytes, out); at < bytes.size();
         at += converter.Run(bytes.substr(at), out)) {
        out += "\xFD\xFF"; // U+FFFD for the one byte
        ++at;
    }
    converter.Finish(out);
    return WideOf(out);
}

std::string ToCodePage(std::u16string_view wide, int codePage) {
    Converter converter(IconvName(codePage), "UTF-16LE");
    const std::string_view bytes(reinterpret_cast<const char*>(wide.data()), wide.size() * sizeof(char16_t));
    std::string out;
    for (size_t at = converter.Run(bytes, out); at < bytes.size();
         at += converter.Run(bytes.substr(at), out)) {
        out += '?';
        at += sizeof(char16_t);
    }
    converter.Finish(out);
    return out;
}

} // namespace plat
