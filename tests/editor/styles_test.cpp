#include "designer/editor/styles/language.h"
#include "designer/editor/styles/script_lexer.h"
#include "designer/editor/styles/style_edit_lexer.h"
#include "designer/editor/styles/style_spec.h"
#include "engine/search/pattern_search.h"

#include <gtest/gtest.h>

namespace {

ScriptLexer MakeLexer() {
    ScriptLexer lexer;
    lexer.SetNames("form base", "width", "$red");
    return lexer;
}

// A letter for each style.
std::string Letters(std::string styles) {
    for (char& style : styles) style = " c??nksq??oi!???C???MK"[static_cast<size_t>(style)];
    return styles;
}

std::vector<int> Shape(const std::vector<int>& levels) { // the depth, and 100 more for a header
    std::vector<int> shape;
    for (const int level : levels)
        shape.push_back((level & FoldLevel::numberMask) - FoldLevel::base +
                        (level & FoldLevel::header ? 100 : 0));
    return shape;
}

TEST(ScriptLexer, ColoursEachKindOfToken) {
    const std::pair<std::string_view, std::string_view> cases[] = {{"new Form;", "kkk CCCCo"},
                                                                   {"x = Form;", "i o iiiio"},
                                                                   {"Form.a Form f ", "CCCCoi CCCC i "},
                                                                   {"new /**/ Base;", "kkk cccc iiiio"},
                                                                   {"WIDTH=$Red;", "MMMMMoKKKKo"},
                                                                   {"//if ", "ookk "},
                                                                   {"if", "ii"},
                                                                   {"1.5e+3 a.5 a.b ", "nnnnon inn ioi "},
                                                                   {"\"a\\\"b\"'c' ", "ssssssqqq "},
                                                                   {"\"ab\r\nx ", "!!!!!i "},
                                                                   {"\"a\\\nb\" ", "ssssss "},
                                                                   {"/*/ a */b ", "cccccccci "},
                                                                   {"@a あ ", "ii iii "}};
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(Letters(MakeLexer().Colour({text, 0, text.size()})), expected) << text;
}

TEST(ScriptLexer, GivesTheSameFromEveryLine) {
    const std::string_view text = "class A extends\r\n Base { /* a\n{ */ s = \"x\\\ny\";\n'open\nForm\n f }";
    const ScriptLexer lexer = MakeLexer();
    const std::string whole = lexer.Colour({text, 0, text.size()});
    std::string byLines;
    for (size_t start = 0, end; start < text.size(); start = end) {
        end = std::min(text.find('\n', start), text.size() - 1) + 1;
        byLines += lexer.Colour({text, start, end, byLines.empty() ? '\0' : byLines.back()});
    }
    EXPECT_EQ(Letters(byLines), Letters(whole));
}

TEST(ScriptLexer, FoldsAtBracesOutsideStringsAndComments) {
    const std::string_view text = "if (a) {\n \"{\" /* { */\n} else {\n b;\n}\n";
    const ScriptLexer lexer = MakeLexer();
    const LexRange range{text, 0, text.size()};
    EXPECT_EQ(Shape(lexer.Fold(range, lexer.Colour(range), FoldLevel::base)),
              (std::vector{100, 1, 100, 1, 1, 0}));

    const std::string_view comment = "/* a\nb */ c\nd";
    const LexRange all{comment, 0, comment.size()};
    EXPECT_EQ(Shape(FoldOzrText(all, lexer.Colour(all), FoldLevel::base, {.comments = true})),
              (std::vector{100, 1, 0}));
}

TEST(StyleEditLexer, ColoursAndFoldsByWordsAndPatterns) {
    const std::string_view text = "BEGINning\n 12 end\nx";
    const LexRange range{text, 0, text.size()};
    StyleEditLexer lexer;
    lexer.folding.emplace();
    EXPECT_TRUE(lexer.Colour(range).empty());
    EXPECT_TRUE(lexer.Fold(range, {}, FoldLevel::base).empty());

    lexer.patterns.push_back(std::make_unique<PatternSearch>("\\d+ e", true));
    lexer.modes[0] = {StyleEditLexer::Opens | StyleEditLexer::LowerCase, "begin"};
    lexer.modes[1] = {StyleEditLexer::Closes, "end"};
    lexer.modes[2] = {StyleEditLexer::Pattern, "0"};
    lexer.modes[3] = {StyleEditLexer::Pattern, "7"};
    std::string styles = lexer.Colour(range);
    for (char& style : styles) style += '0';
    EXPECT_EQ(styles, "1111100000033332200");
    EXPECT_EQ(Shape(lexer.Fold(range, {}, FoldLevel::base)), (std::vector{100, 1, 0}));
}

TEST(EditorProperties, ReadsLinesConditionsAndReferences) {
    EditorProperties properties;
    properties.ReadFromText("on=1\r\n# no=1\nif on\n\ta=1\nif PLAT\n a=2\njoined=a\\\r\n\r\n  b\nbare\n"
                            "loop=x$(loop)\nlist=*.c;Makefile\nword.$(list)=$(joined)$(word.)!\nword.=rest");
    EXPECT_EQ(properties.GetInt("a"), 1);
    EXPECT_EQ(properties.Get("# no"), "");
    EXPECT_EQ(properties.Get("joined"), "a  b");
    EXPECT_EQ(properties.Get("bare"), "1");
    EXPECT_EQ(properties.GetExpanded("loop"), std::string(101, 'x') + "$(loop)");
    EXPECT_EQ(properties.GetForFile("word.", ".C"), "a  b!");
    EXPECT_EQ(properties.GetForFile("word.", ".cc"), "rest");
}

TEST(EditorProperties, ChooseTheLanguage) {
    const std::pair<const char*, const char*> names[] = {
        {"CXX", "cpp"}, {"xml", "xml"}, {"htm", "hypertext"}, {"ini", "props"}, {"txt", ""}, {"oz", ""}};
    for (const auto& [extension, name] : names) EXPECT_EQ(Language::OfExtension(extension).name, name);
    EXPECT_TRUE(Language::OfExtension("OZX2").isScript);
    EXPECT_FALSE(Language::OfExtension("oz").isScript);
    EXPECT_EQ(Language::OfExtension("cpp").blockStart.words, "{");
    EXPECT_EQ(Language::OfExtension("txt").blockStart.words, "");
}

TEST(StyleSpec, LaterItemsWin) {
    StyleSpec spec;
    EXPECT_FALSE(spec.Parse(""));
    EXPECT_TRUE(spec.Parse("bold,fore:#0102fF,notbold,italics,case:upper,font:a|b,Back:#111111,back:#x1"));
    EXPECT_EQ(spec.fore, 0xFF0201u);
    EXPECT_EQ(spec.back, 1u);
    EXPECT_EQ(spec.bold, false);
    EXPECT_EQ(spec.italics, true);
    EXPECT_EQ(spec.letterCase, StyleSpec::Case::Upper);
    EXPECT_EQ(spec.font, "a,b");
    EXPECT_FALSE(spec.underlined);
}

} // namespace
