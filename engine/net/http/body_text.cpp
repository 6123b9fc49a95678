#include "engine/net/http/body_text.h"

#include "engine/text/ignore_case.h"
#include "engine/text/text_encoding.h"
#include "platform/base/text/codepage.h"

namespace {

constexpr int narrow = 932, latin1 = 28591, utf8 = 65001, utf16 = 1200, utf16BigEndian = 1201;

struct CharsetRow {
    std::string_view name;
    int codePage;
};
constexpr CharsetRow charsets[] = {
    {"utf-8", utf8},        {"utf8", utf8},       {"shift_jis", narrow},        {"shift-jis", narrow},
    {"x-sjis", narrow},     {"sjis", narrow},     {"windows-31j", narrow},      {"cp932", narrow},
    {"ms932", narrow},      {"euc-jp", 20932},    {"x-euc-jp", 20932},          {"iso-2022-jp", 50220},
    {"utf-16", utf16},      {"utf-16le", utf16},  {"utf-16be", utf16BigEndian}, {"iso-8859-1", latin1},
    {"windows-1252", 1252}, {"us-ascii", narrow}, {"shiftjis", narrow},         {"unicode", utf16},
};

struct Mark {
    std::string_view bytes;
    int codePage;
};
constexpr Mark marks[] = {{"\xEF\xBB\xBF", utf8}, {"\xFF\xFE", utf16}, {"\xFE\xFF", utf16BigEndian}};

int CodePageOf(std::string_view charset) {
    for (const CharsetRow& row : charsets)
        if (EqualsIgnoreCase(row.name, charset)) return row.codePage;
    return 0;
}

// Servers name these two for all their files, and no text in them begins with a mark. "UTF-16" may be either.
bool GivesWayToMark(int codePage) {
    return codePage == 0 || codePage == narrow || codePage == latin1 || codePage == utf16;
}

} // namespace

std::string TextOfBody(std::string_view body, std::string_view charset) {
    int codePage = CodePageOf(charset);
    for (const Mark& mark : marks) {
        if (!body.starts_with(mark.bytes) || (codePage != mark.codePage && !GivesWayToMark(codePage)))
            continue;
        codePage = mark.codePage;
        body.remove_prefix(mark.bytes.size());
        break;
    }
    if (codePage == 0) codePage = IsUtf8Text(body) ? utf8 : narrow;
    if (codePage == narrow) return std::string(body);
    const auto wide = plat::FromCodePage(body, codePage);
    return wide ? plat::ToNarrow(*wide) : std::string(body);
}
