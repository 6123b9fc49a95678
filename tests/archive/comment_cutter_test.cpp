#include "engine/archive/comment_cutter.h"
#include "platform/base/text/codepage.h"

#include <gtest/gtest.h>
#include <vector>

using namespace std::string_literals;

namespace {

struct Case {
    std::string script, left;
    bool removed = true;
};

void Check(const std::vector<Case>& cases) {
    for (const Case& c : cases) {
        std::string script = c.script;
        EXPECT_EQ(StripBlockComments(script), c.removed) << c.script;
        EXPECT_EQ(script, c.left);
    }
}

std::string Utf16(std::string_view utf8, bool highByteFirst) {
    std::string bytes;
    for (const char16_t unit : u"\uFEFF" + plat::WideFromUtf8(utf8)) {
        const char low = static_cast<char>(unit), high = static_cast<char>(unit >> 8);
        bytes += highByteFirst ? high : low;
        bytes += highByteFirst ? low : high;
    }
    return bytes;
}

} // namespace

TEST(CommentCutter, RemovesBlockCommentsOnly) {
    Check({
        {"return/*x*/n - /*y*/-m", "return n - -m"},
        {"a/*x*//*y*/b-/*x*/-c/*y*/", "a b- -c"},
        {"a/*x*/\x1A", "a\x1A"},
        {"/**/a/***/ /*/*/ b", "a  b"},
        {"a // b 'c' \r\n", "a // b 'c' \r\n", false},
        {R"(s = "/*x*/" + "\"/*" /*y*/;)", R"(s = "/*x*/" + "\"/*" ;)"},
        {"a /* b", "a ", false},
        {"a /*b*/ c /* d", "a  c "},
        {"a /* b *", "a ", false},
        {"\"open /*x*/", "\"open /*x*/", false},
        {"", "", false},
        {"/*", "", false},
        {"a /*x*/\x1A/*y*/", "a \x1A/*y*/"},
    });
}

TEST(CommentCutter, LeavesLiteralBlocksAlone) {
    Check({
        {"a = csv { 1,/*x*/2 } /*y*/;", "a = csv { 1,/*x*/2 } ;"},
        {"a = CSV(x, .y /*p*/, b.c)\n { /* } /*y*/;", "a = CSV(x, .y , b.c)\n { /* } ;"},
        {"a = xml <<- <!-- \" /* --> ->> /*y*/;", "a = xml <<- <!-- \" /* --> ->> ;"},
        {"f(json <<- {\"a\": \"*/\"} /* ->>, json <<- /*x*/ ->>) /*y*/",
         "f(json <<- {\"a\": \"*/\"} /* ->>, json <<- /*x*/ ->>) "},
        {"doc << { /*x*/ } /*y*/;", "doc << { /*x*/ } ;"},
        {"doc << (a, b) { /*x*/ } /*y*/;", "doc << (a, b) { /*x*/ } ;"},
        {"return csv {/*x*/} /*y*/", "return csv {/*x*/} "},
        {"csv { /*x*/ ", "csv { /*x*/ ", false},
    });
}

TEST(CommentCutter, KnowsNamesThatOnlyLookLikeLiterals) {
    Check({
        {"Form csv { /*x*/ }", "Form csv {  }"},
        {"function csv(a) { /*x*/ }", "function csv(a) {  }"},
        {"this.csv { /*x*/ }", "this.csv {  }"},
        {"if (csv) { /*x*/ }", "if (csv) {  }"},
        {"if (a << (b)) { /*x*/ }", "if (a << (b)) {  }"},
        {"mycsv { /*x*/ }", "mycsv {  }"},
    });
}

TEST(CommentCutter, StepsByTheEncodingOfTheScript) {
    const std::string source = R"(#encoding "UTF-8" /*あ*/ s = "表\"/*x*/" /*y*/ csv { ソ} /*z*/)";
    const std::string left = R"(#encoding "UTF-8"  s = "表\"/*x*/"  csv { ソ} )";
    const std::string narrowSource = R"(/*表*/ s = "表" /*y*/; t = "\表" /*x*/; csv { マ/*x*/ } /*z*/)";
    const std::string narrowLeft = R"( s = "表" ; t = "\表" ; csv { マ/*x*/ } )";
    Check({
        {source, left},
        {"\xEF\xBB\xBF" + narrowSource, "\xEF\xBB\xBF" + narrowLeft},
        {plat::NarrowFromUtf8(narrowSource), plat::NarrowFromUtf8(narrowLeft)},
        {"#encoding \"Shift_JIS\"" + plat::NarrowFromUtf8(narrowSource),
         "#encoding \"Shift_JIS\"" + plat::NarrowFromUtf8(narrowLeft)},
        {Utf16(narrowSource, false), Utf16(narrowLeft, false)},
        {Utf16(narrowSource, true), Utf16(narrowLeft, true)},
        {"\xEF\xBB\xBF"
         "csv {/*x*/}",
         "\xEF\xBB\xBF"
         "csv {/*x*/}",
         false},
    });
}

TEST(CommentCutter, TellsABeginningFromAWholeScript) {
    for (const std::string& whole : {""s, "a; /*x*/"s, "s = \"*/*\";"s, "csv {/*x}"s, "a;\x1A/*"s,
                                     "\xEF\xBB\xBF/*x*/a;"s, "\xFE\xFF\0a\0;"s})
        EXPECT_FALSE(IsCutOff(whole)) << whole;
    for (const std::string& beginning :
         {"a; /*x"s, "/*x*/ s = \"*/*\"; /*"s, "a;\0\0"s, "\xEF\xBB\xBF a; /*x*"s})
        EXPECT_TRUE(IsCutOff(beginning)) << beginning;
}
