#include "tests/xml/xpath_fixture.h"

#include <random>
#include <set>

class XPathEvaluationTest : public XPathTest {
protected:
    void SetUp() override {
        Load("<r xmlns:p='urn:p'><?go now?><!--note-->"
             "<a id='1' x='7'><b id='2'>one<c id='3'/></b> <b id='4'>2</b></a>"
             "<a id='5'><b id='6'><b id='7'/></b></a><p:a id='8'> \r\n<![CDATA[ ]]></p:a></r>");
    }
};

TEST_F(XPathEvaluationTest, FollowsEveryAxis) {
    xmlNode* b = At("b"); // b2
    const Case cases[] = {
        {"ancestor::*", "a1 r /"},
        {"./ancestor::*", "/ r a1"},
        {"ancestor-or-self::*", "/ r a1 b2"},
        {"ancestor::*[1]", "a1"},
        {"ancestor-or-self::*[2]", "r"},
        {"attribute::*", "@id"},
        {"@id/..", "b2"},
        {"@id/ancestor::node()", "/ r a1 b2"},
        {"child::node()", "'one' c3"},
        {"descendant::node()", "'one' c3"},
        {"descendant-or-self::*", "b2 c3"},
        {"following::*", "c3 b4 a5 b6 b7 p:a8 #cdata-section"},
        {"following-sibling::node()", "b4"},
        {"../following-sibling::*", "a5 p:a8"},
        {"../following-sibling::*[1]", "a5"},
        {"@id/following::*", ""},
        {"@id/following-sibling::node()", ""},
        {"parent::a", "a1"},
        {"parent::b", ""},
        {"..", "a1"},
        {"preceding::*", "/ r go #comment a1"},
        {"../../*/preceding-sibling::*[1]", "go"},
        {"self::b", "b2"},
        {"self::a", ""},
        {"/", "/"},
        {"/*", "r"},
        {"/r/namespace::*", "@xmlns:p"},
        {"/r/@*", "@xmlns:p"},
    };
    for (const Case& c : cases) EXPECT_EQ(Select(c.expression, b), c.expected) << c.expression;
}

TEST_F(XPathEvaluationTest, SelectsByPathsAndUnions) {
    const Case cases[] = {
        {"//b", "b2 b4 b6 b7"},
        {"b", ""},
        {"r/a/b", "b2 b4 b6"},
        {"//b//b", "b7"},
        {"//a//node()", "b2 'one' c3 b4 '2' b6 b7 #cdata-section"},
        {"//b/..", "a1 a5 b6"},
        {"//b/../../a/b", "b2 b4 b6"},
        {"//b/ancestor::*/@x", "@x"},
        {"//comment()", "#comment"},
        {"//text()", "'one' '2'"},
        {"//processing-instruction()", "go"},
        {"r/*", "go #comment a1 a5 p:a8"},
        {"//@x | r/a | //c", "a1 @x c3 a5 p:a8"},
        {"//b | //b | nothing", "b2 b4 b6 b7"},
        {"(//b)[2]", "b4"},
        {"(//b)[2]/..", "a1"},
        {"(//b | //c)[last()]", "b7"},
        {"(r/a)/b", "b2 b4 b6"},
        {"(r/a)[2]//b", "b6 b7"},
        {"r/a[1] | (r/a)[2]/b", "a1 b6"},
    };
    for (const Case& c : cases) EXPECT_EQ(Select(c.expression), c.expected) << c.expression;
}

TEST_F(XPathEvaluationTest, FiltersByPredicates) {
    const Case cases[] = {
        {"r/a[2]", "a5"},
        {"r/a[position() = 2]", "a5"},
        {"r/a[last()]", "p:a8"},
        {"r/a[0]", ""},
        {"r/a['x']", "a1 a5 p:a8"},
        {"r/a['']", ""},
        {"r/a[b][2]", "a5"},
        {"r/a[2][b]", "a5"},
        {"r/a/b[1]", "b2 b6"},
        {"//b[1]", "b2 b6 b7"},
        {"r/a[c or b]", "a1 a5"},
        {"r/a[@x and b/c]", "a1"},
        {"r/a[false() and b]", ""},
        {"r/a[true() or id('x')]", "a1 a5 p:a8"},
        {"//b[text()='one']", "b2"},
        {"//a[(b | b/b)[3]]", ""},
        {"//a[(b | b/b)[2]]", "a1 a5"},
        {"//*[@id = //b/@id][. = 2]", "b4"},
    };
    for (const Case& c : cases) EXPECT_EQ(Select(c.expression), c.expected) << c.expression;
}

