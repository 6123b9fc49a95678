#include "tests/xml/xml_test_texts.h"

template <class Width>
class xmlPathSelectorTest : public testing::Test {};
TYPED_TEST_SUITE(xmlPathSelectorTest, Widths);

namespace {

// The id of an element or the value of another node, for each node that the path selects.
template <class Text>
std::string Select(xmlBasicNode<Text>* context, std::string_view path) {
    std::string result;
    for (xmlBasicNode<Text>* node : context->SelectNodes(xmlFromUtf8<Text>(path))) {
        if (!result.empty()) result += ' ';
        if (node->IsElement())
            result += Utf8(static_cast<xmlBasicElement<Text>*>(node)->GetAttribute(xmlMake<Text>("id")));
        else
            result +=
                node->nodeType() == xmlNodeKinds::DOCUMENT_NODE ? "document" : Utf8(node->GetNodeValue());
    }
    return result;
}

} // namespace

TYPED_TEST(xmlPathSelectorTest, FollowsPaths) {
    Tree<TypeParam> t("<config id='r'>"
                      "<p id='1' n='9'><a id='2'>x</a></p>"
                      "<p id='3' n='10' 名='値 ]'><a id='4'>y</a><a id='5'>x</a><!--c--><![CDATA[d]]></p>"
                      "<q:p id='6' xmlns:q='u'>t<?i j?></q:p>"
                      "</config>");
    const struct {
        const char *path, *fromDocument, *fromRoot;
    } cases[] = {
        {"/config/p", "1 3", "1 3"},
        {"config/p", "1 3", ""},
        {"p/a", "", "2 4 5"},
        {"./p", "", "1 3"},
        {".", "document", "r"},
        {"/", "document", "document"},
        {"//a", "2 4 5", "2 4 5"},
        {"//config", "r", ""},
        {"p/a[0]", "", "2 4"},
        {"p/a[1]", "", "5"},
        {"//a[1]", "5", "5"},
        {"//a[99999999999999999999]", "", ""},
        {"p/..", "", "r r"},
        {"q:p/*", "", "t j"},
        {"q:p/@*", "", "u 6"},
        {"p/#comment", "", "c"},
        {"p/#cdata-section", "", "d"},
        {"p/a/#text", "", "x y x"},
        {"p[@n>10]", "", "1"},
        {"p[@n=10][@id=3]/a", "", "4 5"},
        {"p[@n!='10']", "", "1"},
        {"p[@名=\"値 ]\"]", "", "3"},
        {"p[a=x]", "", "1 3"},
        {"p[a=y]", "", "3"},
        {"p/a[.=x]", "", "2 5"},
        {"p/a[.<=x]/../@n", "", "9 10"},
        {"@id", "", "r"},
        // Nothing fits, or the path is malformed.
        {"", "", ""},
        {"p / a", "", ""},
        {"p/a[", "", ""},
        {"p/a[0", "", ""},
        {"p/a['']", "", ""},
        {"p/@", "", ""},
        {"//", "", ""},
        {"p[@n==9]", "", ""},
        {"p[@n=9", "", ""},
        {"p[@n='9]", "", ""},
        {"p]", "", ""},
    };
    for (const auto& [path, fromDocument, fromRoot] : cases) {
        EXPECT_EQ(Select<TypeParam>(t.document.get(), path), fromDocument) << path;
        EXPECT_EQ(Select<TypeParam>(t.root, path), fromRoot) << path;
    }
    EXPECT_EQ(t.document->SelectSingleNode(t.T("/config/p/a[1]")), t.Find("//a[1]"));
    EXPECT_EQ(t.document->SelectSingleNode(t.T("p[")), nullptr);
}

TEST(xmlPathSelectorNarrowTest, SecondBytesEndNothing) {
    // The second byte of 表 is a backslash, that of ソ too, and that of ー is a bracket.
    Tree<std::string> t("<r><表ー>ソー]</表ー></r>");
    EXPECT_EQ(Select<std::string>(t.root, "表ー[.='ソー]']/#text"), "ソー]");
}
