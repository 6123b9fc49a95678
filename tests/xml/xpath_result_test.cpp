#include "tests/xml/xpath_fixture.h"

class XPathResultTest : public XPathTest {
protected:
    void SetUp() override { Load("<r><a> 12 </a><a>x</a></r>"); }

    xmlXPathResult& Evaluate(const char* expression, int32_t type) {
        return xmlXPathEvaluator::Evaluate(expression, document.get(), nullptr, type, result);
    }
    template <class Read>
    static bool IsRefused(Read read) {
        try {
            read();
        } catch (const xmlXPathException& e) {
            return e.code == xmlXPathException::TYPE_ERR && e.position == 0 && e.message == 52;
        }
        return false;
    }

    xmlXPathResult result;
};

TEST_F(XPathResultTest, ConvertsNodesToTheAskedType) {
    EXPECT_EQ(Evaluate("//a", xmlXPathResult::NUMBER_TYPE).GetNumberValue(), 12);
    EXPECT_EQ(Evaluate("//a[2]", xmlXPathResult::NUMBER_TYPE).GetNumberValue(), 0);
    EXPECT_EQ(Evaluate("//a", xmlXPathResult::STRING_TYPE).GetStringValue(), " 12 ");
    EXPECT_EQ(Evaluate("", xmlXPathResult::STRING_TYPE).GetStringValue(), "");
    EXPECT_TRUE(Evaluate("//a", xmlXPathResult::BOOLEAN_TYPE).GetBooleanValue());
    EXPECT_FALSE(Evaluate("", xmlXPathResult::BOOLEAN_TYPE).GetBooleanValue());
    EXPECT_EQ(Evaluate("//a", xmlXPathResult::FIRST_ORDERED_NODE_TYPE).GetSingleNodeValue(), At("a"));
    EXPECT_EQ(Evaluate("//b", xmlXPathResult::ANY_UNORDERED_NODE_TYPE).GetSingleNodeValue(), nullptr);
    EXPECT_EQ(Evaluate("//a", 10).GetResultType(), xmlXPathResult::ORDERED_NODE_SNAPSHOT_TYPE);
}

TEST_F(XPathResultTest, IteratesAndIndexes) {
    EXPECT_TRUE(result.GetInvalidIteratorState());
    Evaluate("//a", xmlXPathResult::ORDERED_NODE_ITERATOR_TYPE);
    EXPECT_FALSE(result.GetInvalidIteratorState());
    EXPECT_EQ(result.IterateNext(), At("a"));
    EXPECT_NE(result.IterateNext(), nullptr);
    EXPECT_EQ(result.IterateNext(), nullptr);
    EXPECT_EQ(result.IterateNext(), nullptr);
    Evaluate("//a", xmlXPathResult::UNORDERED_NODE_SNAPSHOT_TYPE);
    EXPECT_EQ(result.GetSnapshotLength(), 2);
    EXPECT_EQ(result.SnapshotItem(0), At("a"));
    EXPECT_EQ(result.SnapshotItem(-1), nullptr);
    EXPECT_EQ(result.SnapshotItem(2), nullptr);
}

TEST_F(XPathResultTest, AnswersForItsOwnTypeOnly) {
    Evaluate("//a", xmlXPathResult::NUMBER_TYPE);
    EXPECT_TRUE(IsRefused([&] { result.GetStringValue(); }));
    EXPECT_TRUE(IsRefused([&] { result.GetBooleanValue(); }));
    EXPECT_TRUE(IsRefused([&] { result.GetSingleNodeValue(); }));
    EXPECT_TRUE(IsRefused([&] { result.GetSnapshotLength(); }));
    EXPECT_TRUE(IsRefused([&] { result.SnapshotItem(0); }));
    EXPECT_TRUE(IsRefused([&] { result.IterateNext(); }));
    EXPECT_TRUE(IsRefused([&] { Evaluate("//a", xmlXPathResult::ANY_TYPE).GetNumberValue(); }));
    EXPECT_TRUE(IsRefused([&] { result.Assign(xmlXPathValue(1), xmlXPathResult::ANY_UNORDERED_NODE_TYPE); }));
    EXPECT_EQ(result.GetSnapshotLength(), 2);
}

TEST_F(XPathResultTest, KeepsNodesAliveAndRefusesStrangeDocuments) {
    auto resolver = xmlXPathEvaluator::CreateNSResolver(At("r"));
    xmlXPathExpression expression("//a", resolver.get());
    expression.Evaluate(document.get(), xmlXPathResult::ANY_TYPE, result);
    xmlRef<xmlDocument> first = document;
    Load("<other/>");
    EXPECT_THROW(expression.Evaluate(document.get(), xmlXPathResult::ANY_TYPE, result), xmlDOMException);
    EXPECT_THROW(expression.Evaluate(nullptr, xmlXPathResult::ANY_TYPE, result), xmlDOMException);
    first = {};
    resolver = {};
    EXPECT_EQ(result.SnapshotItem(1)->GetText(), "x");
}
