// How long documents live that scripts hold, and how they are read and written by way of scripts' files.
#include "engine/classes/packages.h"
#include "engine/classes/xml/xml_node_object.h"
#include "engine/classes/xml/xml_text_io.h"
#include "platform/base/text/codepage.h"
#include "tests/vm/test_host.h"
#include "xml/dom/xml_registry.h"

#include <gtest/gtest.h>

namespace {

class CountedElement : public xmlElement {
public:
    CountedElement() { alive++; }
    ~CountedElement() override { alive--; }
    static inline int alive = 0;
};

// A script's file: gives its lines one by one, and keeps what is written.
class FileObject : public OzrObject {
public:
    enum : int { ReadLine = 900, Read, WriteString };
    using OzrObject::OzrObject;

    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override {
        switch (id) {
        case ReadLine:
            if (lines.empty()) return result.SetNull(), true;
            result.SetString(lines.front());
            lines.erase(lines.begin());
            return true;
        case Read: result.SetString("<whole/>"); return true;
        case WriteString: written = arguments[0].Text(); return canWrite;
        default: return OzrObject::CallMethod(id, arguments, result);
        }
    }

    std::vector<std::string> lines;
    std::string written;
    bool canWrite = true;
};

constexpr OzrPropertyEntry properties[] = {
    {.name = "PathName", .id = PropertyId::Value, .type = OzrDataType::String}};
constexpr OzrMethodEntry methods[] = {
    {.name = "ReadLine", .id = FileObject::ReadLine},
    {.name = "Read", .id = FileObject::Read},
    {.name = "WriteString", .id = FileObject::WriteString, .minArguments = 1, .maxArguments = 1},
};
constexpr OzrClassEntry fileClass{.name = "TestFile",
                                  .baseClass = "Object",
                                  .factory = MakeObject<FileObject>,
                                  .properties = properties,
                                  .methods = methods};
constexpr const OzrClassEntry* classes[] = {&fileClass};
constexpr OzrPackageEntry filePackage{.name = "Test", .classes = classes};

class Silence : public OzrShell {
    bool PostShellMessage(std::unique_ptr<ShellMessage>) override { return true; }
};

class XmlFiles : public testing::Test {
protected:
    static std::vector<const OzrPackageEntry*> Packages() {
        std::vector<const OzrPackageEntry*> all(AllPackages().begin(), AllPackages().end());
        all.push_back(&filePackage);
        return all;
    }

    Silence shell_;
    OzrClassManager classes_{OzrClassCatalog::Get(Edition::Run, 0, Packages())};
    OzrContext context_{shell_, classes_};
    NodeRef<FileObject> file_ = NodeRef<FileObject>::Adopt(
        static_cast<FileObject*>(context_.Objects().CreateObjectByClassName("TestFile", {})));
    OzrData target_ = OzrData::OfReference(file_.get());
};

} // namespace

TEST(XmlObjects, LetGoOfDocumentsWithTheirLastHolder) {
    RegisterElementFactoryWithCodes(0, 0, "e", []() -> xmlElement* { return new CountedElement; });
    {
        TestHost host;
        const std::string printed = host.Run(R"(
            Array kept;
            var doc = new xmlDocument("<e a='1'><e><e/></e><e/></e>");
            var inner = doc.documentElement.firstChild.firstChild;
            inner.attributes;
            inner.parentNode.childNodes;
            for (var node = inner; node != null; node = node.parentNode) node.selectNodes("//e");
            doc = null;
            node = null;
            print(_GetObjectCount("xmlNode"), inner.ownerDocument.getElementsByTagName("e").length);
            inner = inner.ownerDocument.createElement("e").appendChild(inner.cloneNode(1)).parentNode.attributes;
            print(_GetObjectCount("xmlNode"), inner.length);
            inner = null;
            kept["list"] = (new xmlDocument("<e/>")).childNodes;
            kept["names"] = XPathEvaluator.createNSResolver(new xmlDocument("<e/>"));
        )");
        EXPECT_EQ(printed, "1 4\n0 0\n");
        EXPECT_EQ(CountedElement::alive, 2);
        host.Run(R"(kept.erase("list"); _GC();)");
        EXPECT_EQ(CountedElement::alive, 1);
        host.Run(R"(kept.erase(); _GC(); kept[0] = new xmlDocument("<e/>");)");
        EXPECT_EQ(CountedElement::alive, 1);
    }
    EXPECT_EQ(CountedElement::alive, 0);
    ClearXmlRegistries();
}

