#include "engine/text/japanese_codes.h"

#include "jis_x0212_table.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <cstdint>

namespace {

// Full-width codes of the half-width katakana 0xA1 to 0xDF: alone, before a voiced and a semi-voiced mark.
constexpr uint16_t fullWidth[] = {
    0x8142, 0x8175, 0x8176, 0x8141, 0x8145, 0x8392, 0x8340, 0x8342, 0x8344, 0x8346, 0x8348, 0x8383, 0x8385,
    0x8387, 0x8362, 0x815B, 0x8341, 0x8343, 0x8345, 0x8347, 0x8349, 0x834A, 0x834C, 0x834E, 0x8350, 0x8352,
    0x8354, 0x8356, 0x8358, 0x835A, 0x835C, 0x835E, 0x8360, 0x8363, 0x8365, 0x8367, 0x8369, 0x836A, 0x836B,
    0x836C, 0x836D, 0x836E, 0x8371, 0x8374, 0x8377, 0x837A, 0x837D, 0x837E, 0x8380, 0x8381, 0x8382, 0x8384,
    0x8386, 0x8388, 0x8389, 0x838A, 0x838B, 0x838C, 0x838D, 0x838F, 0x8393, 0x814A, 0x814B};
constexpr uint16_t voiced[] = {
    0,      0,      0,      0,      0,      0x8495, 0,      0,      0,      0,      0,      0,      0,
    0,      0,      0,      0,      0x8493, 0x8394, 0x8494, 0,      0x834B, 0x834D, 0x834F, 0x8351, 0x8353,
    0x8355, 0x8357, 0x8359, 0x835B, 0x835D, 0x835F, 0x8361, 0x8364, 0x8366, 0x8368, 0,      0,      0,
    0,      0,      0x836F, 0x8372, 0x8375, 0x8378, 0x837B, 0,      0,      0,      0,      0,      0,
    0,      0,      0,      0,      0,      0,      0,      0x8492, 0,      0,      0};
constexpr uint16_t semiVoiced[] = {
    0, 0,      0, 0,      0, 0,      0,      0,      0,      0,      0,      0,      0,      0,      0, 0,
    0, 0,      0, 0,      0, 0x8397, 0x8398, 0x8399, 0x839A, 0x839B, 0,      0,      0,      0x839C, 0, 0,
    0, 0x839D, 0, 0x839E, 0, 0,      0,      0,      0,      0x8370, 0x8373, 0x8376, 0x8379, 0x837C, 0, 0,
    0, 0,      0, 0,      0, 0,      0,      0,      0,      0,      0,      0x8492, 0,      0,      0};
constexpr unsigned char firstKatakana = 0xA1, lastKatakana = 0xDF;
constexpr unsigned char voicedMark = 0xDE, semiVoicedMark = 0xDF;

enum class CodeSet { Ascii, Roman, Katakana, Plane1, Plane2, JisX0212 };

// Row and cell run from 0x21 to 0x7E.
struct JisCode {
    CodeSet set;
    unsigned char row, cell;
};

bool IsKatakana(unsigned char byte) {
    return byte >= firstKatakana && byte <= lastKatakana;
}
bool IsJisByte(unsigned char byte) {
    return byte >= 0x21 && byte <= 0x7E;
}

void AppendCode(std::string& out, unsigned code) {
    if (code > 0xFF) out += static_cast<char>(code >> 8);
    out += code == 0 ? '?' : static_cast<char>(code);
}

unsigned char ByteAt(std::string_view text, size_t at) {
    return at < text.size() ? static_cast<unsigned char>(text[at]) : 0;
}

// The next code of a Shift_JIS text; half a character counts as "?".
unsigned NextCode(std::string_view sjis, size_t& at) {
    const unsigned char first = ByteAt(sjis, at++);
    if (!plat::IsLeadByte(first)) return first;
    const unsigned char second = ByteAt(sjis, at);
    if (!plat::IsTrailByte(second)) return '?';
    ++at;
    return first << 8 | second;
}

// The same with half-width katakana widened, and the mark behind one joined to it.
unsigned NextFullWidthCode(std::string_view sjis, size_t& at) {
    unsigned code = NextCode(sjis, at);
    if (code > 0xFF || !IsKatakana(static_cast<unsigned char>(code))) return code;
    size_t index = code - firstKatakana;
    unsigned char mark = ByteAt(sjis, at);
    unsigned joined = mark == voicedMark ? voiced[index] : mark == semiVoicedMark ? semiVoiced[index] : 0;
    if (joined == 0) return fullWidth[index];
    ++at;
    return joined;
}

JisCode JisOfSjis(unsigned code) {
    // Lead bytes 0xF0 to 0xF4 hold scattered rows of plane 2: one for low and one for high second bytes.
    static constexpr unsigned char scattered[][2] = {
        {0x81, 0x84}, {0x82, 0x82}, {0x83, 0x86}, {0x87, 0x87}, {0x88, 0xE7}};
    int lead = code >> 8, trail = code & 0xFF;
    bool isHigh = trail > 0x9E;
    CodeSet set = lead >= 0xF0 ? CodeSet::Plane2 : CodeSet::Plane1;
    if (lead >= 0xF5) {
        lead -= 13;
    } else if (lead >= 0xF0) {
        lead = scattered[lead - 0xF0][isHigh];
    }
    int row = 2 * (lead - (lead <= 0x9F ? 0x81 : 0xC1)) + 0x21 + isHigh;
    int cell = trail - (isHigh ? 0x7E : trail >= 0x80 ? 0x20 : 0x1F);
    return {set, static_cast<unsigned char>(row), static_cast<unsigned char>(cell)};
}

// The row's place among the rows that Shift_JIS writes one behind the other; 0 when it has none.
int SjisRowOfPlane2(int row) {
    if (row == 0x21 || (row >= 0x23 && row <= 0x25)) return row + 0x5E;
    if (row == 0x28 || (row >= 0x2C && row <= 0x2F)) return row + 0x58;
    return row >= 0x6E ? row + 0x1A : 0;
}

unsigned SjisOfJis(JisCode jis) {
    if (jis.set == CodeSet::JisX0212) {
        bool isKnown = jis.row >= jisX0212FirstRow && jis.row <= jisX0212LastRow;
        return isKnown ? sjisOfJisX0212[jis.row - jisX0212FirstRow][jis.cell - 0x21] : 0;
    }
    int row = jis.set == CodeSet::Plane2 ? SjisRowOfPlane2(jis.row) : jis.row;
    if (row == 0) return 0;
    int lead = (row - 0x21) / 2 + 0x81;
    if (lead > 0x9F) lead += 0x40;
    int trail = row % 2 == 0 ? jis.cell + 0x7D : jis.cell + 0x1F;
    if (trail >= 0x7F) ++trail;
    return static_cast<unsigned>(lead << 8 | trail);
}

// Rare kanji of two standards and of other systems share these codes; the more frequent one counts.
unsigned SjisOfEucTriple(unsigned char row, unsigned char cell) {
    const unsigned code = SjisOfJis({CodeSet::JisX0212, row, cell});
    return code != 0 ? code : SjisOfJis({CodeSet::Plane2, row, cell});
}

struct Escape {
    std::string_view bytes;
    CodeSet set;
};

constexpr Escape escapes[] = {
    {"\x1B(B", CodeSet::Ascii},  {"\x1B$B", CodeSet::Plane1},   {"\x1B$(P", CodeSet::Plane2},
    {"\x1B$@", CodeSet::Plane1}, {"\x1B$(O", CodeSet::Plane1},  {"\x1B$(D", CodeSet::JisX0212},
    {"\x1B(J", CodeSet::Roman},  {"\x1B(I", CodeSet::Katakana}, {"\x1B(H", CodeSet::Roman}, // old hosts
};

const Escape* EscapeAt(std::string_view text) {
    for (const Escape& escape : escapes)
        if (text.starts_with(escape.bytes)) return &escape;
    return nullptr;
}

// Writes the escape to the set unless the text is in it already.
void Designate(std::string& out, CodeSet& current, CodeSet wanted) {
    if (current == wanted) return;
    current = wanted;
    for (const Escape& escape : escapes) {
        if (escape.set != wanted) continue;
        out += escape.bytes;
        return;
    }
}

bool Shift(unsigned char byte, CodeSet& set) {
    constexpr unsigned char shiftOut = 0x0E, shiftIn = 0x0F;
    if (byte == shiftOut && set == CodeSet::Roman) {
        set = CodeSet::Katakana;
    } else if (byte == shiftIn && set == CodeSet::Katakana) {
        set = CodeSet::Roman;
    } else {
        return false;
    }
    return true;
}

// A torn line lacks its way back to ASCII. Kanji that go on in the next line have theirs there.
bool IsTorn(CodeSet set, std::string_view rest) {
    const Escape* next = EscapeAt(rest.substr(std::min(rest.find('\x1B'), rest.size())));
    return set != CodeSet::Roman && (!next || next->bytes[1] == '$');
}

} // namespace

