#include "xml/text/xml_encoding.h"

#include "engine/text/japanese_codes.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

constexpr int malformed = -1;
constexpr int eucJpCodePage = 20932;

bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : +c; };
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [&](char x, char y) { return lower(x) == lower(y); });
}

int OneCharacter(std::u16string_view text) {
    return text.size() == 1 && text[0] != 0xFFFD ? text[0] : malformed;
}

// Bytes that begin nothing are characters of their own, so that damaged text never hides the markup behind
// it.
int SingleByte(int byte) {
    const char text = static_cast<char>(byte);
    return plat::IsLeadByte(static_cast<unsigned char>(byte)) ? byte
                                                              : OneCharacter(plat::FromNarrow({&text, 1}));
}

// A whole pair that stands for nothing here is an unknown character, so that it does not cost the document.
int ConvertNative(void*, const char* bytes) {
    const int character = OneCharacter(plat::FromNarrow({bytes, 2}));
    const bool isWhole = plat::IsTrailByte(static_cast<unsigned char>(bytes[1]));
    return character == malformed && isWhole ? 0xFFFD : character;
}

// Where our own texts have a company's characters, and the kanji that vendors added, the code page has only
// private characters or none.
int ConvertRareEucJp(std::string_view bytes) {
    const int character = OneCharacter(plat::FromCodePage(bytes, eucJpCodePage).value_or(u""));
    const bool isPrivate = character >= 0xE000 && character < 0xF900;
    if (character != malformed && !isPrivate) return character;
    const std::string shiftJis = EucToSjis(bytes);
    if (shiftJis.size() == 2) return ConvertNative(nullptr, shiftJis.data());
    return shiftJis.size() == 1 ? 0xFFFD : malformed;
}

int ConvertEucJp(void*, const char* bytes) {
    const int first = static_cast<unsigned char>(bytes[0]);
    const int second = static_cast<unsigned char>(bytes[1]);
    if (first == 0x8F) return ConvertRareEucJp({bytes, 3});
    if (first == 0x8E) return second >= 0xA1 && second <= 0xDF ? SingleByte(second) : malformed;
    if (second < 0xA1 || second == 0xFF) return malformed;
    const int row = first & 0x7F;
    const int cell = second & 0x7F;
    const char shiftJis[2] = {
        static_cast<char>((row + (row >= 0x5F ? 0x161 : 0xE1)) >> 1),
        static_cast<char>(cell + (row % 2 == 0  ? 0x7E
                                  : cell < 0x60 ? 0x1F
                                                : 0x20)),
    };
    return ConvertNative(nullptr, shiftJis);
}

int LengthInEucJp(int byte) {
    if (byte == 0x8F) return 3;
    return byte == 0x8E || (byte >= 0xA1 && byte <= 0xFE) ? 2 : 1;
}

int LengthInNative(int byte) {
    return plat::IsLeadByte(static_cast<unsigned char>(byte)) ? 2 : 1;
}

} // namespace

bool xmlDescribeEncoding(std::string_view name, std::string_view nativeName, XML_Encoding& encoding) {
    const bool isNative = EqualsIgnoringCase(name, nativeName);
    if (!isNative && !EqualsIgnoringCase(name, "EUC-JP")) return false;
    for (int byte = 0; byte < 256; ++byte) {
        const int length = byte < 0x80 ? 1 : isNative ? LengthInNative(byte) : LengthInEucJp(byte);
        // expat reads a negative entry as the length of the sequence that the byte begins.
        encoding.map[byte] = length > 1 ? -length : byte < 0x80 ? byte : SingleByte(byte);
    }
    encoding.convert = isNative ? ConvertNative : ConvertEucJp;
    encoding.data = nullptr;
    encoding.release = nullptr;
    return true;
}
