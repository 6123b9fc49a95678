#include "engine/core/value/ozr_date.h"
#include "engine/lang/ozr_message_catalog.h"
#include "engine/lang/package_descriptions.h"
#include "engine/lang/runtime_versions.h"
#include "platform/base/files/files.h"
#include "platform/base/text/codepage.h"
#include "tests/places.h"
#include "xml/dom/xml_markup.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

const std::string languages = SourcePath("lang");

std::string Narrow(const char* utf8) {
    return plat::NarrowFromUtf8(utf8);
}

// A program's folder with languages that a test writes.
class Installation {
public:
    std::string Folder(int language) const {
        return folder_.Name() + "/settings.v41/lang/" + std::to_string(language);
    }
    void Write(int language, const std::string& file, const std::string& text) const {
        std::filesystem::create_directories(Folder(language));
        ASSERT_FALSE(plat::WriteFile(Folder(language) + "/" + file, text));
    }
    const std::string& Name() const { return folder_.Name(); }

private:
    plat::TempFolder folder_;
};

class HostLanguage : public OzrLangContext {
public:
    bool accepts = true;
    std::string opened;

protected:
    bool OpenLanguageFolder(const std::string& folder) override {
        opened = folder;
        return accepts;
    }
    std::string CaptionFontFace() const override { return "Caption"; }
};

} // namespace

TEST(Language, IsEnglishWithoutFiles) {
    Installation empty;
    OzrLangContext language;
    EXPECT_FALSE(language.Load("lang", LanguageId::Japanese, empty.Name()));
    EXPECT_EQ(language.Code(), "en");
    EXPECT_EQ(language.Id(), LanguageId::English);
    EXPECT_EQ(language.CodePage(), 932);
    EXPECT_EQ(language.GetFontFace(0, 0), "Tahoma");
    EXPECT_EQ(language.GetFontFace(0, 8), "Courier New");
    OzrMessageCatalog messages(language);
    EXPECT_EQ(messages.Format("Ozr", 304, {"Car"}), "Class 'Car' not found");
    EXPECT_EQ(messages.Format("OZR", 320, {"x"}), "Runtime error \r\nx");
}

TEST(Language, ReadsTheJapaneseFiles) {
    OzrLangContext language;
    ASSERT_TRUE(language.ReadSystemXml(languages + "/1041/system.xml"));
    EXPECT_EQ(language.Id(), LanguageId::Japanese);
    EXPECT_EQ(language.GetFontFace(0, 8), Narrow("ＭＳ ゴシック"));
    EXPECT_EQ(language.Locale().dayNames[1], Narrow("火"));
    EXPECT_NE(language.GetLocaleValue("head_kinsoku").GetText().find(Narrow("。")), std::string::npos);
    EXPECT_EQ(OzrMessageCatalog(language).Format("OZR", 304, {"Car"}),
              Narrow("クラス 'Car' は見つかりません。"));
    // Two bytes of "ソ" and "表" look like a "\" and stay.
    EXPECT_EQ(FormatMessage(Narrow("ソn表n\\n%s"), {"C:\\new"}), Narrow("ソn表n\r\nC:\\new"));
}

TEST(Language, KnowsTheEras) {
    for (const char* folder : {"/1033", "/1041"}) {
        OzrLangContext language;
        ASSERT_TRUE(language.ReadSystemXml(languages + folder + "/system.xml"));
        const OzrLocale& locale = language.Locale();
        ASSERT_TRUE(GetFirstDatedEra(locale));
        EXPECT_EQ(GetEraNameForDate(locale, 2019, 4, 30), Narrow("平成"));
        EXPECT_EQ(GetEraNameForDate(locale, 2019, 5, 1), Narrow("令和"));
        EXPECT_EQ(ParseDateText(&locale, "R1/5/1"), MakeDateSerial(2019, 5, 1, 0, 0, 0));
    }
    OzrLocale locale;
    for (const int year : {1926, 1868, 1989, 1912})
        locale.AddEra(
            {.startYear = year, .startMonth = 1, .startDay = 1, .name = std::to_string(year), .symbol = "X"});
    locale.AddEra({.startYear = 2000, .startMonth = 1, .startDay = 1, .name = "1989", .symbol = "Y"});
    std::vector<int> starts, previous;
    for (const OzrEraEntry& era : locale.eras) {
        starts.push_back(era.startYear);
        previous.push_back(era.previousStartYear);
    }
    EXPECT_EQ(starts, (std::vector{1868, 1912, 1926, 1989}));
    EXPECT_EQ(previous, (std::vector{0, 1867, 0, 1925})); // of the era before it when it came
}

