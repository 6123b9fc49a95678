// Writes the tables of code page 932 as a header; runs while the project is built.
#include <iconv.h>

#include <array>
#include <cstdint>
#include <cstdio>
#include <fstream>
#include <map>
#include <ostream>
#include <string>
#include <vector>

namespace {

constexpr int units = 0x10000;
constexpr int pageSize = 0x100;

// Characters that the code page lacks, behind the one that takes their place. The converter itself knows
// those that differ between makers' tables, such as the wave dash.
const std::vector<std::u16string> similar = {
    u"AÀÁÂÃÄÅĀĂĄǍ",
    u"CÇĆĈĊČ",
    u"DĎĐÐ",
    u"EÈÉÊËĒĔĖĘĚ",
    u"GĜĞĠĢ",
    u"HĤĦ",
    u"IÌÍÎÏĨĪĬĮİǏ",
    u"JĴ",
    u"KĶ",
    u"LĹĻĽĿŁ",
    u"NÑŃŅŇ",
    u"OÒÓÔÕÖØŌŎŐǑ",
    u"RŔŖŘ®",
    u"SŚŜŞŠȘ",
    u"TŢŤŦȚ",
    u"UÙÚÛÜŨŪŬŮŰŲǓ",
    u"WŴ",
    u"YÝŶŸ",
    u"ZŹŻŽ",
    u"aàáâãäåāăąǎª",
    u"cçćĉċč©",
    u"dďđð",
    u"eèéêëēĕėęě",
    u"gĝğġģ",
    u"hĥħ",
    u"iìíîïĩīĭįıǐ",
    u"jĵ",
    u"kķ",
    u"lĺļľŀł",
    u"nñńņň",
    u"oòóôõöøōŏőǒº",
    u"rŕŗř",
    u"sśŝşšșß",
    u"tţťŧț",
    u"uùúûüũūŭůűųǔ",
    u"wŵ",
    u"yýŷÿ",
    u"zźżž",
    u"1¹",
    u"2²",
    u"3³",
    u"!¡",
    u"?¿",
    u"|¦",
    u"-\u00AD‐‑‒–",
    u"'‛",
    u"≪«",
    u"≫»",
    u"μµ",
    u"・·•",
    u"￣¯",
    u"，¸",
    u" \u2002\u2003\u2009",
};

char16_t ToUnit(iconv_t converter, std::string bytes) {
    char16_t unit = 0;
    char* in = bytes.data();
    char* out = reinterpret_cast<char*>(&unit);
    size_t inLeft = bytes.size(), outLeft = sizeof unit;
    iconv(converter, nullptr, nullptr, nullptr, nullptr);
    return iconv(converter, &in, &inLeft, &out, &outLeft) == 0 && outLeft == 0 ? unit : 0;
}

uint16_t ToCode(iconv_t converter, char16_t unit) {
    std::array<unsigned char, 2> bytes{};
    char* in = reinterpret_cast<char*>(&unit);
    char* out = reinterpret_cast<char*>(bytes.data());
    size_t inLeft = sizeof unit, outLeft = bytes.size();
    iconv(converter, nullptr, nullptr, nullptr, nullptr);
    if (iconv(converter, &in, &inLeft, &out, &outLeft) == static_cast<size_t>(-1)) return 0;
    return outLeft == 0 ? static_cast<uint16_t>(bytes[0] << 8 | bytes[1]) : bytes[0];
}

struct Tables {
    std::vector<uint16_t> wide = std::vector<uint16_t>(units);   // by code
    std::vector<uint16_t> narrow = std::vector<uint16_t>(units); // by UTF-16 unit
};

// The single bytes without a character keep a place in Unicode, so that they survive the way there and back.
void AddLoneBytes(Tables& tables) {
    const std::map<int, char16_t> places = {
        {0x80, 0x80}, {0xA0, 0xA0}, {0xFD, 0xF8F1}, {0xFE, 0xF8F2}, {0xFF, 0xF8F3}};
    for (auto [byte, unit] : places) {
        tables.wide[byte] = unit;
        tables.narrow[unit] = static_cast<uint16_t>(byte);
    }
}

void AddSimilar(Tables& tables) {
    for (const std::u16string& row : similar)
        for (char16_t unit : row.substr(1))
            if (tables.narrow[unit] == 0) tables.narrow[unit] = tables.narrow[row[0]];
}

bool Fill(Tables& tables) {
    iconv_t decoder = iconv_open("UTF-16LE", "CP932");
    iconv_t encoder = iconv_open("CP932", "UTF-16LE");
    if (decoder == iconv_t(-1) || encoder == iconv_t(-1)) return false;
    for (int code = 1; code < units; ++code) {
        std::string bytes(1, static_cast<char>(code));
        if (code > 0xFF) bytes.insert(0, 1, static_cast<char>(code >> 8));
        tables.wide[code] = ToUnit(decoder, bytes);
        tables.narrow[code] = ToCode(encoder, static_cast<char16_t>(code));
    }
    iconv_close(decoder);
    iconv_close(encoder);
    AddLoneBytes(tables);
    AddSimilar(tables);
    return tables.wide[0x82A0] == u'あ' && tables.narrow[u'あ'] == 0x82A0;
}

// Pages of 256 values; equal pages are written once.
void Write(std::ostream& out, const std::string& name, const std::vector<uint16_t>& values) {
    std::map<std::vector<uint16_t>, size_t> pages;
    std::vector<const std::vector<uint16_t>*> order;
    out << "constexpr unsigned char " << name << "Pages[" << units / pageSize << "] = {";
    for (int start = 0; start < units; start += pageSize) {
        std::vector<uint16_t> page(values.begin() + start, values.begin() + start + pageSize);
        auto [place, isNew] = pages.emplace(std::move(page), pages.size());
        if (isNew) order.push_back(&place->first);
        out << place->second << ',';
    }
    out << "};\nconstexpr char16_t " << name << "[][" << pageSize << "] = {\n";
    for (const std::vector<uint16_t>* page : order) {
        out << '{';
        for (uint16_t value : *page) out << value << ',';
        out << "},\n";
    }
    out << "};\n";
}

} // namespace

int main(int count, char** arguments) {
    Tables tables;
    if (count != 2 || !Fill(tables)) {
        std::fputs("codepage_tables: needs the name of the header to write and iconv with CP932\n", stderr);
        return 1;
    }
    std::ofstream out(arguments[1]);
    out << "// Made by platform/base/text/codepage_tables.\n#pragma once\n\n";
    Write(out, "wideOfCode", tables.wide);
    Write(out, "codeOfWide", tables.narrow);
    return out.flush() ? 0 : 1;
}
