#include "engine/text/japanese_codes.h"

#include "engine/text/text_encoding.h"

#include <gtest/gtest.h>

#include <iconv.h>

using namespace std::string_literals;

namespace {

TEST(JapaneseCodes, WritesJis) {
    const std::pair<std::string, std::string> cases[] = {
        {"A\x82\xA0\x42", "A\x1B$B$\"\x1B(BB"},
        {"\x82\xA0", "\x1B$B$\"\x1B(B"}, // back to ASCII at the end
        {"\xB6\xDE\xCA\xDF", "\x1B$B%,%Q\x1B(B"},
        {"\xB1\xDE", "\x1B$B%\"!+\x1B(B"},
        {"\xF0\x40\x88\x9F", "\x1B$(P!!\x1B$B0!\x1B(B"},
        {"\x82\xA0\n\x82", "\x1B$B$\"\x1B(B\n?"},
    };
    for (const auto& [sjis, jis] : cases) EXPECT_EQ(SjisToJis(sjis), jis);
}

TEST(JapaneseCodes, ReadsJis) {
    const std::pair<std::string, std::string> cases[] = {
        {"\x1B$B$\"\x1B(BA", "\x82\xA0\x41"},
        {"\x1B$@$\"\n$\"\x1B(Ha", "\x82\xA0\n\x82\xA0\x61"},
        {"\x1B$B$\"0\r\n12\n\x1B$B$\"\x1B(B", "\x82\xA0?\r\n12\n\x82\xA0"}, // a torn line before good ones
        {"\x1B$B$\"\x1B(\r\n12", "\x82\xA0\x1B?\r\n12"},                    // torn in its way back
        {"\x1B$(P!!\x1B$(O$\"", "\xF0\x40\x82\xA0"},
        {"\x1B$(D0!!!", "\xF0\x41?"}, // a JIS X 0212 character and an empty place
        {"\x1B(I1\x1B(Ja\x0E\x31\x0F"
         "a",
         "\xB1"
         "a\xB1"
         "a"},
        {"\x1B$B$", "?"},
        {"\x1B[m\xB1", "\x1B[m\xB1"},
    };
    for (const auto& [jis, sjis] : cases) EXPECT_EQ(JisToSjis(jis), sjis);
}

TEST(JapaneseCodes, ConvertsToAndFromEuc) {
    EXPECT_EQ(SjisToEuc("a\x82\xA0\xB1"), "a\xA4\xA2\x8E\xB1");
    EXPECT_EQ(EucToSjis("a\xA4\xA2\x8E\xB1"), "a\x82\xA0\xB1");
    EXPECT_EQ(EucToSjis("\x8F\xB0\xA1"), "\xF0\x41") << "JIS X 0212";
    EXPECT_EQ(EucToSjis("\x8F\xF4\xFB\xB6\xB6"), "\xFB\xFC\x8B\xB4") << "髙橋 as other systems write it";
    EXPECT_EQ(EucToSjis("\xA4\n\xA4"), "?\n?");
}

TEST(JapaneseCodes, AgreeWithTheSystemOnEveryCharacter) {
    iconv_t system = iconv_open("EUC-JISX0213", "SHIFT_JISX0213");
    ASSERT_NE(system, iconv_t(-1));
    int compared = 0;
    for (int code = 0x8140; code <= 0xFCFC; ++code) {
        std::string sjis = {static_cast<char>(code >> 8), static_cast<char>(code)};
        char buffer[8];
        char *in = sjis.data(), *out = buffer;
        size_t inLeft = 2, outLeft = sizeof buffer;
        iconv(system, nullptr, nullptr, nullptr, nullptr);
        bool isKnown = iconv(system, &in, &inLeft, &out, &outLeft) == 0 &&
                       iconv(system, nullptr, nullptr, &out, &outLeft) == 0;
        if (!isKnown || (code >= 0xA000 && code < 0xE000)) continue;
        ++compared;
        const std::string euc(buffer, out);
        ASSERT_EQ(SjisToEuc(sjis), euc) << std::hex << code;
        const bool isOthersKanji = euc >= "\x8F\xF3\xF3" && euc <= "\x8F\xF4\xFE";
        ASSERT_TRUE(isOthersKanji || EucToSjis(euc) == sjis) << std::hex << code;
        ASSERT_EQ(JisToSjis(SjisToJis(sjis)), sjis) << std::hex << code;
    }
    iconv_close(system);
    EXPECT_EQ(compared, 11233) << "the characters of JIS X 0213";
}

std::string Convert(iconv_t converter, std::string bytes) {
    char buffer[8];
    char *in = bytes.data(), *out = buffer;
    size_t inLeft = bytes.size(), outLeft = sizeof buffer;
    iconv(converter, nullptr, nullptr, nullptr, nullptr);
    const bool isKnown = iconv(converter, &in, &inLeft, &out, &outLeft) == 0;
    return isKnown ? std::string(buffer, out) : std::string();
}

TEST(JapaneseCodes, ReadTheKanjiOfOtherSystemsAsThemselvesOrAsNoLetter) {
    iconv_t fromEuc = iconv_open("UTF-8", "EUC-JP"), fromNative = iconv_open("UTF-8", "CP932");
    ASSERT_TRUE(fromEuc != iconv_t(-1) && fromNative != iconv_t(-1));
    int same = 0;
    for (int row = 0xA1; row <= 0xFE; ++row)
        for (int cell = 0xA1; cell <= 0xFE; ++cell) {
            const std::string euc = {'\x8F', static_cast<char>(row), static_cast<char>(cell)};
            const std::string character = Convert(fromEuc, euc);
            if (character.empty()) continue;
            const std::string read = Convert(fromNative, EucToSjis(euc));
            same += read == character;
            const bool isPrivate = read >= "\uE000" && read < "\uF900";
            EXPECT_TRUE(read == character || read == "?" || read.empty() || isPrivate) << character << read;
        }
    iconv_close(fromEuc);
    iconv_close(fromNative);
    EXPECT_EQ(same, 281) << "that code page 932 has, too";
    EXPECT_EQ(EucToSjis("\x8F\xDF\xC3"), JisToSjis("\x1B$(D_C")) << "in both ways of writing";
}

TEST(TextEncoding, IsGuessedFromTheBytes) {
    const std::tuple<std::string, TextEncoding> cases[] = {
        {"", encodingPlain},
        {"plain text", encodingPlain},
        {"\xFF\xFE"
         "a\0"s,
         encodingUtf16},
        {"\xFE\xFF\0a"s, encodingBinary},
        {"\xEF\xBB\xBFx", encodingUtf8},
        {"a\0b\0"s, encodingBinary},
        {"a\0\r\0b\0"s, encodingUtf16},
        {"\0\0a"s, encodingBinary},
        {"a \x1B$B$\"\x1B(B", encodingJis},
        {"\x93\xFA\x96\x7B\x8C\xEA", encodingSjis},
        {"\xC6\xFC\xCB\xDC\xB8\xEC", encodingEuc},
        {"日本語のかな", encodingUtf8},
    };
    for (const auto& [bytes, encoding] : cases) EXPECT_EQ(DetectTextEncoding(bytes), encoding) << bytes;
}

} // namespace
