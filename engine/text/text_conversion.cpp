#include "engine/text/text_conversion.h"

#include "engine/text/euc_triples.h"
#include "engine/text/ignore_case.h"
#include "engine/text/japanese_codes.h"
#include "engine/text/odd_characters.h"
#include "platform/base/text/ascii_run.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <cstring>
#include <numeric>

namespace {

constexpr std::string_view utf8Mark = "\xEF\xBB\xBF", utf16Mark = "\xFF\xFE", replacement = "\xEF\xBF\xBD";
constexpr std::string_view toAscii = "\x1B(B", toJisX0212 = "\x1B$(D"; // in JIS

// Input methods type these for characters that code page 932 maps to look-alikes.
constexpr std::u32string_view lookAlikes = U"\u301C\u2212\u2016\u00A2\u00A3\u00AC\u2014";

using Offset = std::optional<size_t>;

bool IsAscii(std::string_view bytes) {
    return plat::AsciiRun(bytes, 0) == bytes.size();
}

Offset Earlier(Offset a, Offset b) {
    return a && b ? std::min(a, b) : a ? a : b;
}

template <class Text>
Offset FirstDifference(const Text& a, const Text& b) {
    if (a == b) return std::nullopt;
    return static_cast<size_t>(std::ranges::mismatch(a, b).in1 - a.begin());
}

// Where the character that holds a narrow byte begins in the UTF-8 of the same text.
size_t Utf8OffsetOf(std::string_view narrow, size_t offset, std::string_view utf8) {
    size_t place = 0;
    for (size_t at = 0; at < narrow.size() && place < utf8.size();
         place += plat::Utf8At(utf8, place).length) {
        at += plat::CharLength(narrow, at);
        if (at > offset) break;
    }
    return place;
}

ConvertedText DecodeNarrow(std::string_view narrow, Offset lostAt = {}) {
    ConvertedText decoded{plat::Utf8FromNarrow(narrow)};
    if (const size_t at = decoded.text.find(replacement); at != std::string::npos) decoded.firstLoss = at;
    if (lostAt) decoded.firstLoss = Earlier(decoded.firstLoss, Utf8OffsetOf(narrow, *lostAt, decoded.text));
    return decoded;
}

void Append(ConvertedText& text, const ConvertedText& part, size_t place) {
    if (part.firstLoss && !text.firstLoss) text.firstLoss = place + *part.firstLoss;
    text.text += part.text;
}

ConvertedText DecodeEucPairs(std::string_view bytes) {
    const std::string narrow = EucToSjis(bytes);
    Offset lostAt = FirstDifference<std::string_view>(bytes, SjisToEuc(narrow));
    if (lostAt) lostAt = EucToSjis(bytes.substr(0, *lostAt)).size();
    return DecodeNarrow(narrow, lostAt);
}

// What has three bytes goes past the narrow text.
ConvertedText DecodeEuc(std::string_view bytes) {
    ConvertedText decoded{};
    size_t begin = 0;
    for (size_t at = bytes.find('\x8F'); at != bytes.npos; at = bytes.find('\x8F', at + 1)) {
        const char16_t character = CharacterOfEucTriple(bytes.substr(at));
        if (character == 0) continue;
        Append(decoded, DecodeEucPairs(bytes.substr(begin, at - begin)), decoded.text.size());
        decoded.text += plat::Utf8FromWide({&character, 1});
        begin = at + eucTripleLength;
    }
    Append(decoded, DecodeEucPairs(bytes.substr(begin)), decoded.text.size());
    return decoded;
}

ConvertedText DecodeJisPairs(std::string_view bytes) {
    const auto high = std::ranges::find_if(bytes, [](char byte) { return byte & 0x80; });
    const std::string narrow = JisToSjis(bytes);
    if (high == bytes.end()) return DecodeNarrow(narrow);
    return DecodeNarrow(narrow, JisToSjis({bytes.begin(), high}).size());
}

// Its characters go past the narrow text, too. One that this has as well would come back under another code.
ConvertedText DecodeJisX0212(std::string_view codes) {
    std::string euc;
    for (size_t at = 0; at < codes.size(); ++at)
        if (codes[at] > ' ' && at + 1 < codes.size())
            euc += {'\x8F', static_cast<char>(codes[at] | 0x80), static_cast<char>(codes[++at] | 0x80)};
        else
            euc += codes[at];
    ConvertedText decoded = DecodeEuc(euc);
    const std::u16string wide = plat::WideFromUtf8(decoded.text);
    const auto known = std::ranges::find_if(wide, [](char16_t unit) {
        return unit > 0x7F && plat::ToNarrowExact({&unit, 1});
    });
    if (known != wide.end())
        decoded.firstLoss = Earlier(decoded.firstLoss, plat::Utf8FromWide({wide.begin(), known}).size());
    if (codes.find('\n') != codes.npos) decoded.firstLoss = 0; // torn: the next line may be plain
    return decoded;
}

ConvertedText DecodeJis(std::string_view bytes) {
    ConvertedText decoded{};
    for (size_t rare = 0; (rare = bytes.find(toJisX0212)) != bytes.npos;) {
        Append(decoded, DecodeJisPairs(bytes.substr(0, rare)), decoded.text.size());
        bytes.remove_prefix(rare + toJisX0212.size());
        const std::string_view codes = bytes.substr(0, bytes.find('\x1B'));
        Append(decoded, DecodeJisX0212(codes), decoded.text.size());
        bytes.remove_prefix(codes.size());
    }
    Append(decoded, DecodeJisPairs(bytes), decoded.text.size());
    return decoded;
}

ConvertedText DecodeUtf16(std::string_view bytes) {
    if (bytes.starts_with(utf16Mark)) bytes.remove_prefix(utf16Mark.size());
    std::u16string wide(bytes.size() / 2, u'\0');
    if (!wide.empty()) std::memcpy(wide.data(), bytes.data(), wide.size() * 2);
    if (bytes.size() % 2) wide += char16_t(0xD800); // half a unit is as wrong as half a pair
    ConvertedText decoded{plat::Utf8FromWide(wide)};
    if (const Offset at = FirstDifference(wide, plat::WideFromUtf8(decoded.text)))
        decoded.firstLoss = plat::Utf8FromWide(wide.substr(0, *at)).size();
    return decoded;
}

// Most other Japanese texts have some that EUC-JP lacks.
bool HasBytesOfEuc(std::string_view bytes) {
    return std::ranges::all_of(bytes, [](unsigned char byte) {
        return byte < 0x80 || byte == 0x8E || byte == 0x8F || (byte > 0xA0 && byte < 0xFF);
    });
}

bool Decodes(std::string_view bytes, TextEncoding encoding) {
    return !DecodeText(bytes, encoding).firstLoss;
}

ConvertedText EncodeNarrow(std::string_view utf8) {
    ConvertedText encoded{plat::NarrowFromUtf8(utf8)};
    const std::u16string back = plat::FromNarrow(encoded.text); // one unit for each character
    for (size_t at = 0, index = 0; at < utf8.size() && index < back.size(); ++index) {
        const plat::Utf8Character character = plat::Utf8At(utf8, at);
        if (character.code != back[index] && lookAlikes.find(character.code) == lookAlikes.npos) {
            encoded.firstLoss = at;
            break;
        }
        at += character.length;
    }
    return encoded;
}

// The characters of the 256 bytes. Scripts that name ISO-8859-1 mean code page 1252; the five bytes for which
// that has nothing stay control characters.
const std::u16string& LatinCharacters() {
    static const std::u16string characters = [] {
        std::string bytes(256, '\0');
        std::iota(bytes.begin(), bytes.end(), '\0');
        std::u16string wide = plat::FromCodePage(bytes, 1252).value_or(std::u16string(256, 0xFFFD));
        for (size_t byte = 0; byte < wide.size(); ++byte)
            if (wide[byte] == 0xFFFD) wide[byte] = static_cast<char16_t>(byte);
        return wide;
    }();
    return characters;
}

ConvertedText DecodeLatin1(std::string_view bytes) {
    std::u16string wide;
    for (const unsigned char byte : bytes) wide += LatinCharacters()[byte];
    return {plat::Utf8FromWide(wide)};
}

ConvertedText EncodeLatin1(std::string_view utf8) {
    ConvertedText encoded{};
    for (size_t at = 0; at < utf8.size();) {
        const plat::Utf8Character character = plat::Utf8At(utf8, at);
        const auto byte = std::ranges::find(LatinCharacters(), character.code) - LatinCharacters().begin();
        const bool isKnown = byte < 256;
        if (!isKnown && !encoded.firstLoss) encoded.firstLoss = at;
        encoded.text += isKnown ? static_cast<char>(byte) : '?';
        at += character.length;
    }
    return encoded;
}

using Converter = std::string (*)(std::string_view);

ConvertedText EncodeThroughNarrow(std::string_view utf8, Converter there, Converter back) {
    const ConvertedText narrow = EncodeNarrow(utf8);
    ConvertedText encoded{there(narrow.text), narrow.firstLoss};
    // Some characters have two narrow codes; only another character is a loss.
    const std::u16string meant = plat::FromNarrow(narrow.text);
    if (const Offset index = FirstDifference(meant, plat::FromNarrow(back(encoded.text)))) {
        const size_t at = Utf8OffsetOf(narrow.text, plat::ToNarrow(meant.substr(0, *index)).size(), utf8);
        encoded.firstLoss = Earlier(encoded.firstLoss, at);
    }
    return encoded;
}

using RareCode = std::string (*)(char32_t); // empty: the character goes through the narrow text

ConvertedText EncodeWithRare(std::string_view utf8, RareCode rareCode, Converter there, Converter back) {
    ConvertedText encoded{};
    size_t begin = 0;
    const auto encodePairs = [&](size_t end) {
        Append(encoded, EncodeThroughNarrow(utf8.substr(begin, end - begin), there, back), begin);
    };
    for (size_t at = 0; at < utf8.size();) {
        const plat::Utf8Character character = plat::Utf8At(utf8, at);
        const std::string code = rareCode(character.code);
        if (!code.empty()) {
            encodePairs(at);
            encoded.text += code;
            begin = at + character.length;
        }
        at += character.length;
    }
    encodePairs(utf8.size());
    return encoded;
}

std::string RareEucCode(char32_t character) {
    return std::string(EucTripleOf(character));
}

// What the narrow text has keeps the code that the runtime reads.
std::string RareJisCode(char32_t character) {
    const std::string_view triple = EucTripleOf(character);
    const auto unit = static_cast<char16_t>(character);
    if (triple.empty() || plat::ToNarrowExact({&unit, 1})) return {};
    const char code[] = {static_cast<char>(triple[1] & 0x7F), static_cast<char>(triple[2] & 0x7F)};
    return std::string(toJisX0212).append(code, sizeof code).append(toAscii);
}

ConvertedText EncodeUtf16(std::string_view utf8, bool withMark) {
    const std::u16string wide = plat::WideFromUtf8(utf8);
    ConvertedText encoded{std::string(withMark ? utf16Mark : "")};
    encoded.text.append(reinterpret_cast<const char*>(wide.data()), wide.size() * 2);
    if (!plat::IsValidUtf8(utf8))
        encoded.firstLoss = FirstDifference<std::string_view>(utf8, plat::Utf8FromWide(wide));
    return encoded;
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

TextEncoding DetectFileEncoding(std::string_view bytes) {
    const TextEncoding guess = DetectTextEncoding(bytes);
    if (guess == encodingBinary || bytes.starts_with(utf8Mark) || bytes.starts_with(utf16Mark)) return guess;
    if (guess == encodingUtf16) return Decodes(bytes, guess) ? guess : encodingBinary;
    if (guess == encodingJis && Decodes(bytes, guess)) return guess;
    if (IsAscii(bytes)) return encodingPlain;
    if (IsUtf8Text(bytes)) return encodingUtf8;
    if (NamesLatin1(bytes)) return encodingLatin1;
    if (HeaderNames("\"euc-jp\"", bytes) && HasBytesOfEuc(bytes)) return encodingEuc;
    const std::string_view part = bytes.substr(plat::AsciiRun(bytes, 0), 2000); // is enough to compare
    const bool isEuc =
        HasBytesOfEuc(bytes) && Decodes(bytes, encodingEuc) &&
        (CountOddCharacters(EucToSjis(part)) < CountOddCharacters(part) || !Decodes(bytes, encodingSjis));
    if (isEuc) return encodingEuc;
    return Decodes(bytes, encodingSjis) ? encodingSjis : encodingBinary;
}

ConvertedText DecodeText(std::string_view bytes, TextEncoding encoding) {
    switch (encoding) {
    case encodingJis: return DecodeJis(bytes);
    case encodingSjis: return DecodeNarrow(bytes);
    case encodingEuc: return DecodeEuc(bytes);
    case encodingUtf16: return DecodeUtf16(bytes);
    case encodingLatin1: return DecodeLatin1(bytes);
    case encodingUtf8: return {std::string(bytes.substr(bytes.starts_with(utf8Mark) ? utf8Mark.size() : 0))};
    default: return {std::string(bytes)};
    }
}

ConvertedText EncodeText(std::string_view utf8, TextEncoding encoding, bool withMark) {
    switch (encoding) {
    case encodingJis: return EncodeWithRare(utf8, RareJisCode, SjisToJis, JisToSjis);
    case encodingSjis: return EncodeNarrow(utf8);
    case encodingEuc: return EncodeWithRare(utf8, RareEucCode, SjisToEuc, EucToSjis);
    case encodingUtf16: return EncodeUtf16(utf8, withMark);
    case encodingLatin1: return EncodeLatin1(utf8);
    case encodingUtf8: return {std::string(withMark ? utf8Mark : "").append(utf8)};
    default: return {std::string(utf8)};
    }
}
