#include "engine/text/text_encoding.h"

#include "engine/text/japanese_codes.h"
#include "engine/text/narrow_find.h"
#include "engine/text/text_conversion.h"
#include "platform/base/text/codepage.h"

#include <gtest/gtest.h>

#include <string>

namespace {

std::string InXml(const std::string& text) {
    return "<n>" + text + "</n>";
}

TEST(TextEncodings, LeaveNamesInCodePage932) {
    for (const char* name :
         {"槇田", "莉子", "莉奈", "茉由", "皓男", "瑤子", "笙子", "茗荷谷", "ﾖｳｺ", "ﾘﾝｺﾞ", "ﾏｻﾔｽ", "ｻﾄｳ ﾀﾛｳ",
          "ｺﾞﾄｳ", "1,ﾘﾝｺﾞ", "佐藤", "高橋,ﾏｷ", "ｼﾞｮﾝ･ｽﾐｽ", "ﾏｶｹﾞ･ｼﾞｯｿｳｼﾞ"}) {
        const std::string narrow = plat::NarrowFromUtf8(name);
        EXPECT_NE(DetectTextEncoding(InXml(narrow)), encodingUtf8) << name;
        EXPECT_EQ(DetectFileEncoding(narrow), encodingSjis) << name;
    }
}

TEST(TextEncodings, LeaveWordsOfAllLanguagesInUtf8) {
    for (const char* text :
         {"店A", "3階B", "先生B", "今町", "俊郎", "●A", "☎x", "下载", "从B", "計數B", "係㗎", "⼈間", "힌트",
          "제목a", "ข้อความ", "გვერდი", "ገጽ", "Đồng", "Al Akhḑar"}) {
        EXPECT_EQ(DetectTextEncoding(InXml(text)), encodingUtf8) << text;
        EXPECT_EQ(DetectFileEncoding(text), encodingUtf8) << text;
    }
    for (const char* text :
         {"Дом", "Готово", "5 г", "Οδός", "«δ =»", "İ_mza", "į", "é", "café", "تم", "שלום"})
        EXPECT_EQ(DetectFileEncoding(text), encodingUtf8) << text;
}

// In UTF-8 with a letter behind it, each of these is also a pair of kanji in code page 932.
TEST(TextEncodings, LeaveEverydayKanjiWithALetterInUtf8) {
    for (int code = 0x889F; code <= 0x9872; ++code) {
        const std::string kanji =
            plat::Utf8FromNarrow(std::string{static_cast<char>(code >> 8), static_cast<char>(code)});
        for (char letter = '@'; letter <= '~'; ++letter) {
            const std::string text = kanji + letter;
            EXPECT_TRUE(IsUtf8Text(text) || text == "仔T") << text; // is the name 莉乃
        }
    }
}

TEST(TextEncodings, TellEucJpFromHalfWidthKatakana) {
    for (const char* text :
         {"日本語", "値の表", "さくら", "カタカナ", "東京 山田直子", "品名,単価\n机,100\n"})
        EXPECT_EQ(DetectFileEncoding(SjisToEuc(plat::NarrowFromUtf8(text))), encodingEuc) << text;
    for (const char* text : {"ﾐｷ ﾅｵｺ ﾘｮｳﾍｲ", "ﾋﾝﾒｲ,ﾀﾝｶ\nﾂｸｴ,100\n", "ｶﾞｯｺｳ"})
        EXPECT_EQ(DetectFileEncoding(plat::NarrowFromUtf8(text)), encodingSjis) << text;
}

TEST(NarrowFind, FindsNoHalfOfACharacter) {
    constexpr int nowhere = -1;
    struct Case {
        std::string text, sought;
        int first, last;
    };
    const Case cases[] = {
        {plat::NarrowFromUtf8("ポ|ポ|"), "|", 2, 5},
        {plat::NarrowFromUtf8("ポスター"), "|", nowhere, nowhere},
        {plat::NarrowFromUtf8("莉子"), "q", nowhere, nowhere},
        {plat::NarrowFromUtf8("★★★★★★★★★★★★★★★★★★★★★表 1"), "\\", nowhere, nowhere},
        {plat::NarrowFromUtf8("いいあい"), "\xA2\x82", nowhere, nowhere},
        {"りんご|みかん|", "|", 9, 19}, // yet to be converted
        {"a|b|", "|", 1, 3},
    };
    for (const Case& each : cases) {
        EXPECT_EQ(static_cast<int>(FindInScriptText(each.text, each.sought)), each.first) << each.text;
        EXPECT_EQ(static_cast<int>(FindLastInScriptText(each.text, each.sought, each.text.size())), each.last)
            << each.text;
    }
}

} // namespace
