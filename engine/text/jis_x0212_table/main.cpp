// Writes the Shift_JIS codes of the JIS X 0212 characters as a header; runs while the project is built.
#include <iconv.h>

#include <cstdio>
#include <fstream>
#include <string>

namespace {

// Behind the standard's rows, other systems write the kanji of code page 932 that it lacks, such as 髙.
constexpr int firstRow = 0x22, firstRowOfKanji = 0x30, lastRowOfStandard = 0x6D, lastRow = 0x74;
constexpr int firstCell = 0x21, lastCell = 0x7E;

struct Converter {
    iconv_t handle;

    Converter(const char* to, const char* from) : handle(iconv_open(to, from)) {}
    Converter(const Converter&) = delete;
    Converter& operator=(const Converter&) = delete;
    ~Converter() {
        if (IsOpen()) iconv_close(handle);
    }
    bool IsOpen() const { return handle != iconv_t(-1); }
};

// Empty when the bytes have no counterpart.
std::string Convert(const Converter& converter, std::string bytes) {
    char buffer[8];
    char* in = bytes.data();
    char* out = buffer;
    size_t inLeft = bytes.size(), outLeft = sizeof buffer;
    iconv(converter.handle, nullptr, nullptr, nullptr, nullptr);
    bool converted = iconv(converter.handle, &in, &inLeft, &out, &outLeft) == 0 &&
                     iconv(converter.handle, nullptr, nullptr, &out, &outLeft) == 0;
    return converted ? std::string(buffer, out) : std::string();
}

int DoubleByteCode(const std::string& sjis) {
    return sjis.size() == 2 ? (sjis[0] & 0xFF) << 8 | (sjis[1] & 0xFF) : 0;
}

struct Converters {
    Converter fromEuc{"UTF-8", "EUC-JP"}, fromExtendedEuc{"UTF-8", "EUC-JP-MS"}, toNative{"CP932", "UTF-8"},
        fromNative{"UTF-8", "CP932"}, toSjis2004{"SHIFT_JISX0213", "UTF-8"};

    bool AreOpen() const {
        return fromEuc.IsOpen() && fromExtendedEuc.IsOpen() && toNative.IsOpen() && fromNative.IsOpen() &&
               toSjis2004.IsOpen();
    }
};

// Texts are in code page 932. A kanji that it lacks keeps its code of Shift_JIS-2004, but never that of
// another letter.
int CodeOf(const Converters& converters, int row, int cell) {
    const std::string euc = {'\x8F', static_cast<char>(row | 0x80), static_cast<char>(cell | 0x80)};
    const std::string character =
        Convert(row > lastRowOfStandard ? converters.fromExtendedEuc : converters.fromEuc, euc);
    if (character.empty()) return 0;
    const int native = DoubleByteCode(Convert(converters.toNative, character));
    if (native != 0 || row < firstRowOfKanji) return native;
    const std::string sjis = Convert(converters.toSjis2004, character);
    const int code = DoubleByteCode(sjis);
    const bool isUsersOwn = code >= 0xF040 && code < 0xFA40;
    return isUsersOwn || Convert(converters.fromNative, sjis).empty() ? code : 0;
}

} // namespace

int main(int count, char** arguments) {
    const Converters converters;
    if (count != 2 || !converters.AreOpen()) {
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
        for (int cell = firstCell; cell <= lastCell; ++cell) out << CodeOf(converters, row, cell) << ',';
        out << "},\n";
    }
    out << "};\n";
    return out.flush() ? 0 : 1;
}
