#include "engine/text/text_encoding.h"

#include "engine/text/ignore_case.h"
#include "engine/text/text_conversion.h"
#include "platform/base/text/ascii_run.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

bool Decodes(std::string_view bytes, TextEncoding encoding) {
    return !DecodeText(bytes, encoding).firstLoss;
}

// UTF-8 has three bytes for a character from here on, and Shift_JIS no half-width katakana.
bool IsHigh(unsigned char byte) {
    return byte >= 0xE0;
}

// Most Japanese texts in another encoding soon have some that EUC-JP lacks.
bool HasBytesOfEuc(std::string_view bytes) {
    return std::ranges::all_of(bytes, [](unsigned char byte) {
        return byte < 0x80 || byte == 0x8E || byte == 0x8F || (byte > 0xA0 && byte < 0xFF);
    });
}

// Half-width katakana have none, either. But nobody writes their comma, with which hiragana begin in EUC-JP.
bool IsKana(std::string_view bytes) {
    constexpr char comma = '\xA4';
    return std::ranges::none_of(bytes, [](char byte) { return byte == comma || IsHigh(byte); });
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

// A rare kanji and a letter, alone, are two kanji in code page 932: whoever writes 莉子 does not mean 从q.
bool IsNarrowName(std::string_view utf8) {
    constexpr std::string_view firstKanji = "\u3400",
                               lastFrequent = "\x98\x72"; // the latter in code page 932
    const size_t kanji = plat::AsciiRun(utf8, 0), letter = kanji + firstKanji.size();
    if (letter >= utf8.size() || letter + plat::AsciiRun(utf8, letter) != utf8.size() ||
        plat::CharLength(utf8, letter - 1) == 1 || utf8.substr(kanji) < firstKanji)
        return false;
    const auto narrow = plat::ToNarrowExact(plat::WideFromUtf8(utf8.substr(kanji, firstKanji.size())));
    return !narrow || *narrow > lastFrequent;
}

bool HeaderNames(std::string_view name, std::string_view script) {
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
            return false;
    }
    skip(script.find_first_not_of(" \t", directive.size()));
    return std::ranges::equal(script.substr(0, name.size()), name, {}, ToLowerAscii);
}

} // namespace

bool NamesLatin1(std::string_view script) {
    return HeaderNames("\"iso-8859-1\"", script);
}

bool IsUtf8Text(std::string_view bytes) {
    return plat::IsValidUtf8(bytes) && !IsNarrowName(bytes);
}

bool IsJapaneseUtf8(std::string_view bytes) {
    return std::ranges::any_of(bytes, IsHigh) && IsUtf8Text(bytes);
}

TextEncoding DetectTextEncoding(std::string_view bytes) {
    if (bytes.starts_with("\xEF\xBB\xBF")) return encodingUtf8;
    if (bytes.starts_with("\xFF\xFE")) return encodingUtf16;
    if (bytes.starts_with("\xFE\xFF")) return encodingBinary;
    if (bytes.find('\0') != bytes.npos) return IsUtf16(bytes) ? encodingUtf16 : encodingBinary;
    if (bytes.find("\x1B$") != bytes.npos && Decodes(bytes, encodingJis)) return encodingJis;
    if (plat::AsciiRun(bytes, 0) == bytes.size()) return encodingPlain;
    if (IsUtf8Text(bytes)) return encodingUtf8;
    if (NamesLatin1(bytes)) return encodingLatin1;
    const bool mayBeEuc = HasBytesOfEuc(bytes) && (!IsKana(bytes) || HeaderNames("\"euc-jp\"", bytes));
    if (mayBeEuc && Decodes(bytes, encodingEuc)) return encodingEuc;
    return Decodes(bytes, encodingSjis) ? encodingSjis : encodingBinary;
}
