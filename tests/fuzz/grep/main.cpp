#include "engine/search/pattern_search.h"
#include "tests/fuzz/fuzzer.h"

namespace {

const FuzzCase::Texts patterns = {"^\\(a+\\)b\\1$", "[^a-c\\d]*?x", "\\<\\w+\\>あ"};
const FuzzCase::Texts tokens = {"*",   "+",   "?",   "[",   "]",   "^",     "$",   "\\(",
                                "\\)", "\\1", "\\<", "\\>", "\\x", "\\x0a", "\\S", "\\",
                                ".",   "-",   "[a-", "{2}", "|",   "\x81",  "\n",  "漢"};
const std::string text = "aabaa xyz\r\nabc あ漢字\n\n\"a\\b\" 12\r";

// Every pattern is either told to be wrong or can be used.
bool Matches(const std::string& pattern) {
    try {
        for (const bool matchCase : {true, false}) {
            const PatternSearch search(pattern, matchCase);
            for (size_t start = 0; start < 4; ++start) {
                const auto match = search.Find(text, start);
                if (match && (match->begin < start || match->begin + match->length > text.size()))
                    return false;
                if (match && !search.MayOccur(text)) return false;
            }
        }
    } catch (const PatternError& error) {
        return error.text != "expression too large";
    }
    return true;
}

} // namespace

std::vector<FuzzCase> FuzzCases() {
    return {{"PatternSearch", patterns, tokens, Matches, 20'000}};
}
