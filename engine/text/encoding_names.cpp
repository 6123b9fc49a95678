#include "engine/text/encoding_names.h"

#include "engine/text/ignore_case.h"

namespace {

struct EncodingName {
    std::string_view name;
    TextEncoding encoding;
};
constexpr EncodingName encodingNames[] = {
    {"utf-8", encodingUtf8},        {"shift_jis", encodingSjis},      {"euc-jp", encodingEuc},
    {"utf8", encodingUtf8},         {"shift-jis", encodingSjis},      {"x-euc-jp", encodingEuc},
    {"utf-16", encodingUtf16},      {"shiftjis", encodingSjis},       {"eucjp", encodingEuc},
    {"utf-16le", encodingUtf16},    {"sjis", encodingSjis},           {"iso-2022-jp", encodingJis},
    {"unicode", encodingUtf16},     {"x-sjis", encodingSjis},         {"iso2022jp", encodingJis},
    {"iso-8859-1", encodingLatin1}, {"windows-31j", encodingSjis},    {"jis", encodingJis},
    {"us-ascii", encodingSjis},     {"windows-1252", encodingLatin1}, {"us", encodingSjis},
    {"cp932", encodingSjis},        {"utf-16be", encodingBinary},     {"x-euc-jp-linux", encodingEuc},
    {"ms932", encodingSjis},
};

} // namespace

TextEncoding EncodingOfMark(std::string_view bytes) {
    if (bytes.starts_with("\xEF\xBB\xBF")) return encodingUtf8;
    if (bytes.starts_with("\xFF\xFE")) return encodingUtf16;
    return bytes.starts_with("\xFE\xFF") ? encodingBinary : encodingPlain;
}

TextEncoding EncodingOfName(std::string_view name) {
    for (const EncodingName& each : encodingNames)
        if (EqualsIgnoreCase(each.name, name)) return each.encoding;
    return encodingPlain;
}