TEST(Language, FallsBackToTheEnglishFolder) {
    Installation installed;
    installed.Write(
        LanguageId::English, "system.xml",
        "<config><locale><lang type='1' value='xx'/><size type='0' value=' 12 '/><none type='1' value=''/>"
        "<codepage type='1' value='x'/></locale><fontset><font kind='0' face='0' name='A' sizebase='90'/>"
        "<font kind='0' face='9' name='B'/><font kind='1073741824' name='C'/></fontset></config>");
    HostLanguage language;
    ASSERT_TRUE(language.Load("lang", LanguageId::Japanese, installed.Name()));
    EXPECT_EQ(language.opened, installed.Folder(LanguageId::English));
    EXPECT_EQ(language.GetFontFace(0, 8), "Caption");
    ASSERT_TRUE(language.Load("lang", LanguageId::English, installed.Name()));
    EXPECT_EQ(language.GetFontFace(0, 0), "A");
    EXPECT_EQ(language.GetFontFace(0, 8), "B");
    EXPECT_EQ(language.GetFontFace(1, 0), "");
    EXPECT_EQ(language.GetFontFace(1 << 30, 0), "");
    EXPECT_EQ(language.Code(), "xx");
    EXPECT_EQ(language.CodePage(), 932); // a text is no number
    EXPECT_EQ(language.GetLocaleValue("size").Integer(), 12);
    EXPECT_EQ(language.GetLocaleValue("none").Type(), OzrDataType::Null);
    EXPECT_FALSE(language.Locale().eras.empty()); // the file has no dates
    language.accepts = false;
    EXPECT_FALSE(language.Load("lang", LanguageId::English, installed.Name()));
}

TEST(Language, NamesTheEncodingOfDocuments) {
    Installation installed;
    const auto load = [&](const std::string& codePage, const std::string& encoding) {
        installed.Write(LanguageId::English, "system.xml",
                        "<config><locale><codepage type='0' value='" + codePage +
                            "'/><encoding type='1' value='" + encoding + "'/></locale></config>");
        OzrLangContext language;
        EXPECT_TRUE(language.Load("lang", LanguageId::English, installed.Name()));
        return xmlNativeEncoding;
    };
    EXPECT_EQ(load("932", "Windows-31J"), "Windows-31J");
    EXPECT_EQ(load("1252", "ISO-8859-1"), "Windows-31J"); // texts stay what they are
    EXPECT_EQ(load("932", "Shift_JIS"), "Shift_JIS");
}

TEST(Language, ComesFromTheEnvironment) {
    const auto of = [](const char* all, const char* lang) {
        setenv("LC_ALL", all, 1);
        setenv("LANG", lang, 1);
        unsetenv("LC_MESSAGES");
        return LanguageId::OfUser();
    };
    EXPECT_EQ(of("", "ja_JP.UTF-8"), LanguageId::Japanese);
    EXPECT_EQ(of("C", "ja_JP.UTF-8"), LanguageId::English);
    EXPECT_EQ(of("ja", "en_US"), LanguageId::Japanese);
    EXPECT_EQ(of("", "jam_JM"), LanguageId::English);
    EXPECT_EQ(of("", ""), LanguageId::English);
}

TEST(Messages, TakeTypedArguments) {
    const struct {
        const char* format;
        MessageArguments arguments;
        const char* text;
    } cases[] = {
        {"'%s' of %s", {"a"}, "'a' of "},
        {"%s %d", {12, "x", 3}, "12 x"},
        {"%2$s, %1$s, %s, %9$s.", {"a", "b"}, "b, a, a, ."},
        {"%x %08x %4d", {255, -1, 7}, "ff ffffffff    7"},
        {"100% '%.' %% %s", {"%s\\n"}, "100% '%.' % %s\\n"},
        {"%d %s", {2.9, 2.5}, "2 2.5"},
        {"a\\nb%", {}, "a\r\nb%"},
    };
    for (const auto& each : cases) EXPECT_EQ(FormatMessage(each.format, each.arguments), each.text);
}

