// Writes the Shift_JIS-2004 codes of the JIS X 0212 kanji as a header; runs while the project is built.
#include <iconv.h>

#include <cstdio>
#include <fstream>
#include <string>

namespace {

constexpr int firstRow = 0x30, lastRow = 0x6D, firstCell = 0x21, lastCell = 0x7E;

// Empty when the bytes have no counterpart.
std::string Convert(iconv_t converter, std::string bytes) {
    char buffer[8];
    char* in = bytes.data();
    char* out = buffer;
    size_t inLeft = bytes.size(), outLeft = sizeof buffer;
    iconv(converter, nullptr, nullptr, nullptr, nullptr);
    bool converted = iconv(converter, &in, &inLeft, &out, &outLeft) == 0 &&
                     iconv(converter, nullptr, nullptr, &out, &outLeft) == 0;
    return converted ? std::string(buffer, out) : std::string();
}

} // namespace

int main(int count, char** arguments) {
    iconv_t fromEuc = iconv_open("UTF-8", "EUC-JP");
    iconv_t toSjis = iconv_open("SHIFT_JISX0213", "UTF-8");
    if (count != 2 || fromEuc == iconv_t(-1) || toSjis == iconv_t(-1)) {
        std::fputs("jis_x0212_table: needs the name of the header to write and iconv with EUC-JP\n", stderr);
        return 1;
    }
    std::ofstream out(arguments[1]);
    out << "// Made by engine/text/jis_x0212_table.\n#pragma once\n\n"
        << "constexpr int jisX0212FirstRow = " << firstRow << ";\n"
        << "constexpr int jisX0212LastRow = " << lastRow << ";\n"
        << "constexpr unsigned short sjisOfJisX0212[][" << lastCell - firstCell + 1 << "] = {\n";
    for (int row = firstRow; row <= lastRow; ++row) {
        out << '{';
        for (int cell = firstCell; cell <= lastCell; ++cell) {
            std::string euc = {'\x8F', static_cast<char>(row | 0x80), static_cast<char>(cell | 0x80)};
            std::string character = Convert(fromEuc, euc);
            std::string sjis = character.empty() ? character : Convert(toSjis, character);
            bool isDouble = sjis.size() == 2;
            out << (isDouble ? (sjis[0] & 0xFF) << 8 | (sjis[1] & 0xFF) : 0) << ',';
        }
        out << "},\n";
    }
    out << "};\n";
    iconv_close(fromEuc);
    iconv_close(toSjis);
    return out.flush() ? 0 : 1;
}
