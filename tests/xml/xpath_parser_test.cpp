#include "tests/xml/xpath_fixture.h"

class XPathParserTest : public XPathTest {
protected:
    void SetUp() override {
        Load("<r><a id='1' x='5'><b/><b id='2'/></a><a-b/><a_b/><or/><c t='c:\\dir'/><c t='say \"x\"'/></r>");
    }
};

TEST_F(XPathParserTest, RefusesWrongExpressionsWithTheirPosition) {
    const Case cases[] = {
        {"a[!b]", "51/101 at 3"},
        {"a[. &amp; 3]", "51/101 at 5"},
        {"a['x]", "51/102 at 5"},
        {"a[\"x\\\"]", "51/102 at 7"},
        {"a#", "51/103 at 2"},
        {"no-axis::a", "51/104 at 9"},
        {"a/", "51/107 at 2"},
        {"//", "51/107 at 2"},
        {"a/ //b", "51/107 at 5"},
        {"a[]", "51/107 at 3"},
        {"child :: a", "51/107 at 8"},
        {"a:1", "51/107 at 3"},
        {"a[1 | b]", "51/107 at 5"},
        {"and", "51/107 at 3"},
        {"@and", "51/107 at 4"},
        {"a b", "51/107 at 3"},
        {"count(a)", "51/107 at 5"},
        {"a[text(1)]", "51/111 at 8"},
        {"(a", "51/111 at 2"},
        {"a[(1]", "51/111 at 5"},
        {"a[1", "51/113 at 3"},
        {"a[1.5]", "51/113 at 4"},
        {"a[count (b)]", "51/113 at 9"},
        {"a[concat('1','2' '3')]", "51/110 at 20"},
        {"a[concat(1,2,3,4,5,6,7,8,9,10,11,12,13,14,15,16,17)]", "51/115 at 8"},
        {"a[concat('x')]", "51/116 at 8"},
        {"a[substring('abc')]", "51/116 at 11"},
        {"a[last(1)]", "51/116 at 6"},
        {"p:a", "DOM 14 at 3"},
    };
    for (const Case& c : cases) EXPECT_EQ(Refusal(c.expression), c.expected) << c.expression;
}

TEST_F(XPathParserTest, TellsNamesFromOperators) {
    const Case cases[] = {
        {"", ""},
        {" \t\r\n", ""},
        {"r/a-b", "a-b"},
        {"r/a_b", "a_b"},
        {"r/or", "or"},
        {"r[or or a]/or", "or"},
        {"r/a[* and b]", "a1"},
        {"r/a[b and(@x)]", "a1"},
        {"r/a[@x * 2 = 10]", "a1"},
        {"r/a[@x mul 2 = 10]", "a1"},
        {"r/a[@x -1 = 4]", "a1"},
        {"r/a[last( ) ]", "a1"},
        {"r/a[. &lt; 3 or @x &gt;= 5]", "a1"},
        {"r/c[@t='c:\\dir']", "c"},
        {"r/c[@t=\"say \\\"x\\\"\"]", "c"},
        {"r/c[@t='say \"x\"']", "c"},
    };
    for (const Case& c : cases) EXPECT_EQ(Select(c.expression), c.expected) << c.expression;
}

TEST_F(XPathParserTest, KeepsDoubleByteCharactersWhole) {
    // The second bytes are a backslash, a quote's neighbour and a letter.
    Load("<?xml version='1.0' encoding='Shift_JIS'?><r><\x95\x5C n='\x83\x5C'/></r>");
    EXPECT_EQ(Select("r/\x95\x5C[@n='\x83\x5C']"), "\x95\x5C");
    EXPECT_EQ(Refusal("r/\x95"), "selects ");
    EXPECT_EQ(Refusal("r['\x95"), "51/102 at 4");
}

TEST_F(XPathParserTest, LimitsNestingAndNothingElse) {
    auto repeat = [](const std::string& text, int times) {
        std::string all;
        for (int i = 0; i < times; ++i) all += text;
        return all;
    };
    EXPECT_EQ(Select("r/" + repeat(".[", 1000) + "1" + repeat("]", 1000)), "r");
    EXPECT_EQ(Select("r[" + repeat("x | .[", 999) + "1" + repeat("]", 999) + "]"), "r");
    EXPECT_EQ(Select("*[" + repeat("not(", 998) + "1" + repeat(")", 998) + "]"), "r");
    for (const char* bracket : {"a[", "a[(", "(", "a[not("})
        EXPECT_EQ(Refusal(repeat(bracket, 5'000)).substr(0, 6), "51/107") << bracket;
    EXPECT_EQ(Select("r[0" + repeat(" + 1", 5'000) + " = 5000]"), "r");
    EXPECT_EQ(Select("r[0" + repeat(" or 0", 5'000) + " or 1]"), "r");
    EXPECT_EQ(Select("r" + repeat(" | r", 5'000)), "r");
    EXPECT_EQ(Select("r" + repeat("/.", 5'000)), "r");
    EXPECT_EQ(Select("r[" + repeat("-", 5'000) + "1 = 1]"), "r");
}
