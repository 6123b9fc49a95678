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
    for (const char* name : {"槇田", "莉子", "莉奈", "茉由", "瑤子", "莉子,1\n槇田,2", "ﾖｳｺ", "ﾘﾝｺﾞ",
                             "ｻﾄｳ ﾀﾛｳ", "1,ﾘﾝｺﾞ", "高橋,ﾏｷ", "ｼﾞｮﾝ･ｽﾐｽ"}) {
        const std::string narrow = plat::NarrowFromUtf8(name);
        EXPECT_FALSE(IsJapaneseUtf8(InXml(narrow))) << name;
        EXPECT_EQ(DetectTextEncoding(narrow), encodingSjis) << name;
    }
    EXPECT_FALSE(IsJapaneseUtf8(InXml("\xC5\xBC"))) << "ﾅｼ";
}

TEST(TextEncodings, LeaveWordsOfAllLanguagesInUtf8) {
    for (const char* text :
         {"店A",   "3階B", "先生B", "今町",  "俊郎",  "☎x",     "下载",   "計數B", "係㗎", "莲",
          "[=节]", "⼈間", "힌트",  "제목a", "don’t", "ข้อความ", "გვერდი", "ገጽ",    "Đồng", "Al Akhḑar"}) {
        EXPECT_TRUE(IsJapaneseUtf8(InXml(text))) << text;
        EXPECT_EQ(DetectTextEncoding(text), encodingUtf8) << text;
    }
    for (const char* text :
         {"Дом", "Готово", "5 г", "Οδός", "«δ =»", "İ_mza", "į", "é", "café", "تم", "שלום"})
        EXPECT_EQ(DetectTextEncoding(text), encodingUtf8) << text;
}

TEST(TextEncodings, TellEucJpFromHalfWidthKatakana) {
    for (const char* text :
         {"日本語", "値の表", "さくら", "東京 山田直子", "品名,単価\n机,100\n", "佐藤\n伊藤\n山本\n"})
        EXPECT_EQ(DetectTextEncoding(SjisToEuc(plat::NarrowFromUtf8(text))), encodingEuc) << text;
    for (const char* text : {"ﾐｷ ﾅｵｺ ﾘｮｳﾍｲ", "ﾋﾝﾒｲ,ﾀﾝｶ\nﾂｸｴ,100\n", "ｶﾞｯｺｳ", "ﾔﾏﾓﾄ\nｲﾄｳﾕｷ\nｶﾄｳﾏｲ\n"})
        EXPECT_EQ(DetectTextEncoding(plat::NarrowFromUtf8(text)), encodingSjis) << text;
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
