#include "engine/core/value/ozr_lexer.h"

#include <gtest/gtest.h>

namespace {

// Every token as its code, with the value behind it: "6:a 104:5".
std::string Tokens(OzrLexer& lexer) {
    std::string out;
    for (int code = lexer.NextToken(); code != Tok::End; code = lexer.NextToken()) {
        out += (out.empty() ? "" : " ") + std::to_string(code);
        if (code == Tok::Identifier || code == Tok::String || code == Tok::Fixed)
            out.append(":").append(lexer.Text());
        if (code == Tok::Integer || code == Tok::Boolean) out += ":" + std::to_string(lexer.Integer());
        if (code == Tok::Number) out += ":" + std::to_string(lexer.Number());
    }
    return out;
}

std::string Tokens(std::string_view text, OzrLexer::Bytes bytes = OzrLexer::Bytes::Narrow,
                   bool classes = true) {
    OzrLexer lexer(text, bytes, classes);
    return Tokens(lexer);
}

} // namespace

TEST(Lexer, CutsTextIntoTokens) {
    const struct {
        std::string_view text, tokens;
    } cases[] = {
        {"a//b", "6:a 223 6:b"},
        {"a/*x*/b", "6:a 6:b"},
        {"a /* no end", "6:a"},
        {"/* \x95*/ a", "6:a"}, // the byte after a lead byte counts in comments
        {"x!=&y", "6:x 327 6:y"},
        {"x!==y", "6:x 324 334 6:y"},
        {"==& == & && &= << <= < { } # ;", "326 325 328 330 336 342 323 322 2 3 4 1"},
        {"0x1F 0x 012 0XfF", "104:31 104:0 104:12 104:255"},
        {"1.5 2.0 3000000000", "102:1.500000 104:2 102:3000000000.000000"},
        {"1.25f 1.f", "103:1.25 103:1."},
        {"1. 1.x 1e5", "104:1 104:1 6:x 104:1 6:e5"},
        {R"("a\"b\\\n")", "101:a\"b\\\n"},
        {"\"\x95\x5C\" \"\\\x95\x5C\"", "101:\x95\x5C 101:\x95\x5C"}, // a second byte is no backslash
        {"\"open", "101:open"},
        {"IF While NULL True false", "202 205 107 106:1 106:0"},
        {"MATRIXCOUNT matrixDirection MatrixMargin matrix", "6:length 6:Layout 6:LayoutMargin 6:matrix"},
        {"delete (x) delete x var\n( var x", "6:delete 344 6:x 346 250 6:x 6:var 344 221 6:x"},
        {"\x95\x5C_1$ = \x8E\x9A", "6:\x95\x5C_1$ 334 6:\x8E\x9A"},
        {"a\x1A b", "6:a"},
        {"@ ' \\", "64 39 92"},
        {"\x01 \x06 \xCA", "5 5 5"}, // no ";", no name, no "if"
        {"$$menu.open", "6:$$menu.open"},
        {"package class extends instanceof", "227 228 229 314"},
    };
    for (const auto& row : cases) EXPECT_EQ(Tokens(row.text), row.tokens) << row.text;
    EXPECT_EQ(Tokens(std::string_view("a\0b", 3)), "6:a");
    EXPECT_EQ(Tokens("package class extends instanceof", OzrLexer::Bytes::Narrow, false),
              "250 6:class 250 250");
    EXPECT_EQ(Tokens("\"表\" 表示 = あ", OzrLexer::Bytes::Single), "101:表 6:表示 334 6:あ");
    // Digits beyond what a number can hold neither run over nor turn it into rubbish.
    EXPECT_EQ(Tokens("0." + std::string(5000, '3')), "102:0.333333");
    EXPECT_EQ(Tokens(std::string(4097, '0')), "104:0 104:0");
}

TEST(Lexer, AsksForResourceTexts) {
    OzrLexer lexer("$$menu.open $$gone.x $$");
    lexer.resourceTexts = [](std::string_view name) {
        return name == "menu.open" ? std::optional<std::string>("Open") : std::nullopt;
    };
    EXPECT_EQ(Tokens(lexer), "101:Open 6:$$gone.x 6:$$");
}

TEST(Lexer, GoesBackByOneToken) {
    OzrLexer lexer("a  b c");
    lexer.NextToken();
    lexer.NextToken();
    EXPECT_EQ(lexer.Current().begin, 3u);
    lexer.UngetToken();
    EXPECT_EQ(lexer.Cursor(), 1u);
    EXPECT_EQ(Tokens(lexer), "6:b 6:c");
}

TEST(Lexer, FindsRawText) {
    OzrLexer lexer("   { \x95} x } y");
    EXPECT_FALSE(lexer.MatchText("("));
    EXPECT_EQ(lexer.Cursor(), 0u);
    EXPECT_TRUE(lexer.MatchText("{"));
    EXPECT_EQ(lexer.Cursor(), 3u);
    EXPECT_TRUE(lexer.SkipToText("}")); // not the second byte of a character
    EXPECT_EQ(lexer.Cursor(), 10u);
    EXPECT_FALSE(lexer.SkipToText("?"));
    EXPECT_EQ(lexer.Cursor(), 10u);

    OzrLexer lines("a\r\nb\rc");
    EXPECT_TRUE(lines.SkipLine());
    EXPECT_EQ(lines.Cursor(), 3u);
    EXPECT_TRUE(lines.SkipLine());
    EXPECT_FALSE(lines.SkipLine());
}

TEST(Lexer, SkipsLiteralBlocks) {
    OzrLexer block(" (a, b) {1;2} x");
    EXPECT_TRUE(SkipLiteralBlock(block, "{", "}"));
    EXPECT_EQ(Tokens(block), "6:x");
    OzrLexer open("<<- no end");
    EXPECT_FALSE(SkipLiteralBlock(open, "<<-", "->>"));
}
