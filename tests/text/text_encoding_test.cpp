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
        EXPECT_FALSE(IsRatherUtf8(InXml(narrow))) << name;
        EXPECT_EQ(DetectTextEncoding(narrow), encodingSjis) << name;
    }
    for (const char* name : {"ﾅｼ", "ﾄｲﾚ用"}) // which are sound UTF-8 as well
        EXPECT_FALSE(IsRatherUtf8(InXml(plat::NarrowFromUtf8(name)))) << name;
}

TEST(TextEncodings, LeaveWordsOfAllLanguagesInUtf8) {
    for (const char* text : {"店A",   "3階B",   "先生B",  "今町", "俊郎", "☎x",       "下载", "計數B",
                             "係㗎",  "莲",     "[=节]",  "⼈間", "힌트", "제목a",    "é",    "café",
                             "don’t", "ข้อความ", "გვერდი", "ገጽ",   "Đồng", "Al Akhḑar"}) {
        EXPECT_TRUE(IsRatherUtf8(InXml(text))) << text;
        EXPECT_EQ(DetectTextEncoding(text), encodingUtf8) << text;
    }
    for (const char* text : {"Дом", "Готово", "5 г", "Οδός", "«δ =»", "İ_mza", "į", "تم", "שלום"})
        EXPECT_EQ(DetectTextEncoding(text), encodingUtf8) << text;
}

TEST(TextEncodings, TellEucJpFromHalfWidthKatakana) {
    for (const char* text : {"日本語", "値の表", "さくら", "東京 山田直子", "品名,単価\n机,100\n"})
        EXPECT_EQ(DetectTextEncoding(SjisToEuc(plat::NarrowFromUtf8(text))), encodingEuc) << text;
    for (const char* text :
         {"ﾐｷ ﾅｵｺ ﾘｮｳﾍｲ", "ﾋﾝﾒｲ,ﾀﾝｶ\nﾂｸｴ,100\n", "ｶﾞｯｺｳ", "ｺｰﾋｰ,211\nｺｳﾁｬ,460\nﾁｰｽﾞ,96\nｽｼ,471\n"})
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
        {plat::NarrowFromUtf8("渡邊浩二_0412.csv"), "_", 8, 8}, // 邊 and half of 浩 are one in UTF-8
        {plat::NarrowFromUtf8("★★★★★★★★★★★★★★★★★★★★★表 1"), "\\", nowhere, nowhere},
        {plat::NarrowFromUtf8("いいあい"), "\xA2\x82", nowhere, nowhere},
        {"りんご|みかん|", "|", 9, 19}, // yet to be converted
        {"りんごりんごりんごりんごりんご|1みかんみかんみかんみかんみかん", "|", 45, 45},
        {"Weiß|Müller", "|", 5, 5},
        {"a|b|", "|", 1, 3},
    };
    for (const Case& each : cases) {
        EXPECT_EQ(static_cast<int>(FindInScriptText(each.text, each.sought)), each.first) << each.text;
        EXPECT_EQ(static_cast<int>(FindLastInScriptText(each.text, each.sought, each.text.size())), each.last)
            << each.text;
    }
}

} // namespace