TEST_F(XmlFiles, WritesInTheNamedEncoding) {
    const auto document = ParseScriptText("<a>\x93\xFA</a>"); // one character
    const std::string native = "<?xml version=\"1.0\" encoding=\"Shift_JIS\"?>\r\n<a>\x93\xFA</a>";
    const std::tuple<std::optional<std::string>, std::string> cases[] = {
        {std::nullopt, native},
        {"Shift_JIS", native},
        {"utf-8", "<?xml version=\"1.0\" encoding=\"utf-8\"?>\r\n<a>\xE6\x97\xA5</a>"},
        {"EUC-JP", "<?xml version=\"1.0\" encoding=\"EUC-JP\"?>\r\n<a>\xC6\xFC</a>"},
        {"iso-2022-jp", "<?xml version=\"1.0\" encoding=\"iso-2022-jp\"?>\r\n<a>\x1B$BF|\x1B(B</a>"},
    };
    for (const auto& [encoding, expected] : cases) {
        EXPECT_TRUE(SaveXml(*document, target_, encoding));
        EXPECT_EQ(file_->written, expected);
        EXPECT_EQ(ParseXmlText(expected)->GetText(), "\x93\xFA");
    }
    file_->canWrite = false;
    EXPECT_FALSE(SaveXml(*document, target_, {}));
    try {
        SaveXml(*document, target_, "UTF8");
        FAIL();
    } catch (const XmlError& error) {
        EXPECT_EQ(error.code, XmlError::UnknownEncoding);
    }
}

// A company has characters of its own, and vendors have added kanji to Shift_JIS, 髙 and 﨑 among them.
TEST_F(XmlFiles, ReadsInEucJpWhatItWrites) {
    std::string kanji;
    for (int lead = 0xF0; lead <= 0xFC; ++lead)
        for (int trail = 0x40; trail <= 0xFC; ++trail) {
            const std::string each{static_cast<char>(lead), static_cast<char>(trail)};
            if (trail != 0x7F && plat::ToNarrow(plat::FromNarrow(each)) == each) kanji += each;
        }
    const auto document = ParseXmlText("<a/>");
    xmlAdopt(document->GetDocumentElement()->AppendChild(document->CreateTextNode(kanji)));
    xmlAdopt(document->GetDocumentElement()->AppendChild(document->CreateCDATASection("<" + kanji)));
    EXPECT_TRUE(SaveXml(*document, target_, "EUC-JP"));
    EXPECT_EQ(ParseXmlText(file_->written)->GetText(), kanji + "<" + kanji);
}

