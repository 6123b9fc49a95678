#include "tests/xml/xml_test_texts.h"

#include <fstream>

template <class Width>
class xmlParserTest : public testing::Test {
protected:
    // The text as far as the loader takes it: "" for a whole document, else the error.
    static std::string ErrorIn(std::string_view xml) {
        saxBytesReader source(xml);
        xmlBasicParser<Width> parser;
        try {
            return parser.Parse(source) ? "" : parser.GetErrorText();
        } catch (const xmlBasicDOMException<Width>& error) {
            return "code " + std::to_string(error.code) + " : line=" + std::to_string(parser.errorLine()) +
                   "/column=" + std::to_string(parser.errorColumn());
        }
    }
};
TYPED_TEST_SUITE(xmlParserTest, Widths);

TYPED_TEST(xmlParserTest, BuildsTheTree) {
    const struct {
        const char *xml, *kinds, *content;
    } cases[] = {
        {"<a>x<!--c-->y</a>", "3 8 3", "<a>x<!--c-->y</a>"},
        {"<a>x<![CDATA[]]>y</a>", "3", "<a>xy</a>"},
        {"<a><![CDATA[p]]><![CDATA[q]]></a>", "4", "<a><![CDATA[pq]]></a>"},
        {"<a>x<![CDATA[y]]>z</a>", "3 4 3", "<a>x<![CDATA[y]]>z</a>"},
        {"<a>1 &amp;\n&#50;</a>", "3", "<a>1 &amp;\n2</a>"},
        {"<a> <b/>\r\n</a>", "3 1 3", "<a> <b/>\n</a>"},
        {"<!DOCTYPE a [<!ENTITY e 'v<b/>w'>]><a>&e;</a>", "3 1 3", "<a>v<b/>w</a>"},
        {"<!--c--><?i j?>\n<a/>\n<!--d--><?i k?>\n", "", "<a/><!--d-->\r\n<?i k?>"},
        {"<p:r b='2' xmlns:p='u' xmlns='v' p:a='1' xml:lang='ja'/>", "",
         "<p:r xmlns:p=\"u\" xmlns=\"v\" b=\"2\" p:a=\"1\" xml:lang=\"ja\"/>"},
        {"<a xmlns='u'><b xmlns=''/></a>", "1", "<a xmlns=\"u\"><b xmlns=\"\"/></a>"},
    };
    for (const auto& [xml, kinds, content] : cases) {
        Tree<TypeParam> t(xml);
        std::string found;
        for (const auto* child : t.root->GetChildNodes())
            found += (found.empty() ? "" : " ") + std::to_string(child->nodeType());
        EXPECT_EQ(found, kinds) << xml;
        EXPECT_EQ(Utf8(t.document->GetContentXML()), content);
    }
    Tree<TypeParam> t("<p:r xmlns:p='u' p:a='1' b='2'><b/></p:r>");
    EXPECT_EQ(t.root->GetAttributes()->Item(0)->GetNamespaceURI(), t.T("http://www.w3.org/2000/xmlns/"));
    EXPECT_EQ(t.root->GetAttributes()->Item(1)->GetNamespaceURI(), t.T("u"));
    EXPECT_EQ(t.root->GetLocalName(), t.T("r"));
    EXPECT_EQ(t.root->firstChild()->GetLocalName(), t.T(""));
}

TYPED_TEST(xmlParserTest, TellsWhatIsWrongAndWhere) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "no element found : line=1/column=0"},
        {"<a>\n<b></a>", "mismatched tag : line=2/column=5"},
        {"<a>\n\n<b", "unclosed token : line=3/column=0"},
        {"<a>\x01</a>", "not well-formed (invalid token) : line=1/column=3"},
        {"<a>\xE3\x81</a>", "not well-formed (invalid token) : line=1/column=3"},
        {"<a b='1' b='2'/>", "duplicate attribute : line=1/column=9"},
        {"<p:a/>", "unbound prefix : line=1/column=0"},
        {"<?xml version='1.0' encoding='SJIS'?><a/>", "unknown encoding : line=1/column=30"},
        {"<?xml version='1.0' encoding='Windows-31J'?><a/>", "unknown encoding : line=1/column=30"},
        {"<!DOCTYPE a [<!ENTITY e SYSTEM '/etc/hostname'>]><a>&e;</a>",
         "error in processing external entity reference : line=1/column=52"},
    };
    for (const auto& [xml, error] : cases) EXPECT_EQ(this->ErrorIn(xml), error) << xml;
}

