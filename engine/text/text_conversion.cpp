#include "engine/text/text_conversion.h"

#include "engine/text/japanese_codes.h"
#include "platform/base/text/ascii_run.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <cstring>
#include <numeric>

namespace {

constexpr std::string_view utf8Mark = "\xEF\xBB\xBF", utf16Mark = "\xFF\xFE", replacement = "\xEF\xBF\xBD";
constexpr int eucPage = 51932;
constexpr char16_t unknown = 0xFFFD;

// Input methods type these for characters that code page 932 maps to look-alikes.
constexpr std::u32string_view lookAlikes = U"\u301C\u2212\u2016\u00A2\u00A3\u00AC\u2014";

using Offset = std::optional<size_t>;

template <class Text>
Offset FirstDifference(const Text& a, const Text& b) {
    if (a == b) return std::nullopt;
    return static_cast<size_t>(std::ranges::mismatch(a, b).in1 - a.begin());
}

ConvertedText Decoded(std::u16string_view wide) {
    ConvertedText decoded{plat::Utf8FromWide(wide)};
    if (const size_t at = decoded.text.find(replacement); at != std::string::npos) decoded.firstLoss = at;
    return decoded;
}

bool IsPrivate(char16_t unit) {
    return unit >= 0xE000 && unit < 0xF900;
}

// Where other systems have a company's own characters, the runtime writes what vendors added, such as 髙.
char16_t VendorsCharacter(char16_t unit) {
    const char16_t own = plat::FromNarrow(EucToSjis(plat::ToCodePage({&unit, 1}, eucPage)))[0];
    return own < 0x80 || own == unknown || IsPrivate(own) ? unit : own;
}

ConvertedText DecodeEuc(std::string_view bytes) {
    std::u16string wide = plat::FromCodePage(bytes, eucPage).value_or(u"");
    for (char16_t& unit : wide) {
        if (unit >= 0x80 && unit < 0xA0) unit = unknown; // half a character in Shift_JIS
        if (IsPrivate(unit)) unit = VendorsCharacter(unit);
    }
    return Decoded(wide);
}

// A text with kanji of JIS X 0212 stays as it is: the way through code page 932 would lose them.
ConvertedText DecodeJis(std::string_view bytes) {
    const bool isAscii = plat::AsciiRun(bytes, 0) == bytes.size();
    if (isAscii && bytes.find("\x1B$(D") != bytes.npos) return {std::string(bytes)};
    ConvertedText decoded = Decoded(plat::FromNarrow(JisToSjis(bytes)));
    if (!isAscii) decoded.firstLoss = 0;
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

// Compares the text with what its bytes say, which is one unit for each character.
ConvertedText Encoded(std::string_view utf8, std::string bytes, std::u16string_view back) {
    ConvertedText encoded{std::move(bytes)};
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

ConvertedText EncodeNarrow(std::string_view utf8) {
    const std::string narrow = plat::NarrowFromUtf8(utf8);
    return Encoded(utf8, narrow, plat::FromNarrow(narrow));
}

ConvertedText EncodeEuc(std::string_view utf8) {
    const std::string euc = plat::ToCodePage(plat::WideFromUtf8(utf8), eucPage);
    return Encoded(utf8, euc, plat::FromCodePage(euc, eucPage).value_or(u""));
}

ConvertedText EncodeJis(std::string_view utf8) {
    const std::string jis = SjisToJis(plat::NarrowFromUtf8(utf8));
    return Encoded(utf8, jis, plat::WideFromUtf8(DecodeJis(jis).text));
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

ConvertedText EncodeUtf16(std::string_view utf8, bool withMark) {
    const std::u16string wide = plat::WideFromUtf8(utf8);
    ConvertedText encoded{std::string(withMark ? utf16Mark : "")};
    encoded.text.append(reinterpret_cast<const char*>(wide.data()), wide.size() * 2);
    if (!plat::IsValidUtf8(utf8))
        encoded.firstLoss = FirstDifference<std::string_view>(utf8, plat::Utf8FromWide(wide));
    return encoded;
}

} // namespace

ConvertedText DecodeText(std::string_view bytes, TextEncoding encoding) {
    switch (encoding) {
    case encodingJis: return DecodeJis(bytes);
    case encodingSjis: return Decoded(plat::FromNarrow(bytes));
    case encodingEuc: return DecodeEuc(bytes);
    case encodingUtf16: return DecodeUtf16(bytes);
    case encodingLatin1: return DecodeLatin1(bytes);
    case encodingUtf8: return {std::string(bytes.substr(bytes.starts_with(utf8Mark) ? utf8Mark.size() : 0))};
    default: return {std::string(bytes)};
    }
}

ConvertedText EncodeText(std::string_view utf8, TextEncoding encoding, bool withMark) {
    switch (encoding) {
    case encodingJis: return EncodeJis(utf8);
    case encodingSjis: return EncodeNarrow(utf8);
    case encodingEuc: return EncodeEuc(utf8);
    case encodingUtf16: return EncodeUtf16(utf8, withMark);
    case encodingLatin1: return EncodeLatin1(utf8);
    case encodingUtf8: return {std::string(withMark ? utf8Mark : "").append(utf8)};
    default: return {std::string(utf8)};
    }
}
