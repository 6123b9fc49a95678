// A list of keywords, given as one text with blanks between them.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

std::vector<std::string_view> SplitWords(std::string_view text, std::string_view separators = " \t\r\n");

// Only the letters A to Z change.
std::string LowerAscii(std::string_view text);

class WordList {
public:
    WordList() = default;
    explicit WordList(std::string_view text);

    bool Has(std::string_view word) const { return words_.contains(word); }

private:
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    std::unordered_set<std::string, Hash, std::equal_to<>> words_;
};