std::string SjisToJis(std::string_view sjis) {
    std::string jis;
    CodeSet set = CodeSet::Ascii;
    for (size_t at = 0; at < sjis.size();) {
        unsigned code = NextFullWidthCode(sjis, at);
        if (code > 0xFF) {
            JisCode character = JisOfSjis(code);
            Designate(jis, set, character.set);
            jis += {static_cast<char>(character.row), static_cast<char>(character.cell)};
        } else {
            if (code < 0x80) Designate(jis, set, CodeSet::Ascii);
            jis += static_cast<char>(code);
        }
    }
    Designate(jis, set, CodeSet::Ascii);
    return jis;
}

std::string JisToSjis(std::string_view jis) {
    std::string sjis;
    CodeSet set = CodeSet::Ascii;
    bool endsWithLine = false;
    for (size_t at = 0; at < jis.size();) {
        if (const Escape* escape = EscapeAt(jis.substr(at))) {
            set = escape->set;
            at += escape->bytes.size();
            endsWithLine = IsTorn(set, jis.substr(at));
            continue;
        }
        unsigned char byte = ByteAt(jis, at++);
        if (Shift(byte, set)) continue;
        if (byte == '\n' && endsWithLine) set = CodeSet::Ascii;
        if (!IsJisByte(byte) || set == CodeSet::Ascii || set == CodeSet::Roman) {
            sjis += static_cast<char>(byte);
        } else if (set == CodeSet::Katakana) {
            sjis += static_cast<char>(byte + 0x80);
        } else if (IsJisByte(ByteAt(jis, at))) {
            AppendCode(sjis, SjisOfJis({set, byte, ByteAt(jis, at++)}));
        } else {
            sjis += '?';
        }
    }
    return sjis;
}

