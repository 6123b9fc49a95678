#include "tests/places.h"
#include "tests/vm/test_host.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

namespace {

// What an example says that it prints: the texts of its comments that begin with ">".
std::string Promised(const std::string& example) {
    const std::string begin = "/* > ", end = " */";
    std::string lines;
    for (size_t at = example.find(begin); at != std::string::npos; at = example.find(begin, at)) {
        at += begin.size();
        lines += example.substr(at, example.find(end, at) - at) + '\n';
    }
    return lines;
}

std::vector<std::string> ExamplesOf(const char* path) {
    std::ifstream file(SourcePath(path));
    std::stringstream text;
    text << file.rdbuf();
    const std::string page = text.str(), begin = "```ozr\n", end = "```";
    std::vector<std::string> examples;
    for (size_t at = page.find(begin); at != std::string::npos; at = page.find(begin, at)) {
        at += begin.size();
        examples.push_back(page.substr(at, page.find(end, at) - at));
    }
    return examples;
}

} // namespace

TEST(LanguageReference, HasExamplesThatPrintWhatTheySayInBothLanguages) {
    const std::vector<std::string> examples = ExamplesOf("docs/language.md");
    EXPECT_GT(examples.size(), 10u);
    for (const std::string& example : examples)
        EXPECT_EQ(TestHost().Run(example), Promised(example)) << example;
    EXPECT_EQ(ExamplesOf("docs/ja/language.md"), examples);
}