TEST(Messages, ComeFromTheFolderFirst) {
    Installation installed;
    installed.Write(LanguageId::English, "system.xml", "<config/>");
    installed.Write(LanguageId::English, "ozr_msg.xml",
                    "<message><c304>No %s!</c304><c304>second</c304></message>");
    installed.Write(LanguageId::English, "func_msg.xml", "<message><c4>broken");
    installed.Write(LanguageId::English, "own_msg.xml", "<message><c1>Mine</c1></message>");
    OzrLangContext language;
    ASSERT_TRUE(language.Load("lang", LanguageId::English, installed.Name()));
    OzrMessageCatalog messages(language);
    EXPECT_EQ(messages.Format("ozr", 304, {"Car"}), "No Car!");
    EXPECT_EQ(messages.Format("OZR", 179), "Divided by 0"); // built in
    EXPECT_EQ(messages.Format("FUNC", 4), "Wrong argument value");
    EXPECT_EQ(messages.Format("debug", 7), "unknown message code (debug-7)");
    EXPECT_EQ(messages.Format("own", 1), "unknown message code (own-1)");
    EXPECT_EQ(messages.Format("../1033/ozr", 304), "unknown message code (../1033/ozr-304)");

    messages.AddCatalogue("Own", installed.Folder(LanguageId::English) + "/own_msg.xml");
    messages.AddCatalogue("own", "elsewhere");
    EXPECT_EQ(messages.Format("own", 1), "Mine");
    messages.RemovePackageCatalogues();
    EXPECT_EQ(messages.Format("own", 1), "unknown message code (own-1)");
}

TEST(PackageDescriptions, FallBackToEnglish) {
    Installation installed;
    for (const int id : {LanguageId::English, LanguageId::Japanese})
        installed.Write(id, "system.xml", "<config/>");
    installed.Write(LanguageId::English, "shapes_def.xml",
                    "<package><description>All <b>shapes</b></description><class name='Square'>"
                    "<description>Four sides</description><property "
                    "name='side'><description>Length</description></property>"
                    "<method name='draw'><description>Draws</description></method>"
                    "<method name='draw' overload='true'><description>Draws there</description></method>"
                    "</class></package>");
    OzrLangContext language;
    ASSERT_TRUE(language.Load("lang", LanguageId::Japanese, installed.Name()));
    const PackageDescriptions shapes(language, "Shapes");
    using enum PackageDescriptions::Member;
    EXPECT_EQ(shapes.OfPackage(), "All shapes");
    EXPECT_EQ(shapes.OfClass("Square"), "Four sides");
    EXPECT_EQ(shapes.OfMember("Square", Property, "side"), "Length");
    EXPECT_EQ(shapes.OfMember("Square", Method, "draw"), "Draws");
    EXPECT_EQ(shapes.OfMember("Square", Method, "draw", true), "Draws there");
    EXPECT_EQ(shapes.OfMember("Square", Event, "draw"), "");
    EXPECT_EQ(shapes.OfClass("Circle"), "");
    EXPECT_EQ(PackageDescriptions(language, "Other").OfPackage(), "");

    ASSERT_TRUE(language.ReadSystemXml(languages + "/1041/system.xml"));
    EXPECT_EQ(PackageDescriptions(language, "System").OfMember("builtin", Property, "length"),
              Narrow("配列の要素数"));
}

TEST(RuntimeVersions, MapCodes) {
    EXPECT_EQ(MapCompatibleVersionCode(0x4124), 19);
    EXPECT_EQ(MapCompatibleVersionCode(0x8124), 19);
    EXPECT_EQ(MapCompatibleVersionCode(0x4200), 0);
    EXPECT_EQ(MapCompatibleVersionCode(0x0110), 0);
    EXPECT_EQ(CompatibleCodeFromApiVersion(12), 0x4110);
    EXPECT_EQ(CompatibleCodeFromApiVersion(13), 0x4000);
}