TEST_F(XPathEvaluationTest, ReadsPrefixesWhereTheResolverStands) {
    Load("<r xmlns='urn:d' xmlns:p='urn:p' xml:lang='ja'><a id='1'/><p:a p:k='' id='2'/><q xmlns='' "
         "xmlns:z='urn:z'><a "
         "id='3'/></q></r>");
    auto resolver = xmlXPathEvaluator::CreateNSResolver(document.get());
    const Case cases[] = {
        {"//a", "a1"},
        {"//p:a", "p:a2"},
        {"//p:*", "p:a2"},
        {"//@id", "@id @id @id"},
        {"//@p:k", "@p:k"},
        {"r/*", "a1 p:a2 q"},
        {"r/@xml:lang", "@xml:lang"},
        {"r/namespace::p", "@xmlns:p"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Select(c.expression, document.get(), resolver.get()), c.expected) << c.expression;
    EXPECT_EQ(Select("//a"), "a1 p:a2 a3");
    EXPECT_EQ(Refusal("//p:a"), "DOM 14 at 5");
    auto inner = xmlXPathEvaluator::CreateNSResolver(At("q"));
    EXPECT_EQ(Select("//a", document.get(), inner.get()), "a1 p:a2 a3");
    EXPECT_THROW(Select("//x:a", document.get(), inner.get()), xmlDOMException);
    document->GetDocumentElement()->RemoveChild(At("q"))->Release();
    EXPECT_EQ(inner->LookupNamespaceURI("z"), "urn:z");
}

TEST_F(XPathEvaluationTest, SearchesDetachedTreesByOneStepOnly) {
    auto top = xmlAdopt(document->CreateElement("top"));
    auto child = xmlAdopt(document->CreateElement("a"));
    top->AppendChild(child.get());
    EXPECT_EQ(Select("a", top.get()), "a");
    EXPECT_EQ(Select("a/..", top.get()), "");
    EXPECT_EQ(Select("a | /r/a", top.get()), "a1 a5 p:a8");
}

TEST_F(XPathEvaluationTest, ListsNodesOnceHoweverOftenTheyAreFound) {
    std::string rows;
    for (int i = 0; i < 1000; ++i) rows += "<a/>";
    Load(("<r>" + rows + "</r>").c_str());
    xmlXPathResult result;
    auto count = [&](const char* expression) {
        xmlXPathExpression(expression).Evaluate(document.get(), xmlXPathResult::ANY_TYPE, result);
        return result.GetSnapshotLength();
    };
    EXPECT_EQ(count("r/a/following-sibling::a"), 999);
    EXPECT_EQ(count("r/a/../a/preceding::*"), 1001);
}

namespace {

std::set<xmlNode*> SelectNodes(const std::string& expression, xmlNode* context) {
    xmlXPathResult result;
    xmlXPathExpression(expression).Evaluate(context, xmlXPathResult::ANY_TYPE, result);
    std::set<xmlNode*> nodes;
    for (int i = 0; i < result.GetSnapshotLength(); ++i) nodes.insert(result.SnapshotItem(i));
    return nodes;
}

} // namespace

// Long paths take short cuts; their steps, taken alone from every node, take none.
TEST_F(XPathEvaluationTest, FindsByLongPathsWhatTheirStepsFind) {
    Load("<a i='1'>t<b i='2'><a/><b j='3'><a>u<b/></a></b></b><!--c--><b><a i='4'><a><b/>v</a></a></b>"
         "<a><a/><b/><a j='5'/></a></a>");
    const char* steps[] = {"ancestor::*",
                           "ancestor-or-self::node()",
                           "@*",
                           "a",
                           "descendant::b",
                           "descendant-or-self::*",
                           "b",
                           "following::a",
                           "node()",
                           "following-sibling::*",
                           "..",
                           "preceding::b",
                           "self::a",
                           "preceding-sibling::*",
                           "text()",
                           "descendant::a[2]",
                           "ancestor::*[b][1]",
                           "following-sibling::*[1]",
                           "*[last()]"};
    std::mt19937 random(1);
    for (int round = 0; round < 3000; ++round) {
        std::string path = "descendant::*";
        std::set<xmlNode*> expected = SelectNodes(path, document.get());
        for (unsigned length = 1 + random() % 4; length; --length) {
            std::string step = steps[random() % std::size(steps)];
            path += "/" + step;
            std::set<xmlNode*> next;
            for (xmlNode* node : expected) next.merge(SelectNodes(step, node));
            expected = std::move(next);
        }
        std::string inOrder;
        auto show = [&](xmlNode* node) { inOrder += expected.count(node) ? " " + Show(node) : ""; };
        show(document.get());
        xmlTreeWalker walker(document.get());
        while (xmlNode* node = walker.NextNode()) {
            show(node);
            for (xmlNode* attribute : node->Attributes()) show(attribute);
        }
        ASSERT_EQ(Select(path), inOrder.substr(inOrder.empty() ? 0 : 1)) << path;
    }
}
