#include "engine/text/text_encoding.h"

#include "engine/text/encoding_names.h"
#include "engine/text/text_conversion.h"
#include "platform/base/text/ascii_run.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

bool Decodes(std::string_view bytes, TextEncoding encoding) {
    return !DecodeText(bytes, encoding).firstLoss;
}

// Most Japanese texts in another encoding soon have some that EUC-JP lacks.
bool HasBytesOfEuc(std::string_view bytes) {
    return std::ranges::all_of(bytes, [](unsigned char byte) {
        return byte < 0x80 || byte == 0x8E || byte == 0x8F || (byte > 0xA0 && byte < 0xFF);
    });
}

// Half-width katakana could be EUC-JP, too. Nobody writes their comma, with which hiragana begin there.
bool MayBeKana(std::string_view bytes) {
    constexpr unsigned char comma = 0xA4, last = 0xDF;
    return std::ranges::none_of(bytes, [](unsigned char byte) { return byte == comma || byte > last; });
}

// Without a mark: lines of letters and kanji.
bool IsUtf16(std::string_view bytes) {
    bool hasLineEnd = false;
    for (size_t at = 0; at + 1 < bytes.size(); at += 2) {
        const auto low = static_cast<unsigned char>(bytes[at]),
                   high = static_cast<unsigned char>(bytes[at + 1]);
        if ((low == 0 && high == 0) || (high >= 0xA0 && high <= 0xF7)) return false;
        hasLineEnd |= high == 0 && (low == '\r' || low == '\n');
    }
    return hasLineEnd && bytes.size() % 2 == 0;
}

// A rare kanji with a letter behind it is two kanji in code page 932. Where there is nothing else beyond
// ASCII, these are meant: 莉子, not 从q.
bool HoldsNarrowNames(std::string_view utf8) {
    constexpr std::string_view firstKanji = "\u3400",
                               lastFrequent = "\x98\x72"; // the latter in code page 932
    size_t at = plat::AsciiRun(utf8, 0);
    bool isName = at < utf8.size();
    for (; isName && at < utf8.size(); at += plat::AsciiRun(utf8, at)) {
        const std::string_view both = utf8.substr(at, firstKanji.size() + 1);
        const std::u16string name = plat::FromNarrow(both);
        const auto narrow = plat::ToNarrowExact(plat::WideFromUtf8(both.substr(0, firstKanji.size())));
        isName = both > firstKanji && (both.back() & 0x80) == 0 && name.size() == 2 &&
                 name.find(u'\uFFFD') == name.npos && (!narrow || *narrow > lastFrequent);
        at += both.size();
    }
    return isName;
}

// What a script's "#encoding" line names.
TextEncoding EncodingInHeader(std::string_view script) {
    constexpr std::string_view directive = "#encoding";
    const auto skip = [&](size_t length) { script.remove_prefix(std::min(length, script.size())); };
    for (;;) {
        skip(script.find_first_not_of(" \t\r\n"));
        if (script.starts_with(directive)) break;
        if (script.starts_with("/*"))
            skip(std::min(script.find("*/", 2), script.size()) + 2);
        else if (script.starts_with('#'))
            skip(script.find_first_of("\r\n"));
        else
            return encodingPlain;
    }
    skip(script.find_first_not_of(" \t\"", directive.size()));
    return EncodingOfName(script.substr(0, script.find('"')));
}

} // namespace

bool NamesLatin1(std::string_view script) {
    return EncodingInHeader(script) == encodingLatin1;
}

bool IsUtf8Text(std::string_view bytes) {
    return plat::IsValidUtf8(bytes) && !HoldsNarrowNames(bytes);
}

// The highest byte tells: half-width katakana soon have one between those that begin é and Japanese.
bool IsRatherUtf8(std::string_view bytes) {
    constexpr unsigned char accented = 0xC3, japanese = 0xE0;
    if (!IsUtf8Text(bytes)) return false;
    unsigned char highest = 0;
    for (const unsigned char byte : bytes) highest = std::max(highest, byte);
    return highest == accented || highest >= japanese;
}

TextEncoding DetectTextEncoding(std::string_view bytes) {
    if (const TextEncoding marked = EncodingOfMark(bytes)) return marked;
    if (bytes.find('\0') != bytes.npos) return IsUtf16(bytes) ? encodingUtf16 : encodingBinary;
    if (bytes.find("\x1B$") != bytes.npos && Decodes(bytes, encodingJis)) return encodingJis;
    if (plat::AsciiRun(bytes, 0) == bytes.size()) return encodingPlain;
    if (IsUtf8Text(bytes)) return encodingUtf8;
    const TextEncoding named = EncodingInHeader(bytes);
    if (named == encodingLatin1) return named;
    const bool mayBeEuc = HasBytesOfEuc(bytes) && (named == encodingEuc || !MayBeKana(bytes));
    if (mayBeEuc && Decodes(bytes, encodingEuc)) return encodingEuc;
    return Decodes(bytes, encodingSjis) ? encodingSjis : encodingBinary;
}
