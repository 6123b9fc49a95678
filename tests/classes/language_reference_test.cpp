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

} // namespace

TEST(LanguageReference, HasExamplesThatPrintWhatTheySay) {
    std::ifstream file(SourcePath("docs/language.md"));
    std::stringstream text;
    text << file.rdbuf();
    const std::string page = text.str(), begin = "```ozr\n", end = "```";
    int examples = 0;
    for (size_t at = page.find(begin); at != std::string::npos; at = page.find(begin, at)) {
        at += begin.size();
        const std::string example = page.substr(at, page.find(end, at) - at);
        TestHost host;
        EXPECT_EQ(host.Run(example), Promised(example)) << example;
        ++examples;
    }
    EXPECT_GT(examples, 10);
}