std::string SjisToEuc(std::string_view sjis) {
    std::string euc;
    for (size_t at = 0; at < sjis.size();) {
        unsigned code = NextCode(sjis, at);
        if (code > 0xFF) {
            JisCode character = JisOfSjis(code);
            if (character.set == CodeSet::Plane2) euc += '\x8F';
            euc += {static_cast<char>(character.row | 0x80), static_cast<char>(character.cell | 0x80)};
        } else {
            if (IsKatakana(static_cast<unsigned char>(code))) euc += '\x8E';
            euc += static_cast<char>(code);
        }
    }
    return euc;
}

std::string EucToSjis(std::string_view euc) {
    std::string sjis;
    for (size_t at = 0; at < euc.size();) {
        unsigned char byte = ByteAt(euc, at++);
        if (byte == 0x8E && at < euc.size()) {
            sjis += euc[at++];
            continue;
        }
        bool isTriple = byte == 0x8F;
        if (!isTriple && byte < 0xA1) {
            sjis += static_cast<char>(byte);
            continue;
        }
        unsigned char row = (isTriple ? ByteAt(euc, at) : byte) ^ 0x80;
        unsigned char cell = ByteAt(euc, at + isTriple) ^ 0x80;
        if (!IsJisByte(row) || !IsJisByte(cell)) {
            sjis += '?';
            continue;
        }
        AppendCode(sjis, isTriple ? SjisOfEucTriple(row, cell) : SjisOfJis({CodeSet::Plane1, row, cell}));
        at += isTriple ? 2 : 1;
    }
    return sjis;
}
