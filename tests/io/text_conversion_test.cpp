#include "engine/io/formats/text_conversion.h"
#include "platform/base/text/codepage.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

TEST(TextConversion, FollowsTheNamesOfBothSides) {
    const std::string sjis = "a\x82\xA0", utf8 = "aあ", utf16 = "a\0\x42\x30"s, jis = "a\x1B$B$\"\x1B(B",
                      euc = "a\xA4\xA2";
    const std::optional<std::string> refused;
    struct Case {
        const char *source, *target;
        std::string text;
        std::optional<std::string> result;
    };
    const Case cases[] = {
        {"SJIS", "sjis", sjis + "\0x"s, sjis + "\0x"s},
        {"SJIS", "US-ASCII", sjis, sjis},
        {"Shift_JIS", "UTF-8", sjis + "\0x"s, utf8},
        {"SJIS", "UNICODE", sjis, utf16},
        {"SJIS", "JIS", sjis, jis},
        {"SJIS", "EUC-JP", sjis, euc},
        {"UNICODE", "SJIS", utf16, sjis},
        {"UNICODE", "UTF-8", utf16 + "\0\0x\0"s, utf8},
        {"UNICODE", "UTF-8", "a\0b"s, "ab"},
        {"UNICODE", "JIS", utf16, jis},
        {"unicode", "eucjp", utf16, euc},
        {"utf8", "SJIS", utf8, sjis},
        {"UTF-8", "unicode", utf8, utf16},
        {"UTF-8", "jis", utf8, jis},
        {"UTF-8", "EUCJP", utf8, euc},
        // Only a mark in front goes, and only where the target has none.
        {"UTF-8", "SJIS", "\uFEFF" + utf8 + "\uFEFF", sjis + "?"},
        {"UNICODE", "SJIS", "\xFF\xFE" + utf16, sjis},
        {"UTF-8", "JIS", "\uFEFF" + utf8, jis},
        {"UTF-8", "EUC-JP", "\uFEFF" + utf8, euc},
        {"UTF-8", "UNICODE", "\uFEFF" + utf8, "\xFF\xFE" + utf16},
        {"UTF-8", "UTF-8", "\uFEFF" + utf8, "\uFEFF" + utf8},
        {"JIS", "UTF-8", jis, sjis}, // always native text
        {"JIS", "unknown", jis, sjis},
        {"JIS", "SJIS", "\x82\xA0\x82\xA2", "\x82\xA0\x82\xA2"}, // what is Shift_JIS already stays
        {"EUC-JP", "UTF-8", euc, sjis},
        {"quoted-printable", "unknown", "a=E3=81=82", utf8},
        {"unknown", "quoted-printable", "a=b", "a=3Db"},
        {"quoted-printable", "quoted-printable", "=41", "=3D41"},
        {"unknown", "unknown", sjis, sjis},
        {"unknown", "other", sjis, refused},
        {"Sjis", "Utf-8", sjis, utf8}, // in any letter case
        {"unknown", "UTF-8", sjis, refused},
        {"GB2312", "UTF-8", sjis, refused},
    };
    for (const Case& c : cases) {
        const TextConversion conversion(c.source, c.target);
        EXPECT_EQ(conversion.Convert(c.text), c.result) << c.source << " to " << c.target;
        EXPECT_EQ(conversion.IsSupported(), c.result.has_value());
    }
}

// Other systems fill empty fields of a record, and the end of a file, with zeros.
TEST(TextConversion, GoesOnBehindTheZerosInAFile) {
    const std::string sjis = "\x82\xA0\0\0b\r\n\x82\xA0\r\n"s, filling(3, '\0');
    for (const char* charset : {"UTF-8", "UNICODE", "EUC-JP", "JIS"}) {
        const std::string there =
            *TextConversion("SJIS", charset).Convert(sjis + filling, TextEnd::LastZeros);
        const TextConversion back(charset, "SJIS");
        EXPECT_EQ(back.Convert(there + filling, TextEnd::LastZeros), sjis) << charset;
        EXPECT_EQ(back.Convert(there), "\x82\xA0") << charset;
    }
    EXPECT_EQ(ConvertNewLines(sjis + filling, 1, TextEnd::LastZeros), "\x82\xA0\0\0b\n\x82\xA0\n"s);
    EXPECT_EQ(ConvertNewLines(sjis, 1), "\x82\xA0");
}

// Some systems write a kana and its mark as two characters, and name the drawing of a kanji behind it.
TEST(TextConversion, JoinsKanaForTheJapaneseCodes) {
    const std::string parts = "か\u3099ハ\u309Aウ\u3099う\u3099葛\U000E0100城\uFE00\u3099";
    EXPECT_EQ(plat::Utf8FromNarrow(*TextConversion("UTF-8", "SJIS").Convert(parts)), "がパヴう゛葛城゛");
    EXPECT_EQ(TextConversion("UTF-8", "EUC-JP").Convert(parts),
              TextConversion("UTF-8", "EUC-JP").Convert("がパヴう゛葛城゛"));
    const std::string wide = *TextConversion("UTF-8", "UNICODE").Convert(parts);
    EXPECT_EQ(wide.size(), 28u); // as it was
}

TEST(QuotedPrintable, EncodesWithinShortLines) {
    EXPECT_EQ(EncodeQuotedPrintable("a=b_ \t\xE3~"), "a=3Db=5f \t=e3~");
    EXPECT_EQ(EncodeQuotedPrintable(std::string(75, 'a') + "\r\n" + std::string(76, 'b')),
              std::string(75, 'a') + "\r\n" + std::string(75, 'b') + "=\r\nb");
    std::string line;
    for (int i = 0; i < 25; ++i) line += "=3D";
    EXPECT_EQ(EncodeQuotedPrintable(std::string(100, '=')),
              line + "=\r\n" + line + "=\r\n" + line + "=\r\n" + line);
}

TEST(QuotedPrintable, DecodesWhatItUnderstands) {
    for (const auto& [text, plain] : std::initializer_list<std::pair<std::string, std::string>>{
             {"a=\r\nb=\rc=\nd", "abcd"},
             {"=e3=81=82x", "あx"},
             {"=4", "=4"},
             {"x=", "x="},
             {"=41=", "A="},
             {"=zz=4z=", "=zz=4z="},
             {"==41", "=A"},
         })
        EXPECT_EQ(DecodeQuotedPrintable(text), plain);
}

TEST(NewLines, AreRewrittenOrRemoved) {
    const std::string text = "a\r\nb\rりんご\nd\x83"; // in UTF-8, whose last byte could begin a character
    EXPECT_EQ(ConvertNewLines(text, 0), "a\r\nb\r\nりんご\r\nd\x83");
    EXPECT_EQ(ConvertNewLines(text, 1), "a\nb\nりんご\nd\x83");
    EXPECT_EQ(ConvertNewLines(text, 2), "a\rb\rりんご\rd\x83");
    EXPECT_EQ(ConvertNewLines(text, -1), "abりんごd\x83");
}

TEST(Trim, RemovesBlanksOfOneSide) {
    std::string left = " \t\r\nabc ", right = left;
    TrimStringLeft(left);
    TrimStringRight(right);
    EXPECT_EQ(left, "abc ");
    EXPECT_EQ(right, " \t\r\nabc");
}