// A scanned code has GS between its fields, a pasted text a vertical tab, and a text that was read in pieces
// ends within a character.
TEST_F(XmlFiles, EveryTextCanBeReadAgain) {
    const std::string text = "01\x1D"
                             "21\x0B<&>\x82",
                      back = "01\x1D"
                             "21\x0B<&>?",
                      cut = "01 21 <&>?";
    const auto document = ParseXmlText("<r/>");
    xmlElement& root = *document->GetDocumentElement();
    root.SetAttribute("a", text);
    const auto add = [&](xmlNode* node) { xmlAdopt(root.AppendChild(node)); };
    add(document->CreateTextNode(text));
    add(document->CreateComment(text));
    add(document->CreateCDATASection(text));
    add(document->CreateProcessingInstruction("i", text));
    add(document->CreateCDATASection("\x82"));
    for (const std::optional<std::string>& encoding :
         {std::optional<std::string>(), std::optional<std::string>("UTF-8"),
          std::optional<std::string>("EUC-JP")}) {
        ASSERT_TRUE(SaveXml(*document, target_, encoding));
        const auto again = ParseXmlText(file_->written);
        const xmlElement& read = *again->GetDocumentElement();
        EXPECT_EQ(read.GetAttribute("a"), back);
        std::vector<std::string> values;
        for (const xmlNode* child : read.Children()) values.emplace_back(child->GetNodeValue());
        EXPECT_EQ(values, (std::vector<std::string>{back, cut, back, cut, "?"}));
    }
    EXPECT_NE(file_->written.find("01&#x241D;21&#x240B;&lt;"), std::string::npos);
    // Scripts convert single values for a service.
    root.SetAttribute("a", "\xE4\xBC\x9A");
    EXPECT_NE(root.GetXML().find("a=\"\xE4\xBC\x9A\""), std::string::npos);
    EXPECT_TRUE(SaveXml(*document, target_, "UTF-8"));
    EXPECT_NO_THROW(ParseXmlText(file_->written));
}

TEST_F(XmlFiles, AByteOrderMarkWinsOverTheDeclaration) {
    for (const std::string declared : {"", "Shift_JIS", "ISO-2022-JP", "EUC-JP"}) {
        const std::string declaration =
            declared.empty() ? "" : "<?xml version=\"1.0\" encoding=\"" + declared + "\"?>";
        const std::string text = "\xEF\xBB\xBF" + declaration + "<a>\xE6\x97\xA5</a>";
        EXPECT_EQ(ParseXmlText(text)->GetText(), "\x93\xFA") << declared;
        EXPECT_EQ(ParseScriptText(text)->GetText(), "\x93\xFA") << declared;
    }
}

TEST_F(XmlFiles, ReadsLineByLineOrAtOnce) {
    file_->lines = {"<?xml version=\"1.0\" encoding=\"utf-8\"?>", "<a>", "\xE6\x97\xA5</a>"};
    file_->SetProperty(PropertyId::Value, OzrData::OfText("/there.xml"), false);
    const auto document = LoadXml(target_, false);
    EXPECT_EQ(document->GetText(), "\x93\xFA");
    EXPECT_EQ(document->documentURI, "file:/there.xml");
    EXPECT_EQ(LoadXml(target_, true)->GetContentXML(), "<whole/>");
    EXPECT_THROW(LoadXml(target_, false), XmlError); // nothing is left
}

TEST_F(XmlFiles, DumpsOnlyTheAnswersThatAResultHas) {
    const auto document = ParseXmlText("<a>text</a>");
    const auto evaluator =
        NodeRef<OzrObject>::Adopt(context_.Objects().CreateObjectByClassName("XPathEvaluator", {}));
    const auto node = WrapXmlNode(context_, *document);
    OzrData resolver, result;
    OzrData argument = OzrData::OfReference(node.get());
    ASSERT_TRUE(evaluator->CallMethod(32, {&argument, 1}, resolver));
    OzrData arguments[] = {OzrData::OfText("/a"), OzrData::OfReference(node.get()), resolver,
                           OzrData::OfInteger(2)};
    ASSERT_TRUE(evaluator->CallMethod(33, arguments, result));

    char* text = nullptr;
    size_t size = 0;
    std::FILE* file = open_memstream(&text, &size);
    result.Node()->Dump(file);
    std::fclose(file);
    const std::string dump(text, size);
    std::free(text);
    EXPECT_NE(dump.find("prop:\t6 stringValue text\n"), dump.npos);
    EXPECT_NE(dump.find("prop:\t4 numberValue -- can't access --\n"), dump.npos);
}
