#include "platform/base/files/files.h"
#include "platform/base/system/library.h"
#include "tests/places.h"
#include "xml/dom/xml_dom.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

using Convert = bool(const char*, const char*);

// A copy of the library with templates of its own beside it.
class TevconvTest : public testing::Test {
protected:
    void SetUp() override {
        std::filesystem::copy(BuildPath("bin/tevconv.so"), folder.Name() + "/tevconv.so");
        Write("tevHeader.txt", "<script>\r\n");
        Write("pageTemplate.txt", "[TARROW_PAGE_TITLE|TARROW_PAGE_URL]\n"
                                  "TARROW_PAGE_REQUESTHEADERS-TARROW_PAGE_RESPONSEHEADERS"
                                  "TARROW_PAGE_POSTDATA|TARROW_PAGE_CONTENT|TARROW_PAGE_CONTENT\r\n");
        library = plat::Library::Load(folder.Name() + "/tevconv.so");
        ASSERT_TRUE(library);
        convert = library->Find<Convert>("ConvertXMLToTev");
        ASSERT_TRUE(convert);
    }
    void Write(const std::string& name, const std::string& text) {
        ASSERT_FALSE(plat::WriteFile(folder.Name() + "/" + name, text));
    }
    std::string Written() { return plat::ReadFile(output).value_or("no file"); }
    std::string Converted(const std::string& requests) {
        const std::string log =
            "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n\r\n<httplog>\r\n" + requests +
            "</httplog>\r\n";
        EXPECT_TRUE(convert(log.c_str(), output.c_str()));
        return Written();
    }

    plat::TempFolder folder;
    std::string output = folder.Name() + "/log.tev";
    std::shared_ptr<plat::Library> library;
    Convert* convert = nullptr;
};

const char twoRequests[] =
    "<request uri=\"http://a/?x=1&amp;y\" method=\"POST\"><header><parameter name=\"Content-Type\" "
    "value=\"a&lt;b\" />"
    "<parameter name=\"X\" /></header><body>k=\xE3\x81\x82\nz</body><response status=\"200\"><header>"
    "<parameter name=\"Server\" value=\"\xE8\xA1\xA8\" /></header><body>&lt;a&gt; "
    "&quot;&amp;&quot;</body></response>"
    "</request><request uri=\"x-TARROW_PAGE_URL\"><body></body></request>";

} // namespace

TEST_F(TevconvTest, FillsOnePageForEachRequest) {
    EXPECT_EQ(Converted(twoRequests),
              "<script>\r\n"
              "[http://a/?x=1&y|http://a/?x=1&y]\r\n"
              "Content-Type: a&lt;b\r\r\nX: \r\r\n-Server: &#x8868;\r\r\n"
              "k=&#x3042;&#x000A;z|&lt;a&gt; &quot;&amp;&quot;|&lt;a&gt; &quot;&amp;&quot;\r\n"
              "[x-x-TARROW_PAGE_URL|x-TARROW_PAGE_URL]\r\n-||\r\n"
              "</script>");
    EXPECT_EQ(Converted(""), "<script>\r\n</script>");
}

TEST_F(TevconvTest, ReportsFailuresAndLeavesTheOldFile) {
    Write("log.tev", "old");
    EXPECT_FALSE(convert("<httplog><request></httplog>", output.c_str()));
    EXPECT_FALSE(convert("<httplog/>", (folder.Name() + "/missing/log.tev").c_str()));
    EXPECT_FALSE(convert("<httplog/>", "/dev/full"));
    for (const char* name : {"pageTemplate.txt", "tevHeader.txt"}) {
        std::filesystem::remove(folder.Name() + "/" + name);
        EXPECT_FALSE(convert("<httplog/>", output.c_str()));
    }
    EXPECT_EQ(Written(), "old");
}

TEST_F(TevconvTest, ShipsTemplatesThatGiveXml) {
    const auto shipped = plat::Library::Load(BuildPath("bin/tevconv.so"));
    ASSERT_TRUE(shipped);
    const std::string log = std::string("<httplog>") + twoRequests + "</httplog>";
    ASSERT_TRUE(shipped->Find<Convert>("ConvertXMLToTev")(log.c_str(), output.c_str()));
    const std::string script = Written();
    xmlTextReader reader(script.c_str());
    xmlParser parser;
    ASSERT_TRUE(parser.Parse(reader)) << parser.GetErrorText() << "\n" << script;
    const auto document = xmlAdopt(parser.DetachDocument());
    EXPECT_EQ(document->SelectNodes("/script/page").GetLength(), 2);
    EXPECT_EQ(document->SelectSingleNode("/script/page/url")->GetText(), "http://a/?x=1&y");
    EXPECT_EQ(document->SelectSingleNode("/script/page/content")->GetText(), "<a> \"&\"");
}
