#include "designer/editor/styles/word_list.h"

#include "engine/text/ignore_case.h"

std::vector<std::string_view> SplitWords(std::string_view text, std::string_view separators) {
    std::vector<std::string_view> words;
    for (size_t begin = text.find_first_not_of(separators); begin != text.npos;) {
        const size_t end = text.find_first_of(separators, begin);
        words.push_back(text.substr(begin, end - begin));
        begin = text.find_first_not_of(separators, end);
    }
    return words;
}

std::string LowerAscii(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) c = ToLowerAscii(c);
    return lower;
}

WordList::WordList(std::string_view text) {
    for (const std::string_view word : SplitWords(text)) words_.emplace(word);
}
