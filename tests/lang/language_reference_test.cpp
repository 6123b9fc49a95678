#include "tests/lang/compile_support.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

TEST(LanguageReference, HasExamplesThatCompile) {
    std::ifstream file(TEST_FILES "/../../docs/language.md");
    std::stringstream text;
    text << file.rdbuf();
    const std::string page = text.str(), begin = "```ozr\n", end = "```";
    int examples = 0;
    for (size_t at = page.find(begin); at != std::string::npos; at = page.find(begin, at)) {
        at += begin.size();
        const std::string example = page.substr(at, page.find(end, at) - at);
        EXPECT_EQ(ErrorOf(example), "") << example;
        ++examples;
    }
    EXPECT_GT(examples, 10);
}
