#include "tests/xml/xpath_fixture.h"

#include "xml/xpath/xpath_value.h"

class XPathFunctionTest : public XPathTest {
protected:
    void SetUp() override {
        Load("<r xmlns:p='urn:p' xml:lang='en-gb'><n>1</n><n>2x</n><n>y</n><e/><p:q k='v'> 7 </p:q>"
             "<l xml:lang='ja'><m/></l><s>  a \t\r\n b  </s></r>");
    }
    bool Holds(const std::string& condition, const std::string& at = "r") {
        return !Select("self::node()[" + condition + "]", At(at)).empty();
    }
};

TEST_F(XPathFunctionTest, Calculates) {
    for (const char* condition :
         {"8 - 3 - 2 = 7", "1 + 2 * 3 = 7", "(1 + 2) * 3 = 9", "7 div 2 = 3", "-7 div 2 = -3", "7 mod -2 = 1",
          "-7 mod 2 = -1", "5 div 0 = 0", "5 mod 0 = 0", "- - 3 = 3", "2147483647 + 2 = -2147483647",
          "string(number('x') div -1) = 'XML_NaN'", "string(2147483647 + 1) = 'XML_NaN'", "1 = 2 != 3",
          "1 < 2 and 2 <= 2 and 3 > 2 and 3 >= 3"})
        EXPECT_TRUE(Holds(condition)) << condition;
}

TEST_F(XPathFunctionTest, ComparesAcrossKinds) {
    for (const char* condition : {"'1' = 1",
                                  "true() = 'x'",
                                  "'a' != 'b'",
                                  "number('x') != 1",
                                  "not(number('x') = number('x'))",
                                  "not(number('x') < 1)",
                                  "n = 1",
                                  "1 = n",
                                  "n = '2x'",
                                  "n != '1'",
                                  "not(n < '2')",
                                  "n < 2",
                                  "2 > n",
                                  "not(n > 1)",
                                  "n = true()",
                                  "not(x = true())",
                                  "x = false()",
                                  "not(e = '')",
                                  "not(e != 'x')",
                                  "e != 1",
                                  "n = n",
                                  "n != n",
                                  "not(n = e)",
                                  "not(e != n)",
                                  "n < p:q",
                                  "not(p:q < n)",
                                  "p:q >= n",
                                  "n <= n",
                                  "not(n < n)",
                                  "not(n[3] <= n)"})
        EXPECT_TRUE(!Select(std::string("self::node()[") + condition + "]", At("r"),
                            xmlXPathEvaluator::CreateNSResolver(At("r")).get())
                         .empty())
            << condition;
}

TEST_F(XPathFunctionTest, CallsFunctions) {
    for (const char* condition :
         {"count(n) = 3", "count('x') = 0", "count(x) = 0", "position() = 1", "last() = 1",
          "concat('a', 1, true(), number('x')) = 'a1trueXML_NaN'", "starts-with('abc', '')",
          "starts-with('abc', 'ab')", "not(starts-with('abc', 'abcd'))", "contains('abc', '')",
          "contains('abc', 'bc')", "not(contains('', 'a'))", "substring-before('a/b/c', '/') = 'a'",
          "substring-before('abc', 'x') = ''", "substring-after('a/b/c', '/') = 'b/c'",
          "substring-after('abc', 'c') = ''", "substring-after('abc', '') = 'abc'",
          "substring('12345', 2, 3) = '234'", "substring('12345', 0, 3) = '12'",
          "substring('12345', 2) = '2345'", "substring('12345', -1, 3) = '1'", "substring('12345', 'x') = ''",
          "substring('12345', 1, 'x') = ''", "substring('12345', -2147483647, 2147483647) = ''",
          "string-length('\x82\xA0\x82\xA2') = 4", "substring('\x82\xA0', 2, 1) = '\xA0'",
          "normalize-space('  a \t\n b  ') = 'a b'", "normalize-space(s) = 'a b'",
          "translate('bar', 'abc', 'ABC') = 'BAr'", "translate('--aaa--', 'abc-', 'ABC') = 'AAA'",
          "translate('\x82\xA0x', '\x82\xA0', '\x82\xA2') = '\x82\xA2x'",
          // The second bytes of ア and ポ are "A" and "|".
          "not(contains('\x83\x41', 'A'))", "substring-before('\x83\x7C|1', '|') = '\x83\x7C'",
          "substring-after('\x83\x7C|1', '|') = '1'",
          "translate('\xB1x\xB2', '\xB1x\xB2', '\x83\x41y') = '\x83\x41y'", "boolean('false')",
          "not(boolean(0))", "not(boolean(number('x')))", "not(boolean(''))", "lang('EN')", "lang('en')",
          "not(lang('en-gb'))", "number('12') = 12", "number('1.5') = 1", "number(true()) = 1", "sum(n) = 3",
          "sum(x) = 0", "round('2.5') = 2", "floor(-1) = -1", "string(ceiling('x')) = 'XML_NaN'",
          "string(n) = '1'", "string(x) = ''", "string(false()) = 'false'", "local-name() = 'r'",
          "name(n) = 'n'", "name(x) = ''"})
        EXPECT_TRUE(Holds(condition)) << condition;
    for (const char* condition :
         {"number() = 7", "string() = ' 7 '", "string-length() = 3", "normalize-space() = '7'",
          "name() = 'p:q'", "local-name() = 'q'", "namespace-uri() = 'urn:p'", "local-name(@k) = 'k'",
          "local-name(text()) = ''"})
        EXPECT_TRUE(Holds(condition, "p:q")) << condition;
    EXPECT_TRUE(Holds("lang('ja')", "m"));
    EXPECT_FALSE(Holds("lang('en')", "m"));
}

TEST_F(XPathFunctionTest, ReportsCallsThatCannotWork) {
    const Case cases[] = {{"r[id('a')]", "52/119 at 2"},
                          {"r[sum(1)]", "52/119 at 2"},
                          {"r[1 and local-name('n')]", "52/119 at 7"},
                          {"r[namespace-uri(1)]", "52/119 at 2"},
                          {"r[name(true())]", "52/119 at 2"}};
    for (const Case& c : cases) EXPECT_EQ(Refusal(c.expression), c.expected) << c.expression;
}

TEST(XPathValueTest, ReadsWholeNumbers) {
    constexpr int32_t nan = xmlXPathValue::NOT_A_NUMBER;
    const std::pair<const char*, int32_t> cases[] = {
        {" -12 ", -12}, {"1.9", 1}, {"-1.9", -1}, {"007", 7},   {"1.", nan},  {".5", nan},
        {"+1", nan},    {"", nan},  {"1e3", nan}, {"- 1", nan}, {"1 2", nan}, {"4294967297", 1}};
    for (const auto& [text, number] : cases) EXPECT_EQ(xmlXPathValue::ParseNumber(text), number) << text;
}