TYPED_TEST(xmlParserTest, SurvivesHostileTexts) {
    std::string bomb = "<!DOCTYPE r [<!ENTITY e0 'lollollol'>";
    std::string chain = bomb;
    const auto reference = [](int number) { return "&e" + std::to_string(number) + ";"; };
    const auto entity = [](int number, const std::string& value) {
        return "<!ENTITY e" + std::to_string(number) + " '" + value + "'>";
    };
    for (int level = 1; level < 12; ++level) {
        std::string ten;
        for (int copy = 0; copy < 10; ++copy) ten += reference(level - 1);
        bomb += entity(level, ten);
    }
    for (int level = 1; level < 20'000; ++level) chain += entity(level, reference(level - 1));
    EXPECT_NE(this->ErrorIn(bomb + "]><r>&e11;</r>").find("amplification factor"), std::string::npos);
    EXPECT_NE(this->ErrorIn(bomb + "]><r a='&e11;'/>").find("amplification factor"), std::string::npos);
    EXPECT_NE(this->ErrorIn(chain + "]><r>&e19999;</r>").find("line=1/column="), std::string::npos);
    chain.resize(chain.find(entity(4000, reference(3999))));
    EXPECT_EQ(this->ErrorIn(chain + "]><r a='&e3999;'>&e3999;</r>"), "");

    std::string open, names;
    for (int level = 0; level < 300'000; ++level) open += "<a>";
    EXPECT_EQ(this->ErrorIn(open), "no element found : line=1/column=900000");
    // A search for each attribute would take minutes here, whether the names are ASCII or not.
    for (int number = 0; number < 50'000; ++number) names += " a" + std::to_string(number) + "=''";
    EXPECT_EQ(this->ErrorIn("<r" + names + "/>"), "");
    EXPECT_EQ(this->ErrorIn("<r あ=''" + names + "/>"), "");
}

TYPED_TEST(xmlParserTest, RefusesEveryTruncatedText) {
    const std::string xml =
        "<?xml version='1.0'?><!DOCTYPE r [<!ENTITY e 'v'>]><r あ='&lt;'>い<!-- c --><![CDATA[]]]]>"
        "<?i j?>&e;&#x3042;</r>";
    for (size_t length = 0; length < xml.size(); ++length)
        EXPECT_NE(this->ErrorIn(xml.substr(0, length)), "") << length;
    EXPECT_EQ(this->ErrorIn(xml), "");
}

// Encodings

TYPED_TEST(xmlParserTest, ReadsTheEncodingsThatExpatKnowsAndEucJp) {
    using namespace std::string_literals;
    const std::pair<std::string, const char*> cases[] = {
        {"\xEF\xBB\xBF<a>あ</a>", "あ"},
        {"\xEF\xBB\xBF<?xml version='1.0' encoding='euc-jp'?><a>あ</a>", "あ"}, // the mark wins
        {"\xFF\xFE<\0a\0>\0B0<\0/\0a\0>\0"s, "あ"},
        {"<?xml version='1.0' encoding='us-ascii'?><a>a</a>", "a"},
        {"<?xml version='1.0' encoding='euc-jp'?><a>\xA4\xA2\x8E\xB1\xB0\xA1\xCF\xC3</a>", "あｱ亜話"},
        // Bytes that begin nothing hide no markup.
        {"<?xml version='1.0' encoding='EUC-JP'?><a>x\x80\xA0\xFF<b/></a>", "x\xC2\x80\xC2\xA0\xEF\xA3\xB3"},
    };
    for (const auto& [xml, text] : cases) EXPECT_EQ(Utf8(Load<TypeParam>(xml)->GetText()), text) << xml;
    EXPECT_EQ(this->ErrorIn("<?xml version='1.0' encoding='EUC-JP'?><a>\xA4</a>"),
              "not well-formed (invalid token) : line=1/column=42");
}

TEST(xmlParserWidthTest, TextsBeyondTheNarrowOnes) {
    const char* latin = "<?xml version='1.0' encoding='ISO-8859-1'?><a>\xE9\xA9</a>";
    EXPECT_EQ(Load<std::string>(latin)->GetText(), "ec");
    EXPECT_EQ(Load<std::u16string>(latin)->GetText(), u"\u00E9\u00A9");
    const char* rare = "<?xml version='1.0' encoding='EUC-JP'?><a>\x8F\xB0\xA1</a>";
    EXPECT_EQ(Load<std::string>(rare)->GetText(), "?");
    EXPECT_EQ(Load<std::u16string>(rare)->GetText(), u"\u4E02");

    saxBytesReader source("<a>\n<한/></a>");
    xmlParser parser;
    EXPECT_EQ(ErrorOf<std::string>([&] { parser.Parse(source); }), xmlDOMErrors::INVALID_CHARACTER_ERR);
    EXPECT_EQ(parser.errorLine(), 2);
    // Two names may become one.
    EXPECT_EQ(Tree<std::string>("<a é='1' e='2'/>").Markup(), "<a e=\"2\"/>");
}

TEST(xmlParserWidthTest, ReadsTheNativeEncodingIntoNarrowTexts) {
    const std::string head = "<?xml version='1.0' encoding='shift_jis'?><a>";
    const std::string text = "\x82\xA0\xB1\x83\x5C\x80\xA0\xFD\xFE\xFF";
    auto document = Load<std::string>(head + text + "<b/></a>");
    EXPECT_EQ(document->GetText(), text);
    EXPECT_EQ(document->GetXML(),
              "<?xml version=\"1.0\" encoding=\"Shift_JIS\"?>\r\n<a>" + text + "<b/></a>");
    EXPECT_EQ(Load<std::string>(document->GetXML())->GetText(), text);

    // Pairs that stand for nothing here cost no document.
    EXPECT_EQ(Load<std::string>(head + "\x82\x41x</a>")->GetText(), "?x");
    EXPECT_EQ(Load<std::string>("<?xml version='1.0' encoding='EUC-JP'?><a>\xA3\xA2x</a>")->GetText(), "?x");

    const std::string cut = head + "\x82</a>";
    saxBytesReader source(cut);
    xmlParser parser;
    EXPECT_FALSE(parser.Parse(source));
    EXPECT_EQ(parser.GetErrorText(), "not well-formed (invalid token) : line=1/column=45");
}

// Sources

TEST(xmlTextReaderTest, DeliversLinesWithOneKindOfEnd) {
    xmlTextReader reader("a\r\nbc\rd\n\n");
    char buffer[3];
    std::vector<std::string> lines;
    while (const int count = reader.Read(buffer, 2)) lines.emplace_back(buffer, buffer + count);
    EXPECT_EQ(lines, (std::vector<std::string>{"a\n", "bc", "\n", "d\n", "\n"}));
}

TYPED_TEST(xmlParserTest, LoadsFilesAndTextsOneAfterTheOther) {
    const std::string path = testing::TempDir() + "xml_parser_test.xml";
    xmlBasicParser<TypeParam> parser;
    std::ofstream(path) << "<?xml version='1.0' encoding='EUC-JP'?><a>" << std::string(40'000, 'x') << "</a>";
    ASSERT_TRUE(parser.ParseFile(path));
    EXPECT_FALSE(parser.ParseFile(path + ".missing"));
    auto document = xmlAdopt(parser.DetachDocument());
    EXPECT_EQ(document->GetText().size(), 40'000u);
    EXPECT_EQ(Utf8(document->xmlEncoding), "EUC-JP");
    std::remove(path.c_str());

    xmlTextReader text("<b/>");
    ASSERT_TRUE(parser.Parse(text));
    document = xmlAdopt(parser.DetachDocument());
    EXPECT_EQ(Utf8(document->xmlEncoding), "");
    EXPECT_EQ(Utf8(document->xmlVersion), "1.0");
}

// Writing

TYPED_TEST(xmlParserTest, WritesWhatItCanReadBack) {
    Tree<TypeParam> t("<r/>");
    auto& document = *t.document;
    const auto T = t.T;
    const auto add = [&](xmlBasicNode<TypeParam>* node) { xmlAdopt(t.root->AppendChild(node)); };
    t.root->SetAttribute(T("a"), T("\"<&>'\t\r\nー表"));
    add(document.CreateTextNode(T("\"<&>' ー表\n")));
    add(document.CreateElement(T("e")));
    xmlAdopt(t.root->lastChild()->AppendChild(document.CreateTextNode(T(""))));
    add(document.CreateCDATASection(T("<a>]]>]]]>")));
    add(document.CreateComment(T("a--b---")));
    add(document.CreateProcessingInstruction(T("i"), T("a?>b")));
    const std::string markup =
        "<r a=\"&quot;&lt;&amp;&gt;'&#9;&#13;&#10;ー表\">&quot;&lt;&amp;&gt;' ー表\n<e></e>"
        "<![CDATA[<a>]]]]><![CDATA[>]]]]]><![CDATA[>]]><!--a- -b- - - --><?i a? >b?></r>";
    EXPECT_EQ(t.Markup(), markup);

    Tree<TypeParam> again(markup);
    EXPECT_EQ(again.root->GetAttribute(T("a")), t.root->GetAttribute(T("a")));
    EXPECT_EQ(again.Find("/r/#cdata-section")->GetNodeValue(), T("<a>]]>]]]>"));
    EXPECT_EQ(Tree<TypeParam>(again.Markup()).Markup(), again.Markup());
    EXPECT_EQ(Utf8(t.root->GetAttributes()->Item(0)->GetXML()), markup.substr(3, markup.find("\">") - 2));
    const bool isNarrow = std::is_same_v<TypeParam, std::string>;
    EXPECT_EQ(Utf8(document.GetStartMarkup()), std::string("<?xml version=\"1.0\" encoding=\"") +
                                                   (isNarrow ? "Shift_JIS" : "ISO-8859-1") + "\"?>\r\n");
}
